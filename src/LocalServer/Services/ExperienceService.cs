/*
 * Keeps what each account has learned with its evolutive cards, and hands out what a new level
 * brings. The stored record, EvolutiveCardsXpEvent, is also the message: Load sends it whole,
 * while later events carry just the entries that changed. Gains from fights, lessons and the
 * command pass through Learn, which caps, saves and gives the reward of a level; Forget writes its
 * zero without it. Levels aren't stored but derived from the points, so LevelOf has to be asked
 * before the points change if the old level matters.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Player.PlayerPublicProtocol.EvolutiveCardsXpEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The experience of evolutive cards, and what their levels bring.</summary>
public sealed class ExperienceService(Realm realm) : IGameService
{
    /// <summary>
    /// Points before bonuses: one of the first two for a fight, the others for each matching entry
    /// among the deeds.
    /// </summary>
    private const int VICTORY = 40, DEFEAT = 20, PLAYED = 10, RELIC = 20;

    public void Register(GameHandlers handlers)
    {
        handlers.On<EvolutiveCardBuyXpCmd>(Buy);
        handlers.Command("player/cardXP", (client, args) =>
        {
            uint id = uint.Parse(args[0], CultureInfo.InvariantCulture);
            if (!realm.Records.EvolutiveCards.TryGetValue(id, out var card))
                throw new ArgumentException($"There is no evolutive card {id}.");
            var kept = realm.Store.Load<EvolutiveCardsXpEvent>(client.Account);
            // The second argument is the total wished for, while Learn takes a difference: for a
            // card with 30 points, "50" becomes 20 more, and "10" becomes -20. Learn may stop
            // short of the wish, so the answer names the points that the entry really has.
            var news = new EvolutiveCardsXpEvent { CardXp = { Learn(client, kept, card, int.Parse(args[1], NumberStyles.None, CultureInfo.InvariantCulture) - XpOf(kept, card)) } };
            client.Send(news);
            return $"{news.CardXp[0].Xp} points";
        });
    }

    /// <summary>In coins, what the lessons of a card have cost.</summary>
    public int PriceOf(Account account, CardDataId baseCard) => EvolutiveCardHelper.PriceOf(XpOf(realm.Store.Load<EvolutiveCardsXpEvent>(account), Find(baseCard)));

    /// <summary>An evolutive card is at its beginning again. Answers the cards that its levels have brought, which go with them.</summary>
    public Dictionary<uint, int> Forget(Client client, CardDataId baseCard)
    {
        var card = Find(baseCard);
        var kept = realm.Store.Load<EvolutiveCardsXpEvent>(client.Account);
        // Has to be read before the points are set to zero below, since the level follows from
        // them.
        var offerings = card.GetUnlockedOfferingIds(LevelOf(kept, card)).Select(static o => o.Value).ToList();
        // Cards come in two ways, by offerings and as the card of a level. The base card is left
        // out, as it came before the levels did. Levels not yet reached are named too, but the
        // answer lists only what the collection counts.
        var brought = offerings.Select(o => realm.Records.Offerings.GetValueOrDefault(o)?.Details).OfType<CardGainOfferingDetailsData>().Select(static d => d.CardId)
            .Concat(card.Levels.Select(static l => l.RelatedCardId).Where(c => c != baseCard)).ToHashSet();

        if (kept.CardXp.FirstOrDefault(c => c.EvolutiveCardId == card.Id.Value) is { } entry)
        {
            // The entry stays with zero points instead of being removed, so that the message can
            // tell the client about the change.
            entry.Xp = 0;
            realm.Store.Save(client.Account, kept);
            client.Send(new EvolutiveCardsXpEvent { CardXp = { entry } });
        }
        realm.Purse.TakeOfferings(client, offerings);
        // Counted after the offerings are taken. The cards themselves are only listed here, by
        // printing and number; removing them is left to the caller.
        return realm.Collections.Count(client.Account).Where(c => realm.Cards.DataOf((TradingCardId)c.Key) is { } data && brought.Contains(data.Id)).ToDictionary();
    }

    /// <summary>
    /// Throws if no evolutive card has this card among its levels, so callers must ask only for one
    /// that has.
    /// </summary>
    private EvolutiveCardData Find(CardDataId baseCard) => realm.Records.EvolutiveCards.Values.First(c => c.Levels.Exists(l => l.RelatedCardId == baseCard));

    public void Load(Client client)
    {
        var kept = realm.Store.Load<EvolutiveCardsXpEvent>(client.Account);
        kept.Initial = true;
        client.Send(kept);
        GiveMissing(client, kept);
    }

    /// <summary>
    /// An iterator: nothing is learned or saved until the caller enumerates it. Learn gives the
    /// rewards of a level at once, but the points travel in the message yielded at the end, even if
    /// no card has learned.
    /// </summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (outcome.IsLesson || outcome.IsAbandoned || outcome.Type is GameType.Draft or GameType.Friendly)
            yield break;
        var kept = realm.Store.Load<EvolutiveCardsXpEvent>(client.Account);
        var news = new EvolutiveCardsXpEvent();
        foreach (var card in realm.Records.EvolutiveCards.Values)
        {
            var levels = card.Levels.Select(l => l.RelatedCardId).ToHashSet();
            // Who stayed in the deck has seen nothing, and one that was only lent, as in a god's own deck, learns for nobody.
            if (!outcome.Deeds.Played.Any(IsIt) || !Owns(client.Account, card))
                continue;
            news.CardXp.Add(Learn(client, kept, card, Earn(client.Account, outcome, IsIt)));
            news.TradingCardsUsed.Add(outcome.Deeds.Played.Where(IsIt).Select(c => c.Value).Distinct());

            // Compares the card behind the printing, so every printing of any of its levels counts
            // as the same evolutive card.
            bool IsIt(TradingCardId printing) => realm.Cards.DataOf(printing) is { } data && levels.Contains(data.Id);
        }
        yield return (ResultHandlerType.EvolutiveCards, news);
    }

    /// <summary>The level that one of these cards has for a player.</summary>
    public static int LevelOf(EvolutiveCardsXpEvent kept, EvolutiveCardData card) => EvolutiveCardsHelper.GetLevelAtXp(XpOf(kept, card));

    private static int XpOf(EvolutiveCardsXpEvent kept, EvolutiveCardData card)
        => (int)(kept.CardXp.FirstOrDefault(c => c.EvolutiveCardId == card.Id.Value)?.Xp ?? 0);

    /// <summary>A lesson for money. Only who has the card can teach it.</summary>
    private void Buy(Client client, EvolutiveCardBuyXpCmd command)
    {
        var kept = realm.Store.Load<EvolutiveCardsXpEvent>(client.Account);
        // At the highest level the lesson is refused before any money is touched.
        if (!realm.Records.EvolutiveCards.TryGetValue(command.EvolutiveCardId, out var card) || LevelOf(kept, card) >= EvolutiveCardsHelper.MAX_LEVEL)
            return;
        realm.Store.Together(() =>
        {
            // Ownership is tested first, as && stops there: who lacks the card isn't charged.
            // Learn runs only once Pay has succeeded.
            if (Owns(client.Account, card) && realm.Purse.Pay(client, Money.Zubels, EvolutiveCardsHelper.ZUBEL_COST))
                client.Send(new EvolutiveCardsXpEvent { CardXp = { Learn(client, kept, card, EvolutiveCardsHelper.XP_GAIN, isShown: false) } });
        });
    }

    /// <summary>
    /// The card of any level will do, not just that of the level reached.
    /// </summary>
    private bool Owns(Account account, EvolutiveCardData card) => realm.Collections.Count(account)
        .Any(c => c.Value > 0 && realm.Cards.DataOf((TradingCardId)c.Key) is { } data && card.Levels.Exists(l => l.RelatedCardId == data.Id));

    private int Earn(Account account, FightOutcome outcome, Func<TradingCardId, bool> isIt)
    {
        var bonus = realm.Store.Recall<Keepsakes>(account);
        int xp = (outcome.HasWon ? VICTORY : DEFEAT) + outcome.Deeds.Played.Count(isIt) * (PLAYED + bonus.PlayedBonus)
            + outcome.Deeds.Destroyers.Count(isIt) * (RELIC + bonus.RelicBonus);
        // The percentage is applied last and rounds down. A win with two plays and one destroyer
        // gives 40 + 20 + 20 = 80 without keepsakes; an ExperienceBonus of 25 makes it 100. A
        // defeat with one play gives 30, and with a bonus of 15 that is 34, not 34.5.
        return xp * (100 + bonus.ExperienceBonus) / 100;
    }

    /// <summary>One level at most: the client forgets what lies on one that is skipped.</summary>
    private EvolutiveCardXp Learn(Client client, EvolutiveCardsXpEvent kept, EvolutiveCardData card, int more, bool isShown = true)
    {
        int before = XpOf(kept, card), level = EvolutiveCardsHelper.GetLevelAtXp(before);
        // One point short of the level after next. If level 3 began at 100 points, a card on level
        // 1 would stop at 99, and the rest of the gain would be lost. Where there is no level
        // after next, the points of the highest level are the limit.
        int limit = level + 2 <= EvolutiveCardsHelper.MAX_LEVEL ? EvolutiveCardsHelper.GetXpForLevel(level + 2) - 1 : EvolutiveCardsHelper.XP_AT_MAX_LEVEL;
        var entry = kept.CardXp.FirstOrDefault(c => c.EvolutiveCardId == card.Id.Value);
        if (entry == null)
            kept.CardXp.Add(entry = new() { EvolutiveCardId = card.Id.Value });
        // The sum is made as a long so that a huge gain can't overflow, and a negative one ends at
        // zero.
        entry.Xp = (uint)Math.Clamp((long)before + more, 0, limit);
        realm.Store.Save(client.Account, kept);
        // Levels is read by position, the level being the index. Falling back to a lower level
        // gives nothing and takes nothing.
        if (LevelOf(kept, card) > level && card.Levels.ElementAtOrDefault(level + 1) is { } reached)
            GiveLevel(client, reached, isShown);
        return entry;
    }

    /// <summary>A level may have come to bring more since the player reached it.</summary>
    private void GiveMissing(Client client, EvolutiveCardsXpEvent kept)
    {
        var owned = realm.Store.Load<OfferingsOwnedEvent>(client.Account);
        // Except also drops duplicates, so an offering that two levels name is given once.
        var missing = realm.Records.EvolutiveCards.Values.SelectMany(c => c.GetUnlockedOfferingIds(LevelOf(kept, c))).Select(static o => o.Value)
            .Except(owned.Revealed).Except(owned.Unrevealed).ToList();
        if (missing.Count > 0)
            realm.Purse.Give(client, new() { Offerings = { missing } });
    }

    private void GiveLevel(Client client, EvolutiveCardLevelData level, bool isShown)
    {
        var reward = new Games.RewardPublicProtocol.Reward { Offerings = { level.Offerings.Select(o => o.Value) } };
        // The card of the level is added only if the collection has no entry for it yet; the
        // offerings are given either way.
        if (realm.Catalogue.GetMainTradingCard(level.RelatedCardId) is { } card && !realm.Collections.Count(client.Account).ContainsKey(card.Id.Value))
            reward.TradingCardIds.Add(card.Id.Value);
        realm.Purse.Give(client, reward, isShown: isShown);
    }
}
