/*
 * Shows on the board where a held card could go or what it would reach. DisplayTargetHighlights
 * first puts one resting colour on board, piles and cells, then lights single cells, figures, gods
 * and portraits on top of it. Each call sets the whole picture anew, so an empty map is enough to
 * end the highlighting.
 */
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Why a place lights up while a card is held.</summary>
[Flags]
public enum CardTargetHighlightType { Target = 1, Affected = 2, Movement = 4, All = 7 }

// What a card could reach.
public sealed partial class Board
{
    /// <summary>Dims the board but for what a card could reach; without any, all is as usual.</summary>
    public void DisplayTargetHighlights(IReadOnlyDictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> highlights,
        Colour highlightColor, Colour disabledColor)
    {
        // Counts kinds, not places: a map with one kind and an empty list still dims the board.
        var rest = highlights.Count > 0 ? disabledColor : Colour.White;
        SetBoardColorModifier(rest);
        SetDecksColorModifiers(rest);
        m_cellCollection.PrepareTargetHighlights(rest);

        bool ownGodIsTarget = false, otherGodIsTarget = false;
        // Place to whether it is a target; figures are found below by an equal cell, not by the
        // same instance.
        var lit = new Dictionary<CardTargetLocation, bool>();
        foreach (var (kind, locations) in highlights)
        {
            // An exact comparison: Target with Affected, 3, is not a target here.
            bool isTarget = kind == CardTargetHighlightType.Target;
            foreach (var location in locations)
            {
                // Of several reasons for one place the first counts.
                lit.TryAdd(location, isTarget);
                if (location is CardTargetGod god)
                {
                    if (god.IsMyAvatar)
                        ownGodIsTarget = isTarget;
                    else
                        otherGodIsTarget = isTarget;
                }
                else if (location is CardTargetCell target && GetBoardCell(target.Coords) is var cell && cell != null)
                    cell.TintGroup.Color = highlightColor;
            }
        }
        // Goes through all figures, so one lit by an earlier call falls back to the resting
        // colour, as does one that the synchronized state lacks.
        foreach (var (id, shown) in m_fightObjects)
        {
            // Where it is by now, even if it is still shown elsewhere.
            if (ZepMain.BoardSynchronizedState?.Get(id) is { } state && lit.TryGetValue(new CardTargetCell(state.Coords), out bool isTarget))
                shown.SetTargetHighlight(highlightColor, isTarget);
            else
                shown.SetTargetHighlight(rest, false);
        }
        // Must follow the loop that tints the cells, as PrepareTargetHighlights must come before
        // it.
        m_cellCollection.ApplyTargetHighlights();
        // A god that is merely affected stays in the resting colour, whereas a cell lights up for
        // any kind.
        m_allyBoardGodView.SetTargetHighlight(ownGodIsTarget ? highlightColor : rest, ownGodIsTarget);
        m_opponentBoardGodView.SetTargetHighlight(otherGodIsTarget ? highlightColor : rest, otherGodIsTarget);
        HighlightPortrait(FightSide.Allied, ownGodIsTarget);
        HighlightPortrait(FightSide.Opponent, otherGodIsTarget);
    }

    public void SetBoardColorModifier(Colour color)
    {
        foreach (var group in m_boardTintGroups)
        {
            group.Color = color;
            if (group.IsDirty)
                group.UpdateRenderers();
        }
    }

    public void SetDecksColorModifiers(Colour color)
    {
        foreach (var pile in new[] { m_allyDrawingPile, m_allyDiscardPile, m_opponentDrawingPile, m_opponentDiscardPile })
            pile.ColorModifier = color;
    }

    /// <summary>
    /// Also called with false, to end an earlier highlight; the colour is the god's own, not the
    /// card's.
    /// </summary>
    private static void HighlightPortrait(FightSide side, bool isTarget)
    {
        var screen = ZepMain.FrontGameUI;
        if (screen != null && ZepMain.FightInfo is { } info && GameSingleton.Instance.GodUIAssetDictionnary[info.GetFighter(side).God] is var look && look != null)
            screen.Highlight(side, look.SelectionColor, isTarget);
    }
}
