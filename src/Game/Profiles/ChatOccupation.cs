/*
 * Pairs an application number with an activity word and works out once, at construction, whether
 * that pair leaves the player open to a challenge. Ready-made values cover this game's own
 * activities, while From builds one from reported endpoint properties. As a record it compares by
 * content, so a reported value equals the ready-made one with the same number and word.
 */
using User;

namespace Corvane.ZEP.Profiles;

/// <summary>What a player is doing, as friends see it.</summary>
public sealed record ChatOccupation(int AppId, string Occupation)
{
    private const int GAME = GameSingleton.APP_ID;

    public static ChatOccupation InSpectator { get; } = new(GAME, "spectator");
    public static ChatOccupation InMatchMaking { get; } = new(GAME, "matchmaking");
    public static ChatOccupation InGame { get; } = new(GAME, "game");
    public static ChatOccupation InCollection { get; } = new(GAME, "collection");
    public static ChatOccupation InShop { get; } = new(GAME, "shop");
    public static ChatOccupation InTutorial { get; } = new(GAME, "tutorial");
    public static ChatOccupation Idle { get; } = new(GAME, "idle");
    public static ChatOccupation InTournament { get; } = new(GAME, "tournament");

    /// <summary>A friend may ask for a fight now.</summary>
    public bool CanBeChallenged { get; } = AcceptChallenge(AppId, Occupation);

    /// <summary>
    /// Only the first activity counts. Without one the word is empty, which for this game's number
    /// is logged and refused.
    /// </summary>
    public static ChatOccupation From(EndpointProperties properties) => new(properties.ApplicationId, properties.Activities.FirstOrDefault() ?? "");

    private static bool AcceptChallenge(int appId, string occupation)
    {
        // The words below have a meaning only under this game's number, so another application is
        // refused without an error in the log.
        if (appId != GAME)
            return false;
        switch (occupation)
        {
            case "collection" or "shop" or "idle":
                return true;
            case "spectator" or "matchmaking" or "game" or "tutorial" or "tournament":
                return false;
            default:
                EngineLog.Error($"Occupation not handled {occupation}");
                return false;
        }
    }
}
