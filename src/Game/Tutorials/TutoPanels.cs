/*
 * Panels that a lesson lays over the fight, and the base class of the screens between lessons. The
 * turn banner and both tooltips work in two steps: an Open with arguments stores or writes what is
 * to be shown, and a callback, the frame loop or a routine reveals it afterwards. The Show
 * switches of the tooltips filter which notes appear and are read at that second step. The mission
 * panel passes its button on as an event, and AbstractTutoUI gives its screens a close event
 * through which the menu state goes on.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Tutorials;

// What lies on the screen of a lesson.

/// <summary>Says whose turn begins, and what it brings.</summary>
public sealed partial class TutoTurnStart : AnimatedMenu
{
    [Authored] private Text? m_turnText;
    [Authored] private Text? m_nameText;
    [Authored] private Text? m_paText;
    [Authored] private SceneObject? m_playFX;

    private bool m_withFX;
    private Action? m_onPaFXFinished;

    /// <summary>
    /// Flag and callback are stored before the panel opens, because PlayFX and OnPAFXFinished read
    /// them later. Each call overwrites both, so a turn opened with null never runs the action of
    /// an earlier turn.
    /// </summary>
    public void Open(int turn, int pa, God god, bool withFx, Action? onPAFXFinished)
    {
        (m_withFX, m_onPaFXFinished) = (withFx, onPAFXFinished);
        Write(m_turnText, GameSingleton.GetText(i18nTextKey.UI_TURN_NUMBER, turn));
        Write(m_nameText, GameSingleton.GetText(i18nTextKey.UI_TURN_GODNAME, i18n.DisplayedText(god)));
        Write(m_paText, GameSingleton.GetText(i18nTextKey.TUTO_02_PA_TURN_INFO, pa));
        Open();
    }

    [Callable]
    public void PlayFX()
    {
        if (m_withFX && m_playFX != null)
            m_playFX.Active = true;
    }

    [Callable]
    public void OnPAFXFinished() => m_onPaFXFinished?.Invoke();

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        // PlayFX only ever switches the effect on. Without this reset a banner used again would
        // still show it, even when opened with withFx false.
        if (m_playFX != null)
            m_playFX.Active = false;
    }

    private static void Write(Text? text, string value)
    {
        if (text != null)
            text.Value = value;
    }
}

/// <summary>Says beside a card what its numbers mean: briefly whenever it is read, at length when the player first sees one.</summary>
public sealed partial class TutoCardTooltipUI : Component
{
    // The card's own measures are of the world, the callouts' of the screen.
    private const float UNITS = 100;

    [Authored] private SceneObject? m_tooltipCost, m_tooltipAttack, m_tooltipLife, m_tooltipMovement, m_fxs;

    /// <summary>Those that are only shown at length.</summary>
    [Authored] private SceneObject? m_tooltipCost2, m_tooltipAttack2, m_tooltipLife2, m_tooltipMovement2, m_fxs2;
    [Authored] private Animator m_animator;

    private Transform? m_parent;
    private double m_openingTime;
    /// <summary>
    /// Open and Close write m_opening and m_closing together, so never more than one is set and the
    /// later call within a frame wins.
    /// </summary>
    private bool m_opening, m_closing, m_openLong;
    private CardView? m_cardView;
    /// <summary>
    /// How far the cost callout has already been moved down, so that ShowCallOuts needs to apply
    /// only the difference.
    /// </summary>
    private float m_lowered;

    /// <summary>
    /// These four switches matter only in the short form; the long form ignores them. They are read
    /// when the callouts appear, not when Open is called.
    /// </summary>
    public bool ShowCost { private get; set; } = true;
    public bool ShowAttack { private get; set; } = true;
    public bool ShowLife { private get; set; } = true;
    public bool ShowMovement { private get; set; } = true;

    /// <param name="card">What is explained.</param>
    /// <param name="longTooltip">All of it, at length.</param>
    /// <param name="delay">Seconds until then.</param>
    /// <param name="parent">What it follows.</param>
    public void Open(CardView card, bool longTooltip, float delay, Transform parent)
    {
        (m_cardView, m_openLong, m_parent, m_openingTime) = (card, longTooltip, parent, Clock.Real + delay);
        (m_opening, m_closing) = (true, false);
        SceneObject.Active = true;
        // The parts may still be on from the last card, so all are hidden until the delay is over.
        // The animator's object is active meanwhile, with nothing to see.
        foreach (var part in new[] { m_fxs, m_fxs2, m_tooltipCost, m_tooltipAttack, m_tooltipLife, m_tooltipMovement, m_tooltipCost2, m_tooltipAttack2, m_tooltipLife2, m_tooltipMovement2 })
            Show(part, false);
    }

    /// <summary>
    /// Only a request, which EachFrame carries out. It also drops an opening that still waits for
    /// its delay, so those callouts never appear.
    /// </summary>
    public void Close() => (m_opening, m_closing) = (false, true);

    protected override void EachFrame()
    {
        // Position and size are copied anew each frame, because the card may move or grow. A
        // parent with a world scale of 0.01 gives a local scale of 1.
        if (m_parent != null)
            (Transform.Position, Transform.LocalScale) = (m_parent.Position, m_parent.WorldScale * UNITS);
        if (m_closing)
        {
            m_closing = false;
            SceneObject.Active = false;
        }
        else if (m_opening && Clock.Real >= m_openingTime && m_cardView != null)
        {
            m_opening = false;
            ShowCallOuts(m_cardView);
        }
    }

    private static void Show(SceneObject? part, bool isShown)
    {
        if (part != null)
            part.Active = isShown;
    }

    private void ShowCallOuts(CardView card)
    {
        Show(m_openLong ? m_fxs2 : m_fxs, true);
        // A card whose TradingCard is null counts as no creature, so at most its cost is
        // explained.
        bool isCreature = card.TradingCard is var known && known != null && known.CardType == CardType.Summon;
        // The notes of a card in the right half stand at its left, where the cost is.
        Pair(m_tooltipCost, m_tooltipCost2, true, ShowCost && card.Visual.Position.X < 0);
        Pair(m_tooltipAttack, m_tooltipAttack2, isCreature, ShowAttack);
        Pair(m_tooltipLife, m_tooltipLife2, isCreature, ShowLife);
        Pair(m_tooltipMovement, m_tooltipMovement2, isCreature, ShowMovement);
        // Where the card has its cost.
        if (m_tooltipCost != null)
        {
            // The distance between the top of the visual and the top of the card's shape. The
            // callout moves by the change since last time: a first card with 30 moves it down 30,
            // a next one with 50 only 20 more, and the same card again 0. Subtracting the full
            // value each time would let it sink further with every opening.
            float lowered = card.Visual.Rect.Max.Y - card.Shape.Max.Y;
            m_tooltipCost.Transform.LocalPosition -= new Vector3(0, lowered - m_lowered, 0);
            m_lowered = lowered;
        }
        m_animator.Play(m_openLong ? "OpenLong" : "OpenShort");

        // In the short form only the first object can show, and only if wanted; in the long form
        // both show. With ShowAttack false, a creature gets no attack note in short but both at
        // length, while a card that is no creature gets none either way.
        void Pair(SceneObject? one, SceneObject? other, bool isThere, bool isWanted)
        {
            Show(one, isThere && (m_openLong || isWanted));
            Show(other, isThere && m_openLong);
        }
    }
}

/// <summary>Says what the numbers of a creature under the pointer mean.</summary>
public sealed partial class TutoSummonTooltipUI : Component
{
    private const float PAUSE = 0.05f;

    [Authored] private TooltipUI m_tooltipName, m_tooltipAttack, m_tooltipLife;
    [Authored] public TooltipUI ArmorTooltip { get; private set; } = null!;

    private bool m_showName = true;

    public bool ShowLife { private get; set; } = true;
    public bool ShowAttack { private get; set; } = true;
    public bool ShowArmor { private get; set; } = true;

    /// <summary>
    /// Unlike the other switches, which count from the next opening on, turning this one off also
    /// closes a name that is already open.
    /// </summary>
    public bool ShowName
    {
        set
        {
            m_showName = value;
            if (!value)
                m_tooltipName.Close();
        }
    }

    public void Open(SummonController controller)
    {
        // The name depends on who owns the creature, so it is written on each opening; the other
        // three texts are the same for all creatures and are set once in WhenStarted.
        m_tooltipName.SetInfo(GameSingleton.GetText(controller.IsMine ? i18nTextKey.TUTO_SUMMON_MINE : i18nTextKey.TUTO_SUMMON_OPPONENT));
        m_tooltipName.UpdatePosition(controller.GetTopBoundPos());
        SceneObject.Active = true;
        Run(OpenAll(controller.Attack, controller.Life, controller.Armor));
    }

    protected override void WhenStarted()
    {
        ArmorTooltip.SetInfo(GameSingleton.GetText(i18nTextKey.TUTO_SUMMON_ARMOR));
        m_tooltipAttack.SetInfo(GameSingleton.GetText(i18nTextKey.TUTO_SUMMON_ATTACK));
        m_tooltipLife.SetInfo(GameSingleton.GetText(i18nTextKey.TUTO_SUMMON_LIFE));
    }

    private IEnumerator OpenAll(int attack, int life, int armor)
    {
        // The array is built once when the routine starts, so switches changed during the pauses
        // have no effect on this opening. Attack 3, life 5 and armor 0 open name, attack and life
        // 0.05 seconds apart; a skipped tooltip costs no pause.
        foreach (var (tooltip, isWanted) in new[] { (m_tooltipName, m_showName), (m_tooltipAttack, attack > 0 && ShowAttack), (m_tooltipLife, life > 0 && ShowLife), (ArmorTooltip, armor > 0 && ShowArmor) })
        {
            if (!isWanted)
                continue;
            tooltip.Open();
            yield return Waitable.Seconds(PAUSE);
        }
    }
}

/// <summary>What is to be done in a lesson.</summary>
public sealed partial class TutoMissionUI : AnimatedMenu
{
    [Authored] private Button m_nextButton;

    public event Action? OnNextClick;

    /// <summary>
    /// The event is read at the click, so listeners may come and go after the start, and a click
    /// without any does nothing.
    /// </summary>
    protected override void WhenStarted() => m_nextButton.Click += () => OnNextClick?.Invoke();
}

/// <summary>A card beside a long explanation.</summary>
public sealed partial class TutoExplainPanelUI : AnimatedMenu
{
    [Authored] public TooltipUIBigInfo TooltipBig { get; private set; } = null!;
    [Authored] public Button BackgroundBlocker { get; private set; } = null!;

    /// <summary>Where the card comes to lie.</summary>
    [Authored] public Transform CardCapacityDummy { get; private set; } = null!;
    [Authored] public Transform CardPreviewDummy { get; private set; } = null!;

    [Callable]
    public void OpenBigTooltip() => TooltipBig.Open();
}

/// <summary>A screen between the lessons.</summary>
public abstract partial class AbstractTutoUI : AnimatedMenu
{
    public event Action? OnTutoClose;

    public void TriggerOnClose() => OnTutoClose?.Invoke();

    /// <summary>
    /// The menu state calls this before it closes the screen itself. Otherwise that closing would
    /// raise OnTutoClose and go on to the next lesson a second time.
    /// </summary>
    public void RemoveAllCloseEvent() => OnTutoClose = null;

    /// <summary>
    /// The menu state waits for this before it calls Open, so handlers for OnOpenComplete that are
    /// added here are in place in time.
    /// </summary>
    public abstract IEnumerator Init(TutorialStep step);
}
