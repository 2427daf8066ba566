using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using FriendInvite;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests;

/// <summary>
/// Takes the local server's habits away, on which nobody may rely. It then has names of its own for the board's halves, leaves out whatever may be
/// missing, tells who comes back nothing that he has heard, introduces friends before it tells of the friendship, and writes names as their owners do.
/// </summary>
internal sealed class StrangeServer
{
    // Numbers of players and cells: here 0 says something.
    private static readonly HashSet<string> s_needed = ["winnerPlayer", "looserPlayer", "playerTurnIndex", "rowIndex", "columnIndex"];

    private static readonly HashSet<string> s_spare = ["cardBack", "ranking", "timeLeft", "turnTime"];

    private readonly ServerHost m_server;

    // Its habits. More than one may hold for a message.
    private readonly Action<IMessage>[] m_changes;
    private readonly Func<IMessage, IEnumerable<Said>?>[] m_ways;

    // Of the current fight.
    private readonly HashSet<MulliganDoneByOpponentEvent> m_hands = [];
    private readonly List<MulliganStartEvent> m_offers = [];
    private int m_relic, m_wholeHands;
    private GameType m_type;

    private int m_accounts;

    private StrangeServer(ServerHost server)
    {
        m_server = server;
        // What it says otherwise, also inside other messages.
        m_changes =
        [
            Change<GameStartedEvent>(NameTheBoard),
            Change<ReconnectionStateInfoEvent>(TellRivalsHand),
            Change<NicknameWithTag>(WriteAsOwner),
            // Numbers and names of its own. The client sends them back, so nobody plays with such a deck or buys such an offer.
            Change<DeckInfo>(static deck => (deck.Uuid.LowBits, deck.Name) = (deck.Uuid.LowBits ^ 1, deck.Name.ToUpperInvariant())),
            Change<ItemListEvent.Types.Item>(static item => item.Id += item.GodIds.Count > 0 ? 4000u : 0),
            Change<ItemListEvent.Types.Category>(SellMore),
            // In fights.
            Change<GameStartedEvent>(HideComputers),
            Change<MulliganStartEvent>(offer => m_offers.Add(offer)),
            Change<MulliganDoneEvent>(TellWholeHand),
            Change<OvrinPlacementEvent>(relics => m_relic = relics.MyOvrinsIds[0]),
            Change<GameEventsEvent>(SpeakOfRelics),
            Change<GameEventsEvent>(TellKindsLast),
            Change<GameEventsEvent>(static batch => Take(batch, EventType.ActionPointsGainedForTurn)), // the turn's own message tells the points
            Change<GameEventData>(static e => e.Uint1 = e.EventType == EventType.CardMoved && e.Int3 == (int)CardLocation.Playground ? 0 : e.Uint1),
            // In accounts and lessons.
            Change<PlayerAccountLoadedEvent>(static account => account.SeasonRank = null),
            Change<GameEventsEvent>(LoseColumnOfPrisms),
            // The step that a won lesson leads to is neither announced nor told.
            Change<GameFinishedEvent>(static end => end.ResultHandlers.Remove(GameFinishedEvent.Types.ResultHandlerType.TutorialStep)),
            // The last lesson's god is won elsewhere.
            Change<PlayerAccountLoadedEvent>(static account => account.GodDecksUnlocked.Remove((int)God.Wardel)),
            Change<PlayerGodDecksUnlockedEvent>(static gods => gods.Unlocked.Remove((int)God.Wardel)),
        ];
        // What it says twice, later, or not at all. The first one that has an answer holds.
        m_ways =
        [
            Say<MulliganDoneByOpponentEvent>(hand => m_hands.Add(new() { PlayerIndex = hand.PlayerIndex, FinalCardsIds = { hand.FinalCardsIds } }) ? null : []),
            Say<FriendInviteDeletedEvt>(static deleted => [new(deleted, 0)]),
            // The next run is open as soon as this one is over.
            Say<DraftStateEvent>(static state => state.Step == DraftStep.DraftResult ? [new(state), new(new DraftStateEvent { Step = DraftStep.EntrancePurchase })] : null),
            // In fights.
            static message => message is MulliganDoneEvent or MulliganDoneByOpponentEvent or OvrinPlacementEvent ? [new(message, 8)] : null, // once both have chosen
            Say<StartOfTurnEvent>(static turn => [new(turn, 0)]),
            Say<TutorialStateEvent>(static _ => []),
            // Behind all else that is known of the player, or again.
            Say<PlayerAccountLoadedEvent>(account => ++m_accounts % 2 == 0 ? [new(account, 0.4)] : [new(account), new(account, 1.5)]),
        ];
    }

    public static void Make(ServerHost server) => server.Misbehaviour.Stranger = new StrangeServer(server).Say;

    private static Action<IMessage> Change<T>(Action<T> change) where T : IMessage => message =>
    {
        if (message is T one)
            change(one);
    };

    private static Func<IMessage, IEnumerable<Said>?> Say<T>(Func<T, IEnumerable<Said>?> say) where T : IMessage => message => message is T one ? say(one) : null;

    private IEnumerable<Said> Say(IMessage message)
    {
        Change(message);
        return m_ways.Select(w => w(message)).FirstOrDefault(static said => said != null) ?? [new(message)];
    }

    private void Change(IMessage message)
    {
        Array.ForEach(m_changes, c => c(message));
        if (message is GameEventData or TournamentInfo)
            return; // all that they hold is needed
        foreach (var field in message.Descriptor.Fields.InDeclarationOrder().Where(static f => f.FieldType == FieldType.Message))
        {
            object? value = field.Accessor.GetValue(message);
            if (value is IMessage inner)
            {
                Change(inner);
                if (inner.CalculateSize() == 0 && field.ContainingOneof == null)
                    field.Accessor.Clear(message);
            }
            else if (value is IList several)
                several.OfType<IMessage>().ToList().ForEach(Change);
            else if (s_spare.Contains(field.Name) || (value is 0 or 0u or 0L or 0UL or false or "" && !s_needed.Contains(field.Name)))
                field.Accessor.Clear(message);
        }
    }

    private void NameTheBoard(GameStartedEvent start)
    {
        m_hands.Clear();
        m_offers.Clear();
        m_type = start.GameType;
        start.BackgroundName = "Plage";
        foreach (var player in start.Players)
            player.BoardName = $"Half {player.Index}";
    }

    /// <summary>An offer that holds nothing, and one with a packet that nobody knows.</summary>
    private static void SellMore(ItemListEvent.Types.Category category)
    {
        category.Items.Insert(0, new() { Item = new() { Id = 9000, Boosters = { new ItemListEvent.Types.BoosterItem { BoosterType = 99, BoosterCount = 1 } } } });
        category.Items.Insert(0, new());
    }

    /// <summary>The last lesson waits for all of them.</summary>
    private void LoseColumnOfPrisms(GameEventsEvent events)
    {
        if (m_type != GameType.TutorialStep3)
            return;
        foreach (var prism in events.Events.Where(static e => e is { EventType: EventType.NewAOE, CellCoord1.X: 1 }).ToList())
            events.Events.Remove(prism);
    }

    private void TellRivalsHand(ReconnectionStateInfoEvent state)
    {
        if (state.State != ReconnectionStateInfoEvent.Types.PhaseState.MulliganState || m_hands.FirstOrDefault(h => !state.OwnHand.Any(c => h.FinalCardsIds.Contains(c.Id))) is not { } rival)
            return;
        state.OpponentHand.Add(rival.FinalCardsIds);
        state.Piles[rival.PlayerIndex] -= rival.FinalCardsIds.Count;
    }

    private void WriteAsOwner(NicknameWithTag name)
    {
        if (m_server.Accounts.FindByNickname(name.Nickname) is { } owner)
            (name.Nickname, name.Tag) = (owner.Nickname, owner.Tag);
    }

    private void HideComputers(GameStartedEvent start)
    {
        foreach (var player in start.Players.Where(p => m_server.Accounts.FindByNickname(p.Profile.NickName.Nickname) == null))
            player.Profile = null;
    }

    /// <summary>With what went and without, by turns. Without, it names twice what lies on top.</summary>
    private void TellWholeHand(MulliganDoneEvent done)
    {
        if (m_offers.Find(o => o.CardInfos.Any(c => done.CardRemovedIds.Contains(c.CardInstanceId))) is not { } offer)
            return;
        done.CardAdded.Add(offer.CardInfos.Where(c => !done.CardRemovedIds.Contains(c.CardInstanceId)));
        if (m_wholeHands++ % 2 > 0)
            return;
        done.CardRemovedIds.Clear();
        done.CardAdded.Add(done.AdditionalCards);
    }

    /// <summary>What ours never says of them, and what nobody knows yet.</summary>
    private void SpeakOfRelics(GameEventsEvent batch)
    {
        if (batch.Events.FirstOrDefault(static e => e.EventType == EventType.TurnStarted) is not { } turn)
            return;
        batch.Events.Add(new GameEventData { Id = 1_000_000, ParentId = turn.Id, EventType = EventType.Resistance, Int1 = m_relic, ValueModification1 = new() });
        batch.Events.Add(new GameEventData { Id = 1_000_001, ParentId = turn.Id, EventType = (EventType)86 });
    }

    /// <summary>Which relic it was comes behind its fall.</summary>
    private static void TellKindsLast(GameEventsEvent batch)
    {
        foreach (var kind in Take(batch, EventType.OvrinRevealed))
        {
            kind.ParentId = batch.Events.FirstOrDefault(e => e.EventType == EventType.FightObjectRemoved && e.Int1 == kind.Int1)?.Id ?? kind.ParentId;
            batch.Events.Insert(batch.Events.IndexOf(batch.Events.Last(e => e.Id == kind.ParentId || e.ParentId == kind.ParentId)) + 1, kind);
        }
    }

    private static List<GameEventData> Take(GameEventsEvent batch, EventType type)
    {
        var taken = batch.Events.Where(e => e.EventType == type).ToList();
        taken.ForEach(e => batch.Events.Remove(e));
        return taken;
    }
}
