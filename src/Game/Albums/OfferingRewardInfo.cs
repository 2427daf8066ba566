/*
 * Turns a reward into what the album can show: a quantity, a text and a way to load a picture.
 * GetRewardInfo picks the case by the reward's type and throws for what an offering can't hold.
 * The private constructors pair an archive with a function that reads the sprite from it. Nothing
 * is loaded until LoadSpriteAsync opens that archive and runs the function.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Albums;

/// <summary>What the album shows of a reward. Only some kinds can lie in it.</summary>
public readonly record struct OfferingRewardInfo
{
    // Null for what has no picture.
    private readonly string? m_archive;
    /// <summary>
    /// Set together with m_archive or not at all; LoadSpriteAsync relies on this when it checks
    /// only this one. It must run after the archive is open.
    /// </summary>
    private readonly Func<Sprite?>? m_sprite;

    private OfferingRewardInfo(int quantity, string text, string archive, Func<Sprite?> sprite) => (Quantity, Text, m_archive, m_sprite) = (quantity, text, archive, sprite);

    /// <summary>
    /// For pictures that lie in the common reward archive; the last argument is the asset's name
    /// there.
    /// </summary>
    private OfferingRewardInfo(int quantity, string text, string sprite)
        : this(quantity, text, AssetBundleUtility.OfferingRewardTextureBundleName, () => AssetBundleManager.LoadAssetImmediate<Sprite>(AssetBundleUtility.OfferingRewardTextureBundleName, sprite))
    {
    }

    private OfferingRewardInfo(IReadOnlyList<TradingCardId> cards, string text)
    {
        (Quantity, Text, TradingCardIds) = (1, text, cards);
        // Where there is no room for a whole card its picture stands for it.
        var first = cards.Select(GameSingleton.Instance.GetTradingCard).FirstOrDefault(static c => c != null);
        // The first card that can be found lends its picture, so unknown ids ahead of it are
        // passed over. If none is found the reward has text but no picture.
        if (first != null)
            (m_archive, m_sprite) = (AssetBundleUtility.GetTradingCardAssetsBundleName(first.Name), first.LoadIllustrationImmediate);
    }

    public int Quantity { get; }

    public string Text { get; }

    /// <summary>Null for what is no card.</summary>
    public IReadOnlyList<TradingCardId>? TradingCardIds { get; }

    /// <exception cref="ArgumentException">The album can't show such a reward.</exception>
    public static OfferingRewardInfo GetRewardInfo(AbstractRewardItemData reward)
    {
        // Callers have to expect an exception for a reward of the wrong kind or with a quantity
        // that isn't fixed.
        switch (reward)
        {
            case BoosterRewardItemData booster:
                return new(booster.Quantity, GameSingleton.GetText(i18nTextKey.CHALLENGE_GAIN_BOOSTERS, booster.Quantity), AssetBundleUtility.BoostersBundleName, () => FindPacket(booster.BoosterId));
            case WheelTokenRewardItemData tokens:
                int count = Exactly(tokens.MinQuantity, tokens.MaxQuantity);
                return new(count, GameSingleton.GetText(i18nTextKey.CHALLENGE_GAIN_WHEELTOKENS, count), "reward_token");
            case ZubelRewardItemData zubels:
                // The variable is the one declared in the case above, as the sections of a switch
                // share one scope.
                count = Exactly(zubels.MinQuantity, zubels.MaxQuantity);
                return new(count, GameSingleton.GetText(i18nTextKey.CHALLENGE_GAIN_ZUBEL, count), "reward_zubel");
            // The three bonuses are tried in order and the first above 0 wins: with 20 percent
            // overall and 5 for each card played, only the 20 is shown. If none is above 0 the
            // fourth case throws.
            case EvolutiveCardXpBonusRewardItemData { OverallBonusPercent: > 0 and var percent }:
                return new(percent, GameSingleton.GetText(i18nTextKey.REWARD_XP_BONUS_OverallBonusPercent, percent), "reward_xp_up");
            case EvolutiveCardXpBonusRewardItemData { CardPlayedFixedBonus: > 0 and var bonus }:
                return new(bonus, GameSingleton.GetText(i18nTextKey.REWARD_XP_BONUS_CardPlayedFixedBonus, bonus), "reward_xp");
            case EvolutiveCardXpBonusRewardItemData { OvrinDestroyedFixedBonus: > 0 and var bonus }:
                return new(bonus, GameSingleton.GetText(i18nTextKey.REWARD_XP_BONUS_OvrinDestroyedFixedBonus, bonus), "reward_xp");
            case EvolutiveCardXpBonusRewardItemData:
                throw new ArgumentException("invalid reward ");
            case CardListRewardItemData cards:
                // Each name is followed by a space, the last one too. The quantity is 1 however
                // many cards there are.
                return new(cards.TradingCardIds, string.Concat(cards.TradingCardIds.Select(c => NameOf(c) + " ")));
            case CustomisationRewardItemData custom:
                return MakeInfo(custom.Custom);
            case NullRewardItemData or GodUnlockedRewardItemData or TutorialStepRewardItemData or OfferingRewardItemData or AbstractCardRewardItemData:
                throw new ArgumentException($"Reward type not allowed in offerings: {reward.GetType().Name}");
            default:
                throw new ArgumentException($"Reward type not handled: {reward.GetType().Name}");
        }
    }

    /// <summary>Hands the picture over, now or when its archive has been read.</summary>
    public void LoadSpriteAsync(Action<Sprite?> callback)
    {
        // Without a picture the callback isn't called at all, so nothing should wait for it. If
        // the archive opens but the sprite isn't found, it is called with null.
        if (m_sprite is { } sprite)
            AssetBundleUtility.LoadBundle(GameSingleton.Instance, m_archive!, () => callback(sprite()));
    }

    /// <summary>
    /// The album shows one number, so a range is refused: 50 to 50 gives 50, while 10 to 20 throws.
    /// </summary>
    private static int Exactly(int min, int max) => min == max ? max : throw new ArgumentException("minQuantity must be equals to maxQuantity");

    /// <summary>
    /// An unknown booster is logged and gives null, so the reward keeps its quantity and text.
    /// </summary>
    private static Sprite? FindPacket(BoosterId id)
    {
        var booster = GameSingleton.Instance.GetBooster(id);
        if (booster != null)
            return booster.GetQuestRewardSprite();
        EngineLog.Error($"no boosterAsset {id}");
        return null;
    }

    private static string NameOf(TradingCardId id)
    {
        var card = GameSingleton.Instance.GetTradingCard(id);
        // A card that can't be found is shown by its bare id.
        return card == null ? $"{id}" : i18n.DisplayedName(card.CardData!.Id);
    }

    /// <summary>
    /// Pedestals, trophies and emotes bring a preview of their own from the customisation archive.
    /// Other kinds share one picture, which the shorter constructor takes from the reward archive.
    /// </summary>
    private static OfferingRewardInfo MakeInfo(CustomisationId id)
    {
        var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(id.Value);
        string name = customisation == null ? "" : customisation.GetRewardText();
        if (customisation.Is(out PedestalCustomisation? pedestal))
            return new(1, name, AssetBundleUtility.CustomisationBundle, () => Load(pedestal.PreviewSpritePath));
        if (customisation.Is(out TrophyCustomisation? trophy))
            return new(1, name, AssetBundleUtility.CustomisationBundle, () => Load(trophy.PreviewSpritePath));
        if (customisation.Is(out ChatEmoteCustomisation? emote))
            return new(1, name, AssetBundleUtility.CustomisationBundle, () => Load(emote.PreviewSpritePath));
        return new(1, name, "reward_chat_dialog");

        static Sprite? Load(SpritePath picture) => picture.LoadImmediate(AssetBundleUtility.CustomisationBundle);
    }
}
