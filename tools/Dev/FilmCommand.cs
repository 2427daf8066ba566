using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Watches a fight in the whole game and keeps a strip of pictures of the first of each of its key moments.</summary>
internal sealed class FilmCommand : ICommand
{
    private const int WIDTH = 1366, HEIGHT = 768;

    private static readonly float[] s_times = [0, 0.1f, 0.2f, 0.3f, 0.45f, 0.6f, 0.8f, 1, 1.3f, 1.6f, 2, 2.5f];

    private static readonly Dictionary<string, Func<GameEvent, bool>> s_moments = new()
    {
        ["own-turn"] = e => e is TurnStartedEvent t && IsMine(t.ConcernedFighter),
        ["rival-turn"] = e => e is TurnStartedEvent t && !IsMine(t.ConcernedFighter),
        ["own-draw"] = e => e is CardMovedEvent m && IsMine(m.ConcernedFighter) && (CardLocation)m.CardLocationFrom == CardLocation.OwnPile,
        ["rival-draw"] = e => e is CardMovedEvent m && !IsMine(m.ConcernedFighter) && (CardLocation)m.CardLocationFrom == CardLocation.OwnPile,
        ["own-summon"] = e => e is CardToBePlayedEvent p && IsMine(p.ConcernedFighter) && ZepMain.FindCardData(p.TradingCardId) is SummonCardData,
        ["rival-summon"] = e => e is CardToBePlayedEvent p && !IsMine(p.ConcernedFighter) && ZepMain.FindCardData(p.TradingCardId) is SummonCardData,
        ["own-spell"] = e => e is CardToBePlayedEvent p && IsMine(p.ConcernedFighter) && ZepMain.FindCardData(p.TradingCardId) is SpellCardData,
        ["rival-spell"] = e => e is CardToBePlayedEvent p && !IsMine(p.ConcernedFighter) && ZepMain.FindCardData(p.TradingCardId) is SpellCardData,
        ["throw"] = e => e is DiceThrowEvent && !IsOfSpell(e),
        ["spell-throw"] = e => e is DiceThrowEvent && IsOfSpell(e),
        ["walk"] = e => e is FightObjectMovedEvent,
        ["blow"] = e => e is FightAttackEvent,
        ["death"] = e => e is FightObjectRemovedEvent { Killed: true } r && ZepMain.BoardSynchronizedState!.Get(r.ConcernedFightObject) is SummonSynchronizedState,
        ["relic-revealed"] = e => e is OvrinRevealedEvent,
        ["relic-broken"] = e => e is FightObjectRemovedEvent r && ZepMain.BoardSynchronizedState!.Get(r.ConcernedFightObject) is OvrinSynchronizedState { IsMine: false },
        ["own-relic-broken"] = e => e is FightObjectRemovedEvent r && ZepMain.BoardSynchronizedState!.Get(r.ConcernedFightObject) is OvrinSynchronizedState { IsMine: true },
        ["last-relic"] = e => e is LastOvrinDestroyedEvent,
        ["area"] = e => e is NewAOEEvent,
        ["area-off"] = e => e is AOEActivatedEvent,
    };

    public string Name => "film";
    public string Summary => "keeps the key moments of a fight in the whole game as strips of pictures: film FOLDER [--seed 7] [--only walk,blow] [--times 0,0.1,0.2]; film FOLDER --cards 3107,3108 gives both players only these and keeps what each does";

    public int Run(string[] arguments)
    {
        if (arguments.Length == 0)
        {
            Console.WriteLine(Summary);
            return 2;
        }
        int seed = arguments.Number("--seed") ?? 7;
        var wanted = (arguments.Option("--only")?.Split(',').Select(static m => Arguments.Known("moment", m, s_moments.Keys)) ?? s_moments.Keys).ToList();
        float[] times = arguments.Numbers("--times") ?? s_times;
        uint[] cards = [.. (arguments.Numbers("--cards") ?? []).Select(static c => (uint)c)];
        if (!arguments.Contains("--built") && new ContentCommand().Run([]) != 0)
            return 1;
        LogOutput.Writer = TextWriter.Null;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        string folder = Directory.CreateDirectory(arguments[0]).FullName;
        if (cards.Length > 0)
            wanted.Clear();
        var kept = new HashSet<string>();
        var running = new List<(string Name, Strip Strip)>();

        using var fight = new WatchedFight(seed, GraphicsMode.Offscreen, speed: 1, TimeSpan.FromMilliseconds(500), cards.Length > 0 ? cards : null);
        GameEventLogicExecutor.Current.OnGroup += Begin;
        // The last of its pictures come after the fight.
        for (int after = 0; after < 120 && (cards.Length > 0 || wanted.Count > 0 || running.Count > 0); after += fight.IsOver ? 1 : 0)
        {
            fight.Frame();
            foreach (var (name, strip) in running)
            {
                strip.Take();
                if (strip.IsFull)
                    strip.Save(Path.Combine(folder, $"{name}.png"));
            }
            running.RemoveAll(r => r.Strip.IsFull);
        }
        GameEventLogicExecutor.Current.OnGroup -= Begin;
        fight.Problems.ForEach(Console.WriteLine);
        Console.WriteLine(wanted.Count == 0 ? $"All is in {folder}." : $"What is there is in {folder}. This fight has no {string.Join(", ", wanted)}.");
        return 0;

        void Begin(IReadOnlyList<GameEvent> group)
        {
            foreach (string name in wanted.Where(name => group.Any(s_moments[name])).ToList())
            {
                wanted.Remove(name);
                running.Add((name, new(times, WIDTH, HEIGHT)));
            }
            foreach (string name in group.Select(e => NameOf(e, cards)).OfType<string>().Where(kept.Add))
                running.Add((name, new(times, WIDTH, HEIGHT)));
        }
    }

    private static bool IsOfSpell(GameEvent evt)
        => GameEventLogicExecutor.Hierarchy.GetParentEvent<CardToBePlayedEvent>(evt) is { } played && ZepMain.FindCardData(played.TradingCardId) is SpellCardData;

    /// <summary>What one of the wanted cards does, or null.</summary>
    private static string? NameOf(GameEvent evt, uint[] cards) => evt switch
    {
        CardToBePlayedEvent played when ZepMain.FindCardData(played.TradingCardId) is { } data && cards.Contains(data.Id.Value)
            => $"{data.Id}-{(IsMine(played.ConcernedFighter) ? "own" : "rival")}",
        NewSummonEvent or FightObjectMovedEvent or DamageEvent or FightObjectRemovedEvent => null,
        WithConcernedFightObject on when ZepMain.BoardSynchronizedState!.Get(on.ConcernedFightObject) is SummonSynchronizedState summon
            && ZepMain.FindCardData(summon.TradingCardId) is { } data && cards.Contains(data.Id.Value) => $"{data.Id}-{evt.EventType}",
        _ => null,
    };

    private static bool IsMine(int fighter) => ZepMain.FightInfo!.GetSide(fighter).IsMine();
}
