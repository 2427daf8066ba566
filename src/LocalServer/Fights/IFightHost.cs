using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What fights want of the server around them. Players are named by a key of the host's choice.</summary>
public interface IFightHost
{
    /// <summary>Passes a message on to a player, or drops it when he has no link.</summary>
    void Send(string player, IMessage message);

    /// <summary>The profile and the deck with which a player enters; null when he may not enter such a fight.</summary>
    FightEntrant? FindEntrant(string player, CreateGameCmd request);

    /// <summary>An opponent of the computer's made for this fight; null for one with any of the preset decks.</summary>
    FightEntrant? FindOpponent(string player, CreateGameCmd request) => null;

    /// <summary>Books the end of a fight for a player and gives the messages that tell him of it, each with what announces it.</summary>
    IReadOnlyList<(ResultHandlerType Announced, IMessage Message)> Finish(string player, FightOutcome outcome) => [];
}

/// <summary>How a fight ended for one player.</summary>
/// <param name="Turns">How many turns he had.</param>
/// <param name="OwnRelicsLost">True and false ones.</param>
public sealed record FightOutcome(GameType Type, Result Result, bool HasWon, Reason Reason, int Turns, int OwnRelicsLost,
    int RelicsDestroyed);
