using static Corvane.Connection.StrellProtocol;

namespace Corvane.Connection;

/// <summary>Why a connection could not be opened.</summary>
public interface IConnectionError;

/// <summary>Why an open connection closed.</summary>
public interface IDisconnectionInfo;

/// <summary>The server refused the link-level login.</summary>
public sealed class StrellConnectionError(ConnectionErrors error) : Exception, IConnectionError
{
    public ConnectionErrors error { get; } = error;
}

/// <summary>Credentials, network or encryption failed.</summary>
public sealed class NetworkConnectionError(Exception exception) : IConnectionError
{
    public Exception exception { get; } = exception;
}

/// <summary>The connection closed before it was open.</summary>
public sealed class ConnectionInterruptedError(IDisconnectionInfo disconnectionInfo) : IConnectionError
{
    public IDisconnectionInfo disconnectionInfo { get; } = disconnectionInfo;
}

/// <summary>The network failed, or the server closed.</summary>
public sealed class NetworkDisconnectionInfo : IDisconnectionInfo;

/// <summary>The client wanted it.</summary>
public sealed class ClientDisconnectionInfo : IDisconnectionInfo;

/// <summary>The server announced it.</summary>
public sealed class ServerDisconnectionInfo(int? reason) : IDisconnectionInfo
{
    public int? reason { get; } = reason;
}
