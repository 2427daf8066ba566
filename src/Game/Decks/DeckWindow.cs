using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Decks;

public sealed partial class DeckWindowResources : DataAsset
{
    /// <summary>Of the number of cards, as long as it isn't that of a deck.</summary>
    [Authored] public Colour WrongCardCountColor { get; private set; } = Colour.White;

    /// <summary>On the button that leads to the curve, and back to the cards.</summary>
    [Authored] public Sprite? ManaCurveSprite { get; private set; }
    [Authored] public Sprite? DeckSprite { get; private set; }
}

/// <summary>
/// A deck: its cards, its name, how full it is, and how its cards spread over their costs. It changes the deck that it was given; whether
/// a card may join is asked by whoever adds it.
/// </summary>
public sealed partial class DeckWindow : Component
{
    private const int LONGEST_NAME = 40;
    private const float PREVIEW_DELAY = 1, PREVIEW_FADE = 0.2f;
    private const string POOL = "DeckPool_deckCard", MANA_CURVE = "ManaCurve";

    [Authored] private Button? m_saveButton, m_cancelButton;

    /// <summary>Copies the deck as a text for other players, and reads such a text.</summary>
    [Authored] private Button? m_linkButton, m_pasteButton;
    [Authored] private Text? m_cardCountText;

    /// <summary>As long as the deck is full.</summary>
    [Authored] private RectTransform? m_countBar;
    [Authored] private TextField? m_nameInputField;
    [Authored] private RectTransform m_cardsContent;
    [Authored] private Button? m_manaCurveButton;
    [Authored] private Image? m_manaCurveButtonPicto;
    [Authored] private DeckManaCurve m_manaCurve;
    [Authored] private Animator m_manaCurveAnimator;
    [Authored] private DeckCard m_deckCardTemplate;
    [Authored] private DeckWindowResources m_resources;
    [Authored] private DeckCardPreview m_deckCardPreview;
    [Authored] private Image m_godDeckIllu, m_godDeckBorder;

    /// <summary>Tells what to do with an empty deck.</summary>
    [Authored] private SceneObject? m_creationInfo;

    /// <summary>And with one that has cards.</summary>
    [Authored] private SceneObject? m_changeInfo;

    /// <summary>The key of what an empty deck says.</summary>
    public string CreationInfo
    {
        set
        {
            if (m_creationInfo == null || !m_creationInfo.Get<TextTranslator>().Is(out TextTranslator? info))
                return;
            info.Key = value;
            info.Refresh();
        }
    }

    private IReadOnlyList<TradingCardId> m_previewDeckCards = [];
    private ComponentPool<DeckCard>? m_pool;
    private Routine m_setInfoRoutine;
    private ScrollView? m_scrollRect;
    private bool m_allowCardPreview = true, m_manaCurveVisible;

    /// <summary>The player wants the deck to be kept, as it is now.</summary>
    public event Action<Deck>? OnSave;

    public event Action? OnCancel;

    /// <summary>With the text that shall become this deck.</summary>
    public event Action<string>? OnPaste;

    public event Action<DeckCard, PointerEvent>? OnCardClick;
    public event Action<DeckCard, PointerEvent>? OnCardEnter;
    public event Action<DeckCard, PointerEvent?>? OnCardExit;
    public event Action<DeckCard, PointerEvent>? OnCardBeginDrag;

    /// <summary>With whether the pointer is still on the row.</summary>
    public event Action<DeckCard, PointerEvent, bool>? OnCardDrag;

    public event Action<DeckCard, PointerEvent>? OnCardEndDrag;
    public event Action<DeckCard>? OnCardHoldDown;

    [Authored] public event Action? AddCardSound;
    [Authored] public event Action? RemoveCardSound;

    /// <summary>There is one from the first <see cref="SetDeck"/> on.</summary>
    public Deck Deck { get; private set; } = null!;

    public DeckManaCurve ManaCurve => m_manaCurve;
    public Button? ManaCurveButton => m_manaCurveButton;
    public Button? SaveButton => m_saveButton;
    public bool IsLoadingAssets => m_setInfoRoutine.Running;

    /// <summary>Whether the card under the pointer is shown whole.</summary>
    public bool AllowCardPreview
    {
        set
        {
            if (!value)
                HidePreview(atOnce: true);
            m_allowCardPreview = value;
        }
    }

    /// <summary>Whether the deck can be given another name.</summary>
    public bool Editable
    {
        set
        {
            if (m_nameInputField != null)
                m_nameInputField.Interactable = value;
        }
    }

    /// <summary>The rows that are shown, in no order.</summary>
    public IReadOnlyList<DeckCard> Rows => m_pool?.BusyList ?? [];

    /// <param name="deck">Shown from now on, and changed with what the player does.</param>
    public void SetDeck(Deck deck)
    {
        Deck = deck;
        m_pool ??= new(POOL, m_deckCardTemplate);
        m_pool.ReleaseAllItem();
        if (m_nameInputField != null)
        {
            m_nameInputField.Ended -= Rename;
            m_nameInputField.Value = deck.Name ?? "";
            m_nameInputField.Ended += Rename;
        }
        foreach (var (id, count) in deck.TradingCardCount.Where(c => c.Value > 0))
            AddRow(id, count);
        SortRows();
        UpdateCount();
        RefreshCurve();
        m_setInfoRoutine.Stop();
        m_setInfoRoutine = GameSingleton.Instance.Run(LoadPictures(deck.God));
    }

    /// <summary>One copy more.</summary>
    public void AddCard(TradingCardId id)
    {
        Deck.addCard(id);
        int count = Deck.GetTradingCardOccurenceNumber(id);
        var row = FindRow(id);
        if (row != null)
        {
            row.Count = count;
        }
        else
        {
            row = AddRow(id, count);
            SortRows();
        }
        m_previewDeckCards = Without(m_previewDeckCards, id);
        UpdateCount();
        RefreshCurve();
        AddCardSound?.Invoke();
        if (row == null || m_scrollRect == null)
            return;
        m_cardsContent.RebuildLayout();
        SnapTo((RectTransform)row.Transform);
    }

    /// <summary>One copy less of a card that is in the deck.</summary>
    public void RemoveCard(TradingCardId id)
    {
        Deck.removeCard(id);
        var row = FindRow(id);
        if (row != null)
        {
            row.Count = Deck.GetTradingCardOccurenceNumber(id);
            if (row.Count < 1)
                m_pool!.ReleaseItem(row);
        }
        UpdateCount();
        RefreshCurve();
        RemoveCardSound?.Invoke();
        if (m_scrollRect != null)
            m_scrollRect.Scroll(new()); // the list may be shorter than where it was scrolled to
    }

    /// <summary>Counts cards that the player only thinks of.</summary>
    public void PreviewCardsInManaCurve(IReadOnlyList<TradingCardId> cards)
    {
        m_previewDeckCards = cards;
        RefreshCurve();
        UpdateCount();
    }

    public void SnapTo(RectTransform row)
    {
        if (m_scrollRect == null || m_scrollRect.Content == null)
            return;
        var content = m_scrollRect.Content;
        var view = m_scrollRect.Viewport == null ? (RectTransform)m_scrollRect.Transform : m_scrollRect.Viewport;
        float room = content.Rect.Height - view.Rect.Height;
        if (room < 0)
            return;
        float top = Math.Clamp(-0.5f * row.Rect.Height - row.AnchoredPosition.Y, 0, room);
        content.AnchoredPosition = content.AnchoredPosition with { Y = top };
    }

    public void DisplayManaCurve(bool enable)
    {
        if (m_manaCurveAnimator.GetBool(MANA_CURVE) == enable)
            return;
        if (enable)
            m_manaCurve.SetCurves(Deck, tween: false, m_previewDeckCards);
        m_manaCurveAnimator.Set(MANA_CURVE, enable);
    }

    protected override void WhenCreated() => m_deckCardTemplate.SceneObject.Active = false;

    protected override void WhenEnabled()
    {
        m_manaCurveVisible = false;
        ShowPicto();
    }

    protected override void WhenStarted()
    {
        m_scrollRect = SceneObject.Below<ScrollView>(inactive: true);
        if (m_nameInputField != null)
            m_nameInputField.Limit = LONGEST_NAME;
        Listen(m_saveButton, Save);
        Listen(m_cancelButton, () => OnCancel?.Invoke());
        Listen(m_manaCurveButton, ToggleManaCurve);
        Listen(m_linkButton, CopyCode);
        Listen(m_pasteButton, () => OnPaste?.Invoke(Clipboard.Text));
    }

    protected override void WhenDestroyed()
    {
        m_pool?.Destroy();
        m_setInfoRoutine.Stop();
    }

    private static void Listen(Button? button, Action action)
    {
        if (button != null)
            button.Click += action;
    }

    private static List<TradingCardId> Without(IReadOnlyList<TradingCardId> cards, TradingCardId id)
    {
        List<TradingCardId> left = [.. cards];
        left.Remove(id);
        return left;
    }

    private DeckCard? FindRow(TradingCardId id) => Rows.FirstOrDefault(r => r.TradingCardAsset.Id == id);

    private DeckCard? AddRow(TradingCardId id, int count)
    {
        var card = GameSingleton.Instance.GetTradingCard(id);
        if (card == null)
            return null;
        var row = m_pool!.GetFreeItem(out bool reused);
        row.Transform.SetParent(m_cardsContent, keepWorld: false);
        ((RectTransform)row.Transform).AnchoredPosition = Vector2.Zero;
        row.SceneObject.Active = true;
        row.SetInfo(card, count);
        if (!reused)
            Connect(row);
        return row;
    }

    private void Connect(DeckCard row)
    {
        row.OnMouseClick += e =>
        {
            HidePreview(atOnce: true);
            OnCardClick?.Invoke(row, e);
        };
        row.OnMouseEnter += e =>
        {
            if (m_allowCardPreview)
                m_deckCardPreview.ShowPreview(row.TradingCardAsset, row.Transform.Position with { X = m_deckCardPreview.Transform.Position.X }, PREVIEW_DELAY, PREVIEW_FADE);
            OnCardEnter?.Invoke(row, e);
        };
        row.OnMouseExit += e =>
        {
            HidePreview(atOnce: false);
            OnCardExit?.Invoke(row, e);
        };
        row.OnBeginDragging += e => OnCardBeginDrag?.Invoke(row, e);
        row.OnDragging += (e, inside) => OnCardDrag?.Invoke(row, e, inside);
        row.OnEndDragging += e => OnCardEndDrag?.Invoke(row, e);
        row.OnHoldDown += () => OnCardHoldDown?.Invoke(row);
    }

    private void SortRows()
    {
        foreach (var row in Rows.Order(DeckCardOrderer.Instance).ToList())
            row.Transform.Index = int.MaxValue;
    }

    private void HidePreview(bool atOnce)
    {
        if (m_allowCardPreview && m_deckCardPreview != null)
            m_deckCardPreview.HidePreview(0, atOnce ? 0 : PREVIEW_FADE);
    }

    private void UpdateCount()
    {
        int count = Deck.CardGuids.Count + m_previewDeckCards.Count, most = ZepMain.DeckConfiguration!.MaxCardPerDeck;
        if (m_creationInfo != null)
            m_creationInfo.Active = count == 0;
        if (m_changeInfo != null)
            m_changeInfo.Active = count > 0;
        if (m_countBar != null)
            m_countBar.AnchorMax = m_countBar.AnchorMax with { X = Math.Clamp((float)count / most, 0, 1) };
        if (m_cardCountText != null)
            m_cardCountText.Value = string.Create(CultureInfo.InvariantCulture, $"{(count == most ? Colour.White : m_resources.WrongCardCountColor).Mark(count)}/{most}");
    }

    private void RefreshCurve()
    {
        if (m_manaCurve.SceneObject.ActiveInScene)
            m_manaCurve.SetCurves(Deck, tween: true, m_previewDeckCards);
    }

    private void Rename(string name)
    {
        if (Deck != null)
            Deck.Name = name;
    }

    private void Save()
    {
        Deck.Name = m_nameInputField!.Value;
        var validity = DeckValidator.IsDeckValid(Deck);
        int missing = ZepMain.DeckConfiguration!.MaxCardPerDeck - Deck.CardGuids.Count;
        if (validity == DeckValidity.ToMuchCards)
        {
            PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.DECK_WARNING_TITLE_DECK_UNVALID), GameSingleton.GetText(i18nTextKey.DECK_WARNING_TO_MUCH_CARD, -missing));
            return;
        }
        bool isValid = validity == DeckValidity.Valid;
        // A new deck takes the place of none, so there is nothing to think over.
        if (isValid && ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().All(d => d.Id != Deck.Id))
        {
            OnSave?.Invoke(Deck);
            return;
        }
        var question = PopupInfoUI.DisplayQuestion(
            GameSingleton.GetText(isValid ? i18nTextKey.DECK_WARNING_TITLE_SAVE : i18nTextKey.DECK_WARNING_TITLE_DECK_UNVALID),
            isValid ? GameSingleton.GetText(i18nTextKey.DECK_WARNING_SAVING_VALIDATION) : GameSingleton.GetText(i18nTextKey.DECK_WARNING_NOT_ENOUGH_CARD_VALIDATION, missing),
            GameSingleton.GetText(i18nTextKey.UI_YES), GameSingleton.GetText(i18nTextKey.UI_NO));
        question.About(this).SetOnNoAction(question.Close).SetOnYesAction(() =>
        {
            question.Close();
            OnSave?.Invoke(Deck);
        });
    }

    private void CopyCode()
    {
        Clipboard.Text = Deck.EncodeDeck();
        PopupInfoUI.TellSuccess(GameSingleton.GetText("DECK_CODE_TITLE"), GameSingleton.GetText("DECK_CODE_COPIED"));
    }

    private void ToggleManaCurve()
    {
        if (!SceneObject.ActiveInScene)
            return;
        m_manaCurveVisible = !m_manaCurveVisible;
        DisplayManaCurve(m_manaCurveVisible);
        ShowPicto();
    }

    private void ShowPicto()
    {
        if (m_manaCurveButtonPicto != null)
            m_manaCurveButtonPicto.Sprite = m_manaCurveVisible ? m_resources.DeckSprite : m_resources.ManaCurveSprite;
    }

    private IEnumerator LoadPictures(God god)
    {
        var looks = GameSingleton.Instance.GodUIAssetDictionnary;
        yield return looks.Load(god, GodCommonUIAssetType.DeckSelection, picture => Show(m_godDeckIllu, picture));
        yield return looks[god].LoadDeckSelectionBorder(picture => Show(m_godDeckBorder, picture));

        static void Show(Image where, Sprite? picture)
        {
            where.Sprite = picture;
            where.SceneObject.Active = true;
        }
    }
}
