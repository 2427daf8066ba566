/*
 * Lets the player leaf through the dungeons one at a time, with the chosen one's card progress.
 * Initialize has to come first and needs at least one dungeon, since Refresh reads the current
 * one. The arrows change SelectedIndex through GotoNextDungeon, and Refresh then replaces the
 * shown item with a copy of that dungeon's template. CopyInto, at the end, serves as the common
 * way to put such copies in place.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>One dungeon at a time, with arrows to the others.</summary>
public sealed partial class DungeonSelectionUI : AnimatedMenu
{
    [Authored] private Button m_enterButton, m_previousButton, m_nextButton;
    [Authored] private Transform m_dungeonsDummy;

    private readonly List<DungeonConfigAsset> m_dungeons = [];
    private IDungeonCardCounter? m_cardCounter;
    private int m_selectedIndex;

    [Authored] public event Action? OnMenuOpen;

    public event Action<DungeonConfigAsset>? OnProgressionClick;

    public Action<DungeonConfigAsset>? OnEnterClick { get; set; }
    public Action<DungeonConfigAsset>? OnDungeonChanged { get; set; }

    public int SelectedIndex
    {
        get => m_selectedIndex;
        // Holds the index inside the list: a search that found nothing gives -1 and becomes 0. The
        // inner Math.Max keeps the upper bound from falling below 0 on an empty list, where
        // Math.Clamp would throw.
        set => m_selectedIndex = Math.Clamp(value, 0, Math.Max(0, m_dungeons.Count - 1));
    }

    /// <summary>
    /// Throws while the list is empty.
    /// </summary>
    public DungeonConfigAsset CurrentDungeonAsset => m_dungeons[m_selectedIndex];

    public void Initialize(IEnumerable<DungeonConfigAsset> dungeons, DungeonId selectedDungeon, IDungeonCardCounter cardCounter)
    {
        m_cardCounter = cardCounter;
        m_dungeons.Clear();
        m_dungeons.AddRange(dungeons);
        SelectedIndex = m_dungeons.FindIndex(d => d.Id == selectedDungeon);
        Refresh();
    }

    public void GotoNextDungeon(int offset)
    {
        // A step past either end stays there: with 3 dungeons, index 2 plus 1 is still 2. The item
        // is built again and OnDungeonChanged raised even so.
        SelectedIndex += offset;
        Refresh();
        OnDungeonChanged?.Invoke(CurrentDungeonAsset);
    }

    public override void OnOpenAnimationComplete()
    {
        base.OnOpenAnimationComplete();
        OnMenuOpen?.Invoke();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_enterButton.Click += () => OnEnterClick?.Invoke(CurrentDungeonAsset);
        m_previousButton.Click += () => GotoNextDungeon(-1);
        m_nextButton.Click += () => GotoNextDungeon(1);
    }

    private void Refresh()
    {
        m_previousButton.SceneObject.Active = SelectedIndex > 0;
        m_nextButton.SceneObject.Active = SelectedIndex < m_dungeons.Count - 1;
        m_dungeonsDummy.DestroyChildren();
        // Held in a local, so the item's click reports the dungeon it was built for.
        var dungeon = CurrentDungeonAsset;
        var template = dungeon.LoadDungeonItemImmediate<DungeonItem>();
        // The arrows are already set by now, so the player can still move on from a dungeon whose
        // place stays empty.
        if (template == null)
        {
            EngineLog.Error($"The dungeon {dungeon.Name} has no item for the list.");
            return;
        }
        var item = template.CopyInto(m_dungeonsDummy);
        item.Initialize(i18n.DisplayedName(dungeon.Id), m_cardCounter!.GetOwnedCardCountFor(dungeon), m_cardCounter.MaxCardByDungeon);
        item.OnProgressionClick += () => OnProgressionClick?.Invoke(dungeon);
    }
}

/// <summary>A dungeon from outside.</summary>
public sealed partial class DungeonItem : Component
{
    [Authored] private Text m_dungeonNameText;
    [Authored] private Button m_progressionButton;
    [Authored] private DungeonCardProgression m_cardProgression;

    public event Action? OnProgressionClick;

    public void Initialize(string name, int ownedCardCount, int maxCardCount)
    {
        m_dungeonNameText.Value = name.ToUpper(CultureInfo.InvariantCulture);
        m_cardProgression.SetInfo(ownedCardCount, maxCardCount);
    }

    protected override void WhenCreated() => m_progressionButton.Click += () => OnProgressionClick?.Invoke();
}

/// <summary>
/// Shared by the room menus and the dungeon list; the copy is activated because a template may
/// itself be kept inactive.
/// </summary>
internal static class DungeonTemplates
{
    /// <summary>A copy that lies right on its place, whatever the template says.</summary>
    public static T CopyInto<T>(this T template, Transform place) where T : Component
    {
        var copy = template.Copy(place);
        (copy.Transform.LocalPosition, copy.Transform.LocalRotation, copy.Transform.LocalScale) = (default, Quaternion.Identity, Vector3.One);
        copy.SceneObject.Active = true;
        return copy;
    }
}
