using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What a computer says in a fight passes here on its way to the screen.</summary>
public sealed class FastChat
{
    public event Action<ChatDialogCustomisation>? OnDisplayOpponentDialog;
    public event Action<FastChatEntry>? OnDisplayOpponentEmote;

    public void DisplayOpponentDialog(ChatDialogCustomisation dialog) => OnDisplayOpponentDialog?.Invoke(dialog);

    public void DisplayOpponentEmote(FastChatEntry emote) => OnDisplayOpponentEmote?.Invoke(emote);
}

public static class FastChatExtensions
{
    public static bool IsDialog(this FastChatEntry entry) => entry is >= FastChatEntry.TEXT_1 and <= FastChatEntry.TEXT_6;

    public static bool IsEmote(this FastChatEntry entry) => entry is >= FastChatEntry.EMOTE_1 and <= FastChatEntry.EMOTE_4;
}

/// <summary>Allows only so many calls in any stretch of time.</summary>
/// <param name="maxQuantity">So many; at least 1.</param>
/// <param name="periodInSeconds">How long each one counts.</param>
public sealed class FloodChecker(int maxQuantity, int periodInSeconds)
{
    private readonly Queue<double> m_expirationDates = [];

    /// <summary>Counts one more; false, and nothing counted, when there are too many.</summary>
    public bool TryRegister()
    {
        if (m_expirationDates.Count >= maxQuantity)
        {
            if (m_expirationDates.Peek() > Clock.Real)
                return false;
            m_expirationDates.Dequeue();
        }
        m_expirationDates.Enqueue(Clock.Real + periodInSeconds);
        return true;
    }
}

/// <summary>Carries the quick chat between the players.</summary>
public sealed class FastChatFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    public void Send(FastChatEntry entry) => Write(new FastChatCmd { Entry = (int)entry }, ZepServerConnection.GAME_SERVICE_ID);
}
