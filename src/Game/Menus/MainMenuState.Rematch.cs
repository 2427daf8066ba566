using Corvane.ZEP.Chats;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    /// <summary>The friend with whom the player has just fought for fun. They may like another go.</summary>
    public NicknameWithTag? RematchProposalWith { private get; set; }

    private IEnumerator ProposeRematch(NicknameWithTag name)
    {
        // The note goes by itself, and neither behind the curtain nor behind a reward would anybody see it.
        while (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.EndFightLoadingUI) != null || IsDisplayingOverlay)
            yield return null;
        if (ZepMain.Chat is var chat && chat != null && chat.GetFriend(name) is { } friend
            && UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI).Is(out NotificationUI? notes))
            notes.AddReDefyProposal(friend, () => ZepMain.Challenge.ChallengeRequested(name, null), static () => { });
    }
}
