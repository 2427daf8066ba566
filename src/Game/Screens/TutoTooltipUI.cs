using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Screens;

/// <summary>
/// The one hint of the menus: a bubble that points at something and follows it. <see cref="Display"/> and <see cref="CloseCurrent"/>
/// decide between those who want one.
/// </summary>
public sealed partial class TutoTooltipUI : ScreenBase
{
    /// <summary>For a place among its neighbours or an order of drawing that is left as it is.</summary>
    public const int UNSET = int.MinValue;

    // An early press must not take away what nobody has read yet.
    private const float INTERACTIVITY_START_TIME = 1;

    private const float BACKGROUND_ALPHA = 0.56f, SHADE_ALPHA = 0.35f, SAME_PLACE = 1e-10f;
    private const int MOST_FLIPS = 4;

    /// <summary>Above the figures that stand on the screens.</summary>
    private const int USUAL_ORDER = 10;

    private static TutoTooltipUI? s_ui;
    private static Routine s_creation;
    private static Params? s_currentParams;

    [Authored] private Text m_text;

    /// <summary>Anchored in the middle of the canvas. The frame that is seen leaves room in it for the arrow.</summary>
    [Authored] private RectTransform m_popup;

    /// <summary>Points down, as it does below a bubble that lies above its target.</summary>
    [Authored] private RectTransform m_arrow;

    [Authored] private Button m_blocker;
    [Authored] private Canvas m_canvas;
    [Authored] private Image m_bg;
    [Authored] private float m_regularWidth, m_extendedWidth;
    [Authored] private int m_regularFontSize = 48, m_extendedFontSize = 64;

    /// <summary>Stands on a hint that points at nothing.</summary>
    [Authored] private SceneObject m_friend;

    /// <summary>Says that a press goes on, as soon as one does.</summary>
    [Authored] private SceneObject m_goOn;

    private string m_message = "";
    private RectTransform? m_target;
    private readonly List<Canvas> m_lifted = [];
    private readonly List<Button> m_free = [];
    private Button? m_pointedAt;
    private Vector2 m_position, m_offset, m_lastTargetSize;
    private Vector3 m_lastTargetPos;
    private double m_startTime;
    private Priority m_priority;
    private bool m_displayBG;

    /// <summary>Told once.</summary>
    public event Action? OnClose;

    public enum Priority
    {
        LOW = 0,
        NORMAL = 1,
    }

    /// <summary>Where the hint lies among the screens.</summary>
    /// <param name="Parent">Null for the usual one.</param>
    /// <param name="SlibingIndex">Its place below the parent, or <see cref="UNSET"/>.</param>
    /// <param name="SortingOrder">That of its own canvas, or <see cref="UNSET"/>.</param>
    public sealed record DisplayParams(SceneObject? Parent = null, int SlibingIndex = UNSET, int SortingOrder = UNSET);

    /// <summary>One wish for a hint.</summary>
    public sealed record Params(string Message, RectTransform Target, Vector2 Position, Vector2 Offset, bool WithBlocker, Action? OnClose,
        DisplayParams? DisplayParams, Priority Priority, IReadOnlyList<Button> Free);

    /// <summary>The player has to read one before he does anything else.</summary>
    public static bool IsInTheWay => s_currentParams is { WithBlocker: true } && (IsBeingMade || s_ui != null);

    private static bool IsBeingMade => s_creation.Running;

    private AnimatedMenu Menu => Get<AnimatedMenu>()!;

    /// <summary>Shows a hint in place of one that isn't more important; otherwise nothing happens.</summary>
    /// <param name="message">The key of the words.</param>
    /// <param name="target">What they are about.</param>
    /// <param name="position">The side of the target that the bubble comes to lie at: 0 to 1 from its lower left. In the middle there is no arrow.</param>
    /// <param name="offset">Moves it from there.</param>
    /// <param name="withBlocker">Nothing else can be pressed until the player has pressed the hint away.</param>
    /// <param name="onClose">Called when this hint closes, or is given up before it is seen.</param>
    /// <param name="displayParams">Null for above the screens that are there.</param>
    /// <param name="priority">Equal ones replace each other.</param>
    /// <param name="free">Further buttons that work at the first press in spite of the blocker.</param>
    public static void Display(string message, RectTransform target, Vector2 position, Vector2 offset = default, bool withBlocker = false, Action? onClose = null,
        DisplayParams? displayParams = null, Priority priority = Priority.NORMAL, IReadOnlyList<Button>? free = null)
    {
        if ((s_ui != null && priority < s_ui.m_priority) || (IsBeingMade && priority < s_currentParams!.Priority))
            return;
        CloseCurrent(priority, unloadImmediate: true);
        s_currentParams = new(message, target, position, offset, withBlocker, onClose, displayParams, priority, free ?? []);
        // Who was told of the end of the last hint may have asked for one, too.
        if (!IsBeingMade)
            s_creation = GameSingleton.Instance.Run(CreateUI());
    }

    /// <summary>Closes a hint that isn't more important, or gives up one that is still being made.</summary>
    /// <param name="priority">How important it is that there is none.</param>
    /// <param name="unloadImmediate">It doesn't take its time to go.</param>
    public static void CloseCurrent(Priority priority, bool unloadImmediate)
    {
        if (s_ui == null)
        {
            if (!IsBeingMade || priority < s_currentParams!.Priority)
                return;
            s_creation.Stop();
            var givenUp = s_currentParams;
            s_currentParams = null;
            givenUp.OnClose?.Invoke();
            return;
        }
        if (priority < s_ui.m_priority)
            return;
        var ui = s_ui;
        if (ui.Menu != null && ui.Menu.IsOpen) // at the end of the game it may be gone before its object
            ui.Close();
        if (unloadImmediate)
            UnloadUI(ui);
    }

    public void SetInfo(string message, RectTransform target, Vector2 position, Vector2 offset, bool withBlocker, DisplayParams? displayParams, Priority priority)
    {
        (m_message, m_target, m_position, m_offset, m_priority) = (message, target, position, offset, priority);
        m_startTime = Clock.Real;
        bool isCentred = Near(position.X, 0.5f) && Near(position.Y, 0.5f);
        m_arrow.SceneObject.Active = !isCentred;
        m_friend.Active = isCentred;
        m_goOn.Active = false;
        ApplyDisplayParams(displayParams ?? new());
        ShowBackground(withBlocker && isCentred);
        Translate();
        m_blocker.SceneObject.Active = withBlocker;
        m_blocker.Interactable = false;
        LetGo();
        if (!isCentred && target.Get<Button>().Is(out Button? button))
            PointAt(button, withBlocker);
    }

    public void Open() => Menu.Open();

    public void Close()
    {
        LetGo();
        var listeners = OnClose;
        OnClose = null;
        listeners?.Invoke();
        // Whoever was told may have put another hint in its place.
        if (this != null && Get<AnimatedMenu>().Is(out AnimatedMenu? menu))
            menu.Close();
    }

    protected override void WhenCreated()
    {
        m_blocker.Click += Close;
        m_blocker.Get<EventListener>()!.OnPointerClick += HandOn;
        GameSingleton.FollowLanguage(this, Translate);
    }

    protected override void EachFrame()
    {
        m_blocker.Interactable = Clock.Real - m_startTime > INTERACTIVITY_START_TIME;
        m_goOn.Active = m_displayBG && m_blocker.Interactable;
        if (m_target != null && (Vector3.DistanceSquared(m_target.Position, m_lastTargetPos) >= SAME_PLACE
            || Vector2.DistanceSquared(m_target.Rect.Size, m_lastTargetSize) >= SAME_PLACE))
            Place();
    }

    protected override void WhenDestroyed()
    {
        LetGo();
        if (ReferenceEquals(s_ui, this))
            s_ui = null;
    }

    private static IEnumerator CreateUI()
    {
        yield return UICreator.Instance.CreateUIAsync<TutoTooltipUI>(UIMenu.TutoTooltipUI, CanvasLevel.Standard);
        var ui = UICreator.Instance.GetUI<TutoTooltipUI>(UIMenu.TutoTooltipUI);
        var wish = s_currentParams;
        if (ui == null || wish == null)
            yield break;
        // What it was to point at may have gone meanwhile.
        if (wish.Target == null)
        {
            UICreator.Instance.UnloadUI(UIMenu.TutoTooltipUI);
            wish.OnClose?.Invoke();
            yield break;
        }
        s_ui = ui;
        ui.SetInfo(wish.Message, wish.Target, wish.Position, wish.Offset, wish.WithBlocker, wish.DisplayParams, wish.Priority);
        if (wish.WithBlocker)
            ui.Free(wish.Free);
        ui.OnClose += wish.OnClose;
        ui.Menu.OnCloseComplete += () => UnloadUI(ui);
        ui.Open();
    }

    private static void UnloadUI(TutoTooltipUI ui)
    {
        if (ReferenceEquals(s_ui, ui))
            s_ui = null;
        if (ui != null)
            UICreator.Instance.UnloadUI(ui);
    }

    private void ApplyDisplayParams(DisplayParams display)
    {
        if (display.Parent != null)
            Transform.SetParent(display.Parent.Transform, keepWorld: false);
        if (display.SlibingIndex != UNSET)
            Transform.Index = display.SlibingIndex;
        bool isLeftAlone = display.SortingOrder == UNSET && (display.Parent != null || display.SlibingIndex != UNSET);
        m_canvas.OwnSorting = !isLeftAlone;
        m_canvas.Order = display.SortingOrder != UNSET ? display.SortingOrder : isLeftAlone ? 0 : USUAL_ORDER;
    }

    /// <summary>The button glows. Where all else has to wait, it lies above the shade, so that it works at the first press.</summary>
    private void PointAt(Button button, bool withBlocker)
    {
        m_pointedAt = button;
        button.Highlightable(highlight: true);
        button.Click += Close;
        if (withBlocker && Lift(button))
            m_bg.Colour = m_bg.Colour.WithAlpha(SHADE_ALPHA);
    }

    private void Free(IReadOnlyList<Button> buttons)
    {
        foreach (var button in buttons.Where(b => b != m_pointedAt && b.Interactable && b.SceneObject.ActiveInScene))
        {
            Lift(button);
            button.Click += Close;
            m_free.Add(button);
        }
    }

    /// <summary>False for what lies on a level of its own already.</summary>
    private bool Lift(Button button)
    {
        var canvas = button.SceneObject.GetOrAdd<Canvas>();
        if (canvas.OwnSorting)
            return false;
        m_lifted.Add(canvas);
        (canvas.OwnSorting, canvas.SortingLayer, canvas.Order) = (true, m_canvas.SortingLayer, m_canvas.Order + 1);
        return true;
    }

    /// <summary>What is no button can't be lifted above the blocker, but it, too, works at the first press. It hears of it before the hint ends.</summary>
    private void HandOn(PointerEvent e)
    {
        if (m_target == null || m_friend.Active || !m_target.Rect.Contains(m_target.FromScreen(e.Position)))
            return;
        Transform? at = m_target;
        while (at != null && !(Pointers.Send(at.SceneObject, PointerKind.Up, e) | Pointers.Send(at.SceneObject, PointerKind.Click, e)))
            at = at.Parent;
        if (at != null)
            Close();
    }

    private void LetGo()
    {
        foreach (var canvas in m_lifted.Where(static c => c != null))
            canvas.OwnSorting = false;
        foreach (var button in m_free.Where(static b => b != null))
            button.Click -= Close;
        m_lifted.Clear();
        m_free.Clear();
        if (m_pointedAt != null)
        {
            m_pointedAt.Highlightable(highlight: false);
            m_pointedAt.Click -= Close;
        }
        m_pointedAt = null;
    }

    private void ShowBackground(bool shown)
    {
        if (m_displayBG == shown)
            return;
        m_displayBG = shown;
        m_bg.Colour = m_bg.Colour.WithAlpha(shown ? BACKGROUND_ALPHA : 0);
        m_popup.SizeDelta = m_popup.SizeDelta with { X = shown ? m_extendedWidth : m_regularWidth };
        m_text.FontSize = shown ? m_extendedFontSize : m_regularFontSize;
    }

    private void Translate()
    {
        m_text.Value = GameSingleton.GetTextOrSelf(m_message);
        Place();
    }

    /// <summary>Puts the bubble beside its target, and on the other side where there is no room.</summary>
    private void Place()
    {
        if (m_target == null)
            return;
        (m_lastTargetPos, m_lastTargetSize) = (m_target.Position, m_target.Rect.Size);
        m_popup.RebuildLayout(); // its height follows the words
        var canvas = ((RectTransform)m_canvas.Transform).Rect;
        var size = m_popup.Rect.Size;
        var place = FindPlace(canvas);
        for (int i = 0; i < MOST_FLIPS; i++)
        {
            var flipped = new Vector2(Flip(m_position.X, place.X, size.X, canvas.Width / 2), Flip(m_position.Y, place.Y, size.Y, canvas.Height / 2));
            if (flipped == m_position)
                break;
            m_position = flipped;
            place = FindPlace(canvas);
        }
        var pivot = Vector2.One - m_position;
        // Along the target's side there is no flipping, but no word may leave the screen.
        var held = new Vector2(Hold(place.X, size.X, pivot.X, canvas.Width / 2), Hold(place.Y, size.Y, pivot.Y, canvas.Height / 2));
        m_popup.Pivot = pivot;
        m_popup.AnchoredPosition = held;
        m_arrow.AnchorMin = m_arrow.AnchorMax = pivot;
        m_arrow.AnchoredPosition = place - held;
        m_arrow.LocalEuler = new(0, 0, Near(pivot.X, 0.5f) ? Near(pivot.Y, 0) ? 0 : 180 : Near(pivot.X, 0) ? 270 : 90);
    }

    /// <summary>The point of the target that the bubble touches, seen from the middle of the canvas.</summary>
    private Vector2 FindPlace(Rect canvas)
    {
        var area = m_target!.Rect;
        var point = m_canvas.Transform.ToLocal(m_target.ToWorld(new(area.Min + area.Size * m_position, 0)));
        return new Vector2(point.X, point.Y) - canvas.Centre + m_offset;
    }

    private static float Flip(float side, float at, float size, float half)
    {
        if (Near(side, 1) && at + size > half)
            return 0;
        return Near(side, 0) && at - size < -half ? 1 : side;
    }

    private static float Hold(float at, float size, float pivot, float half)
    {
        float least = -half + size * pivot, most = half - size * (1 - pivot);
        return Near(pivot, 0.5f) && least < most ? Math.Clamp(at, least, most) : at;
    }

    private static bool Near(float a, float b) => MathF.Abs(a - b) < 1e-4f;
}
