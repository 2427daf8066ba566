namespace Engine;

/// <summary>Where lines may end: after spaces, after hyphens inside words, and between ideographs.</summary>
internal static class LineBreaks
{
    private const string OPENING = "(「『【〔（《〈";
    private const string CLOSING = "),.!?:;、。，．・：；！？）」』】〕》〉ーぁぃぅぇぉっゃゅょァィゥェォッャュョ";

    public static CharacterKind KindOf(ReadOnlySpan<char> text, int at)
    {
        char c = text[at];
        if (c is ' ' or '\u200B' or '\u3000' or >= '\u2000' and <= '\u2006' or >= '\u2008' and <= '\u200A')
            return CharacterKind.Space;
        if (c < '-' || at + 1 == text.Length)
            return CharacterKind.Letter;
        char next = text[at + 1];
        bool joint = c is '-' or '\u2010' or '\u2013'
            ? at > 0 && char.IsLetter(text[at - 1]) && char.IsLetter(next)
            : (IsIdeograph(c) || IsIdeograph(next)) && !OPENING.Contains(c) && !CLOSING.Contains(next);
        return joint ? CharacterKind.Joint : CharacterKind.Letter;
    }

    private static bool IsIdeograph(char c) => c is >= '\u2E80' and <= '\uA4CF' or >= '\uAC00' and <= '\uD7AF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFFEF';
}
