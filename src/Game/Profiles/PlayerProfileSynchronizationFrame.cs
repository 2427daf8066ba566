/*
 * Receives the account messages of one connection and applies them to the PlayerProfile.
 * PlayerAccountLoadedEvent makes the profile; the other messages pass through WithGameData, whose
 * changes go by way of AccountLoading and then wait for the game data, and are dropped if there is
 * no player by then. m_link is raised whenever the connection opens or closes, so work that was
 * queued under an older number can be told apart. OpenBoosterCmd leaves a snapshot in
 * m_beforeOpening, which the next booster content uses up.
 */
using com.corvane.zep.data;
using Corvane.Connection;
using Corvane.Logging;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Tutorials;
using Corvane.ZEP.Values;
using Google.Protobuf;

namespace Corvane.ZEP.Profiles;

/// <summary>Keeps the profile of the signed-in player in step with the server, and sends what the player does with his account.</summary>
public sealed partial class PlayerProfileSynchronizationFrame : ZepMessageFrame
{
    private const string TAG = $"[{nameof(PlayerProfileSynchronizationFrame)}] ";

    // A session that replaces a lost one goes on with the player who is there: the server doesn't send the account again.
    private PlayerProfile? m_playerProfile = ZepMain.PlayerProfile;

    // Some servers count the packets and the cards anew before they tell what was in the packet that the player has opened.
    private Belongings? m_beforeOpening;

    // Counts openings and closings: an account that was sent over another link is nobody's any more.
    private int m_link;

    // As this link has told it last.
    private PlayerAccountLoadedEvent? m_account;

    public PlayerProfileSynchronizationFrame(IStrell1LikeConnection connection) : base(connection)
    {
        // m_link is read when this lambda is called, while the body of the iterator runs only once
        // it is stepped through. The two numbers can therefore differ, and the check at its start
        // relies on that.
        WhenReceiveEnqueue<PlayerAccountLoadedEvent>(account => OnPlayerAccountLoadedEvent(account, m_link));
        connection.OnConnectionOpened += ChangeLink;
        connection.OnConnectionClosed += LoseLink;
        AccountLoading.Abandon();

        WithGameData<PlayerGodStatisticsLoadedEvent>(m => $"Loaded god statistics: {m.AllGodStats.Count}.", static (player, message) =>
        {
            foreach (var stats in message.AllGodStats)
                player.SetGodStats(stats);
        });
        WithGameData<SeasonUpdatedEvent>(m => $"Season Updated: {m}", OnPlayerSeasonUpdatedEvent);
        WithGameData<PlayerSeasonalRankUpdateEvent>(_ => "Rank updated", static (p, m) => p.SetPlayerRank(m.NewRank));
        WithGameData<PlayerGodStatisticsUpdateEvent>(m => $"Updated god statistics: {(God)m.GodStat.God}.", static (p, m) => p.SetGodStats(m.GodStat));

        WithGameData<ListCollectionCardsEvent>(DescribeCards, OnListCollectionCardsEvent);
        WithGameData<EvolutiveCardsXpEvent>(m => $"Receive evolutive cards: {m.CardXp.Count}", static (p, m) => p.SetEvolutiveCards(m));
        WithGameData<SaveDeckEvent>(m => $"Received player save deck: {m.Deck?.Uuid}", OnSaveDeckEvent);
        WithGameData<RemoveDeckEvent>(m => $"Received player remove deck: {m.DeckId}", OnRemoveDeckEvent);
        WithGameData<SelectCardBackEvent>(_ => "Received card back.", static (p, m) => p.SetCardBack(m.SelectedCardBack));
        WithGameData<CustomisationCollectionEvent>(null, OnCustomisationCollectionEvent);
        WithGameData<CustomisationUnlockedEvent>(null, static (p, m) => Unlock(p, m.CustomisationId));
        WithGameData<PlayerGodDecksUnlockedEvent>(m => $"Received player unlocked decks update: {m.Unlocked}",
            static (p, m) => p.SetGodsState([.. m.Unlocked.Select(g => (God)g)]));
        WithGameData<TutorialStateEvent>(null, static (p, m) => p.TutoStep = TutoManager.Step(m.Step));
        WithGameData<TutorialBlockEvent>(null, static (p, m) => p.SetTutorialBlocks(m.Block));
        WithGameData<VersionModificationEvent>(_ => "Receive Version Modification.", static (p, m) => p.OnVersionModificationEvent(m));

        WithGameData<PlayerZubelsEvent>(m => $"Received player zubels: {m.Zubels}, fromReward={m.FromReward}",
            static (p, m) => p.SetZubels((uint)m.Zubels, m.FromReward));
        WithGameData<PlayerFragmentEvent>(m => $"Received player fragments: {m.Fragments}, fromReward={m.FromReward}",
            static (p, m) => p.SetFragments((uint)m.Fragments, m.FromReward));
        WithGameData<PlayerWheelTokensEvent>(m => $"Received player wheel tokens: {m.WheelTokens}, fromReward={m.FromReward}",
            static (p, m) => p.SetWheelTokens((uint)m.WheelTokens, m.FromReward));
        WithGameData<BalanceEvent>(_ => "Received balance.", static (p, m) => p.OnBalance(m.Zubel, m.Fragment, m.Booster));
        WithGameData<BuyItemResultEvent>(_ => "Received buy item result.", static (p, m) => p.OnBuyItemResultEvent(m));
        WithGameData<ListShopPurchasesEvent>(_ => "Received shop purchases list.", static (p, m) => p.SetPurchasedShopItems(m.Purchases));
        WithGameData<BoosterContentEvent>(_ => "Receive booster content.", OnBoosterContentEvent);
        WithGameData<RunWheelEvent>(_ => "Receive run wheel event", static (p, m) => p.OnRunWheelEvent(m));

        // Nothing in the profile changes, but through WithGameData the arrival of the message is
        // still noted with AccountLoading.
        WithGameData<OptionEvent>(null, static (_, _) => { });

        WithGameData<TournamentsInfoEvent>(_ => "Receive tournaments informations.", static (p, m) => p.OnTournamentInfoEvent(m));
        WithGameData<TournamentStatusChangedEvent>(_ => "Receive tournament status changed.", static (p, m) => p.OnTournamentStatusChanged(m));
        WithGameData<ParticipantListEvent>(_ => "Receive participant list informations.", static (p, m) => p.OnParticipantListEvent(m));
        WithGameData<ParticipantRegisteredEvent>(_ => "Receive participant registered.", static (p, m) => p.OnParticipantRegistered(m));
        WithGameData<ParticipantUnregisteredEvent>(_ => "Receive participant unregistered.", static (p, m) => p.OnParticipantUnregistered(m));
        WithGameData<ParticipantStatusChangedEvent>(_ => "Receive participant status changed.", static (p, m) => p.OnParticipantStatusChanged(m));
    }

    /// <summary>An account is there with its settings.</summary>
    public Action? AccountLoaded { private get; init; }

    /// <summary>The deck that the server describes, without the cards that the rules refuse.</summary>
    public static Deck Convert(DeckInfo info)
    {
        // The deck starts empty because CanAddCard judges each card against what the deck holds by
        // then. A card with three copies is tried three times, so some of its copies can go in
        // while the others are left out.
        var deck = Deck.Custom(ZepMain.DeckConfiguration!.Cards!, info.Uuid.ToGuid(), (God)info.GodId, info.Name, []);
        var cards = new List<TradingCardId>();
        // Unfolds the lists into one entry a copy: two ids in CardsWithQty2 give four entries.
        foreach (var (ids, copies) in new[] { (info.CardsWithQty1, 1), (info.CardsWithQty2, 2), (info.CardsWithQty3, 3) })
        {
            foreach (uint id in ids)
                cards.AddRepeated(id, copies);
        }
        foreach (var card in cards)
        {
            if (DeckValidator.CanAddCard(card, deck) == CardValidity.Valid)
                deck.addCard(card);
        }
        return deck;
    }

    public override void Dispose()
    {
        // The connection would otherwise keep calling this frame after its end. The raised m_link
        // turns away an account that is still queued, and without a player the changes that still
        // wait do nothing.
        base.Dispose();
        Strell1LikeConnection.OnConnectionOpened -= ChangeLink;
        Strell1LikeConnection.OnConnectionClosed -= LoseLink;
        m_playerProfile = null;
        m_link++;
    }

    private void LoseLink(IDisconnectionInfo info) => ChangeLink();

    private void ChangeLink()
    {
        // Say the number is 1 while a link is open: its loss makes it 2 and the next opening 3, so
        // a message taken with 1 matches neither.
        m_link++;
        // The first account over the next link has nothing to be compared with, so it is not taken
        // for a repeated one.
        m_account = null;
        // Once the loading is over the profile stays through a lost link, and later messages go on
        // changing it.
        if (AccountLoading.IsGoingOn)
            m_playerProfile = null; // what still waits in the queue is about him
        AccountLoading.Abandon();
    }

    /// <summary>Applies a message once the game data is there. Without a player it is dropped.</summary>
    private void WithGameData<T>(Func<T, string>? describe, Action<PlayerProfile, T> apply) where T : IMessage
    {
        // The number of the link is handed over when the iterator is created, before any of its
        // body runs.
        WhenReceiveEnqueue<T>(message => Handle(message, m_link));

        IEnumerator Handle(T message, int link)
        {
            Apply(player =>
            {
                if (describe != null)
                    Log.Info(TAG + describe(message));
                apply(player, message);
            });
            // Only the note depends on the link, not the change above. A message of a former link
            // must not count towards the loading of a new account.
            if (link == m_link)
                AccountLoading.Note(typeof(T));
            // Makes the method an iterator, as the queue expects one; there is nothing to wait
            // for.
            yield break;
        }
    }

    /// <summary>
    /// m_playerProfile is read when the inner action runs, not when Apply is called. A change that
    /// was held back therefore reaches whoever is the player by then, and is dropped if there is
    /// nobody.
    /// </summary>
    private void Apply(Action<PlayerProfile> change) => AccountLoading.Apply(() => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        if (m_playerProfile != null)
            change(m_playerProfile);
    }));

    private IEnumerator OnPlayerAccountLoadedEvent(PlayerAccountLoadedEvent account, int link)
    {
        // The link has changed since this account was taken, so no profile is made from it.
        if (link != m_link)
            yield break;
        var name = account.NickName ?? new();
        Log.Info($"{TAG}load player account :  {name.Nickname}#{name.Tag}");
        var player = new PlayerProfile(account.AccountId, account.Hash, name, account.AccountType, account.Admin,
            account.ParentalConfirmationStatus)
        {
            FirstDraft = account.FirstDraft == true,
        };
        // Without a last account every value is set. This happens before the profile becomes
        // m_playerProfile, so no change from another message can come first and be overwritten
        // here.
        Fill(player, account, null);
        m_playerProfile = player;
        // It is told again. What has changed in it is newer than all that the link has said since.
        if (m_account is { } last && last.AccountId == account.AccountId)
            Apply(p => Fill(p, account, last));
        // Stored only after the comparison above, which needs the account before this one.
        m_account = account;
        // Preferences are read at once, but the decks wait for the game data because Convert needs
        // the cards. The callback holds on to this player instead of reading m_playerProfile, so
        // the decks go to the profile made from the same account.
        AccountLoading.Begin(player, () =>
        {
            PlayerPreferences.FromServer(account.ClientPrefs ?? new(), account.AccountId);
            PlayerPreferences.LoadPlayerPrefs();
            ActionsDelaying.WhenDataLoaded.Execute(() => player.SetCustomDecks([.. account.Decks.Select(Convert)]));
        }, () =>
        {
            if (account.Admin)
                Write(new ListAllCommandsCmd(), ZepServerConnection.ADMIN_SERVICE_ID);
            AccountLoaded?.Invoke();
        });
        yield return null;
    }

    /// <summary>Takes over what other messages tell as well, but for what the last account has said already.</summary>
    private static void Fill(PlayerProfile player, PlayerAccountLoadedEvent account, PlayerAccountLoadedEvent? last)
    {
        Take(static a => a.Zubels, z => player.SetZubels((uint)z, fromReward: false));
        Take(static a => a.WheelTokens, t => player.SetWheelTokens((uint)t, fromReward: false));
        Take(static a => a.TutorialStep, s => player.TutoStep = TutoManager.Step(s));
        Take(static a => a.SeasonsToReward, s => player.SetSeasonToReward(Sorted(s)));
        Take(static a => a.SeasonRank, player.SetPlayerRank);
        Take(static a => a.SelectedCardBack, b => player.SetCardBack(b));
        Take(static a => a.GodDecksUnlocked, gods => player.SetGodsState([.. gods.Select(static g => (God)g)]));
        Take(static a => a.TutorialBlocks, player.SetTutorialBlocks);

        // Sets a value if there is no last account or if it differs from what that one told. If
        // the last told 100 zubels and this one tells 100 again, a newer figure from another
        // message stays; if this one tells 70, then 70 is set. Equals compares protobuf lists and
        // messages by content and copes with null.
        void Take<T>(Func<PlayerAccountLoadedEvent, T> read, Action<T> set)
        {
            if (last == null || !Equals(read(last), read(account)))
                set(read(account));
        }
    }

    private static void OnPlayerSeasonUpdatedEvent(PlayerProfile player, SeasonUpdatedEvent message)
    {
        // The seasons that the player already has are merged in, since the list is set as a whole:
        // 5 and 4 from the message with 3 and 5 in the profile give 3, 4, 5.
        player.SetSeasonToReward(Sorted(message.SeasonsToReward.Concat(player.SeasonsToReward.Select(s => (int)s.Value))));
        player.SetPlayerRank(message.SeasonRank);
    }

    /// <summary>The oldest first, each once.</summary>
    private static List<SeasonId> Sorted(IEnumerable<int> seasons) => [.. seasons.Distinct().Order().Select(s => (SeasonId)(uint)s)];

    private void OnBoosterContentEvent(PlayerProfile player, BoosterContentEvent message)
    {
        // The snapshot serves one answer only. Content that comes without one is compared with the
        // profile as it stands, and must not take away another packet.
        bool isAsked = m_beforeOpening != null; // else it is told again
        var before = m_beforeOpening ?? new(player);
        m_beforeOpening = null;
        player.OnBoosterContentEvent(message, before);
        BoosterId booster = message.BoosterType;
        // Takes the opened packet away if the server hasn't counted it yet. With 3 before the
        // opening and still 3 now, the count becomes 2; if the server has already told 2, it is
        // below 3 and stays. A count of 0 is left alone.
        int count = player.Boosters.GetValueOrDefault(booster);
        if (isAsked && count > 0 && count >= before.CountOf(booster))
            player.SetBoosterCount(booster, count - 1);
    }
}
