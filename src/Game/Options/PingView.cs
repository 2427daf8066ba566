/*
 * Fetches the last ping anew each frame and writes it through GameSingleton's texts, with a dash
 * for the number when there is no connection.
 */
namespace Corvane.ZEP.Options;

/// <summary>Shows how quickly the game server answers.</summary>
public sealed partial class PingView : Component
{
    [Authored] private Text m_pingText;

    public static string GetPingText()
    {
        int? ping = ZepMain.Connection == null ? null : ZepMain.Connection.GetLastPingDuration();
        return GameSingleton.GetText(i18nBootKey.OPTION_PING_VALUE, ping?.ToString(CultureInfo.InvariantCulture) ?? "-");
    }

    protected override void EachFrame() => m_pingText.Value = GetPingText();
}
