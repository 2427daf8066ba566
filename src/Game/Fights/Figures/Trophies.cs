/*
 * Shows a player's trophy and tells the board when the pointer enters or leaves it, and gives
 * relics their places one after another. The two types share no state. For the relics, Next must
 * come before each SetRepresentation, as placing one doesn't move the index on.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>What a player has put up beside his half of the board.</summary>
public sealed partial class TrophyView : Component, WithCardTargetLocation, IPointerEnter, IPointerExit
{
    [Authored] private FightSide m_fightSide = FightSide.Allied;
    [Authored] private TintedSpriteRenderer m_trophy = null!;
    [Authored] private Transform m_trophyTooltipReference = null!;

    private string m_text = "";

    public void SetTrophy(Sprite? sprite, string text)
    {
        // Without a sprite the whole object goes inactive, not only its renderer.
        SceneObject.Active = sprite != null;
        m_trophy.Sprite = sprite;
        m_text = text;
    }

    public Vector3 GetTooltipPosition() => m_trophyTooltipReference.Position;
    public string GetTooltipText() => m_text;
    public CardTargetLocation GetCardTargetLocation() => new CardTargetGod(m_fightSide);

    public void PointerEnter(PointerEvent e) => ZepMain.Playground!.Board.NotifyMouseEnter(this);
    public void PointerExit(PointerEvent e) => ZepMain.Playground!.Board.NotifyMouseExit(this);
}

/// <summary>Where the relics stand that a player has brought down.</summary>
public sealed partial class TrophySlots
{
    [Authored] private List<Transform> m_slots = [];
    [Authored] private TintedSpriteRendererGroup? m_parentTintGroup;

    /// <summary>
    /// Stands before the first slot, so Current logs an error and gives null until Next is called;
    /// with two slots, the third Next makes it invalid again.
    /// </summary>
    private int m_index = -1;

    /// <summary>Null when all are taken.</summary>
    public Transform? Current
    {
        get
        {
            if (m_index >= 0 && m_index < m_slots.Count)
                return m_slots[m_index];
            EngineLog.Error("TrophySlots: index is invalid.");
            return null;
        }
    }

    public void Next() => m_index++;

    public void SetRepresentation(SceneObject instance)
    {
        // Read once, as each read at an invalid index logs an error; without a slot the instance
        // keeps its parent.
        var slot = Current;
        if (slot == null)
            return;
        instance.Transform.SetParent(slot, keepWorld: false);
        if (m_parentTintGroup != null)
            m_parentTintGroup.UpdateRendererList();
    }
}
