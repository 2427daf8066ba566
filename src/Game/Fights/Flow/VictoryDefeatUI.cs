/*
 * Fills the screen at the end of a fight and reports the click that leads on. SetInfo writes the
 * reason, the gods, the names and the medals, and adapts the buttons to lessons. Continue lets
 * only the first click through, stops the looping tune, hides the history and raises
 * OnContinueClick last.
 */
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Tells how the fight ended. Each end has a template of its own.</summary>
public sealed partial class VictoryDefeatUI : AnimatedMenu
{
    [Authored] private Image m_godSpriteRenderer;
    [Authored] private Button m_continueButton;
    [Authored] private Text m_continueButtonText;
    [Authored] private Button m_showHistoryButton;
    [Authored] private Text m_opponentName, m_playerName, m_reasonText;
    [Authored] private Image m_opponentMedal, m_playerMedal;

    private bool m_isOver;

    /// <summary>Once.</summary>
    public event Action? OnContinueClick;

    public void SetInfo(FightInfo info, EndFight end, Reason reason = default)
    {
        // Where the last relic still stands, nothing on the board tells why it's over. Who has given up himself knows.
        string? why = reason switch
        {
            Reason.NoMoreCard => "END_NO_CARDS",
            Reason.PlayerDisconnected => "END_AWAY",
            Reason.PlayerResign when end == EndFight.Win || info.IsSpectator => "END_GIVEN_UP",
            _ => null,
        };
        // The name is the opponent's after a Win and the own one otherwise, so a Win with
        // PlayerDisconnected fills END_AWAY with the opponent's nickname.
        m_reasonText.Value = why == null ? "" : GameSingleton.GetText(why, end == EndFight.Win ? info.OpponentNickname : info.Nickname);
        var gods = GameSingleton.Instance.GodUIAssetDictionnary;
        var (own, rival) = (gods[info.Allied.God], gods[info.Opponent.God]);
        // Everything but a Win shows the beaten god, a cancelled fight too.
        m_godSpriteRenderer.Sprite = end == EndFight.Win ? own.VictoryGod : own.DefeatGod;
        (m_playerMedal.Sprite, m_opponentMedal.Sprite) = (own.GodMedallion, rival.GodMedallion);
        (m_playerName.Value, m_opponentName.Value) = (info.Nickname, info.OpponentNickname);
        FightOnlooker.ShowAll(SceneObject, info);
        bool isLesson = info.FightConfig.IsTuto;
        m_showHistoryButton.SceneObject.Active = !isLesson;
        // Only a lesson that wasn't won offers RESTART.
        m_continueButtonText.Value = GameSingleton.GetText(isLesson && end != EndFight.Win ? i18nTextKey.RESTART : i18nTextKey.CONTINUE);
    }

    protected override void WhenStarted()
    {
        m_continueButton.Click += Continue;
        m_showHistoryButton.Click += () => ZepMain.FrontGameUI!.ShowHistory(this);
    }

    private void Continue()
    {
        // The flag guards the event itself, so a click that still arrives after the button is
        // locked does nothing.
        if (m_isOver)
            return;
        m_isOver = true;
        m_continueButton.Interactable = false;
        // The last screen stays open behind what comes next.
        if (Get<AnimatedMenuAudio>().Is(out AnimatedMenuAudio? tune))
            tune.StopLoopingOpeningSound();
        // Without a hud there is no history to hide, and the event is raised all the same.
        var hud = ZepMain.FrontGameUI;
        if (hud != null)
            hud.HideHistory();
        OnContinueClick?.Invoke();
    }
}
