namespace Engine;

/// <summary>Fonts; their settings are the name of the bold one and those of the fallbacks: "MainBold;OtherScripts EastAsian".</summary>
internal sealed class FontKind() : AssetKind("Font", typeof(Font))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var font = new Font(entry.Name, (byte[])prepared);
        string[] names = entry.Settings.Split(';');
        font.Bold = Find(names[0]);
        if (names.Length > 1)
            font.Fallbacks = [.. names[1].Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Find).OfType<Font>()];
        return font;

        // A font of another system may be missing; what it would draw shows as boxes.
        Font? Find(string name) => name.Length > 0 && scope.TryFind(typeof(Font), name, out var found, out _) ? found as Font : null;
    }
}
