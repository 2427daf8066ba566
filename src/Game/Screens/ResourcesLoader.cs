namespace Corvane.ZEP.Screens;

/// <summary>Loads what ships with the program itself and is there before any archive is open.</summary>
public static class ResourcesLoader
{
    private const string UI_MENUS_FOLDER = "Art/UI/Menus/", DUPLICATED = "Duplicated/";

    /// <summary>Null, with a warning, when there is no such resource.</summary>
    public static T? LoadResources<T>(string path) where T : EngineObject
    {
        var found = Content.Builtin<T>(path);
        if (found == null)
            EngineLog.Warning($"[ResourcesLoader] cannot find resource at : {path}");
        return found;
    }

    /// <param name="menuName">The name of the screen's template.</param>
    /// <param name="duplicated">Takes the copy of a screen that also lies in an archive.</param>
    public static SceneObject? LoadUIMenu(string menuName, bool duplicated)
        => LoadResources<SceneObject>(PathOf(menuName, duplicated));

    internal static string PathOf(string menuName, bool duplicated) => UI_MENUS_FOLDER + (duplicated ? DUPLICATED : "") + menuName;
}
