/*
 * Shows one message in a row and reports clicks on it. Set can be called again for the same row,
 * so it overwrites all that depends on the message, and a click passes on the one set last.
 */
using static Corvane.ZEP.Chats.ChatMessage;

namespace Corvane.ZEP.Chats;

/// <summary>A line of the conversation. The player's own stand further to the right.</summary>
public sealed partial class ChatMessageItemUI : Component
{
    private const float INDENT = 56;

    [Authored] private Image m_panel;
    [Authored] private Text m_text;
    [Authored] private Button m_button;
    [Authored] private Colour m_receivedColour = Colour.White, m_sentColour = Colour.White, m_refusedColour = Colour.White;

    private ChatMessage? m_message;

    public event Action<ChatMessage>? OnClick;

    public void Set(ChatMessage message)
    {
        m_message = message;
        // Only Send counts as own; ChallengeSent and YourTurn look like received lines.
        bool isOwn = message.Type == Direction.Send, isRefused = message.State == Fate.Refused;
        var rect = (RectTransform)Transform;
        rect.SizeDelta = new(-INDENT, rect.SizeDelta.Y);
        // Own lines lie at 28, others at -28, which sets them 56 apart.
        rect.AnchoredPosition = new(isOwn ? INDENT / 2 : -INDENT / 2, rect.AnchoredPosition.Y);
        // Refusal is tested first, since a refused line can also be the player's own.
        m_panel.Colour = isRefused ? m_refusedColour : isOwn ? m_sentColour : m_receivedColour;
        string name = message.Friend == null ? "" : ChatPainter.Literal(message.Friend.DisplayedName);
        string to = isOwn ? $"{GameSingleton.GetText("UI_CHAT_TO")} " : "";
        string fate = message.State switch
        {
            Fate.Refused => $"\n<size=28>{GameSingleton.GetText("UI_CHAT_NOT_SENT")}</size>",
            _ => "",
        };
        // Name and text go through Literal because this field reads tags; only the markup written
        // here may take effect.
        m_text.Value = $"<color={message.Color}><b>{to}{name}{GameSingleton.GetText("UI_CHAT_SEPARATOR")}</b></color>{ChatPainter.Literal(message.Text)}{fate}";
        m_text.Colour = new Colour32(0xFF, 0xF3, 0xD6, message.State == Fate.OnItsWay ? (byte)150 : (byte)255);
    }

    protected override void WhenCreated() => m_button.Click += () =>
    {
        if (m_message != null)
            OnClick?.Invoke(m_message);
    };
}
