/*
 * Runs the page on which the player views his collection without editing a deck. Enter builds the
 * tab bar, then the card window, which Fill stores and ties to the player's profile; from then on
 * profile events push new data into the window. In the other direction, EachFrame takes the ids
 * that the window has noted as seen and reports them at intervals, with a last report in
 * Terminate.
 */
using Corvane.Core;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>The player looks through all cards, makes and recycles them.</summary>
public sealed partial class CardCollectionState : BaseCollectionState
{
    // Between two reports of what the player has looked at.
    private const double REPORT_SECONDS = 2;

    private CardCollectionWindowUI? m_cardUI;
    private double m_lastCardViewSeenSaveTime;

    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(0);
        yield return this.ShowPage<CardCollectionWindowUI>(UIMenu.CardCollectionUI, Fill);
        OpenCollectionMenuUI();
        yield return null;
        if (m_cardUI != null)
            ShowTutorial(m_cardUI);
    }

    /// <summary>Tells the server which new cards aren't news any more. It doesn't answer.</summary>
    public void SaveCardSeen()
    {
        if (m_cardUI == null || m_cardUI.ToMarkAsSeen.Count == 0)
            return;
        // The window's set is read twice, for the profile and for the message, so it is cleared
        // last.
        ZepMain.PlayerProfile?.RemoveNewCards(m_cardUI.ToMarkAsSeen);
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new MarkCardsAsSeenCmd { Cards = { m_cardUI.ToMarkAsSeen.Select(static c => c.Value) } }, ZepServerConnection.PLAYER_SERVICE_ID);
        m_cardUI.ClearMarkAsSeen();
    }

    protected override void EachFrame()
    {
        if (Clock.Now - m_lastCardViewSeenSaveTime <= REPORT_SECONDS)
            return;
        m_lastCardViewSeenSaveTime = Clock.Now;
        SaveCardSeen();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        EndTutorial();
        // Cards seen since the last report would otherwise be left out, as EachFrame waits for its
        // interval.
        SaveCardSeen();
        yield return UnloadCollectionMenu(transition, nextState);
    }

    private void Fill(CardCollectionWindowUI ui)
    {
        // Must be stored before FollowPlayer, because ListenTo uses it without a null check.
        m_cardUI = ui;
        ui.Init(null);
        Serve(ui);
        ui.OnClose += EndTutorial;
        ZepMain.FollowPlayer(this, ListenTo, StopListeningTo);
    }

    private void ListenTo(PlayerProfile player)
    {
        player.OnCardCollectionUpdate += UpdateCardList;
        player.OnFragmentsUpdate += UpdateFragments;
        player.OnZubelsUpdate += UpdateZubels;
        player.OnVersionModification += m_cardUI!.UpdateVersions;
        player.OnEvolutiveCardCollectionUpdate += OnEvolutiveCardCollectionUpdate;
        // The events tell of changes only, so a player who is newly followed gets his first list
        // here.
        UpdateCardList();
    }

    private void StopListeningTo(PlayerProfile player)
    {
        player.OnCardCollectionUpdate -= UpdateCardList;
        player.OnFragmentsUpdate -= UpdateFragments;
        player.OnZubelsUpdate -= UpdateZubels;
        // Takes the handler off the same window that ListenTo gave it to; with another one in
        // m_cardUI the old would stay subscribed.
        player.OnVersionModification -= m_cardUI!.UpdateVersions;
        player.OnEvolutiveCardCollectionUpdate -= OnEvolutiveCardCollectionUpdate;
    }

    private void UpdateCardList()
    {
        var player = ZepMain.PlayerProfile!;
        // Hands over everything on each change of the collection; the window keeps its order if
        // the cards are the same.
        m_cardUI!.SetCards([.. GameSingleton.Instance.AllDisplayableTradingCards], player.Cards, player.NewCards);
    }

    private void UpdateFragments(uint now, uint before, bool fromReward) => m_cardUI!.UpdateFragments();

    private void UpdateZubels(uint now, uint before, bool fromReward) => m_cardUI!.CardZoomPopup.UpdateZubels();

    private void OnEvolutiveCardCollectionUpdate(EvolutiveCardsModifications changes) => m_cardUI!.CardZoomPopup.OnXpModifications();
}
