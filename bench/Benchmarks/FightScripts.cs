/*
 * Measures what it costs to start the game's scripts on a full board. The board comes from
 * FightBoard and BoardStage, and every script is aimed at its first creature. Each round times
 * only the starting of the scripts, then plays frames off the clock so that their effects can run
 * on. The median of the rounds and the very first one are each held against a goal.
 */
using System.Diagnostics;
using Corvane.ZEP;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;
using Engine;

namespace Benchmarks;

/// <summary>What the steps of the game's own scripts cost when their moment comes, without what moves afterwards.</summary>
internal static class FightScripts
{
    private const string NAME = "step of a script, with its effects";
    private const int ROUNDS = 60;

    // They show something at once and wait only at their end.
    private static readonly FightObjectEventEffect[] s_scripts = [FightObjectEventEffect.Heal, FightObjectEventEffect.AttackBonus, FightObjectEventEffect.ArmorMalus];

    /// <summary>Prints all figures; false when one is above twice its goal.</summary>
    internal static bool Measure(string filter)
    {
        if (!NAME.Contains(filter, StringComparison.OrdinalIgnoreCase))
            return true;
        if (!MainLoop.Open(new() { Mode = GraphicsMode.Offscreen, Width = 8, Height = 8 }, null))
            throw new InvalidOperationException("There is nothing to draw on.");
        try
        {
            var stage = new BoardStage();
            // The stage has to be loaded before Describe, which picks its cards from the loaded
            // dictionary.
            FightBoard.Finish(stage.Host.Run(stage.Load()));
            var (start, state) = FightBoard.Describe();
            FightBoard.Finish(stage.Host.Run(BoardStage.Show(start, state, intro: false)));
            // Scripts get ready while the board comes together.
            for (int i = 0; i < 120; i++)
                MainLoop.Frame(1 / 60.0);
            var creature = ZepMain.Playground!.Board.Summons[0];
            double first = 0;
            double[] times = new double[ROUNDS];
            for (int i = 0; i < ROUNDS; i++)
            {
                int steps = 0;
                long begun = Stopwatch.GetTimestamp();
                foreach (var key in s_scripts)
                {
                    var script = ZepMain.FightObjectScriptDictionary!.Get(key)!;
                    stage.Host.Run(ZepMain.ScriptManager!.ExecuteScript(script, new ScriptContextIsoObject(new NowEvent(1, null, null, null), creature)));
                    steps += script.Data!.Sequence.Count;
                }
                // Cost per step, not per script: 0.6 ms for scripts of 12 steps together gives
                // 0.05.
                times[i] = Stopwatch.GetElapsedTime(begun).TotalMilliseconds / steps;
                // Kept apart, because sorting the times below loses which round came first.
                first = i == 0 ? times[0] : first;
                // Two thirds of a simulated second between rounds, so that fewer effects of one
                // round are still at work in the next.
                for (int frame = 0; frame < 40; frame++)
                    MainLoop.Frame(1 / 60.0);
            }
            Array.Sort(times);
            // A single & evaluates both sides, so the second line is printed even when the first
            // misses its goal.
            return FightBoard.Print(NAME, times[ROUNDS / 2], 0.05) & FightBoard.Print("  the first time", first, 2);
        }
        finally
        {
            BoardStage.Clear();
            MainLoop.Close();
        }
    }
}
