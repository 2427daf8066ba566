using Corvane.ZEP.Chats;
using Engine;

namespace Corvane.ZEP.Menus;

public sealed partial class TopUI
{
    private ChatUI? m_chat;

    /// <summary>The friends' button opens the chat, and says who is there and who has written.</summary>
    public void Follow(ChatUI chat)
    {
        if (m_chat == chat)
            return;
        m_chat = chat;
        chat.Opener = (RectTransform)m_chatButton.Transform;
        m_chatButton.Click += chat.SwitchOpen;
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
