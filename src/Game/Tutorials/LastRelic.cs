using System.Collections;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Engine;

namespace Corvane.ZEP.Tutorials;

/// <summary>Lets the gods say something about the relic that ends a lesson.</summary>
internal sealed class LastRelic(Func<string, IEnumerator> say) : IDisposable
{
    private bool m_lastOvrinDestroy, m_isOvrinMine;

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
        if (relic != null)
            (m_lastOvrinDestroy, m_isOvrinMine) = (GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<LastOvrinDestroyedEvent>(evt).Any(), relic.IsMine);
        yield break;
    }

    private IEnumerator OnAfterObjectRemoved(FightObjectRemovedEvent evt)
    {
        if (!m_lastOvrinDestroy)
            yield break;
        m_lastOvrinDestroy = false;
        yield return say(m_isOvrinMine ? "Loose" : "Win");
        yield return Waitable.Seconds(1);
    }
}
