namespace Engine.ContentBuilder;

/// <summary>What nobody thought of goes wrong with a file, too, and is told with the file's name.</summary>
internal static class Mishap
{
    /// <summary>Does a step that is about one file; what it throws is reported.</summary>
    public static void Report(SourceFile file, Action<ContentProblem> report, Action step)
    {
        try
        {
            Name(file.Shown, () =>
            {
                step();
                return true;
            });
        }
        catch (ContentException e)
        {
            report(e.Problem);
        }
    }

    /// <summary>The same for who has an end for exceptions of content.</summary>
    /// <param name="shown">The file's path as messages show it.</param>
    public static T Name<T>(string shown, Func<T> step)
    {
        try
        {
            return step();
        }
        catch (Exception e) when (e is not ContentException)
        {
            throw new ContentException(new(shown, 1, 1, $"The build can't read this file: {e.GetBaseException().Message}"));
        }
    }
}
