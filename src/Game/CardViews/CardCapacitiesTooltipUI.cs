using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Widgets;
using Engine;

namespace Corvane.ZEP.CardViews;

public enum VerticalAlignement { TOP, BOTTOM, MIDDLE, MIDDLE_CLIPPED }

public enum HorizontalAlignement { LEFT, RIGHT, AUTOMATIC }

/// <summary>The templates of tooltips. Each is loaded when it is first needed.</summary>
public sealed partial class TooltipFactory : DataAsset
{
    [Authored] private CachedPrefabPath m_tooltipUIUp = new();
    [Authored] private CachedPrefabPath m_tooltipUIBottom = new();
    [Authored] private CachedPrefabPath m_tooltipUILeft = new();
    [Authored] private CachedPrefabPath m_tooltipUIRight = new();
    [Authored] private CachedPrefabPath m_illustratedTooltipUIUp = new();
    [Authored] private CachedPrefabPath m_illustratedTooltipUIBottom = new();
    [Authored] private CachedPrefabPath m_illustratedTooltipUILeft = new();
    [Authored] private CachedPrefabPath m_illustratedTooltipUIRight = new();
    [Authored] private CachedPrefabPath m_cardCapacityTooltip = new();

    public enum TooltipUISide { Top, Bottom, Left, Right }

    public CardCapacitiesTooltipUI? CardCapacityTooltip => Load<CardCapacitiesTooltipUI>(m_cardCapacityTooltip);

    /// <summary>Null for what is no side.</summary>
    public TooltipUI? GetTooltip(TooltipUISide side) => Load<TooltipUI>(side switch
    {
        TooltipUISide.Top => m_tooltipUIUp,
        TooltipUISide.Bottom => m_tooltipUIBottom,
        TooltipUISide.Left => m_tooltipUILeft,
        TooltipUISide.Right => m_tooltipUIRight,
        _ => null,
    });

    /// <inheritdoc cref="GetTooltip"/>
    public IllustratedTooltip? GetIllustratedTooltip(TooltipUISide side) => Load<IllustratedTooltip>(side switch
    {
        TooltipUISide.Top => m_illustratedTooltipUIUp,
        TooltipUISide.Bottom => m_illustratedTooltipUIBottom,
        TooltipUISide.Left => m_illustratedTooltipUILeft,
        TooltipUISide.Right => m_illustratedTooltipUIRight,
        _ => null,
    });

    private static T? Load<T>(CachedPrefabPath? path) where T : Component => path?.LoadImmediate<T>(AssetBundleUtility.PrefabFactories);
}

/// <summary>The column beside a card that explains it: who invented it, what its capacities mean, and the card that it brings.</summary>
public sealed partial class CardCapacitiesTooltipUI : Component
{
    public event Action? OnOpenComplete;
    public event Action? OnCloseComplete;

    public CardView? CardView { get; private set; }

    /// <summary>Whether masks cut the rows.</summary>
    public bool Maskable { get; set; } = true;

    /// <param name="cardView">The column goes with it.</param>
    /// <param name="hAlignement">On which side of the card.</param>
    /// <param name="vAlignement">From where it grows.</param>
    /// <param name="capacities">Null for those of the card.</param>
    /// <param name="linkedCardCapacities">Likewise.</param>
    public void AttachToCard(
        CardView cardView, HorizontalAlignement hAlignement, VerticalAlignement vAlignement, IReadOnlyList<CardCapacity>? capacities = null,
        IReadOnlyDictionary<LinkedCardCapacity, List<uint>>? linkedCardCapacities = null)
        => CardView = cardView;

    /// <summary>Lets the rows appear one after another.</summary>
    public void Open(float delay, float duration, float step) => OnOpenComplete?.Invoke();

    public void Close(float delay, float duration) => OnCloseComplete?.Invoke();

    /// <summary>Above its card, also when that has changed its canvas.</summary>
    public void UpdateCanvasSorting()
    {
    }
}
