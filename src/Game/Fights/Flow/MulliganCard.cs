using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>A card of the opening hand, with what the player wants of it.</summary>
public sealed partial class MulliganCard : Component
{
    private const float TRANSITION_DURATION = 0.1f, NORMAL_SCALE = 0.94f, SELECTED_SCALE = 0.85f, HIGHLIGHT_DELTA_SCALE = 0.03f;

    private static readonly Colour s_selected = new(0.467f, 0.439f, 0.604f);

    [Authored] private Button m_card;
    [Authored] private RectTransform m_cardDummy;
    [Authored] private SceneObject m_removeMark, m_bonusMark;
    [Authored] private Button m_keepButton, m_swapButton;

    private CardView? m_cardView;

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

    /// <summary>Lays another card here, which comes from afar.</summary>
    /// <param name="view">The card; the old one is gone by then.</param>
    /// <param name="from">Its way, in the place's own space.</param>
    /// <param name="seconds">How long it takes.</param>
    /// <param name="isBonus">It comes on top.</param>
    public void Draw(CardView view, Vector3 from, float seconds, bool isBonus = false)
    {
        m_cardView = view;
        view.Transform.SetParent(m_cardDummy, keepWorld: false);
        view.Transform.LocalPosition = from;
        view.Transform.LocalScale = Vector3.One;
        view.EnableCollider(false); // the place takes the pointer
        view.SceneObject.Active = true;
        Tween.MoveLocal(view.Transform, default, seconds, new() { Ease = Ease.OutCubic, Done = () => m_bonusMark.Active = isBonus });
    }

    public void Discard(Vector3 to, float seconds)
    {
        var view = m_cardView!;
        m_cardView = null;
        Tween.MoveLocal(view.Transform, to, seconds, new() { Ease = Ease.InCubic, Done = () => view.SceneObject.Destroy() });
    }

    /// <summary>Gives the card away as it is.</summary>
    public CardView? Take()
    {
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

    private void Scale(float scale) => Tween.Scale(m_cardDummy, new(scale, scale, 1), TRANSITION_DURATION);
}
