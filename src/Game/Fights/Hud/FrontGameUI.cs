using System.Collections;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The hand of a player, or a card beside it that counts his reserve.</summary>
public sealed partial class HandView : Component;

/// <summary>Explains what the pointer rests on during a fight.</summary>
public sealed partial class MatchTooltipFactory : Component
{
    protected override void WhenCreated() => ZepMain.MatchTooltipFactory = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.MatchTooltipFactory, this))
            ZepMain.MatchTooltipFactory = null;
    }
}

/// <summary>The screen around the board: hands, points, time, and who plays.</summary>
public sealed partial class FrontGameUI : AnimatedMenu, IFightHud
{
    [Authored] private HandView m_playerHandView = null!, m_opponentHandView = null!;
    [Authored] private HandView m_playerHandViewReserveSeed = null!, m_opponentHandViewReserveSeed = null!;

    /// <summary>It is the local player's turn, as far as it was shown.</summary>
    public bool AlliedTurn { get; private set; }

    public HandView PlayerHandView => m_playerHandView;
    public HandView OpponentHandView => m_opponentHandView;
    public HandView PlayerHandViewReserveSeed => m_playerHandViewReserveSeed;
    public HandView OpponentHandViewReserveSeed => m_opponentHandViewReserveSeed;

    public void SetInfo(FightInfo info, PlaygroundView.LoadParameters parameters)
    {
    }

    public void SetTurnStart(FightSide side) => AlliedTurn = side.IsMine();

    public void SetTurnEnd(FightSide side) => AlliedTurn = false;

    public void SetPlayCardEnable(bool enable)
    {
    }

    /// <param name="seconds">How long the turn lasts.</param>
    public void StartTimer(float seconds)
    {
    }

    /// <summary>Tells in large letters whose turn it is.</summary>
    public IEnumerator PlayTurnFeedback(FightSide side)
    {
        yield break;
    }

    /// <summary>Both in seconds.</summary>
    public void ChangeTimer(float timeLeft, float turnTime)
    {
    }

    public void SetActionPoint(FightSide side, int points)
    {
    }

    public void SetAvailableActionPoint(FightSide side, int points)
    {
    }

    public int GetPaReserve(FightSide side) => 0;

    public void SetPaReserve(FightSide side, int count, bool withEffect)
    {
    }

    public int GetSeedReserve(FightSide side) => 0;

    public void SetSeedReserve(FightSide side, int count, bool withEffect)
    {
    }

    public void ResetSeedReserve(FightSide side)
    {
    }

    public void RefreshCardsActionPoints(FightSide side)
    {
    }

    public void RefreshCardsDamageBoosts(FightSide side)
    {
    }

    /// <summary>The portrait of a player's god.</summary>
    public GodViewMobile? GetAvatar(int playerIndex) => null;

    public void RefreshCardsSecondaryCosts(FightSide side)
    {
    }

    public void MarkCardForRemoval(FightSide side, int card)
    {
    }

    /// <summary>Lights the own god up because a card can be aimed at him.</summary>
    public void Highlight(Colour colour, bool target)
    {
    }
}
