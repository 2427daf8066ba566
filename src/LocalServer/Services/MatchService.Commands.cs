/*
 * Registers the "games/" console commands with which fights are watched, debugged and simulated.
 * Watching and debugging go through Do, like the commands of the game itself, so that the alarm is
 * set again afterwards. Simulated fights run to their end within the command and only add to the
 * tally in m_results, which all callers share and which is held in memory alone.
 */
using System.Globalization;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;

namespace Corvane.ZEP.LocalServer.Services;

// What administrators may do to fights.
public sealed partial class MatchService
{
    // The server does nothing else meanwhile.
    private const int MOST_FIGHTS = 20;

    /// <summary>
    /// The key is the whole result line, such as "A - B: A wins", so A against B and B against A
    /// are counted apart. Sorting keeps the lines of one pairing together.
    /// </summary>
    private readonly SortedDictionary<string, int> m_results = new(StringComparer.Ordinal);

    private string Results => m_results.Count == 0 ? "No fights yet." : string.Join("\n", m_results.Select(static r => $"{r.Key}: {r.Value}"));

    private void RegisterCommands(GameHandlers handlers)
    {
        handlers.Command("games/watch", Watch);
        handlers.Command("games/debugParam", (client, args) =>
        {
            // The client's console knows none of the commands that only this server has.
            if (handlers.Commands.TryGetValue(args[0], out var own))
                return own(client, args[1..]);
            string answer = "";
            // Do takes an action without a result, so the answer comes out through the captured
            // variable.
            Do(() => answer = m_fights.Debug(KeyOf(client), args[0], args[1]));
            return answer;
        });
        handlers.Command("games/runAiFight", (_, args) => RunFights(args[0], args[1], 1));
        handlers.Command("games/runMultipleAiFights", (_, args) => RunFights(args[0], args[1], int.Parse(args[2], CultureInfo.InvariantCulture)));
        handlers.Command("games/aiFightsStats", (_, _) => Results);
        handlers.Command("games/clearAiFightsStats", (_, _) =>
        {
            m_results.Clear();
            return Results;
        });
    }

    /// <summary>The client is on its way to the fight already; whom it may not see, it is told as always.</summary>
    private string Watch(Client client, string[] args)
    {
        bool isSecond = bool.Parse(args[1]);
        if (m_fights.IsBusy(KeyOf(client)))
            throw new ArgumentException("You have a fight of your own.");
        // The second player can only be added to a watch that is already going on.
        if (isSecond && !m_fights.IsWatching(KeyOf(client)))
            throw new ArgumentException("Watch the first player before, with 'false'.");
        Do(() => m_fights.Receive(KeyOf(client), new WatchGameRequestCmd { Nickname = FindName(args[0]), SecondPlayer = isSecond }));
        return $"Asked {args[0]}.";
    }

    /// <summary>Somebody by name, with or without "#" and a tag.</summary>
    private NicknameWithTag FindName(string text)
    {
        string[] parts = text.Split('#');
        // "Ann#12" gives "Ann" and "12". Without "#" the tag stays empty and fits any player
        // online of that name.
        string tag = parts.Length > 1 ? parts[1] : "";
        if (Residents.Find(parts[0], tag) is { } resident)
            return Residents.NameOf(resident);
        var found = m_realm.Online.FirstOrDefault(c => string.Equals(c.Account.Nickname, parts[0], StringComparison.OrdinalIgnoreCase) && (tag.Length == 0 || tag == c.Account.Tag));
        // When nobody is found, the name goes on as typed, and the fights deal with it as with any
        // unknown name.
        return new() { Nickname = found?.Account.Nickname ?? parts[0], Tag = found?.Account.Tag ?? tag };
    }

    private string RunFights(string first, string second, int count)
    {
        var (one, other) = (CommandService.FindGod(first), CommandService.FindGod(second));
        if (count is < 1 or > MOST_FIGHTS)
            throw new ArgumentException($"From 1 to {MOST_FIGHTS} fights at a time.");
        for (int i = 0; i < count; i++)
        {
            // Simulate gives null when neither side wins, which is counted as "nobody wins".
            string result = $"{one} - {other}: {m_fights.Simulate(one, other)?.ToString() ?? "nobody"} wins";
            m_results[result] = m_results.GetValueOrDefault(result) + 1;
        }
        // The answer is the whole tally, with the fights of earlier calls.
        return Results;
    }
}
