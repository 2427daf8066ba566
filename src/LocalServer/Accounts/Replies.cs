/*
 * Holds fixed sentences in five languages and hands out the one for the language asked for. The
 * reply methods pass their translations to Choose, which picks by position, so the translations
 * must stand in the order of s_languages. AsksWhoItIs searches a text for whole words that hint at
 * the question, in any language and mostly in any case; AI and IA standing alone count only in
 * capitals, since the "ai" of the French "j'ai" would match otherwise. SmallTalk picks by the
 * remainder of chance: 23 gives case 3, while 9 and all negative remainders, such as -3, end in
 * the last case.
 */
using System.Text.RegularExpressions;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>What players get to read from the server itself, in their language.</summary>
internal static partial class Replies
{
    // In the order of the texts below; English stands for any other language.
    private static readonly string[] s_languages = ["en", "fr", "ru", "es", "br"];

    /// <summary>
    /// The texts stand in the order en, fr, ru, es, br. Two of them swapped would still compile and
    /// show players the wrong language.
    /// </summary>
    public static string NicknameTaken(string language) => Choose(language, "Somebody already answers to this name.",
        "Quelqu'un répond déjà à ce nom.", "На это имя уже кто-то отзывается.", "Alguien ya responde a ese nombre.", "Alguém já atende por esse nome.");

    /// <summary>
    /// The 3 is written out in all five texts and isn't computed from anything, so another minimum
    /// length has to be changed in each of them.
    /// </summary>
    public static string NicknameUnfit(string language) => Choose(language, "A name has at least 3 letters or digits, and no blanks.",
        "Un nom a au moins 3 lettres ou chiffres, sans espace.", "В имени хотя бы 3 буквы или цифры и нет пробелов.",
        "Un nombre tiene al menos 3 letras o cifras, sin espacios.", "Um nome tem pelo menos 3 letras ou números, sem espaços.");

    /// <summary>
    /// The method speaks of a login, but what the player reads is about his e-mail address.
    /// </summary>
    public static string LoginTaken(string language) => Choose(language, "This e-mail has an account already.",
        "Cet e-mail a déjà un compte.", "У этой почты уже есть аккаунт.", "Este correo ya tiene una cuenta.", "Este e-mail já tem uma conta.");

    public static string EmailUnfit(string language) => Choose(language, "This is no e-mail address.",
        "Ce n'est pas une adresse e-mail.", "Это не адрес почты.", "Esto no es una dirección de correo.", "Isto não é um endereço de e-mail.");

    public static string BirthdayUnfit(string language) => Choose(language, "This birthday can't be right.",
        "Cet anniversaire n'est pas possible.", "Такого дня рождения не бывает.", "Ese cumpleaños no puede ser.", "Esse aniversário não pode estar certo.");

    /// <summary>
    /// Names the full disk as the cause, so it suits a failure to store a new player and no other
    /// refusal.
    /// </summary>
    public static string NoRoom(string language) => Choose(language, "The disk is full, so there is no room for a new player.",
        "Le disque est plein, il n'y a pas de place pour un nouveau joueur.", "Диск полон, для нового игрока нет места.",
        "El disco está lleno y no hay sitio para otro jugador.", "O disco está cheio, não há espaço para outro jogador.");

    /// <summary>Somebody wants to know whether he talks to the computer. He gets no joke for an answer.</summary>
    public static bool AsksWhoItIs(string text) => Machines().IsMatch(text);

    /// <summary>
    /// The honest answer that belongs to AsksWhoItIs. Nothing here links the two: a caller has to
    /// test the text first and then take this or SmallTalk.
    /// </summary>
    public static string WhoItIs(string language) => Choose(language, "I'm one of the computer's players. Not a human, but good company.",
        "Je suis un des joueurs de l'ordinateur. Pas un humain, mais de bonne compagnie.", "Я один из игроков компьютера. Не человек, но дружить умею.",
        "Soy uno de los jugadores del ordenador. No soy humano, pero sí buena compañía.", "Sou um dos jogadores do computador. Não sou humano, mas sou boa companhia.");

    /// <summary>What computer players say to whatever is said to them.</summary>
    public static string SmallTalk(string language, int chance) => (chance % 10) switch
    {
        0 => Choose(language, "Ha! My grandmother says the same.", "Ha ! Ma grand-mère dit pareil.", "Ха! Моя бабушка так же говорит.", "¡Ja! Mi abuela dice lo mismo.", "Há! Minha avó diz o mesmo."),
        1 => Choose(language, "One moment, my soup is talking.", "Un instant, ma soupe parle.", "Минутку, мой суп разговаривает.", "Un momento, mi sopa está hablando.", "Um momento, minha sopa está falando."),
        2 => Choose(language, "Really? Tell me more.", "Vraiment ? Raconte.", "Правда? Расскажи ещё.", "¿De verdad? Cuéntame más.", "Sério? Conte mais."),
        3 => Choose(language, "I lost to a hedge yesterday.", "Hier, j'ai perdu contre une haie.", "Вчера я проиграл изгороди.", "Ayer perdí contra un seto.", "Ontem perdi para uma cerca viva."),
        4 => Choose(language, "You have good cards. I can smell it.", "Tu as de bonnes cartes. Je le sens.", "У тебя хорошие карты. Чую.", "Tienes buenas cartas. Lo huelo.", "Você tem boas cartas. Sinto o cheiro."),
        5 => Choose(language, "Shh. The moths are asleep.", "Chut. Les papillons dorment.", "Тсс. Мотыльки спят.", "Chis. Las polillas duermen.", "Psiu. As mariposas estão dormindo."),
        6 => Choose(language, "I'll think about it until Tuesday.", "J'y réfléchis jusqu'à mardi.", "Подумаю об этом до вторника.", "Lo pensaré hasta el martes.", "Vou pensar nisso até terça."),
        7 => Choose(language, "Never trust a spoon.", "Ne fais jamais confiance à une cuillère.", "Никогда не верь ложке.", "Nunca te fíes de una cuchara.", "Nunca confie numa colher."),
        8 => Choose(language, "Shall we fight later? Kindly, of course.", "On se bat plus tard ? Gentiment, bien sûr.", "Сразимся потом? По-доброму, конечно.", "¿Luchamos luego? Con cariño, claro.", "Lutamos depois? Com carinho, claro."),
        _ => Choose(language, "Yes. No. What was the question?", "Oui. Non. C'était quoi, la question ?", "Да. Нет. А какой был вопрос?", "Sí. No. ¿Cuál era la pregunta?", "Sim. Não. Qual era a pergunta?"),
    };

    // In all languages, since a player may write in another than that of his menus.
    [GeneratedRegex(@"\b(bots?|robots?|robôs?|npc|cpu|an ai|(?-i:AI|IA)|computer|ordinateur|ordenador|computadora|computador|machine|m[áa]quina|humans?|humaine?|human[oa]|real (person|player)|vraie? (personne|joueu\w+)|persona real|pessoa (real|de verdade)|(ро)?бот\w{0,2}|компьютер\w*|машина|ии|человек|живой|живая)\b",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Machines();

    /// <summary>
    /// IndexOf compares exactly and gives -1 for a language that isn't listed, also for null, and
    /// Max turns that into 0, the English text. So "fr" gives texts[1], but "FR" and "pt" give
    /// texts[0], because Portuguese is called "br" here. A call with fewer than five texts would
    /// work in English and throw for the languages at the end.
    /// </summary>
    private static string Choose(string language, params ReadOnlySpan<string> texts) => texts[Math.Max(0, Array.IndexOf(s_languages, language))];
}
