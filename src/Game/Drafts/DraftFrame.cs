/*
 * Turns each action of the player in the draft into one message and writes it to the connection.
 * The methods return nothing and wait for no answer, so callers learn the outcome elsewhere.
 * Commands about the run itself go to the player service; only the creation of a game goes to the
 * game service.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Drafts;

/// <summary>Tells the server what the player does in the draft.</summary>
public sealed class DraftFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    public void GetDraftStateCmd() => Write(new GetDraftStateCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public void MarkDraftVideoSeenCmd() => Write(new MarkDraftVideoSeenCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public void PurchaseDraftEntranceCmd() => Write(new PurchaseDraftEntranceCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public void GetRandomDraftGodCmd() => Write(new GetRandomDraftGodCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public void ValidateDraftGodCmd() => Write(new ValidateDraftGodCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>
    /// The message carries raw values, so each id is unwrapped, in the order given. An empty
    /// sequence still sends the command, with no cards.
    /// </summary>
    public void SelectDraftCardsCmd(IEnumerable<TradingCardId> tradingCardIds)
        => Write(new SelectDraftCardsCmd { TradingCards = { tradingCardIds.Select(c => c.Value) } }, ZepServerConnection.PLAYER_SERVICE_ID);

    public void GetDraftRewardsCmd() => Write(new GetDraftRewardsCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public void ResignDraftCmd() => Write(new ResignDraftCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>The server knows the deck.</summary>
    public void CreateGameCmd(God god, bool allIn)
        => Write(new CreateGameCmd { Type = GameType.Draft, DraftAllIn = allIn, Custom = { MatchMakingFrame.BuildCustoms(god) } }, ZepServerConnection.GAME_SERVICE_ID);
}
