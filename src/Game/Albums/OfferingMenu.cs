/*
 * Drives the row of tabs and the counters on them. When created it links each tab to its kind,
 * finds the tab's counter, and hides tabs whose kind has no sheets. Turning a tab on raises
 * OnSelectionChanged, while state changes in the offerings manager lead back to RefreshCounter,
 * which counts anew.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Albums;

/// <summary>The album's tabs, one for each kind, with the number of those that are new.</summary>
public sealed partial class OfferingMenu : Component
{
    private const int MOST = 99;

    [Authored] private ToggleAnimated m_btnStory, m_btnPuzzle, m_btnBooks, m_btnVideo, m_btnTreasure, m_btnQuennel, m_btnQuest;

    private readonly Dictionary<OfferingType, Counter> m_counters = [];

    public event Action<OfferingType>? OnSelectionChanged;

    private IEnumerable<(OfferingType Type, ToggleAnimated Tab)> Tabs =>
    [
        (OfferingType.Story, m_btnStory), (OfferingType.Puzzle, m_btnPuzzle), (OfferingType.Book, m_btnBooks), (OfferingType.Video, m_btnVideo),
        (OfferingType.Treasure, m_btnTreasure), (OfferingType.Quennel, m_btnQuennel), (OfferingType.Quest, m_btnQuest),
    ];

    /// <summary>
    /// Throws for a kind that is missing from Tabs, so a new kind needs an entry there.
    /// </summary>
    public void Select(OfferingType type) => Tabs.First(t => t.Type == type).Tab.IsOn = true;

    public void RefreshCounter(OfferingType type)
    {
        // Does nothing for a kind whose counter isn't registered, as before WhenCreated has run.
        if (m_counters.TryGetValue(type, out var counter))
            counter.SetValue(ZepMain.OfferingsManager.CountNewlyOwnedOfType(type));
    }

    protected override void WhenCreated()
    {
        foreach (var (type, tab) in Tabs)
        {
            tab.OnToggleReallyChanged += on =>
            {
                // Moving from one tab to another turns one off and one on; only the latter is
                // reported.
                if (on)
                    OnSelectionChanged?.Invoke(type);
            };
            var counters = new List<Counter>();
            // Inactive objects are searched too, since a counter may be hidden. A tab without any
            // counter fails on the next line.
            tab.SceneObject.AllBelow(counters, inactive: true);
            counters[0].Initialize(MOST, valueToHide: 0);
            m_counters[type] = counters[0];
            tab.SceneObject.Active = ZepMain.OfferingsManager.GetSheets(type).Count > 0;
            // Works only once the counter is in m_counters.
            RefreshCounter(type);
        }
        ZepMain.OfferingsManager.OnOfferingStateChanged += OnOfferingStateChanged;
    }

    /// <summary>
    /// The manager would otherwise keep calling a destroyed menu.
    /// </summary>
    protected override void WhenDestroyed() => ZepMain.OfferingsManager.OnOfferingStateChanged -= OnOfferingStateChanged;

    private void OnOfferingStateChanged(OfferingId id, OfferingStatus status)
    {
        if (ZepMain.OfferingsManager.Get(id) is { } offering)
            RefreshCounter(offering.Type);
    }
}
