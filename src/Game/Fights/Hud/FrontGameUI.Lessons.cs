namespace Corvane.ZEP.Fights.Hud;

// Lessons begin with an empty screen and add one thing after the other.
public sealed partial class FrontGameUI
{
    [Authored] private Button? m_menuButton;

    /// <summary>How many lie over the fight while the player reads: what he can't open meanwhile looks so.</summary>
    internal int Veils
    {
        get;
        set
        {
            field = value;
            if (m_historyButtonMobile != null)
                m_historyButtonMobile.Interactable = value == 0;
            if (EndOfTurnButton != null)
                EndOfTurnButton.GoesOn = value > 0;
        }
    }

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

    /// <summary>All at the lower right.</summary>
    internal bool AreButtonsSeen
    {
        set
        {
            foreach (var button in new Component?[] { EndOfTurnButton, m_giveUpButton, m_historyButtonMobile, m_menuButton })
            {
                if (button != null)
                    button.SceneObject.GetOrAdd<CanvasGroup>().Alpha = value ? 1 : 0;
            }
        }
    }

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

    /// <summary>A lesson's banner tells of a turn before it begins; the button agrees with it.</summary>
    internal void AnnounceTurn(bool isMine) => EndOfTurnButton.Text = GameSingleton.GetText(isMine ? i18nTextKey.FIGHT_END_TURN : i18nTextKey.FIGHT_OPPONENT_TURN);

    /// <summary>Whether something shines at a point of the screen: the player can use it, whatever he is being told.</summary>
    internal bool IsLit(Vector2 point)
    {
        var ray = GameSingleton.Instance.CameraBoard!.ScreenRay(point);
        return (EndOfTurnButton.Interactable && IsAt(EndOfTurnButton, point))
            || OwnHands.Any(hand => hand.IsDragEnabled && hand.Cards.Any(c => c.IsLit && c.Collider is var collider && collider != null && collider.Raycast(ray, out _)));
    }

    /// <summary>The menu works at any time.</summary>
    internal bool IsWayOut(Vector2 point) => m_menuButton != null && IsAt(m_menuButton, point);

    private static bool IsAt(Component what, Vector2 point)
    {
        if (!what.SceneObject.ActiveInScene)
            return false;
        Span<Vector3> corners = stackalloc Vector3[4];
        ((RectTransform)what.Transform).WorldCorners(corners);
        var camera = GameSingleton.Instance.CameraBoard!;
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (var corner in corners)
        {
            var seen = camera.WorldToScreen(corner);
            (min, max) = (Vector2.Min(min, new(seen.X, seen.Y)), Vector2.Max(max, new(seen.X, seen.Y)));
        }
        return point.X >= min.X && point.Y >= min.Y && point.X <= max.X && point.Y <= max.Y;
    }

    private static void SetShown(Component? part, bool isShown)
    {
        if (part != null)
            part.SceneObject.Active = isShown;
    }
}
