using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace LocalServer.Tests.Fights;

/// <summary>Cards of the set that players have, where their texts promise something that is easy to break.</summary>
public class ShippedCardsTests
{
    private const uint TRUNK = 3010, BATNIP = 3002, SILENT_SNARE = 3601, UNDERTOW = 4702;

    private static readonly CardSet s_set = CardSet.Read(ContentFolder(), []);

    private readonly Fight m_fight = new(new(), new FightCards(s_set.Records, s_set.Rules), new(1), new(0), new(1));

    private FightPlayer A => m_fight.Players[0];
    private FightPlayer B => m_fight.Players[1];

    [Fact]
    public void Silent_Snare_stops_the_walk_under_way()
    {
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SILENT_SNARE, A), A, new(7, 2));
        var walker = Put(B, BATNIP, 8);
        Move(B);
        Move(B);
        Assert.Equal(7, walker.Cell.X);
    }

    [Fact]
    public void Undertow_moves_the_whole_queue()
    {
        Summon[] queue = [Put(B, TRUNK, 4), Put(B, TRUNK, 5), Put(B, TRUNK, 6)];
        var spell = m_fight.MakeCard((CardDataId)UNDERTOW, A);
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = spell, Aim = new Spot(A) });
        Assert.Equal([6, 7, 8], queue.Select(s => s.Cell.X));
    }

    internal static string ContentFolder()
    {
        string folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Zep.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return Path.Combine(folder, "content");
    }

    private void Move(FightPlayer player)
    {
        m_fight.Current = player;
        m_fight.Movements.Run(player);
    }

    private Summon Put(FightPlayer owner, uint card, int column)
    {
        var summon = m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)card, owner), owner, new(column, 2))!;
        summon.IsSick = false;
        return summon;
    }
}
