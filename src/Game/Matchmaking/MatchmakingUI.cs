using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The choice of a god and a deck, and of the kind of fight. It tells what was pressed; the state that shows it acts.</summary>
public sealed partial class MatchmakingUI : AnimatedMenu
{
    [Authored] private Text m_titleText, m_descriptionText;
    [Authored] private GodSelection m_godSelection;
    [Authored] private GodPreview m_godPreview;
    [Authored] private DeckSelection m_deckSelection;
    [Authored] private GameTypeSelection m_gameTypeSelection;
    [Authored] private Button m_playButton;
    [Authored] private Particles m_playParticles;
    [Authored] private Text m_playButtonText;

    /// <summary>The bar above, and what belongs to a fight.</summary>
    [Authored] private SceneObject m_top, m_play;
    [Authored] private SceneObject m_playInfo;
    [Authored] private Text m_playInfoText;
    [Authored] private Rank m_rank;
    [Authored] private Button m_returnButton;
    [Authored] private SceneObject m_returnGlow;
    [Authored] private SceneObject m_waitInfo;
    [Authored] private Button m_custoButton;

    /// <summary>Belongs to the main menu's picture, and hides what would look out there.</summary>
    [Authored] private SceneObject m_grass;

    private IPlayerDeckProvider? m_decksProvider;
    private bool m_waitingForDeckList = true, m_waitingForAvailableGod = true, m_isMatchmaking, m_liesElsewhere;

    public event Action? OnPlayClick;
    public event Action? OnReturnClick;
    public event Action? OnCustoClick;
    public event Action<God>? OnGodSelection;
    public event Action<GameType>? OnGameTypeSelected;

    /// <summary>A deck was selected, by the player or by the screen; null when the god has none.</summary>
    public event Action<Deck?>? SetLastSelectedDeck;

    public event Action? OnCreateDeckClick;
    public event Action<Deck>? OnEditDeckClick;
    public event Action<Deck>? OnCopyDeckClick;
    public event Action<Deck>? OnLookAtDeckClick;
    public event Action<Deck>? OnDeleteDeck;

    /// <summary>The player wants to fight for the god of a deck.</summary>
    public event Action<Deck>? OnUnlockGod;

    [Authored] public event Action? ParticlePlayButtonSound;

    /// <summary>Which decks were chosen last; a state may remember others.</summary>
    public Func<DeckIdentifier> GetLastSelectedDeckId { get; set; } = () => PlayerPreferences.LastSelectedDeckId;
    public Func<God, DeckIdentifier> GetLastSelectedDeckIdByGod { get; set; } = PlayerPreferences.GetLastSelectedDeck;

    public GameType GameType => m_gameTypeSelection.GameType;
    public Deck? Deck => m_deckSelection.SelectedDeck;
    public God God => m_godSelection.God;
    public DeckSelection DeckSelectionUI => m_deckSelection;

    /// <summary>A fight is chosen, not only a deck.</summary>
    public bool IsMatchmaking
    {
        set
        {
            m_isMatchmaking = value;
            m_gameTypeSelection.SetVisible(value);
            HideReturnButton(!value);
            m_top.Active = m_play.Active = value;
        }
    }

    /// <summary>Another picture than that of the main menu lies behind the screen.</summary>
    public void LieElsewhere()
    {
        m_liesElsewhere = true;
        ShowGrass();
    }

    public string PlayButtonText
    {
        set => m_playButtonText.Value = value;
    }

    public string TitleText
    {
        set => SetText(m_titleText, value);
    }

    public string DescriptionText
    {
        set => SetText(m_descriptionText, value);
    }

    /// <summary>Until the decks are there again, nothing can be done with them.</summary>
    public bool WaitForDeckList
    {
        get => m_waitingForDeckList;
        set
        {
            m_waitingForDeckList = value;
            m_deckSelection.SetSelectedDeck(null);
            UpdatePlayButton();
            UpdateWaitInfo();
        }
    }

    /// <summary>Its pictures aren't all there.</summary>
    public bool IsLoadingAssets => m_godPreview.IsLoadingAssets || m_godSelection.IsLoadingAssets;

    private bool IsWaiting => m_waitingForDeckList || m_waitingForAvailableGod;

    /// <summary>Who chooses a deck for a dungeon has nothing of what newcomers are pointed to.</summary>
    private bool OffersTraining => m_isMatchmaking && m_gameTypeSelection.TrainingButton.SceneObject.Active;

    /// <summary>Whom the player took last; the first of all for whoever has not fought yet, or has lost the fight for one who sleeps.</summary>
    private God LastSelectedGod => m_waitingForDeckList ? God.None
        : ZepMain.PlayerProfile!.GetDeck(GetLastSelectedDeckId())?.God is { } god && m_decksProvider!.IsGodAvailable(god) ? god : God.Grask;

    public void SetDecksProviders(IPlayerDeckProvider provider) => m_decksProvider = provider;

    public void SetGameType(GameType type)
    {
        m_gameTypeSelection.SetGameType(type);
        UpdateRank();
    }

    public void SetRank(int level, long ranking) => m_rank.SetRank(level, ranking);

    /// <summary>The player has chosen others for the god.</summary>
    public void ShowCustomisations() => m_godPreview.ShowCustomisations();

    public void HideReturnButton(bool hide) => m_returnButton.SceneObject.Active = !hide;

    public void RefreshGodList()
    {
        m_waitingForAvailableGod = false;
        UpdateWaitInfo();
        m_godSelection.OnGodSelected -= OnGodSelected;
        m_godSelection.SetGodsList(ZepMain.DeckConfiguration!.AvailableGods, m_decksProvider!.IsGodAvailable);
        if (!m_waitingForDeckList)
            Select(God == God.None ? LastSelectedGod : God);
        m_godSelection.OnGodSelected += OnGodSelected;
    }

    /// <summary>A god has become the player's, who sees him wake up.</summary>
    public void ShowUnlocked(God god)
    {
        m_godSelection.SetGodWaitingForUnlock(god);
        RefreshGodList();
        m_godSelection.ValidateUnlock(god);
    }

    public void RefreshDeckList()
    {
        m_waitingForDeckList = false;
        UpdateWaitInfo();
        m_godSelection.OnGodSelected -= OnGodSelected;
        Select(God == God.None ? LastSelectedGod : God);
        m_godSelection.OnGodSelected += OnGodSelected;
        // He may be choosing looks for his god in its place.
        if (SceneObject.ActiveInScene)
            Run(ShowHints());
    }

    public void ButtonPlayInteractable(bool interactable)
    {
        if (m_playButton.Interactable == interactable)
            return;
        m_playButton.Interactable = interactable;
        if (!interactable || !m_playButton.SceneObject.ActiveInScene)
            return;
        m_playParticles.Play();
        ParticlePlayButtonSound?.Invoke();
    }

    public override void OnOpenAnimationComplete()
    {
        base.OnOpenAnimationComplete();
        UpdatePlayButton();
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
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: true);
    }

    protected override void WhenStarted()
    {
        m_custoButton.Click += () => OnCustoClick?.Invoke();
        m_playButton.Click += () => OnPlayClick?.Invoke();
        m_returnButton.Click += () => OnReturnClick?.Invoke();
        m_deckSelection.OnDeckSelected += OnDeckSelected;
        m_deckSelection.OnCreateClick += () => OnCreateDeckClick?.Invoke();
        m_deckSelection.OnEditClick += deck => OnEditDeckClick?.Invoke(deck);
        m_deckSelection.OnCopyClick += deck => OnCopyDeckClick?.Invoke(deck);
        m_deckSelection.OnLookClick += deck => OnLookAtDeckClick?.Invoke(deck);
        m_deckSelection.OnUnlockGodClick += deck => OnUnlockGod?.Invoke(deck);
        m_deckSelection.OnDeleteClick += AskToDelete;
        m_gameTypeSelection.OnGameTypeSelected += type =>
        {
            UpdateRank();
            OnGameTypeSelected?.Invoke(type);
        };
        var listener = m_playButton.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ => m_playInfo.Active = !m_playButton.Interactable && m_playInfoText.Value.Length > 0;
        listener.OnPointerExit += _ => m_playInfo.Active = false;
        m_playInfo.Active = false;
        UpdatePlayButton();
        ShowGrass();
    }

    protected override void WhenResized() => ShowGrass();

    /// <summary>In a very wide window the picture is so large that only halves of lamp and tree would be hidden.</summary>
    private void ShowGrass()
    {
        var room = ((RectTransform)Transform).Rect;
        m_grass.Active = !m_liesElsewhere && room.Width < 2 * room.Height;
    }

    private static void SetText(Text text, string value)
    {
        text.Value = value;
        text.SceneObject.Active = value.Length > 0;
    }

    private bool Return(Shortcut shortcut)
    {
        if (OnReturnClick == null)
            return false;
        OnReturnClick();
        return true;
    }

    private void OnGodSelected(God god)
    {
        Show(god);
        ShowNewGodHint(god);
        OnGodSelection?.Invoke(god);
    }

    private void OnDeckSelected(Deck? deck)
    {
        UpdatePlayButton();
        Remember();
    }

    /// <summary>Who only looks at a god who sleeps doesn't find him in his way later.</summary>
    private void Remember()
    {
        if (m_decksProvider!.IsGodAvailable(God))
            SetLastSelectedDeck?.Invoke(Deck);
    }

    private void Select(God god)
    {
        m_godSelection.SetSelectedGod(god);
        Show(god);
    }

    private void Show(God god)
    {
        if (god != God.None)
            m_godPreview.SetInfo(god, m_decksProvider!.IsGodAvailable(god));
        m_custoButton.SceneObject.Active = OnCustoClick != null && god != God.None && m_decksProvider!.IsGodAvailable(god);
        ShowDecks(god);
    }

    private void ShowDecks(God god)
    {
        m_deckSelection.SceneObject.Active = god != God.None && !IsWaiting;
        if (!m_deckSelection.SceneObject.Active)
            return;
        m_deckSelection.OnDeckSelected -= OnDeckSelected;
        m_deckSelection.SetDeckList(m_decksProvider!, god);
        if (ZepMain.DeckConfiguration!.GetDeckPreset(god) == null)
        {
            EngineLog.Error($"[MatchmakingUI] no deck preco for god : {god}");
            m_deckSelection.SetSelectedDeck(null);
            m_deckSelection.SceneObject.Active = false;
        }
        else
        {
            m_deckSelection.SetSelectedDeck(FindLastDeck(god));
            Remember();
        }
        UpdatePlayButton();
        m_deckSelection.OnDeckSelected += OnDeckSelected;
    }

    /// <summary>The deck that the player took last, if it is still to be had; else his first one, or the one that came with the god.</summary>
    private Deck? FindLastDeck(God god)
    {
        var own = m_decksProvider!.GetCustomDecksFor(god).ToList();
        var last = GetLastSelectedDeckIdByGod(god).DeckId;
        var preset = m_decksProvider.CanUsePresetDecks ? ZepMain.DeckConfiguration!.GetDeckPreset(god) : null;
        // A copy that is away at a cup isn't among them: its original stands in for it.
        var copy = ZepMain.PlayerProfile!.DeckProvider.GetCustomDecksFor(god).FirstOrDefault(d => d.Id == last);
        return own.Find(d => d.Id == last) ?? own.Append(preset).FirstOrDefault(d => d != null && copy != null && d.HasSameCards(copy))
            ?? (preset?.Id == last ? preset : own.FirstOrDefault() ?? preset);
    }

    private void UpdatePlayButton()
    {
        bool canPlay = !IsWaiting && CurrentState == State.IDLE && God != God.None && m_decksProvider!.IsGodAvailable(God);
        m_gameTypeSelection.SetVisible(m_isMatchmaking && canPlay);
        string? problem = Deck == null ? GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY_NO_DECK_SELECTED) : null;
        int missing = Deck == null ? 0 : ZepMain.DeckConfiguration!.MaxCardPerDeck - Deck.CardGuids.Count;
        if (missing != 0)
            problem = GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY_DECK_NOT_VALID, Math.Max(missing, 0), Math.Max(-missing, 0));
        m_playInfoText.Value = canPlay ? problem ?? "" : "";
        ButtonPlayInteractable(canPlay && problem == null);
    }

    private void UpdateRank() => m_rank.SceneObject.Active = GameType == GameType.RandomRanked;

    private void UpdateWaitInfo() => m_waitInfo.Active = IsWaiting;

    private void AskToDelete(Deck deck)
    {
        var question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.DECK_WARNING_TITLE_DELETE), GameSingleton.GetText(i18nTextKey.DECK_WARNING_DELETE_VALIDATION),
            deck.Name, GameSingleton.GetText(i18nTextKey.UI_YES), GameSingleton.GetText(i18nTextKey.UI_NO));
        question.About(this).SetOnNoAction(question.Close).SetOnYesAction(() =>
        {
            question.Close();
            OnDeleteDeck?.Invoke(deck);
        });
    }

    /// <summary>A newcomer is pointed to the training, then to the menu, and to the first god who isn't his yet; to each of them once.</summary>
    private IEnumerator ShowHints()
    {
        while (!HasFinishedOpening)
            yield return null;
        if (!OffersTraining)
            yield break;
        if (IsFirst(TutorialBlock.TrainingFight))
            ShowHint(i18nTextKey.TUTO_STATE_MATCHMAKING_TRAIN, m_gameTypeSelection.TrainingButton, new(0, 0.5f));
        else if (IsFirst(TutorialBlock.TrainingFightDone))
            m_returnGlow.Active = true;
    }

    private void ShowNewGodHint(God god)
    {
        if (OffersTraining && !ZepMain.PlayerProfile!.IsGodUnlocked(god) && IsFirst(TutorialBlock.MatchmakingBuyGod))
            ShowHint(i18nTextKey.TUTO_STATE_MATCHMAKING_PLAY_GOD, m_deckSelection.BuyButton, new(0.5f, 0));
    }

    /// <summary>It is told only once, so it waits until it has been read.</summary>
    private static void ShowHint(i18nTextKey text, Button button, Vector2 side)
        => TutoTooltipUI.Display(text.ToString(), (RectTransform)button.Transform, side, withBlocker: true);

    private static bool IsFirst(TutorialBlock block)
    {
        if (ZepMain.PlayerProfile!.IsTutorialBlockDone(block))
            return false;
        TutoHelper.UnlockTutoBlock(block);
        return true;
    }
}
