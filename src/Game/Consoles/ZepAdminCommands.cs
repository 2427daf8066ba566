/*
 * Offers the server's administration commands in a shell, without carrying out any of them here.
 * s_commands holds the name, help and arguments of each command, and RegisterCommands turns every
 * entry into a shell command with DistantExecution as its callback. That callback writes the line
 * to the server connection, so the table only decides what can be typed and how it is described,
 * while the effect lies with the server. RegisterAliases adds shorthands that feed whole lines
 * back into the shell, from where the table's commands take the same way to the server.
 */
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Consoles;

/// <summary>The commands that servers know. Each server says which of them it lets a player use, and runs them.</summary>
public static class ZepAdminCommands
{
    /// <summary>
    /// Number of blocks that player/tuto-done switches on. Blocks are counted from 0, so 12 stands
    /// for the ids 0 to 11; a higher number makes the alias run further tutoBlock lines, one for
    /// each id.
    /// </summary>
    private const int TUTORIAL_BLOCKS = 12;

    /// <summary>
    /// Ending shared by the duration arguments of quest/rewindStartDate and
    /// quest/rewindSuccessDate. It may hold a colon of its own because RegisterCommands cuts an
    /// argument at its first colon only: in 'duration:How much we rewind the start date. Should be:
    /// Xday; ...' the name is 'duration' and all the rest is description. The format is only shown
    /// to the player; nothing in this class checks a typed duration.
    /// </summary>
    private const string DURATION = "Should be: Xday; Yhour; Xweek; ... ";

    /// <summary>Each argument as its name, a colon and what it is.</summary>
    private static readonly (string Name, string Help, string[] Args)[] s_commands =
    [
        ("player/addZubel", "Add zubels (can be <0 to remove some zubel)", ["quantity:How much zubels we add to the current player's zubels."]),
        ("player/setZubel", "Set the number of zubels", ["value:How much zubels the player has now."]),
        ("player/addFragment", "Add fragments (can be <0 to remove some fragment)", ["quantity:How much fragments we add to the current player's fragments."]),
        ("player/setFragment", "Set the number of fragments", ["value:How much fragments the player has now."]),
        ("player/addWheelToken", "Add wheel tokens (can be <0 to remove some token)", ["quantity:How much wheel tokens we add to the current player's wheel tokens."]),
        ("player/setWheelToken", "Set the number of wheel tokens", ["value:How much wheel tokens the player has now."]),
        ("player/getWheelRunsCount", "Return the number of ellundic wheel runs", []),
        ("player/setWheelRuns", "Set the number of ellundic wheel runs", ["value:How often the wheel was run."]),
        ("player/customisation", "Donne une custo au joueur.", ["custoId:Customisation Id"]),
        ("player/customisationAll", "Donne toutes les customisations", []),
        ("player/unlockGod", "Unlock one or all gods", ["god:The god to unlock."]),
        ("player/giveAllCards", "Give all cards", []),
        ("player/cardXP", "Change xp of a card", ["cardId:UID of the evolutive card", "xp:new XP value"]),
        ("player/tutoStep", "Set the tutorial step (it does NOT give the rewards of the previous step)", ["step:God who will received the xp"]),
        ("player/tutoBlock", "Switch on/off the tutorial block", ["block:the blockId", "on:true to validate the tutorial block"]),
        ("player/disconnect", "Disconnect the client, with a given reason", ["reason:The reason of the disconnection, a SessionCloseReason"]),
        ("player/seasonRank", "Change your season level and ranking", ["level:Level (between 0 and 30)", "elo:elo score (only used at veteran level)"]),
        ("player/resetCompensations", "Show the compensations of the last card changes again", []),
        ("player/draftReset", "Reset l'état de draft d'un joueur", ["stepIndex:Etat souhaité pour le draft"]),
        ("player/draftCheat", "Set the wins and losses of the current draft", ["wins:Number of wins", "losses:Number of losses"]),

        ("quest/listCurrent", "List the current quests", []),
        ("quest/setValue", "Set the progress of a quest", ["questId:Id of the quest to modify", "value:The new value"]),
        ("quest/rewindStartDate", "", ["questId:Id of the quest to modify", $"duration:How much we rewind the start date. {DURATION}"]),
        ("quest/rewindSuccessDate", "", ["questId:Id of the quest to modify", $"duration:How much we rewind the success date. {DURATION}"]),
        ("quest/replaceQuest", "",
            ["questId:Id of the quest to remove. (Use 'listCurrent' to know the valid ids)", "newQuestId:Id of the new quest to modify. (Use 'listAll' to know the valid ids)"]),
        ("quest/remove", "Remove the quest. The command 'restart' reset the quest, and let it running, whereas the 'remove' command remove the quest (== you never had this quest)",
            ["questId:Id of the quest to remove"]),
        ("quest/restart", "Start a quest (or restart if already running = set the value to initial value, mark as running)", ["questId:Id of the quest to start"]),
        ("quest/removeAll", "", []),

        ("server/lockInfo", "Tell whether connections are locked", []),
        ("server/lock", "Lock connections to admins only", ["secretAnswer:How much is 7 x 8?"]),
        ("server/close", "Launch a countodwn to stop the server", ["delayInMinutes:Number of minutes before closing", "secretAnswer:How much is 6 x 9?"]),
        ("server/unlock", "Unlock connections (admins and non admins can connect)", ["secretAnswer:How much is 4 x 7?"]),
        ("server/notification", "Send notification to all clients", ["frText:Texte français", "enText:Texte anglais", "level:Niveau du message (alert|info)"]),
        ("server/stats", "Show how busy the server is", []),
        ("server/changeSeason", "Change the current version of the server", ["newSeason:Id of the new season. If not set : Current + 1"]),

        ("games/watch", "Run spectator mode", ["name:name of the target to watch", "second:is the second player of the match"]),
        ("games/allowSpectator", "Allow or forbid to watch games", ["allow:true to allow spectators"]),
        ("games/runAiFight", "launch a game between 2 AI", ["firstGod:name or ordinal of the first god", "secondGod:name or ordinal of the second god"]),
        ("games/runMultipleAiFights", "launch several games between 2 AI", ["firstGod:name or ordinal of the first god", "secondGod:name or ordinal of the second god", "count:"]),
        ("games/clearAiFightsStats", "Forget the results of the games between AI", []),
        ("games/aiFightsStats", "Show the results of the games between AI", []),
        ("games/debugParam", "set a parameter to debug          example: 'ai on', 'ai off'", ["name:param name", "value:param value"]),

        ("draft/info", "Show when the draft is open", []),
        ("draft/addOpening", "Add an opening interval to the draft",
        [
            "fromDay:Number of the day: 1 = Monday, 0 or 7 = Sunday", "fromTime:Time of start. Format: HH:MM. In UTC !!!!!",
            "toDay:Number of the day: 1 = Monday, 0 or 7 = Sunday", "toTime:Time of start. Format: HH:MM. In UTC !!!!!",
        ]),
        ("draft/removeOpening", "Removes an opening time, from his index, as display in draft/info", ["index:"]),
        ("draft/resetOpeningsToEmpty", "Remove all opening times", []),
        ("draft/resetOpeningsToDefault", "Take the usual opening times", []),
        ("draft/resetOpeningsToCurrent", "Take the opening times that are in use", []),
        ("draft/applyOpenings", "Use the changed opening times", []),

        ("tournaments/create", "Creates a tournament",
        [
            "name:The tournament name, will be displayed to the players",
            "startTime:Tournament start time (not automatic, only informative). Standard timestamp format. In UTC !!!!!",
        ]),
        ("tournaments/list", "Lists all the tournaments", []),
        ("tournaments/info", "Shows a tournament", ["tournamentId:The tournament id"]),
        ("tournaments/registerParticipant", "Registers a participant", ["tournamentId:The tournament id", "nicknameWithTag:the player nickname (from corvane account)"]),
        ("tournaments/unregisterParticipant", "Unregisters a participant", ["tournamentId:The tournament id", "nicknameWithTag:the player nickname (from corvane account)"]),
        ("tournaments/changeTournamentStatus", "Changes a tournament status",
            ["tournamentId:The tournament id", "status:changes the state of a tournament (Registration|InPlay|Finished|Deleted)"]),
        ("tournaments/changeParticipantStatus", "Changes a participant status",
        [
            "tournamentId:The tournament id", "nicknameWithTag:the player nickname (from corvane account)",
            "status:changes the state of a participant (Registration|Ready|InPlay|Eliminated)",
        ]),
        ("tournaments/listParticipants", "Lists all the tournament participants ", ["tournamentId:The tournament id"]),
        ("tournaments/listMatches", "Lists all the tournament matchs", ["tournamentId:The tournament id"]),
        ("tournaments/listMatchesOfPlayer", "Lists all the tournament matchs of a player", ["tournamentId:The tournament id", "nicknameWithTag:lists the matches of a player"]),

        ("event/xpMultiplier", "Switch on/off the double xp", ["on:true to active multiplier, false to not", "multiplier:the multiplier"]),
        ("event/zubelMultiplier", "Switch on/off the zubel multiplier earnd in fight", ["on:true to active multiplier, false to not", "multiplier:the multiplier"]),
        ("event/tokenMultiplier", "Switch on/off the token multiplier", ["on:true to active multiplier, false to not", "multiplier:the multiplier"]),
    ];

    /// <summary>
    /// Read from the table in its order, and evaluated anew on each enumeration. The names carry
    /// their group, as in 'quest/remove', and are given whatever the player's rights are. The
    /// aliases 'godmode' and 'player/tuto-done' are not among them, because they are registered
    /// directly and have no entry in s_commands.
    /// </summary>
    public static IEnumerable<string> Names => s_commands.Select(static c => c.Name);

    /// <summary>Registers those that the server lets the player use.</summary>
    public static void RegisterCommands(Shell shell)
    {
        // Hands every entry to the shell, with no test of rights in this loop. Each argument is
        // cut at its first colon: 'fromTime:Time of start. Format: HH:MM. In UTC !!!!!' gives the
        // name 'fromTime' and keeps the colons of the format in the description, and 'index:'
        // gives an empty description. An argument without a colon would make IndexOf return -1 and
        // the slice throw, which would end the loop and leave the later commands unregistered. The
        // name goes to the server unchanged, so renaming an entry changes what is sent.
        foreach (var (name, help, args) in s_commands)
            shell.RegisterCommand(new(name, help, [.. args.Select(static a => new ArgsDescr(a[..a.IndexOf(':')], a[(a.IndexOf(':') + 1)..]))]), DistantExecution);
    }

    /// <summary>Commands that type others.</summary>
    public static void RegisterAliases(Shell shell)
    {
        Register("godmode", "Unlock all gods, all cards, all cardbacks, give 1M zubels",
            "player/addZubel 10000000", "player/giveAllCards", "player/unlockGod all", "player/addCardback all");
        // Gives 13 lines: first 'player/tutoStep 14', then 'player/tutoBlock 0 true' up to
        // 'player/tutoBlock 11 true'. The arguments stand in the order of the table's entry, block
        // before on, since they are sent by position and without their names.
        Register("player/tuto-done", "Terminate tutorial",
            ["player/tutoStep 14", .. Enumerable.Range(0, TUTORIAL_BLOCKS).Select(static block => $"player/tutoBlock {block} true")]);

        // Registers a command without argument descriptions, whose callback ignores what it is
        // given, so words typed after an alias don't reach its lines. The closure keeps the lines,
        // and they go to the shell only when the alias is run; registering sends nothing.
        void Register(string name, string help, params string[] lines) => shell.RegisterCommand(new(name, help), _ =>
        {
            // Runs the lines one by one in the given order, each as if it had been typed. The loop
            // looks at no result, so it doesn't stop because the server refused a line. Each line
            // that names a command of the table becomes a message of its own; if the connection
            // goes halfway, the earlier lines have been sent and the later ones are dropped.
            foreach (string line in lines)
                shell.Execute(line);
        });
    }

    /// <summary>Has the server run a line as it was typed.</summary>
    private static void DistantExecution(ConsoleCommand command)
    {
        // Without a connection the command is dropped, and nothing is reported here. Otherwise
        // name and arguments become one string again: 'player/cardXP' with the arguments '12' and
        // '500' is sent as 'player/cardXP 12 500', and a command without arguments keeps a blank
        // at its end. The arguments are neither counted nor checked against the table before, and
        // no answer is awaited.
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new AdminExecuteCmd { Input = $"{command.Name} {string.Join(' ', command.Arguments)}" }, ZepServerConnection.ADMIN_SERVICE_ID);
    }
}
