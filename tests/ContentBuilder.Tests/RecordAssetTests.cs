/*
 * Checks what an archive is built from: assets need a JSON record with their uuid, and files in
 * the looks are shared with archives. Both tests fill a ContentFolder and build it; the second
 * also loads from the result.
 */
using Engine;

namespace ContentBuilder.Tests;

public sealed class RecordAssetTests : IDisposable
{
    private readonly ContentFolder m_content = new();

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void An_asset_without_its_record_is_a_mistake()
    {
        m_content["archives/data/bin/Assets/Data/bindata/shopCategories/1.json"] = "{}";
        m_content["archives/data/shop/One.xml"] = """<ShopCategoryAsset uuid="1"/>""";
        m_content["archives/data/shop/Two.xml"] = """<ShopCategoryAsset uuid="2"/>""";
        Assert.Equal("""
            content/archives/data/shop/Two.xml(1,1): There is no record shopCategories/2.json for this ShopCategoryAsset
            1 mistake; nothing was built.
            """, m_content.Build());
    }

    [Fact]
    public void An_archive_also_gives_what_lies_in_the_looks()
    {
        // Announced before anything is loaded, because the test ends by asking for 'stars', which
        // doesn't exist and gives null.
        LoggedErrors.Expect("'stars'");
        m_content["looks/moon.txt"] = "shared";
        m_content["looks/sun.txt"] = "shared";
        m_content["archives/things/sun.txt"] = "own";
        m_content.Build();
        var archive = m_content.Wait(Archive.Open("things"));
        // Both places have a sun, and the archive's own goes before the shared one.
        Assert.Equal(("shared", "own"), (archive.Load<TextAsset>("moon")!.Text, archive.Load<TextAsset>("sun")!.Text));
        Assert.Same(archive.Load<TextAsset>("moon"), m_content.Wait(archive.LoadAsync<TextAsset>("moon")));
        Assert.Null(archive.Load<TextAsset>("stars"));
    }
}
