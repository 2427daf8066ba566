using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>
/// Lets the player choose the second target of a card that he has dropped: an arrow leads from his god to what he points at. It takes one
/// choice, and is gone.
/// </summary>
public sealed partial class SecondaryTargetSelector : Component
{
    // The arrow ends at the near edge of a cell.
    private static readonly Vector3 s_edge = new(0, -0.35f, 0);

    [Authored] private SecondaryTargetSelectorRenderer m_renderer;

    private IReadOnlyList<CardTargetLocationPlayable> m_validLocations = [];
    private CardTargetLocationPlayable? m_startLocation, m_currentLocation, m_activationLocation;
    private Vector3 m_startPosition;
    private CardView? m_cardView;
    private bool m_optional, m_activated, m_ended, m_hasLeft;

    public event Action? OnSelect;
    public event Action? OnCancel;

    public static SecondaryTargetSelector? Current { get; private set; }

    private bool IsOnTarget => m_currentLocation != null && m_validLocations.Contains(m_currentLocation);

    /// <summary>The card would be played without a second target. Whoever has just dropped it still points at it, and has chosen nothing.</summary>
    private bool IsForNobody => m_optional && m_hasLeft && m_currentLocation != null && !IsOnTarget && IsFree(ZepMain.Playground!.Board.CurrentPhysicalMouseTarget);

    /// <param name="optional">The card may also be played without.</param>
    /// <param name="position">Where the arrow begins.</param>
    /// <param name="cardView">The card.</param>
    /// <param name="startLocation">Where it was dropped.</param>
    /// <param name="validLocations">What can be chosen.</param>
    public void Begin(bool optional, Vector3 position, CardView cardView, CardTargetLocationPlayable startLocation,
        IEnumerable<CardTargetLocationPlayable> validLocations)
    {
        Current = this;
        (m_optional, m_startPosition, m_cardView, m_startLocation, m_validLocations) = (optional, position, cardView, startLocation, [.. validLocations]);
        m_activated = false;
        var board = ZepMain.Playground!.Board;
        Follow(board.CurrentMouseTarget);
        board.OnMouseTargetChanged += Follow;
        this.AtEnd(() => board.OnMouseTargetChanged -= Follow);
        board.OnMousePhysicalTargetChanged += FollowThing;
        this.AtEnd(() => board.OnMousePhysicalTargetChanged -= FollowThing);
        ShortcutManager.Register(Shortcut.Cancel, OnShortcut, cardView); // above the hand, which still holds it
        this.AtEnd(() => ShortcutManager.Unregister(Shortcut.Cancel, OnShortcut));
    }

    public void Cancel() => End(OnCancel);

    protected override void WhenCreated() => m_renderer.Enabled = false;

    protected override void LateFrame()
    {
        if (m_ended)
            return;
        if (InputUtility.GetSecondaryDown)
            Cancel();
        else if (!m_activated && InputUtility.GetPointerDown)
            Press();
        else if (m_activated && InputUtility.GetPointerUp)
            Release();
    }

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(Current, this))
            Current = null;
    }

    private bool OnShortcut(Shortcut shortcut)
    {
        Cancel();
        return true;
    }

    /// <summary>Who presses somebody means him, even if he can't be chosen. A prism, or another area, only lies there.</summary>
    private static bool IsFree(WithCardTargetLocation? thing) => thing == null || thing.Is(out AoeController? _);

    /// <summary>It is known only after the cell.</summary>
    private void FollowThing(WithCardTargetLocation? thing) => Follow(ZepMain.Playground!.Board.CurrentMouseTarget);

    private void Follow(CardTargetLocation? location)
    {
        m_currentLocation = location is CardTargetLocationPlayable { IsPlayable: true, IsGod: false } playable ? playable : null;
        m_hasLeft |= !Equals(m_currentLocation, m_startLocation);
        m_renderer.Enabled = IsOnTarget || IsForNobody;
        ZepMain.FrontGameUI!.WarnOfNoTarget(IsForNobody);
        if (m_renderer.Enabled)
            m_renderer.Setup(m_startPosition, ZepMain.Playground!.GetWorldPosition(m_currentLocation!.ToProto()) + s_edge);
    }

    private void Press() => (m_activationLocation, m_activated) = (IsOnTarget || IsForNobody ? m_currentLocation : null, true);

    /// <summary>A press and a release at the same place count.</summary>
    private void Release()
    {
        var pressed = m_activationLocation;
        (m_activationLocation, m_activated) = (null, false);
        if (m_currentLocation != null && m_currentLocation.Equals(pressed))
        {
            if (GameSingleton.Instance.OnBeforeSecondaryTargetEnd?.Invoke(m_cardView!, m_startLocation!, pressed) != false)
                End(OnSelect);
        }
        else if (m_currentLocation == null && pressed == null)
        {
            Cancel();
        }
    }

    private void End(Action? tell)
    {
        if (m_ended)
            return;
        m_ended = true;
        Current = null;
        SceneObject.Destroy();
        tell?.Invoke();
    }
}
