using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Gives the client the key of its calls to the web API.</summary>
public sealed class ApiKeyService(Realm realm) : IGameService
{
    public void Register(GameHandlers handlers)
        => handlers.On<ShopApiKeyCmd>((client, _) => client.Send(new ShopApiKeyEvent { Apikey = realm.Store.IssueToken(client.Account.Id) }));
}
