/*
 * Shows the two pages of customisations and reports what the player toggles on them. CustoUI calls
 * SetInfo with what is owned, locked and chosen; the page has its CustoItems fill the places and
 * then reads the selection back from them. IsSettingInfos is on meanwhile, because filling sets
 * toggles too. Afterwards a toggle by the player raises an event, with a single customisation or
 * null on the pedestal page and with the whole list on the dialog page. Open and Close share one
 * fade, so a page can be turned round halfway.
 */
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Customisations;

/// <summary>One of the two pages of customisations, which give way to each other.</summary>
public abstract partial class CustoWindow : Component
{
    [Authored] private CanvasGroup m_canvasGroup;

    /// <summary>
    /// The first fade sets its own starting value; later ones start from the present alpha, so a
    /// switch back in mid-fade doesn't jump.
    /// </summary>
    private bool m_firstTimeAnimated = true;

    public CanvasGroup CanvasGroup => m_canvasGroup;

    /// <summary>While it is filled nobody chooses anything.</summary>
    protected bool IsSettingInfos { get; set; }

    public void Open(float duration, float delay)
    {
        SceneObject.Active = true;
        Fade(0, 1, duration, new() { Delay = delay });
    }

    /// <summary>
    /// The page stays active until the fade has ended, or it would vanish at once.
    /// </summary>
    public void Close(float duration, float delay) => Fade(1, 0, duration, new() { Delay = delay, Done = () => SceneObject.Active = false });

    private void Fade(float first, float alpha, float duration, TweenOptions options)
    {
        if (m_firstTimeAnimated)
            m_canvasGroup.Alpha = first;
        m_firstTimeAnimated = false;
        // Changes at the start of the fade, so a page on its way out no longer catches the
        // pointer.
        m_canvasGroup.BlocksPointer = alpha > 0;
        // An opposite fade still running would write to the same alpha.
        Tween.CancelAll(SceneObject);
        Tween.Value(SceneObject, m_canvasGroup.Alpha, alpha, duration, a => m_canvasGroup.Alpha = a, options);
    }
}

/// <summary>A pedestal and a trophy, one of each.</summary>
public sealed partial class PedestalWindow : CustoWindow
{
    /// <summary>
    /// The least rows shown, filled up with empty places. In a grid of 4 columns, 6 trophies need 2
    /// rows, but 3 rows are shown: 12 places, 6 of them empty.
    /// </summary>
    private const int PEDESTAL_ROWS = 5, TROPHY_ROWS = 3;

    [Authored] private CustoItem m_pedestalTemplate, m_trophyTemplate;
    [Authored] private Grid m_pedestalLayout, m_trophyLayout;
    [Authored] private ToggleGroup m_pedestalToggleGroup, m_trophyToggleGroup;
    [Authored] private SceneObject m_pedestalTextEmpty, m_trophyTextEmpty;

    /// <summary>How many of all the player has.</summary>
    [Authored] private Text m_pedestalCountText, m_trophyCountText;

    private CustoItems? m_pedestals, m_trophies;

    /// <summary>None when the player has taken his choice back; so for the next.</summary>
    public event Action<PedestalCustomisation?>? OnPedestalSelected;

    public event Action<TrophyCustomisation?>? OnTrophySelected;

    public PedestalCustomisation? SelectedPedestal { get; private set; }

    public TrophyCustomisation? SelectedTrophy { get; private set; }

    public void SetInfo(CustoChoice<PedestalCustomisation> pedestals, CustoChoice<TrophyCustomisation> trophies)
    {
        IsSettingInfos = true;
        // Made once and kept, since each place gets its handler when it is made. Later calls only
        // fill the places anew.
        m_pedestals ??= new(m_pedestalTemplate, m_pedestalLayout, m_pedestalToggleGroup, OnPedestalToggled);
        m_trophies ??= new(m_trophyTemplate, m_trophyLayout, m_trophyToggleGroup, OnTrophyToggled);
        m_pedestalTextEmpty.Active = !m_pedestals.Fill(pedestals.Owned, pedestals.Locked, PEDESTAL_ROWS, pedestals.Chosen);
        m_trophyTextEmpty.Active = !m_trophies.Fill(trophies.Owned, trophies.Locked, TROPHY_ROWS, trophies.Chosen);
        m_pedestalCountText.Value = pedestals.Count;
        m_trophyCountText.Value = trophies.Count;
        // The handlers were silent during the filling, so the selection is read from the toggles
        // here. It is null if the stored choice isn't among those owned, as locked places are
        // never on.
        SelectedPedestal = m_pedestals.Chosen.OfType<PedestalCustomisation>().FirstOrDefault();
        SelectedTrophy = m_trophies.Chosen.OfType<TrophyCustomisation>().FirstOrDefault();
        IsSettingInfos = false;
    }

    /// <summary>
    /// The templates are only copied from and stay hidden; each copy is made active on its own.
    /// </summary>
    protected override void WhenCreated() => m_pedestalTemplate.SceneObject.Active = m_trophyTemplate.SceneObject.Active = false;

    private void OnPedestalToggled(CustoItem item)
    {
        // Going from one pedestal to another raises two changes, of which the one coming on is
        // reported.
        if (!IsNews(item, m_pedestalToggleGroup))
            return;
        SelectedPedestal = item.Toggle.IsOn ? (PedestalCustomisation)item.Customisation! : null;
        OnPedestalSelected?.Invoke(SelectedPedestal);
    }

    private void OnTrophyToggled(CustoItem item)
    {
        if (!IsNews(item, m_trophyToggleGroup))
            return;
        SelectedTrophy = item.Toggle.IsOn ? (TrophyCustomisation)item.Customisation! : null;
        OnTrophySelected?.Invoke(SelectedTrophy);
    }

    /// <summary>One that goes off because another came on says nothing new.</summary>
    private bool IsNews(CustoItem item, ToggleGroup group) => !IsSettingInfos && (item.Toggle.IsOn || group.Current == null);
}

/// <summary>What the player can say in a fight, and the faces that he can make.</summary>
public sealed partial class DialogWindow : CustoWindow
{
    /// <summary>
    /// In a single column, two owned lines still give 7 places, 5 of them empty.
    /// </summary>
    private const int DIALOG_ROWS = 7;

    [Authored] private CustoItem m_dialogTemplate, m_emoteTemplate;
    [Authored] private LineGroup m_dialogLayout;
    [Authored] private Grid m_emoteLayout;
    [Authored] private SceneObject m_dialogTextEmpty, m_emoteTextEmpty;
    [Authored] private Text m_dialogCountText, m_emoteCountText;
    [Authored] private Colour m_wrongCountColor = Colour.White;

    /// <summary>The god says what was chosen last.</summary>
    [Authored] private SceneObject m_sample;
    [Authored] private Text m_sampleText;

    private CustoItems? m_dialogs, m_emotes;

    public event Action<IReadOnlyList<ChatDialogCustomisation>>? OnDialogsListChanged;
    public event Action<IReadOnlyList<ChatEmoteCustomisation>>? OnEmotesListChanged;

    /// <summary>How many are to be chosen: all places, or as many as the player has.</summary>
    public int DialogsCount { get; private set; }

    public int EmotesCount { get; private set; }

    public int DialogsSelectedCount => Dialogs.Count;

    public int EmotesSelectedCount => Emotes.Count;

    /// <summary>
    /// Built anew at each reading, in the order shown, which decides the slot that each line gets
    /// in CustoUI. Empty before the first SetInfo.
    /// </summary>
    private IReadOnlyList<ChatDialogCustomisation> Dialogs => [.. m_dialogs?.Chosen.Cast<ChatDialogCustomisation>() ?? []];

    private IReadOnlyList<ChatEmoteCustomisation> Emotes => [.. m_emotes?.Chosen.Cast<ChatEmoteCustomisation>() ?? []];

    public void SetInfo(CustoChoice<ChatEmoteCustomisation> emotes, CustoChoice<ChatDialogCustomisation> dialogs)
    {
        IsSettingInfos = true;
        m_dialogs ??= new(m_dialogTemplate, m_dialogLayout, null, OnDialogToggled);
        m_emotes ??= new(m_emoteTemplate, m_emoteLayout, null, OnEmoteToggled);
        // Emotes have no least number of rows, and locked ones are shown behind the owned.
        m_emoteTextEmpty.Active = !m_emotes.Fill(emotes.Owned, emotes.Locked, 0, emotes.Chosen);
        // Locked lines are left out: the player sees just those he owns.
        m_dialogTextEmpty.Active = !m_dialogs.Fill(dialogs.Owned, [], DIALOG_ROWS, dialogs.Chosen);
        (DialogsCount, EmotesCount) = (Math.Min(CustomisationSlots.DIALOG_SLOTS.Length, dialogs.Owned.Count), Math.Min(CustomisationSlots.EMOTE_SLOTS.Length, emotes.Owned.Count));
        // Follows the filling and the counts above, as it reads the toggles and ShowCounts
        // compares with the numbers wanted.
        Say(Dialogs.FirstOrDefault());
        ShowCounts();
        IsSettingInfos = false;
    }

    protected override void WhenCreated() => m_dialogTemplate.SceneObject.Active = m_emoteTemplate.SceneObject.Active = false;

    protected override void WhenEnabled() => m_sample.Active = true;

    protected override void WhenDisabled()
    {
        // The sample may be gone before the page is disabled.
        if (m_sample != null)
            m_sample.Active = false;
    }

    private void OnDialogToggled(CustoItem item)
    {
        if (IsSettingInfos)
            return;
        // A line switched off leaves the sample as it was.
        if (item.Toggle.IsOn)
            Say((ChatDialogCustomisation)item.Customisation!);
        ShowCounts();
        // There is no toggle group here, so each change counts and the whole list is sent, not the
        // one line.
        OnDialogsListChanged?.Invoke(Dialogs);
    }

    private void OnEmoteToggled(CustoItem item)
    {
        if (IsSettingInfos)
            return;
        ShowCounts();
        OnEmotesListChanged?.Invoke(Emotes);
    }

    private void Say(ChatDialogCustomisation? line) => m_sampleText.Value = line == null ? "" : line.GetDisplayText();

    private void ShowCounts()
    {
        m_dialogCountText.Value = Describe(DialogsSelectedCount, DialogsCount);
        m_emoteCountText.Value = Describe(EmotesSelectedCount, EmotesCount);
    }

    /// <summary>
    /// With 3 of 5 chosen the 3 takes the warning colour, and so does a 6; at 5 it is white.
    /// </summary>
    private string Describe(int value, int wanted)
        => string.Create(CultureInfo.InvariantCulture, $"{(value == wanted ? Colour.White : m_wrongCountColor).Mark(value)} / {wanted}");
}

/// <summary>What there is of a kind, and what is chosen of it.</summary>
/// <param name="Owned">By the player, for this god.</param>
/// <param name="Locked">Still to be won.</param>
/// <param name="Chosen">Numbers; 0 for an empty slot.</param>
public sealed record CustoChoice<T>(IReadOnlyList<T> Owned, IReadOnlyList<T> Locked, ICollection<uint> Chosen) where T : Customisation
{
    /// <summary>
    /// Passes what is owned and the total: 3 owned and 5 locked give 3 and 8.
    /// </summary>
    public string Count => GameSingleton.GetText("CUSTO_COUNT", Owned.Count, Owned.Count + Locked.Count);
}
