using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Widgets;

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
    private const string POOL = "CardCapacityTooltipPool_cardView";

    // Narrow screens have less room beside a card.
    private const float NARROW_SCALE = 0.8f;

    // How far the linked card, which is higher than its row, stands out above it; and how high it is.
    private const float LINKED_CARD = 64, LINKED_CARD_HEIGHT = 408;

    // Clear of the figures that stand out of a card's lower edge.
    private const float BELOW_CARD = 28;

    private const float SMALLEST_BELOW = 0.7f;

    private readonly List<CardCapacityUI> m_linkedCardTooltip = [];

    [Authored] private Canvas m_canvas;
    [Authored] private RectTransform m_content;
    [Authored] private RectTransform m_fitRect;

    /// <summary>The first row is the model of all.</summary>
    [Authored] private List<CardCapacityUI> m_capacityTooltips = [];

    private CardCapacityUI? m_creatorTooltip;
    private CardViewPool? m_cardViewPool;
    private bool m_maskable = true;
    private Vector2 m_place;
    private HorizontalAlignement m_hAlignement = HorizontalAlignement.RIGHT;
    private VerticalAlignement m_vAlignement = VerticalAlignement.BOTTOM;

    public event Action? OnOpenComplete;
    public event Action? OnCloseComplete;

    public Canvas Canvas => m_canvas;

    public CardView? CardView { get; private set; }

    /// <summary>Whether masks cut the rows.</summary>
    public bool Maskable
    {
        get => m_maskable;
        set
        {
            m_maskable = value;
            foreach (var row in Rows())
                row.SceneObject.SetMaskable(value);
        }
    }

    private CardViewPool Pool => m_cardViewPool ??= new(POOL);

    /// <param name="cardView">The column goes with it.</param>
    /// <param name="hAlignement">On which side of the card.</param>
    /// <param name="vAlignement">From where it grows.</param>
    /// <param name="capacities">Null for those of the card.</param>
    /// <param name="linkedCardCapacities">Likewise.</param>
    /// <param name="signs">Moments of which signs beside a creature tell; its card says what happens then. Null stands for one without a name.</param>
    /// <param name="notes">What else is the matter with the creature; these come first.</param>
    public void AttachToCard(
        CardView cardView, HorizontalAlignement hAlignement, VerticalAlignement vAlignement, IReadOnlyList<CardCapacity>? capacities = null,
        IReadOnlyDictionary<LinkedCardCapacity, List<uint>>? linkedCardCapacities = null, IReadOnlyList<CardCapacity?>? signs = null,
        IReadOnlyList<CreatureNote>? notes = null)
    {
        CardView = cardView;
        Transform.SetParent(cardView.Visual, keepWorld: false);
        Transform.Index = int.MaxValue;
        UpdateCanvasSorting();
        if (hAlignement == HorizontalAlignement.AUTOMATIC)
            hAlignement = cardView.Visual.Position.X < 0 ? HorizontalAlignement.RIGHT : HorizontalAlignement.LEFT;
        (m_hAlignement, m_vAlignement) = (hAlignement, vAlignement);
        HideAll();
        var card = cardView.TradingCard;
        if (card != null && IsWanted())
            Fill(card, capacities ?? card.CardDataAsset.Capacities, linkedCardCapacities ?? card.CardDataAsset.LinkedCardCapacityDico, signs ?? [], notes ?? []);
        Transform.LocalScale = new(hAlignement == HorizontalAlignement.RIGHT ? 1 : -1, 1, 1);
        if (PlayerPreferences.Is4_3)
            m_fitRect.LocalScale = new(NARROW_SCALE);
        UpdateContentPos();
    }

    /// <summary>So that the rows can be read beside a card that is shown small. They still end at its lower edge.</summary>
    /// <param name="factor">1 for other cards.</param>
    public void Enlarge(float factor)
    {
        var place = (RectTransform)Transform;
        float side = MathF.Sign(place.LocalScale.X);
        var more = place.Rect.Size / 2 * (factor - 1);
        place.LocalScale = new(side * factor, factor, 1);
        place.AnchoredPosition = m_place = new(-side * more.X, more.Y);
    }

    /// <summary>Moves the rows from their usual place, for as long as their card stays where it is.</summary>
    /// <param name="way">In the world.</param>
    /// <returns>Where they are then.</returns>
    public Rect MoveAside(Vector2 way)
    {
        var place = (RectTransform)Transform;
        place.AnchoredPosition = m_place;
        place.Position += new Vector3(way, 0);
        Span<Vector3> corners = stackalloc Vector3[4];
        m_content.WorldCorners(corners);
        return Rect.Between(new(Math.Min(corners[0].X, corners[2].X), corners[0].Y), new(Math.Max(corners[0].X, corners[2].X), corners[2].Y));
    }

    /// <summary>Lets the rows begin at the upper edge of their card, and go on beside each other where they would reach too far down.</summary>
    /// <param name="lowest">How far, in the world.</param>
    public void Spread(float lowest)
    {
        var lines = m_content.Get<Column>()!;
        (lines.Enabled, m_content.Get<Fitter>()!.Enabled) = (false, false);
        float top = m_content.ToLocal(m_fitRect.ToWorld(new(0, m_fitRect.Rect.Max.Y, 0))).Y, bottom = m_content.ToLocal(new(0, lowest, 0)).Y;
        var place = new Vector2(m_content.Rect.Min.X, top);
        foreach (var row in Rows().Where(static r => r.SceneObject.ActiveInScene).Select(static r => (RectTransform)r.Transform))
        {
            if (place.Y < top && place.Y - row.Rect.Height < bottom)
                place = new(place.X + row.Rect.Width + lines.Spacing, top);
            // The card beside it stands out above.
            if (m_linkedCardTooltip.Exists(r => r.Transform == row))
                place.Y = Math.Min(place.Y, top - LINKED_CARD_HEIGHT + row.Rect.Height);
            row.LocalPosition += new Vector3(place - new Vector2(row.LocalPosition.X + row.Rect.Min.X, row.LocalPosition.Y + row.Rect.Max.Y), 0);
            place.Y -= row.Rect.Height + lines.Spacing;
        }
    }

    /// <summary>For a card between others, which rows at its side would cover. Where there is too little room, they cover their own.</summary>
    public void HangBelowCard()
    {
        var card = CardView!.Visual;
        var (rows, edge) = (m_content.Rect, card.Rect);
        var place = card.ToWorld(new(edge.Centre.X, edge.Min.Y - BELOW_CARD, 0));
        // Many rows get smaller, or they would be pushed up over the card's figures.
        Span<Vector3> own = stackalloc Vector3[4], screen = stackalloc Vector3[4];
        m_content.WorldCorners(own);
        ((RectTransform)m_canvas.Root.Transform).WorldCorners(screen);
        m_content.LocalScale *= Math.Clamp((place.Y - screen[0].Y) / Math.Max(0.001f, own[1].Y - own[0].Y), SMALLEST_BELOW, 1);
        m_content.Position += place - m_content.ToWorld(new(rows.Centre.X, rows.Max.Y, 0));
        MoveIntoScreen();
    }

    /// <summary>Whether the last row hangs lower than the upper edge of something.</summary>
    public bool ReachesDownTo(RectTransform other)
    {
        Span<Vector3> own = stackalloc Vector3[4], its = stackalloc Vector3[4];
        m_content.WorldCorners(own);
        other.WorldCorners(its);
        return own[0].Y < its[1].Y;
    }

    /// <summary>Lets the rows appear one after another.</summary>
    /// <param name="delay">Seconds before the first; so for the others.</param>
    /// <param name="duration">Of each row.</param>
    /// <param name="step">From one to the next.</param>
    public void Open(float delay, float duration, float step)
    {
        var rows = Rows().Where(static r => r.SceneObject.ActiveInScene).ToList();
        for (int i = 0; i < rows.Count; i++)
        {
            rows[i].CanvasGroup.Alpha = 0;
            Fade(rows[i], 1, delay + i * step, duration, i == rows.Count - 1 ? () => OnOpenComplete?.Invoke() : null);
        }
    }

    public void Close(float delay, float duration)
    {
        var rows = Rows().Where(static r => r.SceneObject.ActiveInScene).ToList();
        for (int i = 0; i < rows.Count; i++)
            Fade(rows[i], 0, delay, duration, i == rows.Count - 1 ? () => OnCloseComplete?.Invoke() : null);
    }

    /// <summary>Above its card, also when that has changed its canvas.</summary>
    public void UpdateCanvasSorting()
    {
        if (CardView == null)
            return;
        var below = CardView.SceneObject.SortingCanvas();
        if (below == null)
            below = m_canvas.Root;
        SceneObject.SetLayerRecursively(below.SceneObject.Layer);
        m_canvas.OwnSorting = true;
        m_canvas.SortingLayer = below.SortingLayer;
        m_canvas.Order = below.Order + 1;
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    /// <summary>Players can switch explanations off; lessons need them.</summary>
    private static bool IsWanted() => PlayerPreferences.CardTooltipsEnabled || ZepMain.CardFight is { IsTutorial: true };

    private void Fill(TradingCardAsset card, IReadOnlyList<CardCapacity> capacities, IReadOnlyDictionary<LinkedCardCapacity, List<uint>> linked, IReadOnlyList<CardCapacity?> signs,
        IReadOnlyList<CreatureNote> notes)
    {
        string? creator = card.CardData!.CreatorName;
        if (!string.IsNullOrWhiteSpace(creator))
        {
            if (m_creatorTooltip == null)
                m_creatorTooltip = MakeRow();
            m_creatorTooltip.SceneObject.Active = true;
            m_creatorTooltip.Transform.Index = int.MinValue;
            m_creatorTooltip.SetCardCreator(creator, m_hAlignement);
        }
        int used = 0;
        foreach (var note in notes)
            TakeRow(used++).SetNote(note, m_hAlignement);
        foreach (var sign in signs)
            TakeRow(used++).SetSign(sign, CardView!.Description ?? "", m_hAlignement);
        foreach (var capacity in capacities)
        {
            if (capacity == CardCapacity.PM && CardView!.Mp == 0 && card.CardData is SummonCardData { MovementPoint: > 0 })
                TakeRow(used++).SetHeld(m_hAlignement);
            else
                TakeRow(used++).SetInfo(capacity, m_hAlignement);
        }
        // It matters where cards are chosen, and not in a fight.
        if (card.CardData.Rarity == CardRarity.Infinite && ZepMain.CardFight == null)
            TakeRow(used++).SetNote(new(GameSingleton.GetText("RARITY_Infinite"), GameSingleton.GetText("TOOLTIP_INFINITE_DESC"), CardCapacity.Resurrection), m_hAlignement);
        bool isFirst = true;
        foreach (var (reason, ids) in linked)
        {
            foreach (uint id in ids)
            {
                if (isFirst)
                    ShowLinked(reason, id, card.Data!.IsFoil, capacities.Count + signs.Count + notes.Count == 0 ? CardCapacityUI.CardMode.Inside : CardCapacityUI.CardMode.Side);
                else
                    EngineLog.Error("[CardCapacitiesTooltipUI] cannot display more than one linked card");
                isFirst = false;
            }
        }
    }

    private CardCapacityUI TakeRow(int index)
    {
        if (index == m_capacityTooltips.Count)
            m_capacityTooltips.Add(MakeRow());
        m_capacityTooltips[index].SceneObject.Active = true;
        return m_capacityTooltips[index];
    }

    private void ShowLinked(LinkedCardCapacity reason, uint id, bool foil, CardCapacityUI.CardMode mode)
    {
        var cards = GameSingleton.Instance.TradingCardDictionary;
        var card = cards.Get(id);
        if (card == null)
            return;
        var printing = cards.GetAllTradingCards(card.CardDataAsset.Id)?.FirstOrDefault(c => c.Data!.IsFoil == foil);
        if (printing == null)
            printing = card;
        var view = Pool.GetFreeItem(printing.CardType, out bool reused);
        view.SceneObject.SetLayerRecursively(SceneObject.Layer);
        if (!reused)
        {
            view.EnableCollider(false);
            view.RttFadeDuration = 0;
        }
        if (m_linkedCardTooltip.Count == 0)
            m_linkedCardTooltip.Add(MakeRow());
        var row = m_linkedCardTooltip[0];
        row.SceneObject.Active = true;
        row.Transform.Index = int.MaxValue;
        row.SetInfo(reason, view, m_hAlignement, mode);
        view.SceneObject.Active = true;
        view.SetCardInstance(new CardInstance(0, printing));
    }

    private void HideAll()
    {
        m_cardViewPool?.ReleaseAllItem();
        foreach (var row in Rows())
        {
            row.SceneObject.Active = false;
            row.ReleaseCardViewLinked();
        }
    }

    private CardCapacityUI MakeRow()
    {
        var row = m_capacityTooltips[0].Copy(m_content);
        row.SceneObject.SetMaskable(m_maskable);
        return row;
    }

    private IEnumerable<CardCapacityUI> Rows()
    {
        if (m_creatorTooltip != null)
            yield return m_creatorTooltip;
        foreach (var row in m_capacityTooltips.Concat(m_linkedCardTooltip))
            yield return row;
    }

    private static void Fade(CardCapacityUI row, float to, float delay, float duration, Action? done)
    {
        Tween.CancelAll(row.SceneObject);
        Tween.Value(row.SceneObject, row.CanvasGroup.Alpha, to, duration, alpha => row.CanvasGroup.Alpha = alpha, new TweenOptions { Delay = delay, Done = done });
    }

    /// <summary>Lets the rows end where they are to be seen; many of them are moved into the screen.</summary>
    private void UpdateContentPos()
    {
        m_content.RebuildLayout();
        float c = m_content.Rect.Height, f = m_fitRect.Rect.Height, h = ((RectTransform)Transform).Rect.Height;
        float y = c <= f ? (m_vAlignement == VerticalAlignement.TOP ? MathF.Max(0, f - c - LINKED_CARD) : 0) : c < h ? c - f : m_vAlignement switch
        {
            VerticalAlignement.TOP => h - f,
            VerticalAlignement.BOTTOM => c - f,
            _ => c / 2 + h / 2 - f,
        };
        m_content.AnchoredPosition = m_content.AnchoredPosition with { Y = y };
        if (c >= h && m_vAlignement == VerticalAlignement.MIDDLE_CLIPPED)
            MoveIntoScreen();
    }

    public void MoveIntoScreen()
    {
        Span<Vector3> own = stackalloc Vector3[4], screen = stackalloc Vector3[4];
        m_content.WorldCorners(own);
        ((RectTransform)m_canvas.Root.Transform).WorldCorners(screen);
        float move = own[0].Y < screen[0].Y ? screen[0].Y - own[0].Y : own[1].Y > screen[1].Y ? screen[1].Y - own[1].Y : 0;
        m_content.Position += new Vector3(0, move, 0);
    }
}

/// <summary>Stretches an effect with the height of its tooltip.</summary>
public sealed partial class ScaleTooltipFX : Component
{
    [Authored] private float m_scaleDivider = 1;

    private float m_previousHeight;

    private float Height => ((RectTransform)Transform).Rect.Height;

    public bool HeightHasChanged(float height) => height != m_previousHeight;

    protected override void WhenStarted() => m_previousHeight = Height;

    protected override void EachFrame()
    {
        float height = Height;
        if (HeightHasChanged(height))
            Transform.LocalScale += new Vector3(0, (height - m_previousHeight) / m_scaleDivider, 0);
        m_previousHeight = height;
    }
}

/// <summary>Explains one thing with a title and a text.</summary>
public sealed partial class CapacityFeedback : Component
{
    [Authored] private Text m_title;
    [Authored] private Text m_description;

    public void SetInfo(string title, string description) => (m_title.Value, m_description.Value) = (title, description);
}
