using Corvane.ZEP;
using Corvane.ZEP.CardViews;
using Engine;

namespace Game.Tests.CardViews;

public sealed class CaracValueTests
{
    /// <summary>Several things may strengthen a creature at once, and each lets its number count.</summary>
    [Fact]
    public void ANumberThatCountsTwiceAtOnceEndsWithTheLatest()
    {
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
