using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Finds buttons and texts of menus that lie outside of the window, where nobody can press or read them.</summary>
internal static class ReachCheck
{
    private const string MENUS = "ui/menus/";

    // As canvases measure it; see Canvas.Reference.
    private static readonly Rect s_window = new(-1366, -768, 2732, 1536);

    private const int SMALLEST = 16;

    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, IReadOnlyDictionary<Component, XElement[]> written, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            // What doesn't fill the window is placed by somebody else.
            if (plan.Archive.Name.StartsWith(MENUS, StringComparison.Ordinal) && asset is SceneObject { Transform: RectTransform { AnchorMin: { X: 0, Y: 0 }, AnchorMax: { X: 1, Y: 1 } } root })
                Check(root, s_window, s_window);
        }

        void Check(RectTransform at, Rect place, Rect above)
        {
            bool isEmpty = place is { Width: <= 0 } or { Height: <= 0 };
            if (at.SceneObject.Components.Find(static c => c is Button or Toggle or DropDown or Slider) is { } control && (isEmpty || !place.Overlaps(s_window)))
            {
                var told = written[control][^1];
                report(ContentProblem.At((XObject?)told.Attribute(isEmpty ? "size" : "at") ?? told, $"Nobody can press '{at.SceneObject.Name}': it {(isEmpty ? "has no size" : "lies outside of the window")}"));
                return;
            }
            if (at.SceneObject.Components.OfType<Text>().FirstOrDefault() is { } text && written.TryGetValue(text, out var writing))
            {
                if (text is { BestFit: false, FontSize: < SMALLEST })
                    report(ContentProblem.At((XObject?)writing[^1].Attribute("fontSize") ?? writing[^1], $"Nobody can read letters of the size {text.FontSize}; the smallest have {SMALLEST}"));
                else if (!isEmpty && at.SceneObject.Active && !place.Overlaps(s_window) && above.Overlaps(s_window))
                    report(ContentProblem.At((XObject?)writing[^1].Attribute("at") ?? writing[^1], $"Nobody can read '{at.SceneObject.Name}': it lies outside of the window"));
            }
            // These have places of their own for what lies in them.
            if (at.SceneObject.Components.Exists(static c => c is LayoutGroup or ScrollView))
                return;
            for (int i = 0; i < at.Count; i++)
            {
                if (at[i] is RectTransform below)
                    Check(below, PlaceOf(below, place), place);
            }
        }
    }

    private static Rect PlaceOf(RectTransform rect, Rect above)
    {
        var anchors = rect.AnchorMax - rect.AnchorMin;
        var size = above.Size * anchors + rect.SizeDelta;
        var corner = above.Min + above.Size * (rect.AnchorMin + anchors * rect.Pivot) + rect.AnchoredPosition - size * rect.Pivot;
        return new(corner.X, corner.Y, size.X, size.Y);
    }
}
