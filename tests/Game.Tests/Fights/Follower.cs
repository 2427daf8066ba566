using System.Reflection;
using Corvane.ZEP;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Google.Protobuf;

namespace Game.Tests.Fights;

/// <summary>A client without screens: it follows a fight by the messages it gets, with a model of its own.</summary>
internal sealed class Follower
{
    private FightInfo? m_info;
    private BoardSynchronizedState? m_board;
    private DynamicCardValuesDictionary? m_values;
    private History? m_history;

    /// <summary>How far it has followed the fight.</summary>
    public int LastRoot { get; private set; } = -1;

    /// <summary>Lets the model know the cards of a test.</summary>
    public static void UseCards(GameRecords records)
    {
        var cards = records.TradingCards.Values.ToDictionary(c => c.Id, c => MakeAsset(c.Id, records.Cards[c.DataId]));
        ZepMain.FindTradingCard = id => cards.GetValueOrDefault(id);
    }

    public static TradingCardAsset MakeAsset(TradingCardId id, CardData card)
    {
        var data = new CardDataAsset { Data = card };
        var asset = new TradingCardAsset();
        Fill(asset, "m_uuid", id.Value);
        Fill(asset, "m_cardDataAsset", data);
        return asset;
    }

    /// <summary>Makes this follower's model the current one.</summary>
    public void Focus()
    {
        ZepMain.FightInfo = m_info;
        ZepMain.BoardSynchronizedState = m_board;
        ZepMain.DynamicCardValuesDictionary = m_values;
        ZepMain.FightHistory = m_history;
    }

    public void Receive(IMessage message)
    {
        Focus();
        switch (message)
        {
            case GameStartedEvent m:
                Start(m, isReco: false);
                break;
            case ReconnectionGlobalInfoEvent m:
                Start(m.InitialInfo, isReco: true);
                break;
            case MulliganStartEvent m:
                FightModel.Deal(m.CardInfos);
                break;
            case MulliganDoneEvent m:
                FightModel.Apply(m);
                break;
            case MulliganDoneByOpponentEvent m:
                FightModel.Apply(m);
                break;
            case OvrinPlacementEvent m:
                Assert.True(FightModel.PlaceRelics(m));
                break;
            case StartOfTurnEvent m:
                m_info!.GetFighter(m.PlayerIndex)!.ActionPoints = m.RealActionPoints;
                break;
            case GameEventsEvent m:
                LastRoot = Apply(m.Events).OfType<WithRootId>().LastOrDefault()?.RootId ?? LastRoot;
                break;
            case ReconnectionStateInfoEvent m:
                FightModel.Restore(m);
                if (m.State <= ReconnectionStateInfoEvent.Types.PhaseState.MulliganState)
                    break;
                Assert.True(FightModel.PlaceRelics(m.OvrinPlacementEvent));
                Apply(m.CurrentSummonAndAoe);
                Apply(m.CurrentEffect);
                break;
        }
    }

    /// <summary>All that the model knows, as text.</summary>
    public List<string> Describe()
    {
        Focus();
        var lines = new List<string>();
        foreach (var fighter in new[] { m_info!.Allied, m_info.Opponent }.OrderBy(f => f.Index))
        {
            lines.Add($"player {fighter.Index}: {fighter.ActionPoints} points, {fighter.ActionPointReserve} reserve, {fighter.SeedReserve} seeds, {fighter.HandCardCount} in hand, "
                + $"{fighter.DeckCardCount} in pile, {fighter.SpawnAreaSize} columns, graveyard {Join(fighter.GraveyardCardInstanceIds)}, "
                + $"properties {Join(Enum.GetValues<SummonProperty>().Where(fighter.HasProperty))}");
        }
        lines.Add($"hand {Join(m_info.Allied.HandCardInstanceIds.Order().Select(c => $"{c}:{CostOf(c)}"))}");
        lines.Add($"blocked rows {Join(m_board!.BlockedRows.Order())}");
        foreach (var o in m_board.GetOvrins())
            lines.Add($"relic {o.Id} at {o.Coords}: {(o.IsDestroyed ? "ruin" : $"{o.Life} life, properties {Properties(o)}, guard {o.FightObjectProtecting}")}, {(o.Revealed ? o.Type : "hidden")}");
        foreach (var location in m_board.GetSummonLocations())
        {
            var s = m_board.GetSummoningAt(location.Coords).Value;
            lines.Add($"summon {s.Id} of {(s.isMine ? m_info.Allied : m_info.Opponent).Index} at {s.Coords}: {s.Attack} attack, {s.Life} life, {s.Armor} armour, {s.Movement} movement, "
                + $"{s.Resistance} resistance, {s.MovementPoison} poison, range {s.Range?.Min}-{s.Range?.Max}, families {Join(s.Families.Order())}, properties {Properties(s)}, "
                + $"silenced {s.IsSilenced}, guard {s.FightObjectProtecting}, guards {s.FightObjectProtected}, counter {(m_values!.GetCounter(s.CardInstanceId) is { Terminated: false } c ? c.CurrentValue : null)}");
        }
        foreach (var location in m_board.GetAOELocations())
        {
            var a = m_board.GetAoeAt(location.Coords).Value;
            lines.Add($"area {a.Id} of {(a.isMine ? m_info.Allied : m_info.Opponent).Index} at {a.Coords}: {a.Type}, properties {Properties(a)}");
        }
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    /// <summary>All that the server lets a player know, as the same text.</summary>
    public static List<string> Describe(Fight fight, FightPlayer player)
    {
        var lines = new List<string>();
        foreach (var p in fight.Players)
        {
            lines.Add($"player {p.Number}: {p.ActionPoints} points, {p.Reserve} reserve, {p.Seeds} seeds, {p.Hand.Count} in hand, "
                + $"{p.Pile.Count} in pile, {p.SpawnColumns} columns, graveyard {Join(p.Graveyard.Select(c => c.Number))}, properties {Join(p.Properties.Order())}");
        }
        lines.Add($"hand {Join(player.Hand.OrderBy(c => c.Number).Select(c => $"{c.Number}:{fight.Costs.Of(c)}"))}");
        lines.Add($"blocked rows {Join(fight.BlockedRows.Order())}");
        foreach (var o in fight.Players.SelectMany(fight.RelicsOf))
            lines.Add($"relic {o.Number} at {At(o)}: {(o.IsGone ? "ruin" : $"{o.Life} life, properties {Join(o.Properties.Order())}, guard {o.Guard?.Number}")}, {(o.IsRevealed ? o.Type : "hidden")}");
        foreach (var s in fight.Objects.OfType<Summon>())
        {
            lines.Add($"summon {s.Number} of {s.Owner.Number} at {At(s)}: {s.Attack} attack, {s.Life} life, {s.Armor} armour, {s.Movement} movement, "
                + $"{s.Resistance} resistance, {s.Poison} poison, range {s.Range?.Min}-{s.Range?.Max}, families {Join(s.Families.Order())}, properties {Join(s.Properties.Order())}, "
                + $"silenced {s.IsSilenced}, guard {s.Guard?.Number}, guards {s.Guarded?.Number}, counter {s.Card?.Counter?.CurrentValue}");
        }
        foreach (var a in fight.Objects.OfType<Area>())
            lines.Add($"area {a.Number} of {a.Owner.Number} at {At(a)}: {a.Data.AoeType}, properties {Join(a.Properties.Order())}");
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    private static void Fill(object asset, string field, object value)
        => asset.GetType().GetField(field, BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(asset, value);

    private static string At(FightObject o) => $"x: {o.Cell.X}, y: {o.Cell.Y}";

    private static string Properties(FightObjectSynchronizedState state) => Join(state.Properties.Distinct().Order());

    private static string Join<T>(IEnumerable<T> items) => string.Join(' ', items);

    private static List<GameEvent> Apply(IReadOnlyCollection<Corvane.ZEP.Games.Events.GameEventData> records)
    {
        var events = records.ToGameEvents();
        GameEventLogicExecutor.ExecuteImmediate(events);
        Assert.False(GameEventLogicExecutor.IsOutOfStep);
        // The views of the hand keep the cards that come into it; here the deck does.
        foreach (var moved in events.OfType<CardMovedEvent>()
            .Where(m => CardMovedExecutor.RelativeToMe(m.CardLocationTo, m.ConcernedFighter) == CardLocation.OwnHand))
            ZepMain.FightInfo!.Allied.Deck.AddCard(FightModel.MakeCardInstance(moved.Card, moved.TradingCard));
        // As when everything has been shown.
        GameEventLogicExecutor.Hierarchy.Clear();
        ZepMain.BoardSynchronizedState!.Cleanup();
        return events;
    }

    private void Start(GameStartedEvent message, bool isReco)
    {
        FightModel.Create(message.ToFightInfo(isReco, isSpectator: false));
        (m_info, m_board, m_values, m_history) =
            (ZepMain.FightInfo, ZepMain.BoardSynchronizedState, ZepMain.DynamicCardValuesDictionary, ZepMain.FightHistory);
    }

    private string CostOf(int card)
        => m_info!.Allied.GetCardFromDeck(card) is { } known ? $"{m_info.Allied.GetActionPointCostFor(known)}" : "unseen";
}
