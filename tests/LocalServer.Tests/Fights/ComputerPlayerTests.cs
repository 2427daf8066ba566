using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights;

public class ComputerPlayerTests
{
    private const int FIGHTS = 40;

    private const uint RUNNER = 101, STURDY = 102, WEAK = 103, WALL = 104, ROOT = 105, PROMPTER = 106, LEADER = 107, PIE = 108, RAGE = 109, THORNS = 110, GIANT = 111,
        MILD_TRAP = 112, GRIM_TRAP = 113, HOARDER = 114, BOMB = 115, CAKE = 116, GLASS = 117, PEA = 118, TREE = 119, KEY = 120, TREASURE = 121, HOLE = 122,
        BOOK = 123, SPRING = 124, SHADOW = 125, GUST = 126, HUSH = 127, HARE = 128, CHEER = 129, ARCHER = 130, HUGGER = 131, SPRINTER = 132, RECALL = 133, GUARDIAN = 134, BEAR = 135, TYRANT = 136, SALT = 137, ENCORE = 138, SPURT = 139, DOLL = 140, SAVER = 141, SLEEVE = 142, PYRE = 143, BEGGAR = 144, SNARE = 145, BUSH = 146, DRUM = 147, HAIL = 148, SENTRY = 149, BANNER = 150;

    private readonly Fight m_fight;

    /// <summary>A board of three rows in the first player's turn, with 1 action point; one relic of each side is true.</summary>
    public ComputerPlayerTests()
    {
        var box = new CardBox();
        box.AddSummon(RUNNER, cost: 1, attack: 2, life: 2, movement: 4);
        box.AddSummon(STURDY, cost: 1, attack: 1, life: 3, movement: 4);
        box.AddSummon(WEAK, cost: 1, attack: 1, life: 1, movement: 2);
        box.AddSummon(WALL, cost: 1, attack: 0, life: 7, movement: 4).Properties = [SummonProperty.DontStrike];
        box.AddSummon(ROOT, cost: 1, attack: 2, life: 2, movement: 4).Properties = [SummonProperty.Rooted];
        box.AddSummon(TREE, cost: 1, attack: 3, life: 5, movement: 4).Properties = [SummonProperty.Rooted];
        box.AddSummon(PROMPTER, cost: 1, attack: 1, life: 3, movement: 4, "[{'When': 'Played', 'Do': 'Attack', 'Value': 2}]").SecondaryTarget = [CastTarget.AlliedSummon];
        box.AddSummon(LEADER, cost: 1, attack: 1, life: 1, movement: 1,
            "[{'When': 'Always', 'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 1, 'Until': 'Source'}, {'When': 'Arrives', 'Do': 'Draw'}]");
        box.AddDamageSpell(PIE, cost: 1, damage: 2);
        box.AddDamageSpell(CAKE, cost: 2, damage: 7);
        box.AddDamageSpell(PEA, cost: 0, damage: 1);
        box.Add(new SpellCardData { Id = SALT, CostAP = 1, CastTarget = CastTarget.OpponentWoundedSummon, Effects = [new DamageData(new ConstIntegerValue(5))] });
        box.Add(new SpellCardData { Id = GLASS, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Range', 'Value': 3}]");
        box.Add(new SpellCardData { Id = BOMB, CostAP = 1, CastTarget = CastTarget.AnySummon, Effects = [new DamageData(new ConstIntegerValue(2))] },
            "[{'On': ['CellsAroundFilterData'], 'Do': 'Damage', 'Value': 2}]");
        box.Add(new SpellCardData { Id = RAGE, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Attack', 'Value': 1}]");
        box.Add(new SpellCardData { Id = KEY, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Movement', 'Value': 3}, {'Do': 'Attack', 'Value': 2}]");
        box.Add(new AoeCardData { Id = THORNS, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false, Effects = [new DamageData(new ConstIntegerValue(2))] });
        box.Add(new AoeCardData { Id = TREASURE, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Loot, AutoRemoval = true }, "[{'When': 'Entered', 'On': ['PlayerFilterData'], 'Do': 'Reserve', 'Value': 2}]");
        box.Add(new SpellCardData { Id = HOLE, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Recall'}, {'On': ['PlayerFilterData'], 'Do': 'Reserve', 'Value': 9}]");
        box.Add(new SpellCardData { Id = BOOK, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'Do': 'Draw', 'Value': 3}]");
        box.Add(new AoeCardData { Id = SPRING, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false }, "[{'When': 'Entered', 'Do': 'Pull', 'Value': 3}]");
        box.Add(new SpellCardData { Id = SHADOW, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Attack', 'Value': -6, 'Until': 'NextTurn'}]");
        box.Add(new SpellCardData { Id = GUST, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Push'}]");
        box.Add(new SpellCardData { Id = HUSH, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Silence'}]");
        box.AddSummon(HARE, cost: 1, attack: 3, life: 1, movement: 7, "[{'When': 'TurnEnds', 'Do': 'Recall'}]").Properties = [SummonProperty.NoSummoningSickness];
        box.AddSummon(ARCHER, cost: 1, attack: 5, life: 5, movement: 1).Effects = [new ShooterRangeData { RangeMin = new ConstIntegerValue(1), RangeMax = new ConstIntegerValue(7) }];
        box.Add(new SpellCardData { Id = CHEER, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 3}]");
        box.AddSummon(HUGGER, cost: 1, attack: 6, life: 6, movement: 4, "[{'When': 'Arrives', 'On': ['SideFilterData', 'NotCasterFilterData', 'RandomSelectionFilterData'], 'Do': 'Damage', 'Value': 1}]");
        box.AddSummon(SPRINTER, cost: 1, attack: 3, life: 3, movement: 4).Properties = [SummonProperty.NoSummoningSickness];
        box.Add(new SpellCardData { Id = RECALL, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SummonCardsFilter'], 'Do': 'Return', 'Value': 1}]");
        box.Add(new SpellCardData { Id = ENCORE, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 1}, {'On': ['SummonCardsFilter'], 'Do': 'Return', 'Value': 1}]");
        box.Add(new SpellCardData { Id = SPURT, CostAP = 1, CastTarget = CastTarget.AlliedGod }, """
            [{'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.SpecificSummonFilterData', 'SummonCardId': 103}],
              'Do': 'Transform', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 111}}]
            """);
        box.AddSummon(DOLL, cost: 5, attack: 3, life: 6, movement: 4, """
            [{'When': 'Wounded', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, 'RandomSelectionFilterData'],
              'Do': 'Damage', 'Value': {'$type': 'com.corvane.zep.data.EffectHolderLastDamageReceived'}}]
            """);
        box.AddSummon(GUARDIAN, cost: 1, attack: 1, life: 2, movement: 4, "[{'When': 'Played', 'Do': 'Guard', 'Until': 'Source'}]").SecondaryTarget = [CastTarget.AlliedSummon];
        box.AddSummon(BEAR, cost: 6, attack: 9, life: 9, movement: 4, """
            [{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.CellsAroundFilterData', 'Center': true, 'Front': false, 'Behind': false, 'Sides': false},
                {'$type': 'com.corvane.zep.data.WoundsFilterData', 'Value': 1}],
              'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 18}, 'Until': 'Source'}]
            """);
        box.AddSummon(TYRANT, cost: 6, attack: 4, life: 6, movement: 3, "[{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, 'OnSameRowFilterData'], 'Do': 'Attack', 'Value': -3, 'Until': 'Source'}]");
        box.AddSummon(GIANT, cost: 6, attack: 6, life: 6, movement: 4);
        box.AddSummon(HOARDER, cost: 2, attack: 2, life: 2, movement: 4).SecondaryCosts = [new ApReserveCost { Quantity = 1 }];
        foreach (var (trap, damage) in new[] { (MILD_TRAP, 0), (GRIM_TRAP, 9) })
            box.Add(new AoeCardData { Id = trap, CostAP = damage, AoeType = AoeType.Trap, AutoRemoval = true, Effects = [new DamageData(new ConstIntegerValue(damage))] });
        var sentry = box.AddSummon(SENTRY, cost: 1, attack: 5, life: 5, movement: 1);
        (sentry.Properties, sentry.Effects) = ([SummonProperty.Rooted], [new ShooterRangeData { RangeMin = new ConstIntegerValue(1), RangeMax = new ConstIntegerValue(7) }]);
        box.AddSummon(BANNER, cost: 1, attack: 0, life: 5, movement: 1, "[{'When': 'Always', 'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 2, 'Until': 'Source'}]").Properties = [SummonProperty.Rooted];
        box.Add(new SpellCardData { Id = HAIL, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'Damage', 'Value': 2}]");
        box.Add(new AoeCardData { Id = SNARE, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Trap, AutoRemoval = true, Effects = [new DamageData(new ConstIntegerValue(3))] });
        box.Add(new AoeCardData { Id = BUSH, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Bush });
        box.Add(new AoeCardData { Id = DRUM, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false }, "[{'When': 'Entered', 'Do': 'Attack', 'Value': 2}]");
        box.Add(new SpellCardData { Id = SLEEVE, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'Do': 'Discard'}, {'Do': 'Draw', 'Value': 3}]");
        box.Add(new SpellCardData { Id = PYRE, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(1))], SecondaryCosts = [new AllAPConsumption()] });
        box.AddSummon(BEGGAR, cost: 3, attack: 9, life: 9, movement: 4).SecondaryCosts = [new CardCost { From = CardLocation.OwnGraveyard, To = CardLocation.Nowhere, Quantity = 3 }];
        box.AddSummon(SAVER, cost: 5, attack: 4, life: 2, movement: 4,
            "[{'When': 'Always', 'Do': 'Attack', 'Value': {'$type': 'com.corvane.zep.data.NumberOfAPInReserveValue', 'ValuePerAP': 1}, 'Until': 'Source'}]");
        m_fight = new(new() { Rows = 3 }, box.Cards, new(1), new(0), new(1));
        m_fight.Current = Me;
        Me.ActionPoints = 1;
        foreach (var player in m_fight.Players)
            player.Pile.AddRange(Enumerable.Range(0, 30).Select(_ => m_fight.MakeCard((CardDataId)WEAK, player)));
    }

    private FightPlayer Me => m_fight.Players[0];
    private FightPlayer Rival => m_fight.Players[1];

    [Fact]
    public void Own_creatures_stay_away_from_own_thorns()
    {
        foreach (var cell in new Cell[] { new(1, 0), new(1, 2), new(6, 1) })
            m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, cell);
        Hold(RUNNER, STURDY);
        Me.ActionPoints = 10;
        while (Play() is { } idea)
            Assert.Equal((uint)STURDY, idea.Card.Data.Id.Value);
        Assert.Equal((1, 0), (Me.Hand.Count, Me.Mishaps));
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

    [Theory]
    [InlineData(RUNNER, true)]
    [InlineData(WALL, false)]
    public void Only_who_strikes_learns_to_shoot(uint creature, bool learns)
    {
        Bring(creature, Me, 4, 1);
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

    /// <summary>A tyrant takes the attack of all who come to his row. One is enough to keep him off.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    public void Nobody_joins_others_where_he_would_have_no_attack(int others, int row)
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

    /// <summary>There is no other place, and a false relic that falls brings more.</summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(3, false)]
    public void False_relics_are_broken_for_the_columns_that_they_bring(int columns, bool comes)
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
        Me.ActionPoints = 10;
        Assert.Equal(comes ? 2 : null, Play()?.Aim.Cell!.Value.Y);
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

    /// <summary>The last relics of both are in the first row.</summary>
    [Theory]
    [InlineData(5, true)]
    [InlineData(8, false)]
    public void Wall_blocks_the_way_to_victory_only_while_a_rival_is_near(int column, bool comes)
    {
        BareRelic(life: 5);
        ShowRivalRelics(0);
        Bring(RUNNER, Rival, column, 0);
        Hold(WALL);
        Assert.Equal(comes, Play()?.Aim.Cell!.Value.Y == 0);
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

    /// <summary>A relic that may be true is for who can break it.</summary>
    [Theory]
    [InlineData(OvrinType.Ivory, false, null)]
    [InlineData(OvrinType.Ivory, true, 1)]
    [InlineData(OvrinType.Fake, true, null)]
    public void Wall_is_only_for_a_true_relic_in_a_row_that_nobody_wants_to_win(OvrinType own, bool isKnown, int? row)
    {
        (m_fight.RelicsOf(Me)[1].Type, m_fight.RelicsOf(Me)[1].IsRevealed) = (own, true);
        (m_fight.RelicsOf(Rival)[1].Type, m_fight.RelicsOf(Rival)[1].IsRevealed) = (OvrinType.Fake, isKnown);
        Bring(RUNNER, Rival, 8, 1);
        Hold(WALL);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()?.Aim.Cell!.Value.Y);
    }

    /// <summary>A rival comes in the second row. At first it counts for nothing which own relic is true.</summary>
    [Theory]
    [InlineData(2, 1)]
    [InlineData(9, 2)]
    public void Guards_tell_nobody_in_the_first_turns_which_relics_are_true(int turn, int places)
    {
        Me.Turn = turn;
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
        Assert.Equal(places, chosen.Count);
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

    /// <summary>All of them will only stand there, since nobody comes.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void One_wall_is_enough_where_nobody_comes(int guards, bool comes)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 0 ? OvrinType.Fake : OvrinType.Ivory, true, relic.Cell.Y == 0);
        if (guards > 0)
            Bring(RUNNER, Me, 3, 0);
        Hold(WALL);
        Assert.Equal(comes, Play() != null);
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

    /// <summary>The tree would do, if the rival had no cards.</summary>
    [Fact]
    public void Last_relic_gets_a_second_guard_while_rivals_come_for_it()
    {
        BareRelic(life: 5);
        Bring(TREE, Me, 2, 0);
        Bring(STURDY, Rival, 3, 0);
        Bring(RUNNER, Rival, 4, 0);
        Bring(WEAK, Rival, 2, 1);
        Hold(RUNNER);
        Assert.Equal(0, Play()!.Value.Aim.Cell!.Value.Y);
    }

    /// <summary>Not even where the own runner would get there first, if nothing came between.</summary>
    [Fact]
    public void No_treasure_is_laid_in_a_rivals_row()
    {
        Bring(RUNNER, Me, 1, 1).IsSick = false;
        Bring(RUNNER, Rival, 8, 1);
        Hold(TREASURE);
        Assert.NotEqual(1, Play()?.Aim.Cell!.Value.Y);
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

    [Theory]
    [InlineData(RUNNER, 2, 1, 1, true)]
    [InlineData(RUNNER, 2, 1, 0, false)] // he is whole
    [InlineData(RUNNER, 2, 0, 1, false)] // he guards
    [InlineData(RUNNER, 8, 1, 1, false)] // he strikes a relic
    [InlineData(WALL, 8, 1, 4, true)]
    public void Only_who_is_wounded_and_not_needed_is_called_back(uint card, int column, int row, int wounds, bool isCalled)
    {
        BareRelic(life: 20);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        ShowRivalRelics(2);
        Bring(WALL, Rival, 8, 0);
        Bring(card, Me, column, row).Life -= wounds;
        Hold(HOLE);
        Assert.Equal(isCalled, Play() != null);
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

    /// <summary>The row has another cell. Nobody but him would step on them.</summary>
    [Fact]
    public void Nobody_is_put_on_thorns()
    {
        ShowLastRelics();
        Me.SpawnColumns = 3;
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)THORNS, Me), Me, new(3, 0));
        Bring(SPRINTER, Rival, 4, 0);
        Hold(GIANT);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(3, 0), Play()?.Aim.Cell);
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

    /// <summary>It counts for more than the life that is lost.</summary>
    [Fact]
    public void Thorns_are_not_laid_before_own_feet()
    {
        Bring(STURDY, Me, 4, 0);
        Hold(THORNS);
        var foresight = new ComputerForesight(m_fight, Me);
        Assert.True(Lay(1) - Lay(0) > 3);

        double Lay(int row) => foresight.Of(new(Me.Hand[0], new(new Cell(5, row)), null, false)).Worth;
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

    /// <summary>It has five points of life, so that nothing is lost yet.</summary>
    [Fact]
    public void Last_relic_is_defended_even_by_who_slips()
    {
        foreach (var relic in m_fight.RelicsOf(Me))
            (relic.Type, relic.IsRevealed) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true);
        Bring(RUNNER, Rival, 5, 1);
        Hold(RUNNER);
        for (ulong seed = 1; seed <= 20; seed++)
            Assert.Equal(1, new ComputerPlayer(m_fight, Me, new(seed)).Choose(slips: 100)!.Value.Aim.Cell!.Value.Y);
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

    [Theory]
    [InlineData(RUNNER, true)]
    [InlineData(HOARDER, false)]
    public void Reserve_pays_points_only_for_cards_that_leave_it_alone(uint card, bool plays)
    {
        Hold(card);
        (Me.ActionPoints, Me.Reserve) = (card == RUNNER ? 0 : 1, 1);
        Assert.Equal(plays, Play() != null);
    }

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

    /// <summary>The leader brings a card, for which the hand has no room.</summary>
    [Theory]
    [InlineData(10, false)]
    [InlineData(3, true)]
    public void Who_brings_cards_waits_until_there_is_room(int held, bool comes)
    {
        BareRelic(life: 5);
        Hold([LEADER, .. Enumerable.Repeat(CAKE, held)]);
        Assert.Equal(comes, Play() != null);
    }

    [Theory]
    [InlineData(7, BOOK)]
    [InlineData(6, GIANT)]
    public void Who_can_pay_for_both_draws_first(int points, uint card)
    {
        BareRelic(life: 5);
        Bring(TREE, Rival, 2, 0);
        Hold(GIANT, BOOK);
        Me.ActionPoints = points;
        Assert.Equal(card, Play()!.Value.Card.Data.Id.Value);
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
        Assert.Equal(isThoughtOf, new ComputerIdeas(m_fight, Me).FindAll().Exists(i => i.Aim.Cell!.Value.Y == row));
    }

    [Theory]
    [InlineData(false, false, true)]
    [InlineData(true, false, false)]
    [InlineData(true, true, true)]
    public void Trap_lies_where_somebody_comes_or_has_a_reason_to(bool isRelicGone, bool hasRival, bool isThoughtOf)
    {
        m_fight.RelicsOf(Me)[0].IsGone = isRelicGone;
        if (hasRival)
            Bring(RUNNER, Rival, 8, 0);
        Hold(SNARE);
        Assert.Equal(isThoughtOf, new ComputerIdeas(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
    }

    [Fact]
    public void Bush_grows_before_the_cells_where_creatures_arrive()
    {
        Me.SpawnColumns = 2;
        Hold(BUSH);
        Assert.Equal(3, new ComputerIdeas(m_fight, Me).FindAll().Min(static i => i.Aim.Cell!.Value.X));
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

    [Fact]
    public void Who_comes_for_a_relic_is_pushed_back()
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        Bring(ARCHER, Rival, 4, 0);
        Hold(GUST);
        Assert.NotNull(Play());
    }

    /// <summary>With one more in the hand the next card would be lost.</summary>
    [Fact]
    public void Free_card_makes_room_in_a_full_hand()
    {
        Bring(TREE, Me, 1, 1);
        Bring(RUNNER, Rival, 1, 0);
        Bring(GIANT, Rival, 2, 0);
        Hold([.. Enumerable.Repeat(HUSH, 9)]);
        Assert.NotNull(Play());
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

    /// <summary>Whatever he plays in a turn is what he would have played at his best with that card alone.</summary>
    [Fact]
    public void Who_slips_seldom_overlooks_cards_but_no_places()
    {
        BareRelic(life: 5);
        Bring(WEAK, Rival, 7, 0);
        Hold(RUNNER, STURDY);
        var played = new HashSet<uint>();
        for (Me.Turn = 1; Me.Turn <= 20; Me.Turn++)
        {
            // Nobody lets a whole turn pass.
            var idea = Assert.Single(Enumerable.Range(0, 3).Select(seed => new ComputerPlayer(m_fight, Me, new((ulong)seed)).Choose(slips: 50)).Distinct())!.Value;
            Assert.Equal(new Cell(1, 0), idea.Aim.Cell);
            played.Add(idea.Card.Data.Id.Value);
        }
        Assert.Equal(2, played.Count);
    }

    /// <summary>One was drawn, the other taken back from the board.</summary>
    [Theory]
    [InlineData(CardLocation.OwnPile, 2)]
    [InlineData(CardLocation.Playground, 0)]
    public void Who_has_seen_a_sudden_creature_go_back_expects_it(CardLocation from, int row)
    {
        ShowLastRelics();
        BareRelic(life: 3);
        m_fight.RelicsOf(Rival)[0].Type = OvrinType.Fake;
        m_fight.RelicsOf(Rival)[2].Type = OvrinType.Ivory;
        m_fight.Decks.ToHand(m_fight.MakeCard((CardDataId)HARE, Rival), Rival, from);
        Hold(RUNNER);
        Assert.Equal(row, Play()!.Value.Aim.Cell!.Value.Y);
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

    /// <summary>Also somebody small, who can go only for a false one and comes because the points would lapse.</summary>
    [Theory]
    [InlineData(GIANT)]
    [InlineData(WEAK)]
    public void Creatures_come_before_strength_for_all(uint creature)
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
        {
            relic.Life = 20;
            Bring(RUNNER, Me, 4, relic.Cell.Y);
        }
        (m_fight.RelicsOf(Rival)[0].Type, m_fight.RelicsOf(Rival)[2].Type, m_fight.RelicsOf(Rival)[2].IsRevealed) = (OvrinType.Ivory, OvrinType.Fake, true);
        Bring(RUNNER, Me, 1, 0);
        Bring(RUNNER, Me, 1, 1);
        Hold(CHEER, creature);
        Me.ActionPoints = 10;
        Assert.Equal((creature, CHEER), (Play()!.Value.Card.Data.Id.Value, Play()!.Value.Card.Data.Id.Value));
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

    /// <summary>A rival stands before the own relic, which has life enough for another turn.</summary>
    [Fact]
    public void Known_true_relic_is_broken_before_an_own_one_is_guarded()
    {
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
            (relic.Type, relic.IsRevealed) = (relic.Cell.Y == 2 ? OvrinType.Fake : OvrinType.Ivory, true);
        m_fight.RelicsOf(Rival)[0].Life = 3;
        Bring(RUNNER, Me, 8, 0);
        Bring(RUNNER, Rival, 4, 1);
        Hold(STURDY, RAGE);
        Assert.Equal(RAGE, Play()!.Value.Card.Data.Id.Value);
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

    /// <summary>Who stands there walks away. In the last row there is something to win.</summary>
    [Theory]
    [InlineData(2, 0)]
    [InlineData(5, 2)]
    public void Worn_relic_is_guarded_against_anybody(int life, int row)
    {
        BareRelic(life: 5);
        m_fight.RelicsOf(Me)[0].Life = life;
        m_fight.RelicsOf(Me)[1].Type = OvrinType.Ivory;
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 0 ? OvrinType.Fake : OvrinType.Ivory, relic.Cell.Y == 0, relic.Cell.Y == 0);
        Me.Turn = 9;
        Bring(STURDY, Me, 3, 0);
        Hold(RUNNER);
        Me.ActionPoints = 10;
        Assert.Equal(row, Play()?.Aim.Cell?.Y);
    }

    [Fact]
    public void Reserve_is_not_spent_on_a_card_with_other_costs_that_nobody_can_pay()
    {
        Me.Reserve = 4;
        Hold(BEGGAR);
        Assert.Null(Play());
    }

    [Fact]
    public void What_takes_all_points_is_no_gift()
    {
        m_fight.RelicsOf(Me)[2].Type = OvrinType.Fake;
        m_fight.RelicsOf(Me)[2].IsRevealed = true;
        Bring(GIANT, Rival, 4, 2).Life = 1;
        Hold(GIANT, PYRE);
        Me.ActionPoints = 10;
        Assert.Equal(GIANT, Play()?.Card.Data.Id.Value);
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
        Assert.Equal(isThoughtOf, new ComputerIdeas(m_fight, Me).FindAll().Exists(static i => i.Aim.Cell!.Value.Y == 0));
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

    /// <summary>The giant is about to walk away from it.</summary>
    [Fact]
    public void Last_relic_is_worth_holding_up_a_stronger_one()
    {
        BareRelic(life: 5);
        Me.SpawnColumns = 2;
        Bring(GIANT, Me, 1, 0);
        Hold(STURDY);
        Me.ActionPoints = 10;
        Assert.Equal(new Cell(2, 0), Play()?.Aim.Cell);
    }

    /// <summary>A weak one is right behind the cell, but a giant behind him.</summary>
    [Fact]
    public void Nobody_is_put_before_several_of_whom_one_is_strong()
    {
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
            (relic.Type, relic.IsRevealed, relic.IsGone) = (relic.Cell.Y == 0 ? OvrinType.Ivory : OvrinType.Fake, true, relic.Cell.Y == 0 ? relic.Owner == Me : relic.Owner == Rival);
        Me.SpawnColumns = 3;
        Bring(GIANT, Me, 1, 0);
        Bring(WEAK, Me, 2, 0);
        Hold(SPRINTER, STURDY);
        Me.ActionPoints = 10;
        Assert.NotEqual(new Cell(3, 0), Play()?.Aim.Cell);
    }

    /// <summary>Not even from a full hand: he could neither stop him nor break anything.</summary>
    [Theory]
    [InlineData(RUNNER, 1, false)]
    [InlineData(RUNNER, 0, true)] // behind an own one he may wait
    [InlineData(SPRINTER, 2, true)] // he fells another
    [InlineData(TYRANT, 1, true)] // he does something there
    [InlineData(GUARDIAN, 1, true)] // he does something as he comes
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

    [Fact]
    public void Who_strikes_and_runs_back_is_sent_at_a_relic()
    {
        ShowLastRelics();
        Hold(HARE);
        Assert.Equal(0, Play()?.Aim.Cell!.Value.Y);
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
        while (Play() != null)
        {
        }
        m_fight.Turns.Finish(Me);
        Assert.Equal(Me, m_fight.End?.Winner);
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
        while (Play() != null)
        {
        }
        m_fight.Turns.Finish(Me);
        Assert.Equal(Me, m_fight.End?.Winner);
    }

    /// <summary>Of a turn in which he has played nothing, or has more than one point left, nothing is overlooked for good.</summary>
    [Theory]
    [InlineData(2, 2, false)]
    [InlineData(10, 2, false)]
    [InlineData(10, 1, true)]
    public void Who_overlooks_a_card_rests_only_where_nobody_sees_it(int points, int left, bool rests)
    {
        Hold(RUNNER);
        (Me.TurnPoints, Me.ActionPoints) = (points, left);
        Assert.Equal(rests, Enumerable.Range(1, 20).Any(turn =>
        {
            Me.Turn = turn;
            return new ComputerPlayer(m_fight, Me, new(1)).Choose(slips: 50) == null;
        }));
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

    [Fact]
    public void Nobody_overlooks_what_breaks_a_relic_at_once()
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.Life) = (OvrinType.Ivory, true, 3);
        Bring(RUNNER, Me, 8, 0);
        Hold(RAGE, STURDY, RUNNER);
        for (Me.Turn = 1; Me.Turn <= 20; Me.Turn++)
            Assert.Equal((uint)RAGE, new ComputerPlayer(m_fight, Me, new(1)).Choose(slips: 50)!.Value.Card.Data.Id.Value);
    }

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
        Assert.Equal(Me, m_fight.End?.Winner);
    }

    /// <summary>Whichever relic is true, whatever lies on top of the own pile, in the rival's hand and in his trap: a play is worth the same.</summary>
    [Fact]
    public void Computer_knows_no_more_than_a_player()
    {
        Bring(RUNNER, Me, 8, 0);
        Hold(LEADER);
        Rival.Hand.Add(Rival.Pile[0]);
        var trap = m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(2, 1))!;
        var worths = new HashSet<double> { Think() };
        for (int row = 0; row < 3; row++)
        {
            foreach (var relic in m_fight.RelicsOf(Rival))
                relic.Type = relic.Cell.Y == row ? OvrinType.Ivory : OvrinType.Fake;
            worths.Add(Think());
        }
        Me.Pile[^1] = m_fight.MakeCard((CardDataId)GIANT, Me);
        worths.Add(Think());
        Rival.Hand[0] = m_fight.MakeCard((CardDataId)GIANT, Rival);
        worths.Add(Think());
        m_fight.Remove(trap);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, trap.Cell);
        worths.Add(Think());
        Assert.Single(worths);

        double Think() => new ComputerForesight(m_fight, Me).Of(new(Me.Hand[0], new(new Cell(1, 1)), null, false)).Worth;
    }

    [Fact]
    public void Thinking_changes_nothing()
    {
        var (own, other) = (Bring(RUNNER, Me, 4, 1), Bring(RUNNER, Rival, 5, 1));
        Hold(LEADER);
        m_fight.Journal.TakeBatch();
        Assert.NotNull(new ComputerPlayer(m_fight, Me, new(1)).Choose());
        Assert.Empty(m_fight.Journal.TakeBatch());
        Assert.Equal((2, 2, 2, 2), (own.Attack, own.Life, other.Attack, other.Life));
        Assert.Equal((1, 30, 2), (Me.Hand.Count, Me.Pile.Count, m_fight.Objects.Count));
    }

    [Fact]
    public void Computer_beats_who_plays_at_random()
    {
        var cards = MakePlainCards();
        int won = 0;
        for (ulong seed = 0; seed < FIGHTS; seed++)
            won += PlayOut(seed, cards, thinker: (int)(seed % 2)) ? 1 : 0;
        // It should be 38; chance decides the rest.
        Assert.InRange(won, 35, FIGHTS);
    }

    /// <summary>The only true one is in the first row.</summary>
    private void BareRelic(int life)
    {
        foreach (var relic in m_fight.RelicsOf(Me))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 0 ? OvrinType.Ivory : OvrinType.Fake, true, life);
    }

    /// <summary>Those of these rows are true.</summary>
    private void ShowRivalRelics(params int[] rows)
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed) = (rows.Contains(relic.Cell.Y) ? OvrinType.Ivory : OvrinType.Fake, true);
    }

    private void Hold(params ReadOnlySpan<uint> cards)
    {
        foreach (uint card in cards)
            Me.Hand.Add(m_fight.MakeCard((CardDataId)card, Me));
    }

    private Summon Bring(uint card, FightPlayer player, int column, int row)
        => m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)card, player), player, new(column, row), isSick: false)!;

    /// <summary>The rival's is in the first row, the own in the second.</summary>
    private void ShowLastRelics()
    {
        foreach (var player in m_fight.Players)
        {
            foreach (var relic in m_fight.RelicsOf(player))
                (relic.Type, relic.IsRevealed) = (relic.Cell.Y == (player == Me ? 1 : 0) ? OvrinType.Ivory : OvrinType.Fake, true);
        }
    }

    /// <summary>Null when the computer would rather end its turn.</summary>
    private Idea? Play()
    {
        var idea = new ComputerPlayer(m_fight, Me, new(1)).Choose();
        if (idea is { NeedsReserve: true })
            m_fight.Plays.UseReserve(Me);
        if (idea is { } play)
            m_fight.Plays.Carry(Me, play.Card, play.Aim, play.SecondAim);
        return idea;
    }

    /// <summary>True when the computer wins.</summary>
    private static bool PlayOut(ulong seed, CardBox box, int thinker)
    {
        var throws = new FightThrows(seed);
        var cards = box.Cards;
        var fight = new Fight(new(), cards, throws, new(0), new(1));
        var deck = box.Records.TradingCards.Keys.Where(c => c.Value is >= 100 and < 200).ToList();
        int number = 0;
        foreach (var player in fight.Players)
        {
            for (int i = 0; i < 45; i++)
                player.Pile.Add(fight.MakeCard(throws.OneOf(deck), player, ++number));
            player.Hand.AddRange(fight.Turns.Deal(player, 5 + player.Number));
        }
        for (var player = fight.Players[0]; fight.End == null; player = player.Opponent)
        {
            fight.Turns.Start(player, 0);
            while (fight.End == null
                && (player.Number == thinker ? new ComputerPlayer(fight, player, throws).Choose()
                    : ThrowPlay(fight, player, throws)) is { } idea)
            {
                if (idea.NeedsReserve)
                    fight.Plays.UseReserve(player);
                Assert.Null(fight.Plays.Play(player, idea.Card.Number, Aiming.LocationOf(idea.Aim, idea.Card.Data.CastTarget), null));
            }
            if (fight.End == null)
                fight.Turns.Finish(player);
        }
        return fight.End.Winner?.Number == thinker;
    }

    private static Idea? ThrowPlay(Fight fight, FightPlayer player, FightThrows throws)
    {
        var plays = player.Hand.Where(c => fight.Costs.FindObstacle(player, c) == null)
            .SelectMany(c => fight.Aiming.SpotsFor(c, player, c.Data.CastTarget).Select(s => new Idea(c, s, null, false))).ToList();
        return plays.Count > 0 ? throws.OneOf(plays) : null;
    }

    /// <summary>Attack and life of a summon are twice its cost and one more, a spell deals one more than it costs.</summary>
    private static CardBox MakePlainCards()
    {
        var box = new CardBox();
        uint id = 100;
        for (int cost = 1; cost <= 7; cost++)
        {
            for (int attack = Math.Max(1, cost - 1); attack <= cost + 1; attack++)
                box.AddSummon(id++, cost, attack, 2 * cost + 1 - attack, movement: 4);
            box.AddDamageSpell(id++, cost, cost + 1);
        }
        return box;
    }
}
