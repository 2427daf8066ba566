/*
 * Walks one newcomer through the screens from the sign-in to the main menu, the guest's upgrade
 * and back to the login form, at three window sizes. At each stop Read goes through the languages
 * and notes in m_cut every visible text that IsCut or LiesBeside objects to; the test fails only
 * at the end, with the whole list. Both checks compare the ink found by Measure with a room: the
 * text's own rectangle, or the picture that FindGround finds behind it.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Menus;

namespace Game.Tests.Startup;

/// <summary>
/// A newcomer's way from the first screen to the main menu, in every language. With ZEP_PICTURES it leaves a picture of each screen in
/// that folder.
/// </summary>
public sealed class FirstRunTests
{
    /// <summary>
    /// Null when the variable isn't set; then the game runs without graphics and Read takes no
    /// pictures.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");
    /// <summary>
    /// EN comes last, so the walk goes on in English after each Read.
    /// </summary>
    private static readonly string[] s_languages = ["FR", "RU", "ES", "BR", "EN"];

    private readonly List<string> m_cut = [];
    /// <summary>
    /// Set at the start of the test, before the first Read, which relies on it and on m_size.
    /// </summary>
    private GameBench m_game = null!;
    private string m_size = "";

    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1920, 1080)]
    [InlineData(1024, 768)]
    public void A_newcomer_comes_to_the_main_menu_and_no_text_is_cut_off(int width, int height)
    {
        using var game = m_game = new GameBench(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, isHome: true);
        m_size = $"{width}x{height}";
        var choice = game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Read("sign-in");
        game.Click(choice, "regularAccountButton");
        var form = game.See<LoginUI>(UIMenu.LoginUI);
        Read("login-form");
        game.Click(form, "gotoGuestModeButton");
        game.Click(game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var name = game.See<NicknameUI>(UIMenu.NicknameUI);
        Read("nickname");
        // Shows a refusal with three long suggestions without asking a server, so that the fullest
        // state of this screen is measured too.
        name.Refuse(["Wanderer-of-the-Night", "MiloFoxFox", "MiloFoxOwl"], "A name has at least 3 letters or digits, and no blanks.");
        Read("nickname-refused");
        name.Text = "";
        game.Bench.Type("Mirabel");
        game.Click(name, "sendButton");

        var menu = game.See<MainMenuUI>(UIMenu.MainMenuUI);
        game.Bench.Frames(120);
        Read("main-menu");
        game.Click(menu, "newsButton");
        var news = game.See<NewsUI>(UIMenu.NewsUI);
        Read("news");
        game.Bench.Key(Key.Escape);
        // The variable is never assigned again, so it equals null only once the screen behind it
        // has been destroyed.
        game.Until(() => news == null, "the news to go");

        var top = UICreator.Instance.TopUI!;
        game.Click(top, "gameMenuButton");
        game.Bench.Frames(30);
        Read("in-game-menu");
        game.Click(top, "quitButton");
        game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Read("quit");
        game.Bench.Key(Key.Escape);
        game.Bench.Frames(30);
        game.Click(top, "gameMenuButton");
        game.Bench.Frames(30);
        game.Click(top, "validateGuestButton");
        game.Bench.Frames(60);
        Read("guest-upgrade");
        var upgrade = game.See<ValidateGuestUI>(UIMenu.ValidateGuestUI);
        // Shows the last page directly. No form is sent, so the player is still a guest when the
        // login form is read below.
        upgrade.ShowSuccess();
        Read("guest-upgrade-done");
        upgrade.Close();

        // Switched off before the connection is cut, so that the game stops at the choice instead
        // of signing the guest in again.
        PlayerPreferences.AutoLogin = false;
        ZepMain.Connection!.ManualDisconnect();
        game.Click(game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "regularAccountButton");
        game.See<LoginUI>(UIMenu.LoginUI);
        Read("login-form-guest");
        Assert.True(m_cut.Count == 0, string.Join("\n", m_cut));
    }

    /// <summary>Reads the screen in each language.</summary>
    private void Read(string screen)
    {
        foreach (string language in s_languages)
        {
            GameSingleton.Instance.ChangeLanguage(language);
            m_game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
            // Leaves a few frames for the texts to be laid out in the new language before they are
            // measured.
            m_game.Bench.Frames(5);
            foreach (var text in Scene.All<Text>())
            {
                if (IsCut(text) || LiesBeside(text))
                    m_cut.Add($"{screen} {m_size} {language} {text.Transform.Parent!.Name}/{text.Name}: {text.Value}");
            }
            if (s_pictures != null)
                Bench.Screenshot(Path.Combine(s_pictures, $"{screen}-{m_size}-{language}.png"));
        }
    }

    /// <summary>Reaches beyond the room that its screen gives it. Fields scroll what is typed.</summary>
    internal static bool IsCut(Text text)
    {
        if (IsScrolled(text))
            return false;
        // Two units of width and 0.3 of the font size in height are forgiven. In a room of 200 by
        // 30, a text of size 20 may measure 202 by 36.
        var (room, ink) = (((RectTransform)text.Transform).Rect, Measure(text));
        return ink.Width > room.Width + 2 || ink.Height > room.Height + text.FontSize * 0.3f;
    }

    /// <summary>Reaches beyond the picture that it lies on, such as a paper, whatever room it has itself.</summary>
    internal static bool LiesBeside(Text text)
    {
        // A text without a picture behind it has nothing to reach beyond, and passes.
        if (IsScrolled(text) || !FindGround(text).Is(out Image? ground))
            return false;
        var (ink, room) = (Measure(text), ((RectTransform)ground.Transform).Rect);
        // The text and the picture each have coordinates of their own, so two opposite corners of
        // the ink go through world space into those of the picture. The tolerance is that of
        // IsCut, but allowed on each side.
        var low = ground.Transform.ToLocal(text.Transform.ToWorld(new(ink.Min, 0)));
        var high = ground.Transform.ToLocal(text.Transform.ToWorld(new(ink.Max, 0)));
        return low.X < room.Min.X - 2 || high.X > room.Max.X + 2 || low.Y < room.Min.Y - text.FontSize * 0.3f || high.Y > room.Max.Y + text.FontSize * 0.3f;
    }

    /// <summary>
    /// An empty text has no ink to measure, and what stands in a field or a scrolling text may be
    /// longer than its room.
    /// </summary>
    private static bool IsScrolled(Text text)
        => text.Value.Length == 0 || text.SceneObject.Above<TextField>().Is(out TextField? _) || text.SceneObject.Above<ScrollingText>().Is(out ScrollingText? _);

    /// <summary>The nearest picture below the middle of a text: one of those before it, or the one that they all belong to.</summary>
    private static Image? FindGround(Text text)
    {
        var middle = text.Transform.ToWorld(new(Measure(text).Centre, 0));
        for (var part = text.Transform; part.Parent != null; part = part.Parent)
        {
            for (int i = part.Index - 1; i >= 0; i--)
            {
                if (IsGround(part.Parent[i]))
                    return part.Parent[i].SceneObject.Get<Image>();
            }
            if (IsGround(part.Parent))
                return part.Parent.SceneObject.Get<Image>();
        }
        return null;

        // A picture counts only if it is shown, more than 0.3 opaque and has the middle of the
        // text within it. Fainter ones are passed over, and the search goes on behind them.
        bool IsGround(Transform place) => place.SceneObject.ActiveInScene && place.SceneObject.Get<Image>().Is(out Image? image) && image.Enabled && image.Colour.A > 0.3f
            && ((RectTransform)place).Rect.Contains(new(place.ToLocal(middle).X, place.ToLocal(middle).Y));
    }

    /// <summary>
    /// The rectangle that the writing really fills, in the text's own coordinates. Its sides come
    /// from the outermost characters that aren't blank, its height from the sum of the lines. Y
    /// grows upwards: two lines of 24 below a top of 10 reach down to -38. Callers must rule out
    /// empty texts first, since the sides would keep their starting values.
    /// </summary>
    private static Rect Measure(Text text)
    {
        float left = float.MaxValue, right = float.MinValue, height = 0;
        var characters = text.Layout.Characters;
        for (int i = 0; i < text.Value.Length; i++)
        {
            var character = characters[i];
            if (char.IsWhiteSpace(text.Value[i]))
                continue; // a blank may hang over the end of its line
            left = Math.Min(left, character.Place.X);
            right = Math.Max(right, character.Place.X + character.Width);
        }
        float top = text.Layout.Lines[0].Top;
        foreach (var line in text.Layout.Lines)
            height += line.Height;
        return Rect.Between(new(left, top - height), new(right, top));
    }
}
