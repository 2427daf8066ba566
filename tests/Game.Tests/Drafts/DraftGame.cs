/*
 * Prepares a guest account on the bench's server and leads its player through the draft. The
 * constructor writes the unlocked blocks, the rank and the seen introductions straight into the
 * realm, and only then signs the client in. The methods that move on wait for the page they lead
 * to and return it for the next call, and GoToRun chains them from the main menu to a finished
 * deck. The object owns its GameBench, which ends with Dispose.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Menus;

namespace Game.Tests.Drafts;

/// <summary>A player for whom the draft is open, and his way through it by clicks. With ZEP_PICTURES he leaves pictures in that folder.</summary>
internal sealed class DraftGame : IDisposable
{
    public const string NAME = "Pip";

    /// <summary>
    /// Read once for the process. Without it the bench runs with no graphics at all.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    /// <summary>
    /// Kept because the preferences are filled with it again after a restart.
    /// </summary>
    private readonly GuestAccount m_guest;

    public DraftGame(int width = 1366, int height = 768, int seed = 1, bool hasSeenIntroduction = true, FightOptions? fights = null)
    {
        Game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true, administrator: NAME, seed: seed, fights: fights);
        var (guest, password) = Game.Server.Accounts.CreateGuest("en", NAME);
        m_guest = new(guest.Login, password);
        var state = Game.Server.Realm.Accounts.Find(guest);
        state.TutorialBlocks.Add([(int)TutorialBlock.UnlockDraft, (int)TutorialBlock.UnlockDungeon]);
        state.SeasonRank.Level = state.SeasonRank.BestLevel = 6;
        Game.Server.Realm.Accounts.Save(guest, state);
        Game.Server.Accounts.Keep(guest, new Corvane.ZEP.LocalServer.Services.DraftRun { HasSeenIntroduction = hasSeenIntroduction });
        Game.Server.Accounts.Keep(guest, new Corvane.ZEP.LocalServer.Services.DungeonLog { HasSeenIntroduction = hasSeenIntroduction });
        // Comes last, so that the first session already finds the account as it was written above.
        SignIn();
    }

    public GameBench Game { get; }

    public Bench Bench => Game.Bench;

    /// <summary>Ends the program, and begins it again.</summary>
    public void Restart()
    {
        Game.Restart();
        SignIn();
    }

    public void Enter() => Game.Click(Game.See<MainMenuUI>(UIMenu.MainMenuUI), "draftButton");

    /// <summary>Clicks when the button is there and works. What still opens lets the pointer through.</summary>
    public void Click(AnimatedMenu screen, string name)
    {
        // Has is asked first, so Find isn't called for a button that isn't there yet.
        Game.Until(() => GameBench.Has(screen, name) && GameBench.Find<Button>(screen, name).IsInteractable, name);
        Bench.Frames(25);
        Game.Click(screen, name);
    }

    /// <summary>Pays, and is on the little stage.</summary>
    public DraftEntranceUI Pay()
    {
        var ui = Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        PressPay(ui);
        Game.Until(() => GameBench.Has(ui, "godValidationButton"), "the little stage");
        Bench.Frames(60);
        return ui;
    }

    /// <summary>
    /// Presses again only if the button is still there and still works after 60 frames. A payment
    /// that has begun must have removed or disabled it by then.
    /// </summary>
    public void PressPay(DraftEntranceUI ui)
    {
        Click(ui, "payEntranceButton");
        Bench.Frames(60);
        // A click that came too early went through the screen.
        if (GameBench.Has(ui, "payEntranceButton") && GameBench.Find<Button>(ui, "payEntranceButton").IsInteractable)
            Click(ui, "payEntranceButton");
    }

    /// <summary>Draws once, and takes whoever comes.</summary>
    public DraftDeckBuildingUI ChooseGod(DraftEntranceUI ui)
    {
        Click(ui, "godChoiceButton");
        Click(ui, "godValidationButton");
        return Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
    }

    /// <summary>Takes the first three cards of each offer.</summary>
    public DraftProgressionUI PickCards(DraftDeckBuildingUI ui)
    {
        // The page has to be idle when it is handed in, or the loop ends before a card is picked.
        while (ui != null && ui.CurrentState == AnimatedMenu.State.IDLE)
            PickThree(ui);
        return Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
    }

    /// <summary>
    /// Expects that none of the first three cards is picked, since a click on a picked card puts it
    /// back.
    /// </summary>
    public void PickThree(DraftDeckBuildingUI ui)
    {
        for (int i = 0; i < 3; i++)
            Game.Click(ui, $"card{i}");
        Click(ui, "validationButton");
        // After the last offer the page closes, so its end is tested before card0 is looked up.
        // Otherwise an unpicked card0 shows that a new offer has come.
        Game.Until(() => ui == null || ui.CurrentState != AnimatedMenu.State.IDLE || !GameBench.Find<DraftCardController>(ui, "card0").Selected, "the next offer");
    }

    public DraftProgressionUI GoToRun()
    {
        Enter();
        return PickCards(ChooseGod(Pay()));
    }

    public void Picture(string name)
    {
        // Without a folder not even the frames below are run, so no test may count on this method
        // for its waiting.
        if (s_pictures == null)
            return;
        Bench.Frames(40);
        Bench.Screenshot(Path.Combine(s_pictures, name + ".png"));
    }

    public void Dispose() => Game.Dispose();

    /// <summary>
    /// Nothing is typed: the preferences make the client sign in by itself as the guest.
    /// </summary>
    private void SignIn()
    {
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, m_guest.Login, m_guest.Password, true);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    private sealed record GuestAccount(string Login, string Password);
}
