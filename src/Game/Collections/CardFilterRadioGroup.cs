/*
 * Turns a row of toggles into one card filter. A radio holds the predicate for its cards and
 * reports to its group when its toggle or predicate changes; the group then looks for the first
 * radio that is on, puts its predicate in force and announces it if the selection has moved. Both
 * SetRadioGroup and Init join the toggle to the group, whichever comes later.
 */
namespace Corvane.ZEP.Collections;

/// <summary>A choice of a group: the cards that it shows while it is on.</summary>
public partial class CardFilterRadio : Component
{
    [Authored] private CardFilterRadioGroup? m_radioGroup;

    private Toggle? m_toggle;

    public CardFilterPredicate? Predicate
    {
        get;
        set
        {
            field = value;
            UpdateParent();
        }
    }

    public bool IsSelected => m_toggle != null && m_toggle.IsOn;

    /// <summary>Either of the two may be created first.</summary>
    public void SetRadioGroup(CardFilterRadioGroup group)
    {
        m_radioGroup = group;
        if (m_toggle != null)
            m_toggle.Group = group.Group;
    }

    protected override void WhenCreated() => Init();

    /// <summary>
    /// An override calls this first: it sets Everything, which would wipe out a predicate set
    /// before.
    /// </summary>
    protected virtual void Init()
    {
        Predicate = CardFiltrer.Everything;
        m_toggle = Get<Toggle>();
        if (m_toggle == null)
            return;
        if (m_radioGroup != null)
            m_toggle.Group = m_radioGroup.Group;
        m_toggle.Changed += _ => UpdateParent();
    }

    private void UpdateParent()
    {
        if (m_radioGroup != null)
            m_radioGroup.UpdateFilter();
    }
}

/// <summary>Cards of a cost.</summary>
public sealed partial class CardCostFilterRadio : CardFilterRadio
{
    [Authored] private int m_value;

    /// <summary>And all that cost more.</summary>
    [Authored] private bool m_andMore;

    [Authored] private Text? m_text;

    protected override void Init()
    {
        base.Init();
        // With m_value 7, a card of cost 9 passes only if m_andMore is on.
        Predicate = card => m_andMore ? card.CardData!.CostAP >= m_value : card.CardData!.CostAP == m_value;
        if (m_text != null)
            m_text.Value = m_value.ToString(CultureInfo.InvariantCulture) + (m_andMore ? "+" : "");
    }
}

/// <summary>Filters by the one that is on.</summary>
public sealed partial class CardFilterRadioGroup : CardFiltrer
{
    private const int NONE = -1;

    /// <summary>Whether a click may turn the last one off.</summary>
    [Authored] private bool m_allowSwitchOff = true;

    [Authored] private List<CardFilterRadio> m_radios;

    /// <summary>
    /// Off until WhenCreated has joined the radios, so that their reports meanwhile change nothing.
    /// </summary>
    private bool m_propagateEvents;
    private int m_selectedRadioIndex = NONE;

    public ToggleGroup? Group => Get<ToggleGroup>();

    public void UpdateFilter()
    {
        if (!m_propagateEvents)
            return;
        int selected = m_radios.FindIndex(static r => r.IsSelected);
        // Begin and not the setter, since the event hangs on the index: a new predicate of the
        // same radio is taken over silently.
        Begin(selected == NONE ? Everything : m_radios[selected].Predicate ?? Everything);
        if (selected == m_selectedRadioIndex)
            return;
        m_selectedRadioIndex = selected;
        Announce();
    }

    protected override void WhenCreated()
    {
        if (Group.Is(out ToggleGroup? group))
            group.AllowsNone = m_allowSwitchOff;
        foreach (var radio in m_radios)
            radio.SetRadioGroup(this);
        m_propagateEvents = true;
        // Takes in what is already on; with no radio on, the index stays NONE and nothing is
        // announced.
        UpdateFilter();
    }
}
