/*
 * Shows action points, as gems in ActionPointsGauge and as text in PaCount. The gauge keeps the
 * enabled and available counts; a change of either restarts one drawing routine, which sets the
 * gems at once when points fall and step by step when they rise. ActionPoint turns a changed state
 * or level into animator triggers. No gem lights up before SetEnable(true), but counts that come
 * earlier are kept.
 */
namespace Corvane.ZEP.Fights.Hud;

/// <summary>One of the gems that show action points.</summary>
public sealed partial class ActionPoint : Component
{
    [Authored] private Animator m_animator;

    /// <summary>Seen on a gem that stands for more than one point.</summary>
    [Authored] private SceneObject? m_second;

    /// <summary>
    /// The names double as animator states and triggers through ToString, so renaming one also
    /// affects Animate and the animator.
    /// </summary>
    public enum State { Disable, Empty, Enable }

    public State CurrentState { get; private set; }

    /// <summary>How many more points it stands for.</summary>
    public int Level { get; private set; }

    public void SetState(State state, int level, bool withTransition)
    {
        // Calls that change nothing stop here, so redrawing the whole row doesn't restart
        // animations. Without a transition the state is forced again.
        if (withTransition && state == CurrentState && level == Level)
            return;
        // Taken before Level is overwritten: going from 0 to 1 gives 1 and plays EnableUp, the way
        // back gives -1 and EnableDown.
        int risen = level - Level;
        (CurrentState, Level) = (state, level);
        if (m_second != null)
            m_second.Active = state == State.Enable && level > 0;
        if (SceneObject.ActiveInScene)
            Animate(risen, withTransition);
    }

    public void SetBlink(bool value) => m_animator.Set("Blink", value);

    private void Animate(int risen, bool withTransition)
    {
        // Triggers stay set until a transition uses them, so leftovers of an earlier change could
        // fire after this one.
        foreach (string trigger in new[] { "Disable", "Empty", "Enable", "EnableUp", "EnableDown" })
            m_animator.ResetTrigger(trigger);
        if (!withTransition)
        {
            m_animator.Play(CurrentState.ToString());
            return;
        }
        m_animator.Trigger(CurrentState.ToString());
        if (CurrentState == State.Enable && risen != 0)
            m_animator.Trigger(risen > 0 ? "EnableUp" : "EnableDown");
    }
}

/// <summary>A row of gems. New ones light up one after another; with more points than gems they begin again from the first.</summary>
public sealed partial class ActionPointsGauge : Component
{
    private const float STEP = 0.1f;

    // Up to so many gems are large, and stand in shorter rows.
    private const int FEW = 8;
    private static readonly (int Columns, Vector2 Size, Vector2 Spacing) s_large = (4, new(70), new(4, 2)), s_small = (5, new(56), new(3, 10));

    [Authored] private List<ActionPoint> m_actionPointList;

    private bool m_enable;
    private int m_availableActionPoints, m_enableActionPoints, m_blinkingActionPoints;

    // What was drawn to its end.
    private int m_lastEnableActionPoint;
    /// <summary>
    /// Index of the point that last got the special sound. SetEnable doesn't reset it, so the same
    /// total isn't announced again.
    /// </summary>
    private int m_lastEnableAvailableActionPointIndex = -1;
    private Routine m_drawing;

    /// <summary>The last of all points lights up for the first time; any other does.</summary>
    [Authored] public event Action? OnNewActionPointAvailableEnableSound;
    [Authored] public event Action? OnActionPointEnableSound;

    public IReadOnlyList<ActionPoint> ActionPointStars => m_actionPointList;

    public void SetActionPoint(int count)
    {
        if (count == m_enableActionPoints)
            return;
        m_enableActionPoints = count;
        UpdateActionPoints();
    }

    public void SetAvailableActionPoint(int count)
    {
        if (count == m_availableActionPoints)
            return;
        m_availableActionPoints = count;
        UpdateActionPoints();
    }

    /// <summary>Shows what a card would cost.</summary>
    public void BlinkActionPoint(int count)
    {
        m_blinkingActionPoints = count;
        // Points are walked, not gems, and the last write to a gem wins. With 10 gems, 12 enabled
        // points and a cost of 3, points 9 to 11 blink, which are gems 9, 0 and 1.
        for (int k = 0; k < Math.Max(m_actionPointList.Count, m_enableActionPoints) && m_actionPointList.Count > 0; k++)
            m_actionPointList[k % m_actionPointList.Count].SetBlink(k >= m_enableActionPoints - count && k < m_enableActionPoints);
    }

    public void SetEnable(bool value)
    {
        m_enable = value;
        if (value)
        {
            UpdateActionPoints();
            return;
        }
        m_drawing.Stop();
        for (int i = 0; i < m_actionPointList.Count; i++)
        {
            m_actionPointList[i].SetBlink(false);
            m_actionPointList[i].SetState(i < m_availableActionPoints ? ActionPoint.State.Empty : ActionPoint.State.Disable, 0, withTransition: false);
        }
        // Makes the next rise start from point 0, so that switching on lights the whole row anew.
        m_lastEnableActionPoint = 0;
    }

    /// <summary>
    /// Drawing is skipped while the object is inactive; this catches up on counts set meanwhile.
    /// </summary>
    protected override void WhenEnabled() => UpdateActionPoints();

    private void UpdateActionPoints()
    {
        if (Get<Grid>() is var grid && grid != null)
            (grid.Count, grid.CellSize, grid.Spacing) = Math.Max(m_availableActionPoints, m_enableActionPoints) <= FEW ? s_large : s_small;
        if (!SceneObject.ActiveInScene || !m_enable || m_actionPointList.Count == 0)
            return;
        // Two routines would set the same gems against each other. A stopped one hasn't updated
        // m_lastEnableActionPoint, so the new one starts again from the last finished drawing.
        m_drawing.Stop();
        m_drawing = Run(Draw(m_enableActionPoints, m_availableActionPoints));
    }

    private IEnumerator Draw(int enabled, int available)
    {
        if (m_blinkingActionPoints > enabled)
            EngineLog.Error("[ActionPointsGauge.SetAPCoroutine] cannot blink non enable action points");
        // Equal counts come here too, for instance when only the available points changed.
        if (enabled <= m_lastEnableActionPoint)
            DrawAtOnce(enabled, available);
        else
            yield return LightUp(enabled, available);
        m_lastEnableActionPoint = enabled;
    }

    private void DrawAtOnce(int enabled, int available)
    {
        int gems = m_actionPointList.Count, rounds = enabled > gems ? enabled / gems : 0;
        for (int i = 0; i < gems; i++)
        {
            // 13 points on 10 gems give level 1 to the first three and 0 to the rest; 20 give
            // level 1 to all, as the remainder is 0.
            int level = i < enabled % gems ? rounds : enabled > gems ? rounds - 1 : 0;
            var state = i < enabled ? ActionPoint.State.Enable : i < available ? ActionPoint.State.Empty : ActionPoint.State.Disable;
            m_actionPointList[i].SetState(state, i < enabled ? level : 0, withTransition: true);
        }
    }

    private IEnumerator LightUp(int enabled, int available)
    {
        int gems = m_actionPointList.Count;
        for (int k = 0; k < Math.Max(gems, enabled); k++)
        {
            var gem = m_actionPointList[k % gems];
            if (k >= enabled)
            {
                gem.SetState(k < available ? ActionPoint.State.Empty : ActionPoint.State.Disable, 0, withTransition: true);
            }
            else if (k >= m_lastEnableActionPoint)
            {
                PlaySound(k, available);
                gem.SetState(ActionPoint.State.Enable, k / gems, withTransition: true);
                yield return Waitable.Seconds(STEP);
            }
            else if (gem.CurrentState != ActionPoint.State.Enable || k + gems >= enabled) // some may have stood for more
            {
                // Points lit before are set without a wait. If the gem is on, only its last point
                // counts: going from 12 to 15 on 10 gems, point 0 is passed over and point 10 sets
                // gem 0 to level 1.
                gem.SetState(ActionPoint.State.Enable, k / gems, withTransition: true);
            }
        }
    }

    private void PlaySound(int point, int available)
    {
        // With 5 available points, lighting point 4 gives the special sound once; lighting it
        // again next turn gives the common one, as long as the total stays.
        if (point != available - 1 || point == m_lastEnableAvailableActionPointIndex)
        {
            OnActionPointEnableSound?.Invoke();
            return;
        }
        m_lastEnableAvailableActionPointIndex = point;
        OnNewActionPointAvailableEnableSound?.Invoke();
    }
}

/// <summary>The same in numbers.</summary>
public sealed partial class PaCount : Component
{
    [Authored] private Text m_currentActionPointText;
    [Authored] private Text m_availableActionPointText;
    [Authored] private Image? m_paImage;
    [Authored] private Sprite? m_paEnableSprite;
    [Authored] private Sprite? m_paDisableSprite;

    private bool m_isWanted = true;
    private int m_available;

    public Transform TextPosition => m_currentActionPointText.Transform;

    public bool IsWanted
    {
        set
        {
            m_isWanted = value;
            // Visibility depends on both the wish and the count, so the stored count is run
            // through again.
            SetAvailableActionPoints(m_available);
        }
    }

    public void SetActionPoints(int count) => m_currentActionPointText.Value = count.ToString(CultureInfo.InvariantCulture);

    /// <summary>Before a player's first turn there is nothing to count.</summary>
    public void SetAvailableActionPoints(int count)
    {
        m_available = count;
        SceneObject.Active = count > 0 && m_isWanted;
        m_availableActionPointText.Value = string.Create(CultureInfo.InvariantCulture, $"/{count}");
    }

    public void SetEnable(bool value)
    {
        if (m_paImage != null)
            m_paImage.Sprite = value ? m_paEnableSprite : m_paDisableSprite;
    }
}
