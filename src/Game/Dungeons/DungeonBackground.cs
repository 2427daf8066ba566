using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Dungeons;

/// <summary>Where a dungeon lies, behind all that is said about it.</summary>
public sealed partial class DungeonBackground : Component
{
    [Authored] private Image m_image;

    private Sprite? m_usual;

    /// <param name="dungeon">Its archive must be open.</param>
    public void Show(DungeonConfigAsset? dungeon)
    {
        var own = dungeon == null ? null : dungeon.LoadBackgroundImmediate();
        m_image.Sprite = own == null ? m_usual : own;
    }

    protected override void WhenCreated() => m_usual = m_image.Sprite;
}
