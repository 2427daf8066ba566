using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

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

    /// <summary>Where the carried card could go, so that the pointer sees through all else; null without one.</summary>
    public Func<CardTargetLocation, bool>? Accepts { get; set; }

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
        if (Accepts?.Invoke(target.GetCardTargetLocation()) == false)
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

    /// <summary>Looks where the pointer is now. Where frames are long, it has come far since the last look.</summary>
    /// <param name="at">Where on the screen; the pointer may have gone on.</param>
    public void LookNow(Vector2 at)
    {
        if (!m_handlesInputs)
            return;
        TakeTurnOfTargets(isLifted: false);
        if (!m_currentPhysicalMouseTargetLocked || at != InputUtility.PointerPosition)
            Errors.Catch(nameof(Board), () => FindTarget(at));
    }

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
            TakeTurnOfTargets(!Pointers.MouseInUse && InputUtility.GetPointerUp);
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

    private void TakeTurnOfTargets(bool isLifted)
    {
        if (m_nextPhysicalMouseTarget is { } next)
        {
            m_nextPhysicalMouseTarget = null;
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
        var at = camera.ScreenToWorld(new(pointer, 0));
        // Who asks what a sign means points at the sign, which hangs beside its creature; a card is meant for bodies.
        BoardObject? found = Accepts == null ? m_summons.Find(s => s.Capacities.Covers(at)) : null;
        if (found == null)
            found = FindFigures(at, wholly: false).FirstOrDefault();
        CardTargetCell? ground = null;
        if (IsoWorld.ActiveCollider.Raycast(camera.ScreenRay(pointer), out var hit))
        {
            var iso = IsoWorld.WorldPositionToIso(hit);
            ground = new(new((int)iso.X, (int)iso.Y));
        }
        var location = Accepts != null ? FindAim(at, ground, Accepts) : ground;
        location ??= found == null ? null : found.GetCardTargetLocation();
        if (found == null && ground != null)
            found = FindIn(ground.Coords);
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

    /// <summary>
    /// Where a carried card would go. Whoever means a figure points at its body or its numbers, not at its feet; but a body before a free cell
    /// that the card can go to doesn't keep it from there.
    /// </summary>
    private CardTargetLocation? FindAim(Vector3 at, CardTargetCell? ground, Func<CardTargetLocation, bool> isTarget)
    {
        bool isGround = ground != null && isTarget(ground);
        if (isGround && !m_summons.Concat<BoardObject>(m_ovrins).Any(f => f.Coords == ground!.Coords))
            return ground;
        // Somebody thin is hit beside his body, too.
        var aim = FindFigures(at, wholly: false).Concat(FindFigures(at, wholly: true)).Select(static f => f.GetCardTargetLocation()).FirstOrDefault(isTarget);
        return aim ?? ground;
    }

    /// <summary>Whose numbers lie under the pointer, and then whose pictures do, the nearest first. Heads cover the cells behind them, and one points at heads.</summary>
    private IEnumerable<BoardObject> FindFigures(Vector3 at, bool wholly)
        => m_summons.Concat<BoardObject>(m_ovrins).Select(f => (Figure: f, IsNumber: f.HasNumberAt(at))).Where(f => f.IsNumber || f.Figure.Covers(at, wholly))
            .OrderBy(static f => f.IsNumber ? 0 : 1).ThenBy(static f => f.Figure.Position.Y).Select(static f => f.Figure);
}
