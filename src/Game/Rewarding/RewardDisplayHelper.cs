using Corvane.ZEP.Decks;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Rewarding;

/// <summary>Shows gains in a reward window of their own, from its making to its end. It outlives the screen that asks for it.</summary>
public sealed class RewardDisplayHelper
{
    private Routine m_routine;
    private bool m_isRunning;

    /// <summary>One at a time: a display that still runs is given up, and its callback never comes. What has nothing to show ends at once.</summary>
    public Routine Execute(EndOfGameGains gains, Action? onFinished = null, CanvasLevel canvasLevel = CanvasLevel.Middle)
    {
        if (m_isRunning)
        {
            EngineLog.Warning("[RewardDisplayHelper] still running, previous reward will be canceled");
            Dispose();
        }
        return m_routine = GameSingleton.Instance.Run(Display(gains, onFinished, canvasLevel));
    }

    /// <summary>Takes a running display away, without its callback.</summary>
    public void Dispose() => m_routine.Stop();

    public static EndOfGameGains CreateDeckUnlockGain(Deck deck)
    {
        var gains = new EndOfGameGains();
        gains.AddDecksUnlocked([deck]);
        return gains;
    }

    /// <summary>Only what the cards have unlocked.</summary>
    public static EndOfGameGains CreateEvolutiveCardGain(EvolutiveCardsModifications modifications)
    {
        var gains = new EndOfGameGains();
        gains.SetEvolutiveCards(modifications, onlyUseForOfferings: true);
        return gains;
    }

    private IEnumerator Display(EndOfGameGains gains, Action? onFinished, CanvasLevel canvasLevel)
    {
        m_isRunning = true;
        var window = new RewardWindow(canvasLevel);
        try
        {
            if (gains.HasReward)
                yield return window.Show(gains);
        }
        finally
        {
            window.Dispose();
            m_isRunning = false;
        }
        onFinished?.Invoke();
    }
}
