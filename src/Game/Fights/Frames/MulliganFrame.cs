using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>The choice of the opening hand, and what came of it on both sides. It holds everything back until its screen is there.</summary>
public sealed class MulliganFrame : ZepMessageFrame
{
    private bool m_opponentTerminated, m_terminated;

    public MulliganFrame(IStrell1LikeConnection connection, Sequencer sequencer) : base(connection, sequencer)
    {
        WhenReceiveEnqueue<MulliganDoneByOpponentEvent>(OnDoneByOpponent);
        WhenReceiveEnqueue<MulliganDoneEvent>(OnDone);
        WhenReceive<MulliganWarnEndEvent>(m => OnEndWarning?.Invoke(m.TimeRemainingMs));
        Stash();
    }

    /// <summary>Shows the player's own result: the cards that went, those that came for them, and those on top.</summary>
    public event Func<IReadOnlyList<int>, IReadOnlyList<CardInfo>, IReadOnlyList<CardInfo>, IEnumerator>? OnPlayerMulliganDone;

    /// <summary>Shows the opponent's: his hand, and how many cards he changed.</summary>
    public event Func<IReadOnlyList<int>, int, IEnumerator>? OnOpponentMulliganDone;

    /// <summary>Time runs out; in milliseconds.</summary>
    public event Action<float>? OnEndWarning;

    public event Action? OnWaitForOpponent;
    public event Action? OnMulliganDone;

    /// <summary>Gives cards back for others; none keeps the hand.</summary>
    public void MulliganChoiceCmd(IEnumerable<CardInstanceId> cards)
        => Write(new MulliganChoiceCmd { CardIds = { cards.Select(c => c.Value) } }, ZepServerConnection.GAME_SERVICE_ID);

    public override void Dispose()
    {
        base.Dispose();
        OnPlayerMulliganDone = null;
        OnOpponentMulliganDone = null;
        OnEndWarning = null;
        OnWaitForOpponent = OnMulliganDone = null;
    }

    private IEnumerator OnDone(MulliganDoneEvent message)
    {
        yield return OnPlayerMulliganDone?.Invoke(message.CardRemovedIds, message.CardAdded, message.AdditionalCards);
        m_terminated = true;
        TryTerminated();
    }

    private IEnumerator OnDoneByOpponent(MulliganDoneByOpponentEvent message)
    {
        yield return OnOpponentMulliganDone?.Invoke(message.FinalCardsIds, message.CardsChangedCount);
        m_opponentTerminated = true;
        TryTerminated();
    }

    private void TryTerminated()
    {
        if (m_terminated)
            (m_opponentTerminated ? OnMulliganDone : OnWaitForOpponent)?.Invoke();
    }
}
