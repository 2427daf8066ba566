using System.Diagnostics;
using com.corvane.zep.data;
using Corvane.ZEP;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Engine;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Benchmarks;

/// <summary>A crowded board of the game's own content: how long it takes until it stands, and what its frames cost.</summary>
internal static class FightBoard
{
    private const string NAME = "board of twenty creatures, five areas, ten relics";
    private const int SUMMONS = 20, AREAS = 5, ROWS = 5;
    private const int FRAMES = 300, ROUNDS = 3;
    private const double PACE = 1000 / 60.0;

    /// <summary>Prints all figures; false when one is above twice its goal.</summary>
    internal static bool Measure(string filter)
    {
        if (!NAME.Contains(filter, StringComparison.OrdinalIgnoreCase))
            return true;
        // The last round counts: by then the runtime has compiled what runs often.
        double standing = 0, longest = 0, frame = 0;
        for (int round = 0; round < ROUNDS; round++)
            (standing, longest, frame) = Run(8, 8);
        double drawn = Run(1366, 768).Frame;
        return Print(NAME, frame, 3) & Print("  drawn by the processor at 1366 by 768", drawn, PACE) & Print("  from the fight's beginning until it stands", standing, 1500)
            & Print("  longest frame meanwhile", longest, 50);
    }

    internal static bool Print(string name, double milliseconds, double goal)
    {
        Console.WriteLine($"{name,-52} {milliseconds,7:0.0##} ms  goal {goal,5:0.##} ms");
        return milliseconds <= 2 * goal;
    }

    /// <summary>On a real clock and at the usual pace, since what loads beside the frames would hold them up otherwise.</summary>
    private static (double Standing, double Longest, double Frame) Run(int width, int height)
    {
        if (!MainLoop.Open(new() { Mode = GraphicsMode.Offscreen, Width = width, Height = height }, null))
            throw new InvalidOperationException("There is nothing to draw on.");
        try
        {
            var stage = new BoardStage();
            Finish(stage.Host.Run(stage.Load()));
            var (start, state) = Describe();
            GC.Collect();
            long begun = Stopwatch.GetTimestamp();
            double longest = Finish(stage.Host.Run(BoardStage.Show(start, state, intro: false)));
            double standing = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;

            double[] times = new double[FRAMES];
            for (int i = 0; i < FRAMES; i++)
                times[i] = Frame();
            Array.Sort(times);
            return (standing, longest, times[FRAMES / 2]);
        }
        finally
        {
            BoardStage.Clear();
            MainLoop.Close();
        }
    }

    /// <summary>Runs frames until something is there, and tells how long the longest took.</summary>
    internal static double Finish(Routine loading)
    {
        double longest = 0;
        while (loading.Running)
        {
            double frame = Frame();
            longest = Math.Max(longest, frame);
            if (frame < PACE)
                Thread.Sleep(TimeSpan.FromMilliseconds(PACE - frame));
        }
        return longest;
    }

    private static double Frame()
    {
        long begun = Stopwatch.GetTimestamp();
        MainLoop.Frame();
        Gpu.Gl.Finish(); // a driver that draws on other cores goes on else, and a player waits for it
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }

    internal static (GameStartedEvent Start, ReconnectionStateInfoEvent State) Describe()
    {
        var start = new GameStartedEvent { BackgroundName = "Meadow", BoardColumnsCount = 10, BoardRowsCount = ROWS, OvrinBaseLife = 5 };
        start.Players.Add(new GameStartedEvent.Types.Player { Index = 0, GodId = (int)God.Thornel, BoardName = "Thornel", Profile = new() });
        start.Players.Add(new GameStartedEvent.Types.Player { Index = 1, GodId = (int)God.Grask, BoardName = "Grask", Profile = new() });
        var state = new ReconnectionStateInfoEvent { State = PhaseState.PlayerTurnState, Piles = { 40, 40 }, OvrinPlacementEvent = new() };
        int id = 1;
        for (int row = 0; row < ROWS; row++)
        {
            state.OvrinPlacementEvent.MyOvrinsIds.Add(++id);
            state.OvrinPlacementEvent.OpponentOvrinsIds.Add(++id);
        }
        // Each of another kind, in every second cell; the areas between them.
        Add(CardType.Summon, EventType.NewSummon, SUMMONS, i => i);
        Add(CardType.Aoe, EventType.NewAOE, AREAS, i => 2 * SUMMONS - 1 - i);
        return (start, state);

        void Add(CardType kind, EventType type, int count, Func<int, int> place)
        {
            var cards = GameSingleton.Instance.TradingCardDictionary.Where(c => c.CardDataAsset.Type == kind && !c.Data!.IsFoil).ToList();
            for (int i = 0; i < count; i++)
            {
                var (x, y) = Math.DivRem(place(i), ROWS);
                state.CurrentSummonAndAoe.Add(new GameEventData
                {
                    EventType = type, Id = (uint)++id, Int1 = id, Int2 = i % 2, Int3 = 1000 + id, Uint1 = cards[i % cards.Count].Id.Value, Bool1 = false, Bool2 = false,
                    CellCoord1 = new() { X = 1 + x, Y = y },
                });
            }
        }
    }
}
