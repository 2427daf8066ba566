using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights;

/// <summary>What a feature adds to the fights of its kind.</summary>
/// <param name="GoBack">Where the player goes when he has seen the end.</param>
public sealed record FightMode(Action<MainStateMachine> GoBack)
{
    /// <summary>Set by the start-up. Fights of other kinds lead back to the choice of the next one.</summary>
    public static IReadOnlyDictionary<GameType, FightMode> All { get; set; } = new Dictionary<GameType, FightMode>();

    /// <summary>Called when such a fight has begun, for who plays it.</summary>
    public Action<FightState>? Begin { get; init; }

    /// <summary>Opens the chests that the fight has brought: for the screen's owner, the relics that the player had, and whether nothing comes after it.</summary>
    public Func<Component, DungeonRewardsEvent, int, bool, IEnumerator>? ShowChests { get; init; }
}
