using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace ServerTrials;

/// <summary>Two players without games who fight each other.</summary>
internal sealed class Duel(TestPeer one, NicknameWithTag oneName, TestPeer other, NicknameWithTag otherName, Guid deck)
{
    private const string GAMES = "zep-games", FRIENDS = "zep-friendly-games";

    public void ChooseDecks()
    {
        foreach (var (peer, friend) in new[] { (one, otherName), (other, oneName) })
        {
            Assert.Equal(friend, peer.Await<GetFriendlyDeckEvent>().FriendNickname);
            peer.Send(new FriendlyDeckUsedCmd { FriendNickname = friend, DeckId = deck.ToUuid() }, FRIENDS);
        }
    }

    /// <summary>Brings both to where their programs load the fight.</summary>
    public void Agree()
    {
        one.Send(new CreateFriendlyGameCmd { FriendName = otherName }, FRIENDS);
        other.Await<FriendlyGameRequestEvent>();
        other.Send(new FriendlyAcceptRequestCmd { FriendNickname = oneName }, FRIENDS);
        ChooseDecks();
    }

    /// <summary>Brings both to the first turn.</summary>
    public void Begin()
    {
        Agree();
        Both<GameStartedEvent>(PhaseDone.Loading);
        Both<MulliganStartEvent>(PhaseDone.Playground);
        one.Send(new MulliganChoiceCmd(), GAMES);
        other.Send(new MulliganChoiceCmd(), GAMES);
        Both<OvrinPlacementEvent>(PhaseDone.Mulligan);
        AwaitTurn();
    }

    /// <summary>Ends the turn of whoever is on it, and waits for the next one.</summary>
    public void EndTurn(TestPeer whose)
    {
        whose.Send(new EndOfTurnCmd(), GAMES);
        Both<EndOfTurnEvent>(PhaseDone.SummoningsMovement);
        AwaitTurn();
    }

    private void AwaitTurn()
    {
        one.Await<StartOfTurnEvent>();
        other.Await<StartOfTurnEvent>();
    }

    private void Both<T>(PhaseDone then) where T : class, IMessage
    {
        one.Await<T>();
        other.Await<T>();
        one.Send(new PlayerReadyCmd { Phase = then }, GAMES);
        other.Send(new PlayerReadyCmd { Phase = then }, GAMES);
    }
}
