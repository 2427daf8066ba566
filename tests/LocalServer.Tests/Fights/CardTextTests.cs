/*
 * Sets up single situations on the board with the shipped cards and rules, and checks that the
 * cards do what their texts say. The card set is read once for the class, whereas each test gets a
 * fight of its own. Put brings summons in directly, and the tests then trigger moments and
 * movements themselves instead of playing turns.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace LocalServer.Tests.Fights;

/// <summary>What the texts of the game's own cards promise, and their rules could miss.</summary>
public class CardTextTests
{
    private const uint WALL_OF_WOOL = 3003, GOOSE = 3006, TRUNK = 3010, STANDING_OVATION = 3017, JELLYBELL = 4701;

    private static readonly CardSet s_set = CardSet.Read(ContentFolder(), []);

    private readonly Fight m_fight = new(new(), new FightCards(s_set.Records, s_set.Rules), new(1), new(0), new(1));

    private FightPlayer A => m_fight.Players[0];
    private FightPlayer B => m_fight.Players[1];

    [Fact]
    public void Goose_and_Jellybell_mean_the_first_rival_ahead_of_them()
    {
        m_fight.Current = A;
        // For A, ahead means a higher column. The rival behind is nearer to both the Goose and the
        // Jellybell, so a rule that took the nearest one would move the wrong summon.
        var (behind, ahead) = (Put(B, TRUNK, 2), Put(B, TRUNK, 5));
        Put(A, GOOSE, 3);
        Assert.Equal((2, 8), (behind.Cell.X, ahead.Cell.X));

        var bell = Put(A, JELLYBELL, 4);
        m_fight.Abilities.Raise(RuleMoment.TurnEnds, bell, null);
        Assert.Equal((2, 6), (behind.Cell.X, ahead.Cell.X));
    }

    [Fact]
    public void Wall_of_Wool_never_strikes_however_strong_it_gets()
    {
        m_fight.Current = A;
        var (wall, rival) = (Put(A, WALL_OF_WOOL, 4), Put(B, TRUNK, 5));
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = m_fight.MakeCard((CardDataId)STANDING_OVATION, A), Aim = new Spot(A) });
        m_fight.Movements.Run(A);
        m_fight.Current = B;
        m_fight.Movements.Run(B);
        // The wall must have some attack by now, or an unhurt rival would prove nothing. Its own
        // lost life shows that the two did meet.
        Assert.Equal(2, wall.Attack);
        Assert.True(wall.Life < wall.FullLife);
        Assert.Equal(rival.FullLife, rival.Life);
    }

    private static string ContentFolder()
    {
        // Climbs from the test's output folder to the one that holds Zep.slnx. If there is none,
        // the path ends in null and Path.Combine throws.
        string folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Zep.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return Path.Combine(folder, "content");
    }

    private Summon Put(FightPlayer owner, uint card, int column)
    {
        var summon = m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)card, owner), owner, new(column, 2))!;
        // Cleared by hand, as no turn passes between arrival and the movements that a test runs.
        summon.IsSick = false;
        return summon;
    }
}
