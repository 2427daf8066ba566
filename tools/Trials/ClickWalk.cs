using System.Numerics;
using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Fights;

namespace Game.Tests.Startup;

/// <summary>
/// A player who clicks whatever he sees, once or twice, presses Escape and Return, writes, and loses his link. Nothing of his may get lost by
/// that, nothing be bought that he didn't click on, and no key be dead.
/// </summary>
internal sealed class ClickWalk : IDisposable
{
    private const int RICH = 1_000_000, BETWEEN_CHECKS = 150, SLOWEST_PURCHASE = 8, REMEMBERED = 25, MOST_ESCAPES = 30;

    /// <summary>They end the program or lead out of the menus; the walk would only begin again.</summary>
    private static readonly HashSet<string> s_avoided = ["quitButton", "cleanCacheButton", "disconnectButton", "unlockButton", "introButton"];

    /// <summary>A click on one of them may cost something, and so may an answer to a question.</summary>
    private static readonly HashSet<string> s_paying = ["buyButton", "button", "enterButton", "tokenButton", "playButton", "payEntranceButton", "xpGainButton", "craftButton"];

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, fights: new() { TurnTime = null, ThinkingTime = TimeSpan.FromMilliseconds(20) });
    private readonly Random m_chance;
    private readonly Queue<string> m_done = new();
    private readonly Dictionary<string, int> m_tried = [];
    private readonly List<string> m_errors = [];
    private readonly Account m_account;

    /// <summary>The last click that hit a button, and how many steps ago.</summary>
    private (string Name, int Step) m_clicked = ("", -1);

    private (string Name, int Step) m_paid = ("", -1);

    private (long Money, int Decks) m_owned;
    private List<uint>? m_built;
    private int m_step;

    public ClickWalk(int seed)
    {
        m_chance = new(seed);
        LogOutput.OnLine += Listen;
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_account = m_game.AskServer(static realm => realm.Online.Single().Account);
        m_game.AskServer(static realm =>
        {
            foreach (var money in Enum.GetValues<Money>())
                realm.Purse.Set(realm.Online.Single(), money, RICH);
            return true;
        });
        m_owned = Count();
    }

    /// <summary>What was found, with the way to it; empty when all is well.</summary>
    public List<string> Faults { get; } = [];

    /// <summary>What money was spent on, by the name of the button.</summary>
    public Dictionary<string, int> Spent { get; } = [];

    /// <summary>How often the player was in each state.</summary>
    public Dictionary<string, int> Visited { get; } = [];

    public int Cuts { get; private set; }

    private static MainStateBehaviour? State => MainStateMachine.Instance == null ? null : MainStateMachine.Instance.CurrentState;

    private static GameMenuUI Menu => UICreator.Instance.TopUI!.GameMenu;

    private static bool IsLinked => ZepMain.Connection!.Status == Status.Connected && ZepMain.PlayerProfile != null;

    public void Dispose()
    {
        LogOutput.OnLine -= Listen;
        m_game.Dispose();
    }

    /// <summary>Goes on for so many steps, or until something is wrong.</summary>
    /// <returns>How many there were.</returns>
    public int Go(int steps)
    {
        for (int last = m_step + steps; m_step < last && Faults.Count == 0;)
        {
            m_step++;
            try
            {
                Step();
                Check();
                if (m_step % BETWEEN_CHECKS == 0)
                    CheckKeys();
            }
            catch (Exception e) when (e is TimeoutException or InvalidOperationException or NullReferenceException or ArgumentException)
            {
                Fail(string.Join('\n', e.ToString().Split('\n').Where(static l => !l.StartsWith(' ') || l.Contains(" at ", StringComparison.Ordinal)).Take(12)));
            }
        }
        return m_step;
    }

    private void Step()
    {
        string state = $"{(State == null ? null : State.Name)}";
        Visited[state] = Visited.GetValueOrDefault(state) + 1;
        if (FightWalk.Fight != null)
        {
            LeaveFight();
            return;
        }
        if (MainStateMachine.IsBeforeGame && Signs())
            return;
        switch (m_chance.Next(100))
        {
            case < 66:
                Click(twice: false);
                break;
            case < 76:
                Click(twice: true);
                break;
            case < 86:
                Press(Key.Escape);
                break;
            case < 92:
                Press(Key.Return);
                break;
            case < 94 when Focus.Editing:
                Note("writes");
                m_game.Bench.Type("mi");
                break;
            case < 98:
                var at = new Vector2(m_chance.Next(Displays.Width), m_chance.Next(Displays.Height));
                Note($"clicks at {at}");
                m_clicked = ("a place", m_step);
                m_game.Bench.Press(at.X, at.Y);
                m_game.Bench.Release();
                break;
            case < 99:
                Note("loses the link");
                Cuts++;
                m_game.Server.Game.DropAll();
                break;
        }
        m_game.Bench.Frames(m_chance.Next(m_chance.Next(4) == 0 ? 120 : 12));
    }

    private void Click(bool twice)
    {
        var all = Scene.All<Selectable>().Where(IsWithinReach).ToList();
        if (all.Count == 0)
            return;
        // Else the walk would seldom get far from where it began.
        var what = Enumerable.Range(0, 4).Select(_ => all[m_chance.Next(all.Count)]).MinBy(s => m_tried.GetValueOrDefault(s.Name))!;
        if (s_avoided.Contains(what.Name) || (what.Name == "playButton" && m_chance.Next(10) > 0 && State.Is(out Corvane.ZEP.Matchmaking.MatchMakingState? _)))
            return;
        Note($"clicks {(twice ? "twice " : "")}on {what.Name} of {ScreenOf(what)}");
        m_tried[what.Name] = m_tried.GetValueOrDefault(what.Name) + 1;
        m_clicked = (what.Name, m_step);
        if (s_paying.Contains(what.Name) || IsAnswer(what.Name))
            m_paid = m_clicked;
        m_game.Click(what);
        if (!twice)
            return;
        m_game.Bench.Frames(m_chance.Next(12));
        if (what != null)
            m_game.Click(what);
    }

    private void Press(Key key)
    {
        Note($"presses {key}");
        m_game.Bench.Key(key);
    }

    /// <summary>Signs in again after all ways back were given up.</summary>
    private bool Signs()
    {
        foreach (var (menu, button) in new[] { (UIMenu.SelectLoginUI, "createGuestButton"), (UIMenu.LoginUI, "gotoGuestModeButton") })
        {
            var screen = UICreator.Instance.GetUI<AnimatedMenu>(menu);
            if (screen == null || screen.CurrentState != AnimatedMenu.State.IDLE || !GameBench.Has(screen, button) || Popup != null)
                continue;
            Note($"signs in by {button}");
            m_game.Click(screen, button);
            m_game.Bench.Frames(30);
            return true;
        }
        return false;
    }

    private static PopupInfoUI? Popup => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);

    private void LeaveFight()
    {
        Note("gives a fight up");
        var walk = new FightWalk(m_game);
        m_game.Until(() => FightWalk.Fight == null || FightWalk.IsOnTurn || FightWalk.IsOpen<Corvane.ZEP.Fights.Flow.MulliganUI>(UIMenu.MulliganUI), "the fight");
        if (FightWalk.Fight == null)
            return;
        if (!FightWalk.IsOnTurn)
            walk.ChooseHand();
        walk.GiveUp();
        walk.GoOn(isBack: static () => FightWalk.Fight == null);
    }

    private void Check()
    {
        lock (m_errors)
        {
            if (m_errors.Count > 0)
                Fail(string.Join('\n', m_errors.Take(4)));
        }
        if (Bench.Quitting)
            Fail("The program has ended.");
        CheckBuiltDeck();
        var owned = Count();
        if (owned.Money < m_owned.Money)
        {
            Spent[m_paid.Name] = Spent.GetValueOrDefault(m_paid.Name) + 1;
            if (m_step - m_paid.Step > SLOWEST_PURCHASE)
                Fail($"{m_owned.Money - owned.Money} were spent, and nobody had clicked on anything that costs.");
        }
        if (owned.Decks < m_owned.Decks && !IsAnswer(m_clicked.Name))
            Fail("A deck is gone.");
        m_owned = owned;
    }

    /// <summary>What was built is on the server when the player is elsewhere, or he has said that he doesn't want it.</summary>
    private void CheckBuiltDeck()
    {
        if (State.Is(out DeckBuildingState? _))
        {
            var page = UICreator.Instance.GetUI<CardCollectionWindowUI>(UIMenu.CardCollectionUI);
            if (page != null && page.DeckWindow != null && page.DeckWindow.Deck is { } deck)
                m_built = [.. deck.CardGuids.Select(static c => c.Value).Order()];
            return;
        }
        if (m_built is { Count: > 0 } built && !IsAnswer(m_clicked.Name)
            && !m_game.AskServer(realm => realm.Accounts.Find(m_account).Decks.Any(d => Cards(d).SequenceEqual(built))))
            Fail($"The player has left a deck with {built.Count} cards, which nobody has kept.");
        m_built = null;
    }

    private static IEnumerable<uint> Cards(DeckInfo deck) => new[] { deck.CardsWithQty1, deck.CardsWithQty2, deck.CardsWithQty3 }
        .SelectMany(static (cards, i) => cards.SelectMany(c => Enumerable.Repeat(c, i + 1))).Order();

    /// <summary>From wherever the player is, Escape leads back until it opens the menu of the bar; what he has won is passed by Return.</summary>
    private void CheckKeys()
    {
        m_game.Until(() => IsLinked || MainStateMachine.IsBeforeGame, "another link");
        for (int i = 0; i < MOST_ESCAPES; i++)
        {
            if (FightWalk.Fight != null || MainStateMachine.IsBeforeGame)
                return;
            bool wasOpen = Menu.IsOpen;
            Press(Key.Escape);
            m_game.Bench.Frames(20);
            if (Menu.IsOpen != wasOpen)
            {
                Menu.IsOpen = false;
                return;
            }
            m_game.Bench.Frames(40);
            if (i % 3 == 2)
                Press(Key.Return);
            GameBench.PassNews();
        }
        Fail($"Escape opens nothing. Open are {string.Join(", ", Scene.All<AnimatedMenu>().Where(static m => m.IsOpen).Select(static m => m.Name))}.");
    }

    private void Fail(string what) => Faults.Add($"""
        Step {m_step}, in {(State == null ? "no state" : State.Name)}: {what}
          {string.Join("\n  ", m_done)}
        """);

    private void Note(string what)
    {
        m_done.Enqueue($"{m_step} {(State == null ? "" : State.Name)}: {what}");
        if (m_done.Count > REMEMBERED)
            m_done.Dequeue();
    }

    private void Listen(LogLevel level, string line)
    {
        if (level > LogLevel.Error || GameBench.IsHarmless(line))
            return;
        lock (m_errors)
            m_errors.Add(line);
    }

    private (long Money, int Decks) Count() => m_game.AskServer(realm =>
    {
        var state = realm.Accounts.Find(m_account);
        return ((long)state.Zubels + state.Fragments + state.WheelTokens, state.Decks.Count);
    });

    private static bool IsAnswer(string button) => button is "buttonYes" or "buttonNo" or "buttonOk" or "buttonSure" or "buttonLater" or "buttonJoin";

    private static bool IsWithinReach(Selectable what)
    {
        if (!what.Working || !what.IsInteractable)
            return false;
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(what.Transform.ToWorld(new(((RectTransform)what.Transform).Rect.Centre, 0)));
        var hits = new List<Hit>();
        Pointers.HitsAt(new(at.X, at.Y), hits);
        return hits.Count > 0 && hits[0].Object.Transform.HasAncestor(what.Transform);
    }

    private static string ScreenOf(Component what) => what.SceneObject.Above<ScreenBase>() is var screen && screen != null ? screen.Name : "no screen";
}
