/*
 * Asks the archive of match prefabs for the board's template whenever the property is read.
 */
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;

namespace Corvane.ZEP.CardViews;

public sealed partial class MatchPrefabsFactory
{
    public PlaygroundView? PlaygroundView => m_playgroundViewPath.LoadImmediate<PlaygroundView>(AssetBundleUtility.MatchPrefabFactories);
}
