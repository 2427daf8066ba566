/*
 * Keeps the strip of phases of a run and the arrow beside the one looked at. DraftPhaseLayout
 * holds the current index and turns a fight's index within the whole run into a phase and a slot;
 * DraftPhase handles the animator states and pointer input of one phase, and DraftPhaseFightResult
 * the two icons of one fight. A click travels from DraftPhase.OnClick to ShowPhase, which moves
 * the arrow and raises OnPhaseShown. A phase has to be made interactable, by ForceState or Unlock,
 * before ShowPhase accepts it.
 */
namespace Corvane.ZEP.Drafts;

/// <summary>The phases of the run, and how the fights of each have ended. Those that were reached can be looked at.</summary>
public sealed partial class DraftPhaseLayout : Component, IScroll
{
    [Authored] private List<DraftPhase> m_phases;

    /// <summary>Points at the phase that is looked at.</summary>
    [Authored] private SceneObject m_arrow;
    [Authored] private float m_arrowMovementDuration = 0.35f;
    [Authored] private Curve m_arrowMovementEasing = new(new(0, 0), new(1, 1));

    /// <summary>
    /// It is -1 until a phase is set, so that a first SetActivatedPhase(0) isn't taken for a
    /// repetition.
    /// </summary>
    private int m_currentPhase = -1;

    /// <summary>The player looks at another phase.</summary>
    public event Action<int>? OnPhaseShown;

    public float PhaseTransitionDuration => m_arrowMovementDuration;

    /// <summary>The phase of the run, which draws all anew.</summary>
    public int CurrentPhase
    {
        get => m_currentPhase;
        set
        {
            if (value != m_currentPhase)
                SetActivatedPhase(value);
        }
    }

    /// <summary>Shows a phase as the last one that was reached.</summary>
    public void SetActivatedPhase(int value)
    {
        if (value == m_currentPhase)
            return;
        m_currentPhase = value;
        // With value 2 of four phases, 0 and 1 become interactable, 2 is activated as well, and 3
        // is locked. The value must be an index of m_phases, since its arrow position is read
        // below.
        for (int i = 0; i < m_phases.Count; i++)
            m_phases[i].ForceState(i == value, i <= value);
        m_arrow.Active = true;
        // A tween still under way would drag the arrow off the place set next.
        Tween.CancelAll(m_arrow);
        PlaceArrow(m_phases[value].ArrowPosition);
    }

    /// <summary>
    /// With three fights to a phase, index 7 is slot 1 of phase 2, both counted from 0.
    /// </summary>
    public void SetFightResult(int index, bool win) => m_phases[index / DraftState.FIGHTS_PER_PHASE].SetFightResult(index % DraftState.FIGHTS_PER_PHASE, win);

    public IEnumerator AnimateFightResult(int index, bool win)
        => m_phases[index / DraftState.FIGHTS_PER_PHASE].AnimateFightResult(index % DraftState.FIGHTS_PER_PHASE, win);

    public IEnumerator UnlockPhase(int index)
    {
        // Beyond the last phase there is nothing to unlock, and the routine ends at once.
        if (index >= 0 && index < m_phases.Count)
            yield return m_phases[index].Unlock();
    }

    public void ShowPhase(int index)
    {
        // The range check also stops the steps to the previous and next phase at either end of the
        // strip.
        if (index < 0 || index >= m_phases.Count || index == m_currentPhase || !m_phases[index].Interactable)
            return;
        if (m_currentPhase >= 0)
            m_phases[m_currentPhase].Activated = false;
        m_currentPhase = index;
        var phase = m_phases[index];
        Tween.CancelAll(m_arrow);
        // The old phase is let go at once, the new one is activated when the arrow arrives. The
        // comparison in Done leaves it inactive if another has been chosen by then.
        Tween.Value(m_arrow, m_arrow.Transform.LocalPosition.Y, phase.ArrowPosition, m_arrowMovementDuration, PlaceArrow,
            new() { Curve = m_arrowMovementEasing, Done = () => phase.Activated = m_currentPhase == index });
        OnPhaseShown?.Invoke(index);
    }

    public void ShowNextPhase() => ShowPhase(m_currentPhase + 1);

    public void ShowPreviousPhase() => ShowPhase(m_currentPhase - 1);

    /// <summary>The wheel goes on by one phase, however far it was turned.</summary>
    public void Scroll(PointerEvent e)
    {
        if (e.Scroll.Y > 0)
            ShowPreviousPhase();
        else if (e.Scroll.Y < 0)
            ShowNextPhase();
    }

    protected override void WhenCreated()
    {
        m_arrow.Active = false;
        for (int i = 0; i < m_phases.Count; i++)
        {
            // The handler needs its own copy: i is shared by the whole loop and would equal Count
            // by the time of a click.
            int index = i;
            m_phases[i].OnClick += () => ShowPhase(index);
        }
    }

    private void PlaceArrow(float y) => m_arrow.Transform.LocalPosition = m_arrow.Transform.LocalPosition with { Y = y };
}

/// <summary>A phase of three fights.</summary>
public sealed partial class DraftPhase : Component, IPointerEnter, IPointerExit, IPointerClick
{
    private const string ACTIVATED = "Activated", INTERACTABLE = "Interactable";

    [Authored] private Animator m_animator;
    [Authored] private List<DraftPhaseFightResult> m_fightResults;
    [Authored] private Vector3 m_hoverScale = new(1.04f, 1.04f, 1);
    [Authored] private float m_hoverScaleDuration = 0.1f;

    private bool m_activated;

    [Authored] public event Action? OnOverSound;
    [Authored] public event Action? OnClickSound;

    public event Action? OnClick;

    /// <summary>It was reached.</summary>
    public bool Interactable { get; private set; }

    /// <summary>It is looked at.</summary>
    public bool Activated
    {
        get => m_activated;
        set
        {
            if (m_activated == value)
                return;
            m_activated = value;
            m_animator.Set(ACTIVATED, value);
        }
    }

    /// <summary>At which the arrow points.</summary>
    public float ArrowPosition => Transform.LocalPosition.Y + ((RectTransform)Transform).Rect.Centre.Y;

    private bool CanBeChosen => Interactable && !m_activated;

    /// <summary>
    /// A phase can't be activated without being interactable: (true, false) leaves it locked.
    /// </summary>
    public void ForceState(bool isActivated, bool isInteractable)
    {
        (m_activated, Interactable) = (isActivated && isInteractable, isInteractable);
        m_animator.Play(m_activated ? ACTIVATED : isInteractable ? INTERACTABLE : "Locked");
        m_animator.Set(ACTIVATED, m_activated);
    }

    public void SetFightResult(int index, bool win) => m_fightResults[index].SetResult(win);

    public IEnumerator AnimateFightResult(int index, bool win) => m_fightResults[index].AnimateResult(win);

    public IEnumerator Unlock()
    {
        m_animator.Trigger("Unlock");
        yield return m_animator.Await(INTERACTABLE);
        // Set after the animation, so ShowPhase refuses the phase until then. Whoever wants to
        // show it has to wait for this routine first.
        Interactable = true;
    }

    public void PointerEnter(PointerEvent e)
    {
        if (!CanBeChosen)
            return;
        OnOverSound?.Invoke();
        ScaleTo(m_hoverScale);
    }

    /// <summary>
    /// Not guarded by CanBeChosen: the phase may have been activated while the pointer was over it,
    /// and must still shrink back.
    /// </summary>
    public void PointerExit(PointerEvent e) => ScaleTo(Vector3.One);

    public void PointerClick(PointerEvent e)
    {
        if (!CanBeChosen || e.Dragging)
            return;
        OnClickSound?.Invoke();
        ScaleTo(Vector3.One);
        OnClick?.Invoke();
    }

    private void ScaleTo(Vector3 scale)
    {
        Tween.CancelAll(SceneObject);
        Tween.Scale(Transform, scale, m_hoverScaleDuration);
    }
}

/// <summary>How a fight has ended.</summary>
public sealed partial class DraftPhaseFightResult : Component
{
    [Authored] private Image m_victoryIcon, m_defeatIcon;
    [Authored] private Animator m_animator;

    public void SetResult(bool win)
    {
        m_victoryIcon.SceneObject.Active = win;
        m_defeatIcon.SceneObject.Active = !win;
    }

    public IEnumerator AnimateResult(bool win)
    {
        SetResult(win);
        yield return m_animator.PlayOnce(win ? "Victory" : "Defeat");
    }

    protected override void WhenCreated() => m_victoryIcon.SceneObject.Active = m_defeatIcon.SceneObject.Active = m_animator.Enabled = false;
}
