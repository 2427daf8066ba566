/*
 * Tries single pieces of the screen, from the curve of a target arrow to the layout of a hand.
 * Some tests need only a Bench whose frames they step by hand, 60 to the second, while those about
 * the gauge, the hand's card and the rival's points begin a fight through FightPointer. Where
 * events are played, ExecuteImmediate comes first and changes the model, and the routine from
 * Execute, run by GameSingleton, then changes what is seen.
 */
using System.Numerics;
using System.Reflection;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>Parts of the screen around the board that need no fight.</summary>
public sealed class HudTests
{
    [Fact]
    public void A_curve_is_walked_at_an_even_pace()
    {
        var curve = new SecondaryTargetSelectorRenderer.BezierCurve(64);
        curve.Setup(Vector3.Zero, new(10, 0, 0), new(1, 6, 0), new(9, 6, 0));
        float step = curve.Length / 10;
        var last = Vector3.Zero;
        for (int i = 1; i < 10; i++)
        {
            var point = curve.GetPoint(curve.At(step * i));
            // Compares the straight way between neighbours with the way along the curve, which is
            // slightly longer where it bends. Even steps of the curve's own parameter would fail:
            // they are about 1.7 long at the start and 1.35 in the middle.
            Assert.Equal(step, Vector3.Distance(last, point), 0.15f);
            last = point;
        }
        // A distance beyond the end is held at the end.
        Assert.Equal(1, curve.At(curve.Length + 1));
        Assert.True(curve.GetTangent(0).Y > 0 && curve.GetTangent(1).Y < 0);
    }

    [Fact]
    public void A_camera_goes_round_its_viewpoints_one_at_a_time()
    {
        using var bench = new Bench();
        var camera = new SceneObject("camera").Add<CamMenuMovement>();
        // The list is private, so it is reached by reflection, and it is filled before the first
        // frame, after which the camera has to stand at point 0.
        var points = (List<Transform>)typeof(CamMenuMovement).GetField("m_points", BindingFlags.NonPublic | BindingFlags.Instance)!.GetValue(camera)!;
        for (int i = 0; i < 4; i++)
        {
            points.Add(new SceneObject($"{i}").Transform);
            points[i].Position = new(i, 0, 0);
        }
        bench.Frames();
        Assert.Equal(0, camera.Transform.Position.X);
        // Beside each key is the X of the point it should lead to. From 0, left wraps round to 3
        // and right wraps back to 0; the keypad jumps straight to 2, and right goes on to 3.
        foreach (var (key, place) in new[] { (Key.LeftArrow, 3), (Key.RightArrow, 0), (Key.Keypad2, 2), (Key.RightArrow, 3) })
        {
            bench.Key(key);
            bench.Frames(10);
            Assert.True(camera.IsMoving);
            bench.Key(Key.Keypad1); // too early
            bench.Frames(60);
            Assert.False(camera.IsMoving);
            // No expected place is 1, so this also shows that the early key was dropped and not
            // kept for later.
            Assert.Equal(place, camera.Transform.Position.X, 0.05f);
        }
    }

    /// <summary>A card has brought more points than the gauge has gems.</summary>
    [Fact]
    public void The_eleventh_point_is_seen_on_the_first_gem()
    {
        using var game = FightPointer.Open();
        var pointer = new FightPointer(game);
        pointer.Begin();
        var gauge = FightPointer.Screen.AlliedInfo.ActionPointsGauge!;
        gauge.SetAvailableActionPoint(9);
        gauge.SetActionPoint(11);
        game.Bench.Frames(120);
        pointer.Picture("eleven-points");
        // A gem's first child is active when the gem stands for a second point. Ten gems take ten
        // points, so 11 marks gem 0 alone, and 10 marks none.
        Assert.Equal([gauge.ActionPointStars[0]], gauge.ActionPointStars.Where(static g => g.Transform[0].SceneObject.Active));
        gauge.SetActionPoint(10);
        game.Bench.Frames(10);
        Assert.DoesNotContain(gauge.ActionPointStars, static g => g.Transform[0].SceneObject.Active);

        // Spent while they still light up.
        gauge.SetActionPoint(20);
        game.Bench.Frames(40);
        Assert.Contains(gauge.ActionPointStars, static g => g.Transform[0].SceneObject.Active);
        // The drop from 20 to 11 comes while gems are still being lit. None of them may be lit
        // again afterwards, so only gem 0 stays marked.
        gauge.SetActionPoint(11);
        game.Bench.Frames(120);
        Assert.Equal([gauge.ActionPointStars[0]], gauge.ActionPointStars.Where(static g => g.Transform[0].SceneObject.Active));
    }

    [Fact]
    public void A_card_of_the_hand_shows_its_new_numbers()
    {
        using var game = FightPointer.Open();
        new FightPointer(game).Begin();
        var card = FightPointer.Hand.Cards.First(static c => c.TradingCard!.CardData is SummonCardData);
        // Int1 names the card, and Int2 to Int5 become its Ap, Hp, At and Mp, in that order.
        var events = new[]
        {
            new GameEventData { EventType = EventType.DynamicCardValues, Id = 1_000_000, Int1 = card.CardInstanceId.Value, Int2 = 0, Int3 = 8, Int4 = 7, Int5 = 5 },
        }.ToGameEvents();
        GameEventLogicExecutor.ExecuteImmediate(events);
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        game.Until(() => (card.Ap, card.Hp, card.At, card.Mp) == (0, 8, 7, 5), "the new numbers");
        Assert.Equal(1, card.Front.Get<CanvasGroup>()!.Alpha); // it may be in the player's hand
    }

    /// <summary>Else a card would be paid for before anybody sees it.</summary>
    [Fact]
    public void The_rivals_points_change_with_what_is_seen_of_him()
    {
        using var game = FightPointer.Open();
        new FightPointer(game).Begin();
        var rival = ZepMain.FightInfo!.Opponent;
        var events = new[]
        {
            new GameEventData
            {
                EventType = EventType.ActionPointsUsed, Id = 1_000_000, Int1 = rival.Index, ValueModification1 = new() { ValueBefore = 9, Modification = -2, ValueAfter = 7 },
            },
        }.ToGameEvents();
        GameEventLogicExecutor.ExecuteImmediate(events);
        // The model already has 9 - 2 = 7 while the text doesn't show it yet. Only the routine
        // started next may bring it to the screen.
        Assert.Equal((7, false), (rival.ActionPoints, IsShown()));
        GameSingleton.Instance.Run(GameEventLogicExecutor.Execute(events));
        game.Until(IsShown, "the new number");

        static bool IsShown()
        {
            var texts = new List<Text>();
            FightPointer.Screen.OpponentInfo.SceneObject.AllBelow(texts);
            // Single throws unless exactly one text has this name, so a renamed text isn't
            // mistaken for a number not yet shown.
            return texts.Single(static t => t.Name == "currentActionPointText").Value == "7";
        }
    }

    [Fact]
    public void Nobody_talks_too_much()
    {
        using var bench = new Bench();
        // Three messages are let through in ten seconds, and the fourth is refused.
        var limit = new FloodChecker(3, 10);
        Assert.Equal([true, true, true, false], Enumerable.Range(0, 4).Select(_ => limit.TryRegister()));
        bench.Frames(9 * 60);
        Assert.False(limit.TryRegister());
        bench.Frames(2 * 60);
        // After 11 seconds all three places are free again. The attempt refused at 9 seconds can't
        // have taken one, or only two would pass here.
        Assert.Equal([true, true, true, false], Enumerable.Range(0, 4).Select(_ => limit.TryRegister()));
    }

    /// <summary>
    /// Cards lie 200 apart while there is room, so the first of three is at -200. Eleven would need
    /// 2000, so they share the 900 instead: 90 apart, from -450 to 450.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 0)]
    [InlineData(3, 0, -200)]
    [InlineData(11, 0, -450)]
    [InlineData(11, 10, 450)]
    public void A_hand_is_never_wider_than_its_room(int cards, int slot, float x)
    {
        using var bench = new Bench();
        ZepMain.PrefabFactory = null; // cards of no width
        var hand = new SceneObject("hand", rect: true);
        ((RectTransform)hand.Transform).SizeDelta = new(900 + 1, 300);
        var layout = hand.Add<HandViewLayout>();
        layout.Alignement = 0;
        layout.Folded = false;
        for (int i = 0; i < cards; i++)
            layout.AddFutureCard(new(i));
        var at = layout.GetPosition(slot);
        Assert.Equal(x, at.X, 0.5f);
        // The middle is highest, and the ends lean away from it.
        Assert.Equal(MathF.Cos(x / 900 * MathF.PI / 2) * 40 - 80, at.Y, 0.5f);
        // At X = -450 the height is about -51.7 and the angle 7.5 degrees; in the middle they are
        // -40 and 0.
        Assert.Equal(-x / 900 * 15, layout.GetRotation(at).Z, 0.1f);
    }
}
