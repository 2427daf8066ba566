using Corvane.ZEP.Chats;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;

namespace Game.Tests.Challenges;

internal static class NoteButtons
{
    /// <summary>Says yes to a note of these kinds, among others that may lie there; null when there is none.</summary>
    public static Button? Find(params NoteKind[] kinds) => Find("buttonAccept", kinds);

    public static Button? Find(string name, params NoteKind[] kinds)
    {
        var notes = new List<NoteUI>();
        UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!.SceneObject.AllBelow(notes);
        var buttons = new List<Button>();
        foreach (var note in notes.Where(n => kinds.Contains(n.Kind)))
            note.SceneObject.AllBelow(buttons);
        return buttons.Find(b => b.Name == name);
    }

    /// <summary>Says yes to the proposal, or to the friend who was faster.</summary>
    public static void Agree(GameBench game)
        => Press(game, "buttonJoin", "buttonAccept", static () => FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI), NoteKind.ReDefyProposal, NoteKind.ReceivedDefy);

    /// <summary>Waits for a friend's question and says no.</summary>
    public static void Decline(GameBench game)
    {
        // The menu could make its own proposal only once it can be seen, and then there is the friend's question.
        game.Until(static () => !GameBench.PassNews() && UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.EndFightLoadingUI) == null
            && Find(NoteKind.ReceivedDefy) != null, "the question");
        game.Bench.Frames(30);
        Press(game, "buttonLater", "buttonReject", static () => !FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI) && Find(NoteKind.ReceivedDefy) == null,
            NoteKind.ReceivedDefy);
    }

    /// <summary>Answers in the main menu, in the window if there is one, else on the note. What a fight has brought may come late, and while its screen is made no click arrives.</summary>
    public static void Press(GameBench game, string inWindow, string onNote, Func<bool> isAnswered, params NoteKind[] kinds)
    {
        int frame = 0;
        game.Until(() =>
        {
            GameBench.PassNews();
            if (FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && ++frame % 30 == 0)
            {
                if (FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI))
                    game.Click(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!, inWindow);
                else if (Find(onNote, kinds) is var button && button != null)
                    game.Click(button);
            }
            return isAnswered();
        }, $"{string.Join(" or ", kinds)}, and the answer");
    }
}
