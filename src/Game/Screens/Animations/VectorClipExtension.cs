namespace Corvane.ZEP.Screens.Animations;

/// <summary>What the game asks of vector clips, by the names of symbols and labels.</summary>
public static class VectorClipExtension
{
    public static string GetSymbolName(this VectorClip clip) => clip.Symbol;

    /// <summary>Plays another symbol from its start; false, and no change, when the clip's asset has none of that name.</summary>
    public static bool SetSymbolName(this VectorClip clip, string symbolName, bool loop)
    {
        int id = clip.GetTimelineID(symbolName);
        if (id < 0)
        {
            EngineLog.Warning($"The animation '{NameOfAsset(clip)}' has no timeline '{symbolName}'.");
            return false;
        }
        clip.Wrap = loop ? Wrap.Loop : Wrap.Once;
        clip.LoadTimeline(id);
        return true;
    }

    /// <summary>The first timeline of a name, or -1.</summary>
    public static int GetTimelineID(this VectorClip clip, string symbolName) => clip.Asset == null ? -1 : clip.Asset.Find(symbolName);

    public static void LoadTimeline(this VectorClip clip, int timelineId)
    {
        clip.Initialise(clip.Asset!, timelineId);
        clip.Play();
    }

    public static bool ReachedLastFrame(this VectorClip clip) => !clip.Playing || clip.Frame == clip.FrameCount;

    /// <summary>Whether the clip is within the frames of a label; a missing label is reached at the end, so that nobody waits for ever.</summary>
    public static bool ReachedLabel(this VectorClip clip, string label)
    {
        if (!clip.Playing)
            return true;
        int index = clip.Sequence(label);
        if (index < 0)
        {
            EngineLog.Warning($"The animation '{NameOfAsset(clip)}' has no label '{label}' in its timeline '{clip.Symbol}'.");
            return clip.ReachedLastFrame();
        }
        var sequence = clip.Sequences[index];
        return sequence.From <= clip.Frame && clip.Frame <= sequence.To;
    }

    public static uint GetCurrentFrame(this VectorClip clip) => clip.Frame;

    public static uint GetFramesCount(this VectorClip clip) => clip.FrameCount;

    public static float GetDurationInSeconds(this VectorClip clip) => clip.Seconds;

    public static Colour GetColor(this VectorClip clip) => clip.Multiplier;

    public static void SetColor(this VectorClip clip, Colour colour) => clip.Multiplier = colour;

    public static float GetAlpha(this VectorClip clip) => clip.Multiplier.A;

    public static void SetAlpha(this VectorClip clip, float alpha) => clip.Multiplier = clip.Multiplier.WithAlpha(alpha);

    internal static string NameOfAsset(VectorClip clip) => clip.Asset == null ? clip.Name : clip.Asset.Name;
}
