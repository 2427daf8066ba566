using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>Traps, thorns and whatever else lies on the board: who steps on it, and where it is laid.</summary>
public class TrapTests : ComputerBench
{
    [Fact]
    public void Nobody_is_put_on_a_trap()
    {
        ShowLastRelics();
        Me.SpawnColumns = 2;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(2, 0));
        Bring(WALL, Me, 1, 0);
        for (int row = 1; row < 3; row++)
            m_fight.RelicsOf(Rival)[row].IsGone = true;
        Bring(TREE, Me, 1, 1);
        Hold(GIANT, GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>He could win there.</summary>
    [Fact]
    public void Nobody_steps_on_a_trap_before_a_false_relic()
    {
        ShowLastRelics();
        Me.Turn = 10;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(1, 0));
        Bring(STURDY, Rival, 5, 0);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>A trap lies on the first cell before the last relic.</summary>
    [Theory]
    [InlineData(1, true, 1)]
    [InlineData(2, true, 2)]
    [InlineData(1, false, null)]
    public void Guard_steps_on_a_trap_only_if_he_must(int columns, bool hasRival, int? column)
    {
        BareRelic(life: 5);
        Me.SpawnColumns = columns;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(1, 0));
        if (hasRival)
            Bring(GIANT, Rival, 5, 0);
        Hold(TREE);
        var cell = Play()?.Aim.Cell;
        Assert.Equal(column, cell?.Y == 0 ? cell?.X : null);
    }

    /// <summary>A giant comes, and the only free cell has a trap. The runner may be there already.</summary>
    [Theory]
    [InlineData(8, true)]
    [InlineData(1, false)]
    public void Nobody_steps_on_a_trap_behind_who_is_at_the_relic(int column, bool isThoughtOf)
    {
        BareRelic(life: 5);
        Me.SpawnColumns = 2;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(2, 0));
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(1, 0));
        Bring(GIANT, Rival, 5, 0);
        Bring(RUNNER, Rival, column, 0);
        Hold(STURDY);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
    }

    /// <summary>The other cell is behind it. Before the relic it stands even where all cells have traps.</summary>
    [Theory]
    [InlineData(1, 2)]
    [InlineData(2, 1)]
    public void Tree_stands_beside_an_own_trap(int traps, int column)
    {
        BareRelic(life: 2);
        Me.SpawnColumns = 2;
        for (int x = 1; x <= traps; x++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Me), Me, new(x, 0));
        Bring(RUNNER, Rival, 4, 0);
        Hold(TREE);
        Assert.Equal(new Cell(column, 0), Play()?.Aim.Cell);
    }

    /// <summary>The giant would outlive a trap that hurts, and win.</summary>
    [Fact]
    public void Nobody_counts_on_getting_past_a_trap()
    {
        ShowLastRelics();
        Bring(GIANT, Me, 6, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(7, 0));
        Bring(RUNNER, Rival, 2, 1);
        Hold(TREE);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>Nor does he know that a trap will send him home.</summary>
    [Fact]
    public void Sudden_creature_comes_in_spite_of_traps()
    {
        for (int row = 0; row < 3; row++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(3, row));
        Hold(SPRINTER);
        Me.ActionPoints = 10;
        Assert.NotNull(Play());
    }

    /// <summary>Nobody but him would step on them, whether the row has another cell or not.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(1)]
    public void Nobody_is_put_on_thorns(int columns)
    {
        ShowLastRelics();
        Me.SpawnColumns = columns;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(columns, 0));
        Bring(SPRINTER, Rival, 4, 0);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(columns, 0), Play()?.Aim.Cell);
    }

    [Fact]
    public void Own_creatures_stay_away_from_own_thorns()
    {
        SetRelics("shs", "hhh");
        foreach (var cell in new Cell[] { new(1, 0), new(1, 2), new(6, 1) })
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, cell);
        Hold(RUNNER, STURDY);
        Me.ActionPoints = 10;
        while (Play() is { } idea)
            Assert.Equal((uint)STURDY, idea.Card.Data.Id.Value);
        Assert.Equal((1, 0), (Me.Hand.Count, Me.Mishaps));
    }

    /// <summary>Not even before a true relic for which a rival comes.</summary>
    [Fact]
    public void Nobody_comes_who_dies_on_arrival()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Rival), Rival, new(1, 0));
        Bring(SPRINTER, Rival, 2, 0);
        Hold(RUNNER);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>The rival's thorns are far away.</summary>
    [Theory]
    [InlineData(0, 3, false)]
    [InlineData(1, 8, true)]
    public void Last_guard_comes_in_spite_of_thorns_unless_they_are_his_own(int owner, int column, bool comes)
    {
        BareRelic(life: 5);
        ShowRivalRelics(0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, m_fight.Players[owner]), m_fight.Players[owner], new(column, 0));
        Bring(owner == 0 ? STURDY : GIANT, Rival, owner == 0 ? 5 : 4, 0);
        Hold(RUNNER);
        Assert.Equal(comes, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>The second one has thorns before him.</summary>
    [Fact]
    public void Nobody_is_strengthened_before_he_steps_on_thorns()
    {
        var free = Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Me, 1, 1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Rival), Rival, new(3, 1));
        Hold(PROMPTER);
        Me.ActionPoints = 10;
        Assert.Equal(free, Play()!.Value.SecondAim!.Value.Piece);
    }

    [Theory]
    [InlineData(0, false, true)]
    [InlineData(1, false, false)]
    [InlineData(1, true, true)]
    public void Who_will_die_on_thorns_is_strengthened_only_to_fell_somebody(int thorns, bool hasRival, bool isStrengthened)
    {
        ShowLastRelics();
        Bring(WEAK, Me, 2, 0);
        if (hasRival)
            Bring(STURDY, Rival, 4, 0);
        for (int i = 0; i < thorns; i++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Rival), Rival, new(8, 0));
        Hold(KEY);
        Me.ActionPoints = 10;
        Assert.Equal(isStrengthened, Play() != null);
    }

    /// <summary>The sprinter comes for the relic.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void Thorns_are_laid_once_in_a_row(int thorns, bool isLaid)
    {
        BareRelic(life: 5);
        Bring(SPRINTER, Rival, 7, 0);
        for (int i = 0; i < thorns; i++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(7, 0));
        Hold(THORNS);
        Assert.Equal(isLaid, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>It counts for more than the life that is lost.</summary>
    [Fact]
    public void Thorns_are_not_laid_before_own_feet()
    {
        Bring(STURDY, Me, 4, 0);
        Hold(THORNS);
        var foresight = new Foresight(m_fight, Me);
        Assert.True(Lay(1) - Lay(0) > 3);

        double Lay(int row) => foresight.Of(new(Me.Hand[0], new(new Cell(5, row)), null, false)).Worth;
    }

    /// <summary>The other cell of that row is behind the sprinter's back.</summary>
    [Fact]
    public void Own_trap_keeps_no_guard_from_the_only_cell_before_a_relic()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 3);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 0));
        Bring(SPRINTER, Rival, 2, 0);
        Hold(GIANT);
        Assert.Equal(new Cell(1, 0), Play()?.Aim.Cell);
    }

    /// <summary>The sprinter is about to reach a true relic. He fells whoever meets him there before that one could walk on.</summary>
    [Fact]
    public void Own_thorns_keep_no_guard_away_who_never_gets_there()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, 10);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(3, 0));
        Bring(SPRINTER, Rival, 4, 0);
        Hold(RUNNER);
        Assert.Equal(new Cell(1, 0), Play()?.Aim.Cell);
    }

    /// <summary>The giant fells him anyway, if he walks at once. Who has just come waits.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void Thorns_lie_where_rivals_step_on_them_first(bool isSick, bool isLaid)
    {
        BareRelic(life: 5);
        Me.Turn = 10;
        Bring(STURDY, Me, 1, 0).IsSick = isSick;
        Bring(GIANT, Rival, 6, 0);
        Hold(THORNS);
        Me.ActionPoints = 10;
        Assert.Equal(isLaid, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>It has just come, so that the runner steps on them first.</summary>
    [Fact]
    public void Thorns_save_the_last_relic_even_where_an_own_creature_will_walk_later()
    {
        BareRelic(life: 2);
        Bring(WEAK, Me, 1, 0).IsSick = true;
        Bring(RUNNER, Rival, 4, 0);
        Hold(THORNS);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    [Fact]
    public void Nobody_dies_on_own_thorns_even_to_save_the_last_relic()
    {
        BareRelic(life: 2);
        foreach (int column in new[] { 1, 2 })
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Me), Me, new(column, 0));
        Bring(WEAK, Me, 2, 0);
        Bring(RUNNER, Rival, 5, 0);
        Hold(THORNS);
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    [Fact]
    public void No_thorns_lie_before_a_fallen_relic()
    {
        ShowLastRelics();
        Me.Turn = 10;
        m_fight.RelicsOf(Me)[0].IsGone = true;
        Bring(RUNNER, Rival, 6, 0);
        Hold(THORNS);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>There is nothing to take either where a relic is known to be false.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nothing_is_laid_where_nothing_is_left_to_defend(bool isRivalsGone)
    {
        foreach (var player in m_fight.Players)
        {
            foreach (var relic in m_fight.RelicsOf(player))
                (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true, relic.Cell.Y == 0 && (isRivalsGone || player == Me));
        }
        Bring(RUNNER, Rival, 5, 0);
        Hold(THORNS);
        Me.ActionPoints = 10;
        Assert.NotEqual(0, Play()?.Aim.Cell!.Value.Y);
    }

    [Theory]
    [InlineData("hhs", false, true)]
    [InlineData("-hs", false, false)]
    [InlineData("-hs", true, true)]
    [InlineData("shh", false, true)] // nobody is to know that it is false
    [InlineData("fhh", false, false)]
    public void Trap_lies_where_somebody_comes_or_has_a_reason_to(string mine, bool hasRival, bool isThoughtOf)
    {
        SetRelics(mine, "hhs");
        Me.Turn = 10;
        if (hasRival)
            Bring(RUNNER, Rival, 8, 0);
        Hold(SNARE);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
    }

    /// <summary>But where the own runner takes it in this very turn. He walks four cells, unless he meets somebody.</summary>
    [Theory]
    [InlineData(4, 8, false, 0)]
    [InlineData(1, 8, true, 0)]
    [InlineData(1, 8, false, 3)]
    [InlineData(1, 3, false, 1)]
    public void No_treasure_is_laid_for_a_rival(int own, int his, bool isSick, int cells)
    {
        Bring(RUNNER, Me, own, 1).IsSick = isSick;
        Bring(RUNNER, Rival, his, 1);
        Hold(TREASURE);
        Assert.Equal(cells, new IdeaFinder(m_fight, Me).FindAll().Count(static i => i.Aim.Cell!.Value.Y == 1));
    }

    /// <summary>Nobody gets past the tree, but others may be past it already, or arrive there.</summary>
    [Theory]
    [InlineData(false, 1, false)]
    [InlineData(true, 1, true)]
    [InlineData(false, 3, true)]
    public void Treasure_lies_where_somebody_can_fetch_it(bool hasRunner, int columns, bool isThoughtOf)
    {
        Me.SpawnColumns = columns;
        Bring(TREE, Me, 1, 1);
        if (hasRunner)
            Bring(RUNNER, Me, 2, 1).IsSick = true;
        Hold(TREASURE);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 1));
    }

    /// <summary>The own runner would bounce first, but the glyph stays.</summary>
    [Theory]
    [InlineData(SPRING, 0, false, false)]
    [InlineData(SPRING, 1, true, false)]
    [InlineData(SPRING, 1, false, true)]
    [InlineData(SPRING, 2, false, false)] // there is nothing to attack
    [InlineData(DRUM, 1, true, false)]
    public void What_helps_anybody_lies_only_where_the_own_side_attacks_alone(uint card, int row, bool hasRival, bool isThoughtOf)
    {
        BareRelic(life: 5);
        ShowRivalRelics(0, 1);
        Bring(RUNNER, Me, 1, row);
        if (hasRival)
            Bring(WALL, Rival, 8, row);
        Hold(card);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(i => i.Aim.Cell!.Value.Y == row));
    }

    /// <summary>As long as nobody comes there.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void One_trap_of_a_kind_is_enough_for_a_row(bool hasRival)
    {
        SetRelics("T--", "hhh");
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(2, 0));
        if (hasRival)
            Bring(RUNNER, Rival, 7, 0);
        Hold(SNARE);
        Assert.Equal(hasRival, new IdeaFinder(m_fight, Me).FindAll().Count > 0);
    }

    [Fact]
    public void What_helps_a_row_lies_where_somebody_is()
    {
        SetRelics("TTT", "hhh");
        Bring(RUNNER, Me, 3, 1);
        Hold(CARPET);
        Assert.All(new IdeaFinder(m_fight, Me).FindAll(), static i => Assert.Equal(1, i.Aim.Cell!.Value.Y));
    }

    [Fact]
    public void Bush_grows_far_before_the_cells_where_creatures_arrive()
    {
        Me.SpawnColumns = 2;
        Hold(BUSH);
        Assert.Equal(3, new IdeaFinder(m_fight, Me).FindAll().Min(static i => i.Aim.Cell!.Value.X));
        Assert.Equal(4, Play()?.Aim.Cell?.X);
    }

    /// <summary>The rival would strike him before he steps on it.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Nobody_stands_on_the_own_trap_that_waits_for_a_rival(int column)
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 1, 3);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(column, 0));
        Bring(GIANT, Rival, 6, 0);
        Hold(ARCHER);
        Assert.True(Play()?.Aim.Cell is { Y: 0 } cell && cell.X != column);
    }

    /// <summary>It is the only cell of that row, and nothing is to be guarded there.</summary>
    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void Nobody_stands_on_the_own_trap_before_a_fallen_relic(bool hasTrap, bool comes)
    {
        SetRelics("TT-", "--T");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        if (hasTrap)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 2));
        Bring(GIANT, Rival, 6, 2);
        Hold(RUNNER);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The relics of that row are false or gone.</summary>
    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void Nobody_runs_into_a_trap_for_a_false_relic(bool hasTrap, bool comes)
    {
        BareRelic(life: 20);
        ShowRivalRelics(0, 1);
        (Me.Turn, Me.ActionPoints) = (10, 4);
        m_fight.RelicsOf(Me)[2].IsGone = true;
        Bring(TREE, Me, 1, 0);
        Bring(TREE, Me, 1, 1);
        if (hasTrap)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(8, 2));
        Hold(RUNNER);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>It is the last one of the rival's, who may come back to it.</summary>
    [Fact]
    public void No_trap_keeps_anybody_from_a_true_relic()
    {
        BareRelic(life: 5);
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.IsGone) = relic.Cell.Y == 2 ? (OvrinType.Ivory, false, false) : (OvrinType.Fake, true, true);
        Me.Turn = 10;
        Bring(TREE, Me, 3, 0);
        Bring(WEAK, Rival, 1, 2);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(7, 2));
        Me.SpawnColumns = 2;
        Hold(RUNNER);
        Assert.Equal(2, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>He would only run into it and home again.</summary>
    [Fact]
    public void Nobody_runs_into_a_trap_to_come_home()
    {
        SetRelics("-TT", "h--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 3);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, new(5, 0));
        Hold(HARE);
        Assert.Null(Play());
    }

    [Fact]
    public void The_last_point_is_for_a_trap()
    {
        SetRelics("Tf-", "-hh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Hold(SNARE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Who is held on the last cell strikes the relic all the same. All others are taken.</summary>
    [Theory]
    [InlineData(TANGLE, false)]
    [InlineData(CEMENT, true)]
    [InlineData(SNARE, true)]
    public void Nobody_is_held_where_he_strikes(uint trap, bool isLaid)
    {
        BareRelic(life: 5);
        Me.Turn = 10;
        Bring(RUNNER, Rival, 7, 0);
        for (int x = 2; x < 5; x++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)BUSH, Me), Me, new(x, 0));
        Hold(trap);
        Assert.Equal(isLaid, Play()?.Aim.Cell == new Cell(1, 0));
    }

    /// <summary>Somebody who never walks fills the only cell where rivals arrive.</summary>
    [Fact]
    public void No_trap_lies_where_nobody_can_come()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        for (int row = 0; row < 3; row++)
            Bring(TREE, Rival, 8, row);
        Hold(SNARE);
        Assert.Null(Play());
    }

    /// <summary>Nobody gets past who has sat down before them.</summary>
    [Theory]
    [InlineData(TREE, true)]
    [InlineData(RUNNER, false)]
    public void No_trap_lies_behind_who_never_moves(uint first, bool isAhead)
    {
        SetRelics("-TT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(first, Rival, 2, 1);
        Bring(RUNNER, Rival, 7, 1);
        Hold(SNARE);
        Assert.Equal(isAhead, Play()!.Value.Aim.Cell!.Value.X > 2);
    }

    /// <summary>Thorns would keep his own out of their rows.</summary>
    [Fact]
    public void The_last_points_are_not_for_thorns()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Hold(THORNS, THORNS, THORNS);
        Assert.Null(Play());
    }

    /// <summary>One lies there already. Any that nobody knows may be a true one.</summary>
    [Theory]
    [InlineData("hhs", true, true)]
    [InlineData("hhs", false, false)]
    [InlineData("shh", true, true)]
    [InlineData("fhh", true, false)]
    public void A_second_bed_lies_where_somebody_comes_for_a_true_relic(string mine, bool hasRival, bool isThoughtOf)
    {
        SetRelics(mine, "hhs");
        Me.Turn = 10;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)BED, Me), Me, new(3, 0));
        if (hasRival)
            Bring(RUNNER, Rival, 8, 0);
        Hold(BED);
        Assert.Equal(isThoughtOf, new IdeaFinder(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
    }

    /// <summary>Such a bed hurts rivals only.</summary>
    [Fact]
    public void No_bed_lies_before_a_fallen_relic()
    {
        SetRelics("T-f", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Hold(BED, BED, BED);
        while (Play() is { } idea)
            Assert.NotEqual(1, idea.Aim.Cell!.Value.Y);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void Nobody_is_strengthened_who_dies_on_a_rivals_bed(int owner, bool isStrengthened)
    {
        SetRelics("TTT", "TTT");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 2, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)BED, m_fight.Players[owner]), m_fight.Players[owner], new(8, 0));
        Hold(RAGE);
        Assert.Equal(isStrengthened, Play() != null);
    }

    /// <summary>Nobody is there yet whom it could help.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(3, false)]
    public void Many_spare_points_are_for_a_drum_that_may_help_later(int points, bool isLaid)
    {
        SetRelics("TfT", "fTT");
        (Me.Turn, Me.ActionPoints) = (10, points);
        Hold(DRUM);
        Assert.Equal(isLaid, Play() != null);
    }

    /// <summary>The row is the best one without them.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void The_dear_ones_are_not_the_first_to_step_on_traps(int traps)
    {
        SetRelics("TTf", "TTT");
        SetLives(Rival, 2, 5, 5);
        for (int column = 5; column < 5 + traps; column++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(column, 0));
        Hold(GIANT);
        Me.ActionPoints = 6;
        Assert.Equal(traps == 0, Play()?.Aim.Cell!.Value.Y == 0);
    }

    /// <summary>It lies before the only true relic. The giant may survive it, and the runner is cheap.</summary>
    [Theory]
    [InlineData(FAWN, 0)]
    [InlineData(RUNNER, 1)]
    [InlineData(GIANT, 1)]
    public void Nobody_dear_and_weak_runs_onto_a_trap(uint card, int row)
    {
        SetRelics("TTf", "fTf");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Rival), Rival, new(4, 1));
        Hold(card);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    [Fact]
    public void Traps_keep_nobody_from_a_true_relic_in_danger()
    {
        SetRelics("TTf", "TTT");
        SetLives(Rival, 5, 1, 5);
        for (int column = 5; column <= 6; column++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(column, 0));
        Bring(WEAK, Rival, 4, 0);
        Hold(GIANT);
        Me.ActionPoints = 6;
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>He breaks the relic a turn sooner, if he gets there.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_paid_to_run_onto_a_trap(bool hasTrap)
    {
        SetRelics("TTT", "h-s");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Me, 3, 0);
        if (hasTrap)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(8, 0));
        Hold(PISTOL);
        Assert.Equal(hasTrap, Play() == null);
    }

    /// <summary>The tree sits behind the runner, who comes nevertheless.</summary>
    [Fact]
    public void Trap_lies_before_who_comes_though_another_one_sits_behind_him()
    {
        SetRelics("T--", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(RUNNER, Rival, 3, 0);
        Bring(TREE, Rival, 4, 0);
        Hold(SNARE);
        Assert.Equal((uint)SNARE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The other one walks off before it could help him.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_helps_those_beside_it_waits_for_who_stays_there(bool hasArrived)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(STURDY, Me, 2, 1).IsSick = hasArrived;
        Hold(COOKER);
        int? distance = Play()?.Aim.Cell is { } cell ? Math.Abs(cell.X - 2) + Math.Abs(cell.Y - 1) : null;
        Assert.Equal(hasArrived, distance != null);
        Assert.True(distance is null or 1);
    }

    /// <summary>Only one rival is there, and he walks to the false one.</summary>
    [Fact]
    public void A_trap_lies_before_the_last_true_relic()
    {
        SetRelics("hs-", "--h");
        (Me.Turn, Me.ActionPoints) = (15, 1);
        Bring(SPRINTER, Rival, 6, 1);
        Hold(CEMENT);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The runner comes for the false one, but there is one already.</summary>
    [Fact]
    public void One_trap_before_a_false_relic_is_enough()
    {
        SetRelics("shh", "hhh");
        (Me.Turn, Me.ActionPoints) = (6, 1);
        Bring(RUNNER, Rival, 5, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)TANGLE, Me), Me, new(2, 0));
        Hold(TANGLE);
        Assert.NotEqual(0, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>One lies in each row, and the hand has no room for the next card.</summary>
    [Fact]
    public void Even_a_trap_too_many_lies_before_a_true_relic()
    {
        SetRelics("-T-", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        for (int row = 0; row < 3; row++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(2, row));
        Hold([SNARE, .. Enumerable.Repeat(GIANT, 9)]);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The other row is free of them, but nothing is left to win there.</summary>
    [Fact]
    public void Traps_keep_nobody_from_the_last_goal()
    {
        SetRelics("-Ts", "T--");
        SetLives(Rival, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        foreach (int column in new[] { 4, 6, 8 })
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(column, 0));
        Hold(GIANT);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }
}
