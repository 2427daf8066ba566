using System.Globalization;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>Why the user's folder is left alone, said before anything is read in it: neither the game's texts nor the chosen language.</summary>
internal static class FolderProblem
{
    /// <summary>Two runs with the same settings and accounts would get in each other's way.</summary>
    private static readonly Dictionary<string, string> s_running = new()
    {
        ["en"] = "The game is running already. Look for its other window.",
        ["fr"] = "Le jeu est déjà ouvert. Cherche son autre fenêtre.",
        ["ru"] = "Игра уже запущена. Поищи её другое окно.",
        ["es"] = "El juego ya está abierto. Busca su otra ventana.",
        ["pt"] = "O jogo já está aberto. Procure a outra janela.",
    };

    private static readonly Dictionary<string, string> s_newer = new()
    {
        ["en"] = "This folder belongs to a newer version of the game",
        ["fr"] = "Ce dossier appartient à une version plus récente du jeu",
        ["ru"] = "Эта папка принадлежит более новой версии игры",
        ["es"] = "Esta carpeta pertenece a una versión más nueva del juego",
        ["pt"] = "Esta pasta pertence a uma versão mais nova do jogo",
    };

    /// <returns>The program's exit code.</returns>
    public static int TellOfOtherRun() => Tell(s_running, "\n--folder NAME opens it for a second player.");

    /// <returns>The program's exit code.</returns>
    public static int TellOfNewerVersion() => Tell(s_newer, "", $": {UserFolder.Path}");

    private static int Tell(Dictionary<string, string> texts, string hint, string end = "")
    {
        // Where the system's plain window lacks the letters, there is still the English line.
        string[] languages = [CultureInfo.CurrentUICulture.TwoLetterISOLanguageName, "en"];
        string text = string.Join('\n', languages.Distinct().Where(texts.ContainsKey).Select(l => texts[l])) + end;
        Console.Error.WriteLine(text + hint);
        Platform.Alert("ZEP", text);
        return 1;
    }
}
