/*
 * Drives the real board in a scene and checks what the pointer finds, how cells and figures move,
 * and what is drawn. Show builds a fight on a BoardStage from made-up server messages, with
 * Inhabit adding relics, a creature and an area, and has to run before Board or Camera are used.
 * Pointer tests call Board.StartInputs and then go through MoveTo or TargetAt, which turn a place
 * in the world into a mouse position. Tests of events hand the same list first to ExecuteImmediate
 * and then to Execute, which plays it over the following frames. Logged errors gather in
 * m_problems, and Dispose takes back the static state that tests share.
 */
using System.Numerics;
using System.Reflection;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Fights.Scripts.Instructions;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using HeightAnimationType = Corvane.ZEP.Fights.Boards.BoardCell.HeightAnimationType;

namespace Game.Tests.Fights;

/// <summary>The board in its scene, with the game's own content.</summary>
public sealed class BoardViewTests : IDisposable
{
    private readonly Bench m_bench = new();
    /// <summary>
    /// Log fills this with error lines. Tests that assert it empty notice errors that the board
    /// logged and went on from.
    /// </summary>
    private readonly List<string> m_problems = [];

    public BoardViewTests() => LogOutput.OnLine += Log;

    private static Board Board => ZepMain.Playground!.Board;

    private static Camera Camera => GameSingleton.Instance.CameraBoard!;

    public void Dispose()
    {
        // The log's event is static and would keep this instance alive and listening during later
        // tests.
        LogOutput.OnLine -= Log;
        // The test of the god beside the board turns this static preference off; it is turned on
        // again here even if that test fails halfway.
        PlayerPreferences.UseMobileUI = true;
        BoardStage.Clear();
        m_bench.Dispose();
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(1, 5)]
    [InlineData(0, 4)]
    [InlineData(1, 4)]
    [InlineData(0, 3)]
    [InlineData(1, 3)]
    public void Pointer_finds_every_cell_from_both_sides(int player, int rows)
    {
        Show(player, rows, blockedRow: 1);
        Board.StartInputs();
        for (int x = 0; x < BoardHelper.COLUMNS; x++)
        {
            for (int y = 0; y < rows; y++)
            {
                // Cells are one unit wide with their middle at whole coordinates, so an offset of
                // 0.45 stays just inside the edge at 0.5.
                var middle = IsoWorld.IsoToWorld(new(x, y, 0));
                // Also near the corners, where cells touch.
                foreach (var at in new[] { middle, IsoWorld.IsoToWorld(new(x - 0.45f, y + 0.45f, 0)), IsoWorld.IsoToWorld(new(x + 0.45f, y - 0.45f, 0)) })
                    Assert.Equal(new CardTargetCell(new(x, y)), TargetAt(at));
                // What is drawn there is that cell, too; its own relics are on a player's left.
                var cell = Board.GetBoardCell(new Coords(x, y))!;
                // A cell of the blocked row is drawn lower than its place. Its height, turned into
                // a distance in the world, is taken off again before the two points are compared.
                Assert.True(Vector2.Distance(new(middle.X, middle.Y), new(cell.IsoObject.Position.X, cell.IsoObject.Position.Y - Height(cell))) < 0.01f, $"{x} {y}");
                // The second player sees the board mirrored: column 9, where his relics stand, has
                // the place 0, and column 2 has the place 7.
                Assert.Equal(player == 0 ? x : 9 - x, cell.IsoObject.Coords.x);
                // Only the eight inner cells of the blocked row 1 are sunk; the relic columns 0
                // and 9 keep their height.
                Assert.Equal(y == 1 && x is > 0 and < 9, cell.Height < 0);
            }
        }
        // One row too far and one column too far to the left: beside the board there is no target,
        // and asking for such a cell gives null instead of an exception.
        Assert.Null(TargetAt(IsoWorld.IsoToWorld(new(4, rows, 0))));
        Assert.Null(TargetAt(IsoWorld.IsoToWorld(new(-1, 0, 0))));
        Assert.Null(Board.GetBoardCell(new Coords(4, rows)));
        Assert.Null(Board.GetBoardCell(new Coords(10, 0)));
        Assert.Empty(m_problems);

        static float Height(BoardCell cell) => (IsoWorld.IsoToWorld(new(0, 0, cell.Height)) - IsoWorld.IsoToWorld(default)).Y;
    }

    /// <summary>They are named by the server, and only some of the names are known here.</summary>
    [Theory]
    [InlineData("", "")]
    [InlineData("Half 1", "Plage")]
    [InlineData("../archives/Grask", "../environments/Embers")]
    public void A_board_of_unknown_places_looks_like_those_of_the_gods(string half, string place)
    {
        Show(0, 5, place: place, half: half);
        for (int x = 0; x < BoardHelper.COLUMNS; x++)
            Assert.NotNull(Board.GetBoardCell(new Coords(x, 2))!.Renderer.Sprite);
        Assert.True(ZepMain.Playground!.Background != null);
        // Show also gives both players the card back 99999 whenever a half is named, an empty one
        // included. The card back of the player's god has to take its place.
        foreach (var fighter in new Fighter[] { ZepMain.FightInfo!.Allied, ZepMain.FightInfo.Opponent })
            Assert.Same(ZepMain.DeckConfiguration!.GetCardBack(fighter.God), fighter.Customisations.CardBack);
        Assert.Empty(m_problems);
    }

    [Fact]
    public void Piles_are_found_by_themselves_even_if_the_pointer_came_while_the_board_was_locked()
    {
        Show(0, 5);
        var found = new List<WithCardTargetLocation?>();
        Board.OnMousePhysicalTargetChanged += found.Add;
        // The lock is held in the name of an object, and the same object is passed to lift it.
        var locker = new SceneObject("locker");
        ZepMain.DisableBoardInput(true, locker);
        Board.StartInputs();
        MoveTo(Board.AllyDrawingPile.Transform.Position);
        // The pointer already lies on the pile, but while the lock holds nothing is reported.
        Assert.Empty(found);

        ZepMain.DisableBoardInput(false, locker);
        // The pointer isn't moved after the lock is lifted, so the board has to look again by
        // itself within these frames. The pile must be reported once, not once per frame.
        m_bench.Frames(2);
        Assert.Same(Board.AllyDrawingPile, Assert.Single(found));
        Assert.Equal(new CardTargetDeck(FightSide.Allied, PileType.Deck), Board.CurrentMouseTarget);

        MoveTo(IsoWorld.IsoToWorld(new(3, 2, 0)));
        m_bench.Frames(2);
        MoveTo(IsoWorld.IsoToWorld(new(4, 2, 0)));
        // The two targets are separate: an empty cell is a place to aim at, while nothing physical
        // stands there. The pile found before must not linger.
        Assert.Null(Board.CurrentPhysicalMouseTarget);
        Assert.Equal(new CardTargetCell(new(4, 2)), Board.CurrentMouseTarget);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Pointer_finds_what_stands_in_a_cell_and_forgets_what_leaves(int player)
    {
        Show(player, 4, inhabited: true);
        Board.StartInputs();
        var summon = Assert.Single(Board.Summons);
        // CurrentMouseTarget names the cell and CurrentPhysicalMouseTarget the figure in it; both
        // come from the same pointer position.
        Assert.Equal(new CardTargetCell(new(3, 1)), TargetAt(IsoWorld.IsoToWorld(new(3, 1, 0))));
        Assert.Same(summon, Board.CurrentPhysicalMouseTarget);
        Assert.Equal(player == 0, summon.IsMine);
        TargetAt(IsoWorld.IsoToWorld(new(6, 3, 0)));
        Assert.Same(Assert.Single(Board.Aoes), Board.CurrentPhysicalMouseTarget);
        foreach (int column in new[] { 0, 9 })
        {
            TargetAt(IsoWorld.IsoToWorld(new(column, 2, 0)));
            var relic = Assert.IsType<Corvane.ZEP.Fights.Figures.OvrinView>(Board.CurrentPhysicalMouseTarget);
            // Both comparisons must agree: column 0 is the own side for the first player, and
            // column 9 for the second, where both are false.
            Assert.Equal((new Coords(column, 2), column == 0 == (player == 0)), (relic.Coords, relic.IsMine));
        }

        // Who closes a window over the board may point elsewhere by then.
        TargetAt(IsoWorld.IsoToWorld(new(3, 1, 0)));
        var window = new SceneObject("window");
        ZepMain.DisableBoardInput(true, window);
        // Moved while the board is locked, so the creature it pointed at before must be replaced
        // once the lock is gone.
        MoveTo(IsoWorld.IsoToWorld(new(7, 0, 0)));
        ZepMain.DisableBoardInput(false, window);
        m_bench.Frames(3);
        Assert.Equal(new CardTargetCell(new(7, 0)), Board.CurrentMouseTarget);
        Assert.Null(Board.CurrentPhysicalMouseTarget);

        // The pointer is brought back to the creature first, so that it is removed right under it.
        // Afterwards neither the pointer's target nor the lookup by id may still lead to it.
        TargetAt(IsoWorld.IsoToWorld(new(3, 1, 0)));
        Board.RemoveSummon(summon);
        m_bench.Frames(2);
        Assert.Null(Board.CurrentPhysicalMouseTarget);
        Assert.Null(Board.GetFightObject(summon.Id));
        Assert.Empty(m_problems);
    }

    /// <summary>
    /// What the carried card may be dropped on. The test turns each value into a rule for
    /// Board.Accepts, which decides whether a figure in front wins over the cell behind it.
    /// </summary>
    public enum Aim { Creature, Relic, FreeCells, AnyCell }

    /// <summary>Whoever carries a card to somebody points at what he sees of him; whoever carries it to a free cell isn't kept from there.</summary>
    [Theory]
    [InlineData(Aim.Creature, 0, 0, 3, 1)]
    [InlineData(Aim.Creature, 0, 1.3f, 3, 1)] // its head, before the cell behind
    [InlineData(Aim.Creature, 0.2f, -0.5f, 3, 1)] // its life, before the next cell
    [InlineData(Aim.Creature, -0.42f, -0.1f, 3, 1)] // its attack
    [InlineData(Aim.Relic, 0, 0, 0, 2)]
    [InlineData(Aim.Relic, 0, 1, 0, 2)]
    [InlineData(Aim.Relic, -0.3f, -0.14f, 0, 2)]
    [InlineData(Aim.FreeCells, 0, 0, 3, 1)] // can't go there, and says so
    [InlineData(Aim.FreeCells, 0, 1, 3, 0)] // before the cell behind
    [InlineData(Aim.AnyCell, 0, 0, 3, 1)]
    [InlineData(Aim.AnyCell, 0, 1, 3, 0)]
    public void A_carried_card_goes_to_what_is_seen_if_it_can(Aim aim, float right, float up, int x, int y)
    {
        Show(0, 5, inhabited: true);
        Board.StartInputs();
        var summon = Assert.Single(Board.Summons);
        // The offsets of the cases are measured from this figure's origin: the relic at 0,2,
        // otherwise the creature at 3,1.
        BoardObject figure = aim == Aim.Relic ? Board.Ovrins.First(o => o.Coords == new Coords(0, 2)) : summon;
        // One unit above the creature's feet lies its body, with cell 3,0 behind. For Creature its
        // own cell is accepted and chosen; for FreeCells that cell is refused, so 3,0 is found.
        // AnyCell accepts both, and there the cell under the pointer counts, again 3,0. At the
        // feet, FreeCells still gives 3,1 although it is refused.
        Board.Accepts = target => target is CardTargetCell cell && aim switch
        {
            Aim.Creature => cell.Coords == summon.Coords,
            Aim.Relic => cell.Coords.x is 0 or 9,
            Aim.FreeCells => cell.Coords.x is > 0 and < 9 && cell.Coords != summon.Coords,
            _ => true,
        };
        Assert.Equal(new CardTargetCell(new(x, y)), TargetAt(figure.Transform.Position + new Vector3(right, up, 0)));
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(1, 4)]
    [InlineData(1, 3)]
    public void Pointer_finds_figures_by_their_heads_and_every_pile(int player, int rows)
    {
        Show(player, rows, inhabited: true);
        Board.StartInputs();
        foreach (var figure in Board.Ovrins.Concat<BoardObject>(Board.Summons))
        {
            // At the feet the cell has to be right as well. Farther up the pointer may already be
            // over another cell, so only the figure itself is asked for.
            foreach (float height in new[] { 0, 0.5f, 1 })
            {
                var target = TargetAt(figure.Transform.Position + new Vector3(0, height, 0));
                if (height == 0)
                    Assert.Equal(new CardTargetCell(figure.Coords), target);
                m_bench.Frames();
                Assert.True(ReferenceEquals(figure, Board.CurrentPhysicalMouseTarget), $"{figure.Coords} {height} {Board.CurrentPhysicalMouseTarget} {target}");
            }
            // What is shown above it begins there.
            Assert.InRange(figure.GetTopBoundPos().Y - figure.Position.Y, 1.2f, 2.5f);
        }
        // The cell beside the farthest relic lies close above the top of another one.
        var beside = player == 0 ? new Coords(1, 0) : new(8, rows - 1);
        // This cell is next to an own relic at a corner: 1,0 for the first player, and 8,3 for the
        // second on four rows. The pointer must give the cell and no figure, although a relic's
        // top is near.
        Assert.Equal(new CardTargetCell(beside), TargetAt(IsoWorld.IsoToWorld(new(beside.x, beside.y, 0))));
        m_bench.Frames();
        Assert.Null(Board.CurrentPhysicalMouseTarget);

        // A card goes to the cell, whoever's head is before it.
        var behind = new Coords(3, player == 0 ? 2 : 0);
        Assert.Equal(new CardTargetCell(behind), TargetAt(IsoWorld.IsoToWorld(new(behind.x, behind.y, 0))));

        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            foreach (var type in new[] { PileType.Deck, PileType.Graveyard })
            {
                var pile = Board.GetPile(side, type)!;
                TargetAt(pile.Transform.Position);
                m_bench.Frames();
                Assert.Same(pile, Board.CurrentPhysicalMouseTarget);
                Assert.Equal(new CardTargetDeck(side, type), Board.CurrentMouseTarget);
            }
        }
    }

    [Fact]
    public void Signs_take_turns_and_none_is_forgotten_when_others_come_and_go()
    {
        Show(0, 4, inhabited: true);
        var signs = Assert.Single(Board.Summons).Capacities;
        var template = ZepMain.MatchPrefabsFactory!.SummoningSicknessPrefab!.Copy();
        // The copied prefab gets a tinted picture and a SummonCapacity by hand, so that its
        // visibility can be read from one colour.
        var picture = template.Below<SpriteRenderer>()!.SceneObject.Add<TintedSpriteRenderer>();
        var sign = template.Add<SummonCapacity>();
        // The list is private and is set by reflection. If the field is renamed, GetField returns
        // null and the test stops here with an exception.
        typeof(SummonCapacity).GetField("m_spriteRendererList", BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(sign, new List<TintedSpriteRenderer> { picture });

        signs.Add(1, TriggerableCapacityType.OnDeath, template);
        m_bench.Frames(30);
        Assert.Equal(1, Seen());
        // The first goes, and while it fades another one comes.
        signs.Remove(1);
        // Three frames are too few for a fade to finish, so the next change comes in the middle of
        // it; the 60 frames afterwards let everything settle.
        m_bench.Frames(3);
        signs.Add(2, TriggerableCapacityType.OnHit, template);
        m_bench.Frames(60);
        Assert.Equal(1, Seen());
        // One that has come is gone before its turn.
        signs.Add(3, TriggerableCapacityType.WhenWounded, template);
        m_bench.Frames(3);
        signs.Remove(3);
        m_bench.Frames(60);
        Assert.Equal(1, Seen());
        signs.Remove(2);
        m_bench.Frames(60);
        Assert.Equal(0, Seen());

        int Seen()
        {
            var all = new List<SummonCapacity>();
            signs.SceneObject.AllBelow(all);
            // Signs that are still fading exist in the scene but stay below 0.9, so only those
            // fully shown are counted.
            return all.Count(s => s.SceneObject.Below<TintedSpriteRenderer>()!.Color.A > 0.9f);
        }
    }

    [Theory]
    [InlineData(0, FightSide.Allied, 2, new[] { 2, 3, 4, 5 })]
    [InlineData(1, FightSide.Allied, 7, new[] { 7, 6, 5, 4 })]
    [InlineData(1, FightSide.Opponent, 2, new[] { 2, 3, 4, 5 })]
    [InlineData(0, FightSide.Opponent, 1, new[] { 1 })]
    public void Way_of_a_summon_rises_and_lies_down_again(int player, FightSide side, int from, int[] way)
    {
        Show(player, 5);
        // With 3 movement points the way holds the starting cell and three more: 2, 3, 4, 5. The
        // second player's own creatures walk towards column 0, hence 7, 6, 5, 4. The rival's
        // creature in column 1 already stands before the relics, and its way is that one cell.
        Board.ShowMovementTooltip(new(from, 1), side, movementPoints: 3, untilOvrin: false);
        m_bench.Frames(60);
        Assert.Equal(way.Order(), Enumerable.Range(0, 10).Where(x => Board.GetBoardCell(new Coords(x, 1))!.Height > 0.1f));
        // The cell where the way ends rises higher than the one before it, so that the goal stands
        // out. A way of one cell has nothing to compare.
        if (way.Length > 3)
            Assert.True(Board.GetBoardCell(new Coords(way[3], 1))!.Height > Board.GetBoardCell(new Coords(way[2], 1))!.Height);

        Board.HideMovementTooltip();
        m_bench.Frames(60);
        // Exactly zero is asked for, not nearly: a small remainder would stay in the cell for
        // good.
        Assert.All(way, x => Assert.Equal(0, Board.GetBoardCell(new Coords(x, 1))!.Height));
    }

    /// <summary>Nobody walks through a rival, nor through those of his own who wait before him.</summary>
    [Theory]
    [InlineData(FightSide.Opponent, 7, new[] { 4, 5, 6, 7 })]
    [InlineData(FightSide.Allied, 1, new[] { 1, 2, 3, 4, 5, 6, 7 })]
    public void The_drawn_way_fades_where_it_is_barred(FightSide side, int from, int[] free)
    {
        Show(0, 4, inhabited: true);
        Assert.Equal(new Coords(3, 1), Assert.Single(Board.Summons).Coords);
        var way = new MovementTooltip();
        // The way runs on to the relics because of untilOvrin, not just for two cells. The rival
        // from 7 is stopped by the creature at 3 and is free down to 4; the ally from 1 is free up
        // to 7, one cell short of 8, the last one before the relics.
        way.Create(new(), new(from, 1), side, movementPoints: 2, untilOvrin: true);
        m_bench.Frames(60);
        // Marks beyond the barrier are drawn too, but with less than full alpha, so only those
        // with alpha 1 belong to the free part. The cell a mark belongs to is its parent.
        var marks = Scene.All<SpriteRenderer>().Where(static r => r.Name.StartsWith("movement_tooltip", StringComparison.Ordinal) && r.Colour.A == 1).ToList();
        Assert.Equal(free, Enumerable.Range(0, 10).Where(x => marks.Exists(m => m.Transform.Parent == Board.GetBoardCell(new Coords(x, 1))!.Transform)));
        way.Release();
    }

    /// <summary>The server throws whoever steps on the trampoline three cells on.</summary>
    [Fact]
    public void The_drawn_way_goes_over_an_area_as_the_creature_will()
    {
        const uint TRAMPOLINE = 3022;
        // Only the area's card is chosen; the creature keeps the first known card. The area lies
        // at 6,3, in the row of the way below.
        Show(0, 4, inhabited: true, cards: static kind => kind == CardType.Aoe ? TRAMPOLINE : Known(kind));
        var way = new MovementTooltip();
        var loading = AssetBundleManager.LoadAsset<MovementTooltipDefinition>(AssetBundleUtility.MatchPrefabFactories, "OwnWay");
        m_bench.Until(() => loading.IsDone);
        way.Create(loading.GetAsset<MovementTooltipDefinition>()!, new(2, 3), FightSide.Allied, movementPoints: 2, untilOvrin: true);
        m_bench.Frames(60);
        // Steps of two cells from 2 would stop at 4, 6 and 8. The area at 6 throws the creature
        // on, so 6 is no waypoint but a plain part of the path, and the way ends at 8. The kind of
        // each mark is the last part of its name, and Single also makes sure that no cell has two
        // marks.
        Assert.Equal(["start", "path", "waypoint", "path", "path", "path", "end"], Enumerable.Range(2, 7).Select(x => Scene.All<SpriteRenderer>()
            .Single(r => r.Name.StartsWith("movement_tooltip_", StringComparison.Ordinal) && r.Transform.Parent == Board.GetBoardCell(new Coords(x, 3))!.Transform).Name.Split('_')[^1]));
        way.Release();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_wave_leaves_a_cell_as_what_stands_there_wants_it(int player)
    {
        Show(player, 4, blockedRow: 3);
        // One cell is raised for an attacker, one is sunk for a trap and one is left alone. After
        // the intro's wave has ended, each must still have its own height.
        var (raised, sunk, plain) = (Board.GetBoardCell(new Coords(8, 1))!, Board.GetBoardCell(new Coords(4, 2))!, Board.GetBoardCell(new Coords(5, 1))!);
        Board.ShowOvrinAttacker(raised);
        Board.ShowTrap(sunk);
        m_bench.Frames(30);
        Board.AnimationTrigger_EndBoardCellsIntroAnimation();
        m_bench.Frames(30);
        Assert.True(raised.Height > 0.05f && sunk.Height < -0.05f && plain.Height == 0);

        // Nobody stands there, so they lie down again.
        Assert.Equal(2, Board.SettleCells());
        m_bench.Frames(30);
        Assert.Equal((0, 0, 0), (raised.Height, sunk.Height, Board.SettleCells()));
    }

    [Fact]
    public void Only_the_more_important_may_take_a_cells_height()
    {
        Show(0, 5);
        // A row: who had the height last; then who may take it: nobody, a script, back to rest, to the wanted height, a tooltip, a row's wave.
        var kinds = Enum.GetValues<HeightAnimationType>();
        // Each string has one letter for each kind, in the order of Enum.GetValues, which sorts by
        // value. A new or reordered kind therefore needs new letters in all the rows, and a new
        // row.
        var rules = new Dictionary<HeightAnimationType, string>
        {
            [HeightAnimationType.None] = "yyyyyy", [HeightAnimationType.MovementTooltip] = "yyyyyy", [HeightAnimationType.Default] = "nyyyny",
            [HeightAnimationType.ToBaseValue] = "nnyyyy", [HeightAnimationType.ToTargetValue] = "nnyyyy", [HeightAnimationType.FullBaseHeight] = "nnnnny",
        };
        int next = 0;
        foreach (var (last, rule) in rules)
        {
            for (int i = 0; i < kinds.Length; i++)
            {
                // Each pair gets a cell that hasn't been touched, since a height set before would
                // change the answer. The column is worked out before next is raised: for 9 it is
                // column 2 in row 1. The 36 pairs fit into the 40 inner cells.
                var cell = Board.GetBoardCell(new Coords(1 + next % 8, next++ / 8))!;
                Assert.True(cell.SetHeight(0.1f, last));
                // Reads as: the letter is y exactly when the height is taken. For Default,
                // "nyyyny" refuses the first and the fifth kind.
                Assert.True(rule[i] == 'y' == cell.SetHeight(0.2f, kinds[i]), $"{last}, then {kinds[i]}");
            }
        }
    }

    [Theory]
    [InlineData(BoardCellEffect.Type.Circle, "radius=1 propagationDistance=2", "52 62 72 32 22 12 41 43 40 44")]
    [InlineData(BoardCellEffect.Type.Rectangle, "width=1 length=1 propagationDistance=0", "42")]
    [InlineData(BoardCellEffect.Type.Area, "width=3 length=3 expand=0", "31 41 51 32 52 33 43 53")]
    [InlineData(BoardCellEffect.Type.CrossWave, "width=3 length=5", "41 42 43 22 32 52 62")]
    [InlineData(BoardCellEffect.Type.Line, "direction=Negative length=2", "42 32 22")]
    [InlineData(BoardCellEffect.Type.ColumnWave, "length=1", "42 43")]
    public void Waves_move_the_cells_of_their_shape(BoardCellEffect.Type type, string parameters, string onLinesAndColumns)
    {
        var effect = new BoardCellEffect(type, Parameters(parameters), new(4, 2));
        // Parameters sets a speed of 100, so after half a second the wave has gone farther than
        // the board is wide, and only its shape limits which cells move.
        effect.Advance(0.5f);
        var moved = new List<string>();
        // Counts through all 50 cells column by column: 13 is x 2 and y 3. The names come out
        // sorted, which is why the expected ones are sorted before comparing.
        for (int i = 0; i < 50; i++)
        {
            var (x, y) = Math.DivRem(i, 5);
            // Those that lie askew of a circle have their own distances.
            if ((type != BoardCellEffect.Type.Circle || x == 4 || y == 2) && effect.GetEffect(new(x, y)) > 0)
                moved.Add($"{x}{y}");
        }
        // A circle with radius 1 that spreads by 2 reaches distances 1 to 3, so 12 to 72 in row 2
        // but not its centre 42. A line of length 2 in the negative direction gives 42, 32 and 22,
        // its start included.
        Assert.Equal(onLinesAndColumns.Split(' ').Order(), moved);
    }

    [Fact]
    public void Waves_add_up_and_leave_nothing()
    {
        Show(0, 5);
        var cell = Board.GetBoardCell(new Coords(4, 2))!;
        var step = ZepMain.BoardCellEffectDictionary!.GetEffectParameters("Step", BoardCellEffect.Type.Rectangle)!;
        Board.AddEffect(BoardCellEffect.Type.Rectangle, step, new(4, 2));
        m_bench.Frames(5);
        // Taken after five frames, and the doubled effect below is read after five frames too, so
        // that both are at the same point of their motion.
        float one = cell.IsoObject.LocalIsoPosition.Z;
        m_bench.Frames(30);
        // The offset must be exactly zero once the effect is over; what is left would add up with
        // every step on the cell.
        Assert.Equal(0, cell.IsoObject.LocalIsoPosition.Z);

        Board.AddEffect(BoardCellEffect.Type.Rectangle, step, new(4, 2));
        Board.AddEffect(BoardCellEffect.Type.Rectangle, step, new(4, 2));
        m_bench.Frames(5);
        Assert.Equal(2 * one, cell.IsoObject.LocalIsoPosition.Z, 1e-4f);
        Assert.True(one < 0);
    }

    [Fact]
    public void What_a_card_can_reach_is_lit_and_the_rest_is_dim()
    {
        Show(1, 5);
        var (lit, dim) = (new Colour(1, 1, 0.5f), new Colour(0.4f, 0.4f, 0.5f));
        // The second target lies in row 9 of a board with five rows, and the third isn't a cell at
        // all. Both must be passed over without an error while the rest is lit or dimmed.
        ZepMain.Playground!.DisplayTargetHighlights(new Dictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>>
        {
            [CardTargetHighlightType.Target] = [new CardTargetCell(new(3, 1)), new CardTargetCell(new(3, 9)), new CardTargetGod(FightSide.Allied)],
        }, lit, dim);
        Assert.Equal(lit, Board.GetBoardCell(new Coords(3, 1))!.Renderer.ColorModifier);
        Assert.Equal(dim, Board.GetBoardCell(new Coords(3, 2))!.Renderer.ColorModifier);
        Assert.Equal(dim, Board.GetBoardCell(new Coords(0, 1))!.Renderer.ColorModifier);
        Assert.Equal(dim, Board.AllyDrawingPile.ColorModifier);
        Assert.Equal(dim, ZepMain.Playground.Background!.ColorModifier);

        // An empty set of targets ends the highlighting: everything returns to white and isn't
        // dimmed for want of a target.
        ZepMain.Playground.DisplayTargetHighlights(new Dictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>>(), lit, dim);
        Assert.Equal(Colour.White, Board.GetBoardCell(new Coords(3, 1))!.Renderer.ColorModifier);
        Assert.Equal(Colour.White, Board.GetBoardCell(new Coords(0, 1))!.Renderer.ColorModifier);
        Assert.Equal(Colour.White, ZepMain.Playground.Background!.ColorModifier);
    }

    [Fact]
    public void Place_comes_alive_when_true_relics_fall()
    {
        Show(0, 4, inhabited: true);
        Assert.DoesNotContain(Scene.All<Transform>(), t => t.Name == "level1");
        (Board.Ovrins[0].Type, Board.Ovrins[0].IsDead) = (OvrinType.Ebony, true);
        (Board.Ovrins[1].Type, Board.Ovrins[1].IsDead) = (OvrinType.Fake, true);
        m_bench.Frames(3);
        Assert.Contains(Scene.All<Transform>(), t => t.Name == "level1");
        // Two relics have fallen, but the Fake one doesn't count, so only the first level appears.
        Assert.DoesNotContain(Scene.All<Transform>(), t => t.Name == "level2");
    }

    [Fact]
    public void Something_stands_for_cards_that_only_the_server_knows()
    {
        LoggedErrors.Expect("has no AoeDefinition");
        int told = 0;
        // Counting covers only the building of the board, during which the unknown card is asked
        // for.
        LogOutput.OnLine += Count;
        Show(0, 4, inhabited: true, cards: _ => 987654);
        LogOutput.OnLine -= Count;
        var summon = Assert.Single(Board.Summons);
        // The creature is given card 3068 and is ready like any other. The area is a Glyph whose
        // loading ends as Failed, which is a finished state and not an endless wait.
        Assert.Equal(3068u, summon.CardInstance.TradingCard.Id.Value);
        Assert.True(summon.IsInitialized);
        Assert.Equal(AoeType.Glyph, Assert.Single(Board.Aoes).Type);
        Assert.Equal(AoeController.InitilizationState.Failed, Board.Aoes[0].InitializationState); // it has a plain picture
        Assert.Equal(1, told); // though the card is asked for again and again

        void Count(LogLevel level, string line) => told += line.Contains("987654") ? 1 : 0;
    }

    [Fact]
    public void A_cell_shines_as_long_as_something_shining_stands_there()
    {
        // Lazy, because the card dictionary is there only after the stage has loaded; Show calls
        // the function that reads this value after that.
        var shining = new Lazy<uint>(() => GameSingleton.Instance.TradingCardDictionary.First(c => c.CardDataAsset.Type == CardType.Summon && c.Data!.IsFoil).Id.Value);
        Show(0, 4, inhabited: true, cards: kind => kind == CardType.Summon ? shining.Value : Known(kind));
        var summon = Assert.Single(Board.Summons);
        var (from, to) = (Board.GetBoardCell(new Coords(3, 1))!, Board.GetBoardCell(new Coords(4, 1))!);
        Assert.Equal((1, 0), (from.FoilCounter, to.FoilCounter));
        summon.LocalIsoPosition = new(4, 1, 0);
        // Setting the position alone doesn't tell the cells. This call moves the creature from one
        // cell's count to the other's, so the count must fall here and rise there.
        Board.UpdateContainerCell(summon);
        Assert.Equal((0, 1), (from.FoilCounter, to.FoilCounter));
        Board.RemoveSummon(summon);
        summon.SceneObject.Destroy();
        // The count must reach 0 and not go below it, although the creature is both removed from
        // the board and destroyed.
        m_bench.Frames(2);
        Assert.Equal(0, to.FoilCounter);
    }

    [Fact]
    public void A_wounded_relic_shows_what_is_left_of_it()
    {
        Show(0, 4, inhabited: true);
        var relic = Board.Ovrins[0];
        var squares = new List<TintedSpriteRenderer>();
        // Inactive squares are gathered too, since at full life none of them is shown. The first
        // entry is later used as the bar itself, so the test relies on the order in which AllBelow
        // gives them.
        relic.SceneObject.Below<OvrinLifeView>()!.SceneObject.AllBelow(squares, inactive: true);
        Assert.Equal(0, Seen());
        // The animated way has to end in the same state as setting Life directly: three lives,
        // three squares. Back at 5, the full number from Show, the squares are hidden again.
        relic.Run(relic.AnimateLife(3));
        m_bench.Frames(60);
        Assert.Equal((3, 3, true), (relic.Life, Seen(), relic.IsWounded));
        relic.Life = 5;
        Assert.Equal(0, Seen());

        // One with fewer lives has a shorter bar, and all its squares lie on it.
        float whole = squares[0].Bounds.Size.X;
        relic.Initialize(relic.Id, relic.Type, isMine: true, life: 3, damageBoost: 0);
        relic.Life = 2;
        Assert.Equal(2, Seen());
        var bar = squares[0].Bounds;
        // Three lives instead of five should take about 0.6 of the length, so 0.7 leaves some
        // room.
        Assert.True(bar.Size.X < 0.7f * whole);
        Assert.All(squares.Where(s => s.SceneObject.ActiveInScene), s => Assert.True(s.Bounds.Min.X >= bar.Min.X && s.Bounds.Max.X <= bar.Max.X));

        // Of one with more lives than there are squares the first wound is seen, and the last life.
        relic.Initialize(relic.Id, relic.Type, isMine: true, life: 8, damageBoost: 0);
        Assert.Equal([4, 2, 1], new[] { 7, 4, 1 }.Select(life =>
        {
            relic.Life = life;
            return Seen();
        }));

        int Seen() => squares.Count(s => s.Name != "background" && s.SceneObject.ActiveInScene);
    }

    [Fact]
    public void A_relic_whose_row_opens_again_is_there_once_and_shows_its_wounds()
    {
        Show(0, 4, inhabited: true);
        var relic = Board.Ovrins.First(o => !o.IsMine);
        var (id, at) = (relic.Id, relic.Coords);
        // The row of a revealed and wounded relic is blocked and opened again. The life of 2 and
        // the type Ochre are those named by the unblocking events, and the last event repeats the
        // one before it under a new number.
        GameEvent[] events =
        [
            new OvrinRevealedEvent(id, (int)OvrinType.Ochre, 1, null, null, null), new DamageEvent(id, new(5, 2, 3), new(0, 0, 0), -1, false, 2, null, null, null),
            new BlockedRowEvent(at.y, 3, null, null, null), new BlockedOvrinEvent(id, at.x, at.y, (int)OvrinType.Ochre, 2, 4, 3, null, null),
            new UnblockedRowEvent(at.y, 5, null, null, null), new UnblockedOvrinEvent(id, at.x, at.y, (int)OvrinType.Ochre, 2, 6, 5, null, null),
            new UnblockedOvrinEvent(id, at.x, at.y, (int)OvrinType.Ochre, 2, 7, null, null, null), // said twice
        ];
        GameEventLogicExecutor.ExecuteImmediate(events);
        var shown = GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        m_bench.Until(() => !shown.Running, seconds: 30);
        // Single fails if the repeated event has put a second relic there, or if the old one was
        // left standing. The relic that is found is a new object, so references from before the
        // blocking are no longer valid.
        var back = Assert.Single(Board.Ovrins, o => o.Coords == at);
        Assert.NotSame(relic, back);
        Assert.Equal((OvrinType.Ochre, true, 2, true), (back.Type, back.Revealed, back.Life, back.IsWounded));
        Assert.Empty(m_problems);
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(1, 5)]
    [InlineData(0, 3)]
    [InlineData(1, 3)]
    public void A_coin_that_no_creature_throws_spins_in_the_middle(int player, int rows)
    {
        Show(player, rows);
        // The thrower is -1, which belongs to no figure, so the coin needs a cell of its own:
        // column 4 and half the rows, that is row 2 of five and row 1 of three.
        GameEvent[] thrown = [new DiceThrowEvent(-1, 1, (int)DiceThrowType.Coin, false, 1, null, null, null)];
        GameEventLogicExecutor.ExecuteImmediate(thrown);
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(thrown));
        // Waits for the coin to appear and not for the events to end, because by then it may be
        // gone again.
        m_bench.Until(() => Scene.All<AutomaticDestroy>().Any());
        Assert.Same(Board.GetBoardCell(new Coords(4, rows / 2))!.Transform, Assert.Single(Scene.All<AutomaticDestroy>()).Transform.Parent);
        Assert.Empty(m_problems);
    }

    [Fact]
    public void Figures_live_on_until_there_is_something_to_do()
    {
        Show(0, 4, inhabited: true);
        var summon = Assert.Single(Board.Summons);
        var figure = summon.MovieClip.Transform;
        var own = figure.LocalScale;
        // A change of scale is the sign that the idle figure moves by itself. When it happens
        // isn't fixed, so up to 20 seconds are allowed.
        m_bench.Until(() => figure.LocalScale != own, seconds: 20);
        summon.StartAnim("walk", loop: true);
        m_bench.Frames(2);
        // The walk must bring back the exact own scale; otherwise the figure would keep the size
        // it had when it was interrupted.
        Assert.Equal(own, figure.LocalScale);

        // The relic before it is afraid as long as it has something to hide.
        summon.LocalIsoPosition = new(8, 1, 0);
        // The creature now stands in column 8, right before the rival's relic of the same row, and
        // the relic learns of it only through this update.
        Board.UpdateContainerCell(summon);
        var relic = Board.Ovrins.Single(o => !o.IsMine && o.Coords.y == 1);
        m_bench.Until(() => relic.IsCurrentAnimationNamed("tremble"), seconds: 10);
        relic.Revealed = true;
        m_bench.Until(() => relic.IsCurrentAnimationNamed("idle"), seconds: 10);
        // Trembling starts after a while, so a single look would prove little; each of the 300
        // frames has to show the idle motion.
        for (int frame = 0; frame < 300; frame++)
        {
            m_bench.Frames(1);
            Assert.True(relic.IsCurrentAnimationNamed("idle"));
        }
    }

    [Fact]
    public void Numbers_of_neighbours_are_all_seen()
    {
        Show(0, 4, inhabited: true, rival: true);
        var one = ZepMain.GetFightObject<SummonController>(30)!;
        (one.Armor, one.DamageBoost) = (2, 1);
        var numbers = new List<CaracValue>();
        foreach (var summon in Board.Summons)
            summon.SceneObject.AllBelow(numbers);
        // Guards the comparisons below, which would pass without looking at anything if no numbers
        // were found.
        Assert.Equal(6, numbers.Count);
        foreach (var number in numbers)
            Assert.All(numbers.Where(n => n != number), n => Assert.True(Vector3.Distance(n.Transform.Position, number.Transform.Position) > 0.5f, $"{number.Name} {n.Name}"));

        // Also before somebody whom the pointer is on, and who grows.
        var pointedAt = AssetBundleManager.LoadAssetImmediate<FightObjectTooltipParameters>(AssetBundleUtility.MatchPrefabFactories, "PointedAt")!;
        // The rival's creature is put into 3,0, right behind the one at 3,1, where the enlarged
        // figure would cover its numbers.
        var behind = ZepMain.GetFightObject<SummonController>(32)!;
        behind.LocalIsoPosition = new(3, 0, 0);
        Board.UpdateContainerCell(behind);
        m_bench.Frames(2);
        one.Highlight(true, pointedAt);
        m_bench.Frames(30);
        Assert.All(numbers, n => Assert.Equal(Colour.White, n.SceneObject.Below<TintedSpriteRenderer>()!.ColorModifier));
        // A higher order is drawn later, so the numbers of both creatures lie above the
        // highlighted figure.
        Assert.All(numbers, n => Assert.True(n.SceneObject.Below<TintedSpriteRenderer>()!.SortingOrder > one.MovieClip.Order));

        // Whoever isn't meant is dimmed with all of them.
        var dim = new Colour(0.5f, 0.5f, 0.5f);
        Board.Summons.ToList().ForEach(s => s.SetTargetHighlight(dim, false));
        Assert.All(numbers, n => Assert.Equal(dim, n.SceneObject.Below<TintedSpriteRenderer>()!.ColorModifier));
    }

    /// <summary>By the rules both strike at once; but one must see who began, and neither may hide the other.</summary>
    [Theory]
    [InlineData(30, 32)]
    [InlineData(32, 30)]
    public void Who_strikes_lands_first_and_leaps_farther(int striker, int struck)
    {
        Show(0, 4, inhabited: true, rival: true);
        GameEvent[] fight =
        [
            new FightStartedEvent(striker, struck, true, 1, null, null, null), new FightAttackEvent(striker, struck, 2, 1, null, null),
            new FightAttackEvent(struck, striker, 3, 1, null, null),
            new DamageEvent(struck, new(5, 4, 1), new(0, 0, 0), striker, false, 4, 2, null, null),
            new DamageEvent(striker, new(5, 4, 1), new(0, 0, 0), struck, false, 5, 3, null, null),
        ];
        // Index 0 is the striker and index 1 the struck, whichever id they have; the two cases
        // swap the sides, so the result can't hang on who stands left.
        var figures = new[] { striker, struck }.Select(id => ZepMain.GetFightObject<SummonController>(id)!.MovieClip).ToArray();
        var places = Array.ConvertAll(figures, f => f.Transform.Position);
        float[] reach = [0, 0];
        int[] hitAt = [0, 0];
        GameEventLogicExecutor.ExecuteImmediate(fight);
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(fight));
        for (int frame = 1; frame < 60; frame++)
        {
            m_bench.Frames(1);
            for (int i = 0; i < 2; i++)
            {
                var way = places[1 - i] - places[i];
                // Reach is the part of the way to the other figure that has been covered: 0 at the
                // own place, 0.5 halfway. Projecting on the way leaves out any hop upwards, and
                // the maximum keeps the farthest point of the leap.
                reach[i] = Math.Max(reach[i], Vector3.Dot(figures[i].Transform.Position - places[i], way) / way.LengthSquared());
                // A tint on the figure shows that it has been hit. Only the first such frame is
                // kept, 0 meaning not yet, which is why the frames are counted from 1.
                if (hitAt[i] == 0 && figures[i].Offset != Colour.Clear)
                    hitAt[i] = frame;
            }
        }
        // The struck one also leaps, but at most two thirds as far: if the striker covers 0.45 of
        // the way, the answer may cover 0.3. The striker stops at half the way at the latest.
        Assert.InRange(reach[1], 0.1f, reach[0] / 1.5f);
        Assert.InRange(reach[0], 0.3f, 0.5f);
        // The striker is hit by the answer, at least five frames after his own blow has landed,
        // and no later than frame 30.
        Assert.InRange(hitAt[0], hitAt[1] + 5, 30);
        // Both must be back exactly where they stood, or each fight would shift them a little.
        Assert.All(figures, (f, i) => Assert.Equal(places[i], f.Transform.Position));
        Assert.Empty(m_problems);
    }

    /// <summary>As the rival's trap, which lies there as any trap until it goes off.</summary>
    [Fact]
    public void An_area_shows_what_it_turns_out_to_be()
    {
        const uint TRAMPOLINE = 3022, WISHING_WELL = 3409;
        Show(0, 4, inhabited: true, cards: static kind => kind == CardType.Aoe ? TRAMPOLINE : Known(kind));
        var area = Scene.All<AoeController>().First(static a => a.Id == 31);
        Assert.Equal("glyph-trampoline", Look());
        var other = ZepMain.FindTradingCard(WISHING_WELL)!.CardDataAsset;
        // The model definition is loaded first, because Initialize below takes it directly and it
        // isn't there until the loading has ended.
        var loading = GameSingleton.Instance.Run(other.LoadModelDefinition());
        m_bench.Until(() => !loading.Running);
        // Id and owner stay the same; only the look is exchanged on the area that already lies
        // there.
        area.Initialize(area.Id, area.IsMine, (AoeDefinition)other.ModelDefinition!);
        m_bench.Until(() => area.InitializationState == AoeController.InitilizationState.Loaded);
        Assert.Equal("glyph-wishing-well", Look());

        string Look() => area.SceneObject.Below<VectorClip>()!.Asset!.Name;
    }

    [Fact]
    public void An_area_is_first_seen_growing_and_stays_in_sight_when_it_goes_off()
    {
        var traps = new Lazy<uint[]>(() => [.. GameSingleton.Instance.TradingCardDictionary.Where(c => c.CardData is AoeCardData { AoeType: AoeType.Trap }).Select(c => c.Id.Value)]);
        Show(0, 4, inhabited: true, cards: kind => kind == CardType.Aoe ? traps.Value[0] : Known(kind));
        // The first frames may be empty while the clip loads, so the first one that shows
        // something is judged: it has to be the opening motion.
        Assert.StartsWith("open", Watch(40, new NewAOEEvent(40, 1, new(5, 1), traps.Value[0], 140, 1, null, null, null)).First(static s => s.Length > 0));
        // It isn't the trap that it seemed to be.
        Assert.DoesNotContain("", Watch(31, new AOEActivatedEvent(31, traps.Value[1], false, 2, null, null, null)));
        Assert.Empty(m_problems);

        // Which of its motions is seen in each frame.
        List<string> Watch(int id, GameEvent evt)
        {
            GameEventLogicExecutor.ExecuteImmediate([evt]);
            GameSingleton.Instance.Run(GameEventLogicExecutor.Execute([evt]));
            var seen = new List<string>();
            for (int frame = 0; frame < 40; frame++)
            {
                var area = Scene.All<AoeController>().FirstOrDefault(a => a.Id == id);
                var clip = area == null ? null : area.SceneObject.Below<VectorClip>();
                // An area that doesn't exist, has no clip or is fully transparent gives the same
                // empty entry, as none of them can be seen.
                seen.Add(clip == null || clip.Multiplier.A == 0 ? "" : clip.Symbol);
                m_bench.Frames(1);
            }
            return seen;
        }
    }

    [Fact]
    public void Lamps_burn_brighter_on_the_side_that_plays()
    {
        foreach (string place in new[] { "Meadow", "Embers" })
        {
            Show(0, 4, place: place);
            ZepMain.Playground!.Background!.PassLight(isMine: true);
            m_bench.Frames(60);
            Assert.True(Light("glowLeft") > 2 * Light("glowRight"));
            ZepMain.Playground.Background.PassLight(isMine: false);
            m_bench.Frames(60);
            Assert.True(Light("glowRight") > 2 * Light("glowLeft"));
        }

        // The second round shows another place in the same bench, so a name may occur more than
        // once in the scene; the last one is taken.
        static float Light(string name) => Scene.All<Transform>().Last(t => t.Name == name).SceneObject.Below<SpriteRenderer>()!.Colour.A;
    }

    [Fact]
    public void A_creature_without_a_clip_is_there_all_the_same()
    {
        LoggedErrors.Expect("'nobody'");
        Show(0, 4);
        foreach (string name in new[] { "", "nobody" })
        {
            var definition = new SummonDefinition { Name = name };
            var summon = GameSingleton.CreateSummon(new(3, 1, 0));
            summon.Initialize(40, mine: true, definition, isFoil: false);
            // Failing is the expected end of loading here, for an empty name as well as for an
            // unknown one. The figure must nevertheless fade in and have a height above 1, so that
            // it can be seen and pointed at.
            m_bench.Until(() => summon.InitializationHasFailed, seconds: 10);
            summon.FadeIn();
            m_bench.Frames(30);
            Assert.True(summon.MovieClip.Bounds.Size.Y > 1);
        }
    }

    [Fact]
    public void Intro_raises_the_board_and_goes()
    {
        Show(0, 5, blockedRow: 0, intro: true);
        Assert.Equal(0, Board.GetBoardCell(new Coords(8, 4))!.IsoObject.LocalIsoPosition.Z);
        // The intro leaves each cell at its proper height: level on the open row 4, sunk by less
        // than one unit on the blocked row 0.
        Assert.True(Board.GetBoardCell(new Coords(8, 0))!.IsoObject.LocalIsoPosition.Z is < 0 and > -1);
        m_bench.Frames(2);
        Assert.DoesNotContain(Scene.All<SpriteRenderer>(), r => r.Name == "backgroundTransition");
        Assert.Empty(m_problems);
    }

    /// <summary>Players see portraits instead, so no god has a figure of his own yet.</summary>
    [Fact]
    public void A_god_beside_the_board_warms_up_for_a_spell_calls_it_off_and_casts_it()
    {
        LoggedErrors.Expect("'gods/", "'cards/");
        // Has to be set before Show, since the board is built according to it.
        PlayerPreferences.UseMobileUI = false;
        Show(0, 5);
        Board.AllyBoardGodView.Initialize(MakeGod(), null, null, "", [], isMine: true);
        var god = Board.AllyGodView!;
        var puppet = god.SceneObject.Below<VectorClip>()!;
        Expect("idle5");
        Board.StartInputs();
        MoveTo(Board.AllyBoardGodView.Transform.Position);
        m_bench.Frames(2);
        Assert.Same(god, Board.CurrentPhysicalMouseTarget);
        var game = GameSingleton.Instance;
        var cards = new[] { CardType.Summon, CardType.Spell }.Select((kind, i) => ZepMain.PrefabFactory!.CreateCardView(new CardInstance(i + 1, ZepMain.FindTradingCard(Known(kind))!))).ToArray();
        game.DispatchCardDragBegin(cards[0]);
        m_bench.Frames(5);
        // Dragging a creature's card leaves the god idle; only a spell makes him warm up.
        Assert.Equal("idle5", puppet.Symbol);

        game.DispatchCardDragBegin(cards[1]);
        Expect("spell1A5");
        Expect("loopspell1A5");
        // Cancelling goes through the motion spell1B5 before he is idle again, while casting
        // leaves the same loop through spell1C5.
        game.DispatchCardDragCancelled(cards[1]);
        Expect("spell1B5");
        Expect("idle5");

        game.DispatchCardDragBegin(cards[1]);
        Expect("loopspell1A5");
        var script = new ScriptSequenceInstance(new(), new ScriptContextCardToBePlayed(null, cards[1], god, null));
        var casting = game.Run(new InstructionPlayGodAnimationSpell().Execute(script));
        Expect("spell1C5");
        m_bench.Until(() => !casting.Running);
        Assert.Equal(("spell1C5", true), (puppet.Symbol, puppet.Frame < puppet.FrameCount)); // the script goes on as soon as the spell has left his hand
        Expect("idle5");

        // Waits until the motion comes up, for three seconds at most, so a missing step fails
        // here. The calls have to follow the order of the motions, as one that is already over
        // isn't seen again.
        void Expect(string symbol) => m_bench.Until(() => puppet.Symbol == symbol, seconds: 3);
    }

    private static GodView MakeGod()
    {
        var figure = new SceneObject("god");
        var puppet = figure.Add<VectorClip>();
        var symbols = new[] { "idle5", "spell1A5", "loopspell1A5", "spell1B5", "spell1C5" };
        // Each motion is ten frames long and carries a mark named fx at frame 5, which lets the
        // casting script go on before the motion has ended.
        puppet.Initialise(new("god", 30, symbols.Select(static s => new VectorTimeline(s, 10, [new("fx", 5, 6)]))), 0);
        figure.Add<VectorClipAssetBundleResourceLoader>();
        var god = figure.Add<GodView>();
        // These private fields are filled by reflection, since no prefab provides them here; their
        // names must match those in GodView.
        foreach (var (field, value) in new (string, object)[] { ("m_god", God.Gorrim), ("m_clip", puppet), ("m_collider", figure.Add<BoxCollider>()), ("m_spellAnimationLoops", new List<bool> { true }) })
            typeof(GodView).GetField(field, BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(god, value);
        return god;
    }

    /// <summary>
    /// Builds the parameters from text such as "radius=1 length=2": each name gets a capital first
    /// letter and is set as the property Radius or Length. Numbers are passed as float, so the
    /// property must be one too, and an unknown name ends in an exception.
    /// </summary>
    private static BoardCellEffectParameters Parameters(string text)
    {
        var parameters = new BoardCellEffectParameters();
        // Both curves are constantly 1, so neither time nor distance weakens the effect and a cell
        // is either moved or not.
        Set("Curve", new Curve(new CurveKey(0, 1)));
        Set("Attenuation", new Curve(new CurveKey(0, 1)));
        Set("PropagationSpeed", 100f);
        foreach (string[] part in text.Split(' ').Select(p => p.Split('=')))
            Set(char.ToUpperInvariant(part[0][0]) + part[0][1..], part[0] == "direction" ? Enum.Parse<BoardCellEffectDirection>(part[1]) : float.Parse(part[1]));
        return parameters;

        void Set(string name, object value) => typeof(BoardCellEffectParameters).GetProperty(name)!.SetValue(parameters, value);
    }

    /// <summary>
    /// Builds a fight and returns once it stands and has settled. Without inhabitants it begins at
    /// the choice of the hand with two piles of 40. A blockedRow below 0 means none, and if cards
    /// is null, the first known card of each kind is used.
    /// </summary>
    private void Show(int player, int rows, int blockedRow = -1, bool intro = false, string place = "Meadow", bool inhabited = false, Func<CardType, uint>? cards = null,
        bool rival = false, string? half = null)
    {
        var start = new GameStartedEvent { BackgroundName = place, BoardColumnsCount = 10, BoardRowsCount = rows, MyIndex = player, OvrinBaseLife = 5 };
        if (blockedRow >= 0)
            start.BlockedRows.Add((uint)blockedRow);
        for (int i = 0; i < 2; i++)
            start.Players.Add(new GameStartedEvent.Types.Player { Index = i, GodId = 1 + i, BoardName = half ?? (i == 0 ? "Grask" : "Yarrin"), Profile = half == null ? new() : new() { CardBack = 99999 } });
        var stage = new BoardStage();
        var building = stage.Host.Run(Build());
        m_bench.Until(() => !building.Running, seconds: 120);
        m_bench.Frames(30);

        System.Collections.IEnumerator Build()
        {
            // The content must be loaded before the second step, because Inhabit already looks up
            // cards while it puts the state together.
            yield return stage.Load();
            yield return BoardStage.Show(start, inhabited ? Inhabit(rows, cards ?? Known, rival) : new() { State = PhaseState.MulliganState, Piles = { 40, 40 } }, intro);
        }
    }

    /// <summary>Relics, a creature of the first player and an area of the second, who may have a creature before the other one.</summary>
    private static ReconnectionStateInfoEvent Inhabit(int rows, Func<CardType, uint> cards, bool rival)
    {
        // Relics get the ids from 10 and from 20 on, one for each row, and the figures 30 to 32,
        // so none of them clash. The first list belongs to whoever is looking, whereas the owners
        // 0 and 1 below are fixed, so the creature is the rival's when the second player looks.
        var state = new ReconnectionStateInfoEvent { State = PhaseState.PlayerTurnState, Piles = { 40, 40 }, OvrinPlacementEvent = new() };
        state.OvrinPlacementEvent.MyOvrinsIds.AddRange(Enumerable.Range(10, rows));
        state.OvrinPlacementEvent.OpponentOvrinsIds.AddRange(Enumerable.Range(20, rows));
        Add(EventType.NewSummon, CardType.Summon, 30, owner: 0, x: 3, y: 1);
        Add(EventType.NewAOE, CardType.Aoe, 31, owner: 1, x: 6, y: 3);
        if (rival)
            Add(EventType.NewSummon, CardType.Summon, 32, owner: 1, x: 4, y: 1);
        return state;

        // The instance number is the id plus 100, for example 130 for the creature, which keeps it
        // apart from the ids on the board.
        void Add(EventType type, CardType kind, int id, int owner, int x, int y) => state.CurrentSummonAndAoe.Add(new GameEventData
        {
            EventType = type, Id = (uint)id, Int1 = id, Int2 = owner, Int3 = 100 + id, Bool1 = false, Bool2 = false, CellCoord1 = new() { X = x, Y = y },
            Uint1 = cards(kind),
        });
    }

    /// <summary>
    /// Works only after the content has been loaded, and throws if there is no card of that kind.
    /// </summary>
    private static uint Known(CardType kind) => GameSingleton.Instance.TradingCardDictionary.First(c => c.CardDataAsset.Type == kind).Id.Value;

    private CardTargetLocation? TargetAt(Vector3 world)
    {
        MoveTo(world);
        return Board.CurrentMouseTarget;
    }

    /// <summary>
    /// Goes through the camera and the bench's mouse like a real pointer, then lets the board
    /// notice it. Some tests add frames of their own before they ask for the physical target.
    /// </summary>
    private void MoveTo(Vector3 world)
    {
        var at = Camera.WorldToScreen(world);
        m_bench.Move(at.X, at.Y);
        m_bench.Frames();
    }

    private void Log(LogLevel level, string line)
    {
        // Lower levels are the graver ones, so this keeps errors and whatever is worse, and drops
        // warnings.
        if (level <= LogLevel.Error)
            m_problems.Add(line);
    }
}
