namespace Game.Tests;

public sealed class FolderTests
{
    [Fact]
    public void Probe()
    {
        var a = Arrows.Find();
        File.WriteAllLines("/tmp/arrows.tsv", a.OrderBy(x => x.Key.From).ThenBy(x => x.Key.To).Select(x => $"src/Game/{x.Key.From}\tsrc/Game/{x.Key.To}\t{x.Value}"));
    }
}
