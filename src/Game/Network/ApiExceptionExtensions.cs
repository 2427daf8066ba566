using System.Text.Json;
using Com.Corvane.Velor.Client.Corvane.Client;

namespace Corvane.ZEP.Network;

public static class ApiExceptionExtensions
{
    /// <summary>What a refused call says, if it was refused with this status and says it in this form.</summary>
    public static T? ToError<T>(this Exception exception, int errorCode) where T : class, IRecord<T>
    {
        if (exception is not ApiException refused || refused.ErrorCode != errorCode || refused.ErrorContent is not string { Length: > 0 } text)
            return null;
        try
        {
            var error = RecordJson.Parse<T>(text);
            return error != null && HasAllMembers(error, text) ? error : null;
        }
        catch (ApiException)
        {
            return null;
        }
    }

    /// <summary>Records pass over what they don't know, so that every error would fit into every type.</summary>
    private static bool HasAllMembers(IRecord error, string text)
    {
        using var written = new MemoryStream();
        using (var json = new Utf8JsonWriter(written))
            error.Write(json);
        using var known = JsonDocument.Parse(written.ToArray());
        using var told = JsonDocument.Parse(text);
        return told.RootElement.EnumerateObject().All(m => known.RootElement.TryGetProperty(m.Name, out _));
    }
}
