using System.Collections;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using FriendInvite;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Game.Tests;

/// <summary>
/// Takes the local server's habits away, on which nobody may rely. It then has names of its own for the board's halves, leaves out whatever may be
/// missing, tells who comes back nothing that he has heard, introduces friends before it tells of the friendship, and writes names as their owners do.
/// </summary>
internal sealed class StrangeServer
{
    // Numbers of players and cells: here 0 says something.
    private static readonly HashSet<string> s_needed = ["winnerPlayer", "looserPlayer", "playerTurnIndex", "rowIndex", "columnIndex"];

    private static readonly HashSet<string> s_spare = ["cardBack", "ranking", "timeLeft", "turnTime"];

    private readonly ServerHost m_server;

    // Of the current fight.
    private readonly HashSet<MulliganDoneByOpponentEvent> m_hands = [];

    private StrangeServer(ServerHost server) => m_server = server;

    public static void Make(ServerHost server) => server.Misbehaviour.Stranger = new StrangeServer(server).Say;

    private IEnumerable<Said> Say(IMessage message)
    {
        Change(message);
        if (message is GameStartedEvent)
            m_hands.Clear();
        return message switch
        {
            MulliganDoneByOpponentEvent hand when !m_hands.Add(new() { PlayerIndex = hand.PlayerIndex, FinalCardsIds = { hand.FinalCardsIds } }) => [],
            FriendInviteDeletedEvt => [new(message, 0)],
            _ => [new(message)],
        };
    }

    private void Change(IMessage message)
    {
        switch (message)
        {
            case GameEventData or TournamentInfo:
                return; // all that they hold is needed
            case GameStartedEvent start:
                start.BackgroundName = "Plage";
                foreach (var player in start.Players)
                    player.BoardName = $"Half {player.Index}";
                break;
            case ReconnectionStateInfoEvent { State: ReconnectionStateInfoEvent.Types.PhaseState.MulliganState } state
                when m_hands.FirstOrDefault(h => !state.OwnHand.Any(c => h.FinalCardsIds.Contains(c.Id))) is { } rival:
                state.OpponentHand.Add(rival.FinalCardsIds);
                state.Piles[rival.PlayerIndex] -= rival.FinalCardsIds.Count;
                break;
            case NicknameWithTag name when m_server.Accounts.FindByNickname(name.Nickname) is { } owner:
                (name.Nickname, name.Tag) = (owner.Nickname, owner.Tag);
                break;
        }
        foreach (var field in message.Descriptor.Fields.InDeclarationOrder().Where(static f => f.FieldType == FieldType.Message))
        {
            object? value = field.Accessor.GetValue(message);
            if (value is IMessage inner)
            {
                Change(inner);
                if (inner.CalculateSize() == 0 && field.ContainingOneof == null)
                    field.Accessor.Clear(message);
            }
            else if (value is IList several)
                several.OfType<IMessage>().ToList().ForEach(Change);
            else if (s_spare.Contains(field.Name) || (value is 0 or 0u or 0L or 0UL or false or "" && !s_needed.Contains(field.Name)))
                field.Accessor.Clear(message);
        }
    }
}
