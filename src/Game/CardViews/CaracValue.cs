/*
 * Shows numbers on the board and animates their changes. CaracValue keeps what is seen apart from
 * what it counts to: Value and SetBaseValue write at once through Show, while AnimateValue is a
 * coroutine that counts there between two pulses. Both ways end in ApplyValue, which sets text and
 * colour, and m_countings lets a later change end an earlier count. AttackCaracValue adds a
 * picture that can fade out, be swapped and fade in again. CaracValueAnimator works without the
 * others: it plays scale curves and calls its caller's action at a set moment.
 */
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.CardViews;

/// <summary>A number on something that stands on the board, coloured by how it stands beside the one that it began with.</summary>
public partial class CaracValue : Component
{
    [Authored] private SpriteTextRenderer? m_text;
    [Authored] private TintedSpriteRenderer? m_picto;
    [Authored] private TintedSpriteRenderer? m_icon;
    [Authored] private TintedSpriteRenderer? m_iconGlow;
    [Authored] private Curve m_scaleInCurve = new(new CurveKey(0, 1));
    [Authored] private float m_scaleInDuration = 0.2f;
    [Authored] private Curve m_scaleOutCurve = new(new CurveKey(0, 1));
    [Authored] private float m_scaleOutDuration = 0.1f;
    [Authored] private float m_valueAnimationNextDelay = 0.01f;
    [Authored] private bool m_hideIfZero;

    /// <summary>Where all of its parts lie among what the board shows.</summary>
    [Authored] private int m_order;

    /// <summary>
    /// m_countings goes up with each count and each Show; a count that finds it changed stops.
    /// </summary>
    private int m_baseValue, m_countings;

    // What is seen, and what it counts to.
    private int m_value, m_target;
    /// <summary>
    /// Scales as they were at creation. ApplyScale multiplies these, so that pulses do not add up.
    /// </summary>
    private Vector3 m_textScale, m_iconScale;
    private float m_textAlpha = 1;
    private Colour m_textColor = Colour.White, m_colorModifier = Colour.White;

    public int Value
    {
        get => m_target;
        set
        {
            // Compared with the target, not with what is seen: during a count from 5 to 8, setting
            // 8 lets it go on.
            if (value == m_target)
                return;
            Show(value);
        }
    }

    /// <summary>At least what it began with.</summary>
    public bool IsClean => m_value >= m_baseValue;

    /// <summary>At most a third of that.</summary>
    public bool IsLow => m_value * 3 <= m_baseValue;

    private protected TintedSpriteRenderer? Picto => m_picto;

    public void SetBaseValue(int value)
    {
        // Comes first, since Show picks the colour by comparing with it. Show also runs for an
        // unchanged number, whose colour may differ now.
        m_baseValue = value;
        Show(value);
    }

    /// <summary>Whether its mark is seen at a point of the scene.</summary>
    public bool Covers(Vector3 point)
    {
        var mark = m_icon != null ? m_icon : m_picto;
        if (mark == null || !SceneObject.ActiveInScene)
            return false;
        var box = mark.Bounds;
        // Within half the size of the centre on both axes, edges excluded; depth plays no part.
        return MathF.Abs(point.X - box.Centre.X) < box.Size.X / 2 && MathF.Abs(point.Y - box.Centre.Y) < box.Size.Y / 2;
    }

    /// <summary>Counts to another number, one by one.</summary>
    public IEnumerator AnimateValue(int targetValue)
    {
        if (targetValue == m_target)
            yield break;
        // A number hidden at 0 has to be seen again before it counts.
        if (m_hideIfZero)
            SceneObject.Active = true;
        // Starts from what is seen, so it can take over from a count that is halfway. From 5 to 3
        // the step is -1, and 4 and 3 are written.
        int shown = m_value, step = targetValue < shown ? -1 : 1, counting = ++m_countings;
        // Set before the first wait, so Value gives the end of the count from its start.
        m_target = targetValue;
        yield return Pulse(m_scaleInCurve, m_scaleInDuration);
        // One that began later knows better.
        while (shown != targetValue && counting == m_countings)
        {
            shown += step;
            ApplyValue(shown);
            yield return Waitable.Seconds(m_valueAnimationNextDelay);
        }
        yield return Pulse(m_scaleOutCurve, m_scaleOutDuration);
        // Pulse stops short of its curve's end, and the curve need not end at 1, so the usual size
        // is put back here.
        ApplyScale(1);
        HideIfZero();
    }

    /// <param name="order">Above 0, it lies before its like.</param>
    public void SetSortingOrder(int order)
    {
        if (m_text != null)
            m_text.SortingOrder = m_order + order;
        foreach (var picture in Pictures())
            picture.SortingOrder = m_order + order;
    }

    public void SetTextColor(Colour color)
    {
        // The colour's own alpha gives way to m_textAlpha; SetAlpha works by this.
        m_textColor = color.WithAlpha(m_textAlpha);
        if (m_text != null)
            m_text.Color = m_textColor * m_colorModifier;
    }

    /// <summary>Of the side that it belongs to.</summary>
    public void SetCartridgeColor(Colour color)
    {
        if (m_iconGlow != null)
            m_iconGlow.Color = color;
    }

    public void SetColorModifier(Colour color)
    {
        if (color == m_colorModifier)
            return;
        m_colorModifier = color;
        foreach (var picture in Pictures())
            picture.ColorModifier = color;
        // m_textColor is kept without the modifier, so it can be passed in again without being
        // tinted twice.
        SetTextColor(m_textColor);
    }

    /// <param name="textAlpha">Of the number.</param>
    /// <param name="imgAlpha">Changes nothing.</param>
    public void SetAlpha(float textAlpha, float imgAlpha)
    {
        m_textAlpha = textAlpha;
        SetTextColor(m_textColor);
    }

    protected override void WhenCreated()
    {
        SetSortingOrder(0);
        m_textScale = m_text == null ? default : m_text.Transform.LocalScale;
        m_iconScale = m_icon == null ? default : m_icon.Transform.LocalScale;
    }

    /// <summary>At once, whatever is being counted.</summary>
    private void Show(int value)
    {
        // Ends the loop of a running AnimateValue, which would otherwise write over this number.
        m_countings++;
        m_target = value;
        ApplyValue(value);
        HideIfZero();
    }

    private void ApplyValue(int value)
    {
        m_value = value;
        // In a fight, with a base of 5: 3 counts as NOT_CLEAN, 5 as CLEAN and 7 as
        // CLEAN_AT_MODIFIED_MAX.
        m_textColor = CaracModif.GetStatusColor(value, m_baseValue, lessIsBetter: false).WithAlpha(m_textAlpha);
        if (m_text != null)
            m_text.Set(value.ToString(CultureInfo.InvariantCulture), m_textColor);
    }

    private void HideIfZero()
    {
        if (m_hideIfZero)
            SceneObject.Active = m_value != 0;
    }

    private IEnumerator Pulse(Curve scale, float seconds)
    {
        // With 0 seconds or less the loop is skipped, so nothing is divided by 0 and no frame
        // passes.
        for (float time = 0; time < seconds; time += Clock.Delta)
        {
            ApplyScale(scale.At(time / seconds));
            yield return null;
        }
    }

    private void ApplyScale(float scale)
    {
        if (m_text != null)
            m_text.Transform.LocalScale = m_textScale * scale;
        if (m_icon != null)
            m_icon.Transform.LocalScale = m_iconScale * scale;
    }

    private IEnumerable<TintedSpriteRenderer> Pictures()
    {
        foreach (var picture in new[] { m_picto, m_icon, m_iconGlow })
        {
            if (picture != null)
                yield return picture;
        }
    }
}

/// <summary>The attack, whose picture tells whether it reaches far.</summary>
public sealed partial class AttackCaracValue : CaracValue
{
    [Authored] private Sprite? m_closeCombatPicto;
    [Authored] private Sprite? m_rangeCombatPicto;
    [Authored] private float m_switchAnimationDuration = 0.2f;

    private Routine m_switchAnimation;
    /// <summary>
    /// Kept between fades, so that each begins at the alpha where the last one stood.
    /// </summary>
    private float m_alphaValue = 1;

    public void SetCloseCombat(bool animate) => Set(m_closeCombatPicto, animate);

    public void SetRangeCombat(bool animate) => Set(m_rangeCombatPicto, animate);

    private void Set(Sprite? sprite, bool animate)
    {
        m_switchAnimation.Stop();
        if (animate)
            m_switchAnimation = Run(Switch(sprite));
        else if (Picto != null)
            Picto.Sprite = sprite;
    }

    private IEnumerator Switch(Sprite? sprite)
    {
        // The sprite is swapped at alpha 0, where the change cannot be seen.
        yield return Fade(0);
        if (Picto == null)
            yield break;
        Picto.Sprite = sprite;
        yield return Fade(1);
    }

    private IEnumerator Fade(float to)
    {
        // The tween moves only m_alphaValue; the loop below carries it to the picture, frame by
        // frame.
        int tween = Tween.Value(SceneObject, m_alphaValue, to, m_switchAnimationDuration, alpha => m_alphaValue = alpha);
        while (Picto != null)
        {
            // Asked before the colour is written, so that the last alpha still reaches the picture
            // once the tween has ended.
            bool goesOn = Tween.Running(tween);
            Picto.Color = Picto.Color.WithAlpha(m_alphaValue);
            if (!goesOn)
                yield break;
            yield return null;
        }
    }
}

/// <summary>Lets a number and its picture pulse while it changes, in real time.</summary>
public sealed partial class CaracValueAnimator : Component
{
    [Authored] private Curve m_curveScaleText = new(new CurveKey(0, 1));
    [Authored] private SceneObject? m_text;
    [Authored] private Curve m_curveScaleIcon = new(new CurveKey(0, 1));
    [Authored] private SceneObject? m_icon;
    [Authored] private float m_duration;
    [Authored] private float m_timeApplyValue;

    private Routine m_value, m_scale;

    /// <param name="applyValue">Writes the new number, at its moment.</param>
    public IEnumerator Animate(Action? applyValue)
    {
        // A change whose moment has not come yet is dropped: its applyValue is not called.
        m_value.Stop();
        m_scale.Stop();
        m_value = Run(Apply(applyValue));
        m_scale = Run(Scale());
        // Reads the fields anew each frame, so an earlier Animate still waiting here ends with the
        // newer one.
        while (m_value.Running || m_scale.Running)
            yield return null;
    }

    private IEnumerator Apply(Action? applyValue)
    {
        yield return Waitable.Seconds(m_timeApplyValue);
        applyValue?.Invoke();
    }

    private IEnumerator Scale()
    {
        double begun = Clock.Real;
        float t;
        // Writes before it tests, so the first time past 1 is still applied before the loop ends.
        do
        {
            // Without a duration, 2 lies past the end: the scales are written once and the loop is
            // over.
            t = m_duration > 0 ? (float)((Clock.Real - begun) / m_duration) : 2;
            // The curve gives the whole scale here, not a factor on the one that the object had.
            if (m_text != null)
                m_text.Transform.LocalScale = new(m_curveScaleText.At(t));
            if (m_icon != null)
                m_icon.Transform.LocalScale = new(m_curveScaleIcon.At(t));
            yield return null;
        }
        while (t <= 1);
    }
}
