/*
 * Lends each friend a colour from a pool at his first message and remembers it by name until it is
 * released. Once the pool is empty, colours are made by chance.
 */
using Corvane.ZEP.Games.Common;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Corvane.ZEP.Chats;

/// <summary>Each friend's lines have a colour of their own, as long as he is there.</summary>
public sealed class ChatUserColorManager
{
    private readonly List<Colour> m_colorPool =
    [
        new Colour32(52, 255, 255), new Colour32(118, 255, 85), new Colour32(255, 174, 75), new Colour32(255, 154, 240), new Colour32(255, 255, 104),
        new Colour32(202, 110, 255), new Colour32(247, 90, 90), new Colour32(89, 173, 255), new Colour32(148, 204, 135), new Colour32(255, 140, 140),
    ];

    private readonly Dictionary<NicknameWithTag, Colour> m_colorByChatUserId = [];

    public Colour GetColorForMessage(ChatMessage message)
        => message is { Type: Direction.Receive or Direction.Send, Friend: { } friend } ? GetColorForChatUserId(friend.NameUID) : Colour.White;

    public Colour GetColorForChatUserId(NicknameWithTag name)
    {
        if (m_colorByChatUserId.TryGetValue(name, out var colour))
            return colour;
        if (m_colorPool.Count > 0)
        {
            // Taken from the front while released ones join the end, so a colour just given back
            // is reused last.
            colour = m_colorPool[0];
            m_colorPool.RemoveAt(0);
        }
        else
        {
            colour = FromHue(Chance.Value, Chance.Between(0.6f, 0.65f), Chance.Between(0.6f, 1f));
        }
        return m_colorByChatUserId[name] = colour;
    }

    public void ReleaseColorForUser(NicknameWithTag name)
    {
        // A name without a colour changes nothing. Chance colours join the pool too.
        if (m_colorByChatUserId.Remove(name, out var colour))
            m_colorPool.Add(colour);
    }

    private static Colour FromHue(float hue, float saturation, float value)
    {
        return new(Part(5), Part(3), Part(1));

        float Part(int n)
        {
            // Hue 0, saturation 0.6 and value 1 make k 5, 3 and 1, which gives 1, 0.4 and 0.4.
            float k = (n + hue * 6) % 6;
            return value - value * saturation * Math.Clamp(Math.Min(k, 4 - k), 0, 1);
        }
    }
}
