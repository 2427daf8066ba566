/*
 * Runs the album's screen. A tab leads to ChangeOfferingType, which loads that kind's sheets and
 * calls SetCurrentPage; this picks the page and, at once or after a fade, has FillGrid create the
 * items and ShowCompletion set the bars and the reward button. m_items holds the items created
 * last, so their new marks have to be cleared before the next fill. Marks go on hover, on click,
 * after a delay, and when the page, the kind or the album is left.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Albums;

/// <summary>The album: a tab for each kind, a page for each sheet. What the player has seen is no longer new.</summary>
public sealed partial class OfferingUI : AnimatedMenu
{
    private const int NO_PAGE = -1;

    [Authored] private float m_transitionApperanceDuration = 0.3f;

    /// <summary>What lies on a page for so long has been seen; 0 for never.</summary>
    [Authored] private float m_autoRemoveNewMarkTime = 3;
    [Authored] private float m_removeMarkDuration = 0.8f;

    [Authored] private OfferingMenu m_menu;
    [Authored] private SceneObject m_sheetCompleteBar, m_sheetQuestsBar, m_sheetCompletedBackground, m_sheetRewardButtonPanel;
    [Authored] private Text m_sheetCompletedText, m_pageCounter;
    [Authored] private Button m_sheetRewardButton, m_leftArrow, m_rightArrow;

    /// <summary>Their children are the places of a page.</summary>
    [Authored] private CanvasGroup m_grid10_horiz, m_grid8_vert, m_grid_puzzle_10, m_grid5, m_grid2;

    /// <summary>Holds the pieces of a puzzle together.</summary>
    [Authored] private SceneObject m_starGrid;
    [Authored] private OfferingInfoWindow m_infoWindow;

    private readonly Dictionary<OfferingId, OfferingItemUI> m_items = [];
    private List<OfferingsSheet> m_sheets = [];
    private OfferingType? m_currentType;
    /// <summary>
    /// NO_PAGE after a change of kind makes the next SetCurrentPage show its page without a fade.
    /// </summary>
    private int m_currentPage = NO_PAGE;
    /// <summary>
    /// Seconds until the marks on this page go; at 0 nothing is counted down.
    /// </summary>
    private float m_removeMarksIn;

    public OfferingType? CurrentType => m_currentType;

    /// <summary>
    /// Null while no page is chosen, because ElementAtOrDefault accepts -1 and gives the default.
    /// </summary>
    private OfferingsSheet? Sheet => m_sheets.ElementAtOrDefault(m_currentPage);

    /// <summary>
    /// Depends on both the kind and its sheets, so it is right only once both are set. In the
    /// fallback one large sheet decides for all: if m_grid5 has five places, sheets of 4 and 5 use
    /// it, but a single sheet of 6 moves the whole kind to m_grid10_horiz.
    /// </summary>
    private CanvasGroup Grid => m_currentType switch
    {
        OfferingType.Puzzle => m_grid_puzzle_10,
        OfferingType.Video => m_grid8_vert,
        OfferingType.Quennel => m_grid2,
        // So few stand in one row, as high as the page.
        _ when m_sheets.TrueForAll(s => s.Offerings.Count <= m_grid5.Transform.Count) => m_grid5,
        _ => m_grid10_horiz,
    };

    /// <summary>On the quests' first page with something new.</summary>
    public void OpenOnNewlyOwned()
    {
        m_menu.Select(OfferingType.Quest);
        // Covers a tab that was on already and so reports no change. If the tab did report one,
        // this call returns at once.
        ChangeOfferingType(OfferingType.Quest);
    }

    public void ChangeOfferingType(OfferingType type)
    {
        if (type == m_currentType)
            return;
        // Has to come before SetCurrentPage, which refills m_items and so loses the old page's
        // items.
        RemoveAllNewMarkOnCurrentPage();
        (m_currentType, m_currentPage, m_sheets) = (type, NO_PAGE, ZepMain.OfferingsManager.GetSheets(type));
        foreach (var grid in new[] { m_grid10_horiz, m_grid8_vert, m_grid_puzzle_10, m_grid5, m_grid2 })
            grid.SceneObject.Active = grid == Grid;
        // Two kinds can share a grid, so a fade begun for the last one may still be running on it.
        // It is stopped and the grid made opaque, as the first page doesn't fade in.
        Tween.CancelAll(Grid.SceneObject);
        Grid.Alpha = 1;
        m_starGrid.Active = type == OfferingType.Puzzle;
        SetCurrentPage(0);
    }

    public void Refresh(OfferingId id, OfferingStatus status)
    {
        // Offerings on other pages have no item here; they get their status when their page is
        // filled.
        if (!m_items.TryGetValue(id, out var item) || item == null || !item.SceneObject.ActiveInScene)
            return;
        item.SetStatus(status);
        // ShowCompletion can throw, since GetRewardInfo refuses some rewards, so it is run through
        // Errors.Catch.
        Errors.Catch(nameof(OfferingUI), ShowCompletion);
    }

    /// <summary>Shows how far the page is, if it is the one on the screen.</summary>
    public void SetSheetCompletion(OfferingSheetId id, OfferingSheetState state)
    {
        // The state is read again from the sheet, not taken from the argument.
        if (Sheet?.Id == id)
            Errors.Catch(nameof(OfferingUI), ShowCompletion);
    }

    public void OnLanguageChanged()
    {
        // Items get their texts when they are created, so they are made anew. This also restarts
        // the countdown for the new marks.
        FillGrid();
        Errors.Catch(nameof(OfferingUI), ShowCompletion);
    }

    public override void Close()
    {
        base.Close();
        RemoveAllNewMarkOnCurrentPage();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_infoWindow.SceneObject.Active = m_sheetCompletedBackground.Active = m_sheetRewardButtonPanel.Active = false;
        m_menu.OnSelectionChanged += ChangeOfferingType;
        m_sheetRewardButton.Click += ShowSheetReward;
        m_leftArrow.Click += () => Turn(-1);
        m_rightArrow.Click += () => Turn(1);
    }

    protected override void EachFrame()
    {
        // The first test keeps a stopped countdown from running below 0 and firing in each frame.
        if (m_removeMarksIn > 0 && (m_removeMarksIn -= Clock.Delta) <= 0)
            RemoveAllNewMarkOnCurrentPage();
    }

    private void Turn(int by)
    {
        RemoveAllNewMarkOnCurrentPage();
        SetCurrentPage(m_currentPage + by);
    }

    /// <summary>Who leafs forward comes to the next page with something new.</summary>
    private void SetCurrentPage(int page)
    {
        // Only going forward, or on opening a kind, does the search run, from the wanted page on.
        // From page 1 a step forward asks for 2, but if only 4 has something new it goes to 4; a
        // step back goes to page 0 exactly. The start is clamped because FindIndex accepts the
        // count itself, finding nothing, but throws beyond it.
        if (page >= m_currentPage && m_sheets.FindIndex(Math.Clamp(page, 0, m_sheets.Count), s => s.Offerings.Any(o => o?.Status == OfferingStatus.NewlyOwned)) is >= 0 and var news)
            page = news;
        ZepMain.OfferingsManager.SetLastOfferingPage(m_currentType!.Value, page);
        // Without sheets this gives min(0, -1) = -1, which equals NO_PAGE, so the method ends
        // below.
        page = Math.Min(Math.Max(page, 0), m_sheets.Count - 1);
        if (page == m_currentPage)
            return;
        // Has to be read before m_currentPage is overwritten.
        bool isFirst = m_currentPage == NO_PAGE;
        m_currentPage = page;
        m_pageCounter.Value = string.Create(CultureInfo.InvariantCulture, $"{page + 1}/{m_sheets.Count}");
        m_leftArrow.SceneObject.Active = page > 0;
        m_rightArrow.SceneObject.Active = page < m_sheets.Count - 1;
        // The old items stay until the fade out is done, though Sheet is already the new page; the
        // grid is filled while it can't be seen.
        if (isFirst)
            DisplayGrid();
        else
            Fade(1, 0, () =>
            {
                DisplayGrid();
                Fade(0, 1, null);
            });
    }

    private void Fade(float from, float to, Action? done)
    {
        // Kept in a local so that the tween goes on changing the same grid if the kind changes
        // meanwhile. Cancelling first keeps two fades from working on one alpha.
        var grid = Grid;
        Tween.CancelAll(grid.SceneObject);
        Tween.Value(grid.SceneObject, from, to, m_transitionApperanceDuration, alpha => grid.Alpha = alpha, new() { Ease = Ease.InCubic, Done = done });
    }

    private void DisplayGrid()
    {
        FillGrid();
        Errors.Catch(nameof(OfferingUI), ShowCompletion);
    }

    private void FillGrid()
    {
        var cells = Grid.Transform;
        foreach (var cell in cells)
            cell.DestroyChildren();
        m_items.Clear();
        m_removeMarksIn = m_autoRemoveNewMarkTime;
        var offerings = Sheet?.Offerings ?? [];
        // Offerings beyond the number of places aren't shown: of 12 in a grid of 10, the last two
        // are left out. An empty entry leaves its place free, so the others keep theirs.
        for (int i = 0; i < Math.Min(offerings.Count, cells.Count); i++)
        {
            if (offerings[i] is { } offering)
                Place(offering, (RectTransform)cells[i]);
        }
    }

    private void Place(Offering offering, RectTransform cell)
    {
        var item = ZepMain.OfferingsFactory!.CreateItem(offering, inCollection: true);
        if (item == null)
            return;
        // Anchors from 0 to 1 with no extra size stretch the item over its whole cell.
        var place = (RectTransform)item.Transform;
        place.SetParent(cell, keepWorld: false);
        (place.AnchorMin, place.AnchorMax) = (default, new(1));
        (place.AnchoredPosition, place.SizeDelta) = (default, default);
        item.OnEnter += RemoveNewMark;
        item.OnClick += OnItemClick;
        m_items[offering.Id] = item;
    }

    private void OnItemClick(OfferingItemUI item)
    {
        // The status is read after the reveal, so an offering that has just become Owned opens
        // with this same click.
        RemoveNewMark(item);
        if (item.Offering.Status != OfferingStatus.Owned)
            return;
        if (item.Offering.Type is OfferingType.Story or OfferingType.Book)
            m_infoWindow.Open(item);
        else if (item.Offering.Details is VideoOfferingDetailsData film)
            VideoPlayer.PlayFullScreenMovie(film.Url);
    }

    private void RemoveNewMark(OfferingItemUI item)
    {
        // Hover, click and the sweep of the page can all come here for one item; the status check
        // lets only offerings still new be revealed.
        if (item.Offering.Status != OfferingStatus.NewlyOwned)
            return;
        ZepMain.OfferingsManager.RevealOffering(item.Offering.Id);
        item.RemoveNewMark(m_removeMarkDuration);
    }

    private void RemoveAllNewMarkOnCurrentPage()
    {
        m_removeMarksIn = 0;
        // Nothing called from this loop may add to m_items, as that would break the enumeration.
        // Destroyed items are passed over.
        foreach (var item in m_items.Values.Where(i => i != null))
            RemoveNewMark(item);
    }

    private void ShowCompletion()
    {
        bool isQuests = m_currentType == OfferingType.Quest;
        m_sheetQuestsBar.Active = isQuests;
        var state = Sheet?.Status ?? OfferingSheetState.Running;
        // With its card a page may lose what it had; it isn't complete then, and its reward comes only once.
        bool isEmptied = state == OfferingSheetState.Rewarded && Sheet!.Offerings.Any(static o => o?.Status == OfferingStatus.Locked);
        // False without a sheet too, so the lines after the early return can rely on Sheet.
        bool hasReward = Sheet is { CompletionReward: not NullRewardItemData } && !isEmptied;
        // A full page of quests is paid like any other.
        m_sheetCompleteBar.Active = hasReward && (!isQuests || state != OfferingSheetState.Running);
        // The two bars exclude each other: a running page of quests shows the quests' bar, and a
        // finished one with a reward shows the completion bar instead.
        m_sheetQuestsBar.Active = isQuests && !m_sheetCompleteBar.Active;
        m_sheetCompletedBackground.Active = state != OfferingSheetState.Running && !isEmptied;
        // Done means earned but not yet claimed; once Rewarded, the text stays and the button
        // goes.
        m_sheetRewardButtonPanel.Active = hasReward && state == OfferingSheetState.Done;
        if (!hasReward)
            return;
        string reward = OfferingRewardInfo.GetRewardInfo(Sheet!.CompletionReward).Text;
        m_sheetCompletedText.Value = state != OfferingSheetState.Running ? GameSingleton.GetText(i18nTextKey.OFFERING_SHEET_COMPLETE) + reward
            : $"{GameSingleton.GetText(i18nTextKey.OFFERING_SHEET, reward)}{(FindTeacher() is { } card ? $"\n{GameSingleton.GetText("ALBUM_LEVELS_HINT", i18n.DisplayedName(card.Id))}" : "")}";
    }

    /// <summary>The card whose levels fill the page.</summary>
    private EvolutiveCardData? FindTeacher() => Sheet!.Offerings.Select(static o => (o?.Origin as OfferingOriginEvolutiveCard)?.EvolutiveCard).FirstOrDefault(static c => c != null);

    private void ShowSheetReward()
    {
        // The sheet is held in a local, so the claim is for the page the window was opened on.
        if (Sheet is not { } sheet)
            return;
        m_infoWindow.OpenSheetCompleted(sheet.Id, () =>
        {
            // A claim that nobody hears can be made again.
            if (ZepMain.OfferingsFrame is not { } frame)
                return;
            frame.RewardOfferingsSheetCmd(sheet.Id);
            // Hidden at once so that the claim isn't sent twice; the next ShowCompletion sets it
            // again from the sheet's state.
            m_sheetRewardButtonPanel.Active = false;
        });
    }
}
