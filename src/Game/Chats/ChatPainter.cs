using System.Text;
using Corvane.ZEP.Profiles;
using com.corvane.zep.data;

namespace Corvane.ZEP.Chats;

/// <summary>How players and their status look, wherever the chat shows them.</summary>
public sealed partial class ChatPainter : Component
{
    /// <summary>No tag begins with it, and no letter is drawn for it.</summary>
    private const string HARMLESS = "<\u0001";

    [Authored] private Dictionary<ChatStatus, Sprite> m_icons = [];
    [Authored] private Dictionary<ChatStatus, Colour> m_colours = [];

    /// <summary>The gods' pictures stand for players, too.</summary>
    [Authored] private Dictionary<God, Sprite> m_photos = [];

    /// <summary>A text of somebody else for a place that reads tags: he can neither use them nor turn the line round.</summary>
    public static string Literal(string text)
    {
        var clean = new StringBuilder(text.Length);
        foreach (char c in text)
        {
            if (c == '<')
                clean.Append(HARMLESS);
            else if (char.IsControl(c) || c is '\u2028' or '\u2029')
                clean.Append(' ');
            else if (c is not (>= '\u202A' and <= '\u202E' or >= '\u2066' and <= '\u2069' or '\u200E' or '\u200F'))
                clean.Append(c);
        }
        return clean.ToString();
    }

    /// <summary>A button that does nothing now says so.</summary>
    public static void Enable(Button button, bool enabled)
    {
        button.Interactable = enabled;
        button.SceneObject.GetOrAdd<CanvasGroup>().Alpha = enabled ? 1 : 0.4f;
    }

    /// <summary>Who is here and does something says what; everybody else says how he is.</summary>
    public void ApplyStatus(ChatStatus status, ChatOccupation? occupation, Text text, Image icon)
    {
        string? doing = status == ChatStatus.Available && occupation != null ? GameActivities.Describe(occupation) : null;
        text.Value = string.IsNullOrWhiteSpace(doing) ? GameSingleton.GetText($"CHAT_OCCUPATION_{status}") : Literal(doing);
        text.Colour = m_colours.GetValueOrDefault(status, Colour.White);
        icon.Sprite = m_icons.GetValueOrDefault(status);
    }

    /// <summary>Everybody has one of the gods, and always the same.</summary>
    public Sprite PhotoOf(ChatUser user)
    {
        uint number = user.AccountId > 0 ? (uint)(user.AccountId % int.MaxValue) : (uint)user.DisplayedName.Sum(static c => c);
        return m_photos.Values.ElementAt((int)(number % m_photos.Count));
    }

    public Sprite? PhotoOf(God god) => m_photos.GetValueOrDefault(god);
}
