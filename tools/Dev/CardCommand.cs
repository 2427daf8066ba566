/*
 * Draws cards off screen and saves the pictures: one card, the states a card can be in, or sheets
 * of many. One, States and All each give the user folder a fresh temporary directory, open a Bench
 * of the picture's size and build a CardStage that runs frames through that bench. What they place
 * on the stage ends in Draw, which lets the frames run before it takes the screenshot. One returns
 * 1 for a card number with no printings.
 */
using System.Globalization;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Draws cards as the game shows them.</summary>
internal static class CardCommand
{
    /// <summary>
    /// PAGE / COLUMNS gives the lines of a sheet, here 4, so a sheet has 10 * 256 by 4 * 360
    /// pixels, that is 2560 by 1440.
    /// </summary>
    private const int COLUMNS = 10, PAGE = 40;

    // Of a card on a sheet, in pixels, and of one alone.
    private const int WIDTH = 256, HEIGHT = 360;

    // Units of the screen's height, whatever its pixels.
    private const float SCREEN = 1536;

    /// <summary>Draws one card: its number, its printing from 1 on, a language.</summary>
    internal static int One(string number, string[] options, string file, int width, int height)
    {
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        using var bench = new Bench(GraphicsMode.Offscreen, width, height);
        var stage = new CardStage(() => bench.Frames(), LanguageOf(options), !options.Contains("live"));
        var printings = stage.Printings(uint.Parse(number, CultureInfo.InvariantCulture));
        if (printings.Count == 0)
        {
            Console.WriteLine($"There is no card {number}; ./dev cards lists them all.");
            return 1;
        }
        bool isFoil = options.Contains("foil");
        // The sort is stable and only puts printings of the wanted kind first, so a card without a
        // foil printing is still drawn, in its first other one.
        stage.Show(printings.OrderBy(p => p.Data!.IsFoil == isFoil ? 0 : 1).First(), 0, 0, 2);
        Draw(bench, file);
        return 0;
    }

    /// <summary>Draws what can be said of a card.</summary>
    internal static int States(string[] options, string file)
    {
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        using var bench = new Bench(GraphicsMode.Offscreen, 2049, 1152);
        CardStates.Show(new CardStage(() => bench.Frames(), LanguageOf(options), !options.Contains("live")), effects: true);
        Draw(bench, file, frames: 45); // while they happen
        return 0;
    }

    /// <summary>Draws all cards, forty on a sheet.</summary>
    internal static int All(string[] options, string file)
    {
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        int lines = PAGE / COLUMNS;
        using var bench = new Bench(GraphicsMode.Offscreen, COLUMNS * WIDTH, lines * HEIGHT);
        var stage = new CardStage(() => bench.Frames(), LanguageOf(options), !options.Contains("live"));
        var cards = stage.Cards.Where(c => c.Data!.IsFoil == options.Contains("foil")).ToList();
        // With 4 lines a pixel is 1536 / 1440 = 1.067 units, and the scale is 1.067 * 360 / 720 =
        // 0.533.
        float unit = SCREEN / (lines * HEIGHT), scale = unit * HEIGHT / 720;
        for (int first = 0; first < cards.Count; first += PAGE)
        {
            // Places count from the middle of the sheet: card 0 stands at x = -4.5 * 256 * 1.067 =
            // -1229 and y = 1.5 * 360 * 1.067 = 576. ToList makes the lazy query show the cards
            // now, before Draw.
            var views = cards.Skip(first).Take(PAGE).Select((card, i) => stage.Show(card,
                (i % COLUMNS - (COLUMNS - 1) / 2f) * WIDTH * unit, ((lines - 1) / 2f - i / COLUMNS) * HEIGHT * unit, scale)).ToList();
            // With cards.png the first forty go to cards-1.png, the 41st begins cards-2.png.
            Draw(bench, Path.ChangeExtension(file, null) + $"-{first / PAGE + 1}.png");
            // Without this the next sheet would be drawn over the cards of this one.
            foreach (var view in views)
                view.SceneObject.Destroy();
        }
        return 0;
    }

    private static void Draw(Bench bench, string file, int frames = 120)
    {
        bench.Frames(frames);
        Bench.Screenshot(file);
        Console.WriteLine(file);
    }

    /// <summary>
    /// Takes the first option of exactly two capital letters, such as DE, so words like foil and
    /// live don't count as a language.
    /// </summary>
    private static string LanguageOf(string[] options) => Array.Find(options, o => o.Length == 2 && o.All(char.IsAsciiLetterUpper)) ?? "EN";
}
