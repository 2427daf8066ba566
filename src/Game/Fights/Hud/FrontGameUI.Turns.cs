using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Fights.Hud;

// Whose turn it is, and how long.
public sealed partial class FrontGameUI
{
    private const float BANNER_SECONDS = 1;

    [Authored] private AnimatedMenu? m_turnFeedback;
    [Authored] private Text? m_turnFeedbackText;
    [Authored] private Image? m_turnFeedbackGod;
    [Authored] private AnimatedMenu? m_paTurnInfo;
    [Authored] private Text? m_paTurnInfoText;

    private bool m_isTurnEnding;
    private Vector2? m_turnFeedbackPlace;

    /// <summary>Whether the large letters may show.</summary>
    public bool ShowTurnFeedback { private get; set; } = true;

    /// <summary>The player has asked for the end of his turn. The button says so until it is there.</summary>
    public bool IsTurnEnding
    {
        private get => m_isTurnEnding;
        set
        {
            m_isTurnEnding = value;
            IsEndSent &= value;
            NameButton();
        }
    }

    /// <summary>The server has been told so, and nothing is left for the button to do.</summary>
    public bool IsEndSent { get; set; }

    /// <summary>Lessons tell whose turn it is some time before it begins, and the button mustn't say otherwise.</summary>
    public void AnnounceTurn(FightSide side)
    {
        m_isTurnEnding = false;
        NameButton(side.IsMine());
    }

    public void SetTurnStart(FightSide side)
    {
        SetUp();
        if (m_firstTurn)
            SetStartOfGame();
        m_firstTurn = false;
        bool isMine = side.IsMine();
        m_playerHudMobile.TurnTimer.InitTimer(side);
        AlliedInfo.Desaturate = !isMine;
        OpponentInfo.Desaturate = isMine;
        AlliedTurn = isMine;
        IsTurnEnding = false;
        EndOfTurnButton.SetActive(isMine && !IsWatched && TutoManager.ActiveEndTurnButton);
        // The card that he draws comes a moment later, when he may already be reaching for another one.
        if (isMine && ZepMain.FightInfo is { } known)
            PlayerHandView.KeepPlacesFor(known.Allied.HandCardInstanceIds);
        if (ZepMain.Playground is var ground && ground != null)
        {
            ground.Board.PassTurn(isMine);
            if (ground.Background is var place && place != null)
                place.PassLight(isMine);
        }
        // The points came with the message that began the turn; the rival may have spent some by now.
        if (isMine && ZepMain.FightInfo is { } fight)
            SetActionPoint(side, fight.Allied.ActionPoints);
        RefreshCardsActionPoints(side);
        // Now that it is known what can be paid.
        FoldHand(side, false);
        RefreshGlow(PlayerHandView.Cards);
    }

    public void SetTurnEnd(FightSide side)
    {
        m_playerHudMobile.TurnTimer.StopTimer();
        m_playerHudMobile.TurnTimer.Value = 0;
        GetPlayerInfo(side).Desaturate = true;
        FoldHand(side, true);
    }

    /// <summary>Whether the player may carry cards to play them. What he carries comes back when he may not.</summary>
    public void SetPlayCardEnable(bool value)
    {
        foreach (var hand in OwnHands)
            hand.SetDragEnabled(value, cancelActiveDrag: true);
        FoldHand(FightSide.Allied, !value);
    }

    public void FoldHand(FightSide side, bool folded)
    {
        foreach (var hand in HandsOf(side))
            hand.FoldHand(folded);
    }

    /// <summary>What the player holds, or has dropped without saying for whom, is in his hand again.</summary>
    private void TakeCardsBack()
    {
        if (SecondaryTargetSelector.Current != null)
            SecondaryTargetSelector.Current.Cancel();
        foreach (var hand in OwnHands)
        {
            if (hand.HandViewCardController.Is(out HandViewCardController? controller))
                controller.ForceEndDrag();
        }
    }

    /// <summary>Nothing can be done any more.</summary>
    public void SetEndOfGame()
    {
        m_playerHudMobile.TurnTimer.StopTimer();
        m_playerHudMobile.TurnTimer.Value = 0;
        TakeCardsBack();
        SetPlayCardEnable(false);
        foreach (var hand in OwnHands.Append(OpponentHandView))
            hand.SetCardsCollidersEnabled(false);
        EndOfTurnButton.SetActive(false);
        HideGraveyard();
        HideHistory();
        PopupInfoUI.CloseInGameError();
        Close(); // only the board is left behind the victory
        UICreator.Instance.UnloadUI(UIMenu.FastChatUI);
        if (!m_gameStarted)
            return;
        m_gameStarted = false;
        UnbindWindows();
    }

    /// <param name="seconds">How long the turn lasts.</param>
    public void StartTimer(float seconds) => m_playerHudMobile.TurnTimer.StartTimer(seconds);

    /// <summary>Both in seconds.</summary>
    public void ChangeTimer(float timeLeft, float turnTime) => m_playerHudMobile.TurnTimer.ChangeTimer(timeLeft, turnTime);

    /// <summary>The turn is about to end.</summary>
    public void StartCountdown(float timeLeft, float turnTime)
    {
        EndOfTurnButton.IsAlert = true;
        m_playerHudMobile.TurnTimer.StartCountdown(timeLeft, turnTime);
    }

    /// <summary>Tells in large letters that it is the player's turn.</summary>
    public IEnumerator PlayTurnFeedback(FightSide side)
    {
        if (!side.IsMine() || !ShowTurnFeedback || m_turnFeedback == null || m_turnFeedbackText == null)
            yield break;
        m_turnFeedbackText.Value = GameSingleton.GetText(IsWatched ? i18nTextKey.FIGHT_TURN_FEEDBACK_FRIEND : i18nTextKey.FIGHT_TURN_FEEDBACK_ALLIED);
        if (m_turnFeedbackGod != null)
            m_turnFeedbackGod.Sprite = m_playerHudMobile.GodVisual.Sprite;
        yield return Show(m_turnFeedback);
        // Its note lies where the banner was.
        if (m_gameStarted)
            PointToHistory();
    }

    public IEnumerator PlayActionPointGainedForTurnInfo(int actionPoints)
    {
        if (m_paTurnInfo == null || m_paTurnInfoText == null)
            yield break;
        yield return Waitable.Seconds(0.25f);
        m_paTurnInfoText.Value = GameSingleton.GetText(i18nTextKey.TUTO_02_PA_TURN_INFO, actionPoints);
        yield return Show(m_paTurnInfo);
    }

    private void NameButton() => NameButton(AlliedTurn);

    private void NameButton(bool isMine) => EndOfTurnButton.Text = GameSingleton.GetText(!isMine ? i18nTextKey.FIGHT_OPPONENT_TURN
        : IsWatched ? i18nTextKey.FIGHT_END_TURN_SPECTATOR : IsTurnEnding ? i18nTextKey.FIGHT_TURN_ENDS : i18nTextKey.FIGHT_END_TURN);

    private static IEnumerator Show(AnimatedMenu banner)
    {
        banner.Open();
        yield return Waitable.Seconds(BANNER_SECONDS);
        if (banner != null)
            yield return banner.CloseCoroutine();
    }

    private void SetStartOfGame()
    {
        if (m_gameStarted)
            EngineLog.Warning("[FrontGameUI] SetStartOfGame called twice before SetEndOfGame");
        BindWindows();
        m_gameStarted = true;
        if (!IsWatched)
            Run(OpenFastChat());
    }
}
