using Corvane.ZEP.Fights.Hud;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What is shown while the pointer rests on a thing of the board: it stands out, with the card that acts on it beside it.</summary>
public abstract class FightObjectTooltip : ITooltip
{
    private readonly FightObjectTooltipParameters m_parameters;
    private readonly CardTooltip? m_persistentFxTooltip;

    protected FightObjectTooltip(FightObject fightObject, FightObjectTooltipParameters parameters, CardTooltipParameters? cardParameters)
    {
        (FightObject, m_parameters) = (fightObject, parameters);
        if (cardParameters != null && fightObject.AttachedPersistentFx is { } effect)
            m_persistentFxTooltip = new(cardParameters, effect, fightObject);
    }

    protected FightObject FightObject { get; }

    public virtual void Create()
    {
        FightObject.Highlight(true, m_parameters);
        m_persistentFxTooltip?.Create();
    }

    public virtual void Release()
    {
        // It may have left the board meanwhile.
        if (FightObject != null)
            FightObject.Highlight(false, m_parameters);
        m_persistentFxTooltip?.Release();
    }
}
