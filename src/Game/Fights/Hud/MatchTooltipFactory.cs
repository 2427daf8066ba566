using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Explains what the pointer rests on during a fight, and shows what a card could do.</summary>
public sealed partial class MatchTooltipFactory : Component
{
    // So long a finger rests on a summon to see its card, in seconds. A tap only shows its way.
    private const float HOLD = 0.7f;

    // The reserves are read at half the size of the cards in the hand, their notes at the same one.
    private const float BESIDE_RESERVES = 1.95f;

    // A card in the player's hand is smaller while he holds it than while he reads it, and its notes aren't.
    private const float BESIDE_HELD = 1.35f;

    // So far from its place in the hand, in units of the scene, a card is on its way to the board.
    private const float CARRIED = 3;

    // A played card hides two relics while it is large; small, it keeps clear even of the numbers that rise from them. In real seconds: a fight
    // that hurries makes nobody read faster.
    private const float LARGE = 1.42f, SMALL = 0.9f, LARGE_SECONDS = 3, PLAYED_SECONDS = 6, GROWING_SECONDS = 0.15f;

    private readonly MovementTooltip m_movementTooltip = new();
    private readonly NotesPlace m_notesPlace = new();

    [Authored] private FightObjectTooltipParameters m_fightObjectTooltipParameters;
    [Authored] private CardTooltipParameters m_cardTooltipParameters;
    [Authored] private MovementTooltipDefinition m_movementTooltipAllied;
    [Authored] private MovementTooltipDefinition m_movementTooltipOpponent;
    [Authored] private CellHighlight m_selectedCellPrefab;

    private Board m_board = null!;
    private CellHighlight? m_selectedCell;
    private ITooltip? m_currentTooltip;
    private Routine m_delayCoroutine;
    private CardCapacitiesTooltipUI? m_cardCapacitiesTooltip;
    private CardView? m_heldCard;
    private CardPreviewTooltip? m_playedSpellPreview;
    private Routine m_playedCard;
    private bool m_showTooltips = true, m_isBoardWatched;

    // Something came under the pointer while the player was busy.
    private bool m_isLate;

    // What the pointer rests on made room for a played card, and perhaps for others after it.
    private bool m_hasMadeRoom;

    private int m_hints;

    /// <summary>Lessons and other screens may keep all of it away, or single kinds.</summary>
    public bool ShowTooltips
    {
        get => m_showTooltips;
        set
        {
            if (m_showTooltips && !value)
                RemoveTooltip();
            m_showTooltips = value;
        }
    }

    /// <summary>How many hints of a lesson are read now. Each keeps all of it away, too.</summary>
    public int Hints
    {
        get => m_hints;
        set
        {
            if (!IsKeptAway && value > 0)
                RemoveTooltip();
            m_hints = value;
        }
    }

    public bool ShowSummonCardTooltips { get; set; } = true;
    public bool ShowSummonMovementTooltips { get; set; } = true;
    public bool ShowAoeTooltips { get; set; } = true;
    public bool ShowOvrinTooltips { get; set; } = true;
    public bool ShowGodTooltips { get; set; } = true;
    public bool ShowDeckTooltips { get; set; } = true;
    public bool ShowTrophyTooltips { get; set; } = true;
    public bool ShowCardPreviewTooltips { get; set; } = true;

    /// <summary>What a card in the hand can do, beside it.</summary>
    public bool ShowCapacityTooltips { get; set; } = true;

    public CardCapacitiesTooltipUI? CardCapacitiesTooltip => m_cardCapacitiesTooltip;

    public void RemoveTooltip()
    {
        m_movementTooltip.Clear(fade: true);
        if (ZepMain.Playground != null)
            m_board.HideAffectedTooltip();
        m_delayCoroutine.Stop();
        m_currentTooltip?.Release();
        m_currentTooltip = null;
    }

    public void DisplayMovementTooltip(int movementPoints, FightSide side, Coords coords, bool untilOvrin)
        => m_movementTooltip.Create(side.IsMine() ? m_movementTooltipAllied : m_movementTooltipOpponent, coords, side, movementPoints, untilOvrin);

    public void RemoveMovementTooltip() => m_movementTooltip.Clear(fade: true);

    /// <summary>For a summon that leaves while it stands out.</summary>
    public void DisableSummonHighlight(SummonController summon) => summon.Highlight(false, m_fightObjectTooltipParameters);

    /// <summary>What somebody else has played is read while the fight goes on. It takes the place of the card before.</summary>
    /// <param name="card">The card.</param>
    /// <param name="fighter">Who plays it.</param>
    /// <param name="mayGrow">False for one that is aimed at what it would hide.</param>
    public void ShowPlayedCard(CardInstance card, Fighter fighter, bool mayGrow)
    {
        m_playedCard.Stop();
        m_playedCard = Run(DisplayPlayedSpellPreview(card, fighter, mayGrow));
    }

    /// <summary>Creatures walk and strike, or a relic of the player's is struck: the played card gives way, and can still be read.</summary>
    public void ClearBoard() => m_isBoardWatched = true;

    public void HidePlayedCard()
    {
        m_playedCard.Stop();
        m_playedCard = Run(EndPlayedCard());
    }

    protected override void WhenCreated()
    {
        ZepMain.MatchTooltipFactory = this;
        m_board = ZepMain.Playground!.Board;
    }

    protected override void WhenEnabled()
    {
        var game = GameSingleton.Instance;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnCardDragEnd += OnCardDragEnd;
        game.OnCardDragCancelled += EndDrag;
        game.OnCardDragError += OnCardDragError;
        game.OnCardPlayed += OnCardPlayed;
        game.OnCardPreviewBegin += OnCardPreviewBegin;
        game.OnCardPreviewEnd += OnCardPreviewEnd;
        game.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        m_board.OnMouseTargetChanged += OnMouseTargetChanged;
        m_board.OnMousePhysicalTargetChanged += OnMousePhysicalTargetChanged;
        m_selectedCell = m_selectedCellPrefab.Copy();
    }

    protected override void WhenDisabled()
    {
        if (m_selectedCell != null)
            m_selectedCell.SceneObject.Destroy();
        RemoveTooltip();
        m_movementTooltip.Release();
        if (m_board != null)
        {
            m_board.OnMouseTargetChanged -= OnMouseTargetChanged;
            m_board.OnMousePhysicalTargetChanged -= OnMousePhysicalTargetChanged;
        }
        if (!GameSingleton.HasInstance)
            return;
        var game = GameSingleton.Instance;
        game.OnCardDragBegin -= OnCardDragBegin;
        game.OnCardDragEnd -= OnCardDragEnd;
        game.OnCardDragCancelled -= EndDrag;
        game.OnCardDragError -= OnCardDragError;
        game.OnCardPlayed -= OnCardPlayed;
        game.OnCardPreviewBegin -= OnCardPreviewBegin;
        game.OnCardPreviewEnd -= OnCardPreviewEnd;
        game.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
        game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
    }

    protected override void WhenDestroyed()
    {
        if (m_cardCapacitiesTooltip != null)
            m_cardCapacitiesTooltip.SceneObject.Destroy();
        if (ReferenceEquals(ZepMain.MatchTooltipFactory, this))
            ZepMain.MatchTooltipFactory = null;
    }

    private static bool IsBoardCovered => TutoManager.IsInDialog || TutoManager.IsMissionShown || UICreator.Instance.HasUI(UIMenu.OptionUI);

    private bool IsKeptAway => !ShowTooltips || Hints > 0;

    /// <summary>He reads or carries a card, and not what lies behind it.</summary>
    private bool IsPlayerBusy => IsKeptAway || m_board.Camera.IsHeld || IsBoardCovered || m_draggedCard != null || m_waitingForSecondaryTarget
        || (ZepMain.FrontGameUI != null && ZepMain.FrontGameUI.PlayerHandView.AnyCardInteraction);

    /// <summary>The player looks at something else, which may lie in the same place.</summary>
    private bool IsPlayedCardInTheWay => m_currentTooltip is SummonTooltip or AoeTooltip or OvrinTooltip || m_draggedCard != null
        || (ZepMain.FrontGameUI != null && ZepMain.FrontGameUI.CardPlayedHistory.Is(out CardPlayedHistory? strip) && strip.IsPointedAt);

    protected override void EachFrame()
    {
        // Gods speak where cards are shown, what moves with the camera isn't read, and of a relic that has fallen other things are known.
        if ((IsBoardCovered && m_currentTooltip != null) || (m_board.Camera.IsHeld && !m_isLate) || m_currentTooltip is OvrinTooltip { IsOutdated: true })
        {
            RemoveTooltip();
            m_isLate = true;
        }
        if (m_isLate && !IsPlayerBusy)
            OnMousePhysicalTargetChanged(m_board.CurrentPhysicalMouseTarget);
        ExplainHeldCard();
        KeepNotesOffHand();
    }

    /// <summary>The words beside a lifted card would hide the others.</summary>
    private void KeepNotesOffHand()
    {
        if (m_heldCard == null && m_cardCapacitiesTooltip != null && m_cardCapacitiesTooltip.CardView.Is(out CardView? card) && !card.IsSmall
            && ZepMain.FrontGameUI != null && ZepMain.FrontGameUI.PlayerHandView is var hand && hand.CardCount > 1 && hand.HandViewLayout.IndexOf(card) < hand.CardCount)
            KeepNotesClear(m_cardCapacitiesTooltip, hand.RestingTop);
    }

    private void KeepNotesClear(CardCapacitiesTooltipUI notes, float handTop)
    {
        // In units of the scene: half of a figure's width, how far its numbers reach below its place, and its height.
        const float HALF = 0.95f, FEET = 0.45f, HEIGHT = 2;
        m_notesPlace.Keep(notes, handTop, [.. m_board.Summons.Concat<BoardObject>(m_board.Ovrins).Select(static f => new Rect(f.Position.X - HALF, f.Position.Y - FEET, 2 * HALF, HEIGHT))],
            [.. m_board.Aoes.Select(static a => new Rect(a.Position.X - HALF, a.Position.Y - FEET, 2 * HALF, 2 * FEET))]);
    }

    private IEnumerator DisplayPlayedSpellPreview(CardInstance card, Fighter fighter, bool mayGrow)
    {
        yield return ClearPlayedSpellPreview();
        if (!ShowCardPreviewTooltips)
        {
            yield return EndPlayedCard();
            yield break;
        }
        m_isBoardWatched = false;
        var shown = m_playedSpellPreview = new(m_cardTooltipParameters, card);
        shown.Create(fighter);
        Run(shown.FadeIn());
        // What the pointer has been resting on doesn't keep it away.
        if (m_currentTooltip != null)
        {
            m_hasMadeRoom = true;
            RemoveTooltip();
        }
        for (float time = 0, grown = 0; time < PLAYED_SECONDS && !IsPlayedCardInTheWay; time += Clock.DeltaUnscaled)
        {
            bool isLarge = mayGrow && !m_isBoardWatched && time < LARGE_SECONDS && !IsBoardCovered;
            grown = Math.Clamp(grown + (isLarge ? 1 : -1) * Clock.DeltaUnscaled / GROWING_SECONDS, 0, 1);
            shown.Enlarge(float.Lerp(SMALL, LARGE, grown * (2 - grown)), !isLarge);
            yield return null;
        }
        yield return EndPlayedCard();
    }

    private IEnumerator EndPlayedCard()
    {
        yield return ClearPlayedSpellPreview();
        m_isLate |= m_hasMadeRoom;
        m_hasMadeRoom = false;
    }

    private IEnumerator ClearPlayedSpellPreview()
    {
        if (m_playedSpellPreview is not { } preview)
            yield break;
        yield return preview.FadeOut();
        m_playedSpellPreview = null;
    }

    private void OnMousePhysicalTargetChanged(WithCardTargetLocation? target)
    {
        m_isLate = IsPlayerBusy;
        if (target != m_droppedOn)
            m_droppedOn = null;
        if (IsKeptAway || m_draggedCard != null || m_waitingForSecondaryTarget)
            return;
        RemoveTooltip();
        if (m_isLate)
            return;
        if (target.Is(out SummonController? summon) && (ShowSummonCardTooltips || ShowSummonMovementTooltips))
            ShowWay(summon);
        Func<ITooltip>? make = null;
        if (summon != null)
            make = () => new SummonTooltip(summon, m_fightObjectTooltipParameters, ShowSummonCardTooltips ? m_cardTooltipParameters : null);
        else if (target.Is(out AoeController? aoe) && ShowAoeTooltips)
            make = () => new AoeTooltip(aoe, m_fightObjectTooltipParameters, ShowSummonCardTooltips ? m_cardTooltipParameters : null);
        else if (target.Is(out OvrinView? relic) && ShowOvrinTooltips)
            make = () => new OvrinTooltip(relic, m_fightObjectTooltipParameters, m_cardTooltipParameters);
        else if (target.Is(out GodViewBase? god) && ShowGodTooltips && m_droppedOn == null)
            make = () => new GodTooltip(god);
        else if (target.Is(out BoardPile? pile) && ShowDeckTooltips)
            make = () => new DeckTooltip(pile);
        else if (target.Is(out TrophyView? trophy) && ShowTrophyTooltips)
            make = () => new TrophyTooltip(trophy);
        if (make != null && target.Is(out Component? what))
            m_delayCoroutine = Run(ShowWhenAtRest(what, make));
    }

    private void ShowWay(SummonController summon)
    {
        if (ShowSummonMovementTooltips)
            DisplayMovementTooltip(summon.MovementPoints, summon.FightSide, summon.Coords, untilOvrin: true);
    }

    /// <summary>Not while the pointer only passes.</summary>
    private IEnumerator ShowWhenAtRest(Component what, Func<ITooltip> make)
    {
        bool isHeld = !Pointers.MouseInUse && what.Is(out SummonController? _);
        for (float held = 0; isHeld && held < HOLD; held = InputUtility.IsPointerDown ? held + Clock.Delta : 0)
            yield return null;
        do
            yield return null;
        while ((m_board.MouseIsMoving && !isHeld) || IsLoading(what));
        if (what == null)
            yield break;
        m_currentTooltip = make();
        m_currentTooltip.Create();
    }

    private static bool IsLoading(Component what)
        => (what.Is(out SummonController? summon) && !summon.IsInitialized && !summon.InitializationHasFailed)
            || (what.Is(out AoeController? aoe) && aoe.InitializationState is AoeController.InitilizationState.None or AoeController.InitilizationState.Loading);

    private void OnCardPreviewBegin(CardView card)
    {
        // What lies behind the cards is not what the player reads now.
        RemoveTooltip();
        m_heldCard = null;
        Explain(card, card.Is(out CardView_BonusPa? _) || card.Is(out CardView_SeedReserve? _) ? BESIDE_RESERVES : 1);
    }

    /// <summary>Who takes a card up with a click may want to read it, until he carries it away.</summary>
    private void ExplainHeldCard()
    {
        var hand = ZepMain.FrontGameUI == null ? null : ZepMain.FrontGameUI.PlayerHandView.HandViewCardController;
        var held = hand == null || m_waitingForSecondaryTarget || m_board.CurrentMouseTarget != null ? null : hand.CurrentCardView;
        if (held != null && Vector3.Distance(held.Visual.Position, held.Transform.Position) > CARRIED)
            held = null;
        if (held == m_heldCard)
        {
            if (held != null && m_cardCapacitiesTooltip != null && m_cardCapacitiesTooltip.CardView == held)
                KeepNotesClear(m_cardCapacitiesTooltip, ZepMain.FrontGameUI!.PlayerHandView.TopBeside(held));
            return;
        }
        if (m_heldCard != null)
            OnCardPreviewEnd(m_heldCard);
        m_heldCard = held;
        if (held != null)
            Explain(held, BESIDE_HELD);
    }

    private void Explain(CardView card, float size)
    {
        if (card.TradingCard is var known && known == null)
            return;
        if (m_cardCapacitiesTooltip != null)
            m_cardCapacitiesTooltip.Close(0, 0);
        if (!ShowCapacityTooltips || (known.CardDataAsset.Capacities.Count == 0 && known.CardDataAsset.LinkedCardCapacityDico.Count == 0))
            return;
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        if (m_cardCapacitiesTooltip == null && template != null)
            m_cardCapacitiesTooltip = template.Copy(card.Visual);
        if (m_cardCapacitiesTooltip == null)
            return;
        m_cardCapacitiesTooltip.AttachToCard(card, HorizontalAlignement.AUTOMATIC, VerticalAlignement.BOTTOM);
        m_cardCapacitiesTooltip.Enlarge(size);
        m_cardCapacitiesTooltip.Open(NotesPlace.DELAY, 0.2f, 0.05f);
        m_notesPlace.Begin();
    }

    private void OnCardPreviewEnd(CardView card)
    {
        if (m_cardCapacitiesTooltip != null && (m_cardCapacitiesTooltip.CardView == null || m_cardCapacitiesTooltip.CardView == card))
            m_cardCapacitiesTooltip.Close(0, 0);
    }
}
