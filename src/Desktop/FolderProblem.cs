using System.Globalization;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>Why the game can't begin with a folder, said before anything is read there: neither the game's texts nor the chosen language.</summary>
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

    private static readonly Dictionary<string, string> s_full = new()
    {
        ["en"] = "The disk is full, so the game can't begin. Make some room on it, then come back.",
        ["fr"] = "Le disque est plein, le jeu ne peut pas commencer. Fais un peu de place, puis reviens.",
        ["ru"] = "Диск полон, и игра не может начаться. Освободи немного места и возвращайся.",
        ["es"] = "El disco está lleno y el juego no puede empezar. Haz un poco de sitio y vuelve.",
        ["pt"] = "O disco está cheio e o jogo não pode começar. Abra um pouco de espaço e volte.",
    };

    /// <summary>Windows shows an archive like a folder, and starts the program out of it alone.</summary>
    private static readonly Dictionary<string, string> s_packed = new()
    {
        ["en"] = "The game's files are missing. Unpack the whole archive, and leave the program in its folder.",
        ["fr"] = "Les fichiers du jeu manquent. Décompresse toute l'archive et laisse le programme dans son dossier.",
        ["ru"] = "Не хватает файлов игры. Распакуй весь архив и оставь программу в её папке.",
        ["es"] = "Faltan los archivos del juego. Descomprime todo el archivo y deja el programa en su carpeta.",
        ["pt"] = "Faltam os arquivos do jogo. Descompacte tudo e deixe o programa na pasta dele.",
    };

    /// <returns>The program's exit code.</returns>
    public static int TellOfFullDisk() => Tell(s_full, "", $"\n{UserFolder.Path}");

    /// <returns>The program's exit code.</returns>
    public static int TellOfMissingFiles() => Tell(s_packed, "", $"\n{Content.Folder}");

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
