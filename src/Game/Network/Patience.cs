namespace Corvane.ZEP.Network;

/// <summary>
/// How many seconds the game waits for the server. Whoever gives up before a silent link is noticed tells the player that something has failed
/// which may still come; afterwards the next link's account tells what became of it.
/// </summary>
public static class Patience
{
    public const float PINGS_DELAY = 3;

    /// <summary>So many pings in a row without a sign of life mean that nobody is there any more.</summary>
    public const int PINGS = 4;

    /// <summary>For the answer to whatever a page has asked.</summary>
    public const float ANSWER = (PINGS + 1) * PINGS_DELAY + 5;

    /// <summary>For an answer without which the player has to sign in or to look for a fight again.</summary>
    public const float WAY_IN = 30;

    /// <summary>There is no session: nobody answers, and what is written is lost.</summary>
    public static bool IsLinkLost => ZepMain.Connection is var link && link != null && (link.Status != Status.Connected || link.IsReconnecting);

    /// <summary>
    /// Waits for an answer, and calls when none comes. Without a link nobody can know anything, so that doesn't count. Whoever hears the answer
    /// elsewhere stops it.
    /// </summary>
    public static IEnumerator Wait(Action? onMissing, Func<bool>? isAnswered = null, float seconds = ANSWER)
    {
        float left = seconds;
        while (isAnswered?.Invoke() != true)
        {
            if (left <= 0)
            {
                onMissing?.Invoke();
                yield break;
            }
            yield return null;
            left = IsLinkLost ? seconds : left - Clock.DeltaUnscaled;
        }
    }
}
