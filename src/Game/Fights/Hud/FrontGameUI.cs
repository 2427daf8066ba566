/*
 * Passes the state of a fight on to the two players' HUDs and keeps the hints in the local
 * player's hand up to date. SetInfo fills both HUDs, and SetUp does its work once, called by
 * WhenStarted or the first SetTurnStart, whichever comes first. From then on RefreshGlow works out
 * which cards can be played, after each change of the hand and each batch of events, and EachFrame
 * brings in what may change in between. Where ZepMain.FightInfo is read with a !, the caller must
 * know that a fight is there.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The screen around the board: both gods, hands, points, time, and who plays. It decides nothing.</summary>
public sealed partial class FrontGameUI : AnimatedMenu, IFightHud
{
    // The cards that count the reserves, and their records.
    public const uint PA_TRADING_CARD = 555, SEED_TRADING_CARD = 1187;

    public static readonly CardInstanceId SEED_CARD_ID = new(-1), PA_CARD_ID = new(-2);

    [Authored] private LocalPlayerHUD m_playerHudMobile;
    [Authored] private PlayerHUD m_opponentHudMobile;
    [Authored] private CardAnimationController m_cardAnimationController;
    [Authored] private Transform? m_fastChatParent;

    /// <summary>Cards need more room than their backs.</summary>
    private static readonly (float X, float Width) s_openHand = (-200, 920);

    /// <summary>
    /// m_firstTurn falls with the first SetTurnStart, m_gameStarted holds from SetStartOfGame to
    /// SetEndOfGame, and m_wouldReserveHelp is RefreshGlow's last result, which EachFrame reads.
    /// </summary>
    private bool m_firstTurn = true, m_gameStarted, m_isSetUp, m_wouldReserveHelp;

    /// <summary>The turn that began last is the local player's.</summary>
    public bool AlliedTurn { get; private set; } = true;

    public LocalPlayerHUD PlayerHud => m_playerHudMobile;
    public PlayerHUD OpponentHud => m_opponentHudMobile;
    public PlayerInfo AlliedInfo => m_playerHudMobile.PlayerInfos;
    public PlayerInfo OpponentInfo => m_opponentHudMobile.PlayerInfos;
    public HandView PlayerHandView => AlliedInfo.CardsHandView;
    public HandView OpponentHandView => OpponentInfo.CardsHandView;
    /// <summary>
    /// A side may lack either reserve, so these four can be null; OwnHands leaves out the missing
    /// ones.
    /// </summary>
    public HandView? PlayerHandViewReservePA => AlliedInfo.PaReserveHandView;
    public HandView? OpponentHandViewReservePA => OpponentInfo.PaReserveHandView;
    public HandView? PlayerHandViewReserveSeed => AlliedInfo.SeedReserveHandView;
    public HandView? OpponentHandViewReserveSeed => OpponentInfo.SeedReserveHandView;
    public EndOfTurnButtonUI EndOfTurnButton => m_playerHudMobile.EndOfTurnButton;
    public CardAnimationController CardAnimationController => m_cardAnimationController;
    public Transform? FastChatParent => m_fastChatParent;

    /// <summary>All that the player can carry cards from.</summary>
    public IEnumerable<HandView> OwnHands => HandsOf(FightSide.Allied);

    public bool IsTuto => ZepMain.FightInfo is { FightConfig.IsTuto: true };

    private static bool IsWatched => ZepMain.FightInfo is { IsSpectator: true };

    public void SetInfo(FightInfo info, PlaygroundView.LoadParameters parameters)
    {
        AlliedInfo.SetFighter(info.Allied, info, isOpponent: false);
        OpponentInfo.SetFighter(info.Opponent, info, isOpponent: true);
        Fill(m_playerHudMobile, info.Allied.God, parameters.AllyPedestal, parameters.AllyTrophy, parameters.AllyTrophyText);
        Fill(m_opponentHudMobile, info.Opponent.God, parameters.OpponentPedestal, parameters.OpponentTrophy, parameters.OpponentTrophyText);
        // A figure beside the board is asked for its own emotes by PlayEmoteAnimation, so the HUD
        // gets some only for a god who is seen as a portrait.
        if (parameters.AllyGodView == null)
            m_playerHudMobile.SetEmotes(parameters.AllyEmotes, mirror: false);
        if (parameters.OpponentGodView == null)
            m_opponentHudMobile.SetEmotes(parameters.OpponentEmotes, mirror: true);
    }

    public PlayerInfo GetPlayerInfo(FightSide side) => side == FightSide.Allied ? AlliedInfo : OpponentInfo;

    /// <summary>A player's god: his portrait, or his figure where one stands beside the board.</summary>
    public GodViewBase GetAvatar(int playerIndex)
    {
        bool isMine = ZepMain.FightInfo!.GetSide(playerIndex).IsMine();
        return FigureOf(isMine) is var figure && figure != null ? figure : (isMine ? m_playerHudMobile : m_opponentHudMobile).GodViewMobile;
    }

    /// <summary>Lets a god show a feeling; null when he hasn't that one.</summary>
    public IEnumerator? PlayEmoteAnimation(bool isMine, int index)
    {
        // Where there is a figure its answer is final, even null, and the portrait's emotes aren't
        // searched. Those are found by their Slot, not by their place in the list. The caller has
        // to run the routine it gets.
        if (FigureOf(isMine) is var figure && figure != null)
            return figure.PlayEmote(index);
        var emote = (isMine ? m_playerHudMobile : m_opponentHudMobile).EmoteInstances.FirstOrDefault(e => e.Slot == index);
        return emote == null ? null : emote.PlayEmoteAnimation();
    }

    /// <summary>Where a god is seen, for what flies to him.</summary>
    public Vector3 GetGodPosition(FightSide side)
    {
        if (FigureOf(side.IsMine()) is var figure && figure != null)
            return figure.Transform.Position;
        // The origin of a rectangle depends on its pivot, so the centre is taken and brought from
        // local to world space.
        var face = (side.IsMine() ? m_playerHudMobile : m_opponentHudMobile).GodVisual.Rectangle;
        return face.ToWorld(new(face.Rect.Centre, 0));
    }

    /// <summary>Lights a god up because a card can be aimed at him.</summary>
    public void Highlight(FightSide side, Colour colour, bool target)
        => (side.IsMine() ? m_playerHudMobile : m_opponentHudMobile).GodViewMobile.SetTargetHighlight(colour, target);

    public void SetActionPoint(FightSide side, int points) => GetPlayerInfo(side).SetActionPoint(points);

    public void SetAvailableActionPoint(FightSide side, int points) => GetPlayerInfo(side).SetAvailableActionPoint(points);

    /// <summary>Lets the last points of a player blink, which a card would cost.</summary>
    public void BlinkActionPoints(FightSide side, int count)
    {
        var gauge = GetPlayerInfo(side).ActionPointsGauge;
        if (gauge != null)
            gauge.BlinkActionPoint(count);
    }

    /// <summary>
    /// Zero stands for an empty reserve and also for a side without a reserve card, so the caller
    /// can't tell the two apart. GetSeedReserve does the same.
    /// </summary>
    public int GetPaReserve(FightSide side) => GetPlayerInfo(side).PaReserveCardView is var card && card != null ? card.GetPaReserve() : 0;

    public void SetPaReserve(FightSide side, int count, bool withEffect)
    {
        var card = GetPlayerInfo(side).PaReserveCardView;
        if (card != null)
            card.SetPaReserve(count, withEffect);
    }

    public int GetSeedReserve(FightSide side) => GetPlayerInfo(side).SeedReserveCardView is var card && card != null ? card.GetSeedReserve() : 0;

    public void SetSeedReserve(FightSide side, int count, bool withEffect)
        => GetPlayerInfo(side).SetSeedReserveCount(count, withEffect, ZepMain.FightInfo!.GetFighter(side));

    public void ResetSeedReserve(FightSide side)
    {
        var (hand, card) = (GetPlayerInfo(side).SeedReserveHandView, GetPlayerInfo(side).SeedReserveCardView);
        if (hand != null && card != null)
            hand.ForceCancelPendingPlayCard(card);
    }

    public void RefreshCardsActionPoints(FightSide side)
    {
        // Allied passes this test even when there is no fight, so the caller must make sure of one
        // before FightInfo is read below. For the opponent the test itself has already seen it.
        if (!IsKnown(side))
            return;
        var fighter = ZepMain.FightInfo!.GetFighter(side);
        GetPlayerInfo(side).CardsHandView.RefreshCardsActionPoints(fighter);
        if (GetPlayerInfo(side).SeedReserveHandView is var seeds && seeds != null)
            seeds.RefreshCardsActionPoints(fighter);
    }

    public void RefreshCardsSecondaryCosts(FightSide side)
    {
        if (IsKnown(side))
            GetPlayerInfo(side).CardsHandView.RefreshCardsSecondaryCosts(ZepMain.FightInfo!.GetFighter(side));
    }

    public void RefreshCardsDamageBoosts(FightSide side)
    {
        if (IsKnown(side))
            GetPlayerInfo(side).CardsHandView.RefreshCardsDamageBoosts(ZepMain.FightInfo!.GetFighter(side));
    }

    public void RefreshUsability(FightSide side, CardView card)
    {
        if (IsKnown(side))
            GetPlayerInfo(side).CardsHandView.RefreshCardUsability(ZepMain.FightInfo!.GetFighter(side), card);
    }

    public void MarkCardForRemoval(FightSide side, int card) => GetPlayerInfo(side).CardsHandView.MarkCardForRemoval(new(card));

    /// <summary>Shows a spectator the opponent's cards, too.</summary>
    public void ActiveDoubleSpectator(SecondPlayerInformationEvent message)
    {
        foreach (var known in message.OpponentHand)
            TurnOver(known.Id);
        // Only X changes: the hand becomes 920 wide and moves to -200, while its height and
        // vertical place stay as they are.
        var place = (RectTransform)OpponentHandView.Transform;
        (place.SizeDelta, place.AnchoredPosition) = (place.SizeDelta with { X = s_openHand.Width }, place.AnchoredPosition with { X = s_openHand.X });
        foreach (var hand in new[] { OpponentHandView, OpponentHandViewReservePA })
        {
            if (hand == null)
                continue;
            hand.SetCardsInteractable(true);
            hand.HandViewLayout.ApplyConfig("DoubleSpectator");
        }
    }

    /// <summary>Shows a card of the opponent's hand for what it is, if that is known by now.</summary>
    public void TurnOver(int id)
    {
        var opponent = ZepMain.FightInfo!.Opponent;
        var view = OpponentHandView.GetCardView(id);
        // Three cases end here: the hand has no view for the id, the view already shows a known
        // card, so that a second call does nothing, or the deck has no full card for it yet.
        if (view == null || view.CardInstance is not UnknownCardInstance || opponent.GetCardFromDeck(id) is not CardInstance card)
            return;
        // A Summon keeps its view, which takes the new instance. Any other card gets a new view
        // from the factory, which needs the opponent's card back before it takes the old one's
        // place in the hand.
        if (card.TradingCard.CardType == CardType.Summon)
        {
            view.SetCardInstance(card, opponent);
            return;
        }
        var other = ZepMain.PrefabFactory!.CreateCardView(card, opponent);
        if (opponent.Customisations.CardBack is var back && back != null)
            other.SetCardBack(back);
        OpponentHandView.ReplaceCard(card.Id, other);
    }

    protected override void WhenStarted() => SetUp();

    protected override void EachFrame()
    {
        if (ZepMain.FightInfo is not { } fight)
            return;
        Fit();
        // An answer is for the question alone, and plays no card.
        if (PopupInfoUI.IsWaited)
            TakeCardsBack();
        // Read anew each frame, so nobody has to report a card that leaves a pile or comes to it.
        AlliedInfo.ShowPileCounts(fight.Allied);
        OpponentInfo.ShowPileCounts(fight.Opponent);
        // The button's Interactable can change between two calls of RefreshGlow, so both
        // conditions are joined here each frame. The reserve stops inviting once the button can't
        // be used.
        if (AlliedInfo.PaReserveCardView is var reserve && reserve != null)
            reserve.Invites = m_wouldReserveHelp && EndOfTurnButton.Interactable;
    }

    protected override void LateFrame() => HangInOrder();

    protected override void WhenDestroyed() => ForgetWindows();

    /// <summary>
    /// Null when there is no playground or it has no figure for that side; the callers then fall
    /// back on the portrait in the HUD.
    /// </summary>
    private static GodView? FigureOf(bool isMine) => ZepMain.Playground == null ? null : ZepMain.Playground.GetAvatar(isMine);

    private static void Fill(PlayerHUD hud, God god, Sprite? pedestal, Sprite? trophy, string trophyText)
    {
        hud.SetPedestal(pedestal);
        // Without a trophy the HUD is reset, so that one from an earlier call doesn't stay.
        if (trophy != null)
            hud.SetTrophy(trophy, trophyText);
        else
            hud.ResetTrophy();
        // A god without a look or a medallion leaves the portrait's sprite as it was.
        var look = GameSingleton.Instance.GodUIAssetDictionnary[god];
        if (look != null && look.GodMedallion is var medallion && medallion != null)
            hud.GodVisual.Sprite = medallion;
    }

    /// <summary>The opponent's cards are hidden in all other fights.</summary>
    private static bool IsKnown(FightSide side) => side == FightSide.Allied || ZepMain.FightInfo is { IsDoubleSpectator: true };

    private IEnumerable<HandView> HandsOf(FightSide side)
    {
        var info = GetPlayerInfo(side);
        // The order is hand, points reserve, seed reserve. The ! is needed because Where drops the
        // nulls but leaves the element type nullable.
        return new[] { info.CardsHandView, info.PaReserveHandView, info.SeedReserveHandView }.Where(static h => h != null)!;
    }

    /// <summary>Once, as soon as anything is asked of the screen.</summary>
    private void SetUp()
    {
        // WhenStarted and every SetTurnStart come through here. Without the guard each turn would
        // subscribe the handlers again and set the points back to 0.
        if (m_isSetUp)
            return;
        m_isSetUp = true;
        PlayerHandView.OnCardHandModified += RefreshGlow;
        if (ZepMain.FightModel is { } fight)
        {
            fight.Happened += OnHappened;
            this.AtEnd(() => fight.Happened -= OnHappened);
        }
        // The button stays off and both sides desaturated until SetTurnStart knows whose turn it
        // is. AlliedTurn begins as true, so until then the button carries a text for the player's
        // own turn.
        EndOfTurnButton.SetActive(false);
        NameButton();
        foreach (var (info, isMine) in new[] { (AlliedInfo, true), (OpponentInfo, false) })
        {
            info.SetActionPoint(0);
            info.SetAvailableActionPoint(0);
            info.InitPAReserve(ZepMain.PrefabFactory!.CardBonusPaPrefab, isMine);
            info.InitSeedReserve(ZepMain.PrefabFactory.CardSeedReservePrefab, isMine);
            info.Desaturate = true;
        }
        SetUpHelp();
        SetUpWindows();
        GameSingleton.FollowLanguage(this, Translate);
    }

    /// <summary>The options can be opened in a fight, too.</summary>
    private void Translate()
    {
        // The button holds a finished string from GetText, so a change of language reaches it only
        // when it is named again.
        NameButton();
        foreach (var card in new[] { AlliedInfo.PaReserveCardView, OpponentInfo.PaReserveCardView })
        {
            if (card != null)
                card.Translate();
        }
    }

    /// <summary>
    /// The events themselves aren't looked at: what can be paid for or aimed at may have changed
    /// with them, so the whole hand is judged anew.
    /// </summary>
    private void OnHappened(IReadOnlyList<GameEvent> events) => RefreshGlow(PlayerHandView.Cards);

    /// <summary>Cards glow that can be played on something. When there are none the reserve invites, if it would pay for one, and otherwise the button.</summary>
    private void RefreshGlow(IReadOnlyList<CardView> cards)
    {
        if (ZepMain.FightInfo is not { } fight)
            return;
        bool isAnyPlayable = false;
        foreach (var card in cards)
        {
            // HasTarget says that there is something to play the card on, even if it can't be paid
            // for; isAnyPlayable asks IsCardPlayable as well. A card without a known trading card
            // gets false, so CardInstance isn't null wherever HasTarget is true.
            card.HasTarget = card.CardInstance is { HasTradingCard: true } known && ZepMain.CardTargetValidator.GetPlayableTargets(known).Any();
            isAnyPlayable |= card.HasTarget && fight.Allied.IsCardPlayable(card.CardInstance!, true);
        }
        // A lesson may hide the reserve.
        bool hasReserve = PlayerHandViewReservePA != null && PlayerHandViewReservePA.SceneObject.Active;
        foreach (var card in cards)
            card.IsWithinReserve = hasReserve && card.HasTarget && fight.Allied.WouldReservePayFor(card.CardInstance!);
        // If no card can be played as things are and the reserve would pay for one, the reserve
        // invites and the button doesn't wait. If the reserve is hidden or the hand is empty, the
        // button waits. With one playable card neither happens, even if the reserve would pay for
        // another.
        m_wouldReserveHelp = !isAnyPlayable && cards.Any(static c => c.IsWithinReserve);
        EndOfTurnButton.IsWaitingForClick = !isAnyPlayable && !m_wouldReserveHelp;
    }
}
