using Corvane.ZEP.Fights;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>The current fight; null outside fights. Each floor of a fight sees of it what it knows.</summary>
    public static FightSession? Fight
    {
        get => CardFight as FightSession;
        set => (CardFight, FightHistory) = (value, value?.History);
    }

    /// <summary>Ends the fight: nothing of it is left for the next one.</summary>
    public static void ClearFightInfo()
    {
        Fight = null;
        s_boardInputDisableBy.Clear();
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.ResetBlur();
    }
}
