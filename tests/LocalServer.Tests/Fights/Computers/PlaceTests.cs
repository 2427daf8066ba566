using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>Where creatures are put: in which row, before or behind whom, and who gets the last cell.</summary>
public class PlaceTests : ComputerBench
{
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Creatures_go_where_the_last_relics_are(int row)
    {
        foreach (var player in m_fight.Players)
        {
            foreach (var relic in m_fight.RelicsOf(player))
                (relic.Type, relic.IsRevealed, relic.IsGone) = relic.Cell.Y == row ? (OvrinType.Ivory, true, false) : (OvrinType.Fake, true, true);
        }
        Hold(RUNNER, STURDY);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>The rival's relic of the first row is known to be true, the own is in the second row.</summary>
    [Theory]
    [InlineData(null, 0)]
    [InlineData(0, 1)] // it is guarded
    [InlineData(1, 1)] // somebody comes for the own one
    public void Who_is_needed_nowhere_else_goes_for_a_relic_that_stands_open(int? rival, int row)
    {
        SetRelics("-T-", "T-h");
        Me.Turn = 10;
        if (rival is { } there)
            Bring(STURDY, Rival, 8, there);
        Hold(RUNNER);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Both are known to be true, and the first one lies opposite the own relic.</summary>
    [Theory]
    [InlineData(1, 2)]
    [InlineData(5, 0)]
    public void Open_relic_draws_the_more_the_less_is_left_of_it(int life, int row)
    {
        SetRelics("T--", "T-T");
        SetLives(Rival, 5, 5, life);
        Me.Turn = 10;
        Hold(RUNNER);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The hare is there before anybody can step in its way. The owl would bring a card.</summary>
    [Theory]
    [InlineData(false, HARE)]
    [InlineData(true, OWL)]
    public void Who_runs_that_far_comes_where_nobody_stands_before_the_relics(bool areGuarded, uint card)
    {
        SetRelics("TT-", "-hh");
        Me.Turn = 10;
        if (areGuarded)
        {
            Bring(TREE, Rival, 8, 1);
            Bring(TREE, Rival, 8, 2);
        }
        Hold(HARE, OWL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The own relic of that row is gone, and it stays open to the others.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Fallen_relic_keeps_nobody_from_the_rivals(int row)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        m_fight.RelicsOf(Me)[1].IsGone = true;
        ShowRivalRelics(row);
        Me.SpawnColumns = 3;
        Hold(STURDY);
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>In the first row there is nothing. Who comes to the second one waits behind the sprinter.</summary>
    [Fact]
    public void Nobody_comes_to_a_row_without_relics()
    {
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 1 || (relic.Cell.Y == 2 && relic.Owner == Me) ? OvrinType.Ivory : OvrinType.Fake, true, relic.Cell.Y == 0);
        Bring(SPRINTER, Me, 8, 1);
        Hold(PROMPTER);
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The only cell is behind a tree, where he gets nowhere. But the runner can use the strength.</summary>
    [Theory]
    [InlineData(PROMPTER, true)]
    [InlineData(STURDY, false)]
    public void Who_is_of_no_use_in_his_place_comes_to_strengthen_another(uint card, bool comes)
    {
        SetRelics("T-f", "f-T");
        Me.Turn = 10;
        Bring(TREE, Me, 4, 2);
        Bring(RUNNER, Me, 1, 0);
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The only free row is one where he has nothing to do, and the runner needs his strength only against somebody.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_could_only_strengthen_another_waits_until_that_matters(bool hasRival)
    {
        SetRelics("TfT", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(TREE, Me, 1, 0);
        Bring(RUNNER, Me, 1, 2);
        if (hasRival)
            Bring(STURDY, Rival, 5, 2);
        Hold(PROMPTER);
        Assert.Equal(hasRival, Play() != null);
    }

    /// <summary>A tyrant takes the attack of all who come to his row. One is enough to keep him off.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, null)]
    public void Nobody_joins_others_where_he_would_have_no_attack(int others, int? row)
    {
        ShowLastRelics();
        Me.SpawnColumns = 3;
        Me.Turn = 10;
        (m_fight.RelicsOf(Me)[0].Type, m_fight.RelicsOf(Me)[0].IsRevealed) = (OvrinType.Ivory, true);
        Bring(TYRANT, Rival, 8, 0);
        m_fight.Auras.Update();
        for (int i = 0; i < others; i++)
            Bring(TREE, Me, 1, 0);
        m_fight.Auras.Update();
        Hold(RUNNER);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>He would get there only in his third turn.</summary>
    [Fact]
    public void Nobody_walks_to_a_stronger_one_if_another_row_is_as_good()
    {
        SetRelics("TTT", "hhh");
        Bring(TREE, Rival, 8, 0);
        Hold(RUNNER);
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.NotEqual(0, new ComputerPlayer(m_fight, Me, new(seed)).Choose()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>Not even from a full hand, where a card seems to cost nothing.</summary>
    [Fact]
    public void Nobody_comes_only_to_be_shot()
    {
        ShowLastRelics();
        Bring(ARCHER, Rival, 7, 0);
        Hold([.. Enumerable.Repeat(RUNNER, 10)]);
        Assert.DoesNotContain(0, Enumerable.Range(0, 20).Select(seed => new ComputerPlayer(m_fight, Me, new((ulong)seed)).Choose(slips: 100)?.Aim.Cell!.Value.Y));
    }

    /// <summary>Not even from a full hand: he could neither stop him nor break anything.</summary>
    [Theory]
    [InlineData(RUNNER, 1, false)]
    [InlineData(RUNNER, 0, true)] // behind an own one he may wait
    [InlineData(SPRINTER, 2, true)] // he fells another
    [InlineData(TYRANT, 1, true)] // he does something there
    [InlineData(GUARDIAN, 1, true)] // he does something as he comes
    [InlineData(MASK, 1, false)] // he only becomes a runner
    public void Nobody_comes_behind_the_back_of_who_has_passed(uint card, int rivals, bool comes)
    {
        ShowLastRelics();
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        m_fight.RelicsOf(Rival)[2].IsGone = true;
        Me.SpawnColumns = 2;
        for (int i = 0; i < 4; i++)
            Bring(TREE, Me, 1 + i / 2, i % 2);
        if (rivals > 0)
            Bring(RUNNER, Rival, 1, 2);
        else
            Bring(TREE, Me, 4, 2);
        if (rivals > 1)
            Bring(ROOT, Rival, 3, 2);
        Hold([.. Enumerable.Repeat(card, 9)]);
        Me.ActionPoints = 10;
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>A new creature sleeps through the first walk. Not even a slip puts it before one who is awake.</summary>
    [Fact]
    public void Nobody_is_put_in_the_way_of_his_own()
    {
        Me.SpawnColumns = 2;
        for (int row = 0; row < 3; row++)
        {
            m_fight.RelicsOf(Me)[row].Type = OvrinType.Ivory;
            Bring(STURDY, Me, 1, row).IsSick = row == 2;
        }
        Hold(GIANT);
        Me.ActionPoints = 10;
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.Equal(2, new ComputerPlayer(m_fight, Me, new(seed)).Choose(slips: 100)!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>But a giant isn't kept from the row in which the fight is won by somebody who can hardly win it.</summary>
    [Theory]
    [InlineData(GIANT, 0)]
    [InlineData(RUNNER, null)]
    public void Only_a_far_stronger_one_is_put_before_his_own(uint card, int? row)
    {
        ShowLastRelics();
        Me.SpawnColumns = 3;
        Bring(RUNNER, Me, 1, 0);
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 2, 1);
        Bring(TREE, Me, 3, 1);
        m_fight.RelicsOf(Me)[2].IsGone = m_fight.RelicsOf(Rival)[2].IsGone = true;
        Hold(card);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Not even against a giant in the row where the fight is won.</summary>
    [Fact]
    public void Nobody_is_put_before_an_own_one_of_about_his_strength()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Me)[0].IsGone = m_fight.RelicsOf(Rival)[1].IsGone = m_fight.RelicsOf(Rival)[2].IsGone = true;
        Me.SpawnColumns = 3;
        Me.Turn = 10;
        Bring(TYRANT, Me, 1, 0);
        Bring(GIANT, Rival, 6, 0);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>A weak one is right behind the cell, but a giant behind him.</summary>
    [Fact]
    public void Nobody_is_put_before_several_of_whom_one_is_strong()
    {
        SetRelics("-Tf", "T--");
        Me.SpawnColumns = 3;
        Bring(GIANT, Me, 1, 0);
        Bring(WEAK, Me, 2, 0);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>The giant waits behind a wall that stands before another one.</summary>
    [Fact]
    public void Who_waits_in_a_queue_may_wait_for_one_more()
    {
        SetRelics("h--", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 4);
        Bring(TREE, Me, 1, 0);
        Bring(GIANT, Me, 2, 0);
        Bring(WALL, Me, 5, 0);
        Bring(WALL, Rival, 6, 0);
        Hold(STURDY);
        Assert.NotNull(Play());
    }

    /// <summary>The sprinters only sleep, and the giant could walk up to them.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Nobody_steps_before_who_waits_for_sleepers(int sleepers)
    {
        SetRelics("h--", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 4);
        Bring(GIANT, Me, 1, 0);
        for (int i = 0; i < sleepers; i++)
            Bring(SPRINTER, Me, 4 - i, 0).IsSick = true;
        Hold(WEAK);
        Assert.Null(Play());
    }

    /// <summary>The runner would strike a rival, unless he is too far away.</summary>
    [Theory]
    [InlineData(5, false)]
    [InlineData(8, true)]
    public void Nobody_holds_up_who_is_about_to_strike(int column, bool isHeldUp)
    {
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 2 ? OvrinType.Fake : OvrinType.Ivory, true, relic.Cell.Y == 2);
        Me.SpawnColumns = 2;
        Bring(RUNNER, Me, 1, 0);
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 2, 1);
        Bring(WALL, Rival, column, 0);
        Hold(STURDY);
        Me.ActionPoints = 10;
        Assert.Equal(isHeldUp, Play() != null);
    }

    /// <summary>He would run home without having struck.</summary>
    [Fact]
    public void Nobody_lies_down_before_who_strikes_at_once()
    {
        ShowLastRelics();
        (m_fight.RelicsOf(Me)[0].Type, m_fight.RelicsOf(Me)[1].Type) = (OvrinType.Ivory, OvrinType.Fake);
        Me.SpawnColumns = 3;
        Bring(HARE, Me, 1, 0);
        Hold(STURDY);
        Me.ActionPoints = 10;
        Assert.DoesNotContain(Play()?.Aim.Cell, new Cell?[] { new(2, 0), new(3, 0) });
    }

    /// <summary>In the first row is the rival's last relic behind a wall, in the second one the own.</summary>
    [Theory]
    [InlineData(WEAK, 1)]
    [InlineData(TREE, 1)]
    [InlineData(RUNNER, 0)]
    public void Strikers_queue_behind_nobody_who_is_weak_or_stays(uint first, int row)
    {
        ShowLastRelics();
        Bring(first, Me, 6, 0);
        Bring(WALL, Rival, 7, 0);
        Hold(RUNNER);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()!.Value.Aim.Cell!.Value.Y);
    }

    [Theory]
    [InlineData(10, GIANT)]
    [InlineData(1, RUNNER)]
    public void Last_place_is_for_the_strongest_who_can_be_paid(int points, uint card)
    {
        Bring(TREE, Me, 1, 0);
        Bring(TREE, Me, 1, 2);
        Hold(WEAK, RUNNER, GIANT);
        Me.ActionPoints = points;
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    [Fact]
    public void Last_cell_is_left_to_who_will_leave_it()
    {
        Bring(ROOT, Me, 1, 0);
        Bring(ROOT, Me, 1, 2);
        Hold(ROOT, RUNNER);
        Me.ActionPoints = 10;
        Assert.Equal((uint)RUNNER, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>Another cell is free, but nothing is left in its row. The hand is full.</summary>
    [Theory]
    [InlineData(OvrinType.Fake, RUNNER)]
    [InlineData(OvrinType.Ivory, TREE)]
    public void Last_useful_cell_is_for_a_tree_only_if_there_is_a_relic_to_guard(OvrinType relic, uint card)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = relic;
        m_fight.RelicsOf(Me)[2].IsGone = true;
        ShowRivalRelics(0);
        Bring(ROOT, Me, 1, 0);
        Hold(TREE, RUNNER, RUNNER, RUNNER, RUNNER, RUNNER, RUNNER, RUNNER, RUNNER);
        Me.ActionPoints = 10;
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>One more would fill the last cell of the only column for good.</summary>
    [Theory]
    [InlineData(1, 1, SENTRY)]
    [InlineData(2, 1, STURDY)]
    [InlineData(2, 2, SENTRY)]
    public void Those_who_stay_for_good_leave_others_a_cell(int sitters, int columns, uint card)
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.SpawnColumns) = (10, columns);
        for (int row = 3 - sitters; row < 3; row++)
            Bring(ROOT, Me, 1, row);
        Hold(SENTRY, STURDY);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>In the first row others will want to pass; in the second one nothing is left to guard.</summary>
    [Fact]
    public void Who_sits_is_in_nobodys_way()
    {
        Me.SpawnColumns = 3;
        m_fight.RelicsOf(Me)[1].IsGone = m_fight.RelicsOf(Me)[2].IsGone = true;
        m_fight.RelicsOf(Rival)[2].IsGone = true;
        Hold(TREE, TREE);
        Me.ActionPoints = 10;
        Assert.Equal(new Cell(1, 0), Play()!.Value.Aim.Cell);
        Assert.NotEqual(1, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>He stops rivals there sooner.</summary>
    [Fact]
    public void Who_sits_stands_in_front_where_nobody_will_pass()
    {
        ShowLastRelics();
        Me.SpawnColumns = 2;
        Hold(TREE);
        Assert.Equal(new Cell(2, 1), Play()?.Aim.Cell);
    }

    /// <summary>Not even from a full hand. The rival's relic of that row is out of its reach.</summary>
    [Theory]
    [InlineData(TREE, false)]
    [InlineData(SENTRY, true)]
    [InlineData(BANNER, true)]
    public void Who_sits_and_only_strikes_needs_a_relic_to_guard(uint card, bool comes)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        m_fight.RelicsOf(Me)[0].IsGone = true;
        ShowRivalRelics(0, 1);
        Bring(RUNNER, Me, 1, 1);
        Bring(GIANT, Rival, 5, 2);
        Hold([.. Enumerable.Repeat(card, 9)]);
        Me.ActionPoints = 10;
        Assert.Equal(comes, Play()?.Aim.Cell!.Value.Y == 0);
    }

    [Theory]
    [InlineData(STURDY)]
    [InlineData(WALL)]
    public void Nobody_takes_root_behind_a_rival(uint rival)
    {
        BareRelic(life: 9);
        Me.SpawnColumns = 2;
        Bring(rival, Rival, 1, 0);
        Hold(TREE);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Nobody can come there as long as it sits in the only cell.</summary>
    [Theory]
    [InlineData(1, 8, false)]
    [InlineData(2, 8, true)]
    [InlineData(1, 7, true)] // somebody has passed
    public void No_tree_is_set_before_another(int columns, int nearest, bool isThoughtOf)
    {
        Rival.SpawnColumns = columns;
        Bring(TREE, Rival, 8, 0);
        if (nearest < 8)
            Bring(RUNNER, Rival, nearest, 0);
        Hold(TREE);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
    }

    [Theory]
    [InlineData("fTf", 1)]
    [InlineData("Tff", null)]
    [InlineData("Tsf", null)]
    [InlineData("hsf", 1)] // the rival believes it
    public void Wall_is_only_for_a_relic_that_counts(string mine, int? row)
    {
        SetRelics(mine, "hff");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(RUNNER, Rival, 8, 1);
        Hold(WALL);
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>A rival sets out for the false relic in the first row, and believes in it. It is worth meeting him there only if there is also something to win.</summary>
    [Theory]
    [InlineData("fhs", 1)]
    [InlineData("hsf", 0)]
    public void Nobody_pretends_before_a_false_relic_of_the_rival(string theirs, int row)
    {
        SetRelics("shh", theirs);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (12, 6, 2);
        Bring(STURDY, Rival, 8, 0);
        Hold(GIANT);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Where nobody comes there is nothing to pretend.</summary>
    [Fact]
    public void Wall_guards_no_false_relic_before_a_rival_comes()
    {
        SetRelics("sh-", "-hf");
        (Me.Turn, Me.ActionPoints) = (9, 3);
        Bring(TREE, Rival, 3, 0);
        Bring(RUNNER, Me, 2, 2);
        Hold(WALL);
        Assert.Null(Play());
    }

    /// <summary>It would stand before that relic for ever, and all others behind it.</summary>
    [Fact]
    public void Wall_stays_out_of_the_row_in_which_the_fight_is_won()
    {
        ShowLastRelics();
        Bring(TREE, Me, 1, 1);
        Hold(WALL);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The last relics of both are in the first row.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Wall_blocks_the_way_to_victory_only_while_somebody_comes(bool comes)
    {
        BareRelic(life: 5);
        ShowRivalRelics(0);
        if (comes)
            Bring(RUNNER, Rival, 8, 0);
        Hold(WALL);
        Assert.Equal(comes, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>He doesn't know whether the rival's relic there is true.</summary>
    [Fact]
    public void Wall_guards_the_last_relic()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(WEAK, Rival, 5, 0);
        Hold(WALL);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>One has passed already, another one comes.</summary>
    [Fact]
    public void Wall_is_not_put_behind_a_rivals_back()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        ShowRivalRelics(2);
        Me.SpawnColumns = 3;
        Bring(WEAK, Rival, 1, 0);
        Bring(ARCHER, Rival, 8, 0);
        Hold(WALL);
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>All of them will only stand there, since nobody comes.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void One_wall_is_enough_where_nobody_comes(int guards, bool comes)
    {
        BareRelic(life: 5);
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 0 ? OvrinType.Fake : OvrinType.Ivory, true, relic.Cell.Y == 0);
        if (guards > 0)
            Bring(RUNNER, Me, 3, 0);
        Hold(WALL);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The bear would sleep there until somebody hurts it.</summary>
    [Fact]
    public void Who_sleeps_lies_in_nobodys_way()
    {
        BareRelic(life: 5);
        ShowRivalRelics(1);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 9, 3);
        Bring(SPRINTER, Me, 1, 1);
        Bring(GIANT, Rival, 5, 1);
        Hold(BEAR);
        Assert.NotEqual(1, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The rival would only go home from there, where nothing is left to break. They fell each other.</summary>
    [Fact]
    public void Who_falls_may_take_a_giant_along()
    {
        BareRelic(life: 9);
        m_fight.RelicsOf(Me)[2].IsGone = true;
        ShowRivalRelics(1, 2);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Me, 7, 1);
        Bring(GIANT, Rival, 5, 2).Life = 2;
        Hold(SPRINTER);
        Assert.Equal(2, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The archer takes a step in each turn, and who saves takes four.</summary>
    [Fact]
    public void Nobody_waits_behind_a_slow_one()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 4);
        Bring(ARCHER, Me, 3, 0);
        Bring(STURDY, Rival, 8, 0);
        Hold(SAVER);
        Assert.Equal(new Cell(4, 0), Play()?.Aim.Cell);
    }

    /// <summary>Before the last relic one giant would leave the other one hardly alive, and a tree is still there.</summary>
    [Fact]
    public void Nobody_stands_before_a_fighter_whose_relic_is_guarded()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 3);
        Bring(TREE, Me, 1, 1);
        Bring(GIANT, Me, 2, 1);
        Bring(GIANT, Rival, 5, 1).Life = 7;
        foreach (int column in new[] { 1, 2, 3 })
            Bring(TREE, Me, column, 0);
        Hold(STURDY);
        Assert.NotEqual(new Cell(3, 1), Play()?.Aim.Cell);
    }

    /// <summary>Any relic may be the true one. Behind another one he wouldn't strike for long.</summary>
    [Fact]
    public void Of_rows_that_are_as_good_the_empty_one_is_taken()
    {
        BareRelic(life: 20);
        Me.Turn = 10;
        Bring(RUNNER, Me, 4, 1);
        Bring(TREE, Me, 1, 0);
        Hold(RUNNER);
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.Equal(2, new ComputerPlayer(m_fight, Me, new(seed)).Choose()?.Aim.Cell?.Y);
    }

    /// <summary>The hare is in the hand again when this turn is over.</summary>
    [Fact]
    public void Who_runs_off_is_no_guard_of_the_last_relic()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 2);
        Bring(HARE, Me, 2, 1);
        Hold(TREE);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>However strong he is, the runner would wait behind him for many turns.</summary>
    [Fact]
    public void Nobody_slow_stands_before_a_runner()
    {
        BareRelic(life: 1);
        (Me.Turn, Me.SpawnColumns) = (10, 2);
        Bring(GIANT, Rival, 1, 0);
        foreach (var cell in new Cell[] { new(2, 0), new(1, 2), new(2, 2) })
            Bring(TREE, Me, cell.X, cell.Y);
        Bring(RUNNER, Me, 1, 1);
        Hold(ARCHER);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    /// <summary>The weak one takes two steps a turn, and the postman would take four. He rather stays before the own relic.</summary>
    [Theory]
    [InlineData(WEAK, 2)]
    [InlineData(RUNNER, 0)]
    public void Nobody_follows_a_slower_one_who_has_just_come(uint first, int row)
    {
        SetRelics("--T", "Th-");
        Me.Turn = 10;
        Bring(first, Me, 6, 0).IsSick = true;
        Hold(POSTMAN);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Another one who flies is ahead of him in the second row, where the relic is stronger.</summary>
    [Theory]
    [InlineData(STURDY, 1)]
    [InlineData(SWALLOW, 0)]
    public void Who_flies_follows_nobody_slower(uint first, int row)
    {
        SetRelics("Tff", "TT-");
        SetLives(Rival, 5, 10, 10);
        Me.Turn = 10;
        Bring(first, Me, 4, 0);
        Bring(SWALLOW, Me, 5, 1);
        Hold(SWALLOW);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The rival's true relic is in the first row, the own in the second.</summary>
    [Theory]
    [InlineData(CLERK, 1)]
    [InlineData(PENNY, 0)]
    public void Nobody_slow_leads_the_way_to_a_true_relic(uint card, int row)
    {
        SetRelics("fTf", "Tff");
        Me.Turn = 10;
        Hold(card);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>He would step on them before the bear, who guards the last relic in his sleep.</summary>
    [Fact]
    public void Nobody_guards_behind_own_thorns_what_is_guarded()
    {
        foreach (var relic in m_fight.RelicsOf(Me))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true, 2);
        ShowRivalRelics(1, 2);
        foreach (var relic in m_fight.RelicsOf(Rival))
            relic.Life = 1;
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(4, 1));
        Bring(SENTRY, Me, 4, 0);
        Bring(SPRINTER, Me, 2, 2);
        Bring(BEAR, Me, 1, 1);
        Bring(RUNNER, Rival, 8, 2).Life = 1;
        m_fight.RelicsOf(Me)[0].IsGone = true;
        Bring(STURDY, Rival, 8, 1);
        Hold(STURDY);
        Assert.NotEqual(1, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>They wait behind somebody slow, but he will get on one day.</summary>
    [Fact]
    public void Nobody_stays_for_good_before_those_who_wait_in_a_queue()
    {
        SetRelics("-Tf", "TTf");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 3);
        Bring(WEAK, Me, 1, 1);
        Bring(TREE, Me, 2, 1);
        Bring(RUNNER, Me, 7, 0);
        Bring(GIANT, Me, 1, 0);
        Hold(ROOT);
        Assert.Null(Play());
    }

    /// <summary>The tree is there already.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void One_guard_is_enough_until_somebody_comes(bool hasRival)
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(TREE, Me, 2, 0);
        Bring(ROOT, Me, 1, 1);
        if (hasRival)
            Bring(RUNNER, Rival, 8, 0);
        Hold(OWL);
        Assert.Equal(hasRival, Play() != null);
    }

    /// <summary>Nothing is left to take in the second row, so that he would only walk away from the relic.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Spare_points_send_nobody_down_an_empty_row(bool hasRival)
    {
        SetRelics("TT-", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(TREE, Me, 1, 0);
        if (hasRival)
            Bring(WEAK, Rival, 8, 1);
        Hold(RUNNER);
        Assert.Equal(hasRival, Play() != null);
    }

    /// <summary>The third row wants a guard.</summary>
    [Fact]
    public void Nobody_joins_a_long_queue()
    {
        SetRelics("-TT", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 3);
        Bring(STURDY, Me, 4, 0);
        Bring(WEAK, Me, 5, 0);
        Bring(WEAK, Me, 7, 0);
        Bring(WEAK, Rival, 8, 2);
        Hold(RUNNER);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The giant is far stronger, but would stand in his way.</summary>
    [Fact]
    public void Rather_a_weak_one_comes_behind_than_a_strong_one_before()
    {
        SetRelics("-TT", "Th-");
        SetLives(Me, 1, 4, 7);
        SetLives(Rival, 9, 4, 8);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 7, 3);
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 4, 0);
        Bring(WEAK, Me, 2, 1);
        Hold(RUNNER, GIANT);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>Two of them would lapse, and the weak one does no more than they do.</summary>
    [Fact]
    public void Two_points_are_for_somebody_of_little_use()
    {
        SetRelics("Tff", "hf-");
        m_fight.RelicsOf(Me)[0].Life = 2;
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(WEAK, Rival, 1, 0);
        Bring(STURDY, Me, 7, 1);
        Hold(RUNNER);
        Assert.NotNull(Play());
    }

    /// <summary>The tyrant takes all his attack.</summary>
    [Fact]
    public void Nobody_without_attack_comes_where_nothing_is_left_to_guard()
    {
        SetRelics("-TT", "T--");
        (Me.Turn, Me.SpawnColumns) = (10, 3);
        Bring(TYRANT, Rival, 8, 0);
        m_fight.Auras.Update();
        Hold(RUNNER);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The third row is of no use. In the second one a guard would have to wait for him, and nobody comes there.</summary>
    [Fact]
    public void With_a_full_hand_somebody_stands_behind_a_guard_who_is_about_to_fall()
    {
        SetRelics("TTf", "h-h");
        SetLives(Me, 5, 6, 7);
        SetLives(Rival, 6, 9, 4);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 2);
        Bring(STURDY, Me, 2, 0);
        Bring(GIANT, Rival, 5, 0);
        Bring(GIANT, Rival, 8, 0);
        Bring(STURDY, Me, 1, 1);
        Bring(RUNNER, Me, 5, 2).Life = 1;
        Hold([.. Enumerable.Repeat(RUNNER, 4), .. Enumerable.Repeat(GIANT, 5)]);
        Assert.Equal(new Cell(1, 0), Play()?.Aim.Cell);
    }

    /// <summary>The tree never leaves the way to the only true relic.</summary>
    [Theory]
    [InlineData(TREE, 1)]
    [InlineData(RUNNER, 0)]
    public void With_a_full_hand_too_nobody_waits_behind_a_tree(uint first, int row)
    {
        SetRelics("TT-", "Tff");
        Me.Turn = 10;
        Bring(first, Me, 5, 0);
        Hold([.. Enumerable.Repeat(RUNNER, 10)]);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>His own sprinter would never get out of that row again.</summary>
    [Fact]
    public void Who_never_leaves_stands_before_nobody()
    {
        SetRelics("TTf", "TfT");
        SetLives(Me, 9, 9, 2);
        SetLives(Rival, 8, 3, 2);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 5, 2);
        foreach (var cell in new Cell[] { new(1, 0), new(2, 0), new(1, 1), new(2, 1) })
            Bring(STURDY, Me, cell.X, cell.Y);
        Bring(OWL, Me, 6, 0);
        Bring(SPRINTER, Me, 1, 2);
        Bring(RUNNER, Me, 4, 2);
        Bring(BULL, Me, 5, 2);
        Bring(GIANT, Rival, 8, 2);
        Me.Hand.Clear();
        Hold(BANNER);
        Assert.Null(Play());
    }

    /// <summary>The last true relic has nobody else, but a known true one lies open.</summary>
    [Fact]
    public void Nobody_stands_before_who_goes_for_a_known_true_relic()
    {
        SetRelics("-T-", "fTh");
        SetLives(Rival, 5, 3, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 3);
        Bring(RUNNER, Me, 1, 1);
        Hold(STURDY);
        Assert.NotEqual(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The giant strikes him down at once, and nobody is to be guarded there.</summary>
    [Theory]
    [InlineData(STURDY, false)]
    [InlineData(POSTMAN, true)]
    public void Who_brings_something_by_his_death_may_die_for_nothing_else(uint card, bool comes)
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(TREE, Me, 1, 0);
        Bring(GIANT, Rival, 3, 1);
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The knight is stronger than the one. The giant has only been wounded, and breaks a true relic if he lives.</summary>
    [Theory]
    [InlineData(WEAK, false)]
    [InlineData(GIANT, true)]
    public void Guardian_guards_nobody_weaker(uint other, bool isGuarded)
    {
        SetRelics("fT-", "TT-");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(other, Me, 4, 0).Life = 1;
        Bring(WEAK, Rival, 5, 0);
        Hold(KNIGHT);
        Assert.Equal(isGuarded, Play()?.SecondAim?.Piece is Summon);
    }

    /// <summary>The giant strikes her down at once, but she brings a card, and points would lapse.</summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void For_many_spare_points_somebody_may_be_struck_down(int points, bool comes)
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(TREE, Me, 1, 0);
        Bring(GIANT, Rival, 3, 1);
        Bring(RUNNER, Rival, 4, 1);
        Hold(OWL);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>He won't get past them, but stops one for a turn.</summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void Many_spare_points_are_for_a_runner_who_only_delays_somebody(int points, bool comes)
    {
        SetRelics("-T-", "h--");
        SetLives(Me, 5, 9, 5);
        SetLives(Rival, 8, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(SPRINTER, Rival, 4, 0);
        Bring(TREE, Rival, 6, 0);
        Bring(GIANT, Rival, 8, 0);
        Bring(TREE, Rival, 1, 1);
        Hold(RUNNER, RUNNER);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>Only the second row has a cell left, and nothing else. Who strengthens all, or those beside him, does so from there, too.</summary>
    [Theory]
    [InlineData(BANNER, true)]
    [InlineData(NEIGHBOUR, true)]
    [InlineData(STURDY, false)]
    public void Who_works_from_anywhere_may_come_where_nothing_is_left(uint card, bool comes)
    {
        SetRelics("TfT", "T-T");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Me, 1, 2);
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The owl brings a card. Who hides behind a mask only becomes a runner.</summary>
    [Theory]
    [InlineData(OWL, true)]
    [InlineData(MASK, false)]
    public void Who_does_something_as_he_comes_may_come_where_nothing_is_left(uint card, bool comes)
    {
        SetRelics("TTf", "--T");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(TREE, Me, 1, 2);
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>In the first row somebody else gets to the relic before him.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(6)]
    public void However_many_cards_none_is_played_where_it_is_of_no_use(int held)
    {
        SetRelics("--T", "hT-");
        SetLives(Rival, 2, 3, 1);
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(RUNNER, Me, 2, 0);
        Bring(RUNNER, Me, 1, 1);
        Bring(STURDY, Me, 1, 2);
        Bring(TREE, Me, 6, 2);
        Bring(GIANT, Me, 7, 2);
        Bring(STURDY, Rival, 5, 2);
        for (int i = 0; i < held; i++)
            Hold(i == 0 ? RUNNER : STURDY);
        Assert.Null(Play());
    }

    /// <summary>Nobody comes there, nothing is left to take, and two others are there already.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    public void However_many_points_lapse_two_guards_are_enough(int points)
    {
        SetRelics("-TT", "--T");
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(RUNNER, Me, 3, 1);
        Bring(RUNNER, Me, 4, 1);
        Bring(TREE, Me, 1, 2);
        Hold(STURDY);
        Assert.Null(Play());
    }

    /// <summary>The letter would fell the runner, and the giant comes a turn later.</summary>
    [Fact]
    public void Guard_of_the_last_relic_who_fells_somebody_now_is_not_held_up()
    {
        SetRelics("-Tf", "-hh");
        SetLives(Me, 9, 2, 9);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(STURDY, Me, 1, 1);
        Bring(GIANT, Rival, 3, 1).Life = 1;
        Bring(SPRINTER, Rival, 8, 1);
        Hold(PROMPTER);
        Assert.NotEqual(new Cell(2, 1), Play()?.Aim.Cell);
    }

    /// <summary>Nobody comes for the last relic, and somebody stands near a false one.</summary>
    [Fact]
    public void Who_roars_arrives_where_somebody_hears_it()
    {
        SetRelics("s-h", "hs-");
        (Me.Turn, Me.ActionPoints) = (8, 8);
        Bring(TREE, Me, 2, 0).Life = 2;
        Bring(GIANT, Rival, 5, 0);
        Hold(DRAGON, RUNNER);
        var idea = Play();
        Assert.Equal((DRAGON, 0), (idea?.Card.Data.Id.Value, idea?.Aim.Cell?.Y));
    }

    /// <summary>The usher pulls him on into a trap, but two rivals fall before. Nobody comes for the last relic.</summary>
    [Fact]
    public void Who_roars_is_no_guard_where_nobody_comes()
    {
        SetRelics("-T-", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (20, 8, 1);
        Bring(USHER, Me, 4, 1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(3, 0));
        Bring(PROMPTER, Rival, 5, 0);
        Bring(PROMPTER, Rival, 7, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(DRAGON);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The second row is the better one, but he falls to the giant in this very turn and spills his tea there.</summary>
    [Theory]
    [InlineData(1, 2)]
    [InlineData(9, 1)]
    public void Nobody_arrives_beside_a_hermit_who_is_about_to_fall(int life, int row)
    {
        SetRelics("-hh", "-TT");
        SetLives(Rival, 5, 2, 5);
        (Me.Turn, Me.ActionPoints) = (9, 1);
        Bring(HERMIT, Me, 1, 0).Life = life;
        Bring(GIANT, Rival, 2, 0);
        Hold(OWL);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The runner has to wait behind the archer, but with all points left nobody would understand a turn without a play.</summary>
    [Fact]
    public void One_may_wait_so_that_anything_is_played()
    {
        SetRelics("-sT", "-hh");
        (Me.Turn, Me.TurnPoints, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 10, 2);
        Bring(RUNNER, Me, 1, 1);
        Bring(RUNNER, Rival, 7, 1);
        Bring(TREE, Me, 1, 2);
        Bring(TREE, Me, 2, 2);
        Hold(ARCHER, ARCHER, ARCHER);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Both go for a relic, and many points would lapse.</summary>
    [Fact]
    public void Nobody_stops_two_of_his_own_at_once()
    {
        SetRelics("T--", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 3);
        Bring(PENNY, Me, 2, 0);
        Bring(LEAPER, Me, 1, 0);
        Bring(HUGGER, Rival, 3, 2);
        Hold(RUNNER, STURDY, STURDY);
        Assert.Null(Play());
    }

    /// <summary>He could strengthen the guard of the last relic, but only from there.</summary>
    [Theory]
    [InlineData("T--", 10)]
    [InlineData("hs-", 8)]
    public void Nobody_helps_a_guard_by_stopping_who_goes_for_a_relic(string relics, int turn)
    {
        SetRelics(relics, "-h-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (turn, 2, 2);
        Bring(WEAK, Me, 1, 0);
        Bring(STURDY, Me, 2, 0);
        Bring(LEAPER, Me, 1, 1);
        Bring(PENNY, Me, 1, 2);
        Bring(HUGGER, Rival, 6, 0);
        Hold(PROMPTER);
        Assert.Null(Play());
    }

    /// <summary>No other place is free for the giant.</summary>
    [Fact]
    public void A_gust_makes_room_before_the_relic()
    {
        SetRelics("T--", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(WALL, Rival, 1, 0);
        Hold(GUST, GIANT);
        Assert.Equal([GUST, GIANT], PlayCards(2));
    }

    /// <summary>The weak one stands in the only place before the last relic.</summary>
    [Fact]
    public void A_gust_makes_room_for_a_guard()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 2);
        Bring(STURDY, Me, 3, 0);
        Bring(WEAK, Rival, 1, 0);
        Hold(GUST, OWL);
        Assert.Equal([GUST, OWL], PlayCards(2));
    }

    /// <summary>He would be a step nearer beside it.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void Who_comes_to_a_row_with_a_prism_takes_it(int row)
    {
        SetRelics("hhs", "hhh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (5, 1, 2);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THRIFT, Me), Me, new(1, row));
        foreach (int other in Enumerable.Range(0, 3).Where(r => r != row))
            Bring(WALL, Me, 1, other).IsSick = Bring(WALL, Me, 2, other).IsSick = true;
        Hold(RUNNER);
        Assert.Equal(new Cell(1, row), Play()?.Aim.Cell);
    }

    /// <summary>Others come up right before the relics, where he would stand himself.</summary>
    [Fact]
    public void Who_brings_others_leaves_them_room()
    {
        SetRelics("Tsf", "h-h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 2);
        SetLives(Me, 1, 3, 4);
        Bring(BULL, Me, 5, 0);
        Bring(SPRINTER, Rival, 7, 1).Armor = 3;
        Hold(HATCHER);
        Assert.Equal(new Cell(2, 2), Play()?.Aim.Cell);
    }

    /// <summary>There is hardly anything to do. Who has played already may end his turn.</summary>
    [Theory]
    [InlineData(5, true)]
    [InlineData(8, false)]
    public void Nobody_passes_a_whole_turn(int points, bool comes)
    {
        SetRelics("ThT", "--h");
        (Me.Turn, Me.TurnPoints, Me.ActionPoints) = (5, points, 5);
        SetLives(Me, 3, 4, 5);
        Bring(ARCHER, Me, 6, 2).IsSick = true;
        Bring(BULL, Me, 6, 1);
        Hold(STURDY);
        Assert.Equal(comes, Play() != null);
    }

    [Fact]
    public void Nobody_holds_up_who_goes_for_the_last_relic()
    {
        SetRelics("-T-", "-T-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (12, 10, 2);
        Bring(RUNNER, Me, 1, 1);
        Hold(STURDY, STURDY, STURDY, STURDY, STURDY);
        Assert.Null(Play());
    }

    /// <summary>As long as she is whole, nobody can hurt a relic.</summary>
    [Fact]
    public void Who_needs_some_peace_goes_where_nobody_comes()
    {
        SetRelics("-hh", "-Th");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        SetLives(Me, 1, 5, 5);
        Bring(ARCHER, Me, 5, 0);
        Bring(GIANT, Rival, 8, 1).AddProperty(SummonProperty.Aegrin);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 0));
        Hold(NANNY);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The others are secret, or false.</summary>
    [Fact]
    public void Of_two_places_the_one_is_better_whose_relic_everybody_knows()
    {
        SetRelics("hsT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Hold(RUNNER);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The hand is full, and only in the first row is anything left to do. Both go there, the one behind the other.</summary>
    [Fact]
    public void Rather_in_the_way_of_one_than_where_nothing_is_left()
    {
        SetRelics("-TT", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 4);
        Bring(GIANT, Me, 1, 0);
        Bring(WALL, Rival, 7, 0);
        Hold([.. Enumerable.Repeat(GIANT, 9)]);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Everybody strikes harder as long as he is there, be it where nothing is left. Before the last relics no cell is free.</summary>
    [Fact]
    public void Who_helps_others_may_do_so_from_anywhere()
    {
        SetRelics("--T", "-TT");
        SetLives(Rival, 5, 5, 7);
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 1, 2);
        Bring(GIANT, Me, 8, 2);
        Hold(LEADER);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Most points would lapse if the tree came first.</summary>
    [Fact]
    public void Tree_takes_no_points_from_a_giant()
    {
        SetRelics("Thh", "-T-");
        SetLives(Me, 7, 9, 4);
        (Me.Turn, Me.TurnPoints, Me.ActionPoints, Me.SpawnColumns) = (19, 6, 6, 3);
        Bring(ARCHER, Me, 3, 2);
        Hold(TREE, SPRINTER, GIANT);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nobody is there to use the strength, and nothing is left in that row.</summary>
    [Fact]
    public void Who_helps_others_waits_until_somebody_is_there()
    {
        SetRelics("--T", "-sT");
        (Me.Turn, Me.TurnPoints, Me.ActionPoints) = (18, 5, 5);
        Bring(ROOT, Me, 1, 2);
        Hold(BANNER);
        Assert.Null(Play());
    }

    /// <summary>Nothing is left in the only row with a free cell, but some creatures do something for the others.</summary>
    [Theory]
    [InlineData(BANNER, true, false, true)]
    [InlineData(BANNER, false, true, false)]
    [InlineData(NOON, false, true, true)]
    [InlineData(NOON, true, false, false)]
    [InlineData(NANNY, false, false, true)] // for the relics
    [InlineData(PENNY, false, false, true)] // for all coins
    [InlineData(SAVER, true, true, false)] // only for himself
    public void Who_works_in_all_rows_comes_for_somebody_who_is_there(uint card, bool hasRunner, bool hasRival, bool isThoughtOf)
    {
        SetRelics("--T", "-TT");
        Me.ActionPoints = 5;
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 1, 2);
        if (hasRunner)
            Bring(RUNNER, Me, 5, 2);
        if (hasRival)
            Bring(RUNNER, Rival, 8, 1);
        Hold(card);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Count > 0);
    }

    /// <summary>The bull sets off as the gong arrives.</summary>
    [Fact]
    public void Nobody_strikes_the_gong_in_the_way_of_those_who_leave_by_it()
    {
        SetRelics("-TT", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (12, 6, 4);
        var bull = Bring(GIANT, Me, 3, 0);
        (bull.Life, bull.IsSick) = (5, true);
        Bring(SPIDER, Rival, 7, 0);
        Bring(SPIDER, Rival, 8, 0).Life = 7;
        Hold(GONG);
        Assert.True(Play()?.Aim.Cell?.X < 3);
    }

    /// <summary>The points are for one of them.</summary>
    [Theory]
    [InlineData(false, HERMIT)]
    [InlineData(true, GONG)]
    public void Who_sends_others_off_waits_until_somebody_is_there(bool isAnybodyThere, uint card)
    {
        SetRelics("-T-", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        if (isAnybodyThere)
            Bring(GIANT, Me, 4, 0);
        Hold(GONG, HERMIT);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nothing is left to take in the first row, and only a false one in the last.</summary>
    [Fact]
    public void Who_has_nothing_to_do_stands_before_a_true_relic()
    {
        SetRelics("hhs", "-Tf");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 2);
        Bring(GIANT, Me, 1, 1);
        Bring(GIANT, Me, 2, 1);
        Hold(SPIDER);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Reserve points don't lapse, and there will be a place before a true one.</summary>
    [Theory]
    [InlineData("shh", false)]
    [InlineData("hsh", true)]
    public void Nobody_sits_down_before_a_false_relic_by_the_reserve(string relics, bool comes)
    {
        SetRelics(relics, "hhs");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (4, 0, 1);
        Bring(RUNNER, Me, 1, 1);
        Bring(RUNNER, Me, 1, 2);
        Hold(TREE);
        Assert.Equal(comes, Play() != null);
    }
}
