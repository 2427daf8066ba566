/*
 * Gives out what the choice of a second target needs, asking Load with a stored path at each
 * access; without a template the effect is null.
 */
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Hud;

namespace Corvane.ZEP.Fights.Boards;

public sealed partial class MatchPrefabsFactory
{
    public SecondaryTargetSelector SecondaryTargetSelector => Load<SecondaryTargetSelector>(m_secondaryTargetSelectorPath);

    /// <summary>Stands on each drevvin that could be chosen.</summary>
    public FightObjectFx? DrevragerSecondaryTargetFx
        => Load(m_drevragerSecondaryTargetFxPrefabPath) is var template && template != null ? template.Get<FightObjectFx>() : null;
}
