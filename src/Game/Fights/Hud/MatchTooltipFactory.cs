using System.Collections;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Explains what the pointer rests on during a fight, and shows what a card could do.</summary>
public sealed partial class MatchTooltipFactory : Component
{
    [Authored] private FightObjectTooltipParameters? m_fightObjectTooltipParameters;
    [Authored] private CardTooltipParameters? m_cardTooltipParameters;

    private readonly Dictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> m_targetHighlights = [];

    public bool ShowTooltips { get; set; } = true;
    public bool ShowSummonCardTooltips { get; set; } = true;
    public bool ShowSummonMovementTooltips { get; set; } = true;
    public bool ShowAoeTooltips { get; set; } = true;
    public bool ShowOvrinTooltips { get; set; } = true;
    public bool ShowGodTooltips { get; set; } = true;
    public bool ShowDeckTooltips { get; set; } = true;
    public bool ShowTrophyTooltips { get; set; } = true;
    public bool ShowCardPreviewTooltips { get; set; } = true;

    public void CreateTargetHighlights(IEnumerable<CardTargetLocationPlayable> locations, CardTargetHighlightType type) => m_targetHighlights[type] = locations;

    public void ClearTargetHighlights(CardTargetHighlightType mask) => m_targetHighlights.Clear();

    /// <summary>Shows the marks anew, since something has come or gone.</summary>
    public void RefreshTargetHighlights()
    {
    }

    public void DisplayMovementTooltip(int movementPoints, FightSide side, Coords coords, bool untilOvrin)
    {
    }

    public void DisableSummonHighlight(SummonController summon)
    {
        if (m_fightObjectTooltipParameters != null)
            summon.Highlight(false, m_fightObjectTooltipParameters);
    }

    /// <summary>Shows the spell that is being cast, until <see cref="ClearPlayedSpellPreview"/>.</summary>
    public IEnumerator DisplayPlayedSpellPreview(CardInstance card, Fighter fighter, bool isMine)
    {
        yield break;
    }

    public IEnumerator ClearPlayedSpellPreview()
    {
        yield break;
    }

    protected override void WhenCreated() => ZepMain.MatchTooltipFactory = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.MatchTooltipFactory, this))
            ZepMain.MatchTooltipFactory = null;
    }
}

public sealed class CardPreviewTooltip;
