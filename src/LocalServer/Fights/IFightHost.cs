using com.corvane.zep.data;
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
    FightEntrant? FindOpponent(FightEntrant player, CreateGameCmd request) => null;

    /// <summary>After that long without another player, the computer takes the place of one; null for the usual time.</summary>
    TimeSpan? SearchTime => null;

    /// <summary>How others know a player.</summary>
    NicknameWithTag NameOf(string player) => new();

    /// <summary>Two computer players, one of them of this name, for somebody who wants to watch him; null when there is no such one.</summary>
    (FightEntrant One, FightEntrant Other)? FindShow(string watcher, NicknameWithTag name) => null;

    /// <summary>
    /// Books the end of a fight for a player and gives the messages that tell him of it, each with what announces it. What isn't announced
    /// tells of his possessions, and comes before the end.
    /// </summary>
    IReadOnlyList<(ResultHandlerType Announced, IMessage Message)> Finish(string player, FightOutcome outcome) => [];
}

/// <summary>How a fight ended for one player.</summary>
/// <param name="Turns">How many turns he had.</param>
/// <param name="IsAgainstComputer">Also where one stood in for a missing player.</param>
public sealed record FightOutcome(GameType Type, Result Result, bool HasWon, Reason Reason, int Turns, bool IsAgainstComputer, FightDeeds Deeds)
{
    /// <summary>A fight that ends earlier has been given up.</summary>
    public const int SERIOUS_TURNS = 4;

    public NicknameWithTag Opponent { get; init; } = new();

    public TimeSpan Duration { get; init; }

    /// <summary>Where in the dungeons it was.</summary>
    public DungeonRoomId? Room { get; init; }

    /// <summary>It was a round of a cup, and not with a friend.</summary>
    public bool IsOfCup { get; init; }

    /// <summary>He gave it up, or stayed away.</summary>
    public bool IsLeft => !HasWon && Reason is Reason.PlayerResign or Reason.PlayerDisconnected;

    /// <summary>He ran away before the fight had begun in earnest, which earns him nothing.</summary>
    public bool IsAbandoned => IsLeft && Turns < SERIOUS_TURNS;

    public bool IsLesson => Type is GameType.TutorialStep1 or GameType.TutorialStep2 or GameType.TutorialStep3;
}
