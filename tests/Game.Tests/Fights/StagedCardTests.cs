/*
 * Plays cards straight onto chosen cells by debug commands and checks what the scene then shows.
 * The constructor begins a fight and afterwards sends "ai off", so each test starts from a running
 * fight. A test sends its commands, polls with Until until the expected number of creatures or
 * amounts is there, and only then compares.
 */
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;

namespace Game.Tests.Fights;

/// <summary>Cards that an administrator plays wherever he likes, as "./dev scene" does.</summary>
public sealed class StagedCardTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, 1366, 768, cards: true, fights: new() { PlayersInOrder = true, TurnTime = null }, administrator: "Mirabel");

    public StagedCardTests()
    {
        new FightPointer(m_game).Begin();
        GameBench.Command("games/debugParam ai off");
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_creature_far_from_home_keeps_its_second_target()
    {
        GameBench.Command("games/debugParam play 3010@2,1");
        GameBench.Command("games/debugParam play 3023@3,2>2,1");
        m_game.Until(static () => Scene.All<SummonController>().Count() == 2 && !GameEventLogicExecutor.IsExecuting, "both creatures");
        Assert.Equal([1, 5 + 2], Scene.All<SummonController>().Select(static s => s.Attack).Order());
    }

    [Fact]
    public void Two_amounts_on_one_creature_stand_apart()
    {
        // Who strikes the pair is struck back, and pricked.
        GameBench.Command("games/debugParam play 4007@3,2");
        GameBench.Command("games/debugParam rival 3010@4,2");
        GameBench.Command("games/debugParam turn end");
        m_game.Until(static () => Scene.All<FlyingText>().Count() == 3, "the three amounts");
        var places = Scene.All<FlyingText>().Select(static t => t.Transform.Position).ToList();
        // Each place matches itself at distance 0, so exactly one match within 1 means that no
        // other amount lies that near.
        Assert.All(places, p => Assert.Single(places, q => (p - q).Length() < 1));
    }
}
