/*
 * Lets a card model carry optional scripts for being played and for its counter changing or
 * terminating; each is null unless authored, so callers must check first.
 */
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.CardViews;

public abstract partial class CardModelDefinition
{
    [Authored] private ScriptSequence? m_cardPlayScript;
    [Authored] private ScriptSequence? m_counterChangedScript;
    [Authored] private ScriptSequence? m_counterTerminatedScript;

    /// <summary>Shows the card being played.</summary>
    public ScriptSequence? CardPlayScript => m_cardPlayScript;
    public ScriptSequence? CounterChangedScript => m_counterChangedScript;
    public ScriptSequence? CounterTerminatedScript => m_counterTerminatedScript;
}
