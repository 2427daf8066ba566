using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Google.Protobuf;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>One player's end of a fight: what he was told, what he has to answer, whether he is there at all.</summary>
internal sealed class FightSeat(FightEntrant entrant, FightPlayer player, Action<IMessage> send)
{
    private readonly List<(IMessage Message, int? LastRoot)> m_told = [];
    private bool m_hasTurns;

    public FightEntrant Entrant { get; } = entrant;
    public FightPlayer Player { get; } = player;
    public bool IsComputer => Entrant.Key == null;

    public NicknameWithTag Name => Entrant.Profile.NickName ?? new();

    /// <summary>Who watches him sees his cards and relics.</summary>
    public bool ShowsAll { get; set; } = true;

    /// <summary>Has answered what the fight waits for.</summary>
    public bool IsReady { get; set; }

    public bool HasSwapped { get; set; }

    /// <summary>Has come back to the mulligan and doesn't listen to its messages yet.</summary>
    public bool IsReturning { get; set; }

    public bool IsChoosing => !HasSwapped && !IsReturning;

    /// <summary>Loads the fight again, and will ask for its state.</summary>
    public bool IsLoading { get; set; }

    /// <summary>False from the loss of the link until the client has the state of the fight again.</summary>
    public bool IsFollowing { get; set; } = true;

    public void Tell(IMessage message)
    {
        if (IsComputer)
            return;
        // Who loses his link before the first turn gets the whole state; nothing of it must reach him twice.
        m_hasTurns |= message is StartOfTurnEvent or GameFinishedEvent;
        int? root = (message as GameEventsEvent)?.Events.LastOrDefault(HasRoot)?.Int1;
        if (m_hasTurns)
            m_told.Add((message, root));
        if (IsFollowing)
            send(message);
    }

    /// <summary>Says something that only matters now, and so isn't repeated to who missed it.</summary>
    public void Mention(IMessage message)
    {
        if (!IsComputer && IsFollowing)
            send(message);
    }

    /// <summary>Answers a client that is only finding its way back.</summary>
    public void Answer(IMessage message) => send(message);

    /// <summary>The client has the whole state, so that nothing before it will be asked for again.</summary>
    public void StartAfresh()
    {
        m_told.Clear();
        (IsFollowing, IsLoading) = (true, false);
    }

    /// <summary>Repeats what came after the batch that holds this root event.</summary>
    public void Repeat(int lastRoot)
    {
        IsFollowing = true;
        int known = m_told.FindLastIndex(t => t.LastRoot == lastRoot);
        foreach (var (message, _) in m_told.Skip(known + 1))
            send(message);
    }

    /// <summary>Repeats how the fight ended, and what followed.</summary>
    public void RepeatEnd()
    {
        (IsFollowing, IsLoading) = (true, false);
        foreach (var (message, _) in m_told.SkipWhile(t => t.Message is not GameFinishedEvent))
            send(message);
    }

    private static bool HasRoot(GameEventData e)
        => e.EventType is EventType.TurnStarted or EventType.TurnEnded or EventType.MovementPhaseStarted or EventType.CardToBePlayed
            or EventType.APReserveUsed or EventType.AdminCommandEvent;
}
