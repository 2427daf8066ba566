using System.Runtime.CompilerServices;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

/// <summary>Mistakes in the game's own content, many at a time: each is told where it was made, and nothing else is told.</summary>
public sealed class AuthorMistakeTests : IDisposable
{
    private readonly string m_root = Directory.CreateTempSubdirectory("authors-").FullName;

    public AuthorMistakeTests()
    {
        string project = Path.Combine(Path.GetDirectoryName(Here())!, "../..");
        Copy(Path.Combine(project, "content"), "content");
        // What sounds and puppets have been made of once needn't be made again.
        Copy(Path.Combine(project, "artifacts/content/.build/kept"), "built/.build/kept");
        Copy(Path.Combine(project, "artifacts/content/.build/sounds"), "built/.build/sounds");
    }

    public void Dispose() => Directory.Delete(m_root, recursive: true);

    [Fact]
    public void In_texts() => Check(
        ("texts/quests.tsv", "Win a fight.", "¦\"Win\na fight.\"", "This text goes on in another line; write \\n for a line break"),
        ("texts/quests.tsv", "Play 10 spells.", "¦Play <b>10</b> spells.", "QUEST_DESC_3 shows <b> as it stands: only descriptions of cards have bold words"),
        ("texts/cards.tsv", "Brings its own door: arrives with 2 <b>armour</b>", "¦Arrives with 2 <strong>armour</strong>", "CARD_DESC_3004 shows <strong> as it stands; there is <b>"),
        ("texts/main.tsv", "{0:?Нет карт|# карта|# карты|# карт}", "¦{0:?Нет карт|# карта|# карт}", "DECK_NB_CARDS needs four forms"),
        ("texts/shop.tsv", "\tRU\t", "\t¦SP\t", "There is no language SP; builtin/i18n/SupportedLanguageList.xml has EN, "));

    [Fact]
    public void In_files_that_are_no_records() => Check(
        ("cards/neutral/batnip.json", "\"Life\": 2,\n  ", "\"Life\": 2\n  ¦", "not JSON: a comma is missing before this"),
        ("cards/neutral/capling.json", "\"$type\": \"com.corvane.zep.data.SummonCardData, Corvane.ZEP.Data\"", "¦\"$type\": \"SummonCardData\"", "$type: write the class with all its names: \"com.corvane.zep.data.SummonCardData, "),
        // Not told to the one who had the number before.
        ("cards/neutral/cricket-conductor.json", "\"Id\": 3011", "¦\"Id\": 3012", "there is another SummonCardData 3012, in cards/neutral/moon-owl.json; 30"),
        ("cards/grask/red-rag.rule.json", "", "¦[]", "a record stands between { and }; the rules of a card, which are a list, stand in a file NAME.rules.json"),
        ("quests/abracadabra.json", "\"Id\": 3,", "\"Id\": 3, ¦\"Type\": \"Daily\",", "Type: the text \"Daily\" in place of a whole number; ./dev tables Daily tells it"));

    [Fact]
    public void In_records() => Check(
        // Editors leave such files everywhere.
        ("archives/ui/Thumbs.db", "", " ", ""), ("texts/~$quests.tsv", "", " ", ""), ("cards/neutral/.batnip.json.swp", "", " ", ""),
        ("cards/grask/matchling.json", "{", "¦{", "lies among the cards of Grask and is for every deck; write \"GodType\": 1"),
        ("texts/cards.tsv", "CARD_NAME_3010\t", "CARD_NAMED_3010\t", ""),
        ("cards/neutral/runaway-trunk.json", "{", "¦{", "the text CARD_NAME_3010 is missing in content/texts/cards.tsv"),
        ("decks/yarrin/long-shots.json", "\"Name\": \"DECK_NAME_LONG_SHOTS\"", "¦\"Name\": \"Long Shots\"", "the deck needs the key of its name, as \"DECK_NAME_LONG_SHOTS\""),
        ("seasons/every-season.json", "\"Level\": 6", "¦\"Level\": 1", "the Level 1 stands above already"),
        ("cards/grask/matchling.json", "\"GodType\": 1,", "", ""),
        ("cards/neutral/batnip.json", "\"CostAP\": 2", "¦\"CostAP\": 22", "costs 22, and nobody ever has more than 10 action points"),
        ("events/ring-them-in.json", "\"BoosterId\": 2", "¦\"BoosterId\": 22", "Rewards[0].BoosterId: there is no Booster 22"));

    [Fact]
    public void In_pictures_and_puppets() => Check(
        ("texts/cards.tsv", "CARD_NAME_3001\t", "¦CARD_NAME_30010\tA\tB\tC\tD\tE\nCARD_NAME_3001\t", "Nothing has the number 30010, so nobody reads CARD_NAME_30010"),
        ("pictures/cards/bogling.svg", " fill=\"#", " ¦fill=\"#1", "'#1"),
        ("pictures/summons/absent-minded-newt.xml", "<Puppet rig=\"puppet\"", "¦<Puppet", "A creature needs a rig, which walks and strikes"),
        ("pictures/summons/capling.xml", "keys=\"1:-3 30:3 60:-3", "¦keys=\"1:-3 60:-3 30:3", "The key '30:3' comes after that of frame 60"),
        ("pictures/cards/batnop.svg", "", "¦<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"480\" height=\"380\"><path d=\"M0 0h9v9z\"/></svg>", "No card is called batnop, so nobody sees this picture; did you mean batnip?"),
        ("pictures/cards/capling.svg", "width=\"480\"", "¦width=\"127mm\"", "The picture's width is 127mm; the game measures in pixels"),
        ("pictures/summons/batnip.xml", "name=\"ear\"", "name=\"ear\" ¦on=\"haed\"", "There is no part 'haed' to hang on; did you mean head?"),
        ("pictures/summons/bogling.xml", "joint=\"", "¦joint=\"9", "This joint lies outside of the picture"),
        ("pictures/summons/lanternling.xml", "Motion name=\"idle\"", "Motion ¦name=\"idel\"", "The rig has no motion 'idel', so the game never plays it; did you mean idle?"),
        ("pictures/summons/puffmoth.xml", "</Puppet>", "<Motion name=\"walk\"> <Sound ¦frame=\"900\" event=\"event:/fight/step\"/> </Motion> </Puppet>", "Frame 900 is never reached, so nobody hears this sound: there are "),
        ("pictures/summons/bank-vole.xml", "</Puppet>", "<Motion name=\"walk\"> <Part ¦name=\"haed\"/> </Motion> </Puppet>", "There is no part 'haed' to move; did you mean head?"));

    [Fact]
    public void In_sounds_and_between_archives() => Check(
        ("archives/audio/meadow/air.sound", "attack=\"2.5\"", "¦atack=\"2.5\"", "Tune has no atack; did you mean attack?"),
        ("archives/audio/lagoon/air.sound", "volume=\"0.", "¦volume=\"0,", "'0,"),
        ("archives/audio/embers/Embers.xml", "bus=\"musics\"", "¦bus=\"music\"", "There is no bus 'music'; did you mean musics?"),
        ("archives/audio/fight/unheard.sound", "", "¦<Sound> <Tone/> </Sound>", "No event of a bank beside it names this sound, so nobody hears it"),
        ("archives/environments/Pond.xml", "", "¦<EnvironmentBackgroundDefinition/>", "This file lies between archives"));

    [Fact]
    public void In_places_screens_and_sounds() => Check(
        ("pictures/summons/batnip.xml", "<Motion name=\"idle\">", "<Motion name=\"idle\"> <Sound frame=\"3\" ¦event=\"event:/fight/stepp\"/>", "There is no sound event:/fight/stepp"),
        // Fourteen screens use it.
        ("looks/looks.xml", "is=\"#1B1A33\"", "¦is=\"#1B1\"", "'#1B1' is not #RRGGBB or #RRGGBBAA"),
        ("archives/environments/meadow/MeadowView.xml", "Clip name=\"Level2\"", "Clip ¦name=\"Levl2\"", "No state of the controller plays the clip Levl2; did you mean Level2?"),
        // Three tracks miss it, and it is told once.
        ("looks/effects/Pin.xml", "<Track on=\"pin\"", "<Track ¦on=\"pin\"", "The track finds nothing to change: there is no 'pin' below 'Object'; did you mean pins?"),
        ("looks/effects/Pin.xml", "name=\"pin\"", "name=\"pins\"", ""),
        ("archives/ui/menus/tutoui/CardCallOuts.xml", "text=\"TUTO_CARD_MOVEMENT\"", "¦text=\"TUTO_CARD_MOVMENT\"", "No table in content/texts has the text TUTO_CARD_MOVMENT; did you mean TUTO_CARD_MOVEMENT?"),
        // As in a copy of the other place.
        ("archives/environments/lagoon/Lagoon.xml", "backgroundView=\"LagoonView\"", "¦backgroundView=\"EmbersView\"", "EmbersView is the scenery of another place; here lies LagoonView"),
        ("archives/environments/meadow/MeadowView.xml", "<SceneryPiece sprite=\"meadow-moon\"", "<¦SceneryPiece", "SceneryPiece needs its picture, as sprite=\"meadow-"),
        ("archives/audio/meadow/Meadow.xml", "volume=\"Arena 1", "¦volume=\"Arenna 1", "Nothing in the game moves 'Arenna', so the layer never changes; did you mean Arena?"));

    /// <param name="mistakes">In each file, what is sound, what somebody made of it with a ¦ where that is told, and what is told.</param>
    private void Check(params (string File, string Sound, string Broken, string Told)[] mistakes)
    {
        var expected = new List<string>();
        foreach (var (file, sound, broken, told) in mistakes)
        {
            string path = Path.Combine(m_root, "content", file), text = File.Exists(path) ? File.ReadAllText(path) : "";
            int at = text.IndexOf(sound, StringComparison.Ordinal);
            Assert.True(at >= 0, $"{file} has no {sound}");
            text = text[..at] + broken + text[(at + sound.Length)..];
            if (told.Length > 0)
            {
                at = text.IndexOf('¦');
                expected.Add($"content/{file}({text[..at].Count(static c => c == '\n') + 1},{at - text.LastIndexOf('\n', at)}): {told}");
            }
            File.WriteAllText(path, text.Replace("¦", ""));
        }
        var log = new StringWriter();
        Assert.False(new ContentBuild(Path.Combine(m_root, "content"), Path.Combine(m_root, "built"), log).Run());
        string[] lines = log.ToString().Split('\n', StringSplitOptions.RemoveEmptyEntries)[..^1];
        Assert.Equal(expected.Where(e => !lines.Any(l => l.StartsWith(e, StringComparison.Ordinal))), lines.Where(l => !expected.Exists(e => l.StartsWith(e, StringComparison.Ordinal))));
        Assert.Equal(expected.Count, lines.Length);
    }

    private void Copy(string from, string to)
    {
        foreach (string file in Directory.Exists(from) ? Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories) : [])
        {
            string copy = Path.Combine(m_root, to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    private static string Here([CallerFilePath] string file = "") => file;
}
