/*
 * Finds the copies that a player owns beyond the deck limit, and asks before cards are given up.
 * RecycleHelper counts and prices them, and CraftUI hands the result to the rows and the total of
 * AutoRecycleWindow. After a yes that window raises OnAutoRecycleClick, which CraftUI passes on,
 * and then watches the fragments in the profile for the answer; the recycling itself is up to the
 * listeners. RecycleConfirmationUI stands apart from this path: it asks about a single card and
 * runs the action its caller gave. Limits and prices come from ZepMain.DeckConfiguration, which
 * must be there before anything is counted.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

/// <summary>Copies beyond those that a deck may hold. Each printing has its own.</summary>
public static class RecycleHelper
{
    /// <summary>What all of them would bring now, in fragments.</summary>
    public static int TotalRecycleValue()
        => ZepMain.PlayerProfile is { } player ? CountSurplus(GameSingleton.Instance.AllDisplayableTradingCards, player.Cards).Values.Sum(static s => s.Value) : 0;

    /// <summary>How many there are of each rarity, and what they bring.</summary>
    public static Dictionary<CardRarity, (int Count, int Value)> CountSurplus(IEnumerable<TradingCardAsset> cards, IReadOnlyDictionary<TradingCardId, int> owned)
    {
        var rules = ZepMain.DeckConfiguration!;
        // Each rarity gets an entry, also when nothing is surplus, so that callers such as
        // CraftUI.SetCards can look one up without a test.
        var surplus = Enum.GetValues<CardRarity>().ToDictionary(static r => r, static _ => (Count: 0, Value: 0));
        foreach (var card in cards)
        {
            var rarity = card.CardData!.Rarity;
            // With 5 copies, a limit of 3 and a price of 10, 2 copies and 20 fragments are added.
            // A card that isn't owned counts as 0 and can't exceed its limit.
            int more = owned.GetValueOrDefault(card.Id) - rules.GetMaxPerDeck(rarity);
            if (more > 0)
                surplus[rarity] = (surplus[rarity].Count + more, surplus[rarity].Value + more * rules.GetSellingPrice(rarity, card.Data!.IsFoil));
        }
        return surplus;
    }
}

/// <summary>The copies of a rarity that can go.</summary>
public sealed partial class UselessCardUI : Component
{
    [Authored] private CardRarity m_rarity;
    [Authored] private Text m_cardCount;
    [Authored] private Text m_rarityText;
    [Authored] private Image m_icon;

    public CardRarity Rarity => m_rarity;

    public Text CardCount => m_cardCount;

    public void UpdateDisplay()
    {
        m_rarityText.Value = i18n.DisplayedText(m_rarity);
        var gem = ZepMain.DeckConfiguration!.GetRarityGemData(m_rarity);
        // A rarity without gem data clears the icon, so that no earlier one stays.
        m_icon.Sprite = gem == null ? null : gem.Sprite;
    }

    protected override void WhenEnabled() => UpdateDisplay();
}

/// <summary>Turns all copies that no deck can hold into fragments.</summary>
public sealed partial class AutoRecycleWindow : CollectionPopup
{
    private const float BUTTON_SECONDS = 0.5f, ANSWER_SECONDS = 4, FLIGHT_SECONDS = 2;

    [Authored] private Button m_recycleButton;
    [Authored] private List<UselessCardUI> m_uselessCardByRarity;
    [Authored] private Text m_totalZubels;
    [Authored] private RectTransform m_iconZubels;
    [Authored] private SceneObject m_fxButton;
    [Authored] private SceneObject m_fxRecycle;

    /// <summary>
    /// While it runs, the button stays off and another yes starts nothing.
    /// </summary>
    private Routine m_recycling;
    private int m_total;

    /// <summary>The player has said yes.</summary>
    public event Action? OnAutoRecycleClick;

    public IReadOnlyList<UselessCardUI> UselessCardByRarity => m_uselessCardByRarity;

    public void SetTotalZubels(int total)
    {
        m_total = total;
        m_totalZubels.Value = string.Create(CultureInfo.InvariantCulture, $"+{total}");
        UpdateButton();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_recycleButton.Click += OnRecycleCards;
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        UpdateButton();
    }

    /// <summary>
    /// Asks for the routine as well as the total, because SetTotalZubels can be called during a
    /// recycling and mustn't turn the button on again.
    /// </summary>
    private void UpdateButton() => m_recycleButton.Interactable = m_total > 0 && !m_recycling.Running;

    private void OnRecycleCards()
    {
        // The click only asks. Recycling starts in the handler for yes, and no just closes the
        // question.
        var question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.UI_CRAFT_RECYCLE_ALL), GameSingleton.GetText(i18nTextKey.UI_SURE), "",
            GameSingleton.GetText(i18nTextKey.UI_YES), GameSingleton.GetText(i18nTextKey.UI_NO));
        question.About(this).SetOnNoAction(question.Close).SetOnYesAction(() =>
        {
            // A second click while the question closes finds it running.
            if (!m_recycling.Running)
                m_recycling = Run(Recycle());
            question.Close();
        });
    }

    private IEnumerator Recycle()
    {
        m_recycleButton.Interactable = false;
        // There may be no top bar. Recycling then goes on without the flight of shards, which
        // needs the bar's icon as its goal.
        var top = UICreator.Instance.TopUI;
        if (top != null)
            top.CurrencyCount.DisplayFragments = true;
        m_fxButton.Copy(m_recycleButton.Transform).Active = true;
        // Must be read before the event is raised, since HasArrived compares with it; read later,
        // it could already hold the new amount and the change would go unseen.
        uint before = ZepMain.PlayerProfile!.Fragments;
        // If the routine is disposed during this wait, the finally block still raises the event,
        // but nothing after it runs.
        try
        {
            yield return Waitable.Seconds(BUTTON_SECONDS);
        }
        finally
        {
            OnAutoRecycleClick?.Invoke(); // also for who has said yes and closes the window at once
        }
        yield return Patience.Wait(null, HasArrived, ANSWER_SECONDS); // a server that refuses may say nothing
        // Tested again because the wait also ends when its time is up. Then the shards and their
        // pause are left out, and the window just closes.
        if (HasArrived())
        {
            if (top != null)
                ShardFlight.Begin(m_fxRecycle, m_iconZubels, top.CurrencyCount.FragmentIconContainer);
            yield return Waitable.Seconds(FLIGHT_SECONDS);
        }
        Close();

        // Each change counts, whether up or down. A missing profile gives null, which differs from
        // a number too, so it also ends the wait.
        bool HasArrived() => ZepMain.PlayerProfile?.Fragments != before;
    }
}

/// <summary>Some shards on their way from a place to another.</summary>
internal static class ShardFlight
{
    private const int SHARDS = 12;
    private const float STEP = 0.06f, SECONDS = 0.7f;

    /// <summary>
    /// The shards start 0.06 seconds apart: the last one leaves after 11 * 0.06 = 0.66 seconds and
    /// lands at 1.36, within the 2 seconds for which AutoRecycleWindow stays open. The goal's
    /// position is read at the start, so the shards don't follow it if it moves.
    /// </summary>
    public static void Begin(SceneObject template, RectTransform from, RectTransform to)
    {
        for (int i = 0; i < SHARDS; i++)
        {
            // Declared inside the loop, so that each Done destroys its own copy and the template
            // stays.
            var shard = template.Copy(from);
            shard.Active = true;
            Tween.Move(shard.Transform, to.Position, SECONDS, new() { Delay = i * STEP, Ease = Ease.InOutCubic, Done = () => shard.Destroy() });
        }
    }
}

/// <summary>Holds the button that recycles what no deck can hold, with the number of such copies.</summary>
public sealed partial class CraftUI : Component
{
    [Authored] private AutoRecycleWindow m_autoRecycleWindow;
    [Authored] private Button m_autoRecycleButton;
    [Authored] private Counter m_recycleButtonCounter;
    [Authored] private SceneObject m_recycleButtonWink;

    /// <summary>
    /// Counts copies, not different cards: 2 too many of one and 1 of another make 3.
    /// </summary>
    private int m_recyclableCards;
    private CollectionDisplayMode m_displayMode;

    public event Action? OnAutoRecycle;
    public event Action? OnAutoRecycleOpen;
    public event Action? OnAutoRecycleClose;

    public Button RecycleButton => m_autoRecycleButton;

    /// <summary>
    /// Call it again whenever the cards or their counts change; the rows, the total and the button
    /// hold only what was computed here.
    /// </summary>
    public void SetCards(IEnumerable<TradingCardAsset> cards, IReadOnlyDictionary<TradingCardId, int> cardsCount)
    {
        var surplus = RecycleHelper.CountSurplus(cards, cardsCount);
        foreach (var row in m_autoRecycleWindow.UselessCardByRarity)
            row.CardCount.Value = surplus[row.Rarity].Count.ToString(CultureInfo.InvariantCulture);
        m_recyclableCards = surplus.Values.Sum(static s => s.Count);
        m_autoRecycleWindow.SetTotalZubels(surplus.Values.Sum(static s => s.Value));
        UpdateRecycleButton();
    }

    public void SetDisplayMode(CollectionDisplayMode mode)
    {
        m_displayMode = mode;
        UpdateRecycleButton();
    }

    protected override void WhenCreated()
    {
        // The lambdas look at the events when they are raised, so handlers that are added to
        // CraftUI later are reached as well.
        m_autoRecycleWindow.OnAutoRecycleClick += () => OnAutoRecycle?.Invoke();
        m_autoRecycleWindow.OnOpen += () => OnAutoRecycleOpen?.Invoke();
        m_autoRecycleWindow.OnClose += () => OnAutoRecycleClose?.Invoke();
        m_autoRecycleWindow.OnCloseComplete += UpdateRecycleButton;
        m_autoRecycleButton.Click += m_autoRecycleWindow.Open;
        UpdateRecycleButton();
    }

    private void UpdateRecycleButton()
    {
        m_recycleButtonCounter.SetValue(m_recyclableCards);
        // The mode decides whether the button is seen, the count whether it can be clicked. In the
        // collection with nothing to recycle it is visible but off, and the wink is hidden.
        m_autoRecycleButton.SceneObject.Active = m_displayMode == CollectionDisplayMode.COLLECTION;
        m_autoRecycleButton.Interactable = m_recyclableCards > 0;
        m_recycleButtonWink.Active = m_recyclableCards > 0 && m_displayMode == CollectionDisplayMode.COLLECTION;
    }
}

/// <summary>
/// Asks before a card is recycled, and names the decks that would miss it. An infinite card can be kept for some seconds more. Keys only
/// keep the card.
/// </summary>
public sealed partial class RecycleConfirmationUI : AnimatedMenu
{
    private const float UNFOLD_SECONDS = 0.3f, COUNTDOWN_SECONDS = 4;

    [Authored] private Text m_description;
    [Authored] private Text m_modifiedDecksText;
    [Authored] private SceneObject m_modifiedDecksContainer;
    [Authored] private Button m_confirm;
    [Authored] private Button m_cancel;
    [Authored] private Image? m_progressBar;

    /// <summary>Its height unfolds the place of the bar.</summary>
    [Authored] private LayoutSize m_progressBarLayoutElement;

    /// <summary>
    /// Confirm takes it, while Cancel and WhenDisabled drop it, so each Open leads to one call at
    /// most.
    /// </summary>
    private Action? m_onConfirm;
    private bool m_useTimer;
    private float? m_barHeight;

    [Authored] public event Action? OnConfirmSound;

    /// <param name="card">The card that would go.</param>
    /// <param name="loss">What becomes of it.</param>
    /// <param name="onConfirm">Called once, if the player says yes and doesn't think better of it.</param>
    public void Open(TradingCardAsset card, string loss, Action onConfirm)
    {
        SceneObject.Active = true;
        // A countdown left from the card before would otherwise end in Confirm and run the new
        // card's action.
        Tween.CancelAll(SceneObject);
        m_onConfirm = onConfirm;
        m_confirm.Interactable = m_cancel.Interactable = true;
        // Read only the first time, because the unfolding overwrites PreferredHeight, and a later
        // reading could find it half unfolded.
        m_barHeight ??= m_progressBarLayoutElement.PreferredHeight;
        m_progressBarLayoutElement.SceneObject.Active = false;
        m_useTimer = card.CardData!.Rarity == CardRarity.Infinite;
        m_description.Value = loss;
        var player = ZepMain.PlayerProfile!;
        // What is left after one copy has gone. With 3 owned, 2 are left: a deck that uses 3 is
        // named, one that uses 2 isn't.
        int left = player.GetCardCount(card.Id) - 1;
        var decks = player.DeckProvider.GetCustomDecks().Where(d => d.GetTradingCardOccurenceNumber(card.Id) > left).Select(static d => d.Name).ToList();
        m_modifiedDecksContainer.Active = decks.Count > 0;
        if (decks.Count > 0)
            m_modifiedDecksText.Value = GameSingleton.GetText(i18nTextKey.UI_CRAFT_RECYCLE_DECK_MODIFICATION_QUESTION, decks.Count, string.Join(", ", decks));
        base.Open();
    }

    public void SetPercentage(float share)
    {
        if (m_progressBar == null)
            return;
        // The share is the right anchor of the bar: 1 fills its place, 0.5 half of it. Next to
        // nothing hides the bar.
        m_progressBar.Rectangle.AnchorMax = m_progressBar.Rectangle.AnchorMax with { X = share };
        m_progressBar.SceneObject.Active = share > 0.001f;
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_confirm.Click += BeginConfirm;
        m_cancel.Click += Cancel;
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ShortcutManager.Register(Shortcut.Cancel, OnShortcut);
        ShortcutManager.Register(Shortcut.Submit, OnShortcut);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        ShortcutManager.Unregister(Shortcut.Cancel, OnShortcut);
        ShortcutManager.Unregister(Shortcut.Submit, OnShortcut);
        // Without this the countdown could still confirm after the window has gone.
        Tween.CancelAll(SceneObject);
        m_onConfirm = null;
    }

    /// <summary>
    /// Other cards than infinite ones are confirmed at once. For an infinite one the cancel button
    /// stays on during the countdown, and that is the player's time to keep the card.
    /// </summary>
    private void BeginConfirm()
    {
        m_confirm.Interactable = false;
        if (!m_useTimer)
        {
            Confirm();
            return;
        }
        m_progressBarLayoutElement.SceneObject.Active = true;
        Tween.Value(SceneObject, 0, m_barHeight!.Value, UNFOLD_SECONDS, h => m_progressBarLayoutElement.PreferredHeight = h);
        // Runs beside the unfolding and on the same object, so that one CancelAll stops both.
        // Confirm is called only if the 4 seconds run out.
        Tween.Value(SceneObject, 1, 0, COUNTDOWN_SECONDS, SetPercentage, new() { Done = Confirm });
        OnConfirmSound?.Invoke();
    }

    private void Confirm()
    {
        m_cancel.Interactable = false;
        // Taken out of the field before it runs, so that nothing it sets off can run it a second
        // time.
        var action = m_onConfirm;
        m_onConfirm = null;
        action?.Invoke();
        Close();
    }

    private void Cancel()
    {
        Tween.CancelAll(SceneObject);
        m_onConfirm = null;
        m_confirm.Interactable = m_cancel.Interactable = false;
        Close();
    }

    private bool OnShortcut(Shortcut shortcut)
    {
        // The button is off once the card is confirmed or kept, so a key pressed while the window
        // closes does nothing more.
        if (m_cancel.Interactable)
            Cancel();
        return true;
    }
}
