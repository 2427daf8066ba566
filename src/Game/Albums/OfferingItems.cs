/*
 * Fills the album's cells for the different kinds of offering. The item classes derive from
 * OfferingItemUI<T> and override ApplyDetails, which sets their texts and starts loading a
 * picture. Pictures come back through callbacks, perhaps after ApplyDetails has returned, and a
 * puzzle piece or quest then passes them to SetImage. The puzzle piece overrides SetImage too: it
 * cuts its part out of the sheet's picture and frames it by its place in the sheet. A quest has no
 * picture of its own and shows that of its reward, beside the progress read from the quest
 * manager.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Albums;

/// <summary>Shows nothing but its picture.</summary>
public abstract partial class PictureOfferingItemUI<T>(i18nTextKey obtention) : OfferingItemUI<T> where T : OfferingDetailsData
{
    /// <summary>
    /// The constructor parameter is kept by the class, so a subclass only names its key in the base
    /// call.
    /// </summary>
    protected override i18nTextKey ObtentionTextKey => obtention;

    protected override void ApplyDetails(OfferingStatus status) => LoadImage();
}

public sealed partial class StoryOfferingItemUI()
    : PictureOfferingItemUI<BackgroundOfferingDetailsData>(i18nTextKey.UI_OFFERING_STORY_OBTAIN_ON)
{
    /// <summary>On the picture.</summary>
    [Authored] private Text m_nameRevelead;

    protected override void ApplyDetails(OfferingStatus status)
    {
        m_nameRevelead.Value = i18n.DisplayedName(Offering.Id);
        base.ApplyDetails(status);
    }
}

public sealed partial class BookOfferingItemUI()
    : PictureOfferingItemUI<BookOfferingDetailsData>(i18nTextKey.UI_OFFERING_BOOK_OBTAIN_ON);

public sealed partial class VideoOfferingItemUI()
    : PictureOfferingItemUI<VideoOfferingDetailsData>(i18nTextKey.UI_OFFERING_VIDEO_OBTAIN_ON);

public sealed partial class QuennelOfferingItemUI()
    : PictureOfferingItemUI<QuennelOfferingDetailsData>(i18nTextKey.UI_OFFERING_QUENNEL_OBTAIN_ON);

public sealed partial class TreasureOfferingItemUI : OfferingItemUI<TreasureOfferingDetailsData>
{
    [Authored] private Text m_rewardText;

    protected override i18nTextKey ObtentionTextKey => i18nTextKey.UI_OFFERING_TREASURE_OBTAIN_ON;

    protected override void ApplyDetails(OfferingStatus status)
    {
        // Without treasure details neither the text nor the picture is touched.
        if (Details is not { } treasure)
            return;
        var reward = OfferingRewardInfo.GetRewardInfo(treasure.Reward);
        m_rewardText.Value = reward.Text;
        LoadImage();
    }
}

/// <summary>A piece of the page's picture. On a page the pieces lie edge to edge, and only its rim is framed; alone a piece has a frame of its own.</summary>
public sealed partial class PuzzleOfferingItemUI : OfferingItemUI<PuzzlePieceOfferingDetailsData>
{
    /// <summary>
    /// Five columns by two rows make ten pieces. The cutting, the margins and the row order all
    /// divide by these, so the sheets' pictures have to be laid out to match.
    /// </summary>
    public const int SLICE_X_COUNT = 5, SLICE_Y_COUNT = 2;

    private const float MARGIN = 10, FRAME_END = 5;

    [Authored] private RectTransform m_imageTopLeft, m_imageTop, m_imageTopRight, m_imageLeft, m_imageRight, m_imageBottomLeft, m_imageBottom, m_imageBottomRight;

    /// <summary>
    /// Place of this piece in its sheet, counted from 0 at the top left. SetImage is given only a
    /// picture, so the loading callback leaves the index here for it.
    /// </summary>
    private int m_indexInSheet;

    protected override i18nTextKey ObtentionTextKey => i18nTextKey.UI_OFFERING_PUZZLE_OBTAIN_ON;

    /// <summary>The margins of a piece: left, bottom, right, top.</summary>
    public static Vector4 ComputeRectOffset(int index, bool inCollection)
    {
        // Index 0 is column 0, row 1, the top left: in the collection it gets 10 on the left and
        // top and 0 elsewhere. Index 7 is column 2, row 0, and gets 10 at the bottom only. Outside
        // the collection all four sides get 10.
        int column = index % SLICE_X_COUNT, row = RowOf(index);
        return inCollection
            ? new(column == 0 ? MARGIN : 0, row == 0 ? MARGIN : 0, column == SLICE_X_COUNT - 1 ? MARGIN : 0, row == SLICE_Y_COUNT - 1 ? MARGIN : 0)
            : new(MARGIN);
    }

    /// <summary>What a piece shows of a picture, within its margins; rows count from the bottom.</summary>
    public static Rect GetPiece(Vector2 picture, int index, Vector4 margins)
    {
        // In a picture of 1000 by 400 a piece is 200 by 200. Index 7 with a bottom margin of 10
        // starts at X 400, Y 10 and is 200 wide and 190 high.
        var size = picture / new Vector2(SLICE_X_COUNT, SLICE_Y_COUNT);
        return new(size.X * (index % SLICE_X_COUNT) + margins.X, size.Y * RowOf(index) + margins.Y, size.X - margins.X - margins.Z, size.Y - margins.Y - margins.W);
    }

    /// <summary>Cuts a piece out of its page's picture.</summary>
    internal static Sprite Cut(Sprite picture, int index, Vector4 margins)
    {
        var piece = GetPiece(picture.Rect.Size, index, margins);
        // The sprite may itself be only a part of its texture, so the corner of its rectangle is
        // added to the piece's.
        return new(picture.Texture, new(picture.Rect.X + piece.X, picture.Rect.Y + piece.Y, piece.Width, piece.Height), new(0.5f));
    }

    protected override void ApplyDetails(OfferingStatus status)
    {
        m_indexInSheet = 0;
        OfferingPictures.LoadPuzzle(Offering, (picture, index) =>
        {
            // Has to be stored before SetImage, which reads it to choose the cut and the frame.
            m_indexInSheet = index;
            // The item may be destroyed before the archive has been read, for example when its
            // page is filled again.
            if (this != null)
                SetImage(picture);
        });
    }

    protected override void SetImage(Sprite? picture)
    {
        if (picture == null)
        {
            base.SetImage(null);
            return;
        }
        var margins = ComputeRectOffset(m_indexInSheet, InCollection);
        base.SetImage(Cut(picture, m_indexInSheet, margins));
        // The image is drawn in from the cell's sides by the margins left out of the cut. Where a
        // margin is 0 it reaches the side of the cell and meets its neighbour.
        Image.Rectangle.OffsetMin = new(margins.X, margins.Y);
        Image.Rectangle.OffsetMax = new(-margins.Z, -margins.W);
        ApplyBorder(left: margins.X > 0, bottom: margins.Y > 0, right: margins.Z > 0, top: margins.W > 0);
    }

    /// <summary>
    /// Indices run from the top row down but rows count from the bottom, hence the subtraction: 0
    /// to 4 give row 1, 5 to 9 give row 0. The last remainder wraps higher ones, so 10 gives row 1
    /// again.
    /// </summary>
    private static int RowOf(int index) => SLICE_Y_COUNT - 1 - index / SLICE_X_COUNT % SLICE_Y_COUNT;

    /// <summary>
    /// A corner shows only where two framed sides meet. An edge also needs its ends set: for index
    /// 0 in the collection the top edge starts 5 in from the left and runs 10 past the right side,
    /// towards the next piece.
    /// </summary>
    private void ApplyBorder(bool left, bool bottom, bool right, bool top)
    {
        m_imageTopLeft.SceneObject.Active = top && left;
        m_imageTopRight.SceneObject.Active = top && right;
        m_imageBottomLeft.SceneObject.Active = bottom && left;
        m_imageBottomRight.SceneObject.Active = bottom && right;
        foreach (var (edge, isShown) in new[] { (m_imageTop, top), (m_imageBottom, bottom) })
        {
            edge.SceneObject.Active = isShown;
            edge.OffsetMin = edge.OffsetMin with { X = End(left) };
            edge.OffsetMax = edge.OffsetMax with { X = -End(right) };
        }
        foreach (var (edge, isShown) in new[] { (m_imageLeft, left), (m_imageRight, right) })
        {
            edge.SceneObject.Active = isShown;
            edge.OffsetMin = edge.OffsetMin with { Y = End(bottom) };
            edge.OffsetMax = edge.OffsetMax with { Y = -End(top) };
        }

        // Where the frame doesn't end it reaches into the next piece.
        static float End(bool hasMargin) => hasMargin ? FRAME_END : -MARGIN;
    }
}

/// <summary>A quest as a picture: what it asks for, how far the player is, and what it brings.</summary>
public sealed partial class QuestOfferingItemUI : OfferingItemUI<QuestOfferingDetailsData>
{
    [Authored] private Text m_rewardValueText, m_completionText;
    [Authored] private Colour m_questColor, m_dungeonQuestColor, m_pvpQuestColor;
    [Authored] private Sprite m_iconDungeon, m_iconPvp;
    [Authored] private Image m_textIdPanel, m_questIcon;
    [Authored] private SceneObject m_completedBackground, m_completedCheck;

    /// <summary>Over the picture of what isn't won yet.</summary>
    [Authored] private Colour m_lockedColour = Colour.White;
    [Authored] private AbstractLoadingBar m_progressBar;

    /// <summary>
    /// Reading this for a quest throws, so code that handles all kinds alike has to leave quests
    /// out.
    /// </summary>
    protected override i18nTextKey ObtentionTextKey => throw new InvalidOperationException("should not be called");

    protected override void ApplyDetails(OfferingStatus status)
    {
        // The quest comes from the offering's origin, not from its details. Without one nothing
        // below is set.
        var quest = (Offering.Origin as OfferingOriginQuest)?.Quest;
        if (quest == null)
        {
            EngineLog.Error($"no quest found for offering {Offering.Id}");
            return;
        }
        SetTextId(i18n.DisplayedName(quest.Id));
        // A newly owned offering counts as done too, so the check shows before the player has
        // looked at it.
        bool isDone = status != OfferingStatus.Locked;
        m_completedCheck.Active = m_completedBackground.Active = isDone;
        Image.Colour = isDone ? Colour.White : m_lockedColour;
        var progress = ZepMain.QuestManager.GetPlayerProgression(quest.Id);
        m_completionText.Value = isDone ? GameSingleton.GetText(i18nTextKey.OFFERING_QUEST_COMPLETED) : $"{progress.Current}/{progress.Max}";
        m_progressBar.SceneObject.Active = !isDone;
        // The cast comes before the division, so 3 of 4 gives 0.75 and not 0. A maximum of 0 is
        // caught first, as 0 / 0 would be NaN.
        m_progressBar.Value = progress.Max == 0 ? 0 : (float)progress.Current / progress.Max;
        ShowReward();
        ShowMode(ZepMain.QuestManager.GetGameMode(quest));
    }

    private void ShowReward()
    {
        if (Details is not { } details)
            return;
        var reward = OfferingRewardInfo.GetRewardInfo(details.Reward);
        m_rewardValueText.Value = $"{reward.Quantity}x";
        reward.LoadSpriteAsync(picture =>
        {
            if (this != null)
                SetImage(picture);
        });
    }

    private void ShowMode(Quest.GameMode mode)
    {
        // Modes without a case of their own get the plain quest colour and no icon; the icon's
        // image is then disabled rather than left without a sprite.
        var (icon, colour) = mode switch
        {
            Quest.GameMode.Dungeon => (m_iconDungeon, m_dungeonQuestColor),
            Quest.GameMode.Pvp_FriendExcluded => (m_iconPvp, m_pvpQuestColor),
            _ => (null, m_questColor),
        };
        m_questIcon.Sprite = icon;
        m_questIcon.Enabled = icon != null;
        m_textIdPanel.Colour = colour;
    }
}
