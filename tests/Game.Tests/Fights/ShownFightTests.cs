/*
 * Plays up to ten of the player's turns through the real client and local server, and compares the
 * board's figures with the synchronized model before each turn ends. Commands go straight to the
 * connection instead of through the pointer, and the test waits until the event executor is idle
 * before it compares. Warnings and errors logged meanwhile are collected through a static event
 * and fail the test at the end.
 */
using Corvane.Logging;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.CardViews;

namespace Game.Tests.Fights;

/// <summary>Whole turns of a fight in the whole game: whatever happens, the board shows in the end what the model holds.</summary>
public sealed class ShownFightTests : IDisposable
{
    private const int TURNS = 10;

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true);
    private readonly List<string> m_problems = [];

    /// <summary>
    /// OnLine is static, so Dispose takes the handler off again; it does so before the game closes,
    /// and lines from closing down don't count.
    /// </summary>
    public ShownFightTests() => LogOutput.OnLine += Log;

    public void Dispose()
    {
        LogOutput.OnLine -= Log;
        m_game.Dispose();
    }

    /// <summary>
    /// Null outside a fight, which IsOver also takes as the end.
    /// </summary>
    private static FightState? Fight => MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) ? fight : null;

    [Fact]
    public void The_board_shows_what_the_model_holds()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        KeepTheFirstHand();
        m_game.Until(() => Fight != null && Fight.IsCurrentStateAfterMulligan, "the first turn");
        // What was logged during sign-in and the first hand is not this test's concern.
        m_problems.Clear();
        for (int turn = 0; turn < TURNS && !IsOver; turn++)
        {
            // The turn may have changed in the model while its events are still being shown, so
            // both are awaited.
            m_game.Until(() => IsOver || (ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.MyTurn && IsQuiet), $"turn {turn}");
            // Up to three cards a turn; PlayCard returning false ends the loop early.
            for (int card = 0; card < 3 && !IsOver && PlayCard(); card++)
                m_game.Until(() => IsOver || IsQuiet, "the card");
            if (IsOver)
                break;
            Assert.Equal(OfModel(), OfBoard());
            ZepMain.Connection!.Write(new EndOfTurnCmd(), ZepServerConnection.GAME_SERVICE_ID);
            // Without this wait the next round would find the old turn still running and play on
            // in it.
            m_game.Until(() => IsOver || ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the end of the turn");
        }
        Assert.True(m_problems.Count == 0, string.Join('\n', m_problems));
    }

    private static bool IsOver => Fight == null || UICreator.Instance.HasUI(UIMenu.EndOfFight_DefeatUI) || UICreator.Instance.HasUI(UIMenu.EndOfFight_VictoryUI);

    /// <summary>
    /// Both are needed: events may be queued although none is running at this moment.
    /// </summary>
    private static bool IsQuiet => !GameEventLogicExecutor.IsExecuting && !GameEventLogicExecutor.HasPendingEvents;

    private void KeepTheFirstHand()
    {
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        var buttons = new List<Button>();
        // The buttons are gathered anew on each check, since the window can appear before its
        // confirm button does.
        m_game.Until(() =>
        {
            buttons.Clear();
            hand.SceneObject.AllBelow(buttons);
            return buttons.Exists(b => b.Name == "confirmButton");
        }, "the first hand");
        m_game.Bench.Frames(30);
        m_game.Click(hand, "confirmButton");
    }

    /// <summary>The first card of the hand that can be played anywhere.</summary>
    private bool PlayCard()
    {
        var fighter = ZepMain.FightInfo!.Allied;
        foreach (int id in fighter.HandCardInstanceIds)
        {
            if (fighter.GetCardFromDeck(id) is not { } card || !fighter.IsCardPlayable(card, true))
                continue;
            // A card may be affordable and still have no valid target; it is then passed over for
            // the next one.
            if (ZepMain.CardTargetValidator.GetValidTargets(card, ((CardInstance)card).TradingCard.CardData!.CastTarget, null).FirstOrDefault() is not { } target)
                continue;
            ZepMain.Connection!.Write(new PlayCardCmd { CardId = id, Location = target.ToProto() }, ZepServerConnection.GAME_SERVICE_ID);
            // The answer needs some frames to arrive. Asked at once, IsQuiet could be true simply
            // because nothing has come back yet.
            m_game.Bench.Frames(30);
            return true;
        }
        return false;
    }

    /// <summary>
    /// Both lists use the same wording and are sorted, so they are equal exactly when the summons
    /// are, in whatever order each side keeps them.
    /// </summary>
    private static List<string> OfModel() => [.. ZepMain.BoardSynchronizedState!.GetSummonLocations().Select(l => ZepMain.BoardSynchronizedState.GetSummoningAt(l.Coords).Value)
        .Select(s => $"summon {s.Id} at {s.Coords}: {s.Attack} attack, {s.Life} life, {s.Armor} armour").Order()];

    private static List<string> OfBoard() => [.. ZepMain.Playground!.Board.Summons
        .Select(s => $"summon {s.Id} at {s.Coords}: {s.Attack} attack, {s.Life} life, {s.Armor} armour").Order()];

    private void Log(LogLevel level, string line)
    {
        // Lower levels are the graver ones, so this keeps warnings and worse, except lines known
        // to be harmless and those about a missing card movement.
        if (level <= LogLevel.Warning && !GameBench.IsHarmless(line) && !line.Contains("No card movement"))
            m_problems.Add(line);
    }
}
