/*
 * Gives the screens one god's colours, prefabs and pictures, the latter two kept as paths until
 * somebody asks. Each path can be reached by a property that loads at once and by a routine that
 * waits and then calls back. All of them go through the two private Load methods, which alone name
 * the archive.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// How the screens show a god: colours, and pictures in the gods' archive, which must be open. A picture is there at once from a
/// property, or when it is loaded from a routine, whose callback always comes, with null when there is none.
/// </summary>
public sealed partial class GodDataUI : DataAsset
{
    /// <summary>
    /// A new picture needs its path here, a property and a routine; the last two must use the same
    /// path to show the same thing.
    /// </summary>
    [Authored] private PrefabPath m_previewGodPath = new();
    [Authored] private PrefabPath m_deckSelectionPreviewGodPath = new();
    [Authored] private SpritePath m_deckSelectionBorderPath = new();
    [Authored] private SpritePath m_victoryGodPath = new();
    [Authored] private SpritePath m_defeatGodPath = new();
    [Authored] private SpritePath m_levelUpPath = new();
    [Authored] private TexturePath m_levelUpGlowPath = new();
    [Authored] private SpritePath m_cardMiniPath = new();
    [Authored] private SpritePath m_cardMiniPathMobile = new();
    [Authored] private SpritePath m_godPreviewPath = new();
    [Authored] private SpritePath m_godMedallionPath = new();

    [Authored] public God God { get; private set; }

    /// <summary>The god's main colour, and that of his glow.</summary>
    [Authored] public Colour SelectionColor { get; private set; }
    [Authored] public Colour SelectionSecondaryColor { get; private set; }

    /// <summary>Tints pictures of the god's decks.</summary>
    [Authored] public Colour DeckColor { get; private set; }

    /// <summary>The colours of his spells' effects.</summary>
    [Authored] private Colour m_color1;
    [Authored] private Colour m_color2;

    public Colour ArmySpellFXColor1 => m_color1;
    public Colour ArmySpellFXColor2 => m_color2;

    /// <summary>
    /// Each read calls LoadImmediate again, so a caller that needs the object often should keep the
    /// result.
    /// </summary>
    public SceneObject? PreviewGod => Load(m_previewGodPath);
    public SceneObject? DeckSelectionPreviewGod => Load(m_deckSelectionPreviewGodPath);
    public Sprite? DeckSelectionBorder => Load(m_deckSelectionBorderPath);
    public Sprite? VictoryGod => Load(m_victoryGodPath);
    public Sprite? DefeatGod => Load(m_defeatGodPath);
    public Sprite? LevelUp => Load(m_levelUpPath);
    public Texture? LevelUpGlow => Load(m_levelUpGlowPath);
    public Sprite? CardMini => Load(m_cardMiniPath);
    public Sprite? CardMinMobile => Load(m_cardMiniPathMobile);
    public Sprite? GodPreview => Load(m_godPreviewPath);
    public Sprite? GodMedallion => Load(m_godMedallionPath);

    /// <summary>
    /// Calling one of these methods only makes the routine. Nothing is loaded and no callback comes
    /// until somebody runs it.
    /// </summary>
    public IEnumerator LoadPreviewGod(Action<SceneObject?>? then) => Load(m_previewGodPath, then);
    public IEnumerator LoadDeckSelectionPreviewGod(Action<SceneObject?>? then) => Load(m_deckSelectionPreviewGodPath, then);
    public IEnumerator LoadDeckSelectionBorder(Action<Sprite?>? then) => Load(m_deckSelectionBorderPath, then);
    public IEnumerator LoadVictoryGod(Action<Sprite?>? then) => Load(m_victoryGodPath, then);
    public IEnumerator LoadDefeatGod(Action<Sprite?>? then) => Load(m_defeatGodPath, then);
    public IEnumerator LoadLevelUp(Action<Sprite?>? then) => Load(m_levelUpPath, then);
    public IEnumerator LoadLevelUpGlow(Action<Texture?>? then) => Load(m_levelUpGlowPath, then);
    public IEnumerator LoadCardMini(Action<Sprite?>? then) => Load(m_cardMiniPath, then);
    public IEnumerator LoadCardMiniMobile(Action<Sprite?>? then) => Load(m_cardMiniPathMobile, then);
    public IEnumerator LoadGodPreview(Action<Sprite?>? then) => Load(m_godPreviewPath, then);
    public IEnumerator LoadGodMedallion(Action<Sprite?>? then) => Load(m_godMedallionPath, then);

    /// <summary>
    /// The type of the path decides T, so a sprite path can only give a Sprite and a texture path a
    /// Texture.
    /// </summary>
    private static T? Load<T>(AssetPath<T> path) where T : EngineObject => path.LoadImmediate(AssetBundleUtility.GodsUiBundleName);

    /// <summary>
    /// The callback may be null; the load is then still started and waited for, and its result is
    /// dropped.
    /// </summary>
    private static IEnumerator Load<T>(AssetPath<T> path, Action<T?>? then) where T : EngineObject
    {
        // Null when there is nothing to wait for. The routine then doesn't pause, and the callback
        // comes in its very first step, possibly before the code that started it goes on.
        var operation = path.Load(AssetBundleUtility.GodsUiBundleName);
        if (operation != null)
            yield return operation;
        // Stands outside the condition so that a caller waiting for an answer also gets one,
        // namely null, when no load was started.
        then?.Invoke(operation?.GetAsset<T>());
    }
}
