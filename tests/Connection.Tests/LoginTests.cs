/*
 * Checks both halves of the login: the JSON text that the credentials write, compared character by
 * character, and the verdict that CheckAuthentication reads from UTF-8 bytes. Another order of
 * members, or letters like é written as escapes, fails the first test.
 */
using System.Text;
using System.Text.Json;
using Corvane.Connection;
using static Corvane.Connection.StrellProtocol;

namespace Connection.Tests;

public class LoginTests
{
    [Theory]
    [InlineData("", "\"\"")]
    [InlineData(null, "null")]
    public void The_login_text_has_its_members_in_the_servers_order(string? data, string written)
    {
        string text = new CorvaneTokenCredentials("tökén+", "device", data).CreateMessage();
        Assert.Equal($"{{\"token\":\"tökén+\",\"clientType\":2,\"osType\":{CorvaneStrellCredentials.OsType()},\"deviceType\":3,"
            + $"\"deviceId\":\"device\",\"customApplicationData\":{written}}}", text);
    }

    [Theory]
    [InlineData("{\"success\":true}", true, 0)]
    [InlineData("{\"success\":false,\"errCode\":12}", false, 12)]
    [InlineData("{\"success\":false}", false, 0)]
    [InlineData("{\"errCode\":77}", false, 77)]
    public void The_verdict_is_read(string json, bool success, int code)
    {
        // A missing success counts as false and a missing errCode as 0, so a message that has
        // nothing but errCode 77 gives false with 77.
        Assert.Equal(success, CheckAuthentication(Encoding.UTF8.GetBytes(json), out var error));
        Assert.Equal(code, (int)error);
    }

    [Theory]
    [InlineData("[]")]
    [InlineData("true")]
    [InlineData("{")]
    public void What_is_no_verdict_throws(string json)
        => Assert.ThrowsAny<JsonException>(() => CheckAuthentication(Encoding.UTF8.GetBytes(json), out _));
}
