/*
 * Effects that play by themselves once their object starts or is enabled: a rolling die, a copy
 * that hops to a place, a copy that glides to one, and a trap that snaps at random. The die and
 * the hop can both read a TmbFxDiceValueHolder, the first for the side thrown, the second for
 * where to land. The hop moves in its frame method, while the glide and the trap run as
 * coroutines. Templates are optional in all of them, and a missing one leaves out what it would
 * have made.
 */
namespace Corvane.ZEP.Fights.Effects;

/// <summary>A die that rolls and shows the side that was thrown. The events of its animation make the effects.</summary>
public sealed partial class TmbFxDiceBehaviour : Component
{
    /// <summary>
    /// The position in this list is the number given to the animator as FxID, so a new entry
    /// belongs at the end; one put in between would shift those after it.
    /// </summary>
    public enum fxID { Craps, DeChateaux, DeTumbrix, DePipe, DeRebondissant, DeSix }

    public enum rollType { Precise, Random }

    [Authored] private TmbFxDiceValueHolder? m_diceValueHolder;

    /// <summary>Turned so that the right side lies up.</summary>
    [Authored] private Transform? m_dice;
    [Authored] private fxID m_fxID;
    [Authored] private rollType m_rollType;
    [Authored] private SceneObject? m_instanciateOnRollPrefab;
    [Authored] private Vector3 m_instanciateOnRollOffset;

    /// <summary>One for each side.</summary>
    [Authored] private List<SceneObject?> m_instanciateOnValidatePrefab = [];
    [Authored] private bool m_parentInstance = true;
    [Authored] private Vector3 m_instanciateOnValidateOffset;

    [Callable] public void InstanciateRollPrefab() => Make(m_instanciateOnRollPrefab, m_instanciateOnRollOffset);

    [Callable]
    public void InstanciateValidatePrefab()
    {
        // Sides count from 1 and the list from 0: a 6 takes entry 5. Without a holder, or with a
        // side beyond the list, nothing is made.
        int side = m_diceValueHolder == null ? 0 : m_diceValueHolder.DiceValue;
        if (side > 0 && side <= m_instanciateOnValidatePrefab.Count)
            Make(m_instanciateOnValidatePrefab[side - 1], m_instanciateOnValidateOffset);
    }

    protected override void WhenStarted()
    {
        if (m_diceValueHolder == null)
        {
            EngineLog.Info("[TmbFxDiceBehaviour] : No TmbFxDiceValueHolder Found in Parents");
            return;
        }
        // Turned before the animation starts, so that the roll ends on the side already chosen.
        if (m_dice != null)
            m_dice.LocalEuler = FaceOf(m_diceValueHolder.DiceValue);
        var animator = Get<Animator>();
        if (animator == null)
            return;
        animator.Set("FxID", (int)m_fxID);
        animator.Play(m_rollType == rollType.Precise ? "FX_Tmb_RollPrecise" : "FX_Tmb_RollRandom");
    }

    /// <summary>
    /// The turn in degrees for each side. 1 needs none and shares the default with values outside 2
    /// to 6.
    /// </summary>
    private static Vector3 FaceOf(int value) => value switch
    {
        2 => new(0, 90, 0),
        3 => new(0, 180, 0),
        4 => new(0, 270, 0),
        5 => new(-90, 0, 0),
        6 => new(90, 0, 0),
        _ => default,
    };

    private void Make(SceneObject? template, Vector3 offset)
    {
        if (template == null)
            return;
        // As a child the copy goes along with the die and vanishes with it; otherwise it is put
        // beside the die. The offset is in world axes and does not turn with the die.
        var made = template.Copy(m_parentInstance ? Transform : Transform.Parent).Transform;
        (made.Position, made.Rotation) = (Transform.Position + offset, Transform.Rotation);
    }
}

/// <summary>Lets a copy of a template hop to a place, and leaves something there.</summary>
public sealed partial class TmbFXBounceToTarget : Component
{
    [Authored] private SceneObject? m_instancePrefab;
    [Authored] private bool m_getDestinationFromDiceValueHolder;
    [Authored] private Vector3 m_targetPosition;
    [Authored] private Curve m_heightOverTime = new(new CurveKey(0, 0));
    [Authored] private float m_speed = 1;
    [Authored] private Curve m_evolutionOverTime = new(new(0, 0), new(1, 1));
    [Authored] private SceneObject? m_instanciatePrefabAtDestination;

    private Vector3 m_start, m_end;
    private double m_startTime;
    private SceneObject? m_hopping;

    protected override void WhenStarted()
    {
        (m_start, m_end, m_startTime) = (Transform.Position, m_targetPosition, Clock.Now);
        if (m_instancePrefab == null)
            return;
        m_hopping = m_instancePrefab.Copy(Transform);
        (m_hopping.Transform.Position, m_hopping.Transform.Rotation) = (m_start, Quaternion.Identity);
        if (m_getDestinationFromDiceValueHolder && SceneObject.Above<TmbFxDiceValueHolder>() is var die && die != null)
            m_end = die.TargetPosition;
    }

    protected override void EachFrame()
    {
        if (m_hopping == null)
            return;
        // Both curves are read at the time since the start multiplied by the speed. With the
        // default evolution and a speed of 2, the copy arrives after half a second. The evolution
        // curve has to reach 1, since that is what ends the hop.
        float time = m_speed * (float)(Clock.Now - m_startTime), done = m_evolutionOverTime.At(time);
        m_hopping.Transform.Position = Vector3.Lerp(m_start, m_end, Math.Clamp(done, 0, 1)) + m_hopping.Transform.Up * m_heightOverTime.At(time);
        if (done < 1)
            return;
        if (m_instanciatePrefabAtDestination != null)
            m_instanciatePrefabAtDestination.Copy().Transform.Position = m_end;
        // Clearing the field stops the frame method from here on, so the arrival happens only
        // once.
        m_hopping.Destroy();
        m_hopping = null;
    }
}

/// <summary>Sends a copy of a template to a place, and makes another one there. Disabling it takes all of them away.</summary>
public sealed partial class TckoFXTranslateInstanceToTarget : Component
{
    [Authored] private SceneObject? m_instancePrefab;
    [Authored] private float m_startDelay;

    /// <summary>The target counts from where the effect is.</summary>
    [Authored] private bool m_targetInLocalSpace;
    [Authored] private float m_translationDuration = 1;

    /// <summary>Of the particles of the copy, in degrees.</summary>
    [Authored] private Vector3 m_spawnRotation;
    [Authored] private Vector3 m_spawnScale = Vector3.One;
    [Authored] private SceneObject? m_instanciatePrefabAtDestination;
    [Authored] private float m_prefabAtDestinationDelay;

    // What is made is moved here.
    private SceneObject? m_root;

    /// <summary>
    /// Read again in each frame of the flight, so it may change on the way; the turn of the
    /// particles is worked out only once, when the copy is made.
    /// </summary>
    [Authored] public Vector3 TargetPosition { get; set; }

    protected override void WhenEnabled() => Run(Travel());

    protected override void WhenDisabled()
    {
        if (m_root != null)
            m_root.Destroy();
        m_root = null;
    }

    private IEnumerator Travel()
    {
        if (m_instancePrefab == null)
            yield break;
        // Taken before the delay: the flight begins where the effect was when enabled, even if it
        // has moved since.
        var start = Transform.Position;
        yield return Waitable.Seconds(m_startDelay);
        m_root = new("Instance_Root");
        m_root.Transform.SetParent(Transform, keepWorld: false);
        Make(m_instancePrefab, m_spawnScale, isOriented: true);
        // Time runs from 0 to 1 over the duration: after half a second of 2, a quarter of the way
        // is done. The check for the end comes after the move, so the last step lands exactly on
        // the target.
        for (float time = 0; m_root != null; time += Clock.Delta / m_translationDuration)
        {
            var end = m_targetInLocalSpace ? TargetPosition + Transform.Position : TargetPosition;
            m_root.Transform.Position = Vector3.Lerp(start, end, Math.Clamp(time, 0, 1));
            if (time >= 1)
                break;
            yield return null;
        }
        if (m_instanciatePrefabAtDestination == null)
            yield break;
        yield return Waitable.Seconds(m_prefabAtDestinationDelay);
        // Made under the same root, which now stands at the target. The first copy stays there too
        // until the effect is disabled.
        Make(m_instanciatePrefabAtDestination, Vector3.One, isOriented: false);
    }

    private void Make(SceneObject template, Vector3 scale, bool isOriented)
    {
        var made = template.Copy(m_root!.Transform);
        (made.Transform.LocalPosition, made.Transform.LocalScale) = (default, scale);
        var particles = made.Get<Particles>();
        if (isOriented && particles != null)
            particles.StartTurn = m_spawnRotation + new Vector3(0, 0, Heading());
    }

    /// <summary>In degrees; a picture that points upwards then points to the target.</summary>
    private float Heading()
    {
        var camera = Camera.Main;
        var way = TargetPosition - Transform.Position;
        // A way of no length has no direction, and normalizing it would give NaN.
        if (camera == null || way == Vector3.Zero)
            return 0;
        float across = Vector3.Cross(Vector3.Normalize(way), camera.Transform.Forward).X;
        bool isLeft = Transform.Position.X < TargetPosition.X;
        // For a camera that looks along z, across is the upward part of the way. The arc cosine
        // covers only half a turn, hence a case for each side. A target to the right gives 90 - 90
        // = 0, one up and to the right at 45 degrees gives 135 - 90 = 45, one to the left 90 - 270
        // = -180. The clamp keeps rounding errors from making NaN.
        return MathF.Acos(Math.Clamp(isLeft ? -across : across, -1, 1)) * 180 / MathF.PI - (isLeft ? 90 : 270);
    }
}

/// <summary>A trap that snaps at nothing now and then.</summary>
public sealed partial class SkarnTrapFX : Component
{
    [Authored] private Animator m_animator;

    /// <summary>How likely, every two seconds.</summary>
    [Authored] private float m_randomMotionFrequency;

    protected override void WhenStarted() => Run(Clap());

    private IEnumerator Clap()
    {
        while (true)
        {
            float drawn = Chance.Value;
            yield return Waitable.Seconds(2);
            // At a frequency of 0.25 a draw of 0.2 snaps and one of 0.3 waits for the next round,
            // which makes about one snap in 8 seconds.
            if (drawn > m_randomMotionFrequency)
                continue;
            m_animator.Trigger("clap");
            yield return null;
        }
    }
}
