using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>How the computer wins, and which of the rival's relics it goes for.</summary>
public class VictoryTests : ComputerBench
{
    [Fact]
    public void Fight_that_can_be_won_is_won()
    {
        var relic = m_fight.RelicsOf(Rival).First(r => r.IsTrue);
        (relic.IsRevealed, relic.Life) = (true, 3);
        Bring(RUNNER, Me, 8, relic.Cell.Y);
        // Who is about to strike its own relic could be killed, too.
        Bring(RUNNER, Rival, 1, (relic.Cell.Y + 1) % 3);
        Hold(PIE, RAGE);
        Assert.Equal((uint)RAGE, Play()!.Value.Card.Data.Id.Value);
        m_fight.Turns.Finish(Me);
        Assert.Equal(Me.Number, m_fight.End?.Winner?.Number);
    }

    /// <summary>The second one is paid from the reserve. The wall would save the own relic.</summary>
    [Fact]
    public void Fight_that_two_plays_can_win_is_won()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 4;
        Bring(RUNNER, Me, 8, 0);
        Bring(GIANT, Rival, 2, 1);
        Hold(WALL, RAGE, RAGE);
        Me.Reserve = 1;
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>As long as she is whole, nothing hurts the relics; the first pea only takes her ward.</summary>
    [Fact]
    public void Two_relics_that_fall_only_together_are_seen()
    {
        SetRelics("TTT", "TfT");
        Me.Turn = 12;
        Bring(NANNY, Rival, 8, 1).AddProperty(SummonProperty.Aegrin);
        Bring(GIANT, Me, 7, 0);
        Bring(GIANT, Me, 7, 2);
        Hold(PEA, PEA);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>Without somebody before him he would walk on, into the bear's blows, and shoot no more.</summary>
    [Fact]
    public void Who_shoots_is_held_back_to_win()
    {
        SetRelics("TT-", "-T-");
        SetLives(Rival, 5, 4, 5);
        (Me.Turn, Me.SpawnColumns, Me.ActionPoints) = (12, 4, 2);
        Bring(SLINGER, Me, 3, 1);
        Bring(BEAR, Rival, 5, 1);
        Hold(STURDY, CHEER);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>Two sprinters strike each other down, and the hare runs past.</summary>
    [Fact]
    public void One_clears_the_way_for_who_wins()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(SPRINTER, Rival, 5, 0);
        Me.SpawnColumns = 3;
        Hold(HARE, SPRINTER, WALL);
        Me.ActionPoints = 2;
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>Elsewhere nobody pulls where a rival would be pulled, too, nor silences his own.</summary>
    [Theory]
    [InlineData(RUNNER, 2, SPRING)]
    [InlineData(ROOT, 4, HUSH)]
    public void What_wins_may_look_odd(uint striker, int column, uint card)
    {
        ShowLastRelics();
        Me.Turn = 9;
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(striker, Me, column, 0);
        Bring(WEAK, Rival, 1, 0);
        Bring(GIANT, Rival, 2, 1);
        Hold(card, WEAK);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>A trap hurts in one fight and sends home in another. Only somebody who loses anyway counts on the first.</summary>
    [Theory]
    [InlineData(true, RAGE)]
    [InlineData(false, GIANT)]
    public void Last_turn_is_for_any_chance_to_win(bool isLast, uint card)
    {
        ShowLastRelics();
        Me.PlaysLastTurn = isLast;
        Bring(SPRINTER, Me, 6, 0).Life = 9;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(7, 0));
        Bring(RUNNER, Rival, 2, 1);
        Hold(GIANT, RAGE, RAGE);
        Me.ActionPoints = 7;
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>The trap may send the winner home.</summary>
    [Fact]
    public void Own_creature_is_given_up_for_what_may_be_the_victory()
    {
        ShowLastRelics();
        Bring(GIANT, Me, 7, 0).Life = 9;
        Bring(WEAK, Me, 8, 1);
        Bring(RUNNER, Rival, 8, 0).Life = 8;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(8, 0));
        Hold(BOMB);
        Assert.Equal(new Cell(8, 0), (Play()?.Aim.Piece as Summon)?.Cell);
    }

    /// <summary>Something may still come between.</summary>
    [Theory]
    [InlineData(10, true)]
    [InlineData(2, false)]
    public void Who_is_about_to_win_guards_his_relics_only_if_many_points_would_lapse(int points, bool guards)
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(RUNNER, Me, 8, 0);
        Hold(STURDY);
        Me.ActionPoints = points;
        Assert.Equal(guards ? Me.Hand[0] : null, new ComputerPlayer(m_fight, Me, new(1)).Choose()?.Card);
    }

    /// <summary>The hug could kill the winner.</summary>
    [Fact]
    public void Who_is_about_to_win_risks_nothing()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(RUNNER, Me, 8, 0).Life = 1;
        Hold(HUGGER);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    /// <summary>
    /// A runner comes for the relic of the first row, another one strikes the rival's last. With rage it would win in its next turn, if nobody stepped
    /// in its way.
    /// </summary>
    [Theory]
    [InlineData(2, OvrinType.Turquoise, 5, WALL)]
    [InlineData(3, OvrinType.Fake, 5, WALL)]
    [InlineData(2, OvrinType.Fake, 3, RAGE)]
    public void Own_relics_come_before_all_but_a_victory_at_once(int life, OvrinType next, int rivalLife, uint card)
    {
        BareRelic(life);
        m_fight.RelicsOf(Me)[1].Type = next;
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true, rivalLife);
        Bring(RUNNER, Rival, 5, 0);
        Bring(RUNNER, Me, 8, 1);
        Hold(RAGE, WALL);
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>A rival stands before the own relic, which has life enough for another turn.</summary>
    [Theory]
    [InlineData("TTf")]
    [InlineData("hhf")] // nobody has seen them, but the only false one
    public void Known_true_relic_is_broken_before_an_own_one_is_guarded(string theirs)
    {
        SetRelics("TTf", theirs);
        m_fight.RelicsOf(Rival)[0].Life = 3;
        Bring(RUNNER, Me, 8, 0);
        Bring(RUNNER, Rival, 4, 1);
        Hold(STURDY, RAGE);
        Assert.Equal(RAGE, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>The rival's relic in the last row could be broken in this turn.</summary>
    [Fact]
    public void Nobody_breaks_a_relic_while_his_own_falls_without_a_fight()
    {
        BareRelic(life: 2);
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 0 ? OvrinType.Fake : OvrinType.Ivory, true, relic.Cell.Y == 2 ? 1 : 5);
        Bring(DOLL, Rival, 2, 0);
        Hold(HARE);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The saver strikes with what lies in the reserve, and the relic has just so much life.</summary>
    [Theory]
    [InlineData(SAVER, false)]
    [InlineData(RUNNER, true)]
    public void A_relic_that_falls_now_is_worth_more_than_a_creature(uint creature, bool comes)
    {
        (Me.ActionPoints, Me.Reserve) = (0, 1);
        Bring(creature, Me, Me.LastColumn, 0);
        Hold(STURDY);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>Each runner breaks its relic with its second blow, and one of them already with the first if that is stronger.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Strength_goes_to_who_breaks_a_relic_with_it(int row)
    {
        Bring(RUNNER, Me, 8, 0);
        Bring(RUNNER, Me, 8, 1);
        foreach (var relic in m_fight.RelicsOf(Rival))
            relic.Life = relic.Cell.Y == row ? 3 : 4;
        Hold(RAGE);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The first relic falls in the next own turn, if nobody comes between; with the last one nobody relies on that.</summary>
    [Theory]
    [InlineData(OvrinType.Ivory, 1)]
    [InlineData(OvrinType.Fake, 0)]
    public void Nobody_is_sent_after_a_relic_that_falls_without_him(OvrinType other, int row)
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 0 ? OvrinType.Ivory : relic.Cell.Y == 1 ? other : OvrinType.Fake, true, relic.Cell.Y == 0 ? 1 : 5);
        Bring(RUNNER, Me, 3, 0);
        Hold(RUNNER, RUNNER);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>There is no other place, and a false relic that falls brings more.</summary>
    [Theory]
    [InlineData(1, 2, true)]
    [InlineData(2, 10, false)]
    public void False_relics_are_broken_while_there_are_few_columns(int columns, int points, bool comes)
    {
        ShowLastRelics();
        Me.SpawnColumns = columns;
        m_fight.RelicsOf(Me)[0].IsGone = m_fight.RelicsOf(Me)[2].IsGone = m_fight.RelicsOf(Rival)[1].IsGone = true;
        for (int column = 1; column <= columns; column++)
        {
            Bring(TREE, Me, column, 0);
            Bring(TREE, Me, column, 1);
        }
        Hold(RUNNER);
        Me.ActionPoints = points;
        Assert.Equal(comes ? 2 : null, Play()?.Aim.Cell!.Value.Y);
    }

    [Fact]
    public void Who_strikes_and_runs_back_is_sent_at_a_relic()
    {
        ShowLastRelics();
        Hold(HARE);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    [Fact]
    public void Nobody_runs_up_only_to_go_home()
    {
        Bring(WALL, Me, 5, 0);
        Bring(WALL, Me, 5, 1);
        Bring(WALL, Me, 5, 2);
        Hold(HARE);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    /// <summary>The wall before the last relic falls to both only. A guard for the own one would be the next best play.</summary>
    [Fact]
    public void Two_equal_cards_win_together()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints) = (10, 2);
        m_fight.RelicsOf(Rival)[0].Life = 3;
        m_fight.RelicsOf(Me)[1].Life = 2;
        Bring(RUNNER, Me, 6, 0);
        Bring(WALL, Rival, 7, 0).Life = 4;
        Bring(RUNNER, Rival, 4, 1);
        Hold(RAGE, RAGE, STURDY);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>By a shot or a bell that lets him start at once, or by strength for who stands before the relic already.</summary>
    [Theory]
    [InlineData(RUNNER, PISTOL, 3, 2)]
    [InlineData(RUNNER, BELL, 2, 2)]
    [InlineData(NEIGHBOUR, RAGE, 2, 5)]
    public void Who_has_just_come_helps_to_win(uint creature, uint card, int points, int life)
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, points, 4);
        m_fight.RelicsOf(Rival)[0].Life = life;
        m_fight.RelicsOf(Me)[1].Life = 2;
        if (creature == NEIGHBOUR)
            Bring(RUNNER, Me, 8, 0);
        Bring(RUNNER, Rival, 5, 1);
        Hold(creature, card, ARCHER, DRUM);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>It pulls him on from where he arrives.</summary>
    [Fact]
    public void Spring_at_home_helps_to_win()
    {
        ShowLastRelics();
        Me.Turn = 10;
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(STURDY, Rival, 5, 0);
        Hold(SPRING, SPRINTER);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>Pushed back, he stands before his own relic, and the bomb hits both.</summary>
    [Fact]
    public void Who_is_pushed_to_his_relic_is_bombed_with_it()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(0);
        m_fight.RelicsOf(Rival)[0].Life = 2;
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(STURDY, Rival, 6, 0);
        Hold(GUST, BOMB);
        Assert.Equal(0, PlayOn());
    }

    /// <summary>The trap may take the weak one out of the sprinter's way, or only wait for somebody else. With the key the weak one breaks the relic himself.</summary>
    [Fact]
    public void No_victory_hangs_on_a_trap()
    {
        ShowRivalRelics(0);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        m_fight.RelicsOf(Rival)[0].Life = 3;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(8, 0));
        Bring(WEAK, Me, 6, 0);
        Bring(SPRINTER, Me, 5, 0);
        Hold(KEY);
        Assert.Equal(Me.Number, PlayOn());
    }

    /// <summary>
    /// With the key the sprinter gets there and is strong enough for a whole relic, and from the bush he is near it. A rival comes for a true relic, but too late.
    /// </summary>
    [Theory]
    [InlineData(KEY, 5)]
    [InlineData(BUSH, 3)]
    public void Who_strikes_at_once_wins_with_some_help(uint help, int life)
    {
        BareRelic(life: 3);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(2);
        m_fight.RelicsOf(Rival)[2].Life = life;
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(STURDY, Rival, 5, 1);
        Hold(help, SPRINTER);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>The banner will help others, too.</summary>
    [Fact]
    public void Who_can_break_a_known_relic_in_the_next_turn_comes_first()
    {
        SetRelics("hhs", "-T-");
        SetLives(Rival, 0, 1, 0);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 4);
        Hold(RUNNER, WEAK, BANNER);
        Assert.Contains(RUNNER, PlayCards(2));
    }

    /// <summary>He has no attack beside the tyrant. But the giant is about to fell that one, and then the last relic is his.</summary>
    [Fact]
    public void Who_has_no_attack_yet_comes_for_the_victory()
    {
        SetRelics("TT-", "--T");
        SetLives(Rival, 5, 5, 2);
        (Me.Turn, Me.SpawnColumns) = (10, 4);
        Bring(GIANT, Me, 5, 2).Life = 1;
        Bring(TYRANT, Rival, 7, 2).Life = 1;
        m_fight.Auras.Update();
        Hold(RUNNER);
        Assert.Equal(new Cell(4, 2), Play()?.Aim.Cell);
    }

    /// <summary>With strength either runner breaks his relic in the next turn, but only the first one is known to be true.</summary>
    [Fact]
    public void Strength_goes_to_who_breaks_a_known_relic_in_the_next_turn()
    {
        SetRelics("T-T", "Thh");
        SetLives(Rival, 5, 5, 5);
        Me.Turn = 10;
        Bring(RUNNER, Me, 8, 0);
        Bring(RUNNER, Me, 8, 1);
        Hold(RAGE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The hail strikes all that is the rival's. As long as two relics are left, somebody goes for one of them.</summary>
    [Theory]
    [InlineData("T--", HAIL)]
    [InlineData("T-T", STURDY)]
    public void Last_relic_is_struck_whenever_that_can_be(string relics, uint card)
    {
        SetRelics("--T", relics);
        Me.Turn = 10;
        Hold(STURDY, HAIL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The doll gets past him to the relic, and one blow is enough for it.</summary>
    [Fact]
    public void Who_stands_before_a_known_relic_is_sent_home_if_it_falls_at_once()
    {
        SetRelics("TTf", "TTf");
        SetLives(Rival, 5, 3, 5);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(DOLL, Me, 6, 1);
        Bring(KNIGHT, Rival, 7, 1);
        Hold(HOOK);
        Assert.NotNull(Play());
    }

    [Fact]
    public void Who_has_just_come_is_taken_back_for_a_victory()
    {
        SetRelics("hhs", "-T-");
        SetLives(Rival, 0, 1, 0);
        (Me.Turn, Me.ActionPoints) = (10, 0);
        Bring(RUNNER, Me, Me.LastColumn - 2, 1);
        Bring(WALL, Me, Me.LastColumn - 1, 1).IsSick = true;
        Hold(HOLE);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    [Fact]
    public void Who_has_just_come_is_taken_back_for_the_last_relic()
    {
        BareRelic(life: 2);
        SetRelics("T--", "hh-");
        (Me.Turn, Me.ActionPoints) = (10, 0);
        Bring(WEAK, Me, 3, 1).IsSick = true;
        Bring(RUNNER, Rival, 3, 0);
        Hold(HOLE, GIANT);
        Assert.Null(PlayOn());
    }

    /// <summary>He shoots at the end of the turn, but would fall to who stands before him, or finds no room yet.</summary>
    [Theory]
    [InlineData(true, HOLE)]
    [InlineData(false, PIE)]
    public void Who_shoots_as_he_comes_wins_with_some_help(bool isThere, uint help)
    {
        SetRelics("--T", "T--");
        SetLives(Rival, 1, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        if (isThere)
            Bring(SLINGER, Me, 1, 0).Life = 1;
        else
            Hold(SLINGER);
        Bring(WEAK, Rival, isThere ? 2 : 1, 0);
        Bring(STURDY, Rival, 5, 2);
        Hold(help, GIANT, TREE);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }

    /// <summary>From any other place he gets no further than to the guard.</summary>
    [Fact]
    public void Who_strikes_at_once_comes_far_ahead_to_win()
    {
        SetRelics("--T", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 4);
        Bring(STURDY, Rival, 8, 0).Life = 5;
        Bring(GIANT, Rival, 4, 2);
        Hold(SPRINTER, CHEER);
        Assert.Equal(Me.Number, PlayOn(withRival: false));
    }
}
