using com.corvane.zep.data;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The residents whom a player has met last.</summary>
public sealed record Acquaintances : IKept
{
    public static string Kind => "Acquaintances";

    public List<int> Last { get; init; } = [];
}

/// <summary>The computer players: 99 of them, spread over all ranks, each with a name, a favourite god and a pace of his own.</summary>
internal sealed class Residents(Realm realm)
{
    public const int COUNT = 99;

    private const int FIRST_TAG = 1001, MOST_MET = 5, DEFEATS_FOR_MERCY = 3, COPIES = 3;

    // So many one has after the lessons.
    private const int FIRST_GODS = 2;

    // In every language, and wherever the name stands: on the versus screen, in the fight, on the ladder. Without a blank, since commands take names.
    private const string MARK = Nicknames.COMPUTER;

    private static readonly string[] s_beginnings = ["Moth", "Lamp", "Clock", "Velvet", "Ember", "Reed", "Moss", "Button", "Candle", "Paper", "Marble"];
    private static readonly string[] s_endings = ["wick", "feather", "whisker", "pocket", "thimble", "bonnet", "spoon", "slipper", "kettle"];

    // The easier come first; for the very first no rank is low enough. Up to which rank; how many cards that aren't common a plain deck keeps, or
    // how many better ones a whole deck gets; slips and rests.
    private static readonly Row[] s_rows =
    [
        new(0, 0, 0, 100, 0), new(3, 0, 0, 100, 20), new(6, 0, 0, 100, 2), new(10, 0, 0, 55, 2), new(15, 8, 0, 0, 0),
        new(20, 9, 0, 0, 0), new(25, null, 6, 0, 0), new(30, null, 9, 0, 0),
    ];

    // What a deck holds in place of cards that are too good, after the common ones of its god.
    private static readonly CardDataId[] s_plain = [3002, 3007, 3004, 3023, 3005, 3006, 3010, 3008, 3015, 3018, 3001, 3021, 3022];

    private sealed record Row(int LastRank, int? Uncommon, int Better, int Slips, int Rests);

    public static NicknameWithTag NameOf(int resident)
        => new() { Nickname = s_beginnings[resident % s_beginnings.Length] + s_endings[resident / s_beginnings.Length] + MARK, Tag = $"{FIRST_TAG + resident}" };

    /// <summary>By name, also without its mark, and by tag if one is given; null for nobody.</summary>
    public static int? Find(string name, string tag)
    {
        if (!name.EndsWith(MARK, StringComparison.OrdinalIgnoreCase))
            name += MARK;
        for (int i = 0; i < COUNT; i++)
        {
            var one = NameOf(i);
            if (string.Equals(one.Nickname, name, StringComparison.OrdinalIgnoreCase) && (tag.Length == 0 || tag == one.Tag))
                return i;
        }
        return null;
    }

    /// <summary>A rival as strong as the player, with a god whose half of the board looks different if there is one. Null when there are no decks.</summary>
    public FightEntrant? Find(Account account, GameType type, God god, IReadOnlyList<TradingCardId> deck) => Find(account, Meet(account, god), deck, type);

    /// <summary>A certain one, who fights as well as the player.</summary>
    public FightEntrant? Find(Account account, int resident, IReadOnlyList<TradingCardId> deck, GameType type = GameType.Friendly, bool isHarder = false)
    {
        if (PresetOf(resident) is not { } preset)
            return null;
        var row = ChooseRow(account, type, realm.Accounts.Find(account).SeasonRank.Level);
        if (isHarder)
            row = s_rows[Math.Min(Array.IndexOf(s_rows, row) + 1, s_rows.Length - 1)];
        // The best of all take a god's first deck, which gains most by better cards.
        var chosen = row == s_rows[^1] ? preset : ChooseDeck(resident / realm.Cards.PresetDecks.Count, preset);
        List<CardDataId> cards = [.. chosen.TradingCardIds.Select(c => realm.Cards.DataOf(c)!.Id)];
        if (row.Uncommon is { } kept)
            Simplify(cards, preset.God, c => c.Rarity > CardRarity.Common, kept);
        else
            Adjust(cards, preset, Math.Min(row.Better, CountBetter(deck)));
        var found = Introduce(resident, preset.God, [.. cards.Select(realm.Cards.PrintingOf)], row.Slips, row.Rests);
        return row == s_rows[0] ? found with { Skill = found.Skill! with { IsModest = true } } : found;
    }

    /// <summary>A rival with a deck of his own, as in a draft.</summary>
    public FightEntrant Introduce(Account account, God god, IReadOnlyList<TradingCardId> deck, int slips) => Introduce(Meet(account), god, deck, slips, 0);

    private FightEntrant Introduce(int resident, God god, IReadOnlyList<TradingCardId> deck, int slips, int rests)
        => new(null, new() { NickName = NameOf(resident), Level = RankOf(resident), Custom = { Dress(god) } }, god, god.ToString(), deck)
        {
            Skill = new(slips, rests, TimeSpan.FromMilliseconds(800 + 700 * (resident * 37 % COUNT) / COUNT)),
        };

    private DeckPresetData? PresetOf(int resident) => realm.Cards.PresetDecks is { Count: > 0 } presets ? presets[resident % presets.Count] : null;

    /// <summary>One of about the player's rank whom he hasn't met lately.</summary>
    private int Meet(Account account, God? unlike = null)
    {
        int level = realm.Accounts.Find(account).SeasonRank.Level;
        var met = realm.Store.Recall<Acquaintances>(account);
        int resident = Enumerable.Range(0, COUNT).Except(met.Last).OrderBy(r => unlike is { } own && PresetOf(r) is { } preset && Scenery.AreAlike(preset.God, own))
            .ThenBy(r => Math.Abs(RankOf(r) - level)).ThenBy(_ => realm.Chance.Next()).First();
        met.Last.Add(resident);
        if (met.Last.Count > MOST_MET)
            met.Last.RemoveAt(0);
        realm.Store.Keep(account, met);
        return resident;
    }

    /// <summary>Residents say and wear what everybody has.</summary>
    private IEnumerable<SelectedCustomisationSlot> Dress(God god) => new DefaultCustos(realm.Records.Customisations.Values).GetCustos(god)
        .Select(c => new SelectedCustomisationSlot { Slot = (int)c.Key, CustomId = c.Value });

    private int RankOf(int resident) => realm.Seasons.Now[resident].Rank.Level;

    /// <summary>
    /// Training is easier than the rank, and so are the first fight after the lessons and one after several defeats. The first new god is as easy
    /// to win as the first ranked fight, and each later one the harder the more one has.
    /// </summary>
    private Row ChooseRow(Account account, GameType type, int rank)
    {
        var player = realm.Accounts.Find(account);
        int gods = player.GodDecksUnlocked.Count;
        if (Versions.GameTypeExtensions.IsDeckUnlock(type))
            return s_rows[gods <= FIRST_GODS ? 0 : gods <= 4 ? 1 : gods <= 7 ? 2 : 3];
        int row = Array.FindIndex(s_rows, r => rank <= r.LastRank);
        bool isEasier = type == GameType.VersusIa || player.TutorialStep < (int)TutorialStep.TutoDone || (RankService.IsRanked(type) && realm.Store.Recall<RankedForm>(account).Defeats >= DEFEATS_FOR_MERCY);
        return s_rows[isEasier ? row - 1 : row];
    }

    /// <summary>So that a rival never has more of them than the player.</summary>
    private int CountBetter(IReadOnlyList<TradingCardId> deck)
    {
        var god = deck.Select(c => realm.Cards.DataOf(c)?.GodType ?? God.None).FirstOrDefault(g => g != God.None);
        var preset = realm.Cards.PresetDecks.FirstOrDefault(d => d.God == god)?.TradingCardIds ?? [];
        return Math.Max(0, Count(deck) - Count(preset));

        int Count(IEnumerable<TradingCardId> cards) => cards.Select(c => realm.Cards.DataOf(c)).OfType<CardData>().Count(BetterCards.IsBetter);
    }

    /// <summary>The god's decks by turns; the one with which players begin where there are no others.</summary>
    private DeckPresetData ChooseDeck(int turn, DeckPresetData preset)
    {
        var others = realm.Records.DeckPresets.Values.Where(d => !d.Selectable && d.God == preset.God && !DungeonRoom.IsBossDeck(d)).OrderBy(d => d.Id.Value).ToList();
        return others.Count > 0 ? others[turn % others.Count] : preset;
    }

    /// <summary>Gives a deck so many better cards more than the god's own has, and the same as a player would take.</summary>
    private void Adjust(List<CardDataId> cards, DeckPresetData preset, int more)
    {
        Simplify(cards, preset.God, BetterCards.IsBetter, preset.TradingCardIds.Count(c => BetterCards.IsBetter(realm.Cards.DataOf(c)!)));
        BetterCards.Add(realm.Cards, cards, preset.God, more);
    }

    /// <summary>Leaves that many of the cards that are too good, the rarest going first, as far as there are common ones in their place.</summary>
    private void Simplify(List<CardDataId> cards, God god, Predicate<CardData> isTooGood, int left)
    {
        var own = realm.Records.Cards.Values.Where(c => c.GodType == god && c.ExtensionId == 1 && c.Rarity == CardRarity.Common && c.Exclusivity == ExclusivityType.None)
            .Select(c => c.Id).OrderBy(c => c.Value);
        var spare = new Queue<CardDataId>(own.Concat(s_plain.Where(c => realm.Cards.DataOf(c) != null))
            .SelectMany(c => Enumerable.Repeat(c, Math.Max(0, COPIES - cards.Count(o => o == c)))));
        var tooGood = Enumerable.Range(0, cards.Count).Where(i => isTooGood(realm.Cards.DataOf(cards[i])!)).OrderByDescending(i => realm.Cards.DataOf(cards[i])!.Rarity).ToList();
        foreach (int place in tooGood.Take(Math.Max(0, tooGood.Count - left)))
        {
            if (spare.TryDequeue(out var plain))
                cards[place] = plain;
        }
    }
}
