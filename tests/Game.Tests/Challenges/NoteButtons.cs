using Corvane.ZEP;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Fights;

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
    {
        int frame = 0;
        game.Until(() =>
        {
            if (FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && ++frame % 30 == 0)
            {
                if (FightWalk.IsOpen<PopupInfoUI>(UIMenu.PopupInfoUI))
                    game.Click(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!, "buttonJoin");
                else if (Find(NoteKind.ReDefyProposal, NoteKind.ReceivedDefy) is var button && button != null)
                    game.Click(button);
            }
            return FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI);
        }, "the other go");
    }
}
