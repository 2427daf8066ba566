/*
 * Takes pictures of one moment of a fight and saves them as a strip. Run plays a fight from a seed
 * up to a turn, puts its state on a board without a window, and lets the named moment make its
 * events from whoever Cast finds there. The events are first applied to the state and then shown
 * by a coroutine, while a picture is taken at each of the wanted times. Cast, Duel and FocusOn
 * read the state that ZepMain holds, so they work only once the board is built.
 */
using System.Collections;
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using Engine;
using SkiaSharp;

namespace Corvane.ZEP.Dev;

/// <summary>Shows how a moment of a fight is seen, as a strip of pictures.</summary>
internal sealed class MomentCommand : ICommand
{
    /// <summary>
    /// SETTLED is the number of frames that pass after building, so that the board has come to rest
    /// before the first picture.
    /// </summary>
    private const int WIDTH = 1366, HEIGHT = 768, SETTLED = 30;

    // What a moment needs of the fight, to make the events that show it.
    private static readonly Dictionary<string, Func<Cast, GameEvent[]>> s_moments = new()
    {
        ["summon"] = c => [new NewSummonEvent(901, c.Mine, c.Free, c.Summon.TradingCardId, 9901, true, false, 1, null, null, null)],
        ["walk"] = c => [new FightObjectMovedEvent(c.Summon.Id, c.Summon.Coords, c.Ahead(2), Games.Common.MovementType.Walk, 1, null, null, null)],
        ["blow"] = c =>
        [
            new FightAttackEvent(c.Summon.Id, c.Rival.Id, 1, null, null, null),
            new DamageEvent(c.Rival.Id, new(c.Rival.Life, c.Rival.Life - 1, 1), new(0, 0, 0), c.Summon.Id, false, 2, 1, null, null),
        ],
        ["duel"] = c => Duel(c.Summon, c.Rival),
        ["rival-duel"] = c => Duel(c.Rival, c.Summon),
        ["death"] = c => [new FightObjectRemovedEvent(c.Rival.Id, true, 1, null, null, null)],
        ["recall"] = c => [new FightObjectRemovedEvent(c.Summon.Id, false, 1, null, null, null)],
        ["relic-hit"] = c => [new DamageEvent(c.Relic.Id, new(5, 3, 2), new(0, 0, 0), c.Summon.Id, false, 1, null, null, null)],
        ["relic-revealed"] = c => [new OvrinRevealedEvent(c.Relic.Id, (int)OvrinType.Ochre, 1, null, null, null)],
        ["relic-falls"] = c =>
        [
            new OvrinRevealedEvent(c.Relic.Id, (int)OvrinType.Ochre, 1, null, null, null), new FightObjectRemovedEvent(c.Relic.Id, true, 2, null, null, null),
        ],
        ["relic-false"] = c =>
        [
            new OvrinRevealedEvent(c.Relic.Id, (int)OvrinType.Fake, 1, null, null, null), new FightObjectRemovedEvent(c.Relic.Id, true, 2, null, null, null),
        ],
        ["row-closes-and-opens"] = c => c.Relic is var relic && relic.Coords is var at ?
        [
            new BlockedRowEvent(at.y, 1, null, null, null), new BlockedOvrinEvent(relic.Id, at.x, at.y, (int)relic.Type, relic.Life, 2, 1, null, null),
            new UnblockedRowEvent(at.y, 3, 2, null, null), new UnblockedOvrinEvent(relic.Id, at.x, at.y, (int)relic.Type, relic.Life, 4, 3, null, null),
        ] : [],
        ["area"] = c => [new NewAOEEvent(902, c.Mine, c.Free, c.AreaCard, 9902, 1, null, null, null)],
        ["area-off"] = c =>
        [
            new NewAOEEvent(902, c.Mine, c.Free, c.AreaCard, 9902, 1, null, null, null), new AOEActivatedEvent(902, c.AreaCard, false, 2, null, null, null),
            new FightObjectRemovedEvent(902, true, 3, null, null, null),
        ],
        ["attack-up"] = c => [new AttackGainedEvent(c.Summon.Id, new(c.Summon.Attack, c.Summon.Attack + 2, 2), 1, null, null, null)],
        ["heal"] = c => [new LifeHealedEvent(c.Summon.Id, new(c.Summon.Life, c.Summon.Life + 2, 2), 1, null, null, null)],
        ["rooted"] = c => [new PropertyAppliedEvent(c.Summon.Id, (int)SummonProperty.Rooted, 1, null, null, null)],
        ["silenced"] = c => [new FightObjectSilencedEvent(c.Summon.Id, 1, null, null, null)],
        ["guard"] = c => [new DamageReflectionRegistrationEvent(c.Friend.Id, c.Summon.Id, 1, null, null, null)],
        ["reflected"] = c => [new DamageReflectedEvent(c.Friend.Id, c.Summon.Id, 1, null, null, null)],
        ["last-relic"] = c =>
        [
            new OvrinRevealedEvent(c.Relic.Id, (int)OvrinType.Ochre, 1, null, null, null), new FightObjectRemovedEvent(c.Relic.Id, true, 2, null, null, null),
            new LastOvrinDestroyedEvent(3, 2, null, null),
        ],
        ["dodge"] = c => [new DamageDodgedEvent(c.Rival.Id, 1, null, null, null)],
        ["coin"] = c => [new DiceThrowEvent(c.Summon.Id, 1, (int)DiceThrowType.Coin, false, 1, null, null, null)],
        ["die"] = c => [new DiceThrowEvent(c.Summon.Id, 5, (int)DiceThrowType.Die6, false, 1, null, null, null)],
    };

    /// <summary>
    /// Seconds since the showing began. They must rise, because Run takes the last one as the time
    /// at which the strip is full.
    /// </summary>
    private const string USUAL_TIMES = "0,0.1,0.2,0.3,0.4,0.55,0.7,0.9,1.2";

    // Of what takes longer.
    private static readonly Dictionary<string, string> s_times = new()
    {
        ["relic-falls"] = "0,0.3,0.5,0.8,0.95,1.05,1.2,1.5,1.9",
        ["relic-false"] = "0,0.3,0.5,0.8,0.95,1.05,1.2,1.5,1.9",
        ["row-closes-and-opens"] = "0,0.3,0.6,0.9,1.2,1.6,2,2.5,3.2",
        ["last-relic"] = "0,0.3,0.8,0.95,1.1,1.3,1.9,2.4,2.9",
    };

    public string Name => "moment";

    /// <summary>
    /// The names come from the table itself, so a new moment appears here without further work.
    /// </summary>
    public string Summary => "shows a moment of a fight in pictures: moment " + string.Join('|', s_moments.Keys) + " [--seed 7] [--turn 12] [--player 1] [--times 0,0.1,0.2] [--whole] [FILE.png]";

    /// <summary>
    /// Gives 2 when no moment is named, 1 when the content doesn't build, and 0 once the strip is
    /// saved.
    /// </summary>
    public int Run(string[] arguments)
    {
        if (arguments.Length == 0)
        {
            Console.WriteLine(Summary);
            return 2;
        }
        string name = Arguments.Known("moment", arguments[0], s_moments.Keys);
        var events = s_moments[name];
        // Another seed or turn gives another situation on the board, which helps when a moment
        // needs someone who isn't there.
        int seed = arguments.Number("--seed", 0) ?? 7, turn = arguments.Number("--turn", 1) ?? 12, player = arguments.Number("--player", 1, 2) ?? 1;
        // Times from the command line go first, then those of the moment, then the usual ones. The
        // tables are written with decimal points, so they are read independently of the system's
        // language.
        float[] times = arguments.Numbers("--times") ?? [.. s_times.GetValueOrDefault(name, USUAL_TIMES).Split(',').Select(static t => float.Parse(t, CultureInfo.InvariantCulture))];
        if (new ContentCommand().Run([]) != 0)
            return 1;
        var authored = CardSet.Read("content", []);
        // Players are 1 and 2 on the command line but 0 and 1 here.
        var told = ToldFight.Tell(new(authored.Records, authored.Rules), authored.Records, (ulong)seed, rows: 5, turn, player - 1, []);
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        using var bench = new Bench(GraphicsMode.Offscreen, WIDTH, HEIGHT);
        var stage = new BoardStage();
        var building = stage.Host.Run(Build());
        // The coroutine moves on only while frames pass, so the bench has to run them until the
        // board stands.
        bench.Until(() => !building.Running, seconds: 60);
        bench.Frames(SETTLED);

        var cast = new Cast();
        // The events are made before anything is applied, as they carry values from before and
        // after: a blow on a rival with 4 life holds 4, 3 and 1. For a duel this call also moves
        // the striker.
        var batch = events(cast);
        // Has to come before the events are applied, because it looks up where a figure stands,
        // and one that dies or is recalled may be gone afterwards. Only the first event of the
        // batch decides what is in the picture.
        var focus = arguments.Contains("--whole") ? (SKRect?)null : FocusOn(batch[0]);
        // Brings the state up to date at once; the coroutine below then shows the same events over
        // time.
        GameEventLogicExecutor.ExecuteImmediate(batch);
        var shown = stage.Host.Run(GameEventLogicExecutor.Execute(batch));
        string file = arguments.PictureFile(name);
        using (var strip = new Strip(times, WIDTH, HEIGHT, focus))
        {
            while (!strip.IsFull)
            {
                // Comes before the frame, so that the picture for time 0 is asked for before the
                // showing moves on.
                strip.Take();
                bench.Frames();
            }
            strip.Save(file);
        }
        // Goes on without pictures to find out how long the showing takes, counting a sixtieth of
        // a second for each frame and giving up at 20 s. With the last picture at 1.2 and 30 more
        // frames it tells 1.70 s. If the showing has already ended, the time stays at the last
        // picture, and only that is told.
        float over = times[^1];
        for (; shown.Running && over < 20; over += 1 / 60f)
            bench.Frames();
        Console.WriteLine($"{file}: it is over after {(over > times[^1] ? $"{over:0.00} s" : "the last picture, or before")}.");
        return 0;

        IEnumerator Build()
        {
            // The state can be shown only on a board that has finished loading.
            yield return stage.Load();
            yield return BoardStage.Show(told.Start, told.State, intro: false);
        }
    }

    /// <summary>One walks up to the other, and both strike at once.</summary>
    private static GameEvent[] Duel(SummonSynchronizedState striker, SummonSynchronizedState struck)
    {
        // The cell next to the one struck, on the side it faces: one at (6, 2) that doesn't belong
        // to the first side is met at (5, 2).
        var before = new Coords(struck.Coords.x + (BoardHelper.IsFirst(struck.IsMine) ? 1 : -1), struck.Coords.y);
        // This walk is not part of the moment, so it is applied to the state only. The figure on
        // the board doesn't follow by itself: the lines below set its place and tell the board its
        // new cell. Otherwise the strip would show the blow coming from the old place.
        GameEventLogicExecutor.ExecuteImmediate([new FightObjectMovedEvent(striker.Id, striker.Coords, before, Games.Common.MovementType.Walk, 9, null, null, null)]);
        var shown = ZepMain.GetFightObject<SummonController>(striker.Id)!;
        shown.LocalIsoPosition = new(before.x, before.y, 0);
        ZepMain.Playground!.Board.UpdateContainerCell(shown);
        // Both attacks refer to event 1, and each damage to its own attack: 4 to 2 and 5 to 3.
        // Each side loses one life, reckoned from the state before the duel.
        return
        [
            new FightStartedEvent(striker.Id, struck.Id, true, 1, null, null, null),
            new FightAttackEvent(striker.Id, struck.Id, 2, 1, null, null),
            new FightAttackEvent(struck.Id, striker.Id, 3, 1, null, null),
            new DamageEvent(struck.Id, new(struck.Life, struck.Life - 1, 1), new(0, 0, 0), striker.Id, false, 4, 2, null, null),
            new DamageEvent(striker.Id, new(striker.Life, striker.Life - 1, 1), new(0, 0, 0), struck.Id, false, 5, 3, null, null),
        ];
    }

    /// <summary>The part of the picture around what it is about.</summary>
    private static SKRect FocusOn(GameEvent evt)
    {
        // The first fitting case counts: a new figure or area is sought where it appears, an
        // attack at its defender. What has no place of its own gets (4, 2), in the middle one of
        // the five rows.
        var cell = evt switch
        {
            NewSummonEvent e => e.Where,
            NewAOEEvent e => e.Where,
            FightAttackEvent e => Of(e.Defender),
            FightStartedEvent e => Of(e.Defender),
            WithConcernedFightObject e => Of(e.ConcernedFightObject),
            _ => new(4, 2),
        };
        // The screen counts its height from below and the picture from above, hence HEIGHT - at.Y
        // in the next step.
        var at = Camera.Main!.WorldToScreen(IsoWorld.IsoToWorld(new(cell.x, cell.y, 0)));
        // The part is half as wide and half as high as the picture, 683 by 384. The cell lies in
        // the middle across and 256 below the upper edge, which leaves room for the figure above
        // it. A cell at (900, 300) gives left 559 and top 212. Near an edge the part is held
        // inside the picture: X 200 would give -141 and becomes 0.
        float left = Math.Clamp(at.X - WIDTH / 4, 0, WIDTH / 2), top = Math.Clamp(HEIGHT - at.Y - HEIGHT / 3, 0, HEIGHT / 2);
        return new(left, top, left + WIDTH / 2, top + HEIGHT / 2);

        static Coords Of(int id) => ZepMain.BoardSynchronizedState!.Get(id)!.Coords;
    }

    /// <summary>Who stands on the board and can act.</summary>
    private sealed class Cast
    {
        /// <summary>
        /// Read anew each time, so the properties below follow the state instead of keeping who was
        /// there at first. First and Last throw when nobody on the board fits.
        /// </summary>
        private static BoardSynchronizedState Board => ZepMain.BoardSynchronizedState!;

        public int Mine => ZepMain.FightInfo!.Allied.Index;
        public SummonSynchronizedState Summon => Of(isMine: true);
        /// <summary>
        /// The last own figure, where Summon is the first. With a single one on the board both are
        /// the same.
        /// </summary>
        public SummonSynchronizedState Friend => All.Last(s => s.IsMine);
        public SummonSynchronizedState Rival => Of(isMine: false);
        /// <summary>
        /// Only a relic of the rival that still stands and is not yet revealed will do, since
        /// several moments reveal it or make it fall.
        /// </summary>
        public OvrinSynchronizedState Relic => Board.GetOvrins().First(o => !o.IsMine && !o.IsDestroyed && !o.Revealed);
        public uint AreaCard => GameSingleton.Instance.TradingCardDictionary.First(c => c.CardData is AoeCardData { AoeType: AoeType.Trap }).Id.Value;
        /// <summary>
        /// Goes through columns 1 to 4 row by row, beginning with (1, 0), and takes the first cell
        /// with neither a figure nor an area.
        /// </summary>
        public Coords Free => Enumerable.Range(0, 5).SelectMany(y => Enumerable.Range(1, 4).Select(x => new Coords(x, y))).First(c => Board.GetSummoningAt(c).IsEmpty && Board.GetAoeAt(c).IsEmpty);

        /// <summary>
        /// Forward depends on the side: from (2, 3), two cells ahead is (4, 3) for the first side
        /// and (0, 3) for the other.
        /// </summary>
        public Coords Ahead(int cells) => new(Summon.Coords.x + (BoardHelper.IsFirst(isMine: true) ? cells : -cells), Summon.Coords.y);

        private static IEnumerable<SummonSynchronizedState> All => Board.GetSummonLocations().Select(l => Board.GetSummoningAt(l.Coords).Value);

        private static SummonSynchronizedState Of(bool isMine) => All.First(s => s.IsMine == isMine);
    }
}
