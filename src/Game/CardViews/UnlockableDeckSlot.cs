using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>The picture of a god whose deck can be won; dark until it is.</summary>
public sealed partial class UnlockableDeckSlot : Component
{
    // Asleep in the dark, and still himself.
    private static readonly Colour s_locked = new(0.42f, 0.4f, 0.62f);

    [Authored] private Image m_godPicto;

    private Routine m_loading;

    public bool IsLoadingAssets => m_loading.Running;

    public void SetInfo(God god, bool unlocked)
    {
        m_loading.Stop();
        m_godPicto.Colour = unlocked ? Colour.White : s_locked;
        m_loading = GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(god, GodCommonUIAssetType.DeckSelection, picture => m_godPicto.Sprite = picture));
    }

    protected override void WhenDestroyed() => m_loading.Stop();
}
