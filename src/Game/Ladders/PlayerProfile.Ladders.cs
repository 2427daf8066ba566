/*
 * Gives each profile its own ladders manager, created along with it.
 */
using Corvane.ZEP.Ladders;

namespace Corvane.ZEP.Profiles;

public sealed partial class PlayerProfile
{
    public LeaderboardsManager LeaderboardsManager { get; } = new();
}
