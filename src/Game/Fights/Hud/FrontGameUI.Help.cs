using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Fights.Hud;

// What explains things in words.
public sealed partial class FrontGameUI
{
    private readonly Dictionary<TooltipUISide, TooltipUI> m_tooltipDico = [];

    [Authored] private ToolTipParent m_tooltipParent;
    [Authored] private TooltipUI? m_tooltipPaGauge;
    [Authored] private TooltipUIBigInfo? m_tooltipUIBigInfo;

    private static readonly Vector2 s_halfCard = new(240, 340);

    // How long a note is read, and how far left of the middle it lies: beside the rival's reserve.
    private const float NOTE_SECONDS = 4, LETTERS_A_SECOND = 11, NOTE_ASIDE = 290;

    // While a god speaks in a lesson it lies beside his bubble.
    private const float ASIDE_OF_OWN = -846, ASIDE_OF_RIVAL = 510;

    // On parchment.
    private const string WARNING = "#B42318";

    private TooltipUI? m_currentUITooltip;
    private bool m_bigInfoDisplayed, m_couldEndTurn;

    /// <summary>A note that never comes again.</summary>
    private PopupInfoUI? m_toldOnce;

    // Of a second target: that it is to be chosen, and what for.
    private string m_request = "", m_effect = "";

    public Transform TooltipParent => m_tooltipParent.Transform;

    public TooltipUI? TooltipPaGauge => m_tooltipPaGauge;
    public bool ShowPaGaugeTooltip { private get; set; } = true;

    /// <summary>What the last text at a place said.</summary>
    public string UITooltipText { get; private set; } = "";

    /// <summary>Tells the player something above the board, so that he can go on at once. What he is told only once isn't cut short by it.</summary>
    /// <param name="text">What he is told.</param>
    /// <param name="stays">Until he takes a card up, or <see cref="PopupInfoUI.CloseInGameError"/>.</param>
    public void Tell(string text, bool stays = false)
    {
        if (m_toldOnce == null || !m_toldOnce.IsOpen)
            PopupInfoUI.DisplayInGameError(text, stays ? 0 : Math.Max(NOTE_SECONDS, text.Length / LETTERS_A_SECOND));
    }

    /// <summary>Once, when a creature leaves the board because the relic before it is broken.</summary>
    public void ExplainWayHome()
    {
        if (!PlayerPreferences.KnowsWayHome)
            PlayerPreferences.KnowsWayHome = TellOnce("CREATURE_GOES_HOME");
    }

    /// <summary>Once, when a creature of the player fells somebody on its way.</summary>
    public void ExplainBlow()
    {
        if (!PlayerPreferences.KnowsBlows)
            PlayerPreferences.KnowsBlows = TellOnce("CREATURE_WALKS_ON");
    }

    /// <summary>Shows a text at a place of the world; only one at a time.</summary>
    public TooltipUI? DisplayUITooltip(string text, Vector3 position, TooltipUISide side)
    {
        HideUITooltip(0);
        if (!m_tooltipDico.TryGetValue(side, out var tooltip) || tooltip == null)
        {
            var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.GetTooltip(side);
            if (template == null)
                return null;
            tooltip = m_tooltipDico[side] = template.Copy(TooltipParent);
        }
        (m_currentUITooltip, UITooltipText) = (tooltip, text);
        tooltip.SceneObject.Active = false;
        tooltip.SetInfo(text);
        PlaceTooltip((RectTransform)tooltip.Transform, position, side);
        tooltip.Open();
        return tooltip;
    }

    /// <param name="delay">Seconds until then.</param>
    public void HideUITooltip(float delay)
    {
        var tooltip = m_currentUITooltip;
        if (tooltip == null)
            return;
        if (delay > 0)
            GameSingleton.Instance.Run(CloseLater(tooltip, delay));
        else
            tooltip.Close();
    }

    /// <summary>Lifts the player's reserve, or lays it down again.</summary>
    public void RaiseReserve(bool value)
    {
        const float HEIGHT = 130, SECONDS = 0.15f;
        var card = AlliedInfo.PaReserveCardView;
        if (card == null || PlayerHandViewReservePA!.AnyCardInteraction)
            return;
        Tween.CancelAll(card.Visual.SceneObject);
        Tween.MoveLocal(card.Visual, card.OriginalVisualPosition + new Vector3(0, value ? HEIGHT : 0, 0), SECONDS, Ease.OutCubic);
    }

    /// <summary>As wide as its text, on its side of the place, and never beyond the edge of the screen.</summary>
    /// <param name="tooltip">The text.</param>
    /// <param name="position">The place.</param>
    /// <param name="side">Where the text lies.</param>
    /// <param name="foot">Where what it tells of ends below: the text hangs there when there is no room above.</param>
    internal void PlaceTooltip(RectTransform tooltip, Vector3 position, TooltipUISide side, Vector3? foot = null)
    {
        const float WIDEST = 520, NARROWEST = 300, FRAME = 76, GAP = 16;
        var screen = ((RectTransform)TooltipParent).Rect;
        var at = TooltipParent.ToLocal(position);
        float room = side switch { TooltipUISide.Left => at.X - screen.Min.X - GAP, TooltipUISide.Right => screen.Max.X - at.X - GAP, _ => WIDEST };
        float widest = Math.Clamp(room, NARROWEST, WIDEST);
        if (tooltip.SceneObject.Below<Text>(inactive: true) is var text && text != null)
            tooltip.SetWidth(Math.Min(widest, text.PreferredWidth + FRAME));
        tooltip.SceneObject.Active = true;
        tooltip.RebuildLayout();
        var away = side switch
        {
            TooltipUISide.Top => new Vector2(0, 1),
            TooltipUISide.Bottom => new(0, -1),
            TooltipUISide.Left => new(-1, 0),
            _ => new(1, 0),
        };
        tooltip.Pivot = new(0.5f);
        var half = tooltip.Rect.Size / 2;
        var middle = new Vector2(at.X, at.Y) + away * (half + new Vector2(GAP));
        if (foot is { } below && side == TooltipUISide.Top && middle.Y + half.Y > screen.Max.Y)
            middle = middle with { Y = TooltipParent.ToLocal(below).Y - half.Y - GAP };
        middle = Vector2.Clamp(middle, screen.Min + half, screen.Max - half);
        // Where a card is shown, the text lies beside it, or below.
        var card = m_cardAnimationController.GetReferenceLocation(CardKeyLocation.OpponentShow);
        var corner = TooltipParent.ToLocal(card.Position) + new Vector3(s_halfCard * card.LocalScale.X, 0);
        if (middle.X - half.X < corner.X && side == TooltipUISide.Left)
            middle.Y = Math.Max(Math.Min(middle.Y, corner.Y - 2 * s_halfCard.Y * card.LocalScale.Y - half.Y - GAP), screen.Min.Y + half.Y);
        else if (middle.X - half.X < corner.X && middle.Y + half.Y > corner.Y - 2 * s_halfCard.Y * card.LocalScale.Y)
            middle.X = Math.Min(corner.X + half.X + GAP, screen.Max.X - half.X);
        // The friends' button lies above all texts.
        if (UICreator.Instance.TopUI is var bar && bar != null && bar.ChatButton.SceneObject.ActiveInScene)
        {
            var button = (RectTransform)bar.ChatButton.Transform;
            var (low, high) = (FromBar(button.Rect.Min), FromBar(button.Rect.Max));
            if (middle.X + half.X > low.X && middle.Y + half.Y > low.Y && middle.Y - half.Y < high.Y)
                middle.Y = high.Y + half.Y;

            Vector3 FromBar(Vector2 at) => TooltipParent.ToLocal(GameSingleton.Instance.CameraBoard!.ScreenToWorld(GameSingleton.Instance.CameraUI!.WorldToScreen(button.ToWorld(new(at, 0)))));
        }
        tooltip.LocalPosition = new(middle, 0);
    }

    /// <summary>False when whatever he is reading or being asked would go, or the answer to what he does with a card. There will be another occasion.</summary>
    private bool TellOnce(string key)
    {
        if (IsTuto || IsWatched || PlayerHandView.IsDraggingCard || (Popup is var popup && popup != null && popup.IsOpen))
            return false;
        Tell(GameSingleton.GetText(key));
        m_toldOnce = Popup;
        return true;
    }

    private static PopupInfoUI? Popup => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);

    private static float NoteAside => !UICreator.Instance.GetUI<DialogUI>(UIMenu.TutoDialogUI).Is(out DialogUI? lesson) ? NOTE_ASIDE
        : lesson.OpponentDialog.IsOpen ? ASIDE_OF_RIVAL
        : lesson.AlliedDialog.IsOpen || lesson.CommentGodDialog.IsOpen ? ASIDE_OF_OWN : NOTE_ASIDE;

    /// <summary>All that comes to the upper edge hangs there one below the other: a friend's words, the banner of a turn, a note.</summary>
    private void HangInOrder()
    {
        float depth = UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI).Is(out ChatUI? chat) ? chat.DepthInFight : 0;
        if (m_turnFeedback != null && m_turnFeedback.SceneObject.ActiveInScene)
        {
            var banner = (RectTransform)m_turnFeedback.Transform;
            m_turnFeedbackPlace ??= banner.AnchoredPosition;
            banner.AnchoredPosition = m_turnFeedbackPlace.Value - new Vector2(0, depth / m_smaller);
            // Where it is by now, so that a note goes down before it, and up behind it. The god's face reaches lowest.
            if (m_turnFeedbackGod != null)
                depth = Math.Max(depth, m_smaller * (((RectTransform)Transform).Rect.Max.Y - Transform.ToLocal(m_turnFeedbackGod.Transform.ToWorld(new(m_turnFeedbackGod.Rectangle.Rect.Min, 0))).Y));
        }
        PopupInfoUI.MoveInGameError(NoteAside, depth);
    }

    private static IEnumerator CloseLater(TooltipUI tooltip, float delay)
    {
        yield return Waitable.Seconds(delay);
        if (tooltip != null)
            tooltip.Close();
    }

    private void SetUpHelp()
    {
        foreach (var hidden in new Component?[] { m_turnFeedback, m_paTurnInfo, m_tooltipPaGauge, m_tooltipUIBigInfo })
        {
            if (hidden != null)
                hidden.SceneObject.Active = false;
        }
        var gauge = AlliedInfo.ActionPointsGauge;
        if (gauge != null && m_tooltipPaGauge != null)
            OnHover(gauge, ShowGaugeTooltip, m_tooltipPaGauge.Close);
        OnHover(OpponentHandView, ShowOpponentHandTooltip, () => HideUITooltip(Pointers.MouseInUse ? 0 : 2));
        Explain(OpponentInfo.PaCount, () => GameSingleton.GetText("TOOLTIP_PA_OPPONENT", ZepMain.FightInfo!.Opponent.ActionPoints), TooltipUISide.Bottom);
        Explain(OpponentHandViewReservePA, () => GameSingleton.GetText("TOOLTIP_RESERVE_OPPONENT", GetPaReserve(FightSide.Opponent)), TooltipUISide.Bottom);
        Explain(m_playerHudMobile.TurnTimer, () => GameSingleton.GetText("TOOLTIP_TIMER"), TooltipUISide.Left);
        var game = GameSingleton.Instance;
        game.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        this.AtEnd(() =>
        {
            game.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
            game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
        });
    }

    private static void OnHover(Component what, Action enter, Action exit)
    {
        var trigger = what.SceneObject.GetOrAdd<PointerTrigger>();
        trigger.Add(PointerKind.Enter, _ => enter());
        trigger.Add(PointerKind.Exit, _ => exit());
    }

    /// <summary>Tells what a figure beside the board means, as soon as the pointer rests on it.</summary>
    private void Explain(Component? what, Func<string> text, TooltipUISide side)
    {
        if (what == null)
            return;
        OnHover(what, Show, () => HideUITooltip(0));

        void Show()
        {
            if (!PlayerHandView.IsDraggingCard && TextTooltip.IsOn)
                DisplayUITooltip(text(), EdgeOf(what, side), side);
        }
    }

    /// <summary>The middle of that edge of something on the screen: what explains it hangs there.</summary>
    public static Vector3 EdgeOf(Component what, TooltipUISide side)
    {
        var place = (RectTransform)what.Transform;
        var half = place.Rect.Size / 2;
        return place.ToWorld(new(place.Rect.Centre + side switch
        {
            TooltipUISide.Top => new Vector2(0, half.Y),
            TooltipUISide.Bottom => new(0, -half.Y),
            TooltipUISide.Left => new(-half.X, 0),
            _ => new(half.X, 0),
        }, 0));
    }

    private void ShowGaugeTooltip()
    {
        if (ShowPaGaugeTooltip && PlayerPreferences.ShowHelpTooltip)
            m_tooltipPaGauge!.Open();
    }

    private void ShowOpponentHandTooltip()
    {
        var cards = OpponentHandView.Cards;
        if (OpponentHandView.HandViewLayout.FrontVisible || cards.Count == 0)
            return;
        Span<Vector3> corners = stackalloc Vector3[4];
        cards[0].Visual.WorldCorners(corners);
        float lowest = corners[0].Y, x = (cards[0].Transform.Position.X + cards[^1].Transform.Position.X) / 2;
        foreach (var corner in corners)
            lowest = Math.Min(lowest, corner.Y);
        string text = GameSingleton.GetText(i18nTextKey.TOOLTIP_HAND_OPPONENT, cards.Count);
        DisplayUITooltip(text, new(x, lowest, 0), TooltipUISide.Bottom);
    }

    /// <summary>Tells what the second target is for. A turn isn't ended by mistake meanwhile: a click there only takes the card back.</summary>
    private void OnSecondaryTargetBegin(CardView card)
    {
        m_couldEndTurn = EndOfTurnButton.Interactable;
        EndOfTurnButton.Interactable = false;
        var capacities = card.TradingCard!.CardDataAsset.Capacities;
        if (capacities.Contains(CardCapacity.Drevrager) && HasDrevvin())
            ShowHelp("", GameSingleton.GetText(i18nTextKey.CONTEXTUAL_HELP_DREVRAGER));
        else if (capacities.Contains(CardCapacity.Morbane))
            ShowHelp("", GameSingleton.GetText(i18nTextKey.CONTEXTUAL_HELP_MORBANE));
        else
            ShowHelp($"{GameSingleton.GetText("CONTEXTUAL_HELP_SECOND")}\n", card.Description ?? "");
    }

    /// <summary>Where the player points now, the card would be played without its second target.</summary>
    public void WarnOfNoTarget(bool isWarning)
    {
        if (m_bigInfoDisplayed && m_tooltipUIBigInfo != null)
            m_tooltipUIBigInfo.SetInfo((isWarning ? $"<color={WARNING}>{GameSingleton.GetText("CONTEXTUAL_HELP_NOBODY")}</color>\n" : m_request) + m_effect);
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        EndOfTurnButton.Interactable = m_couldEndTurn && m_gameStarted;
        HideHelp();
        // A lesson has words of its own for it.
        if (!state.Played && !IsTuto)
            Tell(GameSingleton.GetText("CARD_IS_BACK"));
    }

    /// <summary>Takes away what is said about a second target.</summary>
    public void HideHelp()
    {
        if (m_bigInfoDisplayed && m_tooltipUIBigInfo != null)
            m_tooltipUIBigInfo.Close();
        m_bigInfoDisplayed = false;
    }

    private static bool HasDrevvin() => ZepMain.Playground != null
        && ZepMain.Playground.Board.GetFightObjects(FightSide.Allied, SummonFamily.Drevvin).Any();

    private void ShowHelp(string request, string effect)
    {
        if (m_tooltipUIBigInfo == null)
            return;
        (m_request, m_effect, m_bigInfoDisplayed) = (request, effect, true);
        WarnOfNoTarget(false);
        m_tooltipUIBigInfo.Open();
    }
}
