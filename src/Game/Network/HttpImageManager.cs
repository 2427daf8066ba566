using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Network;

/// <summary>Shows a picture from the web.</summary>
public interface IHttpImageReceiver : IComponent
{
    /// <param name="texture">Null when there is no such picture.</param>
    /// <param name="reuseCash">It was there already.</param>
    void OnImageRequestResponse(Texture? texture, bool reuseCash);
}

/// <summary>Downloads pictures once for each screen, and keeps them until the screen gives them back.</summary>
public sealed class HttpImageManager
{
    private readonly Dictionary<UIMenu, Dictionary<string, TextureRequest>> m_texturesCash = [];
    private readonly List<TextureRequest> m_running = [];

    // On a slow link several at once would hold up all that the game itself has to hear.
    private readonly SemaphoreSlim m_turn = new(1);

    public static HttpImageManager Instance { get; } = new();

    /// <summary>Answers at once, or when the picture has arrived. Who asks again meanwhile hears only of the last one.</summary>
    public void GetTexture(UIMenu contextMenu, IHttpImageReceiver target, string? url)
    {
        foreach (var running in m_running)
            running.Targets.Remove(target);
        if (string.IsNullOrEmpty(url))
        {
            target.OnImageRequestResponse(null, reuseCash: true);
            return;
        }
        if (!m_texturesCash.TryGetValue(contextMenu, out var ofScreen))
            m_texturesCash.Add(contextMenu, ofScreen = []);
        if (!ofScreen.TryGetValue(url, out var request))
            ofScreen.Add(url, request = new(url));
        if (request.Texture != null)
        {
            target.OnImageRequestResponse(request.Texture, reuseCash: true);
            return;
        }
        request.Targets.Add(target);
        if (!m_running.Contains(request))
            _ = Run(request);
    }

    public void ReleaseTextures(UIMenu contextMenu)
    {
        if (!m_texturesCash.Remove(contextMenu, out var ofScreen))
            return;
        foreach (var request in ofScreen.Values)
            request.Texture.Free();
    }

    private async Task Run(TextureRequest request)
    {
        m_running.Add(request);
        await m_turn.WaitAsync();
        try
        {
            // The page may have closed while others had their turn.
            if (request.Targets.Exists(static t => !t.Gone()))
                request.Texture = await WebPicture.Download(request.Url);
        }
        finally
        {
            m_turn.Release();
            m_running.Remove(request);
        }
        IHttpImageReceiver[] targets = [.. request.Targets];
        request.Targets.Clear();
        foreach (var target in targets)
        {
            if (!target.Gone())
                target.OnImageRequestResponse(request.Texture, reuseCash: false);
        }
    }

    private sealed class TextureRequest(string url)
    {
        public string Url { get; } = url;

        /// <summary>Null until it has arrived; a failed download is tried again when somebody asks.</summary>
        public Texture? Texture { get; set; }

        /// <summary>Those who wait for it.</summary>
        public List<IHttpImageReceiver> Targets { get; } = [];
    }
}
