using com.corvane.zep.data;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.Services;

public enum Money { Zubels, Fragments, WheelTokens }

/// <summary>What an account owns of which no message tells.</summary>
public sealed record Keepsakes : IKept
{
    public static string Kind => "Keepsakes";

    public HashSet<uint> CardBacks { get; init; } = [];

    /// <summary>In per cent, on all experience of evolutive cards.</summary>
    public int ExperienceBonus { get; set; }

    /// <summary>Points on top for each evolutive card that is played.</summary>
    public int PlayedBonus { get; set; }

    /// <summary>Points on top for each relic that an evolutive card destroys.</summary>
    public int RelicBonus { get; set; }
}

/// <summary>Pays, takes and grants, and tells the player. Nobody else changes what players own.</summary>
public sealed class Purse(Realm realm)
{
    /// <summary>Told what somebody has just paid.</summary>
    internal event Action<Money, long>? Paid;

    public int Count(Client client, Money money) => Read(realm.Accounts.Find(client.Account), money);

    /// <summary>False, and nothing has changed, when there isn't enough.</summary>
    public bool Pay(Client client, Money money, long amount)
    {
        var state = realm.Accounts.Find(client.Account);
        if (amount < 0 || amount > Read(state, money))
            return false;
        Write(client, state, money, Read(state, money) - amount, fromReward: false);
        Paid?.Invoke(money, amount);
        return true;
    }

    public void Set(Client client, Money money, long amount)
        => Write(client, realm.Accounts.Find(client.Account), money, amount, fromReward: false);

    /// <summary>
    /// Gives all that a reward holds. The client hears of its possessions first and of <paramref name="shownBy"/> last: that message
    /// opens the reward's screen, which lets the numbers roll.
    /// </summary>
    /// <param name="isShown">Such a screen opens later and by another message, as after a fight.</param>
    public void Give(Client client, Reward reward, IMessage? shownBy = null, bool isShown = false)
    {
        GiveOne(client, WithOfferings(client.Account, reward), isShown || shownBy != null);
        if (shownBy != null)
            client.Send(shownBy);
    }

    /// <summary>Several rewards that one screen shows one after the other.</summary>
    public void GiveAll(Client client, IEnumerable<Reward> rewards, IMessage shownBy)
    {
        foreach (var reward in rewards)
            Give(client, reward, isShown: true);
        client.Send(shownBy);
    }

    /// <summary>
    /// Opens a packet: false, and nothing has changed, when the player has none of this kind. The client hears of the cards first, and
    /// counts the packet down by itself.
    /// </summary>
    public bool Open(Client client, uint booster, Func<IReadOnlyCollection<uint>> draw)
    {
        var balance = FindBalance(client.Account);
        if (balance.Booster.FirstOrDefault(b => b.Id == booster) is not { Quantity: > 0 } kept)
            return false;
        kept.Quantity--;
        realm.Store.Save(client.Account, balance);
        var cards = draw();
        client.Send(new BoosterContentEvent { BoosterType = booster, TradingCards = { cards } });
        realm.Collections.Change(client, cards.CountBy(c => c));
        client.Send(balance);
        return true;
    }

    /// <summary>Takes offerings out of the album, and what they have completed with them. A reward that was claimed stays.</summary>
    public void TakeOfferings(Client client, IReadOnlyCollection<uint> offerings)
    {
        var owned = realm.Store.Load<OfferingsOwnedEvent>(client.Account);
        var lost = owned.Revealed.Concat(owned.Unrevealed).Intersect(offerings).ToHashSet();
        if (lost.Count == 0)
            return;
        var left = new OfferingsOwnedEvent { Revealed = { owned.Revealed.Where(o => !lost.Contains(o)) }, Unrevealed = { owned.Unrevealed.Where(o => !lost.Contains(o)) } };
        realm.Store.Save(client.Account, left);
        var sheets = realm.Store.Load<OfferingsSheetsEvent>(client.Account);
        var open = sheets.DoneIds.Where(s => realm.Records.OfferingSheets[s].Offerings.Exists(o => lost.Contains(o.Value))).ToList();
        foreach (uint sheet in open)
            sheets.DoneIds.Remove(sheet);
        if (open.Count > 0)
            realm.Store.Save(client.Account, sheets);
        TakeBonuses(client.Account, lost);
        client.Send(new OfferingsModificationEvent { Removed = { lost } });
    }

    /// <summary>The amounts of money and the packets of an account.</summary>
    public BalanceEvent FindBalance(Account account)
    {
        var state = realm.Accounts.Find(account);
        var balance = realm.Store.Load<BalanceEvent>(account);
        (balance.Zubel, balance.Fragment, balance.WheelToken) = ((uint)state.Zubels, (uint)state.Fragments, (uint)state.WheelTokens);
        return balance;
    }

    public bool Owns(Account account, CustomisationId customisation)
    {
        var owned = realm.Store.Load<CustomisationCollectionEvent>(account);
        return owned.Seen.Contains(customisation.Value) || owned.New.Contains(customisation.Value);
    }

    /// <summary>They would add up if the offerings that brought them could be had again and again.</summary>
    private void TakeBonuses(Account account, IEnumerable<uint> offerings)
    {
        var bonuses = offerings.Select(o => realm.Records.Offerings.GetValueOrDefault(o)?.Details).OfType<AbstractRewardOfferingDetailsData>().Select(static d => d.Reward)
            .OfType<EvolutiveCardXpBonusRewardItemData>();
        if (Rewards.Draw(bonuses, realm).EvoCardXpBonus is not { } sum)
            return;
        var keepsakes = realm.Store.Recall<Keepsakes>(account);
        keepsakes.ExperienceBonus = Math.Max(0, keepsakes.ExperienceBonus - (sum.OverallBonusFactor ?? 0));
        keepsakes.PlayedBonus = Math.Max(0, keepsakes.PlayedBonus - (sum.BonusOnCardPlayed ?? 0));
        keepsakes.RelicBonus = Math.Max(0, keepsakes.RelicBonus - (sum.BonusOnOvrinDestroyed ?? 0));
        realm.Store.Keep(account, keepsakes);
    }

    private static int Read(PlayerAccountLoadedEvent state, Money money)
        => money switch { Money.Zubels => state.Zubels, Money.Fragments => state.Fragments, _ => state.WheelTokens };

    private void GiveOne(Client client, Reward reward, bool isShown)
    {
        var cards = reward.TradingCardIds.CountBy(c => c).ToDictionary();
        // A god's deck is played as it comes. Fifty marks on it would hide what packets bring.
        var news = cards.Keys.ToHashSet();
        GiveGods(client, reward.GodUnlocked, cards);
        realm.Collections.Change(client, cards, news);
        GiveCustomisations(client, reward.Customisations);
        GiveOfferings(client, reward.Offerings);
        Keep(client.Account, reward);
        foreach (var (money, amount) in new[] { (Money.Zubels, reward.Zubels), (Money.Fragments, reward.Fragments), (Money.WheelTokens, reward.WheelTokens) })
        {
            var state = realm.Accounts.Find(client.Account);
            if (amount is not (null or 0))
                Write(client, state, money, (long)Read(state, money) + amount.Value, isShown);
        }
        GiveBoosters(client, reward.BoosterUUID);
    }

    private void GiveBoosters(Client client, IReadOnlyCollection<uint> boosters)
    {
        if (boosters.Count == 0)
            return;
        var balance = FindBalance(client.Account);
        foreach (var (id, count) in boosters.CountBy(b => b))
        {
            var kept = balance.Booster.FirstOrDefault(b => b.Id == id);
            if (kept == null)
                balance.Booster.Add(kept = new() { Id = id });
            kept.Quantity += (uint)count;
        }
        realm.Store.Save(client.Account, balance);
        client.Send(balance);
    }

    private void Write(Client client, PlayerAccountLoadedEvent state, Money money, long amount, bool fromReward)
    {
        int sum = (int)Math.Clamp(amount, 0, int.MaxValue);
        IMessage news;
        switch (money)
        {
            case Money.Zubels:
                news = new PlayerZubelsEvent { Zubels = state.Zubels = sum, FromReward = fromReward };
                break;
            case Money.Fragments:
                news = new PlayerFragmentEvent { Fragments = state.Fragments = sum, FromReward = fromReward };
                break;
            default:
                news = new PlayerWheelTokensEvent { WheelTokens = state.WheelTokens = sum, FromReward = fromReward };
                break;
        }
        realm.Accounts.Save(client.Account, state);
        client.Send(news);
    }

    /// <summary>With a god come the cards of his deck, as far as the player hasn't got them.</summary>
    private void GiveGods(Client client, IEnumerable<int> gods, Dictionary<uint, int> cards)
    {
        var state = realm.Accounts.Find(client.Account);
        var fresh = gods.Distinct().Except(state.GodDecksUnlocked).ToList();
        if (fresh.Count == 0)
            return;
        var owned = realm.Collections.Count(client.Account);
        foreach (var (card, count) in fresh.SelectMany(g => realm.Collections.CardsOf((God)g)))
        {
            int missing = count - owned.GetValueOrDefault(card) - cards.GetValueOrDefault(card);
            if (missing > 0)
                cards[card] = cards.GetValueOrDefault(card) + missing;
        }
        state.GodDecksUnlocked.Add(fresh);
        realm.Accounts.Save(client.Account, state);
        realm.Collections.TakeNewCards(client.Account);
        client.Send(new PlayerGodDecksUnlockedEvent { Unlocked = { state.GodDecksUnlocked } });
    }

    private void GiveCustomisations(Client client, IEnumerable<uint> customisations)
    {
        var owned = realm.Store.Load<CustomisationCollectionEvent>(client.Account);
        var fresh = customisations.Distinct().Except(owned.Seen).Except(owned.New).ToList();
        if (fresh.Count == 0)
            return;
        owned.New.Add(fresh);
        realm.Store.Save(client.Account, owned);
        foreach (uint id in fresh)
            client.Send(new CustomisationUnlockedEvent { CustomisationId = id });
    }

    private void GiveOfferings(Client client, IEnumerable<uint> offerings)
    {
        var owned = realm.Store.Load<OfferingsOwnedEvent>(client.Account);
        var fresh = offerings.Except(owned.Revealed).Except(owned.Unrevealed).ToList();
        if (fresh.Count == 0)
            return;
        owned.Unrevealed.Add(fresh);
        realm.Store.Save(client.Account, owned);
        client.Send(new OfferingsModificationEvent { Added = { fresh } });

        var sheets = realm.Store.Load<OfferingsSheetsEvent>(client.Account);
        var all = owned.Revealed.Concat(owned.Unrevealed).ToHashSet();
        var done = realm.Records.OfferingSheets.Values.Where(s => s.Offerings.Count > 0 && s.Offerings.TrueForAll(o => all.Contains(o.Value)))
            .Select(s => s.Id.Value).Except(sheets.DoneIds).Except(sheets.RewardedIds).ToList();
        if (done.Count == 0)
            return;
        sheets.DoneIds.Add(done);
        realm.Store.Save(client.Account, sheets);
        client.Send(new OfferingsSheetsEvent { DoneIds = { done } });
    }

    /// <summary>New offerings bring what is inside them, which may be other offerings.</summary>
    private Reward WithOfferings(Account account, Reward reward)
    {
        if (reward.Offerings.Count == 0)
            return reward;
        var owned = realm.Store.Load<OfferingsOwnedEvent>(account);
        var known = owned.Revealed.Concat(owned.Unrevealed).ToHashSet();
        var all = reward.Clone();
        // The list grows meanwhile.
        for (int i = 0; i < all.Offerings.Count; i++)
        {
            if (!known.Add(all.Offerings[i]))
                continue;
            switch (realm.Records.Offerings.GetValueOrDefault(all.Offerings[i])?.Details)
            {
                case CardGainOfferingDetailsData card when realm.Catalogue.GetMainTradingCard(card.CardId) is { } printing:
                    all.TradingCardIds.Add(printing.Id.Value);
                    break;
                case AbstractRewardOfferingDetailsData { Reward: { } inside }:
                    Rewards.Add(all, inside, realm);
                    break;
            }
        }
        return all;
    }

    private void Keep(Account account, Reward reward)
    {
        if (reward.CardBack.Count == 0 && reward.EvoCardXpBonus == null)
            return;
        var keepsakes = realm.Store.Recall<Keepsakes>(account);
        keepsakes.CardBacks.UnionWith(reward.CardBack);
        keepsakes.ExperienceBonus += reward.EvoCardXpBonus?.OverallBonusFactor ?? 0;
        keepsakes.PlayedBonus += reward.EvoCardXpBonus?.BonusOnCardPlayed ?? 0;
        keepsakes.RelicBonus += reward.EvoCardXpBonus?.BonusOnOvrinDestroyed ?? 0;
        realm.Store.Keep(account, keepsakes);
    }
}
