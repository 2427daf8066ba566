using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Model;

/// <summary>What is known of one fight. It changes at once and wholly with each message, ahead of everything that is still being shown.</summary>
public abstract class FightModel
{
    private protected FightModel(FightInfo info)
    {
        Info = info;
        Summary = new() { UsedGod = info.Allied.God };
        foreach (int row in info.FightConfig.BlockedRows)
            Board.AddBlockedRow(row);
    }

    /// <summary>A batch of events has changed the model; it can be shown now.</summary>
    public event Action<IReadOnlyList<GameEvent>>? Happened;

    public FightInfo Info { get; }
    public BoardSynchronizedState Board { get; } = new();
    public DynamicCardValuesDictionary CardValues { get; } = new();
    public MatchSummary Summary { get; }

    /// <summary>The screen around the board, as far as the model knows it.</summary>
    public abstract IFightHud? Hud { get; }

    /// <summary>What caused what, among the events that are not shown yet.</summary>
    public GameEventHierarchy Hierarchy { get; } = new();

    /// <summary>An event couldn't be read or applied, so the model may differ from the server's: time to ask for the whole state.</summary>
    public bool IsOutOfStep { get; set; }

    /// <summary>A card as the server names it. One that it hides, or that the client doesn't know, is a card all the same.</summary>
    public static ICardInstance MakeCardInstance(int id, uint tradingCard)
    {
        var card = tradingCard != 0 ? ZepMain.FindTradingCard(tradingCard) : null;
        if (card != null)
            return new CardInstance(id, card);
        if (tradingCard != 0)
            Log.Error($"The card #{id} is of an unknown kind: {tradingCard}.");
        return new UnknownCardInstance(id);
    }

    /// <summary>Forgets what was only kept for showing it; called when nothing is left to show.</summary>
    public void Cleanup()
    {
        Hierarchy.Clear();
        Board.Cleanup();
    }

    protected void Tell(IReadOnlyList<GameEvent> events) => Happened?.Invoke(events);
}
