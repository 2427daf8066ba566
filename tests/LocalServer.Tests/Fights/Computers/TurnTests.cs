using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>What the computer finds only because it thinks of the whole turn.</summary>
public class TurnTests : ComputerBench
{
    /// <summary>One helps from the next row, where nothing is left to win, and the other strengthens all. Neither is enough.</summary>
    [Fact]
    public void Two_helpers_win_together()
    {
        SetRelics("TTf", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 8, 0);
        Hold(NEIGHBOUR, ENCORE);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>Each of them would fall, but all of them stop who comes for the last relic.</summary>
    [Fact]
    public void Guards_hold_out_together()
    {
        SetRelics("T--", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(GIANT, Rival, 6, 0);
        Hold(RUNNER, RUNNER, SPRINTER, LEAPER, OWL);
        Me.SpawnColumns = 4;
        Assert.Null(PlayOn());
        Assert.Equal(5, m_fight.RelicsOf(Me)[0].Life);
    }

    /// <summary>The other blow fells nobody alone.</summary>
    [Fact]
    public void Two_blows_are_for_who_stands_before_a_true_relic()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(SPRINTER, Rival, 1, 0);
        Bring(WEAK, Rival, 2, 2);
        Hold(PEA, PIE);
        Assert.Equal([0, 0], new[] { Play(), Play() }.Select(static p => p?.Aim.Cell?.Y ?? -1));
    }

    /// <summary>Afterwards there is no reserve for the dynamite.</summary>
    [Fact]
    public void What_costs_reserve_points_comes_before_they_are_used_up()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 2, 6);
        Bring(GIANT, Rival, 6, 0).Life = 5;
        Hold(DYNAMITE, GIANT);
        Assert.Equal([DYNAMITE, GIANT], new[] { Play(), Play() }.Select(static p => p?.Card.Data.Id.Value ?? 0));
    }

    /// <summary>Strength for all is for more than one.</summary>
    [Theory]
    [InlineData(1, GIANT)]
    [InlineData(3, CHEER)]
    public void Nobody_cheers_for_one_alone(int others, uint card)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        for (int row = 0; row < others; row++)
        {
            Bring(TREE, Rival, 7, row);
            Bring(RUNNER, Me, 6, row);
        }
        Hold(CHEER, GIANT);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Both bombs do the same, but one would also hurt his own.</summary>
    [Fact]
    public void Of_two_bombs_one_spares_his_own()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(RUNNER, Rival, 5, 0);
        Bring(RUNNER, Rival, 6, 0);
        Bring(WALL, Me, 4, 0);
        Hold(BOMB);
        Assert.Equal(6, Play()?.Aim.Cell?.X);
    }

    /// <summary>The usher draws whoever arrives two cells further on, where a trap lies for everybody to see.</summary>
    [Fact]
    public void Nobody_is_led_onto_a_trap()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(USHER, Me, 5, 2);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, new(3, 0));
        Hold(RUNNER);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y ?? 0);
    }

    /// <summary>Two relics are left, of which one is true: an even chance to win at once.</summary>
    [Fact]
    public void A_chance_to_win_is_taken()
    {
        SetRelics("TTf", "h-s");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(HATCHER, Me, 8, 0);
        Hold(RAGE, GUARDIAN, STURDY);
        Assert.Equal((uint)RAGE, Play()?.Card.Data.Id.Value);
    }
}
