/*
 * Answers administrators' commands about the server, the draft and the cup, mostly by handing them
 * to commands that other services have registered. Register keeps the GameHandlers, and Run looks
 * a command up there only when it is needed, so the order in which services register doesn't
 * matter. Commands in s_senseless are registered too, but only throw their reason. Draft commands
 * write the stored run first and then call the handler of GetDraftStateCmd, so that the client
 * hears of the new state.
 */
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The administrators' commands that are about the server itself, and those of large servers that make no sense on this one: they say why.</summary>
public sealed class OperatorService(Realm realm) : IGameService
{
    /// <summary>
    /// Each reason serves all the names beside it; a name listed here must not get a working
    /// handler in Register as well.
    /// </summary>
    private static readonly (string Reason, string[] Names)[] s_senseless =
    [
        ("This server belongs to the game on this machine, and ends with it.", ["server/lock", "server/unlock", "server/close"]),
        ("Quests keep no dates here. 'quest/restart' begins one anew.", ["quest/rewindStartDate", "quest/rewindSuccessDate"]),
        ("Each player says in his options who may watch.", ["games/allowSpectator"]),
        ("The draft has no hours here: 'draft/resetOpeningsToEmpty' closes it, 'draft/resetOpeningsToDefault' opens it.",
            ["draft/addOpening", "draft/removeOpening", "draft/resetOpeningsToCurrent", "draft/applyOpenings"]),
        ("The cup invites its participants and pairs them by itself.",
            ["tournaments/registerParticipant", "tournaments/unregisterParticipant", "tournaments/changeParticipantStatus", "tournaments/listMatches", "tournaments/listMatchesOfPlayer"]),
        ("Nothing is multiplied here: use 'player/addZubel' and its like.", ["event/xpMultiplier", "event/zubelMultiplier", "event/tokenMultiplier"]),
    ];

    /// <summary>
    /// Null until Register has run; Run and the draft commands rely on it.
    /// </summary>
    private GameHandlers m_handlers = null!;

    public void Register(GameHandlers handlers)
    {
        m_handlers = handlers;
        foreach (var (reason, names) in s_senseless)
        {
            foreach (string name in names)
                handlers.Command(name, (_, _) => throw new ArgumentException(reason));
        }
        handlers.Command("server/lockInfo", static (_, _) => "Connections are open.");
        handlers.Command("server/stats", (_, _) => $"{realm.Online.Count} players: {string.Join(", ", realm.Online.Select(static c => c.Account.Nickname))}");
        handlers.Command("server/notification", Notify);
        // Without arguments this ends the caller's own season; with any argument it is refused.
        handlers.Command("server/changeSeason", (client, args) => args.Length == 0 ? Run(client, "season/end")
            : throw new ArgumentException("Seasons follow the calendar here. Without a number, your own ends now."));
        handlers.Command("player/resetCompensations", (client, _) =>
        {
            // Both records go back to their first state, and nothing is sent to the client now.
            realm.Store.Save(client.Account, new VersionModificationEvent { LastSeenVersionId = 0 });
            realm.Store.Keep(client.Account, new FirstVersion());
            return "They come with the next sign-in.";
        });
        handlers.Command("player/draftReset", ResetDraft);
        handlers.Command("player/draftCheat", SetDraft);
        handlers.Command("draft/resetOpeningsToEmpty", (client, _) => Run(client, "draft/close"));
        handlers.Command("draft/resetOpeningsToDefault", (client, _) => Run(client, "draft/open"));
        // A finished cup doesn't count as one here, because FindCup passes only the stages
        // Registration and Play, so a new one can follow it.
        handlers.Command("tournaments/create", (client, _) => FindCup(client) == null ? Run(client, "tournament/next") : throw new ArgumentException("There is a cup already."));
        handlers.Command("tournaments/list", (client, _) => FindCup(client) is { } cup ? Describe(cup) : "No cup.");
        handlers.Command("tournaments/info", (client, args) => Describe(FindCup(client, args[0])));
        handlers.Command("tournaments/listParticipants", (client, args) => string.Join("\n", FindCup(client, args[0]).Residents.Select(static r => Residents.NameOf(r).Nickname)));
        handlers.Command("tournaments/changeTournamentStatus", (client, args) =>
        {
            var cup = FindCup(client, args[0]);
            // Only the next stage can be asked for, spelled exactly: "InPlay" during Registration
            // moves the cup on, while "Finished" at that stage is refused.
            return (cup.Stage, args[1]) is (CupStage.Registration, "InPlay") or (CupStage.Play, "Finished") ? Run(client, "tournament/next")
                : throw new ArgumentException("A cup goes from Registration to InPlay, and then to Finished.");
        });
    }

    private string Run(Client client, string command, params string[] args) => m_handlers.Commands[command](client, args);

    private string Notify(Client client, string[] args)
    {
        // The level is checked before the loop, so a wrong one reaches nobody.
        var level = args[2] switch
        {
            "alert" => ServiceMessage.Types.MessageType.Alert,
            "info" => ServiceMessage.Types.MessageType.Info,
            _ => throw new ArgumentException("The level is alert or info."),
        };
        foreach (var one in realm.Online)
            one.Send(new ServiceMessage { TextFr = args[0], TextEn = args[1], MessageType = level });
        return $"Sent to {realm.Online.Count} players.";
    }

    private string ResetDraft(Client client, string[] args)
    {
        if (args[0] != "0")
            throw new ArgumentException("Only 0, the entrance, can be reached like this.");
        // A fresh run replaces the old one, and only the mark that the introduction was seen is
        // carried over.
        realm.Store.Keep(client.Account, new DraftRun { HasSeenIntroduction = realm.Store.Recall<DraftRun>(client.Account).HasSeenIntroduction });
        // Calls the handler that the client's own request would reach. It has to follow Keep, or
        // the client would be shown the old run.
        m_handlers.Find(typeof(GetDraftStateCmd))!(client, new GetDraftStateCmd());
        return "The player stands at the entrance.";
    }

    private string SetDraft(Client client, string[] args)
    {
        // Losses are booked last, so the run before its last fight has one fight fewer and, if
        // there are any, one loss fewer. 3 wins and 2 losses are tested as IsOver(4, 1), 3 and 0
        // as IsOver(2, 0). With 0 and 0 there is no last fight to test, and the run is merely
        // emptied.
        var (wins, losses) = (int.Parse(args[0], System.Globalization.CultureInfo.InvariantCulture), int.Parse(args[1], System.Globalization.CultureInfo.InvariantCulture));
        var run = realm.Store.Recall<DraftRun>(client.Account);
        // Its last fight may be the one that ends it.
        if (wins < 0 || losses < 0 || (wins + losses > 0 && DraftRules.IsOver(wins + losses - 1, Math.Max(0, losses - 1))))
            throw new ArgumentException("No draft goes on for so long.");
        if (run.Step != DraftStep.ReadyToFight)
            throw new ArgumentException("The player has no finished deck in the draft.");
        run.Fights.Clear();
        run.Tokens = 0;
        // Kept before the loop, because "draft/fight" is given only the client and a result, not
        // this run.
        realm.Store.Keep(client.Account, run);
        // Wins come first: 3 and 2 give won, won, won, lost, lost. The check above counts on this
        // order.
        for (int i = 0; i < wins + losses; i++)
            Run(client, "draft/fight", i < wins ? "won" : "lost");
        m_handlers.Find(typeof(GetDraftStateCmd))!(client, new GetDraftStateCmd());
        return $"{wins} wins, {losses} losses.";
    }

    private CupLog? FindCup(Client client) => realm.Store.Recall<CupLog>(client.Account) is { Stage: CupStage.Registration or CupStage.Play } cup ? cup : null;

    /// <summary>
    /// Never gives null: a wrong id and a missing cup end in the same exception, so callers can use
    /// the result at once.
    /// </summary>
    private CupLog FindCup(Client client, string id)
        => FindCup(client) is { } cup && string.Equals($"{cup.Id}", id, StringComparison.OrdinalIgnoreCase) ? cup : throw new ArgumentException($"There is no tournament {id}.");

    /// <summary>
    /// Left doesn't count the player himself, who is added unless he is out: 7 in Left and a player
    /// still in make 8.
    /// </summary>
    private static string Describe(CupLog cup) => $"{cup.Id}: Saturday Cup, {cup.Stage}, {cup.Left.Count + (cup.IsOut ? 0 : 1)} players left";
}
