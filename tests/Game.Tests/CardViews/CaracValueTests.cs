using Corvane.ZEP.CardViews;

namespace Game.Tests.CardViews;

public sealed class CaracValueTests
{
    /// <summary>Several things may strengthen a creature at once, and each lets its number count.</summary>
    [Fact]
    public void A_number_that_counts_twice_at_once_ends_with_the_latest()
    {
        LoggedErrors.Expect("The list of servers is");
        using var bench = new Bench(GraphicsMode.None);
        GameSingleton.Begin();
        var number = new SceneObject("number").Add<CaracValue>();
        number.SetBaseValue(2);
        var first = number.Run(number.AnimateValue(9));
        var second = number.Run(number.AnimateValue(10));
        bench.Until(() => !first.Running && !second.Running);
        Assert.Equal(10, number.Value);
    }
}
