/*
 * Shows a god on its pedestal, with a trophy, and passes highlights and pointer events on to it.
 * Initialize fills the place anew: it empties the container, then copies the template into
 * GodView. Until then, and after Clean, GodView is null and the forwarding methods leave it out.
 */
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The pedestal on which a player's god stands beside the board.</summary>
public sealed partial class BoardGodView : StaticIsoObject, IPointerEnter, IPointerExit
{
    [Authored] private Transform m_godViewContainer;
    [Authored] private TintedSpriteRenderer m_pedestal;
    [Authored] private TrophyView m_trophy;
    [Authored] private TintedSpriteRendererGroup m_tintGroup;

    /// <summary>Null as long as nobody stands here.</summary>
    public GodView? GodView { get; private set; }

    /// <summary>Puts a god here, in the place of who stood here before.</summary>
    public void Initialize(GodView template, Sprite? pedestal, Sprite? trophy, string trophyText, IReadOnlyList<Emote> emotes, bool isMine)
    {
        // Has to come first: run later, it would set the new GodView to null again.
        Clean();
        GodView = template.Copy();
        GodView.Initialize(m_godViewContainer, emotes, isMine);
        m_pedestal.Sprite = pedestal;
        m_trophy.SetTrophy(trophy, trophyText);
    }

    /// <summary>
    /// Destroys whatever hangs in the container, but leaves the pedestal and trophy pictures as
    /// they are.
    /// </summary>
    public void Clean()
    {
        foreach (var child in m_godViewContainer)
            child.SceneObject.Destroy();
        GodView = null;
    }

    public void SetTargetHighlight(Colour color, bool target)
    {
        m_tintGroup.Color = color;
        if (m_tintGroup.IsDirty)
            m_tintGroup.UpdateRenderers();
        if (GodView != null)
            GodView.SetTargetHighlight(color, target);
    }

    public void PointerEnter(PointerEvent e)
    {
        if (GodView != null)
            GodView.PointerEnter(e);
    }

    public void PointerExit(PointerEvent e)
    {
        if (GodView != null)
            GodView.PointerExit(e);
    }
}
