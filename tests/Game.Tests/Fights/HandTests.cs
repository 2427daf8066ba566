using System.Numerics;
using Corvane.ZEP;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>What the player's pointer does in a fight, against the local server's computer player.</summary>
public sealed class HandTests : IDisposable
{
    // A folder for pictures, for whoever wants to look.
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);
    private int m_pictures;

    private static FrontGameUI Screen => ZepMain.FrontGameUI!;
    private static HandView Hand => Screen.PlayerHandView;
    private static Fighter Me => ZepMain.FightInfo!.Allied;
    private static Board Board => ZepMain.Playground!.Board;

    private static bool IsMyTurn => ZepMain.FightInfo is { TurnState: FightInfo.FightTurnState.MyTurn } && Hand.IsDragEnabled
        && !Hand.Cards.Any(c => c.IsInMovementAnimation);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void CardsArePlayedAndTurnsEnd()
    {
        Begin();
        int played = 0;
        for (int turn = 0; turn < 3; turn++)
        {
            while (Playable() is var card && card != null)
            {
                Play(card);
                played++;
            }
            if (turn == 2)
                LookAround();
            m_game.Click(Screen.EndOfTurnButton);
            m_game.Until(() => !IsMyTurn, "the end of the turn");
            Picture("rival");
            m_game.Until(() => IsMyTurn, "the next turn");
            Picture("turn");
        }
        Assert.True(played > 1);
    }

    [Fact]
    public void NothingIsPlayedThatWasNotMeant()
    {
        Begin();
        m_game.Until(() => Playable() != null || EndTurn(), "a card to play");
        var card = Playable()!;
        int points = Me.ActionPoints, cards = Me.HandCardInstanceIds.Count;
        foreach (var (what, interrupt) in new (string, Action)[]
        {
            ("Escape", () => m_game.Bench.Key(Key.Escape)),
            ("the other button", () => Click(1)),
            ("another window", () => m_game.Bench.Focus(false)),
            ("the player's own hand", () => MoveTo(card.Transform.Position)),
            ("the sky", () => MoveTo(new(-6, 6, 0))),
            ("the end of the turn", () => Screen.SetPlayCardEnable(false)),
        })
        {
            Carry(card, Targets(card)[0]);
            Assert.True(Hand.IsDraggingCard, what);
            interrupt();
            m_game.Bench.Release();
            m_game.Bench.Focus(true);
            MoveTo(new(0, 7, 0));
            m_game.Bench.Frames(30);
            Assert.False(Hand.IsDraggingCard, what);
            Assert.Equal((points, cards, false), (Me.ActionPoints, Me.HandCardInstanceIds.Count, card.IsBeingPlayed));
            Assert.True(Vector3.Distance(card.Visual.LocalPosition, card.OriginalVisualPosition) < 1, what);
            Screen.SetPlayCardEnable(true);
            m_game.Bench.Frames(20);
        }

        // One click takes it up, another one lays it down.
        MoveTo(Edge(card));
        Click(0);
        Assert.True(Hand.IsDraggingCard);
        MoveTo(PlaceOf(Targets(card)[0]));
        m_game.Bench.Frames(15);
        Click(0);
        Finish(card.CardInstanceId);
    }

    private static bool IsExplained
    {
        get
        {
            foreach (var help in Screen.TooltipParent)
            {
                var card = help.Get<CanvasGroup>();
                if (help.Get<AnimatedMenu>().Is(out AnimatedMenu? text) ? text.IsOpen : card != null && card.Alpha == 1)
                    return true;
            }
            return Screen.TooltipPaGauge!.IsOpen;
        }
    }

    private static CardView? Playable() => Hand.Cards.FirstOrDefault(c => c.Usable && Targets(c).Count > 0);

    private static List<CardTargetLocationPlayable> Targets(CardView card)
        => [.. ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, card.TradingCard!.CardData!.CastTarget, null)];

    private static Vector3 PlaceOf(CardTargetLocation target) => target is CardTargetCell cell
        ? IsoWorld.IsoToWorld(new(cell.Coords.x, cell.Coords.y, 0))
        : Screen.GetGodPosition(((CardTargetGod)target).IsMyAvatar ? FightSide.Allied : FightSide.Opponent);

    /// <summary>Where no other card lies over it.</summary>
    private static Vector3 Edge(CardView card) => card.Transform.ToWorld(new(-200, 150, 0));

    private void Begin()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(() => UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var ui && ui != null && CanConfirm(ui), "the opening hand");
        m_game.Click(UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI)!, "confirmButton");
        m_game.Until(() => IsMyTurn, "the first turn");
        m_game.Bench.Frames(60);
        Picture("turn");
    }

    private static bool CanConfirm(MulliganUI ui)
    {
        var buttons = new List<Button>();
        ui.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == "confirmButton" && b.IsInteractable);
    }

    private bool EndTurn()
    {
        if (IsMyTurn && Screen.EndOfTurnButton.Interactable)
            m_game.Click(Screen.EndOfTurnButton);
        return false;
    }

    private void Play(CardView card)
    {
        var id = card.CardInstanceId;
        Carry(card, Targets(card)[0]);
        Picture("carried");
        m_game.Bench.Release();
        m_game.Bench.Frames(2);
        Finish(id);
    }

    /// <summary>Chooses the second target, if there is one, and waits until the card is gone.</summary>
    private void Finish(CardInstanceId id)
    {
        if (SecondaryTargetSelector.Current != null)
        {
            var card = Hand.GetCardView(id)!;
            var first = ZepMain.MatchTooltipFactory!.LastValidPlayableTarget;
            var second = ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, card.TradingCard!.CardData!.SecondaryTargetOption()!.Value, first).First();
            MoveTo(PlaceOf(second));
            m_game.Bench.Frames(5);
            Picture("second");
            Click(0);
            Assert.Null(SecondaryTargetSelector.Current);
        }
        m_game.Until(() => !Me.HandCardInstanceIds.Contains(id.Value), "the play");
        m_game.Until(() => !Hand.Contains(id) && IsMyTurn, "the card's going");
        m_game.Bench.Frames(20);
        Picture("played");
    }

    private void LookAround()
    {
        MoveTo(new(0, 7, 0));
        foreach (var (name, place) in new (string, Vector3)[]
        {
            ("summon", Board.Summons[0].Transform.Position), ("relic", Board.Ovrins[0].Transform.Position), ("god", Screen.GetGodPosition(FightSide.Opponent)),
            ("deck", Board.AllyDrawingPile.Transform.Position), ("backs", Screen.OpponentHandView.Cards[0].Transform.Position - new Vector3(0, 0.3f, 0)),
            ("gauge", Screen.AlliedInfo.ActionPointsGauge!.ActionPointStars[5].Transform.Position),
        })
        {
            MoveTo(place);
            m_game.Bench.Frames(70);
            Picture(name);
            Assert.True(IsExplained, name);
        }
        var tiles = new List<CardPlayedHistoryItem>();
        Screen.SceneObject.AllBelow(tiles);
        MoveTo(((RectTransform)tiles[^1].Transform).Position);
        m_game.Bench.Frames(60);
        Picture("tile");
        m_game.Click(tiles[^1]);
        m_game.See<HistoryUI>(UIMenu.HistoryUI);
        Picture("history");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => UICreator.Instance.GetUI<HistoryUI>(UIMenu.HistoryUI) == null, "the history's end");
        MoveTo(Board.AllyDiscardPile.Transform.Position);
        Click(0);
        m_game.See<GraveyardUI>(UIMenu.GraveyardUI);
        m_game.Bench.Frames(5);
        Picture("graveyard");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => UICreator.Instance.GetUI<GraveyardUI>(UIMenu.GraveyardUI) == null, "the graveyard's end");
    }

    private void MoveTo(Vector3 place)
    {
        var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(place);
        m_game.Bench.Move(at.X, at.Y);
        m_game.Bench.Frames(3);
    }

    private void Click(int button)
    {
        var at = InputUtility.PointerPosition;
        m_game.Bench.Press(at.X, at.Y, button);
        m_game.Bench.Release(button);
        m_game.Bench.Frames(2);
    }

    /// <summary>Takes a card up and holds it over a target.</summary>
    private void Carry(CardView card, CardTargetLocation target)
    {
        MoveTo(Edge(card));
        m_game.Bench.Frames(10);
        Picture("read");
        var at = InputUtility.PointerPosition;
        m_game.Bench.Press(at.X, at.Y);
        MoveTo(Vector3.Lerp(card.Transform.Position, PlaceOf(target), 0.5f));
        MoveTo(PlaceOf(target));
        m_game.Bench.Frames(15);
    }

    private void Picture(string name)
    {
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, $"{++m_pictures:00}-{name}.png"));
    }
}
