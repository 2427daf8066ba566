/*
 * Checks the parts of the client that need no server: turning values into text and pairs, choosing
 * media types, storing received files, building a request and validating settings. The tests call
 * ApiClient and Configuration directly and compare what comes back. Those that touch the culture
 * or the disk put things back in a finally block, as both outlive the test.
 */
using System.Text;
using Com.Corvane.Velor.Client.Corvane.Api;
using Com.Corvane.Velor.Client.Corvane.Client;
using Corvane.Http;

namespace WebApiTests;

public class ClientTests
{
    /// <summary>
    /// Built from default settings, whose base path shows up in the address of the prepared
    /// request.
    /// </summary>
    private readonly ApiClient m_client = new Configuration().ApiClient;

    [Fact]
    public void Values_have_one_text_in_every_culture()
    {
        var before = System.Globalization.CultureInfo.CurrentCulture;
        try
        {
            // French writes 4,99, so a conversion that followed the culture would show. A lone
            // bool becomes "true", but within a list the items keep .NET's "True". The date has no
            // zone and gets +00:00 with its hours unchanged.
            System.Globalization.CultureInfo.CurrentCulture = new("fr-FR");
            (object? Value, string Text)[] cases =
            [
                (true, "true"), (null, ""), (-5L, "-5"), (4.99f, "4.99"), (new List<string> { "a", "b" }, "a,b"), (new[] { true, false }, "True,False"),
                (new DateTime(2021, 3, 4, 5, 6, 7), "2021-03-04T05:06:07+00:00"),
            ];
            foreach (var (value, text) in cases)
                Assert.Equal(text, m_client.ParameterToString(value));
        }
        finally
        {
            System.Globalization.CultureInfo.CurrentCulture = before;
        }
        // "multi" makes a pair per item, while an empty format joins the items into one. Null
        // still yields one pair with an empty value.
        Assert.Equal([new("k", "x"), new Pair("k", "y")], m_client.ParameterToKeyValuePairs("multi", "k", new[] { "x", "y" }));
        Assert.Equal([new Pair("k", "x,y")], m_client.ParameterToKeyValuePairs("", "k", new[] { "x", "y" }));
        Assert.Equal([new Pair("k", "")], m_client.ParameterToKeyValuePairs("multi", "k", null));
    }

    /// <summary>
    /// Case and anything after the semicolon don't matter, and a +json suffix counts. The name must
    /// end there, so jsonx is refused.
    /// </summary>
    [Theory]
    [InlineData("application/json", true)]
    [InlineData("Application/JSON ; charset=x", true)]
    [InlineData("application/vnd.x+json; charset=utf-8", true)]
    [InlineData("application/json-patch+json", true)]
    [InlineData("application/jsonx", false)]
    [InlineData(null, false)]
    public void Json_types_are_known(string? type, bool known) => Assert.Equal(known, ApiClient.IsJsonMime(type));

    [Fact]
    public void Types_are_chosen()
    {
        // Null when there is nothing to accept; otherwise JSON wins if it is offered, and the rest
        // are joined by commas.
        Assert.Null(ApiClient.SelectHeaderAccept([]));
        Assert.Equal("text/plain,application/xml", ApiClient.SelectHeaderAccept(["text/plain", "application/xml"]));
        Assert.Equal("application/json", ApiClient.SelectHeaderAccept(["APPLICATION/JSON"]));
        // Without a choice the body is JSON. A JSON type is preferred even in second place and
        // keeps its charset.
        Assert.Equal("application/json", ApiClient.SelectHeaderContentType([]));
        Assert.Equal("text/plain", ApiClient.SelectHeaderContentType(["text/plain"]));
        Assert.Equal("a/x+json; charset=utf-8", ApiClient.SelectHeaderContentType(["text/plain", "a/x+json; charset=utf-8"]));
    }

    [Fact]
    public void Received_files_stay_in_their_folder_and_replace_nothing()
    {
        string folder = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());
        var settings = new Configuration { TempFolderPath = folder };
        // The setter adds the closing separator.
        Assert.Equal(folder + Path.DirectorySeparatorChar, settings.TempFolderPath);
        try
        {
            // The folders in a sent name are dropped, so "../x/y.bin" becomes y.bin. It comes
            // twice to show that the first file survives. "x/.." leaves no usable name, and the
            // content then comes in a stream that isn't a file.
            foreach (var (name, kept) in new[] { ("../x/y.bin", "y.bin"), ("../x/y.bin", "y.bin"), ("x/..", null) })
            {
                var answer = new HttpAnswer { Status = 200, Bytes = [1, 2] };
                answer.Headers.Add("Content-Disposition", $"attachment; filename=\"{name}\"");
                // Closed at the end of each pass, since Windows won't delete a folder with open
                // files.
                using var stream = settings.ApiClient.Deserialize<Stream>(answer)!;
                Assert.Equal(kept, stream is FileStream file ? Path.GetFileName(file.Name) : null);
                Assert.Equal([1, 2], ApiClient.ReadAsBytes(stream));
            }
            // Both files are called y.bin, so they must lie in different subfolders; hence the
            // search through all directories.
            Assert.Equal(2, Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Length);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void Files_and_bodies_take_the_place_of_forms()
    {
        // A memory stream has no name, so the placeholder name is expected in the body below.
        var file = ApiClient.ParameterToFile("f", new MemoryStream([65]));
        // A file makes the request multipart. The slash in "1/2" is escaped to %2F so that it
        // can't add a path segment, and the null field y is left out.
        var call = m_client.PrepareRequest("/a/{id}", HttpMethod.Post, [], null, new Dictionary<string, string>(), new Dictionary<string, string?> { ["x"] = "1", ["y"] = null },
            new Dictionary<string, FileParameter> { ["f"] = file }, new Dictionary<string, string> { ["id"] = "1/2" }, "");
        Assert.EndsWith("/json/Corvane/v5/a/1%2F2", call.Address);
        Assert.StartsWith("multipart/form-data; boundary=", call.BodyType);
        Assert.InRange(call.LongestAnswer, 1, 1 << 26); // some kilobytes may unpack to what fills the memory
        string body = Encoding.UTF8.GetString(call.Body!);
        Assert.Contains("filename=no_file_name_provided", body);
        Assert.DoesNotContain("name=y", body);
    }

    [Fact]
    public void Settings_check_what_they_are_given()
    {
        var map = new Dictionary<string, string> { ["a"] = "1" };
        // The first argument is null as well, yet the base path is reported: it is checked before
        // the maps. Throws wants the exact type, so an ArgumentNullException wouldn't pass.
        Assert.StartsWith("The provided basePath is invalid.", Assert.Throws<ArgumentException>(() => new Configuration(null!, map, map, " ")).Message);
        Assert.Equal("apiKey", Assert.Throws<ArgumentNullException>(() => new Configuration(map, null!, map, "http://a")).ParamName);
        var settings = new Configuration(map, map, map, "http://a/b");
        // The same map gives key and prefix, both "1", joined by a blank.
        Assert.Equal(("1 1", 100000, "http://a/b"), (settings.GetApiKeyWithPrefix("a"), settings.Timeout, new ShopApi(settings).GetBasePath()));
        // A name without a key gives null and not an exception.
        Assert.Null(settings.GetApiKeyWithPrefix("b"));
        Assert.Throws<InvalidOperationException>(() => settings.ApiKey = null!);
        // An empty format brings back the default one.
        settings.DateTimeFormat = "";
        Assert.Equal("yyyy-MM-dd'T'HH:mm:ss+00:00", settings.DateTimeFormat);
        Assert.Equal("basePath cannot be empty", Assert.Throws<ArgumentException>(() => new ApiClient("")).Message);
        Assert.Throws<UriFormatException>(() => new ShopApi("nowhere"));
        // APIs made without arguments share this one object, so a change to it reaches them all.
        Assert.Same(Configuration.Default, new ShopApi().Configuration);
        Assert.Equal(5, Configuration.ToDebugReport().Count(static c => c == '\n'));
    }
}
