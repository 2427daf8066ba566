using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>What is known of the current fight; null outside fights, like what is read from it.</summary>
    public static FightModel? FightModel => CardFight as FightModel;

    public static FightInfo? FightInfo => FightModel?.Info;
    public static BoardSynchronizedState? BoardSynchronizedState => FightModel?.Board;
    public static MatchSummary? MatchSummary => FightModel?.Summary;
    public static IFightHud? FightHud => FightModel?.Hud;

    public static CardTargetValidator CardTargetValidator { get; } = new();

    public static CardTargetAffectedSelector CardTargetAffectedSelector { get; } = new();
}
