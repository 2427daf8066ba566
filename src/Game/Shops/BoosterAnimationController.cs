using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Widgets;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Corvane.ZEP.Shops;

/// <summary>A packet as the little character that it is. Its mood follows the opening of the one that was chosen.</summary>
public sealed partial class BoosterAnimationController : Component, IPointerClick
{
    private const string IDLE = nameof(IDLE), BLINK = nameof(BLINK), TOUCH = nameof(TOUCH), LOOKRIGHT_BLINK = nameof(LOOKRIGHT_BLINK),
        LOOKRIGHT_TOUCH = nameof(LOOKRIGHT_TOUCH);

    /// <summary>What plays once and what goes on then, for the one that was chosen and for the others. "-": as it was.</summary>
    private static readonly Dictionary<OpenBoosterState, (string Next, string? Idle, string OthersNext, string OthersIdle)> s_moods = new()
    {
        [OpenBoosterState.IDLE] = (IDLE, IDLE, IDLE, IDLE),
        [OpenBoosterState.DRAG] = ("DRAG", "DRAG", "LOOKRIGHT_TRANSITION", "LOOKRIGHT_IDLE"),
        [OpenBoosterState.DROP] = ("DROP", "SACRIFICE_IDLE_1", "-", "-"),
        [OpenBoosterState.CLICK_1] = ("SACRIFICE_TOUCH_1", "SACRIFICE_IDLE_2", "-", "-"),
        [OpenBoosterState.CLICK_2] = ("SACRIFICE_TOUCH_2", "SACRIFICE_IDLE_3", "-", "-"),
        [OpenBoosterState.CLICK_3] = ("SACRIFICE_TOUCH_3", null, "LOOKRIGHT_REACT", IDLE),
    };

    [Authored] private VectorClipPlayerController m_boosterAnim;
    [Authored] private VectorClipPlayerControllerRandomPlayer m_boosterAnimRandomPlayer;

    /// <summary>What pointers hit. In a pile the pile itself is pressed.</summary>
    [Authored] private Graphic m_touchArea;

    /// <summary>One more for each touch of the one that was chosen.</summary>
    [Authored] private List<SceneObject> m_cracks = [];

    private bool m_sacrifice;
    private OpenBoosterState m_currentState;

    public event Action? OnClick;

    /// <summary>It was chosen: it is drawn over the others, and can be pressed.</summary>
    public bool Sacrifice
    {
        set
        {
            m_sacrifice = value;
            m_touchArea.TakesPointer = value;
            if (value)
                m_boosterAnim.IncreaseSortingOrder();
        }
    }

    public void OnOpenBoosterStateChange(OpenBoosterState state)
    {
        m_currentState = state;
        var (next, idle, othersNext, othersIdle) = s_moods[state];
        if (m_sacrifice)
        {
            m_boosterAnim.SetAnimation(next);
            m_boosterAnim.SetIdleAnimation(idle);
        }
        else if (othersNext != "-")
        {
            m_boosterAnim.SetAnimation(othersNext);
            m_boosterAnim.SetIdleAnimation(othersIdle);
        }
        if (state == OpenBoosterState.IDLE)
            m_boosterAnimRandomPlayer.SetAnimName(BLINK);
        else if (state == OpenBoosterState.DRAG && !m_sacrifice)
            m_boosterAnimRandomPlayer.SetAnimName(LOOKRIGHT_BLINK);
        for (int i = 0; i < m_cracks.Count; i++)
            m_cracks[i].Active = m_sacrifice && state > OpenBoosterState.DROP + i;
    }

    public void Touch() => m_boosterAnim.SetAnimation(m_currentState == OpenBoosterState.IDLE ? TOUCH : LOOKRIGHT_TOUCH);

    public void PointerClick(PointerEvent e)
    {
        if (!e.Dragging)
            OnClick?.Invoke();
    }

    /// <summary>Characters are no part of a canvas, and would be drawn below all but the lowest.</summary>
    protected override void WhenStarted()
    {
        var canvas = SceneObject.SortingCanvas();
        int order = (canvas == null ? 0 : canvas.Order) + (m_sacrifice ? 1 : 0);
        m_boosterAnim.SetSortingOrder(order);
        var lights = new List<SpriteRenderer>();
        foreach (var crack in m_cracks)
            crack.AllBelow(lights, inactive: true);
        foreach (var light in lights)
            light.Order = order + 1;
    }
}
