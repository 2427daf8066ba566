using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Read once for the whole run, when a god first talks.</summary>
    public static GodDialogsDictionary? GodDialogsDictionary
        => field == null ? field = AssetBundleManager.LoadAssetImmediate<GodDialogsDictionary>(AssetBundleUtility.GodsUiBundleName, "GodDialogDictionary") : field;
}
