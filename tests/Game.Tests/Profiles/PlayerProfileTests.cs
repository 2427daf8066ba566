/*
 * Hands server messages to the client's profile code by way of ProfileBench and checks the
 * profile, the events and the commands that come of them. SignIn brings an account, Receive brings
 * further messages and Pass lets time go by. The first account becomes the profile at once, while
 * a later one is held back until it is whole or the wait is over. Tests that care about events
 * write each one as a line into m_heard and compare the lines, so their order counts as much as
 * their content.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Game.Tests.Profiles.ProfileBench;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Game.Tests.Profiles;

/// <summary>What the server says, and what the screens hear of it.</summary>
public sealed class PlayerProfileTests : IDisposable
{
    /// <summary>
    /// Has to stand above s_messages, which uses it: static fields are set in the order of the
    /// text, and further down it would still be null when the table is built.
    /// </summary>
    private static readonly Uuid s_tournament = Guid.NewGuid().ToUuid();

    private readonly ProfileBench m_server = new();
    /// <summary>
    /// Filled by the handlers of one test. xUnit makes a new instance for each test, so it starts
    /// empty.
    /// </summary>
    private readonly List<string> m_heard = [];

    public void Dispose() => m_server.Dispose();

    /// <summary>A server that never comes to an end with the account keeps nobody waiting for long.</summary>
    [Fact]
    public void An_account_that_stays_unfinished_is_taken_as_it_is()
    {
        m_server.SignIn(new() { Zubels = 1 });
        var first = ProfileBench.Player;
        m_server.SignIn(new() { Zubels = 2 });
        // Arrives while the second account is held back. The profile on show stays the first, but
        // this number must be found in the second once it is taken.
        m_server.Receive(new PlayerFragmentEvent { Fragments = 3 });
        Assert.Same(first, ProfileBench.Player);
        // 55 steps of 0.4 make 22 seconds, after which the account is taken without its cards and
        // balance.
        for (int i = 0; i < 55; i++)
            m_server.Pass(0.4);
        Assert.Equal((2u, 3u), (ProfileBench.Player.Zubels, ProfileBench.Player.Fragments));
    }

    /// <summary>A server may tell of options at any time, or never; and whatever else it goes on telling, there is an end to the waiting.</summary>
    [Theory]
    [InlineData(true, 2)]
    [InlineData(false, 21)]
    public void Nobody_waits_long_for_what_his_account_lacks(bool isWhole, double seconds)
    {
        m_server.SignIn();
        var first = ProfileBench.Player;
        m_server.SignIn();
        // The cards alone don't make the account whole. With the balance it lacks only what a
        // server may never tell, so the wait is short: 2 seconds instead of 21.
        m_server.Receive(new ListCollectionCardsEvent());
        if (isWhole)
            m_server.Receive(new BalanceEvent());
        Assert.Same(first, ProfileBench.Player);
        // Goes in small steps, as frames do: 5 of them reach 2 seconds, and 53 are needed to pass
        // 21.
        for (double passed = 0; passed < seconds; passed += 0.4)
        {
            m_server.Pass(0.4);
            // Something new after each step. If every message started the wait again, it would
            // never end and the old profile would stay.
            if (!isWhole)
                m_server.Receive(new PlayerFragmentEvent { Fragments = 3 });
        }
        Assert.NotSame(first, ProfileBench.Player);
    }

    [Fact]
    public void An_account_becomes_a_profile()
    {
        // Written during the event, which proves that Zubels and decks are in place by the time
        // the profile is announced.
        string? seen = null;
        ZepMain.OnPlayerProfileLoaded += OnLoaded;
        m_server.SignIn(new()
        {
            AccountId = 5, Hash = -3, AccountType = "GUEST", Admin = true, Zubels = 70, WheelTokens = 2, TutorialStep = 14, FirstDraft = true,
            SelectedCardBack = 0, GodDecksUnlocked = { 1, 3 }, TutorialBlocks = { 2 }, SeasonsToReward = { 5, 2, 9 }, ParentalConfirmationStatus = "PENDING",
            SeasonRank = new() { Xp = 150, FloorXpForLevel = 100, CeilXPForLevel = 200, Level = 3 },
            ClientPrefs = new() { LastGameType = GameType.RandomRanked },
            Decks = { new DeckInfo { Uuid = new() { LowBits = 1 }, GodId = (int)God.Skarn, Name = "Mine", CardsWithQty1 = { SPELL }, CardsWithQty3 = { SUMMON, GRASK_ONLY } } },
        });
        // The event is static and would keep calling this test's handler in later tests.
        ZepMain.OnPlayerProfileLoaded -= OnLoaded;

        Assert.Equal("70 Zubels, 1 decks", seen);
        Assert.True(Player is { IsGuest: true, IsGuestOrExternal: true, FirstDraft: true, ParentalConfirmationStatusIsPending: true });
        // The ratio is the way from the floor to the ceiling of the level: (150 - 100) / (200 -
        // 100) = 0.5. Card back 0 is a real choice, which is why it is compared with a nullable id
        // and not taken for none. The ranking wasn't sent and reads as 0.
        Assert.Equal((TutorialStep.TutoDone, (CardBackId?)0, 0.5f, 0), (Player.TutoStep, Player.SelectedCardBackId, Player.PlayerRank!.Ratio, Player.PlayerRank.Ranking));
        // The account unlocks 1 and 3, Grask and Solunne, so Yarrin, who is 2, stays locked.
        Assert.Equal((true, false), (Player.IsGodUnlocked(God.Solunne), Player.IsGodUnlocked(God.Yarrin)));
        // Sent as 5, 2, 9 and kept in ascending order.
        Assert.Equal<SeasonId>([2, 5, 9], Player.SeasonsToReward);
        Assert.Equal(GameType.RandomRanked, PlayerPreferences.LastGameType);
        // The hash of the account becomes the prefix of its preferences, sign included.
        Assert.Equal("-3", PlayerPreferences.PlayerPrefixKey);
        // A card of another god is left out.
        Assert.Equal<TradingCardId>([SPELL, SUMMON, SUMMON, SUMMON], Assert.Single(Player.DeckProvider.GetCustomDecks()).CardGuids);
        // Sent because the account has Admin set; it is all that this sign-in sends.
        Assert.Equal(["ListAllCommandsCmd to zep-admin"], m_server.Sent.Select(s => $"{s.Message} to {s.Service}"));

        void OnLoaded() => seen = $"{Player.Zubels} Zubels, {Player.DeckProvider.GetCustomDecks().Count} decks";
    }

    /// <summary>Each message, and all that is heard of it in its order.</summary>
    private static readonly (IMessage Message, string Heard)[] s_messages =
    [
        (new PlayerZubelsEvent { Zubels = 10 }, ""),
        (new PlayerZubelsEvent { Zubels = 30, FromReward = true }, "Zubels 10 to 30 True"),
        (new PlayerFragmentEvent { Fragments = 4 }, "fragments 0 to 4 False"),
        (new PlayerWheelTokensEvent { WheelTokens = 1 }, "tokens 0 to 1 False"),
        (new BalanceEvent { Zubel = 31, Fragment = 4, Booster = { new BalanceEvent.Types.Booster { Id = 8, Quantity = 1 } } }, "Zubels 30 to 31 False, boosters 1, balance"),
        (new BalanceEvent { Zubel = 32, Fragment = 4 }, "Zubels 31 to 32 False"),
        (new ListCollectionCardsEvent { CardsWithQty1 = { SUMMON }, CardsWithQtyAfter = { SPELL, 5, GRASK_ONLY, 0 }, NewCards = { SPELL, GRASK_ONLY } }, "cards 1:1 2:5 3:0 new 2"),
        (new ListCollectionCardsEvent { Incremental = true, CardsWithQtyAfter = { SPELL, 0 }, NewCards = { SUMMON } }, "cards 1:1 2:0 3:0 new 1"),
        (new ListCollectionCardsEvent { CardsWithQtyAfter = { SPELL } }, ""),
        (new ListCollectionCardsEvent { CardsWithQty1 = { SPELL }, CardsWithQty2 = { SPELL } }, ""),
        (new BoosterContentEvent { BoosterType = 8, TradingCards = { SPELL, SPELL } }, "opened 2 2, cards 1:1 2:2 3:0 new 1"), // nobody has asked for it
        (new BoosterContentEvent { BoosterType = 8 }, "opened , cards 1:1 2:2 3:0 new 1"),
        (new EvolutiveCardsXpEvent { Initial = true, CardXp = { new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 1, Xp = 200 } } }, "evolutive 1: 0 to 200"),
        (new EvolutiveCardsXpEvent { CardXp = { new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 1, Xp = 300 } } }, "evolutive 1: 200 to 300"),
        (new SelectCardBackEvent(), "card back"),
        (new PlayerGodDecksUnlockedEvent { Unlocked = { 1, 3 } }, "god Grask, god Solunne"),
        (new PlayerGodDecksUnlockedEvent { Unlocked = { 3, 2 } }, "god Yarrin"),
        (new TutorialStateEvent { Step = 8 }, "step Tuto1"),
        (new TutorialStateEvent { Step = 0 }, ""),
        (new SeasonUpdatedEvent { SeasonsToReward = { 4, 1 }, SeasonRank = new() { Level = 2 } }, "seasons 1 4"),
        (new SeasonUpdatedEvent { SeasonsToReward = { 4, 3 }, SeasonRank = new() { Level = 2 } }, "seasons 1 3 4"),
        (new CustomisationUnlockedEvent { CustomisationId = 4 }, "customisation"),
        (new CustomisationUnlockedEvent { CustomisationId = 4 }, ""),
        (new CustomisationUnlockedEvent { CustomisationId = 99 }, ""),
        (new TournamentsInfoEvent { Tournaments = { new TournamentInfo { TournamentId = s_tournament, StartDate = 0, Status = 0 } } }, "tournaments 1"),
        (new ParticipantRegisteredEvent { TournamentId = s_tournament, Participant = new() { Nickname = new() { Nickname = "Bob" } } }, "participants 1"),
        (new ParticipantStatusChangedEvent { TournamentId = s_tournament, Participant = new() { Nickname = new() { Nickname = "Eve" } } }, ""),
        (new ParticipantUnregisteredEvent { TournamentId = s_tournament, Nickname = new() { Nickname = "Bob" } }, "participants 0"),
        (new ParticipantUnregisteredEvent { TournamentId = s_tournament, Nickname = new() { Nickname = "Ann", Tag = "0007" } }, "tournaments 0"),
    ];

    /// <summary>
    /// Plays the table from top to bottom on one profile. CardsWithQtyAfter is read in pairs of id
    /// and count: SPELL, 5, GRASK_ONLY, 0 gives 2:5 and 3:0. An empty text means that no event may
    /// be raised, either because nothing has changed or because the message can't be used.
    /// </summary>
    [Fact]
    public void Screens_hear_of_what_has_changed()
    {
        // Some entries are faulty on purpose, such as a list that ends after an id without its
        // count, and customisation 99. The second word lacks its first letter so that it fits a
        // capital and a small one.
        LoggedErrors.Expect("OnListCollectionCardsEvent", "ustomisation");
        m_server.Receive(new PlayerZubelsEvent { Zubels = 1 }); // nobody is there yet
        // Starts with 10 Zubels, so the first message of the table, which says 10 again, has to
        // stay silent.
        m_server.SignIn(new() { Zubels = 10, TutorialStep = (int)TutorialStep.TutoDone });
        Listen(Player);
        var heard = s_messages.Select(m =>
        {
            // Each message is heard alone but works on what the earlier ones left. SPELL stands at
            // 0 when the packet with two of them comes, hence 2:2. An entry that is added or moved
            // can therefore change what later ones must say.
            m_heard.Clear();
            m_server.Receive(m.Message);
            // The message is part of the line, so a failure shows at once which entry it was.
            return $"{m.Message}: {string.Join(", ", m_heard)}";
        }).ToList();
        // The list was made by ToList, so each message has been received exactly once, and all of
        // them before this comparison.
        Assert.Equal(s_messages.Select(m => $"{m.Message}: {m.Heard}"), heard);
    }

    /// <summary>Servers tell of what is left and of what was inside in either order.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_packet_is_counted_down_once_and_its_cards_are_added_once(bool countsFirst)
    {
        m_server.SignIn();
        // Three packets and one SPELL before the opening.
        m_server.Receive(Left(3), new ListCollectionCardsEvent { CardsWithQty1 = { SPELL } });
        Frame.OpenBoosterCmd(8);
        var content = new BoosterContentEvent { BoosterType = 8, TradingCards = { SPELL, SUMMON, SUMMON } };
        // Both tell totals and not differences: 2 packets are left, and there are now 2 of each
        // card, even though the list is incremental.
        IMessage[] counts = [Left(2), new ListCollectionCardsEvent { Incremental = true, CardsWithQty2 = { SPELL, SUMMON } }];
        m_server.Receive(countsFirst ? [.. counts, content] : [content]);
        // Content alone gives 3 - 1 = 2 packets, 1 + 1 = 2 SPELL and 0 + 2 = 2 SUMMON. When the
        // totals have come first they are already these numbers, and the content must add nothing
        // to them.
        Assert.Equal((2, 2, 2), (Player.TotalBoosters, Player.GetCardCount((TradingCardId)SPELL), Player.GetCardCount((TradingCardId)SUMMON)));

        static BalanceEvent Left(uint count) => new() { Booster = { new BalanceEvent.Types.Booster { Id = 8, Quantity = count } } };
    }

    [Fact]
    public void Every_saved_deck_is_announced_and_takes_its_place()
    {
        m_server.SignIn();
        Player.OnCustomDeckAdded += d => m_heard.Add($"saved {d.Name}");
        Player.OnDeckListUpdate += () => m_heard.Add(string.Join(" ", Player.DeckProvider.GetCustomDecks().Select(d => d.Name)));
        Player.OnErrorOnSavingCustomDeck += () => m_heard.Add("not saved");
        Player.OnErrorOnRemovingCustomDeck += () => m_heard.Add("not removed");

        // The third message has the id of the first, so A2 takes the place of A instead of going
        // to the end. The empty SaveDeckEvent and the first removal lack Success and count as
        // refusals.
        m_server.Receive(Saved(1, "A"), Saved(2, "B"), Saved(1, "A2"), new SaveDeckEvent(), new RemoveDeckEvent { DeckId = new() { LowBits = 1 } });
        var unknown = new DeckIdentifier(Guid.NewGuid(), true);
        Assert.Equal("A2", Player.GetDeck(unknown)!.Name);
        m_server.Receive(new RemoveDeckEvent { DeckId = new() { LowBits = 1 }, Success = true });

        // A saved deck is announced before the list, whereas a refusal is heard after it: the
        // unchanged list, A2 B, comes once more before "not saved" and before "not removed".
        Assert.Equal(["saved A", "A", "saved B", "A B", "saved A2", "A2 B", "A2 B", "not saved", "A2 B", "not removed", "B"], m_heard);
        // The same unknown id gave A2 while that deck was there. Now it gives null, though B is
        // left.
        Assert.Null(Player.GetDeck(unknown));

        static SaveDeckEvent Saved(ulong id, string name) => new() { Success = true, Deck = new() { Uuid = new() { LowBits = id }, GodId = 1, Name = name } };
    }

    [Fact]
    public void Choices_that_cannot_be_shown_are_mended()
    {
        LoggedErrors.Expect("ustomisation");
        var slots = new Dictionary<CustomisationSlotType, uint>
        {
            [CustomisationSlotType.Pedestal] = 1, [CustomisationSlotType.Trophy] = 99,
        };
        // Six chat slots get 11 to 16, and the four emote slots get 24 down to 21, the reverse of
        // the usual order, so that a kept choice can be told from a default one.
        for (uint i = 0; i < 6; i++)
            slots[CustomisationSlotType.Chat0 + (int)i] = 11 + i;
        for (uint i = 0; i < 4; i++)
            slots[CustomisationSlotType.Emote0 + (int)i] = 24 - i;
        // Only Grask gets a choice; Skarn is left without one to show the defaults.
        m_server.SignIn(new() { ClientPrefs = new() { CustomsByGod = { Choice(God.Grask, slots) } } });
        for (int i = 0; i < 2; i++) // a server may tell it again
            m_server.Receive(new CustomisationCollectionEvent { Seen = { 3, 0 }, New = { 99 } });

        // The collection has come twice, yet 3 is listed once.
        Assert.Equal<CustomisationId>([2, 3], Player.GetCustomisations(God.Grask, CustomisationType.Trophy, includeNeutral: true));
        // 21 can be used although the collection message didn't name it, while 4 has to be
        // unlocked first.
        Assert.Equal((false, true), (Player.HasCustomisation(4), Player.HasCustomisation(21)));
        // A good choice only loses what is unknown; a god without one gets the usual.
        Assert.Equal([24u, 23, 22, 21], PlayerPreferences.GetSelectedEmotesCustos(God.Grask));
        // 99 is unknown, so the slot falls back to 0, while the emotes beside it keep their chosen
        // order.
        Assert.Equal(0u, PlayerPreferences.GetSelectedCusto(God.Grask, CustomisationSlotType.Trophy));
        Assert.Equal([21u, 22, 23, 24], PlayerPreferences.GetSelectedEmotesCustos(God.Skarn));
        Assert.Equal([11u, 12, 13, 14, 15, 16], PlayerPreferences.GetSelectedDialogsCustos(God.Skarn));

        static ClientPreferences.Types.CustomsByGod Choice(God god, Dictionary<CustomisationSlotType, uint> slots) => new()
        {
            God = (int)god,
            Customs = { slots.Select(s => new ClientPreferences.Types.Custom { CustomSlotType = (int)s.Key, CustomId = s.Value }) },
        };
    }

    [Fact]
    public void The_shop_offers_what_the_player_may_still_buy()
    {
        var web = new ItemListEvent.Types.ShopItem { BackOfficeItemKey = "web" };
        // Differs from Sold(5) only in having no price in wheel tokens, and is never offered.
        var nothing = new ItemListEvent.Types.ShopItem { Item = new() { Id = 5, Quantity = 1 } };
        m_server.SignIn();
        m_server.Receive(
            new ItemListEvent
            {
                Items = { new ItemListEvent.Types.Category { Id = 122, Items = { Sold(1, limit: 3), Sold(2), Sold(3, custom: 3), Sold(4, custom: 4), nothing, web } } },
            },
            new CustomisationUnlockedEvent { CustomisationId = 4 },
            Bought(2));
        // Item 1 was bought 2 times out of 3 and stays. Item 2 was bought 9 times, but a limit of
        // 0 is no limit. Item 4 is missing because its customisation is already owned, and web
        // because its article isn't known yet.
        Assert.Equal("1 2 3", Offered());
        // The key is enough to have the item offered; the article itself may be null.
        Player.VelorShopManager.BackofficeArticles["web"] = null!;
        m_server.Receive(Bought(3));
        // The third purchase reaches the limit of item 1, which goes. The web item has no Item and
        // so shows as 0.
        Assert.Equal("2 3 0", Offered());
        Assert.Equal(["web"], Player.VelorShopManager.BackofficeKeys);
        // A category that was never told gives an empty list, not null and no exception.
        Assert.Empty(Player.GetValidShopItemByCategory(5));

        string Offered() => string.Join(" ", Player.GetValidShopItemByCategory(122).Select(e => e.Id));

        static ListShopPurchasesEvent Bought(int count)
            => new() { Purchases = { new ShopPurchaseInfo { ShopEntryId = 1, Quantity = count }, new ShopPurchaseInfo { ShopEntryId = 2, Quantity = 9 } } };

        static ItemListEvent.Types.ShopItem Sold(uint id, uint limit = 0, uint custom = 0)
        {
            // The price is what makes the item one that can be offered.
            var item = new ItemListEvent.Types.Item { Id = id, Quantity = 1, PurchaseLimit = limit, WheelToken = { 1 } };
            if (custom != 0)
                item.CustomisationIds.Add(custom);
            return new() { Item = item };
        }
    }

    [Fact]
    public void Changed_cards_can_be_recycled_for_a_while()
    {
        m_server.SignIn();
        m_server.Receive(new ListCollectionCardsEvent { CardsWithQty1 = { SUMMON, SPELL } },
            new VersionModificationEvent { Incremental = false, CurrentVersionId = 4, RemainingTime = 60_000, CardsWithQty1 = { SUMMON }, CardsWithQty2 = { SUMMON } });
        var versions = Player.VersionManager;
        ICardCollection collection = Player;
        Assert.Equal((true, false, true, false), (versions.Initialized, versions.IsUpToDate, collection.IsRecyclable(SUMMON), collection.IsRecyclable(SPELL)));
        // SUMMON stands in the lists for 1 and for 2, and the count that holds is 2. A card
        // collection with such a double is turned down, as the table of messages shows.
        Assert.Equal((1, 2), (versions.RecyclableCardCount, versions.RecycledCardCount(SUMMON)));

        m_server.Receive(new VersionModificationEvent { CardsWithQty3 = { SUMMON }, LastSeenVersionId = 4, CurrentVersionId = 5 });
        // Nothing is left to recycle after this message, though it lists SUMMON once more.
        Assert.Equal((true, 0), (versions.IsUpToDate, versions.RecyclableCardCount));
        // A version that changed no card, and whose time is over.
        m_server.Receive(new VersionModificationEvent { Incremental = false, CurrentVersionId = 77, RemainingTime = 0 });
        Assert.Equal((false, false, 0), (versions.IsStillRunning, collection.IsRecyclable(SUMMON), versions.RecycledCardCount(SUMMON)));
        // One that isn't meant to end.
        m_server.Receive(new VersionModificationEvent { CurrentVersionId = 78, RemainingTime = ulong.MaxValue });
        // So large a number can't be added to a date without overflow, so it has to be taken as a
        // time without end.
        Assert.True(versions.IsStillRunning);
    }

    [Fact]
    public void Quests_and_offerings_follow_the_server()
    {
        var known = new QuestDictionnary();
        for (uint id = 1; id <= 3; id++)
            known.AddQuest(Quest.CreateQuestFromQuestData(new() { Id = id }, null));
        // Must come before the messages, which name quests by their ids only.
        ZepMain.QuestManager.Initialize(known);
        ZepMain.QuestManager.OnUpdateQuests += OnQuests;
        m_server.Receive(
            new UpdatePlayerQuestEvent { Reason = UpdateReason.Init, QuestInfos = { new QuestInfo { QuestId = 1 }, new QuestInfo { QuestId = 2 } } },
            new UpdatePlayerQuestEvent { Reason = UpdateReason.Update, QuestInfos = { new QuestInfo { QuestId = 3, State = QuestState.Running } }, QuestRewarded = { 1 }, DailyResetAvailable = true },
            new RemoveQuestEvent { QuestUuid = { 2 } });
        ZepMain.QuestManager.OnUpdateQuests -= OnQuests;
        // Quest 1 is there from the start and then rewarded, 2 is removed, and 3 is added by the
        // update as running. The lines are sorted, so the order in which the manager keeps quests
        // doesn't matter.
        Assert.Equal(["1 Rewarded", "3 Started"], ZepMain.QuestManager.GetPlayerQuests(_ => true).Select(q => $"{q.Uuid} {q.QuestState}").Order());
        // One call for each message. The removal says nothing of the daily reset, so the True of
        // the update stays.
        Assert.Equal(["False", "True", "True"], m_heard);
        m_heard.Clear();

        var album = ZepMain.OfferingsManager;
        // These quests are 11 to 13, to keep clear of 1 to 3 above; each has the offering of the
        // same last digit as its reward.
        for (uint id = 1; id <= 3; id++)
            known.AddQuest(Quest.CreateQuestFromQuestData(new() { Id = id + 10, Rewards = [new OfferingRewardItemData { OfferingId = id }] }, null));
        album.Initialize(Enumerable.Range(1, 3).Select(id => new OfferingAsset { Data = new() { Id = (uint)id, Details = new QuestOfferingDetailsData() } }),
            [new() { Data = new() { Id = 5, Offerings = [1, 2] } }, new() { Data = new() { Id = 6, Offerings = [3] } }], new(), known);
        album.OnOfferingStateChanged += OnChanged;
        m_server.Receive(new OfferingsOwnedEvent { Revealed = { 1 }, Unrevealed = { 2 } }, new OfferingsSheetsEvent { DoneIds = { 5, 6 }, RewardedIds = { 6 } },
            new OfferingsModificationEvent { Added = { 2, 3 }, Removed = { 1 } });
        album.OnOfferingStateChanged -= OnChanged;
        // The first list of what is owned raises no event. Of the changes, 2 was owned already and
        // is silent, so only the new 3 and the lost 1 are heard, additions first.
        Assert.Equal(["3 NewlyOwned", "1 Locked"], m_heard);
        Assert.Equal((OfferingSheetState.Running, OfferingSheetState.Rewarded), (album.GetSheetState(5), album.GetSheetState(6))); // one has lost a piece, and its reward
        m_server.SignIn();
        // A sign-in starts the offerings afresh: 2 was owned until then and is locked again.
        Assert.Equal(OfferingStatus.Locked, album.Get(2)!.Status);

        void OnChanged(OfferingId id, OfferingStatus status) => m_heard.Add($"{id} {status}");

        void OnQuests(bool dailyResetAvailable, DateTime next) => m_heard.Add($"{dailyResetAvailable}");
    }

    [Fact]
    public void Commands_say_what_the_player_wants()
    {
        m_server.SignIn();
        var deck = Deck.Custom(ZepMain.DeckConfiguration!.Cards!, God.Grask, "Mine", [SPELL, SUMMON, SPELL]);
        Frame.SaveDeckCmd(deck);
        Frame.RemoveDeckCmd(deck, s_tournament.ToGuid());
        Frame.BuyItemCmd(3, 2);
        ZepMain.QuestFrame!.MarkQuestAsSeenCmd([4, 2]);

        // Holds for the quest command too, which goes through a frame of its own.
        Assert.All(m_server.Sent, s => Assert.Equal("zep-players", s.Service));
        // Protobuf messages are equal when their contents are, so this compares each field. The
        // cards are sent one by one in the order of the deck, SPELL twice, and not gathered by
        // count. The sign-in isn't in the list, as a plain account sends nothing.
        Assert.Equal(
        [
            new SaveDeckCmd { DeckId = deck.Id.Value.ToUuid(), GodId = 1, Name = "Mine", Cards = { SPELL, SUMMON, SPELL } },
            new RemoveDeckCmd { Uuid = deck.Id.Value.ToUuid(), TournamentId = s_tournament },
            new BuyItemCmd { ItemId = 3, Quantity = 2 },
            new MarkQuestAsSeenCmd { QuestsUuid = { 4, 2 } },
        ], m_server.Sent.Select(s => s.Message));
    }

    /// <summary>
    /// Writes each event of the player as one line. Most handlers without arguments read the
    /// profile during the event, so their lines also prove that it was changed before the event was
    /// raised. The handlers stay with this player only; a profile that replaces it isn't heard.
    /// </summary>
    private void Listen(PlayerProfile player)
    {
        // The event gives the new number first, the line the old one.
        player.OnZubelsUpdate += (now, before, reward) => m_heard.Add($"Zubels {before} to {now} {reward}");
        player.OnFragmentsUpdate += (now, before, reward) => m_heard.Add($"fragments {before} to {now} {reward}");
        player.OnWheelTokensUpdate += (now, before, reward) => m_heard.Add($"tokens {before} to {now} {reward}");
        player.OnBoosterCountUpdate += () => m_heard.Add($"boosters {player.TotalBoosters}");
        player.OnBalanceReceived += () => m_heard.Add("balance");
        // Sorted by id, since a dictionary promises no order and the text has to be the same each
        // time.
        player.OnCardCollectionUpdate += () => m_heard.Add(
            $"cards {string.Join(" ", player.Cards.OrderBy(c => c.Key.Value).Select(c => $"{c.Key}:{c.Value}"))} new {string.Join(" ", player.NewCards)}");
        player.OnBoosterOpened += cards => m_heard.Add($"opened {string.Join(" ", cards.Select(c => c.Id))}");
        player.OnEvolutiveCardCollectionUpdate += changes => m_heard.AddRange(changes.Select(c => $"evolutive {c.Card.Id}: {c.PreviousXp} to {c.Card.Xp}"));
        player.OnSelectedCardBackUpdate += () => m_heard.Add("card back");
        player.OnGodDecksUnlockedUpdate += god => m_heard.Add($"god {god}");
        player.OnTutorialStepUpdate += step => m_heard.Add($"step {step}");
        player.OnSeasonsToRewardUpdate += () => m_heard.Add($"seasons {string.Join(" ", player.SeasonsToReward)}");
        player.OnCustomisationInventoryUpdate += () => m_heard.Add("customisation");
        player.OnTournamentInfo += () => m_heard.Add($"tournaments {player.TournamentManager.Tournaments.Count}");
        // The tournament must be known by then: for an unknown id, Get would give nothing to count
        // and the handler would throw.
        player.OnParticipantInfo += id => m_heard.Add($"participants {player.TournamentManager.Get(id)!.Participants.Count}");
    }
}
