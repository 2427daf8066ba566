using System.Collections;
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.Core;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

// What the pointer is over. Most things are found by the cell under it; what has a collider of its own tells of the pointer itself, and
// then stays found until the pointer leaves it.
public sealed partial class Board
{
    private bool m_inputsStarted, m_handlesInputs;
    private Routine m_inputCoroutine;
    private bool m_currentPhysicalMouseTargetLocked, m_currentPhysicalMouseTargetInvalidated;

    // Becomes the current one in the next frame.
    private WithCardTargetLocation? m_nextPhysicalMouseTarget;
    private bool m_nextPhysicalMouseTargetLocked;

    // Where the pointer is while the input is locked.
    private WithCardTargetLocation? m_pendingPhysicalMouseTarget;
    private bool m_pendingPhysicalMouseTargetLocked;

    /// <summary>The place that a card would go to; null off the board.</summary>
    public event Action<CardTargetLocation?>? OnMouseTargetChanged;

    /// <summary>The thing itself: a summon, a relic, a pile.</summary>
    public event Action<WithCardTargetLocation?>? OnMousePhysicalTargetChanged;

    /// <summary>What the pointer finds by its own shape, while a card is carried; it sees the ground through all else. Null for everything.</summary>
    public Func<CardTargetLocation, bool>? IsSolid { get; set; }

    /// <summary>The pointer moved in this frame.</summary>
    public bool MouseIsMoving { get; set; }

    public CardTargetLocation? CurrentMouseTarget { get; private set; }
    public WithCardTargetLocation? CurrentPhysicalMouseTarget { get; private set; }

    /// <summary>Called once the hands are dealt.</summary>
    public void StartInputs()
    {
        m_inputsStarted = true;
        UpdateInputsState();
    }

    /// <summary>Called when somebody locks the board's input or gives it free.</summary>
    public void UpdateInputsState()
    {
        if (!m_inputsStarted)
            return;
        if (ZepMain.DisableBoardInputCount < 1)
            EnableInputs();
        else
            DisableInputs();
    }

    /// <summary>What has a collider of its own tells that the pointer is on it.</summary>
    public void NotifyMouseEnter(WithCardTargetLocation target)
    {
        if (IsSolid?.Invoke(target.GetCardTargetLocation()) == false)
            return;
        if (!m_handlesInputs)
            (m_pendingPhysicalMouseTarget, m_pendingPhysicalMouseTargetLocked) = (target, true);
        else if (ReferenceEquals(target, CurrentPhysicalMouseTarget))
            m_currentPhysicalMouseTargetInvalidated = false;
        else
            (m_nextPhysicalMouseTarget, m_nextPhysicalMouseTargetLocked) = (target, true);
    }

    public void NotifyMouseExit(WithCardTargetLocation target)
    {
        if (m_handlesInputs && ReferenceEquals(target, CurrentPhysicalMouseTarget))
            m_currentPhysicalMouseTargetInvalidated = true;
        else if (m_handlesInputs && ReferenceEquals(target, m_nextPhysicalMouseTarget))
            m_nextPhysicalMouseTarget = null;
        else if (!m_handlesInputs && ReferenceEquals(target, m_pendingPhysicalMouseTarget))
            m_pendingPhysicalMouseTarget = null;
    }

    /// <summary>A thing is leaving the board.</summary>
    public void NotifyWithCardTargetLocationRemoved(WithCardTargetLocation target) => NotifyMouseExit(target);

    /// <summary>Where a card goes when it is let go now; null for nowhere.</summary>
    public CardTargetLocation? GetMouseTargetForCard(CardData card)
        => CurrentMouseTarget is { IsCell: true } && card.CastTarget == CastTarget.AlliedGod ? new CardTargetGod(FightSide.Allied) : CurrentMouseTarget;

    private void EnableInputs()
    {
        if (!m_handlesInputs && m_pendingPhysicalMouseTarget != null)
        {
            (m_nextPhysicalMouseTarget, m_nextPhysicalMouseTargetLocked) = (m_pendingPhysicalMouseTarget, m_pendingPhysicalMouseTargetLocked);
            m_pendingPhysicalMouseTarget = null;
        }
        m_handlesInputs = true;
        // Looks at once where the pointer is now: it may have left what it was on before.
        if (!m_inputCoroutine.Running)
            m_inputCoroutine = Run(FollowPointer());
    }

    private void DisableInputs()
    {
        m_inputCoroutine.Stop();
        m_inputCoroutine = default;
        if (!m_handlesInputs)
            return;
        (m_pendingPhysicalMouseTarget, m_pendingPhysicalMouseTargetLocked) = m_currentPhysicalMouseTargetInvalidated
            ? (m_nextPhysicalMouseTarget, m_nextPhysicalMouseTargetLocked)
            : (CurrentPhysicalMouseTarget, m_currentPhysicalMouseTargetLocked);
        SetCurrentMouseTarget(null);
        SetCurrentPhysicalMouseTarget(null, false);
        m_nextPhysicalMouseTarget = null;
        m_handlesInputs = false;
    }

    private void SetCurrentMouseTarget(CardTargetLocation? value)
    {
        CurrentMouseTarget = value;
        OnMouseTargetChanged?.Invoke(value);
    }

    private void SetCurrentPhysicalMouseTarget(WithCardTargetLocation? target, bool locked)
    {
        (CurrentPhysicalMouseTarget, m_currentPhysicalMouseTargetLocked, m_currentPhysicalMouseTargetInvalidated) = (target, locked, false);
        OnMousePhysicalTargetChanged?.Invoke(target);
    }

    private IEnumerator FollowPointer()
    {
        // The first frame counts as a move.
        var last = new Vector2(float.MaxValue);
        while (true)
        {
            // A mouse may rest where something has left, or arrives.
            bool hasChanged = m_currentPhysicalMouseTargetInvalidated || (Pointers.MouseInUse && CurrentPhysicalMouseTarget == null
                && CurrentMouseTarget is CardTargetCell target && FindIn(target.Coords) != null);
            TakeTurnOfTargets();
            // A finger moves the target as long as it is down, a mouse without a button.
            var pointer = InputUtility.PointerPosition;
            MouseIsMoving = Pointers.MouseInUse ? last != pointer : InputUtility.IsPointerDown;
            // Whoever fails to listen must not stop the pointer for all others.
            if ((MouseIsMoving || hasChanged) && !m_currentPhysicalMouseTargetLocked)
                Errors.Catch(nameof(Board), () => FindTarget(pointer));
            last = pointer;
            yield return null;
        }
    }

    private void TakeTurnOfTargets()
    {
        if (m_nextPhysicalMouseTarget is { } next)
        {
            m_nextPhysicalMouseTarget = null;
            bool isLifted = !Pointers.MouseInUse && InputUtility.GetPointerUp;
            SetCurrentMouseTarget(isLifted ? null : next.GetCardTargetLocation());
            SetCurrentPhysicalMouseTarget(isLifted ? null : next, !isLifted && m_nextPhysicalMouseTargetLocked);
        }
        else if (m_currentPhysicalMouseTargetInvalidated)
        {
            SetCurrentPhysicalMouseTarget(null, false);
        }
    }

    private void FindTarget(Vector2 pointer)
    {
        var camera = GameSingleton.Instance.CameraBoard;
        if (camera == null)
            return;
        var found = FindFigure(camera.ScreenToWorld(new(pointer, 0)));
        CardTargetLocation? location = found == null ? null : found.GetCardTargetLocation();
        // A card goes to the cell, whoever's head is before it.
        if (IsoWorld.ActiveCollider.Raycast(camera.ScreenRay(pointer), out var hit))
        {
            var iso = IsoWorld.WorldPositionToIso(hit);
            var coords = new Coords((int)iso.X, (int)iso.Y);
            location = new CardTargetCell(coords);
            if (found == null)
                found = FindIn(coords);
        }
        if (!Equals(location, CurrentMouseTarget))
            SetCurrentMouseTarget(location);
        if (!ReferenceEquals(found, CurrentPhysicalMouseTarget))
            SetCurrentPhysicalMouseTarget(found, false);
    }

    /// <summary>What stands in the cell, a summon before an area.</summary>
    private BoardObject? FindIn(Coords coords)
    {
        if (coords.x is 0 or BoardHelper.COLUMNS - 1)
            return m_ovrins.Find(o => o.Coords == coords);
        var summon = m_summons.Find(s => s.Coords == coords);
        return summon != null ? summon : m_aoes.Find(a => a.Coords == coords);
    }

    /// <summary>The nearest figure whose picture lies under the pointer. Heads cover the cells behind them, and one points at heads.</summary>
    private BoardObject? FindFigure(Vector3 at)
    {
        BoardObject? nearest = null;
        foreach (var figure in m_summons.Concat<BoardObject>(m_ovrins))
        {
            if ((nearest == null || figure.Position.Y < nearest.Position.Y) && figure.Covers(at))
                nearest = figure;
        }
        return nearest;
    }
}
