namespace Corvane.ZEP.Network;

/// <summary>Pictures from the web. Whatever is sent in their place, the game only goes without a picture.</summary>
internal static class WebPicture
{
    private const int LONGEST_FILE = 8 << 20, LONGEST_SIDE = 4096;

    /// <summary>One that doesn't come holds up all others.</summary>
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(15);

    /// <summary>Null when there is no picture to be had.</summary>
    public static async Task<Texture?> Download(string url)
    {
        var answer = await Http.Http.Send(new() { Address = url, LongestAnswer = LONGEST_FILE, Redirects = true, Timeout = s_patience });
        if (answer.Status is < 200 or >= 300)
        {
            EngineLog.Warning($"A picture could not be downloaded: {(answer.Status == 0 ? answer.Error : answer.Status)}");
            return null;
        }
        try
        {
            var picture = await Task.Run(() => Picture.Decode(answer.Bytes, LONGEST_SIDE));
            var texture = new Texture(picture.Width, picture.Height, mipmaps: true);
            texture.Write(0, 0, picture.Width, picture.Height, picture.Pixels.Span);
            return texture;
        }
        catch (InvalidDataException e)
        {
            EngineLog.Warning($"A downloaded picture could not be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Lets a picture appear; without one nothing is seen.</summary>
    public static void ShowIn(RawImage image, Texture? texture, float seconds)
    {
        image.Texture = texture;
        if (texture == null)
            image.FadeTo(new(1, 1, 1, 0), 0, unscaled: false, alpha: true);
        else
            image.FadeTo(Colour.White, seconds, unscaled: false, alpha: true);
    }
}
