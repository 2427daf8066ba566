/*
 * Shows small icons for what a creature or relic can do. Shared icons are counted by type and take
 * turns in the Display routine, while standing ones each appear once and stay until removed. Add
 * and Remove steer the routine through m_forceSwitchToItem, and m_displayedItem tells them which
 * icon is on show. An icon on view isn't destroyed at once: it is marked as Invalidated, and the
 * end of its fade-out destroys it.
 */
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A sign of something that a creature or relic can do.</summary>
public sealed partial class SummonCapacity : Component
{
    [Authored] private List<TintedSpriteRenderer> m_spriteRendererList = [];

    /// <summary>
    /// The colour last set, also in the middle of a fade; the next fade starts from it.
    /// </summary>
    private Colour m_baseColor;

    /// <summary>It goes as soon as it can't be seen any more.</summary>
    public bool Invalidated { get; set; }

    public void Initialize(Colour baseColor, Colour colorModifier, int sortingOrder, int sortingLayer)
    {
        foreach (var renderer in m_spriteRendererList)
            renderer.SortingLayerID = sortingLayer;
        SetColor(baseColor);
        SetColorModifier(colorModifier);
        SetSortingOrder(sortingOrder);
    }

    public int FadeIn(Colour color, float duration) => Fade(color, duration);

    /// <summary>
    /// Invalidated is read when the fade ends, not when it starts, so an icon that is removed while
    /// already fading out is destroyed too.
    /// </summary>
    public int FadeOut(Colour color, float duration) => Fade(color, duration, () =>
    {
        if (Invalidated)
            SceneObject.Destroy();
    });

    public void SetColor(Colour color)
    {
        m_baseColor = color;
        foreach (var renderer in m_spriteRendererList)
            renderer.Color = color;
    }

    public void SetColorModifier(Colour color) => m_spriteRendererList.ForEach(r => r.ColorModifier = color);

    public void SetSortingOrder(int order) => m_spriteRendererList.ForEach(r => r.SortingOrder = order);

    /// <summary>
    /// Returns the tween's id. The starting colour is copied first, because each step overwrites
    /// m_baseColor through SetColor.
    /// </summary>
    private int Fade(Colour to, float duration, Action? done = null)
    {
        var from = m_baseColor;
        return Tween.Value(SceneObject, 0, 1, duration, t => SetColor(Colour.Lerp(from, to, t)), new() { Done = done });
    }
}

/// <summary>
/// Signs beside a creature or relic. What always holds has a place of its own; all others share one, where each is seen for a while in turn.
/// </summary>
public sealed partial class SummonCapacitiesContainer : Component
{
    private static readonly Colour s_clear = new(1, 1, 1, 0);

    [Authored] private float m_fadeInDuration = 0.2f;
    [Authored] private float m_fadeOutDuration = 0.2f;
    [Authored] private float m_switchIdleDuration = 1;

    /// <summary>Before all figures, behind the numbers.</summary>
    [Authored] private int m_order = 17;

    private readonly List<SummonCapacity> m_displayList = [];
    /// <summary>
    /// One icon for each type, with the number of ids that stand behind it.
    /// </summary>
    private readonly Dictionary<TriggerableCapacityType, Counted> m_capacityTypeToValue = [];
    private readonly Dictionary<int, TriggerableCapacityType> m_uniqueIdToCapacityType = [];
    private readonly Dictionary<Standing, Counted> m_standing = [];
    private Colour m_colorModifier = Colour.White;
    private int m_sortingOrder, m_sortingLayer;
    /// <summary>
    /// The first is on show until its fade-out is over. The second is a request to Display: it cuts
    /// the present turn short and is cleared once taken up.
    /// </summary>
    private SummonCapacity? m_displayedItem, m_forceSwitchToItem;
    private Routine m_displayCoroutine;

    private enum Standing { Resistance, BodyGuard, Protection, Silenced, HitLimit }

    public void Add(int uniqueId, TriggerableCapacityType capacityType, SceneObject template)
    {
        // An id may count only once, or the count would no longer match the ids and the icon would
        // outlive its last Remove.
        if (m_uniqueIdToCapacityType.ContainsKey(uniqueId))
        {
            EngineLog.Warning($"SummonCapacitiesContainer: tried to add capacity with UniqueId {uniqueId} of type {capacityType} at least twice.");
            return;
        }
        if (m_capacityTypeToValue.TryGetValue(capacityType, out var known))
        {
            // Ids 5 and 8 of one type share an icon with a count of 2. Removing 5 leaves it at 1
            // and the icon stays; removing 8 takes it away.
            known.Count++;
        }
        else if (Create(template, capacityType.ToString()) is var icon && icon != null)
        {
            m_capacityTypeToValue.Add(capacityType, new(icon));
            m_displayList.Add(icon);
            // Has to be set before the routine starts: Display reads it first and ends at once if
            // it is null. A running routine breaks off its wait and shows the new icon next.
            m_forceSwitchToItem = icon;
            if (!m_displayCoroutine.Running)
                m_displayCoroutine = Run(Display());
        }
        else
        {
            // Without an icon the id isn't recorded, so a later Remove of it only logs a warning.
            return;
        }
        m_uniqueIdToCapacityType.Add(uniqueId, capacityType);
    }

    public void Remove(int uniqueId)
    {
        if (!m_uniqueIdToCapacityType.Remove(uniqueId, out var type) || !m_capacityTypeToValue.TryGetValue(type, out var value))
        {
            EngineLog.Warning($"SummonCapacitiesContainer: tried to remove a capacity {uniqueId} but it was not added.");
            return;
        }
        if (--value.Count > 0)
            return;
        m_capacityTypeToValue.Remove(type);
        value.Icon.Invalidated = true;
        // Must be found while the icon is still in the list, as After goes by its index. With A,
        // B, C and B leaving, it gives C, so the round goes on instead of starting over at A.
        var next = After(value.Icon);
        m_displayList.Remove(value.Icon);
        // The one on show fades out first.
        if (m_displayedItem == value.Icon)
        {
            // An icon that was alone is its own successor. Null then lets Display find the list
            // empty after the fade and end.
            m_forceSwitchToItem = next == value.Icon ? null : next;
            return;
        }
        // The icon may be waiting for its turn; without this Display would go on to show a
        // destroyed object.
        if (m_forceSwitchToItem == value.Icon)
            m_forceSwitchToItem = null;
        // It isn't on show, so there is nothing to fade.
        value.Icon.SceneObject.Destroy();
    }

    /// <summary>What the signs stand for that share a place.</summary>
    public IReadOnlyCollection<TriggerableCapacityType> Types => m_capacityTypeToValue.Keys;

    /// <summary>Whether one of the signs is seen there.</summary>
    public bool Covers(Vector3 point)
    {
        const float HALF = 0.3f;
        // Shared icons count only while on show, standing ones at any time. Distance is flat and
        // compared as squares: 0.2 across and 0.2 up gives 0.08, below 0.09, and is a hit; 0.3 and
        // 0.1 give 0.10 and miss.
        return Icons().Any(i => (i == m_displayedItem || !m_displayList.Contains(i)) && Flat(i.Transform.Position - point).LengthSquared() < HALF * HALF);

        static Vector2 Flat(Vector3 way) => new(way.X, way.Y);
    }

    public bool TryGetCapacityType(int uniqueId, out TriggerableCapacityType type) => m_uniqueIdToCapacityType.TryGetValue(uniqueId, out type);

    public void AddResistance(SceneObject template) => Add(Standing.Resistance, template);
    public void AddBodyGuard(SceneObject template) => Add(Standing.BodyGuard, template);
    public void AddProtection(SceneObject template) => Add(Standing.Protection, template);
    public void AddSilenced(SceneObject template) => Add(Standing.Silenced, template);
    public void AddHitLimit(SceneObject template) => Add(Standing.HitLimit, template);
    public void RemoveResistance() => Remove(Standing.Resistance);
    public void RemoveBodyGuard() => Remove(Standing.BodyGuard);
    public void RemoveProtection() => Remove(Standing.Protection);
    public void RemoveHitLimit() => Remove(Standing.HitLimit);

    public void SetColorModifier(Colour color)
    {
        if (m_colorModifier == color)
            return;
        m_colorModifier = color;
        foreach (var icon in Icons())
            icon.SetColorModifier(color);
    }

    /// <summary>
    /// Keeps the tint and replaces only its alpha.
    /// </summary>
    public void SetAlpha(float alpha) => SetColorModifier(m_colorModifier.WithAlpha(alpha));

    public void SetSortingOrder(int order)
    {
        m_sortingOrder = order;
        // Create uses the same sum, so icons that come later get the same order. With m_order at
        // 17, an order of 1 gives 18.
        foreach (var icon in Icons())
            icon.SetSortingOrder(m_order + order);
    }

    /// <summary>For signs that are still to come.</summary>
    public void SetSortingLayerId(int layer) => m_sortingLayer = layer;

    /// <summary>
    /// Removed icons are no longer in here, so one that is fading out gets no further tint or
    /// order.
    /// </summary>
    private IEnumerable<SummonCapacity> Icons() => m_displayList.Concat(m_standing.Values.Select(v => v.Icon));

    /// <summary>
    /// Not counted, unlike the shared icons: a second Add of the same kind does nothing, and a
    /// single Remove ends it.
    /// </summary>
    private void Add(Standing kind, SceneObject template)
    {
        var icon = m_standing.ContainsKey(kind) ? null : Create(template, kind.ToString());
        if (icon == null)
            return;
        m_standing.Add(kind, new(icon));
        icon.FadeIn(Colour.White, m_fadeInDuration);
    }

    private void Remove(Standing kind)
    {
        if (!m_standing.Remove(kind, out var value))
            return;
        // Marked before the fade, whose end checks it. The kind is already out of the dictionary,
        // so it can be added again meanwhile and gets a new icon.
        value.Icon.Invalidated = true;
        value.Icon.FadeOut(s_clear, m_fadeOutDuration);
    }

    private SummonCapacity? Create(SceneObject template, string called)
    {
        var made = template.Copy(Transform);
        var icon = made.Get<SummonCapacity>();
        // The component can only be looked for on the copy, so a copy without it has to be
        // destroyed again.
        if (icon == null)
        {
            EngineLog.Warning($"SummonCapacitiesContainer: prefab for {called} does not contain a sprite renderer.");
            made.Destroy();
            return null;
        }
        // Starts transparent, so that it can fade in from nothing.
        icon.Initialize(s_clear, m_colorModifier, m_order + m_sortingOrder, m_sortingLayer);
        return icon;
    }

    /// <summary>The one whose turn comes after it; itself if it is alone.</summary>
    private SummonCapacity After(SummonCapacity icon) => m_displayList[(m_displayList.IndexOf(icon) + 1) % m_displayList.Count];

    /// <summary>
    /// Runs one turn per pass: fade in, wait, fade out, choose the next. It ends when no icon is
    /// left, and the next new type starts it again.
    /// </summary>
    private IEnumerator Display()
    {
        var shown = m_forceSwitchToItem;
        m_forceSwitchToItem = null;
        while (shown != null)
        {
            m_displayedItem = shown;
            shown.FadeIn(Colour.White, m_fadeInDuration);
            // By default a turn lasts 0.2 + 1 seconds before the fade-out. A lone icon stays on
            // without limit; removal or a request ends the wait in either case.
            for (float time = 0; !shown.Invalidated && m_forceSwitchToItem == null && (time < m_fadeInDuration + m_switchIdleDuration || m_displayList.Count < 2);
                time += Clock.Delta)
                yield return null;
            shown.FadeOut(s_clear, m_fadeOutDuration);
            yield return Waitable.Seconds(m_fadeOutDuration);
            // Only now, since signs come and go meanwhile.
            shown = m_forceSwitchToItem != null ? m_forceSwitchToItem : m_displayList.Contains(shown) ? After(shown) : m_displayList.FirstOrDefault();
            // The request is used up. Left in place, it would end the next wait at once.
            m_forceSwitchToItem = null;
        }
        m_displayedItem = null;
    }

    /// <summary>
    /// The count starts at 1 for the Add that made the icon. Standing icons use only the Icon.
    /// </summary>
    private sealed class Counted(SummonCapacity icon)
    {
        public SummonCapacity Icon { get; } = icon;
        public int Count { get; set; } = 1;
    }
}
