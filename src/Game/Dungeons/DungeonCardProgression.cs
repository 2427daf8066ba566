/*
 * Shows how much of a card set the player owns as a rounded percentage, a bar and one of two
 * particle effects. SetInfo works all of it out from two counts and copies an effect from the
 * resources asset the first time its case occurs. PlayParticle starts or stops what SetInfo has
 * left active, so it does nothing before the first SetInfo.
 */
namespace Corvane.ZEP.Dungeons;

/// <summary>How progress with cards looks.</summary>
public sealed partial class DungeonCardProgressionResources : DataAsset
{
    [Authored] public Sprite AllUnlockedSprite { get; private set; }
    [Authored] public Sprite PartiallyUnclockedSprite { get; private set; }
    [Authored] public Particles? AllUnlockedFX { get; private set; }
    [Authored] public Particles? NoUnlockedFX { get; private set; }
}

/// <summary>How many of the cards the player has, in per cent.</summary>
public sealed partial class DungeonCardProgression : Component
{
    [Authored] private Text m_cardCount;
    [Authored] private Image m_completionImage;
    [Authored] private DungeonCardProgressionResources m_resources;

    private Particles? m_allUnlockedFX, m_noUnlockedFX;

    public void SetInfo(int ownedCardCount, int maxCardCount)
    {
        // Surplus copies don't count, so the part stays at most 1 and the equality below also
        // holds for whoever has more than enough.
        ownedCardCount = Math.Min(ownedCardCount, maxCardCount);
        // With nothing to collect the set is complete: 0 of 0 gives 100%. 1 of 8 gives 0.125, and
        // 12.5 is rounded to its even neighbour, 12%.
        float part = maxCardCount == 0 ? 1 : (float)ownedCardCount / maxCardCount;
        m_cardCount.Value = MathF.Round(part * 100).ToString(CultureInfo.InvariantCulture) + "%";
        bool isComplete = ownedCardCount == maxCardCount;
        m_completionImage.Sprite = isComplete ? m_resources.AllUnlockedSprite : m_resources.PartiallyUnclockedSprite;
        // The fill has rounded ends, so it is shortened and not cut.
        var bar = (RectTransform)m_completionImage.Transform;
        bar.AnchorMax = bar.AnchorMax with { X = part };
        bar.SceneObject.Active = part > 0;
        // The ref lets the copy land in the field of the current case, so a later SetInfo finds it
        // there and just switches it on or off.
        ref var effect = ref isComplete ? ref m_allUnlockedFX : ref m_noUnlockedFX;
        var template = isComplete ? m_resources.AllUnlockedFX : m_resources.NoUnlockedFX;
        if (effect == null && template != null)
            effect = template.Copy(Transform);
        if (m_allUnlockedFX != null)
            m_allUnlockedFX.SceneObject.Active = isComplete;
        if (m_noUnlockedFX != null)
            m_noUnlockedFX.SceneObject.Active = !isComplete;
    }

    public void PlayParticle(bool play)
    {
        PlayParticle(m_allUnlockedFX, play);
        PlayParticle(m_noUnlockedFX, play);
    }

    private static void PlayParticle(Particles? effect, bool play)
    {
        if (effect == null || !effect.SceneObject.Active)
            return;
        if (play)
            effect.Play();
        else
            effect.Stop();
    }
}
