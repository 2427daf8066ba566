using Corvane.Http;

namespace Com.Corvane.Velor.Client.Corvane.Client;

/// <summary>Judges an answer: the exception that it deserves, or none.</summary>
public delegate Exception? ExceptionFactory(string methodName, HttpAnswer response);

/// <summary>A call that was refused (its status), got no answer (0), or whose answer can't be read (500 without content).</summary>
public class ApiException : Exception
{
    public ApiException() { }

    public ApiException(int errorCode, string message) : base(message) => ErrorCode = errorCode;

    public ApiException(int errorCode, string message, object? errorContent) : this(errorCode, message) => ErrorContent = errorContent;

    public int ErrorCode { get; set; }

    /// <summary>The body of the refusal, or what went wrong on the way.</summary>
    public object? ErrorContent { get; set; }

    internal static Exception? Judge(string methodName, HttpAnswer response)
    {
        if (response.Status is > 0 and < 400 or < 0)
            return null;
        string? content = response.Status == 0 ? response.Error : response.Text;
        return new ApiException((int)response.Status, $"Error calling {methodName}: {content}", content);
    }
}
