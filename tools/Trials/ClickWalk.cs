using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Corvane.Logging;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;
using Corvane.ZEP.Startup;
using Engine;

namespace Trials;

/// <summary>
/// A player who clicks whatever he sees, once or twice, presses Escape and Return, writes, and loses his link. Nothing of his may get lost by
/// that, nothing be bought that he didn't click on, no key be dead, and nothing close on Escape while something else lies over it.
/// </summary>
internal sealed class ClickWalk : IDisposable
{
    // Thousands may be set apart.
    private static readonly Regex s_number = new(@"\d+(?:[ ,.\u00A0\u202F]\d{3})*", RegexOptions.CultureInvariant);

    private const int RICH = 1_000_000, BETWEEN_CHECKS = 150, SLOWEST_PURCHASE = 8, REMEMBERED = 40, MOST_ESCAPES = 30, LONGEST_SIGN_IN = 300;

    /// <summary>Seconds in which there may be nothing to press.</summary>
    private const double LONGEST_REST = 30;

    /// <summary>Of the screen, at which is looked for things that lie over each other; and frames in which they have closed.</summary>
    private const int COLUMNS = 11, ROWS = 7, CLOSING = 40;

    private const string RANK = "12";

    /// <summary>They end the program or lead out of the menus; the walk would only begin again.</summary>
    private static readonly HashSet<string> s_avoided = ["quitButton", "cleanCacheButton", "disconnectButton", "unlockButton", "introButton"];

    /// <summary>A click on one of them may cost something, and so may an answer to a question.</summary>
    private static readonly HashSet<string> s_paying = ["buyButton", "button", "enterButton", "tokenButton", "playButton", "payEntranceButton", "xpGainButton", "craftButton"];

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, neighbours: true, fights: new() { TurnTime = null, ThinkingTime = TimeSpan.FromMilliseconds(20) });
    private readonly Random m_chance;
    private readonly Queue<string> m_done = new();
    private readonly Dictionary<string, int> m_tried = [];
    private readonly List<string> m_errors = [];

    /// <summary>The last that the game has said, for who looks for the cause of a fault.</summary>
    private readonly Queue<string> m_said = new();

    /// <summary>What the log says of an answer that is lost, or comes twice.</summary>
    private static readonly List<string> s_mumbled = ["timeout", "unknown request"];

    private readonly bool m_mumbles;
    private Account? m_account;

    /// <summary>He has been before the sign-in, and may come back as somebody else.</summary>
    private bool m_wasAway;

    /// <summary>The last click that hit a button, and how many steps ago.</summary>
    private (string Name, int Step) m_clicked = ("", -1);

    /// <summary>What the player has chosen and hasn't paid yet, with the numbers that he read there.</summary>
    private readonly List<(string Name, int Step, HashSet<long> Prices)> m_chosen = [];

    private readonly ConcurrentQueue<(Money Money, long Amount)> m_payments = [];

    private int m_decks;

    /// <summary>Steps since he was last in the game.</summary>
    private int m_outside;

    /// <summary>The cards of the deck that is being built, now and as they were when it was opened.</summary>
    private List<uint>? m_built, m_begun;

    private int m_step;

    /// <param name="seed">Decides all.</param>
    /// <param name="prank">What is wrong with the server, for who wants to see it noticed.</param>
    /// <param name="mumbles">The server loses or doubles a third of what it says.</param>
    public ClickWalk(int seed, Action<Realm>? prank = null, bool mumbles = false)
    {
        (m_chance, m_mumbles) = (new(seed), mumbles);
        LogOutput.OnLine += Listen;
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Meet();
        MainStateMachine.Instance!.OnStateChanged += state => Note($"goes to {state.Name}");
        m_game.OnServer(realm =>
        {
            realm.Purse.Paid += (money, amount) => m_payments.Enqueue((money, amount));
            prank?.Invoke(realm);
        });
        if (mumbles)
            m_game.Server.Misbehaviour.Stranger = new Mumbling(m_game.Server, seed).Say;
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

    /// <summary>Learns who has signed in, and makes him rich. All modes are open to him, and a cup begins.</summary>
    private void Meet()
    {
        m_game.OnServer(realm =>
        {
            var player = realm.Online.Single();
            foreach (var money in Enum.GetValues<Money>())
                realm.Purse.Set(player, money, RICH);
            if (m_account?.Id == player.Account.Id)
                return;
            m_account = player.Account;
            var commands = m_game.Server.Game.Handlers.Commands;
            commands["player/seasonRank"](player, [RANK]);
            commands["tournament/next"](player, []);
        });
        m_decks = CountDecks();
        (m_built, m_wasAway) = (null, false);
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
        m_outside = MainStateMachine.IsBeforeGame ? m_outside + 1 : 0;
        if (m_outside > LONGEST_SIGN_IN)
            Fail($"The player doesn't come in any more. Open are {TellOpen()}.");
        if (MainStateMachine.IsBeforeGame)
        {
            m_wasAway = true;
            if (Signs())
                return;
        }
        else if (m_wasAway && IsLinked && !AccountLoading.IsGoingOn)
            Meet();
        switch (m_chance.Next(100))
        {
            case < 66:
                Click(twice: false);
                break;
            case < 76:
                Click(twice: true);
                break;
            case < 83:
                Press(Key.Escape);
                break;
            case < 86:
                CloseFront();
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
                string hit = "";
                if (TopAt(at) is var top && top != null && top.Above<Selectable>() is var button && button != null)
                {
                    if (IsWayOut(button))
                        break;
                    Choose(button);
                    hit = button.Name;
                }
                Note($"clicks at {at}: {hit}");
                m_clicked = (hit, m_step);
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
        if (IsWayOut(what) || (what.Name == "playButton" && m_chance.Next(10) > 0 && State.Is(out MatchMakingState? _)))
            return;
        Note($"clicks {(twice ? "twice " : "")}on {what.Name} of {ScreenOf(what)}");
        m_tried[what.Name] = m_tried.GetValueOrDefault(what.Name) + 1;
        m_clicked = (what.Name, m_step);
        Choose(what);
        var at = PlaceOf(what);
        for (int i = 0; i < (twice ? 2 : 1); i++)
        {
            m_game.Bench.Frames(i * m_chance.Next(12));
            m_game.Bench.Press(at.X, at.Y);
            m_game.Bench.Release();
        }
    }

    private void Press(Key key)
    {
        Note($"presses {key}");
        var selected = Focus.Selected;
        var button = key == Key.Return && selected != null ? selected.Get<Selectable>() : null;
        if (button != null && IsWayOut(button))
            return;
        if (button != null)
            Choose(button);
        if (key == Key.Return && Scene.All<EllundicWheelUI>().Any())
            m_chosen.Add(("the wheel", m_step, [])); // it hears that key by itself
        m_game.Bench.Key(key);
    }

    /// <summary>Something comes over what is open, or is there already. Escape is for that, and for nothing that lies below.</summary>
    private void CloseFront()
    {
        int which = m_chance.Next(4);
        Note($"opens {new[] { "the menu", "the friends", "a message", "nothing" }[which]}, too");
        if (which == 0)
            UICreator.Instance.TopUI!.ToggleGameMenu();
        else if (which == 1 && UICreator.Instance.GetUI<ChatUI>(UIMenu.ChatUI).Is(out ChatUI? chat))
            chat.SwitchOpen();
        else if (which == 2)
            PopupInfoUI.Tell("", "Good evening.");
        m_game.Bench.Frames(CLOSING);
        var covered = LookAtScreens().SelectMany(static s => s.Skip(1).Where(static l => !IsClosing(l)).Select(lower => (Upper: s[0], Lower: lower))).ToHashSet();
        string[] names = [.. covered.Select(static c => $"{c.Upper.Name}, which lay over {c.Lower.Name}")];
        Press(Key.Escape);
        m_game.Bench.Frames(2);
        bool[] isClosing = [.. covered.Select(static c => IsClosing(c.Lower))];
        m_game.Bench.Frames(CLOSING);
        var left = LookAtScreens().SelectMany(static s => s).ToHashSet();
        foreach (var (i, (upper, _)) in covered.Index())
        {
            if (isClosing[i] && left.Contains(upper))
                Fail($"Escape was for {names[i]}.");
        }
    }

    /// <summary>
    /// What a pointer finds at many points, each time the front screen first. The bars lie over everything, and never close; a hint lies under
    /// what it speaks of.
    /// </summary>
    private static IEnumerable<List<ScreenBase>> LookAtScreens()
    {
        var hits = new List<Hit>();
        for (int i = 0; i < COLUMNS * ROWS; i++)
        {
            hits.Clear();
            Pointers.HitsAt(new((i % COLUMNS + 0.5f) * Displays.Width / COLUMNS, (i / COLUMNS + 0.5f) * Displays.Height / ROWS), hits);
            var screens = hits.Select(static h => h.Object.Above<ScreenBase>()).OfType<ScreenBase>().Distinct()
                .Where(static s => !s.Is(out TopUI? _) && !s.Is(out CurrencyCountUI? _) && !s.Is(out NotificationUI? _) && !s.Is(out CollectionMenuUI? _) && !s.Is(out TutoTooltipUI? _)).ToList();
            if (screens.Count > 0)
                yield return screens;
        }
    }

    private static bool IsClosing(ScreenBase screen)
    {
        for (Transform? at = screen == null ? null : screen.Transform; at != null; at = at.Parent)
        {
            if (at.SceneObject.Get<AnimatedMenu>().Is(out AnimatedMenu? menu) && menu.CurrentState == AnimatedMenu.State.CLOSING)
                return true;
        }
        return screen == null || !screen.SceneObject.ActiveInScene;
    }

    /// <summary>Signs in again after all ways back were given up.</summary>
    private bool Signs()
    {
        foreach (var (menu, button) in new[] { (UIMenu.SelectLoginUI, "createGuestButton"), (UIMenu.LoginUI, "gotoGuestModeButton") })
        {
            var screen = UICreator.Instance.GetUI<AnimatedMenu>(menu);
            if (screen == null || screen.CurrentState != AnimatedMenu.State.IDLE || !GameBench.Has(screen, button) || !IsWithinReach(GameBench.Find<Button>(screen, button)))
                continue;
            Note($"signs in by {button}");
            m_game.Click(screen, button);
            m_game.Bench.Frames(30);
            return true;
        }
        return TellsName();
    }

    private bool TellsName()
    {
        var screen = UICreator.Instance.GetUI<NicknameUI>(UIMenu.NicknameUI);
        if (screen == null || screen.CurrentState != AnimatedMenu.State.IDLE || !IsWithinReach(GameBench.Find<Selectable>(screen, "nicknameInput")))
            return false;
        Note("tells his name");
        m_game.Click(screen, "nicknameInput");
        screen.Nickname = "";
        m_game.Bench.Type($"Mirabel{m_step}");
        m_game.Click(screen, "sendButton");
        m_game.Bench.Frames(30);
        return true;
    }

    private static PopupInfoUI? Popup => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);

    /// <summary>Its end is shown: that of a neighbour may have come before he who wants to watch.</summary>
    private static bool HasEnded => FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI) || FightWalk.IsOpen<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);

    private void LeaveFight()
    {
        Note("gives a fight up");
        var walk = new FightWalk(m_game);
        m_game.Until(() => FightWalk.Fight == null || FightWalk.IsOnTurn || FightWalk.IsOpen<MulliganUI>(UIMenu.MulliganUI) || HasEnded, "the fight");
        if (FightWalk.Fight == null)
            return;
        if (HasEnded)
        {
            walk.GoOn(isBack: static () => FightWalk.Fight == null);
            return;
        }
        m_game.Until(static () => FightWalk.Versus == null || !ZepMain.FightInfo!.IsSpectator, "the board");
        // He may have been writing when the fight began.
        for (int i = 0; i < MOST_ESCAPES && !Menu.IsOpen; i++)
        {
            Press(Key.Escape);
            m_game.Bench.Frames(30);
        }
        if (ZepMain.FightInfo!.IsSpectator)
        {
            if (!HasEnded)
                m_game.Click(UICreator.Instance.TopUI!, "quitSpectatorButton");
            // It may have ended just before the click.
            m_game.Until(static () => FightWalk.Fight == null || HasEnded, "the way back from the stalls");
            if (HasEnded)
                walk.GoOn(isBack: static () => FightWalk.Fight == null);
            return;
        }
        Press(Key.Escape);
        m_game.Bench.Frames(30);
        // Who was away for long comes back to a fight that ends.
        m_game.Until(static () => FightWalk.IsOnTurn || FightWalk.IsOpen<MulliganUI>(UIMenu.MulliganUI) || HasEnded, "the fight's board");
        if (!HasEnded)
        {
            if (!FightWalk.IsOnTurn)
                walk.ChooseHand();
            walk.GiveUp();
        }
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
        if (Scene.All<Rescue>().Single().Seconds > LONGEST_REST)
            Fail($"There is nothing to press. Open are {TellOpen()}.");
        CheckBuiltDeck();
        int decks = CountDecks();
        if (decks < m_decks && !IsAnswer(m_clicked.Name))
            Fail("A deck is gone.");
        m_decks = decks;
        while (m_payments.TryDequeue(out var payment))
            CheckPayment(payment.Money, payment.Amount);
    }

    /// <summary>A click on what costs something, however fast it is repeated, is one purchase; the question that follows belongs to it.</summary>
    private void Choose(Selectable what)
    {
        m_chosen.RemoveAll(c => m_step - c.Step > SLOWEST_PURCHASE);
        if (IsAnswer(what.Name) && m_chosen.Count > 0)
            m_chosen[^1] = m_chosen[^1] with { Step = m_step };
        else if (s_paying.Contains(what.Name) || IsAnswer(what.Name))
        {
            var screen = what.SceneObject.Above<ScreenBase>();
            var prices = NumbersOn(what.SceneObject);
            m_chosen.Add((what.Name, m_step, prices.Count > 0 || screen == null ? prices : NumbersOn(screen.SceneObject)));
        }
    }

    private void CheckPayment(Money money, long amount)
    {
        // A token is a token, whether its number is written there or not.
        int chosen = m_chosen.FindIndex(c => money == Money.WheelTokens || c.Prices.Contains(amount));
        if (chosen < 0)
        {
            Fail($"{amount} {money} were paid, but only this was chosen: {string.Join(", ", m_chosen.Select(static c => $"{c.Name} for {string.Join(" or ", c.Prices.Order())}"))}.");
            return;
        }
        Spent[m_chosen[chosen].Name] = Spent.GetValueOrDefault(m_chosen[chosen].Name) + 1;
        m_chosen.RemoveAt(chosen);
    }

    private static HashSet<long> NumbersOn(SceneObject what)
    {
        return [.. TextsOn(what).SelectMany(static t => s_number.Matches(t)).Select(static m => string.Concat(m.Value.Where(char.IsAsciiDigit)))
            .Where(static n => n.Length < 10).Select(static n => long.Parse(n, CultureInfo.InvariantCulture))];
    }

    private static IEnumerable<string> TextsOn(SceneObject what)
    {
        var texts = new List<Text>();
        what.AllBelow(texts);
        return texts.Select(static t => t.Value);
    }

    /// <summary>What was built is on the server when the player is elsewhere, or he has said that he doesn't want it.</summary>
    private void CheckBuiltDeck()
    {
        if (State.Is(out DeckBuildingState? _))
        {
            var page = UICreator.Instance.GetUI<CardCollectionWindowUI>(UIMenu.CardCollectionUI);
            if (page != null && page.Get<DeckEditor>()!.DeckWindow != null && page.Get<DeckEditor>()!.DeckWindow.Deck is { } deck)
            {
                bool isFirst = m_built == null;
                m_built = [.. deck.CardGuids.Select(static c => c.Value).Order()];
                if (isFirst)
                    m_begun = m_built;
            }
            return;
        }
        // A copy that he has only looked at is no loss.
        if (m_built is { Count: > 0 } built && !built.SequenceEqual(m_begun!) && !IsAnswer(m_clicked.Name)
            && !m_game.AskServer(realm => realm.Accounts.Find(m_account!).Decks.Any(d => Cards(d).SequenceEqual(built))))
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
            // A server that loses words may never tell that a deck is saved.
            if (i > MOST_ESCAPES / 2 && State.Is(out DeckBuildingState? _) && Popup is var asked && asked != null && GameBench.Has(asked, "buttonLater"))
                Answer(asked, "buttonLater");
            // Escape opens and closes a question in turn; sooner or later it gets its answer.
            if (i % 3 == 2 || (i > 6 && Popup is var open && open != null && !GameBench.Has(open, "buttonYes")))
                Press(Key.Return);
            // Who hasn't chosen all that he may say is told so, and stays.
            if (i > 6 && Popup != null && UICreator.Instance.GetUI<CustoUI>(UIMenu.CustoUI) != null)
                return;
            // No key gives up a deck that can't be kept, or a friend who waits.
            if (i > 6 && (State.Is(out DeckBuildingState? _) || State.Is(out DefyMatchMakingState? _)) && Popup is var question && question != null && GameBench.Has(question, "buttonYes"))
                Answer(question, "buttonYes");
            GameBench.PassNews();
        }
        Fail($"Escape opens nothing. Open are {TellOpen()}.");
    }

    private static string TellOpen() => string.Join(", ", Scene.All<AnimatedMenu>().Where(static m => m.IsOpen).Select(static m => m.Name));

    private void Answer(PopupInfoUI question, string button)
    {
        Note($"answers by {button}");
        m_clicked = (button, m_step);
        m_game.Click(question, button);
        m_game.Bench.Frames(40);
    }

    private void Fail(string what) => Faults.Add($"""
        Step {m_step}, in {(State == null ? "no state" : State.Name)}: {what}
          {string.Join("\n  ", m_done)}
        The link is {ZepMain.Connection!.Status}{(Popup == null ? "" : $", a notice says: {string.Join(" / ", TextsOn(Popup.SceneObject))}")}. The game has said:
          {string.Join("\n  ", Said())}
        """);

    private string[] Said()
    {
        lock (m_errors)
            return [.. m_said];
    }

    private void Note(string what)
    {
        m_done.Enqueue($"{m_step} {(State == null ? "" : State.Name)}: {what}");
        if (m_done.Count > REMEMBERED)
            m_done.Dequeue();
    }

    private void Listen(LogLevel level, string line)
    {
        lock (m_errors)
        {
            if (!line.Contains("[CardRttManager]", StringComparison.Ordinal) && !line.Contains("ConnectionLayer", StringComparison.Ordinal))
                m_said.Enqueue(line);
            if (m_said.Count > REMEMBERED)
                m_said.Dequeue();
            if (level <= LogLevel.Error && !GameBench.IsHarmless(line) && !(m_mumbles && s_mumbled.Exists(word => line.Contains(word, StringComparison.Ordinal))))
                m_errors.Add(line);
        }
    }

    private int CountDecks() => m_game.AskServer(realm => realm.Accounts.Find(m_account!).Decks.Count);

    private static bool IsAnswer(string button) => button is "buttonYes" or "buttonNo" or "buttonOk" or "buttonSure" or "buttonLater" or "buttonJoin";

    /// <summary>It ends the program, or is the yes to the question about that.</summary>
    private static bool IsWayOut(Selectable what)
    {
        if (s_avoided.Contains(what.Name))
            return true;
        string quit = GameSingleton.GetText(i18nBootKey.GAME_QUIT);
        var screen = what.SceneObject.Above<PopupInfoUI>();
        return screen != null && (what.Name == "buttonYes" ? TextsOn(screen.SceneObject) : TextsOn(what.SceneObject)).Contains(quit);
    }

    private static bool IsWithinReach(Selectable what)
    {
        if (!what.Working || !what.IsInteractable)
            return false;
        return TopAt(PlaceOf(what)) is var top && top != null && top.Transform.HasAncestor(what.Transform);
    }

    private static Vector2 PlaceOf(Component what)
    {
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(what.Transform.ToWorld(new(((RectTransform)what.Transform).Rect.Centre, 0)));
        return new(at.X, at.Y);
    }

    private static SceneObject? TopAt(Vector2 at)
    {
        var hits = new List<Hit>();
        Pointers.HitsAt(at, hits);
        return hits.Count > 0 ? hits[0].Object : null;
    }

    private static string ScreenOf(Component what) => what.SceneObject.Above<ScreenBase>() is var screen && screen != null ? screen.Name : "no screen";
}
