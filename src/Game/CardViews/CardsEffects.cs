using com.corvane.zep.data;
using Engine;

namespace Corvane.ZEP.CardViews;

/// <summary>Lets a card appear, vanish, burn and reveal itself. Others set its flags; each is acted on in the next frame.</summary>
public sealed partial class CardsEffects : Component
{
    /// <summary>What is wanted from now on.</summary>
    [Authored] public bool Fade { get; set; }
    [Authored] public bool Tint { get; set; }
    [Authored] public bool CardMouseOver { get; set; }

    /// <summary>What is to happen once.</summary>
    [Authored] public bool ResetNow { get; set; }
    [Authored] public bool CardAppear { get; set; }
    [Authored] public bool CardDisappear { get; set; }
    [Authored] public bool CardCrafting { get; set; }
    [Authored] public bool CardRecycling { get; set; }
    [Authored] public bool CardReveal { get; set; }
    [Authored] public bool CardBurn { get; set; }

    /// <summary>False lets fades and tints jump to their ends.</summary>
    [Authored] public bool Animate { get; set; } = true;

    public CardRarity Rarity { get; set; }

    public void Init(CardView cardView)
    {
    }

    public void Init(SceneObject target, IReadOnlyList<Graphic> graphics, CardRarity rarity) => Rarity = rarity;

    /// <summary>Back to a card that is shown as it is.</summary>
    public void Reset()
    {
    }
}
