using Corvane.ZEP.Chats;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tournaments;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    /// <summary>The friend with whom the player has just fought for fun. They may like another go.</summary>
    private NicknameWithTag? m_rematch;

    /// <summary>From a fight with a friend, which may have been one of a tournament.</summary>
    public static void ReturnFromFight(MainStateMachine machine)
    {
        var rival = ZepMain.FightInfo!.Opponent.Nickname;
        if (ZepMain.Challenge.TournamentWith(rival) is { } tournament && ZepMain.PlayerProfile!.TournamentManager.Get(tournament) != null)
            machine.Goto<TournamentState>();
        else
            machine.Goto<MainMenuState>().m_rematch = rival;
    }

    private IEnumerator ProposeRematch(NicknameWithTag name)
    {
        // The note goes by itself, and neither behind the curtain nor behind a reward would anybody see it.
        while (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.EndFightLoadingUI) != null || IsDisplayingOverlay)
            yield return null;
        // Who has been faster has asked already.
        if (ZepMain.Chat is var chat && chat != null && !ZepMain.Challenge.Has(name, ChallengeState.Received) && chat.GetFriend(name) is { ChatStatus: not ChatStatus.Offline } friend
            && UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI).Is(out NotificationUI? notes))
            notes.AddReDefyProposal(friend, () => ZepMain.Challenge.ChallengeRequested(name, null), static () => { });
    }
}
