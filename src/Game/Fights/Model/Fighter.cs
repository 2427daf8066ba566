/*
 * Keeps one player's points, card counts, card ids, properties and modifiers, and derives from
 * them what a card costs and whether it can be played. Counts and id lists change together through
 * the hand and graveyard methods; the card objects of the graveyard follow through
 * AddCardToGraveyard, which places them by those ids. IsCardPlayable gathers the tests for hand,
 * points, secondary costs and restrictions. The UI methods push values to the HUD and do nothing
 * without one. Side and the checks on piles read ZepMain.FightInfo, so a fight has to be set
 * before they are used.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.Fights.Model;

/// <summary>What the client knows of one player of a fight. The server's events write it; the screens ask it what cards cost and whether
/// they can be played.</summary>
public partial class Fighter(
    NicknameWithTag nickname, God god, Fighter.Stats stats, int index, Fighter.Customisation customisation, DeckInstance deck,
    int deckCount, int draftAllInValue) : WithProperty
{
    /// <summary>The number of columns in which the player may summon.</summary>
    public int SpawnAreaSize = 1;
    /// <summary>
    /// Writing the points or reserves shows nothing by itself; the matching UI method has to be
    /// called afterwards.
    /// </summary>
    public int ActionPoints;
    public int ActionPointReserve;
    public int SeedReserve;
    public int HandCardCount;
    public int DeckCardCount = deckCount;
    public int GraveyardCardCount;

    private readonly List<SummonProperty> m_properties = [];
    /// <summary>
    /// Stays in order of arrival, on which the result of GetActionPointCostFor depends.
    /// </summary>
    private readonly List<CardCostModifier> m_cardCostModifiers = [];
    private readonly Dictionary<int, PlayerDamageBoost> m_damageBoosts = [];
    private readonly List<int> m_handCardInstanceIds = new(10);
    /// <summary>
    /// Oldest first. It may hold ids whose cards aren't in m_graveyardCards yet, and
    /// AddCardToGraveyard takes its order from here.
    /// </summary>
    private readonly List<int> m_graveyardCardInstanceIds = new(45);
    private readonly List<ICardInstance> m_graveyardCards = [];
    /// <summary>
    /// Gates UpdateActionPointsUI but not the reserve methods. Turning it on again draws nothing,
    /// so UpdateActionPointsUI has to be called for the screen to catch up.
    /// </summary>
    private bool m_enableUpdateAPUI = true;

    // By so many cards the counts are ahead of what has been seen.
    private int m_unseenInDeck, m_unseenInGraveyard;

    public NicknameWithTag Nickname { get; } = nickname;
    public God God { get; } = god;

    /// <summary>By which the server names the player.</summary>
    public int Index { get; } = index;

    public int Level => stats.Level;
    public long Ranking => stats.Ranking;
    public int VictoryCount => stats.VictoryCount;
    public int DefeatCount => stats.DefeatCount;
    public Customisation Customisations { get; } = customisation;

    /// <summary>The cards that the client has seen.</summary>
    public DeckInstance Deck { get; } = deck;

    /// <summary>The known cards of the graveyard, the oldest first.</summary>
    public IReadOnlyList<ICardInstance> GraveyardCards => m_graveyardCards;

    public IReadOnlyList<int> HandCardInstanceIds => m_handCardInstanceIds;
    public IReadOnlyList<int> GraveyardCardInstanceIds => m_graveyardCardInstanceIds;
    public int DraftAllInValue { get; } = draftAllInValue;
    public bool IsDraftAllIn => DraftAllInValue > 0;

    /// <summary>Whether changes of the action points are shown.</summary>
    public bool EnableUpdateAPUI { set => m_enableUpdateAPUI = value; }

    /// <summary>
    /// Worked out at each call from the current fight; an index other than the allied one counts as
    /// the opponent's.
    /// </summary>
    public FightSide Side => Index == ZepMain.FightInfo!.Allied.Index ? FightSide.Allied : FightSide.Opponent;

    public void SetProperty(SummonProperty property) => m_properties.Add(property);
    public bool HasProperty(SummonProperty property) => m_properties.Contains(property);
    /// <summary>
    /// A property set twice is held twice, yet one call here drops all copies: sets and unsets
    /// aren't counted against each other.
    /// </summary>
    public void UnsetProperty(SummonProperty property) => m_properties.RemoveAll(p => p == property);

    /// <summary>Takes the place of a boost with the same id.</summary>
    public void AddDamageBoost(int id, int value, CardsFilter? filter) => m_damageBoosts[id] = new(id, value, filter);
    public void RemoveDamageBoost(int id) => m_damageBoosts.Remove(id);

    /// <summary>
    /// Unlike damage boosts, modifiers with the same id stand side by side and all act;
    /// RemoveCardCostModifier takes them all away.
    /// </summary>
    public void AddCardCostModifier(int id, int value, CardsFilter? filter, bool setInsteadOfUpdate, bool immutableSet)
        => m_cardCostModifiers.Add(CardCostModifier.Create(id, value, filter, setInsteadOfUpdate, immutableSet));
    public void RemoveCardCostModifier(int id) => m_cardCostModifiers.RemoveAll(m => m.Id == id);

    public void AddCardInstanceIdToHand(int id)
    {
        HandCardCount++;
        m_handCardInstanceIds.Add(id);
    }

    /// <summary>
    /// The count goes down whether or not the id was listed. The HUD is told at once, ahead of the
    /// animation that takes the card away.
    /// </summary>
    public void RemoveCardInstanceIdFromHand(int id)
    {
        HandCardCount--;
        m_handCardInstanceIds.Remove(id);
        if (ZepMain.FightHud.Is(out IFightHud? hud))
            hud.MarkCardForRemoval(Side, id);
    }

    /// <summary>
    /// Records the id only; the card object comes later, through AddCardToGraveyard.
    /// </summary>
    public void AddCardInstanceIdToGraveyard(int id)
    {
        GraveyardCardCount++;
        m_graveyardCardInstanceIds.Add(id);
    }

    public void RemoveCardInstanceIdFromGraveyard(int id)
    {
        GraveyardCardCount--;
        m_graveyardCardInstanceIds.Remove(id);
    }

    /// <summary>Puts a card where the order of the ids wants it, since animations bring cards later than they are known. Gives its
    /// place.</summary>
    public int AddCardToGraveyard(ICardInstance card)
    {
        // The search covers no more ids than both the count and the list allow. With none, or with
        // an id that isn't found, position is -1, the loop is skipped and the card goes to the
        // end.
        int known = Math.Min(GraveyardCardCount, m_graveyardCardInstanceIds.Count);
        // Searching from the back makes the latest entry count if an id is listed twice.
        int position = known > 0 ? m_graveyardCardInstanceIds.LastIndexOf(card.Id.Value, known - 1, known) : -1;
        for (int i = position + 1; position >= 0 && i < known; i++)
        {
            // Looks for the nearest later id whose card is already here, and puts the new card
            // before it. With ids 7, 9, 12 and cards 7, 12, card 9 finds 12 at place 1 and is
            // inserted there, giving 7, 9, 12.
            int later = m_graveyardCards.FindLastIndex(c => c.Id.Value == m_graveyardCardInstanceIds[i]);
            if (later < 0)
                continue;
            m_graveyardCards.Insert(later, card);
            return later;
        }
        m_graveyardCards.Add(card);
        return m_graveyardCards.Count - 1;
    }

    /// <summary>
    /// Touches the card objects alone; the count and the id are taken off by
    /// RemoveCardInstanceIdFromGraveyard.
    /// </summary>
    public void RemoveCardFromGraveyard(int id)
    {
        int position = m_graveyardCards.FindIndex(c => c.Id.Value == id);
        if (position >= 0)
            m_graveyardCards.RemoveAt(position);
        else
            Log.Warning($"[Fighter] Failed to find card {id} to remove from graveyard for fighter {Index}.");
    }

    /// <summary>How many cards a pile has for who watches them come and go.</summary>
    public int GetSeenCount(PileType pile) => Math.Max(0, pile == PileType.Deck ? DeckCardCount - m_unseenInDeck : GraveyardCardCount - m_unseenInGraveyard);

    /// <summary>
    /// The change carries the sign of the count's own change. If a draw takes DeckCardCount from 20
    /// to 19 and -1 is added here, GetSeenCount still gives 19 - (-1) = 20, until +1 is added once
    /// the draw has been seen. A pile other than Deck is taken for the graveyard.
    /// </summary>
    public void AddUnseen(PileType pile, int change) => (pile == PileType.Deck ? ref m_unseenInDeck : ref m_unseenInGraveyard) += change;

    /// <summary>Nothing is left to be shown.</summary>
    public void ClearUnseen() => m_unseenInDeck = m_unseenInGraveyard = 0;

    /// <summary>Forgets all cards, before the server tells them anew.</summary>
    public void ClearCards()
    {
        m_handCardInstanceIds.Clear();
        m_graveyardCardInstanceIds.Clear();
        m_graveyardCards.Clear();
        // DeckCardCount, properties, boosts and cost modifiers keep their values.
        HandCardCount = GraveyardCardCount = 0;
        ClearUnseen();
    }

    public ICardInstance? GetCardFromDeck(int cardId) => Deck.GetCard(cardId);

    /// <summary>
    /// Adds up the boosts whose filter accepts the card; 0 if there are none.
    /// </summary>
    public int GetDamageBoostFor(ICardInstance card) => m_damageBoosts.Values.Where(b => b.AcceptsCard(card)).Sum(b => b.Value);

    /// <summary>What a card costs now. Changes act in the order in which they came; the first immutable one wins outright.</summary>
    public int GetActionPointCostFor(ICardInstance card)
    {
        if (!card.HasTradingCard)
        {
            Log.Warning(" Fighter: GetActionPointCostFor: we should not to be here, this should have been prevent before");
            return 0;
        }
        int baseCost = ZepMain.GetCardCharac(card).CostAP;
        int cost = baseCost;
        foreach (var modifier in m_cardCostModifiers.Where(m => m.AcceptsCard(card)))
        {
            // Works on the base cost, so whatever earlier modifiers did is dropped and later ones
            // aren't reached. This result also skips the lower limit of 0 below.
            if (modifier is CardCostSetModifier { Immutable: true })
                return modifier.ApplyModification(baseCost);
            cost = modifier.ApplyModification(cost);
        }
        // The limit is applied once, at the end, so a cost may fall below 0 in between and be
        // raised again by a later modifier.
        return Math.Max(0, cost);
    }

    /// <summary>
    /// A card of unknown kind passes, since its cost can't be read; CanPlay turns it down. The hand
    /// is left out of the test when checkCardInHand is false.
    /// </summary>
    public bool IsCardPlayable(ICardInstance cardInstance, bool checkCardInHand)
        => !cardInstance.HasTradingCard
            || ((!checkCardInHand || IsCardStillInHand(cardInstance)) && HasEnoughActionPointFor(cardInstance)
                && CanPaySecondaryCostfor(cardInstance) && !HasRestrictionsFor(cardInstance));

    /// <summary>The card can be paid for, nothing forbids it, and there is something to play it on.</summary>
    public bool CanPlay(ICardInstance card)
        => card.HasTradingCard && IsCardPlayable(card, true) && ZepMain.CardTargetValidator.GetPlayableTargets(card).Any();

    /// <summary>Only points are lacking, and the reserve has them.</summary>
    public bool WouldReservePayFor(ICardInstance card)
        => card.HasTradingCard && IsCardStillInHand(card) && card.TradingCard.CardData!.SecondaryCosts.Count == 0 && !HasRestrictionsFor(card)
            && !HasEnoughActionPointFor(card) && HasAtLeastActionPoint(GetActionPointCostFor(card) - ActionPointReserve, card);

    /// <summary>
    /// Goes by the listed ids, not by HandCardCount.
    /// </summary>
    public bool IsCardStillInHand(ICardInstance card) => m_handCardInstanceIds.Contains(card.Id.Value);

    public bool HasEnoughActionPointFor(ICardInstance card) => HasAtLeastActionPoint(GetActionPointCostFor(card), card);

    /// <summary>Some pay with cards of their graveyard in place of points.</summary>
    public bool HasAtLeastActionPoint(int value, ICardInstance? cardInstance)
    {
        // Without the property, only the points count and the card plays no part.
        if (!HasProperty(SummonProperty.DiscardFromGraveyardAsApCost))
            return ActionPoints >= value;
        // The card's own graveyard costs draw on the same pile, so they are added before the
        // check: a value of 2 and a secondary cost of 1 need 3 cards there.
        if (cardInstance is { HasTradingCard: true })
            value += cardInstance.TradingCard.CardData!.SecondaryCosts.OfType<CardCost>().Where(c => c.From == CardLocation.OwnGraveyard)
                .Sum(c => c.Quantity);
        return CheckCardCostAvailability(CardLocation.OwnGraveyard, value);
    }

    public bool CanPaySecondaryCostfor(ICardInstance card)
    {
        if (!card.HasTradingCard)
        {
            Log.Warning(" Fighter: CanPaySecondaryCostfor: we should not to be here, this should have been prevented before");
            return true;
        }
        // All costs have to be payable, so a card without any passes. Costs that consume all of
        // something need at least 1 of it, and kinds not listed here don't stop the card.
        return card.TradingCard.CardData!.SecondaryCosts.TrueForAll(cost => cost switch
        {
            CardCost c => CheckCardCostAvailability(c.From, c.Quantity),
            AllAPConsumption => ActionPoints != 0,
            AllAPReserveConsumption => ActionPointReserve != 0,
            ApReserveCost c => ActionPointReserve >= c.Quantity,
            SeedReserveConsumption => SeedReserve != 0,
            _ => true,
        });
    }

    /// <summary>
    /// The property matters for spells and area cards alone; other types are never restricted here.
    /// </summary>
    public bool HasRestrictionsFor(ICardInstance card)
        => card.CardType is CardType.Spell or CardType.Aoe && HasProperty(SummonProperty.CantCastSpells);

    /// <summary>Always from the local player's point of view.</summary>
    public static bool CheckCardCostAvailability(CardLocation from, int quantity)
    {
        // Reads the fight's two fighters rather than this one, so "Own" means the local player's
        // piles even when the question comes from the opponent's Fighter.
        var fight = ZepMain.FightInfo!;
        return from switch
        {
            CardLocation.OwnHand => fight.Allied.HandCardCount >= quantity,
            CardLocation.OwnPile => fight.Allied.DeckCardCount >= quantity,
            CardLocation.OwnGraveyard => fight.Allied.GraveyardCardCount >= quantity,
            CardLocation.OpponentHand => fight.Opponent.HandCardCount >= quantity,
            CardLocation.OpponentPile => fight.Opponent.DeckCardCount >= quantity,
            CardLocation.OpponentGraveyard => fight.Opponent.GraveyardCardCount >= quantity,
            CardLocation.Nowhere or CardLocation.Playground => false,
            _ => true,
        };
    }

    public void UpdateActionPointsUI()
    {
        if (!m_enableUpdateAPUI || !ZepMain.FightHud.Is(out IFightHud? hud))
            return;
        hud.SetActionPoint(Side, ActionPoints);
        hud.RefreshCardsActionPoints(Side);
    }

    /// <summary>
    /// Sets the screen straight to the model's value, without effect, whereas
    /// UpdateActionPointReserveUI steps through values in between.
    /// </summary>
    public void RefreshActionPointReserveUI()
    {
        if (!ZepMain.FightHud.Is(out IFightHud? hud))
            return;
        hud.RefreshCardsSecondaryCosts(Side);
        hud.SetPaReserve(Side, ActionPointReserve, withEffect: false);
    }

    /// <summary>Shows one of several changes in its turn, until the screen has caught up with the model.</summary>
    public void UpdateActionPointReserveUI(int valueAfter)
    {
        // Once the HUD shows the model's value, later calls are ignored, so a leftover step can't
        // move it away again.
        if (!ZepMain.FightHud.Is(out IFightHud? hud) || hud.GetPaReserve(Side) == ActionPointReserve)
            return;
        hud.RefreshCardsSecondaryCosts(Side);
        hud.SetPaReserve(Side, valueAfter, withEffect: true);
    }

    /// <summary>
    /// Brings the display to the model's value without effect, and also cancels a seed play that is
    /// still unanswered.
    /// </summary>
    public void ResetSeedReserveUI()
    {
        if (!ZepMain.FightHud.Is(out IFightHud? hud))
            return;
        hud.RefreshCardsSecondaryCosts(Side);
        hud.SetSeedReserve(Side, SeedReserve, withEffect: false);
        hud.ResetSeedReserve(Side);
    }

    /// <inheritdoc cref="UpdateActionPointReserveUI"/>
    public void UpdateSeedReserveUI(int valueAfter)
    {
        if (!ZepMain.FightHud.Is(out IFightHud? hud) || hud.GetSeedReserve(Side) == SeedReserve)
            return;
        hud.RefreshCardsSecondaryCosts(Side);
        hud.SetSeedReserve(Side, valueAfter, withEffect: true);
    }

    public readonly record struct Stats(int Level, int VictoryCount, int DefeatCount, long Ranking)
    {
        /// <summary>
        /// A profile without a ranking counts as 0.
        /// </summary>
        public Stats(PlayerProfile profile) : this(profile.Level, profile.VictoryCount, profile.DefeatCount, profile.Ranking ?? 0)
        {
        }
    }
}

/// <summary>The other player, whose cards are hidden at first.</summary>
public sealed class OpponentFighter : Fighter
{
    /// <summary>
    /// For a deck whose cards are known: the count is taken from the deck itself.
    /// </summary>
    public OpponentFighter(NicknameWithTag nickname, God god, Stats stats, int index, Customisation customisation, DeckInstance deck,
        int draftAllInValue)
        : base(nickname, god, stats, index, customisation, deck, deck.Count(), draftAllInValue)
    {
    }

    /// <summary>
    /// For a hidden deck: only its size is known, so Deck starts empty while DeckCardCount holds
    /// the given number.
    /// </summary>
    public OpponentFighter(NicknameWithTag nickname, God god, Stats stats, int index, Customisation customisation, int deckCardCount,
        int draftAllInValue)
        : base(nickname, god, stats, index, customisation, DeckInstance.Empty, deckCardCount, draftAllInValue)
    {
    }
}
