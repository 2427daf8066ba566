using Corvane.ZEP;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Screens;
using Engine;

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
}
