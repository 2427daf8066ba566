namespace Corvane.ZEP.Network;

/// <summary>Downloads and shows the picture of an address.</summary>
public sealed partial class HttpImage : RawImage
{
    private const float FADE_SECONDS = 0.5f;

    private string m_url = "";
    private int m_request;

    [Authored]
    public string Url
    {
        get => m_url;
        set
        {
            if (m_url == value)
                return;
            m_url = value;
            _ = Run();
        }
    }

    private async Task Run()
    {
        int request = ++m_request;
        var texture = m_url.Length == 0 ? null : await WebPicture.Download(m_url);
        // A slow answer must not replace a newer picture.
        if (this != null && request == m_request)
            WebPicture.ShowIn(this, texture, FADE_SECONDS);
    }
}
