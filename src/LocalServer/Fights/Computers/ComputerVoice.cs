using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What computer players say. It has chances of its own, so that fights go the same way whoever talks.</summary>
internal sealed class ComputerVoice(ulong seed)
{
    private const int GREETS = 60, ANSWERS = 50;

    private readonly FightThrows m_throws = new(seed);

    /// <summary>At the beginning of its first turn; null when it has nothing to say.</summary>
    public FastChatEntry? Greet() => m_throws.Below(100) < GREETS ? FastChatEntry.TEXT_1 : null;

    /// <summary>Greetings are always returned, the rest only now and then.</summary>
    public FastChatEntry? Answer(FastChatEntry heard)
    {
        if (heard == FastChatEntry.TEXT_1)
            return heard;
        if (m_throws.Below(100) >= ANSWERS)
            return null;
        if (heard >= FastChatEntry.EMOTE_1 && m_throws.Below(2) == 0)
            return heard;
        return FastChatEntry.TEXT_2 + m_throws.Below(FastChatEntry.EMOTE_4 - FastChatEntry.TEXT_1);
    }

    public TimeSpan TakeBreath() => TimeSpan.FromMilliseconds(1200 + m_throws.Below(1800));
}
