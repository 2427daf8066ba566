using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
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

    /// <summary>A single guard would only delay the giant, and there are other rows for the second one.</summary>
    [Fact]
    public void Two_trees_stop_who_comes_for_a_true_relic()
    {
        SetRelics("TTf", "fTf");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 3);
        Bring(GIANT, Rival, 4, 0);
        Hold(TREE, TREE, WALL, WEAK);
        PlayOn();
        Assert.Empty(m_fight.SummonsOf(Rival));
    }

    /// <summary>Neither fells the sprinter alone, and the owl can guard the other true relic instead.</summary>
    [Fact]
    public void Thorns_and_a_blow_stop_who_comes_for_a_true_relic()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(SPRINTER, Rival, 3, 0);
        Bring(STURDY, Rival, 8, 1);
        Hold(OWL, PIE, THORNS);
        Assert.Equal([(THORNS, 0), (PIE, 0), (OWL, 1)], new[] { Play(), Play(), Play() }.Select(static p => (p?.Card.Data.Id.Value ?? 0, p?.Aim.Cell?.Y ?? -1)));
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
        Assert.Equal([0, 0], PlayRows(2));
    }

    /// <summary>The doll is the best of them alone, and takes all points.</summary>
    [Fact]
    public void Three_small_plays_are_better_than_a_dear_one()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Hold(DOLL, STURDY, KEY, RUNNER);
        Assert.Equal([RUNNER, STURDY, KEY], PlayCards(3).Order());
    }

    /// <summary>Nobody is there yet for the pistol.</summary>
    [Fact]
    public void Who_has_only_just_come_runs_on()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Hold(PISTOL, RUNNER);
        Assert.Equal([RUNNER, PISTOL], PlayCards(2));
    }

    /// <summary>The points are enough for the knight, or for both.</summary>
    [Fact]
    public void Who_is_brought_back_comes_in_the_same_turn()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)BULL, Me));
        Hold(KNIGHT, RECALL);
        Assert.Equal([RECALL, BULL], PlayCards(2));
    }

    /// <summary>The patient uses up the reserve, of which the hoarder needs a point.</summary>
    [Fact]
    public void Who_costs_reserve_points_comes_before_who_takes_them_all()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 4, 5);
        Hold(PATIENT, HOARDER);
        Assert.Equal([HOARDER, PATIENT], PlayCards(2));
    }

    /// <summary>Either bomb strikes somebody down, but one would also hurt his own.</summary>
    [Fact]
    public void A_bomb_is_for_who_stands_away_from_his_own()
    {
        SetRelics("hhs", "Tff");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(LEAPER, Rival, 4, 0).Life = 1;
        Bring(CLERK, Rival, 6, 0).Life = 2;
        Bring(WALL, Me, 6, 1);
        Hold(BOMB);
        Assert.Equal(new Cell(4, 0), Play()?.Aim.Cell);
    }

    /// <summary>Everybody sees the trap, though he would get there only later.</summary>
    [Fact]
    public void The_weak_keep_out_of_a_row_with_a_trap()
    {
        SetRelics("Tf-", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, new(5, 0));
        Hold(STURDY);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The sprinter is on his way to the only true one.</summary>
    [Fact]
    public void Nobody_steps_before_who_goes_for_a_true_relic()
    {
        SetRelics("Tf-", "Tff");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Me.SpawnColumns = 4;
        Bring(SPRINTER, Me, 1, 0);
        Hold(RUNNER);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The bull runs on as he arrives, and everybody sees the trap there.</summary>
    [Fact]
    public void Nobody_runs_onto_a_trap_as_he_arrives()
    {
        SetRelics("Tf-", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, new(3, 0));
        Hold(BULL);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y ?? 0);
    }

    /// <summary>Wherever any of the great ones came, he would leave no points for anybody else.</summary>
    [Fact]
    public void Two_may_do_more_than_a_great_one()
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (8, 8, 2);
        Hold(GIANT, TYRANT, BEAR, MIDGE, MIDGE);
        Assert.Equal([MIDGE, MIDGE], PlayCards(2));
    }

    /// <summary>There is nothing else to play.</summary>
    [Fact]
    public void Strength_for_all_waits_for_others()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(STURDY, Me, 5, 0);
        Hold(CHEER);
        Assert.Null(Play());
    }

    /// <summary>The cheer gives more strength, but to all.</summary>
    [Fact]
    public void One_alone_gets_what_is_for_one()
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 8, 0);
        Hold(CHEER, KEY);
        Assert.Equal(KEY, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One of three hidden relics is true. If the hare runs twice, he breaks one of them.</summary>
    [Fact]
    public void A_second_run_may_win()
    {
        SetRelics("Tf-", "hss");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(HARE, Me, 5, 1);
        Hold(BANDIT, PISTOL);
        Assert.Equal(PISTOL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bomb does little else.</summary>
    [Fact]
    public void The_last_point_is_for_a_blow_that_fells_somebody()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(GIANT, Rival, 5, 0);
        Bring(BULL, Rival, 1, 1).Life = 2;
        Hold(BOMB);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>Who is sent home comes back whole.</summary>
    [Fact]
    public void Rather_one_without_wounds_is_sent_home()
    {
        SetRelics("TTf", "Tff");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(CLERK, Rival, 4, 2).Life = 2;
        Bring(STURDY, Rival, 3, 1);
        Hold(HOOK);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>None of the other cards is of use now.</summary>
    [Theory]
    [InlineData(30, BOOK)]
    [InlineData(20, 0)]
    public void A_point_without_another_use_is_for_cards_while_the_pile_is_long(int pile, uint card)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (8, 1);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold(BOOK, KEY, SALT, SALT, BALM, BALM, KEY, PISTOL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value ?? 0);
    }

    /// <summary>Nobody strikes his own, unless it makes him strong enough to break a relic.</summary>
    [Theory]
    [InlineData(PRICK, true)]
    [InlineData(BOMB, false)]
    public void A_wound_may_give_strength(uint card, bool comes)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(RUNNER, Me, 8, 0);
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The giant is needed before the last relic, and the dynamite would take a point of his.</summary>
    [Theory]
    [InlineData(6)]
    [InlineData(4)]
    public void Who_saves_the_last_relic_can_be_paid_for(int reserve)
    {
        SetRelics("T--", "TTf");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 2, reserve);
        SetLives(Me, 3, 5, 5);
        Bring(GIANT, Rival, 3, 0).AttackSum = 3;
        Bring(RUNNER, Rival, 6, 1);
        Hold(GIANT, DYNAMITE);
        Assert.Null(PlayOn());
    }

    /// <summary>With two points of the reserve there are enough for the doll and the key.</summary>
    [Fact]
    public void The_reserve_also_pays_for_who_gets_some_help()
    {
        SetRelics("TTf", "-TT");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 4, 2);
        Hold(DOLL, KEY, HOARDER);
        Assert.Equal([DOLL, KEY], PlayCards(2));
    }

    /// <summary>The gust and the hook do the same at some of them, but one stands before a true relic.</summary>
    [Fact]
    public void Equal_targets_do_not_hide_another_one()
    {
        SetRelics("fTT", "fT-");
        (Me.Turn, Me.ActionPoints) = (12, 6);
        foreach (var cell in new Cell[] { new(3, 2), new(4, 2), new(1, 1) })
            Bring(WEAK, Rival, cell.X, cell.Y);
        Hold(GUST, HOOK);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    [Fact]
    public void Many_points_are_for_a_giant_rather_than_for_a_bush()
    {
        SetRelics("T-h", "Tff");
        SetLives(Me, 4, 4, 4);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 8, 3);
        Bring(KNIGHT, Me, 5, 0).Life = 1;
        Bring(DOLL, Me, 6, 0);
        Hold(GIANT, BUSH);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The tree would be better, but he doesn't see it in this turn.</summary>
    [Fact]
    public void Spare_points_are_not_for_an_overlooked_card()
    {
        SetRelics("shh", "hhs");
        (Me.Turn, Me.ActionPoints) = (8, 4);
        Bring(TYRANT, Rival, 7, 1);
        Hold(STURDY, SHOT, TREE);
        Assert.Equal((uint)SHOT, new ComputerPlayer(m_fight, Me, new(1)).Choose(slips: 50)?.Card.Data.Id.Value);
    }

    /// <summary>The pyre would take all points, though it costs none itself.</summary>
    [Fact]
    public void What_takes_all_points_comes_last()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(WEAK, Rival, 6, 0);
        Hold(PYRE, WEAK, WEAK, WEAK);
        Assert.Equal((uint)WEAK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nobody knows whom the doll will hit for the pie, and there is nothing behind it.</summary>
    [Fact]
    public void No_blow_is_begun_that_costs_more_than_the_next_one_brings()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(RUNNER, Me, 2, 0);
        Bring(DOLL, Rival, 6, 1);
        Hold(PIE, SALT);
        Assert.NotEqual([PIE, 0], PlayCards(2));
    }

    /// <summary>Anybody fells the first giant, who hardly lives.</summary>
    [Fact]
    public void Small_ones_beside_a_great_blow_do_not_hide_its_better_aim()
    {
        SetRelics("T-T", "--h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 7, 4);
        Bring(GIANT, Rival, 4, 0).Life = 1;
        Bring(GIANT, Rival, 6, 2).Life = 4;
        Bring(WEAK, Me, 1, 2).IsSick = true;
        Hold(SACK, RUNNER, STURDY, SEEDLING);
        Assert.Contains(new Cell(6, 2), PlayCells(2));
    }
}
