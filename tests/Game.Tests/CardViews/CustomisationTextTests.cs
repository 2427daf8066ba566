/*
 * Checks that customisations find their display texts by kind and number, and that the score is
 * filled in where a text has room for it. The test writes languages, texts and assets, then
 * builds, starts and opens the archive, in that order, before Load can fetch an asset by its
 * number.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.CardViews;

public sealed class CustomisationTextTests : IDisposable
{
    private const string ARCHIVE = "data/customisations";

    private readonly TestContent m_content = new();

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void Lines_and_trophies_have_texts_and_one_line_tells_the_score()
    {
        m_content["builtin/i18n/SupportedLanguageList.xml"] = File.ReadAllText(Repository.Path("content/builtin/i18n/SupportedLanguageList.xml"));
        m_content["texts/boot.tsv"] = "key\tEN\nOK\tOK\n";
        // The keys end in the numbers of the customisations below. Entry 875 has two places to
        // fill, entry 6 has none.
        m_content["texts/main.tsv"] = "key\tEN\nFASTCHAT_ENTRY_6\tHello!\nFASTCHAT_ENTRY_875\tWon {0}, lost {1}\nCUSTOMISATION_TROPHY_DESC7\tA cup\n";
        foreach (var (id, kind) in new[] { (6, "ChatDialog"), (875, "ChatDialog"), (7, "Trophy") })
        {
            m_content[$"archives/{ARCHIVE}/Assets/{id}.xml"] = $"""<{kind}Customisation uuid="{id}"/>""";
            m_content[$"archives/data/bin/Assets/Data/bindata/customisation/{id}.json"] = "{}"; // isn't read here
        }
        m_content.Build();
        m_content.Start();
        var opening = AssetBundleManager.LoadAssetBundle(ARCHIVE)!;
        m_content.Bench.Until(() => opening.IsDone);

        // A text without places ignores the score.
        Assert.Equal("Hello!", Load<ChatDialogCustomisation>(6).GetDisplayText(12, 5));
        Assert.Equal("Won 12, lost 5", Load<ChatDialogCustomisation>(875).GetDisplayText(12, 5));
        // Without arguments both numbers are 0.
        Assert.Equal("Won 0, lost 0", Load<ChatDialogCustomisation>(875).GetDisplayText());
        Assert.Equal("A cup", Load<TrophyCustomisation>(7).GetDisplayText());
    }

    private static T Load<T>(int id) where T : Customisation => AssetBundleManager.LoadAssetImmediate<T>(ARCHIVE, $"{id}")!;
}
