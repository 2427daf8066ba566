/*
 * Shows emotes and dialogs of the opponent in the fast chat when the event's turn in its batch
 * comes, leaving the model alone. Both executors end quietly without a chat, only log a warning
 * for the player's own side, and don't wait for what they display.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Fights.Executors;

// What a computer says. Players' words come from themselves.

public sealed partial class RunEmoteExecutor
{
    protected override IEnumerator Execute(RunEmoteEvent evt, GameEvent? parent)
    {
        if (ZepMain.FastChat is not { } chat)
            yield break;
        if (ZepMain.FightInfo!.GetSide(evt.ConcernedFighter).IsMine())
            Log.Warning("Unable to display emote on myself");
        else
            chat.DisplayOpponentEmote((FastChatEntry)evt.EmoteId);
    }
}

public sealed partial class RunDialogExecutor
{
    /// <summary>
    /// ExecutionTree pushes this on its context stack before it calls Execute, even if there turns
    /// out to be no chat.
    /// </summary>
    protected override ScriptContext CreateScriptContext(RunDialogEvent evt) => new(evt);

    protected override IEnumerator Execute(RunDialogEvent evt, GameEvent? parent)
    {
        if (ZepMain.FastChat is not { } chat)
            yield break;
        // Null also when there is no dictionary at all, so the error below covers both cases.
        var dialog = ZepMain.CustomisationDictionary == null ? null : ZepMain.CustomisationDictionary.GetChatDialog((uint)evt.DialogId);
        if (ZepMain.FightInfo!.GetSide(evt.ConcernedFighter).IsMine())
            Log.Warning("Unable to display dialog on myself");
        else if (dialog == null)
            Log.Error($"CustomisationDictionary: no chatDialog {evt.DialogId}");
        else
            chat.DisplayOpponentDialog(dialog);
    }
}
