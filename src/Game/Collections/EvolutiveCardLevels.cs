/*
 * Shows what each level of an evolutive card brings and how far the player has come. The abstract
 * window fills its rows through SetInfo and then passes them the reached level through SetXp; each
 * row copies a view for each reward, scales them to fit and darkens them while its level isn't
 * reached. That order matters, because SetInfo throws away the old views and the remembered level,
 * and new views get their locked look only from the next SetLevel. Clicks travel the other way,
 * from a reward view through the events of its row to ChooseCard or ChooseOffering, which
 * subclasses override.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Collections;

/// <summary>Something that a level brings, which is dark until that is reached.</summary>
public interface Lockable : IComponent
{
    /// <summary>
    /// The material is put on only while locked; unlocking passes null in its place, so the call
    /// can be repeated in either direction.
    /// </summary>
    void SetLocked(bool locked, Material material);
}

/// <summary>A card that a level brings.</summary>
public sealed partial class CardRewardView : Component, Lockable
{
    [Authored] private RectTransform m_cardContainer;
    [Authored] private bool m_isSmall = true;
    [Authored] private Button m_button;

    /// <summary>
    /// Null until SetInfo has run; SetLocked does nothing before that.
    /// </summary>
    private CardView? m_cardView;

    public event Action? OnClick;

    /// <summary>
    /// Meant for one call per copy: each call adds another card to the container and another click
    /// handler.
    /// </summary>
    public void SetInfo(TradingCardAsset card)
    {
        m_cardView = ZepMain.PrefabFactory!.GetCardPrefab(card.CardType).Copy(m_cardContainer);
        m_cardView.EnableCollider(false);
        m_cardView.IsSmall = m_isSmall;
        m_cardView.SceneObject.Active = true;
        m_cardView.SetCardInstance(new CardInstance(0, card));
        m_button.Click += () => OnClick?.Invoke();
    }

    public void SetLocked(bool locked, Material material)
    {
        if (m_cardView != null)
            m_cardView.ApplyEffectMaterial(locked ? material : null);
    }
}

/// <summary>Anything else that a level brings, as the album shows it.</summary>
public sealed partial class UnknownOfferingView : Component, Lockable
{
    [Authored] private Image m_image;
    [Authored] private Button m_button;

    public event Action? OnClick;

    /// <param name="sign">Of its kind, as long as there is no picture.</param>
    /// <param name="offering">What the level brings.</param>
    public void SetInfo(Sprite? sign, Offering? offering)
    {
        m_image.Sprite = sign;
        m_button.Click += () => OnClick?.Invoke();
        if (offering == null)
            return;
        // The picture may arrive after the row was cleared and this view destroyed, hence the test
        // of this against null. Without a picture the sign stays.
        OfferingPictures.Load(offering, picture =>
        {
            if (this == null || picture == null)
                return;
            m_image.Sprite = picture;
            // Scenes fill their frame, things stand in it.
            var fitter = m_image.SceneObject.GetOrAdd<AspectFitter>();
            fitter.Ratio = picture.Rect.Width / picture.Rect.Height;
            fitter.Mode = offering.Type is OfferingType.Story or OfferingType.Puzzle or OfferingType.Video ? Aspect.AroundParent : Aspect.InParent;
        });
    }

    public void SetLocked(bool locked, Material material)
    {
        // Gathered anew at each call, so that the dark look covers the images below this object as
        // well as the main picture.
        var parts = new List<Image>();
        SceneObject.AllBelow(parts);
        foreach (var part in parts)
            part.Material = locked ? material : null;
    }
}

/// <summary>One level with all that it brings.</summary>
public sealed partial class EvolutiveCardLevel : Component
{
    private const float SECONDS = 0.1f;

    private readonly List<Lockable> m_list = [];

    [Authored] private Grid m_container;

    [Authored] private Text m_levelText;
    [Authored] private Text? m_xpText;
    [Authored] private Image m_unlockedImage;
    [Authored] private Image m_lockedImage;
    [Authored] private int m_level;
    [Authored] private UnknownOfferingView m_unknownOffering;
    [Authored] private CardRewardView m_cardReward;
    [Authored] private Material m_disabledMaterial;

    /// <summary>
    /// -1 is a real level, below the first, so the unset value has to differ from it; otherwise the
    /// first SetLevel(-1) would return early and leave the row unlocked in looks.
    /// </summary>
    private int m_currentLevel = -2; // of none yet

    public event Action<TradingCardId>? OnCardClick;
    public event Action<OfferingId>? OnOfferingClick;

    /// <summary>From 0.</summary>
    public int Level => m_level;

    /// <param name="card">The evolutive card.</param>
    /// <param name="pictures">The picture of a kind of offering.</param>
    /// <param name="isFoil">Which printings are shown.</param>
    public void SetInfo(EvolutiveCardAsset card, Func<OfferingDetailsData?, Sprite?> pictures, bool isFoil)
    {
        Clear();
        m_levelText.Value = GameSingleton.GetText("COLLECTION_LEVEL", m_level + 1);
        if (m_xpText != null)
            m_xpText.Value = ((uint)EvolutiveCardsHelper.GetXpForLevel(m_level)).ToStringWithSeparators();
        // A card with fewer levels than there are rows leaves this row with its heading and no
        // rewards.
        if (m_level >= card.Data!.Levels.Count)
            return;
        var level = card.Data.Levels[m_level];
        // A level without offerings is represented by its related card.
        if (level.Offerings.Count == 0)
            AddCard(level.RelatedCardId, isFoil);
        foreach (var id in level.Offerings)
        {
            var details = ZepMain.DeckConfiguration!.Cards!.GetOffering(id)?.Details;
            // Cards are shown as real cards, not as a sign; an id without details falls through to
            // the general view with no sign.
            if (details is CardGainOfferingDetailsData gain)
            {
                AddCard(gain.CardId, isFoil);
                continue;
            }
            var view = m_unknownOffering.Copy(m_container.Transform);
            view.SetInfo(pictures(details), ZepMain.OfferingsManager.Get(id));
            view.OnClick += () => OnOfferingClick?.Invoke(id);
            Add(view);
        }
        // Only after the last reward is added, since columns and scale depend on their number.
        Fit();
    }

    /// <param name="level">The level that the player's card has; -1 is below the first.</param>
    public void SetLevel(int level)
    {
        if (level == m_currentLevel)
            return;
        m_currentLevel = level;
        // With level 2 the rows 0, 1 and 2 are unlocked and row 3 is locked; with -1 even row 0 is
        // locked.
        bool locked = level < m_level;
        Show(m_lockedImage, locked);
        Show(m_unlockedImage, !locked);
        foreach (var item in m_list)
            item.SetLocked(locked, m_disabledMaterial);
    }

    public void Clear()
    {
        foreach (var item in m_list)
            ((Component)item).SceneObject.Destroy();
        m_list.Clear();
        // Forces the next SetLevel to run in full, even with the same level, because the new views
        // haven't been darkened yet.
        m_currentLevel = -2;
    }

    /// <summary>
    /// The two authored views serve as templates for copying; copies are switched on when they are
    /// added.
    /// </summary>
    protected override void WhenCreated() => m_unknownOffering.SceneObject.Active = m_cardReward.SceneObject.Active = false;

    private static void Show(Image mark, bool shown)
    {
        // A fade still running would go on writing its alpha over the values set below.
        Tween.CancelAll(mark.SceneObject);
        mark.SceneObject.Active = shown;
        mark.Colour = Colour.White.WithAlpha(0);
        if (shown)
            Tween.Value(mark.SceneObject, 0, 1, SECONDS, a => mark.Colour = Colour.White.WithAlpha(a));
    }

    /// <summary>Divides many things into lines, so that they are as large as can be. In the first level, which is the largest, one alone is as large as it is.</summary>
    private void Fit()
    {
        var room = ((RectTransform)m_container.Transform).Rect.Size;
        // One cell size serves all rewards of the row: that of the card template as soon as there
        // is a card among them.
        var cell = ((RectTransform)(m_list.Exists(static i => ((Component)i).Is(out CardRewardView? _)) ? m_cardReward.Transform : m_unknownOffering.Transform)).Rect.Size;
        (m_container.CellSize, float scale) = (cell, 0);
        // Tries each number of columns and keeps the one with the largest scale. Three cells of
        // 200 by 200 without spacing in a room of 600 by 300 give 0.5 with one column, 0.75 with
        // two and 1 with three, so three are taken. On a tie the fewer columns stay.
        for (int columns = 1; columns <= m_list.Count; columns++)
        {
            // Rows are rounded up: 5 things in 2 columns need (5 + 2 - 1) / 2 = 3.
            var counts = new Vector2(columns, (m_list.Count + columns - 1) / columns);
            // There is one gap fewer than there are cells, so one spacing is taken off the total.
            var share = room / (counts * (cell + m_container.Spacing) - m_container.Spacing);
            float now = m_list.Count == 1 && m_level == 0 ? 1 : Math.Min(share.X, share.Y);
            if (now > scale)
                (m_container.Count, scale) = (columns, now);
        }
        m_container.Transform.LocalScale = new(scale);
    }

    private void AddCard(CardDataId id, bool isFoil)
    {
        // Takes the first printing whose foil matches; if there is none, the reward is left out
        // without a sign.
        var printing = GameSingleton.Instance.GetTradingCards(id)?.FirstOrDefault(c => c.Data!.IsFoil == isFoil);
        if (printing == null)
            return;
        var view = m_cardReward.Copy(m_container.Transform);
        view.SceneObject.Active = true;
        view.SetInfo(printing);
        view.OnClick += () => OnCardClick?.Invoke(printing.Id);
        Add(view);
    }

    /// <summary>The last comes first.</summary>
    private void Add<T>(T view) where T : Component, Lockable
    {
        view.SceneObject.Active = true;
        // Puts the view before its siblings, so m_list runs in the opposite order to what is seen.
        view.Transform.Index = 0;
        m_list.Add(view);
    }
}

/// <summary>What both windows about the levels of an evolutive card share: the levels and the bar below them.</summary>
public abstract partial class AbstractEvolutiveDetailsCardView : CollectionPopup
{
    /// <summary>
    /// The part of the bar that one level takes, the same for each level however much XP it costs.
    /// </summary>
    private const float LEVEL = 1f / EvolutiveCardsHelper.MAX_LEVEL;

    [Authored] private Text m_title;
    [Authored] private Image m_evolutiveCardProgressBar;
    [Authored] private Text m_evolutiveCardProgressText;
    [Authored] private List<EvolutiveCardLevel> m_levels;
    [Authored] private Sprite m_bookSprite, m_videoSprite, m_treasureSprite, m_puzzleSprite, m_quennelSprite, m_storySprite;

    private protected Text Title => m_title;

    /// <param name="card">The evolutive card.</param>
    /// <param name="isFoil">Which printings are shown.</param>
    /// <param name="highest">The last level that is shown.</param>
    private protected void Fill(EvolutiveCardAsset card, bool isFoil, int highest = EvolutiveCardsHelper.MAX_LEVEL)
    {
        // The order counts: rows above the highest are hidden first, then the layout is rebuilt,
        // and only then do the rows measure their containers to scale the rewards.
        SceneObject.Active = true;
        foreach (var level in m_levels)
            level.SceneObject.Active = level.Level <= highest;
        ((RectTransform)Transform).RebuildLayout();
        foreach (var level in m_levels)
            level.SetInfo(card, PictureOf, isFoil);
        // Without such a card the player is treated as having 0 XP, not as being below the first
        // level.
        SetXp(ZepMain.PlayerProfile!.GetEvolutiveCard(card.Id)?.Xp ?? 0);
    }

    /// <param name="xp">Below 0 no level is reached, not even the first.</param>
    private protected void SetXp(int xp)
    {
        // Below 0 the rows get -1, while the bar and the text are worked out as for level 0 with 0
        // XP.
        int level = xp < 0 ? -1 : EvolutiveCardsHelper.GetLevelAtXp(xp), from = Math.Max(0, level);
        xp = Math.Max(0, xp);
        foreach (var row in m_levels)
            row.SetLevel(level);
        int start = EvolutiveCardsHelper.GetXpForLevel(from);
        // The share of the way to the next level. If level 2 began at 100 XP and level 3 at 300,
        // 150 XP would give 0.25 and the bar 2.25 levels. At the highest level there is no next
        // one to ask for; the part is 0 and the bar is full.
        float part = from < EvolutiveCardsHelper.MAX_LEVEL ? (xp - start) / (float)(EvolutiveCardsHelper.GetXpForLevel(from + 1) - start) : 0;
        Fill(m_evolutiveCardProgressBar, (part + from) * LEVEL);
        m_evolutiveCardProgressText.Value = string.Create(CultureInfo.InvariantCulture, $"{xp}/{EvolutiveCardsHelper.XP_AT_MAX_LEVEL}");
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        foreach (var level in m_levels)
        {
            // Subscribed once, as the rows outlive their rewards; Clear destroys only the views
            // inside them.
            level.OnCardClick += ChooseCard;
            level.OnOfferingClick += ChooseOffering;
        }
    }

    /// <summary>
    /// A click on a card does nothing unless a subclass overrides this.
    /// </summary>
    private protected virtual void ChooseCard(TradingCardId card)
    {
    }

    private protected virtual void ChooseOffering(OfferingId offering)
    {
    }

    /// <summary>
    /// Kinds not listed give null, so their view has no sign until its picture is loaded.
    /// </summary>
    private Sprite? PictureOf(OfferingDetailsData? details) => details switch
    {
        BookOfferingDetailsData => m_bookSprite,
        VideoOfferingDetailsData => m_videoSprite,
        TreasureOfferingDetailsData => m_treasureSprite,
        PuzzlePieceOfferingDetailsData => m_puzzleSprite,
        QuennelOfferingDetailsData => m_quennelSprite,
        BackgroundOfferingDetailsData => m_storySprite,
        _ => null,
    };
}
