namespace Engine;

/// <summary>The project's named layers: 32 for what cameras see, any number for what lies over what.</summary>
public static class Layers
{
    private static string[] s_drawing = ["Default"];
    private static string[] s_sorting = ["Default"];

    /// <summary>Names in order; the first is the default, 0.</summary>
    internal static void Define(IEnumerable<string> drawing, IEnumerable<string> sorting)
    {
        s_drawing = [.. drawing.Take(32)];
        s_sorting = [.. sorting];
    }

    /// <summary>A drawing layer's number; -1 for an unknown name.</summary>
    public static int Drawing(string name) => Array.IndexOf(s_drawing, name);

    /// <summary>A sorting layer's id; the default, 0, for an unknown name.</summary>
    public static int Sorting(string name) => Math.Max(0, Array.IndexOf(s_sorting, name));

    public static string SortingName(int id) => (uint)id < s_sorting.Length ? s_sorting[id] : "";
}
