using System.Numerics;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Screens.Widgets;
using static Trials.FightPointer;

namespace Game.Tests.Tutorials;

/// <summary>Somebody who has never played: he clicks on whatever wants a click, and puts cards where the lesson says.</summary>
internal sealed class Pupil(GameBench game)
{
    // Frames from one look to the next.
    private const int READING = 20;

    // Looks without anything to do, after which he is lost.
    private const int PATIENCE = 600;

    private static readonly HashSet<string> s_calls = ["clickZone", "readyButton", "nextButton", "blocker", "continueButton", "confirmButton"];

    private readonly FightPointer m_pointer = new(game);
    private readonly Dictionary<int, CardInstanceId> m_creatures = [];
    private int m_pictures, m_shown;

    public string Record => m_pointer.Record;

    /// <summary>The turn of the lesson in which he is.</summary>
    public int Turn { get; private set; } = 1;

    public void Begin()
    {
        m_creatures.Clear();
        Turn = 1;
    }

    /// <summary>Somebody with whims does something else half of the time.</summary>
    public Random? Whims { get; init; }

    /// <summary>Somebody shy plays only when a hand points at one of his cards.</summary>
    public bool IsShy { get; init; }

    /// <summary>Where he puts his cards, if they can go there.</summary>
    public int? Row { get; set; }

    /// <summary>Called whenever he looks at the screen.</summary>
    public Action? Reads { get; init; }

    public void Look(string name)
    {
        if (Pictures != null)
            Bench.Screenshot(Path.Combine(Pictures, $"lesson-{++m_pictures:000}-{name}.png"));
    }

    /// <summary>Does what a lesson says until something is so.</summary>
    public void Learn(int number, Func<bool> until)
    {
        var lesson = Lesson.Read(Path.Combine(Content.Folder, "server", "lessons", $"{number}.txt"));
        for (int idle = 0; !until(); idle++)
        {
            if (idle > PATIENCE)
            {
                Look("lost");
                throw new TimeoutException($"Lost in lesson {number}, turn {Turn}: {FightWalk.Phase}, {ZepMain.FightInfo?.TurnState}, on turn {IsMyTurn}, over {IsOver}\n{Record}");
            }
            game.Bench.Frames(READING);
            Reads?.Invoke();
            // What has fallen is told where the gods speak.
            Assert.False(FightWalk.IsOpen<AnimatedMenu>(UIMenu.FightFeedback_OvrinDestroyedUI) && Scene.All<GodDialogUI>().Any(static b => b.Get<AnimatedMenu>()!.IsOpen), "The banner covers a god's words.");
            if ((Whims?.Next(2) == 0 && Trifle(Whims)) || ClickOn() || Play(lesson))
                idle = 0;
        }
    }

    /// <summary>Clicks whatever lies in front of all and waits for it.</summary>
    private bool ClickOn()
    {
        var button = Scene.All<Button>().LastOrDefault(static b => b.IsInteractable && s_calls.Contains(b.Name) && IsAtRest(b));
        // Who wants pictures lets things come to rest.
        if (Pictures != null)
            game.Bench.Frames(READING * 2);
        if (button == null || !button.SceneObject.ActiveInScene)
            return false;
        Look(button.Name);
        m_pointer.Note($"clicks {button.Name}");
        game.Click(button);
        return true;
    }

    private static bool IsAtRest(Button button) => button.SceneObject.Above<AnimatedMenu>() is var screen && (screen == null || screen.CurrentState == AnimatedMenu.State.IDLE);

    private bool Trifle(Random whims)
    {
        // Not on what ends the fight or the game.
        var somewhere = new Vector2(whims.Next(250, 1100), whims.Next(20, 700));
        int what = whims.Next(20);
        if (what < 6)
        {
            m_pointer.Note($"clicks at {somewhere.X} {somewhere.Y}");
            game.Bench.Press(somewhere.X, somewhere.Y, what == 0 ? 1 : 0);
            game.Bench.Frames(whims.Next(5));
            game.Bench.Release(what == 0 ? 1 : 0);
        }
        else if (what < 14 && ZepMain.FrontGameUI != null && Hand.Cards.Count > 0)
        {
            var card = Hand.Cards[whims.Next(Hand.Cards.Count)];
            var from = GameSingleton.Instance.CameraBoard!.WorldToScreen(Edge(card));
            m_pointer.Note($"drags card {card.CardInstanceId.Value} to {somewhere.X} {somewhere.Y}");
            game.Bench.Press(from.X, from.Y);
            game.Bench.Frames(3);
            game.Bench.Move(somewhere.X, somewhere.Y);
            game.Bench.Frames(whims.Next(20));
            game.Bench.Release();
        }
        else if (what < 18 && ZepMain.FrontGameUI != null && Screen.EndOfTurnButton.SceneObject.ActiveInScene)
        {
            m_pointer.Click(Screen.EndOfTurnButton);
        }
        else if (what == 18)
        {
            m_pointer.Note("dawdles");
            game.Bench.Frames(whims.Next(600));
        }
        return false;
    }

    private bool Play(Lesson lesson)
    {
        if (ZepMain.FightInfo == null || ZepMain.FrontGameUI == null || IsOver || !IsMyTurn)
            return false;
        if (IsShy && m_shown != Turn && Hand.Cards.Any(static c => c.Usable))
            WaitForHand();
        var button = Screen.EndOfTurnButton;
        if (Choose(lesson) is var (card, target))
        {
            Look($"turn-{Turn}-play");
            var id = card.CardInstanceId;
            if (Pictures != null)
            {
                m_pointer.MoveTo(Edge(card));
                game.Bench.Frames(READING * 4);
                Look("read");
            }
            if (!m_pointer.TryCarry(card, PlaceOf(target)))
                return false;
            m_pointer.Release();
            game.Bench.Frames(READING);
            // He takes cards up too early too: while more are dealt, they slip from his hand.
            if (SecondaryTargetSelector.Current == null && Hand.Cards.Any(c => c.CardInstanceId == id && !c.IsBeingPlayed))
                return false;
            m_creatures.TryAdd(Turn, id);
            // The sign that asks for a second target hangs where the gods talk.
            Assert.True(Scene.All<TooltipUIBigInfo>().Count(static s => s.IsOpen) + Scene.All<GodDialogUI>().Count(static b => b.Get<AnimatedMenu>()!.IsOpen) < 2, "One covers the other.");
            if (SecondaryTargetSelector.Current != null)
                Look($"turn-{Turn}-whom");
            // Who thinks for long is reminded of a card, but not of one that he has just played.
            if (IsShy && SecondaryTargetSelector.Current != null)
                game.Bench.Frames(400);
            game.Meanwhile = () => Assert.DoesNotContain(PointedAt(), c => c.CardInstanceId == id);
            m_pointer.Finish(id);
            game.Meanwhile = null;
            return true;
        }
        if (Screen.AlliedInfo.PaReserveCardView is var reserve && reserve != null && Me.ActionPointReserve > 0 && reserve.SceneObject.ActiveInScene && reserve.Usable)
        {
            if (!m_pointer.TryCarry(reserve, PlaceOf(new CardTargetCell(new(4, 2)))))
                return false;
            Look("reserve");
            m_pointer.Release();
            game.Bench.Frames(READING);
            Look("reserve-used");
            // What explains it may lie in front.
            return Me.ActionPointReserve == 0;
        }
        if (!button.SceneObject.ActiveInScene || !button.Interactable)
            return false;
        Look($"turn-{Turn}-end");
        m_pointer.Click(button);
        game.Bench.Frames(READING);
        // The lesson may want another card first.
        if (IsMyTurn)
            return false;
        Turn++;
        return true;
    }

    private static IEnumerable<CardView> PointedAt() => Scene.All<Image>().Where(static i => i.Transform.Parent != null && i.Transform.Parent.Name == "bigHandVertical")
        .Select(static i => i.SceneObject.Above<CardView>()).Where(static c => c != null).Cast<CardView>();

    private void WaitForHand()
    {
        const int PATIENCE = 45;
        // The last click has left the pointer there.
        m_pointer.MoveTo(Edge(Hand.Cards[0]));
        for (double begin = Clock.Now; !PointedAt().Any(static c => c.Usable);)
        {
            Assert.True(Clock.Now < begin + PATIENCE, $"Nothing points at a card in turn {Turn}");
            game.Bench.Frames(READING, 0.05);
        }
        m_shown = Turn;
        Look($"turn-{Turn}-shown");
    }

    /// <summary>What the lesson's author advises; without advice anything.</summary>
    private (CardView Card, CardTargetLocationPlayable Target)? Choose(Lesson lesson)
    {
        var advice = lesson.Lines.FirstOrDefault(l => l.IsAdvice && l.Turn == Turn);
        foreach (var card in Hand.Cards.Where(static c => c.Usable && !c.IsBeingPlayed).OrderByDescending(c => c.TradingCard!.CardData!.Id.Value == advice?.Number))
        {
            var targets = Targets(card);
            if (advice?.Place is ['T', .. var turn] && Aim(int.Parse(turn, System.Globalization.CultureInfo.InvariantCulture)) is { } aim && targets.Contains(aim))
                return (card, aim);
            if (targets.OfType<CardTargetCell>().FirstOrDefault(c => c.Coords.y == Row) is { } liked)
                return (card, liked);
            // In rows with a relic, and where nobody walks yet.
            var best = targets.OrderByDescending(static t => t is CardTargetCell cell ? (Board.Ovrins.Any(o => !o.IsMine && !o.IsDead && o.Coords.y == cell.Coords.y) ? 2 : 0)
                + (Board.Summons.Any(s => s.Coords.y == cell.Coords.y) ? 0 : 1) : 0).FirstOrDefault();
            if (best != null)
                return (card, best);
        }
        return null;
    }

    private CardTargetCell? Aim(int turn)
    {
        var creature = m_creatures.TryGetValue(turn, out var card) && Board.GetSummonWithCardInstanceId(card) is var own && own != null && own.IsMine ? own
            : Board.Summons.LastOrDefault(static s => !s.IsMine);
        return creature == null ? null : new(creature.Coords);
    }
}
