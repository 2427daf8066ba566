namespace Com.Corvane.Velor.Client.Corvane.Client;

/// <summary>What a call brought back; operations without a result have no data.</summary>
public class ApiResponse<T>(int statusCode, IDictionary<string, string> headers, T? data)
{
    public int StatusCode { get; } = statusCode;

    /// <summary>Found in any case, since a proxy may change it; values of a repeated header are joined by commas.</summary>
    public IDictionary<string, string> Headers { get; } = headers;

    public T? Data { get; } = data;
}
