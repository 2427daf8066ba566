using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Albums;

public enum OfferingStatus { Locked, NewlyOwned, Owned }

public enum OfferingSheetState { Running, Done, Rewarded }

/// <summary>Where an offering comes from.</summary>
public abstract record OfferingOrigin;

public sealed record OfferingOriginQuest(Quest Quest) : OfferingOrigin;

/// <param name="EvolutiveCard">The card that brings it.</param>
/// <param name="Level">As players count it, from 1.</param>
public sealed record OfferingOriginEvolutiveCard(EvolutiveCardData EvolutiveCard, int Level) : OfferingOrigin
{
    /// <summary>What a card learns in a fight in which it is played once, between a victory and a defeat.</summary>
    private const int XP_OF_A_FIGHT = 40;

    /// <summary>About so many until the card has the level, one at least.</summary>
    public int CountFightsLeft(int xp) => Math.Max(1, (int)Math.Ceiling((EvolutiveCardsHelper.GetXpForLevel(Level - 1) - xp) / (float)XP_OF_A_FIGHT));
}

/// <summary>A thing for the album.</summary>
public sealed class Offering(OfferingAsset asset, OfferingOrigin origin)
{
    private int m_index = -1;

    public OfferingAsset Asset => asset;

    public OfferingId Id => asset.Id;

    public OfferingType Type { get; } = asset.GetOfferingType();

    public OfferingDetailsData Details => asset.Data!.Details;

    public OfferingOrigin Origin => origin;

    public OfferingStatus Status { get; internal set; }

    /// <summary>Its number among those of its kind.</summary>
    public string DisplayedIndex => m_index.ToString("00", CultureInfo.InvariantCulture);

    /// <summary>The kind and the number; of quennels there are only 0 and 00.</summary>
    public string DisplayedIdentifierText => $"{GameSingleton.GetText(LanguageConstants.PREFIX_ENUM_OFFERING_TYPE + Type)} {(Type != OfferingType.Quennel ? DisplayedIndex : m_index == 1 ? "0" : "00")}";

    public void SetIndex(int index) => m_index = index;
}

/// <summary>A page of the album. An offering that the game doesn't know leaves its place empty.</summary>
public sealed class OfferingsSheet(OfferingsSheetAsset asset, Func<OfferingId, Offering?> find)
{
    public OfferingSheetId Id => asset.Id;

    public int DisplayOrder => asset.DisplayOrder;

    public OfferingType OfferingType => asset.OfferingType;

    public AbstractRewardItemData CompletionReward => asset.Data!.CompletionReward;

    public IReadOnlyList<Offering?> Offerings { get; } = [.. asset.Data!.Offerings.Select(id => Find(id, find))];

    public OfferingSheetState Status { get; internal set; }

    /// <summary>The level that brings the next thing to this page; null when none does.</summary>
    public int? NextLevel => Offerings.Where(o => o?.Status == OfferingStatus.Locked).Min(o => (o!.Origin as OfferingOriginEvolutiveCard)?.Level);

    private static Offering? Find(OfferingId id, Func<OfferingId, Offering?> find)
    {
        var offering = find(id);
        if (offering == null)
            EngineLog.Error($"offering {id} doesn't exists. Bundle Configure Data may help ");
        return offering;
    }
}

public static class OfferingAssetExtension
{
    public static OfferingType GetOfferingType(this OfferingAsset asset) => asset.Data!.GetOfferingType();

    public static OfferingType GetOfferingType(this OfferingData offering) => offering.Details switch
    {
        BackgroundOfferingDetailsData => OfferingType.Story,
        TreasureOfferingDetailsData => OfferingType.Treasure,
        VideoOfferingDetailsData => OfferingType.Video,
        PuzzlePieceOfferingDetailsData => OfferingType.Puzzle,
        BookOfferingDetailsData => OfferingType.Book,
        CardGainOfferingDetailsData => OfferingType.Card,
        QuennelOfferingDetailsData => OfferingType.Quennel,
        QuestOfferingDetailsData => OfferingType.Quest,
        var other => throw new ArgumentException($"{other.GetType().Name} not handled"),
    };
}

public static class OfferingTypeExtension
{
    /// <summary>Those of the kind bear a name and tell something.</summary>
    public static bool HasNameOnAssets(this OfferingType type)
        => Enum.IsDefined(type) ? type is OfferingType.Story or OfferingType.Book : throw new ArgumentOutOfRangeException(nameof(type));

    public static bool HasDescriptionOnAssets(this OfferingType type) => type.HasNameOnAssets();
}
