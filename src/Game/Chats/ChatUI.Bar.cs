using Corvane.ZEP.Bars;

namespace Corvane.ZEP.Chats;

public sealed partial class ChatUI
{
    /// <summary>In the corner stands the rival's god then, and what he says lies below him; this is above the timer.</summary>
    private static readonly Vector2 s_openerInFights = new(-24, -880);

    /// <summary>The friends' button in the bar opens the panel, and says who is there and who has written.</summary>
    public void OpenFrom(TopUI bar)
    {
        var opener = (RectTransform)bar.ChatButton.Transform;
        Opener = opener;
        bar.ChatButton.Click += SwitchOpen;
        var usualPlace = opener.AnchoredPosition;
        OnFightShown += isShown => opener.AnchoredPosition = isShown ? s_openerInFights : usualPlace;
        OnAvailable += available => bar.ChatButtonVisible = available;
        OnCountsChanged += (connected, unread) =>
        {
            bar.SetChatConnectedNb(connected);
            bar.SetChatUnreadMessageNb(unread);
        };
        // The panel may have been there for a while.
        bar.ChatButtonVisible = m_isButtonShown;
        RefreshCounts();
    }
}
