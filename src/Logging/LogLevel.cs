namespace Corvane.Logging;

/// <summary>How talkative a line is; a higher number is more talkative.</summary>
public enum LogLevel
{
    None = 0,
    Exception = 1,
    Assert = 2,
    Error = 3,
    Warning = 4,
    Info = 5,
    Debug = 6,
}
