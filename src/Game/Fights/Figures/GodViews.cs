using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A player's god, as cards and effects find him.</summary>
public abstract partial class GodViewBase : Component, TeamMembership, WithCardTargetLocation, IPointerEnter, IPointerExit, IPointerClick
{
    /// <summary>Where effects on him appear.</summary>
    [Authored] public Vector3 OffsetFX { get; private set; }

    public event Action? OnClick;

    public abstract bool IsMine { get; }
    public abstract FightSide FightSide { get; }

    public virtual CardTargetLocation GetCardTargetLocation() => new CardTargetGod(FightSide);

    public void PointerEnter(PointerEvent e)
    {
        if (ZepMain.Playground != null)
            ZepMain.Playground.Board.NotifyMouseEnter(this);
    }

    public void PointerExit(PointerEvent e)
    {
        if (ZepMain.Playground != null)
            ZepMain.Playground.Board.NotifyMouseExit(this);
    }

    public void PointerClick(PointerEvent e) => OnClick?.Invoke();
}

/// <summary>The portrait beside the board.</summary>
public sealed partial class GodViewMobile : GodViewBase
{
    [Authored] private FightSide m_fightSide = FightSide.Allied;
    [Authored] private GodTargetHighlightFX? m_highlight;

    public override FightSide FightSide => m_fightSide;
    public override bool IsMine => m_fightSide == FightSide.Allied;

    public void SetTargetHighlight(Colour color, bool target)
    {
        if (m_highlight == null)
            return;
        m_highlight.SetColor(color);
        if (target)
            m_highlight.Activate();
        else
            m_highlight.Deactivate();
    }
}

/// <summary>A glow around a god at whom a card can be aimed, with a flash when one is played.</summary>
public sealed partial class GodTargetHighlightFX : Component
{
    private const float FADE = 0.2f;

    /// <summary>Around a figure; a portrait has the other one.</summary>
    [Authored] private Particles? m_loop;
    [Authored] private Image? m_loopMobile;
    [Authored] private Particles? m_onPlay;

    private bool m_activated;

    public void Activate()
    {
        if (m_activated)
            return;
        m_activated = true;
        GameSingleton.Instance.OnCardPlayed -= Flash; // it may have gone out in this very frame
        GameSingleton.Instance.OnCardPlayed += Flash;
        if (m_loop != null)
            m_loop.Play();
        else if (m_loopMobile != null)
            Tween.Fade(m_loopMobile, 1, FADE);
    }

    public void Deactivate()
    {
        if (!m_activated)
            return;
        m_activated = false;
        if (m_loop != null)
            m_loop.Stop();
        else if (m_loopMobile != null)
            Tween.Fade(m_loopMobile, 0, FADE);
        // The card that ends the highlight still flashes.
        Run(Forget());
    }

    public void SetColor(Colour color)
    {
        if (m_loopMobile != null)
            m_loopMobile.Colour = color.WithAlpha(m_loopMobile.Colour.A);
    }

    protected override void WhenDestroyed()
    {
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnCardPlayed -= Flash;
    }

    private IEnumerator Forget()
    {
        yield return Waitable.EndOfFrame;
        if (!m_activated)
            GameSingleton.Instance.OnCardPlayed -= Flash;
    }

    private void Flash(CardView card)
    {
        if (m_onPlay != null)
            m_onPlay.Play();
    }
}
