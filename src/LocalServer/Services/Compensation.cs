using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The version of the game with which a player began. Nothing that he has was ever better.</summary>
public sealed record FirstVersion : IKept
{
    public static string Kind => "FirstVersion";

    public uint? Id { get; init; }
}

/// <summary>Whoever has cards that the latest version of the game changed may recycle them for a while at the price of making them.</summary>
public sealed class Compensation(Realm realm)
{
    private VersionModifications? m_changes;

    private VersionData? Latest => realm.Records.Versions.Values.MaxBy(static v => v.Id.Value);

    private VersionId Version => Latest?.Id ?? 0;

    private TimeSpan FindLeft(Account account)
        => realm.Store.Recall<FirstVersion>(account).Id != Version.Value && Latest?.RecyclingEndDate is { } end && end.ToUtc() > realm.Now ? end.ToUtc() - realm.Now : TimeSpan.Zero;

    /// <summary>How things stand for a player who signs in. Nobody has to hear of what changed before he came.</summary>
    public VersionModificationEvent Describe(Account account)
    {
        var kept = Load(account);
        if (kept.LastSeenVersionId == null)
        {
            kept.LastSeenVersionId = Version.Value;
            realm.Store.Keep(account, new FirstVersion { Id = Version.Value });
        }
        realm.Store.Save(account, kept);
        (kept.Incremental, kept.RemainingTime) = (false, (ulong)FindLeft(account).TotalMilliseconds);
        return kept;
    }

    public void MarkAsSeen(Account account)
    {
        var kept = Load(account);
        kept.LastSeenVersionId = Version.Value;
        realm.Store.Save(account, kept);
    }

    /// <summary>Not more copies of a card than a deck can hold.</summary>
    public bool Covers(Account account, CardDataId card)
        => FindLeft(account) > TimeSpan.Zero && Changes.RecyclableCards.Contains(card)
            && CountRecycled(Load(account), card) < realm.Records.DeckConfiguration.MaxCardOccurence(realm.Catalogue.GetCardData(card)!.Rarity);

    /// <summary>One more copy was made good.</summary>
    public void Count(Client client, CardDataId card)
    {
        var kept = Load(client.Account);
        int count = CountRecycled(kept, card);
        var lists = new[] { kept.CardsWithQty1, kept.CardsWithQty2, kept.CardsWithQty3 };
        if (count > 0)
            lists[count - 1].Remove(card.Value);
        lists[Math.Min(count, lists.Length - 1)].Add(card.Value);
        realm.Store.Save(client.Account, kept);
        client.Send(new VersionModificationEvent { Incremental = true, CardsWithQty1 = { kept.CardsWithQty1 }, CardsWithQty2 = { kept.CardsWithQty2 }, CardsWithQty3 = { kept.CardsWithQty3 } });
    }

    private VersionModifications Changes
    {
        get
        {
            if (m_changes != null)
                return m_changes;
            var all = new VersionDictionary();
            all.Init(realm.Catalogue);
            return m_changes = all.Find(Version) ?? new(Version, [], []);
        }
    }

    private static int CountRecycled(VersionModificationEvent kept, CardDataId card)
        => kept.CardsWithQty3.Contains(card.Value) ? 3 : kept.CardsWithQty2.Contains(card.Value) ? 2 : kept.CardsWithQty1.Contains(card.Value) ? 1 : 0;

    /// <summary>What was made good under an earlier version counts no more.</summary>
    private VersionModificationEvent Load(Account account)
    {
        var kept = realm.Store.Load<VersionModificationEvent>(account);
        return kept.CurrentVersionId == Version.Value ? kept : new() { CurrentVersionId = Version.Value, LastSeenVersionId = kept.LastSeenVersionId };
    }
}
