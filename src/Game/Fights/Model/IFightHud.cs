namespace Corvane.ZEP.Fights.Model;

/// <summary>What the screen around the board shows as soon as the model knows it, ahead of all animations.</summary>
public interface IFightHud : IComponent
{
    void SetActionPoint(FightSide side, int points);
    void SetAvailableActionPoint(FightSide side, int points);
    int GetPaReserve(FightSide side);
    void SetPaReserve(FightSide side, int count, bool withEffect);
    int GetSeedReserve(FightSide side);
    void SetSeedReserve(FightSide side, int count, bool withEffect);

    /// <summary>Cancels the play of a seed that hasn't been answered yet.</summary>
    void ResetSeedReserve(FightSide side);

    void RefreshCardsActionPoints(FightSide side);
    void RefreshCardsSecondaryCosts(FightSide side);

    /// <summary>The card is about to leave that hand.</summary>
    void MarkCardForRemoval(FightSide side, int card);
}
