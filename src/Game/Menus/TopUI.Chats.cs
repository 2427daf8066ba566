using System.Numerics;
using Corvane.ZEP.Chats;
using Engine;

namespace Corvane.ZEP.Menus;

public sealed partial class TopUI
{
    /// <summary>In the corner stands the rival's god then, and what he says lies below him; this is above the timer.</summary>
    private static readonly Vector2 s_chatButtonInFights = new(-24, -880);

    private ChatUI? m_chat;

    /// <summary>The friends' button opens the chat, and says who is there and who has written.</summary>
    public void Follow(ChatUI chat)
    {
        if (m_chat == chat)
            return;
        m_chat = chat;
        chat.Opener = (RectTransform)m_chatButton.Transform;
        m_chatButton.Click += chat.SwitchOpen;
        var usualPlace = chat.Opener.AnchoredPosition;
        chat.OnFightShown += isShown => chat.Opener.AnchoredPosition = isShown ? s_chatButtonInFights : usualPlace;
        chat.OnAvailable += available => ChatButtonVisible = available;
        chat.OnCountsChanged += (connected, unread) =>
        {
            SetChatConnectedNb(connected);
            SetChatUnreadMessageNb(unread);
        };
        // The chat may have been there for a while.
        ChatButtonVisible = chat.IsAvailable;
        chat.RefreshCounts();
    }
}
