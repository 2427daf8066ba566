using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Engine;

namespace Corvane.ZEP.Albums;

/// <summary>The album: a tab for each kind, a page for each sheet.</summary>
public sealed partial class OfferingUI : AnimatedMenu
{
    [Authored] private ToggleAnimated m_btnStory, m_btnPuzzle, m_btnBook, m_btnVideo, m_btnTreasure, m_btnQuennel, m_btnQuest;
    [Authored] private SceneObject m_grid, m_infoWindow;
    [Authored] private Button m_leftArrow, m_rightArrow, m_sheetRewardButton, m_closeButton;
    [Authored] private Text m_pageCounter, m_sheetCompletedText, m_storyNameDesc, m_storyDescription;

    private readonly List<OfferingItemUI> m_items = [];
    private IReadOnlyList<OfferingsSheetAsset> m_sheets = [];
    private int m_currentPage;

    public OfferingType CurrentType { get; private set; }

    private OfferingSheetData? Sheet => m_currentPage < m_sheets.Count ? m_sheets[m_currentPage].Data : null;

    /// <summary>On the first page with something new, the quests' page otherwise.</summary>
    public void OpenOnNewlyOwned()
    {
        var news = Enum.GetValues<OfferingType>().Where(t => ZepMain.OfferingsManager.GetSheets(t).Any(HasNews)).ToList();
        var type = news.Count > 0 ? news[0] : OfferingType.Quest;
        TabOf(type).IsOn = true;
        ChangeOfferingType(type);
    }

    public void ChangeOfferingType(OfferingType type)
    {
        RevealPage();
        CurrentType = type;
        m_sheets = ZepMain.OfferingsManager.GetSheets(type);
        m_currentPage = Math.Max(0, m_sheets.ToList().FindIndex(HasNews));
        ShowSheet();
    }

    public void Refresh(OfferingId id, OfferingStatus status)
    {
        foreach (var item in m_items.Where(i => i.Id == id))
            item.SetStatus(status);
    }

    public void SetSheetCompletion(OfferingSheetId id, OfferingSheetState state)
    {
        if (Sheet?.Id == id)
            ShowCompletion();
    }

    /// <summary>What was shown is no longer new.</summary>
    public void RevealPage()
    {
        foreach (var id in Sheet?.Offerings ?? [])
            ZepMain.OfferingsManager.RevealOffering(id);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_grid.AllBelow(m_items, inactive: true);
        m_infoWindow.Active = false;
        m_leftArrow.Click += () => Turn(-1);
        m_rightArrow.Click += () => Turn(1);
        m_closeButton.Click += () => m_infoWindow.Active = false;
        m_sheetRewardButton.Click += Claim;
        foreach (var item in m_items)
            item.OnClick += OpenInfoWindow;
        foreach (var type in Enum.GetValues<OfferingType>().Where(t => t != OfferingType.Card))
        {
            TabOf(type).OnToggleReallyChanged += on =>
            {
                if (on && type != CurrentType)
                    ChangeOfferingType(type);
            };
        }
    }

    private static bool HasNews(OfferingsSheetAsset sheet)
        => sheet.Data!.Offerings.Exists(o => ZepMain.OfferingsManager.GetState(o) == OfferingStatus.NewlyOwned);

    private ToggleAnimated TabOf(OfferingType type) => type switch
    {
        OfferingType.Story => m_btnStory,
        OfferingType.Puzzle => m_btnPuzzle,
        OfferingType.Book => m_btnBook,
        OfferingType.Video => m_btnVideo,
        OfferingType.Treasure => m_btnTreasure,
        OfferingType.Quennel => m_btnQuennel,
        _ => m_btnQuest,
    };

    private void Turn(int by)
    {
        RevealPage();
        m_currentPage = Math.Clamp(m_currentPage + by, 0, Math.Max(0, m_sheets.Count - 1));
        ShowSheet();
    }

    private void ShowSheet()
    {
        m_leftArrow.SceneObject.Active = m_currentPage > 0;
        m_rightArrow.SceneObject.Active = m_currentPage < m_sheets.Count - 1;
        m_pageCounter.Value = string.Create(CultureInfo.InvariantCulture, $"{m_currentPage + 1}/{Math.Max(1, m_sheets.Count)}");
        var offerings = Sheet?.Offerings ?? [];
        for (int i = 0; i < m_items.Count; i++)
        {
            m_items[i].SceneObject.Active = i < offerings.Count;
            if (i < offerings.Count)
                m_items[i].Set(offerings[i], CurrentType);
        }
        ShowCompletion();
    }

    private void ShowCompletion()
    {
        var state = Sheet is { } sheet ? ZepMain.OfferingsManager.GetSheetState(sheet.Id) : OfferingSheetState.Running;
        var offerings = Sheet?.Offerings ?? [];
        string count = string.Create(CultureInfo.InvariantCulture, $"{offerings.Count(o => ZepMain.OfferingsManager.GetState(o) != OfferingStatus.Locked)} / {offerings.Count}");
        m_sheetCompletedText.Value = GameSingleton.GetText(state == OfferingSheetState.Running ? i18nTextKey.OFFERING_SHEET : i18nTextKey.OFFERING_SHEET_COMPLETE, count)
            + (state == OfferingSheetState.Running ? "" : count);
        m_sheetRewardButton.SceneObject.Active = state == OfferingSheetState.Done;
    }

    private void Claim()
    {
        if (Sheet is not { } sheet || ZepMain.OfferingsFrame is not { } frame)
            return;
        m_sheetRewardButton.SceneObject.Active = false;
        frame.RewardOfferingsSheetCmd(sheet.Id);
    }

    private void OpenInfoWindow(OfferingItemUI item)
    {
        ZepMain.OfferingsManager.RevealOffering(item.Id);
        if (CurrentType is not (OfferingType.Story or OfferingType.Book) || ZepMain.OfferingsManager.GetState(item.Id) != OfferingStatus.Owned)
            return;
        m_storyNameDesc.Value = i18n.DisplayedName(item.Id);
        m_storyDescription.Value = i18n.DisplayedDescription(item.Id);
        m_infoWindow.Active = true;
    }
}

/// <summary>One piece of the album, or the place where it will be.</summary>
public sealed partial class OfferingItemUI : Component
{
    [Authored] private Button m_button;
    [Authored] private SceneObject m_lockedView, m_revealedView, m_highlight;
    [Authored] private Text m_name, m_obtention;

    public event Action<OfferingItemUI>? OnClick;

    public OfferingId Id { get; private set; }

    public void Set(OfferingId id, OfferingType type)
    {
        Id = id;
        m_name.Value = i18n.DisplayedName(id);
        // A quest tells beforehand what to do; a story is read in its window.
        m_obtention.Value = type is OfferingType.Story or OfferingType.Book ? "" : i18n.DisplayedDescription(id);
        SetStatus(ZepMain.OfferingsManager.GetState(id));
    }

    public void SetStatus(OfferingStatus status)
    {
        m_lockedView.Active = status == OfferingStatus.Locked;
        m_revealedView.Active = status != OfferingStatus.Locked;
        m_highlight.Active = status == OfferingStatus.NewlyOwned;
    }

    protected override void WhenCreated() => m_button.Click += () => OnClick?.Invoke(this);
}
