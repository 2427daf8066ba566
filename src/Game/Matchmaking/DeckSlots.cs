/*
 * Draws one place in a list of decks: the base class ties a Deck to a toggle, and its two kinds
 * add the picture of a god or the name, validity and illustration of a built deck. Pictures load
 * in routines that run on GameSingleton, so each slot stops its own when it is refilled or
 * destroyed. A custom slot is either a toggle or a create button, depending on Empty, which its
 * owner sets separately from SetInfo.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Matchmaking;

/// <summary>A place in the list of decks.</summary>
public abstract partial class AbstractDeckSlot : Component
{
    [Authored] private ToggleAnimated m_toggleAnimated;
    [Authored] private SceneObject m_lockedImage;

    /// <summary>Raised only when it really changes, also by code.</summary>
    public event Action<bool>? OnValueChanged
    {
        add => m_toggleAnimated.OnToggleReallyChanged += value;
        remove => m_toggleAnimated.OnToggleReallyChanged -= value;
    }

    public Deck? Deck { get; private set; }

    public bool Interactable
    {
        get;
        set
        {
            field = value;
            m_toggleAnimated.Interactable = value;
            m_lockedImage.Active = !value;
        }
    }

    public bool Selected
    {
        get => m_toggleAnimated.IsOn;
        // Raises OnValueChanged if the value differs, so code that sets it triggers the same
        // handlers as a press.
        set => m_toggleAnimated.IsOn = value;
    }

    public ToggleGroup ToggleGroup
    {
        set => m_toggleAnimated.Group = value;
    }

    protected ToggleAnimated Toggle => m_toggleAnimated;

    /// <summary>
    /// Overrides have to call this, or Deck would still name the former deck.
    /// </summary>
    public virtual void SetInfo(Deck deck) => Deck = deck;
}

/// <summary>The deck that a god brings along.</summary>
public sealed partial class DeckPrecoSlot : AbstractDeckSlot
{
    [Authored] private Image m_godPicto;

    private Routine m_loading;

    public bool IsLoadingAssets => m_loading.Running;

    public override void SetInfo(Deck deck)
    {
        base.SetInfo(deck);
        // Without this a slower load for the former god could end later and put his picture over
        // the new one.
        m_loading.Stop();
        m_loading = GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(deck.God, GodCommonUIAssetType.DeckSelection,
            picture => m_godPicto.Sprite = picture));
    }

    protected override void WhenDestroyed() => m_loading.Stop();
}

/// <summary>A deck that the player has built, or room for one.</summary>
public sealed partial class DeckCustomSlot : AbstractDeckSlot
{
    [Authored] private Button m_createButton;
    [Authored] private Text m_name;
    [Authored] private Image m_illustration;
    [Authored] private SceneObject m_invalidDeckImage;

    /// <summary>Tells that a new deck can be made here.</summary>
    [Authored] private SceneObject m_creationInfos;

    /// <summary>Tells that there would be a place, but the player has too many decks.</summary>
    [Authored] private SceneObject m_fullInfos;

    /// <summary>Its picture stands for the deck.</summary>
    private TradingCardAsset? m_card;
    private Routine m_loading;

    public Button CreateButton => m_createButton;

    public bool Editable
    {
        set
        {
            m_createButton.Interactable = value;
            m_creationInfos.Active = value;
        }
    }

    public bool SaysFull
    {
        set => m_fullInfos.Active = value;
    }

    /// <summary>
    /// Setting it swaps toggle and create button but leaves Deck alone, so Deck says nothing about
    /// an empty slot.
    /// </summary>
    public bool Empty
    {
        get;
        set
        {
            field = value;
            Toggle.SceneObject.Active = !value;
            m_createButton.SceneObject.Active = value;
        }
    }

    public override void SetInfo(Deck deck)
    {
        m_name.Value = deck.Name ?? "";
        // A deck that isn't valid is still shown and can be chosen here; it only bears a mark.
        m_invalidDeckImage.Active = DeckValidator.IsDeckValid(deck) != DeckValidity.Valid;
        base.SetInfo(deck);
        var card = deck.Illustration(GameSingleton.Instance.TradingCardDictionary, ZepMain.PlayerProfile!.OwnedTradingCards);
        // Name and validity are already renewed above, as they can change while the card stays the
        // same; only the picture is spared a new load.
        if (card == m_card)
            return;
        m_card = card;
        // Hidden until LoadIllustration has a sprite, so the former deck's picture is not seen
        // under the new name. It stays hidden if there is no card.
        m_illustration.SceneObject.Active = false;
        m_loading.Stop();
        if (card != null)
            m_loading = GameSingleton.Instance.Run(LoadIllustration(card));
    }

    protected override void WhenDestroyed() => m_loading.Stop();

    private IEnumerator LoadIllustration(TradingCardAsset card)
    {
        var loading = card.LoadIllustration();
        yield return loading;
        // If there is no load or it brings no sprite, this becomes null and the picture remains
        // hidden.
        m_illustration.Sprite = loading?.GetAsset<Sprite>();
        m_illustration.SceneObject.Active = m_illustration.Sprite != null;
    }
}
