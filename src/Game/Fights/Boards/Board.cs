using System.Numerics;
using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What is shown on the board, and where the pointer is.</summary>
public sealed partial class Board : Component
{
    public const int ColumnCount = 10;
    public const int LineCount = 5;

    [Authored] private BoardPile m_allyDrawingPile = null!, m_allyDiscardPile = null!, m_opponentDrawingPile = null!, m_opponentDiscardPile = null!;
    [Authored] private TrophySlots m_allyTrophySlots = new(), m_opponentTrophySlots = new();

    private readonly List<IsoObject> m_isoObjects = [];
    private readonly Dictionary<int, FightObject> m_fightObjects = [];
    private readonly List<SummonController> m_summons = [];
    private readonly List<AoeController> m_aoes = [];
    private readonly List<OvrinView> m_ovrins = [];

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

    public void InitializeSpawnArea(FightSide side, int spawnAreaSize)
    {
    }

    /// <summary>Opens further columns for summons, and shows it.</summary>
    public void ExpandSpawnAreaSize(FightSide side, int spawnAreaSize)
    {
    }

    /// <summary>Sinks the cells out of sight; the intro raises them.</summary>
    public void InitCellPositions()
    {
    }

    public void RegisterIsoObject(IsoObject o) => m_isoObjects.Add(o);
    public void UnregisterIsoObject(IsoObject o) => m_isoObjects.Remove(o);

    public void AddSummon(SummonController summon)
    {
        m_summons.Add(summon);
        m_fightObjects.Add(summon.Id, summon);
    }

    public void RemoveSummon(SummonController summon)
    {
        m_summons.Remove(summon);
        m_fightObjects.Remove(summon.Id);
    }

    public void AddAoe(AoeController aoe)
    {
        m_aoes.Add(aoe);
        m_fightObjects.Add(aoe.Id, aoe);
    }

    public void RemoveAoe(AoeController aoe)
    {
        m_aoes.Remove(aoe);
        m_fightObjects.Remove(aoe.Id);
    }

    public void AddOvrin(OvrinView ovrin)
    {
        m_ovrins.Add(ovrin);
        m_fightObjects.Add(ovrin.Id, ovrin);
    }

    /// <summary>Puts a thing that has come to another place into the cell there, and tells which one it is.</summary>
    public BoardCell? UpdateContainerCell(BoardObject o) => null;

    public void ClearSummoningSickness(Fighter fighter)
    {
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
    public BoardCell? GetBoardCell(Coords coords) => null;

    /// <summary>By its place in the scene, as <see cref="TranslateCellLocation"/> gives it; null off the board.</summary>
    public BoardCell? GetBoardCell(Vector2 location) => null;

    /// <summary>From the server's count to the place in the scene.</summary>
    public Vector2 TranslateCellLocation(Vector2 location) => location;

    /// <summary>Lifts what stands in a cell over everything, or puts it back.</summary>
    public void HighlightCellContent(BoardCell cell, bool value)
    {
    }

    /// <summary>Raises the way that a summon will go.</summary>
    public void ShowMovementTooltip(Coords start, FightSide side, int movementPoints, bool untilOvrin)
    {
    }

    public void HideMovementTooltip()
    {
    }

    /// <summary>Raises the cells that a card would reach.</summary>
    public void ShowAffectedTooltip(IEnumerable<CardTargetLocationPlayable> targets)
    {
    }

    public void HideAffectedTooltip()
    {
    }

    /// <summary>Lets cells move around a place of the scene; base-height effects are ignored.</summary>
    public void AddEffect(BoardCellEffect.Type type, BoardCellEffectParameters parameters, Vector2 origin)
    {
    }

    /// <summary>Raises or lowers a line for good.</summary>
    public void AddBaseHeightEffect(BoardCellEffect.Type type, BoardCellEffectParameters parameters, Vector2 origin)
    {
    }
}
