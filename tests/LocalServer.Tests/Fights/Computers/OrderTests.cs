using com.corvane.zep.data;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>Which one of two cards the computer plays first if it can pay for both.</summary>
public class OrderTests : ComputerBench
{
    /// <summary>The giant needs the reserve, and so does the cheer after him.</summary>
    [Fact]
    public void Strength_for_all_waits_for_who_comes_by_the_reserve()
    {
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 6, 2);
        for (int row = 0; row < 3; row++)
            Bring(RUNNER, Me, 2, row);
        Hold(CHEER, GIANT);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The penny's coins show heads, and the usher lets others arrive further ahead.</summary>
    [Theory]
    [InlineData(BANDIT, PENNY)]
    [InlineData(SPRINTER, USHER)]
    public void Who_helps_others_comes_before_them(uint other, uint helper)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Hold(other, helper);
        Assert.Equal(helper, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He pulls on whoever comes after him.</summary>
    [Fact]
    public void Usher_comes_before_others()
    {
        SetRelics("-Tf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(RUNNER, Me, 3, 0);
        Hold(WALL, RUNNER, USHER);
        Assert.Equal([USHER, RUNNER], PlayCards(2));
    }

    /// <summary>It makes those stronger who guard the last relic, but also who comes then.</summary>
    [Fact]
    public void Strength_for_all_waits_for_another_guard()
    {
        SetRelics("ffT", "-TT");
        SetLives(Rival, 9, 9, 9);
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 3, 1);
        Bring(WEAK, Me, 3, 2);
        Bring(ARCHER, Rival, 5, 2);
        Hold(CHEER, RUNNER);
        Assert.Equal([RUNNER, CHEER], PlayCards(2));
    }

    [Fact]
    public void Armour_is_doubled_last()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        for (int row = 0; row < 3; row++)
        {
            Bring(STURDY, Me, 4, row).Armor = 3;
            Bring(STURDY, Rival, 6, row);
        }
        Hold(POLISH, PLATES);
        Assert.Equal((uint)PLATES, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Both go to the third row, and the giant would have to wait there.</summary>
    [Theory]
    [InlineData(7, SPRINTER)]
    [InlineData(6, GIANT)]
    public void Who_strikes_at_once_stands_before_who_has_to_wait(int points, uint card)
    {
        SetRelics("TTf", "-fh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, points, 2);
        Hold(GIANT, SPRINTER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The sprinter would fall to the tree for nothing.</summary>
    [Fact]
    public void Nobody_is_sent_ahead_only_to_fall()
    {
        SetRelics("Tff", "hsh");
        SetLives(Me, 3, 3, 9);
        SetLives(Rival, 4, 2, 6);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 8, 2);
        Bring(STURDY, Me, 3, 0);
        Bring(TREE, Rival, 7, 0);
        Hold(GIANT, SPRINTER);
        Assert.Equal([0, 2], PlayRows(2));
    }

    /// <summary>What the hatcher brings fills the first column.</summary>
    [Fact]
    public void Nobody_comes_first_who_leaves_no_room_for_the_other()
    {
        SetRelics("fTT", "h-h");
        SetLives(Me, 3, 2, 4);
        SetLives(Rival, 2, 9, 3);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 2);
        Bring(STURDY, Me, 2, 1);
        Bring(GIANT, Me, 2, 2);
        Hold(HATCHER, BELL);
        Assert.Equal((uint)BELL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The bell lets both runners walk at once.</summary>
    [Fact]
    public void Who_walks_comes_before_the_bell()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Me, 3, 0);
        Hold(BELL, RUNNER);
        Assert.Equal((uint)RUNNER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The tree wouldn't walk anyway.</summary>
    [Fact]
    public void Who_never_walks_does_not_come_before_the_bell()
    {
        SetRelics("-Tf", "hhh");
        SetLives(Me, 2, 4, 4);
        SetLives(Rival, 9, 5, 3);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 3);
        Bring(RUNNER, Me, 5, 0);
        Bring(BANNER, Me, 2, 0);
        Bring(LEAPER, Me, 3, 2);
        Hold(TREE, PENNY, BELL, BELL);
        Assert.Equal(0, PlayOn(withRival: false));
    }

    /// <summary>It would do something, but he can't pay for all.</summary>
    [Fact]
    public void Strength_for_all_does_not_wait_for_a_bomb()
    {
        SetRelics("-Tf", "hff");
        SetLives(Me, 1, 8, 1);
        SetLives(Rival, 3, 6, 4);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(STURDY, Me, 4, 0);
        Bring(RUNNER, Rival, 7, 0);
        Hold(CHEER, CHEER, BOMB);
        Assert.Equal((uint)CHEER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He would leave the relic before which he has just come.</summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void No_bell_rings_for_a_new_guard(bool isNew, bool rings)
    {
        SetRelics("TTf", "-hh");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(STURDY, Me, 1, 0).IsSick = isNew;
        Bring(WEAK, Rival, 8, 0);
        Hold(BELL);
        Assert.Equal(rings, Play() != null);
    }

    /// <summary>He has only just come, too, but has more to do than to leave his relic.</summary>
    [Fact]
    public void The_bell_rings_for_a_new_guard_who_strikes_somebody_down()
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 5);
        Bring(GIANT, Me, 2, 0).IsSick = true;
        Bring(LEAPER, Rival, 4, 0);
        Hold(BELL);
        Assert.NotNull(Play());
    }

    /// <summary>The shell fells the giant, and leaves the bull his way.</summary>
    [Fact]
    public void A_blow_that_comes_first_is_not_given_up_for_a_guard()
    {
        SetRelics("TTT", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (5, 6, 3);
        SetLives(Me, 1, 5, 5);
        Bring(WEAK, Me, 2, 0);
        Bring(GIANT, Rival, 7, 1).Life = 2;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(1, 0));
        Hold(SHELL, BULL);
        Assert.Equal((uint)SHELL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>With three more cards his hand would be full, but the coins may fall badly otherwise.</summary>
    [Fact]
    public void Who_turns_the_coins_comes_before_who_throws_them()
    {
        SetRelics("T-f", "ThT");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (5, 4, 3);
        SetLives(Me, 3, 4, 3);
        Bring(WALL, Me, 7, 1).Life = 2;
        Bring(ARCHER, Me, 8, 0);
        Bring(SPRINTER, Me, 5, 0);
        Hold(PENNY, BANDIT, ROCK, ROCK, ROCK, ROCK, ROCK, ROCK);
        Assert.Equal((uint)PENNY, Play()?.Card.Data.Id.Value);
    }

    /// <summary>All weak ones become giants, also one who has only just come.</summary>
    [Fact]
    public void Everybody_is_there_before_all_become_giants()
    {
        SetRelics("sTT", "TTh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (5, 4, 3);
        SetLives(Me, 1, 3, 1);
        Bring(WEAK, Me, 7, 0);
        Bring(GIANT, Me, 3, 1);
        Bring(WEAK, Me, 5, 2);
        var giant = Bring(GIANT, Rival, 1, 0);
        (giant.Life, giant.Armor) = (2, 3);
        Hold(SPURT, WEAK, CHEER);
        Assert.Equal((uint)WEAK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He can pay for both.</summary>
    [Fact]
    public void A_known_true_relic_falls_before_a_guard_comes()
    {
        SetRelics("Tff", "fTT");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Bring(SPRINTER, Me, 6, 2);
        Hold(GIANT, KEY);
        Assert.Equal([KEY, GIANT], PlayCards(2));
    }

    /// <summary>He would stand in the way of the only one who could use it.</summary>
    [Fact]
    public void Strength_for_all_is_not_for_who_is_shut_in()
    {
        SetRelics("T--", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 4);
        Bring(PENNY, Me, 3, 0);
        Bring(STURDY, Me, 2, 0);
        Bring(GIANT, Rival, 5, 0);
        Bring(STURDY, Rival, 6, 0);
        Hold(RUNNER, ENCORE);
        Play();
        Play();
        Assert.True(m_fight.IsFree(new(4, 0)));
    }

    /// <summary>Whoever is there by then sets off as it arrives.</summary>
    [Fact]
    public void Who_sends_others_off_comes_after_them()
    {
        SetRelics("-T-", "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 2, 3);
        Bring(GIANT, Me, 6, 1);
        Bring(PROMPTER, Rival, 7, 0);
        Hold(BELL, STURDY);
        Assert.Equal([STURDY, BELL], PlayCards(2));
    }

    /// <summary>They only need its blows, not its strength.</summary>
    [Fact]
    public void What_hurts_everybody_comes_before_the_first_of_his_own()
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.ActionPoints) = (6, 3);
        for (int row = 0; row < 3; row++)
            Bring(RUNNER, Rival, row + 2, row).Life = 1;
        Hold(STURDY, BELLOWS);
        Assert.Equal([BELLOWS, STURDY], PlayCards(2));
    }

    /// <summary>Only all of them together strike both down, and who is there already would fall with them.</summary>
    [Fact]
    public void Blows_at_everybody_are_thrown_together_before_somebody_comes()
    {
        SetRelics("T--", "hsh");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 7, 2);
        Bring(HERMIT, Rival, 7, 0);
        Bring(HERMIT, Rival, 8, 0);
        Hold(RUNNER, RUNNER, BELLOWS, BELLOWS, PIE);
        Assert.Equal([PIE, BELLOWS, BELLOWS, RUNNER, RUNNER], PlayCards(5));
    }

    /// <summary>He hurts another one as he comes, and who is there already has armour.</summary>
    [Fact]
    public void Who_hurts_his_own_comes_before_those_without_armour()
    {
        SetRelics("TTs", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(STURDY, Me, 4, 0).Armor = 2;
        Hold(GIANT, HUGGER);
        Assert.Equal([HUGGER, GIANT], PlayCards(2));
    }

    /// <summary>The bookie gets stronger by every die.</summary>
    [Fact]
    public void Who_gains_by_dice_comes_before_they_are_thrown()
    {
        SetRelics("TTs", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(GIANT, Rival, 8, 0).Life = 5;
        Hold(DICE, DICE, BOOKIE);
        Assert.Equal([BOOKIE, DICE, DICE], PlayCards(3));
    }

    /// <summary>The young of the hatcher fill all places.</summary>
    [Fact]
    public void Who_brings_others_along_comes_after_whoever_needs_a_place()
    {
        SetRelics("TTf", "T-f");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Hold(HATCHER, SPIDER, HUSH);
        Assert.Equal([SPIDER, HATCHER], PlayCards(2));
    }

    /// <summary>The prompter strengthens one of those who are there already, and may also come alone.</summary>
    [Fact]
    public void Who_helps_another_as_he_comes_waits_for_him()
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Hold(PROMPTER, RUNNER);
        Me.Hand[0].Data.CanCastWithNoSecondaryTarget = true;
        Assert.Equal([RUNNER, PROMPTER], PlayCards(2));
    }

    /// <summary>The giant strikes down the other one by it, and falls without it. Wherever the bells come, the runner breaks a relic.</summary>
    [Fact]
    public void Strength_comes_before_who_sends_its_owner_off()
    {
        SetRelics("-T-", "TTf");
        SetLives(Rival, 1, 2, 5);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 6, 4);
        Bring(GIANT, Me, 7, 0).Life = 3;
        Bring(GIANT, Rival, 8, 0).Life = 7;
        Bring(RUNNER, Me, 2, 1);
        Hold(RAGE, BELL, GONG);
        Assert.Equal(RAGE, Play()?.Card.Data.Id.Value);
    }
}
