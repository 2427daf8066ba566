/*
 * Checks that an option treats null as absence but 0 as a value, and that a fallback is asked for
 * only when it is needed.
 */
using Corvane.Core;

namespace GameData.Tests;

public class OptionTests
{
    [Fact]
    public void Absence_is_the_same_however_it_came()
    {
        Assert.Equal("No Value", Option.Some<string?>(null).ToString());
        Assert.True(Option.Some<string?>(null) == Option<string?>.None);
        Assert.True(new List<string?> { null, "a" }.FirstOption().IsEmpty);
        Assert.True(new List<string>().FirstOption(_ => true).IsEmpty);
        Assert.Equal("Value: 0", Option.Some(0).ToString());
        Assert.False(Option.Some(0) == Option<int>.None);
        // Compared with a plain number, an empty int option equals 0, although it differs from an
        // option that holds 0.
        Assert.True(Option<int>.None == 0);
        Assert.True(Option.Some(5) == 5);
        Assert.Equal(0, Option<int>.None.GetHashCode());
    }

    [Fact]
    public void Only_an_empty_option_asks_for_another()
    {
        // The fallback throws, so the test fails if it is called at all.
        Assert.Equal(1, Option.Some(1).OrElse(() => throw new InvalidOperationException()).Value);
        Assert.Equal(2, Option<int>.None.OrElse(() => 2).Value);
    }
}
