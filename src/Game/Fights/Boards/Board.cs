using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>A pile of cards beside the board.</summary>
public sealed partial class BoardPile : Component
{
    public int Count { get; private set; }

    public void Fill(int count) => Count = count;
}

/// <summary>What is shown on the board, and where the pointer is.</summary>
public sealed partial class Board : Component
{
    [Authored] private BoardPile m_allyDrawingPile = null!, m_allyDiscardPile = null!, m_opponentDrawingPile = null!, m_opponentDiscardPile = null!;

    private readonly Dictionary<int, FightObject> m_fightObjects = [];

    public FightObject? GetFightObject(int id) => m_fightObjects.GetValueOrDefault(id);

    public BoardPile GetPile(FightSide side, PileType type) => (side, type) switch
    {
        (FightSide.Allied, PileType.Deck) => m_allyDrawingPile,
        (FightSide.Allied, _) => m_allyDiscardPile,
        (_, PileType.Deck) => m_opponentDrawingPile,
        _ => m_opponentDiscardPile,
    };

    public void InitializeSpawnArea(FightSide side, int spawnAreaSize)
    {
    }

    public void InitCellPositions()
    {
    }

    public void StartInputs()
    {
    }

    public void UpdateInputsState()
    {
    }
}
