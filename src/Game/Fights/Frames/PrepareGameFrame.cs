using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesSpectatorPublicProtocol.WatchGameAbortEvent.Types;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>Waits for the server to begin a fight, or to give a running one back.</summary>
public sealed class PrepareGameFrame : ZepMessageFrame
{
    public PrepareGameFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<GameStartedEvent>(m => Create(m, isReco: false));
        WhenReceive<ReconnectionGlobalInfoEvent>(m => Create(m.InitialInfo, isReco: true));
        WhenReceive<WatchGameAbortEvent>(OnWatchGameAbort);
    }

    public event Action<FightInfo>? GameCreated;

    /// <summary>Something that came while the fight was still awaited, and is for the fight itself: it may even be over already.</summary>
    public event Action<IMessage>? Followed;

    /// <summary>The player has been told that he can't watch, and leaves when he has read it.</summary>
    public bool IsRefused { get; private set; }

    private static bool IsWatching => MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) && fight.IsSpectator;

    public override void Dispose()
    {
        base.Dispose();
        GameCreated = null;
        Followed = null;
    }

    protected override void PassOn(IMessage message) => Followed?.Invoke(message);

    private void Create(GameStartedEvent message, bool isReco)
    {
        // Only the first one is wanted.
        if (GameCreated == null)
            return;
        if (!Errors.Catch(nameof(PrepareGameFrame),
            () => GameCreated(message.ToFightInfo(isReco, IsWatching, ZepMain.DeckConfiguration, ZepMain.CustomisationDictionary))))
            FightState.Leave();
    }

    private void OnWatchGameAbort(WatchGameAbortEvent message)
    {
        i18nTextKey? reason = message.Reason switch
        {
            WatchAbortReason.Unknown => i18nTextKey.SPECTATOR_ABORT_REASON_UNKNOWN,
            WatchAbortReason.Refused => i18nTextKey.SPECTATOR_ABORT_REASON_REFUSED,
            WatchAbortReason.TargetNotInMatch => i18nTextKey.SPECTATOR_ABORT_REASON_TARGET_NOT_IN_MATCH,
            WatchAbortReason.YouAreBusy => i18nTextKey.SPECTATOR_ABORT_REASON_BUSY,
            WatchAbortReason.NotAllowed => i18nTextKey.SPECTATOR_ABORT_REASON_NOT_ALLOWED,
            WatchAbortReason.BothPlayerHaveToAllowFullWatch => i18nTextKey.SPECTATOR_ABORT_REASON_BOTH_PLAYER_HAVE_TO_FULL_WATCH,
            _ => null,
        };
        // One hand can still be watched, also when the other player has refused his. A watch that runs ends with the name of who was watched, or
        // with none; then a refusal may be the other player's.
        bool leaves = (GameCreated != null || (IsWatching && ZepMain.FightInfo is { } fight && (message.Nickname == null ? message.Reason != WatchAbortReason.Refused : fight.Allied.Nickname.Equals(message.Nickname))))
            && message.Reason != WatchAbortReason.BothPlayerHaveToAllowFullWatch;
        IsRefused |= leaves;
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.SPECTATOR_ABORT), reason is { } key ? GameSingleton.GetText(key) : "").SetOnOkAction(() =>
        {
            if (leaves && IsWatching)
                MainStateMachine.Instance!.Goto<MainMenuState>();
        });
    }
}
