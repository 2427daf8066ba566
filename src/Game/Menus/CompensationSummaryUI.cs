/*
 * Shows the changed cards in a fixed set of card slots and turns the pages by refilling those
 * slots. WhenCreated must have collected the slots and given them the shared view pool before Init
 * reads the player's version data and calls ShowPage. The arrows go through SetPageIndex, which
 * also ends in ShowPage. Each slot borrows a view from the pool, gives the old one back when it
 * gets another card, and lights the marks for what the current version changed.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

/// <summary>The cards that a new version has changed, page by page, and until when the player gets their full price back.</summary>
public sealed partial class CompensationSummaryUI : AnimatedMenu
{
    [Authored] private Button m_previousPageButton, m_nextPageButton, m_closeButton;
    [Authored] private Text m_currentPage, m_remainingTimeText, m_adviceText;
    [Authored] private SceneObject m_cardsContainer;

    /// <summary>
    /// Filled once from what lies below m_cardsContainer, so the layout and not the code decides
    /// how many cards a page holds.
    /// </summary>
    private readonly List<CompensationSummaryCard> m_items = [];
    private IReadOnlyList<CardDataId> m_cardIds = [];
    private CardViewPool m_cardViewPool = null!;
    private int m_currentIndex;

    public int ItemsPerPage => m_items.Count;

    /// <summary>
    /// Rounds up: 7 cards at 3 a page make (7 + 3 - 1) / 3 = 3 pages, and no cards make 2 / 3 = 0.
    /// Math.Max keeps the divisor from being zero.
    /// </summary>
    public int NumPages => (m_cardIds.Count + ItemsPerPage - 1) / Math.Max(1, ItemsPerPage);

    /// <summary>
    /// Also runs again when the language changes, so it rebuilds all texts but leaves
    /// m_currentIndex alone: the player stays on his page.
    /// </summary>
    public void Init()
    {
        var version = ZepMain.PlayerProfile!.VersionManager;
        m_cardIds = version.ModifiedCards;
        bool isRefunded = version.RecyclableCardCount > 0; // some changed cards can't be recycled
        m_adviceText.Value = isRefunded
            ? $"{GameSingleton.GetText(i18nTextKey.COMPENSATION_SUMMARY_DESCRIPTION_3)} {GameSingleton.GetText(i18nTextKey.COMPENSATION_SUMMARY_DESCRIPTION_4)}"
            : GameSingleton.GetText(i18nTextKey.COMPENSATION_SUMMARY_DESCRIPTION_1);
        // RemainingTime is in seconds and is turned into a local end time: 3600 at 14:00 reads
        // 15:00. With nothing to recycle the line is empty while the period runs and says that it
        // is too late afterwards.
        m_remainingTimeText.Value = isRefunded
            ? GameSingleton.GetText(i18nTextKey.COMPENSATION_SUMMARY_DESCRIPTION_2, GameSingleton.GetText(i18nTextKey.DATE_TIME, Clock.LocalNow.AddSeconds(version.RemainingTime)))
            : version.IsStillRunning ? "" : GameSingleton.GetText(i18nTextKey.COMPENSATION_SUMMARY_DESCRIPTION_TOO_LATE_FOR_RECYCLE);
        ShowPage();
    }

    public void SetPageIndex(int index)
    {
        // The arrows pass the current index plus or minus one unchecked; with 3 pages only 0 to 2
        // get past this line.
        if (NumPages > 0 && (index < 0 || index >= NumPages))
            return;
        m_currentIndex = index;
        ShowPage();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_cardViewPool = new("CompensationSummaryPool_cardView");
        m_closeButton.Click += Close;
        m_previousPageButton.Click += () => SetPageIndex(m_currentIndex - 1);
        m_nextPageButton.Click += () => SetPageIndex(m_currentIndex + 1);
        // Inactive slots must be collected too, since ShowPage is what switches them on.
        m_cardsContainer.AllBelow(m_items, inactive: true);
        m_items.ForEach(i => i.SetCardPool(m_cardViewPool));
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    private void ShowPage()
    {
        m_previousPageButton.Interactable = m_currentIndex > 0;
        m_nextPageButton.Interactable = m_currentIndex < NumPages - 1;
        m_currentPage.Value = NumPages == 0 ? "- / -" : string.Create(CultureInfo.InvariantCulture, $"{m_currentIndex + 1} / {NumPages}");
        // Everything from the page's first card on, not just one page; the loop takes what fits.
        // On page index 2 with 3 slots, 6 of 7 cards are skipped and one is left for slot 0.
        var shown = m_cardIds.Skip(m_currentIndex * ItemsPerPage).ToList();
        for (int i = 0; i < ItemsPerPage; i++)
        {
            var card = i < shown.Count ? GameSingleton.Instance.GetMainTradingCard(shown[i]) : null;
            // Slots past the last card are hidden, and so is one whose card isn't found. A hidden
            // slot keeps its view until its next Init.
            m_items[i].SceneObject.Active = card != null;
            if (card != null)
                m_items[i].Init(card);
        }
    }
}

/// <summary>A card that has changed, with marks on what is new.</summary>
public sealed partial class CompensationSummaryCard : Component
{
    [Authored] private RectTransform m_cardContainer;
    [Authored] private SceneObject m_costOverlay, m_costSpellOverlay, m_atkOverlay, m_hpOverlay, m_mpOverlay, m_descriptionOverlay, m_descriptionSpellOverlay;

    /// <summary>The new values, on the marks that have changed.</summary>
    [Authored] private Text m_cost, m_costSpell, m_atk, m_hp, m_mp;

    private CardViewPool m_pool = null!;
    private CardView? m_currentCardView;

    public void SetCardPool(CardViewPool pool) => m_pool = pool;

    /// <summary>
    /// Called anew for each page on the same slot, so the view of the card before goes back to the
    /// pool first; otherwise views would pile up in the container.
    /// </summary>
    public void Init(TradingCardAsset card)
    {
        if (m_currentCardView != null)
            m_pool.ReleaseItem(m_currentCardView);
        var view = m_currentCardView = m_pool.GetFreeItem(card.CardType, out _);
        view.Transform.SetParent(m_cardContainer, default, Vector3.One);
        view.SceneObject.Active = true;
        view.SetCardInstance(new CardInstance(0, card));
        view.Transform.Index = 0;

        var version = ZepMain.PlayerProfile!.VersionManager.CurrentVersion;
        // A card without an entry for this version gets an empty one, which spares the lines below
        // a null check.
        var change = card.CardData!.VersionModifications.Find(m => m.VersionId == version) ?? new();
        bool isSummon = card.CardType == CardType.Summon;
        // Cost and description have two marks each, one for summons and one for all other cards,
        // and at most one of the two is lit.
        m_costOverlay.Active = change.Cost && isSummon;
        m_costSpellOverlay.Active = change.Cost && !isSummon;
        m_descriptionOverlay.Active = change.Description && isSummon;
        m_descriptionSpellOverlay.Active = change.Description && !isSummon;
        m_atkOverlay.Active = change.Attack;
        m_hpOverlay.Active = change.Life;
        m_mpOverlay.Active = change.Movement;
        m_cost.Value = m_costSpell.Value = $"{card.CardData.CostAP}";
        // Only summons have these three values; for other cards the texts are left as they are.
        if (card.CardData is SummonCardData summon)
            (m_atk.Value, m_hp.Value, m_mp.Value) = ($"{summon.Attack}", $"{summon.Life}", $"{summon.MovementPoint}");
    }
}
