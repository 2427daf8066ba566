/*
 * Leads a player through the screens by clicking buttons and waiting for what must follow. Play
 * starts at the matchmaking screen, so LeaveMainMenu comes first, and it goes on to the wanted
 * Moment by way of ChooseHand and GiveUp. The static properties read the current state from the
 * game's singletons and keep nothing themselves.
 */
using Corvane.ZEP;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>How far a player has come on his way into a fight and out of it.</summary>
public enum Moment
{
    Search,
    Versus,
    Hand,
    Turn,
    End,
}

/// <summary>The way of a player into fights and through them, by clicks.</summary>
internal sealed class FightWalk(GameBench game)
{
    /// <summary>
    /// Null when there is no state machine yet or when it is in another state than a fight.
    /// </summary>
    public static FightState? Fight
        => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState.Is(out FightState? fight) ? fight : null;

    /// <summary>
    /// Tells that the choice of the hand is over, not whose turn it is.
    /// </summary>
    public static bool IsOnTurn => Fight is var fight && fight != null && fight.IsCurrentStateAfterMulligan;

    public static WaitOpponentVersusUI? Versus => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);

    public static bool IsOpen<T>(UIMenu menu) where T : AnimatedMenu => UICreator.Instance.GetUI<T>(menu) is var ui && ui != null && ui.IsOpen;

    public void LeaveMainMenu() => game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");

    /// <summary>Looks for a ranked fight and follows it.</summary>
    public void Play(Moment until)
    {
        var choice = game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        game.Click(choice, "rightButton");
        game.Bench.Frames(2);
        game.Click(choice, "playButton");
        // The screen may not exist yet, so null counts as not ready. The same screen serves for
        // the search and later for the rival.
        game.Until(() => Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        if (until == Moment.Search)
            return;
        game.Until(() => Versus is var ui && ui != null && ui.HasFinishedVersus, "the rival");
        if (until == Moment.Versus)
            return;
        game.See<MulliganUI>(UIMenu.MulliganUI);
        if (until == Moment.Hand)
            return;
        ChooseHand();
        // Moment.Turn stops here with the first turn begun; only Moment.End goes on to give up.
        if (until == Moment.End)
            GiveUp();
    }

    /// <summary>Swaps the first card.</summary>
    public void ChooseHand()
    {
        var hand = game.See<MulliganUI>(UIMenu.MulliganUI);
        // The screen can be there before its buttons, so the wait is for the confirm button
        // itself.
        game.Until(() => GameBench.Has(hand, "confirmButton"), "the hand");
        game.Click(hand, "keepButton");
        game.Bench.Frames(2);
        game.Click(hand, "confirmButton");
        game.Until(() => IsOnTurn, "the first turn");
    }

    public VictoryDefeatUI GiveUp()
    {
        game.Bench.Key(Key.Escape);
        // The menu needs time to open, since the next click goes to whichever screen is on top.
        game.Bench.Frames(30);
        game.Click(UICreator.Instance.TopUI!, "giveUpButton");
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        return game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
    }

    /// <summary>Passes until the opponent has won.</summary>
    public VictoryDefeatUI LetHimWin()
    {
        while (true)
        {
            game.Until(() => ZepMain.Fight!.EndFight != null || CanEndTurn, "the next turn");
            // Asked before clicking, because the wait also ends when the fight does, and then
            // there is no turn left to pass.
            if (ZepMain.Fight!.EndFight != null)
                return game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
            game.Click(Find(ZepMain.FrontGameUI!, "endOfTurnButton")!, GameSingleton.Instance.CameraBoard!);
            // Lets the click take effect before CanEndTurn is read again; otherwise the same turn
            // could be ended twice.
            game.Bench.Frames(5);
        }
    }

    /// <summary>
    /// A missing button counts as not ready, just like one that cannot be pressed.
    /// </summary>
    private static bool CanEndTurn => Find(ZepMain.FrontGameUI!, "endOfTurnButton") is var button && button != null && button.IsInteractable;

    /// <summary>A button that can be seen; null when there is none.</summary>
    private static Button? Find(ScreenBase screen, string name)
    {
        var buttons = new List<Button>();
        screen.SceneObject.AllBelow(buttons);
        return buttons.Find(b => b.Name == name);
    }
}
