/*
 * Feeds ServerCheck.Run the shipped cards with one faulty quest, gift or lesson at a time and
 * expects a single problem with the right place and wording. Faults and Gifts hold the wrong
 * records next to the start of the message that each must bring; the lessons are short texts in a
 * temporary folder. The other tests hold the server itself to such rules: one compares the kind
 * that QuestCounting gives a trigger with what it really counts, and two sign in with a TestPeer,
 * on cards from MakeBox, to see which quests arrive.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace LocalServer.Tests;

/// <summary>Quests and rooms that authors write, with the game's own records.</summary>
public sealed class ServerCheckTests
{
    /// <summary>
    /// The check refuses this card for two reasons: nobody can play it, so no quest may ask for it,
    /// and no deck can hold it, so it is of no use as a gift.
    /// </summary>
    private const uint HOUSE_RULE = 3051;

    /// <summary>
    /// Read once and shared by the tests. The tables quote ids and numbers of the shipped cards, so
    /// a change to those can break an expected text, such as the one that calls 3105 a card of
    /// Grask.
    /// </summary>
    private static readonly CardSet s_set = CardSet.Read(ShippedCardsTests.ContentFolder(), []);

    // Two looks are won there alone.
    private static readonly (string File, QuestData Quest) s_winter = ("events/longest-nights.json",
        RecordJson.Read<QuestData>(File.ReadAllText(Path.Combine(ShippedCardsTests.ContentFolder(), "events/longest-nights.json"))));

    /// <summary>
    /// Places are paths into the quest, with indices from 0: in CardId = [3002, HOUSE_RULE] the
    /// second card is at fault, so the place is Trigger.CardId[1]. Where two limits on turns clash,
    /// at most 5 and at least 9, the later condition is named. A row may break off early, as the
    /// one for a deck of Grask does before its numbers, because only the start of the message is
    /// compared.
    /// </summary>
    public static TheoryData<string, QuestTrigger> Faults => new()
    {
        { "Trigger> the server doesn't count ObtainCardWithRarityQuestTrigger", new ObtainCardWithRarityQuestTrigger() },
        { "Trigger> NullQuestTrigger never comes", new NullQuestTrigger() },
        { "Trigger.Count> Count is 0", new WinGameQuestTrigger { Count = 0 } },
        { "Trigger.CardId[1]> no player can ever play the card 3051", new PlaySpecificCardQuestTrigger { CardId = [3002, HOUSE_RULE] } },
        { "Trigger.ActionPointFilter> no such creature costs 40 to 41", new PlaySummoningQuestTrigger { ActionPointFilter = new() { MinInclusive = new ConstIntegerValue(40), MaxInclusive = new ConstIntegerValue(41) } } },
        { "Trigger> no relic counts", new DestroyOvrinQuestTrigger { Opponent = true } },
        { "Trigger.Level> there is no rank 31", new ReachSpecificPlayerLevelTrigger { Level = 31 } },
        { "Trigger.Level> infinite cards have no level 10", new ObtainInfiniteCardAtLevelQuestTrigger { Level = 10 } },
        { "Trigger.Conditions[0]> the server never finds LastConnexionTimeCondition met", new SessionOpenedTrigger { Conditions = [new LastConnexionTimeCondition()] } },
        { "Trigger.Conditions[0]> UsingGodCondition is about a fight, and CreateDeckQuestTrigger isn't", new CreateDeckQuestTrigger { Conditions = [new UsingGodCondition { God = God.Grask }] } },
        { "Trigger.Conditions[0].Max> Max, 2, is below Min, 5", new WinGameQuestTrigger { Conditions = [new UsingXTurn { Min = 5, Max = 2 }] } },
        { "Trigger.Conditions[1]> no fight meets this and the conditions above it; write \"AnyConditionMayBeValid\": true", new WinGameQuestTrigger { Conditions = [new UsingGodCondition { God = God.Grask }, new UsingGodCondition { God = God.Yarrin }] } },
        { "Trigger.Conditions[1]> no fight meets this", new WinGameQuestTrigger { Conditions = [new UsingXTurn { Max = 5 }, new UsingXTurn { Min = 9 }] } },
        { "Trigger.Conditions[0]> MatchVsFriendQuestTrigger never comes in such a fight, only in those of the kind 8 Friendly", new MatchVsFriendQuestTrigger { Conditions = [new InDungeonRoomCondition { DungeonRoomIds = 1 }] } },
        { "Trigger.ActionPointFilter> MaxInclusive is 1, less than MinInclusive, 5; for 5 and more write \"MaxInclusive\": 99", new PlaySummoningQuestTrigger { ActionPointFilter = new() { MinInclusive = new ConstIntegerValue(5) } } },
        { "Trigger.CardId[0]> Yarrin can't have the card 3105, which is one of Grask", new PlaySpecificCardQuestTrigger { CardId = [3105], Conditions = [new UsingGodCondition { God = God.Yarrin }] } },
        { "Trigger.Conditions[0].Min> no fight meets this: it asks for 50 such cards, and a deck can hold 0 to 45", new WinGameQuestTrigger { Conditions = [new UsingXCard { Summon = true, Min = 50 }] } },
        { "Trigger.Conditions[0].Max> no fight meets this: it asks for at most 1 such cards, and a deck of Grask can hold ", new WinGameQuestTrigger { Conditions = [new UsingXCard { Summon = true, Spell = true, Max = 1 }, new UsingGodCondition { God = God.Grask }] } },
        { "Trigger.Conditions[0].Min> no fight meets this: it asks for 3 such cards, and a deck can hold 0 to 1", new WinGameQuestTrigger { Conditions = [new UsingXVariantCard { CardVariantId = 1, Min = 3 }] } },
        { "Trigger.Conditions[0].Max> no fight meets this: it asks for at most 1 turns", new WinGameQuestTrigger { Conditions = [new UsingXTurn { Max = 1 }] } },
        { "Trigger.Conditions[0].MinReal> who has lost 2 true relics has lost the fight", new WinGameQuestTrigger { Conditions = [new WithOwnOvrinDestroyed { MinReal = 2 }] } },
        { "Trigger.Conditions[0].MinFake> no fight meets this: it asks for 4 such relics", new PlayGameQuestTrigger { Conditions = [new WithOwnOvrinDestroyed { MinFake = 4 }] } },
        { "Trigger.Conditions[0].GameTypes[1]> no quest counts fights of the kind 5 TutorialStep1", new WinGameQuestTrigger { Conditions = [new GameTypeCondition { GameTypes = [GameType.RandomRanked, GameType.TutorialStep1] }] } },
        { "Trigger.Conditions[1]> no fight meets this", new WinGameQuestTrigger { Conditions = [new GameTypeCondition { GameTypes = [GameType.UnlockYarrin] }, new UsingGodCondition { God = God.Grask }] } },
        { "Trigger.Conditions[0].MinDefeats> no fight meets this: it asks for 4 of them, and a run of the draft has 0 to 3", new PlayGameQuestTrigger { Conditions = [new DraftCondition { MinDefeats = 4 }] } },
        { "Trigger.Conditions[0]> UsingEachGodCondition stands alone", new PlaySpellQuestTrigger { Conditions = [new UsingEachGodCondition()] } },
    };

    [Theory]
    [MemberData(nameof(Faults))]
    public void A_quest_that_nobody_can_finish_is_told(string expected, QuestTrigger trigger)
    {
        // Single fails on a second problem as well as on none, so a row must be wrong in one way
        // only, and the check must not mind that the quest has nothing but a trigger.
        var problem = Assert.Single(ServerCheck.Run(s_set, [s_winter, ("events/x.json", new() { Trigger = trigger })]));
        Assert.StartsWith(expected, $"{problem.Place}> {problem.Text}");
    }

    /// <summary>
    /// Four rows refuse a card, each for another reason. The place names the useless card and not
    /// the list: 3045 is accepted, so [3045, 4702] gives TradingCardIds[1]. Gifts inside a
    /// RandomRewardItemData are looked at too, which makes the path longer:
    /// Rewards[0].AvailableItems[0].God.
    /// </summary>
    public static TheoryData<string, AbstractRewardItemData> Gifts => new()
    {
        { "Rewards[0].OfferingId> quests/x.json gives 805 already, and who has it gets nothing here", new OfferingRewardItemData { OfferingId = 805 } },
        { "Rewards[0].Custom> everybody has 201 from the start, by its Unlock in customisations/lines/", new CustomisationRewardItemData { Custom = 201 } },
        { "Rewards[0].God> everybody begins with Grask", new GodUnlockedRewardItemData { God = God.Grask } },
        { "Rewards[0]> the server doesn't give TutorialBlockRewardItemData", new TutorialBlockRewardItemData() },
        { "Rewards[0].TradingCardIds[1]> nobody has any use for the card 4702: it is one of Gorrim", new CardListRewardItemData { TradingCardIds = [3045, 4702] } },
        { "Rewards[0].TradingCardIds[0]> nobody has any use for the card 3051: no deck can hold it", new CardsRandomInListRewardItemData { TradingCardIds = [HOUSE_RULE] } },
        { "Rewards[0].TradingCardIds[0]> nobody has any use for the card 3032: it comes by itself", new CardListRewardItemData { TradingCardIds = [3032] } },
        { "Rewards[0].TradingCardIds[0]> nobody has any use for the card 3101: everybody begins with as many", new CardListRewardItemData { TradingCardIds = [3101] } },
        { "Rewards[0].AvailableItems[0].God> Gorrim can't be played", new RandomRewardItemData { AvailableItems = [new GodUnlockedRewardItemData { God = God.Gorrim }] } },
    };

    [Theory]
    [MemberData(nameof(Gifts))]
    public void A_gift_without_use_is_told(string expected, AbstractRewardItemData gift)
    {
        // The check accepts a WinGameQuestTrigger with its defaults, which leaves the gift as the
        // only thing to complain about.
        var problem = Assert.Single(ServerCheck.Run(s_set, [s_winter, ("quests/x.json", new() { Trigger = new WinGameQuestTrigger(), Rewards = [gift] })]));
        Assert.StartsWith(expected, $"{problem.Place}> {problem.Text}");
    }

    [Theory]
    [InlineData("deck you 3101*2\ndeck rival 3101 310*2\n", "there is no card 310", 2)]
    [InlineData("deck you 3101*2\nturn 1\nrival event 3\nyou play 3014\n", "the player never draws the card 3014: his deck, in the line \"deck you\", lacks it", 4)]
    [InlineData("deck rival 3003*9 3014\nturn 1\nrival play 3014\n", "the rival hasn't drawn the card 3014 by turn 1: put it further to the front in the line \"deck rival\"", 3)]
    [InlineData("deck you 3101*45\nrelics you Fake Fake Fake Fake Fake\n", "all relics are false, so the lesson is lost at once; one or two must be true, as Ochre", 2)]
    [InlineData("relic life 400\ndeck you 3101*45\n", "nobody breaks 2 relics of 400: all creatures of his deck together strike for 135. Ordinary ones have 5", 1)]
    [InlineData("hand 5 0\ndeck you 3101*3\n", "the player has 3 cards for the whole fight; 15 turns need 20, and \"preset\" at the end adds the rest of his god's deck", 2)]
    [InlineData("turn 1 match\nrival play 3004 at 5 row mach\n", "no moment above is called mach", 2)]
    [InlineData("turn 1 match\nrival play 3004 at 15 row match\n", "there is no column 15, only 1 to 8", 2)]
    [InlineData("place Medow\n", "there is no place Medow, only Embers, Lagoon, Clockwork, Meadow, Cellar", 1)]
    [InlineData("relic life 8\nplays 3004\n", "no line begins with \"plays\"", 2)]
    [InlineData("deck you 3101\nyou plays 3101\n", "a line \"you\" goes like this: you play 3101; you play 3103 on match", 2)]
    [InlineData("relic life five\n", "'five' is no number", 1)]
    public void A_mistake_in_a_lesson_is_told_where_it_stands(string text, string expected, int line)
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        File.WriteAllText(Path.Combine(folder, "1.txt"), text);
        // The other two lessons must be without fault, or Assert.Single would meet their problems
        // as well.
        foreach (string sound in new[] { "2.txt", "3.txt" })
            File.WriteAllText(Path.Combine(folder, sound), "deck you preset\n");
        var problem = Assert.Single(ServerCheck.Run(s_set, [s_winter], folder));
        // Goes before the comparison, so that a wrong text or line leaves no folder behind.
        Directory.Delete(folder, recursive: true);
        Assert.Equal((expected, line), (problem.Text, problem.Line));
    }

    /// <summary>So that nothing is let through that is then never counted, and nothing refused that is.</summary>
    [Fact]
    public void What_counts_in_fights_is_what_a_fight_full_of_deeds_brings_forward()
    {
        using var server = new ServerHost(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1 });
        var counting = new QuestCounting(server.Realm);
        TradingCardId creature = 3002, spell = s_set.Records.Cards.Values.OfType<SpellCardData>().First(c => c.ExtensionId == 1).Id.Value;
        // Something of each sort, so that a trigger which counts in fights finds a deed to count:
        // a creature and a spell played, a kill, a relic revealed and a true one destroyed.
        var deeds = new FightDeeds(God.Grask, []) { Played = [creature, spell], Kills = 1, RelicsRevealed = 1, TrueRelicsDestroyed = 1 };
        // Takes the trigger classes from RecordJson, so a new one is compared without a change
        // here, unless it needs more than its defaults; then it must get a case in the switch.
        foreach (var trigger in RecordJson.ClassesOf<QuestTrigger>().Select(c => (QuestTrigger)RecordJson.Make(c)!))
        {
            // These three are filled in to fit the deeds: 3002 is among the cards played, and the
            // filter lets costs from 0 to 9 through. With Opponent alone no relic counts, as a row
            // of Faults says, so Real is set too.
            switch (trigger)
            {
                case PlaySpecificCardQuestTrigger cards:
                    cards.CardId.Add(3002);
                    break;
                case PlaySummoningQuestTrigger summons:
                    summons.ActionPointFilter = new() { MinInclusive = new ConstIntegerValue(0), MaxInclusive = new ConstIntegerValue(9) };
                    break;
                case DestroyOvrinQuestTrigger relics:
                    relics.Opponent = relics.Real = true;
                    break;
            }
            // It is enough that one of the two fights counts. MatchVsFriendQuestTrigger comes in
            // friendly ones only; the draft is there for triggers that a friendly fight leaves
            // out.
            bool counts = new[] { (GameType.Friendly, true), (GameType.Draft, false) }
                .Any(f => counting.Count(trigger, new(f.Item1, Result.WinLose, f.Item2, Reason.OvrinDestroyed, 9, false, deeds)) > 0);
            // The name stands on both sides only so that a failure tells which trigger disagrees.
            Assert.Equal((trigger.GetType().Name, QuestCounting.FindKind(trigger) == QuestKind.Fight), (trigger.GetType().Name, counts));
        }
    }

    /// <summary>
    /// Both quests wait for a session to open, and the sign-in itself finishes the first. The
    /// second asks for 7 days since the last connection and stays Running, in keeping with Faults,
    /// where the check says that the server never finds this condition met.
    /// </summary>
    [Fact]
    public async Task Signing_in_meets_no_condition()
    {
        var box = MakeBox();
        box.Records.Quests.Add(1, new() { Id = 1, Type = QuestType.EveryDay, Trigger = new SessionOpenedTrigger() });
        box.Records.Quests.Add(2, new() { Id = 2, Type = QuestType.EveryDay, Trigger = new SessionOpenedTrigger { Conditions = [new LastConnexionTimeCondition { DaysMinFromLastConnection = 7 }] } });
        using var server = new ServerHost(new() { Cards = box.Cards, Seed = 1 });
        using var client = new TestPeer();
        await client.SignIn(server);
        Assert.Equal([(1u, QuestState.Done), (2u, QuestState.Running)], client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Single().QuestInfos.Select(q => (q.QuestId, q.State)));
    }

    /// <summary>Who signs in before the hour gets it, too: there are no new quests until the next day.</summary>
    [Theory]
    [InlineData(7, true)]
    [InlineData(17, true)]
    [InlineData(18, false)]
    public async Task A_quest_may_last_for_some_hours_of_a_day(int hour, bool isGiven)
    {
        var box = MakeBox();
        // Runs from 8 to 18 on one day. At 7 it is given already, because its day has begun; at 17
        // it still runs; at 18 sharp it is over, so the end itself doesn't belong to it.
        var quest = new QuestData { Id = 1, Type = QuestType.Event, Trigger = new WinGameQuestTrigger { Count = 1 } };
        (quest.StartDate, quest.EndDate) = (new() { Year = 2026, Month = 5, Day = 1, Hour = 8 }, new() { Year = 2026, Month = 5, Day = 1, Hour = 18 });
        box.Records.Quests.Add(1, quest);
        using var server = new ServerHost(new() { Cards = box.Cards, Seed = 1, Clock = new TestClock { Now = new(2026, 5, 1, hour, 0, 0, TimeSpan.Zero) } });
        using var client = new TestPeer();
        await client.SignIn(server);
        Assert.Equal(isGiven, client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Single().QuestInfos.Count > 0);
    }

    /// <summary>
    /// One creature, and a preset deck with 45 copies of it, the number that the messages in Faults
    /// give as a deck's limit. It adds no quests: each test puts its own into a box that it shares
    /// with no other.
    /// </summary>
    private static CardBox MakeBox()
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        box.Records.DeckPresets.Add(Guid.NewGuid(), new DeckPresetData(Guid.NewGuid(), "First", God.Skarn, true, true) { TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)] });
        return box;
    }
}
