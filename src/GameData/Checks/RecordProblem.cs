namespace Corvane.ZEP.Checks;

/// <summary>A mistake in what authors keep.</summary>
/// <param name="File">As its author knows it, below the folder "content".</param>
/// <param name="Place">The member that is wrong, as "Effects[0].Damage"; empty for the whole file.</param>
public sealed record RecordProblem(string File, string Place, string Text)
{
    /// <summary>May be meant as it stands, so that it stops nothing: whatever is guessed from words or from what is usual.</summary>
    public bool IsDoubt { get; init; }

    /// <summary>Where a text stops being a record; 0 when the place tells.</summary>
    public int Line { get; init; }

    public int Column { get; init; } = 1;

    /// <summary>A name that stands for none of <see cref="Known"/>.</summary>
    public string? Misspelt { get; init; }

    public IReadOnlyCollection<string> Known { get; init; } = [];

    /// <summary>The same for all problems that one change would end, so that they are told as one; null for what stands alone.</summary>
    public string? Cause { get; init; }

    /// <summary>A text that is missing, for who knows in which table it belongs.</summary>
    public string? TextKey { get; init; }

    /// <summary>Which of "./dev tables" has them with their meaning.</summary>
    public string? Table { get; init; }

    /// <summary>Leaves one of those that have the same cause, and how many there are.</summary>
    public static IEnumerable<RecordProblem> Gather(IEnumerable<RecordProblem> problems) => problems.GroupBy(p => (object?)p.Cause ?? p, (_, same) =>
    {
        var all = same.ToList();
        return all.Count == 1 ? all[0] : all[0] with { Text = $"{all[0].Text}, and in {all.Count - 1} more places" };
    });

    public override string ToString() => Line > 0 ? $"{File}> line {Line}: {Text}" : $"{File}> {Text}";
}
