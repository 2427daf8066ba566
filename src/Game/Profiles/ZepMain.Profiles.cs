using Corvane.Logging;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    private static PlayerProfile? s_playerProfile;

    /// <summary>Another player's profile has been stored. Who listens to the profile itself uses <see cref="FollowPlayer"/>.</summary>
    public static event Action? OnPlayerProfileLoaded;

    /// <summary>The signed-in player, or the last one.</summary>
    public static PlayerProfile? PlayerProfile
    {
        get => s_playerProfile;
        set
        {
            if (!ReferenceEquals(value, s_playerProfile))
                Take(value, static () => { });
        }
    }

    /// <summary>Sends the player's commands that concern the account.</summary>
    public static PlayerProfileSynchronizationFrame? PlayerProfileSynchroFrame => SessionFrames.Find<PlayerProfileSynchronizationFrame>();

    /// <summary>Each sign-in makes a new profile, so who listens to its events has to change over with it.</summary>
    /// <param name="who">It ends with this component, or with the leaving of this state.</param>
    /// <param name="begin">Called now, if there is a player, and for each later one.</param>
    /// <param name="end">Called for each who goes, and at the end.</param>
    public static void FollowPlayer(Component who, Action<PlayerProfile> begin, Action<PlayerProfile> end)
    {
        PlayerProfile? followed = null;
        OnPlayerProfileLoaded += Change;
        who.AtEnd(() =>
        {
            OnPlayerProfileLoaded -= Change;
            Follow(null);
        });
        Change();

        void Change() => Follow(PlayerProfile);

        void Follow(PlayerProfile? player)
        {
            var before = followed;
            followed = player;
            if (before != null)
                end(before);
            if (player != null)
                begin(player);
        }
    }

    /// <param name="player">He takes the place of the last one.</param>
    /// <param name="fill">Tells of him what is known, before anybody hears of him.</param>
    internal static void Take(PlayerProfile? player, Action fill)
    {
        Log.Info($"Set Player Profile; there is one={player != null}");
        PlayerData.ForgetAll();
        s_playerProfile = player;
        PlayerPreferences.Follow(player);
        fill();
        OnPlayerProfileLoaded?.Invoke();
    }

    /// <summary>The run has ended, and with it all who would listen.</summary>
    private static void ForgetPlayer()
    {
        OnPlayerProfileLoaded = null;
        AccountLoading.Abandon();
        s_playerProfile = null;
        PlayerData.ForgetAll();
        PlayerPreferences.Follow(null);
    }
}
