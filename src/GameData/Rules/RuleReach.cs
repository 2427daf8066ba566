namespace Corvane.ZEP.Rules;

/// <summary>What an effect can act on.</summary>
public enum RuleReach { Summons, Mortals, Relics, Objects, Pieces, Players, Cells }

public static class RuleEffectExtensions
{
    public static RuleReach Reach(this RuleEffect effect) => effect switch
    {
        RuleEffect.Damage or RuleEffect.Heal or RuleEffect.Guard or RuleEffect.HitLimit or RuleEffect.Boost
            or RuleEffect.Mark or RuleEffect.Shoot => RuleReach.Mortals,
        RuleEffect.Kill or RuleEffect.Silence => RuleReach.Objects,
        RuleEffect.Property => RuleReach.Pieces,
        RuleEffect.Reveal or RuleEffect.Hide => RuleReach.Relics,
        RuleEffect.Summon or RuleEffect.Area or RuleEffect.Resurrect or RuleEffect.BlockRow or RuleEffect.UnblockRow => RuleReach.Cells,
        RuleEffect.Draw or RuleEffect.Discard or RuleEffect.Give or RuleEffect.Return or RuleEffect.Fuse or RuleEffect.Points
            or RuleEffect.Reserve or RuleEffect.Seeds or RuleEffect.Cost or RuleEffect.CardDamage or RuleEffect.CardValues
            or RuleEffect.Luck or RuleEffect.Again => RuleReach.Players,
        _ => RuleReach.Summons,
    };
}
