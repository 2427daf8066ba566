using System.Globalization;
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Screens;
using Engine;

namespace Trials;

/// <summary>
/// The player's pointer in a fight. All goes through the screen as it does for a person: what can't be seen can't be clicked. It records what
/// it did, so that a fight that went wrong can be told.
/// </summary>
internal sealed class FightPointer(GameBench game)
{
    /// <summary>A folder for pictures, for whoever wants to look.</summary>
    public static readonly string? Pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    /// <summary>Another size of the window, such as 1024x768.</summary>
    private static readonly int[] s_size = [.. (Environment.GetEnvironmentVariable("ZEP_SIZE") ?? "1366x768").Split('x').Select(int.Parse)];

    private readonly List<string> m_record = [];
    private int m_pictures;

    /// <summary>A game that draws only when somebody wants pictures.</summary>
    public static GameBench Open(FightOptions? fights = null, IReadOnlyList<uint>? deck = null, TutorialStep? lesson = null)
        => new(Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, s_size[0], s_size[1], cards: true, fights: fights, deck: deck, lesson: lesson);

    public static FrontGameUI Screen => ZepMain.FrontGameUI!;
    public static HandView Hand => Screen.PlayerHandView;
    public static Fighter Me => ZepMain.FightInfo!.Allied;
    public static Board Board => ZepMain.Playground!.Board;

    /// <summary>The player can do something.</summary>
    public static bool IsMyTurn => ZepMain.FightInfo is { TurnState: FightInfo.FightTurnState.MyTurn } && Hand.IsDragEnabled
        && !Hand.Cards.Any(c => c.IsInMovementAnimation);

    public static bool IsOver => ZepMain.Fight is not { EndFight: null };

    /// <summary>What the pointer did, a line each.</summary>
    public string Record => string.Join('\n', m_record);

    public static List<CardTargetLocationPlayable> Targets(CardView card) => [.. ZepMain.CardTargetValidator.GetPlayableTargets(card.CardInstance!)];

    /// <summary>Where a target can be seen: of who stands in a cell nothing hides the numbers.</summary>
    public static Vector3 PlaceOf(CardTargetLocation target)
    {
        if (target is not CardTargetCell cell)
            return Screen.GetGodPosition(((CardTargetGod)target).IsMyAvatar ? FightSide.Allied : FightSide.Opponent);
        var there = Board.Summons.Concat<BoardObject>(Board.Ovrins.Where(static o => !o.IsDead)).FirstOrDefault(s => s.Coords == cell.Coords);
        var number = there == null ? null : there.SceneObject.Below<CaracValue>();
        return number == null ? IsoWorld.IsoToWorld(new(cell.Coords.x, cell.Coords.y, 0)) : number.Transform.Position;
    }

    /// <summary>Where no other card lies over it: in a full hand only a strip of each can be seen.</summary>
    public static Vector3 Edge(CardView card)
    {
        const float FAR = 165;
        var left = ((RectTransform)card.Transform).Rect.Min.X;
        int slot = Hand.HandViewLayout.IndexOf(card);
        // Beside a card that is read one sees the outer edges of the others.
        if (Hand.HandViewLayout.ReadCard is var read && read != null && read != card)
        {
            bool isRight = slot > Hand.HandViewLayout.IndexOf(read);
            var (own, other) = (((RectTransform)card.Transform).Rect, read.Visual.Rect);
            float edge = card.Transform.ToLocal(read.Visual.ToWorld(new(isRight ? other.Max.X : other.Min.X, 0, 0))).X;
            var next = Hand.Cards[slot + (isRight ? -1 : 1)];
            if (next != read)
                edge = card.Transform.ToLocal(next.Transform.Position).X + (isRight ? own.Max.X : own.Min.X);
            return card.Transform.ToWorld(new((edge + (isRight ? own.Max.X : own.Min.X)) / 2, 150, 0));
        }
        float strip = slot + 1 >= Hand.CardCount ? 2 * FAR : card.Transform.ToLocal(Hand.Cards[slot + 1].Transform.Position).X;
        return card.Transform.ToWorld(new(left + Math.Min(FAR, strip / 2), 150, 0));
    }

    /// <summary>Signs a new player in and brings him to his first turn against the computer.</summary>
    public void Begin()
    {
        PlayerPreferences.StartInDebugMatch = true;
        game.SignIn();
        Await();
        game.Bench.Frames(60);
    }

    /// <summary>Keeps the opening hand of a fight that begins, and waits for his first turn.</summary>
    public void Await()
    {
        game.Until(() => UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var ui && ui != null && CanConfirm(ui), "the opening hand");
        game.Click(UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI)!, "confirmButton");
        game.Until(() => IsMyTurn, "the first turn");
    }

    /// <summary>Says it again when the link was lost with the word.</summary>
    public void EndTurn()
    {
        Note("ends the turn");
        game.Until(() =>
        {
            if (IsMyTurn && Screen.EndOfTurnButton.Interactable)
                Click(Screen.EndOfTurnButton);
            return ZepMain.FightInfo is not { TurnState: FightInfo.FightTurnState.MyTurn } || IsOver;
        }, "the end of the turn");
    }

    /// <summary>Clicks something of the screen around the board, which moves with the board's camera.</summary>
    public void Click(Component what) => game.Click(what, GameSingleton.Instance.CameraBoard!);

    /// <summary>Where a place of the scene is in the window.</summary>
    public static Vector2 ScreenPlace(Vector3 place)
    {
        var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(place);
        return new(at.X, at.Y);
    }

    public void MoveTo(Vector3 place)
    {
        var at = ScreenPlace(place);
        Note($"moves to {at.X:0} {at.Y:0}");
        game.Bench.Move(at.X, at.Y);
        game.Bench.Frames(3);
    }

    /// <summary>Rests beside everything.</summary>
    public void MoveAway() => MoveTo(new(-4.5f, 5.2f, 0));

    public void Press()
    {
        var at = InputUtility.PointerPosition;
        Note("presses");
        game.Bench.Press(at.X, at.Y);
    }

    public void Release()
    {
        Note("lets go");
        game.Bench.Release();
        game.Bench.Frames(2);
    }

    public void Click(int button = 0)
    {
        var at = InputUtility.PointerPosition;
        Note($"clicks {button}");
        game.Bench.Press(at.X, at.Y, button);
        game.Bench.Release(button);
        game.Bench.Frames(2);
    }

    /// <summary>Takes a card up and holds it over a place, unless it leaves the hand meanwhile.</summary>
    public void Carry(CardView card, Vector3 to)
    {
        if (!TryCarry(card, to) && card != null)
            throw new InvalidOperationException($"Doesn't have the card that he wants.\n{Record}");
    }

    public void Carry(CardView card, CardTargetLocation target) => Carry(card, PlaceOf(target));

    /// <summary>
    /// False when he doesn't have it: he took the one beside it, it has left the hand, or something has opened over the cards. A card that can't
    /// be taken up at all he only points at.
    /// </summary>
    public bool TryCarry(CardView card, Vector3 to)
    {
        Note($"takes card {card.CardInstanceId.Value}");
        // The hand may still be moving.
        Vector3 at;
        do
        {
            if (card == null)
                return false;
            at = Edge(card);
            MoveTo(at);
            game.Bench.Frames(10);
        }
        while (card == null || Vector3.Distance(at, Edge(card)) > 0.05f);
        Press();
        if (card != null)
            MoveTo(Vector3.Lerp(card.Transform.Position, to, 0.5f));
        if (card == null || (Hand.HandViewCardController!.CurrentCardView is var held && held != card
            && (held != null || (card.Usable && Hand.IsDragEnabled && Hand.Cards.Contains(card)))))
        {
            Note("doesn't have it");
            Click(1);
            Release();
            game.Bench.Frames(20);
            return false;
        }
        MoveTo(to);
        game.Bench.Frames(15);
        return true;
    }

    /// <summary>Plays a card, also with a second target if it wants one, and waits until it's gone.</summary>
    public void Play(CardView card, CardTargetLocationPlayable target)
    {
        var id = card.CardInstanceId;
        Carry(card, target);
        Picture("carried");
        Release();
        Finish(id);
    }

    /// <summary>Chooses the second target, if there is one, and waits until the card is gone.</summary>
    public void Finish(CardInstanceId id)
    {
        if (SecondaryTargetSelector.Current != null)
        {
            MoveTo(PlaceOf(SecondTargets(Hand.GetCardView(id)!)[0]));
            game.Bench.Frames(5);
            Picture("second");
            Click();
            game.Until(() => SecondaryTargetSelector.Current == null, "the second target");
        }
        game.Until(() => !Me.HandCardInstanceIds.Contains(id.Value) || IsOver, "the play");
        game.Until(() => IsOver || (!Hand.Contains(id) && IsMyTurn), "the card's going");
        game.Bench.Frames(20);
        Picture("played");
    }

    public static List<CardTargetLocationPlayable> SecondTargets(CardView card) => [.. ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!,
        card.TradingCard!.CardData!.SecondaryTarget[0], ZepMain.MatchTooltipFactory!.LastValidPlayableTarget)];

    public void Picture(string name)
    {
        if (Pictures != null)
            Bench.Screenshot(Path.Combine(Pictures, $"{++m_pictures:00}-{name}.png"));
    }

    public void Note(string what) => m_record.Add(string.Create(CultureInfo.InvariantCulture, $"{Clock.Now:0.00} {what}"));

    private static bool CanConfirm(MulliganUI ui)
    {
        var buttons = new List<Button>();
        ui.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == "confirmButton" && b.IsInteractable);
    }
}
