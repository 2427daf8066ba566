/*
 * Sends one request per case to a running WebApiService and compares the status that comes back
 * with the expected one. xUnit makes a new instance of the class for each case, so each gets its
 * own service and account store, and Dispose ends that service afterwards.
 */
using Corvane.Http;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.WebApi;

namespace WebApiTests;

/// <summary>The local web API must notice a client that is wrong.</summary>
public sealed class ServiceTests : IDisposable
{
    private readonly WebApiService m_service = new(new AccountStore(null));

    public void Dispose() => m_service.Dispose();

    /// <summary>
    /// Most cases change one thing in a call that gets 200, so the status shows which rule refused
    /// it. Names of paths are matched by case, the order of fields counts (site before lang gets
    /// 200, lang before site 400), and a field given twice or not known gets 400.
    /// </summary>
    [Theory]
    [InlineData("GET", "Account/IsRestricted", "accountId=1", "Authorization", 200)]
    [InlineData("POST", "Account/IsRestricted", "accountId=1", "Authorization", 405)]
    [InlineData("GET", "Account/IsRestricted", "accountId=1", "APIKEY", 401)]
    [InlineData("GET", "Account/IsRestricted", "accountId=1", "", 401)]
    [InlineData("GET", "Account/IsRestricted", "", "Authorization", 400)]
    [InlineData("GET", "Account/IsRestricted", "accountId=", "Authorization", 400)]
    [InlineData("GET", "Account/IsRestricted", "accountId=1,5", "Authorization", 400)]
    [InlineData("GET", "Account/IsRestricted", "accountId=1&accountId=1", "Authorization", 400)]
    [InlineData("GET", "Account/IsRestricted", "accountId=1&more=", "Authorization", 400)]
    [InlineData("GET", "Account/isrestricted", "accountId=1", "Authorization", 404)]
    [InlineData("POST", "Account/DeleteGuest", "account_id=1", "Authorization", 200)]
    [InlineData("GET", "Cms/Items/GetById", "site=&lang=en&id=1", "", 200)]
    [InlineData("GET", "Cms/Items/GetById", "lang=en&site=&id=1", "", 400)]
    [InlineData("GET", "Cms/Items/GetById", "site=&lang=en&id=1", "APIKEY", 401)]
    [InlineData("POST", "Account/SendCodeSMS", "account_id=1&lang=en&external_type=x&external_id={", "Authorization", 400)]
    [InlineData("POST", "Account/SendCodeSMS", "account_id=1&lang=en&external_type=x&external_id={}", "Authorization", 200)]
    [InlineData("POST", "Account/SendCodeSMS", "account_id=1&lang=en&external_type=x", "Authorization", 200)]
    public async Task Calls_are_checked_against_the_schemas(string method, string path, string fields, string credentials, int status)
    {
        // An empty text gives no pairs at all, while "accountId=" gives a pair with an empty
        // value. Each field in a case needs its '=', since the part after it is read without a
        // check.
        List<Pair> pairs = [.. fields.Split('&', StringSplitOptions.RemoveEmptyEntries).Select(static f => new Pair(f.Split('=')[0], f.Split('=')[1]))];
        var answer = await Http.Send(new()
        {
            Address = $"{m_service.Address}json/Corvane/v5/{path}",
            Query = method == "GET" ? pairs : null,
            Form = method == "POST" ? pairs : null,
            Headers = credentials == "" ? [new("Accept", "application/json")] : [new("Accept", "application/json"), new(credentials, "x")],
        });
        // Both are compared at once, so a 400 or 401 must come with an Error of null, just as a
        // 200.
        Assert.Equal((status, null), (answer.Status, answer.Error));
    }
}
