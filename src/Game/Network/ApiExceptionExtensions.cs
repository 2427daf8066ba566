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
            return RecordJson.Parse<T>(text);
        }
        catch (ApiException)
        {
            return null;
        }
    }
}
