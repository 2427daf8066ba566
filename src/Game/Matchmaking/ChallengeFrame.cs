using Corvane.ZEP.Bars;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.FriendlyGameCreationAbortedEvent.Types;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace Corvane.ZEP.Matchmaking;

/// <summary>Carries friendly fights between two players, from the challenge to the choice of the decks.</summary>
public sealed class ChallengeFrame : ZepMessageFrame
{
    private readonly Chat? m_chat = ZepMain.Chat;

    /// <summary>The player has called it off, but the fight may have begun already.</summary>
    private bool m_hasCalledOff;

    /// <summary>Whether he really means to call it off.</summary>
    private PopupInfoUI? m_question;

    /// <summary>Whom the player has asked and then thought better of it. They may have agreed before they heard of that.</summary>
    private readonly HashSet<NicknameWithTag> m_calledOff = [];

    /// <summary>What hasn't been answered yet, whoever has asked.</summary>
    private readonly HashSet<(NicknameWithTag Name, TournamentId? Tournament)> m_open = [];

    /// <summary>With whom both want a fight, but the player is still asked whether he may leave what he is doing.</summary>
    private readonly HashSet<NicknameWithTag> m_agreed = [];

    public ChallengeFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<FriendlyGameRequestEvent>(OnFriendGameRequested);
        WhenReceive<FriendlyGameCreationAbortedEvent>(OnFriendGameCreationAborted);
        WhenReceive<GetFriendlyDeckEvent>(OnGetFriendlyDeck);
        WhenReceive<GameCreationStatusEvent>(OnGameCreationStatus);
        WhenReceiveEnqueue<OptionEvent>(Allow);
        if (m_chat != null)
            m_chat.OnChallengeRequested += OnChallengeRequested;
        ZepMain.Challenge.OnChallengeRequested += OnChallengeRequested;
        ZepMain.Challenge.OnCancelChallengeRequested += CallOff;
    }

    private static NotificationUI? Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI);

    public override void Dispose()
    {
        base.Dispose();
        m_agreed.Clear();
        // The server forgets them with the link, so nobody would ever answer.
        foreach (var (name, tournament) in m_open.ToList())
            Forget(name, tournament);
        if (m_chat != null)
            m_chat.OnChallengeRequested -= OnChallengeRequested;
        ZepMain.Challenge.OnChallengeRequested -= OnChallengeRequested;
        ZepMain.Challenge.OnCancelChallengeRequested -= CallOff;
    }

    /// <summary>The server says whether friends may be asked for a fight; it comes with the account, which waits for its turn, too.</summary>
    private static IEnumerator Allow(OptionEvent message)
    {
        ZepMain.Challenge.Active = message.AllowChallengeUI;
        yield break;
    }

    private static TournamentId? Read(Uuid? id) => id == null ? null : new(id.ToGuid());

    private static Uuid? Write(TournamentId? id) => id?.Value.ToUuid();

    private void Send(IMessage message) => Write(message, ZepServerConnection.FRIEND_GAME_SERVICE_ID);

    private INamedUser Find(NicknameWithTag name) => (m_chat == null ? null : m_chat.GetFriend(name)) ?? new ChatUser(-1, name);

    private void OnChallengeRequested(NicknameWithTag name, TournamentId? tournament)
    {
        Forget(name, tournament);
        m_open.Add((name, tournament));
        m_calledOff.Remove(name);
        if (Notes.Is(out NotificationUI? notes))
            notes.AddSendDefy(Find(name), () => CallOff(name, tournament));
        if (m_chat != null)
            m_chat.ChallengeWith(name, tournament, CallOff);
        ZepMain.Challenge.ChallengeSent(name, tournament);
        Send(new CreateFriendlyGameCmd { FriendName = name, TournamentId = Write(tournament) });
    }

    private void CallOff(NicknameWithTag name, TournamentId? tournament)
    {
        Forget(name, tournament);
        m_calledOff.Add(name);
        Send(new CancelFriendlyGameCreationCmd { FriendName = name, TournamentId = Write(tournament) });
    }

    private void OnFriendGameRequested(FriendlyGameRequestEvent message)
    {
        var (name, tournament) = (message.FriendNickname, Read(message.TournamentId));
        Forget(name, tournament);
        m_open.Add((name, tournament));
        m_calledOff.Remove(name);
        if (Notes.Is(out NotificationUI? notes))
            notes.AddReceiveDefy(Find(name), Accept, Decline);
        if (m_chat != null)
            m_chat.OnChallengeReceived(name, tournament);
        ZepMain.Challenge.ChallengeReceived(name, tournament, Accept, Decline);

        void Accept()
        {
            Forget(name, tournament);
            Send(new FriendlyAcceptRequestCmd { FriendNickname = name, TournamentId = Write(tournament) });
        }

        void Decline()
        {
            Forget(name, tournament);
            Send(new FriendlyDeclineRequestCmd { FriendNickname = name, TournamentId = Write(tournament) });
        }
    }

    /// <summary>Both want it, and each chooses a deck now.</summary>
    private void OnGetFriendlyDeck(GetFriendlyDeckEvent message)
    {
        var (name, tournament) = (message.FriendNickname, Read(message.TournamentId));
        if (m_calledOff.Contains(name))
            return;
        m_hasCalledOff = false;
        // First, or the chat would call off what can't go on beside a choice of decks.
        Forget(name, tournament);
        ZepMain.Challenge.Agreed(name, tournament);
        m_agreed.Add(name);
        MainStateMachine.Instance!.CallAway(Choose, () =>
        {
            if (m_agreed.Remove(name))
                Send(new CancelFriendlyGameCreationCmd { FriendName = name, TournamentId = Write(tournament) });
        });

        void Choose()
        {
            // It may have been called off meanwhile.
            if (!m_agreed.Remove(name))
                return;
            // Behind the options he wouldn't see that somebody waits for him.
            if (UICreator.Instance.TopUI.Is(out TopUI? top))
                top.GameMenu.ForceClose();
            var state = MainStateMachine.Instance!.Goto<DefyMatchMakingState>();
            (state.OpponentName, state.TournamentId) = (name, tournament);
            state.AskToCallOff = AskToCallOff;
            state.PlayAction = SendDeck;
        }
    }

    private void SendDeck(Deck deck, NicknameWithTag name, TournamentId? tournament) => Send(new FriendlyDeckUsedCmd
    {
        FriendNickname = name, DeckId = deck.Id.Value.ToUuid(), Custom = { MatchMakingFrame.BuildCustoms(deck.God) }, TournamentId = Write(tournament),
    });

    private void AskToCallOff(DefyMatchMakingState choice, Action go, Action stay)
    {
        var (name, tournament) = (choice.OpponentName, choice.TournamentId);
        var popup = m_question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCEL_TITLE),
            GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCEL_DESC, ChatPainter.Literal(name?.Nickname ?? "")), "", GameSingleton.GetText(i18nTextKey.OK),
            GameSingleton.GetText(i18nTextKey.CANCEL));
        bool isAnswered = false;
        popup.SetOnNoAction(popup.Close).SetOnYesAction(() =>
        {
            // The other one may have been faster, and then there is nothing left to leave.
            isAnswered = IsChoosingFor(name);
            popup.Close();
            if (!isAnswered)
                return;
            m_hasCalledOff = true;
            if (name != null)
                Send(new CancelFriendlyGameCreationCmd { FriendName = name, TournamentId = Write(tournament) });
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
        var name = message.FriendName;
        if (IsChoosingFor(name))
        {
            // Who has kept the other one waiting mustn't hear that it was the other's fault.
            bool isTooLate = message.Reason == Reason.Timeout && !((DefyMatchMakingState)MainStateMachine.Instance!.CurrentState!).HasChosen;
            MainStateMachine.Instance!.Goto<MainMenuState>();
            if (message.Reason is Reason.NoReason or Reason.Cancel or Reason.OpponentGone or Reason.Timeout)
                Alert(isTooLate ? "CHALLENGE_TOO_LATE" : nameof(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_DESC), name);
        }
        else if (m_agreed.Remove(name))
            Alert(message.Reason == Reason.Timeout ? "CHALLENGE_TOO_LATE" : nameof(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_DESC), name);
        if (message.Reason == Reason.OpponentNotFount)
            Alert(nameof(i18nTextKey.MATCHMAKING_CHALLENGE_OPPONENT_NOT_FOUND_DESC), name);
        // The server holds a fight that this program could not show.
        if (message.Reason == Reason.AlreadyInGame && m_agreed.Count == 0 && MainStateMachine.Instance!.CurrentState is var state && state != null
            && state.ChatOccupation == ChatOccupation.Idle && !state.Is(out MatchMakingState? _))
            FightState.Rejoin(static () => { });
        Forget(name, Read(message.TournamentId));
    }

    /// <summary>Who calls a fight off while it begins has to fight, or to give up.</summary>
    private void OnGameCreationStatus(GameCreationStatusEvent message)
    {
        var states = MainStateMachine.Instance!;
        // It would lie over the fight.
        if (message.Status == CreationStatus.Created && m_question != null && m_question.IsOpen)
            m_question.Close();
        if (message.Status == CreationStatus.Created && m_hasCalledOff && !states.CurrentState.Is(out MatchMakingState? _) && !states.CurrentState.Is(out FightState? _))
            states.Goto<FightState>();
        m_hasCalledOff = false;
    }

    private static bool IsChoosingFor(NicknameWithTag? name)
        => MainStateMachine.Instance!.CurrentState.Is(out DefyMatchMakingState? choice) && Equals(choice.OpponentName, name);

    private static void Alert(string message, NicknameWithTag name)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.MATCHMAKING_CHALLENGE_CANCELED_TITLE), GameSingleton.GetText(message, ChatPainter.Literal(name.Nickname)));
    }

    /// <summary>Nothing on any screen asks about it any more.</summary>
    private void Forget(NicknameWithTag name, TournamentId? tournament)
    {
        m_open.Remove((name, tournament));
        if (Notes.Is(out NotificationUI? notes))
        {
            notes.RemoveChallenged(name);
            notes.RemoveChallengedBy(name);
            notes.RemoveReDefyProposal(name);
        }
        if (m_chat != null)
            m_chat.EndChallenge(name, tournament);
        ZepMain.Challenge.CancelChallengeWith(name, tournament);
    }
}
