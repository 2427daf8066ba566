using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tutorials;

/// <summary>Lets the gods say something about the relic that ends a lesson.</summary>
/// <param name="say">Has them say it, to whoever has won or not.</param>
/// <param name="pause">Seconds before the curtain.</param>
internal sealed class LastRelic(Func<bool, IEnumerator> say, float pause = 1) : IDisposable
{
    // Seconds after which nobody waits for the banner any more.
    private const float BANNER = 4;

    private bool m_lastOvrinDestroy, m_isOvrinMine;

    /// <summary>Hears of every relic that breaks, and whether it is the last one.</summary>
    public Action<OvrinView, bool>? OnBreaking { get; init; }

    public void Listen()
    {
        FightObjectRemovedExecutor.Instance.OnBeforeObjectRemoved += OnBeforeObjectRemoved;
        FightObjectRemovedExecutor.Instance.OnAfterObjectRemoved += OnAfterObjectRemoved;
    }

    public void Dispose()
    {
        FightObjectRemovedExecutor.Instance.OnBeforeObjectRemoved -= OnBeforeObjectRemoved;
        FightObjectRemovedExecutor.Instance.OnAfterObjectRemoved -= OnAfterObjectRemoved;
    }

    private IEnumerator OnBeforeObjectRemoved(FightObjectRemovedEvent evt)
    {
        var relic = ZepMain.GetFightObject<OvrinView>(evt.ConcernedFightObject);
        if (relic == null)
            yield break;
        (m_lastOvrinDestroy, m_isOvrinMine) = (GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<LastOvrinDestroyedEvent>(evt).Any(), relic.IsMine);
        // No turn is left to end while the gods have their last word.
        if (m_lastOvrinDestroy)
            ZepMain.FrontGameUI!.EndOfTurnButton.SetActive(false);
        // What has fallen is told in large letters, where the gods speak.
        if (!relic.IsMine)
            TutoManager.Aside?.Stop();
        OnBreaking?.Invoke(relic, m_lastOvrinDestroy);
    }

    private IEnumerator OnAfterObjectRemoved(FightObjectRemovedEvent evt)
    {
        if (!m_lastOvrinDestroy)
            yield break;
        m_lastOvrinDestroy = false;
        // The gods speak where the banner hangs that tells what has fallen.
        for (double end = Clock.Now + BANNER; Clock.Now < end && UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.FightFeedback_OvrinDestroyedUI) != null;)
        {
            TutoManager.Wait();
            yield return null;
        }
        yield return say(!m_isOvrinMine);
        yield return Waitable.Seconds(pause);
    }
}
