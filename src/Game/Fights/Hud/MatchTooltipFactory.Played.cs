using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

// The card that somebody else has played. It is read while the fight goes on.
public sealed partial class MatchTooltipFactory
{
    // Large it hides two relics, so it is that only at first. In real seconds: a fight that hurries makes nobody read faster.
    private const float LARGE = 1.42f, LARGE_SECONDS = 3, PLAYED_SECONDS = 6, GROWING_SECONDS = 0.15f;

    private CardPreviewTooltip? m_playedSpellPreview;
    private Routine m_playedCard;

    /// <summary>The player looks at something else, which may lie in the same place.</summary>
    private bool IsPlayedCardInTheWay => m_currentTooltip is SummonTooltip or AoeTooltip or OvrinTooltip || m_draggedCard != null
        || (ZepMain.FrontGameUI != null && ZepMain.FrontGameUI.CardPlayedHistory.Is(out CardPlayedHistory? strip) && strip.IsPointedAt);

    /// <summary>It takes the place of the one before.</summary>
    /// <param name="card">The card.</param>
    /// <param name="fighter">Who plays it.</param>
    /// <param name="mayGrow">False for one that is aimed at what it would hide.</param>
    public void ShowPlayedCard(CardInstance card, Fighter fighter, bool mayGrow)
    {
        m_playedCard.Stop();
        m_playedCard = Run(DisplayPlayedSpellPreview(card, fighter, mayGrow));
    }

    public void HidePlayedCard()
    {
        m_playedCard.Stop();
        m_playedCard = Run(ClearPlayedSpellPreview());
    }

    private IEnumerator DisplayPlayedSpellPreview(CardInstance card, Fighter fighter, bool mayGrow)
    {
        yield return ClearPlayedSpellPreview();
        if (!ShowCardPreviewTooltips)
            yield break;
        var shown = m_playedSpellPreview = new(m_cardTooltipParameters, card);
        shown.Create(fighter);
        Run(shown.FadeIn());
        // What the pointer has been resting on doesn't keep it away.
        var rested = m_currentTooltip;
        if (rested != null)
            RemoveTooltip();
        for (float time = 0, grown = 0; time < PLAYED_SECONDS && !IsPlayedCardInTheWay; time += Clock.DeltaUnscaled)
        {
            bool isLarge = mayGrow && time < LARGE_SECONDS && !IsBoardCovered;
            grown = Math.Clamp(grown + (isLarge ? 1 : -1) * Clock.DeltaUnscaled / GROWING_SECONDS, 0, 1);
            shown.Enlarge(float.Lerp(1, LARGE, grown * (2 - grown)));
            yield return null;
        }
        yield return ClearPlayedSpellPreview();
        m_isLate |= rested != null;
    }

    private IEnumerator ClearPlayedSpellPreview()
    {
        if (m_playedSpellPreview is not { } preview)
            yield break;
        yield return preview.FadeOut();
        m_playedSpellPreview = null;
    }
}
