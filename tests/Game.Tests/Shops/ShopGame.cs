/*
 * Starts a game with its own server, logs in a prepared guest and gives him goods, so that shop
 * tests begin in the main menu. The order matters: the account is changed and saved before the
 * login, while the goods come after it, since OnServer needs exactly one player online.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Games.RewardPublicProtocol;

namespace Game.Tests.Shops;

/// <summary>A player who has something in his purse, and is in the main menu. With ZEP_PICTURES tests leave pictures.</summary>
internal sealed class ShopGame : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    public ShopGame(Reward owned, bool knowsHints = true, bool hasGods = true, int width = 1366, int height = 768)
    {
        Game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true);
        var (guest, password) = Game.Server.Accounts.CreateGuest("en", "Pip");
        var state = Game.Server.Realm.Accounts.Find(guest);
        // With one god left in his account, the others can still be offered to him.
        if (!hasGods)
        {
            state.GodDecksUnlocked.Clear();
            state.GodDecksUnlocked.Add((int)God.Grask);
        }
        // A block in the list counts as done, so removing it makes its hint appear again.
        foreach (var block in knowsHints ? [] : new[] { TutorialBlock.FirstBooster, TutorialBlock.FirstInfinite, TutorialBlock.ShopCards, TutorialBlock.EllundicWheel })
            state.TutorialBlocks.Remove((int)block);
        Game.Server.Realm.Accounts.Save(guest, state);
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        OnServer(client => Game.Server.Realm.Purse.Give(client, owned));
        // With no packets given this holds at once, so whoever gives coins or tokens has to wait
        // for them himself.
        Game.Until(() => ZepMain.PlayerProfile!.TotalBoosters == owned.BoosterUUID.Count, "the packets");
        Game.Bench.Frames(90);
    }

    public GameBench Game { get; }

    public Bench Bench => Game.Bench;

    /// <summary>Does something for the player on the server's thread.</summary>
    public void OnServer(Action<Client> action) => Game.OnServer(realm => action(realm.Online.Single()));

    public void Picture(string name)
    {
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, name + ".png"));
    }

    /// <summary>Where the middle of something is on the screen.</summary>
    public static System.Numerics.Vector2 At(Component what)
    {
        // From the middle of the rectangle through world space to screen pixels, as Bench.Press
        // takes them.
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(what.Transform.ToWorld(new(((RectTransform)what.Transform).Rect.Centre, 0)));
        return new(at.X, at.Y);
    }

    public void Dispose() => Game.Dispose();
}
