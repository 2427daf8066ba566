using Corvane.ZEP.Rewarding;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    private static QuestManagerUI? s_questManagerUI;

    /// <summary>Lives from the first menu to the end of the run.</summary>
    public static QuestManagerUI QuestManagerUI
        => s_questManagerUI == null ? s_questManagerUI = new SceneObject(nameof(QuestManagerUI)).Add<QuestManagerUI>() : s_questManagerUI;
}
