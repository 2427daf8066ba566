using System.Globalization;
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf.Collections;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The player's account itself, and his preferences.</summary>
public sealed class AccountService(Realm realm) : IGameService
{
    /// <summary>Wins from which on a guest has so much to lose that he is asked for an account of his own.</summary>
    internal const int WINS_TO_KEEP = 3;

    public void Register(GameHandlers handlers)
    {
        handlers.On<UpdateClientPrefsCmd>(UpdatePreferences, static (client, _) => client.Send(new UpdateClientPrefsEvent { Success = false }));
        handlers.On<TutorialBlockUnlockRequest>(UnlockBlock);
        handlers.Ignore<KpiConnectionEvent>();
        handlers.Ignore<KpiEvent>();
        handlers.Command("player/tutoStep", SetStep);
        handlers.Command("player/tutoBlock", SetBlock);
        handlers.Command("player/disconnect", static (client, args) =>
        {
            var reason = args.Length > 0 ? Enum.Parse<DisconnectionReason>(args[0], ignoreCase: true) : DisconnectionReason.ClosedByServer;
            client.Disconnect(Enum.IsDefined(reason) ? reason : throw new ArgumentException($"There is no reason {args[0]}."));
            return "";
        });
    }

    public void Load(Client client)
    {
        var state = Find(client.Account);
        state.SeasonRank.Rank = realm.Ladder.PlaceOf(client.Account);
        if (realm.FullAge == 0)
            state.ParentalConfirmationStatus = ""; // no parent was ever written to, so he may ask again
        // The client asks as soon as it hasn't been done.
        if (realm.Store.Load<PlayerGodStatisticsLoadedEvent>(client.Account).AllGodStats.Sum(static g => g.Victories) < WINS_TO_KEEP)
            state.TutorialBlocks.Add((int)TutorialBlock.ValidateGuest);
        client.Send(state);
    }

    /// <summary>The account as the client gets it; a new player has learnt the game and has a little of everything.</summary>
    public PlayerAccountLoadedEvent Find(Account account)
    {
        var state = realm.Store.Load<PlayerAccountLoadedEvent>(account);
        if (state.AccountId == 0)
        {
            state.AccountId = account.Id;
            state.Hash = (int)account.Id;
            state.SeasonRank = RankService.Begin(1);
            state.ClientPrefs = new();
            state.TutorialStep = (int)TutorialStep.TutoDone;
            // These two open at a level.
            state.TutorialBlocks.Add(Enum.GetValues<TutorialBlock>().Except([TutorialBlock.UnlockDungeon, TutorialBlock.UnlockDraft]).Select(static b => (int)b));
            state.GodDecksUnlocked.Add(Enum.GetValues<God>().Where(static g => g != God.None).Select(static g => (int)g));
            state.Zubels = 500;
            state.Fragments = 200;
            state.WheelTokens = 1;
            // Accounts that are older than the fights for gods had all of them, and keep them.
            bool isNew = realm.Store.Find<ListCollectionCardsEvent>(account) == null;
            if (realm.HasLessons && isNew && !HasLearnedAtHome(account))
            {
                // The lessons bring the rest.
                state.TutorialStep = (int)realm.FirstLesson;
                state.TutorialBlocks.Clear();
                state.GodDecksUnlocked.Clear();
                var gifts = TutorialService.GiftsBefore(realm.FirstLesson).ToList();
                state.GodDecksUnlocked.Add(gifts.SelectMany(static g => g.GodUnlocked));
                if (gifts.Sum(static g => g.BoosterUUID.Count) is var packets and > 0)
                    realm.Store.Save(account, new BalanceEvent { Booster = { new BalanceEvent.Types.Booster { Id = PAPER, Quantity = (uint)packets } } });
                state.Zubels -= TutorialService.LAST_ZUBELS + TutorialService.SECOND_ZUBELS - gifts.Sum(static g => g.Zubels ?? 0);
                state.WheelTokens -= TutorialService.LAST_TOKENS - gifts.Sum(static g => g.WheelTokens ?? 0);
                realm.Store.Save(account, state);
            }
            else if (realm.HasGodsToWin && isNew)
            {
                state.GodDecksUnlocked.Clear();
                state.GodDecksUnlocked.Add([(int)God.Grask, (int)God.Wardel]);
                realm.Store.Save(account, new BalanceEvent { Booster = { new BalanceEvent.Types.Booster { Id = PAPER, Quantity = 2 } } });
                realm.Store.Save(account, state);
            }
        }
        RankService.Renew(state.SeasonRank);
        state.FirstDraft ??= true;
        state.NickName = new() { Nickname = account.Nickname, Tag = account.Tag };
        state.AccountType = account.IsGuest ? "GUEST" : "";
        state.Admin = realm.IsAdministrator(account);
        return state;
    }

    /// <summary>Keeps what a service has changed on <see cref="Find"/>'s answer.</summary>
    public void Save(Account account, PlayerAccountLoadedEvent state) => realm.Store.Save(account, state);

    /// <summary>A further account of who has learned it already. A friend from elsewhere is the likeliest never to have played.</summary>
    private bool HasLearnedAtHome(Account account)
    {
        var all = realm.Store.FindAtHome();
        return all.Any(a => a.Id == account.Id) && all.Any(a => a.IsGuest && realm.Store.Load<PlayerAccountLoadedEvent>(a).TutorialStep > (int)TutorialStep.Tuto3Complete);
    }

    private void UpdatePreferences(Client client, UpdateClientPrefsCmd command)
    {
        var state = Find(client.Account);
        if (command.PrefChanges is { } changes)
            Change(state.ClientPrefs, changes);
        Save(client.Account, state);
        client.Send(new UpdateClientPrefsEvent { Success = true });
    }

    private void UnlockBlock(Client client, TutorialBlockUnlockRequest request)
    {
        var state = Find(client.Account);
        if (state.TutorialBlocks.Contains(request.Block) || !Enum.IsDefined((TutorialBlock)request.Block))
            return;
        state.TutorialBlocks.Add(request.Block);
        Save(client.Account, state);
    }

    private string SetStep(Client client, string[] args)
    {
        int step = int.Parse(args[0], CultureInfo.InvariantCulture);
        if (!Enum.IsDefined((TutorialStep)step))
            throw new ArgumentException($"The tutorial has no step {step}.");
        var state = Find(client.Account);
        state.TutorialStep = step;
        Save(client.Account, state);
        client.Send(new TutorialStateEvent { Step = state.TutorialStep });
        return $"The tutorial is at step {state.TutorialStep}.";
    }

    private string SetBlock(Client client, string[] args)
    {
        var state = Find(client.Account);
        int block = int.Parse(args[0], CultureInfo.InvariantCulture);
        // Some numbers between them are no longer used, which hurts nobody.
        if (block < 0 || block > (int)Enum.GetValues<TutorialBlock>().Max())
            throw new ArgumentException($"The tutorial has no block {block}.");
        state.TutorialBlocks.Remove(block);
        if (bool.Parse(args[1]))
            state.TutorialBlocks.Add(block);
        Save(client.Account, state);
        client.Send(new TutorialBlockEvent { Block = { state.TutorialBlocks } });
        return $"{state.TutorialBlocks.Count} blocks are done.";
    }

    /// <summary>What is absent stays.</summary>
    private static void Change(ClientPreferences kept, ClientPreferences changes)
    {
        kept.LastSelectedDeckId = changes.LastSelectedDeckId ?? kept.LastSelectedDeckId;
        kept.LastDungeonDeckId = changes.LastDungeonDeckId ?? kept.LastDungeonDeckId;
        if (changes.LastGameType != default)
            kept.LastGameType = changes.LastGameType;
        Replace(kept.CustomsByGod, changes.CustomsByGod, static c => c.God);
        foreach (var custom in kept.CustomsByGod)
        {
            var slots = custom.Customs.Where(static c => Enum.IsDefined((CustomisationSlotType)c.CustomSlotType)).DistinctBy(static c => c.CustomSlotType).ToList();
            custom.Customs.Clear();
            custom.Customs.Add(slots);
        }
        Replace(kept.SelectedDecksByGod, changes.SelectedDecksByGod, static d => d.God);
    }

    /// <summary>One for each god, as there is one for each slot: all of them go out with the account, which has a greatest size.</summary>
    private static void Replace<T>(RepeatedField<T> kept, RepeatedField<T> changes, Func<T, int> god)
    {
        var others = kept.Where(k => !changes.Any(c => god(c) == god(k))).ToList();
        kept.Clear();
        kept.Add(others);
        kept.Add(changes.Where(c => Enum.IsDefined((God)god(c))).DistinctBy(god));
    }
}
