/*
 * Builds the names under which archives are opened, some fixed and some made from a card, god,
 * screen or language, and can hold an archive open around a callback. The name methods are pure
 * string work and don't check that such an archive exists. The names go to AssetBundleManager,
 * which swaps whatever follows a dot for the current language. The routine at the end takes one
 * reference there and gives it back itself.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Core.Archives;

/// <summary>The names of archives.</summary>
public static class AssetBundleUtility
{
    public static string AudioConfiguration => "data/audio";
    public static string BinBundleName => "data/bin";
    public static string CardDataBundle => "data/cards";
    public static string CustomisationDataBundle => "data/customisations";
    public static string ShopCategoryDataBundle => "data/shopcategories";
    public static string GodsDataBundle => "data/gods";
    public static string DungeonDataBundle => "data/dungeons";
    public static string QuestBundleName => "data/quests";
    public static string TutoDataBundleName => "data/tutorial";
    public static string BoostersBundleName => "boosters";
    public static string CustomisationBundle => "customisations";
    public static string GodsUiBundleName => "ui/gods";
    public static string OfferingsUiBundleName => "ui/offerings";
    public static string QuestTextureBundleName => "ui/quests";
    public static string OfferingBookTextureBundleName => "offerings/book";
    public static string OfferingVideoTextureBundleName => "offerings/video";
    public static string OfferingStoryTextureBundleName => "offerings/story";
    public static string OfferingPuzzleTextureBundleName => "offerings/puzzle";
    public static string OfferingRewardTextureBundleName => "offerings/rewards";
    public static string LanguageBundlePrefix => "localized/language.";
    public static string MatchPrefabFactories => "factories/match_prefab_factories";
    public static string PrefabFactories => "factories/prefab_factories";

    /// <summary>
    /// The prefix ends in the dot that ParseBundleName looks for: with "fr" as current language,
    /// "localized/language.de" still opens "localized/language.fr".
    /// </summary>
    public static string GetLanguageBundleName(string language) => LanguageBundlePrefix + language.ToLowerInvariant();

    /// <summary>
    /// "Art/Angel.png" becomes "Angel", and 'A' is 65, so 65 % 10 gives "cards/5". Case counts: 'a'
    /// is 97 and gives "cards/7". An empty name throws.
    /// </summary>
    public static string GetTradingCardAssetsBundleName(string name) => "cards/" + Share(name, 10);

    public static string GetSummonBundleName(string name) => "summons/" + Share(name, 20);

    public static string GetAoeBundleName(AoeType aoeType) => "aoes/" + Lower(aoeType);

    public static string GetSpellBundleName(God god) => "spells/" + Lower(god);

    public static string GetGodAssetsBundleName(God god) => "gods/" + Lower(god);

    public static string GetEnvironmentBundleName(string environmentName) => "environments/" + environmentName.ToLowerInvariant();

    /// <summary>A screen and its variants, which are named with an underscore, share an archive.</summary>
    public static string GetUIMenuPrefabBundleName(string menuName)
    {
        // "Shop_Small" gives "ui/menus/shop". A leading underscore, at index 0, cuts nothing off,
        // so that the name never becomes empty.
        int end = menuName.IndexOf('_');
        return "ui/menus/" + (end > 0 ? menuName[..end] : menuName).ToLowerInvariant();
    }

    public static string GetDungeonBundleName(string name) => "dungeons/" + name.ToLowerInvariant();

    /// <summary>
    /// The manager's init operation opens the archive of this name to read the manifest.
    /// </summary>
    public static string GetPlatformName() => Platform.Name;

    public static string GetPlatformGroupName() => "standalone";

    /// <summary>Opens an archive for the length of a callback, which must take what it needs at once.</summary>
    public static Routine LoadBundle(Component context, string bundleName, Action onBundleReady) => context.Run(LoadBundle(bundleName, onBundleReady));

    private static IEnumerator LoadBundle(string bundleName, Action onBundleReady)
    {
        // Null until the manager has its manifest; the callback is then never run.
        if (AssetBundleManager.LoadAssetBundle(bundleName) is not { } operation)
            yield break;
        // True from the start, so that the finally block also gives the reference back when the
        // iterator is disposed during the wait.
        bool isHeld = true;
        try
        {
            yield return operation;
            // After a failed load the manager has already taken the reference back; a second
            // return would cost another holder theirs.
            isHeld = operation.Error == null;
            if (isHeld)
                onBundleReady();
            else
                EngineLog.Error($"[Bundle] Could not load the AssetBundle named '{bundleName}': {operation.Error}");
        }
        finally
        {
            // Also reached when the callback throws. By default, closing the archive leaves loaded
            // objects alive.
            if (isHeld)
                AssetBundleManager.UnloadAssetBundle(bundleName);
        }
    }

    /// <summary>
    /// Renaming an enum member therefore changes the archive that is looked for.
    /// </summary>
    private static string Lower(Enum value) => value.ToString().ToLowerInvariant();

    /// <summary>Files are dealt out by the first character of their names; content/project.xml says into how many archives.</summary>
    private static string Share(string name, int archives)
        => (Path.GetFileNameWithoutExtension(name)[0] % archives).ToString(CultureInfo.InvariantCulture);
}
