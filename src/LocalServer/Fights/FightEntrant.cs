using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>Who enters a fight, with which cards.</summary>
/// <param name="Key">Names the player to the rest of the server; null for the computer.</param>
/// <param name="BoardName">His half of the board, by the name of his god: clients load it only once for two players of one god.</param>
public sealed record FightEntrant(string? Key, PlayerProfile Profile, God God, string BoardName, IReadOnlyList<TradingCardId> Deck)
{
    /// <summary>For the computer; without one it does its best.</summary>
    public ComputerSkill? Skill { get; init; }

    /// <summary>Tokens that he has put at stake; null in all but such fights.</summary>
    public int? Stake { get; init; }

    /// <summary>A hidden card whose rules hold for him through the whole fight, as in a room of the dungeon.</summary>
    public CardDataId? HouseRule { get; init; }

    /// <summary>The place to which he invites; null for who comes to others.</summary>
    public string? Home { get; init; }
}
