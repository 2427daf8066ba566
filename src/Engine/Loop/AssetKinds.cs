namespace Engine;

/// <summary>The kinds of assets that the engine's modules can make; classes of data assets are kinds by themselves.</summary>
internal static class AssetKinds
{
    private static readonly AssetKind[] s_all =
    [
        new TextKind(), new ArchiveManifestKind(), new TemplateKind(), new StylesKind(),
        new TextureKind(), new SpriteKind(), new ShaderKind(), new MaterialKind(), new FontKind(),
        new ClipKind(), new ControllerKind(), new VectorClipKind(),
    ];

    internal static void Register()
    {
        foreach (var kind in s_all)
            AssetKind.Register(kind);
    }
}
