using com.corvane.zep.data;

namespace Corvane.ZEP.Cards;

/// <summary>Small questions about the record of a card.</summary>
public static class CardDataExtension
{
    // Not every god has a family of its own name.
    private static readonly Dictionary<God, SummonFamily> s_families = new()
    {
        [God.Grask] = SummonFamily.Grask, [God.Yarrin] = SummonFamily.Yarrin, [God.Solunne] = SummonFamily.Solunne, [God.Tumbrix] = SummonFamily.Tumbrix,
        [God.Skarn] = SummonFamily.Skarn, [God.Tickord] = SummonFamily.Tickord, [God.Sanguel] = SummonFamily.Sanguel, [God.Thornel] = SummonFamily.Thornel,
    };

    /// <summary>From the start, or by an effect of its own.</summary>
    public static bool HasProperty(this SummonCardData card, SummonProperty property)
        => card.Properties.Contains(property) || card.Effects.OfType<SetPropertyData>().Any(e => e.PropertyType == property);

    public static bool HasMovement(this SummonCardData card) => !card.HasProperty(SummonProperty.Statue);

    /// <summary>A spell counts as of its god's family.</summary>
    public static IEnumerable<SummonFamily> GetSummonFamilies(this CardData? card) => card switch
    {
        SummonCardData summon => summon.Families,
        SpellCardData spell => spell.GodType.AsSummonFamily(),
        _ => [],
    };

    public static IEnumerable<SummonFamily> AsSummonFamily(this God god) => s_families.TryGetValue(god, out var family) ? [family] : [];

    public static CastTarget? SecondaryTargetOption(this CardData card) => card.SecondaryTarget.Count > 0 ? card.SecondaryTarget[0] : null;

    /// <summary>Whether the card is shown in collections at that moment; a new one only some minutes after its release.</summary>
    public static bool IsVisibleInCollection(this CardData card, DateTime utcNow)
        => card is SummonCardData or SpellCardData or AoeCardData && !card.IsDebugCard && !card.IsToken && card.ExtensionId != 0
            && utcNow > card.UniversalAvailableTime.ToUtc().AddMinutes(5);

    /// <summary>An empty date is the first moment there is.</summary>
    public static DateTime ToUtc(this Date date)
        => new(Math.Max(date.Year, 1), Math.Max(date.Month, 1), Math.Max(date.Day, 1), date.Hour, date.Minute, date.Second, DateTimeKind.Utc);
}
