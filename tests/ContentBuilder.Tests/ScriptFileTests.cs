/*
 * Checks the text format in which the scripts of a fight are written: headings say when, and the
 * indented lines below become instructions. The constructor provides what the scripts refer to, a
 * template, a movement of the cells and a sound. One test builds a good script, loads the
 * dictionary and compares the instructions; the others build bad files and compare the place and
 * wording of the log.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Fights.Scripts.Instructions;
using Corvane.ZEP.Fights.Scripts.Targets;
using Engine;

namespace ContentBuilder.Tests;

public sealed class ScriptFileTests : IDisposable
{
    private const string FILE = "archives/fight/Moments.scripts";

    private readonly ContentFolder m_folder = new();

    public ScriptFileTests()
    {
        m_folder["looks/Dust.xml"] = "<Template> <Object/> </Template>";
        m_folder["archives/fight/Cells.xml"] = """
            <BoardCellEffectDictionary> <rectangleEffectDefinitions> <Item key="Drop"/> </rectangleEffectDefinitions> </BoardCellEffectDictionary>
            """;
        m_folder["archives/audio/Fight.xml"] = """<Bank name="Fight"> <Event path="event:/fight/land" files="land.sound"/> </Bank>""";
        m_folder["archives/audio/land.sound"] = "<Sound> <Tone/> </Sound>";
    }

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void Lines_become_steps_and_their_headings_keys()
    {
        // A # followed by a space begins a comment here, while the one in #FF0000 belongs to a
        // colour. Indentation alone says what belongs to what: the wait below the step Move is
        // played by that step, and call may name a script that comes further down.
        m_folder[FILE] = """
            # What one sees.
            SummonSpawn, RootedRemoved
              play land until=ground      # It stands.
              effect Dust scale="2 2 1"
              cells Drop
              if IsPlayersTurn
                if:
                  sound land
                else:
                  tint #FF0000 on=GodView(godTarget=ContextValue)
            Move
              Move
                wait %pause
              call Other
            script Other
              wait 0.5
            """;
        string log = m_folder.Build();
        // The log is passed as the message, so that a failure shows what the build said.
        Assert.True(!log.Contains("mistake"), log);
        var archive = m_folder.Wait(Archive.Open("fight"));
        var book = m_folder.Wait(archive.LoadAsync<FightObjectScriptDictionary>("Moments"));
        var spawn = StepsOf(book.Get(FightObjectEventScript.SummonSpawn));
        // Two headings on one line share a single script, even though their names come from
        // different enums.
        Assert.Same(book.Get(FightObjectEventScript.SummonSpawn), book.Get(FightObjectPropertyEffect.RootedRemoved));
        Assert.True(spawn[0] is InstructionPlayAnimation { WaitLabel: "ground", Wait: InstructionBaseAnimation.WaitMode.WaitLabel, Target: TargetSpawned });
        // The step says only Drop; that it is a rectangle comes from the list in Cells.xml in
        // which Drop stands.
        Assert.True(spawn[1] is InstructionPrefabInBoard { Scale.X: 2 } && spawn[2] is InstructionBoardCellEffect { EffectType: BoardCellEffect.Type.Rectangle });
        var branch = Assert.IsType<InstructionBranch>(spawn[3]);
        // The short name land has become the whole path of the event.
        Assert.True(branch.If[0] is InstructionPlaySound { AssetId: "event:/fight/land" }
            && branch.Else[0] is InstructionSetSummonColor { Target: TargetGodView { GodTarget: TargetGodView.God.ContextValue }, Color.R: 1 });
        var move = StepsOf(book.Get(FightObjectEventScript.Move));
        // The % makes a named constant of the delay instead of a number, and the nested step lands
        // in OnCellChanged.
        Assert.True(move[0] is InstructionMove { OnCellChanged: [InstructionWait { Delay: DynamicFloatConstant { Value: "pause" } }] } && move[1] is InstructionExecuteScript);
    }

    [Theory]
    [InlineData("SumonHit\n  wait 1", "(1,1): Nothing in a fight is called SumonHit; did you mean SummonHit?")]
    [InlineData("Move\n  wait 1\n  playy land", "(3,3): There is no step playy; did you mean play?")]
    [InlineData("Move\n  effect Dusk", "(2,10): There is no template 'Dusk'; did you mean Dust?")]
    [InlineData("Move\n  wait 1\n\n  wait 1 dely=2", "(4,10): InstructionWait has no dely; did you mean delay?")]
    [InlineData("Move\n  sound lend", "(2,9): There is no sound event:/fight/lend; did you mean event:/fight/land?")]
    [InlineData("Move\n  cells Dropp", "(2,9): The board knows no movement Dropp; did you mean Drop?")]
    [InlineData("Move\n  remove on=Isoobject", "(2,10): 'Isoobject' is not BaseTarget")]
    [InlineData("Move\n  wait 1\n    wait 2", "(3,5): InstructionWait has no steps, or several lists of them")]
    [InlineData("  wait 1", "(1,3): A step must stand below a line that says when it plays")]
    public void Mistakes_are_told_where_they_stand(string text, string expected)
    {
        m_folder[FILE] = text;
        string log = m_folder.Build();
        Assert.True(log.Contains($"content/{FILE}{expected}"), log);
    }

    [Theory]
    [InlineData("archives/audio/Fight.xml", "<Bank name='Fight'> <Event path='event:/fight/land' files='land.sound'/>")]
    [InlineData("archives/audio/Fight.xml", "<Bnk name='Fight'> <Event path='event:/fight/land' files='land.sound'/> </Bank>")]
    [InlineData("archives/fight/Cells.xml", "<BoardCellEffectDictionary>")]
    [InlineData("builtin/i18n/SupportedLanguageList.xml", "<SupportedLanguageList>")]
    public void A_file_that_cannot_be_read_is_one_mistake_whoever_needs_it(string file, string text)
    {
        // This script needs both the sound and the cells, so a file that can't be read could
        // easily bring further mistakes about land or Drop.
        m_folder[FILE] = "Move\n  sound land\n  cells Drop";
        m_folder[file] = text;
        string log = m_folder.Build();
        // Together the start and the end of the log prove that the broken file is named and that
        // nothing else is counted.
        Assert.StartsWith($"content/{file}(1,", log);
        Assert.True(log.EndsWith("\n1 mistake; nothing was built.", StringComparison.Ordinal), log);
    }

    private static List<BaseInstruction> StepsOf(ScriptSequence? script)
    {
        // Data is filled by LoadData, so this must come first. A script that is missing from the
        // dictionary ends the test here with an exception.
        script!.LoadData();
        return script.Data!.Sequence;
    }
}
