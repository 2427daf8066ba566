using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>Whom the computer strikes, strengthens, pushes or calls back, and when it lets that be.</summary>
public class SpellTests : ComputerBench
{
    /// <summary>Nothing is left there that he could take.</summary>
    [Fact]
    public void Giant_is_struck_down_wherever_he_goes()
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[2].IsGone = true;
        Bring(GIANT, Rival, 7, 2);
        Hold(CAKE);
        Me.ActionPoints = 2;
        Assert.NotNull(Play());
    }

    /// <summary>They would fell each other otherwise.</summary>
    [Fact]
    public void Who_would_take_an_own_one_along_is_struck_down()
    {
        BareRelic(life: 20);
        Bring(TREE, Me, 4, 1).Life = 2;
        Bring(RUNNER, Rival, 5, 1);
        Hold(PIE);
        Me.ActionPoints = 10;
        Assert.NotNull(Play());
    }

    /// <summary>A giant stands right before him.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nobody_is_struck_down_who_dies_in_this_turn_anyway(bool isLost)
    {
        BareRelic(life: 20);
        Bring(GIANT, Me, 4, isLost ? 0 : 1);
        m_fight.RelicsOf(Rival)[0].Life = 20;
        Bring(SPRINTER, Rival, 5, 0);
        Hold(CAKE);
        Me.ActionPoints = 10;
        Assert.Equal(isLost, Play() == null);
    }

    /// <summary>He would be a good guard there, if the giant weren't about to fell him.</summary>
    [Theory]
    [InlineData(0, 6, false)]
    [InlineData(0, 5, true)] // both would fall
    [InlineData(1, 6, true)]
    public void Who_falls_anyway_is_not_taken_over(int row, int life, bool isTaken)
    {
        BareRelic(life: 20);
        ShowRivalRelics(1);
        Me.Turn = 10;
        Bring(GIANT, Me, 1, row).Life = life;
        Bring(ARCHER, Rival, 2, 0);
        Hold(STRINGS);
        Me.ActionPoints = 5;
        Assert.Equal(isTaken, Play() != null);
    }

    /// <summary>The pie would only hurt him.</summary>
    [Fact]
    public void Nobody_is_struck_who_is_taken_over_then()
    {
        SetRelics("TTT", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(RUNNER, Rival, 8, 2);
        Bring(SPRINTER, Rival, 5, 2);
        Hold(PIE, STRINGS);
        Assert.Equal((uint)STRINGS, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The archer would fell him, but he strikes at once.</summary>
    [Fact]
    public void Who_falls_anyway_is_taken_over_to_break_a_relic()
    {
        BareRelic(life: 20);
        ShowRivalRelics(0, 1);
        m_fight.RelicsOf(Rival)[0].Life = 3;
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(ARCHER, Me, 3, 0);
        Bring(SPRINTER, Rival, 8, 0).Life = 2;
        Hold(STRINGS);
        Assert.NotNull(Play());
    }

    /// <summary>The giant would spend his blow on the tree. The pie leaves him the sprinter.</summary>
    [Fact]
    public void Who_dies_anyway_is_struck_down_if_another_dies_instead()
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[0].IsGone = true;
        m_fight.RelicsOf(Me)[1].Type = m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        Bring(GIANT, Me, 2, 0);
        Bring(TREE, Rival, 3, 0).Life = 2;
        Bring(SPRINTER, Rival, 5, 0).Life = 7;
        Hold(PIE);
        Me.ActionPoints = 10;
        Assert.Equal(new Cell(3, 0), (Play()?.Aim.Piece as Summon)?.Cell);
    }

    /// <summary>The other giant would be lost all the same. Strength for the one behind it would do more.</summary>
    [Theory]
    [InlineData(RUNNER, true)]
    [InlineData(GIANT, false)]
    public void What_heals_is_for_the_wounded(uint rival, bool isHealed)
    {
        ShowLastRelics();
        Me.Turn = 10;
        Bring(rival, Rival, 7, 0);
        Bring(GIANT, Me, 3, 0);
        Bring(GIANT, Me, 5, 0).Life = 1;
        Hold(BALM);
        Me.ActionPoints = 10;
        Assert.Equal(isHealed ? 5 : null, (Play()?.Aim.Piece as Summon)?.Cell.X);
    }

    /// <summary>The giant would do it too, if he is still there by then.</summary>
    [Fact]
    public void Who_comes_for_the_last_relic_is_struck_down_for_sure()
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Me, 1, 0).IsSick = true;
        Bring(RUNNER, Rival, 4, 0);
        Hold(PIE);
        Assert.NotNull(Play());
    }

    /// <summary>In the first row stands a false one. Once it falls, fewer are left that may be the true one.</summary>
    [Theory]
    [InlineData("sfh", true)]
    [InlineData("ffh", false)]
    [InlineData("sfT", false)] // it can't be true any more
    public void False_relic_is_defended_as_long_as_nobody_knows_it(string mine, bool isDefended)
    {
        SetRelics(mine, "Tfh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Rival, 5, 0);
        Hold(PIE, PIE, PIE);
        Assert.Equal(isDefended, Play() != null);
    }

    /// <summary>The runner could stand before it instead.</summary>
    [Theory]
    [InlineData("T--", PIE)]
    [InlineData("TT-", RUNNER)]
    public void Who_comes_for_the_last_relic_is_rather_struck_down_than_kept_off(string mine, uint card)
    {
        SetRelics(mine, "Tff");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 3);
        Bring(WEAK, Me, 6, 0);
        Bring(WEAK, Rival, 4, 0);
        Hold(PIE, RUNNER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The giant survives the bomb, but it kills two others.</summary>
    [Fact]
    public void A_bomb_that_fells_nobody_at_the_last_relic_falls_elsewhere()
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Rival, 4, 0);
        Bring(RUNNER, Rival, 4, 1);
        Bring(RUNNER, Rival, 4, 2);
        Hold(BOMB);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>A guard will do what the die does in one of three throws.</summary>
    [Fact]
    public void No_die_is_thrown_for_what_a_guard_does()
    {
        SetRelics("T--", "-T-");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Me, 1, 0).IsSick = true;
        Bring(OWL, Rival, 4, 0);
        Hold(DICE);
        Assert.Null(Play());
    }

    /// <summary>The sprinter in the third row is nearer, but the shell's splinters would hit nobody there.</summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 2)]
    public void A_shell_falls_where_two_stand_together(bool hasRunner, int row)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(SPRINTER, Rival, 5, 0);
        if (hasRunner)
            Bring(RUNNER, Rival, 6, 0);
        Bring(SPRINTER, Rival, 3, 2);
        Hold(SHELL);
        Assert.Equal(row, (Play()?.Aim.Piece as Summon)?.Cell.Y);
    }

    /// <summary>The tree has more life and sits in the row of the last relic, but it will never come.</summary>
    [Theory]
    [InlineData(TREE, 2)]
    [InlineData(GIANT, 0)]
    public void Great_blow_is_not_for_who_only_sits(uint other, int row)
    {
        SetRelics("Tff", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(other, Rival, 8, 0);
        Bring(SPRINTER, Rival, 6, 2);
        Hold(ROCK);
        Assert.Equal(row, (Play()?.Aim.Piece as Summon)?.Cell.Y);
    }

    /// <summary>He can pay for only one of them.</summary>
    [Theory]
    [InlineData(2, TREE)]
    [InlineData(3, ROCK)]
    public void Who_hardly_lives_is_left_to_a_guard(int life, uint card)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(GIANT, Rival, 3, 0).Life = life;
        Hold(ROCK, TREE);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He comes for the last relic, before which a tree stands.</summary>
    [Theory]
    [InlineData(2, RUNNER)]
    [InlineData(3, SHELL)]
    public void Who_hardly_lives_is_left_to_whom_he_meets(int life, uint card)
    {
        SetRelics("T--", "TTT");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(TREE, Me, 3, 0);
        Bring(GIANT, Rival, 4, 0).Life = life;
        Hold(SHELL, RUNNER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The shell would also strike down who sits beside him.</summary>
    [Theory]
    [InlineData(2, CAKE)]
    [InlineData(3, SHELL)]
    public void The_cheaper_blow_is_enough_for_who_hardly_lives(int life, uint card)
    {
        SetRelics("TTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(SPRINTER, Rival, 4, 1).Life = life;
        Bring(ROOT, Rival, 4, 2);
        Hold(SHELL, CAKE);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The dear one does as much as the cheap one.</summary>
    [Theory]
    [InlineData(SHOT, WEAK, false)]
    [InlineData(SHOT, HARE, false)] // he strikes harder, but hardly lives
    [InlineData(SHOT, GIANT, true)]
    [InlineData(PIE, WEAK, true)]
    public void No_dear_spell_is_for_somebody_small(uint spell, uint creature, bool isPlayed)
    {
        SetRelics("TfT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(creature, Rival, 5, 1).Life = 1;
        Hold(spell);
        Assert.Equal(isPlayed, Play()?.Aim.Piece is Summon);
    }

    /// <summary>The postman brings two cards as he dies.</summary>
    [Theory]
    [InlineData(POSTMAN, false)]
    [InlineData(STURDY, true)]
    public void Nobody_small_is_struck_down_who_brings_cards_by_it(uint creature, bool isStruck)
    {
        SetRelics("Tff", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(creature, Rival, 7, 0).Life = 1;
        Hold(PIE);
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>Points would lapse, but it hurts everybody.</summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(3, false)]
    public void A_blaze_is_only_for_who_gains_by_it(int life, bool isPlayed)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Me, 4, 0);
        for (int row = 0; row < 3; row++)
            Bring(STURDY, Rival, 8, row).Life = life;
        Hold(BLAZE);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>It also costs the own one his life.</summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    public void One_of_his_own_may_burn_with_two_rivals(int rivals, bool isPlayed)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Me, 2, 0).Life = 1;
        for (int row = 1; row <= rivals; row++)
            Bring(GIANT, Rival, 6, row).Life = 1;
        Hold(BLAZE);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>Points lapse for it, but not cards.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(9, BALM)]
    public void What_heals_waits_for_somebody_wounded(int held, uint card)
    {
        Me.Turn = 10;
        Bring(RUNNER, Me, 2, 0);
        Hold([.. Enumerable.Repeat(BALM, held)]);
        Me.ActionPoints = 2;
        Assert.Equal(card, Play()?.Card.Data.Id.Value ?? 0);
    }

    /// <summary>Strength alone wouldn't be of use to him.</summary>
    [Theory]
    [InlineData(BALM, true)]
    [InlineData(RAGE, false)]
    public void What_heals_is_also_for_a_wounded_guard_who_never_walks(uint card, bool isCast)
    {
        BareRelic(life: 2);
        Bring(TREE, Me, 1, 0).Life = 1;
        Bring(STURDY, Rival, 4, 0);
        Hold(card);
        Me.ActionPoints = 10;
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>Nobody wants to pass in that row.</summary>
    [Theory]
    [InlineData(ROOT, false)]
    [InlineData(RUNNER, true)]
    public void Who_only_sits_is_left_alone(uint card, bool isStruck)
    {
        ShowLastRelics();
        Me.Turn = 10;
        Bring(card, Rival, 6, 1);
        Hold(PIE);
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>Not even of a hand so full that a card seems to cost nothing.</summary>
    [Theory]
    [InlineData(PIE, false)]
    [InlineData(CAKE, true)]
    public void A_wall_is_only_struck_down(uint spell, bool isCast)
    {
        Bring(WALL, Rival, 5, 1);
        for (int i = 0; i < 10; i++)
            Hold(spell);
        Me.ActionPoints = 2;
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>Of a full hand, and at who comes for the last relic.</summary>
    [Theory]
    [InlineData(2, true)]
    [InlineData(6, false)]
    public void Small_blow_waits_until_it_fells(int life, bool isCast)
    {
        BareRelic(life: 20);
        Bring(GIANT, Rival, 8, 0).Life = life;
        Hold([PIE, PIE, .. Enumerable.Repeat(GIANT, 8)]);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>The giant would get past him and break the last relic at once.</summary>
    [Fact]
    public void Nobody_is_struck_down_who_holds_up_a_giant()
    {
        SetRelics("-T-", "-Th");
        SetLives(Me, 4, 4, 4);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(RUNNER, Rival, 3, 1);
        Bring(GIANT, Rival, 5, 1);
        Hold(PIE);
        Assert.Equal(new Cell(5, 1), (Play()?.Aim.Piece as Summon)?.Cell);
    }

    /// <summary>They cost all the points that somebody else could come for. Salt is only for the wounded.</summary>
    [Theory]
    [InlineData(PIE, 5)]
    [InlineData(SALT, 6)]
    public void Small_blows_are_added_up(uint last, int life)
    {
        BareRelic(life: 20);
        Bring(GIANT, Rival, 8, 0).Life = life;
        Hold(WEAK, last == PIE ? PIE : WEAK, PEA, last);
        Me.ActionPoints = 2;
        while (Play() != null)
        {
        }
        Assert.Empty(m_fight.SummonsOf(Rival));
    }

    /// <summary>One alone would only scratch the runner, whose way to a true relic is free.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 0)]
    public void Two_weak_blows_are_struck_where_they_kill(int peas, int left)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(RUNNER, Rival, 5, 0);
        for (int i = 0; i < peas; i++)
            Hold(PEA);
        while (Play() != null)
        {
        }
        Assert.Equal((left, left), (Me.Hand.Count, m_fight.SummonsOf(Rival).Count()));
    }

    /// <summary>Not even from a hand so full that a card seems to cost nothing.</summary>
    [Fact]
    public void One_blow_is_enough_where_it_fells()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(RUNNER, Rival, 8, 0);
        Hold([LEADER, PEA, .. Enumerable.Repeat(PIE, 9)]);
        Me.ActionPoints = 10;
        Assert.Equal((uint)PIE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The pies would fell it only together, and it only sits there.</summary>
    [Fact]
    public void Blows_are_not_added_up_against_who_does_no_harm()
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[2].IsGone = true;
        Bring(TREE, Rival, 8, 2).Life = 3;
        Hold(PIE, PEA);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    /// <summary>The giants would fell each other. One cake does as much as a pea and salt.</summary>
    [Fact]
    public void Blows_are_not_added_up_against_who_dies_anyway()
    {
        BareRelic(life: 5);
        ShowRivalRelics(1, 2);
        Bring(GIANT, Me, 1, 0);
        Bring(GIANT, Rival, 2, 0);
        Bring(TREE, Rival, 5, 0);
        Hold(CAKE, PEA, SALT);
        Me.ActionPoints = 10;
        Assert.Equal((uint)CAKE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Both blows together would fell the wall.</summary>
    [Fact]
    public void Blows_are_not_added_up_where_a_creature_does_more()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Ivory;
        Bring(WALL, Rival, 7, 2);
        Hold(BOMB, SALT, RUNNER);
        Me.ActionPoints = 2;
        Assert.Equal((uint)RUNNER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>It sleeps until it is hurt, beside somebody whom the bomb would fell.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void Nobody_wakes_a_bear(int bears, bool isThrown)
    {
        for (int i = 0; i < bears; i++)
            Bring(BEAR, Rival, 7, 1);
        Bring(RUNNER, Rival, 7, 2);
        m_fight.Auras.Update();
        Hold(BOMB);
        Me.ActionPoints = 10;
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>The hail hurts all, but fells nobody.</summary>
    [Theory]
    [InlineData(GIANT, true)]
    [InlineData(BEAR, false)]
    public void Nobody_lets_it_hail_on_a_bear(uint third, bool hails)
    {
        BareRelic(life: 20);
        Bring(GIANT, Rival, 7, 0);
        Bring(GIANT, Rival, 7, 2);
        Bring(third, Rival, 7, 1);
        m_fight.Auras.Update();
        Hold(HAIL);
        Me.ActionPoints = 10;
        Assert.Equal(hails, Play() != null);
    }

    /// <summary>The runner finishes what the cake begins.</summary>
    [Fact]
    public void Bear_is_woken_if_it_falls_at_once()
    {
        BareRelic(life: 20);
        Bring(RUNNER, Me, 1, 0);
        Bring(BEAR, Rival, 2, 0);
        m_fight.Auras.Update();
        Hold(CAKE);
        Me.ActionPoints = 10;
        Assert.NotNull(Play());
    }

    /// <summary>What hurts the doll hurts the own giant as much, though he could bear it.</summary>
    [Theory]
    [InlineData(9, true, false)]
    [InlineData(7, true, true)]
    [InlineData(9, false, true)] // nobody is there to be hurt
    public void Who_passes_blows_on_is_struck_only_if_he_falls(int life, bool hasGiant, bool isStruck)
    {
        BareRelic(life: 20);
        if (hasGiant)
            Bring(GIANT, Me, 1, 1).Life = 30;
        Bring(DOLL, Rival, 4, 0).Life = life;
        Hold(CAKE);
        Me.ActionPoints = 10;
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>His opponent draws a card whenever he is hurt.</summary>
    [Theory]
    [InlineData(9, false)]
    [InlineData(7, true)]
    public void Who_draws_when_he_is_hurt_is_struck_only_if_he_falls(int life, bool isStruck)
    {
        BareRelic(life: 20);
        Bring(PATIENT, Rival, 4, 0).Life = life;
        Hold(CAKE);
        Me.ActionPoints = 10;
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>Each of his steps would bring his opponent a card.</summary>
    [Theory]
    [InlineData(PATIENT, false)]
    [InlineData(GIANT, true)]
    public void Who_draws_when_he_is_hurt_is_not_poisoned(uint creature, bool isPoisoned)
    {
        SetRelics("T--", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(creature, Rival, 8, 0).Life = 5;
        Hold(ITCH);
        Assert.Equal(isPoisoned, Play() != null);
    }

    /// <summary>The tree fells the boar in any case, but only after a blow so soon that the sprinter behind it falls, too.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_runs_on_when_he_is_hurt_is_struck_only_if_it_fells_another(bool hasSprinter)
    {
        SetRelics("TTf", "TTf");
        Me.Turn = 10;
        Bring(TREE, Me, 2, 0);
        Bring(BOAR, Rival, 3, 0);
        if (hasSprinter)
            Bring(SPRINTER, Rival, 6, 0);
        Hold(PIE);
        Assert.Equal(hasSprinter ? new Cell(3, 0) : null, Play()?.Aim.Cell);
    }

    [Fact]
    public void Who_was_silenced_passes_no_blows_on()
    {
        BareRelic(life: 20);
        Bring(GIANT, Me, 1, 1).Life = 30;
        var doll = Bring(DOLL, Rival, 4, 0);
        doll.Life = 9;
        m_fight.Plays.Carry(Me, m_fight.MakeCard((CardDataId)HUSH, Me), new(doll), null);
        Hold(CAKE);
        Me.ActionPoints = 10;
        Assert.NotNull(Play());
    }

    /// <summary>Whichever is hit, the other one gets as much.</summary>
    [Fact]
    public void Nobody_throws_at_his_own()
    {
        Bring(STURDY, Me, 4, 1);
        var rival = Bring(RUNNER, Rival, 5, 1);
        Hold(BOMB);
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.Equal(rival, new ComputerPlayer(m_fight, Me, new(seed)).Choose()!.Value.Aim.Piece);
    }

    /// <summary>Both stand beside each other, and the weaker one is his.</summary>
    [Fact]
    public void Nobody_fells_his_own_along_with_a_rival()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(0, 1);
        Bring(RUNNER, Rival, 4, 1);
        Bring(WEAK, Me, 4, 2);
        Hold(BOMB);
        Assert.Null(Play());
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    public void Nobody_leaves_it_to_chance_whether_he_kills_his_own(int life, bool plays)
    {
        Bring(GIANT, Me, 2, 0).Life = life;
        Bring(TREE, Me, 1, 0);
        Hold(HUGGER);
        Me.ActionPoints = 10;
        Assert.Equal(plays, Play() != null);
    }

    /// <summary>Of so many a few imagined fights don't show each being hugged.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    public void Nobody_hopes_that_the_weakest_of_many_is_spared(int weakest)
    {
        for (int i = 0; i < 6; i++)
            Bring(WALL, Me, 3 + i / 3, i % 3).Life = i == weakest ? 1 : 7;
        Hold(HUGGER);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    [Fact]
    public void Strength_goes_to_who_can_use_it()
    {
        Bring(WALL, Me, 4, 0);
        var striker = Bring(RUNNER, Me, 4, 1);
        Bring(WALL, Me, 4, 2);
        Hold(PROMPTER);
        Assert.Equal(striker, Play()!.Value.SecondAim!.Value.Piece);
    }

    /// <summary>The only free cell is right before another own one. It is worth it to break a relic.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(5, false)]
    public void Who_gives_strength_may_be_in_the_way_if_a_relic_breaks(int life, bool comes)
    {
        BareRelic(life: 20);
        ShowRivalRelics(0, 1);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 2);
        m_fight.RelicsOf(Rival)[1].Life = life;
        foreach (var cell in new Cell[] { new(1, 0), new(2, 0), new(1, 2), new(2, 2) })
            Bring(TREE, Me, cell.X, cell.Y);
        Bring(GIANT, Me, 1, 1);
        Bring(RUNNER, Me, 8, 1);
        Hold(PROMPTER);
        Assert.Equal(comes, Play() != null);
    }

    [Fact]
    public void A_tree_that_fells_its_rival_anyway_needs_no_strength()
    {
        BareRelic(life: 5);
        var tree = Bring(TREE, Me, 1, 0);
        Bring(RUNNER, Rival, 4, 0);
        Bring(WEAK, Me, 2, 2);
        Hold(RAGE);
        Me.ActionPoints = 10;
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.NotEqual(tree, new ComputerPlayer(m_fight, Me, new(seed)).Choose(slips: 100)?.Aim.Piece);
    }

    [Theory]
    [InlineData(RUNNER, 4, true)]
    [InlineData(WALL, 4, false)]
    [InlineData(RUNNER, 8, false)] // he strikes the relic anyway
    public void Only_who_strikes_learns_to_shoot(uint creature, int column, bool learns)
    {
        Bring(creature, Me, column, 1);
        Hold(GLASS);
        Me.ActionPoints = 10;
        Assert.Equal(learns, Play() != null);
    }

    [Theory]
    [InlineData(RUNNER, false, true)]
    [InlineData(ROOT, false, false)]
    [InlineData(TREE, true, false)] // though the strength would be of use
    public void Only_who_walks_is_made_faster(uint creature, bool hasRival, bool isWound)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(creature, Me, 2, 0);
        if (hasRival)
            Bring(WALL, Rival, 3, 0).Life = 4;
        Hold(KEY);
        Me.ActionPoints = 10;
        Assert.Equal(isWound, Play() != null);
    }

    /// <summary>The giant would strike down both with one blow.</summary>
    [Fact]
    public void No_guard_dies_for_another()
    {
        BareRelic(life: 20);
        Bring(WEAK, Me, 2, 1);
        Bring(GIANT, Rival, 3, 1);
        Hold(GUARDIAN);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(2, 1), Play()?.SecondAim?.Cell);
    }

    [Theory]
    [InlineData(8, false)]
    [InlineData(4, true)]
    public void Spell_for_one_turn_waits_for_a_turn_with_a_blow(int column, bool isCast)
    {
        BareRelic(life: 20);
        Bring(GIANT, Rival, column, 0);
        Hold(SHADOW);
        Me.ActionPoints = 10;
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>The tree would walk, and the giant would have a long way; but the runner strikes on.</summary>
    [Theory]
    [InlineData(HUSH)]
    [InlineData(GUST)]
    public void Nobody_silences_his_own_or_pushes_who_only_waits(uint spell)
    {
        BareRelic(life: 20);
        Bring(TREE, Me, 1, 1);
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 2, 0);
        Hold([.. Enumerable.Repeat(spell, 8)]);
        Me.ActionPoints = 10;
        Assert.Null(Play());
    }

    [Theory]
    [InlineData(RUNNER, 2, 1, 1, 1, true)]
    [InlineData(RUNNER, 2, 1, 0, 1, false)] // he is whole
    [InlineData(RUNNER, 2, 0, 1, 0, false)] // he guards
    [InlineData(RUNNER, 2, 0, 1, 1, true)] // the same, but he can come again
    [InlineData(RUNNER, 8, 1, 1, 1, false)] // he strikes a relic
    [InlineData(WALL, 8, 1, 4, 1, true)]
    public void Only_who_is_wounded_and_not_needed_is_called_back(uint card, int column, int row, int wounds, int points, bool isCalled)
    {
        Me.ActionPoints = points;
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(2);
        Bring(WALL, Rival, 8, 0);
        Bring(card, Me, column, row).Life -= wounds;
        Hold(HOLE);
        Assert.Equal(isCalled, Play() != null);
    }

    /// <summary>The first of four breaks a relic, and all of them go home from there.</summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(9, true)]
    public void Nobody_cheers_who_is_about_to_go_home(int life, bool isCheered)
    {
        m_fight.RelicsOf(Rival)[0].Life = life;
        for (int column = 5; column <= 8; column++)
            Bring(RUNNER, Me, column, 0);
        Hold(CHEER);
        Assert.Equal(isCheered, Play() != null);
    }

    /// <summary>He would come again for the same points. The own runner has to get at the relic meanwhile, or the rival's strength to be lost.</summary>
    [Theory]
    [InlineData(5, 0, true)]
    [InlineData(2, 0, false)]
    [InlineData(2, 4, true)]
    public void Guard_is_sent_home_only_when_it_pays(int column, int strength, bool isSent)
    {
        BareRelic(life: 20);
        ShowRivalRelics(0);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(RUNNER, Me, column, 0);
        Bring(TREE, Rival, 8, 0).AttackSum += strength;
        Hold(HOOK);
        Assert.Equal(isSent, Play() != null);
    }

    /// <summary>The first bomb fells the weak one beside him. He once was an own one, so that his card comes home.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Two_bombs_fell_who_strikes_a_true_relic(bool isStolen)
    {
        BareRelic(life: 9);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints) = (10, 6);
        var striker = isStolen ? m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)GIANT, Me), Rival, new(1, 0), isSick: false)! : Bring(GIANT, Rival, 1, 0);
        striker.Life = 4;
        Bring(WEAK, Rival, 2, 0);
        Hold(BOMB, BOMB, GIANT);
        while (Play() != null)
        {
        }
        Assert.True(m_fight.IsFree(new(1, 0)));
    }

    /// <summary>Both would get through to the last relic some day, and the own tree is in nobody's way.</summary>
    [Fact]
    public void Own_guard_is_not_struck_down_for_a_danger_that_is_far()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(ROOT, Me, 2, 0);
        Bring(GIANT, Rival, 8, 0);
        Bring(STURDY, Rival, 7, 0);
        Hold(BOMB, WEAK, STURDY);
        Assert.NotEqual(Me.Number, (Play()?.Aim.Piece as Summon)?.Owner.Number);
    }

    /// <summary>Each takes one point of life and costs three, and the giant six.</summary>
    [Theory]
    [InlineData(2, SHOT)]
    [InlineData(3, GIANT)]
    public void Two_blows_break_a_known_relic_together(int life, uint card)
    {
        ShowRivalRelics(0, 1);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        m_fight.RelicsOf(Rival)[0].Life = life;
        Hold(SHOT, SHOT, GIANT);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Hardly anybody has more life than the beggar strikes for already.</summary>
    [Fact]
    public void Strength_is_for_who_can_use_it()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 30;
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(BEGGAR, Me, 3, 1);
        Bring(RUNNER, Me, 2, 1);
        Bring(RUNNER, Me, 5, 1);
        Hold(PROMPTER);
        Assert.NotEqual(3, (Play()?.SecondAim?.Piece as Summon)?.Cell.X ?? 3);
    }

    /// <summary>Hardly anybody strikes through so much.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(9, 1)]
    public void Armour_is_for_who_has_little(int armour, int row)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(OWL, Me, 4, 0).Armor = armour;
        Bring(OWL, Me, 2, 1);
        Me.Hand.Clear();
        Hold(COAT);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>They would fell each other. Half of the throws fell the rival before that.</summary>
    [Fact]
    public void A_die_is_thrown_for_the_last_guard()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GIANT, Me, 1, 0);
        Bring(BEGGAR, Rival, 4, 0).Life = 3;
        Hold(DICE);
        Assert.NotNull(Play());
    }

    /// <summary>They would fell each other.</summary>
    [Fact]
    public void Two_blows_save_who_would_fall_with_the_rival()
    {
        BareRelic(life: 20);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Me, 2, 1);
        Bring(GIANT, Rival, 5, 1).Life = 4;
        Hold(PIE, PIE);
        PlayOn();
        Assert.Single(m_fight.SummonsOf(Me));
    }

    /// <summary>Nobody can be pushed off the last cell.</summary>
    [Fact]
    public void Nobody_is_pushed_where_he_stands_already()
    {
        BareRelic(life: 9);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GIANT, Rival, 8, 0);
        Bring(RUNNER, Rival, 2, 1);
        Hold(GUST, GUST);
        while (Play() is { } idea)
            Assert.NotEqual(8, idea.Aim.Cell!.Value.X);
    }

    /// <summary>Whose coins show heads does no harm by it. Points would lapse, but somebody worse may come.</summary>
    [Fact]
    public void Nobody_is_silenced_to_spend_points()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(TREE, Me, 1, 0);
        Bring(PENNY, Rival, 8, 1);
        Hold(HUSH);
        Assert.Null(Play());
    }

    /// <summary>Who attacks a true relic from near, and anybody who has come near if the points would lapse.</summary>
    [Theory]
    [InlineData("Tff", "hff", WEAK, 4, 0, 1)]
    [InlineData("Tf-", "f-h", RUNNER, 3, 1, 3)]
    public void Attacker_is_sent_home_although_he_comes_again(string mine, string theirs, uint attacker, int column, int row, int points)
    {
        SetRelics(mine, theirs);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(attacker, Rival, column, row);
        Hold(HOOK);
        Assert.NotNull(Play());
    }

    /// <summary>One pie would fell the weak one behind him.</summary>
    [Fact]
    public void Two_equal_blows_fell_who_comes_first()
    {
        SetRelics("TfT", "-hh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(STURDY, Rival, 3, 0);
        Bring(WEAK, Rival, 7, 0);
        Bring(WEAK, Me, 4, 2);
        Hold(PIE, PIE);
        Assert.Equal(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>The dwarf has only just come, and costs far less than to be rid of him.</summary>
    [Theory]
    [InlineData(WEAK, false)]
    [InlineData(GIANT, true)]
    public void To_be_rid_of_somebody_is_for_great_ones(uint card, bool isCast)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(card, Rival, 8, 0);
        Hold(FAREWELL);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>The runner finishes him then, and strikes a relic.</summary>
    [Fact]
    public void Dear_blow_opens_the_way_to_a_relic()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(STURDY, Rival, 7, 1);
        Bring(RUNNER, Me, 6, 1);
        Hold(SHOT, SPRINTER);
        Assert.Equal(new Cell(7, 1), Play()?.Aim.Cell);
    }

    /// <summary>The giant is far from every relic, and meets nobody.</summary>
    [Fact]
    public void Nobody_pays_for_a_pause_that_saves_nothing()
    {
        SetRelics("TTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(WEAK, Rival, 5, 0);
        Hold(ECLIPSE);
        Assert.Null(Play());
    }

    /// <summary>With more attack he would hurt the bear, but he may as well have to go home, and the relic would stand open.</summary>
    [Fact]
    public void Nobody_is_risked_who_has_only_just_come()
    {
        SetRelics("T--", "hh-");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(STURDY, Me, 2, 0).IsSick = true;
        Bring(BEAR, Rival, 7, 0);
        Hold(GAMBLE);
        Assert.Null(Play());
    }

    /// <summary>With two heads on his coins nothing can happen to him, and who dies anyway has nothing to lose.</summary>
    [Theory]
    [InlineData("T-f", "T--", PENNY, 5, CLERK, 6)]
    [InlineData("fTT", "hhh", GIANT, 4, BEAR, 6)]
    public void Who_risks_nothing_takes_a_chance(string mine, string theirs, uint own, int column, uint rival, int rivalColumn)
    {
        SetRelics(mine, theirs);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(own, Me, column, 0).IsSick = true;
        Bring(rival, Rival, rivalColumn, 0).Life = Math.Min(8, m_fight.SummonAt(new(rivalColumn, 0))!.Life);
        Hold(GAMBLE);
        Assert.NotNull(Play());
    }

    /// <summary>The sturdy one would only fall a turn later.</summary>
    [Fact]
    public void A_pause_is_not_for_somebody_cheap()
    {
        SetRelics("-T-", "fTT");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Me, 2, 2);
        Bring(SAVER, Rival, 4, 2);
        Hold(ECLIPSE);
        Assert.Null(Play());
    }

    /// <summary>His giant would fall with the other one.</summary>
    [Fact]
    public void A_pause_spares_who_meets_somebody()
    {
        SetRelics("TTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(GIANT, Me, 2, 0);
        Bring(GIANT, Rival, 4, 0);
        Hold(ECLIPSE);
        Assert.NotNull(Play());
    }

    /// <summary>The juggler may throw at anything, so that it is luck.</summary>
    [Fact]
    public void A_pause_may_save_the_last_relic()
    {
        SetRelics("sT-", "fTT");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(ARCHER, Rival, 1, 1);
        Bring(STURDY, Rival, 1, 0);
        Bring(ROOT, Me, 5, 0);
        Bring(JUGGLER, Me, 3, 1);
        Hold(ECLIPSE);
        Assert.NotNull(Play());
    }

    [Fact]
    public void Dear_blow_takes_no_ward_off_a_relic()
    {
        SetRelics("ffT", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        foreach (var relic in m_fight.RelicsOf(Rival))
            relic.AddProperty(SummonProperty.Aegrin);
        Hold(SHOT);
        Assert.Null(Play());
    }

    /// <summary>The coat would leave too few points for him, and nothing else to spend them on.</summary>
    [Fact]
    public void Somebody_great_comes_before_a_coat()
    {
        SetRelics("TTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(GIANT, Rival, 4, 2);
        Bring(RUNNER, Me, 6, 2);
        Bring(RUNNER, Me, 3, 1);
        Hold(COAT, GIANT);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He would bring three, and only right before the relics.</summary>
    [Theory]
    [InlineData(1, 1, true)]
    [InlineData(2, 1, false)]
    [InlineData(2, 3, false)]
    public void Who_brings_several_waits_for_room(int taken, int columns, bool comes)
    {
        SetRelics("--T", "-Tf");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, columns);
        for (int row = 0; row < taken; row++)
            Bring(STURDY, Me, 1, row);
        Hold(SOWER);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>Any pie would do for the owl, and the archer before a false relic lives on.</summary>
    [Fact]
    public void A_great_blow_is_not_for_who_hardly_lives()
    {
        SetRelics("fTT", "hhT");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(OWL, Rival, 7, 2).Life = 1;
        Bring(ARCHER, Rival, 5, 0).Armor = 4;
        Bring(ARCHER, Rival, 3, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 0));
        Hold(ROCK, RAGE);
        Assert.Equal(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>The snare would do the rest, but all that anybody sees is a rock that bounces off.</summary>
    [Theory]
    [InlineData(3, 5, false)]
    [InlineData(8, 0, true)]
    public void A_dear_blow_is_not_for_armour(int life, int armour, bool isThrown)
    {
        SetRelics("TTf", "-hT");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(GIANT, Me, 8, 2).Life = 2;
        var giant = Bring(GIANT, Rival, 5, 2);
        (giant.Life, giant.Armor) = (life, armour);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 2));
        Hold(ROCK);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>With many points and nothing else in his hand.</summary>
    [Fact]
    public void Who_brings_several_comes_when_there_is_nothing_else_to_do()
    {
        SetRelics("--T", "-Tf");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GIANT, Rival, 3, 2);
        Bring(STURDY, Me, 1, 0);
        Bring(STURDY, Me, 1, 1);
        Hold(SOWER);
        Assert.NotNull(Play());
    }

    /// <summary>Two of the three would come to false relics that everybody knows, and nothing is left there to take.</summary>
    [Theory]
    [InlineData("--T", false)]
    [InlineData("hhT", true)]
    public void Nobody_is_brought_to_where_nothing_is_left(string theirs, bool comes)
    {
        SetRelics("ffT", theirs);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Hold(SOWER);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>He is in the way of the rival's own, or has only just arrived.</summary>
    [Theory]
    [InlineData("Tff", "hhh", WALL, 1, 0)]
    [InlineData("fTf", "fTh", OWL, 8, 1)]
    public void Nobody_is_sent_home_who_does_no_harm_yet(string mine, string theirs, uint card, int column, int row)
    {
        SetRelics(mine, theirs);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(card, Rival, column, row);
        Hold(HOOK);
        Assert.Null(Play());
    }

    /// <summary>
    /// An archer at home strikes no relic, nor does a runner behind his own tree, or who leaps away before he strikes. Those who can't walk on strike what
    /// is before them.
    /// </summary>
    [Theory]
    [InlineData(BULL, 2, 2, ARCHER, 8, 1)]
    [InlineData(DOLL, 6, 1, RUNNER, 5, 2, TREE, 3, 2)]
    [InlineData(GIANT, 6, 1, LEAPER, 2, 2)]
    [InlineData(ROOT, 1, 0, RUNNER, 7, 2)]
    public void A_blow_is_for_who_gets_to_a_true_relic_first(uint aim, int column, int row, uint other, int otherColumn, int otherRow, uint third = 0, int thirdColumn = 0, int thirdRow = 0)
    {
        SetRelics("TTT", "hhh");
        SetLives(Me, 12, 12, 12);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(aim, Rival, column, row);
        Bring(other, Rival, otherColumn, otherRow);
        if (third > 0)
            Bring(third, Rival, thirdColumn, thirdRow);
        Hold(CAKE);
        Assert.Equal(aim, (Play()?.Aim.Piece as Summon)?.Card!.Data.Id.Value);
    }

    /// <summary>Either would fall, and the runner is the stronger one.</summary>
    [Fact]
    public void A_blow_is_for_who_stands_before_the_last_relic()
    {
        SetRelics("Tf-", "Tf-");
        SetLives(Me, 8, 8, 8);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(RUNNER, Rival, 2, 0);
        Bring(STURDY, Rival, 1, 0).Life = 2;
        Hold(PIE);
        Assert.Equal(new Cell(1, 0), (Play()?.Aim.Piece as Summon)?.Cell);
    }

    /// <summary>He will be somewhere else when his turn begins.</summary>
    [Fact]
    public void A_blow_is_rather_for_who_stays_than_for_who_leaps()
    {
        SetRelics("TTf", "hhh");
        SetLives(Me, 3, 2, 9);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(LEAPER, Rival, 1, 0).Life = 2;
        Bring(RUNNER, Rival, 1, 1);
        Hold(PIE);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>He fills the only cell from which others could come to the last relic.</summary>
    [Fact]
    public void Who_bars_his_own_side_is_left_alone()
    {
        SetRelics("f-T", "h--");
        SetLives(Me, 9, 9, 1);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(TREE, Rival, 8, 2).Life = 2;
        Hold(PIE);
        Assert.Null(Play());
    }

    /// <summary>The dolls beside him would pass it on to one of his own.</summary>
    [Fact]
    public void No_bomb_falls_beside_who_passes_on_his_wounds()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        SetLives(Me, 30, 30, 30);
        Bring(TREE, Me, 2, 1);
        Bring(GIANT, Rival, 3, 1).Life = 5;
        Bring(DOLL, Rival, 3, 0);
        Bring(DOLL, Rival, 3, 2);
        Hold(BOMB);
        Assert.Null(Play());
    }

    /// <summary>The dear one is for the owl.</summary>
    [Fact]
    public void A_cheap_blow_fells_who_strikes_a_true_relic()
    {
        SetRelics("TTT", "T-h");
        SetLives(Me, 7, 8, 6);
        SetLives(Rival, 7, 6, 6);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(ROOT, Rival, 1, 1);
        Bring(RUNNER, Me, 6, 2);
        Bring(OWL, Rival, 7, 2);
        Me.Hand.Clear();
        Hold(PIE, CAKE);
        PlayOn(withRival: false);
        Assert.Empty(m_fight.SummonsOf(Rival));
    }

    /// <summary>The sentry shoots at the tree. The weak ones in the other row are far from each other.</summary>
    [Fact]
    public void Armour_is_also_for_who_is_shot_at()
    {
        SetRelics("TTT", "TTT");
        Me.Turn = 10;
        Bring(TREE, Me, 1, 0);
        Bring(SENTRY, Rival, 8, 0);
        Bring(WEAK, Me, 1, 1);
        Bring(WEAK, Rival, 8, 1);
        Hold(SHIELD);
        Assert.Equal(0, (Play()?.Aim.Piece as Summon)?.Cell.Y);
    }

    /// <summary>Even where points lapse.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void Nobody_is_armoured_before_a_rival_comes(int row, bool isArmoured)
    {
        SetRelics("TTT", "TTT");
        (Me.Turn, Me.ActionPoints) = (2, 2);
        Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Rival, 8, row);
        Hold(SHIELD);
        Assert.Equal(isArmoured, Play() != null);
    }

    /// <summary>He gets to a true relic by it, and meets nobody.</summary>
    [Fact]
    public void Coat_is_for_who_needs_another_step()
    {
        SetRelics("TTT", "TTf");
        Me.Turn = 10;
        Bring(GIANT, Me, 3, 0);
        Bring(RUNNER, Me, 2, 1);
        Bring(RUNNER, Rival, 8, 1);
        Hold(COAT);
        Assert.Equal(0, (Play()?.Aim.Piece as Summon)?.Cell.Y);
    }

    /// <summary>He stands in a row that doesn't matter, and the other one before a true relic.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(2, false)]
    public void Bomb_is_also_for_those_beside_its_target(int row, bool isPlain)
    {
        SetRelics("Tff", "-TT");
        Bring(RUNNER, Rival, 6, row);
        var aimed = Bring(RUNNER, Rival, 6, 1);
        Hold(BOMB);
        Assert.Equal(isPlain, new Purposes(m_fight, Me, new(m_fight, Me)).Of(new(Me.Hand[0], new(aimed), null, false)) == Purpose.Plain);
    }

    /// <summary>The weak one has use for it as soon as somebody comes.</summary>
    [Theory]
    [InlineData(RAGE, false)]
    [InlineData(RAGE, true)]
    [InlineData(PLATES, false)]
    [InlineData(PLATES, true)]
    public void Spare_points_alone_are_no_reason_for_strength_or_armour(uint card, bool hasRival)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(WEAK, Me, 2, 0);
        if (hasRival)
            Bring(RUNNER, Rival, 5, 0);
        Hold(card);
        Assert.Equal(hasRival, Play() != null);
    }

    /// <summary>The tree can't go any further back.</summary>
    [Fact]
    public void Spare_points_are_for_a_push_that_does_something()
    {
        SetRelics("TfT", "sTf");
        SetLives(Me, 3, 1, 4);
        (Me.Turn, Me.ActionPoints) = (10, 8);
        Bring(TREE, Rival, 1, 0);
        Bring(WEAK, Rival, 2, 1);
        Hold(GUST);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    [Theory]
    [InlineData(6, true)]
    [InlineData(7, false)]
    public void Nobody_is_pushed_back_who_has_hardly_left(int column, bool isPushed)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(WALL, Me, 2, 0);
        Bring(ARCHER, Rival, column, 0);
        Hold(GUST);
        Assert.Equal(isPushed, Play() != null);
    }

    /// <summary>The wall is in nobody's way as long as he comes, but that is no reason to spare him.</summary>
    [Fact]
    public void Who_stands_before_a_wall_is_struck_down()
    {
        SetRelics("TTf", "Tff");
        Me.Turn = 10;
        Bring(WALL, Me, 3, 0);
        Bring(RUNNER, Rival, 6, 0);
        Hold(PIE);
        Assert.NotNull(Play());
    }

    /// <summary>It hardly scratches a relic.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(3, false)]
    public void Many_spare_points_are_for_a_shot_that_does_little(int points, bool isFired)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (8, points);
        Hold(SHOT);
        Assert.Equal(isFired, Play() != null);
    }

    /// <summary>Only two gain by it, but he can't pay for the beggars.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(3, false)]
    public void Many_spare_points_are_for_strength_that_few_can_use(int points, bool isCheered)
    {
        SetRelics("TTT", "TTT");
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(GIANT, Me, 3, 1);
        Bring(RUNNER, Me, 5, 1);
        Hold(ENCORE, BEGGAR, BEGGAR);
        Assert.Equal(isCheered, Play() != null);
    }

    /// <summary>Everybody would know that it is a true one. Later that matters less than the relic.</summary>
    [Theory]
    [InlineData("hs-", 9, false)]
    [InlineData("hs-", 10, true)]
    [InlineData("Tf-", 9, true)]
    [InlineData("h--", 9, true)]
    public void Nobody_locks_a_relic_that_is_a_secret(string relics, int turn, bool isPlayed)
    {
        SetRelics(relics, "TTT");
        (Me.Turn, Me.ActionPoints) = (turn, 6);
        Bring(RUNNER, Rival, 6, 0);
        Hold(LOCKS);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>The only true one is known, so that everybody knows of the others, too.</summary>
    [Fact]
    public void Nobody_locks_a_relic_that_has_to_be_false()
    {
        SetRelics("Ts-", "TTT");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        SetLives(Me, 1, 5, 5);
        Bring(RUNNER, Rival, 4, 1);
        Hold(LOCKS);
        Assert.Null(Play());
    }

    /// <summary>With locks it loses no more than two points at a time.</summary>
    [Theory]
    [InlineData(3, true)]
    [InlineData(2, false)]
    public void Nobody_locks_a_relic_that_one_blow_breaks(int life, bool isPlayed)
    {
        SetRelics("--T", "-T-");
        SetLives(Me, 5, 5, life);
        Me.Turn = 10;
        Hold(LOCKS);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>He would only walk home there.</summary>
    [Theory]
    [InlineData("-T-", "-T-", false)]
    [InlineData("fT-", "-T-", true)]
    [InlineData("-T-", "fT-", true)]
    public void No_pie_is_thrown_where_nothing_is_left(string mine, string theirs, bool isThrown)
    {
        SetRelics(mine, theirs);
        Me.Turn = 10;
        Bring(RUNNER, Rival, 4, 0);
        Hold(PIE);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>Nothing is left for them to break, so that both will be in the hand again. They are as strong, but only the giant is a dear card.</summary>
    [Fact]
    public void Of_two_who_will_go_home_the_dearer_one_is_struck_down()
    {
        SetRelics("--T", "TT-");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(HUGGER, Rival, 5, 0);
        var giant = Bring(GIANT, Rival, 5, 1);
        Hold(CAKE);
        for (ulong seed = 1; seed <= 10; seed++)
            Assert.Same(giant, new ComputerPlayer(m_fight, Me, new(seed)).Choose()?.Aim.Piece);
    }

    /// <summary>He comes for the last relic. With somebody there to meet him, nobody relies on the snare alone.</summary>
    [Theory]
    [InlineData(false, false, true)]
    [InlineData(true, false, false)]
    [InlineData(true, true, true)]
    public void No_pie_is_thrown_at_who_steps_into_a_snare(bool hasSnare, bool hasGuard, bool isThrown)
    {
        SetRelics("T--", "--T");
        Me.Turn = 10;
        Bring(RUNNER, Rival, 4, 0);
        if (hasSnare)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(2, 0));
        if (hasGuard)
            Bring(RUNNER, Me, 1, 0);
        Hold(PIE);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>The own archer shoots the other one down, but a sturdy one in his place couldn't.</summary>
    [Theory]
    [InlineData(ARCHER, GIANT)]
    [InlineData(STURDY, ARCHER)]
    public void Nobody_is_sent_home_who_is_about_to_fall(uint own, uint rival)
    {
        SetRelics("-TT", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(own, Me, 1, 1);
        Bring(ARCHER, Rival, 3, 1);
        Bring(GIANT, Rival, 7, 1);
        Hold(CRANE);
        Assert.Equal(rival, (Play()?.Aim.Piece as Summon)?.Card!.Data.Id.Value);
    }

    /// <summary>For the others he has too few points anyway.</summary>
    [Fact]
    public void The_last_point_is_for_the_locks_of_a_true_relic()
    {
        SetRelics("T--", "TTf");
        Me.Turn = 10;
        Bring(RUNNER, Rival, 4, 0);
        Hold(LOCKS, GIANT, GIANT);
        Assert.Equal((uint)LOCKS, Play()?.Card.Data.Id.Value);
    }

    /// <summary>They bring a giant back.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Flowers_are_thrown_whether_or_not_somebody_fights(bool hasRival)
    {
        SetRelics("TTf", "TTf");
        Bring(RUNNER, Me, 2, 0);
        Bring(STURDY, Me, 4, 1);
        Bring(WALL, Me, 4, 2);
        if (hasRival)
            Bring(STURDY, Rival, 5, 1);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold(FLOWERS);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Assert.NotNull(Play());
    }

    [Fact]
    public void Flowers_for_a_single_small_one_wait_for_a_giant()
    {
        SetRelics("TTf", "TTf");
        Bring(STURDY, Me, 2, 0);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold(FLOWERS, GIANT);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Assert.Equal(GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The boar gains by it, but rivals could arrive behind the clerk's back, or somebody would step on a trap that he wouldn't reach otherwise.</summary>
    [Theory]
    [InlineData(2, 0, true)]
    [InlineData(0, 0, false)]
    [InlineData(2, 6, false)]
    [InlineData(2, 5, true)]
    public void A_gust_for_all_leaves_the_doorman_where_he_is(int row, int trap, bool isPlayed)
    {
        SetRelics("TTf", "-T-");
        Me.Turn = 10;
        Rival.SpawnColumns = 3;
        Bring(CLERK, Me, 4, row);
        Bring(BOAR, Me, 1, 1);
        if (trap > 0)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(trap, row));
        Hold(BREEZE);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>The trap is only on the way to a relic that falls.</summary>
    [Fact]
    public void A_gust_may_break_a_relic_and_set_off_a_trap()
    {
        SetRelics("TTf", "TTf");
        SetLives(Rival, 5, 1, 5);
        Me.Turn = 10;
        Bring(BOAR, Me, 1, 0);
        Bring(BOAR, Me, 3, 1);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(4, 0));
        Hold(BREEZE);
        Assert.NotNull(Play());
    }

    /// <summary>The sturdy one strikes the doll down after it, but she hands the wound on, and to the weak one it is deadly.</summary>
    [Theory]
    [InlineData(TREE, true)]
    [InlineData(WEAK, false)]
    public void Nobody_hurts_who_may_kill_his_weakest_by_it(uint other, bool isThrown)
    {
        SetRelics("TTf", "hhs");
        Me.Turn = 10;
        Bring(STURDY, Me, 1, 0);
        Bring(other, Me, 3, 1);
        Bring(DOLL, Rival, 3, 0).Life = 2;
        Hold(PEA);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>The runner only comes for a relic that everybody knows to be false.</summary>
    [Fact]
    public void A_blow_clears_the_way_to_the_last_relic()
    {
        SetRelics("-Tf", "T--");
        SetLives(Me, 9, 9, 9);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Rival, 8, 0);
        Bring(RUNNER, Rival, 8, 2);
        Hold(CAKE);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The ward takes the whole blow.</summary>
    [Theory]
    [InlineData(ROCK, false)]
    [InlineData(PIE, true)]
    public void No_dear_blow_pops_a_ward(uint blow, bool isThrown)
    {
        SetRelics("Tff", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(GIANT, Me, 4, 1);
        Bring(GIANT, Rival, 5, 1).AddProperty(SummonProperty.Aegrin);
        Hold(blow);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>Who kills a weak one of his own would be back for a point.</summary>
    [Theory]
    [InlineData(HOOK, true)]
    [InlineData(CRANE, false)]
    public void Nobody_small_is_sent_home_for_much(uint spell, bool isCast)
    {
        SetRelics("fTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(STURDY, Rival, 3, 0);
        Bring(WEAK, Me, 2, 0);
        Hold(spell);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>All places are taken. Only a guard in place of the weak one keeps the relic.</summary>
    [Fact]
    public void Room_is_made_for_a_guard()
    {
        SetRelics("Tff", "hhh");
        SetLives(Me, 4, 9, 9);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(WEAK, Rival, 1, 0);
        Bring(WEAK, Rival, 2, 0);
        Bring(ROOT, Me, 1, 1);
        Bring(ROOT, Me, 1, 2);
        Hold(CRANE, TREE);
        Assert.Equal([CRANE, TREE], PlayCards(2));
    }

    /// <summary>Once the rival's wall is gone nobody comes there, so that he would keep his own in the hand.</summary>
    [Theory]
    [InlineData(TREE, true)]
    [InlineData(WALL, false)]
    public void Room_is_made_only_for_who_then_comes(uint card, bool isMade)
    {
        SetRelics("T--", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(WALL, Rival, 1, 0);
        Hold(CRANE, card);
        Assert.Equal(isMade, Play() != null);
    }

    /// <summary>It could also strike the runner, who has come near nothing.</summary>
    [Fact]
    public void A_dear_blow_that_breaks_a_relic_is_not_for_somebody_small()
    {
        SetRelics("TTf", "hhs");
        SetLives(Rival, 5, 1, 5);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(RUNNER, Rival, 6, 0).Life = 1;
        Hold(SHOT);
        Assert.Equal(1, (Play()?.Aim.Piece as Relic)?.Cell.Y);
    }

    /// <summary>The giant breaks the relic and goes home with it, the other one is about to be struck.</summary>
    [Fact]
    public void A_coat_is_not_for_who_is_about_to_go_home()
    {
        SetRelics("TTf", "fTh");
        SetLives(Rival, 5, 3, 5);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(GIANT, Me, 8, 1);
        Bring(RUNNER, Me, 3, 0);
        Bring(STURDY, Rival, 5, 0);
        Hold(COAT);
        Assert.Equal(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>He keeps some of it, and the runner guards only a false relic.</summary>
    [Fact]
    public void A_shield_is_for_whom_it_saves()
    {
        SetRelics("Tff", "hhs");
        SetLives(Me, 9, 9, 9);
        SetLives(Rival, 9, 9, 9);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        var giant = Bring(GIANT, Me, 3, 0);
        (giant.Life, giant.IsSick) = (1, true);
        Bring(RUNNER, Rival, 5, 0);
        Bring(RUNNER, Me, 3, 1).IsSick = true;
        Bring(SPRINTER, Rival, 5, 1);
        Hold(SHIELD);
        Assert.Equal(giant.Cell, Play()?.Aim.Cell);
    }

    /// <summary>He would strike the first one down himself, but fall with him.</summary>
    [Fact]
    public void A_dear_blow_spares_the_giant_a_deadly_fight()
    {
        SetRelics("TTf", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(GIANT, Me, 3, 0).Life = 3;
        Bring(SPRINTER, Rival, 4, 0);
        Bring(RUNNER, Rival, 5, 0);
        Hold(ROCK);
        Assert.Equal(4, Play()?.Aim.Cell?.X);
    }

    /// <summary>Five points for who costs one are too much, unless he is about to strike a true relic.</summary>
    [Theory]
    [InlineData(7, false)]
    [InlineData(1, true)]
    public void A_dear_blow_is_not_for_somebody_cheap(int column, bool isThrown)
    {
        SetRelics("TTf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(BANDIT, Rival, column, 0);
        Hold(ROCK, RUNNER);
        Assert.Equal(isThrown, PlayCards(2).Contains((uint)ROCK));
    }

    /// <summary>The weak one strikes a true relic in each turn.</summary>
    [Theory]
    [InlineData(10, OWL)]
    [InlineData(3, ROCK)]
    public void A_dear_blow_is_for_a_weak_one_only_if_the_relic_is_worn(int life, uint card)
    {
        SetRelics("TTT", "TTT");
        SetLives(Me, life, 10, 10);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(WEAK, Rival, 1, 0);
        Hold(ROCK, OWL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Its death would make the others stronger, but for a relic it is worth that.</summary>
    [Theory]
    [InlineData(FAWN, 7, false)]
    [InlineData(BANDIT, 7, true)]
    [InlineData(FAWN, 8, true)]
    public void Nobody_is_struck_down_for_whom_others_take_revenge(uint card, int column, bool isThrown)
    {
        SetRelics("TTT", "Thh");
        SetLives(Rival, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(card, Rival, column, 0).Life = 2;
        if (column == 8)
            Bring(RUNNER, Me, 7, 0);
        Bring(STURDY, Rival, 6, 1);
        Bring(STURDY, Rival, 6, 2);
        Hold(SALT);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>The giant sleeps before a false relic.</summary>
    [Fact]
    public void A_great_blow_is_for_who_shoots_at_the_last_relic()
    {
        SetRelics("Tff", "-hh");
        SetLives(Me, 3, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(TREE, Me, 1, 0);
        Bring(ARCHER, Rival, 6, 0).Life = 7;
        Bring(BULL, Rival, 8, 1).IsSick = true;
        Hold(ROCK);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Anybody could strike him down meanwhile.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Strength_waits_for_who_sleeps(bool isAsleep)
    {
        SetRelics("hss", "hhs");
        Bring(RUNNER, Me, 1, 0).IsSick = isAsleep;
        Hold(PRICK);
        Assert.Equal(isAsleep, Play() == null);
    }

    /// <summary>Only he stands before it, and many points would lapse. But a giant beside him would still be there.</summary>
    [Theory]
    [InlineData("Ths", false, 8)]
    [InlineData("hhs", false, null)]
    [InlineData("Ths", true, 7)]
    public void A_great_blow_opens_the_way_to_a_known_relic(string relics, bool hasGiant, int? column)
    {
        SetRelics("hhs", relics);
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(TREE, Me, 1, 0);
        Bring(FAWN, Rival, 8, 0);
        if (hasGiant)
            Bring(GIANT, Rival, 7, 0);
        Hold(ROCK);
        Assert.Equal(column, Play()?.Aim.Cell?.X);
    }

    /// <summary>It only wounds the giant, and nobody finishes him.</summary>
    [Theory]
    [InlineData(GIANT, false)]
    [InlineData(HUGGER, true)]
    public void A_great_blow_is_for_who_falls(uint rival, bool isThrown)
    {
        SetRelics("hhs", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(rival, Rival, 8, 0).Life -= rival == HUGGER ? 1 : 0;
        Hold(ROCK);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>It would keep the owl, who costs a fifth of it.</summary>
    [Fact]
    public void A_great_blow_is_not_for_the_small()
    {
        SetRelics("-hh", "h-s");
        (Me.Turn, Me.ActionPoints, Rival.Turn) = (10, 5, 10);
        Bring(OWL, Me, 2, 0).Life = 3;
        var penny = Bring(PENNY, Rival, 3, 0);
        (penny.Life, penny.IsSick) = (3, true);
        Hold(ROCK);
        Assert.NotEqual((uint)ROCK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Thorns wait for him, but not yet.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nobody_is_called_back_who_has_only_just_come(bool isNew)
    {
        SetRelics("T-h", "h-h");
        (Me.Turn, Me.ActionPoints) = (10, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Rival), Rival, new(6, 0));
        Bring(RUNNER, Me, 1, 0).IsSick = isNew;
        Hold(HOLE);
        Assert.Equal(isNew, Play() == null);
    }

    /// <summary>The coat also makes him faster.</summary>
    [Theory]
    [InlineData("TT-", true)]
    [InlineData("-TT", false)]
    public void Nobody_is_hurried_on_to_where_nothing_is_left(string theirs, bool isHurried)
    {
        SetRelics("Tff", theirs);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GIANT, Me, 1, 0).IsSick = true;
        Hold(COAT);
        Assert.Equal(isHurried, Play() != null);
    }

    /// <summary>He has hardly any life left, but the one in his way never strikes.</summary>
    [Theory]
    [InlineData(2, false)]
    [InlineData(7, true)]
    public void Nobody_is_called_back_who_is_about_to_strike_somebody_down(int life, bool isCalled)
    {
        SetRelics("TTf", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Me, 5, 0).Life = 1;
        Bring(WALL, Rival, 7, 0).Life = life;
        Hold(HOLE);
        Assert.Equal(isCalled, Play() != null);
    }

    /// <summary>He falls, but not alone.</summary>
    [Theory]
    [InlineData(RUNNER, false)]
    [InlineData(TYRANT, true)]
    public void Nobody_is_called_back_before_whom_a_rival_falls(uint rival, bool isCalled)
    {
        SetRelics("-TT", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Bring(GIANT, Me, 1, 0).Life = 2;
        Bring(rival, Rival, 2, 0);
        Hold(HOLE);
        Assert.Equal(isCalled, Play() != null);
    }

    /// <summary>He has hardly any life left, but nobody is in his way.</summary>
    [Theory]
    [InlineData("TTf", false)]
    [InlineData("-TT", true)]
    public void Nobody_is_called_back_who_is_about_to_strike_a_relic(string theirs, bool isCalled)
    {
        SetRelics("T--", theirs);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GIANT, Me, 7, 0).Life = 1;
        Bring(SPRINTER, Rival, 2, 0);
        Hold(HOLE);
        Assert.Equal(isCalled, Play() != null);
    }

    /// <summary>The second one is as dangerous, but the first would strike before him.</summary>
    [Fact]
    public void The_first_in_a_row_falls_first()
    {
        SetRelics("T-T", "--h");
        (Me.Turn, Me.ActionPoints) = (5, 5);
        SetLives(Me, 5, 1, 5);
        Bring(WEAK, Rival, 7, 2).Armor = 4;
        Bring(TREE, Me, 5, 2).Life = 4;
        Bring(SPRINTER, Rival, 8, 2);
        Bring(OWL, Me, 1, 2);
        Hold(ROCK, RUNNER);
        Assert.Equal(7, Play()?.Aim.Cell?.X);
    }

    /// <summary>He hardly lives, but bars the way to a relic that everybody knows.</summary>
    [Fact]
    public void What_does_that_much_is_not_too_dear()
    {
        SetRelics("fTT", "hT-");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 3);
        SetLives(Me, 4, 2, 5);
        Bring(BULL, Me, 8, 0).Life = 2;
        var sprinter = Bring(SPRINTER, Rival, 6, 1);
        (sprinter.Life, sprinter.IsSick) = (1, true);
        Bring(TREE, Me, 4, 2);
        var giant = Bring(GIANT, Me, 5, 1);
        (giant.Life, giant.IsSick) = (3, true);
        Hold(ROCK, RUNNER, RUNNER);
        Assert.Equal((uint)ROCK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The tree fells the giant, whoever falls with him.</summary>
    [Fact]
    public void A_great_blow_is_not_for_who_falls_anyway()
    {
        SetRelics("hTh", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        SetLives(Me, 4, 4, 1);
        Bring(TREE, Me, 3, 1).IsSick = true;
        Bring(GIANT, Rival, 8, 1).Life = 2;
        Bring(RUNNER, Me, 2, 1);
        Hold(ROCK);
        Assert.Null(Play());
    }

    [Theory]
    [InlineData(2, false)]
    [InlineData(1, true)]
    public void What_heals_waits_for_a_wound(int life, bool isPlayed)
    {
        SetRelics("TTh", "Th-");
        (Me.Turn, Me.ActionPoints) = (5, 7);
        SetLives(Me, 5, 3, 5);
        Bring(TREE, Rival, 7, 2).Life = 2;
        Bring(RUNNER, Me, 4, 0).Life = life;
        Bring(RUNNER, Me, 3, 0);
        Hold(BALM);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>The runner gets there first, but the splinters hit him, too.</summary>
    [Fact]
    public void Splinters_are_for_as_many_as_can_be()
    {
        SetRelics("T-f", "T-h");
        (Me.Turn, Me.ActionPoints) = (5, 1);
        SetLives(Me, 5, 4, 3);
        Bring(STURDY, Rival, 5, 0).Life = 2;
        Bring(RUNNER, Rival, 4, 0).Armor = 5;
        Bring(TREE, Me, 3, 2).Life = 2;
        Hold(BOMB, RUNNER);
        Assert.Equal(5, Play()?.Aim.Cell?.X);
    }

    /// <summary>The pea could fell the giant, but everybody knows the relic to which he goes.</summary>
    [Fact]
    public void A_free_blow_is_for_who_matters_more()
    {
        SetRelics("sfT", "hTh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        SetLives(Me, 4, 2, 4);
        Bring(GIANT, Rival, 4, 1).Life = 1;
        Bring(ARCHER, Me, 5, 0);
        Bring(TREE, Me, 8, 1);
        var sprinter = Bring(SPRINTER, Rival, 6, 0);
        (sprinter.Armor, sprinter.IsSick) = (3, true);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 1));
        Hold(PEA);
        Assert.Equal(sprinter.Cell, Play()?.Aim.Cell);
    }

    /// <summary>Ahead the runner would leave the relic to who comes for it, unless he goes to meet him anyway.</summary>
    [Theory]
    [InlineData("hTs", true, 7, false)]
    [InlineData("hTs", false, 7, true)]
    [InlineData("hTs", false, 8, false)]
    [InlineData("-Ts", true, 7, true)]
    public void Nobody_is_blown_away_from_a_true_relic(string mine, bool isSick, int rival, bool isBlown)
    {
        SetRelics(mine, "hTh");
        (Me.Turn, Me.ActionPoints) = (5, 6);
        SetLives(Me, 4, 4, 1);
        Bring(RUNNER, Me, 2, 0).IsSick = isSick;
        Bring(STURDY, Rival, rival, 0);
        Bring(ARCHER, Me, 3, 1);
        Hold(BREEZE);
        Assert.Equal(isBlown, Play() != null);
    }

    /// <summary>The weak one is nearer to a relic, but whole.</summary>
    [Fact]
    public void What_heals_is_not_for_who_is_whole()
    {
        SetRelics("hTh", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        SetLives(Me, 2, 2, 5);
        Bring(GIANT, Me, 3, 2).Life = 2;
        Bring(WEAK, Me, 8, 1);
        Hold(BALM);
        Assert.Equal(2, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The rock would fell the sprinter behind the tyrant, who would only be wounded.</summary>
    [Fact]
    public void Who_comes_first_for_the_last_relic_is_struck_first()
    {
        SetRelics("-T-", "-hh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (14, 6, 3);
        Bring(TYRANT, Rival, 5, 1);
        Bring(SPRINTER, Rival, 6, 1);
        Hold(ROCK, BULL);
        Assert.Contains(new Cell(5, 1), PlayCells(2));
    }

    /// <summary>He is cheap and does little harm, but the relic has hardly any life left.</summary>
    [Theory]
    [InlineData(2, true)]
    [InlineData(9, false)]
    public void Who_gnaws_at_a_true_relic_is_worth_a_great_blow(int life, bool isStruck)
    {
        SetRelics("TT-", "hTh");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        SetLives(Me, 3, life, 4);
        Bring(SPRINTER, Rival, 5, 1).Armor = 3;
        Bring(RUNNER, Rival, 1, 1);
        Hold(ROCK, RUNNER);
        Assert.Equal(isStruck, Play()?.Aim.Cell == new Cell(1, 1));
    }

    /// <summary>Two of the three rows lead to relics that fall in this very turn.</summary>
    [Fact]
    public void Nobody_is_brought_to_rows_that_are_won_already()
    {
        SetRelics("--T", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        SetLives(Rival, 1, 1, 5);
        Bring(RUNNER, Me, 7, 0);
        Bring(RUNNER, Me, 7, 1);
        Hold(SOWER);
        Assert.Null(Play());
    }

    /// <summary>Either comes for a true relic, but the postman would have to strike it five times.</summary>
    [Fact]
    public void Who_only_scratches_a_relic_is_less_urgent()
    {
        SetRelics("T-h", "-hh");
        SetLives(Me, 5, 5, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 2);
        Bring(POSTMAN, Rival, 3, 2);
        Bring(OWL, Rival, 2, 0);
        Bring(STURDY, Me, 4, 0);
        Hold(SHOT, CRANE);
        Assert.Equal((uint)OWL, (Play()?.Aim.Piece as Summon)?.Card!.Data.Id.Value);
    }

    /// <summary>The giant would live on, and his own is hit, too.</summary>
    [Fact]
    public void No_splinters_hit_his_own_where_nobody_falls()
    {
        (Me.Turn, Me.ActionPoints) = (5, 3);
        Bring(GIANT, Rival, 5, 0);
        Bring(STURDY, Me, 4, 0);
        Hold(SHELL);
        Assert.Null(Play());
    }

    /// <summary>The tree would fell him, too, but a pea costs nothing.</summary>
    [Fact]
    public void A_free_blow_fells_whoever_has_hardly_any_life()
    {
        SetRelics("TTT", "hhh");
        Me.Turn = 10;
        Bring(TREE, Me, 4, 0);
        Bring(RUNNER, Rival, 6, 0).Life = 1;
        Hold(PEA);
        Assert.NotNull(Play());
    }

    /// <summary>In the same row the guardian strikes down what is left of him.</summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(0, false)]
    public void Free_blow_helps_who_meets_him_then(int row, bool isStruck)
    {
        SetRelics("TTT", "Tff");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(GUARDIAN, Me, 5, row);
        Bring(ROOT, Rival, 6, 1);
        Hold(PEA);
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>Nobody would pay for that.</summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void Free_blow_is_also_for_who_only_sits_if_it_fells_him(int life, bool isStruck)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(ROOT, Rival, 6, 2).Life = life;
        Hold(PEA);
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>Where the other one only sits, somebody of his own would get on. There is time for that when nobody comes for the true relic.</summary>
    [Theory]
    [InlineData(CAKE)]
    [InlineData(ROCK)]
    [InlineData(DICE)]
    public void Who_has_come_near_a_true_relic_comes_before_who_sits_far_off(uint blow)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 12);
        Bring(GIANT, Rival, 3, 0).Life = 3;
        Bring(TREE, Rival, 8, 1);
        Bring(PENNY, Me, 4, 1);
        Hold(blow, GIANT);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Nobody else could stop him.</summary>
    [Fact]
    public void Who_comes_for_a_bare_last_relic_is_sent_home_from_afar()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(SPRINTER, Rival, 6, 0);
        Hold(HOOK);
        Assert.Equal(0, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The midge would strike down only one of them.</summary>
    [Fact]
    public void What_fells_two_at_once_comes_before_a_creature()
    {
        SetRelics("hss", "hhh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (7, 4, 1);
        Bring(SPRINTER, Rival, 4, 0).Life = 2;
        Bring(SPRINTER, Rival, 4, 1).Life = 2;
        Hold(SHELL, MIDGE);
        Assert.Equal((uint)SHELL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The sack is for somebody greater, though it brings a card.</summary>
    [Fact]
    public void What_fells_all_the_weak_comes_before_a_great_blow_at_one_of_them()
    {
        SetRelics("T--", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(GIANT, Rival, 1, 0).Life = 1;
        Bring(SPRINTER, Rival, 3, 0).Life = 2;
        Bring(TREE, Rival, 8, 1);
        Hold(SACK, HAIL);
        Assert.Equal((uint)HAIL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>What would fell him for less fells own ones too.</summary>
    [Fact]
    public void True_relic_is_saved_by_a_great_blow_if_the_cheap_one_is_none()
    {
        SetRelics("TT-", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(GIANT, Rival, 1, 0).Life = 1;
        Bring(GIANT, Me, 3, 1).Life = 1;
        Bring(WEAK, Me, 5, 1);
        Bring(WEAK, Me, 6, 1);
        Hold(ROCK, BLAZE);
        Assert.Equal((uint)ROCK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bellows would blow him away, too.</summary>
    [Fact]
    public void Own_giant_is_not_killed_to_spare_a_great_blow()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(GIANT, Rival, 3, 0).Life = 1;
        Bring(GIANT, Me, 2, 1).Life = 1;
        Hold(ROCK, BELLOWS);
        Assert.Equal((uint)ROCK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Who scratches a whole relic is no reason to let the victory go.</summary>
    [Fact]
    public void Who_stands_before_the_last_relic_is_struck_for_the_victory()
    {
        SetRelics("TTT", "-T-");
        SetLives(Rival, 5, 2, 5);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(GIANT, Rival, 7, 1);
        Bring(RUNNER, Me, 2, 1);
        Bring(STURDY, Rival, 3, 0);
        Hold(CAKE);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The weak one could hardly scratch the relic.</summary>
    [Theory]
    [InlineData(STRINGS, 5)]
    [InlineData(ROCK, 5)]
    [InlineData(CAKE, 2)]
    public void Great_one_comes_before_a_weak_one_who_is_near(uint card, int points)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(WEAK, Rival, 3, 0);
        Bring(GIANT, Rival, 6, 1).Life = 5;
        Hold(card);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The one in the middle stands before a false relic, but those beside him fall as well.</summary>
    [Fact]
    public void Splinters_are_for_the_middle_of_three()
    {
        SetRelics("TsT", "hhf");
        (Me.Turn, Me.ActionPoints) = (6, 3);
        for (int row = 0; row < 3; row++)
            Bring(RUNNER, Rival, 5, row);
        Hold(SHELL);
        Assert.Equal(1, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The patient beside him draws a card for it, but nothing else needs the points.</summary>
    [Fact]
    public void Who_draws_when_hurt_saves_nobody_beside_him()
    {
        SetRelics("sTT", "hfh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(TREE, Me, 1, 0);
        Bring(GIANT, Rival, 4, 0).Life = 5;
        Bring(PATIENT, Rival, 4, 1);
        Hold(BOMB);
        Assert.Equal(new Cell(4, 0), Play()?.Aim.Cell);
    }

    /// <summary>It takes both blows to fell the two, and most of the points.</summary>
    [Fact]
    public void Blows_at_two_giants_are_as_well_spent_as_a_giant_of_his_own()
    {
        SetRelics("sTT", "hfh");
        (Me.Turn, Me.ActionPoints) = (13, 7);
        Bring(GIANT, Rival, 6, 0);
        Bring(GIANT, Rival, 7, 0);
        Hold(SHELL, SHELL, GIANT, RUNNER);
        Assert.Equal([SHELL, SHELL], PlayCards(2));
    }

    /// <summary>He will sit there with seven lives or with nine.</summary>
    [Fact]
    public void Nobody_scratches_who_only_sits_there()
    {
        SetRelics("T--", "h-h");
        (Me.Turn, Me.ActionPoints) = (9, 2);
        Bring(TREE, Me, 1, 0);
        Bring(TREE, Rival, 8, 0).Life = 9;
        Hold(CAKE);
        Assert.Null(Play());
    }

    /// <summary>The fight is lost, but everybody sees that he tried.</summary>
    [Fact]
    public void The_last_blow_is_for_whoever_wins_by_the_next_one()
    {
        SetRelics("T-f", "h-h");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (9, 1);
        Bring(GIANT, Rival, 1, 0);
        Hold(PIE, RUNNER);
        Assert.Equal(new Cell(1, 0), Play()?.Aim.Cell);
    }

    /// <summary>The giants come for either.</summary>
    [Theory]
    [InlineData("hs-", 0)]
    [InlineData("sh-", 1)]
    public void A_lock_is_for_a_true_relic(string relics, int row)
    {
        SetRelics(relics, "T-h");
        (Me.Turn, Me.ActionPoints) = (13, 1);
        Bring(GIANT, Rival, 6, 0);
        Bring(GIANT, Rival, 6, 1);
        Hold(LOCKS);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>It takes six points of attack for a turn. Either would strike a relic in it, and show that it is false.</summary>
    [Theory]
    [InlineData(STURDY, false)]
    [InlineData(SPRINTER, true)]
    public void Shadows_fall_on_who_has_something_to_lose(uint creature, bool isCast)
    {
        SetRelics("shh", "hhs");
        (Me.Turn, Me.ActionPoints) = (5, 0);
        Bring(creature, Rival, 4, 0);
        Hold(SHADOW);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>The giant would meet him, but until then he shoots over everybody's head. Only both blows together fell him.</summary>
    [Theory]
    [InlineData(3, true)]
    [InlineData(9, false)] // there is time
    public void Who_shoots_at_the_last_relic_is_struck_down_at_once(int life, bool isStruck)
    {
        SetRelics("T--", "-TT");
        SetLives(Me, life, 5, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 4);
        Bring(SLINGER, Rival, 8, 0);
        Bring(RUNNER, Rival, 6, 0);
        Hold(ROCK, PIE, GIANT);
        Assert.Equal(isStruck, PlayCards(2).Contains(ROCK));
    }

    /// <summary>The other one strikes it first.</summary>
    [Fact]
    public void Who_stands_before_the_last_relic_comes_before_who_shoots_at_it()
    {
        SetRelics("--T", "TTT");
        SetLives(Me, 5, 5, 6);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(SPRINTER, Rival, 2, 2);
        Bring(SLINGER, Rival, 8, 2);
        Hold(CAKE);
        Assert.Equal(new(2, 2), Play()?.Aim.Cell);
    }

    /// <summary>Only who shoots at relics is struck down at once, not one who shoots at creatures.</summary>
    [Fact]
    public void Who_shoots_only_at_creatures_may_be_met()
    {
        SetRelics("T--", "-TT");
        SetLives(Me, 3, 5, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 4);
        Bring(CROW, Rival, 8, 0);
        Hold(ROCK, PIE, GIANT);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One alone does nothing to who never walks but shoots, before a relic that everybody knows.</summary>
    [Fact]
    public void Several_blows_fell_who_sits_and_shoots()
    {
        ShowRivalRelics(1);
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(ROOT, Rival, 7, 1).Range = (1, 4);
        m_fight.SummonsOf(Rival)[0].Life = 5;
        Hold(PIE, PIE, PIE);
        Assert.Equal([PIE, PIE, PIE], PlayCards(3));
    }

    /// <summary>The hand has room for one of the cards that the spider fetches, and two fall.</summary>
    [Fact]
    public void A_lost_card_is_less_than_two_giants()
    {
        SetRelics("TTf", "hhf");
        SetLives(Me, 30, 30, 5);
        (Me.Turn, Me.ActionPoints) = (12, 1);
        Bring(SPIDER, Me, 1, 2);
        Bring(GIANT, Rival, 6, 0).Life = 2;
        Bring(GIANT, Rival, 6, 1).Life = 2;
        Hold(BOMB, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR);
        Assert.Equal((uint)BOMB, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One giant is still two walks away, and the other relic falls anyway. Out of the pile nobody comes back soon, whole or not.</summary>
    [Fact]
    public void Who_gnaws_at_a_relic_is_got_rid_of_though_he_is_wounded()
    {
        SetRelics("TTf", "hhs");
        SetLives(Me, 5, 4, 5);
        (Me.Turn, Me.ActionPoints) = (14, 4);
        Bring(GIANT, Rival, 1, 0);
        Bring(GIANT, Rival, 2, 0);
        Bring(PENNY, Rival, 1, 1).Life = 1;
        Bring(GIANT, Rival, 7, 1);
        Hold(FAREWELL);
        Assert.Equal(new Cell(1, 1), Play()?.Aim.Cell);
    }

    /// <summary>The hook would send one of them home, but the shell strikes down all three.</summary>
    [Fact]
    public void A_dear_blow_is_for_several_who_stand_side_by_side()
    {
        SetRelics("TTT", "T-h");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Me.CostChanges.Add(new(1, 2, false, false, new AllCardsFilter()));
        for (int row = 0; row < 3; row++)
            Bring(RUNNER, Rival, 5, row);
        Hold(SHELL, HOOK);
        Assert.Equal(new Cell(5, 1), Play()?.Aim.Cell);
        Assert.Empty(m_fight.SummonsOf(Rival));
    }

    /// <summary>It would only take the ward off who comes for the last relic. A runner in his way does so, too, and the rock is left for the giant.</summary>
    [Fact]
    public void A_ward_is_left_to_whoever_meets_the_warded()
    {
        SetRelics("T--", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(RUNNER, Me, 2, 0);
        var warded = Bring(SPRINTER, Rival, 3, 0);
        warded.Life = 2;
        warded.AddProperty(SummonProperty.Aegrin);
        Bring(GIANT, Rival, 5, 1).Life = 5;
        Hold(ROCK, RUNNER);
        Assert.Equal([new Cell(1, 0), new Cell(5, 1)], PlayCells(2));
    }

    /// <summary>Where a seedling dies, the next one comes up.</summary>
    [Theory]
    [InlineData(SEEDLING, 2)]
    [InlineData(STURDY, 0)]
    public void Nobody_is_struck_down_who_comes_again(uint creature, int row)
    {
        SetRelics("hss", "hhs");
        (Me.Turn, Me.ActionPoints) = (3, 1);
        Bring(creature, Rival, 7, 0).Life = 1;
        Bring(WEAK, Rival, 3, 2);
        Hold(PIE);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>The giant waits behind somebody who has turned to stone.</summary>
    [Theory]
    [InlineData(true, 2)]
    [InlineData(false, 0)]
    public void Nobody_is_struck_who_cannot_get_to_the_last_relic(bool isStone, int row)
    {
        SetRelics("T--", "-hh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        var first = Bring(STURDY, Rival, 1, 0);
        if (isStone)
            first.AddProperty(SummonProperty.Statue);
        Bring(GIANT, Rival, 2, 0).Life = 5;
        Bring(GIANT, Rival, 6, 2).Life = 5;
        Bring(STURDY, Me, 3, 2);
        Hold(ROCK);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Two trees would fall together. The patient one would have to strike twice, and gets to the relic now.</summary>
    [Theory]
    [InlineData(TREE, true)]
    [InlineData(PATIENT, true)]
    [InlineData(WEAK, false)]
    public void Who_only_sits_is_hurt_for_whoever_stands_before_him(uint creature, bool isStruck)
    {
        SetRelics("TsT", "Thf");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(creature, Me, 7, 0);
        Bring(TREE, Rival, 8, 0);
        Hold(PIE);
        Assert.Equal(isStruck, Play() != null);
    }

    /// <summary>The juggler hits anybody, and none the sooner for the cake.</summary>
    [Theory]
    [InlineData(JUGGLER)]
    [InlineData(TREE)]
    public void Blow_does_not_seem_to_change_the_lots(uint other)
    {
        SetRelics("h-h", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(other, Me, 7, 1);
        Bring(RUNNER, Rival, 5, 0);
        Bring(WEAK, Me, 4, 0);
        Hold(CAKE);
        Assert.NotNull(Play());
    }

    /// <summary>He would need many strikes for the last relic. Nobody knows whom the doll will hit for the giant's blow, but that is no reason.</summary>
    [Fact]
    public void No_dear_blow_is_for_who_scratches_the_last_relic()
    {
        SetRelics("-T-", "hsT");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(STURDY, Rival, 4, 1);
        Bring(GIANT, Me, 4, 2);
        Bring(DOLL, Rival, 7, 2);
        Hold(SACK, GIANT);
        Assert.Equal(GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The tree stands in the row of the last relic, but it never leaves its place. The sturdy one is about to strike the giant.</summary>
    [Fact]
    public void A_great_blow_is_not_for_who_never_comes()
    {
        SetRelics("-fT", "-hh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(RUNNER, Me, 2, 2);
        Bring(TREE, Rival, 8, 2);
        Bring(STURDY, Me, 5, 1).AttackSum = 3;
        Bring(GIANT, Rival, 6, 1);
        Hold(SACK);
        Assert.Equal(new Cell(6, 1), Play()?.Aim.Cell);
    }

    /// <summary>With a wound the stag is strong enough to fell the dragon.</summary>
    [Fact]
    public void Nobody_is_made_angry_who_fells_another_for_it()
    {
        SetRelics("-Tf", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(DRAGON, Me, 2, 1).IsSick = true;
        Bring(STAG, Rival, 6, 1);
        Hold(PEA);
        Assert.Null(Play());
    }
}
