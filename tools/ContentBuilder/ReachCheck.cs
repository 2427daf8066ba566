/*
 * Walks the tree of each menu that stretches over its whole parent and reports controls and texts
 * that can't be used. Run starts Check at the root with the window as its place; Check hands each
 * child the rectangle that PlaceOf works out from its parent's, so places are known only from the
 * top down. Tell turns a finding into a problem at the XML that wrote the component.
 */
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Finds buttons and texts of menus that lie outside of the window, where nobody can press or read them.</summary>
internal static class ReachCheck
{
    private const string MENUS = "ui/menus/";

    // As canvases measure it; see Canvas.Reference.
    private static readonly Rect s_window = new(-1366, -768, 2732, 1536);

    private const int SMALLEST = 16;

    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, IReadOnlyDictionary<Component, XElement[]> written,
        Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            // What doesn't fill the window is placed by somebody else.
            if (plan.Archive.Name.StartsWith(MENUS, StringComparison.Ordinal)
                && asset is SceneObject { Transform: RectTransform { AnchorMin: { X: 0, Y: 0 }, AnchorMax: { X: 1, Y: 1 } } root })
            {
                Check(root, s_window, s_window);
            }
        }

        void Check(RectTransform at, Rect place, Rect above)
        {
            string name = at.SceneObject.Name;
            bool isEmpty = place is { Width: <= 0 } or { Height: <= 0 }, isOutside = !place.Overlaps(s_window);
            var control = at.SceneObject.Components.Find(static c => c is Button or Toggle or DropDown or Slider);
            if (control != null && (isEmpty || isOutside))
            {
                // A control found here must have an entry in written; texts without one are passed
                // over.
                Tell(written[control][^1], isEmpty ? "size" : "at",
                    $"Nobody can press '{name}': it {(isEmpty ? "has no size" : "lies outside of the window")}");
                // Ends this branch, so a control's own label isn't reported as well.
                return;
            }
            if (at.SceneObject.Components.OfType<Text>().FirstOrDefault() is { } text && written.TryGetValue(text, out var writing))
            {
                // Size 15 is reported, 16 passes. A text outside counts only if its parent touches
                // the window, so a panel parked outside doesn't bring up its texts.
                if (text is { BestFit: false, FontSize: < SMALLEST })
                    Tell(writing[^1], "fontSize", $"Nobody can read letters of the size {text.FontSize}; the smallest have {SMALLEST}");
                else if (!isEmpty && isOutside && at.SceneObject.Active && above.Overlaps(s_window))
                    Tell(writing[^1], "at", $"Nobody can read '{name}': it lies outside of the window");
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

        // Without that attribute, the problem points at the element.
        void Tell(XElement at, string member, string text) => report(ContentProblem.At((XObject?)at.Attribute(member) ?? at, text));
    }

    /// <summary>
    /// Anchors are fractions of the parent. In the window, anchors and pivot of 0.5, width 200 and
    /// x 1500 give a left edge of -1366 + 1366 + 1500 - 100 = 1400, beyond 1366.
    /// </summary>
    private static Rect PlaceOf(RectTransform rect, Rect above)
    {
        var anchors = rect.AnchorMax - rect.AnchorMin;
        var size = above.Size * anchors + rect.SizeDelta;
        var corner = above.Min + above.Size * (rect.AnchorMin + anchors * rect.Pivot) + rect.AnchoredPosition - size * rect.Pivot;
        return new(corner.X, corner.Y, size.X, size.Y);
    }
}
