namespace Corvane.ZEP.Core.Archives;

public static class ArchiveHolding
{
    /// <summary>Opens an archive with all that it needs, for as long as its user lives.</summary>
    public static IEnumerator HoldArchive(this Component who, string archive)
    {
        var opening = AssetBundleManager.LoadAssetBundle(archive);
        if (opening == null)
            yield break;
        who.AtEnd(() =>
        {
            // A failure has given it back, and the end of the program has closed all.
            if (opening is { IsDone: false } or { Error: null } && AssetBundleManager.Initialized)
                AssetBundleManager.UnloadAssetBundle(archive);
        });
        yield return opening;
    }
}
