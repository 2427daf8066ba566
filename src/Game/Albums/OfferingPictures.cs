using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Albums;

/// <summary>Finds the picture of an offering, for the album and for whoever tells of it.</summary>
public static class OfferingPictures
{
    /// <summary>Hands the picture over, now or when its archive has been read; null when there is none.</summary>
    public static void Load(Offering offering, Action<Sprite?> show)
    {
        switch (offering.Details)
        {
            case BackgroundOfferingDetailsData:
                Load(AssetBundleUtility.OfferingStoryTextureBundleName, "story", offering.Id, show);
                break;
            case BookOfferingDetailsData:
                Load(AssetBundleUtility.OfferingBookTextureBundleName, "book", offering.Id, show);
                break;
            case VideoOfferingDetailsData:
                Load(AssetBundleUtility.OfferingVideoTextureBundleName, "video", offering.Id, show);
                break;
            case QuennelOfferingDetailsData:
                Load(AssetBundleUtility.OfferingPuzzleTextureBundleName, "quennel", offering.Id, show);
                break;
            case TreasureOfferingDetailsData treasure:
                OfferingRewardInfo.GetRewardInfo(treasure.Reward).LoadSpriteAsync(show);
                break;
            case PuzzlePieceOfferingDetailsData:
                LoadPuzzle(offering, (picture, index) => show(picture == null ? null : PuzzleOfferingItemUI.Cut(picture, index, default)));
                break;
        }
    }

    /// <summary>Hands over the whole picture of the page, and which piece of it the offering is.</summary>
    internal static void LoadPuzzle(Offering offering, Action<Sprite?, int> show)
    {
        if (ZepMain.OfferingsManager.GetSheets(OfferingType.Puzzle).Find(s => s.Offerings.Contains(offering)) is { } sheet)
            Load(AssetBundleUtility.OfferingPuzzleTextureBundleName, "puzzle_sheet", sheet.Id, picture => show(picture, sheet.Offerings.ToList().IndexOf(offering)));
        else
            EngineLog.Error($"Cannot find sheet for offering {offering.Id}");
    }

    private static void Load<T>(string archive, string kind, T id, Action<Sprite?> show)
        => AssetBundleUtility.LoadBundle(GameSingleton.Instance, archive, () => show(AssetBundleManager.LoadAssetImmediate<Sprite>(archive, $"{kind}_{id}")));
}
