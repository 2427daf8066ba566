/*
 * Reads a catalogue of the launcher and games, then one text file per game and language, and turns
 * an application's id and an activity's key into words for the player. Initialize is a routine: it
 * publishes Instance first, lets Read fill it, and sets IsLoaded last. Lookups may come earlier
 * and then find less. Describe is the way in for a whole occupation; it joins what
 * GetApplicationName and GetActivityText find.
 */
using System.Text.Json;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Chats;

/// <summary>What friends may be doing, in this game and in others that share the chat: names and texts, read once a run.</summary>
public sealed class GameActivities
{
    private const long OK = 200, NOT_FOUND = 404;

    // The chat waits for them.
    private const int TIME_OUT = 10;

    /// <summary>
    /// Only for the catalogue. The text files are read without it, but their keys are dictionary
    /// keys and stay as written.
    /// </summary>
    private static readonly JsonSerializerOptions s_json = new() { PropertyNameCaseInsensitive = true };

    /// <summary>
    /// If an id occurs twice in the catalogue, the later game replaces the earlier.
    /// </summary>
    private readonly Dictionary<int, GameActivityDescriptor> m_gamesById = [];

    public sealed record LauncherDescriptor(string Name, int Id);

    /// <summary>A game and the texts of its activities.</summary>
    public sealed record GameActivityDescriptor(string Name, int Id, string[] Languages, string Fallback, string BasePath)
    {
        /// <summary>
        /// Language, then key, then text. A language is missing until its file has been read, and
        /// stays so if that fails.
        /// </summary>
        private readonly Dictionary<string, Dictionary<string, string>> m_activitiesPerLanguage = [];

        public string GetText(string key, string language)
        {
            // The fallback is chosen by language, not by key: with "de" unread and Fallback "en",
            // all texts come from "en".
            var texts = m_activitiesPerLanguage.GetValueOrDefault(language) ?? m_activitiesPerLanguage.GetValueOrDefault(Fallback);
            if (texts != null && texts.TryGetValue(key, out string? text))
                return text;
            EngineLog.Warning($"No text found for key {key} in language {language} neither in fall back {Fallback}");
            return "";
        }

        /// <summary>All languages, since the player may change his at any time.</summary>
        internal IEnumerable<IEnumerator> Init() => Languages.Select(language =>
        {
            // Joined without a separator, so BasePath has to end with its own: "texts/" and "en"
            // give "texts/en.json".
            string address = $"{BasePath}{language}.json";
            return TextWebRequest.ReadFile(address, status =>
            {
                if (status != OK)
                    EngineLog.Warning($"Cannot reach game activity for language {language} at : {address.Split('?')[0]} (error:{status})");
            }, text =>
            {
                m_activitiesPerLanguage[language] = JsonSerializer.Deserialize<Dictionary<string, string>>(text) ?? [];
                return Nothing();
            }, timeOutSecond: TIME_OUT);
        });
    }

    private sealed record Catalogue(LauncherDescriptor? Launcher, GameActivityDescriptor[]? Games);

    /// <summary>Null before the chat begins; empty when nothing could be read.</summary>
    public static GameActivities? Instance { get; private set; }

    /// <summary>
    /// Says that the attempt is over, not that it succeeded: it also becomes true without an
    /// address.
    /// </summary>
    public bool IsLoaded { get; private set; }

    public LauncherDescriptor? Launcher { get; private set; }

    /// <summary>
    /// The culture de-DE gives "de", which has to match an entry of Languages. Without a game or a
    /// language it is "en".
    /// </summary>
    private static string Language => (GameSingleton.HasInstance ? GameSingleton.Instance.Language?.Culture : null)?.TwoLetterISOLanguageName ?? "en";

    public static IEnumerator Initialize()
    {
        // The local variable keeps this run on its own object, even if Reset clears Instance
        // meanwhile.
        var activities = Instance = new();
        if (GameSingleton.GetUrl(TessarkUrls.UserActivitiesUrl) is { Length: > 0 } address)
        {
            yield return Routine.Safe(TextWebRequest.ReadFile(address, status =>
            {
                // What follows the '?' of the address is kept out of the log.
                if (status != OK)
                    EngineLog.Error($"Impossible to reach game activity descriptor{(status == NOT_FOUND ? " (file not found)" : "")} at : {address.Split('?')[0]}");
            }, activities.Read, timeOutSecond: TIME_OUT));
        }
        activities.IsLoaded = true;
    }

    /// <summary>The activity and its application in the player's language; null when nothing is known of the application.</summary>
    public static string? Describe(ChatOccupation occupation)
    {
        string name = Instance?.GetApplicationName(occupation.AppId) ?? "";
        if (string.IsNullOrWhiteSpace(name))
            return null;
        // Instance can't be null here, since a name was found in it. "Fighting" in "Chess" becomes
        // "Fighting (Chess)"; without a text only "Chess" is left.
        string text = Instance!.GetActivityText(occupation.AppId, occupation.Occupation);
        return text.Length == 0 ? name : $"{text} ({name})";
    }

    public bool IsGame(int applicationId) => m_gamesById.ContainsKey(applicationId);

    public string GetApplicationName(int applicationId)
        => Launcher?.Id == applicationId ? Launcher.Name : m_gamesById.GetValueOrDefault(applicationId)?.Name ?? "";

    public string GetActivityText(int applicationId, string key)
    {
        // The launcher has no activity texts, so this is no reason for a warning.
        if (Launcher?.Id == applicationId)
            return "";
        if (m_gamesById.TryGetValue(applicationId, out var game))
            return game.GetText(key, Language);
        EngineLog.Warning($"Activity requested for app {applicationId.ToString(CultureInfo.InvariantCulture)} but no GameActivityDescriptor present");
        return "";
    }

    internal static void Reset() => Instance = null;

    private static IEnumerator Nothing()
    {
        // Makes this an empty routine, for a reader that has to return one but has nothing more to
        // wait for.
        yield break;
    }

    /// <summary>
    /// Ends when every text file has been tried. ToList starts all the readings before the first is
    /// waited for; without it the lazy query would start each only after the one before.
    /// </summary>
    private IEnumerator Read(string text)
    {
        var catalogue = JsonSerializer.Deserialize<Catalogue>(text, s_json);
        Launcher = catalogue?.Launcher;
        // Stored before their texts are read, so names can be looked up already. A catalogue
        // without games leaves the dictionary empty.
        foreach (var game in catalogue?.Games ?? [])
            m_gamesById[game.Id] = game;
        // At the same time: there may be many, and friends are shown only then.
        foreach (var reading in m_gamesById.Values.SelectMany(static g => g.Init()).Select(static r => GameSingleton.Instance.Run(r)).ToList())
            yield return reading;
    }
}
