using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tutorials;

// What a lesson's script wants of its fight.
public static partial class TutoManager
{
    /// <summary>In seconds: how long things stay that nobody clicks away. Newcomers read slowly, and look elsewhere first.</summary>
    public const float MISSION_DURATION = 60, TOOLTIP_DURATION = 60;

    /// <summary>So long stays what needs no click.</summary>
    public const float HINT_DURATION = 8;

    // Spoken lines go by themselves: at 120 words a minute, and with time to look at the board first. Who reads faster presses.
    private const float SHORTEST_LINE = 8, UNTIL_FOUND = 6, A_WORD = 0.5f, AFTER_POINTER = 1;

    public static Func<IEnumerator>? OnAfterPreparePlayground { get; set; }
    public static Func<IEnumerator>? OnBeforePrepareOvrin { get; set; }
    public static Func<IEnumerator>? OnAfterPrepareOvrin { get; set; }

    /// <summary>Whether the player's turn may end now.</summary>
    public static Func<bool>? OnEndTurnClick { get; set; }

    /// <summary>Whether a card that was dropped comes back.</summary>
    public static Func<CardView, bool>? LockOnCardDragEnd { get; set; }

    public static Func<StartOfTurnEvent, IEnumerator>? OnBeforeStartOfTurn { get; set; }
    public static Func<StartOfTurnEvent, IEnumerator>? OnAfterStartOfTurn { get; set; }

    /// <summary>The player's cards and the rival's, which nobody sees yet.</summary>
    public static Action<IReadOnlyList<ICardInstance>, IReadOnlyList<UnknownCardInstance>>? OnMulliganTerminated { get; set; }
    public static Action? OnMulliganFullyOver { get; set; }

    /// <summary>In lessons a second target is never left out.</summary>
    public static bool ForceSecondaryTarget { get; set; } = true;

    /// <summary>The lesson's own screen; there during its fight.</summary>
    public static TutoUI Ui => UICreator.Instance.GetUI<TutoUI>(UIMenu.TutoUI)!;

    public static DialogUI DialogUi => UICreator.Instance.GetUI<DialogUI>(UIMenu.TutoDialogUI)!;

    /// <summary>What a god said last that holds nothing up; the bubble may still hang there.</summary>
    internal static DialogRoutine? Aside { get; set; }

    /// <summary>The fight is being left, and nobody reads on.</summary>
    internal static bool IsLeaving => MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) && fight.Machine is var machine && machine != null && machine.IsEnding;

    /// <summary>The player reads: what he reads about waits for him.</summary>
    internal static void Wait() => GameEventLogicExecutor.Current.ResetExecutionTimeout();

    /// <summary>How long a line of the gods stays that nobody presses away.</summary>
    internal static float SecondsToRead(string line) => Math.Max(SHORTEST_LINE, UNTIL_FOUND + A_WORD * line.Split(' ', StringSplitOptions.RemoveEmptyEntries).Length);

    /// <summary>Nobody loses a line that he follows with the pointer: it stays a moment longer.</summary>
    /// <param name="begin">When it came.</param>
    /// <param name="duration">So long it stays.</param>
    /// <returns>When it would have had to come.</returns>
    internal static double StayRead(double begin, float duration) => Math.Max(begin, Clock.Real - duration + AFTER_POINTER);

    /// <summary>Lets a lesson do something at this moment. One that fails holds nothing up.</summary>
    internal static IEnumerator Ask(Func<IEnumerator>? hook)
    {
        if (hook != null)
            yield return Routine.Safe(hook());
    }

    /// <summary>The lesson is over; the next fight is as any other.</summary>
    internal static void Release()
    {
        OnAfterPreparePlayground = OnBeforePrepareOvrin = OnAfterPrepareOvrin = null;
        OnBeforeStartOfTurn = OnAfterStartOfTurn = null;
        (OnEndTurnClick, LockOnCardDragEnd, OnMulliganTerminated, OnMulliganFullyOver) = (null, null, null, null);
        (OverrideCardMovementAnimParam, OverrideCardMovementScript) = (null, null);
        (IsInDialog, IsMissionShown, ActiveEndTurnButton, PAReserveHighlight) = (false, false, true, false);
        Aside = null;
        LastWords.Clear();
    }
}
