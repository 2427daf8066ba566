/*
 * Puts a god's decor on one side of the board, or takes it away. Initialize goes through the lists
 * of renderers that the scene has filled and gives each list one sprite, which a small function
 * picks out of the definition. The local Set does this for all the lists and reads the definition
 * from the enclosing call.
 */
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The decor on one side of the board that changes with the player's god. A scene has those pieces that it has room for.</summary>
public sealed partial class EnvironmentSpriteReferences
{
    /// <summary>
    /// A list that the scene leaves empty is passed over without error, which is how a scene goes
    /// without a piece.
    /// </summary>
    [Authored] private List<TintedSpriteRenderer> m_cardPoolStart = [], m_cardPoolStartShadow = [], m_cardPoolDeckBaseBack = [],
        m_cardPoolDeckBaseFront = [], m_cardPoolEnd = [], m_cardPoolTrophyBase = [], m_cardPoolTrophy = [], m_cardPoolDeck = [],
        m_cardPoolDeckFront = [], m_ovrinWallBase = [], m_ovrinWallStart = [], m_ovrinWallPictos = [], m_ovrinWallRepeats = [],
        m_ovrinWallEnd = [], m_sideSeparatorLeft = [], m_sideSeparatorRight = [];

    /// <summary>Without a definition nothing of it can be seen.</summary>
    public void Initialize(EnvironmentDefinition? look)
    {
        Set(m_cardPoolStart, static d => d.CardPoolStart);
        Set(m_cardPoolStartShadow, static d => d.CardPoolStartShadow);
        Set(m_cardPoolDeckBaseBack, static d => d.CardPoolDeckBaseBack);
        Set(m_cardPoolDeckBaseFront, static d => d.CardPoolDeckBaseFront);
        Set(m_cardPoolEnd, static d => d.CardPoolEnd);
        Set(m_cardPoolTrophyBase, static d => d.CardPoolTrophyBase);
        Set(m_cardPoolTrophy, static d => d.CardPoolTrophy);
        Set(m_cardPoolDeck, static d => d.CardPoolDeck);
        Set(m_cardPoolDeckFront, static d => d.CardPoolDeckFront);
        Set(m_ovrinWallBase, static d => d.OvrinWallBase);
        Set(m_ovrinWallStart, static d => d.OvrinWallStart);
        // One picture serves the whole list, however many renderers the wall has.
        Set(m_ovrinWallPictos, static d => d.OvrinWallPicto);
        Set(m_ovrinWallRepeats, static d => d.OvrinWallRepeat);
        Set(m_ovrinWallEnd, static d => d.OvrinWallEnd);
        Set(m_sideSeparatorLeft, static d => d.SideSeparatorLeft);
        Set(m_sideSeparatorRight, static d => d.SideSeparatorRight);

        void Set(List<TintedSpriteRenderer> renderers, Func<EnvironmentDefinition, Sprite?> find)
        {
            // Null is tested here, so the finders get a real definition; the sprite is then
            // cleared, and nothing of an earlier call stays.
            foreach (var renderer in renderers)
                renderer.Sprite = look == null ? null : find(look);
        }
    }
}
