using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Hud;

// Where a card could go, and what it would do there.
public sealed partial class MatchTooltipFactory
{
    private readonly Dictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> m_targetHighlights = [];

    /// <summary>Of what a card could reach, and of all else meanwhile.</summary>
    [Authored] private Colour m_targetHighlightColor = Colour.White;
    [Authored] private Colour m_targetHighlightDisabledColor = Colour.White;

    private CardView? m_draggedCard;

    // Where a card was let go, as long as the pointer stays there. A god on whom something was dropped has nothing to add.
    private WithCardTargetLocation? m_droppedOn;

    // Whom the dragged card is for.
    private BoardObject? m_aim;
    private bool m_waitingForSecondaryTarget;

    /// <summary>Where the dragged card lay last: the first target, when a second one is chosen.</summary>
    public CardTargetLocationPlayable? LastValidPlayableTarget { get; private set; }

    /// <summary>Where the dragged card lies; null off its targets.</summary>
    public CardTargetLocationPlayable? LastPlayableTarget { get; private set; }

    public void CreateTargetHighlights(IEnumerable<CardTargetLocationPlayable> locations, CardTargetHighlightType type)
    {
        // The model may change while they are shown.
        m_targetHighlights[type] = [.. locations];
        RefreshTargetHighlights();
    }

    public void ClearTargetHighlights(CardTargetHighlightType mask)
    {
        int before = m_targetHighlights.Count;
        foreach (var type in m_targetHighlights.Keys.Where(t => (t & mask) != 0).ToList())
            m_targetHighlights.Remove(type);
        if (m_targetHighlights.Count != before)
            RefreshTargetHighlights();
    }

    /// <summary>Shows the marks anew, since something has come or gone.</summary>
    public void RefreshTargetHighlights()
    {
        // A mark that can't be drawn keeps nobody from playing.
        if (ZepMain.Playground != null)
            Errors.Catch(nameof(MatchTooltipFactory), () => ZepMain.Playground.DisplayTargetHighlights(m_targetHighlights, m_targetHighlightColor, m_targetHighlightDisabledColor));
    }

    private void OnCardDragBegin(CardView card)
    {
        m_draggedCard = card;
        RemoveTooltip();
        PopupInfoUI.CloseInGameError();
        // Nothing on the card tells that the points are gone with the turn.
        if (card.Is(out CardView_BonusPa? reserve) && ZepMain.FrontGameUI != null)
            ZepMain.FrontGameUI.Tell(GameSingleton.GetText("RESERVE_HELD", reserve.BonusPaCount), stays: true);
        if (card.TradingCard is var known && known == null)
            return;
        CreateTargetHighlights(ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, known.CardData!.CastTarget, null), CardTargetHighlightType.Target);
        m_board.Accepts = IsTarget;
        Blink(ZepMain.FightInfo!.Allied.GetActionPointCostFor(card.CardInstance!));
        // It may lie on something already.
        OnMouseTargetChanged(m_board.CurrentMouseTarget);
    }

    private void OnMouseTargetChanged(CardTargetLocation? location)
    {
        if (m_waitingForSecondaryTarget)
        {
            HideEffects();
            if (location is CardTargetCell second && IsTarget(second))
            {
                PointOut(second.Coords);
                Mark(second.Coords);
            }
            return;
        }
        var card = m_draggedCard;
        if (card == null || card.TradingCard is var known && known == null)
            return;
        var data = known.CardData!;
        if (!ZepMain.CardTargetValidator.IsValid(card.CardInstance!, location) && !IsOwnGodAnywhere(card, data))
        {
            (card.Snapped, LastPlayableTarget) = (false, null);
            HideEffects();
            ClearTargetHighlights(CardTargetHighlightType.Movement | CardTargetHighlightType.Affected);
            return;
        }
        var target = m_board.GetMouseTargetForCard(data) as CardTargetLocationPlayable;
        if (target == null)
            return;
        LastPlayableTarget = LastValidPlayableTarget = target;
        HideEffects();
        if (target is CardTargetCell cell)
            ShowOnCell(card, data, cell.Coords);
        else if (target is CardTargetGod god)
            card.SnappedPosition = ZepMain.FrontGameUI!.GetGodPosition(god.IsMyAvatar ? FightSide.Allied : FightSide.Opponent) - new Vector3(0, 1, 0);
        card.Snapped = true;
        ShowAffected(card, data, target);
    }

    /// <summary>Cards for the own god may be dropped anywhere on the board.</summary>
    private bool IsOwnGodAnywhere(CardView card, CardData data)
        => m_board.GetMouseTargetForCard(data) is CardTargetGod god && ZepMain.CardTargetValidator.IsValid(card.CardInstance!, god);

    private void ShowOnCell(CardView card, CardData data, Coords cell)
    {
        card.SnappedPosition = IsoWorld.IsoToWorld(new(cell.x, cell.y, 0));
        // Above whoever it is for, so that he can be seen.
        if (PointOut(cell) is { } top)
            card.SnappedPosition = card.SnappedPosition with { Y = top };
        int movement = data is SummonCardData ? ZepMain.GetCardCharac(card.CardInstance!).MovementPoint : 0;
        if (movement > 0 && ShowSummonMovementTooltips)
        {
            DisplayMovementTooltip(movement, FightSide.Allied, cell, untilOvrin: true);
            DisplayMovementHighlight(FightSide.Allied, cell);
        }
        else
        {
            Mark(cell);
        }
    }

    /// <summary>Whoever the card is for comes out of the crowd. How high he then is in the scene; null when nobody is there.</summary>
    private float? PointOut(Coords cell)
    {
        m_aim = m_board.Summons.Concat<BoardObject>(m_board.Ovrins).FirstOrDefault(o => o.Coords == cell);
        if (m_aim == null)
            return null;
        float feet = m_aim.Position.Y, height = m_aim.GetTopBoundPos().Y - feet;
        m_aim.Highlight(true, m_fightObjectTooltipParameters);
        return feet + height * m_fightObjectTooltipParameters.HighlightScaleValue.Y;
    }

    private void Mark(Coords cell)
    {
        if (m_selectedCell != null)
            m_selectedCell.Display(cell);
    }

    /// <summary>Lights the cells before a summon, up to the relics.</summary>
    public void DisplayMovementHighlight(FightSide side, Coords from)
    {
        if (ZepMain.BoardSynchronizedState!.BlockedRows.Contains(from.y))
            return;
        int step = side.IsMine() != IsoWorld.Reversed ? 1 : -1;
        var way = new List<CardTargetLocationPlayable>();
        for (int x = from.x + step; x is >= 0 and < BoardHelper.COLUMNS; x += step)
            way.Add(new CardTargetCell(new(x, from.y)));
        CreateTargetHighlights(way, CardTargetHighlightType.Movement);
    }

    private void ShowAffected(CardView card, CardData data, CardTargetLocationPlayable target)
    {
        if (data.TargetsToHighlightOnCast is not { Count: > 0 } reach || data is not SpellCardData)
            return;
        var affected = ZepMain.CardTargetAffectedSelector.GetAffectedTargets(card.CardInstance!, reach, target).ToList();
        CreateTargetHighlights(affected, CardTargetHighlightType.Affected);
        m_board.ShowAffectedTooltip(affected);
    }

    private void HideEffects()
    {
        if (m_selectedCell != null)
            m_selectedCell.Hide();
        if (m_aim != null)
            m_aim.Highlight(false, m_fightObjectTooltipParameters);
        m_aim = null;
        m_movementTooltip.Clear(fade: true);
        m_board.HideAffectedTooltip();
    }

    private static void Blink(int points)
    {
        if (ZepMain.FrontGameUI != null)
            ZepMain.FrontGameUI.BlinkActionPoints(FightSide.Allied, points);
    }

    private void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state) => EndDrag(card);

    private void EndDrag(CardView card)
    {
        Blink(0);
        // What a refusal tells takes its place.
        if (m_draggedCard != null && card.Is(out CardView_BonusPa? _))
            PopupInfoUI.CloseInGameError();
        m_board.Accepts = null;
        m_isLate = true;
        m_droppedOn = m_board.CurrentPhysicalMouseTarget;
        (m_draggedCard, LastPlayableTarget) = (null, null);
        card.Snapped = false;
        HideEffects();
        ClearTargetHighlights(CardTargetHighlightType.All);
    }

    private void OnCardDragError(CardView card, bool isDragEnabled) => Blink(0);

    private void OnCardPlayed(CardView card)
    {
        m_board.HideAffectedTooltip();
        ClearTargetHighlights(CardTargetHighlightType.All);
    }

    /// <summary>Comes right after the drop, which has cleared the first targets.</summary>
    private void OnSecondaryTargetBegin(CardView card)
    {
        if (card.TradingCard!.CardData!.SecondaryTargetOption() is not { } second)
            return;
        var targets = ZepMain.CardTargetValidator.GetValidTargets(card.CardInstance!, second, LastValidPlayableTarget).ToList();
        m_waitingForSecondaryTarget = targets.Count > 0;
        if (!m_waitingForSecondaryTarget)
            return;
        m_board.Accepts = IsTarget;
        CreateTargetHighlights(targets, CardTargetHighlightType.Target);
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        if (m_waitingForSecondaryTarget)
        {
            HideEffects();
            ClearTargetHighlights(CardTargetHighlightType.Target);
        }
        m_waitingForSecondaryTarget = false;
        m_isLate = true;
        m_board.Accepts = null;
    }

    private bool IsTarget(CardTargetLocation location)
        => m_targetHighlights.TryGetValue(CardTargetHighlightType.Target, out var targets) && targets.Any(t => t.Equals(location));
}
