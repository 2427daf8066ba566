/*
 * Connects the console to the server's administration messages. The component creates an
 * AdminCommandFrame once there is a connection and disposes of it at its own end. The frame
 * registers commands in the console's Shell, at once if the console is open, else when it first
 * opens, and again with each ListAllCommandsEvent. What the commands find and what the server
 * answers is printed through GameConsoleUI.
 */
using System.Text;
using Corvane.Logging;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Consoles;

/// <summary>Fills the console beside it with commands, from its first opening on.</summary>
public sealed partial class GameConsoleCommandLoader : Component
{
    private AdminCommandFrame? m_frame;

    protected override void WhenStarted()
    {
        // Without a connection at this moment no frame is made, which is why WhenDestroyed allows
        // for null.
        if (ZepMain.Connection != null)
            m_frame = new(Get<GameConsoleUI>()!, ZepMain.Connection);
    }

    protected override void WhenDestroyed() => m_frame?.Dispose();

    /// <summary>Prints the server's answers, and offers what the server lets the player do.</summary>
    private sealed class AdminCommandFrame : ZepMessageFrame
    {
        private readonly GameConsoleUI m_consoleUI;

        public AdminCommandFrame(GameConsoleUI console, IStrell1LikeConnection connection) : base(connection)
        {
            m_consoleUI = console;
            WhenReceiveEnqueue<AdminExecuteEvent>(OnAdminExecuteEvent);
            WhenReceiveEnqueue<ListAllCommandsEvent>(OnListAllCommandsEvent);
            // OnOpen is raised only when the console changes from closed to open, so one that is
            // open already would not report it.
            if (console.Activated)
                RegisterCommands();
            else
                console.OnOpen += OnOpenConsole;
        }

        private void OnOpenConsole()
        {
            // Taken off at the first opening, so later ones don't build the list again.
            m_consoleUI.OnOpen -= OnOpenConsole;
            RegisterCommands();
        }

        private void RegisterCommands()
        {
            if (Strell1LikeConnection.Status != Status.Connected)
                return;
            var shell = m_consoleUI.Shell;
            // Has to come first: this method runs repeatedly, and registering a name twice throws.
            // The global commands, such as clear and exit, stay.
            shell.ClearRegisteredCommand();
            ZepAdminCommands.RegisterCommands(shell);
            ZepAdminCommands.RegisterAliases(shell);
            // Forced commands skip the question whether the player's profile allows them; they do
            // their work in this client.
            shell.RegisterCommand(new("quest/listAll", "Shows all existing quests"), _ => ListAllQuest(), force: true);
            shell.RegisterCommand(new("player/listCardXP", "Shows all evolutive card XP value"), _ => ListCardXP(), force: true);
            shell.RegisterCommand(new("debug/showLogs", "Display the logs console. (shortcut: alt+F2 or draw 2 circles)"), _ => ShowLogs(), force: true);
            shell.RegisterCommand(new("version", "Display the application number version."), _ => m_consoleUI.Log(BuildInfo.Version), force: true);
            // Has to follow the registration, since an action for an unknown name is dropped
            // silently. Watch then runs after the command's own action.
            shell.AddActionForCommand("games/watch", Watch);
        }

        private static void ShowLogs()
        {
            // Hidden reporters are included, but each one's setter still keeps it hidden unless
            // CanBeShown is true.
            foreach (var log in Scene.All<Reporter>(inactive: true))
                log.Activated = true;
        }

        private IEnumerator OnAdminExecuteEvent(AdminExecuteEvent message)
        {
            if (message.Success)
                m_consoleUI.Log(message.Info ?? "");
            else
                m_consoleUI.LogError(message.Info ?? "");
            yield break;
        }

        private IEnumerator OnListAllCommandsEvent(ListAllCommandsEvent message)
        {
            // The message serves only as a signal; what is allowed is read from the player's
            // profile during registration.
            RegisterCommands();
            yield break;
        }

        /// <summary>The server sends the fight; the client has to be there for it. A fight of his own nobody leaves like that: the server refuses.</summary>
        private static void Watch(ConsoleCommand command)
        {
            // "games/watch 12 false" gives the arguments "12" and "false" and goes on;
            // "games/watch 12" ends here with the error. With true nothing more happens in this
            // method.
            if (command.Arguments.Count < 2 || !bool.TryParse(command.Arguments[1], out bool isSecond))
                Log.Error("games/watch needs true or false as its second argument.");
            else if (!isSecond && MainStateMachine.Instance != null && !(MainStateMachine.Instance.CurrentState.Is(out FightState? fight) && !fight.IsSpectator))
                MainStateMachine.Instance.Goto<FightState>().IsSpectator = true;
        }

        private void ListAllQuest()
        {
            var text = new StringBuilder();
            foreach (var quest in ZepMain.QuestManager.GetQuests(static q => q.Data is { Disabled: false }))
            {
                string description = i18n.DisplayedDescription(quest.Id);
                // A quest without a displayed description is listed by its name.
                text.Append(CultureInfo.InvariantCulture, $"{quest.Id.Value}\t - {(description.Length > 0 ? description : quest.Name)}\n");
            }
            m_consoleUI.Log(text.ToString());
        }

        private void ListCardXP()
        {
            if (ZepMain.PlayerProfile is not { } player)
            {
                m_consoleUI.LogError("Cannot execute 'listCardXP': no data loaded");
                return;
            }
            var text = new StringBuilder();
            foreach (var card in GameSingleton.Instance.EvolutiveCardDictionary.GetEvolutiveCards().OrderBy(static c => c.Name, StringComparer.Ordinal))
            {
                // Null when the player has no entry for the card; the row then shows xp=0 and the
                // experience for level 1 as the next goal.
                var owned = player.GetEvolutiveCard(card.Id);
                text.Append(CultureInfo.InvariantCulture, $"{card.Id.Value}\t - {card.Name,-22} : xp={owned?.Xp ?? 0,-6} ")
                    .Append(CultureInfo.InvariantCulture, $"nextLvl={owned?.GetXpForNextLevel() ?? EvolutiveCardsHelper.GetXpForLevel(1),-6} max={EvolutiveCardsHelper.XP_AT_MAX_LEVEL,-6}\n");
            }
            m_consoleUI.Log(text.ToString());
        }
    }
}
