using System.Numerics;
using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.CardViews;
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
    private readonly GameBench m_game = new(GraphicsMode.Offscreen, cards: true);
    private readonly List<string> m_lines = [];

    public HandTests() => LogOutput.OnLine += Log;

    public void Dispose()
    {
        LogOutput.OnLine -= Log;
        File.WriteAllLines("/tmp/hands/log.txt", m_lines);
        m_game.Dispose();
    }

    private void Log(LogLevel level, string line)
    {
        if (level <= LogLevel.Warning)
            m_lines.Add(line);
    }

    private static FrontGameUI Screen => ZepMain.FrontGameUI!;
    private static Fighter Me => ZepMain.FightInfo!.Allied;
    private static HandView Hand => Screen.PlayerHandView;

    private static bool IsMyTurn => ZepMain.FightInfo is { TurnState: FightInfo.FightTurnState.MyTurn } && Hand.IsDragEnabled && !Hand.Cards.Any(c => c.IsInMovementAnimation);

    private static Vector2 OnScreen(Vector3 place)
    {
        var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(place);
        return new(at.X, at.Y);
    }

    private static Vector3 PlaceOf(CardTargetLocation target) => target switch
    {
        CardTargetCell cell => IsoWorld.IsoToWorld(new(cell.Coords.x, cell.Coords.y, 0)),
        CardTargetGod god => Screen.GetGodPosition(god.IsMyAvatar ? FightSide.Allied : FightSide.Opponent),
        _ => throw new NotSupportedException(),
    };

    private void MoveTo(Vector3 place)
    {
        var at = OnScreen(place);
        m_game.Bench.Move(at.X, at.Y);
        m_game.Bench.Frames(3);
    }

    /// <summary>Takes a card up by its upper edge and carries it somewhere.</summary>
    private void Carry(CardView card, Vector3 to)
    {
        var from = OnScreen(card.Transform.ToWorld(new(0, 150, 0)));
        m_game.Bench.Move(from.X, from.Y);
        m_game.Bench.Frames(10);
        Shot("hover");
        m_game.Bench.Press(from.X, from.Y);
        m_game.Bench.Move(from.X, from.Y + 40);
        m_game.Bench.Frames(3);
        MoveTo(Vector3.Lerp(card.Transform.Position, to, 0.5f));
        Shot("carried");
        MoveTo(to);
        m_game.Bench.Frames(15);
        Shot("snapped");
    }

    private static int s_shot;
    private static void Shot(string name) => Bench.Screenshot($"/tmp/hands/{++s_shot:00}-{name}.png");

    [Fact]
    public void PlaysCardsByHand()
    {
        foreach (string old in Directory.GetFiles("/tmp/hands", "*.png"))
            File.Delete(old);
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(() => UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var ui && ui != null && IsFree(ui), "the opening hand");
        m_game.Click(UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI)!, "confirmButton");
        for (int turn = 0; turn < 3; turn++)
        {
            m_game.Until(() => ZepMain.Fight != null && ZepMain.FrontGameUI != null && IsMyTurn, "the turn");
            Shot("turn");
            m_game.Bench.Frames(60);
            Shot("turn");
            var gems = new List<ActionPoint>();
            Screen.SceneObject.AllBelow(gems);
            m_lines.Add(string.Join(" | ", gems.Select(g => $"{g.CurrentState} {g.Get<Animator>()!.State.Name == Animator.Hash("Enable")} {g.Get<Image>()!.Colour} {g.Transform.LocalScale} {g.Transform.Position} {((RectTransform)g.Transform).Rect}")));
            while (Hand.Cards.FirstOrDefault(c => c.Usable && Targets(c).Any()) is var card && card != null)
            {
                int id = card.CardInstanceId.Value;
                Carry(card, PlaceOf(Targets(card).First()));
                m_game.Bench.Release();
                m_game.Bench.Frames(2);
                Shot("dropped");
                if (SecondaryTargetSelector.Current != null)
                    break;
                m_game.Until(() => !Me.HandCardInstanceIds.Contains(id), "the play of " + card.TradingCard!.CardDataAsset.Name);
                m_game.Until(() => !Hand.Contains(new Corvane.ZEP.Cards.CardInstanceId(id)), "the card's going");
                m_game.Bench.Frames(30);
                Shot("played");
            }
            if (turn == 2)
                LookAround();
            m_game.Click(Screen.EndOfTurnButton);
            m_game.Until(() => !IsMyTurn, "the end of the turn");
            m_game.Bench.Frames(40);
            Shot("rival");
        }
    }

    private void LookAround()
    {
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(30);
        foreach (var summon in ZepMain.Playground!.Board.Summons.Take(2))
        {
            MoveTo(summon.Transform.Position);
            m_game.Bench.Frames(90);
            Shot("summon");
        }
        MoveTo(ZepMain.Playground.Board.Ovrins[0].Transform.Position);
        m_game.Bench.Frames(50);
        Shot("relic");
        MoveTo(Screen.GetGodPosition(FightSide.Opponent));
        m_game.Bench.Frames(50);
        Shot("god");
        MoveTo(ZepMain.Playground.Board.AllyDrawingPile.Transform.Position);
        m_game.Bench.Frames(50);
        Shot("deck");
        MoveTo(Screen.OpponentHandView.Cards[2].Transform.Position - new Vector3(0, 0.3f, 0));
        m_game.Bench.Frames(50);
        Shot("backs");
        var tiles = new List<CardPlayedHistoryItem>();
        Screen.SceneObject.AllBelow(tiles);
        MoveTo(tiles[^1].Transform.Position);
        m_game.Bench.Frames(60);
        Shot("played-tile");
        m_game.Click(tiles[^1]);
        m_game.See<HistoryUI>(UIMenu.HistoryUI);
        m_game.Bench.Frames(10);
        Shot("history");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => UICreator.Instance.GetUI<HistoryUI>(UIMenu.HistoryUI) == null, "the history's end");
        var pile = OnScreen(ZepMain.Playground.Board.OpponentDiscardPile.Transform.Position);
        m_game.Bench.Press(pile.X, pile.Y);
        m_game.Bench.Release();
        m_game.See<GraveyardUI>(UIMenu.GraveyardUI);
        m_game.Bench.Frames(10);
        Shot("graveyard");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => UICreator.Instance.GetUI<GraveyardUI>(UIMenu.GraveyardUI) == null, "the graveyard's end");
    }

    private static bool IsFree(MulliganUI ui)
    {
        var buttons = new List<Button>();
        ui.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == "confirmButton" && b.IsInteractable);
    }

    private static IEnumerable<CardTargetLocationPlayable> Targets(CardView card)
        => ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, card.TradingCard!.CardData!.CastTarget, null);
}
