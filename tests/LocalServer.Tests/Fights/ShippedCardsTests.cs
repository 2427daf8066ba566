/*
 * Checks cards from the real content folder by playing small scenes in a fight and comparing the
 * board, hands and life afterwards. xUnit makes a new instance of the class for every test case,
 * so each case gets a fresh fight, while the card set is read once and shared. Scenes are set in
 * row 2, where A walks towards higher columns and B towards lower ones. Tests place summons with
 * Put, then drive the fight through Move, Cast and Hurt, or call its parts directly where a whole
 * turn or a paid play would get in the way.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace LocalServer.Tests.Fights;

/// <summary>Cards of the set that players have, where their texts promise something that is easy to break.</summary>
public class ShippedCardsTests
{
    /// <summary>
    /// Ids as they stand in the content. They are constants because InlineData accepts nothing
    /// else, and are cast to CardDataId where a card is made.
    /// </summary>
    private const uint TRUNK = 3010, BATNIP = 3002, SILENT_SNARE = 3601, UNDERTOW = 4702, INTERMISSION = 3018, ENCORE = 3024, SANDBAG = 3025, UNDERSTUDY = 3026, HOT_COALS = 3104, IMPATIENT_USHER = 3108, BOWLING_BULL = 3112, LOOSE_THREAD = 3607, WALL_OF_WOOL = 3003, COMET = 3105,
        MISSED_ME_MIDGE = 3410, LUCKY_DIP = 3411, THE_HOUSE = 3412, TWO_HEADED_PENNY = 3413, BANK_VOLE = 3513, CLAQUE_OF_EIGHT = 3613, DEJA_VU = 3713, WORRIED_AUNT = 3814,
        SPYGLASS = 3203, PATIENT_HERON = 3204, GOAT = 3109, COMPOST_COW = 4009, SPROUT = 4050, SLINGSHOT_STORK = 3212, FREE_SCARF = 3603, PUNCTUAL_CUCKOO = 3703, STAGE_BOMB = 3020, RUNAWAY_PATIENT = 3808, ELEPHANT = 3013, HAMSTER = 3510;

    /// <summary>
    /// A failure to find or read the content surfaces here as a type initialization error, so every
    /// test of the class fails with it.
    /// </summary>
    private static readonly CardSet s_set = CardSet.Read(ContentFolder(), []);

    private readonly Fight m_fight = new(new(), new FightCards(s_set.Records, s_set.Rules), new(1), new(0), new(1));

    private FightPlayer A => m_fight.Players[0];
    private FightPlayer B => m_fight.Players[1];

    [Fact]
    public void Silent_Snare_stops_the_walk_under_way()
    {
        // The trap lies at column 7, one step ahead of the walker at 8. The second Move must leave
        // him there.
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SILENT_SNARE, A), A, new(7, 2));
        var walker = Put(B, BATNIP, 8);
        Move(B);
        Move(B);
        Assert.Equal(7, walker.Cell.X);
    }

    [Fact]
    public void Silent_Snare_lets_go_after_one_missed_walk()
    {
        m_fight.Turns.Start(A, 0);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SILENT_SNARE, A), A, new(7, 2));
        m_fight.Turns.Start(B, 0);
        var walker = Put(B, BATNIP, 8);
        Move(B);
        // Holds the walker's column after each of B's next two turns: still 7 after the first,
        // below 7 after the second. Both players' turns are started in order, so that the snare
        // can run out.
        List<int> columns = [];
        for (int i = 0; i < 2; i++)
        {
            m_fight.Turns.Start(A, 0);
            m_fight.Turns.Start(B, 0);
            Move(B);
            columns.Add(walker.Cell.X);
        }
        Assert.Equal((7, true), (columns[0], columns[1] < 7));
    }

    [Fact]
    public void Undertow_moves_the_whole_queue()
    {
        // The three stand without gaps, so each one's way back is partly taken by the next. All
        // must still move two columns and keep their order.
        Summon[] queue = [Put(B, TRUNK, 4), Put(B, TRUNK, 5), Put(B, TRUNK, 6)];
        var spell = m_fight.MakeCard((CardDataId)UNDERTOW, A);
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = spell, Aim = new Spot(A) });
        Assert.Equal([6, 7, 8], queue.Select(s => s.Cell.X));
    }

    [Theory]
    [InlineData(BATNIP, 2)]
    [InlineData(TRUNK, 0)]
    public void Goat_runs_its_lap_only_if_it_survives(uint victim, int damage)
    {
        Put(A, GOAT, 1);
        Put(B, victim, 2);
        Move(A);
        // Both victims fall, so the count of 0 holds in either case and the relic tells them
        // apart: it loses 2 after the Batnip and nothing after the Trunk.
        Assert.Equal((0, damage), (m_fight.SummonsOf(B).Count, m_fight.Options.RelicLife - m_fight.RelicsOf(B)[2].Life));
    }

    [Theory]
    [InlineData(BATNIP, true, 1)]
    [InlineData(BATNIP, false, 1)]
    [InlineData(TRUNK, true, 0)]
    [InlineData(TRUNK, false, 0)]
    public void Compost_Cow_sows_only_if_she_survives(uint victim, bool strikes, int sprouts)
    {
        Put(A, COMPOST_COW, 1);
        // With 1 life the victim falls whoever strikes first, which leaves the cow's own survival
        // as the difference between the cases.
        Put(B, victim, 2).Life = 1;
        Move(strikes ? A : B);
        Assert.Empty(m_fight.SummonsOf(B));
        Assert.Equal(sprouts, m_fight.SummonsOf(A).Count(static s => s.Data.Id.Value == SPROUT));
    }

    [Fact]
    public void Who_is_wrapped_up_does_not_shoot()
    {
        var stork = Put(B, SLINGSHOT_STORK, 6);
        // The first Finish proves that the stork does shoot at the relic from there. Without it,
        // the unchanged life after the second would prove nothing.
        m_fight.Turns.Finish(B);
        int before = m_fight.RelicsOf(A)[2].Life;
        A.ActionPoints = 1;
        Cast(FREE_SCARF, new(stork));
        m_fight.Turns.Finish(B);
        Assert.Equal((m_fight.Options.RelicLife - stork.Attack, before), (before, m_fight.RelicsOf(A)[2].Life));
    }

    /// <summary>She takes the last card just before the turn's own draw.</summary>
    [Fact]
    public void Punctual_Cuckoo_costs_no_turn()
    {
        Put(A, PUNCTUAL_CUCKOO, 2);
        A.Pile.Add(m_fight.MakeCard((CardDataId)TRUNK, A));
        // The pile holds a single card, so the turn's own draw finds it empty, and that must not
        // yet begin the last turn. The next Start, with nothing left to take, does.
        m_fight.Turns.Start(A, 0);
        Assert.Equal((1, false), (A.Hand.Count, A.PlaysLastTurn));
        m_fight.Turns.Start(A, 0);
        Assert.True(A.PlaysLastTurn);
    }

    /// <summary>He runs as he is hurt, but only into the next cell, which the blast reaches, too.</summary>
    [Fact]
    public void Stage_Bomb_hurts_nobody_twice()
    {
        // The trunk at 4 leaves column 5 as the one free cell before the patient, so he ends
        // there, still within the blast. Had it hit him again, he would lack more than 3 life.
        Put(B, TRUNK, 4);
        var patient = Put(B, RUNAWAY_PATIENT, 6);
        m_fight.Plays.Carry(A, m_fight.MakeCard((CardDataId)STAGE_BOMB, A), new(patient), null);
        Assert.Equal((5, 3), (patient.Cell.X, patient.FullLife - patient.Life));
    }

    [Fact]
    public void Encore_cheers_the_living_and_calls_great_ones_back_and_each_of_its_cards_brings_the_next()
    {
        var living = Put(A, TRUNK, 2);
        // Hamster lies here twice but comes back once, and those who return keep the graveyard's
        // order. Trunk, Batnip and Encore itself stay.
        A.Graveyard.AddRange(new[] { ENCORE, TRUNK, HAMSTER, BATNIP, ELEPHANT, HAMSTER }.Select(c => m_fight.MakeCard((CardDataId)c, A)));
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = m_fight.MakeCard((CardDataId)ENCORE, A), Aim = new Spot(A) });
        Assert.Equal([SANDBAG, HAMSTER, ELEPHANT], A.Hand.Select(static c => c.Data.Id.Value));
        Assert.Equal(living.Data.Attack + 2, living.Attack);

        // Hand[0] is the Sandbag, as asserted above. Running the ability directly leaves it in the
        // hand, so the new card is looked for at the end.
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = A.Hand[0], Aim = new Spot(Put(B, TRUNK, 8)) });
        Assert.Equal(UNDERSTUDY, A.Hand[^1].Data.Id.Value);
        // Bring is called directly because Put would clear IsSick, which is checked below.
        m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)UNDERSTUDY, A), A, new(3, 2));
        Assert.Equal(ENCORE, A.Hand[^1].Data.Id.Value);
        // Whom he plays still sleeps through the first turn.
        Assert.True(m_fight.SummonAt(new(3, 2)) is { IsSick: true, Data: { CostAP: 6, Id.Value: not UNDERSTUDY } });
    }

    [Fact]
    public void Who_is_paid_by_others_doings_is_paid_once()
    {
        Summon aunt = Put(A, WORRIED_AUNT, 2), vole = Put(A, BANK_VOLE, 3), claque = Put(A, CLAQUE_OF_EIGHT, 4);
        int[] before = [aunt.Attack, vole.Attack, claque.Attack];
        // Using a reserve of 3 pays the vole 3 and the other two nothing.
        A.Reserve = 3;
        m_fight.Plays.UseReserve(A);
        Assert.Equal([before[0], before[1] + 3, before[2]], [aunt.Attack, vole.Attack, claque.Attack]);

        // A trap pays all, and whoever walks into it hurts nobody.
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)SILENT_SNARE, A), A, new(7, 2));
        Put(B, BATNIP, 8);
        Move(B);
        Assert.Equal([before[0] + 1, before[1] + 4, before[2] + 1], [aunt.Attack, vole.Attack, claque.Attack]);

        // The two hurts together raise the aunt by one, from 1 to 2 above her start.
        Hurt(vole, 1);
        Hurt(aunt, 1);
        Assert.Equal(before[0] + 2, aunt.Attack);
    }

    [Fact]
    public void Luck_lasts_as_long_as_the_penny()
    {
        var (penny, midge) = (Put(A, TWO_HEADED_PENNY, 2), Put(A, MISSED_ME_MIDGE, 3));
        // Twenty blows, since a single miss could be mere chance. The same number must fell the
        // midge once the penny is gone.
        for (int i = 0; i < 20; i++)
            Hurt(midge, 9);
        Assert.Equal((false, midge.FullLife), (midge.IsGone, midge.Life));
        Hurt(penny, 9);
        for (int i = 0; i < 20; i++)
            Hurt(midge, 9);
        Assert.True(midge.IsGone);
    }

    [Fact]
    public void Last_spell_happens_again()
    {
        A.ActionPoints = 10;
        A.Pile.AddRange(Enumerable.Range(0, 9).Select(_ => m_fight.MakeCard((CardDataId)TRUNK, A)));
        // No spell came before this one, so it does nothing, and the empty hand shows that the
        // card itself was spent.
        Cast(DEJA_VU);
        Assert.Empty(A.Hand);
        Cast(INTERMISSION);
        Cast(DEJA_VU);
        Cast(DEJA_VU);
        // Intermission draws 2 and each repeat draws 2 more. The second repeat must therefore
        // reach past the Deja Vu before it to the Intermission.
        Assert.Equal(6, A.Hand.Count);
    }

    [Fact]
    public void Last_spell_happens_again_to_whom_it_happened_before()
    {
        A.ActionPoints = 10;
        Summon[] rivals = [.. Enumerable.Range(3, 6).Select(column => Put(B, WALL_OF_WOOL, column))];
        // rivals[2] stands at column 5. It takes both the comet and its repeat, and falls, while
        // its neighbours stay.
        Cast(COMET, new(rivals[2]));
        Cast(DEJA_VU);
        Assert.Equal([false, false, true, false, false, false], rivals.Select(s => s.IsGone));

        // Who has fallen can't be hit, but others of his side.
        Summon[] own = [Put(A, WALL_OF_WOOL, 1), Put(A, WALL_OF_WOOL, 2)];
        Cast(DEJA_VU);
        Assert.All(own, s => Assert.Equal(s.FullLife, s.Life));
        // The repeat may strike any summon or relic of B, so the loss is summed over all of them.
        // The fallen rival is left out because its loss came from the earlier casts.
        Assert.Equal(4, rivals.Where(s => !s.IsGone).Cast<Mortal>().Concat(m_fight.RelicsOf(B)).Sum(m => m.FullLife - m.Life));
    }

    [Fact]
    public void A_die_thrown_for_a_number_counts_as_a_throw()
    {
        Put(A, THE_HOUSE, 5);
        A.ActionPoints = 10;
        Cast(LUCKY_DIP);
        // Which relic is hit is left open, so the loss is summed over all of them.
        Assert.Equal(1, m_fight.RelicsOf(B).Sum(r => r.FullLife - r.Life));
    }

    [Fact]
    public void Who_is_sent_ahead_on_arrival_meets_what_lies_there_once()
    {
        // The usher has to stand before the trunk arrives, as it is he who sends it from column 1
        // to 3, onto the coals.
        Put(A, IMPATIENT_USHER, 5);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)HOT_COALS, A), A, new(3, 2));
        var trunk = Put(A, TRUNK, 1);
        Assert.Equal((3, trunk.FullLife - 1), (trunk.Cell.X, trunk.Life));
    }

    [Theory]
    [InlineData(TRUNK, 4)]
    [InlineData(PATIENT_HERON, 5)]
    public void Spyglass_shortens_no_range(uint card, int farthest)
    {
        var shooter = Put(A, card, 2);
        m_fight.Abilities.Run(RuleMoment.Played, new(A) { Card = m_fight.MakeCard((CardDataId)SPYGLASS, A), Aim = new Spot(shooter) });
        // Trunk gets a reach of 4 from the spyglass, while the heron's farthest stays at 5.
        Assert.Equal((1, farthest), shooter.Range);
    }

    [Fact]
    public void Bowling_Bull_strikes_all_behind_the_first()
    {
        // Column 7 is left empty, so the blow must also carry over a gap.
        Summon[] skittles = [Put(B, TRUNK, 5), Put(B, TRUNK, 6), Put(B, TRUNK, 8)];
        var bull = Put(A, BOWLING_BULL, 4);
        // Empties the journal of the arrivals, so that the next batch holds just what the move
        // caused.
        m_fight.Journal.TakeBatch();
        Move(A);
        Assert.All(skittles.Append(bull), s => Assert.True(s.IsGone));

        // Clients show the blow of an attack at its defender alone, so the others are hurt beside it.
        var batch = m_fight.Journal.TakeBatch();
        var attacks = batch.Where(e => e.EventType == EventType.FightAttack).ToDictionary(e => e.Id!.Value, e => e.Int2);
        // Maps each damaged summon to whether the damage hangs under an attack event that names it
        // as defender. ToDictionary throws on a repeated key, so this also fails if anyone is hurt
        // twice.
        var struck = batch.Where(e => e.EventType == EventType.Damage).ToDictionary(e => e.Int1!.Value, e => e.ParentId is { } parent && attacks.GetValueOrDefault(parent) == e.Int1);
        // The bull counts as a defender as well, because the first trunk's answering blow is an
        // attack of its own.
        Assert.Equal([true, false, false, true], skittles.Append(bull).Select(s => struck[s.Number]));
        // The history tells whose doing it was.
        Assert.All(skittles[1..], s => Assert.Equal(bull.Card!.Number, batch.First(e => e.EventType == EventType.Damage && e.Int1 == s.Number).RelatedCardInstance));
    }

    [Fact]
    public void Who_falls_behind_another_was_killed_by_whose_blow_it_was()
    {
        Summon thread = Put(A, LOOSE_THREAD, 3), striker = Put(A, TRUNK, 4), bull = Put(B, BOWLING_BULL, 5);
        // With 20 life both fighters outlive the exchange and can be asked who was bound.
        striker.Life = bull.Life = 20;
        m_fight.Movements.Act(striker, default);
        Assert.True(thread.IsGone);
        // The thread falls to the bull's answer, which passes through the striker, so the bull
        // loses his movement although the striker began the fight.
        Assert.Equal((false, true), (striker.Has(SummonProperty.NoMovementPoints), bull.Has(SummonProperty.NoMovementPoints)));
    }

    [Fact]
    public void Second_player_begins_with_a_reserve()
    {
        foreach (var player in new[] { A, B, A, B })
            m_fight.Turns.Start(player, 0);
        Assert.Equal((0, 2), (A.Reserve, B.Reserve));
    }

    internal static string ContentFolder()
    {
        // Climbs from the test binaries to the folder that holds the solution file. If there is
        // none, the parent becomes null at the root and Path.Combine throws.
        string folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Zep.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return Path.Combine(folder, "content");
    }

    /// <summary>
    /// The blow is credited to the owner's opponent, so it counts as an enemy's doing.
    /// </summary>
    private void Hurt(Summon summon, int amount) => m_fight.Damages.Deal(summon, amount, new(-1, summon.Owner.Opponent));

    /// <summary>
    /// Plays a spell from A's hand through the regular checks, where null means that the play was
    /// accepted. The caller must first give A enough action points. Without an aim, the spell is
    /// aimed at A.
    /// </summary>
    private void Cast(uint spell, Spot? aim = null)
    {
        var card = m_fight.MakeCard((CardDataId)spell, A);
        A.Hand.Add(card);
        Assert.Null(m_fight.Plays.Play(A, card.Number, Aiming.LocationOf(aim ?? new(A), card.Data.CastTarget), null));
    }

    private void Move(FightPlayer player)
    {
        // Current is set by hand because no turn is started here, which spares the scene its draws
        // and other turn effects.
        m_fight.Current = player;
        m_fight.Movements.Run(player);
    }

    private Summon Put(FightPlayer owner, uint card, int column)
    {
        var summon = m_fight.Arrivals.Bring(m_fight.MakeCard((CardDataId)card, owner), owner, new(column, 2))!;
        // A newly arrived summon sleeps through its first turn. Waking it lets the scene begin at
        // once.
        summon.IsSick = false;
        return summon;
    }
}
