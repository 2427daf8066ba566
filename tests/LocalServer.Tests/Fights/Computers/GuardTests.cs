using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>What the computer does for its own relics when they are in danger.</summary>
public class GuardTests : ComputerBench
{
    /// <summary>Who is there already does as much alone.</summary>
    [Fact]
    public void Nobody_runs_ahead_of_who_guards_the_last_relic()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 3);
        Bring(RUNNER, Me, 2, 0);
        Bring(SPRINTER, Me, 7, 1);
        Bring(STURDY, Rival, 4, 0);
        Hold(HARE);
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Nobody comes there yet, and the rival's relic of that row is gone.</summary>
    [Theory]
    [InlineData(RUNNER, true)]
    [InlineData(SPRINTER, false)]
    public void Who_runs_off_at_once_guards_nothing(uint card, bool comes)
    {
        BareRelic(life: 5);
        ShowRivalRelics(2);
        m_fight.RelicsOf(Rival)[0].IsGone = m_fight.RelicsOf(Rival)[1].IsGone = m_fight.RelicsOf(Me)[1].IsGone = true;
        Bring(ROOT, Me, 1, 2);
        Hold(card);
        Assert.Equal(comes ? new Cell(1, 0) : null, Play()?.Aim.Cell);
    }

    /// <summary>The giant will strike him down and break it all the same.</summary>
    [Fact]
    public void No_true_relic_is_given_up_without_a_fight()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(GIANT, Rival, 2, 0).IsSick = false;
        Hold(RUNNER);
        Assert.Equal(new Cell(1, 0), Play()!.Value.Aim.Cell);
    }

    /// <summary>Who stands before a relic is out of every creature's reach. The sturdy one could strike down somebody instead.</summary>
    [Fact]
    public void No_rival_reaches_a_true_relic_who_can_be_kept_from_it()
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        Bring(STURDY, Rival, 5, 0);
        Bring(GIANT, Rival, 2, 1).Life = 1;
        Hold(STURDY);
        Assert.Equal(new Cell(1, 0), Play()!.Value.Aim.Cell);
    }

    [Fact]
    public void Who_comes_for_a_relic_is_pushed_back()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(ARCHER, Rival, 4, 0);
        Hold(GUST);
        Assert.NotNull(Play());
    }

    [Theory]
    [InlineData(OvrinType.Ivory, true)]
    [InlineData(OvrinType.Fake, false)]
    public void Own_creature_is_given_up_only_for_a_true_relic(OvrinType relic, bool isGivenUp)
    {
        BareRelic(life: 2);
        (m_fight.RelicsOf(Me)[0].Type, m_fight.RelicsOf(Me)[1].Type) = (relic, OvrinType.Ivory);
        Bring(RUNNER, Rival, 2, 0);
        Bring(WEAK, Me, 3, 0);
        Hold(BOMB);
        Assert.Equal(isGivenUp, Play() != null);
    }

    /// <summary>The weak one would be easier to beat, and the true relic would outlast the next walk.</summary>
    [Fact]
    public void A_true_relic_is_guarded_before_a_false_one()
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        Bring(STURDY, Rival, 3, 0);
        Bring(WEAK, Rival, 2, 1);
        Hold(RUNNER);
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.NotEqual(1, new ComputerPlayer(m_fight, Me, new(seed)).Choose(slips: 100)!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>A rival comes in the second row.</summary>
    [Fact]
    public void Guards_tell_nobody_which_relics_are_true()
    {
        Me.Turn = 10;
        Bring(STURDY, Rival, 6, 1);
        Hold(TREE);
        Me.ActionPoints = 10;
        var chosen = new HashSet<Cell?>();
        for (int row = 0; row < 3; row++)
        {
            foreach (var relic in m_fight.RelicsOf(Me))
                relic.Type = relic.Cell.Y == row ? OvrinType.Fake : OvrinType.Ivory;
            chosen.Add(new ComputerPlayer(m_fight, Me, new(1)).Choose()?.Aim.Cell);
        }
        Assert.NotNull(Assert.Single(chosen));
    }

    /// <summary>One was drawn, the others taken back from the board; the last one doesn't get there in a turn.</summary>
    [Theory]
    [InlineData(HARE, CardLocation.OwnPile, 2)]
    [InlineData(HARE, CardLocation.Playground, 0)]
    [InlineData(SPRINTER, CardLocation.Playground, 2)]
    public void Who_has_seen_a_sudden_creature_go_back_expects_it(uint creature, CardLocation from, int row)
    {
        ShowLastRelics();
        BareRelic(life: 3);
        m_fight.RelicsOf(Rival)[0].Type = OvrinType.Fake;
        m_fight.RelicsOf(Rival)[2].Type = OvrinType.Ivory;
        m_fight.Decks.ToHand(m_fight.MakeCard((CardDataId)creature, Rival), Rival, from);
        Hold(RUNNER);
        Assert.Equal(row, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>The sprinter is stronger than who could come. Another true relic is left.</summary>
    [Theory]
    [InlineData(WEAK)]
    [InlineData(RUNNER)]
    public void Weak_guard_is_better_than_none(uint guard)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        ShowRivalRelics(1, 2);
        Me.Turn = 10;
        Bring(SPRINTER, Rival, 8, 2);
        Hold(guard);
        Assert.Equal(2, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Before a false relic it would strike down a tree.</summary>
    [Fact]
    public void Strong_one_guards_the_last_relic()
    {
        BareRelic(life: 5);
        Bring(WEAK, Me, 2, 0);
        Bring(WEAK, Rival, 8, 0);
        Bring(TREE, Rival, 2, 1);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.Equal(0, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>The archer will shoot him before he can do anything.</summary>
    [Fact]
    public void Last_relic_is_guarded_even_by_who_is_lost()
    {
        BareRelic(life: 5);
        Bring(ARCHER, Rival, 5, 0);
        Hold(TREE);
        Me.ActionPoints = 10;
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Two trees are enough against one other, unless it has passed them or they stand far away.</summary>
    [Theory]
    [InlineData(3, 5, false)]
    [InlineData(3, 2, true)]
    [InlineData(6, 8, true)]
    public void Last_relic_is_guarded_by_who_can_still_stop_somebody(int trees, int rival, bool needsAnother)
    {
        BareRelic(life: 5);
        Bring(TREE, Me, trees, 0);
        Bring(TREE, Me, trees + 1, 0);
        Bring(RUNNER, Rival, rival, 0);
        Hold(TREE);
        Assert.Equal(needsAnother ? 0 : null, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>A tree will never come for it. The rival's last relic is in the second row.</summary>
    [Theory]
    [InlineData(TREE, 1)]
    [InlineData(RUNNER, 2)]
    public void Last_relic_needs_no_guard_against_who_stays_where_he_is(uint rival, int row)
    {
        SetRelics("--T", "-T-");
        Me.Turn = 10;
        Bring(rival, Rival, 7, 2);
        Hold(STURDY);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Nobody comes for it yet, but points would lapse.</summary>
    [Fact]
    public void A_second_tree_comes_before_the_last_relic()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 2);
        Bring(TREE, Me, 1, 1);
        Bring(STURDY, Me, 3, 1);
        Hold(TREE);
        Assert.Equal(new Cell(2, 1), Play()?.Aim.Cell);
    }

    /// <summary>The runner would fell the giant, too, but others may come.</summary>
    [Fact]
    public void The_stronger_of_two_guards_the_last_relic()
    {
        SetRelics("ffT", "-hT");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Rival, 6, 2).Life = 2;
        Hold(RUNNER, KNIGHT);
        Assert.Equal((uint)KNIGHT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>In the second row somebody will come, in the third one there is something to win.</summary>
    [Theory]
    [InlineData(RUNNER, 1)]
    [InlineData(SWALLOW, 2)]
    public void Who_flies_far_is_no_guard(uint card, int row)
    {
        SetRelics("fTT", "--h");
        Me.Turn = 10;
        Bring(RUNNER, Rival, 8, 1);
        Hold(card);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The sprinter runs off at once, so that the doll has to stay.</summary>
    [Fact]
    public void Lesser_guard_has_to_be_one_who_waits()
    {
        ShowLastRelics();
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 2);
        Bring(HARE, Me, 5, 1);
        Bring(STURDY, Me, 2, 0);
        Bring(TREE, Rival, 4, 2);
        Hold(SPRINTER, HUGGER, DOLL);
        while (Play() != null)
        {
        }
        Assert.Contains(m_fight.SummonsOf(Me), static s => s.Cell is { X: <= 2, Y: 1 });
    }

    /// <summary>He would never get away from there.</summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(0, true)]
    public void Who_never_leaves_waits_for_a_true_relic(int row, bool comes)
    {
        BareRelic(life: 20);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        ShowRivalRelics(2);
        Bring(GIANT, Rival, 8, row);
        for (int other = 0; other < 3; other++)
        {
            if (other != row)
                Bring(WALL, Me, 1, other);
        }
        Hold(TREE);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>Against the stronger one a single guard has to do, since all of them together couldn't hold the relic.</summary>
    [Theory]
    [InlineData(9, 15, 1)]
    [InlineData(6, 6, 4)]
    public void Last_stand_costs_no_more_than_it_must(int attack, int life, int guards)
    {
        BareRelic(life: 1);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Me.Turn = 9;
        Me.SpawnColumns = 4;
        var rival = Bring(GIANT, Rival, 5, 0);
        (rival.Life, rival.AttackSum) = (life, attack);
        Hold(WEAK, WEAK, RUNNER, STURDY, STURDY, RUNNER);
        Me.ActionPoints = 6;
        int sent = 0;
        while (Play() is { } idea)
            sent += idea.Aim.Cell?.Y == 0 ? 1 : 0;
        Assert.Equal(guards, sent);
    }

    /// <summary>The last relic is as good as lost. A tree between the two giants would wound one, but save nothing.</summary>
    [Theory]
    [InlineData(GIANT, TREE)]
    [InlineData(GIANT, STURDY)]
    [InlineData(WEAK, TREE)]
    public void Nobody_is_thrown_between_two_strong_ones(uint second, uint card)
    {
        BareRelic(life: 12);
        Me.SpawnColumns = 2;
        Bring(GIANT, Rival, 1, 0);
        Bring(second, Rival, 3, 0);
        Hold(card);
        Me.ActionPoints = 10;
        Assert.Equal(second == GIANT, Play()?.Aim.Cell!.Value.Y != 0);
    }

    /// <summary>One of the two runners is enough to strike it down. The wall behind them is the largest target, but harmless.</summary>
    [Theory]
    [InlineData(OvrinType.Fake)]
    [InlineData(OvrinType.Ivory)]
    public void Relic_is_saved_by_two_plays_where_one_is_too_few(OvrinType next)
    {
        BareRelic(life: 2);
        m_fight.RelicsOf(Me)[1].Type = next;
        Bring(RUNNER, Rival, 1, 0);
        Bring(RUNNER, Rival, 2, 0);
        Bring(WALL, Rival, 3, 0);
        Hold(PIE, PIE, CAKE);
        Me.ActionPoints = 2;
        while (Play() != null)
        {
        }
        Assert.Equal(WALL, Assert.Single(m_fight.SummonsOf(Rival)).Card!.Data.Id.Value);
    }

    /// <summary>A sleeper guards the first relic, the way to the second one is full, and in the third row there is nothing.</summary>
    [Fact]
    public void Nobody_joins_a_guard_to_whom_nobody_comes()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        m_fight.RelicsOf(Me)[2].IsGone = true;
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true, relic.Cell.Y != 1);
        (Me.Turn, Me.ActionPoints) = (12, 4);
        Bring(STURDY, Me, 2, 0).IsSick = true;
        Bring(GIANT, Me, 1, 1).IsSick = true;
        Hold(RUNNER);
        Assert.Null(Play());
    }

    /// <summary>The dead runner has to come back for the relic. There are points for the weak one, too.</summary>
    [Fact]
    public void Strength_for_all_comes_after_who_can_still_be_paid_for()
    {
        BareRelic(life: 2);
        (Me.Turn, Me.SpawnColumns, Me.ActionPoints) = (9, 2, 3);
        Bring(RUNNER, Rival, 7, 0);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)RUNNER, Me));
        Hold(WEAK, ENCORE);
        Assert.Equal([WEAK, ENCORE, RUNNER], new[] { Play(), Play(), Play() }.Select(static i => i!.Value.Card.Data.Id.Value));
    }

    /// <summary>The relic would fall at the second walk from now, and neither card can prevent it alone.</summary>
    [Fact]
    public void Last_relic_is_saved_by_two_plays_before_it_is_too_late()
    {
        BareRelic(life: 3);
        (Me.Turn, Me.SpawnColumns, Me.ActionPoints) = (9, 2, 3);
        Bring(RUNNER, Rival, 8, 0);
        Bring(SPRINTER, Rival, 7, 0);
        Hold(PIE, RUNNER);
        while (Play() != null)
        {
        }
        for (int i = 0; i < 2; i++)
        {
            m_fight.Turns.Finish(Me);
            m_fight.Turns.Start(Rival, 0);
            m_fight.Turns.Finish(Rival);
            m_fight.Turns.Start(Me, 0);
        }
        Assert.Null(m_fight.End);
    }

    /// <summary>Two come for it one behind the other. The giant would rather go for the rival's relic.</summary>
    [Fact]
    public void Guard_takes_the_cell_of_who_was_struck_down()
    {
        BareRelic(life: 1);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(WEAK, Rival, 1, 0);
        Bring(WEAK, Rival, 2, 0);
        m_fight.RelicsOf(Rival)[1].IsRevealed = true;
        Hold(GIANT, PIE);
        Me.ActionPoints = 7;
        Assert.Equal((PIE, new Cell(1, 0)), (Play()!.Value.Card.Data.Id.Value, Play()!.Value.Aim.Cell));
    }

    /// <summary>The pie would fell another one.</summary>
    [Fact]
    public void Dead_guard_is_brought_back_before_the_points_are_spent()
    {
        BareRelic(life: 2);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        Bring(SPRINTER, Rival, 5, 0);
        Bring(GIANT, Rival, 7, 1).Life = 1;
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)TREE, Me));
        Hold(PIE, ENCORE);
        Me.ActionPoints = 2;
        Assert.Equal((ENCORE, TREE), (Play()!.Value.Card.Data.Id.Value, Play()!.Value.Card.Data.Id.Value));
    }

    /// <summary>The card that brings others could throw the tree away, which is needed at once.</summary>
    [Theory]
    [InlineData(SLEEVE, TREE)]
    [InlineData(BOOK, BOOK)]
    public void Nobody_risks_the_guard_in_his_hand(uint book, uint first)
    {
        BareRelic(life: 2);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Me.Turn = 9;
        Bring(RUNNER, Rival, 4, 0);
        Hold(TREE, book);
        Me.ActionPoints = 2;
        Assert.Equal(first, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One pie would fell any of the others, who only wait behind an own giant.</summary>
    [Fact]
    public void Two_blows_are_for_who_strikes_the_last_relic()
    {
        BareRelic(life: 1);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(STURDY, Rival, 1, 0);
        Bring(GIANT, Me, 2, 0);
        for (int x = 4; x < 8; x++)
            Bring(SPRINTER, Rival, x, 0).Life = 2;
        Hold(PIE, PIE);
        Assert.Null(PlayOn());
    }

    /// <summary>The blow costs a reserve point, which only the other play brings: an own one called back, or a prism on which somebody is placed.</summary>
    [Theory]
    [InlineData(HOLE)]
    [InlineData(RUNNER)]
    public void A_relic_is_kept_by_what_another_play_pays_for(uint other)
    {
        BareRelic(life: 2);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Rival, 1, 0);
        if (other == HOLE)
            Bring(RUNNER, Me, 4, 1);
        else
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THRIFT, Me), Me, new(1, 1));
        Hold(other, DYNAMITE);
        Assert.Null(PlayOn());
    }

    /// <summary>He could guard an own creature, too. Nobody threatens either of them yet.</summary>
    [Fact]
    public void Guardian_guards_the_last_relic()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 9, 3);
        ShowRivalRelics(1);
        Bring(SPRINTER, Me, 5, 1);
        Bring(TREE, Rival, 6, 0);
        Hold(GUARDIAN);
        Assert.Equal(m_fight.RelicsOf(Me)[0].Number, (Play()?.SecondAim?.Piece as Relic)?.Number);
    }

    /// <summary>Even if he dies of the first blow. The other true relic isn't threatened.</summary>
    [Theory]
    [InlineData(RUNNER, 5)]
    [InlineData(STURDY, 9)]
    public void Guardian_takes_the_blow_for_a_relic_that_is_struck(uint rival, int life)
    {
        SetRelics("TTf", "fTT");
        SetLives(Me, life, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 9);
        Bring(rival, Rival, 1, 0);
        Bring(SPRINTER, Me, 5, 1);
        Hold(GUARDIAN);
        Assert.Equal(m_fight.RelicsOf(Me)[0].Number, (Play()?.SecondAim?.Piece as Relic)?.Number);
    }

    /// <summary>In the giant's way he would fall first, and the relic be struck all the same.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Guardian_takes_the_blow_from_aside(int row)
    {
        SetRelics("TTf", "fTT");
        SetLives(Me, 9, 9, 5);
        Me.Turn = 10;
        Bring(GIANT, Rival, 5, row);
        if (row > 0)
            Bring(RUNNER, Rival, 1, 0);
        Hold(GUARDIAN);
        var idea = Play();
        Assert.NotEqual(row, idea?.Aim.Cell?.Y);
        Assert.Equal(m_fight.RelicsOf(Me)[row].Number, (idea?.SecondAim?.Piece as Relic)?.Number);
    }

    /// <summary>They go for false relics. One of them strikes the guardian down before the third row is struck.</summary>
    [Theory]
    [InlineData(GIANT, 3, 1)]
    [InlineData(GIANT, 3, 5)]
    [InlineData(ARCHER, 6, 1)]
    public void Guardian_does_not_die_before_the_blow(uint rival, int column, int held)
    {
        SetRelics("ffT", "fTT");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(STURDY, Rival, 1, 2);
        Bring(rival, Rival, column, 0);
        Bring(rival, Rival, column, 1);
        Hold([.. Enumerable.Repeat(GUARDIAN, held)]);
        Assert.Null(Play());
    }

    /// <summary>In the first turns walking guards stand before any relic, so that nobody learns which are true.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Who_stays_for_good_guards_a_true_relic_from_the_start(int falseRow)
    {
        foreach (var relic in m_fight.RelicsOf(Me))
            relic.Type = relic.Cell.Y == falseRow ? OvrinType.Fake : OvrinType.Ivory;
        Me.Turn = 1;
        Hold(TREE);
        Assert.True(Play()?.Aim.Cell is { } cell && cell.Y != falseRow);
    }

    /// <summary>They fell each other at once.</summary>
    [Fact]
    public void Who_comes_for_a_true_relic_is_taken_along()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(GIANT, Rival, 4, 0).Life = 5;
        Hold(BULL);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Its own guard could hold the rival off for one walk only.</summary>
    [Fact]
    public void Who_falls_as_he_arrives_may_still_save_the_last_relic()
    {
        BareRelic(life: 1);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(SENTRY, Me, 1, 0);
        Bring(GIANT, Rival, 3, 0).Life = 11;
        Hold(BULL);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The wall can only come where the rival stands who is about to strike the weak one before the relic.</summary>
    [Fact]
    public void A_blow_makes_room_for_a_guard()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 2);
        Bring(WEAK, Me, 1, 0);
        Bring(RUNNER, Rival, 2, 0).Life = 1;
        Bring(GIANT, Rival, 3, 0);
        Bring(TREE, Rival, 4, 0);
        for (int x = 5; x < 9; x++)
            Bring(RUNNER, Rival, x, 0);
        Hold(WALL, PIE);
        Assert.Null(PlayOn());
    }

    /// <summary>He walks into an own trap before he gets there.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 1)]
    public void Nobody_guards_against_who_is_lost_anyway(bool hasTrap, int row)
    {
        BareRelic(life: 9);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, 4);
        m_fight.RelicsOf(Rival)[0].IsGone = true;
        Bring(GIANT, Me, 4, 2);
        Bring(STURDY, Rival, 7, 0);
        if (hasTrap)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(4, 0));
        Hold(RUNNER);
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The giant breaks one of the two now. The runner would break the other in his second turn from now, and lose them the fight.</summary>
    [Fact]
    public void Relic_that_falls_now_is_kept_before_one_that_falls_later()
    {
        BareRelic(life: 4);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(0, 1);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 6, 1);
        Bring(RUNNER, Rival, 5, 0);
        Bring(RUNNER, Rival, 4, 1);
        Bring(GIANT, Rival, 2, 0);
        Hold(CAKE);
        Assert.Equal(0, (Play()?.Aim.Piece as Summon)?.Cell.Y);
    }

    /// <summary>One of those whom the hatcher brings along comes to life on own thorns. Both true relics would fall.</summary>
    [Fact]
    public void Thorns_under_others_are_no_reason_to_lose()
    {
        BareRelic(life: 1);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, 1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(1, 2));
        Bring(RUNNER, Rival, 3, 0);
        Bring(RUNNER, Rival, 3, 1);
        Hold(HATCHER);
        Assert.Null(PlayOn());
    }

    /// <summary>He heals a random relic, and can come only where nothing is left to defend or to take. First come new cards, if they leave a point for him and find room.</summary>
    [Theory]
    [InlineData(1, 0, NURSE)]
    [InlineData(2, 0, BOOK)]
    [InlineData(2, 7, NURSE)]
    public void Chance_is_taken_for_a_relic_that_falls(int points, int others, uint expected)
    {
        BareRelic(life: 2);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, points);
        ShowRivalRelics(0);
        m_fight.RelicsOf(Me)[2].IsGone = m_fight.RelicsOf(Rival)[2].IsGone = true;
        Bring(RUNNER, Rival, 1, 0);
        Bring(RUNNER, Me, 1, 1);
        Hold([NURSE, BOOK, .. Enumerable.Repeat(GIANT, others)]);
        Assert.Equal(expected, Play()?.Card.Data.Id.Value);
    }

    /// <summary>A coin decides whether any of them stops him. What the better one costs is nothing beside the last relic.</summary>
    [Fact]
    public void The_best_guard_has_the_luck()
    {
        SetRelics("T-f", "T-f");
        SetLives(Me, 5, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(MIDGE, Rival, 5, 0);
        Hold(MATCH, SAVER);
        Assert.Equal(SAVER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One guard holds out for the next walk, but two rivals are on their way to all that is left.</summary>
    [Fact]
    public void Last_relic_gets_another_guard_in_time()
    {
        SetRelics("T--", "hhT");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 2);
        Bring(STURDY, Me, 1, 0);
        Bring(BOAR, Rival, 6, 0);
        Bring(GIANT, Rival, 7, 0);
        Hold(BOAR);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>There is only one place before the last relic.</summary>
    [Fact]
    public void Who_draws_leaves_the_place_to_the_guard()
    {
        SetRelics("T-f", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(GIANT, Rival, 6, 0);
        Bring(GIANT, Rival, 7, 0);
        Bring(ARCHER, Rival, 8, 0);
        Hold(OWL, GIANT);
        Assert.Equal([2, 0], PlayRows(2));
    }

    /// <summary>Both giants would get to the last relic in their second walk, and one scratch more or less doesn't hold them off.</summary>
    [Fact]
    public void Nobody_scratches_who_comes_for_the_last_relic()
    {
        SetRelics("T-f", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Rival, 7, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(PYRE);
        Assert.Null(Play());
    }

    /// <summary>Somebody comes for the false one, but everybody knows that it is false.</summary>
    [Fact]
    public void Shown_hare_finds_a_guard_before_the_true_relic()
    {
        SetRelics("TfT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        ShowHare();
        Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Rival, 5, 1);
        Hold(STURDY);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The sturdy one is struck down there, but so the tree behind him strikes two more rivals.</summary>
    [Fact]
    public void Somebody_may_fall_before_a_true_relic_if_it_helps()
    {
        SetRelics("TT-", "TfT");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 8, 3);
        Bring(TREE, Me, 1, 0);
        Bring(GIANT, Rival, 3, 0).Life = 1;
        Bring(TREE, Rival, 4, 0).Life = 1;
        Bring(RUNNER, Rival, 5, 0);
        Bring(GIANT, Me, 4, 1);
        Hold(STURDY);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The runner would do as well elsewhere.</summary>
    [Fact]
    public void The_better_card_guards_the_last_relic()
    {
        SetRelics("-T-", "TTf");
        SetLives(Rival, 6, 2, 9);
        SetLives(Me, 6, 9, 9);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 3);
        Bring(STURDY, Rival, 6, 1);
        Bring(GIANT, Rival, 7, 1);
        Hold(RUNNER, STURDY, STURDY);
        Assert.Equal((uint)STURDY, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The giant has passed already.</summary>
    [Fact]
    public void Nobody_guards_a_false_relic_too_late()
    {
        SetRelics("Tff", "-T-");
        SetLives(Me, 5, 1, 1);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 2);
        foreach (var cell in new Cell[] { new(1, 0), new(2, 0), new(1, 1), new(2, 1) })
            Bring(TREE, Me, cell.X, cell.Y);
        Bring(GIANT, Rival, 1, 2);
        Bring(RUNNER, Rival, 7, 2);
        Hold(RUNNER);
        Assert.Null(Play());
    }

    /// <summary>He is about to strike down a weak one who comes for the last relic.</summary>
    [Fact]
    public void Nobody_stands_before_who_strikes_an_attacker()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 3);
        Bring(RUNNER, Me, 1, 0);
        Bring(WEAK, Rival, 3, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(TREE);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The owl before the relic will have walked on.</summary>
    [Fact]
    public void A_giant_guards_the_last_relic_rather_than_a_weak_one()
    {
        SetRelics("-Tf", "--h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 3);
        Bring(OWL, Me, 1, 1);
        Me.Hand.Clear();
        Bring(WALL, Me, 4, 2);
        Hold(GIANT, WEAK);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>A wall before his own would do much in the second row.</summary>
    [Fact]
    public void A_true_relic_comes_before_any_wall()
    {
        SetRelics("TTT", "hT-");
        SetLives(Me, 1, 6, 4);
        SetLives(Rival, 5, 7, 7);
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(LEADER, Me, 2, 2);
        Bring(TYRANT, Rival, 3, 1);
        Bring(TYRANT, Rival, 3, 2);
        Me.Hand.Clear();
        Hold(OWL);
        Assert.Equal(new Cell(1, 2), Play()?.Aim.Cell);
    }

    /// <summary>Two thorn beds leave a giant with two points of life, and the runner takes those.</summary>
    [Fact]
    public void Three_plays_may_save_the_last_relic()
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(GIANT, Rival, 3, 0);
        Hold(PEA, BED, BED, RUNNER);
        Assert.Null(PlayOn());
    }

    /// <summary>The weak one will never get past a runner.</summary>
    [Fact]
    public void A_giant_does_not_guard_what_a_runner_can()
    {
        SetRelics("fTT", "h-h");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(WEAK, Rival, 8, 1);
        Bring(STURDY, Rival, 4, 0);
        Hold(GIANT, RUNNER);
        var plays = new[] { Play()!.Value, Play()!.Value };
        Assert.Equal([(RUNNER, 1), (GIANT, 0)], plays.Select(static p => (p.Card.Data.Id.Value, p.Aim.Cell!.Value.Y)).Order());
    }

    /// <summary>He is still far away, and in the next turn there are points for a sturdy one.</summary>
    [Theory]
    [InlineData(8, 1)]
    [InlineData(4, 0)]
    public void A_giant_attacks_while_there_is_time_for_a_lesser_guard(int column, int row)
    {
        SetRelics("TfT", "fh-");
        SetLives(Me, 5, 3, 2);
        SetLives(Rival, 9, 7, 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(STURDY, Rival, column, 0);
        Hold(GIANT, STURDY);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The rival's one there has fallen, so that nobody would believe in it anyway.</summary>
    [Fact]
    public void No_secret_is_kept_where_nothing_is_left_to_win()
    {
        SetRelics("hs-", "T--");
        SetLives(Me, 5, 8, 5);
        (Me.Turn, Me.ActionPoints) = (9, 10);
        Bring(TREE, Me, 1, 0);
        Hold(RUNNER);
        Assert.Null(Play());
    }

    /// <summary>Both true ones are known, so the third can't be one.</summary>
    [Fact]
    public void A_hidden_relic_that_can_only_be_false_is_left_alone()
    {
        SetRelics("TTf", "TTf");
        m_fight.RelicsOf(Me)[2].IsRevealed = false;
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (9, 1);
        Bring(RUNNER, Rival, 7, 2);
        Bring(WEAK, Rival, 8, 0);
        Hold(STURDY);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The sprinter would only run to meet three of them.</summary>
    [Fact]
    public void Two_guards_of_the_last_relic_wait_together()
    {
        SetRelics("Tff", "s-h");
        SetLives(Me, 7, 4, 9);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 3);
        Bring(SPRINTER, Me, 1, 0);
        Bring(WEAK, Rival, 3, 0);
        Bring(GIANT, Rival, 6, 0).Life = 4;
        Bring(SPRINTER, Rival, 7, 0).Life = 1;
        Hold(RUNNER);
        Assert.Equal(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>As long as somebody comes it holds up nobody who could win there.</summary>
    [Fact]
    public void Wall_guards_a_true_relic_also_where_there_is_one_to_win()
    {
        SetRelics("-TT", "fTT");
        SetLives(Me, 5, 3, 9);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 9, 3);
        Bring(STURDY, Rival, 3, 1);
        Hold(WALL, RUNNER, RUNNER);
        Assert.Equal((uint)WALL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Both true relics are about to fall. The giant would keep one of them, and then nobody else could be paid for.</summary>
    [Fact]
    public void Two_relics_are_kept_by_two_weaker_ones()
    {
        SetRelics("TT-", "--T");
        SetLives(Me, 3, 3, 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(SPRINTER, Rival, 4, 0);
        Bring(SPRINTER, Rival, 4, 1);
        Hold(GIANT, WALL, WALL);
        PlayOn();
        Assert.Equal(2, m_fight.RelicsOf(Me).Count(static r => !r.IsGone));
    }

    /// <summary>The sprinter keeps one of two relics alone. Whatever comes with him has to keep more than that, or fell somebody.</summary>
    [Fact]
    public void One_relic_is_not_lost_over_the_other_one()
    {
        SetRelics("TT-", "T-h");
        SetLives(Me, 3, 1, 1);
        SetLives(Rival, 4, 5, 4);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (8, 7, 3);
        Bring(DOLL, Rival, 4, 0);
        Bring(STURDY, Rival, 4, 1);
        Hold(BED, SPRINTER, RUNNER);
        Assert.Null(PlayOn());
    }

    /// <summary>At a glance the bomb seems to help.</summary>
    [Fact]
    public void Three_plays_are_thought_through_before_the_first_one()
    {
        SetRelics("--T", "hTf");
        SetLives(Me, 9, 3, 3);
        SetLives(Rival, 4, 6, 3);
        (Me.Turn, Me.ActionPoints) = (8, 6);
        Bring(OWL, Me, 1, 1);
        Bring(DOLL, Rival, 4, 2);
        Hold(HAIL, SHIELD, PEA, BOMB);
        Assert.NotEqual((uint)BOMB, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The wall would close the only row in which he can win.</summary>
    [Fact]
    public void Wall_guards_no_false_relic_where_the_fight_is_won()
    {
        SetRelics("sh-", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(RUNNER, Rival, 8, 0);
        Hold(WALL);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>There is another row to attack in, and either of them would fall alone.</summary>
    [Fact]
    public void Two_stop_a_giant_whom_one_would_only_delay()
    {
        SetRelics("hhs", "hTf");
        SetLives(Rival, 5, 3, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (6, 2, 3);
        var giant = Bring(GIANT, Rival, 5, 0);
        (giant.AttackSum, giant.Life) = (3, 5);
        Hold(LEAPER, LEAPER);
        Assert.Equal([0, 0], PlayRows(2));
    }

    /// <summary>They fall there without felling anybody, but the points would lapse, and nothing else can be played.</summary>
    [Fact]
    public void Many_points_are_for_further_guards_of_a_true_relic()
    {
        SetRelics("TT-", "-T-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (11, 7, 3);
        Bring(PENNY, Rival, 5, 0);
        Bring(GIANT, Rival, 6, 0).Life = 4;
        Bring(LEAPER, Me, 4, 0);
        Bring(RUNNER, Me, 1, 0).IsSick = true;
        for (int column = 1; column <= 3; column++)
            Bring(TREE, Me, column, 1);
        Hold(RUNNER, WEAK);
        Assert.Equal([0, 0], PlayRows(2));
    }

    /// <summary>The weak one fills the only cell before the last relic until the bell sends him on.</summary>
    [Fact]
    public void Who_sends_others_on_makes_room_for_a_guard()
    {
        SetRelics("Tff", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(WEAK, Me, 1, 0);
        Bring(GIANT, Rival, 3, 0);
        Hold(BELL, BULL, RUNNER);
        Assert.Null(PlayOn());
    }

    /// <summary>The hare can't break it alone.</summary>
    [Fact]
    public void Nobody_lets_a_known_hare_strike_the_last_relic()
    {
        SetRelics("Tf-", "-TT");
        SetLives(Rival, 4, 4, 4);
        (Me.Turn, Me.ActionPoints) = (8, 1);
        ShowHare();
        Bring(STURDY, Me, 5, 0);
        Bring(STURDY, Me, 5, 1);
        Hold(STURDY, RAGE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>There is hardly a free cell left for others, and the archer would be in their way elsewhere.</summary>
    [Theory]
    [InlineData(ARCHER)]
    [InlineData(TREE)]
    public void Before_a_true_relic_nobody_is_too_slow(uint guard)
    {
        SetRelics("TT-", "TTf");
        Me.Turn = 11;
        Bring(GIANT, Rival, 5, 0);
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 1, 2);
        Hold(guard, WEAK);
        Assert.Equal(guard, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nobody comes for the relics yet. But everybody would see that he lets points lapse with so many cards.</summary>
    [Theory]
    [InlineData(2, false)]
    [InlineData(3, true)]
    public void Points_that_everybody_sees_lapse_are_for_a_guard(int cards, bool comes)
    {
        SetRelics("TT-", "--T");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Hold([.. Enumerable.Repeat(WALL, cards)]);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The pea, the bomb and the sprinter save it together. The bell would have no part in it.</summary>
    [Theory]
    [InlineData]
    [InlineData(BELL)]
    public void A_relic_is_saved_whatever_else_is_in_the_hand(params uint[] more)
    {
        SetRelics("TTf", "Thh");
        SetLives(Me, 4, 2, 2);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 3);
        Bring(GIANT, Rival, 3, 0);
        Hold([SPRINTER, STURDY, PEA, BOMB, .. more]);
        PlayOn();
        Assert.False(m_fight.RelicsOf(Me)[0].IsGone);
    }

    /// <summary>Nobody can aim at him, but at the wall beside him, which hardly feels it.</summary>
    [Fact]
    public void Splinters_of_a_blow_at_his_own_save_the_last_relic()
    {
        SetRelics("Tff", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        var elephant = Bring(GIANT, Rival, 1, 0);
        elephant.AddProperty(SummonProperty.Untargetable);
        elephant.Life = 2;
        Bring(WALL, Me, 1, 1);
        Hold(BOMB);
        PlayOn();
        Assert.False(m_fight.RelicsOf(Me)[0].IsGone);
    }

    /// <summary>The rock would save one of them at once. Thrown at the other giant it leaves both to the small ones.</summary>
    [Theory]
    [InlineData(1, SHELL)]
    [InlineData(2, SHELL)]
    [InlineData(2, SHELL, HARE)]
    public void Both_relics_are_saved_rather_than_one(int life, params uint[] more)
    {
        SetRelics("TfT", "TfT");
        (Me.Turn, Me.ActionPoints) = (12, 8);
        Bring(GIANT, Rival, 2, 0);
        var other = Bring(GIANT, Rival, 2, 2);
        other.Life = life;
        Hold([.. more, ROCK, STURDY, RUNNER]);
        PlayOn();
        Assert.False(Array.Exists(m_fight.RelicsOf(Me), static r => r.IsGone));
    }

    /// <summary>He would fall there without hurting the sprinter much, and would do more elsewhere, as he does if somebody shields it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void True_relic_is_not_left_open(bool isShielded)
    {
        SetRelics("TT-", "ssh");
        (Me.Turn, Me.ActionPoints) = (12, 3);
        Bring(SPRINTER, Rival, 4, 0);
        var guardian = Bring(GUARDIAN, Me, 1, 1);
        guardian.Life = 9;
        if (isShielded)
            (guardian.Guarded, m_fight.RelicsOf(Me)[0].Guard) = (m_fight.RelicsOf(Me)[0], guardian);
        Hold(RUNNER);
        Assert.Equal(!isShielded, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>Nobody gets past those of his own side, be they too weak for it or of no harm at all.</summary>
    [Theory]
    [InlineData(null, true)]
    [InlineData(WEAK, false)]
    [InlineData(WALL, false)]
    public void Only_who_comes_first_opens_a_relic(uint? ahead, bool isOpen)
    {
        SetLives(Me, 3, 3, 3);
        Bring(SPRINTER, Rival, 3, 0);
        if (ahead is { } card)
            Bring(card, Rival, 2, 0);
        Assert.Equal(isOpen, Counts.IsOpen(m_fight, m_fight.RelicsOf(Me)[0], strikes: 1));
    }

    /// <summary>The guardian takes the whole blow for the one that has hardly any life left.</summary>
    [Fact]
    public void Known_hare_spares_a_relic_that_somebody_shields()
    {
        SetRelics("TsT", "hhh");
        SetLives(Me, 1, 5, 3);
        (Me.Turn, Rival.TurnPoints, Rival.SpawnColumns) = (12, 5, 2);
        ShowHare();
        var guardian = Bring(GUARDIAN, Me, 1, 1);
        (guardian.Guarded, m_fight.RelicsOf(Me)[0].Guard, guardian.Life) = (m_fight.RelicsOf(Me)[0], guardian, 1);
        Hold(WEAK);
        Assert.Equal(2, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Only the reserve can pay for him as well. With the strength for all he meets who comes for the relic.</summary>
    [Fact]
    public void Who_comes_before_a_strength_for_all_comes_where_it_helps()
    {
        SetRelics("TTf", "fhs");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 8, 1);
        Bring(HATCHER, Rival, 4, 0);
        for (int row = 1; row < 3; row++)
        {
            Bring(RUNNER, Me, 5, row);
            Bring(SPRINTER, Rival, 8, row);
        }
        Hold(HERMIT, FLOWERS);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The sprinter is too slow for it, and wouldn't stand in the hare's way.</summary>
    [Theory]
    [InlineData(3, "fTf")]
    [InlineData(5, "fhf")]
    public void Known_hare_runs_beside_others(int life, string rivals)
    {
        SetRelics("TfT", rivals);
        SetLives(Me, 2, 2, 2);
        (Me.Turn, Me.ActionPoints, Rival.TurnPoints, Rival.SpawnColumns) = (12, 1, 5, 2);
        Show(SPRINTER);
        ShowHare();
        SetLives(Rival, 5, life, 5);
        Bring(TREE, Me, 1, 0);
        Hold(STURDY);
        Assert.Equal(2, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>Each bed hurts him once.</summary>
    [Fact]
    public void Two_beds_stop_who_steps_on_both()
    {
        SetRelics("TT-", "-T-");
        (Me.Turn, Me.SpawnColumns) = (10, 2);
        Bring(GIANT, Rival, 3, 0);
        Hold(PEA, BED, BED, RUNNER);
        PlayOn();
        Assert.False(m_fight.RelicsOf(Me)[0].IsGone);
    }

    /// <summary>The hare would strike it in any case, or could hardly hurt it.</summary>
    [Fact]
    public void Fear_of_a_known_hare_is_no_reason_to_do_nothing()
    {
        SetRelics("Tf-", "-TT");
        SetLives(Me, 3, 5, 5);
        Me.Turn = 12;
        ShowHare();
        Bring(TREE, Me, 1, 0);
        Hold(NURSE);
        Assert.NotNull(Play());
    }

    /// <summary>The hare couldn't break his own one in return.</summary>
    [Fact]
    public void A_true_relic_is_broken_before_a_known_hare_comes()
    {
        SetRelics("T--", "-TT");
        SetLives(Rival, 5, 3, 5);
        Me.Turn = 12;
        ShowHare();
        Bring(RUNNER, Me, 8, 1);
        Hold(RAGE, STURDY);
        Assert.Equal(RAGE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The runner would only walk off, to where nothing is left to take.</summary>
    [Fact]
    public void Who_has_nothing_to_go_for_waits_behind_a_guard_of_the_last_relic()
    {
        SetRelics("T-f", "-TT");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 3);
        Bring(RUNNER, Me, 1, 0);
        Hold(TREE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The hare can be there at once, and nobody could answer any more.</summary>
    [Fact]
    public void Relics_are_guarded_against_a_known_hare_though_nobody_is_there()
    {
        SetRelics("TT-", "--T");
        SetLives(Me, 3, 3, 0);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(TREE, Me, 1, 2);
        ShowHare();
        Hold(RUNNER, STURDY);
        Assert.Equal([0, 1], PlayRows(2).Order());
    }

    /// <summary>Everybody has seen the cake, which strikes a giant down, but not one in armour. Without it the armour is for who breaks a relic.</summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    public void Armour_is_for_the_guard_whom_a_known_blow_would_fell(bool isKnown, int row)
    {
        SetRelics("TTf", "-TT");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints, Rival.Turn) = (10, 1, 10);
        Bring(GIANT, Me, 1, 0).IsSick = true;
        Bring(RUNNER, Rival, 3, 0);
        Bring(RUNNER, Me, 4, 1);
        Bring(RUNNER, Rival, 8, 1);
        var cake = m_fight.MakeCard((CardDataId)CAKE, Rival);
        if (isKnown)
            m_fight.Decks.ToHand(cake, Rival, CardLocation.Playground);
        else
            Rival.Hand.Add(cake);
        Hold(SHIELD);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The bull would do a little more good in the next row, but the last relic has nobody.</summary>
    [Fact]
    public void The_last_relic_is_guarded_before_anybody_attacks()
    {
        SetRelics("T--", "-hs");
        SetLives(Me, 2, 5, 5);
        SetLives(Rival, 9, 3, 3);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 3);
        Bring(GIANT, Rival, 6, 0);
        Bring(WEAK, Rival, 8, 0);
        Bring(STURDY, Rival, 7, 1);
        Hold(WALL, BULL);
        Assert.Equal((uint)WALL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Behind the mask is only another runner, who would fall. The sturdy one lives on.</summary>
    [Fact]
    public void Who_becomes_somebody_weaker_is_no_better_guard()
    {
        SetRelics("TTT", "hhh");
        Me.Turn = 10;
        Bring(RUNNER, Rival, 3, 0);
        Hold(MASK, STURDY);
        Assert.Equal(STURDY, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nobody knows who is behind the mask. As long as there is another relic, he may come.</summary>
    [Theory]
    [InlineData("T--", STURDY)]
    [InlineData("T-T", MASK)]
    public void Last_relic_is_left_to_no_surprise(string relics, uint card)
    {
        SetRelics(relics, "--T");
        Me.Turn = 10;
        Bring(GIANT, Rival, 3, 0);
        Hold(STURDY, MASK);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Both have hardly any life left, and the sprinter gets to them. The owl would bring a card.</summary>
    [Theory]
    [InlineData(GIANT, SPRINTER)]
    [InlineData(HUGGER, OWL)]
    public void Somebody_cheap_steps_in_the_way_of_who_was_dear(uint rival, uint card)
    {
        SetRelics("T-T", "-h-");
        Me.Turn = 10;
        Bring(rival, Rival, 7, 0).Life = 2;
        Hold(SPRINTER, OWL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The giant would fell the saver and fall to the tyrant. But the wall keeps both from the last relic.</summary>
    [Fact]
    public void Fighter_waits_behind_a_wall_that_saves_the_last_relic()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Me.SpawnColumns) = (10, 2);
        Bring(GIANT, Me, 1, 0).Life = 1;
        Bring(SAVER, Rival, 3, 0);
        Bring(TYRANT, Rival, 4, 0);
        m_fight.Auras.Update();
        Hold(WALL);
        Assert.Equal(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>The sprinter would fell the runner and be felled by the giant behind him. Together with one more he fells both.</summary>
    [Theory]
    [InlineData(GIANT, 3)]
    [InlineData(RUNNER, 1)] // with two of them he gets on alone
    public void Fighter_waits_for_a_stronger_one_where_he_would_leave_the_last_relic_alone(uint second, int column)
    {
        SetRelics("-T-", "-T-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 3);
        Bring(SPRINTER, Me, 2, 1);
        Bring(RUNNER, Rival, 4, 1);
        Bring(second, Rival, 6, 1);
        Hold(GIANT);
        Assert.Equal(new Cell(column, 1), Play()?.Aim.Cell);
    }

    /// <summary>
    /// A giant comes behind the runner, so that nothing he holds keeps the last relic. Where points are left for what a draw brings, he looks for it first. Without
    /// a draw the runner falls, too.
    /// </summary>
    [Theory]
    [InlineData(2, 0, BOOK, CAKE, CAKE)]
    [InlineData(3, 0, BOOK, CAKE, BOOK)]
    [InlineData(2, 5, BOOK, CAKE, BOOK)]
    [InlineData(5, 0, BOOK, ROCK, BOOK)]
    [InlineData(2, 0, CAKE, CAKE, CAKE)]
    public void Who_stands_at_the_last_relic_is_struck_down_before_a_hopeless_draw(int points, int reserve, uint first, uint second, uint card)
    {
        BareRelic(life: 2);
        SetRelics("T--", "hh-");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, points, reserve);
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 4, 0);
        Hold(first, second);
        var idea = Play();
        Assert.Equal(card, idea?.Card.Data.Id.Value);
        Assert.True(card == BOOK || idea?.Aim.Cell == new Cell(1, 0));
    }

    /// <summary>Enough would be left for what the book brings, but it has grown dear, too.</summary>
    [Fact]
    public void Nobody_pays_much_for_a_hope()
    {
        BareRelic(life: 2);
        SetRelics("T--", "hh-");
        (Me.Turn, Me.ActionPoints) = (10, 8);
        Me.CostChanges.Add(new(1, 2, false, false, new AllCardsFilter()));
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 4, 0);
        Hold(BOOK, ROCK);
        Assert.Equal((uint)ROCK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bull strikes as he arrives, and the boar only stands there.</summary>
    [Fact]
    public void Who_fells_the_last_attacker_is_guard_enough()
    {
        SetRelics("fT-", "ThT");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(HERALD, Rival, 3, 1);
        Hold(BOAR, BULL);
        Assert.Equal((uint)BULL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bull falls as he charges, and makes room for somebody who fells the giant.</summary>
    [Theory]
    [InlineData(ARCHER)]
    [InlineData(STURDY)]
    public void Who_dies_as_he_charges_makes_room_for_the_next_one(uint next)
    {
        SetRelics("fT-", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Rival, 2, 1);
        Hold(BULL, next);
        Assert.Null(PlayOn());
        Assert.Equal(5, m_fight.RelicsOf(Me)[1].Life);
    }

    /// <summary>Hail fells the last attacker, wherever he is, and somebody else with him.</summary>
    [Fact]
    public void What_fells_several_is_as_clear_as_a_guard()
    {
        SetRelics("TTf", "hhs");
        SetLives(Me, 5, 2, 3);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(SAVER, Rival, 2, 1);
        Bring(WEAK, Rival, 5, 1);
        Bring(ARCHER, Me, 3, 1);
        Hold(HAIL, ARCHER);
        Assert.Equal((uint)HAIL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bomb's splinters would fell the runner, too, and the giant would be hurt more.</summary>
    [Fact]
    public void Who_comes_for_a_relic_is_struck_himself()
    {
        SetRelics("-Tf", "hhh");
        SetLives(Me, 2, 2, 2);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Rival, 5, 1);
        Bring(GIANT, Rival, 5, 0);
        Hold(POSTMAN, BOMB);
        Assert.Equal(new Cell(5, 1), Play()?.Aim.Cell);
    }

    /// <summary>Who stands before it would run to meet the others and fall.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(5, 2)]
    public void A_worn_relic_gets_a_second_guard(int life, int row)
    {
        SetRelics("TT-", "h-h");
        SetLives(Me, life, 5, 0);
        (Me.Turn, Me.SpawnColumns) = (10, 3);
        Bring(PROMPTER, Me, 1, 0);
        Bring(RUNNER, Rival, 5, 0);
        Bring(RUNNER, Rival, 5, 2);
        Hold(OWL);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Nobody comes yet, and the runner will be far away by then.</summary>
    [Fact]
    public void Last_relic_is_not_left_alone_while_there_are_points()
    {
        SetRelics("Tf-", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(RUNNER, Me, 3, 0);
        Bring(WALL, Me, 1, 1);
        Bring(TYRANT, Rival, 5, 1);
        Hold(STURDY);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The one who comes falls to the guard, but not once a rock has struck that one, which everybody knows the rival to hold.</summary>
    [Fact]
    public void A_gust_keeps_the_last_relic_out_of_reach()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Rival.Turn) = (10, 10);
        Bring(RUNNER, Me, 3, 0).IsSick = true;
        Bring(RUNNER, Rival, 4, 0);
        m_fight.Decks.ToHand(m_fight.MakeCard((CardDataId)ROCK, Rival), Rival, CardLocation.Playground);
        Hold(GUST);
        Assert.Equal((uint)GUST, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nobody else comes for it.</summary>
    [Theory]
    [InlineData(WALL)]
    [InlineData(BANNER)]
    public void Blows_pass_by_who_never_strikes_the_last_relic(uint first)
    {
        SetRelics("T--", "T-h");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(first, Rival, 3, 0);
        Bring(GIANT, Rival, 5, 0);
        Hold(PIE, PIE, PIE);
        PlayCards(3);
        Assert.DoesNotContain(m_fight.SummonsOf(Rival), static s => s.Card!.Data.Id == GIANT);
    }

    /// <summary>He never leaves, but strikes it each turn.</summary>
    [Fact]
    public void Blows_are_for_who_sits_at_the_last_relic()
    {
        SetRelics("T--", "T-h");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(ROOT, Rival, 1, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(PIE, PIE, PIE);
        Assert.Equal(1, Play()?.Aim.Cell?.X);
    }

    /// <summary>Free blows could also fell the giant, who comes for nothing that matters.</summary>
    [Fact]
    public void Free_blows_are_for_who_comes_for_the_last_relic()
    {
        SetRelics("-fT", "-TT");
        SetLives(Me, 9, 9, 1);
        (Me.Turn, Me.ActionPoints) = (10, 0);
        Bring(GIANT, Rival, 6, 1).Life = 2;
        var comer = Bring(STURDY, Rival, 2, 2);
        comer.Life = 2;
        Hold(PEA, PEA);
        Assert.Same(comer, Play()?.Aim.Piece);
    }

    /// <summary>In the second row stands somebody weak before a true relic that nobody guards.</summary>
    [Fact]
    public void One_guard_who_would_not_hold_gets_another_one()
    {
        SetRelics("TTf", "hhh");
        SetLives(Me, 5, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(WEAK, Me, 2, 0);
        Bring(GIANT, Rival, 7, 0);
        Bring(WEAK, Rival, 8, 1);
        Hold(GIANT);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The rock would fell the only one who comes, but the next one may strike at once.</summary>
    [Fact]
    public void A_worn_last_relic_is_not_left_alone()
    {
        SetRelics("f-T", "hh-");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        SetLives(Me, 4, 1, 2);
        Bring(OWL, Me, 4, 0);
        Bring(ARCHER, Me, 2, 0);
        Bring(RUNNER, Rival, 1, 1);
        var archer = Bring(ARCHER, Rival, 6, 2);
        (archer.Life, archer.Armor, archer.IsSick) = (1, 3, true);
        Hold(ROCK, STURDY, BULL);
        Assert.Contains(new Cell(1, 2), PlayCells(2));
    }

    /// <summary>Nobody knows yet that it is false, and whoever comes for it falls.</summary>
    [Fact]
    public void A_false_relic_is_worth_a_guard_who_fells_somebody()
    {
        SetRelics("hhs", "h-T");
        (Me.Turn, Me.ActionPoints) = (5, 4);
        SetLives(Me, 3, 4, 2);
        Bring(OWL, Me, 2, 2).Life = 1;
        Bring(GIANT, Me, 4, 1).Life = 4;
        Bring(STURDY, Rival, 7, 2).Armor = 5;
        Bring(STURDY, Rival, 4, 2);
        Hold(BULL, GIANT, GIANT);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>He never strikes, but a rival comes, and the relic might be a true one. Behind others he would stand for nothing.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_wall_stands_before_what_may_be_true(bool hasGuard)
    {
        SetRelics("Tsh", "hh-");
        (Me.Turn, Me.ActionPoints) = (5, 1);
        Bring(RUNNER, Rival, 7, 1);
        if (hasGuard)
            Bring(RUNNER, Me, 4, 1).IsSick = true;
        Hold(WALL);
        Assert.Equal(!hasGuard, Play()?.Aim.Cell?.Y == 1);
    }

    /// <summary>Without a point in the reserve a boast hurts nobody.</summary>
    [Fact]
    public void What_does_nothing_saves_nobody()
    {
        SetRelics("sfT", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 3);
        SetLives(Me, 1, 3, 2);
        Bring(SPRINTER, Me, 5, 1);
        Bring(TREE, Me, 6, 2);
        Bring(OWL, Rival, 2, 2);
        Hold(BOAST, JUGGLER);
        Assert.Equal((uint)JUGGLER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The rock would fell one of the two who come, and so would the knight.</summary>
    [Fact]
    public void A_second_guard_is_better_than_a_dear_blow()
    {
        SetRelics("-T-", "-hh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (14, 6, 3);
        Bring(STURDY, Rival, 5, 1);
        Bring(OWL, Rival, 6, 1);
        Bring(TREE, Me, 1, 1);
        Hold(ROCK, KNIGHT);
        Assert.Equal((uint)KNIGHT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bell makes the only guard walk twice, unless it stays in his place.</summary>
    [Fact]
    public void Nobody_sends_the_last_guards_away()
    {
        SetRelics("-T-", "hTT");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        SetLives(Me, 5, 1, 4);
        Bring(WEAK, Me, 3, 1);
        Bring(OWL, Rival, 3, 0).Life = 1;
        Hold(BELL, RUNNER, RUNNER);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The relic in the last row might be true as well, but his other one has fallen.</summary>
    [Fact]
    public void Nobody_bluffs_before_his_last_true_relic()
    {
        SetRelics("-hs", "TTT");
        (Me.Turn, Me.ActionPoints) = (5, 1);
        SetLives(Me, 4, 2, 5);
        Bring(STURDY, Me, 7, 0);
        Bring(WEAK, Me, 5, 0);
        Hold(STURDY, BULL);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Nobody comes for it, and he would walk off to where nothing is left to take.</summary>
    [Fact]
    public void Nobody_only_passes_before_the_last_relic()
    {
        SetRelics("-T-", "h-h");
        SetLives(Me, 4, 4, 4);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 4, 3);
        Bring(TREE, Me, 5, 1).Life = 1;
        Hold(RUNNER);
        Assert.NotEqual(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The runner would strike down the first giant, and leave the relic to the second.</summary>
    [Fact]
    public void Somebody_stronger_steps_before_a_lost_guard()
    {
        SetRelics("T--", "-hh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 3);
        Bring(RUNNER, Me, 1, 0);
        Bring(GIANT, Rival, 5, 0).Life = 1;
        Bring(GIANT, Rival, 6, 0);
        Hold(DOLL);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Either saves it for now.</summary>
    [Fact]
    public void The_last_relic_is_saved_by_the_stronger_guard()
    {
        SetRelics("-T-", "hhh");
        SetLives(Me, 1, 1, 1);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(STURDY, Rival, 2, 1).Life = 1;
        Bring(POSTMAN, Me, 4, 1);
        Hold(NURSE, PROMPTER);
        Assert.Equal((uint)PROMPTER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>His tea hurts whoever stands beside him, but only as he dies.</summary>
    [Fact]
    public void Hermits_come_beside_others_of_his_own()
    {
        SetRelics("hsh", "hsh");
        (Me.Turn, Me.ActionPoints) = (5, 8);
        Bring(STURDY, Me, 1, 1);
        Hold(HERMIT);
        Assert.NotNull(Play());
    }

    /// <summary>Somebody comes for the false one, and nobody is to know that it is.</summary>
    [Fact]
    public void Who_never_leaves_keeps_the_secret_too()
    {
        SetRelics("shh", "hhh");
        (Me.Turn, Me.ActionPoints) = (3, 1);
        Bring(RUNNER, Rival, 8, 0);
        Hold(TREE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Two blows would fell the giant far behind, and one the owl.</summary>
    [Fact]
    public void Blows_are_for_who_is_nearest_to_the_last_relic()
    {
        SetRelics("T--", "T-h");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(FAWN, Me, 1, 0).Life = 1;
        Bring(OWL, Rival, 3, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(ROCK, PIE);
        Assert.Equal(3, Play()?.Aim.Cell?.X);
    }

    /// <summary>The giant in the other row has already met his equal, whom one more would help.</summary>
    [Fact]
    public void Before_a_true_relic_for_which_somebody_comes_stands_one_at_least()
    {
        SetRelics("TT-", "--h");
        Me.Turn = 10;
        Bring(GIANT, Rival, 8, 0);
        Bring(GIANT, Rival, 6, 1);
        Bring(GIANT, Me, 2, 1);
        Hold(WEAK);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Who comes for it and who guards it fall together, and against a relic that any blow breaks one is enough.</summary>
    [Fact]
    public void After_a_duel_somebody_still_stands_before_the_last_relic()
    {
        SetRelics("--T", "T--");
        SetLives(Rival, 1, 5, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 2);
        Bring(GIANT, Rival, 4, 2);
        Bring(GIANT, Me, 2, 2).Life = 2;
        Hold(OWL, SPRINTER);
        Assert.Contains(2, PlayRows(2));
    }

    /// <summary>The weak one who is there walks off into them all.</summary>
    [Fact]
    public void Against_many_a_last_relic_still_gets_a_guard()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(STURDY, Me, 1, 0);
        foreach (int column in (int[])[6, 7, 8])
            Bring(GIANT, Rival, column, 0);
        Hold(STURDY);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>He would die on them before the giant gets there.</summary>
    [Fact]
    public void Last_guard_is_not_sent_onto_own_thorns()
    {
        SetRelics("T--", "-h-");
        Me.Turn = 10;
        Bring(GIANT, Rival, 8, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(2, 0));
        Hold(RUNNER);
        Assert.NotEqual(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>One never strikes, and the other is weak and far away.</summary>
    [Theory]
    [InlineData(WALL, 6)]
    [InlineData(WEAK, 8)]
    public void Open_last_relic_comes_before_a_guard_against_who_does_no_harm(uint creature, int column)
    {
        SetRelics("T--", "-T-");
        SetLives(Rival, 5, 2, 5);
        Me.Turn = 10;
        Bring(creature, Rival, column, 0);
        Hold(RUNNER);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>A rival comes there, but another one has turned to stone before the relic.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 2)]
    public void Nobody_guards_what_is_behind_stone(bool isStone, int row)
    {
        SetRelics("TT-", "--T");
        if (isStone)
            Bring(STURDY, Rival, 1, 0).AddProperty(SummonProperty.Statue);
        Bring(STURDY, Rival, 5, 0);
        Bring(TREE, Rival, 6, 2);
        Me.SpawnColumns = 2;
        Hold(STURDY);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>She draws one of them, but without her the fight is lost sooner.</summary>
    [Theory]
    [InlineData(3, true)]
    [InlineData(1, false)] // without a pile the next turn would be his last
    public void The_last_relic_is_worth_one_of_the_last_cards(int pile, bool comes)
    {
        SetRelics("T--", "-TT");
        (Me.Turn, Me.ActionPoints) = (20, 1);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Bring(GIANT, Rival, 6, 0);
        Hold(OWL, RAGE);
        Assert.Equal(comes, Play()?.Card.Data.Id.Value == OWL);
    }

    /// <summary>The hook gets rid of him as well, and leaves points for a guard.</summary>
    [Fact]
    public void No_great_blow_for_somebody_small_whom_a_hook_takes_away()
    {
        SetRelics("T--", "-TT");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(RUNNER, Rival, 1, 0);
        Hold(ROCK, HOOK);
        Assert.Equal((uint)HOOK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The giant gets past the root, and nobody comes to the other row.</summary>
    [Fact]
    public void True_relic_gets_a_second_tree_where_somebody_strong_comes()
    {
        SetRelics("TTs", "hhs");
        SetLives(Me, 9, 4, 9);
        (Me.Turn, Me.SpawnColumns) = (12, 2);
        Bring(ROOT, Me, 4, 0);
        Bring(GIANT, Rival, 8, 0);
        Hold(TREE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The giant breaks the first relic by one strike. The weak one needs two for the second, and the tree never gets there.</summary>
    [Fact]
    public void Relic_that_falls_to_one_strike_is_guarded_first()
    {
        SetRelics("TT-", "hhh");
        SetLives(Me, 5, 2, 5);
        Me.Turn = 10;
        Bring(GIANT, Rival, 7, 0);
        Bring(WEAK, Rival, 5, 1);
        Bring(TREE, Rival, 8, 1);
        Hold(TREE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The owl would run to meet the giants, and leave only the tree behind. One who steps before him falls first, but then he is still there.</summary>
    [Fact]
    public void Points_that_would_lapse_keep_a_guard_at_the_last_relic()
    {
        SetRelics("T--", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (11, 10, 3);
        Bring(TREE, Me, 1, 0);
        Bring(RUNNER, Me, 2, 0);
        Bring(PROMPTER, Me, 4, 0);
        Bring(RUNNER, Rival, 7, 0);
        Bring(STURDY, Rival, 8, 0);
        Hold(WEAK, WEAK, WEAK);
        Assert.Equal(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>The knight has to wait behind the wall, but alone he would walk off and leave the last relic bare.</summary>
    [Fact]
    public void Spare_points_guard_the_last_relic()
    {
        SetRelics("--T", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (13, 3, 2);
        Bring(KNIGHT, Me, 1, 2);
        Bring(SPRINTER, Rival, 7, 2);
        Hold(WALL);
        Assert.Equal(new Cell(2, 2), Play()?.Aim.Cell);
    }

    /// <summary>The first relic falls at his next walk, and the second at the one after it. Both blows are enough for either, but the giant is the one who wins.</summary>
    [Fact]
    public void Two_blows_may_save_the_relic_that_falls_later()
    {
        SetRelics("hhs", "fhs");
        SetLives(Me, 3, 7, 5);
        (Me.Turn, Me.ActionPoints) = (5, 3);
        Bring(SPRINTER, Rival, 1, 0);
        Bring(STURDY, Rival, 5, 0);
        Bring(GIANT, Rival, 1, 1);
        Hold(SALT, PIE);
        Assert.Equal([new Cell(1, 1), new Cell(1, 1)], PlayCells(2));
    }

    /// <summary>The die fells either of them in most cases. The giant can still be met in the next turn.</summary>
    [Fact]
    public void Who_breaks_a_relic_now_is_struck_before_who_comes_later()
    {
        SetRelics("TTf", "hhs");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (14, 2);
        Bring(SPRINTER, Rival, 1, 0);
        Bring(GIANT, Rival, 7, 1).Life = 2;
        Hold(DICE);
        Assert.Equal(new Cell(1, 0), Play()?.Aim.Cell);
    }

    /// <summary>He would run to meet the giant, hardly scratch him and fall.</summary>
    [Fact]
    public void Two_guards_wait_for_a_giant_together()
    {
        SetRelics("T-f", "h-h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (11, 2, 2);
        Bring(HERMIT, Me, 1, 0);
        Bring(GIANT, Rival, 6, 0);
        Bring(RUNNER, Rival, 7, 0);
        Hold(STURDY);
        Assert.Equal(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>He may come down before it in any turn, and his next blow breaks it. The other one only comes for a false one.</summary>
    [Theory]
    [InlineData(3, 7)]
    [InlineData(9, 6)] // there is time
    public void Nobody_forgets_who_leaps_anywhere(int life, int column)
    {
        SetRelics("f-T", "hhh");
        SetLives(Me, 5, 5, life);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(LEAPER, Rival, 7, 1).Life = 2;
        Bring(SPRINTER, Rival, 6, 0).Life = 2;
        Bring(STURDY, Me, 1, 2);
        Hold(PIE);
        Assert.Equal(column, Play()?.Aim.Cell?.X);
    }

    /// <summary>Otherwise the two who stand there now fall to each other.</summary>
    [Fact]
    public void Somebody_is_left_before_the_last_relic()
    {
        SetRelics("T--", "-hh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (12, 6, 2);
        var guard = Bring(GIANT, Me, 1, 0);
        (guard.IsSick, guard.Life) = (true, 1);
        Bring(GIANT, Rival, 4, 0).Life = 1;
        Hold(GIANT);
        Assert.Equal(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>The giant would strike down anybody else, and then the relic.</summary>
    [Fact]
    public void Who_cannot_die_guards_the_last_relic()
    {
        SetRelics("-T-", "T-T");
        (Me.Turn, Me.ActionPoints) = (10, 8);
        Bring(GIANT, Rival, 3, 1);
        Bring(GIANT, Me, 3, 0);
        Hold(COUNT, GIANT, PIE);
        Assert.Equal((uint)COUNT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The herald makes whoever comes next strike at once.</summary>
    [Theory]
    [InlineData(HERALD, 1)]
    [InlineData(STURDY, 2)]
    public void The_last_relic_is_guarded_where_anybody_may_strike_at_once(uint creature, int row)
    {
        SetRelics("-T-", "h-T");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(creature, Rival, 8, 0);
        Hold(STURDY, STURDY);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The first relic is still whole.</summary>
    [Fact]
    public void Guardian_guards_the_relic_that_is_worn()
    {
        SetRelics("TTf", "-hh");
        SetLives(Me, 4, 1, 5);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Rival, 6, 0);
        Bring(GIANT, Me, 1, 1).IsSick = true;
        Bring(GIANT, Rival, 7, 1);
        Hold(KNIGHT);
        Assert.Equal(m_fight.RelicsOf(Me)[1].Number, (Play()?.SecondAim?.Piece as Relic)?.Number);
    }

    /// <summary>The own giant would hold out, but a card that nobody knows may take him away.</summary>
    [Fact]
    public void The_last_relic_does_not_hang_by_a_single_guard()
    {
        SetRelics("T--", "h-h");
        SetLives(Me, 4, 5, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(GIANT, Me, 1, 0).IsSick = true;
        Bring(GIANT, Rival, 5, 0);
        Hold(RUNNER);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>They hardly hold out even together, but nobody knows what the book brings, and a full hand needs nothing.</summary>
    [Theory]
    [InlineData(BOOK, 0, 12)]
    [InlineData(RECALL, 7, 13)]
    public void Two_guards_of_the_last_relic_come_before_new_cards(uint card, int others, int points)
    {
        SetRelics("-T-", "h-h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (12, points, 2);
        foreach (int column in new[] { 7, 8 })
        {
            var rival = Bring(GIANT, Rival, column, 1);
            (rival.AttackSum, rival.Life) = (9, 14);
        }
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)RUNNER, Me));
        Hold(card, GIANT, GIANT);
        for (int i = 0; i < others; i++)
            Hold(HOLE);
        Assert.Equal([GIANT, GIANT], PlayCards(2));
    }

    /// <summary>The trap would fell the giant, but a card that nobody knows may get him past it.</summary>
    [Fact]
    public void The_last_relic_does_not_hang_by_a_trap()
    {
        SetRelics("T--", "h-h");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 2);
        Bring(GIANT, Rival, 5, 0).Life = 3;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 0));
        Hold(RUNNER);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Nobody has come yet, and the last row's relic is false.</summary>
    [Fact]
    public void The_stronger_guard_is_for_the_worn_relic()
    {
        SetRelics("hTs", "hhs");
        SetLives(Me, 5, 2, 5);
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(TREE, Me, 1, 0);
        Bring(TREE, Rival, 8, 2);
        Hold(WEAK, GIANT);
        Play();
        Play();
        Assert.Equal((uint)GIANT, m_fight.SummonsOf(Me).Find(static s => s.Cell.Y == 1)?.Card!.Data.Id.Value);
    }

    /// <summary>Others will come for a worn relic, too. That is no reason to spare him.</summary>
    [Fact]
    public void Whoever_comes_for_a_worn_relic_is_struck_down()
    {
        SetRelics("hTs", "hhs");
        SetLives(Me, 5, 2, 5);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(RUNNER, Me, 1, 1).IsSick = true;
        Bring(WEAK, Rival, 5, 1);
        Hold(PEA);
        Assert.NotNull(Play());
    }

    /// <summary>Nothing else in his full hand is of any use now.</summary>
    [Fact]
    public void A_full_hand_brings_back_a_guard_for_the_last_relic()
    {
        SetRelics("-T-", "h-h");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        var rival = Bring(GIANT, Rival, 7, 1);
        (rival.AttackSum, rival.Life) = (6, 9);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold(RECALL, HOLE, HOLE, HOLE, HOLE, HOLE, HOLE, HOLE, HOLE);
        Assert.Equal([RECALL, GIANT], PlayCards(2));
    }
}
