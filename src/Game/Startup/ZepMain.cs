using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Startup;

/// <summary>The registry of the long-lived services and of the current fight's objects; empty slots read as null.</summary>
public static partial class ZepMain
{
    /// <summary>Fills itself in when created, and out when destroyed.</summary>
    public static AudioManager? AudioManager { get; set; }
}
