/*
 * Shows the decks of one god as a group of toggles and keeps the chosen one, together with the
 * buttons that may act on it. SetDeckList fills the slots from a provider and turns them off, but
 * leaves SelectedDeck as it was, so SetSelectedDeck belongs after it. A slot that is turned on
 * goes through Listen to SetDeck, and then OnDeckSelected is raised. The permissions can be set at
 * any time: each setter runs UpdateCustomDeckState, which combines them with the provider's room
 * and the state of the slots.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The decks of a god, of which one is chosen, and what can be done with them. What is pressed is only told.</summary>
public sealed partial class DeckSelection : Component
{
    [Authored] private Text m_godNameText;
    [Authored] private Button m_editButton, m_deleteButton, m_cloneButton;

    /// <summary>Stands in place of the button that edits while the starter deck is chosen.</summary>
    [Authored] private Button m_lookButton;
    [Authored] private DeckPrecoSlot m_deckPrecoSlot;
    [Authored] private SceneObject m_customDecksContainer;

    /// <summary>For the only deck that a god may have in a tournament.</summary>
    [Authored] private SceneObject m_onlyDeck;

    /// <summary>Tells beside it how decks come to the tournament, or that it takes no more.</summary>
    [Authored] private TextTranslator m_onlyDeckHint;
    [Authored] private ToggleGroup m_toggleGroup;
    [Authored] private SceneObject m_buyPrecoObject;
    [Authored] private Button m_buyButton;

    /// <summary>Says how a god who still sleeps is won, below some cards of his deck.</summary>
    [Authored] private Text m_asleepText;
    [Authored] private List<RectTransform> m_sampleCards = [];

    /// <summary>As many are lit as the god is hard to play.</summary>
    [Authored] private List<SceneObject> m_enableStars = [];

    /// <summary>
    /// Filled by CustomSlots on first use, so it is read through that property and not directly.
    /// </summary>
    private readonly List<DeckCustomSlot> m_deckCustomSlots = [];
    private IPlayerDeckProvider? m_currentDeckProvider;
    /// <summary>
    /// The deck whose cards lie in m_sampleCards now; ShowAsleep compares with it so as not to lay
    /// them again.
    /// </summary>
    private Deck? m_sampled;
    private bool m_isAsleep;
    private bool m_allowDeckCreation = true, m_allowDeckEdit = true, m_allowDeckUnlock = true;

    /// <summary>
    /// Raised when a slot is turned on, by a press or by SetSelectedDeck, once WhenStarted has
    /// subscribed to the slots. A slot that is turned off raises nothing.
    /// </summary>
    public event Action<Deck?>? OnDeckSelected;
    public event Action? OnCreateClick;
    public event Action<Deck>? OnDeleteClick;
    public event Action<Deck>? OnEditClick;
    public event Action<Deck>? OnCopyClick;
    public event Action<Deck>? OnLookClick;
    public event Action<Deck>? OnUnlockGodClick;

    public Deck? SelectedDeck { get; private set; }

    public DeckPrecoSlot DeckPrecoSlot => m_deckPrecoSlot;

    /// <summary>Begins the fight for a god who sleeps.</summary>
    public Button BuyButton => m_buyButton;

    /// <summary>
    /// Searched on first use, because SetDeckList or a permission may come before WhenStarted.
    /// Hidden slots are included, and the list is kept, so an index means the same slot even after
    /// the first one has moved to m_onlyDeck.
    /// </summary>
    public IReadOnlyList<DeckCustomSlot> CustomSlots
    {
        get
        {
            if (m_deckCustomSlots.Count == 0)
                SceneObject.AllBelow(m_deckCustomSlots, inactive: true);
            return m_deckCustomSlots;
        }
    }

    public bool AllowDeckCreation
    {
        set => Allow(ref m_allowDeckCreation, value);
    }

    public bool AllowDeckEdit
    {
        set => Allow(ref m_allowDeckEdit, value);
    }

    public bool AllowDeckUnlock
    {
        set => Allow(ref m_allowDeckUnlock, value);
    }

    /// <summary>Without it the player's first own deck is taken, whatever is to be selected.</summary>
    public bool AllowDeckSelection { get; set; } = true;

    public void SetDeckList(IPlayerDeckProvider provider, God god)
    {
        // Stored before anything else, since UpdateCustomDeckState and later SetDeck ask it for
        // room and availability.
        m_currentDeckProvider = provider;
        var preset = ZepMain.DeckConfiguration!.GetDeckPreset(god);
        m_godNameText.Value = preset == null ? "" : i18n.DisplayedFullNameText(god);
        m_isAsleep = preset != null && provider.IsGodUnlockable(god);
        m_deckPrecoSlot.SceneObject.Active = preset != null && provider.DisplayBaseDeck && !m_isAsleep;
        m_deckPrecoSlot.Selected = false;
        if (preset != null)
            m_deckPrecoSlot.SetInfo(preset);
        m_deckPrecoSlot.Interactable = provider.DisplayBaseDeck;
        bool isAvailable = provider.IsGodAvailable(god);
        m_customDecksContainer.Active = preset != null && (isAvailable || provider.NumCustomDecks == 1); // where the hint says why
        m_buyPrecoObject.Active = m_isAsleep;
        if (m_isAsleep)
            ShowAsleep(preset!);

        m_onlyDeck.Active = provider.NumCustomDecks == 1;
        // The place for a single deck has its own spot beside the hint. With keepWorld false the
        // slot takes its local placement over to the new parent instead of staying where it was on
        // the screen.
        if (m_onlyDeck.Active)
            CustomSlots[0].Transform.SetParent(m_onlyDeck.Transform, keepWorld: false);

        var decks = provider.GetCustomDecksFor(god).ToList();
        // With three places and two decks, slots 0 and 1 show the decks, slot 2 is an empty place,
        // and slots from 3 on are hidden. Decks beyond the number of slots are not shown.
        for (int i = 0; i < CustomSlots.Count; i++)
        {
            var slot = CustomSlots[i];
            slot.SceneObject.Active = isAvailable && i < provider.NumCustomDecks;
            slot.Empty = i >= decks.Count;
            slot.Selected = false;
            // An empty slot keeps the Deck it had before, so Empty has to be tested before Deck is
            // read.
            if (!slot.Empty)
                slot.SetInfo(decks[i]);
        }
        // Comes last, because it reads the god of the preset slot and the Empty of each custom
        // slot.
        UpdateCustomDeckState();
    }

    public void SetSelectedDeck(Deck? deck)
    {
        // Gives null if no slot holds a deck, and then nothing is selected.
        if (!AllowDeckSelection)
            deck = CustomSlots.Where(s => !s.Empty).Select(s => s.Deck).FirstOrDefault();
        // A hidden starter deck is never marked, though it can still become SelectedDeck below.
        m_deckPrecoSlot.Selected = deck != null && m_deckPrecoSlot.SceneObject.Active && m_deckPrecoSlot.Deck == deck;
        foreach (var slot in CustomSlots)
            slot.Selected = deck != null && !slot.Empty && slot.Deck == deck;
        // Needed although a slot that turns on has called SetDeck already: no slot changes if the
        // deck is null, is marked already or lies in none of them.
        SetDeck(deck);
    }

    protected override void WhenStarted()
    {
        Listen(m_deckPrecoSlot);
        foreach (var slot in CustomSlots)
        {
            Listen(slot);
            slot.CreateButton.Click += () => OnCreateClick?.Invoke();
        }
        // SetDeck makes edit, delete and copy pressable only for a fitting deck, and the look
        // button is shown only for a starter deck; the handlers rely on that when they take
        // SelectedDeck as not null.
        m_deleteButton.Click += () => OnDeleteClick?.Invoke(SelectedDeck!);
        m_editButton.Click += () => OnEditClick?.Invoke(SelectedDeck!);
        m_cloneButton.Click += () => OnCopyClick?.Invoke(SelectedDeck!);
        m_lookButton.Click += () => OnLookClick?.Invoke(SelectedDeck!);
        // Takes the god's starter deck and not SelectedDeck, since the offer is about the god who
        // is shown, whatever is chosen.
        m_buyButton.Click += () => OnUnlockGodClick?.Invoke(m_deckPrecoSlot.Deck!);
        UpdateCustomDeckState();
    }

    private void ShowAsleep(Deck deck)
    {
        string asleep = GameSingleton.GetText("DECK_ASLEEP", i18n.DisplayedText(deck.God));
        int difficulty = ZepMain.DeckConfiguration!.GetDeckPresetDifficulty(deck.God);
        // With a difficulty of 2 the first two stars are lit and the others are dark.
        for (int i = 0; i < m_enableStars.Count; i++)
            m_enableStars[i].Active = i < difficulty;
        m_asleepText.Value = m_allowDeckUnlock ? $"{asleep} {GameSingleton.GetText("DECK_ASLEEP_WIN")}" : asleep;
        // Text and stars depend on permissions too and are set each time; the cards depend on the
        // deck alone and stay if it is the same.
        if (deck == m_sampled)
            return;
        m_sampled = deck;
        // Takes different cards of the god himself, in the order of the deck, and passes over
        // those that the dictionary doesn't know. If three are found for five places, the last two
        // are cleared and stay empty.
        var own = deck.CardGuids.Distinct().Select(GameSingleton.Instance.GetTradingCard)
            .Where(c => c != null && c.CardData!.GodType == deck.God).Take(m_sampleCards.Count).ToList();
        for (int i = 0; i < m_sampleCards.Count; i++)
        {
            m_sampleCards[i].DestroyChildren();
            if (i < own.Count)
                ZepMain.PrefabFactory!.LayCard(own[i]!, m_sampleCards[i]);
        }
    }

    private void Listen(AbstractDeckSlot slot)
    {
        slot.ToggleGroup = m_toggleGroup;
        // The slot's deck is read when the event comes, so one subscription serves however often
        // SetDeckList refills the slot. Turning off is ignored, because in a group it goes along
        // with another slot turning on.
        slot.OnValueChanged += on =>
        {
            if (!on)
                return;
            SetDeck(slot.Deck);
            OnDeckSelected?.Invoke(SelectedDeck);
        };
    }

    private void SetDeck(Deck? deck)
    {
        SelectedDeck = deck;
        m_editButton.Interactable = m_deleteButton.Interactable = deck is { IsCustom: true };
        // The tooltip gives a reason only for a starter deck; it is emptied for a custom deck or
        // none, so that an old reason doesn't linger.
        if (m_editButton.Get<UITooltip>().Is(out UITooltip? why))
            why.Text = deck is { IsCustom: false } ? GameSingleton.GetText("DECK_PRECO_STAYS") : "";
        // A god who isn't won has no place for a copy, and most of its cards are still missing.
        m_cloneButton.Interactable = deck != null && m_currentDeckProvider is { } provider && provider.IsGodAvailable(deck.God) && provider.HasRoomFor(deck.God);
        ShowEditOrLook();
    }

    /// <summary>
    /// Takes the field by reference so that the three permissions share one way to be stored and
    /// shown at once.
    /// </summary>
    private void Allow(ref bool permission, bool value)
    {
        permission = value;
        UpdateCustomDeckState();
    }

    private void UpdateCustomDeckState()
    {
        var god = m_deckPrecoSlot.Deck?.God ?? God.None;
        // Without a provider the comparison is with null and gives false, so nothing counts as
        // full yet.
        bool isFull = m_currentDeckProvider?.HasRoomFor(god) == false;
        var free = CustomSlots.FirstOrDefault(static s => s.Empty);
        foreach (var slot in CustomSlots)
        {
            slot.Interactable = true;
            // A slot with a deck stays editable when there is no more room; only an empty one also
            // needs the right to create and a free place.
            slot.Editable = m_allowDeckEdit && (!slot.Empty || (m_allowDeckCreation && !isFull));
            // Only the first empty slot says it: with two decks in four full places, slot 2 does
            // and slot 3 doesn't. In a tournament the hint beside the only deck tells it instead.
            slot.SaysFull = slot == free && isFull && m_allowDeckEdit && !m_onlyDeck.Active;
        }
        if (m_currentDeckProvider?.TournamentId is { } id && ZepMain.PlayerProfile?.TournamentManager.Get(id) is { } tournament)
        {
            // The first reason that applies wins: decks that can't be edited now, then a god who
            // isn't unlocked, then no place for another deck, and otherwise the general hint.
            m_onlyDeckHint.Key = !m_allowDeckEdit ? tournament.TextKey("DECKS_REST")
                : god != God.None && !ZepMain.PlayerProfile.IsGodUnlocked(god) ? "TOURNAMENT_GOD_ASLEEP"
                : isFull && CustomSlots[0].Empty && m_currentDeckProvider.IsGodAvailable(god) ? "TOURNAMENT_NO_PLACE" : tournament.TextKey("DECKS_HINT");
        }
        m_onlyDeckHint.Refresh();
        m_buyButton.SceneObject.Active = m_allowDeckUnlock;
        m_deleteButton.SceneObject.Active = m_allowDeckEdit && !m_isAsleep;
        m_cloneButton.SceneObject.Active = m_allowDeckCreation && m_allowDeckEdit && !m_isAsleep;
        // Has to follow the lines above, since it reads whether the delete and copy buttons are
        // shown.
        ShowEditOrLook();
    }

    /// <summary>What is looked at is a copy, which needs a place in case it is kept.</summary>
    private void ShowEditOrLook()
    {
        m_lookButton.SceneObject.Active = SelectedDeck is { IsCustom: false } && m_cloneButton.SceneObject.Active && m_cloneButton.Interactable;
        // If a starter deck can't be copied for lack of room, the look button is hidden and the
        // edit button stays in its place, not pressable, with the tooltip from SetDeck.
        m_editButton.SceneObject.Active = m_deleteButton.SceneObject.Active && !m_lookButton.SceneObject.Active;
    }
}
