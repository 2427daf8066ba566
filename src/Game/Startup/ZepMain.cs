using Corvane.Logging;
using Corvane.ZEP.Core;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP;

/// <summary>The registry of the long-lived services and of the current fight's objects; empty slots read as null.</summary>
public static partial class ZepMain
{
    private static PlayerProfile? s_playerProfile;

    /// <summary>Another player's profile has been stored.</summary>
    public static event Action? OnPlayerProfileLoaded;

    /// <summary>Fills itself in when created, and out when destroyed.</summary>
    public static AudioManager? AudioManager { get; set; }

    /// <summary>Fills itself in when created, and out when destroyed.</summary>
    public static ZepServerConnection? Connection { get; set; }

    /// <summary>Read when first asked for.</summary>
    public static ApplicationConf Configuration { get => field ??= ApplicationConf.ReadFromConfigFile(); set; }

    /// <summary>The signed-in player, or the last one.</summary>
    public static PlayerProfile? PlayerProfile
    {
        get => s_playerProfile;
        set
        {
            bool changed = !ReferenceEquals(value, s_playerProfile);
            Log.Info($"Set Player Profile; changed={changed}");
            if (!changed)
                return;
            s_playerProfile = value;
            OnPlayerProfileLoaded?.Invoke();
        }
    }

    /// <summary>Lets go of a run that has ended.</summary>
    internal static void Reset()
    {
        OnPlayerProfileLoaded = null;
        s_playerProfile = null;
        ForgetFrames();
        ClearFightInfo();
    }
}
