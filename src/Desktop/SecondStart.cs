using System.Globalization;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>Two runs with the same settings and accounts would get in each other's way, so the second one says so and ends.</summary>
internal static class SecondStart
{
    private const string ENGLISH = "The game is running already. Look for its other window.";

    private static readonly Dictionary<string, string> s_texts = new()
    {
        ["fr"] = "Le jeu est déjà ouvert. Cherche son autre fenêtre.",
        ["ru"] = "Игра уже запущена. Поищи её другое окно.",
        ["es"] = "El juego ya está abierto. Busca su otra ventana.",
        ["pt"] = "O jogo já está aberto. Procure a outra janela.",
    };

    /// <returns>The program's exit code.</returns>
    public static int Refuse()
    {
        // No text of the game is read yet, nor which language the player has chosen there.
        string? own = s_texts.GetValueOrDefault(CultureInfo.CurrentUICulture.TwoLetterISOLanguageName);
        // Where the system's plain window lacks the letters, there is still the other line.
        string text = own == null ? ENGLISH : $"{own}\n{ENGLISH}";
        Console.Error.WriteLine($"{text}\n--folder NAME opens it for a second player.");
        Platform.Alert("ZEP", text);
        return 1;
    }
}
