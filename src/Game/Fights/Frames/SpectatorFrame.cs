/*
 * Lets friends watch the player's fights and lets the player watch theirs. Wishes from the chat
 * and messages from the server both arrive at handlers that the constructor hooks up, and answers
 * go out to the game service through Send. A watch of one's own starts by entering FightState as a
 * spectator and only then asking the server; a kick leads to the main menu or to a new request.
 * When the second player opens his hand, his cards and relics are filled into the running fight.
 * Dispose must be called, or the chat goes on calling a frame that is done.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Google.Protobuf;
using static Corvane.ZEP.PlayerPreferences;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>Watching friends, and being watched by them: whoever has asked, been let in, or been sent away.</summary>
public sealed class SpectatorFrame : ZepMessageFrame
{
    /// <summary>
    /// Kept from the start, so that Dispose unhooks from the very chat that the constructor hooked
    /// into. Without a chat the server's messages are still handled, but a friend who asks to watch
    /// is declined.
    /// </summary>
    private readonly Chat? m_chat = ZepMain.Chat;

    public SpectatorFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<WatchGameRequestCmd>(OnWatchGameRequest);
        WhenReceive<KickedFromWatchEvent>(OnKicked);
        WhenReceive<WatchStopedByEvent>(OnWatchStopped);
        WhenReceive<SecondPlayerInformationEvent>(OnSecondPlayerInformation);
        if (m_chat == null)
            return;
        m_chat.OnWatchRequested += OnWatchRequested;
        m_chat.OnKickWatcher += OnKickWatcherRequested;
        m_chat.IsBeingWatched = IsBeingWatched;
    }

    /// <summary>
    /// Only the one hiding mode gives false. A friend who is let in although watching is disabled
    /// therefore sees the cards too.
    /// </summary>
    private static bool ShowOvrinAndCards => SpectatorAllowed != SpectatorMode.SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN;

    public override void Dispose()
    {
        base.Dispose();
        if (m_chat == null)
            return;
        m_chat.OnWatchRequested -= OnWatchRequested;
        m_chat.OnKickWatcher -= OnKickWatcherRequested;
    }

    /// <summary>
    /// The allied player is the one watched first. His opponent counts only once
    /// OnSecondPlayerInformation has set IsDoubleSpectator: watching A against B gives true for A,
    /// and for B only after that.
    /// </summary>
    private static bool IsBeingWatched(NicknameWithTag name) => ZepMain.FightInfo is { IsSpectator: true } fight
        && (fight.Allied.Nickname.Equals(name) || (fight.IsDoubleSpectator && fight.Opponent.Nickname.Equals(name)));

    private static void Alert(i18nTextKey message)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.SPECTATOR), GameSingleton.GetText(message));
    }

    private void Send(IMessage message) => Write(message, ZepServerConnection.GAME_SERVICE_ID);

    /// <summary>
    /// When watching is disabled, the chat is asked a different question, by which single friends
    /// can still be let in.
    /// </summary>
    private bool IsAllowedAsWatcher(NicknameWithTag name) => m_chat != null && (SpectatorAllowed == SpectatorMode.SPECTATOR_DISABLED
        ? m_chat.IsFriendAllowAsWatcherEvenIfDisable(name) : m_chat.IsFriendAllowAsWatcher(name));

    private void OnWatchGameRequest(WatchGameRequestCmd message)
    {
        var name = message.Nickname;
        if (!IsAllowedAsWatcher(name))
        {
            Send(new WatchGameDeclineRequestCmd { FriendNickname = name });
            return;
        }
        // What the watcher may see is settled before he is accepted; the other way round he would
        // be let in before the setting is sent.
        Send(new ShowAllToWatcherCmd { ShowAll = ShowOvrinAndCards });
        // There is a chat here, since IsAllowedAsWatcher says no without one.
        m_chat!.MarkFriendAsWatching(name, true);
        Send(new WatchGameAcceptRequestCmd { FriendNickname = name });
    }

    /// <summary>
    /// Takes back the mark that OnWatchGameRequest set when the friend was let in.
    /// </summary>
    private void OnWatchStopped(WatchStopedByEvent message)
    {
        if (m_chat != null)
            m_chat.MarkFriendAsWatching(message.FriendName, false);
    }

    private void OnKickWatcherRequested(NicknameWithTag name) => Send(new KickWatcherCmd { FriendNickname = name, Reason = Reason.StopWatch });

    private void OnWatchRequested(NicknameWithTag name) => OnWatchRequested(name, force: false);

    /// <summary>
    /// With force, the two checks against the running watch are skipped. After a kick FightInfo can
    /// still name the watched player, and the wish to reconnect would be dropped as one already
    /// fulfilled.
    /// </summary>
    private void OnWatchRequested(NicknameWithTag name, bool force)
    {
        var state = MainStateMachine.Instance!.CurrentState;
        // Null in a fight of one's own, and also for a spectator whose fight hasn't been created
        // yet.
        var fight = state.Is(out FightState? current) && current.IsSpectator ? ZepMain.FightInfo : null;
        if (!force && fight != null && IsBeingWatched(name))
            return;
        // The other player of the same fight is asked for as a second view, without leaving. That
        // works only after the mulligan; before it the player is told to wait.
        if (!force && fight != null && fight.Opponent.Nickname.Equals(name))
        {
            if (current!.IsCurrentStateAfterMulligan)
                Send(new WatchGameRequestCmd { Nickname = name, SecondPlayer = true });
            else
                Alert(i18nTextKey.SPECTATOR_DOUBLE_NOT_READY);
            return;
        }
        // An invitation may be accepted late, from a fight of one's own; and behind a reward the fight would run unseen.
        if (state == null || state.ChatOccupation == ChatOccupation.InGame || state.ChatOccupation == ChatOccupation.InMatchMaking
            || state.ChatOccupation == ChatOccupation.InTutorial || ChatConversationWindow.HasNews || ZepMain.QuestManagerUI.Running)
        {
            Alert(i18nTextKey.SPECTATOR_ABORT_REASON_BUSY);
            return;
        }
        MainStateMachine.Instance.CallAway(() =>
        {
            // The old watch is ended before a new one is asked for. The second test also finds a
            // watch that has no FightInfo yet.
            if (fight != null || (current != null && current.IsSpectator))
                Send(new StopWatchingCmd());
            // The state must be entered and marked before the request goes out: PrepareGameFrame
            // reads the mark when the fight, or a refusal, comes back.
            MainStateMachine.Instance.Goto<FightState>().IsSpectator = true;
            Send(new WatchGameRequestCmd { Nickname = name, SecondPlayer = false });
        });
    }

    private void OnKicked(KickedFromWatchEvent message)
    {
        // He has left by himself meanwhile.
        if (!MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) || !fight.IsSpectator)
            return;
        if (message.Reason == Reason.StopWatch)
        {
            var alert = PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.SPECTATOR), GameSingleton.GetText(i18nTextKey.SPECTATOR_NOT_ALLOWED_ANYMORE));
            // Hooked to the closing rather than to a button, so the player leaves however the
            // popup is closed.
            alert.OnClose += () => Leave(fight);
            return;
        }
        var popup = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.SPECTATOR), GameSingleton.GetText(i18nTextKey.SPECTATOR_MODE_CHANGED),
            GameSingleton.GetText(i18nTextKey.SPECTATOR_MODE_CHANGED_WHAT_TO_DO), GameSingleton.GetText(i18nTextKey.SPECTATOR_RETURN_TO_LOBBY),
            GameSingleton.GetText(i18nTextKey.SPECTATOR_RECONNECT));
        // Tells the closing handler that the player reconnects. It has to be set before Close, or
        // that handler would send him to the menu.
        bool goesOn = false;
        // Looked up now and not when the player answers. When the message gives no name, the
        // player watched first is taken.
        var watched = message.WatchedName ?? ZepMain.FightInfo?.Allied.Nickname;
        popup.SetOnYesAction(popup.Close).SetOnNoAction(() =>
        {
            goesOn = true;
            popup.Close();
            if (watched != null)
                OnWatchRequested(watched, force: true);
        });
        // Nobody stays before a fight that stands still.
        popup.OnClose += () =>
        {
            if (!goesOn)
                Leave(fight);
        };
    }

    private static void Leave(FightState fight)
    {
        // A popup may be closed long after the fight was left. Only if this same state is still
        // current does the player go to the menu; otherwise he would be torn out of something
        // else.
        if (MainStateMachine.Instance is var states && states != null && states.CurrentState == fight)
            states.Goto<MainMenuState>();
    }

    /// <summary>The other player's cards and relics are open now, too.</summary>
    private static void OnSecondPlayerInformation(SecondPlayerInformationEvent message)
    {
        var hud = ZepMain.FrontGameUI;
        if (ZepMain.Fight is not { } fight || hud == null)
            return;
        fight.Info.IsDoubleSpectator = true;
        // Some are still on their way to the hand.
        foreach (var card in message.OpponentHand)
            fight.Info.Opponent.Deck.AddCard(FightSession.MakeCardInstance(card.Id, card.TradingCardId));
        hud.ActiveDoubleSpectator(message);
        // Others have left it already, and are still seen there.
        foreach (var left in fight.Hierarchy.GetEvents<CardMovedEvent>()
            .Where(static m => m.TradingCard != 0 && ZepMain.FightInfo!.RelativeToMe(m.CardLocationFrom, m.ConcernedFighter) == CardLocation.OpponentHand))
        {
            fight.Info.Opponent.Deck.AddCard(FightSession.MakeCardInstance(left.Card, left.TradingCard));
            hud.TurnOver(left.Card);
        }
        // The message gives only rows, as the opponent's relics share one column.
        int column = BoardHelper.GetColumn(FightSide.Opponent, 0);
        foreach (var position in message.OvrinPlacementEvent?.MyOvrins ?? [])
        {
            // Passes over empty places and relics that are destroyed or already revealed.
            if (fight.Board.GetOvrinAt(new(column, position.RowIndex)) .Value is not { Life: > 0, Revealed: false } relic)
                continue;
            relic.TradingCardId = position.OvrinTradingCard;
            relic.Type = (ZepMain.FindCardData(position.OvrinTradingCard) as OvrinCardData)?.OvrinType ?? default;
            // The model has its type by now; the view gets the same one, if the playground is
            // there and shows a relic at that place.
            if (ZepMain.Playground != null && ZepMain.Playground.Board.GetOvrinAt(relic.Coords).Value is var view && view != null)
                view.Type = relic.Type;
        }
    }
}
