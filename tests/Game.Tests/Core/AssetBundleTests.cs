/*
 * Builds small archives from XML and SVG texts and loads them through the static
 * AssetBundleManager, checking reference counts, errors and the assets handed out. The constructor
 * writes and builds the content, then a test calls Initialize, asks for archives and waits on the
 * returned operations while the content's bench runs frames. Recipes name each other across
 * archives, which is what makes one archive need another. The later tests cover asset paths, error
 * codes, archive names and the MemoryManager, which drops unused assets.
 */
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.Core;

public partial class Recipe : DataAsset
{
    /// <summary>
    /// Filled from the names in the XML attribute: needs="Stock Leek" gives two recipes, each from
    /// a different archive.
    /// </summary>
    [Authored] public Recipe[] Needs { get; private set; } = [];
    [Authored] public SpritePath Picture { get; private set; } = new();
}

public sealed class AssetBundleTests : IDisposable
{
    private readonly TestContent m_content = new();

    public AssetBundleTests()
    {
        // Soup needs pot and garden. Garden needs sky for Rain, and sky needs garden for Leaf, so
        // these two form a ring that several tests rely on.
        m_content["archives/soup/Soup.xml"] = """<Recipe needs="Stock Leek" picture="bowl"/>""";
        m_content["archives/pot/Stock.xml"] = """<Recipe/>""";
        m_content["archives/garden/Leek.xml"] = """<Recipe needs="Rain"/>""";
        m_content["archives/sky/Rain.xml"] = """<Recipe/>""";
        m_content["archives/sky/Sun.xml"] = """<Recipe needs="Leaf"/>""";
        m_content["archives/garden/Leaf.xml"] = """<Recipe/>""";
        m_content["archives/table/bowl.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""";
        m_content["archives/localized/language.fr/Word.xml"] = "<Recipe/>";
        m_content["archives/localized/language.en/Word.xml"] = "<Recipe/>";
        m_content.Build();
    }

    public void Dispose() => m_content.Dispose();

    private void Initialize()
    {
        // The first call returns something to wait for, and a later one returns null because there
        // is nothing left to do. Loading before this has finished gives null and logs an error.
        m_content.Wait(AssetBundleManager.Initialize()!);
        Assert.True(AssetBundleManager.Initialized);
        Assert.Null(AssetBundleManager.Initialize());
    }

    /// <summary>
    /// Zero stands for an archive that is closed or was never opened, since the manager then has no
    /// bundle to return.
    /// </summary>
    private static int Held(string archive) => AssetBundleManager.GetAssetBundle(archive)?.ReferenceCount ?? 0;

    [Fact]
    public void Archives_open_with_what_they_need_and_close_with_their_last_reference()
    {
        LoggedErrors.Expect("is not initialized", "'Soup'");
        Assert.Null(AssetBundleManager.LoadAssetBundle("soup"));
        Initialize();
        var first = AssetBundleManager.LoadAssetBundle("soup")!;
        // Asking again while the archive opens returns the same operation but still counts a
        // reference, hence the 2 below.
        Assert.Same(first, AssetBundleManager.LoadAssetBundle("soup"));
        // Asked for before the archive is open; the operation finishes later. The ending ".asset"
        // may be given or left out.
        var asset = AssetBundleManager.LoadAsset<Recipe>("soup", "Soup.asset");
        Assert.Same(asset, AssetBundleManager.LoadAsset<Recipe>("soup", "Soup.asset"));
        m_content.Wait(asset);
        Assert.Equal((null, null), (first.Error, asset.Error));
        Assert.Equal("Stock Leek", string.Join(' ', asset.GetAsset<Recipe>()!.Needs.Select(n => n.Name)));
        // Pot counts 1 although soup counts 2: a needed archive is held once by the one that needs
        // it, not once per request. Garden also stays at 1, although sky needs it too.
        Assert.Equal((2, 1, 1), (Held("soup"), Held("pot"), Held("garden")));
        var late = AssetBundleManager.LoadAssetBundle("soup")!;
        Assert.True(late.IsDone);
        Assert.Same(first.AssetBundle, late.AssetBundle);

        AssetBundleManager.UnloadAssetBundle("soup");
        // Three loads were made, so two unloads leave one reference, and pot must stay open for
        // it.
        AssetBundleManager.UnloadAssetBundle("soup");
        Assert.Equal((1, 1), (Held("soup"), Held("pot")));
        AssetBundleManager.UnloadAssetBundle("soup");
        Assert.Equal((0, 0), (Held("soup"), Held("pot")));
        Assert.Null(AssetBundleManager.LoadAssetImmediate<Recipe>("soup", "Soup"));
        // With the archive closed, the immediate call returns null, while the other one returns an
        // operation that carries the error code. Callers have to check differently.
        Assert.Equal(AssetBundleLoadErrorCode.ERR_DEFINITION, AssetBundleManager.LoadAsset<Recipe>("soup", "Soup").ErrorCode);

        Assert.Null(m_content.Wait(AssetBundleManager.LoadAssetBundle("soup")!).Error);
        Assert.Single(m_content.Wait(AssetBundleManager.LoadAllAssets<Recipe>("soup")).AllAssets);
    }

    [Fact]
    public void Two_that_need_one_another_both_finish()
    {
        // Garden and sky each need the other. If either waited for the other to be completely
        // finished, both would wait for ever.
        Initialize();
        var garden = AssetBundleManager.LoadAssetBundle("garden")!;
        var sky = AssetBundleManager.LoadAssetBundle("sky")!;
        m_content.Wait(garden);
        m_content.Wait(sky);
        Assert.Equal((null, null), (garden.Error, sky.Error));
        Assert.Equal("Leaf", AssetBundleManager.LoadAssetImmediate<Recipe>("sky", "Sun")!.Needs[0].Name);
    }

    /// <summary>
    /// If garden and sky held each other by a plain count, neither would reach zero after the last
    /// unload. The orders let each of the three archives be the last one held.
    /// </summary>
    [Theory]
    [InlineData("soup garden sky")]
    [InlineData("garden sky soup")]
    [InlineData("sky soup garden")]
    public void What_nobody_needs_any_more_is_closed(string order)
    {
        Initialize();
        string[] all = order.Split(' ');
        foreach (string archive in all)
            m_content.Wait(AssetBundleManager.LoadAssetBundle(archive)!);
        foreach (string archive in all[..2])
            AssetBundleManager.UnloadAssetBundle(archive);
        Assert.True(Held("garden") > 0 && Held("sky") > 0); // the last one needs both
        AssetBundleManager.UnloadAssetBundle(all[2]);
        Assert.Empty(AssetBundleManager.Held);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("cut")]
    [InlineData("another kind")]
    public void A_broken_archive_ends_with_a_code_and_opens_once_it_is_mended(string how)
    {
        LoggedErrors.Expect("'pot'");
        Initialize();
        string path = m_content.PathOf("pot");
        // Kept so that the same file can be put back after it was deleted, halved or overwritten.
        byte[] sound = File.ReadAllBytes(path);
        if (how == "missing")
            File.Delete(path);
        else
            File.WriteAllBytes(path, how == "cut" ? sound[..(sound.Length / 2)] : "no archive"u8.ToArray());
        // This reference does not belong to soup, so the failure of soup must take back only its
        // own: garden ends at 1, not 0.
        AssetBundleManager.LoadAssetBundle("garden"); // held by somebody else
        var soup = m_content.Wait(AssetBundleManager.LoadAssetBundle("soup")!);
        Assert.Equal(2000, soup.ErrorCode);
        Assert.Null(soup.AssetBundle);
        m_content.Bench.Frames(2);
        Assert.Equal((0, 0, 1), (Held("soup"), Held("pot"), Held("garden")));
        // The failure must not be remembered: the next request reads the file anew and succeeds.
        File.WriteAllBytes(path, sound);
        Assert.Null(m_content.Wait(AssetBundleManager.LoadAssetBundle("soup")!).Error);
    }

    [Fact]
    public void An_archive_given_up_while_it_opens_is_cancelled_and_closed()
    {
        Initialize();
        var given = AssetBundleManager.LoadAssetBundle("pot")!;
        AssetBundleManager.UnloadAssetBundle("pot");
        // Giving up the only reference finishes the operation within that call, with no frame run
        // in between.
        Assert.Equal((true, "Cancelled.", 40), (given.IsDone, given.Error, given.ErrorCode));
        var again = AssetBundleManager.LoadAssetBundle("pot")!;
        Assert.Null(m_content.Wait(again).Error);
        // These frames give the cancelled opening time to come to its end, which must not close
        // the archive that was asked for again.
        m_content.Bench.Frames(3);
        Assert.NotNull(AssetBundleManager.LoadAssetImmediate<Recipe>("pot", "Stock"));
    }

    [Fact]
    public void An_archive_that_is_opened_again_hands_out_what_was_asked_for_before_it_was_closed()
    {
        Initialize();
        m_content.Wait(AssetBundleManager.LoadAssetBundle("pot")!);
        // Not waited for. Operations are shared by asset name while the archive is open, so
        // closing has to forget this one; otherwise the request after reopening would get it back.
        var before = AssetBundleManager.LoadAsset<Recipe>("pot", "Stock");
        AssetBundleManager.UnloadAssetBundle("pot");
        AssetBundleManager.LoadAssetBundle("pot");
        var again = m_content.Wait(AssetBundleManager.LoadAsset<Recipe>("pot", "Stock"));
        Assert.Equal((true, null, "Stock"), (before != again, again.Error, again.GetAsset<Recipe>()!.Name));
    }

    [Fact]
    public void Names_of_language_archives_lead_to_the_current_language()
    {
        Initialize();
        // Has to come before loading, because the name is translated when the archive is asked
        // for: "language.en" then opens "language.fr". The case of the code does not matter, and
        // names of other archives pass unchanged.
        AssetBundleManager.SetLanguageVariant("FR");
        m_content.Wait(AssetBundleManager.LoadAssetBundle("localized/language.en")!);
        Assert.Equal((1, 0), (Held("localized/language.fr"), Held("localized/language.en")));
        Assert.Equal("data/bin", AssetBundleManager.ParseBundleName("data/bin"));
    }

    [Fact]
    public void Paths_load_what_they_name_and_remember_it()
    {
        LoggedErrors.Expect("'nowhere'");
        Initialize();
        m_content.Wait(AssetBundleManager.LoadAssetBundle("soup")!);
        m_content.Wait(AssetBundleManager.LoadAssetBundle("table")!);
        Assert.Equal("bowl", AssetBundleManager.LoadAssetImmediate<Recipe>("soup", "Soup")!.Picture.Asset);
        var path = new CachedDataAssetPath { Asset = "Soup" };
        var soup = path.LoadImmediate("soup");
        // The asset is remembered after the first load, so the wrong archive name goes unnoticed
        // until Unload makes the path look again.
        Assert.Same(soup, path.LoadImmediate("nowhere"));
        path.Unload();
        Assert.Null(path.LoadImmediate("nowhere"));
        Assert.Null(new DataAssetPath().Load("nowhere"));
    }

    /// <summary>As one that looks for viruses does.</summary>
    [Fact]
    public void An_archive_that_another_program_holds_for_a_moment_is_waited_for()
    {
        Initialize();
        // FileShare.None makes every other attempt to open the file fail while this stream lives.
        using var held = new FileStream(m_content.PathOf("pot"), FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        var opening = AssetBundleManager.LoadAssetBundle("pot")!;
        Thread.Sleep(100);
        // Released by hand before the wait, because the using would let go only at the end of the
        // method, after the wait.
        held.Dispose();
        Assert.Null(m_content.Wait(opening).Error);
    }

    /// <summary>
    /// Statuses 0, 200, 404 and 429 become the status plus 1000, while 700, -1 and -5 get codes of
    /// their own. Adding another 1000 does not change whether a retry helps: 1429 and 2429 both say
    /// yes.
    /// </summary>
    [Theory]
    [InlineData(0, 1000, false)]
    [InlineData(404, 1404, false)]
    [InlineData(429, 1429, true)]
    [InlineData(200, 1200, true)]
    [InlineData(700, 1001, false)]
    [InlineData(-1, 1011, false)]
    [InlineData(-5, 1099, false)]
    public void Codes_tell_whether_trying_again_helps(int status, int code, bool recoverable)
    {
        Assert.Equal(code, AssetBundleLoadErrorCode.OfWebRequest(status));
        Assert.Equal(recoverable, AssetBundleLoadErrorCode.IsRecoverable(code));
        Assert.Equal(recoverable, AssetBundleLoadErrorCode.IsRecoverable(code + 1000));
    }

    [Fact]
    public void Archives_are_named_by_rules()
    {
        // Folder, file ending and the "_Mobile" suffix are dropped and the case is lowered, but an
        // underscore at the very start stays, so "_A" gives "_a".
        Assert.Equal("cards/5 summons/5 cards/2 ui/menus/popupinfoui ui/menus/_a aoes/boneheap localized/language.pt-br", string.Join(' ',
            AssetBundleUtility.GetTradingCardAssetsBundleName("Assets/Apple.png"), AssetBundleUtility.GetSummonBundleName("Apple"),
            AssetBundleUtility.GetTradingCardAssetsBundleName("zebra"), AssetBundleUtility.GetUIMenuPrefabBundleName("PopupInfoUI_Mobile"),
            AssetBundleUtility.GetUIMenuPrefabBundleName("_A"), AssetBundleUtility.GetAoeBundleName(com.corvane.zep.data.AoeType.BoneHeap),
            AssetBundleUtility.GetLanguageBundleName("PT-BR")));
    }

    [Fact]
    public void Memory_is_cleaned_when_nobody_loads_and_nobody_fights()
    {
        Initialize();
        m_content.Wait(AssetBundleManager.LoadAssetBundle("pot")!);
        new SceneObject("Memory").Add<MemoryManager>();
        MemoryManager.Pause();
        var unused = LoadWeakly();
        // At the end of this test 200 frames are enough for a clean-up, so 240 without one show
        // that the pause, and later the match, held it back.
        m_content.Bench.Frames(240);
        Assert.True(unused.IsAlive);
        MemoryManager.Resume();
        MemoryManager.InMatch = true;
        m_content.Bench.Frames(240);
        Assert.True(unused.IsAlive);
        // An explicit trigger cleans even during a match, within two frames.
        MemoryManager.Trigger();
        m_content.Bench.Frames(2);
        Assert.False(unused.IsAlive);
        MemoryManager.InMatch = false;
        unused = LoadWeakly();
        m_content.Bench.Frames(100); // too soon
        Assert.True(unused.IsAlive);
        m_content.Bench.Frames(100);
        Assert.False(unused.IsAlive);
    }

    /// <summary>
    /// Kept out of line so that no strong reference stays behind in the caller's frame, where it
    /// could keep the asset alive and make the IsAlive checks fail.
    /// </summary>
    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private static WeakReference LoadWeakly() => new(AssetBundleManager.LoadAssetImmediate<Recipe>("pot", "Stock"));
}
