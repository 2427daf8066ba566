using Corvane.ZEP.Sounds;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Fills itself in when created, and out when destroyed.</summary>
    public static AudioManager? AudioManager { get; set; }
}
