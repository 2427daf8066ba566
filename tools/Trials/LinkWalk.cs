using Corvane.Logging;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Engine;

namespace Trials;

/// <summary>
/// A player whose network fails again and again, at any moment of a session or of the way back. Each time his game must come back, or say why
/// not.
/// </summary>
internal static class LinkWalk
{
    private const double PATIENCE_MINUTES = 2;

    /// <summary>Frames for which a notice stays that doesn't go by itself.</summary>
    private const int NEWS = 300;

    private static readonly FightOptions s_fights = new() { RelicLife = 3, SearchTime = TimeSpan.FromMinutes(5) };

    /// <summary>Cuts links in the main menu.</summary>
    /// <param name="report">Told how many there were, and what the player was told in place of the game.</param>
    public static void GoInMenu(int count, int seed, Action<string> report)
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var chance = new Random(seed);
        int told = 0;
        for (int cut = 1; cut <= count; cut++)
        {
            Cut(game, chance);
            game.Bench.Frames(chance.Next(90));
            if (chance.Next(4) > 0 && cut < count)
                continue;
            if (!ComesBack(game, $"cut {cut}"))
            {
                told++;
                game.SignIn($"Mirabel{told}");
                game.See<MainMenuUI>(UIMenu.MainMenuUI);
            }
        }
        report($"{count} links cut in the menu; the player was told {told} times that it doesn't go on");
    }

    /// <summary>Cuts the links of two players who fight each other, as often as it takes.</summary>
    public static void GoInFights(int count, int seed, Action<string> report)
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: s_fights);
        var other = new SecondPlayer(PlaySecond, game.Server.Address, count, seed + 1);
        game.Meanwhile = other.Check;
        int fights = Play(game, "Mirabel", count, seed, isLast: false);
        report($"{count} links of a player cut in {fights} fights, and as many of his rival's");
    }

    private static void PlaySecond(string address, int count, int seed)
    {
        LogOutput.Writer = TextWriter.Null; // he has one of his own
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        Play(game, "Tobias", count, seed, isLast: true);
    }

    /// <param name="isLast">He fights for as long as the other one wants, who ends all.</param>
    private static int Play(GameBench game, string name, int count, int seed, bool isLast)
    {
        var player = new FightWalk(game);
        game.SignIn(name);
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Clock.Scale = 4;
        var cuts = new SceneObject("Cuts").Add<LinkCuts>();
        (cuts.Left, cuts.Chance) = (count, new(seed));
        int fights = 0;
        for (; cuts.Left > 0 || isLast; fights++)
        {
            player.LeaveMainMenu();
            player.Play(Moment.Turn);
            while (!FightPointer.IsOver)
            {
                cuts.IsOn = true;
                try
                {
                    player.PlayOut();
                }
                catch (TimeoutException e) when (e.Message.StartsWith("Never has", StringComparison.Ordinal))
                {
                    // The notice lay over his cards each time. Without losses he must get them.
                    cuts.IsOn = false;
                    ComesBack(game, "a turn");
                    player.PlayOut(turns: 1);
                }
            }
            cuts.IsOn = false;
            ComesBack(game, $"fight {fights + 1}, {cuts.Left} cuts before the last");
            player.GoOn();
        }
        return fights;
    }

    private static void Cut(GameBench game, Random chance)
    {
        if (chance.Next(2) == 0)
            game.Server.Game.DropAll();
        else
            ZepMain.Connection!.CloseAbruptly();
    }

    /// <summary>Fails when there is neither a game that answers nor a word about it.</summary>
    /// <returns>False when the player has to sign in again.</returns>
    private static bool ComesBack(GameBench game, string when)
    {
        bool hasAnswered = false, isTold = false;
        int calm = 0;
        PlayerProfile? asked = null;
        double end = Clock.Real + PATIENCE_MINUTES * 60;
        game.Until(() =>
        {
            isTold = MainStateMachine.IsBeforeGame;
            if (Clock.Real > end)
                throw new TimeoutException($"{when}: the link is {ZepMain.Connection!.Status}, and there is {(Popup == null ? "no word about it" : "only a notice")}");
            if (ZepMain.Connection!.Status != Status.Connected || AccountLoading.IsGoingOn || ZepMain.PlayerProfile == null)
                (asked, calm) = (null, 0);
            else if (Popup is var popup && popup != null)
            {
                // The notice of the loss goes by itself. What stays is news, such as of a fight that ended meanwhile.
                asked = null;
                if (++calm % NEWS == 0 && GameBench.Has(popup, "buttonOk"))
                    game.Click(popup, "buttonOk");
            }
            else if (asked != ZepMain.PlayerProfile)
            {
                asked = ZepMain.PlayerProfile;
                asked.OnCardCollectionUpdate += () => hasAnswered = true;
                hasAnswered = false;
                ZepMain.PlayerProfileSynchroFrame!.ListCardsCmd();
            }
            return isTold || (hasAnswered && asked != null);
        }, when, PATIENCE_MINUTES + 1);
        return !isTold;
    }

    private static PopupInfoUI? Popup => Scene.All<PopupInfoUI>().FirstOrDefault(static p => p.IsOpen);
}

/// <summary>Cuts the link, also while it comes back.</summary>
internal sealed partial class LinkCuts : Component
{
    private const double LONGEST_PAUSE = 6;

    private double m_next;

    public bool IsOn { get; set; }

    public int Left { get; set; }

    public Random Chance { get; set; } = new(1);

    protected override void EachFrame()
    {
        if (!IsOn || Left == 0 || Clock.Now < m_next || ZepMain.Connection!.Status != Status.Connected)
            return;
        Left--;
        m_next = Clock.Now + Chance.NextDouble() * LONGEST_PAUSE;
        ZepMain.Connection.CloseAbruptly();
    }
}
