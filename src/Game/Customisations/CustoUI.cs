/*
 * Lets the player choose a pedestal, a trophy, lines and emotes for one god and stores the choice
 * slot by slot. RefreshCustos starts Refresh, which opens the bundle of pictures, has Find gather
 * what is owned and locked, fills both pages and then listens to them. Their events run through
 * Choose into m_customisationSlotTemp, a draft that Save checks and hands to PlayerPreferences
 * when the screen closes, is destroyed or quits. IsComplete stands before leaving and before a
 * change of page. ZepMain's dictionary and player profile must be there before a refresh.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Customisations;

/// <summary>What the player shows of himself in fights with a god. The choice is kept when the screen closes.</summary>
public sealed partial class CustoUI : AnimatedMenu
{
    /// <summary>
    /// The new page starts 0.1 s after the old one begins to fade, so they overlap for 0.1 s and
    /// the whole switch takes 0.3 s.
    /// </summary>
    private const float SWITCH_SECONDS = 0.2f, SWITCH_DELAY = 0.1f;

    [Authored] private Text m_titleText;
    [Authored] private Toggle m_dialogToggle, m_pedestalToggle;
    [Authored] private DialogWindow m_dialogWindow;
    [Authored] private PedestalWindow m_pedestalWindow;
    [Authored] private GodPedestalPreview m_godMedallionPreview;
    [Authored] private Button m_returnButtonMobile;

    private CustoWindow m_currentWindow = null!; // from the start on
    private God m_god;
    private Routine m_refreshing;
    /// <summary>
    /// The first keeps OnTabChanged from answering toggles that it sets itself; the second keeps
    /// Listen from subscribing twice.
    /// </summary>
    private bool m_forcingWindowsToggle, m_listens;

    /// <summary>The choice for all slots of the god; null as long as nothing has changed.</summary>
    private Dictionary<CustomisationSlotType, uint>? m_customisationSlotTemp;

    public event Action<PedestalCustomisation?>? OnPedestalChanged;
    public event Action<TrophyCustomisation?>? OnTrophyChanged;

    /// <summary>The player wants to leave, and may.</summary>
    public event Action? OnReturnClick;

    [Authored] public event Action? OnTransitionSound;

    public PedestalCustomisation? SelectedPedestal => m_pedestalWindow.SelectedPedestal;

    public TrophyCustomisation? SelectedTrophy => m_pedestalWindow.SelectedTrophy;

    /// <summary>Fills the screen for a god. What was changed for another one, and couldn't be kept, is forgotten.</summary>
    public void RefreshCustos(God god)
    {
        // An earlier filling must end first, or two would write to the same pages. The routine
        // runs on GameSingleton and not on this screen, which is why WhenDestroyed stops it.
        m_refreshing.Stop();
        m_refreshing = GameSingleton.Instance.Run(Refresh(god));
    }

    /// <summary>It is being filled, perhaps anew.</summary>
    public bool IsRefreshing => m_refreshing.Running;

    public override void Open()
    {
        base.Open();
        OnTransitionSound?.Invoke();
    }

    public override void Close()
    {
        // A second call neither saves nor sounds again.
        if (!IsOpen)
            return;
        base.Close();
        Save();
        OnTransitionSound?.Invoke();
    }

    protected override void WhenStarted()
    {
        m_returnButtonMobile.Click += () => Return(Shortcut.Cancel);
        // Set before the handlers are attached, so the first page appears without a fade and
        // without the check in OnTabChanged.
        m_pedestalToggle.IsOn = true;
        m_currentWindow = m_pedestalWindow;
        m_dialogToggle.Changed += on => OnTabChanged(on, m_dialogWindow);
        m_pedestalToggle.Changed += on => OnTabChanged(on, m_pedestalWindow);
        m_pedestalWindow.SceneObject.Active = true;
        m_dialogWindow.SceneObject.Active = false;
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ShortcutManager.Register(Shortcut.Cancel, Return);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        ShortcutManager.Unregister(Shortcut.Cancel, Return);
    }

    protected override void WhenDestroyed()
    {
        m_refreshing.Stop();
        Save();
    }

    protected override void WhenQuitting() => Save();

    /// <summary>
    /// Lower weights come first, but a negative one goes behind those from 0 up: 3, -1, 0 becomes
    /// 0, 3, -1. Equal weights keep the order in which they came.
    /// </summary>
    private static int CompareWeights(Customisation a, Customisation b) => (a.UISortingWeight, b.UISortingWeight) switch
    {
        var (x, y) when x == y => 0,
        ( < 0, _) => 1,
        (_, < 0) => -1,
        var (x, y) => x.CompareTo(y),
    };

    private IEnumerator Refresh(God god)
    {
        // The items load their pictures at once while they are filled, so the bundle has to be
        // open before SetInfo and stay open until the preview is loaded.
        var opened = AssetBundleManager.LoadAssetBundle(AssetBundleUtility.CustomisationBundle);
        yield return opened;
        try
        {
            // For the same god the draft stays, and Find shows it again in place of the stored
            // choice.
            if (m_god != god)
                m_customisationSlotTemp = null;
            m_god = god;
            m_titleText.Value = GameSingleton.GetText("CUSTO_TITLE_GOD", i18n.DisplayedText(god));
            // Filling and loading happen without listeners, so that nothing set by the screen
            // itself is taken for a choice of the player.
            StopListening();
            m_pedestalWindow.SetInfo(Find<PedestalCustomisation>(CustomisationType.Pedestal, sorted: true, CustomisationSlotType.Pedestal),
                Find<TrophyCustomisation>(CustomisationType.Trophy, sorted: true, CustomisationSlotType.Trophy));
            m_dialogWindow.SetInfo(Find<ChatEmoteCustomisation>(CustomisationType.ChatEmote, sorted: false, CustomisationSlots.EMOTE_SLOTS),
                Find<ChatDialogCustomisation>(CustomisationType.ChatDialog, sorted: false, CustomisationSlots.DIALOG_SLOTS));
            yield return m_godMedallionPreview.LoadAll(god, SelectedPedestal, SelectedTrophy, null);
            Listen();
        }
        finally
        {
            // Gives back what the load above took, unless that load ended with an error or the
            // manager is no longer initialised.
            if (opened is { Error: null } && AssetBundleManager.Initialized)
                AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.CustomisationBundle);
        }
        // Keeps IsRefreshing true for one more step after the filling is done.
        yield return null;
    }

    /// <summary>All customisations of a kind that go with the god: the player's own, then the others.</summary>
    private CustoChoice<T> Find<T>(CustomisationType type, bool sorted, params CustomisationSlotType[] slots) where T : Customisation
    {
        var dictionary = ZepMain.CustomisationDictionary!;
        // OfType also drops numbers for which the dictionary finds nothing, and customisations of
        // another kind.
        var owned = ZepMain.PlayerProfile!.GetCustomisations(m_god, type, includeNeutral: true).Select(id => dictionary.GetCustomisation(id.Value)).OfType<T>().ToList();
        var locked = dictionary.All.OfType<T>().Where(c => c.Data!.God == God.None || c.Data.God == m_god).Except(owned).ToList();
        // Sorts what is owned; the locked ones stay in the dictionary's order behind it.
        if (sorted)
            owned = [.. owned.Order(Comparer<T>.Create(CompareWeights))];
        // The draft comes before the stored choice, so a change not yet saved survives a new
        // filling. A slot missing from either counts as 0, which is an empty one.
        var stored = m_customisationSlotTemp ?? PlayerPreferences.GetSelectedCustos(m_god);
        return new(owned, locked, [.. slots.Select(s => stored.GetValueOrDefault(s))]);
    }

    private void Listen()
    {
        if (m_listens)
            return;
        m_listens = true;
        m_pedestalWindow.OnPedestalSelected += OnPedestalSelected;
        m_pedestalWindow.OnTrophySelected += OnTrophySelected;
        m_dialogWindow.OnDialogsListChanged += OnDialogsChanged;
        m_dialogWindow.OnEmotesListChanged += OnEmotesChanged;
    }

    private void StopListening()
    {
        // Taking away a handler that was never added does nothing, so this may also run before the
        // first Listen.
        m_listens = false;
        m_pedestalWindow.OnPedestalSelected -= OnPedestalSelected;
        m_pedestalWindow.OnTrophySelected -= OnTrophySelected;
        m_dialogWindow.OnDialogsListChanged -= OnDialogsChanged;
        m_dialogWindow.OnEmotesListChanged -= OnEmotesChanged;
    }

    private void OnPedestalSelected(PedestalCustomisation? pedestal)
    {
        Choose([CustomisationSlotType.Pedestal], [pedestal]);
        m_godMedallionPreview.UpdatePedestal(pedestal);
        OnPedestalChanged?.Invoke(pedestal);
    }

    private void OnTrophySelected(TrophyCustomisation? trophy)
    {
        Choose([CustomisationSlotType.Trophy], [trophy]);
        m_godMedallionPreview.UpdateTrophy(trophy);
        OnTrophyChanged?.Invoke(trophy);
    }

    private void OnDialogsChanged(IReadOnlyList<ChatDialogCustomisation> dialogs) => Choose(CustomisationSlots.DIALOG_SLOTS, dialogs);

    private void OnEmotesChanged(IReadOnlyList<ChatEmoteCustomisation> emotes) => Choose(CustomisationSlots.EMOTE_SLOTS, emotes);

    private void Choose(CustomisationSlotType[] slots, IReadOnlyList<Customisation?> chosen)
    {
        var stored = PlayerPreferences.GetSelectedCustos(m_god);
        // The draft starts as a full copy of the stored slots, because Save writes all of them: a
        // new trophy must not empty the lines and emotes.
        m_customisationSlotTemp ??= CustomisationSlots.AllSlotsDico(s => stored.GetValueOrDefault(s));
        for (int i = 0; i < slots.Length; i++)
        {
            // Slots are filled in the order shown, and those left over are emptied: with one line
            // chosen, the first slot takes it and the others get NO_CUSTO. Choices beyond the
            // number of slots are left out.
            var custo = i < chosen.Count ? chosen[i] : null;
            m_customisationSlotTemp[slots[i]] = custo == null ? CustomisationSlots.NO_CUSTO : custo.Id.Value;
        }
    }

    private void Save()
    {
        if (m_customisationSlotTemp == null)
            return;
        // Whoever was called away may not have come to the end with what he says in fights.
        var dictionary = ZepMain.CustomisationDictionary!;
        var validity = dictionary.CheckSlotsValidity(m_customisationSlotTemp);
        if (validity != SlotsValidity.Valid)
        {
            var stored = PlayerPreferences.GetSelectedCustos(m_god);
            // Puts back the stored lines and emotes alone, so that a new pedestal or trophy can
            // still be saved.
            foreach (var slot in CustomisationSlots.DIALOG_SLOTS.Concat(CustomisationSlots.EMOTE_SLOTS))
                m_customisationSlotTemp[slot] = stored.GetValueOrDefault(slot);
            validity = dictionary.CheckSlotsValidity(m_customisationSlotTemp);
        }
        if (validity != SlotsValidity.Valid)
        {
            // The draft stays, so a later Save tries again, unless a refresh for another god drops
            // it first.
            Log.Warning($"[CustoUI] Can't save custo slots : {validity}");
            return;
        }
        PlayerPreferences.SetSelectedCusto(m_god, m_customisationSlotTemp);
        // With no draft left, the Save on destruction or quitting has nothing to do after the one
        // on closing.
        m_customisationSlotTemp = null;
        Log.Info("[CustoUI] Selected customisations successfully saved");
    }

    /// <summary>In a fight there are so many buttons to speak with. Whoever has less than that chooses all.</summary>
    private bool IsComplete()
    {
        // The numbers must match exactly, so one too many is refused like one too few. Lines come
        // first, and a player who lacks both is told of one thing at a time.
        if (m_dialogWindow.DialogsSelectedCount != m_dialogWindow.DialogsCount)
            return Ask(i18nTextKey.CUSTO_WARNING_NOT_ENOUGHT_DIALS, m_dialogWindow.DialogsCount);
        return m_dialogWindow.EmotesSelectedCount == m_dialogWindow.EmotesCount || Ask(i18nTextKey.CUSTO_WARNING_NOT_ENOUGHT_EMOTES, m_dialogWindow.EmotesCount);

        static bool Ask(i18nTextKey what, int count)
        {
            PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.CUSTO_WARNING_TITLE_DIAL_COUNT), GameSingleton.GetText(what, count));
            return false;
        }
    }

    /// <summary>
    /// Serves both the button and the shortcut. It returns true in every state but NONE, even when
    /// IsComplete holds the player back.
    /// </summary>
    private bool Return(Shortcut shortcut)
    {
        if (CurrentState == State.IDLE && IsComplete())
            OnReturnClick?.Invoke();
        return CurrentState != State.NONE;
    }

    private void OnTabChanged(bool on, CustoWindow window)
    {
        // A switch changes two toggles; the one going off is ignored, and the one coming on does
        // the work.
        if (m_forcingWindowsToggle || !on || window == m_currentWindow)
            return;
        if (!IsComplete())
        {
            // Setting the toggles raises Changed again, and the flag makes those calls return at
            // once.
            m_forcingWindowsToggle = true;
            m_dialogToggle.IsOn = true;
            m_pedestalToggle.IsOn = false;
            // If the player was on the dialog page, nothing moves and only the toggles jump back.
            // If he comes from the pedestals, the dialog page opens as he asked, although he has
            // been warned.
            window = m_dialogWindow;
            m_forcingWindowsToggle = false;
        }
        if (window == m_currentWindow)
            return;
        m_currentWindow.Close(SWITCH_SECONDS, 0);
        window.Open(SWITCH_SECONDS, SWITCH_DELAY);
        m_currentWindow = window;
    }
}
