using Corvane.ZEP.CardViews;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;

namespace Trials;

/// <summary>How far a player has come on his way into a fight and out of it.</summary>
public enum Moment
{
    Search,

    /// <summary>The rival is known and not seen yet.</summary>
    Found,

    Versus,
    Hand,

    /// <summary>They rise.</summary>
    Relics,

    Turn,

    /// <summary>The player's creatures walk.</summary>
    Movement,

    RivalTurn,
    End,
}

/// <summary>The way of a player into fights and through them, by clicks.</summary>
internal sealed class FightWalk(GameBench game)
{
    // Frames after which a card won't be played any more.
    private const int REFUSED = 1200;

    private const int MOST_PAGES = 30, MOST_MISSES = 20;

    private readonly FightPointer m_pointer = new(game);
    private int m_misses;

    /// <summary>Cards that glowed, were laid on a target that they can have, and weren't played.</summary>
    public List<string> Refused { get; } = [];

    /// <summary>Where the player is, for whoever has to find out why.</summary>
    public static string Phase => Fight is var fight && fight != null && fight.Machine is var machine && machine != null ? $"{machine.CurrentState}" : $"{(MainStateMachine.Instance == null ? null : MainStateMachine.Instance.CurrentState)}";

    /// <summary>What was done last in a fight.</summary>
    public IEnumerable<string> Record => m_pointer.Record.Split('\n').TakeLast(12);

    public static FightState? Fight
        => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState.Is(out FightState? fight) ? fight : null;

    public static bool IsOnTurn => Fight is var fight && fight != null && fight.IsCurrentStateAfterMulligan;

    public static WaitOpponentVersusUI? Versus => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);

    public static bool IsOpen<T>(UIMenu menu) where T : AnimatedMenu => UICreator.Instance.GetUI<T>(menu) is var ui && ui != null && ui.IsOpen;

    /// <summary>News may come between the look and the click.</summary>
    public void LeaveMainMenu()
    {
        int frame = 0;
        game.Until(() =>
        {
            if (!IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) && IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && !GameBench.PassNews() && ++frame % 60 == 0)
                game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
            return IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI);
        }, "the choice of a fight");
    }

    /// <summary>Looks for a ranked fight and follows it.</summary>
    public void Play(Moment until)
    {
        var choice = game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        game.Click(choice, "rightButton");
        game.Bench.Frames(2);
        game.Click(choice, "playButton");
        game.Until(() => Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        if (until == Moment.Search)
            return;
        game.Until(() => Fight is var fight && fight != null && fight.Machine != null, "the rival");
        if (until == Moment.Found)
            return;
        game.Until(() => Versus is var ui && ui != null && ui.HasFinishedVersus, "both");
        if (until == Moment.Versus)
            return;
        game.See<MulliganUI>(UIMenu.MulliganUI);
        if (until == Moment.Hand)
            return;
        ChooseHand(until == Moment.Relics);
        if (until == Moment.End)
            GiveUp();
        if (until is not (Moment.Movement or Moment.RivalTurn))
            return;
        game.Until(() => FightPointer.IsMyTurn, "the own turn");
        m_pointer.EndTurn();
        if (until == Moment.RivalTurn)
            game.Until(() => ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
    }

    /// <summary>Swaps the first card.</summary>
    /// <param name="onlyToRelics">Goes no further than to where the relics begin to rise.</param>
    public void ChooseHand(bool onlyToRelics = false)
    {
        var hand = game.See<MulliganUI>(UIMenu.MulliganUI);
        game.Until(() => GameBench.Has(hand, "confirmButton"), "the hand");
        game.Click(hand, "swapButton");
        game.Bench.Frames(2);
        game.Click(hand, "confirmButton");
        game.Until(() => onlyToRelics ? ZepMain.Fight!.Board.GetOvrins().Any() : IsOnTurn, "the first turn");
    }

    public VictoryDefeatUI GiveUp()
    {
        game.Bench.Key(Key.Escape);
        game.Bench.Frames(30);
        game.Click(UICreator.Instance.TopUI!, "giveUpButton");
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        return game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
    }

    /// <summary>Plays whatever can be played, for so many turns or until the fight is over.</summary>
    public void PlayOut(int turns = int.MaxValue)
    {
        for (; turns > 0; turns--)
        {
            game.Until(() => FightPointer.IsOver || FightPointer.IsMyTurn, "the next turn");
            while (!FightPointer.IsOver && ChoosePlay() is var (card, target))
            {
                if (!Play(card, target))
                    break;
            }
            if (FightPointer.IsOver)
                return;
            m_pointer.EndTurn();
        }
    }

    /// <summary>Clicks through all that is shown after a fight, until the next one can be chosen. Gives the screens that were there.</summary>
    public IReadOnlyList<string> GoOn(Action<string>? look = null, Func<bool>? isBack = null)
    {
        var seen = new List<string>();
        int clicks = 0;
        game.Until(() =>
        {
            // A question lies above the last screen.
            var button = Scene.All<Button>().Where(b => b.Name is "continueButton" or "buttonLater" && b.IsInteractable).MinBy(b => b.Name);
            var screen = button == null ? null : ScreenOf(button);
            if (screen != null && screen.CurrentState == AnimatedMenu.State.IDLE)
            {
                // A screen may have several pages, and go by itself.
                game.Bench.Frames(150);
                if (button != null)
                    look?.Invoke(screen.Name);
                if (button == null)
                    return false;
                if (++clicks > MOST_PAGES)
                    throw new TimeoutException($"Doesn't go on: {screen.Name}");
                if (!seen.Contains(screen.Name))
                    seen.Add(screen.Name);
                game.Click(button);
                game.Bench.Frames(30);
            }
            return isBack?.Invoke() ?? (IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) || IsOpen<MainMenuUI>(UIMenu.MainMenuUI) || IsOpen<DungeonUI>(UIMenu.Dungeon_DungeonUI));
        }, "the menu");
        return seen;
    }

    /// <summary>Passes until the opponent has won.</summary>
    public VictoryDefeatUI LetHimWin()
    {
        while (true)
        {
            game.Until(() => ZepMain.Fight!.EndFight != null || CanEndTurn, "the next turn");
            if (ZepMain.Fight!.EndFight != null)
                return game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
            game.Click(Find(ZepMain.FrontGameUI!, "endOfTurnButton")!, GameSingleton.Instance.CameraBoard!);
            game.Bench.Frames(5);
        }
    }

    /// <summary>False when the card is still there after a while, which is told.</summary>
    private bool Play(CardView card, CardTargetLocationPlayable target)
    {
        var id = card.CardInstanceId;
        string what = $"card {card.TradingCard!.CardData!.Id} on {target}";
        // Without a link nothing can be taken up; he looks again.
        if (!m_pointer.TryCarry(card, FightPointer.PlaceOf(target)))
            return ++m_misses < MOST_MISSES ? true : throw new TimeoutException($"Never has {what}.\n{m_pointer.Record}");
        m_misses = 0;
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "carried.png"));
        m_pointer.Release();
        if (SecondaryTargetSelector.Current != null)
        {
            // The fight may end, or the card be gone, just then.
            if (card != null && card.TradingCard!.CardData!.SecondaryTarget.Count > 0 && FightPointer.SecondTargets(card).FirstOrDefault() is { } second)
            {
                m_pointer.MoveTo(FightPointer.PlaceOf(second));
                game.Bench.Frames(5);
                m_pointer.Click();
            }
            else
            {
                Refused.Add($"{what}: without a second target");
                game.Bench.Key(Key.Escape);
                return false;
            }
        }
        int frames = 0;
        game.Until(() => ++frames > REFUSED || FightPointer.IsOver || (!FightPointer.Hand.Contains(id) && FightPointer.IsMyTurn), "the card's going");
        if (frames > REFUSED)
        {
            Refused.Add(what);
            if (FightPointer.Pictures != null)
                File.Move(Path.Combine(FightPointer.Pictures, "carried.png"), Path.Combine(FightPointer.Pictures, $"refused-{Refused.Count}.png"), overwrite: true);
        }
        return frames <= REFUSED;
    }

    /// <summary>At random, so that it isn't always the same fight; the computer's own creatures are no aim of ours.</summary>
    private static (CardView Card, CardTargetLocationPlayable Target)? ChoosePlay()
    {
        var plays = FightPointer.Hand.Cards.Where(c => c.Usable).SelectMany(c => FightPointer.Targets(c).Select(t => (c, t))).ToList();
        return plays.Count == 0 ? null : plays[Random.Shared.Next(plays.Count)];
    }

    private static AnimatedMenu? ScreenOf(Component button)
    {
        for (var at = button.Transform; at != null; at = at.Parent)
        {
            if (at.Get<AnimatedMenu>() is var screen && screen != null)
                return screen;
        }
        return null;
    }

    private static bool CanEndTurn => Find(ZepMain.FrontGameUI!, "endOfTurnButton") is var button && button != null && button.IsInteractable;

    /// <summary>A button that can be seen; null when there is none.</summary>
    private static Button? Find(ScreenBase screen, string name)
    {
        var buttons = new List<Button>();
        screen.SceneObject.AllBelow(buttons);
        return buttons.Find(b => b.Name == name);
    }
}
