/*
 * Tells of failed TCP connections: TcpConnectionLayer throws UnableToConnectException when look-up
 * or connecting fails, but a TimeoutException when its time runs out.
 */
namespace Corvane.Connection.Layers;

public class TcpConnectionException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>The server could not be reached.</summary>
public sealed class UnableToConnectException(string message, TaskStatus taskStatus, Exception? taskException)
    : TcpConnectionException(message, taskException)
{
    public TaskStatus taskStatus { get; } = taskStatus;

    public Exception? taskException { get; } = taskException;
}
