using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.LocalServer;

namespace Engine.ContentBuilder;

/// <summary>Finds places of fights that are half a copy, with the scenery of another one or under its name, and scenery without a picture.</summary>
internal static class PlaceCheck
{
    /// <summary>What the names of their archives begin with.</summary>
    public const string PLACES = "environments/";

    /// <summary>The member that names a place's scenery.</summary>
    public const string VIEW = "backgroundView";

    private const string PICTURE = "sprite", ORDER = "order";

    // Cells are drawn at 0, and what stands on them above that.
    private const int FIRST = -100, LAST = -20;

    // In units of the world, of which a picture has a hundred pixels each.
    private const float PIXELS = 100;
    private static readonly Rect s_scene = new(-13.66f, -7.68f, 27.32f, 15.36f);

    /// <summary>The one piece of scenery that is a light unless something else is said.</summary>
    private const string GLOW = "SceneryGlow";

    // Of fewer places nobody can tell what they have in common.
    private const int MANY = 4;

    public static void Run(IReadOnlyCollection<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        var views = new List<XElement>();
        foreach (var (plan, asset) in made)
        {
            if (!plan.Archive.Name.StartsWith(PLACES, StringComparison.Ordinal) || plan.Markup is not { } file)
                continue;
            if (asset is EnvironmentBackgroundDefinition or EnvironmentDefinition)
                CheckName(plan, file, asset, made, report);
            if (asset is EnvironmentDefinition)
                CheckLooks(file, report);
            else if (asset is SceneObject piece)
            {
                CheckPictures(plan, file, report);
                CheckOrders(plan, file, report);
                if (!piece.Components.OfType<BackgroundView>().Any())
                    continue;
                views.Add(file.Root);
                CheckPlaces(plan, file, report);
                CheckLevels(file, report);
            }
        }
        foreach (var (common, count) in views.SelectMany(NamesIn).CountBy(static n => n))
        {
            if (count >= MANY && count == views.Count - 1)
                report(ContentProblem.At(views.Find(v => !NamesIn(v).Contains(common))!, $"The place has no {common}, which all other places have"));
        }
    }

    /// <summary>Places that only the tools show. Who is still drawing one means it so.</summary>
    public static IEnumerable<ContentProblem> FindUnvisited(IEnumerable<ArchivePlan> archives)
        => from archive in archives
            where archive.Name.StartsWith(PLACES, StringComparison.Ordinal)
                && !ServerCheck.Homes.Contains(archive.Name[PLACES.Length..], StringComparer.OrdinalIgnoreCase)
            from place in archive.Assets
            where place.Entry.Kind == nameof(EnvironmentBackgroundDefinition)
            select ContentProblem.At(place.Markup!.Root, "No fight is held in this place:"
                + " src/LocalServer/Fights/Scenery.cs makes it the home of a god, as docs/content.md shows") with { IsDoubt = true };

    /// <summary>What a place is made of, and what its scenery as a whole is told.</summary>
    private static IEnumerable<XName> NamesIn(XElement view)
        => view.Descendants().Select(static e => e.Name).Concat(view.Elements().Attributes().Select(static a => a.Name)).Distinct();

    private static void CheckName(AssetPlan plan, MarkupFile file, EngineObject asset, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made,
        Action<ContentProblem> report)
    {
        string folder = plan.Archive.Name[PLACES.Length..];
        var view = file.Root.Attribute(VIEW);
        if (!plan.Entry.Name.Equals(folder, StringComparison.OrdinalIgnoreCase))
        {
            report(new(file.Name, 1, 1, "Nobody finds this place, since it isn't called like its folder:"
                + $" {char.ToUpperInvariant(folder[0])}{folder[1..]}.xml"));
        }
        else if (asset is EnvironmentBackgroundDefinition && view == null)
        {
            report(ContentProblem.At(file.Root, "The place has no scenery;"
                + $" name its template, as {VIEW}=\"{ViewsOf(plan.Archive, made).FirstOrDefault() ?? "MeadowView"}\""));
        }
        // Without scenery of its own a place means to borrow it.
        else if (view != null && ViewsOf(plan.Archive, made) is { Count: > 0 } own && !own.Contains(view.Value))
            report(ContentProblem.At(view, $"{view.Value} is the scenery of another place; here lies {string.Join(", ", own)}"));
    }

    /// <summary>
    /// Players tell cells and relics by their pictures, the false one and the hidden one too. That each has one is seen beside the other
    /// gods.
    /// </summary>
    private static void CheckLooks(MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var same in file.Root.Attributes().GroupBy(static a => a.Value).Where(static g => g.Count() > 1))
        {
            // The one that the picture is called after has its own.
            var strange = same.FirstOrDefault(static a => !a.Name.LocalName.EndsWith(a.Value.Split('-')[^1], StringComparison.OrdinalIgnoreCase))
                ?? same.Last();
            report(ContentProblem.At(strange, $"{strange.Name} looks like {same.First(a => a != strange).Name}, so nobody could tell them apart"));
        }
    }

    private static void CheckPictures(AssetPlan plan, MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var piece in file.Root.Descendants().Where(static e => e.Name != GLOW && e.Attribute(PICTURE) == null))
        {
            if (Takes(plan, piece, PICTURE))
            {
                string picture = plan.Archive.Pictures.FirstOrDefault()?.Path ?? "light";
                report(ContentProblem.At(piece, $"{piece.Name} needs its picture, as {PICTURE}=\"{picture}\""));
            }
        }
    }

    /// <summary>Scenery in front of the cells would hide them and all that stands there.</summary>
    private static void CheckOrders(AssetPlan plan, MarkupFile file, Action<ContentProblem> report)
    {
        foreach (var piece in file.Root.Descendants())
        {
            if (piece.Attribute(ORDER) is { } order)
            {
                if (OrderOf(piece) is { } at and (< FIRST or > LAST))
                    report(ContentProblem.At(order, $"Scenery is drawn in the orders {FIRST} to {LAST}, since the cells are at 0; this is {at}"));
            }
            else if (Takes(plan, piece, ORDER))
                report(ContentProblem.At(piece, $"{piece.Name} would hide the cells; give it its order, from {FIRST}, behind all, to {LAST}"));
        }
    }

    private static int? OrderOf(XElement piece) => int.TryParse(piece.Attribute(ORDER)?.Value, out int at) ? at : null;

    /// <summary>Scenery that lies beside the scene is seen by nobody, and what is behind all of it has to fill the window.</summary>
    private static void CheckPlaces(AssetPlan plan, MarkupFile file, Action<ContentProblem> report)
    {
        var pieces = new List<(XElement Piece, Rect Place)>();
        Walk(file.Root, default, Vector2.One);
        var unseen = pieces.FindAll(static p => !p.Place.Overlaps(s_scene));
        foreach (var (piece, _) in unseen.Where(u => !unseen.Exists(o => u.Piece.Ancestors().Contains(o.Piece))))
            report(ContentProblem.At(piece.Attribute("at") ?? (XObject)piece, $"Nobody sees this: it lies outside of the scene, {Describe()}"));
        if (unseen.Count > 0)
            return;
        var (sky, cover) = pieces.Where(static p => p.Piece.Attribute(PICTURE) != null && OrderOf(p.Piece) != null)
            .OrderBy(static p => OrderOf(p.Piece)).FirstOrDefault();
        bool fills = cover.Min.X <= s_scene.Min.X && cover.Min.Y <= s_scene.Min.Y && cover.Max.X >= s_scene.Max.X && cover.Max.Y >= s_scene.Max.Y;
        if (sky != null && !fills)
        {
            report(ContentProblem.At(sky.Attribute("at") ?? (XObject)sky,
                $"This is behind all else and leaves part of the window bare; the scene is {Describe()}"));
        }

        void Walk(XElement e, Vector2 at, Vector2 scale)
        {
            at += scale * Read(e.Attribute("at"), Vector2.Zero);
            scale *= Read(e.Attribute("scale"), Vector2.One);
            var size = Vector2.Abs(scale * (SizeOf(e.Attribute(PICTURE)) ?? Read(e.Attribute("shapeSize"), Vector2.Zero)));
            if (e.Attribute("at") != null || e.Attribute(PICTURE) != null)
                pieces.Add((e, new(at.X - size.X / 2, at.Y - size.Y / 2, size.X, size.Y)));
            foreach (var below in e.Elements().Where(static b => b.Name != "Clip"))
                Walk(below, at, scale);
        }
        // Null for what shows no picture of this place.
        Vector2? SizeOf(XAttribute? name) => plan.Archive.Pictures.Find(p => p.Path == name?.Value) is { IsSvg: true } picture
            && PictureSizes.Measure(picture.File) is var (width, height, _) ? new Vector2(width, height) / PIXELS : null;

        static Vector2 Read(XAttribute? numbers, Vector2 otherwise)
        {
            return numbers?.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries) is [var x, var y, ..]
                && float.TryParse(x, CultureInfo.InvariantCulture, out float right)
                && float.TryParse(y, CultureInfo.InvariantCulture, out float up) ? new(right, up) : otherwise;
        }

        static string Describe() => string.Create(CultureInfo.InvariantCulture, $"{s_scene.Width} by {s_scene.Height} about the middle");
    }

    /// <summary>What a place shows as relics fall. A level that doesn't say something leaves it as it was.</summary>
    private static void CheckLevels(MarkupFile file, Action<ContentProblem> report)
    {
        var levels = file.PartElements.Where(static c => c.Name == "Clip" && NameOf(c).StartsWith("Level", StringComparison.Ordinal)).ToList();
        var told = levels.SelectMany(ToldBy).Distinct().ToList();
        foreach (var level in levels)
        {
            if (told.Except(ToldBy(level)).FirstOrDefault() is { } forgotten)
            {
                report(ContentProblem.At(level, $"{NameOf(level)} doesn't say whether {forgotten} is shown, as all other levels do;"
                    + $" it needs <Track on=\"{forgotten}\" .../>"));
            }
        }

        static string NameOf(XElement clip) => clip.Attribute("name")?.Value ?? "";
        static IEnumerable<string> ToldBy(XElement level) => level.Elements("Track").Attributes("on").Select(static on => on.Value);
    }

    /// <summary>Whether an element stands for a look that can be told something.</summary>
    private static bool Takes(AssetPlan plan, XElement piece, string parameter)
        => plan.Uses.Exists(u => u.Entry.Kind == "Template" && u.Entry.Name == piece.Name.LocalName
            && u.Markup?.Parameters.ContainsKey(parameter) == true);

    private static List<string> ViewsOf(ArchivePlan archive, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made)
        => [.. made.Where(m => m.Plan.Archive == archive && m.Asset is SceneObject o && o.Components.OfType<BackgroundView>().Any())
            .Select(static m => m.Plan.Entry.Path)];
}
