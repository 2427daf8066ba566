namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>What players get to read from the server itself, in their language.</summary>
internal static class Replies
{
    // In the order of the texts below; English stands for any other language.
    private static readonly string[] s_languages = ["en", "fr", "ru", "es", "br"];

    public static string NicknameTaken(string language) => Choose(language, "Somebody already answers to this name.",
        "Quelqu'un répond déjà à ce nom.", "На это имя уже кто-то отзывается.", "Alguien ya responde a ese nombre.", "Alguém já atende por esse nome.");

    public static string NicknameUnfit(string language) => Choose(language, "A name has at least 3 letters or digits, and no blanks.",
        "Un nom a au moins 3 lettres ou chiffres, sans espace.", "В имени хотя бы 3 буквы или цифры и нет пробелов.",
        "Un nombre tiene al menos 3 letras o cifras, sin espacios.", "Um nome tem pelo menos 3 letras ou números, sem espaços.");

    public static string LoginTaken(string language) => Choose(language, "This e-mail has an account already.",
        "Cet e-mail a déjà un compte.", "У этой почты уже есть запись.", "Este correo ya tiene una cuenta.", "Este e-mail já tem uma conta.");

    public static string EmailUnfit(string language) => Choose(language, "This is no e-mail address.",
        "Ce n'est pas une adresse e-mail.", "Это не адрес почты.", "Esto no es una dirección de correo.", "Isto não é um endereço de e-mail.");

    public static string BirthdayUnfit(string language) => Choose(language, "This birthday can't be right.",
        "Cet anniversaire n'est pas possible.", "Такого дня рождения не бывает.", "Ese cumpleaños no puede ser.", "Esse aniversário não pode estar certo.");

    private static string Choose(string language, params ReadOnlySpan<string> texts) => texts[Math.Max(0, Array.IndexOf(s_languages, language))];
}
