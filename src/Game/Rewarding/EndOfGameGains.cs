using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Rewarding;

/// <summary>What the player has just earned, by a fight, a quest, a season, the wheel or a card that has learned something.</summary>
public sealed class EndOfGameGains
{
    private const int NO_LEVEL = -1;

    private readonly List<TradingCardId> m_cards = [];
    private readonly List<God> m_godsUnlocked = [];
    private readonly List<Deck> m_decksUnlocked = [];
    private readonly List<BoosterId> m_boosters = [];
    private readonly List<CardBackId> m_cardBacks = [];
    private readonly List<CustomisationId> m_customisations = [];

    public PlayerRank? PreviousRank { get; private set; }
    public PlayerRank? NewRank { get; private set; }
    public MatchXpModification? Modifications { get; private set; }

    /// <summary>The best rank of the season so far.</summary>
    public bool IsNewBestRank { get; private set; }

    /// <summary>The level that was reached in a season that is over; -1 for none.</summary>
    public int EndOfSeasonLevel { get; private set; } = NO_LEVEL;

    public WinningStreak? Streak { get; private set; }
    public DailyWinsInfo? DailyWins { get; private set; }
    public EvolutiveCardsModifications? EvolutiveCards { get; private set; }

    /// <summary>Of the evolutive cards only what they unlock is shown.</summary>
    public bool OnlyUseForOfferings { get; private set; }

    public DungeonRewardsEvent? DungeonRewards { get; private set; }

    public int Zubels { get; private set; }
    public int WheelToken { get; private set; }
    public int Fragments { get; private set; }

    /// <summary>Each card with its copies, in the order in which they came.</summary>
    public IReadOnlyDictionary<TradingCardId, int> Cards => Count(m_cards);

    public IReadOnlyDictionary<BoosterId, int> Boosters => Count(m_boosters);

    public IReadOnlyList<God> GodsUnlocked => m_godsUnlocked;
    public IReadOnlyList<Deck> DecksUnlocked => m_decksUnlocked;
    public IReadOnlyList<CardBackId> CardBacks => m_cardBacks;
    public IReadOnlyList<CustomisationId> Customisations => m_customisations;

    public bool HasRank => PreviousRank != null && NewRank != null && PreviousRank.Xp != NewRank.Xp;
    public bool HasStreak => Streak != null;
    public bool HasDailyWins => DailyWins != null;
    public bool HasEndOfSeasonLevel => EndOfSeasonLevel >= 0;
    public bool HasZubel => Zubels > 0;
    public bool HasWheelToken => WheelToken > 0;
    public bool HasFragment => Fragments > 0;
    public bool HasCards => m_cards.Count > 0;
    public bool HasCardBacks => m_cardBacks.Count > 0;
    public bool HasCustomisations => m_customisations.Count > 0;
    public bool HasBoosters => m_boosters.Count > 0;
    public bool HasGodUnlocked => m_godsUnlocked.Count > 0;
    public bool HasDeckUnlocked => m_decksUnlocked.Count > 0;
    public bool HasDungeonRewards => DungeonRewards is { Chests.Count: > 0 };
    public bool HasEvolutiveCardReward => EvolutiveCards is { Count: > 0 } cards && (!OnlyUseForOfferings || cards.HasLevelUps);

    /// <summary>One thing that can be owned, in any number; gods, decks and what cards have learned fill pages of their own.</summary>
    public bool IsSingle => !HasGodUnlocked && !HasDeckUnlocked && !HasEvolutiveCardReward
        && new[] { HasZubel, HasWheelToken, HasFragment }.Count(static has => has) + Cards.Count + m_cardBacks.Count + m_customisations.Count + Boosters.Count == 1;

    /// <summary>After a fight there is something to show; a row of wins, tokens and the dungeon's chests alone aren't.</summary>
    public bool HasReward => HasEndOfSeasonLevel || HasZubel || HasFragment || HasRank || HasCards || HasCardBacks || HasCustomisations || HasBoosters
        || HasGodUnlocked || HasEvolutiveCardReward || HasDeckUnlocked || HasDailyWins || IsNewBestRank;

    public void SetPlayerRank(PlayerRank previousRank, PlayerRank newRank, XpModification modifications, bool isNewRank)
        => (PreviousRank, NewRank, Modifications, IsNewBestRank) = (previousRank, newRank, new(modifications), isNewRank);

    public void SetStreak(int previous, int now) => Streak = new(previous, now);

    /// <summary>A win that brings nothing any more is no news.</summary>
    public void SetDailyWins(int zubels, int wins, int most) => DailyWins = zubels == 0 ? null : new(zubels, wins, most);

    /// <summary>Hands the coins of a win over to another page; null without any.</summary>
    public EndOfGameGains? TakeDailyWins()
    {
        var win = HasDailyWins ? new EndOfGameGains { DailyWins = DailyWins, Streak = Streak } : null;
        DailyWins = null;
        return win;
    }

    public void SetEndOfSeason(int level) => EndOfSeasonLevel = level;

    public void SetDungeonRewards(DungeonRewardsEvent rewards) => DungeonRewards = rewards;

    public void SetEvolutiveCards(EvolutiveCardsModifications modifications, bool onlyUseForOfferings = false)
        => (EvolutiveCards, OnlyUseForOfferings) = (modifications, onlyUseForOfferings);

    /// <summary>Of a fight. It gets a page when a card has reached a level; a bar that has only grown a little is seen in the collection.</summary>
    public void SetPractice(EvolutiveCardsModifications modifications) => SetEvolutiveCards(modifications, onlyUseForOfferings: !modifications.Any(static m => m.IsNewLevel));

    public void AddZubels(int count) => Zubels += count;
    public void AddWheelToken(int count) => WheelToken += count;
    public void AddFragments(int count) => Fragments += count;
    public void AddCards(IEnumerable<TradingCardId> cards) => m_cards.AddRange(cards);
    public void AddGodsUnlocked(IEnumerable<God> gods) => m_godsUnlocked.AddRange(gods);
    public void AddDecksUnlocked(IEnumerable<Deck> decks) => m_decksUnlocked.AddRange(decks);
    public void AddBoosters(IEnumerable<BoosterId> boosters) => m_boosters.AddRange(boosters);
    public void AddCardBacks(IEnumerable<CardBackId> backs) => m_cardBacks.AddRange(backs);
    public void AddCustomisations(IEnumerable<CustomisationId> customisations) => m_customisations.AddRange(customisations);

    /// <summary>Takes in what can be owned; what belongs to one fight or season stays with it.</summary>
    public void Concat(EndOfGameGains gain)
    {
        AddZubels(gain.Zubels);
        AddWheelToken(gain.WheelToken);
        AddFragments(gain.Fragments);
        AddCards(gain.m_cards);
        AddCardBacks(gain.m_cardBacks);
        AddCustomisations(gain.m_customisations);
        AddBoosters(gain.m_boosters);
        AddGodsUnlocked(gain.m_godsUnlocked);
        AddDecksUnlocked(gain.m_decksUnlocked);
        EvolutiveCards = EvolutiveCards?.Concat(gain.EvolutiveCards) ?? gain.EvolutiveCards;
        OnlyUseForOfferings |= gain.OnlyUseForOfferings;
    }

    private static OrderedDictionary<T, int> Count<T>(List<T> all) where T : notnull
    {
        var counts = new OrderedDictionary<T, int>();
        foreach (var one in all)
            counts[one] = counts.GetValueOrDefault(one) + 1;
        return counts;
    }

    /// <summary>Fights won in a row.</summary>
    public sealed record WinningStreak(int OldCount, int NewCount);

    /// <summary>What a win brings, of which only the first ones of a day do.</summary>
    public sealed record DailyWinsInfo(int Zubels, int WinCount, int WinCountMax);
}
