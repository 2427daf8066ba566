/*
 * Publishes JSON texts on the TextServer that put the activities of players into words. Publish
 * stores an index, which names the launcher, the game and the languages, and then a table of texts
 * for each language under the index's basePath. It returns the address of the index.
 */
using System.Text.Json;
using Corvane.ZEP.LocalServer.Links;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>What players may be doing, in words.</summary>
internal static class Activities
{
    private const int GAME = 17, LAUNCHER = 1;

    /// <summary>
    /// The order is that of the texts in each array of s_texts. Portuguese is "pt" here, not "br"
    /// as in Replies.
    /// </summary>
    private static readonly string[] s_languages = ["en", "fr", "ru", "es", "pt"];

    private static readonly Dictionary<string, string[]> s_texts = new()
    {
        ["idle"] = ["Looking around", "Se promène", "Осматривается", "Echa un vistazo", "Dando uma olhada"],
        ["collection"] = ["Building a deck", "Prépare un deck", "Собирает колоду", "Monta un mazo", "Montando um baralho"],
        ["shop"] = ["In the shop", "À la boutique", "В магазине", "En la tienda", "Na loja"],
        ["matchmaking"] = ["Looking for a rival", "Cherche un rival", "Ищет соперника", "Busca rival", "Procurando rival"],
        ["game"] = ["In a fight", "En combat", "В бою", "En combate", "Em luta"],
        ["spectator"] = ["Watching a fight", "Regarde un combat", "Смотрит бой", "Mira un combate", "Assistindo a uma luta"],
        ["tutorial"] = ["Having a lesson", "Prend une leçon", "На уроке", "En clase", "Em aula"],
        ["tournament"] = ["In a tournament", "En tournoi", "На турнире", "En un torneo", "Em um torneio"],
    };

    /// <summary>Answers the address to give to clients.</summary>
    public static string Publish(TextServer texts)
    {
        // The address is written into basePath, so it must be final before this runs.
        texts.Texts["/activities.json"] = (200, JsonSerializer.Serialize(new
        {
            launcher = new { name = "ZEP Launcher", id = LAUNCHER },
            games = new[] { new { name = "ZEP", id = GAME, languages = s_languages, fallback = "en", basePath = $"{texts.Address}/activities/" } },
        }));
        // Turns the table round: for i = 1, /activities/fr.json maps "idle" to "Se promène".
        for (int i = 0; i < s_languages.Length; i++)
            texts.Texts[$"/activities/{s_languages[i]}.json"] = (200, JsonSerializer.Serialize(s_texts.ToDictionary(static t => t.Key, t => t.Value[i])));
        return $"{texts.Address}/activities.json";
    }
}
