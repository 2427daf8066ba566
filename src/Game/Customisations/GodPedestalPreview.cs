using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Customisations;

/// <summary>A god on his pedestal, with a trophy, as the opponent will see them.</summary>
public sealed partial class GodPedestalPreview : Component
{
    /// <summary>None where somebody else shows the god.</summary>
    [Authored] private Image? m_godImage;
    [Authored] private Image m_pedestalImage;
    [Authored] private Image m_trophyImage;
    [Authored] private SceneObject? m_trophyTextContainer;
    [Authored] private Text? m_trophyText;

    /// <summary>For a god whom the player hasn't got; the material may be missing.</summary>
    [Authored] private Colour m_greyColor = Colour.White;
    [Authored] private Material? m_greyScaleMaterial;
    [Authored] private bool m_displayTrophyText;

    private Routine m_loadingAll, m_loadingPedestal, m_loadingTrophy;

    public bool IsLoaded => !m_loadingAll.Running;

    private Animator? Animator => Get<Animator>();

    /// <param name="god">The god.</param>
    /// <param name="pedestal">None leaves the one that is seen.</param>
    /// <param name="trophy">None takes the one that is seen away.</param>
    /// <param name="then">Called when all pictures are there.</param>
    public void SetInfo(God god, PedestalCustomisation? pedestal, TrophyCustomisation? trophy, Action? then = null)
        => Start(ref m_loadingAll, LoadAll(god, pedestal, trophy, then));

    /// <summary>The same without touching the god.</summary>
    public void SetInfo(PedestalCustomisation? pedestal, TrophyCustomisation? trophy, Action? then = null)
        => Start(ref m_loadingAll, LoadAll(God.None, pedestal, trophy, then));

    /// <summary>For those who wait for it in a routine of their own.</summary>
    public IEnumerator LoadAll(God god, PedestalCustomisation? pedestal, TrophyCustomisation? trophy, Action? then)
    {
        if (god != God.None)
            yield return GameSingleton.Instance.GodUIAssetDictionnary[god].LoadGodMedallion(ShowGod);
        yield return LoadPedestal(pedestal);
        yield return LoadTrophy(trophy);
        then?.Invoke();
    }

    public void UpdatePedestal(PedestalCustomisation? pedestal) => Start(ref m_loadingPedestal, LoadPedestal(pedestal));

    public void UpdateTrophy(TrophyCustomisation? trophy) => Start(ref m_loadingTrophy, LoadTrophy(trophy));

    public void SetGrayscale(bool value)
    {
        foreach (var image in new[] { m_godImage, m_pedestalImage, m_trophyImage })
        {
            if (image == null)
                continue;
            image.Colour = value ? m_greyColor : Colour.White;
            image.Material = value ? m_greyScaleMaterial : null;
        }
    }

    public void BeforeSwitch() => Play("BeforeSwitch");

    public void Switch() => Play("Switch");

    public void Close() => Play("Close");

    protected override void WhenDestroyed()
    {
        m_loadingAll.Stop();
        m_loadingPedestal.Stop();
        m_loadingTrophy.Stop();
    }

    private static void Start(ref Routine loading, IEnumerator next)
    {
        loading.Stop();
        loading = GameSingleton.Instance.Run(next);
    }

    private void Play(string state)
    {
        if (Animator != null)
            Animator.Play(state);
    }

    private void ShowGod(Sprite? god)
    {
        if (god == null || m_godImage == null)
            return;
        m_godImage.SceneObject.Active = true;
        m_godImage.Sprite = god;
    }

    private IEnumerator LoadPedestal(PedestalCustomisation? pedestal)
    {
        if (pedestal == null)
            yield break;
        yield return Load(pedestal.PreviewSpritePath, m_pedestalImage);
    }

    private IEnumerator LoadTrophy(TrophyCustomisation? trophy)
    {
        m_trophyImage.SceneObject.Active = trophy != null;
        if (m_trophyTextContainer != null)
            m_trophyTextContainer.Active = trophy != null && m_displayTrophyText && m_trophyText != null;
        if (trophy == null)
            yield break;
        if (m_trophyText != null)
            m_trophyText.Value = trophy.GetDisplayText();
        yield return Load(trophy.PreviewSpritePath, m_trophyImage);
    }

    /// <summary>The archive is held only meanwhile; what was taken from it stays.</summary>
    private static IEnumerator Load(SpritePath path, Image image)
    {
        string archive = AssetBundleUtility.CustomisationBundle;
        var opened = AssetBundleManager.LoadAssetBundle(archive);
        yield return opened;
        if (opened is not { Error: null })
            yield break;
        try
        {
            if (image == null)
                yield break;
            image.SceneObject.Active = true;
            image.Sprite = path.LoadImmediate(archive);
        }
        finally
        {
            AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: false);
        }
    }
}
