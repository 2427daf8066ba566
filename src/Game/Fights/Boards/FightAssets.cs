using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The templates of what a fight makes.</summary>
public sealed partial class MatchPrefabsFactory : DataAsset
{
    [Authored] private PlaygroundView? m_playgroundView;

    public PlaygroundView? PlaygroundView => m_playgroundView;
}

/// <summary>How relics look.</summary>
public sealed partial class OvrinDictionary : DataAsset;

/// <summary>How the board's cells move.</summary>
public sealed partial class BoardCellEffectDictionary : DataAsset;
