/*
 * Holds the one quest manager and finds the session's quest frame, null if there is none.
 */
using Corvane.ZEP.Network;
using Corvane.ZEP.Questing;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static QuestManager QuestManager { get; } = new();

    public static QuestFrame? QuestFrame => SessionFrames.Find<QuestFrame>();
}
