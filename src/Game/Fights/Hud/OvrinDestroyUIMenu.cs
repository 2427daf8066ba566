using com.corvane.zep.data;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Shows a relic large, such as one that has just fallen.</summary>
public sealed partial class OvrinDestroyUIMenu : AnimatedMenu
{
    [Authored] private Image m_sprite = null!;

    public void SetSprite(OvrinType type)
    {
        var definition = ZepMain.OvrinDictionary == null ? null : ZepMain.OvrinDictionary.Get(type, revealed: true);
        if (definition != null)
            SetSprite(definition.SpriteUI);
    }

    public void SetSprite(Sprite? sprite) => m_sprite.Sprite = sprite;

    /// <summary>The words are about a fight.</summary>
    public void HideWords()
    {
        foreach (var part in Transform)
            part.SceneObject.Active = part == m_sprite.Transform;
    }
}
