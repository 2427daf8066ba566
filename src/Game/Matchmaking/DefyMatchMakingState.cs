using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tournaments;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The player chooses what to fight a friend with. Who has made the appointment says what becomes of it.</summary>
public sealed partial class DefyMatchMakingState : MatchMakingState
{
    public override ChatOccupation ChatOccupation => ChatOccupation.InMatchMaking;

    public NicknameWithTag? OpponentName { get; set; }

    /// <summary>Null for a fight just for fun.</summary>
    public TournamentId? TournamentId { get; set; }

    /// <summary>The player wants to go, and the other one waits for him: asks, tells the other one, and calls one of the two.</summary>
    public Action<DefyMatchMakingState, Action, Action>? AskToCallOff { get; set; }

    public Action<Deck, NicknameWithTag, TournamentId?>? PlayAction { get; set; }

    /// <summary>The player has chosen, so it is the other one who is waited for.</summary>
    public bool HasChosen => Search is { IsRunning: true };

    public override IPlayerDeckProvider DeckProvider => TournamentId is { } id
        ? new TournamentDeckProvider(ZepMain.PlayerProfile!.DeckProvider, id) : base.DeckProvider;

    public override void Initialize(MatchmakingUI ui)
    {
        base.Initialize(ui);
        ui.DeckSelectionUI.AllowDeckEdit = ui.DeckSelectionUI.AllowDeckUnlock = false;
    }

    /// <summary>The server has called it off with the link.</summary>
    public override void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        if (!FightState.TryRejoin(result))
            Goto<MainMenuState>();
    }

    protected override void SetTexts(MatchmakingUI ui)
    {
        base.SetTexts(ui);
        ui.TitleText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_TITLE_CHALLENGE, ChatPainter.Literal(OpponentName?.Nickname ?? ""));
    }

    protected override GameType GetCurrentGameType()
        => SelectedGod is var god && (god == God.None || ZepMain.PlayerProfile!.IsGodUnlocked(god)) ? GameType.Friendly : god.UnlockGameType();

    protected override void Seek(GameType type, Deck deck) => Search!.Begin(type, deck.God, () => PlayAction?.Invoke(deck, OpponentName!, TournamentId));

    public override bool AskToLeave(Action go, Action stay)
    {
        AskToCallOff?.Invoke(this, go, stay);
        return AskToCallOff != null;
    }

    /// <summary>Back to the cup, if the fight was to be one of it.</summary>
    public void GoToMenu()
    {
        if (TournamentId == null)
            Goto<MainMenuState>();
        else
            Goto<TournamentState>();
    }

    protected override Action<Action>? CallOff => stay => AskToLeave(GoToMenu, stay);

    protected override void ReturnToLastState() => AskToLeave(GoToMenu, static () => { });

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        OpponentName = null;
        AskToCallOff = null;
        PlayAction = null;
        return base.Terminate(transition, nextState);
    }
}
