/*
 * Tests the rules on a bare Fight, without a room, a clock or anybody who takes turns by himself.
 * The constructor makes a box of cards and a fight of three rows, and the helpers do the rest: Put
 * brings a creature with its own new card, Cast runs the effects of a spell on it, Hit deals
 * damage. The tests then read the pieces, the hands or the events in the fight's journal. The
 * runner creates a new instance for each case, so cards and pieces aren't carried from one to the
 * next.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.Games.Common.Location.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace LocalServer.Tests.Fights;

/// <summary>Single rules on a board of three rows. A is the first player, B the second.</summary>
public class RulesTests
{
    /// <summary>The card that others bring.</summary>
    private const uint BROUGHT = 60;

    private readonly CardBox m_box = new();
    private readonly Fight m_fight;
    /// <summary>
    /// Put and Cast count this up before they use it, so their cards begin at 101, above the
    /// numbers that tests choose for themselves between 50 and 72.
    /// </summary>
    private uint m_lastCard = 100;

    public RulesTests()
    {
        // This card is added before the fight takes its cards from the box, so that effects can
        // make it by its number. Cards that are added later can't be made that way.
        m_box.AddSummon(BROUGHT, cost: 1, attack: 8, life: 9, movement: 1);
        // The seed is fixed, so coins and dice fall the same in each run.
        m_fight = new(new() { Rows = 3 }, m_box.Cards, new(1), new(0), new(1));
        // A is simply declared to be at turn. No turn is started, so nobody has drawn cards or
        // received points.
        m_fight.Current = A;
    }

    private FightPlayer A => m_fight.Players[0];
    private FightPlayer B => m_fight.Players[1];

    // What each has besides 3 attack and 5 life, and the life that is left to both.
    [Theory]
    [InlineData("", "", 2, 2)]
    [InlineData("FirstStrike", "", 2, 2)]
    [InlineData("Aegrin", "", 5, 2)]
    [InlineData("", "Stunned", 5, 2)]
    [InlineData("", "Invulnerable", 2, 5)]
    [InlineData("DontStrike", "", 5, 5)]
    public void Both_strike_at_once(string striker, string struck, int strikerLife, int struckLife)
    {
        // They stand side by side and can't walk, so the run is a single exchange of blows: 5 life
        // less 3 attack leaves 2. Whoever still has 5 wasn't hurt, either because the other didn't
        // strike or because the blow had no effect.
        var (a, b) = (Put(A, 4, 1, properties: striker), Put(B, 5, 1, properties: struck));
        m_fight.Movements.Run(A);
        Assert.Equal((strikerLife, struckLife), (a.Life, b.Life));
    }

    [Fact]
    public void Who_strikes_first_may_be_the_only_one()
    {
        // Both could kill with one blow. B's creature strikes first although it is A's that moves,
        // and the dead one doesn't strike back.
        var (a, b) = (Put(A, 4, 1, attack: 9), Put(B, 5, 1, properties: "FirstStrike", attack: 9));
        m_fight.Movements.Run(A);
        Assert.True(a.IsGone && b.Life == 5);
    }

    [Fact]
    public void Damage_meets_resistance_then_armour_then_life()
    {
        // Of 4 damage resistance takes 1 and armour 2, so 1 reaches the life and leaves 4.
        var target = Put(B, 5, 1);
        (target.Resistance, target.Armor) = (1, 2);
        Hit(target, 4);
        Assert.Equal((0, 4), (target.Armor, target.Life));
        // Resistance isn't used up: it swallows this 1 completely, and the life stays at 4.
        Hit(target, 1);
        // Of 9 damage 8 are left after resistance, and the limit cuts them to 2, so the life goes
        // from 4 to 2. Were the limit applied first, resistance would leave only 1 of it.
        target.HitLimit = 2;
        Hit(target, 9);
        Assert.Equal(2, target.Life);
        // The limit has to go again, or it and not the property would decide how much is lost.
        target.AddProperty(SummonProperty.CantDie);
        target.HitLimit = null;
        Hit(target, 9);
        Assert.Equal((1, false), (target.Life, target.IsGone));
    }

    [Fact]
    public void Summons_walk_until_something_is_in_the_way()
    {
        var shooter = Put(A, 1, 0, movement: 7);
        // With a reach of 2 to 3 columns he stops at column 4, three away from his target at 7.
        shooter.Range = (2, 3);
        var walker = Put(A, 1, 1, movement: 7);
        var behind = Put(A, 1, 2, movement: 7);
        var statue = Put(A, 4, 2, properties: "Statue");
        var (far, near) = (Put(B, 7, 0), Put(B, 7, 1));
        m_fight.Movements.Run(A);
        // The walker stops beside his enemy at 7. The third is held up at column 3 by the statue,
        // since creatures of one's own side are in the way as well.
        Assert.Equal((4, 6, 3, 4), (shooter.Cell.X, walker.Cell.X, behind.Cell.X, statue.Cell.X));
        // The shooter is out of the other's reach, the walker isn't.
        Assert.Equal((2, 5, 2, 2), (far.Life, shooter.Life, near.Life, walker.Life));
    }

    [Fact]
    public void Auras_hold_as_long_as_they_are_met()
    {
        var ally = Put(A, 3, 1);
        var chief = Put(A, 1, 0,
            rules: "[{'When': 'Always', 'On': ['SideFilterData', 'OnAdjacentRowsFilterData'], 'Do': 'Attack', 'Value': 1, 'Until': 'Source'}]");
        // The ally stands in the row next to the chief's and gains 1. The chief himself is in no
        // adjacent row and keeps his 3.
        Assert.Equal((4, 3), (ally.Attack, chief.Attack));
        // Row 2 is two rows away from the chief, so the gain is lost by moving alone.
        m_fight.Movements.Move(ally, new(3, 2), MovementType.Teleport);
        Assert.Equal(3, ally.Attack);
        // Brought back into reach first, so that it is the chief's death that ends the gain.
        m_fight.Movements.Move(ally, new(3, 1), MovementType.Teleport);
        m_fight.Departures.Die(chief, null);
        Assert.Equal(3, ally.Attack);
    }

    /// <summary>His last blow makes everybody look again at who is in the tyrant's row, and he no longer is.</summary>
    [Fact]
    public void What_lay_on_the_dead_ends_in_silence()
    {
        // While the rival lives, creatures of the other side have 1 attack less, so the summon
        // below arrives with 3 and has 2.
        var rival = Put(B, 5, 1, rules: "[{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'Attack', 'Value': -1, 'Until': 'Source'}]");
        var summon = Put(A, 2, 1, rules: "[{'When': 'Dies', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'Damage', 'Value': 1}]");
        Hit(summon, 9);
        // The last blow has cost the rival 1 life. The dead one's attack stays at 2 and doesn't go
        // back to 3.
        Assert.Equal((2, 1), (summon.Attack, rival.FullLife - rival.Life));
        // The one event is the loss on arrival. A second would tell clients of a change to a
        // creature that is already dead.
        Assert.Single(m_fight.Journal.Batch, e => e.EventType is EventType.AttackGained && e.Int1 == summon.Number);
    }

    [Fact]
    public void Silence_takes_abilities_and_what_lasted()
    {
        var summon = Put(B, 5, 1, properties: "Aegrin", rules: "[{'When': 'Dies', 'Do': 'Draw'}]");
        // Without a card in the pile the hand would stay empty even if the rule still worked.
        B.Pile.Add(m_fight.MakeCard(190, B));
        Cast("[{'Do': 'Silence'}]", summon);
        Hit(summon, 9);
        Assert.True(summon.IsGone && B.Hand.Count == 0);
    }

    [Fact]
    public void Silence_frees_from_nothing_that_hangs_on_another()
    {
        var summon = Put(B, 5, 1);
        var tyrant = Put(A, 1, 1, rules: "[{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'Attack', 'Value': -2, 'Until': 'Source'}]");
        Cast("[{'Do': 'Silence'}]", summon);
        // The loss comes from the tyrant's rule, which goes on, so silencing its victim leaves 3 -
        // 2 = 1. It ends when the tyrant himself is silenced.
        Assert.Equal(1, summon.Attack);
        Cast("[{'Do': 'Silence'}]", tyrant);
        Assert.Equal(3, summon.Attack);
    }

    [Fact]
    public void Coin_chooses_between_effects()
    {
        var summon = Put(B, 5, 1);
        for (int i = 0; i < 8; i++)
            Cast("[{'Do': 'Coin'}, {'If': 'Success', 'Do': 'Armor', 'Value': 1}, {'If': 'Failure', 'Do': 'Attack', 'Value': 1}]", summon);
        // Each throw gives one point of armour or one of attack, so both together have grown by 8,
        // however the coins fell. The 3 is the attack it began with.
        Assert.Equal(8, summon.Armor + summon.Attack - 3);
        // Both sides have to come up at least once. Eight equal throws have a chance of 1 in 128,
        // and the fixed seed keeps the result the same.
        Assert.True(summon.Armor is > 0 and < 8);
    }

    /// <summary>Heads are 1 and tails 2.</summary>
    [Fact]
    public void Who_hears_a_coin_hears_how_it_fell()
    {
        // Heads give 1 armour by the first rule and 1 attack by the second, tails give 2 attack.
        // Either way a throw adds 2, which makes 16 after eight.
        var gambler = Put(A, 2, 1, attack: 0, rules: "[{'When': 'Thrown', 'If': 'Success', 'Do': 'Armor', 'Value': 1}, {'When': 'Thrown', 'Do': 'Attack', 'Value': {'$type': 'com.corvane.zep.data.TriggeringDiceValue'}}]");
        for (int i = 0; i < 8; i++)
            Cast("[{'Do': 'Coin'}]", gambler);
        Assert.Equal(16, gambler.Attack + gambler.Armor);
        Assert.True(gambler.Armor is > 0 and < 8);
    }

    [Fact]
    public void Who_is_woken_walks_in_the_turn_in_which_he_came()
    {
        var (woken, asleep) = (Put(A, 1, 1, movement: 2), Put(A, 1, 0, movement: 2));
        // Put wakes its creatures, so both have to be made sick again to look as if they had come
        // in this turn.
        woken.IsSick = asleep.IsSick = true;
        Cast("[{'Do': 'Property', 'Value': 39}]", woken);
        m_fight.Movements.Run(A);
        // The woken one walks his 2 columns from 1 to 3; the other stays where he is.
        Assert.Equal((3, 1), (woken.Cell.X, asleep.Cell.X));
    }

    [Fact]
    public void Who_was_lent_comes_home_awake()
    {
        var lent = Put(B, 5, 1, movement: 2);
        // His rule runs while he arrives, so the creature has changed sides before the next line.
        var thief = Put(A, 1, 0, rules: "[{'When': 'Arrives', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'ChangeSide', 'Until': 'Source'}]");
        Assert.True(lent.Owner == A && lent.IsSick);
        // The loan hangs on the thief and ends with him. The creature is back with its owner and
        // may walk at once.
        m_fight.Departures.Die(thief, null);
        Assert.True(lent.Owner == B && !lent.IsSick);

        // This change has no end of its own and no creature as its source, so here it is silence
        // that brings the creature home.
        Cast("[{'Do': 'ChangeSide'}]", lent);
        Assert.True(lent.Owner == A && lent.IsSick);
        Cast("[{'Do': 'Silence'}]", lent);
        Assert.True(lent.Owner == B && !lent.IsSick);
    }

    [Fact]
    public void A_closed_row_opens_again()
    {
        var summon = Put(A, 2, 0);
        Cast("[{'Do': 'BlockRow'}]", summon);
        Assert.Equal([0], m_fight.BlockedRows);
        // The spell is aimed at a creature in row 1, but its filter widens it to A's whole side.
        // That includes the one in row 0, whose row is opened again.
        Cast("[{'On': ['SideFilterData'], 'Do': 'UnblockRow'}]", Put(A, 2, 1));
        Assert.Empty(m_fight.BlockedRows);
    }

    // Of A's two creatures one dies; B has none.
    [Theory]
    [InlineData("", 2)]
    [InlineData(", 'TeamFilter': 1", 0)]
    [InlineData(", 'FamilyFilter': 1", 0)]
    public void The_dead_count_only_among_their_own(string filter, int expected)
    {
        var ally = Put(A, 2, 0);
        // The dying creature still counts as ExcludeDying is false, so it and its ally make 2.
        // With the team filter the other side is counted, and with the family filter nobody fits.
        // The result is read from the ally's armour.
        Hit(Put(A, 2, 1, rules: $"[{{'When': 'Dies', 'On': ['SideFilterData'], 'Do': 'Armor', 'Value': {{'$type': 'com.corvane.zep.data.NumberOfSummonWithDyingValue', 'ExcludeDying': false, 'ValuePerSummon': 1{filter}}}}}]"), 9);
        Assert.Equal(expected, ally.Armor);
    }

    [Fact]
    public void One_takes_another_in_and_becomes_a_third()
    {
        var (ally, cell) = (Put(A, 2, 0), new Cell(1, 1));
        var eater = MakeCard(m_box.AddSummon(61, cost: 1, attack: 1, life: 1, movement: 1, "[{'Do': 'Merge', 'Value': 60}]"), A);
        // Takes away what has been told so far, so that the next batch holds only the events of
        // the merging.
        m_fight.Journal.TakeBatch();

        // The first aim is the cell where the eater arrives, the second the ally that he takes in.
        m_fight.Arrivals.Bring(eater, A, cell, new(A) { Card = eater, Aim = new Spot(cell), SecondAim = new Spot(ally) });

        Assert.Equal(BROUGHT, Assert.Single(m_fight.SummonsOf(A)).Data.Id.Value);
        var batch = m_fight.Journal.TakeBatch();
        var root = batch.Single(e => e.EventType == EventType.DrevragerTransformation);
        // Both events hang under the one of the transformation, and the removal of the one who is
        // eaten has to come before the change of the other.
        Assert.Equal([EventType.FightObjectRemoved, EventType.FightObjectTransformed],
            batch.Where(e => e.ParentId == root.Id).Select(e => e.EventType));
    }

    [Fact]
    public void Cards_of_the_hand_become_one()
    {
        A.Hand.AddRange([m_fight.MakeCard(190, A), m_fight.MakeCard(190, A)]);
        // The two cards are all that is in the hand, and the new one takes their place.
        Cast("[{'Do': 'Fuse', 'Value': 60}]", Put(A, 2, 0));
        Assert.Equal(BROUGHT, Assert.Single(A.Hand).Data.Id.Value);
    }

    [Fact]
    public void Areas_that_send_a_summon_to_each_other_go_off_once()
    {
        // The trap pushes the creature from column 3 to 5, and the glyph there pulls it back to 3,
        // onto the trap. If that went off again, the two would never come to rest.
        Lay(70, AoeType.Trap, new(3, 1), "[{'When': 'Entered', 'Do': 'Push', 'Value': 2}]");
        Lay(71, AoeType.Glyph, new(5, 1), "[{'When': 'Entered', 'Do': 'Pull', 'Value': 2}]");
        var summon = Put(B, 3, 1);
        Assert.Equal(2, m_fight.Journal.TakeBatch().Count(e => e.EventType == EventType.AOEActivated));
        Assert.Equal(new(3, 1), summon.Cell);
    }

    [Fact]
    public void A_glyph_that_works_at_other_moments_keeps_quiet_underfoot()
    {
        // The rule belongs to the start of a turn. Stepping on the area must not even be shown as
        // an activation, since nothing would follow from it.
        Lay(70, AoeType.Glyph, new(3, 1), "[{'When': 'TurnStarts', 'Do': 'Draw'}]");
        Put(B, 3, 1);
        Assert.DoesNotContain(m_fight.Journal.TakeBatch(), e => e.EventType == EventType.AOEActivated);
    }

    private void Lay(uint id, AoeType type, Cell cell, string rules)
    {
        m_box.Add(new AoeCardData { Id = id, AoeType = type, AutoRemoval = true }, rules);
        m_fight.Arrivals.Lay(MakeCard(m_box.Records.Cards[id], A), A, cell);
    }

    [Theory]
    [InlineData("Attack", true)]
    [InlineData("Attack", false)]
    [InlineData("Movement", true)]
    public void Order_of_gains_and_losses_does_not_matter(string stat, bool lossFirst)
    {
        // With the loss first, 1 - 3 + 4 has to give 2. If a value were cut off at 0 after each
        // change, this order would give 4 and the other 2.
        var summon = Put(A, 2, 1, attack: 1, movement: 1);
        int[] changes = lossFirst ? [-3, 4] : [4, -3];
        foreach (int change in changes)
            Cast(FormattableString.Invariant($"[{{'Do': '{stat}', 'Value': {change}, 'Until': 'TurnEnd'}}]"), summon);
        Assert.Equal(2, stat == "Attack" ? summon.Attack : summon.Movement);
        // Both changes last until the end of the turn, so they have to go together and leave the 1
        // of the card.
        m_fight.Lastings.EndAtTurnEnd();
        Assert.Equal((1, 1), (summon.Attack, summon.Movement));
    }

    [Fact]
    public void Silence_leaves_the_range_that_was_given_for_good()
    {
        var shooter = Put(A, 2, 1, rules: "[{'When': 'Arrives', 'Do': 'Range', 'Value': 3, 'Until': 'Source'}]");
        // The reach begins at 1. The creature's own rule adds 3 and the spell 2, which makes 6;
        // silence takes away just the 3 that hung on the creature and leaves 3.
        Assert.Equal((1, 4), shooter.Range);
        Cast("[{'Do': 'Range', 'Value': 2}]", shooter);
        Assert.Equal((1, 6), shooter.Range);
        Cast("[{'Do': 'Silence'}]", shooter);
        Assert.Equal((1, 3), shooter.Range);
    }

    [Fact]
    public void Effect_that_fails_does_not_stop_the_others()
    {
        // Announced before the effect fails, as the failure goes to the log and not to the test.
        LoggedErrors.Expect("There is no card 0");
        // What is added now came too late for the cards of this fight, and can't be made.
        m_box.AddSummon(62, cost: 1, attack: 1, life: 1, movement: 1);
        var ally = Put(A, 3, 1);
        // The first effect fails and gives no card, but the second still adds its 1.
        Cast("[{'Do': 'Give', 'Value': 62}, {'Do': 'Attack', 'Value': 1}]", ally);
        // An aura that comes after the failure has to work too: 3 + 1 from the spell + 1 from the
        // aura make 5.
        Put(A, 1, 0,
            rules: "[{'When': 'Always', 'On': ['SideFilterData', 'OnAdjacentRowsFilterData'], 'Do': 'Attack', 'Value': 1, 'Until': 'Source'}]");
        Assert.Equal((0, 5), (A.Hand.Count, ally.Attack));
    }

    [Fact]
    public void Second_target_may_be_a_row()
    {
        var card = m_box.AddSummon(63, cost: 0, attack: 1, life: 5, movement: 1, "[{'Do': 'Damage', 'Value': 2}]");
        card.SecondaryTarget = [CastTarget.AnyRow];
        A.Hand.Add(MakeCard(card, A));
        var (hit, other) = (Put(B, 5, 2), Put(B, 5, 0));
        // Clients send the cell that was clicked.
        Assert.Null(m_fight.Plays.Play(A, 63, CellAt(1, 1), CellAt(7, 2)));
        Assert.Equal((3, 5), (hit.Life, other.Life));
    }

    [Fact]
    public void Counter_that_changes_names_its_card()
    {
        var card = m_box.AddSummon(64, cost: 0, attack: 1, life: 5, movement: 1);
        card.Effects = [new CreateCardCounterData(0, 2, false)];
        m_fight.Arrivals.Bring(MakeCard(card, A), A, new(1, 1));
        m_fight.Turns.Start(A, 0);
        var change = m_fight.Journal.TakeBatch().Single(e => e.EventType == EventType.CardCounterChanged);
        // The card's number and its printed id are both 64, because MakeCard uses the id for both.
        Assert.Equal((64, 64), (change.RelatedCardInstance, change.RelatedTradingCardId));
    }

    // The counter goes from 3 down to 0 and draws a card there.
    [Theory]
    [InlineData("", 2, 0)]
    [InlineData(", 'Value': 9", 3, 1)]
    [InlineData(", 'Value': {'$type': 'com.corvane.zep.data.AddCardCounterModifier', 'Value': {'$type': 'com.corvane.zep.data.ConstIntegerValue', 'Value': -2}}", 1, 0)]
    [InlineData(", 'Value': {'$type': 'com.corvane.zep.data.SetCardCounterModifier', 'Value': {'$type': 'com.corvane.zep.data.ConstIntegerValue', 'Value': 1}}", 1, 0)]
    [InlineData(", 'Value': {'$type': 'com.corvane.zep.data.ResetCardCounterModifier'}", 3, 0)]
    public void Card_counts_when_its_rules_say_so(string value, int expected, int drawn)
    {
        // Without a value the counter goes one step, from 3 to 2. A value of 9 runs past 0, which
        // counts as full once: one card is drawn, and the counter begins again at 3. Setting it
        // back by a modifier gives 3 as well, but draws nothing.
        var data = m_box.AddSummon(65, cost: 0, attack: 1, life: 5, movement: 1,
            $"[{{'When': 'EnemyDies', 'Do': 'Count'{value}}}, {{'When': 'CounterFull', 'Do': 'Draw'}}]");
        data.Effects = [new CreateCardCounterData(3, 0, true)];
        // There are two cards, so that a counter that was full more than once would show in the
        // hand.
        A.Pile.AddRange([m_fight.MakeCard(BROUGHT, A), m_fight.MakeCard(BROUGHT, A)]);
        var card = MakeCard(data, A);
        m_fight.Arrivals.Bring(card, A, new(1, 1));
        Hit(Put(B, 5, 2), 9);
        Assert.Equal((expected, drawn), (card.Counter!.CurrentValue, A.Hand.Count));
    }

    [Fact]
    public void Card_gets_new_values_for_the_rest_of_the_fight()
    {
        var card = m_fight.MakeCard(BROUGHT, A);
        A.Hand.AddRange([m_fight.MakeCard(190, A), card]);
        Cast("""
            [{'On': ['SummonCardsFilter'], 'Do': 'CardValues',
              'Value': {'$type': 'com.corvane.zep.data.SummonCardData', 'CostAP': 3, 'Attack': 4, 'Life': 2, 'MovementPoint': 5}}]
            """, Put(A, 2, 0));
        // Single makes sure that the filter has left out the other card of the hand.
        var told = m_fight.Journal.TakeBatch().Single(e => e.EventType == EventType.DynamicCardValues);
        // The event carries the cost, the life, the attack and the movement in this order, which
        // isn't that of the rule above.
        Assert.Equal((card.Number, 3, 2, 4, 5), (told.Int1, told.Int2, told.Int3, told.Int4, told.Int5));
        Assert.Equal(3, m_fight.Costs.Of(card));
        // The creature that comes from the card has the new values and not the 8, 9 and 1 with
        // which the card was made.
        var summon = m_fight.Arrivals.Bring(card, A, new(1, 1))!;
        Assert.Equal((4, 2, 5), (summon.Attack, summon.Life, summon.Movement));
    }

    [Theory]
    [InlineData("'On': [FILTERS], 'Do': 'Discard', 'Value': 1")]
    [InlineData("'On': [FILTERS], 'Do': 'Fuse', 'Value': 190")]
    [InlineData("'On': [FILTERS], 'Do': 'CardValues', 'Value': {'$type': 'com.corvane.zep.data.SummonCardData', 'CostAP': 3, 'Attack': 4, 'Life': 2, 'MovementPoint': 5}")]
    [InlineData("'If': [FILTERS], 'Do': 'Draw', 'Value': 1")]
    public void One_card_has_to_pass_all_card_filters(string rule)
    {
        // Both filters have to hold for the same card: a summon that costs at least 5.
        rule = $"[{{{rule.Replace("FILTERS", "'SummonCardsFilter', {'$type': 'com.corvane.zep.data.CardsCostFilter', 'MinCost': 5}")}}}]";
        var (cheap, dear) = (m_box.AddSummon(67, cost: 1, attack: 1, life: 1, movement: 1), m_box.AddSummon(68, cost: 7, attack: 1, life: 1, movement: 1));
        var target = Put(B, 5, 1);
        A.Pile.Add(m_fight.MakeCard(190, A));
        // The summon costs 1 and the spell 7, so each passes one filter and fails the other.
        // Between them they satisfy both, which must not be enough.
        A.Hand.AddRange([MakeCard(cheap, A), MakeCard(m_box.Add(new SpellCardData { Id = 69, CostAP = 7 }, "[]"), A)]);
        Assert.False(ChangesHand());
        // This one is a summon and costs 7, so now the rule has to find something.
        A.Hand.Add(MakeCard(dear, A));
        Assert.True(ChangesHand());

        bool ChangesHand()
        {
            string before = Tell();
            Cast(rule, target);
            return Tell() != before;
        }

        // Numbers and costs together show a card that was discarded, fused, drawn or given another
        // cost.
        string Tell() => string.Join(' ', A.Hand.Select(c => $"{c.Number}:{m_fight.Costs.Of(c)}"));
    }

    // The pile is drawn from its end.
    [Theory]
    [InlineData(0, 2)]
    [InlineData(2, 0)]
    public void Recalled_card_goes_to_an_end_of_the_pile(int where, int place)
    {
        B.Pile.AddRange([m_fight.MakeCard(190, B), m_fight.MakeCard(190, B)]);
        var summon = Put(B, 5, 1);
        Cast($"[{{'Do': 'Recall', 'Value': {where}}}]", summon);
        // The pile had two cards. Value 0 puts the third at index 2, where it is drawn next, and
        // value 2 puts it at index 0, where it is drawn last.
        Assert.Equal(place, B.Pile.IndexOf(summon.Card!));
    }

    [Fact]
    public void Played_card_counts_among_those_of_the_hand_that_pay()
    {
        var card = m_box.AddSummon(65, cost: 0, attack: 1, life: 1, movement: 1);
        // One card of the hand has to go to the graveyard. The played card is the only one there,
        // and the play is still accepted.
        card.SecondaryCosts = [new CardCost(CardLocation.OwnHand, CardLocation.OwnGraveyard, 1)];
        A.Hand.Add(MakeCard(card, A));
        Assert.Null(m_fight.Plays.Play(A, 65, CellAt(1, 1), null));
    }

    [Theory]
    [InlineData(5, true)]
    [InlineData(8, false)]
    public void Computer_leaves_out_what_changes_nothing(int column, bool casts)
    {
        // At column 5 there is room behind the creature, and the push moves it. At column 8 it
        // would stay where it is, so the computer sees no use in the spell and chooses nothing.
        Put(B, column, 1);
        A.Hand.Add(MakeCard(m_box.Add(new SpellCardData { Id = 66, CostAP = 1, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'Push'}]"), A));
        A.ActionPoints = 10;
        // Otherwise the end would be near, when cards are worth nothing.
        foreach (var player in m_fight.Players)
            player.Pile.AddRange(Enumerable.Range(0, 3).Select(_ => m_fight.MakeCard((CardDataId)190, player)));
        Assert.Equal(casts, new ComputerPlayer(m_fight, A, new(1)).Choose() != null);
    }

    /// <summary>Of the 14 cards left in the pile one is a second copy of what was given away.</summary>
    [Theory]
    [InlineData(14, 0)]
    [InlineData(3, 3)]
    public void What_was_given_away_comes_back_late(int others, int soonAgain)
    {
        for (ulong seed = 0; seed < 40; seed++)
        {
            // Each seed gets a fight of its own, as the swap depends on chance and the piles have
            // to start alike.
            var fight = new Fight(new(), m_box.Cards, new(seed), new(0), new(1));
            var player = fight.Players[0];
            var kept = fight.MakeCard((CardDataId)190, player);
            player.Hand.AddRange([kept, fight.MakeCard(BROUGHT, player), fight.MakeCard(BROUGHT, player)]);
            player.Pile.AddRange(Enumerable.Range(0, others).Select(_ => fight.MakeCard((CardDataId)190, player)));
            // The copy lies at the end from which cards are drawn, so it would be the first to
            // come if the swap left the pile as it is.
            player.Pile.Add(fight.MakeCard(BROUGHT, player));
            Assert.Equal(2, fight.Turns.Swap(player, player.Hand.Skip(1).Select(static c => c.Number).ToList()).Count);
            // The kept card stays in its place, two new ones fill the hand up to three, and the
            // two given away make up for them in the pile.
            Assert.Equal((kept, 3, others + 1), (player.Hand[0], player.Hand.Count, player.Pile.Count));
            // With 14 others none of the three copies is among the next six cards. With 3 others
            // just four cards are left in the pile, so all of them are dealt and all three copies
            // are seen.
            Assert.Equal(soonAgain, player.Hand.Concat(fight.Turns.Deal(player, 6)).Count(static c => c.Data.Id == BROUGHT));
        }
    }

    [Fact]
    public void Computer_thinks_without_throwing_dice()
    {
        var spell = new SpellCardData
        {
            Id = 72, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new DiceValue { DiceCount = 1, Dice = 6 })],
        };
        A.Hand.Add(MakeCard(m_box.Add(spell), A));
        // With 2 life left most throws would kill it, which makes the spell worth choosing.
        Put(B, 5, 1, properties: "").Life = 2;
        A.ActionPoints = 10;
        m_fight.Journal.TakeBatch();
        Assert.NotNull(new ComputerPlayer(m_fight, A, new(1)).Choose());
        // The computer wanted the spell and so has weighed it, yet no event of that is left in the
        // journal of the real fight.
        Assert.Empty(m_fight.Journal.TakeBatch());
    }

    [Fact]
    public void Who_comes_back_hears_what_areas_carry()
    {
        var area = m_fight.Arrivals.Lay(m_fight.MakeCard(190, A), A, new(2, 1))!;
        m_fight.Effects.GiveProperty(area, SummonProperty.Untargetable, new(A), RuleEnd.Never);
        // This is the state that B gets when he returns. He has missed the event itself, so what
        // still holds has to be told again.
        var told = RunningFight.Describe(m_fight, B, PhaseState.PlayerTurnState, null, null).CurrentEffect;
        Assert.Contains(told, e => e.EventType == EventType.PropertyApplied && e.Int1 == area.Number);
    }

    [Fact]
    public void Who_comes_back_hears_which_relics_are_locked()
    {
        var relic = m_fight.RelicsOf(A).First();
        // Set directly on the relic and not by an effect, so what is told below comes from the
        // state of the piece and not from an earlier event.
        relic.HitLimit = 2;
        var told = RunningFight.Describe(m_fight, B, PhaseState.PlayerTurnState, null, null).CurrentEffect;
        // Single also makes sure that the relics without a limit aren't mentioned.
        var limit = Assert.Single(told, static e => e.EventType == EventType.SetHitLimit);
        Assert.Equal((relic.Number, 2), (limit.Int1, limit.ValueModification1.ValueAfter));
    }

    [Fact]
    public void Who_ends_a_turn_that_began_without_cards_has_lost()
    {
        // B's pile is empty, so his turn begins without a card to draw. That alone doesn't end the
        // fight: he still has this turn to win it.
        m_fight.Turns.Start(B, 0);
        Assert.Null(m_fight.End);
        m_fight.Turns.Finish(B);
        Assert.Equal(A, m_fight.End?.Winner);
    }

    // The first of several obstacles is told, and nothing changes.
    [Theory]
    [InlineData(99, LocationType.Cell, 1, "6bf14e7e-7e2e-484c-9169-4ec4f4f36e32")]
    [InlineData(50, LocationType.Cell, 1, "1f8a1a76-4e77-49d0-bbca-7fa7132af901")]
    [InlineData(51, LocationType.Cell, 1, "7ebc91b1-108e-4926-aaa1-8c00fb15a1c6")]
    [InlineData(52, LocationType.Cell, 1, "44606cff-f785-478d-8ea5-ef332452bd17")]
    [InlineData(53, LocationType.Cell, 2, "7da5ffdf-dae3-424d-8d1e-29f4afd6aa64")]
    [InlineData(53, LocationType.FirstPlayerGod, 1, "7da5ffdf-dae3-424d-8d1e-29f4afd6aa64")]
    [InlineData(54, LocationType.Cell, 1, "e8242211-f105-4cae-9825-6e59e5373f36")]
    [InlineData(55, LocationType.Cell, 1, "79dbeddd-fe52-42d4-8d1e-aa968f8b1c9f")]
    public void Refusals_name_what_is_missing(int card, LocationType where, int column, string reason)
    {
        // With 2 points card 50 is too dear, while the others can be paid and come to their own
        // obstacle. There is no card 99 in the hand, 51 also wants a point from the reserve, 52 a
        // card from the graveyard, and 54 a second target, which is never sent.
        A.ActionPoints = 2;
        m_box.AddSummon(50, cost: 3, attack: 1, life: 1, movement: 1);
        m_box.AddSummon(51, cost: 1, attack: 1, life: 1, movement: 1).SecondaryCosts = [new ApReserveCost(1)];
        m_box.AddSummon(52, cost: 1, attack: 1, life: 1, movement: 1).SecondaryCosts =
            [new CardCost(CardLocation.OwnGraveyard, CardLocation.Nowhere, 1)];
        m_box.AddSummon(53, cost: 1, attack: 1, life: 1, movement: 1);
        m_box.AddSummon(54, cost: 1, attack: 1, life: 1, movement: 1).SecondaryTarget = [CastTarget.AlliedOvrin];
        m_box.Add(new SpellCardData { Id = 55, CostAP = 1, CastTarget = CastTarget.AnyColumn });
        // The number in the hand is set to the id, so that the card of the test case can be played
        // by it.
        for (uint id = 50; id <= 55; id++)
            A.Hand.Add(m_fight.MakeCard(id, A, (int)id));

        var refusal = m_fight.Plays.Play(A, card,
            new() { LocType = where, Cell = where == LocationType.Cell ? new() { X = column, Y = 1 } : null }, null);

        Assert.Equal(new Guid(reason), refusal);
        // A refused play has cost no points, all six cards are still in the hand, and no event was
        // written.
        Assert.Equal((2, 6, 0), (A.ActionPoints, A.Hand.Count, m_fight.Journal.TakeBatch().Count));
    }

    private static Location CellAt(int column, int row) => new() { LocType = LocationType.Cell, Cell = new() { X = column, Y = row } };

    /// <summary>
    /// Each call makes a new card, so properties and rules of one creature don't touch another.
    /// They are set before it is brought, and rules for its arrival have already run when the
    /// method returns.
    /// </summary>
    private Summon Put(FightPlayer owner, int column, int row, string properties = "", int attack = 3, int movement = 0,
        string? rules = null)
    {
        var card = m_box.AddSummon(++m_lastCard, cost: 1, attack, life: 5, movement, rules);
        if (properties.Length > 0)
            card.Properties = [Enum.Parse<SummonProperty>(properties)];
        var summon = m_fight.Arrivals.Bring(MakeCard(card, owner), owner, new(column, row))!;
        // A creature that has just come would sit out the turn, and tests that call Movements.Run
        // want it to walk at once.
        summon.IsSick = false;
        return summon;
    }

    /// <summary>
    /// Runs the effects directly, without hand, costs or a check of the target, so any creature can
    /// be aimed at. The caster is A, so filters by side are seen from there.
    /// </summary>
    private void Cast(string rules, Summon target)
    {
        var spell = MakeCard(m_box.Add(new SpellCardData { Id = ++m_lastCard }, rules), A);
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = spell, Aim = new Spot(target) });
    }

    // The rules of cards that a test adds later are not in the fight's set yet.
    private FightCard MakeCard(CardData card, FightPlayer owner)
        => new((int)card.Id.Value, card.Id.Value, card, owner, m_box.Cards.RulesOf(card.Id));

    /// <summary>
    /// A counts as the source even if the target is his own creature. The damage goes through the
    /// usual way, with resistance, armour and the rules for dying.
    /// </summary>
    private void Hit(Summon target, int amount) => m_fight.Damages.Deal(target, amount, new(A.Number, A));
}
