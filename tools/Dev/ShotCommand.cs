/*
 * Draws one picture offscreen and saves it: a template, a card, or the main menu after some
 * commands. Run builds the content, tells the arguments apart mostly by their looks, and branches:
 * cards go to CardCommand, menu to DrawMenu, and any other name to Draw. Draw works on a bare
 * Bench with a camera, or with player on the bench of a whole game in which somebody has signed
 * in. It loads the template, lets it run for FRAMES frames and only then takes the screenshot.
 */
using System.Runtime.CompilerServices;
using Corvane.Logging;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Engine;
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

internal sealed class ShotCommand : ICommand
{
    // Long enough for screens to have opened.
    private const int FRAMES = 120;

    private const string PLAYER = "player";

    public string Name => "shot";
    public string Summary => "draws a template to a picture: shot TEMPLATE [ARCHIVE] [FILE.png] [WIDTHxHEIGHT] [player, for a screen that needs one]; the main menu after commands: shot menu [\"quest/restart 7\"]; a card: shot NUMBER [foil] [live] [FR] [WIDTHxHEIGHT]; all: shot cards [foil] [live] [FR]; their states: shot card-states";

    public int Run(string[] arguments)
    {
        if (arguments.Length == 0)
        {
            Console.WriteLine("Say which template is to be drawn.");
            return 2;
        }
        if (new ContentCommand().Run([]) != 0)
            return 1;
        // A name of digits alone is a card's number; it also decides the default size below.
        bool isCard = arguments[0].All(char.IsAsciiDigit);
        WarmUp.For(isCard ? "card" : "screen");
        // Kept apart because the lines below must not take the file for a command or an archive.
        string file = arguments.PictureFile(arguments[0]);
        if (arguments[0] == "cards")
            return CardCommand.All(arguments, file);
        if (arguments[0] == "card-states")
            return CardCommand.States(arguments, file);
        // What is left besides the file are commands, run in the order given.
        if (arguments[0] == "menu")
            return DrawMenu([.. arguments[1..].Where(a => a != file)], file);
        // A size is an argument that begins with a digit and has an x, wherever it stands. A card
        // is upright by default, a screen wide.
        var (width, height) = Arguments.Size(Array.Find(arguments, a => a.Length > 0 && char.IsDigit(a[0]) && a.Contains('x')) ?? (isCard ? "720x1000" : "1366x768"));
        if (isCard)
            return CardCommand.One(arguments[0], arguments, file, width, height);
        // The second argument is the archive only if it is none of the others: in "shot LooksPage
        // 800x600" it begins with a digit, so the archive is looked up by the template's name.
        string archive = arguments.Length > 1 && arguments[1] != file && arguments[1] != PLAYER && !char.IsDigit(arguments[1][0]) ? arguments[1] : Templates.FindArchive(arguments[0]);

        // Templates name the game's components, which are only known once its assembly has been asked for something.
        RuntimeHelpers.RunModuleConstructor(typeof(AnimatedMenu).Module.ModuleHandle);
        LogOutput.Writer = TextWriter.Null;
        if (arguments.Contains(PLAYER))
        {
            // Signing in happens in a fresh folder, apart from the settings of whoever runs this.
            UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
            using var game = new GameBench(GraphicsMode.Offscreen, width, height, cards: true);
            game.SignIn();
            // Waits for the menu, so the template is drawn over a game that has finished signing
            // in.
            game.See<MainMenuUI>(UIMenu.MainMenuUI);
            return Draw(game.Bench, archive, arguments[0], file);
        }
        using var bench = new Bench(GraphicsMode.Offscreen, width, height);
        // A bare bench has no game to bring a camera; this one is set up like that of RunCommand.
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        camera.ClearColour = new Colour32(0x1B, 0x1A, 0x33);
        try
        {
            return Draw(bench, archive, arguments[0], file);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            // A template may rely on a game that isn't running here, so what it throws becomes a
            // hint. The innermost exception is the one that names the cause.
            Console.WriteLine($"{arguments[0]} can't be shown alone ({e.GetBaseException().Message}). If it needs somebody who has signed in, add '{PLAYER}'.");
            return 1;
        }
    }

    /// <summary>The menu of somebody who has just signed in and is his server's administrator.</summary>
    private static int DrawMenu(string[] commands, string file)
    {
        const string ANN = "Ann";
        LogOutput.Writer = TextWriter.Null;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        using var game = new GameBench(cards: true, administrator: ANN);
        game.SignIn(ANN);
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        foreach (string command in commands)
        {
            // New for each command, so the wait below can't end on the answer to the one before.
            // The callback sets it while Until lets the game run.
            AdminExecuteEvent? answer = null;
            ZepMain.Connection!.Ask<AdminExecuteEvent>(new AdminExecuteCmd { Input = command }, ZepServerConnection.ADMIN_SERVICE_ID, a => answer = a);
            game.Until(() => answer != null, "the answer of the server");
            Console.WriteLine($"{command}: {answer!.Info}");
            // The picture is given up at the first command that fails, since the menu wouldn't
            // show what was asked for.
            if (!answer.Success)
                return 1;
        }
        // Gives what the commands have changed time to appear.
        game.Bench.Frames(FRAMES);
        Bench.Screenshot(file);
        Console.WriteLine(file);
        return 0;
    }

    private static int Draw(Bench bench, string archive, string name, string file)
    {
        SceneObject? template = null;
        // The loading is spread over frames, so it needs a component to carry it, and Until to let
        // the frames pass.
        var loading = new SceneObject("Loading").Add<EachFrameCall>().Run(Templates.Load(archive, name, found => template = found));
        bench.Until(() => !loading.Running);
        // Loading has ended by now, so null means that the archive has no such template.
        if (template == null)
        {
            Console.WriteLine(KnownNames.Propose($"There is no template {name} in {archive}", name, Templates.Names()));
            return 1;
        }
        Templates.Show(template);
        bench.Frames(FRAMES);
        Bench.Screenshot(file);
        Console.WriteLine(file);
        return 0;
    }
}
