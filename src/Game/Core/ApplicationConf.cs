/*
 * Reads a small file of keys and values into an object whose properties can't be set from outside.
 * ReadFromConfigFile fetches the text and passes it to FromProperties, or logs an error and
 * returns the defaults when there is none. FromProperties starts from the same defaults, so an
 * absent key keeps its value, an unknown one is passed over, and of a repeated one the last line
 * counts.
 */
namespace Corvane.ZEP.Core;

/// <summary>The settings that ship with the program, in "application.conf".</summary>
public sealed class ApplicationConf
{
    /// <summary>Where films lie; none for no films.</summary>
    public string? VideoUrl { get; private set; }

    public bool UseChat { get; private set; } = true;
    public bool LogServerMessage { get; private set; }
    public bool LogChatMessage { get; private set; }

    /// <summary>Without the file all is as usual.</summary>
    public static ApplicationConf ReadFromConfigFile()
    {
        if (Content.StreamingText("application.conf") is { } text)
            return FromProperties(text);
        EngineLog.Error("The program's settings are missing.");
        return new();
    }

    /// <summary>A line each: a key, "=" and the value.</summary>
    public static ApplicationConf FromProperties(string text)
    {
        var conf = new ApplicationConf();
        foreach (string line in text.Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries))
        {
            // Cut at the first '=' only, so 'videoURL=a?b=c' keeps 'a?b=c' as its value.
            string[] parts = line.Split('=', 2, StringSplitOptions.TrimEntries);
            string value = parts.Length > 1 ? parts[1] : "";
            // A value that doesn't parse as a bool counts as on: a bare 'logChatMessage' gives
            // true, while 'False' parses and gives false.
            bool isOn = !bool.TryParse(value, out bool read) || read;
            switch (parts[0])
            {
                case "videoURL":
                    conf.VideoUrl = value;
                    break;
                case "chat":
                    conf.UseChat = isOn;
                    break;
                case "logServerMessage":
                    conf.LogServerMessage = isOn;
                    break;
                case "logChatMessage":
                    conf.LogChatMessage = isOn;
                    break;
            }
        }
        return conf;
    }
}
