namespace Corvane.ZEP.Network;

/// <summary>Downloads texts, frame by frame.</summary>
public static class TextWebRequest
{
    /// <summary>The server did not answer at all.</summary>
    public const long NO_ANSWER = 503;

    /// <summary>Nothing came for too long.</summary>
    public const long TIMED_OUT = 408;

    private const long OK = 200;

    // These are addresses, versions and lists; anything longer is a mistake or an attack.
    private const long LONGEST_TEXT = 1_000_000;

    /// <summary>Downloads a text and then runs what is to be done with it, which a failure there only ends.</summary>
    /// <param name="onRequestDone">Told the status in every case.</param>
    /// <param name="urlParameters">Whole items of the query, written as they are.</param>
    /// <param name="timeOutSecond">The longest time without a new byte; <see cref="int.MaxValue"/> for any.</param>
    public static IEnumerator ReadFile(string url, Action<long>? onRequestDone, Func<string, IEnumerator> onSuccess,
        IReadOnlyList<string>? urlParameters = null, int timeOutSecond = int.MaxValue)
    {
        string address = AddParameters(url, urlParameters);
        using var download = Http.Http.Begin(new() { Address = address, Timeout = TimeSpan.Zero, LongestAnswer = LONGEST_TEXT, Redirects = true });
        long received = 0;
        double lastByte = Clock.Now;
        while (!download.Done && Clock.Now - lastByte <= timeOutSecond)
        {
            yield return null;
            if (download.Received == received)
                continue;
            received = download.Received;
            lastByte = Clock.Now;
        }
        long status = !download.Done ? TIMED_OUT : download.Status == 0 ? NO_ANSWER : download.Status;
        onRequestDone?.Invoke(status);
        if (status == OK)
            yield return Routine.Safe(onSuccess(download.Text));
        else
        {
            string? error = download.Done ? download.Error : "timeout";
            EngineLog.Warning($"error downloading file='{url.Split('?')[0]}' responseCode={download.Status} error:{error}");
        }
    }

    /// <summary>Adds the parameters and the time, so that no cache answers.</summary>
    public static string AddParameters(string url, IReadOnlyList<string>? urlParameters)
    {
        string parameters = string.Concat((urlParameters ?? []).Select(static p => p + "&"));
        return url + (url.Contains('?') ? "&" : "?") + UrlNoCache(parameters);
    }

    public static string UrlNoCache(string text) => text + "t=" + Clock.UtcNow.ToFileTimeUtc().ToString(CultureInfo.InvariantCulture);
}
