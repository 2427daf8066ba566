using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Corvane.Connection;

/// <summary>What a link-level login says.</summary>
public interface IStrellCredentials
{
    string CreateMessage();
}

/// <summary>Asked once for each connection.</summary>
public interface IStrellCredentialsProvider
{
    Task<IStrellCredentials> GetCredentials();
}

/// <summary>A login text: the credentials, then the description of the client.</summary>
public abstract class CorvaneStrellCredentials(string deviceId, string? customApplicationData) : IStrellCredentials
{
    private const int CLIENT_TYPE = 2;

    // A desktop computer.
    private const int DEVICE_TYPE = 3;

    // Nothing but the text itself: the server compares no escapes.
    private static readonly JsonWriterOptions s_options = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private readonly string? m_customApplicationData = customApplicationData;

    public static int OsType() => OperatingSystem.IsWindows() ? 3 : OperatingSystem.IsMacOS() ? 4 : OperatingSystem.IsLinux() ? 5 : 0;

    public virtual string CreateMessage()
    {
        using var text = new MemoryStream();
        using (var json = new Utf8JsonWriter(text, s_options))
        {
            json.WriteStartObject();
            WriteCredentials(json);
            json.WriteNumber("clientType", CLIENT_TYPE);
            json.WriteNumber("osType", OsType());
            json.WriteNumber("deviceType", DEVICE_TYPE);
            json.WriteString("deviceId", deviceId);
            json.WriteString("customApplicationData", m_customApplicationData);
            json.WriteEndObject();
        }
        return Encoding.UTF8.GetString(text.GetBuffer().AsSpan(0, (int)text.Length));
    }

    protected abstract void WriteCredentials(Utf8JsonWriter json);
}

/// <summary>A token that the web API gave out for this login.</summary>
public sealed class CorvaneTokenCredentials(string token, string deviceId, string? customApplicationData)
    : CorvaneStrellCredentials(deviceId, customApplicationData)
{
    protected override void WriteCredentials(Utf8JsonWriter json) => json.WriteString("token", token);
}
