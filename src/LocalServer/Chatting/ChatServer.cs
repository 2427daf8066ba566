using System.Net.Sockets;
using System.Text.Json;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.Protocol;
using FriendInvite;
using Google.Protobuf;
using Transport;
using User;
using static Transport.Frame.Types;
using static Transport.Frame.Types.Response.Types;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>Signs clients in with a token of the web API and answers their requests; nobody has friends yet.</summary>
public sealed class ChatServer : IDisposable
{
    private readonly ServerLoop m_loop;
    private readonly AccountStore m_accounts;
    private readonly Misbehaviour m_faults;
    private readonly ServerPort m_port;

    // Only touched on the server's thread.
    private readonly HashSet<ServerLink> m_links = [];

    private readonly Dictionary<Type, Func<Account, IMessage, IMessage>> m_answers = [];

    internal ChatServer(ServerLoop loop, AccountStore accounts, Misbehaviour faults, int port)
    {
        m_loop = loop;
        m_accounts = accounts;
        m_faults = faults;
        Answer<ListUserFriendsCmd>(static (_, _) => new FriendList());
        Answer<ListUserFriendInvitesCmd>(static (_, _) => new FriendInviteList());
        Answer<ListUserFriendGroupsCmd>(static (_, _) => new FriendGroupList());
        Answer<ListUserBlockedUsersCmd>(static (_, _) => new UserList());
        m_port = new(port, socket => loop.Post(() => Accept(socket)));
    }

    public int Port => m_port.Number;

    public void DropAll() => m_loop.Post(() =>
    {
        foreach (var link in m_links)
            link.Dispose();
        m_links.Clear();
    });

    public void Dispose()
    {
        m_port.Dispose();
        DropAll();
    }

    private void Answer<T>(Func<Account, T, IMessage> answer) where T : IMessage
        => m_answers.Add(typeof(T), (account, request) => answer(account, (T)request));

    private void Accept(Socket socket)
    {
        Account? account = null;
        ServerLink link = null!;
        link = new(m_faults, payload => m_loop.Post(() =>
        {
            if (account != null)
                link.Write(Respond(account, payload).ToByteArray());
            else
            {
                account = SignIn(payload);
                link.Write(account != null ? "{\"success\":true}"u8.ToArray() : "{\"success\":false,\"errCode\":1}"u8.ToArray());
            }
        }), () => m_loop.Post(() => m_links.Remove(link)));
        m_links.Add(link);
        link.Start(socket);
    }

    private Account? SignIn(byte[] payload)
    {
        using var json = JsonDocument.Parse(payload);
        return m_accounts.CheckToken(json.RootElement.GetProperty("token").GetString() ?? "");
    }

    /// <summary>A request that needs no content is a success too.</summary>
    private Frame Respond(Account account, byte[] payload)
    {
        var request = Frame.Parser.ParseFrom(payload).Request;
        var response = new Response { CorrelationId = request.CorrelationId, Status = Status.BadRequest };
        if (ProtocolMap.parsers.TryGetValue(request.Payload.Id, out var parser))
        {
            var message = parser.ParseFrom(request.Payload.Data);
            response.Status = Status.Success;
            if (m_answers.TryGetValue(message.GetType(), out var answer))
                response.Payload = Wrap(answer(account, message));
        }
        return new() { Response = response };
    }

    private static Payload Wrap(IMessage message)
        => new() { Id = ProtocolMap.identifiers[message.GetType()], Data = message.ToByteString() };
}
