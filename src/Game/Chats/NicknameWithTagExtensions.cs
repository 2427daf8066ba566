using System.Diagnostics.CodeAnalysis;
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Chats;

/// <summary>Names as players type and read them. The server says whether they have tags.</summary>
public static class NicknameWithTagExtensions
{
    public const char SEPARATOR = '#';

    public static bool UseNicknameWithTag => GameSingleton.CurrentServerInfo?.Urls?.Chat?.UseNicknameWithTag ?? false;

    [return: NotNullIfNotNull(nameof(name))]
    public static string? Serialize(this NicknameWithTag? name) => name == null ? null : $"{name.Nickname}{SEPARATOR}{name.Tag}";

    /// <summary>The form in which names are shown and typed.</summary>
    public static string ToTyped(this NicknameWithTag name) => UseNicknameWithTag ? name.Serialize() : name.Nickname;

    /// <summary>Null for a text that is no name.</summary>
    public static NicknameWithTag? Parse(string? text, char separator = SEPARATOR)
    {
        if (!UseNicknameWithTag)
            return new() { Nickname = text ?? "", Tag = "" };
        if (string.IsNullOrWhiteSpace(text) || text.Split(separator) is not [var nickname, var tag, ..])
            return null;
        return new() { Nickname = nickname, Tag = tag };
    }
}
