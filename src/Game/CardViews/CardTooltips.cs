using System.Collections;
using Corvane.ZEP.Core;
using Engine;

namespace Corvane.ZEP.CardViews;

/// <summary>Where a fight shows cards that it explains; the screen around the board knows the places.</summary>
public interface ICardStands
{
    Transform TooltipParent { get; }

    /// <summary>Darkens the board behind a card where fingers point; null where the mouse does.</summary>
    Image? TooltipBackground { get; }

    /// <summary>Its place in the world, its scale and its layer are the card's.</summary>
    Transform GetCardStand(bool isMine);
}

public sealed partial class CardTooltipParameters : DataAsset
{
    [Authored] public float FadeDuration { get; private set; } = 0.25f;
    [Authored] public Curve Curve { get; private set; } = new(new CurveKey(0, 0, 0, 0), new CurveKey(1, 1, 0, 0));
}

/// <summary>A card that stands beside the board for a while.</summary>
public abstract class CardOnStand(CardTooltipParameters parameters, ICardStands stands)
{
    private const float BACKGROUND = 0.615f;

    private CanvasGroup? m_cardCanvasGroup;

    public CardView? CardView { get; private set; }

    private protected CardTooltipParameters Parameters => parameters;

    private protected void Make(ICardInstance card, ICardPlayer? fighter, WithCardInstance? representation, bool isMine)
    {
        var stand = stands.GetCardStand(isMine);
        CardView = ZepMain.PrefabFactory!.CreateCardView(card, fighter, representation);
        CardView.SceneObject.SetLayerRecursively(stand.SceneObject.Layer);
        CardView.Transform.SetParent(stands.TooltipParent, keepWorld: false);
        CardView.Transform.Position = stand.Position;
        CardView.Transform.LocalScale = stand.LocalScale;
        CardView.EnableCollider(false);
        m_cardCanvasGroup = CardView.SceneObject.GetOrAdd<CanvasGroup>();
        m_cardCanvasGroup.Interactable = m_cardCanvasGroup.BlocksPointer = false;
        m_cardCanvasGroup.Alpha = 0;
    }

    private protected int FadeCard(float seconds)
    {
        var group = m_cardCanvasGroup!;
        Tween.CancelAll(group.SceneObject);
        return Tween.Value(group.SceneObject, 0, 1, seconds, alpha => group.Alpha = alpha, parameters.Curve);
    }

    private protected void Darken(float seconds)
    {
        var background = stands.TooltipBackground;
        if (background == null)
            return;
        background.Enabled = true;
        Tween.CancelAll(background.SceneObject);
        Tween.Value(background.SceneObject, 0, BACKGROUND, seconds, alpha => background.WithAlpha(alpha), parameters.Curve);
    }

    /// <summary>Ends with the card's end, also when the screen goes first.</summary>
    private protected IEnumerator FadeAway(float seconds)
    {
        var view = CardView;
        var group = m_cardCanvasGroup;
        CardView = null;
        if (view == null || group == null)
            yield break;
        Tween.CancelAll(view.SceneObject);
        if (group.Alpha > 0)
            yield return Wait(Tween.Fade(group, 0, seconds));
        var background = stands.TooltipBackground;
        if (background != null && background.Enabled && background.Colour.A > 0)
            yield return Wait(Tween.Value(background.SceneObject, background.Colour.A, 0, seconds, alpha => background.WithAlpha(alpha)));
        if (view != null)
            view.SceneObject.Destroy();
    }

    private protected static IEnumerator Wait(int tween)
    {
        while (Tween.Running(tween))
            yield return null;
    }
}

/// <summary>The card of something on the board, with all that explains it, while the pointer rests there.</summary>
/// <param name="target">Whose card it is.</param>
/// <param name="isMine">The side of the board's object.</param>
/// <param name="fighter">The player of that side.</param>
public sealed class CardTooltip(CardTooltipParameters parameters, ICardStands stands, WithCardInstance target, bool isMine, ICardPlayer? fighter)
    : CardOnStand(parameters, stands)
{
    private const float EXPLAIN_DELAY = 0.8f, EXPLAIN_SECONDS = 0.2f, EXPLAIN_STEP = 0.05f;

    public void Create()
    {
        Make(target.CardInstance, fighter, target, isMine);
        if (target.CardInstance.TradingCard.CardDataAsset.HasCapacities && ZepMain.TooltipFactory!.CardCapacityTooltip is var template && template != null)
        {
            var column = template.Copy(CardView!.Transform);
            column.AttachToCard(CardView, isMine ? HorizontalAlignement.LEFT : HorizontalAlignement.RIGHT, isMine ? VerticalAlignement.BOTTOM : VerticalAlignement.TOP);
            column.Open(EXPLAIN_DELAY, EXPLAIN_SECONDS, EXPLAIN_STEP);
        }
        Darken(Parameters.FadeDuration);
        FadeCard(Parameters.FadeDuration);
    }

    public void Release() => GameSingleton.Instance.Run(FadeAway(Parameters.FadeDuration));
}

/// <summary>The card that is being played.</summary>
public sealed class CardPreviewTooltip(CardTooltipParameters parameters, ICardStands stands, CardInstance card) : CardOnStand(parameters, stands)
{
    // Where fingers point, cards come and go faster.
    private const float TOUCH_SECONDS = 0.1f;

    private float Seconds => Pointers.MouseInUse ? Parameters.FadeDuration : TOUCH_SECONDS;

    /// <summary>Makes the card, which can't be seen yet.</summary>
    public void Create(ICardPlayer? fighter = null, bool isMine = false) => Make(card, fighter, null, isMine);

    public IEnumerator FadeIn()
    {
        yield return Wait(FadeCard(Seconds));
        Darken(Seconds);
    }

    public IEnumerator FadeOut() => FadeAway(Seconds);
}
