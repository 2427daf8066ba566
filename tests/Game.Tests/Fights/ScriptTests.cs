/*
 * Checks how fight scripts are parsed from JSON and how their steps are run, using bare benches
 * and no drawn board. Reading tests hand text to Read and look at the resulting objects. Playing
 * tests build steps in code, and Play turns them into a routine that advances as m_bench gives it
 * frames. Probe steps write their names into m_played, so the order in that list is the evidence,
 * while m_fight.Problems holds the lines logged on the way. Scripts, turn state and world
 * orientation lean on static state, which is why tests that change it put it back.
 */
using System.Collections;
using System.Text;
using System.Text.Json;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Fights.Scripts.Instructions;
using Corvane.ZEP.Fights.Scripts.Targets;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>How scripts are read and played, without a board.</summary>
public sealed partial class ScriptTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None);
    private readonly FightBench m_fight = new();
    /// <summary>
    /// Names of the probes in the order they were started, not finished: a probe adds itself before
    /// it waits or fails.
    /// </summary>
    private readonly List<string> m_played = [];

    public ScriptTests() => GameSingleton.Begin();

    /// <summary>
    /// Reconnection is static and would outlive this test, making later scripts skip their ordinary
    /// steps, so it is cleared here for whichever test had set it.
    /// </summary>
    public void Dispose()
    {
        ScriptManager.Reconnection = false;
        m_fight.Dispose();
        m_bench.Dispose();
    }

    [Fact]
    public void Steps_are_read_with_what_they_hold_and_lack_what_is_not_said()
    {
        // The text mixes given, missing and unknown properties on purpose. "Unknown" has no
        // counterpart in the step and must be passed over without an error, unlike an unknown
        // $type.
        var steps = Read("""
            {"$type": "SequenceData, Main", "Sequence": [
              {"$type": "InstructionPrefab, Main", "Prefab": "Dust", "Offset": [1, 2, 3, 1], "Unknown": {"a": 1},
               "Target": {"$type": "TargetSideCell, Main", "side": 1, "x": 4}},
              {"$type": "InstructionBranch, Main", "Conditions": [{"$type": "ConditionWithLifeValue, Main", "Comparator": 2, "Value": 3}],
               "If": [{"$type": "InstructionWait, Main", "Delay": {"$type": "DynamicFloatConstant, Main", "Value": "pause"}}]},
              {"$type": "InstructionPrefabAttach, Main", "FxKey": {"$type": "FxKeyPersistentFx, Main", "Value": 2}},
              {"$type": "InstructionSetSummonColor, Main", "Color": [1, 0.5, 0, 1]},
              {"$type": "InstructionBoardCellAnimateHeight, Main", "Curve": {"keys": [{"time": 0, "value": 2}, {"time": 1, "value": 4, "inTangent": 0}]}}
            ]}
            """).Sequence;
        var prefab = Assert.IsType<InstructionPrefab>(steps[0]);
        // Offset is written with four numbers and only the first three are kept. Scale isn't in
        // the text, and what is left out falls back to one on each axis, not to zero.
        Assert.Equal(("Dust", new(1, 2, 3), System.Numerics.Vector3.One), ((string?)prefab.Prefab, prefab.Offset, prefab.Scale));
        // Enums are stored as numbers: side 1 reads as Opponent, and in the branch below
        // Comparator 2 reads as GreaterThan. Y is not given and so is 0.
        Assert.True(prefab.Target is TargetSideCell { Side: TargetSideCell.CellSide.Opponent, X: 4, Y: 0 });
        var branch = Assert.IsType<InstructionBranch>(steps[1]);
        Assert.True(branch.Conditions[0] is ConditionWithLifeValue { Comparator: ValueCondition.Operator.GreaterThan, Value: 3 });
        // A branch without an "Else" gets an empty list instead of null, so running it needs no
        // null check.
        Assert.True(branch.If[0] is InstructionWait { Delay: DynamicFloatConstant { Value: "pause" } } && branch.Else.Count == 0);
        Assert.Equal(new FxKey(typeof(PersistentFx), 2), ((InstructionPrefabAttach)steps[2]).FxKey.GetValue(new()));
        Assert.Equal(new Colour(1, 0.5f, 0, 1), ((InstructionSetSummonColor)steps[3]).Color);
        // Time 1 is the last key of the curve, so the value is exactly that key's 4, however the
        // tangents bend the way from 2.
        Assert.Equal(4, ((InstructionBoardCellAnimateHeight)steps[4]).Curve.At(1));
    }

    /// <summary>
    /// The cases in order: a property placed before $type, a step name nobody knows, a real class
    /// that is no step, a known step under another assembly name, and text that breaks off. All
    /// must surface as JsonException or something derived from it, so a caller has one kind of
    /// failure to catch.
    /// </summary>
    [Theory]
    [InlineData("""{"$type": "SequenceData, Main", "Sequence": [{"Delay": null, "$type": "InstructionWait, Main"}]}""")]
    [InlineData("""{"$type": "SequenceData, Main", "Sequence": [{"$type": "InstructionDance, Main"}]}""")]
    [InlineData("""{"$type": "SequenceData, Main", "Sequence": [{"$type": "GameSingleton, Main"}]}""")]
    [InlineData("""{"$type": "SequenceData, Main", "Sequence": [{"$type": "InstructionWait, Elsewhere"}]}""")]
    [InlineData("[")]
    public void A_file_with_anything_else_is_no_script(string file) => Assert.ThrowsAny<JsonException>(() => Read(file));

    [Fact]
    public void What_fails_is_skipped_and_told_in_a_line()
    {
        LoggedErrors.Expect("on purpose");
        // A step can fail in two places: "fails" throws while Execute is being called, "hangs in"
        // only after two frames, from inside its routine. Both have to be caught separately,
        // giving two logged lines, and "last" shows that the script goes on after each.
        var run = Play(new Probe(this, "first"), new Probe(this, "fails", fails: true), new Probe(this, "hangs in", fails: true, frames: 2), new Probe(this, "last"));
        m_bench.Until(() => !run.Running);
        Assert.Equal(["first", "fails", "hangs in", "last"], m_played);
        Assert.Equal(2, m_fight.Problems.Count(p => p.Contains("A step of the script 'test' failed")));
    }

    [Fact]
    public void A_script_without_its_file_is_skipped_and_told_in_a_line()
    {
        LoggedErrors.Expect("nobody.json");
        var script = new ScriptSequence { Name = "test" };
        // The uuid names the file, so "nobody" makes the script look for nobody.json. It is
        // written through reflection, after the object initializer has set only the name.
        typeof(ScriptSequence).GetProperty(nameof(script.Uuid))!.SetValue(script, "nobody");
        var run = GameSingleton.Instance.Run(new ScriptManager().ExecuteScript(script, new ScriptContext(null)));
        m_bench.Until(() => !run.Running);
        Assert.Single(m_fight.Problems, p => p.Contains("nobody.json> "));
    }

    [Fact]
    public void A_step_that_never_ends_is_given_up_before_its_event_is()
    {
        LoggedErrors.Expect("doesn't end and was given up");
        var tree = GameEventLogicExecutor.Current;
        var evt = new NowEvent(1, null, null, null);
        // The second event names the first as its cause, so the executor gets a small tree and not
        // just a single event.
        var caused = new NowEvent(2, 1, null, null);
        // The script hangs before the first event as a callback, so the event can't go on until
        // the script ends. The first probe would wait int.MaxValue frames; only a limit on the
        // single step can free the rest.
        tree.AddPreExecutionCallback(evt, EventType.Now, new(ExecutionCallback.Mode.All, _ => Steps(new Probe(this, "for ever", frames: int.MaxValue), new Probe(this, "after it"))));
        var shown = GameSingleton.Instance.Run(GameEventLogicExecutor.Execute([evt, caused]));
        // 900 frames of 1/60 second are 15 seconds of game time. The loop is bounded so that a
        // script which never ends leads to the assertions below instead of running on.
        for (int i = 0; i < 900 && shown.Running; i++)
            m_bench.Frames(1, 1 / 60f);
        Assert.Equal(["for ever", "after it"], m_played);
        Assert.Contains(m_fight.Problems, p => p.Contains("A step of the script 'test' doesn't end and was given up"));
        // The limit of a step must run out before that of the whole event. Otherwise the event
        // would be dropped with "Timeout reached" and "after it" would be lost.
        Assert.DoesNotContain(m_fight.Problems, p => p.Contains("Timeout reached"));
    }

    [Fact]
    public void Steps_inside_others_keep_their_order()
    {
        // It isn't the player's turn on this bench, so the condition fails: the group plays
        // nothing, and the branch further down takes its Else.
        var never = new InstructionGroup { Conditions = [new ConditionIsPlayersTurn()], Instructions = [new Probe(this, "not in this turn")] };
        var both = new InstructionExecuteInParallel { Instructions = [new Probe(this, "slow", frames: 5), new Probe(this, "quick")] };
        var branch = new InstructionBranch { Conditions = [new ConditionIsPlayersTurn()], If = [new Probe(this, "mine")], Else = [new Probe(this, "his")] };
        var run = Play(never, both, new Probe(this, "then"), branch, new InstructionBranch { If = [new Probe(this, "without a condition")] });
        // Checked before a frame has passed: a routine runs up to its first wait as soon as it is
        // started. The skipped group costs no frame and both parallel steps have begun, but "then"
        // must wait for the five frames of "slow".
        Assert.Equal(["slow", "quick"], m_played);
        m_bench.Until(() => !run.Running);
        Assert.Equal(["slow", "quick", "then", "his"], m_played);
        // A branch with no conditions plays neither side and logs one line, so its probe is
        // missing from the list above.
        Assert.EndsWith("InstructionBranching: no condition set in 'test'.", Assert.Single(m_fight.Problems, p => p.Contains("Instruction")));
    }

    [Fact]
    public void Who_comes_back_only_gets_what_lasts()
    {
        // With this flag a step runs through ExecuteReconnection instead of Execute. "seen"
        // doesn't last and adds nothing, and the delay of 100 is not waited for.
        ScriptManager.Reconnection = true;
        var run = Play(new Probe(this, "seen"), new InstructionWait { Delay = 100 },
            new InstructionGroup { Conditions = [new ConditionIsPlayersTurn()], Instructions = [new Probe(this, "whatever the turn", lasts: true)] });
        // Nothing waits, so the run is over as soon as it has started. The group hands on its
        // lasting step although its condition doesn't hold, since what remains on the board can't
        // depend on whose turn it is now.
        Assert.False(run.Running);
        Assert.Equal(["whatever the turn"], m_played);
    }

    [Fact]
    public void Contexts_find_what_led_to_them()
    {
        var stack = new ScriptContextStack();
        GameEvent cause = new NowEvent(1, null, null, null), effect = new NowEvent(2, 1, null, null);
        var (first, second, third) = (new ScriptContext(cause), new ScriptContext(effect), new ScriptContextTargetCell(effect, new(2.9f, 4.2f, 0)));
        stack.Push(first, null);
        stack.Push(second, cause);
        // The third context has the same event as the second, and is pushed with that event. It
        // doesn't become the second's child but stands in its stead: it gets the same parent,
        // first, and is what Get returns for the event from then on.
        stack.Push(third, effect);
        Assert.True(first.Parent == null && second.Parent == first && third.Parent == first);
        Assert.True(stack.Get<ScriptContext>(effect) == third && stack.Get<ScriptContextTargetCell>(cause) == null);
        // A location is cut down to its cell, not rounded: 2.9 gives 2 and 4.2 gives 4.
        Assert.Equal((2, 4), (third.X, third.Y));
        Assert.Same(first, new ScriptSequenceInstance(new(), second).GetFirstContextWithEvent<NowEvent>()!.Parent);
    }

    [Theory]
    [InlineData(EventType.FightStarted)]
    [InlineData(EventType.DynamicCardValues)]
    [InlineData(EventType.TagPlayedByAI)]
    [InlineData(EventType.TagPlayedByHuman)]
    public void Steps_can_hang_on_events_without_a_thing_on_the_board(EventType type)
    {
        var told = m_fight.Event(type, null, 1, 2, 3, 4, 5);
        told.Bool1 = false;
        var evt = told.ToGameEvent();
        // The event has no object on the board (null), yet an executor must exist for it and build
        // a context that points back to the very same event. A missing context becomes null
        // through "?." and fails the comparison.
        Assert.Same(evt, GameEventLogic.GetExecutor(evt)!.CreateScriptContext(evt)?.Trigger);
    }

    // The cell that a side names, as the server counts, whoever looks and whoever's turn it is.
    [Theory]
    [InlineData(0, true, 0, 2)]
    [InlineData(0, false, 9, 2)]
    [InlineData(1, true, 9, 2)]
    [InlineData(1, false, 0, 2)]
    public void A_side_names_its_own_cells(int player, bool myTurn, int x, int y)
    {
        using var fight = new FightBench(player);
        FightBench.Info.TurnState = myTurn ? FightInfo.FightTurnState.MyTurn : FightInfo.FightTurnState.OpponentTurn;
        IsoWorld.Setup(reversed: player == 1, 0);
        // The side is counted from whoever's turn it is, and player 1 owns the right edge. For
        // player 0 in his own turn X 0 stays 0; in the rival's turn it becomes 9 - 0 = 9. Y stays
        // 2 in all four cases.
        Assert.Equal(new(x, y, 0), new TargetSideCell { X = 0, Y = 2 }.GetLocation(null));
        // A specific cell ignores the turn but is turned around for player 1 on both axes: (1, 0)
        // becomes (9 - 1, 4 - 0) = (8, 4).
        Assert.Equal(player == 0 ? new(1, 0, 0) : new System.Numerics.Vector3(8, 4, 0), new TargetSpecificCell { X = 1 }.GetLocation(null));
        // The orientation is static, so it is set back for the tests that follow.
        IsoWorld.Setup(reversed: false, 0);
    }

    /// <summary>
    /// A coin showing 1 is a success and 2 a failure. A die has no success at all, hence null and
    /// not false.
    /// </summary>
    [Theory]
    [InlineData(1, DiceThrowType.Coin, true)]
    [InlineData(2, DiceThrowType.Coin, false)]
    [InlineData(2, DiceThrowType.Die6, null)]
    public void A_coin_tells_whether_it_worked(int value, DiceThrowType type, bool? expected)
        => Assert.Equal(expected, InstructionCoinFlip.GetEventSuccess(new DiceThrowEvent(1, value, (int)type, false, 1, null, null, null)));

    private static SequenceData Read(string text) => ScriptJson.Read(Encoding.UTF8.GetBytes(text));

    private Routine Play(params BaseInstruction[] steps) => GameSingleton.Instance.Run(Steps(steps));

    /// <summary>
    /// Builds a script in memory: LoadData comes first because the steps are added to the Data it
    /// leaves behind. The context has no event, so steps played this way can't rely on a trigger.
    /// </summary>
    private static IEnumerator Steps(params BaseInstruction[] steps)
    {
        var script = new ScriptSequence { Name = "test" };
        script.LoadData();
        script.Data!.Sequence.AddRange(steps);
        return new ScriptManager().ExecuteScript(script, new ScriptContext(null));
    }

    /// <summary>Tells that it was played.</summary>
    private sealed partial class Probe(ScriptTests test, string name, bool fails = false, int frames = 0, bool lasts = false) : BaseInstruction
    {
        /// <summary>
        /// Not an iterator itself, so the name is noted and an immediate failure thrown at the
        /// call. With frames above 0 the failure is left to Wait and comes while the routine is
        /// being advanced.
        /// </summary>
        public override IEnumerator Execute(ScriptSequenceInstance run)
        {
            test.m_played.Add(name);
            return frames > 0 ? Wait() : fails ? throw new InvalidOperationException("on purpose") : Nothing;
        }

        public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => lasts ? Execute(run) : Nothing;

        /// <summary>
        /// With frames 2 it yields twice and throws when it is resumed the third time.
        /// </summary>
        private IEnumerator Wait()
        {
            for (int i = 0; i < frames; i++)
                yield return null;
            if (fails)
                throw new InvalidOperationException("on purpose");
        }
    }
}
