using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;

namespace Corvane.ZEP.Profiles;

// What the player does with his account. Nothing waits for an answer: it changes the profile, and that tells who listens.
public sealed partial class PlayerProfileSynchronizationFrame
{
    /// <param name="deck">The deck, which has a number of the client's choice if it is new, and must have a name.</param>
    /// <param name="tournament">Null for an ordinary deck.</param>
    public void SaveDeckCmd(Deck deck, TournamentId? tournament = null) => Send(new SaveDeckCmd
    {
        DeckId = deck.Id.Value.ToUuid(),
        GodId = (int)deck.God,
        Name = deck.Name,
        Cards = { deck.CardGuids.Select(c => c.Value) },
        TournamentId = tournament?.Value.ToUuid(),
    });

    public void RemoveDeckCmd(Deck deck, TournamentId? tournament = null)
        => Send(new RemoveDeckCmd { Uuid = deck.Id.Value.ToUuid(), TournamentId = tournament?.Value.ToUuid() });

    /// <summary>Crafts a copy.</summary>
    public void CreateBuyCardCmd(TradingCard card) => Send(new BuyCardCmd { TradingCardId = card.Id.Value });

    /// <summary>Recycles a copy.</summary>
    public void CreateSellCardCmd(TradingCard card, bool doNotUseBonuses)
        => Send(new SellCardCmd { TradingCardId = card.Id.Value, DoNotUseBonuses = doNotUseBonuses });

    public void CreateBuyEvolutiveCardXpCmd(EvolutiveCardId card) => Send(new EvolutiveCardBuyXpCmd { EvolutiveCardId = card.Value });

    public void CreateSelectCardBackCmd(CardBackId back) => Send(new SelectCardBackCmd { SelectedCardBack = back.Value });

    /// <summary>Recycles all copies beyond those that a deck can hold.</summary>
    public void CreateAutoRecycleCmd() => Send(new AutoRecycleCmd());

    /// <summary>Asks for the whole collection again.</summary>
    public void ListCardsCmd() => Send(new ListCollectionCardsCmd());

    public void BuyItemCmd(ShopEntryId item, int quantity) => Send(new BuyItemCmd { ItemId = item.Value, Quantity = (uint)quantity });

    public void OpenBoosterCmd(BoosterId booster)
    {
        m_beforeOpening = m_playerProfile is { } player ? new(player) : null;
        Send(new OpenBoosterCmd { BoosterType = booster.Value });
    }

    public void RunWheelCmd() => Send(new RunWheelCmd());

    private void Send(IMessage command) => Write(command, ZepServerConnection.PLAYER_SERVICE_ID);
}
