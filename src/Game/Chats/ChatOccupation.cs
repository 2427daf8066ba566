/*
 * Pairs an application's number with a word for the activity, and keeps one shared instance for
 * each activity of this game.
 */
namespace Corvane.ZEP.Chats;

/// <summary>What a player is doing, as friends see it.</summary>
public sealed record ChatOccupation(int AppId, string Occupation)
{
    private const int GAME = GameSingleton.APP_ID;

    /// <summary>
    /// Being records, these compare by value: another instance with the same number and word equals
    /// the shared one.
    /// </summary>
    public static ChatOccupation InSpectator { get; } = new(GAME, "spectator");
    public static ChatOccupation InMatchMaking { get; } = new(GAME, "matchmaking");
    public static ChatOccupation InGame { get; } = new(GAME, "game");
    public static ChatOccupation InCollection { get; } = new(GAME, "collection");
    public static ChatOccupation InShop { get; } = new(GAME, "shop");
    public static ChatOccupation InTutorial { get; } = new(GAME, "tutorial");
    public static ChatOccupation Idle { get; } = new(GAME, "idle");
    public static ChatOccupation InTournament { get; } = new(GAME, "tournament");
}
