namespace Corvane.ZEP.Fights.Hud;

// Lessons begin with an empty screen and add one thing after the other.
public sealed partial class FrontGameUI
{
    public bool ShowBonusPa
    {
        set
        {
            foreach (var hand in new[] { PlayerHandViewReservePA, OpponentHandViewReservePA })
                SetShown(hand, value);
            if (value && AlliedInfo.PaReserveCardView is var card && card != null)
                card.LauchAppearanceFx();
        }
    }

    public bool ShowHistoryButtons
    {
        set
        {
            SetShown(m_historyButtonMobile, value);
            SetShown(m_cardPlayedHistory, value);
        }
    }

    public bool ShowTimer { set => SetShown(m_playerHudMobile.TurnTimer, value); }

    public bool ShowTurnButton { set => SetShown(EndOfTurnButton, value); }

    /// <summary>The player's points.</summary>
    public bool ShowPA
    {
        set
        {
            SetShown(AlliedInfo.ActionPointsGauge, value);
            if (AlliedInfo.PaCount is var count && count != null)
                count.IsWanted = value;
        }
    }

    /// <summary>Where new points come from.</summary>
    public Transform? PaIconTransform => AlliedInfo.ActionPointsGauge is var gauge && gauge != null ? gauge.Transform : null;

    private static void SetShown(Component? part, bool isShown)
    {
        if (part != null)
            part.SceneObject.Active = isShown;
    }
}
