using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>A card of the opening hand, with what the player wants of it.</summary>
public sealed partial class MulliganCard : Component
{
    /// <summary>So long a card is on its way, in seconds.</summary>
    public const float FLIGHT = 0.35f;

    // The part of it beside the pile; the rest is in the card's own column.
    private const float AT_PILE = 0.35f;

    private const float TRANSITION_DURATION = 0.1f, NORMAL_SCALE = 0.94f, SELECTED_SCALE = 0.85f, HIGHLIGHT_DELTA_SCALE = 0.03f;

    private static readonly Colour s_selected = new(0.467f, 0.439f, 0.604f);

    [Authored] private Button m_card;
    [Authored] private RectTransform m_cardDummy;
    [Authored] private SceneObject m_removeMark, m_bonusMark;
    [Authored] private Button m_keepButton, m_swapButton;

    private CardView? m_cardView;
    private int m_flight;

    /// <summary>Raised when the player has changed his mind.</summary>
    [Authored] public event Action? CancelCardSound;

    /// <summary>The pointer has come to the card, or left it.</summary>
    public event Action<bool>? OnPointer;

    public CardView? CardView => m_cardView;

    /// <summary>It is to be given back.</summary>
    public bool Selected { get; private set; }

    /// <summary>The player may still choose.</summary>
    public bool Interactable
    {
        set
        {
            m_card.Interactable = value;
            // Each says what it does.
            m_keepButton.SceneObject.Active = value && Selected;
            m_swapButton.SceneObject.Active = value && !Selected;
        }
    }

    /// <summary>Lays another card here, which comes from the pile.</summary>
    /// <param name="view">The card; the old one is gone by then.</param>
    /// <param name="pile">Where it lies as yet.</param>
    /// <param name="isBonus">It comes on top.</param>
    public void Draw(CardView view, Transform pile, bool isBonus = false)
    {
        m_cardView = view;
        view.Transform.SetParent(m_cardDummy, keepWorld: false);
        view.EnableCollider(false); // the place takes the pointer
        view.SceneObject.Active = true;
        Place(view, pile, 0);
        m_flight = Tween.Value(view.SceneObject, 0, 1, FLIGHT, t => Place(view, pile, t), new() { Done = () => m_bonusMark.Active = isBonus });
    }

    /// <summary>The card goes back to the pile.</summary>
    public void Discard(Transform pile)
    {
        var view = Take()!;
        Tween.Value(view.SceneObject, 1, 0, FLIGHT, t => Place(view, pile, t), new() { Done = () => view.SceneObject.Destroy() });
    }

    /// <summary>Gives the card away as it is.</summary>
    public CardView? Take()
    {
        Tween.Finish(m_flight);
        var view = m_cardView;
        m_cardView = null;
        m_bonusMark.Active = false;
        if (view != null)
            view.EnableCollider(true);
        return view;
    }

    public void Select(bool selected)
    {
        Selected = selected;
        m_removeMark.Active = selected;
        if (m_cardView != null)
            m_cardView.SetColor(selected ? s_selected : Colour.White);
        Scale(selected ? SELECTED_SCALE : NORMAL_SCALE);
    }

    protected override void WhenStarted()
    {
        foreach (var button in new[] { m_card, m_keepButton, m_swapButton })
        {
            button.Click += () =>
            {
                Select(!Selected);
                Interactable = true;
                CancelCardSound?.Invoke();
            };
        }
        var listener = m_card.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ =>
        {
            Scale((Selected ? SELECTED_SCALE : NORMAL_SCALE) + (m_card.Interactable ? HIGHLIGHT_DELTA_SCALE : 0));
            OnPointer?.Invoke(true);
        };
        listener.OnPointerExit += _ =>
        {
            Scale(Selected ? SELECTED_SCALE : NORMAL_SCALE);
            OnPointer?.Invoke(false);
        };
    }

    /// <summary>Between the pile and this place a card leaves the screen below, and crosses over out of sight.</summary>
    /// <param name="view">The card.</param>
    /// <param name="pile">One end of its way, on which it shows its back.</param>
    /// <param name="way">0 on the pile, 1 here.</param>
    private void Place(CardView view, Transform pile, float way)
    {
        if (pile == null)
            return; // the fight was left meanwhile
        bool isAtPile = way < AT_PILE;
        float down = isAtPile ? way / AT_PILE : (1 - way) / (1 - AT_PILE);
        var end = isAtPile ? pile : m_cardDummy;
        var screen = (RectTransform)pile.Parent!;
        float below = screen.ToWorld(new(0, screen.Rect.Min.Y, 0)).Y - m_cardDummy.Rect.Height / 2 * end.WorldScale.Y;
        view.Transform.Position = end.Position with { Y = end.Position.Y + (below - end.Position.Y) * down * down };
        view.Transform.Rotation = end.Rotation;
        view.Transform.LocalScale = end.WorldScale / m_cardDummy.WorldScale;
    }

    private void Scale(float scale) => Tween.Scale(m_cardDummy, new(scale, scale, 1), TRANSITION_DURATION);
}
