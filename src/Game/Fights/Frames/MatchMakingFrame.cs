/*
 * Starts and cancels the search for a fight, and passes the server's answers on. The two commands
 * only write to the connection and return nothing. What became of them comes later as a
 * GameCreationStatusEvent, which OnGameCreationStatus turns into one of the four public events. A
 * screen should therefore subscribe before it sends a command, and Dispose drops its handlers.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>Asks the server for a fight.</summary>
public sealed class MatchMakingFrame : ZepMessageFrame
{
    public MatchMakingFrame(IStrell1LikeConnection connection) : base(connection)
        => WhenReceive<GameCreationStatusEvent>(OnGameCreationStatus);

    public event Action? OpponentSearched;
    public event Action? GameCreationSuccess;
    public event Action? GameCreationCancelled;

    /// <summary>With the server's number of the error, and the key of its own text, if it has one.</summary>
    public event Action<Guid, string?>? GameCreationError;

    /// <param name="type">The kind of fight.</param>
    /// <param name="deck">What to fight with.</param>
    /// <param name="subType">Of a dungeon, the room.</param>
    public void CreateGameCmd(GameType type, Deck? deck, int? subType = null)
    {
        // Without a deck nothing is sent and no event is raised, so the caller must not wait for
        // an answer.
        if (deck == null)
        {
            Log.Error("No selected deck");
            return;
        }
        // Remembered before the server has answered, so the choice is kept even if the fight is
        // refused or cancelled.
        PlayerPreferences.SetLastSelectedDeck(deck);
        // BuildCustoms leaves out the slots set to NO_CUSTO, so a god with three slots of which
        // one is empty sends two entries.
        Write(new CreateGameCmd { Type = type, DeckId = deck.Id.Value.ToUuid(), SubType = subType, Custom = { BuildCustoms(deck.God) } },
            ZepServerConnection.GAME_SERVICE_ID);
    }

    public void CancelGameCreationCmd() => Write(new CancelGameCreationCmd(), ZepServerConnection.GAME_SERVICE_ID);

    /// <summary>What the player shows of himself with a god.</summary>
    public static IEnumerable<SelectedCustomisationSlot> BuildCustoms(God god) => PlayerPreferences.GetSelectedCustos(god)
        .Where(c => c.Value != CustomisationSlots.NO_CUSTO).Select(c => new SelectedCustomisationSlot { Slot = (int)c.Key, CustomId = c.Value });

    public override void Dispose()
    {
        base.Dispose();
        OpponentSearched = GameCreationSuccess = GameCreationCancelled = null;
        GameCreationError = null;
    }

    private void OnGameCreationStatus(GameCreationStatusEvent message)
    {
        // A status that has no case here is passed over without a log or an event.
        switch (message.Status)
        {
            case CreationStatus.SearchingOpponent:
                OpponentSearched?.Invoke();
                break;
            case CreationStatus.Created:
                GameCreationSuccess?.Invoke();
                break;
            case CreationStatus.Cancelled:
                GameCreationCancelled?.Invoke();
                break;
            case CreationStatus.Error:
                var error = message.ErrorId.ToGuid();
                Log.Error($"Error creating game : {AppErrors.GetMessage(error)}");
                GameCreationError?.Invoke(error, message.ErrorI18NKey);
                break;
        }
    }
}
