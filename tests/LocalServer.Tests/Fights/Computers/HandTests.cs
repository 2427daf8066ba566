using com.corvane.zep.data;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>What the computer makes of its hand and its points: when it draws, what it saves, and what it plays first.</summary>
public class HandTests : ComputerBench
{
    [Theory]
    [InlineData(3, 30, true)]
    [InlineData(8, 30, false)] // the hand has no room
    [InlineData(3, 5, false)] // who has no pile loses
    [InlineData(0, 5, true)] // so does who has no cards
    [InlineData(0, 4, false)] // but not with the next turn
    public void Cards_are_drawn_while_hand_and_pile_allow_it(int held, int pile, bool draws)
    {
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold([BOOK, .. Enumerable.Repeat(PIE, held)]);
        Me.ActionPoints = 10;
        Assert.Equal(draws, Play() != null);
    }

    /// <summary>With half of the pile gone and enough cards in the hand nobody needs more, unless none of them stops who strikes a true relic next.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Cards_are_drawn_against_the_loss_of_a_relic(bool isLost)
    {
        SetRelics("T-T", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 8);
        Me.Pile.RemoveRange(10, 20);
        Bring(GIANT, Rival, isLost ? 2 : 7, 0).Life = 9;
        Hold(BOOK, BOOK, BOOK, BOOK);
        Assert.Equal(isLost, Play() != null);
    }

    /// <summary>Two giants stand before the last relic. Whoever can still win before they strike does so.</summary>
    [Theory]
    [InlineData(RUNNER, BOOK)]
    [InlineData(HARE, HARE)]
    public void Cards_are_drawn_when_nothing_else_can_help(uint creature, uint card)
    {
        ShowLastRelics();
        Me.Turn = 10;
        m_fight.RelicsOf(Me)[1].Life = 2;
        m_fight.RelicsOf(Rival)[0].Life = 2;
        Bring(GIANT, Rival, 1, 1);
        Bring(GIANT, Rival, 2, 1);
        Hold(creature, BOOK);
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>The giant breaks the last relic in his second turn from now. An empty pile would end the fight as soon.</summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(9, true)]
    public void Nobody_draws_his_last_cards_before_he_must(int pile, bool draws)
    {
        ShowLastRelics();
        Me.Turn = 10;
        Me.Pile.RemoveRange(0, Me.Pile.Count - pile);
        Bring(GIANT, Rival, 8, 1);
        Bring(GIANT, Rival, 7, 1);
        Hold(BOOK, WEAK);
        Me.ActionPoints = 1;
        Assert.Equal(draws, Play()?.Card.Data.Id.Value == BOOK);
    }

    [Theory]
    [InlineData(7, 1, BOOK)]
    [InlineData(7, 7, GIANT)] // once he has come there is room for all
    [InlineData(6, 1, GIANT)]
    public void Who_can_pay_for_both_draws_first(int points, int giants, uint card)
    {
        BareRelic(life: 5);
        Bring(TREE, Rival, 2, 0);
        Hold([BOOK, .. Enumerable.Repeat(GIANT, giants)]);
        Me.ActionPoints = points;
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>The runner gets to a true relic, and something better than the weak one may stop him.</summary>
    [Fact]
    public void A_draw_comes_before_the_guard_of_a_relic_that_holds_out()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(RUNNER, Rival, 5, 0);
        Hold(WEAK, BOOK);
        Assert.Equal((uint)BOOK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>With the penny on the board all coins show heads.</summary>
    [Fact]
    public void Who_helps_a_draw_comes_before_it()
    {
        BareRelic(life: 5);
        Bring(TREE, Rival, 2, 0);
        Hold(PENNY, CHANGE);
        Me.ActionPoints = 2;
        Assert.Equal((uint)PENNY, Play()!.Value.Card.Data.Id.Value);
        Assert.Equal((uint)CHANGE, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>The leader brings a card.</summary>
    [Theory]
    [InlineData(10, 30, false)] // the hand has no room for it
    [InlineData(3, 30, true)]
    [InlineData(3, 6, false)] // the fight ends with the pile
    public void Who_brings_cards_comes_while_hand_and_pile_allow_it(int held, int pile, bool comes)
    {
        BareRelic(life: 5);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold([LEADER, .. Enumerable.Repeat(CAKE, held)]);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>Only one row is left to win in, and there he would stand before his own giant, who strikes now. Nobody understands who goes where both relics have fallen.</summary>
    [Theory]
    [InlineData(9, "hf-", 1)]
    [InlineData(3, "hf-", -1)]
    [InlineData(9, "h--", -1)]
    public void Before_cards_are_lost_somebody_stands_before_a_relic(int held, string relics, int row)
    {
        SetRelics(relics, "T--");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 3, 3);
        Bring(WEAK, Me, 1, 0);
        Bring(GIANT, Me, 2, 0);
        Bring(GIANT, Rival, 5, 0);
        Hold([.. Enumerable.Repeat(RUNNER, held)]);
        Assert.Equal(row, Play()?.Aim.Cell?.Y ?? -1);
    }

    /// <summary>The owl brings a card. Where points are left, she comes in any case.</summary>
    [Theory]
    [InlineData(30, 1, OWL)]
    [InlineData(8, 1, RUNNER)]
    [InlineData(6, 10, RUNNER, OWL)]
    [InlineData(3, 10, RUNNER, 0u)] // each further card costs a turn
    [InlineData(0, 1, OWL)] // there is nothing left to draw
    public void Who_draws_comes_last_when_the_pile_is_short(int pile, int points, params uint[] cards)
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold(OWL, RUNNER);
        Assert.Equal(cards, cards.Select(_ => Play()?.Card.Data.Id.Value ?? 0));
    }

    /// <summary>With them the pile won't last long.</summary>
    [Theory]
    [InlineData(0, OWL)]
    [InlineData(2, RUNNER)]
    public void Nobody_draws_even_more_beside_those_who_draw_in_every_turn(int clerks, uint card)
    {
        BareRelic(life: 5);
        Me.Turn = 10;
        Me.Pile.RemoveRange(9, Me.Pile.Count - 9);
        for (int i = 0; i < clerks; i++)
            Bring(CLERK, Me, 7 + i, 2);
        Hold(OWL, RUNNER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The runner will break a true relic, and who could keep him from it is dead.</summary>
    [Theory]
    [InlineData(2, 30, ENCORE)]
    [InlineData(3, 30, BOOK)]
    [InlineData(3, 4, ENCORE)] // who has no pile loses
    public void Who_needs_the_dead_draws_before_if_he_can_pay_for_all(int points, int pile, uint card)
    {
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        SetRelics("TT-", "T-f");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)TREE, Me));
        Bring(RUNNER, Rival, 4, 0);
        Hold(ENCORE, BOOK);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The sleeve would throw away a card first, and that might be the one.</summary>
    [Theory]
    [InlineData(TREE)]
    [InlineData(ENCORE)] // brings back a tree
    public void The_card_that_saves_a_relic_is_not_put_at_risk(uint card)
    {
        SetRelics("T--", "T-f");
        SetLives(Me, 2, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)TREE, Me));
        Bring(RUNNER, Rival, 4, 0);
        Hold(COAT, card, COAT, COAT, COAT, SLEEVE);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Points would lapse, and the owl is the stronger one.</summary>
    [Theory]
    [InlineData(30, OWL)]
    [InlineData(6, RUNNER)]
    public void The_last_free_cell_is_for_nobody_who_draws_when_the_pile_is_short(int pile, uint card)
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Bring(TREE, Me, 1, 1);
        Bring(TREE, Me, 1, 2);
        Hold(OWL, RUNNER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He breaks the last relic after the rival's next walk.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(6)]
    public void Who_wins_comes_also_if_he_draws_the_last_cards(int pile)
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 2;
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 4);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold(OWL);
        Assert.NotNull(Play());
    }

    /// <summary>Whoever begins a turn without a pile loses.</summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void Nobody_comes_who_draws_one_of_the_last_cards(int pile, bool comes)
    {
        SetRelics("T--", "T--");
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Hold(OWL);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The next cards may be lost.</summary>
    [Theory]
    [InlineData(8, false)]
    [InlineData(9, true)]
    public void Free_card_makes_room_in_a_full_hand(int cards, bool isThrown)
    {
        Bring(TREE, Me, 1, 1);
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 2, 0);
        Hold([.. Enumerable.Repeat(HUSH, cards)]);
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>It breaks a true relic.</summary>
    [Fact]
    public void Full_hand_does_not_keep_anybody_from_a_relic()
    {
        SetRelics("TTT", "TTf");
        SetLives(Rival, 4, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(SPRINTER, Me, 8, 0);
        Bring(SPRINTER, Me, 5, 1);
        Bring(SPRINTER, Me, 5, 2);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold([ENCORE, .. Enumerable.Repeat(RUNNER, 8)]);
        Assert.Equal(ENCORE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>One comes back for the one that goes, so that the hand stays as full as it was.</summary>
    [Theory]
    [InlineData(4, ENCORE)]
    [InlineData(8, RUNNER)]
    public void Nobody_is_brought_back_to_a_full_hand(int others, uint card)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        for (int row = 0; row < 3; row++)
            Bring(SPRINTER, Me, 5, row);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold([ENCORE, .. Enumerable.Repeat(RUNNER, others)]);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Those with three points of life each runner fells only with more strength.</summary>
    [Theory]
    [InlineData(2, RUNNER)]
    [InlineData(3, ENCORE)]
    public void Full_hand_does_not_keep_anybody_from_a_spell_that_fells_many(int life, uint card)
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (8, 1);
        for (int row = 0; row < 3; row++)
        {
            Bring(RUNNER, Me, 3, row);
            Bring(STURDY, Rival, 5, row).Life = life;
        }
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)GIANT, Me));
        Hold([ENCORE, .. Enumerable.Repeat(RUNNER, 8)]);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The one with more cards could wait for the end. The book takes three from the pile.</summary>
    [Theory]
    [InlineData(6, 20, false)]
    [InlineData(6, 5, false)]
    [InlineData(6, 3, true)]
    [InlineData(20, 30, true)]
    public void Who_has_fewer_cards_left_does_not_draw_for_spare_points(int pile, int rivals, bool draws)
    {
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        Rival.Pile.RemoveRange(rivals, Rival.Pile.Count - rivals);
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Hold(BOOK, CAKE, CAKE);
        Assert.Equal(draws, Play() != null);
    }

    /// <summary>There is nobody to bring back.</summary>
    [Theory]
    [InlineData(9, true)] // the next card would be lost
    public void What_does_nothing_only_makes_room(int others, bool isThrown)
    {
        Hold([RECALL, .. Enumerable.Repeat(GIANT, others)]);
        Me.ActionPoints = 3;
        Assert.Equal(isThrown, Play() != null);
    }

    /// <summary>Points that are left would lapse, but the reserve stays. He is too late for the last relic, and the hand is nearly full.</summary>
    [Theory]
    [InlineData(3, true)]
    [InlineData(0, false)]
    public void Reserve_is_not_for_who_does_little(int points, bool comes)
    {
        BareRelic(life: 20);
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, points, 2);
        Bring(TREE, Rival, 1, 0);
        Hold([STURDY, .. Enumerable.Repeat(GIANT, 7)]);
        Assert.Equal(comes, Play() != null);
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(0, false)]
    public void Reserve_is_not_for_a_little_strength(int points, bool isGiven)
    {
        SetRelics("-TT", "Tsh");
        SetLives(Rival, 9, 4, 4);
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, points, 2);
        Bring(SPRINTER, Me, 5, 0);
        Hold(RAGE);
        Assert.Equal(isGiven, Play() != null);
    }

    /// <summary>A creature makes room, too, even one of little use.</summary>
    [Fact]
    public void Free_card_is_thrown_away_last()
    {
        BareRelic(life: 20);
        Me.Turn = 10;
        Hold([WEAK, .. Enumerable.Repeat(SHADOW, 8)]);
        Bring(GIANT, Me, 3, 0);
        Bring(TREE, Rival, 6, 0);
        Bring(RUNNER, Rival, 5, 1);
        Me.ActionPoints = 3;
        Assert.Equal((uint)WEAK, Play()?.Card.Data.Id.Value);
        Assert.Null(Play());
    }

    [Theory]
    [InlineData(2, true)]
    [InlineData(1, false)]
    public void Creature_is_brought_back_only_when_it_can_come_at_once(int points, bool isCast)
    {
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)RUNNER, Me));
        Hold(RECALL);
        Me.ActionPoints = points;
        Assert.Equal(isCast, Play() != null);
        if (isCast)
            Assert.Equal((uint)RUNNER, Play()!.Value.Card.Data.Id.Value);
    }

    /// <summary>A weak creature may wait where others are already, but not when there is nothing else to do with the points.</summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(10, true)]
    public void Points_that_would_lapse_are_spent(int points, bool plays)
    {
        for (int row = 0; row < 3; row++)
        {
            m_fight.RelicsOf(Me)[row].Type = OvrinType.Ivory;
            Bring(RUNNER, Me, 4, row);
        }
        Hold(WEAK);
        Me.ActionPoints = points;
        Assert.Equal(plays, Play() != null);
    }

    [Theory]
    [InlineData(RUNNER, true)]
    [InlineData(HOARDER, false)]
    public void Reserve_pays_points_only_for_cards_that_leave_it_alone(uint card, bool plays)
    {
        Hold(card);
        (Me.ActionPoints, Me.Reserve) = (card == RUNNER ? 0 : 1, 1);
        Assert.Equal(plays, Play() != null);
    }

    [Fact]
    public void Reserve_is_not_spent_on_a_card_with_other_costs_that_nobody_can_pay()
    {
        Me.Reserve = 4;
        Hold(BEGGAR);
        Assert.Null(Play());
    }

    /// <summary>The only one who would grow walks where nothing is left to take.</summary>
    [Fact]
    public void Growth_waits_for_somebody_who_has_use_for_it()
    {
        SetRelics("T-T", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(WEAK, Me, 3, 0);
        Hold(SPURT);
        Assert.Null(Play());
    }

    /// <summary>They are of little use there, but the points would lapse.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(1, false)]
    public void Growth_for_several_is_better_than_a_turn_without_a_play(int points, bool isPlayed)
    {
        SetRelics("TTT", "--h");
        (Me.Turn, Me.ActionPoints, Me.TurnPoints) = (10, points, 10);
        foreach (int column in (int[])[1, 6])
            Bring(WEAK, Me, column, 0);
        Hold(SPURT, SALT, SALT);
        Assert.Equal(isPlayed, Play() != null);
    }

    /// <summary>One who comes for a false relic, where a guard would do more.</summary>
    [Fact]
    public void Free_blow_that_fells_comes_first()
    {
        m_fight.RelicsOf(Me)[2].IsRevealed = true;
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Fake;
        Bring(GIANT, Rival, 4, 2).Life = 1;
        Hold(GIANT, PEA);
        Me.ActionPoints = 10;
        Assert.Equal(PEA, Play()!.Value.Card.Data.Id.Value);
    }

    [Fact]
    public void What_takes_all_points_is_no_gift()
    {
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Fake;
        m_fight.RelicsOf(Me)[2].IsRevealed = true;
        Bring(RUNNER, Rival, 4, 2).Life = 1;
        Hold(GIANT, PYRE);
        Me.ActionPoints = 10;
        Assert.Equal(GIANT, Play()?.Card.Data.Id.Value);
    }

    [Fact]
    public void Bomb_is_thrown_before_a_creature_comes_near_it()
    {
        BareRelic(life: 5);
        Bring(ARCHER, Rival, 2, 0).Life = 8;
        Hold(GIANT, BOMB);
        Me.ActionPoints = 10;
        Assert.Equal((BOMB, GIANT), (Play()!.Value.Card.Data.Id.Value, Play()!.Value.Card.Data.Id.Value));
    }

    [Fact]
    public void Weak_ones_come_before_the_spell_that_makes_giants_of_them()
    {
        ShowLastRelics();
        m_fight.RelicsOf(Rival)[0].Life = 20;
        Bring(WEAK, Me, 4, 0);
        Hold(SPURT, WEAK);
        Me.ActionPoints = 2;
        Assert.Equal((WEAK, SPURT), (Play()!.Value.Card.Data.Id.Value, Play()!.Value.Card.Data.Id.Value));
    }

    [Fact]
    public void Creatures_come_before_strength_for_all()
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
        {
            relic.Life = 20;
            Bring(RUNNER, Me, 4, relic.Cell.Y);
        }
        (m_fight.RelicsOf(Rival)[0].Type, m_fight.RelicsOf(Rival)[2].Type, m_fight.RelicsOf(Rival)[2].IsRevealed) = (OvrinType.Ivory, OvrinType.Fake, true);
        Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Me, 1, 1);
        Hold(CHEER, GIANT);
        Me.ActionPoints = 10;
        Assert.Equal([GIANT, CHEER], PlayCards(2));
    }

    /// <summary>Nothing in the hand keeps the last relic, and it has room for one card only.</summary>
    [Fact]
    public void Who_would_lose_draws_whatever_is_lost_by_it()
    {
        BareRelic(life: 1);
        Bring(GIANT, Rival, 1, 0);
        Hold([BOOK, .. Enumerable.Repeat(GIANT, 8)]);
        Assert.Equal((uint)BOOK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The danger is two walks away, and the cards would only be lost.</summary>
    [Fact]
    public void Nobody_loses_cards_for_a_danger_that_is_far()
    {
        BareRelic(life: 5);
        (Me.Turn, Me.ActionPoints) = (5, 1);
        Bring(GIANT, Rival, 8, 0);
        Hold([BOOK, .. Enumerable.Repeat(GIANT, 8)]);
        Assert.NotEqual((uint)BOOK, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The cake and the giant cost all of them.</summary>
    [Fact]
    public void Nobody_draws_with_the_points_for_another_good_play()
    {
        BareRelic(life: 9);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        m_fight.RelicsOf(Rival)[0].IsGone = true;
        (Me.Turn, Me.ActionPoints) = (10, 8);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SNARE, Me), Me, new(4, 0));
        Bring(RUNNER, Me, 6, 2);
        Bring(RUNNER, Me, 2, 1);
        Bring(GIANT, Me, 7, 2);
        Bring(GIANT, Rival, 6, 0).Life = 3;
        Bring(GIANT, Rival, 7, 1).Life = 3;
        Hold(BOOK, CAKE, GIANT);
        Assert.Equal((uint)CAKE, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The giant costs six, the doll five and the cake, which fells a rival, two.</summary>
    [Theory]
    [InlineData(6, GIANT)]
    [InlineData(7, DOLL)]
    [InlineData(8, GIANT)]
    public void Two_good_plays_come_before_the_best_one(int points, uint card)
    {
        BareRelic(life: 9);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(HUGGER, Rival, 7, 1);
        Hold(GIANT, DOLL, CAKE);
        Assert.Equal(new[] { card, points > 6 ? CAKE : 0 }.Order(), PlayCards(2).Order());
    }

    /// <summary>The runner would leave four points.</summary>
    [Fact]
    public void Two_equal_ones_are_a_pair()
    {
        BareRelic(life: 9);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 2);
        Bring(TREE, Me, 3, 0);
        Bring(WEAK, Me, 1, 0);
        Bring(ARCHER, Rival, 7, 1);
        Bring(GIANT, Rival, 5, 0);
        Bring(GIANT, Rival, 7, 0);
        Hold(DOLL, DOLL, RUNNER);
        Assert.Equal((DOLL, DOLL), (Play()?.Card.Data.Id.Value, Play()?.Card.Data.Id.Value));
    }

    /// <summary>One place is left. With the bear in it no point would be left for the key.</summary>
    [Fact]
    public void The_last_place_leaves_points_for_the_other_one_of_a_pair()
    {
        BareRelic(life: 9);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(STURDY, Me, 1, 2);
        Bring(SPRINTER, Me, 2, 1);
        Bring(ROOT, Me, 1, 1);
        Bring(ARCHER, Rival, 8, 0);
        Bring(WEAK, Rival, 8, 1);
        Hold(BEAR, DOLL, KEY);
        Assert.Equal([KEY, DOLL], PlayCards(2).Order());
    }

    /// <summary>The pie and the salt fell the giant who comes for the last relic.</summary>
    [Fact]
    public void Blows_that_fell_together_come_before_a_pair()
    {
        BareRelic(life: 9);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Bring(WALL, Me, 3, 0);
        Bring(GIANT, Rival, 6, 0);
        Bring(RUNNER, Rival, 8, 0);
        Hold(GIANT, DOLL, SPRINTER, PIE, SALT);
        PlayOn(withRival: false);
        Assert.DoesNotContain(m_fight.SummonsOf(Rival), static s => s.Card!.Data.Id == GIANT);
    }

    /// <summary>Neither of them holds off the giant, but the owl brings a card.</summary>
    [Fact]
    public void Who_is_lost_hopes_for_a_card()
    {
        SetRelics("--T", "-TT");
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Me.Pile.RemoveRange(5, Me.Pile.Count - 5);
        Bring(GIANT, Rival, 4, 2);
        Hold(OWL, RUNNER);
        Assert.Equal((uint)OWL, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nothing else could be paid for beside the runner.</summary>
    [Fact]
    public void The_stronger_one_comes_if_points_would_lapse()
    {
        SetRelics("-fT", "Ts-");
        SetLives(Me, 5, 9, 4);
        SetLives(Rival, 9, 7, 5);
        (Me.Turn, Me.ActionPoints) = (10, 9);
        Bring(GIANT, Me, 8, 2);
        Bring(WEAK, Me, 1, 0);
        Hold(GIANT, STURDY);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The last relic falls in two turns. The points for a guard are kept, and so is the only one in the hand.</summary>
    [Theory]
    [InlineData(1, BOOK, 1, RUNNER)]
    [InlineData(2, BOOK, 1, BOOK)]
    [InlineData(2, SLEEVE, 1, RUNNER)]
    [InlineData(2, SLEEVE, 2, SLEEVE)]
    public void Who_hopes_for_a_card_can_still_play_a_guard(int points, uint draw, int guards, uint card)
    {
        SetRelics("-Tf", "sfh");
        SetLives(Me, 5, 7, 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(RUNNER, Rival, 6, 2);
        Bring(GIANT, Rival, 2, 1);
        Bring(TREE, Me, 7, 1);
        Hold([draw, .. Enumerable.Repeat(RUNNER, guards)]);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The last relic falls. Only a card from the pile could keep it, but the hand is full.</summary>
    [Theory]
    [InlineData(1, BOOK)]
    [InlineData(2, RUNNER)]
    public void Who_hopes_for_a_card_makes_room_for_it(int points, uint card)
    {
        SetRelics("T--", "T-h");
        SetLives(Me, 1, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(GIANT, Rival, 1, 0);
        Hold([BOOK, RUNNER, .. Enumerable.Repeat(GIANT, 8)]);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Whoever comes runs into the giant at once. The postman brings cards by it.</summary>
    [Theory]
    [InlineData(POSTMAN, true)]
    [InlineData(STURDY, false)]
    public void Points_that_would_lapse_are_for_who_pays_by_his_death(uint card, bool comes)
    {
        SetRelics("T--", "-T-");
        Bring(HERALD, Me, 1, 0);
        Bring(GIANT, Rival, 3, 1);
        Bring(GIANT, Rival, 3, 2);
        Hold(card);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Assert.Equal(comes, Play() != null);
    }

    [Fact]
    public void Nobody_dies_for_cards_who_takes_the_points_of_a_better_one()
    {
        SetRelics("T--", "-TT");
        Bring(HERALD, Me, 1, 0);
        Bring(GIANT, Rival, 3, 1);
        Hold(POSTMAN, GIANT);
        (Me.Turn, Me.ActionPoints) = (10, 6);
        Assert.Equal(GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The juggler may hit the rival's last relic, or anything else. Whoever comes changes what he hits.</summary>
    [Theory]
    [InlineData]
    [InlineData(RAGE)] // leaves the lots as they are
    [InlineData(CHEER)]
    [InlineData(GLASS)]
    public void Nobody_waits_for_luck_with_many_points(params uint[] others)
    {
        SetRelics("TTf", "-T-");
        SetLives(Me, 20, 20, 20);
        Bring(JUGGLER, Me, 1, 0);
        Hold([GIANT, .. others]);
        (Me.Turn, Me.ActionPoints) = (10, 10);
        Assert.Contains(GIANT, PlayCards(3));
    }

    /// <summary>The nurse finds no relic to heal by lot. That doesn't change whom the juggler hits.</summary>
    [Theory]
    [InlineData(JUGGLER)]
    [InlineData(TREE)]
    public void Lot_among_none_leaves_the_next_ones_as_they_are(uint other)
    {
        SetRelics("Tss", "fhf");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(STURDY, Rival, 8, 1);
        Bring(other, Me, 3, 2);
        Hold(NURSE);
        Assert.NotNull(Play());
    }

    /// <summary>Only the tree has armour, and nobody comes for it.</summary>
    [Fact]
    public void A_full_hand_is_no_reason_to_polish_before_a_creature_comes()
    {
        SetRelics("hhs", "--h");
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(TREE, Me, 1, 0).Armor = 1;
        Bring(GIANT, Me, 1, 2);
        Hold(POLISH, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT, STURDY, FAWN);
        Assert.IsType<SummonCardData>(Play()?.Card.Data);
    }

    /// <summary>He can pay for both, but a giant is the card that it costs.</summary>
    [Fact]
    public void What_costs_a_card_comes_after_the_good_one()
    {
        SetRelics("hhs", "hhs");
        (Me.Turn, Me.ActionPoints) = (8, 7);
        Bring(RUNNER, Rival, 5, 0);
        Hold(SLEEVE, GIANT, GIANT, GIANT, GIANT);
        Assert.Equal((uint)GIANT, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The hand is full, so that a card less does no harm.</summary>
    [Fact]
    public void Nobody_pays_for_a_blow_that_takes_nothing()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints, Me.Reserve) = (10, 5, 0);
        Bring(STURDY, Rival, 6, 0);
        Hold(BOAST, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT);
        Assert.Null(Play());
    }

    /// <summary>Who fetches somebody back keeps a full hand, and can play none of them sooner.</summary>
    [Fact]
    public void Nobody_fetches_the_dead_into_a_hand_that_is_nearly_full()
    {
        SetRelics("TTT", "hhh");
        (Me.Turn, Me.ActionPoints) = (5, 2);
        Bring(RUNNER, Rival, 6, 0);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)BEAR, Me));
        Hold(RECALL, RUNNER, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR, BEAR);
        Assert.Equal((uint)RUNNER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The points are enough for the runner or for the book.</summary>
    [Theory]
    [InlineData(1, BOOK)]
    [InlineData(7, RUNNER)]
    public void Who_holds_many_cards_plays_one_before_he_draws(int runners, uint card)
    {
        SetRelics("-Tf", "hhh");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(STURDY, Rival, 5, 1);
        Bring(RUNNER, Me, 3, 2);
        Hold(BOOK);
        for (int i = 0; i < runners; i++)
            Hold(RUNNER);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>His relic falls, and with the last card he would lose all the same.</summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void Nobody_draws_the_last_card_in_the_hope_of_help(int pile, bool isDrawn)
    {
        SetRelics("-T-", "hhh");
        (Me.Turn, Me.ActionPoints) = (20, 1);
        Me.Pile.RemoveRange(pile, Me.Pile.Count - pile);
        m_fight.RelicsOf(Me)[1].Life = 1;
        Bring(GIANT, Rival, 1, 1);
        Hold(BOOK);
        Assert.Equal(isDrawn, Play() != null);
    }

    /// <summary>In the only row that matters no place is left. The others would win him a column, but the owl takes one of his last cards.</summary>
    [Theory]
    [InlineData(KNIGHT, 5, true)]
    [InlineData(GIANT, 5, true)]
    [InlineData(OWL, 30, true)]
    [InlineData(OWL, 5, false)]
    public void Nobody_sits_on_a_full_hand_while_a_false_relic_stands(uint card, int pile, bool comes)
    {
        SetRelics("T--", "Tff");
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (10, 10, 2);
        Me.Pile.RemoveRange(0, 30 - pile);
        Bring(TREE, Me, 1, 0);
        Bring(TREE, Me, 2, 0);
        Hold(card, ROCK, ROCK, ROCK, PIE, PIE, PIE);
        Assert.Equal(comes, Play() != null);
    }

    /// <summary>The cooker is for somebody beside it who stays, and nobody does. With ten cards, or nine and the runner who comes back from the relic that he breaks, the next one is lost.</summary>
    [Theory]
    [InlineData(9, 2, 3, true)]
    [InlineData(8, 2, 3, false)]
    [InlineData(8, 2, 2, true)]
    [InlineData(9, 0, 3, false)] // no point is left
    public void Something_harmless_makes_room_for_the_next_card(int others, int points, int life, bool isLaid)
    {
        SetRelics("--T", "TT-");
        SetLives(Rival, life, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, points);
        Bring(RUNNER, Me, 8, 0);
        Hold([COOKER, .. Enumerable.Repeat(GIANT, others)]);
        Assert.Equal(isLaid, Play() != null);
    }

    /// <summary>One point more or less than the next turn can pay for makes no difference.</summary>
    [Theory]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void Nobody_stays_in_the_hand_only_to_keep_it_large(int others)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints, Me.TurnPoints) = (12, 1, 10);
        Hold([STURDY, .. Enumerable.Repeat(CAKE, others)]);
        Assert.Equal(STURDY, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The postman is about to fall, and brings two cards then.</summary>
    [Theory]
    [InlineData(POSTMAN, true)]
    [InlineData(STURDY, false)]
    public void Something_harmless_makes_room_for_cards_that_others_bring(uint card, bool isLaid)
    {
        SetRelics("--T", "TT-");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(card, Me, 4, 0);
        Bring(GIANT, Rival, 5, 0);
        Hold([COOKER, .. Enumerable.Repeat(GIANT, 7)]);
        Assert.Equal(isLaid, Play() != null);
    }

    /// <summary>A spring may still help somebody on his way to the last relic, but none where a rival would step on it first. The tree never does.</summary>
    [Theory]
    [InlineData(TREE, 1)]
    [InlineData(STURDY, 0)]
    public void What_makes_room_lies_where_it_may_be_of_use(uint rival, int row)
    {
        SetRelics("--T", "-T-");
        Me.Turn = 10;
        Bring(rival, Rival, 8, 1);
        Hold([SPRING, .. Enumerable.Repeat(GIANT, 9)]);
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    /// <summary>Those whom it brings do little there, but ten points would lapse.</summary>
    [Fact]
    public void Many_points_bring_somebody_at_least()
    {
        SetRelics("-T-", "T--");
        (Me.Turn, Me.ActionPoints, Me.TurnPoints) = (13, 10, 10);
        Bring(TREE, Me, 3, 0);
        Bring(TREE, Me, 3, 1);
        Bring(GIANT, Rival, 5, 0);
        Hold(SOWER);
        Assert.Equal(SOWER, Play()?.Card.Data.Id.Value);
    }

    /// <summary>The drum makes rivals stronger, too.</summary>
    [Theory]
    [InlineData("TTf", 2)]
    [InlineData("TTT", -1)]
    public void What_makes_room_lies_before_no_true_relic(string relics, int row)
    {
        SetRelics(relics, "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 3);
        Hold([.. Enumerable.Repeat(DRUM, 10)]);
        Assert.Equal(row, Play()?.Aim.Cell?.Y ?? -1);
    }

    /// <summary>The hole would send the giant back to the hand.</summary>
    [Fact]
    public void What_brings_a_card_makes_no_room()
    {
        SetRelics("hhs", "-h-");
        (Me.Turn, Me.ActionPoints) = (10, 1);
        Bring(GIANT, Me, 5, 0);
        Hold([.. Enumerable.Repeat(HOLE, 9)]);
        Assert.Null(Play());
    }

    /// <summary>The shadow takes six points of attack, and he has one.</summary>
    [Theory]
    [InlineData(8, false)]
    [InlineData(9, true)]
    public void Shadow_falls_on_the_meek_only_to_make_room(int cards, bool isCast)
    {
        SetRelics("TTf", "TTf");
        (Me.Turn, Me.ActionPoints) = (10, 2);
        Bring(STURDY, Rival, 2, 0);
        Hold([.. Enumerable.Repeat(SHADOW, cards)]);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>With the sturdy one alone the relic holds out. Against the giant only a new card may help, and there are points for it.</summary>
    [Theory]
    [InlineData(STURDY, CAKE)]
    [InlineData(GIANT, OWL)]
    public void Who_shoots_is_struck_first_only_if_that_keeps_the_last_relic(uint other, uint card)
    {
        SetRelics("T--", "hsh");
        SetLives(Me, 3, 5, 5);
        (Me.Turn, Me.ActionPoints) = (10, 4);
        Bring(SLINGER, Rival, 1, 0);
        Bring(other, Rival, 2, 0);
        Hold(CAKE, OWL);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>He knows what lies in his graveyard.</summary>
    [Theory]
    [InlineData(PEA, false)]
    [InlineData(GIANT, true)]
    public void Only_good_cards_are_brought_back(uint card, bool isCast)
    {
        SetRelics("TTf", "hhs");
        (Me.Turn, Me.ActionPoints) = (3, 2);
        Me.Graveyard.Add(m_fight.MakeCard((CardDataId)card, Me));
        Hold(SIEVE);
        Assert.Equal(isCast, Play() != null);
    }

    /// <summary>There are many in the hand, but none that stops the giant.</summary>
    [Theory]
    [InlineData(true, BOOK)]
    [InlineData(false, GIANT)]
    public void New_cards_come_first_when_a_relic_falls(bool isLost, uint card)
    {
        SetRelics("TT-", "hhs");
        (Me.Turn, Me.ActionPoints) = (10, 7);
        Bring(GIANT, Rival, isLost ? 1 : 7, 0);
        Hold(BOOK, GIANT, GIANT, GIANT, GIANT, GIANT, GIANT);
        Assert.Equal(card, Play()?.Card.Data.Id.Value);
    }

    /// <summary>Nothing is left in the other rows, but the owl brings a card. The leader does so, too, and would die on the thorns.</summary>
    [Theory]
    [InlineData(OWL, 0, true)]
    [InlineData(STURDY, 0, false)]
    [InlineData(OWL, GRIM_TRAP, false)]
    [InlineData(LEADER, THORNS, false)]
    public void Who_brings_a_card_comes_anywhere_rather_than_nobody(uint card, uint area, bool comes)
    {
        SetRelics("T--", "T--");
        (Me.Turn, Me.TurnPoints, Me.ActionPoints) = (10, 10, 10);
        Bring(TREE, Me, 1, 0);
        var side = area == THORNS ? Me : Rival;
        for (int row = 1; row < 3 && area > 0; row++)
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)area, side), side, new(1, row));
        Hold(card);
        Assert.Equal(comes, Play() != null);
    }
}
