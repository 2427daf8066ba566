using System.Text;

namespace Corvane.ZEP.Consoles;

/// <summary>Tables that were padded with blanks for letters of one width, in a font whose letters differ.</summary>
public static class TextColumns
{
    private const int TAB = 8;

    /// <summary>The lines of a text, in which columns stand below each other again.</summary>
    /// <param name="measure">How wide a text is.</param>
    public static IReadOnlyList<string> Align(string text, Func<string, float> measure)
    {
        string[] lines = text.Split('\n');
        string[] table = [.. lines.Where(static l => l.Length > 0).Select(Expand)];
        var columns = FindColumns(table);
        float blank = measure("| |") - measure("||");
        if (columns.Count == 0 || blank <= 0)
            return lines;

        var made = Array.ConvertAll(table, l => l[..Math.Min(l.Length, columns[0])].TrimEnd());
        for (int c = 0; c < columns.Count; c++)
        {
            int start = columns[c], end = c + 1 < columns.Count ? columns[c + 1] : int.MaxValue;
            float[] widths = Array.ConvertAll(made, l => measure(l));
            float widest = widths.Where((_, i) => table[i].Length > start).Max();
            for (int i = 0; i < table.Length; i++)
            {
                if (table[i].Length > start)
                    made[i] += new string(' ', 1 + (int)MathF.Round((widest - widths[i]) / blank)) + table[i][start..Math.Min(table[i].Length, end)].TrimEnd();
            }
        }
        int next = 0;
        return Array.ConvertAll(lines, l => l.Length > 0 ? made[next++] : l);
    }

    /// <summary>Where a word begins on each line that is long enough, and at least one of them was padded for it.</summary>
    private static List<int> FindColumns(string[] table)
    {
        var columns = new List<int>();
        int longest = table.Length < 2 ? 0 : table.Max(static l => l.Length);
        for (int at = 2; at < longest; at++)
        {
            if (table.Count(l => l.Length > at) > 1 && table.All(l => l.Length <= at || (l[at] != ' ' && l[at - 1] == ' ')) && table.Any(l => l.Length > at && l[at - 2] == ' '))
                columns.Add(at);
        }
        return columns;
    }

    private static string Expand(string line)
    {
        if (!line.Contains('\t'))
            return line;
        var made = new StringBuilder();
        foreach (char c in line)
            made.Append(c == '\t' ? ' ' : c, c == '\t' ? TAB - made.Length % TAB : 1);
        return made.ToString();
    }
}
