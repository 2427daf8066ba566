using Corvane.ZEP.Network;

namespace Corvane.ZEP.Startup;

/// <summary>Shows which version this is until the game data is loaded.</summary>
public sealed partial class VersionLabel : Component
{
    [Authored] private Text m_text;

    protected override void WhenCreated() => m_text.Value = BuildInfo.Version + BuildInfo.Profile;
}
