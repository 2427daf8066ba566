using System.Collections;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Loads and shows single templates.</summary>
internal static class Templates
{
    /// <summary>Opens the archive with all that it needs, then gives the template; null, with the reason in the log, when there is none.</summary>
    internal static IEnumerator Load(string archive, string template, Action<SceneObject?> then)
    {
        var opening = Archive.Open(archive);
        yield return opening;
        if (opening.Result is not { } opened)
        {
            EngineLog.Error(opening.Error!);
            then(null);
            yield break;
        }
        foreach (string needed in opened.Dependencies)
            yield return Archive.Open(needed);
        then(opened.Load<SceneObject>(template));
    }

    /// <summary>Places a template in the scene, on a canvas if it needs one, and opens it if it is a screen.</summary>
    internal static SceneObject Show(SceneObject template)
    {
        Transform? under = null;
        if (template.Transform.Is(out RectTransform? _) && template.Get<Canvas>() == null)
        {
            var canvas = new SceneObject("Canvas", rect: true).Add<Canvas>();
            canvas.Kind = CanvasKind.Screen;
            under = canvas.Transform;
        }
        var shown = template.Copy(under);
        if (shown.Get<AnimatedMenu>().Is(out AnimatedMenu? menu))
            menu.Open();
        else if (shown.Get<Animator>().Is(out Animator? animator))
            animator.Set("IsOpen", true);
        return under == null ? shown : under.SceneObject;
    }
}
