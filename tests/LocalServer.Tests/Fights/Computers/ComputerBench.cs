/*
 * Sets up one small fight in which the computer plays for `Me`, and gives derived tests the means
 * to arrange it and let it run. The constructor registers the cards, builds the fight from them
 * and fills both piles; a test then places summons, relics and hand cards through the helpers.
 * `Play` is the centre: it asks a `ComputerPlayer` for one idea and carries it out at once, so
 * each later call sees the changed board. `PlayCards`, `PlayCells` and `PlayRows` repeat it and
 * keep one aspect of each idea, while `PlayOn` repeats it until the computer stops and then passes
 * the turn. All helpers work on the same `m_fight`, so scenes must be arranged before the first
 * play.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>A small fight for the tests of the computer player, the cards for it, and a short way to write down a scene.</summary>
public abstract class ComputerBench
{
    /// <summary>
    /// Ids by which the tests name cards. Some are repeated as plain numbers inside the effect
    /// texts below, where the compiler can't check them: 101 is RUNNER, 103 WEAK, 111 GIANT and 231
    /// SEEDLING. Whoever renumbers one of these must change the texts too.
    /// </summary>
    protected const uint RUNNER = 101, STURDY = 102, WEAK = 103, WALL = 104, ROOT = 105, PROMPTER = 106, LEADER = 107, PIE = 108,
        RAGE = 109, THORNS = 110, GIANT = 111, MILD_TRAP = 112, GRIM_TRAP = 113, HOARDER = 114, BOMB = 115, CAKE = 116,
        GLASS = 117, PEA = 118, TREE = 119, KEY = 120, TREASURE = 121, HOLE = 122, BOOK = 123, SPRING = 124, SHADOW = 125,
        GUST = 126, HUSH = 127, HARE = 128, CHEER = 129, ARCHER = 130, HUGGER = 131, SPRINTER = 132, RECALL = 133,
        GUARDIAN = 134, BEAR = 135, TYRANT = 136, SALT = 137, ENCORE = 138, SPURT = 139, DOLL = 140, SAVER = 141,
        SLEEVE = 142, PYRE = 143, BEGGAR = 144, SNARE = 145, BUSH = 146, DRUM = 147, HAIL = 148, SENTRY = 149, BANNER = 150, BALM = 151, DYNAMITE = 152, PISTOL = 153, THRIFT = 154,
        NEIGHBOUR = 155, BELL = 156, BULL = 157, HATCHER = 158, SHOT = 159, DICE = 160, NURSE = 161, PENNY = 162, CHANGE = 163, OWL = 164, STRINGS = 165, PATIENT = 166, HOOK = 167, LEAPER = 168, USHER = 169, BANDIT = 170, PLATES = 171, POLISH = 172,
        SOWER = 173, POSTMAN = 174, SHIELD = 175, COAT = 176, BED = 177, KNIGHT = 178, CLERK = 179, BLAZE = 180, PRICK = 181, BOAR = 182, LOCKS = 183, FLOWERS = 184, HERALD = 185, JUGGLER = 186, BREEZE = 187, ROCK = 188, CRANE = 189, MASK = 191, FAWN = 192, DRAGON = 193, FAREWELL = 194, CARPET = 195, BOAST = 196, ECLIPSE = 197, GAMBLE = 198, NANNY = 199;
    protected const uint SWALLOW = 201, SHELL = 202, BELLOWS = 203, TANGLE = 204, CEMENT = 205, HERMIT = 206, SLINGER = 207, MIDGE = 208, MATCH = 209, COOKER = 210, SACK = 211, ITCH = 212, NOON = 213, SPIDER = 214, GONG = 215, CROW = 230, BOOKIE = 221;

    protected const uint SEEDLING = 231, COUNT = 232, SIEVE = 233, STAG = 234;

    /// <summary>
    /// The scene that the helpers alter and the computer reads. The field is readonly, but the
    /// fight behind it changes with each play.
    /// </summary>
    private protected readonly Fight m_fight;

    /// <summary>A board of three rows in the first player's turn, with 1 action point; one relic of each side is true.</summary>
    protected ComputerBench()
    {
        // The box has to be filled before the fight is made, because the fight gets its cards from
        // it, and the piles need WEAK to be registered.
        var box = new CardBox();
        // Plain bodies without effects. They cost 1, which is just what `Me` can pay in the
        // starting scene, so a test needs no further points to see one played.
        box.AddSummon(RUNNER, cost: 1, attack: 2, life: 2, movement: 4);
        box.AddSummon(STURDY, cost: 1, attack: 1, life: 3, movement: 4);
        box.AddSummon(WEAK, cost: 1, attack: 1, life: 1, movement: 2);
        // `AddSummon` hands back the card data, so that properties, targets or costs which it
        // takes no argument for can be set afterwards.
        box.AddSummon(WALL, cost: 1, attack: 0, life: 7, movement: 4).Properties = [SummonProperty.DontStrike];
        box.AddSummon(ROOT, cost: 1, attack: 2, life: 2, movement: 4).Properties = [SummonProperty.Rooted];
        box.AddSummon(TREE, cost: 1, attack: 3, life: 5, movement: 4).Properties = [SummonProperty.Rooted];
        // This card needs two aims: the cell where it lands and, through `SecondaryTarget`, an
        // allied summon. `Play` passes the second one on as `SecondAim`.
        box.AddSummon(PROMPTER, cost: 1, attack: 1, life: 3, movement: 4, "[{'When': 'Played', 'Do': 'Attack', 'Value': 2}]").SecondaryTarget = [CastTarget.AlliedSummon];
        box.AddSummon(LEADER, cost: 1, attack: 1, life: 1, movement: 1,
            "[{'When': 'Always', 'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 1, 'Until': 'Source'}, {'When': 'Arrives', 'Do': 'Draw'}]");
        // Damage and price are chosen apart from each other. Without armor, PIE fells a RUNNER (2
        // - 2 = 0) but leaves a STURDY with 3 - 2 = 1 life; ROCK costs 5 for less damage than CAKE
        // gives for 2.
        box.AddDamageSpell(PIE, cost: 1, damage: 2);
        box.AddDamageSpell(CAKE, cost: 2, damage: 7);
        box.AddDamageSpell(PEA, cost: 0, damage: 1);
        box.AddDamageSpell(ROCK, cost: 5, damage: 5);
        // Can be aimed at wounded summons alone. A GIANT with its full 6 life is out of reach, but
        // once it has lost 1 the 5 damage is just enough.
        box.Add(new SpellCardData { Id = SALT, CostAP = 1, CastTarget = CastTarget.OpponentWoundedSummon, Effects = [new DamageData(new ConstIntegerValue(5))] });
        box.Add(new SpellCardData { Id = GLASS, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Range', 'Value': 3}]");
        // Two sources of damage: the typed effect hits the aimed summon for 2, the text hits the
        // cells around it for 2. As any summon may be aimed at and the text has no side filter,
        // own summons can suffer from it.
        box.Add(new SpellCardData { Id = BOMB, CostAP = 1, CastTarget = CastTarget.AnySummon, Effects = [new DamageData(new ConstIntegerValue(2))] },
            "[{'On': ['CellsAroundFilterData'], 'Do': 'Damage', 'Value': 2}]");
        box.Add(new SpellCardData { Id = RAGE, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Attack', 'Value': 1}]");
        // Raises two values with one card: a RUNNER goes from 2 attack and 4 movement to 4 and 7.
        box.Add(new SpellCardData { Id = KEY, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Movement', 'Value': 3}, {'Do': 'Attack', 'Value': 2}]");
        box.Add(new SpellCardData { Id = BALM, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Heal', 'Value': 4}, {'Do': 'Attack', 'Value': 1}]");
        box.Add(new AoeCardData { Id = THORNS, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false, Effects = [new DamageData(new ConstIntegerValue(2))] });
        box.Add(new AoeCardData { Id = TREASURE, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Loot, AutoRemoval = true }, "[{'When': 'Entered', 'On': ['PlayerFilterData'], 'Do': 'Reserve', 'Value': 2}]");
        // Takes an own summon off the board in exchange for 9 points of reserve, so its worth lies
        // in the second effect and not in what happens to the target.
        box.Add(new SpellCardData { Id = HOLE, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Recall'}, {'On': ['PlayerFilterData'], 'Do': 'Reserve', 'Value': 9}]");
        box.Add(new SpellCardData { Id = BOOK, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'Do': 'Draw', 'Value': 3}]");
        box.Add(new AoeCardData { Id = SPRING, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false }, "[{'When': 'Entered', 'Do': 'Pull', 'Value': 3}]");
        // The loss of 6 attack is enough to bring a GIANT from 6 down to 0, and it is limited by
        // `Until`. It may be aimed at either side.
        box.Add(new SpellCardData { Id = SHADOW, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Attack', 'Value': -6, 'Until': 'NextTurn'}]");
        box.Add(new SpellCardData { Id = GUST, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Push'}]");
        box.Add(new SpellCardData { Id = HUSH, CastTarget = CastTarget.AnySummon }, "[{'Do': 'Silence'}]");
        box.AddSummon(HARE, cost: 1, attack: 3, life: 1, movement: 7, "[{'When': 'TurnEnds', 'Do': 'Recall'}]").Properties = [SummonProperty.NoSummoningSickness];
        // Assigning `Effects` replaces the whole list, so this way fits a summon created without
        // an effect text. With range 1 to 7 and movement 1, it has to be judged by its shots more
        // than by its steps.
        box.AddSummon(ARCHER, cost: 1, attack: 5, life: 5, movement: 1).Effects = [new ShooterRangeData { RangeMin = new ConstIntegerValue(1), RangeMax = new ConstIntegerValue(7) }];
        box.Add(new SpellCardData { Id = CHEER, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 3}]");
        // Its arrival hurts an ally: the filters take its own side, leave out the card itself and
        // pick one at random. It is strong for its price, but not free of harm when others are
        // there.
        box.AddSummon(HUGGER, cost: 1, attack: 6, life: 6, movement: 4, "[{'When': 'Arrives', 'On': ['SideFilterData', 'NotCasterFilterData', 'RandomSelectionFilterData'], 'Do': 'Damage', 'Value': 1}]");
        box.AddSummon(SPRINTER, cost: 1, attack: 3, life: 3, movement: 4).Properties = [SummonProperty.NoSummoningSickness];
        box.Add(new SpellCardData { Id = RECALL, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SummonCardsFilter'], 'Do': 'Return', 'Value': 1}]");
        box.Add(new SpellCardData { Id = ENCORE, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 1}, {'On': ['SummonCardsFilter'], 'Do': 'Return', 'Value': 1}]");
        // Turns own WEAK summons (103) into GIANTs (111), from 1 attack and 1 life to 6 and 6.
        // With no WEAK on the board it has nothing to change. A filter is written out with `$type`
        // where one of its fields must be set; otherwise its bare name is enough.
        box.Add(new SpellCardData { Id = SPURT, CostAP = 1, CastTarget = CastTarget.AlliedGod }, """
            [{'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.SpecificSummonFilterData', 'SummonCardId': 103}],
              'Do': 'Transform', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 111}}]
            """);
        // Passes on what it has just received: hit for 4, it deals 4 to one random target. `Value`
        // 1 in the side filter means the other side, while the bare name means the own one.
        box.AddSummon(DOLL, cost: 5, attack: 3, life: 6, movement: 4, """
            [{'When': 'Wounded', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, 'RandomSelectionFilterData'],
              'Do': 'Damage', 'Value': {'$type': 'com.corvane.zep.data.EffectHolderLastDamageReceived'}}]
            """);
        box.AddSummon(GUARDIAN, cost: 1, attack: 1, life: 2, movement: 4, "[{'When': 'Played', 'Do': 'Guard', 'Until': 'Source'}]").SecondaryTarget = [CastTarget.AlliedSummonOrOvrinWithoutDamageReflection];
        // The centre is left on and the three directions are off, so the effect looks at the
        // card's own cell and not at its neighbours. The wounds filter then makes it depend on the
        // card's own state.
        box.AddSummon(BEAR, cost: 6, attack: 9, life: 9, movement: 4, """
            [{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.CellsAroundFilterData', 'Center': true, 'Front': false, 'Behind': false, 'Sides': false},
                {'$type': 'com.corvane.zep.data.WoundsFilterData', 'Value': 1}],
              'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 18}, 'Until': 'Source'}]
            """);
        // Weakens the other side's summons in its row by 3 for as long as it is there, so a RUNNER
        // with 2 attack is no threat in that row but keeps its strength in another.
        box.AddSummon(TYRANT, cost: 6, attack: 4, life: 6, movement: 3, "[{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, 'OnSameRowFilterData'], 'Do': 'Attack', 'Value': -3, 'Until': 'Source'}]");
        box.AddSummon(GIANT, cost: 6, attack: 6, life: 6, movement: 4);
        box.AddSummon(HOARDER, cost: 2, attack: 2, life: 2, movement: 4).SecondaryCosts = [new ApReserveCost { Quantity = 1 }];
        // The second number of each pair serves as both damage and price: MILD_TRAP costs 0 and
        // deals 0, GRIM_TRAP costs 9 and deals 9. The price thus tells the two apart without a
        // look at the effect.
        foreach (var (trap, damage) in new[] { (MILD_TRAP, 0), (GRIM_TRAP, 9) })
            box.Add(new AoeCardData { Id = trap, CostAP = damage, AoeType = AoeType.Trap, AutoRemoval = true, Effects = [new DamageData(new ConstIntegerValue(damage))] });
        // Kept in a variable because two members have to be set on the same card. It shoots as
        // ARCHER does, with the same numbers, but is rooted.
        var sentry = box.AddSummon(SENTRY, cost: 1, attack: 5, life: 5, movement: 1);
        (sentry.Properties, sentry.Effects) = ([SummonProperty.Rooted], [new ShooterRangeData { RangeMin = new ConstIntegerValue(1), RangeMax = new ConstIntegerValue(7) }]);
        box.AddSummon(BANNER, cost: 1, attack: 0, life: 5, movement: 1, "[{'When': 'Always', 'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 2, 'Until': 'Source'}]").Properties = [SummonProperty.Rooted];
        box.Add(new SpellCardData { Id = HAIL, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}], 'Do': 'Damage', 'Value': 2}]");
        box.Add(new AoeCardData { Id = SNARE, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Trap, AutoRemoval = true, Effects = [new DamageData(new ConstIntegerValue(3))] });
        box.Add(new AoeCardData { Id = BUSH, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Bush });
        box.Add(new AoeCardData { Id = DRUM, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false }, "[{'When': 'Entered', 'Do': 'Attack', 'Value': 2}]");
        box.Add(new SpellCardData { Id = SLEEVE, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'Do': 'Discard'}, {'Do': 'Draw', 'Value': 3}]");
        box.Add(new SpellCardData { Id = PYRE, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(1))], SecondaryCosts = [new AllAPConsumption()] });
        // Besides its 3 points it takes three cards out of the own graveyard. The constructor
        // fills just the piles, so a test has to bring cards into the graveyard before this one
        // can be played.
        box.AddSummon(BEGGAR, cost: 3, attack: 9, life: 9, movement: 4).SecondaryCosts = [new CardCost { From = CardLocation.OwnGraveyard, To = CardLocation.Nowhere, Quantity = 3 }];
        // Its attack grows with the reserve: 4 with none, 7 with 3 points. Spending reserve
        // therefore weakens it, which the computer has to weigh.
        box.AddSummon(SAVER, cost: 5, attack: 4, life: 2, movement: 4,
            "[{'When': 'Always', 'Do': 'Attack', 'Value': {'$type': 'com.corvane.zep.data.NumberOfAPInReserveValue', 'ValuePerAP': 1}, 'Until': 'Source'}]");
        // The single point of reserve is an extra cost on top of the 1 action point; having one of
        // the two isn't enough.
        box.Add(new SpellCardData
        {
            Id = DYNAMITE, CostAP = 1, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(5))], SecondaryCosts = [new ApReserveCost { Quantity = 1 }],
        });
        box.Add(new SpellCardData { Id = PISTOL, CostAP = 2, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Charge'}]");
        box.Add(new SpellCardData { Id = FLOWERS, CostAP = 6, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 2}, {'On': ['SummonCardsFilter'], 'Do': 'Return', 'Value': 2}]");
        // Summons and relics are both allowed and there is no side filter, so the 5 damage at the
        // end of the turn may hit an own relic as well as the rival's.
        box.AddSummon(JUGGLER, cost: 1, attack: 1, life: 9, movement: 1,
            "[{'When': 'TurnEnds', 'On': [{'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true, 'Ovrin': true}, 'NotCasterFilterData', 'RandomSelectionFilterData'], 'Do': 'Damage', 'Value': 5}]");
        box.AddSummon(HERALD, cost: 1, attack: 1, life: 5, movement: 1, "[{'When': 'AllyArrives', 'Do': 'Charge'}]");
        box.Add(new AoeCardData { Id = THRIFT, AoeType = AoeType.Prism, AutoRemoval = true }, "[{'When': 'Entered', 'On': ['PlayerFilterData'], 'Do': 'Reserve', 'Value': 1}]");
        box.AddSummon(BELL, cost: 1, attack: 1, life: 1, movement: 4, "[{'When': 'Arrives', 'On': ['SideFilterData', 'NotCasterFilterData'], 'Do': 'Charge'}]");
        box.AddSummon(BULL, cost: 1, attack: 5, life: 5, movement: 4, "[{'When': 'Arrives', 'Do': 'Charge'}]");
        // Brings a WEAK (103) along, but just into spawn cells that are empty; if they are all
        // taken, it comes alone.
        box.AddSummon(HATCHER, cost: 1, attack: 4, life: 6, movement: 4, """
            [{'When': 'Arrives', 'On': ['SpawnCellFilterData', 'EmptynessFilterData'], 'Do': 'Summon', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 103}}]
            """);
        box.Add(new SpellCardData { Id = SHOT, CostAP = 3, CastTarget = CastTarget.SummonOrOvrin, Effects = [new DamageData(new ConstIntegerValue(1))] });
        // One die with six sides, so 1 to 6 damage. Without armor, a summon with 1 life is sure to
        // fall, while one with 6 falls in one case of six.
        box.Add(new SpellCardData { Id = DICE, CostAP = 2, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new DiceValue { DiceCount = 1, Dice = 6 })] });
        // The filters narrow the choice to own relics that are wounded, and the random pick stands
        // last. When no own relic is wounded, there is nothing to heal.
        box.AddSummon(NURSE, cost: 1, attack: 1, life: 1, movement: 4, """
            [{'When': 'Arrives', 'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Ovrin': true}, 'WoundsFilterData', 'RandomSelectionFilterData'], 'Do': 'Heal', 'Value': 2}]
            """);
        box.AddSummon(OWL, cost: 1, attack: 2, life: 5, movement: 4, "[{'When': 'Arrives', 'Do': 'Draw'}]");
        box.AddSummon(PENNY, cost: 1, attack: 3, life: 5, movement: 4, "[{'When': 'Always', 'Do': 'Luck', 'Until': 'Source'}]");
        // Joins three pairs of coin and draw into one list of six effects. Each draw must directly
        // follow its coin, as it depends on that result; the card gives 0 to 3 cards.
        box.Add(new SpellCardData { Id = CHANGE, CostAP = 1, CastTarget = CastTarget.AlliedGod },
            $"[{string.Join(", ", Enumerable.Repeat("{'Do': 'Coin'}, {'If': 'Success', 'Do': 'Draw'}", 3))}]");
        box.AddSummon(NEIGHBOUR, cost: 1, attack: 1, life: 3, movement: 4, "[{'When': 'Always', 'On': ['SideFilterData', 'OnAdjacentRowsFilterData'], 'Do': 'Attack', 'Value': 2, 'Until': 'Source'}]");
        box.Add(new SpellCardData { Id = STRINGS, CostAP = 5, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'ChangeSide'}]");
        box.AddSummon(PATIENT, cost: 5, attack: 3, life: 9, movement: 4, "[{'When': 'Wounded', 'Do': 'Draw'}]");
        box.Add(new SpellCardData { Id = HOOK, CostAP = 1, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'Recall'}]");
        box.Add(new SpellCardData { Id = FAREWELL, CostAP = 4, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'Recall', 'Value': 1}]");
        box.Add(new AoeCardData { Id = CARPET, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false },
            "[{'When': 'Always', 'On': ['SideFilterData', 'OnSameRowFilterData'], 'Do': 'Attack', 'Value': 1, 'Until': 'Source'}]");
        // The damage is read from the reserve: 4 points deal 4, and an empty reserve makes the
        // card worthless although it still costs 3.
        box.Add(new SpellCardData { Id = BOAST, CostAP = 3, CastTarget = CastTarget.SummonOrOvrin, Effects = [new DamageData(new NumberOfAPInReserveValue { ValuePerAP = 1 })] });
        box.Add(new SpellCardData { Id = ECLIPSE, CostAP = 3, CastTarget = CastTarget.AlliedGod }, """
            [{'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}],
              'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 18}, 'Until': 'NextTurn'}]
            """);
        // One coin decides between two outcomes. Success adds the present attack once more, so 3
        // becomes 6; failure takes the own summon off the board.
        box.Add(new SpellCardData { Id = GAMBLE, CostAP = 1, CastTarget = CastTarget.AlliedSummon },
            "[{'Do': 'Coin'}, {'If': 'Success', 'Do': 'Attack', 'Value': {'$type': 'com.corvane.zep.data.TargetCurrentAttackValue'}}, {'If': 'Failure', 'Do': 'Recall'}]");
        // Here `If` holds filters instead of a coin's result. They look at the card's own cell and
        // its wounds, while `On` gives the property to the own relics, so condition and target are
        // different things.
        box.AddSummon(NANNY, cost: 1, attack: 4, life: 9, movement: 4, """
            [{'When': 'Always', 'If': [{'$type': 'com.corvane.zep.data.CellsAroundFilterData', 'Center': true, 'Front': false, 'Behind': false, 'Sides': false},
                {'$type': 'com.corvane.zep.data.WoundsFilterData', 'Value': 1}],
              'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Ovrin': true}],
              'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 37}, 'Until': 'Source'}]
            """);
        // The same effect and target as HOOK, but for 3 points instead of 1, so the two differ in
        // whether the gain is worth the price.
        box.Add(new SpellCardData { Id = CRANE, CostAP = 3, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'Recall'}]");
        box.AddSummon(LEAPER, cost: 1, attack: 3, life: 4, movement: 4, "[{'When': 'TurnStarts', 'Do': 'Teleport'}]");
        box.AddSummon(USHER, cost: 1, attack: 1, life: 1, movement: 4, "[{'When': 'AllyArrives', 'Do': 'Pull', 'Value': 2}]");
        // As with CHANGE, three coins for 0 to 3 cards. `When` is repeated in both halves because
        // each effect has its own moment.
        box.AddSummon(BANDIT, cost: 1, attack: 3, life: 4, movement: 4,
            $"[{string.Join(", ", Enumerable.Repeat("{'When': 'Arrives', 'Do': 'Coin'}, {'When': 'Arrives', 'If': 'Success', 'Do': 'Draw'}", 3))}]");
        box.Add(new SpellCardData { Id = PLATES, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': ['SideFilterData'], 'Do': 'Armor', 'Value': 2}]");
        // Adds the present armor once more: after PLATES has given 2, it makes 4. On summons
        // without armor it adds 0, so the order of the two cards matters.
        box.Add(new SpellCardData { Id = POLISH, CostAP = 1, CastTarget = CastTarget.AlliedGod },
            "[{'On': ['SideFilterData'], 'Do': 'Armor', 'Value': {'$type': 'com.corvane.zep.data.TargetCurrentArmorValue'}}]");
        box.AddSummon(POSTMAN, cost: 1, attack: 1, life: 3, movement: 4, "[{'When': 'Dies', 'Do': 'Draw', 'Value': 2}]");
        // Fills up to three empty spawn cells with a WEAK (103) each; fewer empty cells mean fewer
        // summons.
        box.Add(new SpellCardData { Id = SOWER, CostAP = 1, CastTarget = CastTarget.AlliedGod }, """
            [{'On': ['SpawnCellFilterData', 'EmptynessFilterData', {'$type': 'com.corvane.zep.data.RandomSelectionFilterData', 'TargetsCount': 3}],
              'Do': 'Summon', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 103}}]
            """);
        box.Add(new SpellCardData { Id = SHIELD, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Armor', 'Value': 3}]");
        box.Add(new SpellCardData { Id = COAT, CostAP = 1, CastTarget = CastTarget.AlliedSummon }, "[{'Do': 'Armor', 'Value': 2}, {'Do': 'Movement'}]");
        // The first filter is centred on whoever entered and keeps just that cell. The others let
        // through summons of the other side, so own summons can cross it unharmed.
        box.Add(new AoeCardData { Id = BED, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false }, """
            [{'When': 'Entered', 'On': [{'$type': 'com.corvane.zep.data.CellsAroundTriggererFilterData', 'Center': true, 'Front': false, 'Behind': false, 'Sides': false},
                {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}, {'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}],
              'Do': 'Damage', 'Value': 2}]
            """);
        box.AddSummon(KNIGHT, cost: 3, attack: 2, life: 5, movement: 4, "[{'When': 'Played', 'Do': 'Guard', 'Until': 'Source'}]").SecondaryTarget = [CastTarget.AlliedSummonOrOvrinWithoutDamageReflection];
        box.Add(new SpellCardData { Id = LOCKS, CostAP = 1, CastTarget = CastTarget.AlliedOvrin }, "[{'Do': 'HitLimit', 'Value': 2}]");
        box.AddSummon(CLERK, cost: 1, attack: 1, life: 5, movement: 1, "[{'When': 'TurnStarts', 'Do': 'Draw'}]");
        box.Add(new SpellCardData { Id = BLAZE, CostAP = 1, CastTarget = CastTarget.AlliedGod }, "[{'On': [{'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Damage', 'Value': 1}]");
        // The 1 damage and the 3 attack go to the same own summon. A WEAK has just 1 life and
        // falls to it, whereas a STURDY is left with 2 life and 4 attack.
        box.Add(new SpellCardData { Id = PRICK, CostAP = 1, CastTarget = CastTarget.AlliedSummon, Effects = [new DamageData(new ConstIntegerValue(1))] }, "[{'Do': 'Attack', 'Value': 3}]");
        box.AddSummon(BOAR, cost: 1, attack: 3, life: 5, movement: 4, "[{'When': 'Wounded', 'Do': 'Pull', 'Value': 2}]");
        box.Add(new SpellCardData { Id = BREEZE, CostAP = 1, CastTarget = CastTarget.AlliedGod },
            "[{'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Pull', 'Value': 3}]");
        // The 6 attack and 6 life are gone on arrival, as it turns into a RUNNER (101) with 2 and
        // 2. Judging it by its printed numbers gives a wrong answer.
        box.AddSummon(MASK, cost: 1, attack: 6, life: 6, movement: 4,
            "[{'When': 'Arrives', 'Do': 'Transform', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 101}}]");
        box.AddSummon(FAWN, cost: 4, attack: 3, life: 3, movement: 4, "[{'When': 'Dies', 'On': ['SideFilterData'], 'Do': 'Attack', 'Value': 2}]");
        box.AddSummon(DRAGON, cost: 8, attack: 6, life: 7, movement: 4, "[{'When': 'Arrives', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, 'OnSameRowFilterData'], 'Do': 'Damage', 'Value': 4}]");
        // No side filter, so its death deals 2 damage to own neighbours too.
        box.AddSummon(HERMIT, cost: 3, attack: 2, life: 4, movement: 4, "[{'When': 'Dies', 'On': ['CellsAroundFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Damage', 'Value': 2}]");
        // Differs from CROW in a single flag: this one shoots at relics in its row, CROW at
        // summons.
        box.AddSummon(SLINGER, cost: 6, attack: 2, life: 7, movement: 3, """
            [{'When': 'TurnEnds', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Ovrin': true}, 'OnSameRowFilterData'], 'Do': 'Shoot'}]
            """);
        box.AddSummon(CROW, cost: 6, attack: 2, life: 7, movement: 3, """
            [{'When': 'TurnEnds', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}, 'OnSameRowFilterData'], 'Do': 'Shoot'}]
            """);
        // Each wound throws a coin, and success heals 99, far more than its 3 life. A hit that
        // doesn't kill may thus achieve nothing.
        box.AddSummon(MIDGE, cost: 4, attack: 6, life: 3, movement: 4, "[{'When': 'Wounded', 'Do': 'Coin'}, {'When': 'Wounded', 'If': 'Success', 'Do': 'Heal', 'Value': 99}]");
        box.AddSummon(MATCH, cost: 1, attack: 3, life: 3, movement: 4, "[{'When': 'TurnEnds', 'Do': 'Damage', 'Value': 1}]");
        // The centre is set and the directions are left at their defaults, unlike the cards above
        // that switch them off to reach one cell alone.
        box.Add(new AoeCardData { Id = COOKER, CostAP = 2, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Glyph, AutoRemoval = false },
            "[{'When': 'TurnStarts', 'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.CellsAroundFilterData', 'Center': true}], 'Do': 'Attack', 'Value': 1}]");
        box.Add(new SpellCardData { Id = SACK, CostAP = 5, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(5))] },
            "[{'On': ['PlayerFilterData'], 'Do': 'Give', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 111}}]");
        box.Add(new SpellCardData { Id = ITCH, CostAP = 1, CastTarget = CastTarget.OpponentSummon }, "[{'Do': 'Poison', 'Value': 1}]");
        box.AddSummon(SWALLOW, cost: 1, attack: 2, life: 3, movement: 7);
        box.AddSummon(GONG, cost: 5, attack: 3, life: 4, movement: 4, "[{'When': 'Arrives', 'On': ['SideFilterData', 'NotCasterFilterData'], 'Do': 'Charge'}]");
        box.AddSummon(BOOKIE, cost: 3, attack: 3, life: 4, movement: 4, "[{'When': 'Thrown', 'Do': 'Attack', 'Value': 1}]");
        box.AddSummon(SPIDER, cost: 4, attack: 3, life: 4, movement: 4, "[{'When': 'EnemyDies', 'Do': 'Draw'}]");
        // Takes 2 movement from the other side's summons while it stands: a WEAK is left with 0, a
        // RUNNER with 2.
        box.AddSummon(NOON, cost: 1, attack: 3, life: 4, movement: 2, """
            [{'When': 'Always', 'On': [{'$type': 'com.corvane.zep.data.SideFilterData', 'Value': 1}, {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}],
              'Do': 'Movement', 'Value': -2, 'Until': 'Source'}]
            """);
        // The aimed summon takes 4 and the summons around it 2 each. Neighbours of either side
        // count, so own ones standing close are hurt too.
        box.Add(new SpellCardData { Id = SHELL, CostAP = 3, CastTarget = CastTarget.OpponentSummon, Effects = [new DamageData(new ConstIntegerValue(4))] },
            "[{'On': ['CellsAroundFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Damage', 'Value': 2}]");
        // Its property is bounded by `Until`, while the one CEMENT sets has no such limit in its
        // text.
        box.Add(new AoeCardData { Id = TANGLE, CostAP = 1, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Trap, AutoRemoval = true },
            "[{'When': 'Entered', 'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 5}, 'Until': 'SecondTurn'}]");
        box.Add(new AoeCardData { Id = CEMENT, CostAP = 1, CastTarget = CastTarget.EmptyAlliedCellsWithNoAOE, AoeType = AoeType.Trap, AutoRemoval = true },
            "[{'When': 'Entered', 'Do': 'Property', 'Value': {'$type': 'com.corvane.zep.data.SetPropertyData', 'PropertyType': 17}}]");
        // The damage comes first and hits summons of both sides; the attack then goes to the own
        // ones. An own WEAK falls before it could profit, so the card pays off with sturdier
        // summons.
        box.Add(new SpellCardData { Id = BELLOWS, CostAP = 2, CastTarget = CastTarget.AlliedGod }, """
            [{'On': [{'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Damage', 'Value': 1},
             {'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.IsOneOfFilterData', 'Summoning': true}], 'Do': 'Attack', 'Value': 2, 'Until': 'TurnEnd'}]
            """);
        // 231 is its own id: when it dies, it gives a new SEEDLING, so killing it doesn't get rid
        // of it.
        box.AddSummon(SEEDLING, cost: 1, attack: 1, life: 1, movement: 4,
            "[{'When': 'Dies', 'Do': 'Give', 'Value': {'$type': 'com.corvane.zep.data.SpecificSummonCardFilter', 'CardDataId': 231}}]");
        box.Add(new SpellCardData { Id = SIEVE, CostAP = 2, CastTarget = CastTarget.AlliedGod }, "[{'Do': 'Return', 'Value': 2}]");
        box.AddSummon(COUNT, cost: 5, attack: 3, life: 4, movement: 3).Properties = [SummonProperty.CantDie];
        // The wounds filter has no exception for the card itself, so once wounded it counts among
        // its own targets and goes from 5 attack to 7.
        box.AddSummon(STAG, cost: 6, attack: 5, life: 7, movement: 4,
            "[{'When': 'Always', 'On': ['SideFilterData', {'$type': 'com.corvane.zep.data.WoundsFilterData'}], 'Do': 'Attack', 'Value': 2, 'Until': 'Source'}]");
        m_fight = new(new() { Rows = 3 }, box.Cards, new(1), new(0), new(1));
        // The turn is set by hand instead of through `Turns.Start`, so nothing that belongs to the
        // start of a turn runs here. The action points must therefore be given as well; a test
        // that needs more sets them anew.
        m_fight.Current = Me;
        Me.ActionPoints = 1;
        // Thirty equal cards for each player make a draw predictable: it yields a WEAK, whatever
        // the order of the pile. `AddRange` runs through the query at once, so the cards are made
        // here, one call for each.
        foreach (var player in m_fight.Players)
            player.Pile.AddRange(Enumerable.Range(0, 30).Select(_ => m_fight.MakeCard((CardDataId)WEAK, player)));
    }

    /// <summary>
    /// The side the computer plays in these tests, and the one whose turn it is at the beginning.
    /// </summary>
    private protected FightPlayer Me => m_fight.Players[0];
    private protected FightPlayer Rival => m_fight.Players[1];

    /// <summary>The only true one is in the first row.</summary>
    protected void BareRelic(int life)
    {
        // Life is given to the false relics too, so they can't be told from the true one by it.
        foreach (var relic in m_fight.RelicsOf(Me))
            (relic.Type, relic.IsRevealed, relic.Life) = (relic.Cell.Y == 0 ? OvrinType.Ivory : OvrinType.Fake, true, life);
    }

    /// <summary>Those of these rows are true.</summary>
    protected void ShowRivalRelics(params int[] rows)
    {
        // Called without rows, it makes all of them false. Life and `IsGone` stay as they were.
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed) = (rows.Contains(relic.Cell.Y) ? OvrinType.Ivory : OvrinType.Fake, true);
    }

    /// <summary>The rival's is in the first row, the own in the second.</summary>
    protected void ShowLastRelics()
    {
        foreach (var player in m_fight.Players)
        {
            // The true relics lie in different rows on purpose of the scene: attacking the rival's
            // in row 0 and guarding the own in row 1 call for different places.
            foreach (var relic in m_fight.RelicsOf(player))
                (relic.Type, relic.IsRevealed) = (relic.Cell.Y == (player == Me ? 1 : 0) ? OvrinType.Ivory : OvrinType.Fake, true);
        }
    }

    /// <summary>A letter for each row: T true, f false, h true and s false but nobody else knows it, - fallen.</summary>
    protected void SetRelics(string mine, string theirs)
    {
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
        {
            // The row picks the letter, so each text needs one for each of the three rows; a
            // shorter one throws. With "Th-" row 0 is true and known, row 1 true but hidden, row 2
            // fallen. A fallen relic is also set to false and revealed, and any other letter than
            // '-' brings one back.
            char kind = (relic.Owner == Me ? mine : theirs)[relic.Cell.Y];
            (relic.Type, relic.IsGone, relic.IsRevealed) = (kind is 'T' or 'h' ? OvrinType.Ivory : OvrinType.Fake, kind == '-', kind is not ('h' or 's'));
        }
    }

    private protected void SetLives(FightPlayer side, params int[] lives)
    {
        // One number for each row, starting with the first. Too few throw an
        // `IndexOutOfRangeException`, further ones are ignored.
        foreach (var relic in m_fight.RelicsOf(side))
            relic.Life = lives[relic.Cell.Y];
    }

    protected void Hold(params ReadOnlySpan<uint> cards)
    {
        // Puts the cards straight into the own hand, on top of what is there and without a draw.
        // The same id given twice makes two cards.
        foreach (uint card in cards)
            Me.Hand.Add(m_fight.MakeCard((CardDataId)card, Me));
    }

    /// <summary>
    /// Puts a summon on the board without hand or payment, and not sick, so it can act in this very
    /// turn. Column comes before row. The `!` assumes that the arrival succeeds, so choose a free
    /// cell.
    /// </summary>
    private protected Summon Bring(uint card, FightPlayer player, int column, int row)
        => m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)card, player), player, new(column, row), isSick: false)!;

    /// <summary>A whole turn of the computer, and the rival's next one, in which he plays nothing. The number of who has won, if the fight is over.</summary>
    protected int? PlayOn(bool withRival = true)
    {
        // Each call plays one idea and decides anew from the board it left behind; the loop ends
        // when the computer would rather stop.
        while (Play() != null)
        {
        }
        m_fight.Turns.Finish(Me);
        // The fight may have been decided by now, so the rival's turn starts just while `End` is
        // unset.
        if (withRival && m_fight.End == null)
            m_fight.Turns.Start(Rival, 0);
        // Asked a second time because the start of the rival's turn may itself end the fight.
        if (withRival && m_fight.End == null)
            m_fight.Turns.Finish(Rival);
        // Null stands for two cases: the fight goes on, or it has ended without a winner.
        return m_fight.End?.Winner?.Number;
    }

    /// <summary>Everybody has seen it go back to the rival's hand.</summary>
    protected void ShowHare() => Show(HARE);

    /// <summary>
    /// Goes through `Decks.ToHand` with the playground as the origin, rather than adding to the
    /// hand directly as `Hold` does, so the card arrives as one that came back from the board.
    /// </summary>
    protected void Show(uint card) => m_fight.Decks.ToHand(m_fight.MakeCard((CardDataId)card, Rival), Rival, CardLocation.Playground);

    /// <summary>What he plays one after the other; 0 for nothing.</summary>
    protected uint[] PlayCards(int count) => [.. Enumerable.Range(0, count).Select(_ => Play()?.Card.Data.Id.Value ?? 0)];

    /// <summary>At which cells he aims.</summary>
    private protected Cell?[] PlayCells(int count) => [.. Enumerable.Range(0, count).Select(_ => Play()?.Aim.Cell)];

    /// <summary>The rows in which he plays; -1 for none.</summary>
    protected int[] PlayRows(int count) => [.. PlayCells(count).Select(static c => c?.Y ?? -1)];

    /// <summary>Null when the computer would rather end its turn.</summary>
    private protected Idea? Play()
    {
        // A new computer player with the same argument for each choice, so no plan is carried over
        // in the object; what differs between two calls is the fight.
        var idea = new ComputerPlayer(m_fight, Me, new(1)).Choose();
        // The reserve has to be taken before the card is played, since the idea counts on those
        // points for its price.
        if (idea is { NeedsReserve: true })
            m_fight.Plays.UseReserve(Me);
        // Without an idea nothing is carried out and the board stays as it is.
        if (idea is { } play)
            m_fight.Plays.Carry(Me, play.Card, play.Aim, play.SecondAim);
        // The idea is returned after it was carried out. Callers that ask for a fixed count go on
        // after a null, so their arrays have full length, with 0, null or -1 in those places.
        return idea;
    }
}
