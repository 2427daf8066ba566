namespace Corvane.ZEP;

public static partial class PlayerPreferences
{
    public const int NORMAL_QUALITY_LEVEL_INDEX = 0;
    public const int LOW_QUALITY_LEVEL_INDEX = 1;

    public static event Action? OnQualitySettingsChanged;

    /// <summary>The screens are laid out for fingers, also on a desktop. Only tests turn it off, for gods who stand beside the board.</summary>
    public static bool UseMobileUI { get; internal set; } = true;

    public static bool IsQualityLow { get; private set; }

    /// <summary>The board shows gods with fewer details.</summary>
    public static bool LowMobile { get; set; }

    /// <summary>Another vertical synchronisation than the chosen one is in force for a while.</summary>
    public static bool VSyncOverriden { get; private set; }

    public static bool Is4_3 => (float)Displays.Width / Displays.Height < 1.35f;

    public static bool IsPhone => DeviceDiagonalSizeInInches <= 6.5f;

    public static float DeviceDiagonalSizeInInches
        => MathF.Sqrt((float)Displays.Width * Displays.Width + (float)Displays.Height * Displays.Height) / Platform.DotsPerInch;

    /// <summary>Takes over the engine's quality after it was changed.</summary>
    public static void UpdateQualitySettings()
    {
        bool isLow = Displays.Quality == LOW_QUALITY_LEVEL_INDEX;
        Displays.TextureQuality = isLow ? 1 : 0;
        if (isLow == IsQualityLow)
            return;
        IsQualityLow = isLow;
        OnQualitySettingsChanged?.Invoke();
    }

    public static void OverrideVSync(int count)
    {
        VSyncOverriden = true;
        Displays.VSync = count;
    }

    public static void RestoreVSync()
    {
        VSyncOverriden = false;
        Displays.VSync = VSyncCount;
    }
}
