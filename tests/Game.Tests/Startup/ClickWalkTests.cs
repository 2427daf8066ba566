/*
 * Lets a ClickWalk go through the game for a number of steps and reads the faults it has gathered.
 * One walk must find none; the other gets a purse that pays twice, to prove that the walk would
 * notice.
 */
namespace Game.Tests.Startup;

/// <summary>./dev clicks goes on for longer.</summary>
public sealed class ClickWalkTests
{
    [Fact]
    public void Whoever_clicks_anywhere_loses_nothing()
    {
        using var walk = new ClickWalk(seed: 7);
        walk.Go(400);
        Assert.True(walk.Faults.Count == 0, string.Join("\n\n", walk.Faults));
        // A walk that is stuck on its first screens would find no faults either.
        Assert.True(walk.Visited.Count > 5);
    }

    [Fact]
    public void What_is_paid_twice_is_noticed()
    {
        using var walk = new ClickWalk(seed: 3, static realm =>
        {
            // Paying inside the handler raises Paid again. The flag turns true for the first
            // payment, which is repeated, and false for the repetition, which ends there; without
            // it the handler would call itself endlessly.
            bool isSecond = false;
            realm.Purse.Paid += (money, amount) =>
            {
                isSecond = !isSecond;
                if (isSecond)
                    realm.Purse.Pay(realm.Online.Single(), money, amount);
            };
        });
        walk.Go(3000);
        Assert.Contains("were paid, but only", Assert.Single(walk.Faults));
    }
}
