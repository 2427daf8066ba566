using Corvane.ZEP.Chats;
using Engine;

namespace Corvane.ZEP.Menus;

public sealed partial class TopUI
{
    /// <summary>The friends' button opens the chat, and says who is there and who has written.</summary>
    public void Follow(ChatUI chat)
    {
        chat.Opener = (RectTransform)m_chatButton.Transform;
        m_chatButton.Click += chat.SwitchOpen;
        chat.OnAvailable += available => ChatButtonVisible = available;
        chat.OnCountsChanged += (connected, unread) =>
        {
            SetChatConnectedNb(connected);
            SetChatUnreadMessageNb(unread);
        };
    }
}
