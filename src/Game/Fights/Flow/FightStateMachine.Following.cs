using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

// The screen follows what is known of the fight, whatever becomes of the way there.
public partial class FightStateMachine
{
    // In seconds: for a phase that the player leaves, and until what was never told is asked for.
    private const float LONGEST_WAY = 2, LONGEST_LACK = 3;

    // A frame that loaded something long counts no more than this.
    private const float LONGEST_FRAME = 0.25f;

    private (int Opening, int Sequencer, int Showing, FightStateBehaviour? Phase) m_signs;
    private float m_still, m_lack;
    private bool m_hasStanding, m_wasSet;
    private Routine m_showing;

    /// <summary>The board has been raised for play, with the relics that are known.</summary>
    public bool IsOpen { get; set; }

    /// <summary>Nothing is being shown, and nothing waits for it.</summary>
    public bool IsIdle => Opening.IsIdle && Sequencer.IsIdle && !GameEventLogicExecutor.IsExecuting;

    /// <summary>No phase is being entered or left.</summary>
    public bool IsSettled => !IsSwitching;

    /// <summary>The screen is where the fight is.</summary>
    public bool IsThere => IsIdle && m_fight.Phase switch
    {
        FightPhase.Hands => IsSettled && CurrentState.Is(out MulliganState? _),
        FightPhase.Relics => CurrentState.Is(out StartFightState? _),
        FightPhase.Turn => IsMine(m_fight.OnTurn) ? CurrentState.Is(out MyTurnFightState? _) : CurrentState.Is(out OpponentTurnFightState? _),
        FightPhase.Movement => IsMine(m_fight.OnTurn) ? CurrentState.Is(out MyMovementPhaseState? _) : CurrentState.Is(out OpponentMovementPhaseState? _),
        _ => true,
    };

    /// <summary>Seconds without a sign of life after which the screen is set from the model.</summary>
    protected virtual float Limit => 12;

    /// <summary>Batches wait for one another by themselves.</summary>
    public void Show(IReadOnlyList<GameEvent> events)
    {
        var showing = Run(GameEventLogicExecutor.Execute(events));
        if (showing.Running)
            m_showing = showing;
    }

    /// <summary>Waits until all has been seen, or for so many seconds; then nothing more is shown.</summary>
    public IEnumerator Finish(float seconds)
    {
        for (double end = Clock.Now + seconds; !IsIdle && Clock.Now < end;)
            yield return null;
        Cut();
    }

    /// <summary>Goes to the end, whatever hangs on the way there.</summary>
    public IEnumerator GotoEnd()
    {
        GotoEndOfFightState();
        float left = LONGEST_WAY;
        while (!CurrentState.Is(out EndFightState? _) && left > 0)
        {
            yield return null;
            // What loads ends by itself.
            left -= CurrentState.Is(out PrepareFightState? loading) && !loading.IsLoaded ? 0 : Clock.Delta;
        }
        if (CurrentState.Is(out EndFightState? _))
            yield break;
        Break();
        GotoEndOfFightState();
    }

    /// <summary>
    /// Sets the screen from the model: for who comes back to a fight, and where the way there was lost. What stands there already stays.
    /// </summary>
    public IEnumerator Settle()
    {
        if (m_fight.Phase is < FightPhase.Hands or FightPhase.Over)
            yield break;
        var (board, screen) = (ZepMain.Playground!.Board, ZepMain.FrontGameUI!);
        bool chooses = m_fight.Phase == FightPhase.Hands && m_fight.Chooses;
        if (!chooses)
            ShowHand(FightSide.Allied);
        ShowHand(FightSide.Opponent);
        foreach (var fighter in new[] { m_fight.Info.Allied, m_fight.Info.Opponent })
        {
            board.GetPile(fighter.Side, PileType.Deck).Fill(fighter.DeckCardCount);
            board.GetPile(fighter.Side, PileType.Graveyard).Fill(fighter.GraveyardCardCount);
            fighter.UpdateActionPointsUI();
        }
        if (!IsOpen)
            ZepMain.Playground!.SkipIntroAnimation();
        if (m_fight.Phase == FightPhase.Hands)
        {
            if (!CurrentState.Is(out MulliganState? _))
                GotoMulligan(chooses ? m_fight.Offer : null);
            yield break;
        }
        bool isMyTurn = IsMine(m_fight.OnTurn);
        ScriptManager.Reconnection = true;
        try
        {
            screen.SetTurnStart(isMyTurn ? FightSide.Allied : FightSide.Opponent);
            screen.SetPlayCardEnable(isMyTurn);
            // The hand was folded before its cards came.
            foreach (var card in screen.PlayerHandView.Cards)
                screen.RefreshUsability(FightSide.Allied, card);
            yield return PrepareOvrinState.SpawnRelics();
            foreach (var batch in m_hasStanding ? [] : m_fight.Standing)
            {
                m_hasStanding = true;
                yield return GameEventLogicExecutor.Execute(batch);
            }
        }
        finally
        {
            ScriptManager.Reconnection = false;
        }
        IsOpen = true;
        board.StartInputs();
        GotoDue();
    }

    /// <summary>Puts the cards that a player holds into his hand, where they aren't there yet.</summary>
    public static void ShowHand(FightSide side)
    {
        var (fighter, hand) = (side.GetFighter(), ZepMain.GetHandView(side));
        foreach (int id in fighter.HandCardInstanceIds.Where(id => !hand.Contains(new CardInstanceId(id))).ToList())
            ZepMain.InstantiateCard(fighter.GetCardFromDeck(id) ?? new UnknownCardInstance(id), fighter, CardLocation.Nowhere, side.IsMine() ? CardLocation.OwnHand : CardLocation.OpponentHand, animate: false);
    }

    /// <summary>Nobody looks at a still board while the fight goes on.</summary>
    protected override void EachFrame()
    {
        if (IsEnding || FightFrame == null)
            return;
        float passed = Math.Min(Clock.Delta, LONGEST_FRAME);
        m_lack = m_fight.IsIncomplete ? m_lack + passed : 0;
        if (m_lack > LONGEST_LACK)
            FightFrame.AskForState();
        var signs = (Opening.Steps, Sequencer.Steps, GameEventLogicExecutor.Current.Signs, CurrentState);
        bool isLoading = CurrentState.Is(out PrepareFightState? loading) && !loading.IsLoaded;
        if (signs != m_signs || isLoading || FightFrame.IsTerminated || IsThere)
        {
            (m_signs, m_still) = (signs, 0);
            m_wasSet &= !IsThere;
            return;
        }
        m_still += passed;
        if (m_still < Limit)
            return;
        m_still = 0;
        Log.Error($"[FightStateMachine] Nothing moves in {CurrentState} while the fight is in {m_fight.Phase}, so the screen is set from the model.");
        Cut();
        if (IsSwitching)
            Break();
        if (m_wasSet)
            FightFrame.AskForState();
        m_wasSet = true;
        Opening.Enqueue(SettleAnew());
    }

    private IEnumerator SettleAnew()
    {
        yield return Settle();
        yield return null; // the cards have come by then
        yield return BoardMender.Mend();
    }

    private void GotoDue()
    {
        if (m_fight.Phase == FightPhase.Relics)
            GotoOnce<StartFightState>();
        else if (m_fight.Phase == FightPhase.Turn)
            GotoNextTurn(m_fight.OnTurn);
        else if (m_fight.Phase == FightPhase.Movement)
        {
            GotoNextMovement(m_fight.OnTurn);
            // He won't see them walk any more.
            FightStateBehaviour.TellReady(PhaseDone.SummoningsMovement);
        }
    }

    /// <summary>Stops all that is shown, and drops what waits.</summary>
    private void Cut()
    {
        Opening.Cut();
        Sequencer.Cut();
        m_showing.Stop();
    }
}
