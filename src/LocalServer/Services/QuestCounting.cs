/*
 * Decides how far quests get: FindKind sorts a trigger, GoalOf tells how much it needs, and
 * progress comes by one of two ways. FindState works it out anew from what is stored for the
 * account, while Count tells what one fight adds. Count first lets CountDeeds number the matching
 * deeds of the FightOutcome, then lets Holds check the conditions. Nothing is saved here: the
 * class only reads from the realm, so adding up, comparing with the goal and storing are left to
 * the caller.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Versions;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What makes a quest go on.</summary>
internal enum QuestKind
{
    /// <summary>Nothing that this server notices.</summary>
    Unknown,
    /// <summary>
    /// Something that a FightOutcome can tell, so Count gives the steps.
    /// </summary>
    Fight,

    /// <summary>What the player owns or has reached.</summary>
    State,

    /// <summary>Something done in the menus.</summary>
    Deed,
}

/// <summary>What quests ask for and how far a fight brings them.</summary>
internal sealed class QuestCounting(Realm realm)
{
    /// <summary>
    /// Goes by the type of the trigger alone, without its conditions. So a trigger for each god is
    /// of the kind Fight too, though its progress comes from FindState. A new type of trigger needs
    /// a line here and one in CountDeeds or FindState; otherwise it stays Unknown.
    /// </summary>
    public static QuestKind FindKind(QuestTrigger trigger) => trigger switch
    {
        PlayGameQuestTrigger or WinGameQuestTrigger or LooseGameQuestTrigger or MatchVsFriendQuestTrigger or DraftMatchEndTrigger or KillSummoningQuestTrigger
            or RevealOvrinQuestTrigger or DestroyOvrinQuestTrigger or PlaySpellQuestTrigger or PlaySummoningQuestTrigger or PlaySpecificCardQuestTrigger
            or PlayCardWithRarityQuestTrigger => QuestKind.Fight,
        ReachSpecificPlayerLevelTrigger or ObtainInfiniteCardAtLevelQuestTrigger => QuestKind.State,
        CreateCardQuestTrigger or CreateDeckQuestTrigger or SessionOpenedTrigger => QuestKind.Deed,
        _ => QuestKind.Unknown,
    };

    /// <summary>Whether a fight can meet it.</summary>
    public static bool Knows(AbstractCondition condition)
        => condition is not (ABTestCondition or LastConnexionTimeCondition);

    /// <summary>All conditions that the server knows are about fights, so outside them none is met.</summary>
    public static bool HoldsOutsideFights(QuestTrigger trigger) => trigger.Conditions.Count == 0;

    /// <summary>How often it has to be done.</summary>
    public int GoalOf(QuestData quest)
        => !IsForEachGod(quest.Trigger) ? quest.Trigger.Count
            : realm.Records.Gods.Count(g => g.Key != God.None && g.Value.Availability == GodAvailability.AllUsers);

    /// <summary>How far a player is by what he owns or has reached; null where only counting tells.</summary>
    public int? FindState(QuestTrigger trigger, Account account)
    {
        // The guards matter: a rank or card trigger with any condition falls through to null, as
        // those conditions can't be met outside a fight.
        switch (trigger)
        {
            // Max over int? gives null for an empty log, where Max over int would throw.
            case ReachSpecificPlayerLevelTrigger rank when HoldsOutsideFights(rank):
                // A new season begins lower, but what was reached before is reached.
                int? before = realm.Store.Recall<SeasonLog>(account).Left?.Values.Max(static s => (int?)PlayerRankInfo.Parser.ParseFrom(s.Rank).BestLevel);
                // All or nothing: with a level of 10 asked, a best of 5 now and 12 in an earlier
                // season, the greater one counts and the whole trigger.Count is returned. With 9
                // and 8 it is 0.
                return Math.Max(realm.Accounts.Find(account).SeasonRank.BestLevel, before ?? 0) >= rank.Level ? trigger.Count : 0;
            // Here the result is a number of cards, not all or nothing, and it isn't capped at
            // trigger.Count.
            case ObtainInfiniteCardAtLevelQuestTrigger card when HoldsOutsideFights(card):
                // LevelOf counts from 0, hence the 1 added below: a card for which it gives 2
                // meets a quest that asks for level 3.
                var xp = realm.Store.Load<EvolutiveCardsXpEvent>(account);
                // Players count from 1.
                return realm.Records.EvolutiveCards.Values.Count(c => ExperienceService.LevelOf(xp, c) + 1 >= card.Level);
            // Count can't bring these forward by the god condition, since Holds has no case for it
            // and answers false. The statistics tell instead: one step for each god with an entry,
            // or with a victory where winning is asked.
            case WinGameQuestTrigger or PlayGameQuestTrigger when IsForEachGod(trigger):
                return realm.Store.Load<PlayerGodStatisticsLoadedEvent>(account).AllGodStats.Count(s => trigger is PlayGameQuestTrigger || s.Victories > 0);
            default:
                // Null isn't 0: it means that there is no state to read and that progress must be
                // added up fight by fight.
                return null;
        }
    }

    /// <summary>It asks for fights that each bring a god.</summary>
    public static bool IsForNewGods(QuestTrigger trigger)
        => trigger is WinGameQuestTrigger && trigger.Conditions.Exists(c => c is GameTypeCondition types && types.GameTypes.Count > 0 && types.GameTypes.TrueForAll(t => t.IsDeckUnlock()));

    /// <summary>
    /// Gods whose UnlockGameType isn't a deck unlock are passed over, so not owning them doesn't
    /// count as lacking.
    /// </summary>
    public bool LacksGods(Account account)
    {
        var owned = realm.Accounts.Find(account).GodDecksUnlocked;
        return Enum.GetValues<God>().Any(g => g.UnlockGameType().IsDeckUnlock() && !owned.Contains((int)g));
    }

    /// <param name="account">Whose fight it was; without him what he did before it is unknown.</param>
    public int Count(QuestTrigger trigger, FightOutcome outcome, Account? account = null)
    {
        // Deeds come first because they need no account; with none, the conditions and their reads
        // from the store are skipped.
        int count = CountDeeds(trigger, outcome);
        // An empty list must return here: with AnyConditionMayBeValid set, Exists would find
        // nothing in it and the deeds would be lost.
        if (count == 0 || trigger.Conditions.Count == 0)
            return count;
        bool holds = trigger.AnyConditionMayBeValid ? trigger.Conditions.Exists(Holds) : trigger.Conditions.TrueForAll(Holds);
        // Conditions judge the fight as a whole: four kills count as four or as none.
        return holds ? count : 0;

        // The local function hides the method of the same name, so "this" is needed to reach it.
        bool Holds(AbstractCondition condition) => this.Holds(condition, outcome, account);
    }

    private static bool IsForEachGod(QuestTrigger trigger) => trigger.Conditions.Exists(c => c is UsingEachGodCondition);

    /// <summary>
    /// Leaves conditions aside. Most triggers give 0 or 1 for a fight, those about cards and relics
    /// as many as there were. The four relic sums add up: a trigger for the opponent's real and
    /// fake ones gets 3 from two true and one false destroyed.
    /// </summary>
    private int CountDeeds(QuestTrigger trigger, FightOutcome outcome)
    {
        var deeds = outcome.Deeds;
        return trigger switch
        {
            PlayGameQuestTrigger => 1,
            WinGameQuestTrigger => outcome.HasWon ? 1 : 0,
            LooseGameQuestTrigger => !outcome.HasWon && outcome.Result == Result.WinLose ? 1 : 0,
            MatchVsFriendQuestTrigger => outcome is { Type: GameType.Friendly, IsOfCup: false } ? 1 : 0,
            DraftMatchEndTrigger => outcome.Type == GameType.Draft ? 1 : 0,
            KillSummoningQuestTrigger => deeds.Kills,
            RevealOvrinQuestTrigger => deeds.RelicsRevealed,
            DestroyOvrinQuestTrigger relics
                => (relics is { Opponent: true, Real: true } ? deeds.TrueRelicsDestroyed : 0)
                + (relics is { Opponent: true, Fake: true } ? deeds.FalseRelicsDestroyed : 0)
                + (relics is { Owned: true, Real: true } ? deeds.OwnTrueRelicsLost : 0)
                + (relics is { Owned: true, Fake: true } ? deeds.OwnFalseRelicsLost : 0),
            PlaySpellQuestTrigger => Played<SpellCardData>(_ => true),
            PlaySummoningQuestTrigger summons => Played<SummonCardData>(c => (summons.Family == SummonFamily.None || c.Families.Contains(summons.Family))
                && c.CostAP >= Bound(summons.ActionPointFilter.MinInclusive, 0) && c.CostAP <= Bound(summons.ActionPointFilter.MaxInclusive, int.MaxValue)),
            PlaySpecificCardQuestTrigger cards => Played<CardData>(c => cards.CardId.Contains(c.Id)),
            PlayCardWithRarityQuestTrigger cards => Played<CardData>(c => c.Rarity == cards.Rarity),
            _ => 0,
        };

        // Each entry in Played counts, so a card listed twice gives two. One without data, or of
        // another type than T, gives none.
        int Played<T>(Func<T, bool> counts) where T : CardData => deeds.Played.Count(c => realm.Cards.DataOf(c) is T card && counts(card));
    }

    /// <summary>
    /// Only a constant gives a bound. Null and any other kind of value give the fallback, which for
    /// summon costs means 0 below and int.MaxValue above, so no limit.
    /// </summary>
    public static int Bound(DynamicValue? value, int missing) => (value as ConstIntegerValue)?.Value ?? missing;

    /// <summary>
    /// Without an account, conditions on draft runs and completed quests fail. The run is read from
    /// the store, so the fight must be in it before Count is called. Types without a case fail too,
    /// which sinks a trigger that needs all its conditions.
    /// </summary>
    private bool Holds(AbstractCondition condition, FightOutcome outcome, Account? account)
    {
        var deeds = outcome.Deeds;
        return condition switch
        {
            GameTypeCondition types => types.GameTypes.Contains(outcome.Type),
            DraftCondition run => outcome.Type == GameType.Draft && account != null && Meets(realm.Store.Recall<DraftRun>(account).Fights, run),
            QuestCompleteCondition other => account != null && realm.Store.Load<UpdatePlayerQuestEvent>(account).QuestInfos
                .Any(q => q.QuestId == other.QuestId.Value && q.State is QuestState.Done or QuestState.Rewarded),
            InDungeonRoomCondition room => outcome.Room == room.DungeonRoomIds,
            UsingGodCondition god => deeds.God == god.God,
            UsingGodOrGodCondition gods => deeds.God == gods.God1 || deeds.God == gods.God2,
            UsingPresetDeck preset => realm.Cards.PresetDecks.Any(d => d.TradingCardIds.SequenceEqual(deeds.Deck)) == preset.Used,
            UsingXCard cards
                => Within(InDeck(c => (cards.Spell && c is SpellCardData) || (cards.Summon && c is SummonCardData)), cards.Min, cards.Max),
            UsingXFamilyCard family
                => Within(InDeck(c => c is SummonCardData s && s.Families.Contains(family.Family)), family.Min, family.Max),
            UsingXVariantCard variant
                => Within(InDeck(c => realm.Catalogue.GetCardVariant(c.Id)?.Id == variant.CardVariantId), variant.Min, variant.Max),
            UsingXTurn turns => Within(outcome.Turns, turns.Min, turns.Max),
            WithOwnOvrinDestroyed lost => Within(deeds.OwnTrueRelicsLost, lost.MinReal, lost.MaxReal)
                && Within(deeds.OwnFalseRelicsLost, lost.MinFake, lost.MaxFake),
            _ => false,
        };

        // Counts copies, not different cards: two of the same spell are two towards Min and Max.
        int InDeck(Func<CardData, bool> counts) => deeds.Deck.Count(c => realm.Cards.DataOf(c) is { } card && counts(card));
    }

    /// <param name="fights">Of the run, with the one that has just ended.</param>
    /// <param name="run">What is asked of it.</param>
    private static bool Meets(List<DraftFight> fights, DraftCondition run)
        => Within(fights.Count, run.MinMatches, run.MaxMatches) && Within(fights.Count(static f => f.HasWon), run.MinVictories, run.MaxVictories)
            && Within(fights.Count(static f => !f.HasWon), run.MinDefeats, run.MaxDefeats) && Within(fights.Count(static f => f.IsAllIn), run.MinAllIns, run.MaxAllIns);

    /// <summary>A greatest number of 0 is none.</summary>
    private static bool Within(int number, int min, int max) => number >= min && (max == 0 || number <= max);
}
