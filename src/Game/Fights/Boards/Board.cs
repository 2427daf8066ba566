using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What is shown on the board, and where the pointer is.</summary>
public sealed partial class Board : Component
{
    [Authored] private BoardCellCollection m_cellCollection;
    [Authored] private BoardGodView m_allyBoardGodView, m_opponentBoardGodView;
    [Authored] private BoardPile m_allyDrawingPile, m_allyDiscardPile, m_opponentDrawingPile, m_opponentDiscardPile;
    [Authored] private TrophySlots m_allyTrophySlots = new(), m_opponentTrophySlots = new();
    [Authored] private EnvironmentSpriteReferences m_allySpriteReferences = new(), m_opponentSpriteReferences = new();

    /// <summary>Dimmed with the board.</summary>
    [Authored] private List<TintedSpriteRendererGroup> m_boardTintGroups = [];

    /// <summary>Dropped on each cell of a column that opens for summons.</summary>
    [Authored] private SceneObject? m_spawnAreaSizeChanged;

    private readonly List<IsoObject> m_isoObjects = [];
    private readonly Dictionary<int, FightObject> m_fightObjects = [];
    private readonly List<SummonController> m_summons = [];
    private readonly List<AoeController> m_aoes = [];
    private readonly List<OvrinView> m_ovrins = [];

    /// <summary>Events are being shown.</summary>
    public static bool IsInAction { get; set; }

    public CameraPlayground Camera { get; private set; } = null!;

    public BoardGodView AllyBoardGodView => m_allyBoardGodView;
    public BoardGodView OpponentBoardGodView => m_opponentBoardGodView;

    /// <summary>Null where gods are portraits around the board.</summary>
    public GodView? AllyGodView => m_allyBoardGodView.GodView;
    public GodView? OpponentGodView => m_opponentBoardGodView.GodView;
    public BoardPile AllyDrawingPile => m_allyDrawingPile;
    public BoardPile AllyDiscardPile => m_allyDiscardPile;
    public BoardPile OpponentDrawingPile => m_opponentDrawingPile;
    public BoardPile OpponentDiscardPile => m_opponentDiscardPile;
    public TrophySlots AllyTrophySlots => m_allyTrophySlots;
    public TrophySlots OpponentTrophySlots => m_opponentTrophySlots;
    public IReadOnlyList<SummonController> Summons => m_summons;
    public IReadOnlyList<AoeController> Aoes => m_aoes;
    public IReadOnlyList<OvrinView> Ovrins => m_ovrins;
    public EnvironmentDefinition? GetAllyEnvironmentDefinition { get; private set; }
    public EnvironmentDefinition? GetOpponentEnvironmentDefinition { get; private set; }

    /// <summary>Dresses both halves for the players' gods.</summary>
    public void InitializeEnvironment(PlaygroundView.LoadParameters loaded)
    {
        (GetAllyEnvironmentDefinition, GetOpponentEnvironmentDefinition) = (loaded.AllyEnvironmentDefinition, loaded.OpponentEnvironmentDefinition);
        m_cellCollection.Initialize(loaded.AllyEnvironmentDefinition, loaded.OpponentEnvironmentDefinition, loaded.BackgroundDefinition);
        m_allySpriteReferences.Initialize(loaded.AllyEnvironmentDefinition);
        m_opponentSpriteReferences.Initialize(loaded.OpponentEnvironmentDefinition);
        var colour = loaded.BackgroundDefinition == null ? Colour.White : loaded.BackgroundDefinition.BoardColorModifier;
        foreach (var group in m_boardTintGroups)
            group.SetSpriteColors(colour);
    }

    public void InitializePiles(PlaygroundView.LoadParameters loaded)
    {
        m_allyDrawingPile.Initialize(loaded.AllyCardback);
        m_allyDiscardPile.Initialize(loaded.AllyCardback);
        m_opponentDrawingPile.Initialize(loaded.OpponentCardback);
        m_opponentDiscardPile.Initialize(loaded.OpponentCardback);
    }

    public void InitializeGodViews(PlaygroundView.LoadParameters loaded)
    {
        m_allyBoardGodView.SceneObject.Active = m_opponentBoardGodView.SceneObject.Active = !PlayerPreferences.UseMobileUI;
        if (loaded.AllyGodView != null)
            m_allyBoardGodView.Initialize(loaded.AllyGodView, loaded.AllyPedestal, loaded.AllyTrophy, loaded.AllyTrophyText, loaded.AllyEmotes, isMine: true);
        if (loaded.OpponentGodView != null)
            m_opponentBoardGodView.Initialize(loaded.OpponentGodView, loaded.OpponentPedestal, loaded.OpponentTrophy, loaded.OpponentTrophyText, loaded.OpponentEmotes, isMine: false);
    }

    /// <summary>The gods come.</summary>
    public void AnimationTrigger_PlayGodsIntroAnimation()
    {
        foreach (var god in new[] { AllyGodView, OpponentGodView })
        {
            if (god != null)
                Run(god.PlaySpawnAnimation());
        }
    }

    public void InitializeSpawnArea(FightSide side, int spawnAreaSize)
    {
        if (side == FightSide.Allied)
            m_cellCollection.SetAllySpawnLineCount(spawnAreaSize, GetAllyEnvironmentDefinition);
        else
            m_cellCollection.SetOpponentSpawnLineCount(spawnAreaSize, GetOpponentEnvironmentDefinition);
    }

    /// <summary>Opens further columns for summons, and shows it on the last one.</summary>
    public void ExpandSpawnAreaSize(FightSide side, int spawnAreaSize)
    {
        InitializeSpawnArea(side, spawnAreaSize);
        if (spawnAreaSize < 2 || m_spawnAreaSizeChanged == null)
            return;
        int column = BoardHelper.GetColumn(side, spawnAreaSize);
        for (int row = 0; row < BoardHelper.MAX_ROWS; row++)
        {
            var cell = GetBoardCell(new Coords(column, row));
            if (cell != null)
                m_spawnAreaSizeChanged.Copy(cell.Transform);
        }
    }

    /// <summary>Sinks the cells out of sight; the intro raises them.</summary>
    public void InitCellPositions() => m_cellCollection.InitCellPositions();

    /// <summary>Brings all lines to where they stay.</summary>
    public void AnimationTrigger_EndBoardCellsIntroAnimation() => MoveRows("Blocked1 Statique", "Unblocked1 Statique");

    /// <summary>Sends a wave through every line, another one through those that are blocked.</summary>
    public void MoveRows(string blockedEffect, string unblockedEffect)
    {
        const BoardCellEffect.Type WAVE = BoardCellEffect.Type.LineWaveBaseHeight;
        for (int line = 0; line < BoardHelper.MAX_ROWS; line++)
        {
            bool isBlocked = BoardCellCollection.GetRow(line) is { } row && ZepMain.BoardSynchronizedState?.BlockedRows.Contains(row) == true;
            var wave = ZepMain.BoardCellEffectDictionary == null ? null
                : ZepMain.BoardCellEffectDictionary.GetEffectParameters(isBlocked ? blockedEffect : unblockedEffect, WAVE);
            if (wave != null)
                AddBaseHeightEffect(WAVE, wave, new(wave.Direction == BoardCellEffectDirection.Positive ? 1 : BoardHelper.COLUMNS - 2, line));
        }
    }

    public void RegisterIsoObject(IsoObject o) => m_isoObjects.Add(o);
    public void UnregisterIsoObject(IsoObject o) => m_isoObjects.Remove(o);

    public void AddSummon(SummonController summon)
    {
        var cell = UpdateContainerCell(summon);
        if (cell != null && IsInFrontOfOvrin(summon))
            m_cellCollection.ShowOvrinAttacker(cell);
        m_summons.Add(summon);
        m_fightObjects.Add(summon.Id, summon);
    }

    public void RemoveSummon(SummonController summon)
    {
        if (summon.Parent != null && IsInFrontOfOvrin(summon))
            m_cellCollection.HideOvrinAttacker(summon.Parent);
        m_summons.Remove(summon);
        Forget(summon);
        if (!m_summons.Exists(s => ReferenceEquals(s.Definition, summon.Definition)))
            summon.CardInstance.TradingCard.CardDataAsset.UnloadModelDefinition();
    }

    /// <summary>Lets go of figures that something has destroyed though they are still in the fight.</summary>
    public void ForgetDestroyed()
    {
        m_summons.RemoveAll(static s => s == null);
        m_aoes.RemoveAll(static a => a == null);
        foreach (var (id, found) in m_fightObjects)
        {
            if (found == null)
                m_fightObjects.Remove(id);
        }
    }

    /// <returns>How many cells lay too high or too low for what stands on them.</returns>
    public int SettleCells() => m_cellCollection.Settle(
        [.. m_summons.Where(IsInFrontOfOvrin).Select(static s => s.Parent).OfType<BoardCell>()],
        [.. m_aoes.Where(static a => a.Is(AoeType.Trap)).Select(static a => a.Parent).OfType<BoardCell>()]);

    public void AddAoe(AoeController aoe)
    {
        var cell = UpdateContainerCell(aoe);
        if (cell != null && aoe.Is(AoeType.Trap))
            m_cellCollection.ShowTrap(cell);
        m_aoes.Add(aoe);
        m_fightObjects.Add(aoe.Id, aoe);
    }

    public void RemoveAoe(AoeController aoe)
    {
        if (aoe.Parent != null && aoe.Is(AoeType.Trap))
            m_cellCollection.HideTrap(aoe.Parent);
        m_aoes.Remove(aoe);
        Forget(aoe);
        if (!m_aoes.Exists(a => ReferenceEquals(a.Definition, aoe.Definition)))
            aoe.CardInstance.TradingCard.CardDataAsset.UnloadModelDefinition();
    }

    public void AddOvrin(OvrinView ovrin)
    {
        UpdateContainerCell(ovrin);
        m_ovrins.Add(ovrin);
        m_fightObjects.Add(ovrin.Id, ovrin);
    }

    /// <summary>Its row was closed. If that opens again, another one comes.</summary>
    public void RemoveOvrin(OvrinView ovrin)
    {
        m_ovrins.Remove(ovrin);
        Forget(ovrin);
        ovrin.SceneObject.Destroy();
    }

    private void Forget(BoardObject o)
    {
        m_fightObjects.Remove(o.Id);
        NotifyWithCardTargetLocationRemoved(o);
    }

    /// <summary>Puts a thing that has come to another place into the cell there, and tells which one it is.</summary>
    public BoardCell? UpdateContainerCell(BoardObject o)
    {
        // On its way it belongs to the nearer cell.
        var place = new Coords((int)MathF.Round(o.LocalIsoPosition.X), (int)o.LocalIsoPosition.Y);
        var cell = GetBoardCell(place);
        if (cell != null)
            o.Parent = cell;
        if (CurrentMouseTarget is CardTargetCell target && target.Coords == place)
            (m_nextPhysicalMouseTarget, m_nextPhysicalMouseTargetLocked) = (o, false);
        if (ReferenceEquals(CurrentPhysicalMouseTarget, o))
            m_currentPhysicalMouseTargetInvalidated = true;
        return cell;
    }

    /// <summary>The summons of a player can act from now on.</summary>
    public void ClearSummoningSickness(Fighter fighter)
    {
        var side = ZepMain.FightInfo!.GetSide(fighter.Index);
        foreach (var summon in m_summons)
        {
            if (summon.FightSide == side)
                summon.HasSummoningSickness = false;
        }
    }

    public FightObject? GetFightObject(int id) => m_fightObjects.GetValueOrDefault(id);
    public Option<FightObject> GetFightObjectAt(Coords coords) => m_fightObjects.Values.FirstOption(o => o.Coords == coords);
    public Option<SummonController> GetSummoningAt(Coords coords) => m_summons.FirstOption(o => o.Coords == coords);
    public Option<AoeController> GetAoeAt(Coords coords) => m_aoes.FirstOption(o => o.Coords == coords);
    public Option<OvrinView> GetOvrinAt(Coords coords) => m_ovrins.FirstOption(o => o.Coords == coords);
    public SummonController? GetSummonWithCardInstanceId(CardInstanceId card) => m_summons.Find(s => s.CardInstance.Id == card);

    /// <summary>The summons of a family on one side or both.</summary>
    public IEnumerable<SummonController> GetFightObjects(FightSide side, SummonFamily family)
        => m_summons.Where(s => s.HasFamily(family) && (s.FightSide & side) != 0);

    /// <summary>Null when both sides are asked for, which nobody who wants one pile does.</summary>
    public BoardPile GetPile(FightSide side, PileType type) => (side, type) switch
    {
        (FightSide.Allied, PileType.Deck) => m_allyDrawingPile,
        (FightSide.Allied, PileType.Graveyard) => m_allyDiscardPile,
        (FightSide.Opponent, PileType.Deck) => m_opponentDrawingPile,
        (FightSide.Opponent, PileType.Graveyard) => m_opponentDiscardPile,
        _ => null!,
    };

    /// <exception cref="ArgumentOutOfRangeException">No player has that index.</exception>
    public BoardPile GetDrawingPile(int playerIndex) => GetPile(ZepMain.FightInfo!.GetSide(playerIndex), PileType.Deck);

    /// <exception cref="ArgumentOutOfRangeException">No player has that index.</exception>
    public BoardPile GetDiscardPile(int playerIndex) => GetPile(ZepMain.FightInfo!.GetSide(playerIndex), PileType.Graveyard);

    /// <summary>By the server's count; null off the board.</summary>
    public BoardCell? GetBoardCell(Coords coords) => m_cellCollection.GetCell(coords);

    /// <summary>By its place in the scene, as <see cref="TranslateCellLocation"/> gives it; null off the board.</summary>
    public BoardCell? GetBoardCell(Vector2 location) => m_cellCollection.GetCell(location);

    /// <summary>From the server's count to the place in the scene.</summary>
    public Vector2 TranslateCellLocation(Vector2 location) => BoardCellCollection.GetCellLocation(location);

    /// <summary>Lifts what stands in a cell over everything, or puts it back.</summary>
    public void HighlightCellContent(BoardCell cell, bool value) => m_cellCollection.HighlightCellContent(cell, value);

    /// <summary>Marks the cell of a summon that strikes relics from there.</summary>
    public void ShowOvrinAttacker(BoardCell cell) => m_cellCollection.ShowOvrinAttacker(cell);

    public void HideOvrinAttacker(BoardCell cell) => m_cellCollection.HideOvrinAttacker(cell);

    public void ShowTrap(BoardCell cell) => m_cellCollection.ShowTrap(cell);

    public void HideTrap(BoardCell cell) => m_cellCollection.HideTrap(cell);

    /// <summary>Raises the way that a summon will go.</summary>
    /// <param name="stops">The columns in which its moves end, if areas throw it about.</param>
    public void ShowMovementTooltip(Coords start, FightSide side, int movementPoints, bool untilOvrin, IReadOnlySet<int>? stops = null)
    {
        // The first player's walk up the columns, whoever looks on.
        if (movementPoints > 0)
            m_cellCollection.ShowMovementTooltip(start, side.IsMine() != IsoWorld.Reversed ? 1 : -1, movementPoints, untilOvrin, stops);
    }

    public void HideMovementTooltip() => m_cellCollection.HideMovementTooltip();

    /// <summary>Raises the cells that a card would reach.</summary>
    public void ShowAffectedTooltip(IEnumerable<CardTargetLocationPlayable> targets) => m_cellCollection.ShowAffectedTooltip(targets);

    public void HideAffectedTooltip() => m_cellCollection.HideAffectedTooltip();

    /// <summary>Lets cells move around a place of the scene, and come back.</summary>
    public void AddEffect(BoardCellEffect.Type type, BoardCellEffectParameters parameters, Vector2 origin)
    {
        if (type != BoardCellEffect.Type.LineWaveBaseHeight)
            m_cellCollection.AddEffect(new(type, parameters, origin));
    }

    /// <summary>Raises or lowers a line for good; there is no such effect of another shape.</summary>
    public void AddBaseHeightEffect(BoardCellEffect.Type type, BoardCellEffectParameters parameters, Vector2 origin)
    {
        if (type == BoardCellEffect.Type.LineWaveBaseHeight)
            m_cellCollection.AddBaseHeightEffect(new(type, parameters, origin));
    }

    protected override void WhenCreated() => Camera = new(GameSingleton.Instance.CameraBoard!);

    protected override void WhenDestroyed() => Camera.End();

    protected override void LateFrame()
    {
        Camera.LateUpdate();
        for (int i = 0; i < m_isoObjects.Count; i++)
            m_isoObjects[i].UpdateIfDirty();
    }

    private static bool IsInFrontOfOvrin(SummonController summon) => summon.Coords.x == BoardHelper.GetInFrontOfOvrinColumn(summon.IsMine);
}
