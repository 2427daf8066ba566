using System.Globalization;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How often a player has run the wheel.</summary>
public sealed record WheelLog : IKept
{
    public static string Kind => "WheelLog";

    public int Runs { get; init; }
}

/// <summary>The reward wheel: for a token it stops at one of twelve slots, each as likely as the others.</summary>
public sealed class WheelService(Realm realm) : IGameService
{
    private static readonly Reward[] s_slots =
    [
        new() { Zubels = 20 }, new() { Zubels = 30 }, new() { Zubels = 40 }, new() { Zubels = 60 },
        new() { Fragments = 30 }, new() { Fragments = 40 }, new() { Fragments = 50 }, new() { Fragments = 80 },
        new() { BoosterUUID = { PAPER } }, new() { BoosterUUID = { PAPER } }, new() { BoosterUUID = { SILVER } }, new() { BoosterUUID = { GOLDEN } },
    ];

    public void Register(GameHandlers handlers)
    {
        handlers.On<RunWheelCmd>(Turn);
        handlers.Command("player/getWheelRunsCount", (client, _) => $"{realm.Store.Recall<WheelLog>(client.Account).Runs}");
        handlers.Command("player/setWheelRuns", (client, args) =>
        {
            realm.Store.Keep(client.Account, new WheelLog { Runs = int.Parse(args[0], NumberStyles.None, CultureInfo.InvariantCulture) });
            return args[0];
        });
    }

    private void Turn(Client client, RunWheelCmd command)
    {
        if (!realm.Purse.Pay(client, Money.WheelTokens, 1))
        {
            // Who turns the wheel without a token has seen a wrong number.
            realm.Purse.Set(client, Money.WheelTokens, 0);
            return;
        }
        realm.Store.Keep(client.Account, new WheelLog { Runs = realm.Store.Recall<WheelLog>(client.Account).Runs + 1 });
        var reward = s_slots[realm.Chance.Next(s_slots.Length)].Clone();
        realm.Purse.Give(client, reward, shownBy: new RunWheelEvent { Reward = reward });
    }
}
