using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Network;

namespace Game.Tests.Fights;

/// <summary>Two whole games against each other through one server, both played by clicks.</summary>
public sealed class TwoPlayersTests
{
    private const int TURNS = 2;

    private static readonly FightOptions s_fights = new() { RelicLife = 2, SearchTime = TimeSpan.FromMinutes(5) };

    [Fact]
    public void One_gives_up_then_one_loses_its_link_ten_times()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: s_fights);
        var other = new SecondPlayer(PlaySecond, game.Server.Address);
        game.Meanwhile = other.Check;
        var player = Enter(game, "Mirabel");
        // Whoever looks for a fight while nobody else is there soon meets the computer.
        game.Until(() => game.Server.Accounts.FindByNickname("Tobias") != null, "the other");

        player.Play(Moment.Turn);
        Assert.False(ZepMain.FightInfo!.OpponentIsIA);
        Assert.Equal("Tobias", ZepMain.FightInfo.OpponentNickname);
        player.PlayOut();
        Assert.Equal(EndFight.Win, ZepMain.Fight!.EndFight!.EndFightResult);
        player.GoOn();

        player.Play(Moment.Turn);
        var losses = new SceneObject("Losses").Add<LinkLoss>();
        // With such weak relics a fight may be over after a few turns, so the first ones wait for their share of the losses.
        foreach (int share in (int[])[4, 7, LinkLoss.MOST])
        {
            game.Until(() => FightPointer.IsOver || (losses.Count >= share && ZepMain.Connection!.Status == Status.Connected), "the losses");
            player.PlayOut(1);
        }
        player.PlayOut();
        Assert.Equal(LinkLoss.MOST, losses.Count);
        Assert.False(ZepMain.Fight!.IsOutOfStep);
        player.GoOn();
        game.Until(() => other.IsOver, "the other's way back");
        other.Join();
    }

    private static void PlaySecond(string address)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        var player = Enter(game, "Tobias");
        player.Play(Moment.Turn);
        player.PlayOut(TURNS);
        player.GiveUp();
        player.GoOn();

        player.Play(Moment.Turn);
        player.PlayOut();
        player.GoOn();
    }

    private static FightWalk Enter(GameBench game, string name)
    {
        var player = new FightWalk(game);
        game.SignIn(name);
        player.LeaveMainMenu();
        Clock.Scale = 4;
        return player;
    }
}

/// <summary>Cuts the link again and again, each time a while after it has come back.</summary>
internal sealed partial class LinkLoss : Component
{
    public const int MOST = 10;
    private const float PAUSE = 4;

    private double m_next = Clock.Now + PAUSE;

    public int Count { get; private set; }

    protected override void EachFrame()
    {
        if (Count == MOST || ZepMain.Connection!.Status != Status.Connected)
            m_next = Clock.Now + PAUSE;
        if (Clock.Now < m_next)
            return;
        Count++;
        ZepMain.Connection!.CloseAbruptly();
    }
}
