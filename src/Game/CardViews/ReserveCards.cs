using System.Collections;

namespace Corvane.ZEP.CardViews;

/// <summary>The card that holds the action points that a player has put aside.</summary>
public sealed partial class CardView_BonusPa : CardView
{
    private int m_bonusPaCount;

    public int BonusPaCount => m_bonusPaCount;

    /// <summary>The player's own card shows its face.</summary>
    public bool IsMine => Front.ActiveInScene;

    public override bool Playable => m_bonusPaCount > 0;

    public void SetPaReserve(int count, bool withFX) => m_bonusPaCount = count;

    public int GetPaReserve() => m_bonusPaCount;

    /// <summary>Shows the reserve as spent.</summary>
    public void UsePaReserve(bool withFX)
    {
    }

    /// <summary>The same as it is seen when the player spends it; the card comes back at the end.</summary>
    public IEnumerator UsePaReserve(Action? callback)
    {
        callback?.Invoke();
        yield break;
    }

    public void LauchAppearanceFx()
    {
    }

    /// <summary>For the opponent's small card.</summary>
    public void ChangeFont()
    {
    }
}

/// <summary>The card that counts a player's seeds.</summary>
public sealed partial class CardView_SeedReserve : CardView
{
    private int m_seedCount;

    public int SeedCount => m_seedCount;

    /// <inheritdoc cref="CardView_BonusPa.IsMine"/>
    public bool IsMine => Front.ActiveInScene;

    public void SetSeedReserve(int count, bool withFX) => m_seedCount = count;

    public int GetSeedReserve() => m_seedCount;

    public void LauchAppearanceFx()
    {
    }

    /// <summary>Its figures are large enough.</summary>
    public void ChangeFont()
    {
    }
}
