using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What a lesson's author wants of one of the two.</summary>
public enum LessonDeed
{
    /// <summary>The player's script hears of a number.</summary>
    Event,
    Play,

    /// <summary>One on each cell of a column.</summary>
    Prism,

    /// <summary>From here on the computer chooses, so many cards a turn.</summary>
    Thinks,
}

/// <summary>A line of a lesson.</summary>
/// <param name="Turn">Of either player.</param>
/// <param name="IsAdvice">What the player had better do; nobody makes him.</param>
/// <param name="Deed">What happens.</param>
/// <param name="Number">Of the event or the card, or how many cards.</param>
/// <param name="Column">Where on the board; null for cards that go elsewhere.</param>
/// <param name="Place">A row, "free", or the creature of a turn, such as "T2", which the text may call by its moment; also what a card is aimed at.</param>
public sealed record LessonLine(int Turn, bool IsAdvice, LessonDeed Deed, int Number, int? Column, string Place);

/// <summary>A fight that teaches: how it is set up, and what the rival does. Its author writes it as text; docs/lessons.md says how.</summary>
public sealed partial class Lesson
{
    /// <summary>Under which what can't be read tells its line, and what is wrong with it.</summary>
    internal const string LINE = "line", REASON = "reason", MISSPELT = "misspelt";

    private const string PRESET = "preset";

    private static readonly string[] s_lines =
    [
        "place Meadow", "relic life 5", "hand 5 0", "relics you Fake Ebony", "relics rival Fake Ochre", "deck you 3101 preset", "deck rival 3041 3003*30", "prisms", "shuffled",
        "turn 1 match", "you play 3101", "you play 3103 on match", "rival play 3041", "rival play 3041 at 8 row free", "rival event 3", "rival prism 190 at 8", "rival thinks 1",
    ];

    // Fights are over by then.
    private const int LATEST = 20;

    // Between those of the relics.
    private const int COLUMNS = FightOptions.COLUMNS - 2;

    private readonly List<LessonLine> m_lines = [];
    private readonly List<CardDataId> m_ownDeck = [], m_rivalDeck = [];
    private readonly Dictionary<string, int> m_moments = [];
    private bool m_takesPreset;
    private int m_turn;

    private Lesson()
    {
    }

    public IReadOnlyList<LessonLine> Lines => m_lines;

    /// <summary>What the text calls its moments, each with its turn. The player's script asks for them.</summary>
    public IReadOnlyDictionary<string, int> Moments => m_moments;

    /// <summary>With what a line can begin.</summary>
    public static IReadOnlyCollection<string> Beginnings { get; } = [.. s_lines.Select(static l => l.Split(' ')[0]).Distinct()];

    /// <summary>All that it brings into the fight.</summary>
    public IEnumerable<CardDataId> Cards
        => [.. m_ownDeck, .. m_rivalDeck, .. m_lines.Where(static l => l.Deed is LessonDeed.Play or LessonDeed.Prism).Select(static l => new CardDataId((uint)l.Number))];

    /// <summary>What the player is advised to play and never draws; unknown where his own deck follows.</summary>
    public IEnumerable<CardDataId> Undealt
        => m_takesPreset ? [] : m_lines.Where(static l => l.IsAdvice).Select(static l => new CardDataId((uint)l.Number)).Except(m_ownDeck);

    /// <summary>Null where the player's own deck follows.</summary>
    internal IReadOnlyList<CardDataId>? OwnDeck => m_takesPreset ? null : m_ownDeck;

    internal IReadOnlyList<CardDataId> RivalDeck => m_rivalDeck;

    public int RelicLife { get; private set; } = 5;
    public int OpeningHand { get; private set; }

    /// <summary>Cards that the rival gets on top, since he is second.</summary>
    public int BonusCards { get; private set; }

    /// <summary>Where it is held; null for Gorrim's home.</summary>
    public string? Place { get; private set; }

    public bool HasPrisms { get; private set; }
    public bool IsShuffled { get; private set; }

    /// <summary>By row; null for chance.</summary>
    public IReadOnlyList<OvrinType>? OwnRelics { get; private set; }

    /// <summary>In the order in which they are first hit: wherever the player strikes, the lesson goes on.</summary>
    public IReadOnlyList<OvrinType>? RivalRelics { get; private set; }

    /// <summary>Reads 1.txt to 3.txt, as far as they are there.</summary>
    /// <exception cref="FormatException">A line says nothing that is known, and which.</exception>
    public static Dictionary<int, Lesson> ReadAll(string folder)
    {
        var found = new Dictionary<int, Lesson>();
        var packed = new PackedFiles(Path.Combine(folder, "..", ".."));
        for (int number = 1; Path.Combine(folder, $"{number}.txt") is var file && File.Exists(file) && packed.Has(file); number++)
            found[number] = Read(file);
        return found;
    }

    public static Lesson Read(string file)
    {
        var lesson = new Lesson();
        int number = 0;
        foreach (string line in File.ReadLines(file))
        {
            number++;
            try
            {
                lesson.Take(Remark().Replace(line, "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries));
            }
            catch (Exception e) when (e is FormatException or ArgumentException or OverflowException or IndexOutOfRangeException)
            {
                throw new FormatException($"{file}({number}): this isn't understood: {line.Trim()}", e) { Data = { [LINE] = number, [REASON] = e.Data[REASON], [MISSPELT] = e.Data[MISSPELT] } };
            }
        }
        return lesson;
    }

    /// <summary>The cards of the player, from the top: the lesson's own, then what is left of the deck that he has chosen.</summary>
    public IReadOnlyList<TradingCardId> DealOwn(FightCards cards, IReadOnlyList<TradingCardId> chosen)
    {
        var left = m_takesPreset ? chosen.ToList() : [];
        var own = m_ownDeck.ConvertAll(cards.PrintingOf);
        foreach (var card in own)
            left.Remove(card);
        own.AddRange(left);
        if (!IsShuffled)
            BringInTime(own, cards);
        return own;
    }

    public IReadOnlyList<TradingCardId> DealRival(FightCards cards) => m_rivalDeck.ConvertAll(cards.PrintingOf);

    /// <summary>Whoever is advised to play a card holds it by then, also when its moment has come to another turn.</summary>
    private void BringInTime(List<TradingCardId> deck, FightCards cards)
    {
        var dealt = new HashSet<int>();
        foreach (var line in m_lines.Where(static l => l.IsAdvice).OrderBy(static l => l.Turn))
        {
            var card = cards.PrintingOf(new((uint)line.Number));
            int at = Enumerable.Range(0, deck.Count).Where(i => !dealt.Contains(i) && deck[i] == card).FirstOrDefault(-1);
            int last = Enumerable.Range(0, Math.Min(deck.Count, OpeningHand + line.Turn)).Where(i => !dealt.Contains(i)).LastOrDefault(-1);
            if (at > last && last >= 0)
            {
                (deck[at], deck[last]) = (deck[last], deck[at]);
                at = last;
            }
            dealt.Add(at);
        }
    }

    /// <summary>What follows # and what stands in brackets is for the reader.</summary>
    [GeneratedRegex(@"#.*|\([^)]*\)")]
    private static partial Regex Remark();

    private static int Number(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : throw Wrong($"'{text}' is no number");

    private static OvrinType Relic(string text)
        => Enum.TryParse<OvrinType>(text, out var type) && Enum.IsDefined(type) ? type : throw Wrong($"there is no relic {text}, only {string.Join(", ", Enum.GetNames<OvrinType>())}");

    /// <summary>Tells how lines go that begin alike.</summary>
    private static FormatException Misread(string[] words)
    {
        string[] alike = [.. s_lines.Where(l => l.Split(' ')[0] == words[0])];
        if (alike.Length > 0)
            return Wrong($"a line \"{words[0]}\" goes like this: {string.Join("; ", alike)}");
        var wrong = Wrong($"no line begins with \"{words[0]}\"");
        wrong.Data[MISSPELT] = words[0];
        return wrong;
    }

    private void Take(string[] words)
    {
        switch (words)
        {
            case []:
                break;
            case ["relic", "life", var life]:
                RelicLife = Number(life);
                break;
            case ["hand", var opening, var bonus]:
                (OpeningHand, BonusCards) = (Number(opening), Number(bonus));
                break;
            case ["place", var place]:
                Place = Scenery.Places.Contains(place) ? place : throw Wrong($"there is no place {place}, only {string.Join(", ", Scenery.Places)}");
                break;
            case ["prisms"]:
                HasPrisms = true;
                break;
            case ["shuffled"]:
                IsShuffled = true;
                break;
            case ["relics", "you", .. var types]:
                OwnRelics = [.. types.Select(Relic)];
                break;
            case ["relics", "rival", .. var types]:
                RivalRelics = [.. types.Select(Relic)];
                break;
            case ["deck", "you", .. var cards]:
                m_takesPreset = cards is [.., PRESET];
                m_ownDeck.AddRange(cards.Where(static c => c != PRESET).SelectMany(ReadCards));
                break;
            case ["deck", "rival", .. var cards]:
                m_rivalDeck.AddRange(cards.SelectMany(ReadCards));
                break;
            case ["turn", var turn, .. var moments]:
                m_turn = Number(turn) is >= 1 and <= LATEST and var at ? at : throw Wrong($"no fight has a turn {turn}; there are 1 to {LATEST}");
                foreach (string moment in moments)
                {
                    if (!m_moments.TryAdd(moment, m_turn))
                        throw Wrong($"there is another moment {moment}, in turn {m_moments[moment]}");
                }
                break;
            case ["you", "play", var card]:
                Add(LessonDeed.Play, card, isAdvice: true);
                break;
            case ["you", "play", var card, "on", var place]:
                Add(LessonDeed.Play, card, null, place, isAdvice: true);
                break;
            case ["rival", "event", var number]:
                Add(LessonDeed.Event, number);
                break;
            case ["rival", "play", var card]:
                Add(LessonDeed.Play, card);
                break;
            case ["rival", "play", var card, "at", var column, "row", var place]:
                Add(LessonDeed.Play, card, Column(column), place);
                break;
            case ["rival", "prism", var card, "at", var column]:
                Add(LessonDeed.Prism, card, Column(column));
                break;
            case ["rival", "thinks", var most]:
                Add(LessonDeed.Thinks, most);
                break;
            default:
                throw Misread(words);
        }
    }

    /// <summary>"3003*30" is thirty of a kind.</summary>
    private static IEnumerable<CardDataId> ReadCards(string text)
    {
        string[] parts = text.Split('*');
        return Enumerable.Repeat(new CardDataId((uint)Number(parts[0])), parts.Length > 1 ? Number(parts[1]) : 1);
    }

    private void Add(LessonDeed deed, string number, int? column = null, string place = "", bool isAdvice = false)
        => m_lines.Add(new(m_turn, isAdvice, deed, Number(number), column, FindPlace(place)));

    /// <summary>Whoever brings a moment to a later turn leaves behind what is aimed at it.</summary>
    private string FindPlace(string place)
    {
        if (place is "" or LessonScript.FREE)
            return place;
        int turn = 0;
        if (!m_moments.TryGetValue(place, out turn) && !(place[0] == 'T' && int.TryParse(place[1..], CultureInfo.InvariantCulture, out turn)))
            return int.TryParse(place, CultureInfo.InvariantCulture, out int row) && row >= 0 && row < new FightOptions().Rows ? place : throw Wrong($"no moment above is called {place}");
        return turn <= m_turn ? $"T{turn}" : throw Wrong($"{place} comes in turn {turn} only, and this is turn {m_turn}");
    }

    private static int Column(string text) => Number(text) is >= 1 and <= COLUMNS and var column ? column : throw Wrong($"there is no column {text}, only 1 to {COLUMNS}");

    private static FormatException Wrong(string reason) => new(reason) { Data = { [REASON] = reason } };
}
