/*
 * Plays an evening through the screens, once won and once lost: shop, collection, a packet of
 * cards, a fight, its result, and then the draft or the dungeon. Two static events feed the test:
 * each sound that begins goes to m_heard, and log lines about unknown sounds go to m_unknown.
 * Steps clear m_heard before they act, and AssertHeard then waits for the sounds they should
 * cause, while AssertTune waits until a single tune is left.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Shops;

namespace Game.Tests.Sounds;

/// <summary>An evening by clicks, with an ear on every sound that begins.</summary>
public sealed class EveningTests : IDisposable
{
    private const string NAME = "Mirabel";

    /// <summary>
    /// m_heard is emptied again and again, but m_unknown never, so the check at the end covers the
    /// whole evening.
    /// </summary>
    private readonly List<string> m_heard = [], m_unknown = [];

    /// <summary>
    /// Made in the test and not in the constructor, because the relics depend on who is to win.
    /// </summary>
    private GameBench m_game = null!;

    public EveningTests()
    {
        // Subscribed before the game exists, so that sounds and log lines from its start are
        // caught too.
        SoundSystem.Began += m_heard.Add;
        LogOutput.OnLine += Listen;
    }

    public void Dispose()
    {
        // The events are static and outlive the test. Removal works because both delegates name
        // the same list, so the lists must be cleared and not replaced.
        SoundSystem.Began -= m_heard.Add;
        LogOutput.OnLine -= Listen;
        m_game.Dispose();
    }

    [Theory]
    [InlineData(true, "draftButton", "event:/music/draft")]
    [InlineData(false, "dungeonButton", "event:/music/dungeon")]
    public void Each_click_and_gain_is_heard_and_each_place_has_its_tune(bool wins, string next, string nextTune)
    {
        // Who has no true relic has lost as soon as the first turn begins.
        OvrinType[] none = new OvrinType[5], all = [OvrinType.Ebony, OvrinType.Emerald, OvrinType.Ivory, OvrinType.Ochre, OvrinType.CardinalRed];
        m_game = new(GraphicsMode.None, cards: true, administrator: NAME,
            fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), PlayersInOrder = true, Relics = wins ? [all, none] : [none, all] });
        m_game.SignIn(NAME);
        var menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        AssertTune("event:/music/menu");

        Click(menu, "shopButton");
        Click(m_game.See<ShopUI>(UIMenu.Shop_ShopUI), "returnButtonMobile");
        Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        AssertTune("event:/music/workshop");
        m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI);
        var cards = m_game.See<CardCollectionWindowUI>(UIMenu.CardCollectionUI);
        Click(cards, "godDropDown");
        Click(cards, "godDropDown"); // beside the open list, whose veil lies above the field
        // Without this, the click of the drop-down would satisfy the check meant for the Escape
        // key.
        m_heard.Clear();
        m_game.Bench.Key(Key.Escape);
        AssertHeard("event:/ui/click"); // as for the button that goes back
        AssertTune("event:/music/menu");
        OpenPacket();

        var walk = new FightWalk(m_game);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        walk.LeaveMainMenu();
        walk.Play(Moment.Hand);
        AssertHeard("event:/all/versus");
        AssertTune("event:/music/fight");
        walk.ChooseHand();
        string endTune = wins ? "event:/fight/victory" : "event:/fight/defeat";
        var end = m_game.See<VictoryDefeatUI>(wins ? UIMenu.EndOfFight_VictoryUI : UIMenu.EndOfFight_DefeatUI);
        AssertTune(endTune);
        Click(end, "continueButton");
        // The tune of the result is left to play out before the walk goes on.
        m_game.Until(() => SoundSystem.Playing(endTune).Length == 0, "the end of the tune");
        walk.GoOn();
        // Clicking "continueButton" emptied m_heard, so the curtain, and the gain after a victory,
        // must have been heard since then.
        AssertHeard("event:/all/curtain-close", "event:/all/curtain-open");
        if (wins)
            AssertHeard("event:/all/gain");
        AssertTune("event:/music/menu");

        GameBench.Command("player/seasonRank 6");
        m_game.Until(() => ZepMain.PlayerProfile!.PlayerRank!.Level == 6, "the rank");
        m_game.Bench.Key(Key.Escape);
        int frame = 0;
        // Runs on every poll. The counter moves only while the menu is open and PassNews had
        // nothing to pass, so "next" is clicked on the 60th such poll, the 120th and so on, until
        // its tune plays. A click that comes to nothing is thus repeated.
        m_game.Until(() =>
        {
            // What is new lies over the menu, and then over its button.
            if (FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && !GameBench.PassNews() && ++frame % 60 == 0)
                m_game.Click(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!, next);
            return SoundSystem.Playing(nextTune).Length > 0;
        }, nextTune);
        AssertTune(nextTune);
        Assert.Empty(m_unknown);
    }

    private void OpenPacket()
    {
        // Single demands that exactly one player is online. The gift is made on the server, so the
        // client's profile is waited for before the packet is opened.
        m_game.OnServer(static realm => realm.Purse.Give(realm.Online.Single(), new() { BoosterUUID = { 3 } }));
        m_game.Until(static () => ZepMain.PlayerProfile!.TotalBoosters == 1, "the packet");
        Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "boosterButton");
        m_game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        m_game.Bench.Frames(30);
        // The pile takes two clicks. The check after them wants both packet sounds but not in a
        // given order.
        for (int i = 0; i < 2; i++)
        {
            m_game.Click(Scene.All<BoosterPile>().Single());
            m_game.Bench.Frames(5);
        }
        AssertHeard("event:/ui/packet-giggle", "event:/ui/packet-open");
        m_game.Until(static () => Scene.All<BoosterCard>().Count() == 5, "the cards");
        m_game.Bench.Frames(90);
        foreach (var card in Scene.All<BoosterCard>())
        {
            // Cleared for each card, so that every one of the five needs a flip of its own.
            m_heard.Clear();
            m_game.Click(card);
            AssertHeard("event:/ui/flip");
            m_game.Bench.Frames(20);
        }
        m_game.Until(static () => Scene.All<Text>().Any(static t => t.Value == GameSingleton.GetText("UI_SHOP_CARDS_LAST")), "the last look");
        m_heard.Clear();
        m_game.Bench.Press(683, 740); // above them, which lets them go
        m_game.Bench.Release();
        AssertHeard("event:/ui/click");
        m_game.Until(static () => !Scene.All<BoosterCard>().Any(), "the end of the cards");
    }

    /// <summary>
    /// Clicks and demands a click or close sound within 20 frames. It empties m_heard first, so
    /// anything an AssertHeard should still find must be checked before the next call.
    /// </summary>
    private void Click(ScreenBase screen, string name)
    {
        m_heard.Clear();
        m_game.Click(screen, name);
        m_game.Bench.Frames(20);
        Assert.Contains(m_heard, static sound => sound is "event:/ui/click" or "event:/ui/close");
    }

    /// <summary>
    /// Waits until each sound has begun at least once since the last clearing; order, repeats and
    /// other sounds don't matter. The names tell what was missing if the wait fails.
    /// </summary>
    private void AssertHeard(params string[] sounds) => m_game.Until(() => sounds.All(m_heard.Contains), string.Join(", ", sounds));

    /// <summary>The one before may still fade.</summary>
    private void AssertTune(string tune)
        => m_game.Until(() => new[] { "event:/music/menu", "event:/music/workshop", "event:/music/draft", "event:/music/dungeon", "event:/music/fight", "event:/fight/victory", "event:/fight/defeat" }
            .All(t => SoundSystem.Playing(t).Length == (t == tune ? 1 : 0)), tune);

    private void Listen(LogLevel level, string line)
    {
        // Goes by the wording of the message, whatever its level, so a change to that text would
        // leave m_unknown empty.
        if (line.Contains("knows the sound", StringComparison.Ordinal))
            m_unknown.Add(line);
    }
}
