using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>
/// Lets cards fly: from the piles to the hands, from the hands to the board, to the graveyards. A card's ways follow one another; those
/// of different cards run side by side.
/// </summary>
public sealed partial class CardAnimationController : Component
{
    // From one shown card to the next, at their full size.
    private const float SHOWN_WIDTH = 506;

    private readonly Dictionary<CardKeyLocation, Transform> m_referenceLocation = [];
    private readonly HashSet<CardInstanceId> m_currentlyAnimated = [];
    private readonly Dictionary<(CardKeyLocation Start, CardKeyLocation End), List<Func<CardView, IEnumerator?>>> m_events = [];
    private readonly Dictionary<ListenerKey, List<Func<CardView, IEnumerator?>>> m_movementListeners = [];

    [Authored] private CardAnimationAudio? m_cardAudio;

    private HandView? m_playerHand, m_opponentHand;

    /// <summary>A step of a way between two places, on one occasion.</summary>
    private readonly record struct ListenerKey(CardLocation From, CardLocation To, int StepIndex, string Context);

    /// <summary>All lies in the space of the screen around the board, but for what lies in a hand.</summary>
    private Transform Root => Transform.Parent!;

    /// <summary>Lets a card go, and returns at once.</summary>
    public void StartMoveCard(CardAnimationParameter parameters) => Run(Routine.Safe(Move(parameters)));

    /// <summary>The same, until it has arrived.</summary>
    public IEnumerator ExecuteMoveCard(CardAnimationParameter parameters)
    {
        yield return Run(Routine.Safe(Move(parameters)));
    }

    /// <summary>Lets several go at once, and ends after the longest way.</summary>
    public IEnumerator ExecuteMoveCards(IReadOnlyList<CardAnimationParameter> parameters)
    {
        float longest = 0;
        foreach (var one in parameters)
        {
            StartMoveCard(one);
            if (one.DoAnimation)
                longest = Math.Max(longest, one.Movement!.MovementDuration);
        }
        if (longest > 0)
            yield return Waitable.Seconds(longest);
    }

    /// <summary>The step waits for the routine that is returned.</summary>
    public void AddListener(CardLocation from, CardLocation to, int stepIndex, Func<CardView, IEnumerator?> action, string context)
        => ListOf(m_movementListeners, new(from, to, stepIndex, context)).Add(action);

    /// <summary>Removes all that listen to the step: who does so from within may not know his own action any more.</summary>
    public void RemoveListener(CardLocation from, CardLocation to, int stepIndex, Func<CardView, IEnumerator?>? action, string context)
        => m_movementListeners.Remove(new(from, to, stepIndex, context));

    public void AddEventAtEndOfStep(CardKeyLocation startStep, CardKeyLocation endStep, Func<CardView, IEnumerator?> f)
        => ListOf(m_events, (startStep, endStep)).Add(f);

    public void RemoveEventAtEndOfStep(CardKeyLocation startStep, CardKeyLocation endStep, Func<CardView, IEnumerator?> f)
        => m_events.GetValueOrDefault((startStep, endStep))?.Remove(f);

    /// <summary>The middle of the screen for a place that isn't marked.</summary>
    public Transform GetReferenceLocation(CardKeyLocation location)
        => m_referenceLocation.TryGetValue(location, out var found) ? found : m_referenceLocation[CardKeyLocation.ScreenCenter];

    public int GetLayer(CardKeyLocation location) => m_referenceLocation.TryGetValue(location, out var found) ? found.SceneObject.Layer : SceneObject.Layer;

    public Transform CopyTransformInParent(CardKeyLocation location, Transform parent)
        => GetReferenceLocation(location).SceneObject.Copy(parent, keepWorld: true).Transform;

    protected override void WhenEnabled()
    {
        m_referenceLocation.Clear();
        var marks = new List<CardKeyLocationBehaviour>();
        Root.SceneObject.AllBelow(marks);
        foreach (var mark in marks)
            m_referenceLocation.Add(mark.Key, mark.Transform);
    }

    private static List<V> ListOf<K, V>(Dictionary<K, List<V>> lists, K key) where K : notnull
    {
        if (!lists.TryGetValue(key, out var list))
            lists.Add(key, list = []);
        return list;
    }

    private HandView? HandOf(CardLocation location) => location switch
    {
        CardLocation.OwnHand => PlayerHand,
        CardLocation.OpponentHand => OpponentHand,
        _ => null,
    };

    private HandView? HandOf(CardKeyLocation location) => location switch
    {
        CardKeyLocation.OwnHand => PlayerHand,
        CardKeyLocation.OpponentHand => OpponentHand,
        _ => null,
    };

    private HandView PlayerHand => m_playerHand == null ? m_playerHand = Screen.PlayerHandView : m_playerHand;
    private HandView OpponentHand => m_opponentHand == null ? m_opponentHand = Screen.OpponentHandView : m_opponentHand;
    private FrontGameUI Screen => SceneObject.Above<FrontGameUI>(inactive: true)!;

    private IEnumerator Move(CardAnimationParameter way)
    {
        var id = way.Card.CardInstanceId;
        while (!m_currentlyAnimated.Add(id))
            yield return null;
        bool isDone = false;
        try
        {
            Begin(way);
            if (way.DoAnimation)
                yield return Fly(way);
            if (way.Card != null && Finish(way) && !way.DoAnimation)
                Place(way);
            isDone = true;
        }
        finally
        {
            // Whatever happened on the way, the card's next one can begin.
            m_currentlyAnimated.Remove(id);
            if (!isDone && way.Card != null)
                SetFlying(way.Card, false);
        }
    }

    /// <summary>While it flies the pointer passes through it: the player may be taking up what lies below.</summary>
    private static void SetFlying(CardView card, bool value)
    {
        card.IsInMovementAnimation = value;
        card.EnableCollider(!value);
    }

    private void Begin(CardAnimationParameter way)
    {
        SetFlying(way.Card, true);
        way.Card.IsSmall = way.Card.IsShort = false; // it is shown large on the way
        if (HandOf(way.End).Is(out HandView? hand))
            hand.PrepareForNewCardAdded(way.Card);
    }

    /// <summary>Hands the card over to the hand that it came to; anywhere else its view isn't needed any more.</summary>
    private bool Finish(CardAnimationParameter way)
    {
        SetFlying(way.Card, false);
        if (HandOf(way.Start).Is(out HandView? from) && from.Contains(way.Card.CardInstanceId))
            from.RemoveCard(way.Card.CardInstanceId);
        if (HandOf(way.End).Is(out HandView? to))
        {
            to.AddCard(way.Card);
            return true;
        }
        way.Card.SceneObject.Destroy();
        return false;
    }

    /// <summary>Puts a card that didn't fly where it would have come to.</summary>
    private void Place(CardAnimationParameter way)
    {
        way.Card.SceneObject.Active = true;
        if (way.Movement == null)
            return;
        if (way.Movement.StepCount == 0)
        {
            EngineLog.Warning($"card animation movement without step: {way.Movement.Name}");
            return;
        }
        var last = way.Movement.GetMove(way.Movement.StepCount - 1);
        Translate(way, last).ApplyTo(way.Card.Transform, 1, way.Card.SetAlpha);
        AttachToParent(way.Card, last.End);
    }

    private IEnumerator Fly(CardAnimationParameter way)
    {
        way.Card.SceneObject.Active = true;
        way.Card.LoadFace();
        float carry = 0;
        int count = way.Movement!.StepCount;
        for (int i = 0; i < count; i++)
        {
            way.TellStep(i);
            var move = way.Movement.GetMove(i);
            var step = Translate(way, move);
            AttachToParent(way.Card!, move.Start);
            if (i == 0)
            {
                step.ApplyTo(way.Card!.Transform, 0, way.Card.SetAlpha);
                PlaySound(way.Start, isIn: false);
            }
            if (i == count - 1)
                PlaySound(way.End, isIn: true);
            yield return TellListeners(new(way.Key.From, way.Key.To, i, way.AnimSuffix), way.Card!);

            if (step.Duration <= 0)
                step.ApplyTo(way.Card!.Transform, 1, way.Card.SetAlpha);
            // What a frame is too long for one step belongs to the next.
            for (float t = 0; step.Duration > 0 && t < 1;)
            {
                carry += Clock.Delta;
                t = carry / step.Duration;
                if (way.Card == null && !TakeReplacement(way))
                    yield break;
                step.ApplyTo(way.Card!.Transform, Math.Clamp(t, 0, 1), way.Card.SetAlpha);
                yield return null;
            }
            if (step.Duration > 0)
                carry -= step.Duration;
            if (way.Card == null && !TakeReplacement(way))
                yield break;
            if (move.Start != move.End)
                AttachToParent(way.Card!, move.End);
            foreach (var then in m_events.GetValueOrDefault((move.Start, move.End))?.ToArray() ?? [])
                yield return then(way.Card!);
        }
    }

    /// <summary>A hidden card that is revealed on its way gets another view.</summary>
    private bool TakeReplacement(CardAnimationParameter way)
    {
        var found = OpponentHand.GetCardView(way.Card.CardInstance!.Id);
        if (found != null)
            way.Card = found;
        return found != null;
    }

    private void PlaySound(CardLocation location, bool isIn)
    {
        if (m_cardAudio != null)
            m_cardAudio.PlaySound(location, isIn);
    }

    private IEnumerator TellListeners(ListenerKey key, CardView card)
    {
        if (!m_movementListeners.TryGetValue(key, out var listeners))
            yield break;
        var running = new List<Routine>();
        foreach (var listener in listeners.ToArray())
        {
            if (listener(card) is { } steps)
                running.Add(Run(Routine.Safe(steps)));
        }
        foreach (var routine in running)
            yield return routine;
    }

    private MovementStep Translate(CardAnimationParameter way, CardAnimationMovement.Move move)
    {
        var parent = FindTransformParent(move.Start);
        return move.Step.CreateTranslated(PlaceOf(way, move.Start, parent), PlaceOf(way, move.End, parent));
    }

    private Transform FindTransformParent(CardKeyLocation location) => HandOf(location).Is(out HandView? hand) ? hand.Transform : Root;

    /// <summary>A place as it is seen from another.</summary>
    private PosRotScale PlaceOf(CardAnimationParameter way, CardKeyLocation location, Transform parent)
    {
        var source = FindTransformParent(location);
        var place = HandOf(location).Is(out HandView? hand) ? hand.GetNextTransform(way.Card) : PlaceOfMark(way, location);
        if (ReferenceEquals(source, parent))
            return place;
        return new(parent.ToLocal(source.ToWorld(place.Position)), source.Rotation * place.Rotation * Quaternion.Inverse(parent.Rotation),
            source.WorldScale * place.Scale / parent.WorldScale);
    }

    private PosRotScale PlaceOfMark(CardAnimationParameter way, CardKeyLocation location)
    {
        var mark = GetReferenceLocation(location);
        var (position, scale) = (mark.LocalPosition, mark.LocalScale);
        if (location == CardKeyLocation.Playground && PlaceOnBoard(way.PlaygroundCardTargetLocation) is { } target)
            position = Root.ToLocal(target) with { Z = position.Z };
        // Cards that are shown together lie side by side.
        if (location is CardKeyLocation.OwnShow or CardKeyLocation.OpponentShow)
            position.X += way.PlaceInGroup * SHOWN_WIDTH * scale.X;
        var camera = GameSingleton.Instance.CameraBoard;
        if (camera != null && location is CardKeyLocation.OwnGraveyard or CardKeyLocation.OwnPile or CardKeyLocation.OpponentGraveyard or CardKeyLocation.OpponentPile)
        {
            // Piles stand in the world, which the camera may look at from nearer.
            float zoom = ViewEdge.SizeOf(camera!) / camera!.Size;
            (position, scale) = (position * zoom, scale * zoom);
        }
        return new(position, mark.LocalRotation, scale);
    }

    private Vector3? PlaceOnBoard(CardTargetLocation? target)
    {
        if (target is CardTargetCell cell)
            return IsoWorld.IsoToWorld(new(cell.Coords.x, cell.Coords.y, 0));
        return target is CardTargetGod god ? Screen.GetGodPosition(god.IsMyAvatar ? FightSide.Allied : FightSide.Opponent) : null;
    }

    private void AttachToParent(CardView card, CardKeyLocation location)
    {
        if (card == null)
            return;
        var parent = FindTransformParent(location);
        if (!ReferenceEquals(card.Transform.Parent, parent))
        {
            card.Transform.SetParent(parent, keepWorld: true);
            card.SceneObject.SetLayerRecursively(GetLayer(location));
            if (HandOf(location).Is(out HandView? hand) && !hand.HandViewLayout.IsLeftToRight)
                card.Transform.Index = 0;
        }
        SetSortingLayer(card, location);
    }

    private static void SetSortingLayer(CardView card, CardKeyLocation location)
    {
        var looks = ZepMain.MatchPrefabsFactory;
        int layer = looks == null ? 0 : location switch
        {
            CardKeyLocation.OwnGraveyard or CardKeyLocation.OwnPile => looks.PlayerSortingLayerId,
            CardKeyLocation.OpponentGraveyard or CardKeyLocation.OpponentPile => looks.OpponentSortingLayerId,
            CardKeyLocation.Playground => looks.DefaultSortingLayerId,
            _ => 0,
        };
        if (layer == 0)
            card.RestoreSortingLayer();
        else
            card.OverrideSortingLayer(layer);
    }
}
