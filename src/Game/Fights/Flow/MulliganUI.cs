using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The opening hand: the player says which cards he wants to swap, and sees what he gets for them.</summary>
public sealed partial class MulliganUI : AnimatedMenu
{
    // From card to card, for hands of the usual size, and the room that larger ones share.
    private const float SPACING = 478, ROOM = 2364;
    private const int USUAL = 5;

    private const float STAGGER = 0.05f, LOOK = 0.8f, LAYOUT = 0.2f;

    // So many seconds without an answer mean that the server waits for the opponent.
    private const float PROMPT = 1;

    // So many seconds before the end of the time an answer still reaches the server.
    private const float LAST_MOMENT = 0.5f;

    private const float RAISED = 50, RAISE_DURATION = 0.2f, RAISED_DURATION = 0.8f, EXPLAIN = 0.2f;

    [Authored] private SceneObject m_banner;
    [Authored] private SceneObject m_cardsDummy;
    [Authored] private MulliganCard m_card;
    [Authored] private Text m_textPlayerTurn;
    [Authored] private Button m_confirmButton;
    [Authored] private SceneObject m_alert;
    [Authored] private SceneObject m_clock;
    [Authored] private Text m_secondsText;
    [Authored] private SceneObject m_waitingOpponentPopup;
    [Authored] private Image m_playerMedal, m_opponentMedal;
    [Authored] private Text m_playerName, m_opponentName;

    private readonly List<MulliganCard> m_cards = [];
    private CardCapacitiesTooltipUI? m_cardCapacityTooltip;
    private bool m_waitingOpponent = true;
    private float m_timeLeft = float.PositiveInfinity;
    private Routine m_answer;

    [Authored] public event Action? SlideCardSound;
    [Authored] public event Action? ExtraCardSound;
    [Authored] public event Action? PushHandCardSound;

    /// <summary>The player is ready: with the cards to be swapped, or none.</summary>
    public event Action<IReadOnlyList<CardInstanceId>>? OnReplace;

    /// <summary>The player's first exchange: what to do matters more than who begins.</summary>
    private static bool IsTuto => ZepMain.PlayerProfile?.IsTutorialBlockDone(TutorialBlock.Mulligan) == false;

    private static FightInfo Info => ZepMain.FightInfo!;

    private static Transform Pile => ZepMain.FrontGameUI!.CardAnimationController.GetReferenceLocation(CardKeyLocation.OwnPile);

    public void SetInfo(IReadOnlyList<ICardInstance> cards)
    {
        var gods = GameSingleton.Instance.GodUIAssetDictionnary;
        (m_playerMedal.Sprite, m_opponentMedal.Sprite) = (gods[Info.Allied.God].GodMedallion, gods[Info.Opponent.God].GodMedallion);
        (m_playerName.Value, m_opponentName.Value) = (Info.Nickname, Info.OpponentNickname);
        m_textPlayerTurn.Value = GameSingleton.GetText(IsTuto ? i18nTextKey.TUTO_MULLIGAN_SELECT_CARD
            : Info.PlayerIsFirst ? i18nTextKey.MULLIGAN_FIRST_PLAYER : i18nTextKey.MULLIGAN_SECOND_PLAYER);
        foreach (var _ in cards)
            AddPlace();
        Lay(SpacingOf(m_cards.Count), m_cards.Count);
        Introduce(false);
        this.AtEnd(static () => Introduce(true));
    }

    /// <summary>Deals the hand; then the player may choose.</summary>
    public IEnumerator DrawCards(IReadOnlyList<ICardInstance> cards)
    {
        yield return Draw(m_cards, cards);
        if (Info.IsSpectator || m_cards.Count == 0)
            yield break;
        foreach (var card in m_cards)
            card.Interactable = true;
        m_confirmButton.SceneObject.Active = true;
    }

    /// <summary>Ends the choice, whoever ended it.</summary>
    public void ClearCards()
    {
        m_answer.Stop();
        m_waitingOpponentPopup.Active = false;
        EndChoice();
        EndExplaining();
        foreach (var card in m_cards)
            card.Select(false);
    }

    public IEnumerator ReplaceCards(IReadOnlyList<int> removed, IReadOnlyList<ICardInstance> added)
    {
        var places = m_cards.Where(c => c.CardView != null && removed.Contains(c.CardView.CardInstanceId.Value)).ToList();
        foreach (var place in places)
        {
            if (this == null)
                yield break;
            place.Discard(Pile);
            yield return Waitable.Seconds(STAGGER);
        }
        yield return Waitable.Seconds(MulliganCard.FLIGHT);
        yield return Draw(places, added);
        yield return Waitable.Seconds(LOOK);
    }

    /// <summary>Whoever plays second gets more. The others close up.</summary>
    public IEnumerator DrawBonusCards(IReadOnlyList<ICardInstance> cards)
    {
        m_textPlayerTurn.Value = GameSingleton.GetText(i18nTextKey.MULLIGAN_SECOND_PLAYER_BONUS_CARD);
        int before = m_cards.Count;
        var places = cards.Select(_ => AddPlace()).ToList();
        var (from, to) = (SpacingOf(before), SpacingOf(m_cards.Count));
        // The others set out from where they lie.
        Tween.Value(SceneObject, 0, 1, LAYOUT, t => Lay(from + (to - from) * t, before + (m_cards.Count - before) * t), Ease.OutCubic);
        yield return Waitable.Seconds(LAYOUT);
        yield return Draw(places, cards, areBonus: true);
        ExtraCardSound?.Invoke();
        yield return Waitable.Seconds(LOOK);
        m_textPlayerTurn.Value = ""; // the card goes now, but who waits for the opponent still reads here
    }

    /// <summary>The cards go from here to where they will be played from.</summary>
    public void PushCardsToHand()
    {
        PushHandCardSound?.Invoke();
        EndExplaining();
        foreach (var place in m_cards)
        {
            var card = place.Take();
            if (card == null)
                continue;
            var way = new CardAnimationParameter(card, CardLocation.Nowhere, CardLocation.OwnHand) { DoAnimation = false };
            way.Compute();
            ZepMain.FrontGameUI!.CardAnimationController.StartMoveCard(way);
        }
        if (m_waitingOpponent)
            WaitForOpponent();
    }

    /// <summary>Shows how many cards the opponent has swapped.</summary>
    public IEnumerator OpponentChangeCards(int count)
    {
        m_waitingOpponent = false;
        m_waitingOpponentPopup.Active = false;
        var raised = ZepMain.FrontGameUI!.OpponentHandView.Cards.Take(count).ToList();
        if (raised.Count == 0)
            yield break;
        Raise(RAISED);
        yield return Waitable.Seconds(RAISED_DURATION);
        Raise(0);

        void Raise(float height) => raised.ForEach(c => Tween.MoveLocal(c.Visual, new(0, -height, 0), RAISE_DURATION, new() { Ease = Ease.InOutSine }));
    }

    public void WaitForOpponent()
    {
        m_waitingOpponentPopup.Active = true;
        m_banner.Active = false; // there is nothing to choose any more
        if (IsTuto)
            m_textPlayerTurn.Value = "";
    }

    /// <summary>Time runs out for who hasn't chosen yet.</summary>
    public void StartTimeoutCountdown(float seconds)
    {
        m_alert.Active = m_confirmButton.SceneObject.Active;
        SetTimeLeft(seconds);
    }

    /// <summary>After so many seconds he keeps what he hasn't marked.</summary>
    public void SetTimeLeft(float seconds) => m_timeLeft = seconds;

    protected override void EachFrame()
    {
        m_timeLeft = Math.Max(m_timeLeft - Clock.DeltaUnscaled, 0);
        m_clock.Active = m_confirmButton.SceneObject.Active && m_timeLeft <= Hud.TurnTimer.CALM;
        if (m_clock.Active)
            m_secondsText.Value = MathF.Ceiling(m_timeLeft).ToString(CultureInfo.InvariantCulture);
        if (m_timeLeft <= LAST_MOMENT && m_confirmButton.SceneObject.Active && m_cards.Exists(static c => c.Selected))
            Confirm();
    }

    protected override void WhenStarted() => m_confirmButton.Click += Confirm;

    private void Confirm()
    {
        var chosen = m_cards.Where(c => c.Selected).Select(c => c.CardView!.CardInstanceId).ToList();
        EndChoice();
        OnReplace?.Invoke(chosen);
        m_answer = Run(AwaitAnswer());
    }

    private IEnumerator AwaitAnswer()
    {
        yield return Waitable.Seconds(PROMPT);
        if (m_waitingOpponent)
            WaitForOpponent();
    }

    private void EndChoice()
    {
        m_confirmButton.SceneObject.Active = m_alert.Active = false;
        foreach (var card in m_cards)
            card.Interactable = false;
    }

    /// <summary>Names and gods would shine through this page, which has its own, and so would the buttons of the fight.</summary>
    private static void Introduce(bool shown)
    {
        var hud = ZepMain.FrontGameUI;
        if (hud != null)
            hud.AreButtonsSeen = hud.AlliedInfo.IsIntroduced = hud.OpponentInfo.IsIntroduced = shown;
    }

    private MulliganCard AddPlace()
    {
        var card = m_card.Copy(m_cardsDummy.Transform);
        card.SceneObject.Active = true;
        card.Interactable = false;
        card.OnPointer += isOver => Explain(card, isOver);
        m_cards.Add(card);
        return card;
    }

    /// <summary>Says beside a card what its capacities mean.</summary>
    private void Explain(MulliganCard place, bool isOver)
    {
        var card = place.CardView;
        if (!isOver || card == null)
        {
            if (m_cardCapacityTooltip != null)
                m_cardCapacityTooltip.Close(0, EXPLAIN / 2);
            return;
        }
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        if (m_cardCapacityTooltip == null && template != null)
            m_cardCapacityTooltip = template.Copy(card.Visual);
        if (m_cardCapacityTooltip == null)
            return;
        // The card itself may still be on its way.
        m_cardCapacityTooltip.AttachToCard(card, place.Transform.Position.X < 0 ? HorizontalAlignement.RIGHT : HorizontalAlignement.LEFT, VerticalAlignement.BOTTOM);
        m_cardCapacityTooltip.Open(0, EXPLAIN, 0);
    }

    /// <summary>The cards go on without it.</summary>
    private void EndExplaining()
    {
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.SceneObject.Destroy();
        m_cardCapacityTooltip = null;
    }

    private static float SpacingOf(int cards) => cards <= USUAL ? SPACING : ROOM / cards;

    /// <summary>Lays the cards side by side, so that the first ones are in the middle.</summary>
    private void Lay(float spacing, float countInMiddle)
    {
        for (int i = 0; i < m_cards.Count; i++)
            ((RectTransform)m_cards[i].Transform).AnchoredPosition = new(spacing * (i - (countInMiddle - 1) / 2), 0);
    }

    private IEnumerator Draw(IReadOnlyList<MulliganCard> places, IReadOnlyList<ICardInstance> cards, bool areBonus = false)
    {
        for (int i = 0; i < places.Count && i < cards.Count; i++)
        {
            if (this == null)
                yield break;
            SlideCardSound?.Invoke();
            places[i].Draw(ZepMain.CreateHiddenCardView(cards[i], Info.Allied), Pile, areBonus);
            yield return Waitable.Seconds(STAGGER);
        }
        yield return Waitable.Seconds(MulliganCard.FLIGHT);
    }
}
