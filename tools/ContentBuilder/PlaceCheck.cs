using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;

namespace Engine.ContentBuilder;

/// <summary>Finds places of fights that are half a copy, with the scenery of another one or under its name, and scenery without a picture.</summary>
internal static class PlaceCheck
{
    private const string PLACES = "environments/", VIEW = "backgroundView", PICTURE = "sprite", ORDER = "order";

    // Cells are drawn at 0, and what stands on them above that.
    private const int FIRST = -100, LAST = -20;

    private static readonly string[] s_relics = [.. Enum.GetNames<OvrinType>().Append("Hidden").Select(static r => $"ovrin{r}")];

    /// <summary>The one piece of scenery that is a light unless something else is said.</summary>
    private const string GLOW = "SceneryGlow";

    public static void Run(IReadOnlyCollection<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (!plan.Archive.Name.StartsWith(PLACES, StringComparison.Ordinal) || plan.Markup is not { } file)
                continue;
            if (asset is EnvironmentBackgroundDefinition or EnvironmentDefinition)
                CheckName(plan, file, asset, made, report);
            if (asset is EnvironmentDefinition)
                CheckRelics(file, report);
            else if (asset is SceneObject)
            {
                CheckPictures(plan, file, report);
                CheckOrders(plan, file, report);
            }
        }
    }

    private static void CheckName(AssetPlan plan, MarkupFile file, EngineObject asset, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        string folder = plan.Archive.Name[PLACES.Length..];
        if (!plan.Entry.Name.Equals(folder, StringComparison.OrdinalIgnoreCase))
            report(new(file.Name, 1, 1, $"Nobody finds this place, since it isn't called like its folder: {char.ToUpperInvariant(folder[0])}{folder[1..]}.xml"));
        else if (asset is EnvironmentBackgroundDefinition && file.Root.Attribute(VIEW) == null)
            report(ContentProblem.At(file.Root, $"The place has no scenery; name its template, as {VIEW}=\"{ViewsOf(plan.Archive, made).FirstOrDefault() ?? "MeadowView"}\""));
        // Without scenery of its own a place means to borrow it.
        else if (file.Root.Attribute(VIEW) is { } view && ViewsOf(plan.Archive, made) is { Count: > 0 } own && !own.Contains(view.Value))
            report(ContentProblem.At(view, $"{view.Value} is the scenery of another place; here lies {string.Join(", ", own)}"));
    }

    /// <summary>Players tell relics by their pictures, the false one and the hidden one too. That each has one is seen beside the other gods.</summary>
    private static void CheckRelics(MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var same in file.Root.Attributes().Where(static a => s_relics.Contains(a.Name.LocalName)).GroupBy(static a => a.Value).Where(static g => g.Count() > 1))
        {
            // The one that the picture is called after has its own.
            var strange = same.FirstOrDefault(static a => !a.Name.LocalName.EndsWith(a.Value.Split('-')[^1], StringComparison.OrdinalIgnoreCase)) ?? same.Last();
            report(ContentProblem.At(strange, $"{strange.Name} looks like {same.First(a => a != strange).Name}, so nobody could tell them apart"));
        }
    }

    private static void CheckPictures(AssetPlan plan, MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var piece in file.Root.Descendants().Where(static e => e.Name != GLOW && e.Attribute(PICTURE) == null))
        {
            if (Takes(plan, piece, PICTURE))
                report(ContentProblem.At(piece, $"{piece.Name} needs its picture, as {PICTURE}=\"{plan.Archive.Pictures.FirstOrDefault()?.Path ?? "light"}\""));
        }
    }

    /// <summary>Scenery in front of the cells would hide them and all that stands there.</summary>
    private static void CheckOrders(AssetPlan plan, MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var piece in file.Root.Descendants())
        {
            if (piece.Attribute(ORDER) is { } order)
            {
                if (int.TryParse(order.Value, out int at) && at is < FIRST or > LAST)
                    report(ContentProblem.At(order, $"Scenery is drawn in the orders {FIRST} to {LAST}, since the cells are at 0; this is {at}"));
            }
            else if (Takes(plan, piece, ORDER))
                report(ContentProblem.At(piece, $"{piece.Name} would hide the cells; give it its order, from {FIRST}, behind all, to {LAST}"));
        }
    }

    /// <summary>Whether an element stands for a look that can be told something.</summary>
    private static bool Takes(AssetPlan plan, XElement piece, string parameter)
        => plan.Uses.Exists(u => u.Entry.Kind == "Template" && u.Entry.Name == piece.Name.LocalName && u.Markup?.Parameters.ContainsKey(parameter) == true);

    private static List<string> ViewsOf(ArchivePlan archive, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made)
        => [.. made.Where(m => m.Plan.Archive == archive && m.Asset is SceneObject o && o.Components.OfType<BackgroundView>().Any()).Select(static m => m.Plan.Entry.Path)];
}
