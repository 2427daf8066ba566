/*
 * Panels for single kinds of reward: cards, card backs, customisations, boosters, gods, decks,
 * offerings and season chests. A panel is filled through its SetInfo, which picks pictures and
 * texts from the configuration; RewardCards and GodPictures hold the loading that several of them
 * share. Where SetInfo returns an IEnumerator, it has to be run as a coroutine, because it waits
 * for an archive before using its pictures. Later callbacks, such as SwitchSides and Explosion,
 * rely on what SetInfo has stored.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Rewarding;

/// <summary>Cards for panels to show.</summary>
internal static class RewardCards
{
    /// <summary>Null for an unknown card.</summary>
    public static CardView? Lay(TradingCardId id, Transform place, int instance = 0)
    {
        var card = GameSingleton.Instance.GetTradingCard(id);
        return card == null ? null : ZepMain.PrefabFactory!.LayCard(card, place, instance);
    }
}

/// <summary>Copies of a card; those behind are darker.</summary>
public partial class CardRewardUI : AbstractRewardUI
{
    /// <summary>
    /// Taken off per step backwards: the front copy has brightness 1, the next 0.8, the third 0.6.
    /// </summary>
    private const float SHADE = 0.2f;

    /// <summary>All cards; it gives way to the right for each.</summary>
    [Authored] private RectTransform m_cardsTransfrom;
    [Authored] private float m_deltaPerCard = 10;

    /// <summary>The front one first.</summary>
    [Authored] private List<RectTransform> m_cardsDummy = [];

    /// <summary>
    /// Kept for PlayOpenSound, which picks its sound by it.
    /// </summary>
    private int m_cardCount;

    [Authored] public event Action? OnCardSingleOpenSound;
    [Authored] public event Action? OnCardMultipleOpenSound;

    public TradingCardId TradingCradId { get; private set; }

    /// <summary>
    /// Meant for one call per panel, since the shift below is added to the current position.
    /// </summary>
    public virtual void SetInfo(TradingCardId cardId, int cardCount, bool shortText = false)
    {
        (TradingCradId, m_cardCount) = (cardId, cardCount);
        for (int i = 0; i < m_cardsDummy.Count; i++)
        {
            // More copies than places are told by the text alone; with fewer, the places at the
            // back are switched off.
            m_cardsDummy[i].SceneObject.Active = i < cardCount;
            if (i < cardCount && RewardCards.Lay(cardId, m_cardsDummy[i], i) is var view && view != null)
                view.SetColor(Colour.White * (1 - SHADE * i));
        }
        // Counts only the places in use: 5 copies on 3 places shift by 3 * 10 = 30 with the
        // default step.
        m_cardsTransfrom.LocalPosition += new Vector3(m_deltaPerCard * Math.Min(m_cardsDummy.Count, cardCount), 0, 0);
        var god = GameSingleton.Instance.GetTradingCard(cardId)!.CardData!.GodType;
        // A neutral card has no god to name, so it takes texts with the count alone.
        if (god == God.None)
            SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_CARD_TEXT_SHORT_NEUTRAL, cardCount), GameSingleton.GetText(i18nTextKey.REWARD_CARD_TEXT_NEUTRAL, cardCount));
        else
            SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_CARD_TEXT_SHORT, cardCount, i18n.DisplayedText(god)),
                GameSingleton.GetText(i18nTextKey.REWARD_CARD_TEXT, cardCount, i18n.DisplayedText(god)));
    }

    /// <summary>
    /// A count below 2 takes the sound for a single card.
    /// </summary>
    protected override void PlayOpenSound() => (m_cardCount < 2 ? OnCardSingleOpenSound : OnCardMultipleOpenSound)?.Invoke();
}

/// <summary>A card that an evolutive card has brought along.</summary>
public sealed partial class EvolutiveCardCardRewardUI : CardRewardUI
{
    [Authored] private Text m_titleText;

    public void SetInfo(TradingCardId cardId, int cardCount, EvolutiveCardData evolutiveCard, int level, bool shortText = false)
    {
        // Lays the cards and writes the usual texts, which the next steps replace; the order
        // matters, or the count texts would win.
        base.SetInfo(cardId, cardCount, shortText);
        string name = i18n.DisplayedName(GameSingleton.Instance.GetTradingCard(cardId)!.CardData!.Id);
        SetTexts(name, GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_TEXT, name), full: true);
        // The level counts from 0, hence the 1 added for display.
        m_titleText.Value = GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_LEVEL_GAIN_TITLE, i18n.DisplayedName(evolutiveCard.Id), level + 1);
    }
}

public sealed partial class CardBackRewardUI : AbstractRewardUI
{
    [Authored] private Image m_cardBackImage;

    public void SetInfo(CardBackId backId, bool shortText = false)
    {
        var back = ZepMain.DeckConfiguration!.GetCardBack(backId);
        // An unknown card back leaves the authored picture in place, and the texts, which don't
        // name it, are set all the same.
        if (back != null)
            m_cardBackImage.Sprite = back.BackSprite;
        SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_CARD_BACK_TEXT_SHORT), GameSingleton.GetText(i18nTextKey.REWARD_CARD_BACK_TEXT));
    }
}

/// <summary>Something to show of oneself; one of the four kinds is seen.</summary>
public sealed partial class CustomisationRewardUI : AbstractRewardUI
{
    [Authored] private SceneObject m_pedestal, m_trophy, m_emote, m_dialog;
    [Authored] private Image m_pedestalImage, m_trophyImage, m_emoteImage;
    [Authored] private Text m_dialogText;

    /// <summary>
    /// Nothing is filled in until the returned enumerator is run, texts included.
    /// </summary>
    public IEnumerator SetInfo(CustomisationId id, bool shortText = false)
    {
        // Comes first, because Load below reads from this bundle immediately, without waiting.
        yield return this.HoldArchive(AssetBundleUtility.CustomisationBundle);
        var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(id.Value);
        // Null for an unknown customisation; it equals none of the four kinds, so all four objects
        // are hidden and the text is empty.
        var kind = customisation == null ? (CustomisationType?)null : customisation.GetCustomType();
        string text = customisation == null ? "" : customisation.GetRewardText();
        SetTexts(text, text);
        m_pedestal.Active = kind == CustomisationType.Pedestal;
        m_trophy.Active = kind == CustomisationType.Trophy;
        m_emote.Active = kind == CustomisationType.ChatEmote;
        m_dialog.Active = kind == CustomisationType.ChatDialog;
        // The type of the object decides which field gets the content, while the kind above
        // decides which object is visible; a new sort of customisation needs both.
        if (customisation.Is(out PedestalCustomisation? pedestal))
            m_pedestalImage.Sprite = Load(pedestal.PreviewSpritePath);
        else if (customisation.Is(out TrophyCustomisation? trophy))
            m_trophyImage.Sprite = Load(trophy.PreviewSpritePath);
        else if (customisation.Is(out ChatEmoteCustomisation? emote))
            m_emoteImage.Sprite = Load(emote.PreviewSpritePath);
        else if (customisation.Is(out ChatDialogCustomisation? dialog))
            m_dialogText.Value = dialog.GetDisplayText();

        static Sprite? Load(SpritePath picture) => picture.LoadImmediate(AssetBundleUtility.CustomisationBundle);
    }
}

/// <summary>Packets of cards; the creature that they come in greets the player.</summary>
public sealed partial class BoosterRewardUI : AbstractRewardUI
{
    [Authored] private Transform m_boosterAnimContainer, m_boosterFxContainer;

    /// <summary>For a packet without a creature of its own.</summary>
    [Authored] private Image m_picture;

    public void SetInfo(BoosterId boosterId, int count, bool shortText = false)
    {
        // The booster's own creature comes first, then its quest picture. An unknown booster has
        // neither, but its texts are still written.
        var booster = GameSingleton.Instance.GetBooster(boosterId);
        var creature = booster == null ? null : booster.GetOpenBoosterPrefab();
        if (creature != null)
            creature.Copy(m_boosterAnimContainer).Name = "BoosterAnim";
        else if (booster != null)
            m_picture.Sprite = booster.GetQuestRewardSprite();
        // Either the creature or the picture is seen, never both.
        m_picture.SceneObject.Active = creature == null;
        // Independent of the creature: a booster shown by its picture can have an effect as well.
        var effect = booster == null ? null : booster.GetBoosterRewardFXPrefab();
        if (effect != null)
            effect.Copy(m_boosterFxContainer);
        string name = i18n.DisplayedName(boosterId);
        SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_BOOSTER_TEXT_SHORT, count, name), GameSingleton.GetText(i18nTextKey.REWARD_BOOSTER_TEXT, count, name));
    }
}

/// <summary>A god alone, for screens that lay panels out themselves.</summary>
public sealed partial class GodUnlockRewardUI : AbstractRewardUI
{
    [Authored] private Image m_levelUpSprite;
    [Authored] private RawImage? m_glow;

    /// <summary>
    /// Only hands the coroutine on, so the caller has to run it; it sets no texts.
    /// </summary>
    public IEnumerator SetInfo(God god, bool shortText = false) => GodPictures.Show(this, god, m_levelUpSprite, m_glow);
}

/// <summary>
/// Loads a god's picture, and his glow where a panel has one, for the panels of gods and decks.
/// </summary>
internal static class GodPictures
{
    /// <summary>
    /// The archive is held in the name of the owner before the assets are asked for. Picture and
    /// glow load one after the other, and whoever yields on this goes on only when both are there.
    /// </summary>
    public static IEnumerator Show(Component owner, God god, Image picture, RawImage? glow)
    {
        yield return owner.HoldArchive(AssetBundleUtility.GodsUiBundleName);
        var looks = GameSingleton.Instance.GodUIAssetDictionnary[god];
        yield return looks.LoadLevelUp(sprite => picture.Sprite = sprite);
        if (glow != null)
            yield return looks.LoadLevelUpGlow(texture => glow.Texture = texture);
    }
}

/// <summary>A god joins the player and brings a deck, of which some cards are seen.</summary>
public sealed partial class DeckUnlockRewardUI : AbstractRewardUI
{
    /// <summary>
    /// Bounds the tries, so that the search ends even when the deck has fewer distinct cards than
    /// there are places.
    /// </summary>
    private const int DRAWS = 20;

    [Authored] private Image m_levelUpSprite;
    [Authored] private RawImage? m_glow;
    [Authored] private List<RectTransform> m_cardContainers = [];

    [Authored] public event Action? OnCardSound;
    [Authored] public event Action? OnGodSound;

    /// <summary>
    /// The text is set at once, the god's picture follows after loading, and the cards come last.
    /// </summary>
    public IEnumerator SetInfo(Deck deck, bool shortText = false)
    {
        string text = GameSingleton.GetText(i18nTextKey.DECK_UNLOCK, i18n.DisplayedText(deck.God));
        SetTexts(text, text);
        yield return GodPictures.Show(this, deck.God, m_levelUpSprite, m_glow);
        // Without cards there is nothing to draw from, and the remainder below would divide by
        // zero.
        if (deck.CardGuids.Count == 0)
            yield break;
        var cards = new List<TradingCardId>();
        for (int i = 0; i < DRAWS && cards.Count < m_cardContainers.Count; i++)
        {
            // Drawn from the list with its duplicates, so a card held twice is twice as likely to
            // come up; one already chosen uses up a try without filling a place.
            var card = deck.CardGuids[Chance.Between(0, deck.CardGuids.Count)];
            if (!cards.Contains(card))
                cards.Add(card);
        }
        // Starts over when too few distinct cards were found: two cards on three places give the
        // first, the second and the first again. The first draw is always new, so the list isn't
        // empty when there are places.
        for (int i = 0; i < m_cardContainers.Count; i++)
            RewardCards.Lay(cards[i % cards.Count], m_cardContainers[i]);
    }

    [Callable]
    public void PlayCardSound() => OnCardSound?.Invoke();

    [Callable]
    public void PlayGodSound() => OnGodSound?.Invoke();
}

/// <summary>An offering for the album, which turns over from its locked side.</summary>
public sealed partial class OfferingRewardUI : ZubelRewardUI
{
    [Authored] private Text m_title;
    [Authored] private Transform m_front;

    /// <summary>What a page has only once: its light and its ribbon.</summary>
    [Authored] private SceneObject m_stage;
    [Authored] private RectTransform m_plate;

    /// <summary>
    /// Null until SetInfo, and also when the factory makes no item for the offering; the panel then
    /// shows its texts alone.
    /// </summary>
    private OfferingItemUI? m_offeringItem;

    [Authored] public event Action? SwitchSideSound;

    /// <summary>
    /// Prepares the locked side; SwitchSides later turns the same item to its owned look.
    /// </summary>
    public void SetInfo(Offering offering, EvolutiveCardData evolutiveCard, int level)
    {
        m_offeringItem = ZepMain.OfferingsFactory!.CreateItem(offering, inCollection: false);
        if (m_offeringItem != null)
        {
            m_offeringItem.SetStatus(OfferingStatus.Locked);
            m_offeringItem.Transform.SetParent(m_front, keepWorld: false);
            ((RectTransform)m_offeringItem.Transform).AnchoredPosition = default;
        }
        string text = Describe(offering);
        string kept = offering.Type == OfferingType.Treasure ? GameSingleton.GetText("REWARD_OFFERING_TREASURE", text) : text; // what is in it goes to the player
        SetTexts(text, GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_TEXT, kept), full: true);
        m_title.Value = GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_LEVEL_GAIN_TITLE, i18n.DisplayedName(evolutiveCard.Id), level + 1);
        // Only coins concern the counter in the top bar. Without this call the inherited DisplayFX
        // does nothing, so other offerings let no coins fly.
        if (offering.Details is AbstractRewardOfferingDetailsData { Reward: ZubelRewardItemData })
            Expect();
    }

    /// <summary>Makes room for others beside it.</summary>
    /// <param name="width">Of its place.</param>
    /// <param name="toMiddle">How far the middle of the page is; null when another one lights and names the page.</param>
    public void Share(float width, float? toMiddle)
    {
        // A place 400 wide gets a plate of 370 by 170, which leaves a gap to the next panel.
        const float GAP = 30, TWO_LINES = 170;
        // Needs the texts from SetInfo, so it has to be called after it; the long text then stands
        // in for the short one too.
        SetTexts(LongText, LongText);
        m_front.LocalScale = Vector3.One;
        m_plate.SizeDelta = new(width - GAP, TWO_LINES);
        // Exactly one of the panels on a page should get a distance, or its light and ribbon would
        // appear twice. The distance is added to the present position, so a second call would
        // shift the stage again.
        m_stage.Active = toMiddle != null;
        m_stage.Transform.LocalPosition += new Vector3(toMiddle ?? 0, 0, 0);
    }

    /// <summary>The locked side has turned away.</summary>
    [Callable]
    public void SwitchSides()
    {
        if (m_offeringItem != null)
            m_offeringItem.SetStatus(OfferingStatus.NewlyOwned);
    }

    [Callable]
    public void SwitchSidesSound() => SwitchSideSound?.Invoke();

    /// <summary>
    /// A treasure is described by the reward inside it, the other types by their name, index or a
    /// fixed text. A type without a case gives an empty text.
    /// </summary>
    private static string Describe(Offering offering) => offering.Type switch
    {
        OfferingType.Story => GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_STORY_TEXT, i18n.DisplayedName(offering.Id)),
        OfferingType.Puzzle => GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_PUZZLE_TEXT, offering.DisplayedIndex),
        OfferingType.Book => GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_BOOK_TEXT, i18n.DisplayedName(offering.Id)),
        OfferingType.Video => GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_VIDEO_TEXT, offering.DisplayedIndex),
        OfferingType.Treasure => OfferingRewardInfo.GetRewardInfo(((TreasureOfferingDetailsData)offering.Details).Reward).Text,
        OfferingType.Quennel => GameSingleton.GetText(i18nTextKey.REWARD_OFFERING_QUENNEL_TEXT),
        _ => "",
    };
}

/// <summary>The chest that a season fills, by the level reached.</summary>
public sealed partial class UpdatedSeasonRankRewardUI : AbstractRewardUI
{
    /// <summary>Closed and open, the smallest first.</summary>
    [Authored] private List<Sprite> m_chests = [], m_openChests = [];
    [Authored] private Image m_chest;

    /// <summary>What looks out of the open chest.</summary>
    [Authored] private SceneObject m_gifts;
    [Authored] private Particles? m_explosionFX;
    [Authored] private Rank? m_rank;

    private bool m_endOfSeason;
    /// <summary>
    /// Index into both lists of chests, so a closed chest and its open one must stand at the same
    /// position.
    /// </summary>
    private int m_size;

    public void SetInfo(int level, bool endOfSeason)
    {
        (m_endOfSeason, m_size) = (endOfSeason, PlayerRank.ChestFor(level));
        // A size beyond the list gives null instead of an exception.
        m_chest.Sprite = m_chests.ElementAtOrDefault(m_size);
        if (m_rank != null)
        {
            // The rank is seen only while the season still runs; at its end the text names the
            // level instead.
            m_rank.SceneObject.Active = !endOfSeason;
            m_rank.SetRank(level, 0);
        }
        // The text for a finished season tells the level reached in it and the player's present
        // one, which falls back to 1 without a profile or rank.
        string text = endOfSeason
            ? GameSingleton.GetText(i18nTextKey.REWARD_END_OF_SEASON_REWARD_TEXT, level, ZepMain.PlayerProfile?.PlayerRank?.Level ?? 1)
            : GameSingleton.GetText(i18nTextKey.REWARD_UPDATED_SEASON_REWARD_TEXT, level);
        SetTexts(text, text);
    }

    /// <summary>Only the chest of a season that is over opens.</summary>
    [Callable]
    public void Explosion()
    {
        // The chest of a running season stays closed, and its gifts and explosion are left alone,
        // even when this is called.
        if (!m_endOfSeason)
            return;
        // Uses the size that SetInfo has stored, so SetInfo must come first.
        m_chest.Sprite = m_openChests.ElementAtOrDefault(m_size);
        m_gifts.Active = true;
        if (m_explosionFX != null)
            m_explosionFX.Play();
    }
}
