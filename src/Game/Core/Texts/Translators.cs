namespace Corvane.ZEP.Core.Texts;

/// <summary>Fills the text beside it whenever it is enabled or the language changes.</summary>
public abstract partial class BaseTextTranslator : Component
{
    public abstract bool IsBootKey { get; }

    [Authored]
    public string Key { get; set; } = "";

    public void Refresh()
    {
        if (Get<Text>().Is(out Text? text))
            text.Value = IsBootKey ? GameSingleton.GetBootText(Key) : GameSingleton.GetText(Key);
    }

    protected override void WhenEnabled() => Refresh();
}

/// <summary>Shows one of the language archive's texts.</summary>
public sealed partial class TextTranslator : BaseTextTranslator
{
    public override bool IsBootKey => false;
}

/// <summary>Shows a text that is there before any archive.</summary>
public sealed partial class BootTextTranslator : BaseTextTranslator
{
    public override bool IsBootKey => true;
}

/// <summary>Gives the image beside it a language's picture whenever it is enabled.</summary>
public sealed partial class ImageTranslator : Component
{
    [Authored] private i18nImageKey m_key;
    [Authored] private bool m_setNativeSize = true;

    protected override void WhenEnabled()
    {
        if (!GameSingleton.IsInitialized)
        {
            EngineLog.Warning("[ImageTranslator] GameSingleton not initialized, no trad available");
            return;
        }
        if (!Get<Image>().Is(out Image? image))
            return;
        image.Sprite = GameSingleton.I18nLoad<Sprite>(m_key);
        if (m_setNativeSize)
            image.SetNativeSize();
    }
}

/// <summary>Gives a renderer a language's picture whenever it is enabled or the language changes.</summary>
public sealed partial class SpriteTranslator : Component
{
    [Authored] private i18nImageKey m_key;
    [Authored] private SpriteRenderer m_renderer;

    public void Refresh()
    {
        if (GameSingleton.IsInitialized)
            m_renderer.Sprite = GameSingleton.I18nLoad<Sprite>(m_key);
        else
            EngineLog.Warning("[SpriteTranslator] GameSingleton not initialized, no trad available");
    }

    protected override void WhenEnabled() => Refresh();
}

/// <summary>The same with a picture that is there before any archive.</summary>
public sealed partial class BootSpriteTranslator : Component
{
    [Authored] private i18nBootImageKey m_key;
    [Authored] private SpriteRenderer m_renderer;

    public void Refresh() => m_renderer.Sprite = GameSingleton.I18nBootLoad<Sprite>(m_key);

    protected override void WhenEnabled() => Refresh();
}
