/*
 * Lets whole fights run by themselves and compares what the screen shows with what the model
 * holds. Run takes a limit and a callback that looks at the scene again and again; the callback
 * returns true to stop early. OnGroup hands over each group of game events, from which the tests
 * note the cards to look out for or choose moments to disturb the scene. Because a callback that
 * never finds anything to compare would let a test pass, the tests also demand a least number of
 * batches, comparisons or frames.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;

namespace Game.Tests.Fights;

/// <summary>A few of the fights that ./dev watch --seeds goes through; one of them on a board of three rows.</summary>
public sealed class WatchedFightTests
{
    [Theory]
    [InlineData(7)]
    [InlineData(20)]
    public void After_each_batch_the_board_shows_what_the_model_holds(int seed)
    {
        using var fight = new WatchedFight(seed, GraphicsMode.None, speed: 10, TimeSpan.FromMilliseconds(1));
        fight.Run();
        Assert.True(fight.Problems.Count == 0, string.Join('\n', fight.Problems.Take(20)));
        // A fight that stopped early would have no problems either, so a least number of batches
        // is asked for.
        Assert.True(fight.Batches > 20);
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void Whatever_scripts_lack_the_board_is_right_in_the_end(bool fails, bool objectsGo)
    {
        LoggedErrors.Expect("A step of the script", "CardAnimationController", "CardMovedExecutor", "was destroyed");
        using var fight = new WatchedFight(7, GraphicsMode.None, speed: 10, TimeSpan.FromSeconds(2));
        var wrong = new List<string>();
        bool isBroken = false;
        int compared = 0, batches = 0, settled = 0, groups = 0, gone = 0;
        // Subscribed only in this case, so otherwise gone stays 0.
        if (objectsGo)
            fight.OnGroup += Lose;
        fight.Run(600, () =>
        {
            // Done once, and only after the first batch, when the fight's scripts have been
            // registered.
            if (!isBroken && ZepMain.FightObjectScriptDictionary != null && fight.Batches > 0)
            {
                isBroken = true;
                foreach (var script in ZepMain.FightObjectScriptDictionary.All)
                    Break(script, fails);
                // No card can fly any more, either.
                ZepMain.FrontGameUI!.CardAnimationController.SceneObject.Active = fails;
            }
            // Counts settled calls in a row; one unsettled call sets it back to 0. A comparison
            // needs at least four, and a batch not compared before, so a long pause isn't counted
            // many times.
            settled = fight.IsSettled ? settled + 1 : 0;
            // What has just been put there still fades in.
            if (settled < 4 || batches == fight.Batches)
                return false;
            (batches, compared) = (fight.Batches, compared + 1);
            // Except keeps the lines of the model that the view lacks. What the view has beyond
            // them isn't found by it.
            wrong.AddRange(BoardText.OfModel().Except(BoardText.OfView()).Concat(BoardText.CompareCells()));
            // Where an event broke off, cards may still be flying.
            if (!objectsGo)
                wrong.AddRange(BoardText.CompareCards());
            // Forty comparisons are enough to end the run before its limit.
            return compared == 40;
        });
        // The comparison binds tighter than the equality: more than five creatures must be gone if
        // objectsGo is set, and no more than five otherwise.
        Assert.True(compared > 10 && gone > 5 == objectsGo, $"only {compared} times, {gone} gone");
        Assert.True(wrong.Count == 0, string.Join('\n', wrong.Take(20)));

        void Lose(IReadOnlyList<GameEvent> group)
        {
            // Every ninth group takes a creature away: the 9th, the 18th and so on. If none stands
            // there at that moment, the turn is skipped and gone doesn't grow.
            var lost = ++groups % 9 == 0 ? Scene.All<SummonController>().FirstOrDefault() : null;
            if (lost == null)
                return;
            lost.SceneObject.Destroy();
            gone++;
        }
    }

    /// <summary>Among them all that are shown in a way of their own. While a card of the rival's is shown, what it is aimed at can be seen.</summary>
    [Fact]
    public void Spells_find_their_places_and_dont_hide_them()
    {
        using var fight = new WatchedFight(7, GraphicsMode.None, speed: 10, TimeSpan.FromMilliseconds(1),
            [3001, 3107, 3111, 1565, 3304, 3401, 3002, 3403, 3407, 3907, 3207, 3202, 3015, 4003, 3411]);
        CardToBePlayedEvent? last = null;
        int seen = 0;
        fight.OnGroup += Begin;
        fight.Run(200, () =>
        {
            // Nothing can be checked until a card aimed at a cell has been announced.
            if (last?.Location.Cell is not { } cell || ZepMain.FrontGameUI == null)
                return false;
            var card = Shown();
            if (card == null || card.CardInstanceId != last.Card)
                return false;
            seen++;
            // The cell is brought into the card's own coordinates, so that it can be compared with
            // the card's rectangle whatever its place and scale.
            var aim = card.Visual.ToLocal(Corvane.ZEP.Fights.Boards.IsoWorld.IsoToWorld(new(cell.X, cell.Y, 0)));
            // The target counts as visible if it lies beyond the card's greatest X or below its
            // least Y. With a rectangle from -50 to 50 both ways, (60, 0) and (0, -60) pass, while
            // (0, 0) is hidden.
            Assert.True(aim.X > card.Visual.Rect.Max.X || aim.Y < card.Visual.Rect.Min.Y, $"{cell.X} {cell.Y}");
            // Never stops early, so as many pictures as possible are checked within the limit.
            return false;
        });
        Assert.True(fight.Problems.Count == 0, string.Join('\n', fight.Problems.Take(20)));
        Assert.True(seen > 50, $"only {seen} pictures");

        // A group without such an event leaves the last one in place, as its card may still be
        // shown.
        void Begin(IReadOnlyList<GameEvent> group) => last = group.OfType<CardToBePlayedEvent>().LastOrDefault() ?? last;

        static CardView? Shown()
        {
            var cards = new List<CardView>();
            ZepMain.FrontGameUI!.TooltipParent.SceneObject.AllBelow(cards);
            return cards.FirstOrDefault();
        }
    }

    /// <summary>Nobody could tell what a rival's trap was until then.</summary>
    [Fact]
    public void A_trap_that_goes_off_can_be_read()
    {
        const uint PEEL = 3021;
        using var fight = new WatchedFight(6, GraphicsMode.None, speed: 1, TimeSpan.FromMilliseconds(1), [PEEL, 3002]);
        var gone = new HashSet<int>();
        fight.OnGroup += Begin;
        int longest = 0, still = 0;
        bool isTold = false;
        CardView? shown = null;
        var place = default(System.Numerics.Vector3);
        fight.Run(300, () =>
        {
            var card = Scene.All<CardView>().FirstOrDefault(c => c.IsInMovementAnimation && gone.Contains(c.CardInstanceId.Value));
            // Counts calls in a row in which the same card object stays at exactly the same
            // position. It has to come before the next statement, which overwrites the card and
            // place it compares with.
            still = card != null && ReferenceEquals(card, shown) && card.Transform.Position == place ? still + 1 : 0;
            (shown, place) = (card, card == null ? default : card.Transform.Position);
            longest = Math.Max(longest, still);
            // Later cards push it out of those that were played last.
            isTold |= card != null && Scene.All<Corvane.ZEP.Fights.Hud.CardPlayedHistoryItem>().Any(t => t.CardInstance.Id == card.CardInstanceId && t.CardInstance.TradingCard.Id.Value == PEEL);
            // Thirty still calls in a row are taken as long enough to read the card.
            return longest >= 30;
        });
        Assert.True(fight.Problems.Count == 0, string.Join('\n', fight.Problems.Take(20)));
        Assert.True(longest >= 30, $"only {longest} frames");

        // It stays when its card has flown on.
        var id = shown!.CardInstanceId;
        fight.Run(5, () => shown == null);
        Assert.Contains(Scene.All<CardView>(), c => c.CardInstance?.Id == id && c.TradingCard!.Id.Value == PEEL);
        Assert.True(isTold);

        // Gathers the ids of the cards of this one kind that leave the playground, so the callback
        // can tell them from other flying cards.
        void Begin(IReadOnlyList<GameEvent> group) => gone.UnionWith(group.OfType<CardMovedEvent>()
            .Where(static e => e.CardLocationFrom == (int)CardLocation.Playground && e.TradingCard == PEEL).Select(static e => e.Card));
    }

    /// <summary>Takes all steps away, or puts one that fails before each.</summary>
    private static void Break(ScriptSequence script, bool fails)
    {
        // The sequence is read from Data, so it has to be loaded first.
        script.LoadData();
        var steps = script.Data!.Sequence;
        // Goes backwards, so an insertion doesn't shift the steps still to come: a, b becomes a,
        // null, b and then null, a, null, b. Forwards, the same step would be met again after each
        // insertion.
        for (int i = steps.Count - 1; fails && i >= 0; i--)
            steps.Insert(i, null!);
        if (!fails)
            steps.Clear();
    }
}
