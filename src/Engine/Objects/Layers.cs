namespace Engine;

/// <summary>The project's named layers: those that cameras choose by, and those that sort what is drawn.</summary>
public static class Layers
{
    private const string DEFAULT = "Default";

    private static string[] s_drawing = [DEFAULT], s_sorting = [DEFAULT];

    // By id, the place from the back.
    private static int[] s_places = [0];

    internal static IReadOnlyList<string> DrawingNames => s_drawing;
    internal static IReadOnlyList<string> SortingNames => s_sorting;

    /// <summary>The number of a drawing layer, also its bit in a camera's mask; -1 for an unknown name.</summary>
    public static int Drawing(string name) => Array.IndexOf(s_drawing, name);

    /// <summary>The id of a sorting layer; 0 is the default, -1 an unknown name.</summary>
    public static int Sorting(string name) => Array.IndexOf(s_sorting, name);

    public static string SortingName(int id) => id >= 0 && id < s_sorting.Length ? s_sorting[id] : "";

    /// <summary>How far in front a sorting layer lies.</summary>
    internal static int SortingPlace(int id) => id >= 0 && id < s_places.Length ? s_places[id] : s_places[0];

    /// <summary>Takes the names of both kinds, the sorting layers from back to front.</summary>
    internal static void Set(IEnumerable<string> drawing, IEnumerable<string> sorting)
    {
        s_drawing = [DEFAULT, .. drawing.Where(l => l != DEFAULT)];
        if (s_drawing.Length > 32)
            throw new ArgumentException("A camera's mask holds 32 layers.", nameof(drawing));
        List<string> order = [.. sorting];
        if (!order.Contains(DEFAULT))
            order.Insert(0, DEFAULT);
        s_sorting = [DEFAULT, .. order.Where(l => l != DEFAULT)];
        s_places = Array.ConvertAll(s_sorting, order.IndexOf);
    }
}
