using Corvane.ZEP.Bars;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.FriendlyGameCreationAbortedEvent.Types;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace Corvane.ZEP.Matchmaking;

/// <summary>Carries friendly fights between two players, from the challenge to the choice of the decks.</summary>
public sealed class ChallengeFrame : ZepMessageFrame
{
    private PopupInfoUI? m_question;

    public ChallengeFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<FriendlyGameRequestEvent>(static m => Challenges.Set(m.FriendNickname, Read(m.TournamentId), ChallengeState.Received));
        WhenReceive<FriendlyGameCreationAbortedEvent>(OnFriendGameCreationAborted);
        WhenReceive<GetFriendlyDeckEvent>(OnGetFriendlyDeck);
        WhenReceive<GameCreationStatusEvent>(OnGameCreationStatus);
        WhenReceiveEnqueue<OptionEvent>(Allow);
    }

    private static DirectChallenge Challenges => ZepMain.Challenge;

    public override void Dispose()
    {
        base.Dispose();
        // The server forgets them with the link, so nobody would ever answer.
        Challenges.End(static state => state != ChallengeState.Begun);
    }

    /// <summary>The server says whether friends may be asked for a fight; it comes with the account, which waits for its turn, too.</summary>
    private static IEnumerator Allow(OptionEvent message)
    {
        Challenges.Active = message.AllowChallengeUI;
        yield break;
    }

    private static TournamentId? Read(Uuid? id) => id == null ? null : new(id.ToGuid());

    /// <summary>Both want it, and each chooses a deck now.</summary>
    private void OnGetFriendlyDeck(GetFriendlyDeckEvent message)
    {
        var (name, tournament) = (message.FriendNickname, Read(message.TournamentId));
        // The server may ask twice when each has dared the other.
        if (Challenges.GetState(name, tournament) is ChallengeState.CalledOff or ChallengeState.Agreed || IsChoosingFor(name))
            return;
        // First, or the chat would call off what can't go on beside a choice of decks.
        var challenge = Challenges.Set(name, tournament, ChallengeState.Agreed);
        MainStateMachine.Instance!.CallAway(Choose, () =>
        {
            if (IsAgreed())
                Challenges.CallOff(challenge);
        });

        // It may have been called off meanwhile.
        bool IsAgreed() => Challenges.GetState(name, tournament) == ChallengeState.Agreed;

        void Choose()
        {
            if (!IsAgreed())
                return;
            Challenges.Set(name, tournament, ChallengeState.Begun);
            // Behind the options he wouldn't see that somebody waits for him.
            if (UICreator.Instance.TopUI.Is(out TopUI? top))
                top.GameMenu.ForceClose();
            var state = MainStateMachine.Instance!.Goto<DefyMatchMakingState>();
            (state.OpponentName, state.TournamentId) = (name, tournament);
            state.AskToCallOff = AskToCallOff;
            state.PlayAction = SendDeck;
        }
    }

    private void SendDeck(Deck deck, NicknameWithTag name, TournamentId? tournament) => Write(new FriendlyDeckUsedCmd
    {
        FriendNickname = name, DeckId = deck.Id.Value.ToUuid(), Custom = { MatchMakingFrame.BuildCustoms(deck.God) }, TournamentId = tournament?.Value.ToUuid(),
    }, ZepServerConnection.FRIEND_GAME_SERVICE_ID);

    private void AskToCallOff(DefyMatchMakingState choice, Action go, Action stay)
    {
        var (name, tournament) = (choice.OpponentName!, choice.TournamentId);
        if (m_question != null)
            m_question.Close();
        var popup = m_question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCEL_TITLE),
            GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCEL_DESC, ChatPainter.Literal(name.Nickname)), "", GameSingleton.GetText(i18nTextKey.OK),
            GameSingleton.GetText(i18nTextKey.CANCEL));
        bool isAnswered = false;
        popup.About(choice).SetOnNoAction(popup.Close).SetOnYesAction(() =>
        {
            // The other one may have been faster, and then there is nothing left to leave.
            isAnswered = IsChoosingFor(name);
            popup.Close();
            if (!isAnswered)
                return;
            Challenges.CallOff(new(name, tournament, ChallengeState.Begun));
            go();
        });
        popup.OnClose += () =>
        {
            if (!isAnswered)
                stay();
        };
    }

    private void OnFriendGameCreationAborted(FriendlyGameCreationAbortedEvent message)
    {
        // Who isn't named is who is waited for, or for whom a deck is chosen.
        var opponent = MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? open) ? open.OpponentName : null;
        var (name, tournament) = (message.FriendName ?? Challenges.LastSent?.UserId ?? opponent ?? new(), Read(message.TournamentId));
        if (IsChoosingFor(name))
        {
            // Who has kept the other one waiting mustn't hear that it was the other's fault.
            var choice = (DefyMatchMakingState)MainStateMachine.Instance!.CurrentState!;
            bool isTooLate = message.Reason == Reason.Timeout && !choice.HasChosen;
            choice.GoToMenu();
            if (message.Reason is Reason.NoReason or Reason.Cancel or Reason.OpponentGone or Reason.Timeout)
                Alert(isTooLate ? "CHALLENGE_TOO_LATE" : nameof(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_DESC), name);
        }
        else if (Challenges.GetState(name, tournament) == ChallengeState.Agreed)
            Alert(message.Reason == Reason.Timeout ? "CHALLENGE_TOO_LATE" : nameof(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_DESC), name);
        if (message.Reason == Reason.OpponentNotFount)
            Alert(nameof(i18nTextKey.MATCHMAKING_CHALLENGE_OPPONENT_NOT_FOUND_DESC), name);
        // The server holds a fight that this program could not show.
        if (message.Reason == Reason.AlreadyInGame && MainStateMachine.Instance!.CurrentState is var state && state != null && state.ChatOccupation == ChatOccupation.Idle)
            FightState.Rejoin(static () => { });
        Challenges.Set(name, tournament, ChallengeState.None);
    }

    /// <summary>Who calls a fight off while it begins has to fight, or to give up.</summary>
    private void OnGameCreationStatus(GameCreationStatusEvent message)
    {
        var states = MainStateMachine.Instance!;
        bool hasCalledOff = Challenges.End(static state => state == ChallengeState.CalledOff);
        if (message.Status == CreationStatus.Created && hasCalledOff && !states.CurrentState.Is(out MatchMakingState? _) && !states.CurrentState.Is(out FightState? _))
            states.Goto<FightState>();
    }

    private static bool IsChoosingFor(NicknameWithTag name)
        => MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? choice) && choice.OpponentName is { } rival && Chat.UserNameEquals(rival, name);

    private static void Alert(string message, NicknameWithTag name)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_TITLE), GameSingleton.GetText(message, ChatPainter.Literal(name.Nickname)));
    }
}
