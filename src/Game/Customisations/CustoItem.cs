using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Customisations;

/// <summary>A customisation to choose: a picture or a line. Its archive must be open while it is filled.</summary>
public sealed partial class CustoItem : Component
{
    private static readonly Colour s_unseen = new(0.29f, 0.247f, 0.525f);

    /// <summary>Of a place without anything in it.</summary>
    private static readonly Colour s_empty = new(1, 1, 1, 0.12f);

    [Authored] private Toggle m_toggle;
    [Authored] private Image? m_picture;
    [Authored] private Text? m_text;

    /// <summary>Seen on what the player hasn't won yet.</summary>
    [Authored] private SceneObject? m_lock;

    private Colour m_offColour;

    public event Action<CustoItem>? OnToggleChanged;

    public Toggle Toggle => m_toggle;

    /// <summary>None in a place that is only there to fill the page.</summary>
    public Customisation? Customisation { get; private set; }

    /// <param name="customisation">None leaves the place empty.</param>
    /// <param name="owned">Others are shown, but can't be chosen.</param>
    /// <param name="chosen">Whether it is the player's choice now.</param>
    public void SetInfo(Customisation? customisation, bool owned, bool chosen)
    {
        Customisation = customisation;
        m_toggle.OffColour = customisation == null ? s_empty : m_offColour;
        m_toggle.Interactable = customisation != null && owned;
        m_toggle.IsOn = customisation != null && owned && chosen;
        if (m_lock != null)
            m_lock.Active = customisation != null && !owned;
        if (m_picture != null)
        {
            m_picture.SceneObject.Active = customisation != null;
            m_picture.Sprite = customisation == null ? null : PictureOf(customisation)?.LoadImmediate(AssetBundleUtility.CustomisationBundle);
            m_picture.Colour = owned ? Colour.White : s_unseen;
        }
        if (m_text != null)
            m_text.Value = customisation.Is(out ChatDialogCustomisation? line) ? line.GetDisplayText() : "";
    }

    protected override void WhenCreated()
    {
        m_offColour = m_toggle.OffColour;
        m_toggle.Changed += _ => OnToggleChanged?.Invoke(this);
    }

    private static SpritePath? PictureOf(Customisation customisation)
    {
        if (customisation.Is(out PedestalCustomisation? pedestal))
            return pedestal.PreviewSpritePath;
        if (customisation.Is(out TrophyCustomisation? trophy))
            return trophy.PreviewSpritePath;
        return customisation.Is(out ChatEmoteCustomisation? emote) ? emote.PreviewSpritePath : null;
    }
}

/// <summary>The places for one kind of customisation. They are made when they are needed and kept.</summary>
internal sealed class CustoItems(CustoItem template, LayoutGroup parent, ToggleGroup? group, Action<CustoItem> changed)
{
    private readonly List<CustoItem> m_items = [];

    /// <summary>What is chosen, in the order in which it is shown.</summary>
    public IEnumerable<Customisation> Chosen => m_items.Where(i => i.Toggle.IsOn && i.Customisation != null).Select(i => i.Customisation!);

    /// <param name="owned">What can be chosen.</param>
    /// <param name="locked">What is shown behind it.</param>
    /// <param name="leastRows">So many rows are there in any case, unless there is nothing at all.</param>
    /// <param name="chosen">The numbers of the player's choice.</param>
    /// <returns>Whether there is anything to see.</returns>
    public bool Fill<T>(IReadOnlyList<T> owned, IReadOnlyList<T> locked, int leastRows, ICollection<uint> chosen) where T : Customisation
    {
        int columns = parent.Is(out Grid? grid) ? grid.Count : 1, count = owned.Count + locked.Count;
        int places = count == 0 ? 0 : Math.Max((count + columns - 1) / columns, leastRows) * columns;
        while (m_items.Count < places)
            m_items.Add(Make());
        for (int i = 0; i < m_items.Count; i++)
        {
            var item = m_items[i];
            item.SceneObject.Active = i < places;
            bool isOwned = i < owned.Count;
            var shown = isOwned ? owned[i] : i < count ? locked[i - owned.Count] : null;
            item.SetInfo(shown, isOwned, shown != null && chosen.Contains(shown.Id.Value));
        }
        return places > 0;
    }

    private CustoItem Make()
    {
        var item = template.Copy(parent.Transform);
        item.SceneObject.Active = true;
        if (group != null)
            item.Toggle.Group = group;
        item.OnToggleChanged += changed;
        return item;
    }
}
