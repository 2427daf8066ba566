namespace Corvane.ZEP.Core.Texts;

/// <summary>What the player reads while he waits. No tip comes again before he has seen all; those that a beginner needs come first.</summary>
public static class Tips
{
    private const int BASIC = 5;

    private static readonly Queue<i18nTextKey> s_next = [];

    public static i18nTextKey Next()
    {
        if (s_next.Count == 0)
        {
            foreach (var tip in LanguageConstants.GetTipsKeys().Chunk(BASIC).SelectMany(static part => part.Shuffle(Chance.Between)))
                s_next.Enqueue(tip);
        }
        return s_next.Dequeue();
    }
}
