/*
 * Compares two reckonings of one walk along a row: RowWalk, which foretells the cells a creature
 * will cross, and the server's Fight, which really moves it. For each area card that throws or
 * halts, Compare builds a fresh fight, lays the area, places the creatures, foretells the walk and
 * only then runs the movements. Both sides must be given the same places, speeds and areas, or the
 * comparison means nothing. The last two tests check RowWalk alone, with areas made by hand. The
 * card set is read once and shared by all cases.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Game.Tests.Fights;

/// <summary>What is drawn before a creature is where the server lets it stop.</summary>
public sealed class RowWalkTests
{
    private const int ROW = 1;

    private static readonly CardSet s_set = CardSet.Read(Path.Combine(Content.Folder, "server"), []);

    public static TheoryData<uint, string> Areas
    {
        get
        {
            var areas = new TheoryData<uint, string>();
            // Cards whose step is the default neither throw nor halt, and those without rules have
            // nothing for the server to carry out, so both are left out.
            foreach (var area in s_set.Records.Cards.Values.OfType<AoeCardData>().Where(a => StepOn(a) != default && RulesOf(a).Count > 0))
                areas.Add(area.Id.Value, $"{StepOn(area)}");
            return areas;
        }
    }

    /// <summary>Each area that moves or holds creatures, in every place, laid by either player, before walkers of every speed, with and without somebody in the way.</summary>
    [Theory]
    [MemberData(nameof(Areas))]
    public void Creatures_stop_where_it_was_drawn(uint id, string step)
    {
        var data = (AoeCardData)s_set.Records.Cards[id];
        int compared = 0;
        for (int at = 2; at <= 8; at++)
        {
            for (int speed = 1; speed <= 4; speed++)
            {
                foreach (bool isRivals in (bool[])[true, false])
                {
                    // A 0 means that nobody stands there. The loops give 7 x 4 x 2 x 4 = 224
                    // arrangements, of which 32 put the area under the ally or the rival, so 192
                    // are compared for each card.
                    foreach (var (ally, rival) in ((int, int)[])[(0, 0), (0, 7), (5, 0), (4, 8)])
                        compared += Compare(data, at, speed, isRivals, ally, rival) ? 1 : 0;
                }
            }
        }
        // Guards against a test that passes because Compare skipped nearly everything.
        Assert.True(compared > 50, $"{compared} ways with {step}");
    }

    /// <summary>Whether there was something to compare.</summary>
    private static bool Compare(AoeCardData data, int at, int speed, bool isRivals, int ally, int rival)
    {
        var cards = new FightCards(s_set.Records, s_set.Rules);
        var fight = new Fight(new() { Rows = 3 }, cards, new(1), new(0), new(1));
        var (a, b) = (fight.Players[0], fight.Players[1]);
        fight.Current = a;
        if (at == rival || at == ally)
            return false;
        fight.Arrivals.Lay(fight.MakeCard(data.Id, isRivals ? b : a), isRivals ? b : a, new(at, ROW));
        // A card without effects, properties or rules, so that only the area and the others in the
        // row can change how far the walker gets.
        var plain = s_set.Records.Cards.Values.OfType<SummonCardData>().First(c => c.ExtensionId == 1 && c.Effects.Count + c.Properties.Count == 0 && !s_set.Rules.ContainsKey(c.Id));
        var walker = Put(a, 1, speed)!;
        var before = ally > 0 ? Put(a, ally, 1) : null;
        // The rival has no movement and plenty of life, so it stays where it is and goes on
        // blocking its cell.
        if (rival > 0)
            Put(b, rival, 0)!.Life = 99;

        var areas = new Dictionary<int, RowArea>();
        // A trap of the walker's own side is not told to RowWalk, so the server must let the
        // walker pass it as if the cell were empty. Other types count whoever laid them.
        if (data.AoeType != AoeType.Trap || isRivals)
            areas[at] = new(StepOn(data).Throws, StepOn(data).Halts, data.AoeType == AoeType.Glyph);
        var whose = new RowWalker { Place = 1, Movement = speed };
        List<RowWalker> walkers = [whose];
        if (before != null)
            walkers.Add(new() { Place = ally, Movement = 1 });
        // The walker followed is the same object as the one in the list, and one turn matches the
        // single run of the movements below.
        var way = new RowWalk(walkers, rival > 0 ? new HashSet<int> { rival } : [], areas, whose, turns: 1);

        fight.Movements.Run(a);
        // A halt is checked more loosely: the walker may be gone, or, with an ally in the row,
        // have come further than foretold. Without a halt the cell must match exactly.
        if (way.IsHalted)
            Assert.True(walker.IsGone || walker.Cell.X == way.End || (before != null && walker.Cell.X > way.End), $"{data.Id} at {at}, speed {speed}: halted at {way.End}, and not at {walker.Cell.X}");
        else
            Assert.True(walker.Cell.X == way.End, $"{data.Id} at {at}, speed {speed}, of the {(isRivals ? "rival" : "own side")}, ally {ally}, rival {rival}: {way.End} was drawn, {walker.Cell.X} came");
        return true;

        Summon? Put(FightPlayer owner, int x, int movement)
        {
            // Bring may give no summon, so null is passed on. Otherwise the creature is made fit
            // to walk this very turn, at the speed of the case instead of its card's.
            var summon = fight.Arrivals.Bring(fight.MakeCard(plain.Id, owner), owner, new(x, ROW));
            if (summon != null)
                (summon.IsSick, summon.MovementSum) = (false, movement);
            return summon;
        }
    }

    /// <summary>
    /// An area without an entry gets an empty list, which lets Areas ask for the count of any card.
    /// </summary>
    private static IReadOnlyList<CardRule> RulesOf(AoeCardData area) => s_set.Rules.GetValueOrDefault(area.Id, []);

    private static AreaStep StepOn(AoeCardData area) => AreaStep.Of(area, RulesOf(area));

    [Fact]
    public void Whoever_is_put_on_an_area_is_thrown_at_once()
    {
        var whose = new RowWalker { Place = 2, Movement = 2, HasJustCome = true, IsNew = true };
        var way = new RowWalk([whose], new HashSet<int>(), new Dictionary<int, RowArea> { [2] = new(3, false, true) }, whose, int.MaxValue);
        // The throw of 3 takes the walker from 2 to 5, its own speed of 2 brings it to 7, and the
        // next step ends at 8, the last cell. Stops are sorted first, so their own order does not
        // matter here.
        Assert.Equal([2, 3, 4, 5, 6, 7, 8], way.Cells);
        Assert.Equal([5, 7, 8], way.Stops.Order());
    }

    [Fact]
    public void Nobody_is_thrown_back_for_ever()
    {
        var whose = new RowWalker { Place = 2, Movement = 2 };
        // The area at 4 throws back by 3, to 1, from where the walker sets out again. With turns
        // unlimited, the constructor has to end this by itself, and the end must lie between those
        // two cells.
        var way = new RowWalk([whose], new HashSet<int>(), new Dictionary<int, RowArea> { [4] = new(-3, false, true) }, whose, int.MaxValue);
        Assert.InRange(way.End, 1, 4);
    }
}
