/*
 * Checks HttpImageManager, HttpImage and HttpRequest against a local site that serves good,
 * damaged and missing content. The constructor fills the site with raw responses and notes the
 * paths asked for in m_asked; Get requests a picture for a PictureNote, which notes what it hears.
 * Downloads take real time while results arrive with the game's frames, so Until runs both until a
 * condition holds. Textures belong to a screen, so a test that loads some for a screen other than
 * NewsUI releases them itself.
 */
using System.Buffers.Binary;
using System.Text;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

public sealed partial class PictureNote : Component, IHttpImageReceiver
{
    /// <summary>
    /// One entry for each answer: the width or "none", with " at once" added when reuseCash is set.
    /// A count of entries therefore also shows answers that came twice or not at all.
    /// </summary>
    public List<string> Heard { get; } = [];

    public Texture? Last { get; private set; }

    public void OnImageRequestResponse(Texture? texture, bool reuseCash)
    {
        Last = texture;
        Heard.Add((texture == null ? "none" : $"{texture.Width}") + (reuseCash ? " at once" : ""));
    }
}

/// <summary>Pictures from a site that may send anything.</summary>
public sealed class WebPictureTests : IDisposable
{
    // The smallest there are: one pixel each.
    private static readonly byte[] s_png = Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==");
    /// <summary>
    /// A proper picture in a format that the manager must refuse.
    /// </summary>
    private static readonly byte[] s_gif = Convert.FromBase64String("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7");

    private readonly Bench m_bench = new();
    private readonly WebApiService m_site = new(new AccountStore(null));
    private readonly List<string> m_asked = [];

    public WebPictureTests()
    {
        // Returning null leaves the answer to the site, so this only listens. The lock keeps the
        // list whole if requests overlap.
        m_site.Misbehave = path =>
        {
            lock (m_asked)
                m_asked.Add(path);
            return null;
        };
        // These are whole responses, headers included, which is how "/rubbish" can be something
        // other than HTTP. "/long" has a body of 9 << 20 = 9437184 bytes, and "/cut" is a complete
        // response holding only the first 40 bytes of a picture.
        m_site.Pages = new Dictionary<string, byte[]>
        {
            ["/a"] = Page(s_png), ["/b"] = Page(s_png), ["/gif"] = Page(s_gif), ["/text"] = Page("<svg/>"u8), ["/huge"] = Page(Stretched()),
            ["/long"] = Page(new byte[9 << 20]), ["/cut"] = Page(s_png.AsSpan(0, 40)), ["/empty"] = Page([]), ["/rubbish"] = [.. "\0rubbish\r\n\r\n"u8],
        };
    }

    public void Dispose()
    {
        HttpImageManager.Instance.ReleaseTextures(UIMenu.NewsUI);
        m_bench.Dispose();
        m_site.Dispose();
    }

    /// <summary>
    /// The length is that of the body as given, so a damaged picture still arrives as a sound HTTP
    /// answer and has to be found out by its content.
    /// </summary>
    private static byte[] Page(ReadOnlySpan<byte> body)
        => [.. Encoding.Latin1.GetBytes($"HTTP/1.1 200 -\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n"), .. body];

    /// <summary>A small file that says it is 30000 pixels wide and high.</summary>
    private static byte[] Stretched()
    {
        byte[] file = [.. s_png];
        // In a PNG the width is at byte 16, the height at 20 and the checksum of this header chunk
        // at 29. The checksum covers the chunk's type and data, 4 + 13 = 17 bytes from 12, and
        // must be made anew, or the file could be refused for a wrong checksum instead of its
        // size.
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(16), 30000);
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(20), 30000);
        BinaryPrimitives.WriteUInt32BigEndian(file.AsSpan(29), Checksum(file.AsSpan(12, 17)));
        return file;
    }

    /// <summary>
    /// The CRC-32 that PNG uses, bit by bit: it starts with all bits set, takes the lowest bit
    /// first and is inverted at the end.
    /// </summary>
    private static uint Checksum(ReadOnlySpan<byte> chunk)
    {
        uint sum = uint.MaxValue;
        foreach (byte b in chunk)
        {
            sum ^= b;
            for (int bit = 0; bit < 8; bit++)
                sum = (sum & 1) != 0 ? sum >> 1 ^ 0xEDB88320 : sum >> 1;
        }
        return ~sum;
    }

    private static PictureNote Receiver() => new SceneObject("receiver").Add<PictureNote>();

    private void Get(PictureNote receiver, string page, UIMenu screen = UIMenu.NewsUI)
        => HttpImageManager.Instance.GetTexture(screen, receiver, page.StartsWith('/') ? m_site.Address.TrimEnd('/') + page : page);

    /// <summary>
    /// Gives up after 5000 turns, and the last check then fails the test instead of letting it
    /// hang.
    /// </summary>
    private void Until(Func<bool> condition)
    {
        for (int i = 0; i < 5000 && !condition(); i++)
        {
            m_bench.Frames();
            Thread.Sleep(1);
        }
        Assert.True(condition());
    }

    [Fact]
    public void A_picture_is_downloaded_once_for_each_screen()
    {
        PictureNote one = Receiver(), two = Receiver(), gone = Receiver(), changed = Receiver(), emptied = Receiver();
        // All six requests are for one address, and "one" asks twice. Even so the site is asked
        // for "/a" once and "one" hears a single answer.
        foreach (var receiver in new[] { one, one, two, gone, changed, emptied })
            Get(receiver, "/a");
        gone.SceneObject.Destroy();
        // A later request replaces the earlier one of the same receiver: "changed" hears only of
        // "/b", and "emptied" gets its "none" at once without a download.
        Get(changed, "/b");
        Get(emptied, "");
        Until(() => one.Heard.Count > 0 && changed.Heard.Count > 0);
        Get(two, "/a");
        Assert.Equal(["1", "1,1 at once", "1", "none at once", ""],
            new[] { one, two, changed, emptied, gone }.Select(r => string.Join(",", r.Heard)));
        Assert.Same(one.Last, two.Last);

        // Another screen downloads "/a" again and owns that copy, so releasing the shop's textures
        // takes the picture from "two" but leaves the one that "one" holds.
        Get(two, "/a", UIMenu.Shop_ShopUI);
        Until(() => two.Heard.Count == 3);
        HttpImageManager.Instance.ReleaseTextures(UIMenu.Shop_ShopUI);
        Assert.True(two.Last == null && one.Last != null);
        Assert.Equal(["/a", "/a", "/b"], m_asked.Order());
    }

    /// <summary>On a slow link several at once would hold up the game's own messages.</summary>
    [Fact]
    public void Pictures_come_one_after_the_other()
    {
        int now = 0, most = 0;
        m_site.Misbehave = _ =>
        {
            most = Math.Max(most, Interlocked.Increment(ref now));
            // Holds each answer back long enough for a second download to overlap, which would
            // raise "most" to 2.
            Thread.Sleep(50);
            Interlocked.Decrement(ref now);
            return null;
        };
        PictureNote one = Receiver(), two = Receiver();
        Get(one, "/a");
        Get(two, "/b");
        Until(() => one.Last != null && two.Last != null);
        Assert.Equal(1, most);
    }

    /// <summary>Who has closed a page waits for what comes next, and not for its pictures.</summary>
    [Fact]
    public void Pictures_of_a_closed_page_hold_up_nobody()
    {
        PictureNote first = Receiver(), closed = Receiver(), next = Receiver();
        Get(first, "/a");
        Get(closed, "/gif");
        Get(next, "/b", UIMenu.Shop_ShopUI);
        // "/gif" is still waiting behind "/a" here. With its receiver gone it is passed over, so
        // the site never hears of it.
        closed.SceneObject.Destroy();
        Until(() => next.Last != null);
        HttpImageManager.Instance.ReleaseTextures(UIMenu.Shop_ShopUI);
        Assert.Equal(["/a", "/b"], m_asked);
    }

    [Theory]
    [InlineData("/missing")]
    [InlineData("/gif")]
    [InlineData("/text")]
    [InlineData("/huge")]
    [InlineData("/long")]
    [InlineData("/cut")]
    [InlineData("/empty")]
    [InlineData("/rubbish")]
    [InlineData("file:///etc/hostname")]
    [InlineData("no address")]
    public void What_is_no_good_picture_is_none_and_can_be_asked_for_again(string page)
    {
        var receiver = Receiver();
        Get(receiver, page);
        Until(() => receiver.Heard.Count == 1);
        Get(receiver, page);
        Until(() => receiver.Heard.Count == 2);
        // Neither entry says "at once", so a failure isn't kept and the second request is a new
        // attempt.
        Assert.Equal(["none", "none"], receiver.Heard);
    }

    [Fact]
    public void An_image_shows_the_last_address_only()
    {
        var image = new SceneObject("image", rect: true).Add<HttpImage>();
        image.Colour = new(1, 1, 1, 0);
        string a = m_site.Address + "a";
        image.Url = a;
        // Setting the same address again must not start another download, as m_asked shows below.
        image.Url = a;
        Until(() => image.Texture != null);
        Assert.Equal(["/a"], m_asked);
        image.Url = m_site.Address + "b";
        image.Url = "";
        // Waits until "/b" has been asked for, then runs 50 more frames, so that a late answer
        // would have time to show itself on the emptied image.
        Until(() => m_asked.Count == 2);
        for (int i = 0; i < 50; i++)
        {
            m_bench.Frames();
            Thread.Sleep(1);
        }
        Assert.True(image.Texture == null && image.Colour.A == 0);
    }

    private sealed class Login(string address) : HttpRequest
    {
        /// <summary>
        /// Stays "" until ProcessResult has run, so a request that never gets that far matches none
        /// of the expected answers.
        /// </summary>
        public string Answer { get; private set; } = "";

        protected override string GetUrl() => address;
        protected override Dictionary<string, string>? GetHeader() => null;
        protected override Dictionary<string, string>? GetPostFields() => new() { ["game"] = "99" };

        protected override void ProcessResult() => Answer = HasError ? "refused" : DeserializeResponse<Dictionary<string, string>>(HttpResponse!.Text)?["_token"] ?? "unreadable";
    }

    [Theory]
    [InlineData(200, """{"_token": "t"}""", "t")]
    [InlineData(200, "{", "unreadable")]
    [InlineData(401, "{}", "refused")]
    [InlineData(0, "", "refused")]
    public void A_request_reads_its_answer_whatever_it_is(int status, string body, string answer)
    {
        LoggedErrors.Expect("parsing error");
        // Status 0 stands for a site that gives no answer; it must end as an error like 401. The
        // body "{" comes with 200 but can't be parsed, which gives null and so "unreadable".
        m_site.Misbehave = _ => status == 0 ? WebAnswer.Nothing : new(status, body);
        var login = new Login(m_site.Address + "login");
        var running = Receiver().Run(login.Execute());
        Until(() => !running.Running);
        Assert.Equal(answer, login.Answer);
    }

    /// <summary>
    /// The query is cut from the address, the password is masked although its name is in mixed
    /// case, and a header is named without its value.
    /// </summary>
    [Fact]
    public void The_log_tells_no_secrets()
        => Assert.Equal("[HttpRequest] Execute Request : url=http://a/b post :login=ann, PassWord=**** header :X",
            HttpRequest.Describe("http://a/b?key=secret", new() { ["login"] = "ann", ["PassWord"] = "secret" }, new() { ["X"] = "secret" }));
}
