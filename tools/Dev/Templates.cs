using System.Collections;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Loads and shows single templates.</summary>
internal static class Templates
{
    /// <summary>The archive that has a template of this name, as its file in content/ tells; else the looks.</summary>
    internal static string FindArchive(string template)
    {
        string root = Path.Combine("content", "archives");
        if (Directory.EnumerateFiles(Path.Combine("content", "looks"), template + ".xml", SearchOption.AllDirectories).Any()
            || Directory.EnumerateFiles(root, template + ".xml", SearchOption.AllDirectories).FirstOrDefault() is not { } file)
            return "looks";
        // The highest folder that holds files.
        string archive = "";
        foreach (string folder in Path.GetDirectoryName(Path.GetRelativePath(root, file))!.Split(Path.DirectorySeparatorChar))
        {
            archive = archive.Length == 0 ? folder : $"{archive}/{folder}";
            if (Directory.EnumerateFiles(Path.Combine(root, archive)).Any())
                break;
        }
        return archive;
    }

    /// <summary>Those of content/.</summary>
    internal static IEnumerable<string> Names()
        => new[] { "looks", "archives" }.SelectMany(static f => Directory.EnumerateFiles(Path.Combine("content", f), "*.xml", SearchOption.AllDirectories))
            .Where(static f => File.ReadLines(f).Take(3).Any(static l => l.Contains("<Template", StringComparison.Ordinal))).Select(static f => Path.GetFileNameWithoutExtension(f));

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
