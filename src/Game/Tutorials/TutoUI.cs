/*
 * Gathers the helpers of a lesson on one screen and links them to the fight. At the start it hides
 * them and subscribes to the card events of GameSingleton and the pointer target of the board; at
 * the end it takes those subscriptions back. Lesson code drives the public parts directly, while
 * the card and creature tooltips also open by themselves as long as their Enable switch is on.
 * StartTurn and FightText are routines, so a caller that waits for them goes on only when the
 * banner or the text is done.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Tutorials;

/// <summary>All that helps a newcomer lies over his fight, hidden until a script or a routine wants it.</summary>
public sealed partial class TutoUI : ScreenBase
{
    /// <summary>
    /// FIGHT is the animation that is started, DONE the state whose name ends the wait in
    /// FightText. Both must match the names in the animator.
    /// </summary>
    private const string FIGHT = "Fight !", DONE = "Done";

    // Over all that stands on the board.
    private const float NEARER = -19;

    // How long the banners of both gods stay by themselves.
    private const float RIVAL_BANNER = 2, OWN_BANNER = 4;

    [Authored] private Mask m_mask;
    [Authored] private PrefabPath m_ovrinHighlight = new();
    [Authored] private PrefabPath m_zzZIllus = new();
    [Authored] private PrefabPath m_movementIllus = new();
    [Authored] private PrefabPath m_dragTrail = new();
    [Authored] private TutoTurnStart m_graskTurnStart;
    [Authored] private TutoTurnStart m_gorrimTurnStart;
    [Authored] private SceneObject m_ovrinShuffleSoundObject;
    [Authored] private Animator m_fightTextAnimator;

    /// <summary>
    /// Both tooltips start disabled, so previews and creatures explain nothing until a lesson sets
    /// the Enable properties.
    /// </summary>
    private bool m_isCardDragging, m_enableCardTooltip, m_enableSummonTooltip;

    [Authored] public TutoMissionUI Mission1 { get; private set; } = null!;
    [Authored] public TutoMissionUI Mission2 { get; private set; } = null!;
    [Authored] public TutoMissionUI Mission3 { get; private set; } = null!;
    [Authored] public TutoExplainPanelUI ExplainPanel { get; private set; } = null!;

    /// <summary>Covers the screen while the player has to read.</summary>
    [Authored] public Button Blocker { get; private set; } = null!;
    [Authored] public TutoCardTooltipUI CardTooltip { get; private set; } = null!;
    [Authored] public TutoSummonTooltipUI SummonTooltip { get; private set; } = null!;

    /// <summary>The hand that points; others copy it.</summary>
    [Authored] public SceneObject BigHandVertical { get; private set; } = null!;
    [Authored] public SceneObject BigHandLateral { get; private set; } = null!;
    [Authored] public TooltipUIBigInfo TooltipBigInfo { get; private set; } = null!;
    [Authored] public GodDialogs GodDialogs { get; private set; } = null!;

    /// <summary>Over everything.</summary>
    [Authored] public SceneObject OverallContainer { get; private set; } = null!;

    /// <summary>
    /// This and the other prefab properties go through Load at every read and may give null, so
    /// callers have to check.
    /// </summary>
    public SceneObject? OvrinHighlight => Load(m_ovrinHighlight);
    public SceneObject? ZzZIllustration => Load(m_zzZIllus);
    public SceneObject? MovementIllustration => Load(m_movementIllus);

    /// <summary>Leads from a card to where it can go.</summary>
    public SceneObject? DragTrail => Load(m_dragTrail);

    /// <summary>Previewed cards say what their numbers mean.</summary>
    public bool EnableCardTooltip
    {
        get => m_enableCardTooltip;
        set
        {
            // Has to come before the assignment: OnCardPreviewEnd closes the tooltip only while
            // the flag is still on. The other way round, switching off would leave an open tooltip
            // standing.
            OnCardPreviewEnd(null);
            m_enableCardTooltip = value;
        }
    }

    /// <summary>So do creatures under the pointer.</summary>
    public bool EnableSummonTooltip
    {
        get => m_enableSummonTooltip;
        set
        {
            // Here the order doesn't matter, since hiding doesn't look at the flag.
            if (!value)
                ReleaseAllRolloverTooltip();
            m_enableSummonTooltip = value;
        }
    }

    /// <summary>Dims the fight behind the card that flies into the hand next.</summary>
    public void DisplayCardMask()
    {
        var hud = ZepMain.FrontGameUI!;
        // The mask takes over the layer of the fight's interface, children included, before it is
        // started with that interface's transform. HideCardMask stops it with this screen's own
        // transform instead.
        m_mask.SceneObject.SetLayerRecursively(hud.SceneObject.Layer);
        m_mask.StartAnim(hud.Transform);
    }

    public void HideCardMask() => m_mask.StopAnim(Transform);

    /// <summary>Shows at once all that a card's numbers mean, or hides it again.</summary>
    public void ForceCardPreview(CardView card, bool start)
    {
        // While tooltips are disabled a stop is ignored too; nothing is lost, as EnableCardTooltip
        // has already closed the tooltip when it was switched off.
        if (!m_enableCardTooltip)
            return;
        // Shares the one CardTooltip with the previews, so whichever opens last replaces the
        // other. A delay of 0 lets the callouts appear at the next frame in which the tooltip is
        // updated.
        if (start)
            CardTooltip.Open(card, longTooltip: true, delay: 0, card.Visual);
        else
            CardTooltip.Close();
    }

    public void DisplaySummonToolTip(SummonController controller)
    {
        if (!m_enableSummonTooltip)
            return;
        // Hidden while it moves, so it isn't seen jumping from the last creature to this one; Open
        // shows it again.
        SummonTooltip.SceneObject.Active = false;
        // The parent changes first, because keepWorld false doesn't preserve the place in the
        // world; the position set next is then the final one. From here on the tooltip no longer
        // hangs below this screen, which is why WhenStarted arranges for its own removal.
        SummonTooltip.Transform.SetParent(GameSingleton.Instance.CanvasUIWorld, keepWorld: false);
        SummonTooltip.Transform.Position = controller.Transform.Position + new Vector3(0, 0, NEARER);
        SummonTooltip.Open(controller);
    }

    public void ReleaseAllRolloverTooltip() => SummonTooltip.SceneObject.Active = false;

    /// <summary>
    /// The sound is bound to the object being active, so each start needs StopShuffleOvrinSound
    /// before it can be started again.
    /// </summary>
    public void PlayShuffleOvrinSound() => m_ovrinShuffleSoundObject.Active = true;

    public void StopShuffleOvrinSound() => m_ovrinShuffleSoundObject.Active = false;

    /// <param name="turn">Its number.</param>
    /// <param name="pa">The points that it brings.</param>
    /// <param name="god">Whose it is; nothing for others than the two of the lessons.</param>
    /// <param name="withFx">Lets the points be seen that are new.</param>
    /// <param name="durationOverride">In seconds; below 0 as usual.</param>
    /// <param name="onPaFXFinished">The new points have been seen.</param>
    public IEnumerator StartTurn(int turn, int pa, God god, bool withFx = false, float durationOverride = -1, Action? onPaFXFinished = null)
    {
        // For another god the routine ends at once and onPaFXFinished is never called.
        if (god is not (God.Gorrim or God.Grask))
            yield break;
        var (banner, usual) = god == God.Gorrim ? (m_gorrimTurnStart, RIVAL_BANNER) : (m_graskTurnStart, OWN_BANNER);
        // Effect and callback are passed on for Grask alone. Whoever starts a turn of Gorrim must
        // not wait for onPaFXFinished.
        banner.Open(turn, pa, god, withFx && god == God.Grask, god == God.Grask ? onPaFXFinished : null);
        // 0 is a valid override and closes the banner without a stay. With the default of -1,
        // Gorrim's banner stays 2 seconds and Grask's 4.
        yield return Waitable.Seconds(durationOverride >= 0 ? durationOverride : usual);
        // The lesson may have been left during the wait, and the banner with it.
        if (banner == null)
            yield break;
        yield return banner.CloseCoroutine();
    }

    public IEnumerator FightText()
    {
        m_fightTextAnimator.SceneObject.Active = true;
        m_fightTextAnimator.Play(FIGHT);
        // Polled once per frame, with the animator checked each time because it can vanish along
        // with the screen. The animation has to end in the state Done, or the caller keeps
        // waiting.
        while (m_fightTextAnimator != null && m_fightTextAnimator.State.Name != Animator.Hash(DONE))
            yield return null;
        if (m_fightTextAnimator != null)
            m_fightTextAnimator.SceneObject.Active = false;
    }

    protected override void WhenStarted()
    {
        foreach (var hidden in new[] { m_ovrinShuffleSoundObject, Mission1.SceneObject, Mission2.SceneObject, Mission3.SceneObject, BigHandVertical, BigHandLateral,
            ExplainPanel.SceneObject, TooltipBigInfo.SceneObject, CardTooltip.SceneObject, SummonTooltip.SceneObject, Blocker.SceneObject, m_fightTextAnimator.SceneObject })
            hidden.Active = false;
        var game = GameSingleton.Instance;
        game.OnCardPreviewBegin += OnCardPreviewBegin;
        game.OnCardPreviewEnd += OnCardPreviewEnd;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnCardDragEnd += OnCardDragEnd;
        game.OnCardDragCancelled += OnCardDragCancelled;
        // Kept in a local, so that the end unsubscribes from the same board even if
        // ZepMain.Playground has changed by then. Without a playground, creature tooltips open
        // only through DisplaySummonToolTip.
        var board = ZepMain.Playground == null ? null : ZepMain.Playground.Board;
        if (board != null)
            board.OnMousePhysicalTargetChanged += OnOverTarget;
        // GameSingleton and the board can outlive this screen, so each subscription above needs
        // its counterpart here; otherwise they would go on calling a screen that is gone.
        this.AtEnd(() =>
        {
            game.OnCardPreviewBegin -= OnCardPreviewBegin;
            game.OnCardPreviewEnd -= OnCardPreviewEnd;
            game.OnCardDragBegin -= OnCardDragBegin;
            game.OnCardDragEnd -= OnCardDragEnd;
            game.OnCardDragCancelled -= OnCardDragCancelled;
            if (board != null)
                board.OnMousePhysicalTargetChanged -= OnOverTarget;
            // It may lie in the world by now.
            if (SummonTooltip != null)
                SummonTooltip.SceneObject.Destroy();
        });
    }

    /// <summary>
    /// The bundle name is derived from the menu entry TutoUI, so the illustrations must be packed
    /// in that bundle.
    /// </summary>
    private static SceneObject? Load(PrefabPath path) => path.LoadImmediate(AssetBundleUtility.GetUIMenuPrefabBundleName(nameof(UIMenu.TutoUI)));

    private void OnCardPreviewBegin(CardView card)
    {
        // The callouts wait a second. A preview that ends after 0.4 seconds closes the tooltip
        // before that, and nothing is shown.
        if (m_enableCardTooltip)
            CardTooltip.Open(card, longTooltip: false, delay: 1, card.Visual);
    }

    /// <summary>
    /// The card isn't used, which lets EnableCardTooltip pass null.
    /// </summary>
    private void OnCardPreviewEnd(CardView? card)
    {
        if (m_enableCardTooltip)
            CardTooltip.Close();
    }

    /// <summary>
    /// Set for the length of a drag. End and cancel must both clear it, or creature tooltips would
    /// stay blocked in OnOverTarget.
    /// </summary>
    private void OnCardDragBegin(CardView card) => m_isCardDragging = true;
    private void OnCardDragCancelled(CardView card) => m_isCardDragging = false;
    private void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state) => m_isCardDragging = false;

    private void OnOverTarget(WithCardTargetLocation? target)
    {
        // During a drag the pointer passes over creatures as targets for the card, so tooltips are
        // neither opened nor hidden until the target changes after it.
        if (m_isCardDragging)
            return;
        // Anything but a creature, including no target, hides the tooltip. Whether one may open is
        // decided in DisplaySummonToolTip.
        if (target.Is(out SummonController? summon))
            DisplaySummonToolTip(summon);
        else
            ReleaseAllRolloverTooltip();
    }
}
