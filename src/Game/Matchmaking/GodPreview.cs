/*
 * Shows the figure of one god with a background and glow in matching colours. SetInfo stops a load
 * that still runs and starts Show, which replaces the figure under m_alliedDummy, then either adds
 * the player's customisations or greys it, and at last plays the switch animation.
 * ShowCustomisations can also be called alone to renew pedestal and trophy for the god set last.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Customisations;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The chosen god, large, in his own light; in grey as long as the player can't play him.</summary>
public sealed partial class GodPreview : Component
{
    private const float RAYS = 0.8f, GLOW = 0.25f;

    private static readonly Colour s_asleep = new(0.467f, 0.439f, 0.604f);

    [Authored] private Transform m_alliedDummy;
    [Authored] private Image m_background;
    [Authored] private Image m_godGlow;

    private God m_god;
    private Routine m_loading;

    [Authored] public event Action? GodSwitchSound;

    public bool IsLoadingAssets => m_loading.Running;

    /// <param name="god">Who is to be shown.</param>
    /// <param name="available">Whether the player has him.</param>
    public void SetInfo(God god, bool available)
    {
        // Compared before m_god is overwritten. The same god shown again, for example once he is
        // available, makes no sound.
        bool isOther = god != m_god;
        m_god = god;
        m_loading.Stop();
        m_loading = GameSingleton.Instance.Run(Show(god, available));
        if (isOther && SceneObject.ActiveInScene)
            GodSwitchSound?.Invoke();
    }

    /// <summary>The pedestal and the trophy that the player has chosen for the god.</summary>
    public void ShowCustomisations()
    {
        // The pedestal is looked for in the copied figure, so there is nothing to do while no
        // figure is there.
        var pedestal = m_alliedDummy.SceneObject.Below<GodPedestalPreview>();
        if (pedestal == null)
            return;
        var dictionary = ZepMain.CustomisationDictionary!;
        var chosen = PlayerPreferences.GetSelectedCustos(m_god);
        pedestal.SetInfo(Find<PedestalCustomisation>(CustomisationSlotType.Pedestal), Find<TrophyCustomisation>(CustomisationSlotType.Trophy));

        // Gives null if the customisation found for the slot isn't of the wanted kind.
        T? Find<T>(CustomisationSlotType slot) where T : Customisation => dictionary.GetCustomisation(chosen.GetValueOrDefault(slot)).Is(out T? found) ? found : null;
    }

    protected override void WhenDestroyed() => m_loading.Stop();

    private IEnumerator Show(God god, bool available)
    {
        var looks = GameSingleton.Instance.GodUIAssetDictionnary[god];
        yield return looks.LoadDeckSelectionPreviewGod(template =>
        {
            // Cleared only when the new figure has arrived, so the former god stays in view during
            // the load.
            m_alliedDummy.DestroyChildren();
            if (template == null)
                return;
            var pictures = new List<Image>();
            // Hidden pictures are collected too, so that they are grey as well if they are shown
            // later.
            template.Copy(m_alliedDummy).AllBelow(pictures, inactive: true);
            if (available)
                ShowCustomisations();
            else
                pictures.ForEach(p => p.Colour = s_asleep);
        });
        // Set after the load, so that the light changes together with the figure.
        m_background.Colour = (available ? looks.SelectionColor : s_asleep).WithAlpha(RAYS);
        m_godGlow.Colour = (available ? looks.SelectionSecondaryColor : s_asleep).WithAlpha(GLOW);
        var animator = Get<Animator>();
        if (animator != null)
            animator.Play("Switch");
    }
}
