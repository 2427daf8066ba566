using System.Diagnostics.CodeAnalysis;
using System.Text;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

/// <summary>Where a new screen is placed. On the canvases of the interface it comes to lie above the screens that are there.</summary>
public enum CanvasLevel
{
    /// <summary>At the root of the scene, as it is.</summary>
    None = 0,
    Standard = 1,
    Middle = 2,
    Top = 3,

    /// <summary>Brings its own canvas, which the interface's camera shows.</summary>
    OwnCanvas = 4,

    /// <summary>Brings its own canvas, which the board's camera shows.</summary>
    Board = 5,
}

/// <summary>
/// Makes the screens and knows the live one of each menu. Screens that are needed early come from the program's own resources, all
/// others from the archive of their family.
/// </summary>
public sealed partial class UICreator
{
    private static readonly HashSet<UIMenu> s_mobileMenus =
    [
        UIMenu.TopUI, UIMenu.MainMenuUI, UIMenu.NewsUI, UIMenu.LoginUI, UIMenu.ValidateGuestUI, UIMenu.SelectLoginUI, UIMenu.NicknameUI,
        UIMenu.BetaPopupUI, UIMenu.FastChatUI, UIMenu.TutoDialogUI, UIMenu.CardCollectionUI, UIMenu.CollectionMenuUI, UIMenu.MatchmakingUI,
        UIMenu.PopupInfoUI, UIMenu.RatingUI,
    ];

    private static UICreator? s_instance;

    private readonly Dictionary<UIMenu, ScreenBase?> m_uiInstances = [];
    private readonly HashSet<UIMenu> m_beingCreated = [];

    /// <summary>It lasts as long as the game's singleton.</summary>
    public static UICreator Instance => s_instance ??= new();

    internal static void Reset() => s_instance = null;

    public static string GetPrefabName(UIMenu menu) => PlayerPreferences.UseMobileUI && s_mobileMenus.Contains(menu) ? $"{menu}_Mobile" : menu.ToString();

    /// <summary>From the program's own resources, at once. Null when there is no such screen.</summary>
    public T? CreateUI<T>(UIMenu menu, bool duplicated, CanvasLevel canvasLevel) where T : ScreenBase
    {
        var screen = InstantiateUI<T>(canvasLevel, ResourcesLoader.LoadUIMenu(GetPrefabName(menu), duplicated));
        if (screen != null)
            m_uiInstances[menu] = screen;
        return screen;
    }

    /// <summary>From its archive. Afterwards <see cref="GetUI{T}"/> has the screen, which may have been there before; or none, if it can't be had.</summary>
    /// <param name="menu">The screen.</param>
    /// <param name="canvasLevel">Where it comes to lie.</param>
    /// <param name="gameObjectActive">Whether its object is active then; null leaves that to the template.</param>
    /// <param name="unloadBundle">Gives the archive back; what the screen draws from stays.</param>
    public IEnumerator CreateUIAsync<T>(UIMenu menu, CanvasLevel canvasLevel, bool? gameObjectActive = null, bool unloadBundle = false) where T : ScreenBase
    {
        while (m_beingCreated.Contains(menu))
            yield return null;
        if (IsLive(menu))
            yield break;
        yield return Make<T>(menu, canvasLevel, unloadBundle, screen =>
        {
            if (gameObjectActive is { } active)
                screen.SceneObject.Active = active;
        });
    }

    /// <summary>A screen for one who shows it. If there is another of its kind, that one closes.</summary>
    internal IEnumerator MakeShown<T>(UIMenu menu, CanvasLevel canvasLevel, Action<T> made) where T : AnimatedMenu
    {
        while (m_beingCreated.Contains(menu))
            yield return null;
        var superseded = GetUI<AnimatedMenu>(menu);
        yield return Make<T>(menu, canvasLevel, unloadBundle: false, screen =>
        {
            if (superseded != null)
                superseded.Close();
            made(screen);
        });
    }

    /// <summary>From its archive, which must be open. The screen belongs to the caller and can't be looked up.</summary>
    public T? CreateUIImmediate<T>(UIMenu menu, bool unloadBundle, CanvasLevel level) where T : ScreenBase
    {
        var screen = InstantiateUI<T>(level, AssetBundleManager.LoadAssetImmediate<SceneObject>(BundleOf(menu), GetPrefabName(menu)));
        if (screen != null && unloadBundle)
            AssetBundleManager.UnloadAssetBundle(BundleOf(menu), unloadAllLoadedObjects: false, unloadDependencies: false);
        return screen;
    }

    /// <summary>One of the interface's own; null for other levels.</summary>
    internal static RectTransform? CanvasAt(CanvasLevel level) => level switch
    {
        CanvasLevel.Standard => GameSingleton.Instance.CanvasUI,
        CanvasLevel.Middle => GameSingleton.Instance.CanvasUIMiddle,
        CanvasLevel.Top => GameSingleton.Instance.CanvasUITop,
        _ => null,
    };

    /// <summary>A copy of a template; null when there is none, or when it isn't such a screen.</summary>
    public static T? InstantiateUI<T>(CanvasLevel canvasLevel, SceneObject? template) where T : ScreenBase
    {
        if (template == null || template.Get<T>() == null)
            return null;
        var game = GameSingleton.Instance;
        var screen = template.Copy(CanvasAt(canvasLevel)).Get<T>()!;
        if (canvasLevel is CanvasLevel.OwnCanvas or CanvasLevel.Board && screen.Get<Canvas>().Is(out Canvas? canvas))
            canvas.Camera = canvasLevel == CanvasLevel.Board ? game.CameraBoard : game.CameraUI;
        return screen;
    }

    /// <summary>The live screen of a menu, or its component of the kind.</summary>
    [SuppressMessage("Performance", "CA1822", Justification = "A part of the factory like the others.")]
    public T? GetUI<T>(UIMenu menu) where T : Component
    {
        var screen = m_uiInstances.GetValueOrDefault(menu);
        if (screen == null)
            return null;
        return screen.Is(out T? found) ? found : screen.Get<T>();
    }

    /// <summary>Also when its screen has been destroyed meanwhile.</summary>
    public bool HasUI(UIMenu menu) => m_uiInstances.ContainsKey(menu);

    /// <summary>Destroys the screen, which gives back what it holds of its archive.</summary>
    public void UnloadUI(UIMenu menu)
    {
        if (m_uiInstances.Remove(menu, out var screen) && screen != null)
            screen.SceneObject.Destroy();
    }

    public void UnloadUI(ScreenBase instance)
    {
        foreach (var (menu, screen) in m_uiInstances)
        {
            if (!ReferenceEquals(screen, instance))
                continue;
            UnloadUI(menu);
            return;
        }
    }

    /// <summary>Destroys a screen, whether or not another one has taken its place.</summary>
    internal void Unload(UIMenu menu, ScreenBase? screen)
    {
        if (screen == null)
            return;
        if (ReferenceEquals(m_uiInstances.GetValueOrDefault(menu), screen))
            m_uiInstances.Remove(menu);
        screen.SceneObject.Destroy();
    }

    /// <summary>Opens the archive of screens that will be made at once. Null before there are any archives.</summary>
    public static AssetBundleLoadOperation? LoadUIBundle(UIMenu menu) => AssetBundleManager.LoadAssetBundle(BundleOf(menu));

    /// <summary>Gives back what <see cref="LoadUIBundle"/> took.</summary>
    public static void UnloadUIBundle(UIMenu menu) => GiveBack(BundleOf(menu));

    /// <summary>The registered screens, a line each.</summary>
    public string LogDictionnary()
    {
        var lines = new StringBuilder("[UICreator] Dictionnary \n");
        foreach (var (menu, screen) in m_uiInstances)
            lines.Append(menu).Append(" : ").Append(screen == null ? "null" : screen.Name).Append('\n');
        return lines.ToString();
    }

    private bool IsLive(UIMenu menu) => m_uiInstances.GetValueOrDefault(menu) != null;

    private void DestroyScreen(UIMenu menu)
    {
        var screen = m_uiInstances.GetValueOrDefault(menu);
        if (screen != null)
            screen.SceneObject.Destroy();
        m_uiInstances[menu] = null;
    }

    private IEnumerator Make<T>(UIMenu menu, CanvasLevel canvasLevel, bool unloadBundle, Action<T> made) where T : ScreenBase
    {
        m_beingCreated.Add(menu);
        try
        {
            bool isMade = false, isWanted = true;
            while (!isMade && isWanted)
            {
                isWanted = false;
                yield return TryMake<T>(menu, canvasLevel, unloadBundle, screen =>
                {
                    isMade = true;
                    made(screen);
                });
                // Nobody is left before nothing without a word.
                if (isMade)
                    continue;
                // Every way begins in the main menu.
                yield return menu == UIMenu.MainMenuUI
                    ? PopupInfoUI.AskForRetry(AssetBundleLoadErrorCode.ERR_LOAD, () => isWanted = true, GameSingleton.QuitApplication, i18nBootKey.GAME_QUIT)
                    : PopupInfoUI.AskForRetry(AssetBundleLoadErrorCode.ERR_LOAD, () => isWanted = true, static () => { });
            }
        }
        finally
        {
            m_beingCreated.Remove(menu);
        }
    }

    private IEnumerator TryMake<T>(UIMenu menu, CanvasLevel canvasLevel, bool unloadBundle, Action<T> made) where T : ScreenBase
    {
        string archive = BundleOf(menu);
        bool isHeld = false, isMade = false;
        try
        {
            var opening = AssetBundleManager.LoadAssetBundle(archive);
            isHeld = opening != null;
            yield return opening;
            isHeld &= opening?.Error == null;
            var loading = isHeld ? AssetBundleManager.LoadAsset<SceneObject>(archive, GetPrefabName(menu)) : null;
            yield return loading;
            var screen = InstantiateUI<T>(canvasLevel, loading?.GetAsset<SceneObject>());
            if (screen == null)
            {
                EngineLog.Error($"[UICreator] There is no screen '{GetPrefabName(menu)}' in '{archive}'.");
                yield break;
            }
            isMade = true;
            // Screens of one family share an archive, and each gives back only what it took.
            if (!unloadBundle)
                screen.AtEnd(() => GiveBack(archive));
            m_uiInstances[menu] = screen;
            made(screen);
        }
        finally
        {
            if (isHeld && (unloadBundle || !isMade))
                AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: false, unloadDependencies: !isMade);
        }
    }

    /// <summary>At the end of the program all archives may be closed already.</summary>
    private static void GiveBack(string archive)
    {
        if (AssetBundleManager.GetAssetBundle(archive) != null)
            AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: true, unloadDependencies: true);
    }

    private static string BundleOf(UIMenu menu) => AssetBundleUtility.GetUIMenuPrefabBundleName(menu.ToString());
}
