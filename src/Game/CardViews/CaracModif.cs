namespace Corvane.ZEP.CardViews;

/// <summary>How a number stands beside the one that it began with.</summary>
public enum CaracStatus
{
    CLEAN = 0,
    CLEAN_AT_MODIFIED_MAX = 1,
    NOT_CLEAN = 2,
}

/// <summary>The colours of changed numbers, on cards and on the board.</summary>
public static class CaracModif
{
    public static CaracStatus Status(int currentValue, int initial, int max)
        => currentValue < max ? CaracStatus.NOT_CLEAN : initial != max ? CaracStatus.CLEAN_AT_MODIFIED_MAX : CaracStatus.CLEAN;

    /// <summary>White outside of fights.</summary>
    public static Colour GetColor(CaracStatus status)
    {
        if (ZepMain.CardFight?.Looks is not { } colours)
            return Colour.White;
        return status switch
        {
            CaracStatus.NOT_CLEAN => colours.NotCleanCaracColor,
            CaracStatus.CLEAN_AT_MODIFIED_MAX => colours.CleanAndModifiedCaracColor,
            _ => colours.CleanCaracColor,
        };
    }

    /// <param name="currentValue">The number as it is.</param>
    /// <param name="value">The number as it is printed.</param>
    /// <param name="lessIsBetter">As for costs.</param>
    public static Colour GetStatusColor(int currentValue, int value, bool lessIsBetter)
    {
        if (lessIsBetter)
            (currentValue, value) = (-currentValue, -value);
        return GetColor(Status(currentValue, value, Math.Max(currentValue, value)));
    }
}
