/*
 * Shows one god in a slot that can be closed, selected, discarded or a jackpot, and rolls a reel
 * of god pictures to reach him. InitGodList builds the reel and SetState chooses the god and the
 * animation. The animation then calls back: OnLaunchScrolling starts the roll, FinishScrolling
 * triggers the closing part, and the other callbacks pass its moments on to listeners.
 * CurrentState is the state last asked for, even while the animation is still under way or the
 * slot is inactive.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Effects;

namespace Corvane.ZEP.Drafts;

/// <summary>How the reels of the little stage roll.</summary>
public sealed partial class DraftGodSlotResources : DataAsset
{
    /// <summary>Between two pictures of the reel.</summary>
    [Authored] public float SpaceBetweenGod { get; private set; } = 80;

    /// <summary>Whole turns before the god who was drawn stops in view.</summary>
    [Authored] public int MinScrollingTurn { get; private set; } = 3;
    [Authored] public float ScrollingDuration { get; private set; } = 2;

    /// <summary>At which the pictures are wholly blurred.</summary>
    [Authored] public float MaxScrollingBlurSpeed { get; private set; } = 100;
    [Authored] private List<Curve> m_scrollingAnimationCurves = [];

    /// <summary>Below 0 any.</summary>
    [Authored] private int m_forceScrollingCurveIndex = -1;

    /// <summary>
    /// The list needs at least one curve, and a forced index has to lie within it: 2 takes the
    /// third curve each time.
    /// </summary>
    public Curve GetRandomScrollingAnimationCurve()
        => m_scrollingAnimationCurves[m_forceScrollingCurveIndex >= 0 ? m_forceScrollingCurveIndex : Chance.Between(0, m_scrollingAnimationCurves.Count)];
}

/// <summary>A part of the little stage: behind its curtain the reel with the gods rolls, and one of them stops in view.</summary>
public sealed partial class DraftGodSlot : Component, IPointerClick
{
    /// <summary>
    /// Holds each trigger that Animate or FinishScrolling can fire, so that Animate can clear them
    /// all. A new transition needs its trigger here too.
    /// </summary>
    private static readonly string[] s_triggers =
        ["SelectedToDiscarded", "SelectedToClosed", "ClosedToSelected", "ClosedToSelectedEnd", "DiscardedToClosed", "JackpotToClosed"];

    /// <summary>
    /// In the order of m_godList: the index of a god is also the place of his picture on the reel.
    /// </summary>
    private readonly List<(Image Sharp, Image Blurred)> m_godListImages = [];

    [Authored] private Animator m_animator;
    [Authored] private Image m_godPictoImage;

    /// <summary>The backs of his cards.</summary>
    [Authored] private List<Image> m_godDeckImages;
    [Authored] private Text m_godName;
    [Authored] private Image m_speedLines;
    [Authored] private ShakeObject m_scrollingShakeObject;

    /// <summary>Moved by the animations, over all that follows.</summary>
    [Authored] private Colour m_tintColor = Colour.White;
    [Authored] private List<Graphic> m_graphicTint = [];

    /// <summary>The reel; it moves downwards.</summary>
    [Authored] private RectTransform m_godListParent;
    [Authored] private Image m_godListImageTemplate;
    [Authored] private DraftGodSlotResources m_resources;

    private God[] m_godList = [];
    private God m_selectedGod;
    private float m_previousScrollingPos;

    [Authored] public event Action? OnSlotMachineTurning;
    [Authored] public event Action? OnSlotMachineErasing;
    [Authored] public event Action? OnSlotMachineSelected;

    public event Action? OnClick;

    /// <summary>
    /// The names are also those of animator states, which Animate plays by name, so renaming one
    /// here breaks the jump to it.
    /// </summary>
    public enum State { None, Closed, Selected, Discarded, Jackpot }

    // Each for who waits for the end of one animation.
    public Action? OnSelectedAnimFinished { get; set; }
    /// <summary>
    /// Called at the end of both ways to close from a shown god, from Selected and from Discarded.
    /// </summary>
    public Action? OnClosedAnimFinished { get; set; }
    public Action? OnJackpotAnimFinished { get; set; }

    public bool Interactable { private get; set; } = true;

    /// <summary>Not while it shows a god.</summary>
    public bool AllowClick { private get; set; } = true;

    public State CurrentState { get; private set; }

    /// <summary>
    /// From one picture to the next: a template 120 high with a space of 80 gives 200.
    /// </summary>
    private float Step => ((RectTransform)m_godListImageTemplate.Transform).Rect.Height + m_resources.SpaceBetweenGod;

    /// <summary>
    /// Meant to be called once for a slot, before it rolls: it adds its pictures to the reel and
    /// removes none.
    /// </summary>
    public void InitGodList(God[] gods)
    {
        m_godList = gods;
        var looks = GameSingleton.Instance.GodUIAssetDictionnary;
        foreach (var god in gods)
        {
            var sharp = m_godListImageTemplate.Copy(m_godListParent);
            // The template must have the blurred picture as its first child; ShowSpeed fades it in
            // over the sharp one.
            var blurred = sharp.Transform[0].Get<Image>()!;
            sharp.Sprite = looks.GetCommonAsset(god, GodCommonUIAssetType.GodSelection);
            blurred.Sprite = looks.GetCommonAsset(god, GodCommonUIAssetType.GodSelectionBlurred);
            sharp.SceneObject.Active = true;
            m_godListImages.Add((sharp, blurred));
        }
        LayOut();
    }

    public void SetState(God god, State state, bool immediate)
    {
        m_selectedGod = god;
        // Without a god the old picture, name and card backs stay, but a roll will find no place
        // to stop.
        if (god != God.None)
        {
            m_godPictoImage.Sprite = GameSingleton.Instance.GodUIAssetDictionnary.GetCommonAsset(god, GodCommonUIAssetType.GodSelection);
            var back = ZepMain.DeckConfiguration!.GetCardBack(god);
            foreach (var image in m_godDeckImages)
                image.Sprite = back == null ? null : back.BackSprite;
            m_godName.Value = i18n.DisplayedText(god);
        }
        GotoState(state, immediate);
    }

    public void GotoState(State state, bool immediate)
    {
        // Must come before CurrentState changes, since Animate picks the transition from the old
        // state to the new one.
        Animate(state, immediate);
        CurrentState = state;
    }

    public void PointerClick(PointerEvent e)
    {
        if (Interactable && AllowClick && !e.Dragging)
            OnClick?.Invoke();
    }

    // Moments of the animations.
    [Callable] public void OnDiscarding() => OnSlotMachineErasing?.Invoke();
    [Callable] public void OnTurning() => OnSlotMachineTurning?.Invoke();
    [Callable] public void OnSelected() => OnSlotMachineSelected?.Invoke();
    [Callable] public void OnTransitionToSelectedFinished() => OnSelectedAnimFinished?.Invoke();
    [Callable] public void OnSelectedToClosedFinished() => OnClosedAnimFinished?.Invoke();
    [Callable] public void OnDiscardedToClosedFinished() => OnClosedAnimFinished?.Invoke();
    [Callable] public void OnJackpotFinished() => OnJackpotAnimFinished?.Invoke();

    /// <summary>Rolls the reel until the god who was drawn stands in view.</summary>
    [Callable]
    public void OnLaunchScrolling()
    {
        int place = Array.IndexOf(m_godList, m_selectedGod);
        if (place < 0)
        {
            // The reel may not have a god whom another server lets play.
            FinishScrolling();
            return;
        }
        // With 10 gods, the drawn one at place 4 and 3 whole turns, the reel moves 4 + 3 * 10 = 34
        // steps. Whole turns end where they began, so only the place decides who is in view.
        float distance = Step * (place + m_resources.MinScrollingTurn * m_godList.Length);
        // The roll starts from the top again. The end of the last roll would count as one huge
        // jump and blur the first picture.
        m_previousScrollingPos = 0;
        m_scrollingShakeObject.Enabled = true;
        Tween.CancelAll(SceneObject);
        Tween.Value(SceneObject, 0, 1, m_resources.ScrollingDuration, t => Scroll(-distance * t),
            new() { Curve = m_resources.GetRandomScrollingAnimationCurve(), Done = FinishScrolling });
    }

    /// <summary>
    /// Animate does nothing while the slot is inactive, but the state is still stored; this shows
    /// it once the slot is enabled.
    /// </summary>
    protected override void WhenEnabled() => Animate(CurrentState, immediate: true);

    protected override void WhenAnimated()
    {
        foreach (var graphic in m_graphicTint)
            graphic.Colour = m_tintColor;
    }

    private void Scroll(float position)
    {
        m_godListParent.AnchoredPosition = m_godListParent.AnchoredPosition with { Y = position };
        LayOut();
        // Speed is the distance since the last call, not per second: 50 units against a maximum of
        // 100 give a blur of 0.5, and 100 or more give 1.
        float speed = Math.Clamp(Math.Abs(position - m_previousScrollingPos) / m_resources.MaxScrollingBlurSpeed, 0, 1);
        m_previousScrollingPos = position;
        ShowSpeed(speed);
        m_scrollingShakeObject.Factor = speed;
    }

    private void FinishScrolling()
    {
        m_animator.Trigger("ClosedToSelectedEnd");
        m_scrollingShakeObject.Enabled = false;
        ShowSpeed(0);
    }

    /// <summary>Pictures that have left the view below come again above.</summary>
    private void LayOut()
    {
        float offset = Math.Abs(m_godListParent.AnchoredPosition.Y), cycle = Step * m_godListImages.Count;
        // Without pictures the cycle is 0, and dividing by it would give no usable number.
        float turns = cycle == 0 ? 0 : MathF.Floor(offset / cycle);
        for (int i = 0; i < m_godListImages.Count; i++)
        {
            // With 10 pictures, a step of 200 and an offset of 2300, one turn of 2000 is done.
            // Picture 0 stands at 2000, more than a step behind, so it moves to 4000; picture 1 at
            // 2200 is still near enough and stays.
            float y = Step * i + cycle * turns;
            ((RectTransform)m_godListImages[i].Sharp.Transform).AnchoredPosition = new(0, offset > Step + y ? y + cycle : y);
        }
    }

    private void ShowSpeed(float speed)
    {
        m_speedLines.Colour = m_speedLines.Colour.WithAlpha(speed);
        // Switched off at speed 0, rather than left on and fully transparent.
        m_speedLines.SceneObject.Active = speed > 0;
        foreach (var (_, blurred) in m_godListImages)
        {
            blurred.Colour = Colour.White.WithAlpha(speed);
            blurred.SceneObject.Active = speed > 0;
        }
    }

    /// <summary>From the state that the slot is in to another one.</summary>
    private void Animate(State to, bool immediate)
    {
        if (!SceneObject.ActiveInScene || to == State.None)
            return;
        // Stops a roll in progress and clears waiting triggers, which could otherwise fire after
        // the new animation has begun.
        Tween.CancelAll(SceneObject);
        ShowSpeed(0);
        foreach (string trigger in s_triggers)
            m_animator.ResetTrigger(trigger);
        // Only these five pairs have a transition. Any other pair, or an immediate change, jumps
        // straight to the state.
        string? way = immediate ? null : (CurrentState, to) switch
        {
            (State.Jackpot, State.Closed) => "JackpotToClosed",
            (State.Discarded, State.Closed) => "DiscardedToClosed",
            (State.Selected, State.Closed) => "SelectedToClosed",
            (State.Closed, State.Selected) => "ClosedToSelected",
            (State.Selected, State.Discarded) => "SelectedToDiscarded",
            _ => null,
        };
        // An immediate jackpot lands on "Selected", so the jackpot animation isn't played again
        // when the slot is merely enabled.
        if (way != null)
            m_animator.Trigger(way);
        else
            m_animator.Play($"{(immediate && to == State.Jackpot ? State.Selected : to)}");
    }
}
