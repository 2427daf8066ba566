using Corvane.Strell.Sessions;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>Which nicknames players may take.</summary>
internal static class Nicknames
{
    /// <summary>The end of each computer player's name, so that nobody takes him for a person, nor a person for him.</summary>
    public const string COMPUTER = "-bot";

    // The form of a guest who keeps his account lets three letters more through than the first question for a name.
    private const int SHORTEST = 3, LONGEST = 29, MOST_SUGGESTIONS = 3;

    private static readonly string[] s_animals = ["Fox", "Owl", "Elk", "Moth", "Snail", "Goat"];

    /// <summary>Null when the player may have this name, otherwise why not and what would do. Who is new has no account yet.</summary>
    public static NicknameResult? Refuse(AccountStore accounts, Account? account, string name, string language)
    {
        bool isFit = name.Length is >= SHORTEST and <= LONGEST && name.All(static c => char.IsLetterOrDigit(c) || c == '-');
        if (isFit && !name.EndsWith(COMPUTER, StringComparison.OrdinalIgnoreCase) && !accounts.IsNicknameTaken(name, account))
            return null;
        string letters = string.Concat(name.Where(char.IsLetterOrDigit).Take(LONGEST - 9));
        return new()
        {
            Key = isFit ? "nickname_exist" : "nickname_invalid",
            Text = isFit ? Replies.NicknameTaken(language) : Replies.NicknameUnfit(language),
            Suggests =
            {
                // Often a blank is all that was wrong.
                s_animals.Select(a => letters + a).Prepend(letters).Where(n => n.Length >= SHORTEST && !accounts.IsNicknameTaken(n, account)).Take(MOST_SUGGESTIONS),
            },
        };
    }
}
