/*
 * Gives ValidateGuest.ReadDay a day in many spellings, with French as the culture, and expects the
 * same calendar day from each, or null from text that holds none.
 */
using Corvane.ZEP.Accounts;

namespace Game.Tests.Startup;

/// <summary>
/// The day counts as written: 23:30 at -09:00 is already 13 June in UTC, yet 12 June is expected.
/// 12/06/2010 is read day first, while 06/25/2010 can only be month first, as there is no 25th
/// month.
/// </summary>
public class BirthdayLimitTests
{
    /// <summary>Where the server's date can't be read, every adult has to name a parent.</summary>
    [Theory]
    [InlineData("2010-06-12", "12/06/2010")]
    [InlineData("2010-06-12T00:00:00Z", "12/06/2010")]
    [InlineData("2010-06-12T23:30:00-09:00", "12/06/2010")]
    [InlineData("20100612", "12/06/2010")]
    [InlineData("12.06.2010", "12/06/2010")]
    [InlineData("12/06/2010", "12/06/2010")]
    [InlineData("06/25/2010", "25/06/2010")]
    [InlineData("12 juin 2010", "12/06/2010")]
    [InlineData("June 12, 2010", "12/06/2010")]
    [InlineData("soon", null)]
    public void Any_written_day_is_read(string text, string? day)
        => Assert.Equal(day, ValidateGuest.ReadDay(text, new("fr-FR"))?.ToString("dd/MM/yyyy", System.Globalization.CultureInfo.InvariantCulture));
}
