/*
 * Draws lightning in two ways. LightningGenerator builds one strip of triangles when it starts,
 * then only refills its points and picture coordinates until the master particles end.
 * TmbFXLightningToTarget lays out a straight way of points at its enabling and leads the head of a
 * trail along it, pushing each coming point aside just before the head sets out for it. It can
 * throw smaller bolts, which are objects with the same component, filled in while inactive because
 * the enabling is what begins a bolt. TmbFXLightningLauncher uses the same fact to delay all bolts
 * that it finds.
 */
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Effects;

/// <summary>A bolt from the upper edge of the picture down to its object, jagged anew every few frames as long as its master plays.</summary>
public sealed partial class LightningGenerator : Component, IAutomaticDestroyable
{
    private static readonly int s_offset = Shader.OffsetId("_MainTex");

    [Authored] private Particles? m_master;
    [Authored] private Material? m_material;

    /// <summary>How high the picture is once, in the scene.</summary>
    [Authored] private float m_textureTilingFactor = 2.5f;

    /// <summary>Shows one half of the picture or the other.</summary>
    [Authored] private bool m_animateTexture;

    /// <summary>How often the bolt is halved.</summary>
    [Authored] private int m_divisions = 1;

    // The least and the most; the last two in parts of the height.
    [Authored] private Vector2 m_thickness = Vector2.One, m_horizontalAmplitude = Vector2.One, m_verticalAmplitude = Vector2.One;
    [Authored] private int m_updateEveryFrame = 1;

    private Mesh? m_mesh;
    private MeshRenderer? m_renderer;
    /// <summary>
    /// Two for each point of the bolt, left then right, from the top down. Place fills them, and
    /// both arrays keep the length they get at the start.
    /// </summary>
    private Vector3[] m_vertices = [];
    private Vector2[] m_uv = [];
    private float m_height;

    /// <summary>
    /// Flicker switches the object off when the master has ended, and that is what counts as the
    /// end here.
    /// </summary>
    public bool IsAlive() => SceneObject.Active;

    protected override void WhenStarted()
    {
        m_renderer = Get<MeshRenderer>();
        if (m_renderer == null)
        {
            m_renderer = SceneObject.Add<MeshRenderer>();
            m_renderer.Shared = m_material;
        }
        // Three divisions make 8 segments, so 9 points, 18 vertices and 48 indices.
        int segments = 1 << m_divisions;
        (m_vertices, m_uv) = (new Vector3[2 * segments + 2], new Vector2[2 * segments + 2]);
        m_mesh = new() { Name = "LightningGenerator_mesh" };
        // The positions are still empty, but the vertices must exist before indices can point at
        // them. GenerateMesh puts in the real ones.
        m_mesh.SetPositions(m_vertices);
        // Two triangles a segment that share an edge: for k = 0 they are 0, 1, 2 and 2, 1, 3.
        m_mesh.SetIndices([.. Enumerable.Range(0, segments).SelectMany(k => new[] { 2 * k, 2 * k + 1, 2 * k + 2, 2 * k + 2, 2 * k + 1, 2 * k + 3 })]);
        m_renderer.Mesh = m_mesh;
        GenerateMesh();
        Run(Flicker());
    }

    /// <summary>
    /// The mesh was made by this component and has no other owner, so it goes with it.
    /// </summary>
    protected override void WhenDestroyed() => m_mesh.Free();

    private IEnumerator Flicker()
    {
        // Without a master the bolt flickers until the object is switched off or destroyed.
        while (m_master == null || m_master.Playing)
        {
            GenerateMesh();
            // At least one frame must be waited for; with 0 the outer loop would go round without
            // end inside a single frame.
            for (int frame = Math.Max(m_updateEveryFrame, 1); frame > 0; frame--)
                yield return null;
        }
        SceneObject.Active = false;
    }

    private void GenerateMesh()
    {
        // For a camera centred at height 0: with a size of 5 and the object at -2 the bolt is 7
        // high.
        m_height = (Camera.Main == null ? 0 : Camera.Main.Size) - Transform.Position.Y;
        int segments = 1 << m_divisions;
        for (int point = 0; point <= segments; point++)
        {
            // The upper end is only jagged sideways, the lower one half as much.
            var jag = point == 0 ? new(1, 0) : point == segments ? new(0.5f, 1) : Vector2.One;
            // Heights count from the object upwards. For a height of 7 and 4 segments, point 1
            // lies at 5.25 and point 4 at 0, before the jag.
            Place(2 * point, m_height * (segments - point) / segments, jag);
        }
        m_mesh!.SetPositions(m_vertices);
        m_mesh.SetUvs(0, m_uv);
        // The first offset is 0 or one half; the second slides the picture along the bolt, so each
        // redraw also looks different where the shape is alike.
        m_renderer!.Own.Set(s_offset, new Vector4(m_animateTexture ? 0.5f * Chance.Between(0, 2) : 0, Chance.Between(-1f, 1f), 0, 0));
    }

    private void Place(int index, float height, Vector2 jag)
    {
        // Both vertices get the same y, so the thickness is measured level and not across the
        // bolt. With height 7, amplitude 0.1 and a jag of 0.5 the point moves 0.35 sideways. The
        // picture coordinate follows y, so the picture isn't stretched by the jag: with a factor
        // of 2.5 it repeats every 2.5 units.
        float x = jag.X * m_horizontalAmplitude.Pick() * m_height, y = height + jag.Y * m_verticalAmplitude.Pick() * m_height, half = m_thickness.Pick() / 2;
        (m_vertices[index], m_vertices[index + 1]) = (new(x - half, y, 0), new(x + half, y, 0));
        (m_uv[index], m_uv[index + 1]) = (new(0, -y / m_textureTilingFactor), new(1, -y / m_textureTilingFactor));
    }
}

/// <summary>A bolt that breaks its way to a place: a head with a trail, pushed aside at each bend, that may throw branches.</summary>
public sealed partial class TmbFXLightningToTarget : Component
{
    // Branches of branches of branches are as far as it goes.
    private const int LAST_LEVEL = 3;

    [Authored] private SceneObject? m_lightningPrefab;
    [Authored] private Material? m_lightningMaterial;
    [Authored] private string m_colorPropertyName = "_MainColor";
    [Authored] private List<Colour> m_lightningColorOverTime = [];
    [Authored] private float m_strikeDelay;

    /// <summary>At the head and at the tail.</summary>
    [Authored] private Vector2 m_trailSize;
    [Authored] private float m_trailTime;
    [Authored] private bool m_getDestinationFromDiceValueHolder, m_destinationInLocalSpace;
    [Authored] private Vector3 m_targetPosition, m_lightningOffset;
    [Authored] private SceneObject? m_instanciatePrefabAtDestination;

    /// <summary>How strongly it bends, along the way.</summary>
    [Authored] private Curve m_randomOverTime = new(new CurveKey(0, 1));

    /// <summary>Along the way, and to the side.</summary>
    [Authored] private Vector2 m_randomOffset;

    /// <summary>How often the way is halved.</summary>
    [Authored] private int m_iteration = 3;
    [Authored] private float m_translationDuration;
    [Authored] private bool m_generateSubLightning;

    private SceneObject? m_head;
    private Trail? m_trail;
    /// <summary>
    /// Two to the power of m_iteration hops, and one point more than that.
    /// </summary>
    private Vector3[] m_way = [];
    private Vector3 m_direction;
    /// <summary>
    /// The first counts from the enabling and, once the bolt strikes, from the strike; the second
    /// from the last point reached.
    /// </summary>
    private double m_startTime, m_newStepTime;
    /// <summary>
    /// The age is the flight and the fading together, the time over which the colours run.
    /// </summary>
    private float m_stepDuration, m_trailAge;
    /// <summary>
    /// The step is the point that the head has left last. The level is 1 for a bolt from a template
    /// and doubles for its branch.
    /// </summary>
    private int m_step, m_level = 1;
    private bool m_strike, m_hasLeftSomething;

    protected override void WhenEnabled()
    {
        (m_strike, m_hasLeftSomething, m_step) = (false, false, 0);
        m_startTime = m_newStepTime = Clock.Now;
        // A branch is told only then what it is.
        if (m_lightningPrefab != null)
            Begin(m_lightningPrefab);
    }

    protected override void EachFrame()
    {
        // Taken before the strike may reset the start, so this frame still judges by the old one.
        double since = Clock.Now - m_startTime;
        if (m_trail == null)
            return;
        if (since > m_trailAge + m_strikeDelay)
        {
            // At a low frame rate it may not have got to its end.
            m_head.Destroy();
            m_trail = null;
            return;
        }
        // The start is set anew so that the colours begin at their first when the head does.
        if (!m_strike && since >= m_strikeDelay)
            (m_strike, m_startTime) = (true, Clock.Now);
        if (m_strike)
            Strike(m_trail);
    }

    private void Begin(SceneObject template)
    {
        var start = Transform.Position + m_lightningOffset;
        var end = m_targetPosition + m_lightningOffset;
        m_head = template.Copy(Transform);
        (m_head.Transform.Position, m_head.Transform.Rotation) = (start, Quaternion.Identity);
        // The die's place is taken as it is, without the offset.
        if (m_getDestinationFromDiceValueHolder && SceneObject.Above<TmbFxDiceValueHolder>() is var die && die != null)
            end = die.TargetPosition;
        // The target is then read as a way from the head: (3, 0, 0) from a head at (1, 2, 0) ends
        // at (4, 2, 0).
        if (m_destinationInLocalSpace)
            end += m_head.Transform.Position;
        m_trail = m_head.Get<Trail>();
        if (m_trail != null)
        {
            (m_trail.Seconds, m_trail.StartWidth, m_trail.EndWidth) = (m_trailTime, m_trailSize.X, m_trailSize.Y);
            m_trailAge = m_translationDuration + m_trailTime;
            if (m_lightningMaterial != null)
                m_trail.Shared = m_lightningMaterial;
        }
        // An m_iteration of 3 gives 8 hops and 9 points, evenly spaced on the straight line.
        int segments = 1 << m_iteration;
        m_way = [.. Enumerable.Range(0, segments + 1).Select(i => Vector3.Lerp(start, end, (float)i / segments))];
        // A vector of no length can't be normalized. With a direction of zero Bend moves nothing.
        m_direction = start == end ? Vector3.Zero : Vector3.Normalize(end - start);
        // Divided by the points, one more than the hops: 0.9 seconds over 9 points is 0.1 a hop,
        // so 8 hops take 0.8 and whatever the frames add.
        m_stepDuration = m_translationDuration / m_way.Length;
    }

    private void Strike(Trail trail)
    {
        // Set also after the arrival, so the colour goes on changing while the trail fades.
        trail.Own.Set(Shader.Id(m_colorPropertyName), m_lightningColorOverTime.At((float)(Clock.Now - m_startTime) / m_trailAge));
        if (m_step >= m_way.Length - 1)
        {
            Arrive(trail);
            return;
        }
        // Without a step duration each frame makes a whole hop. A frame never makes more than one,
        // which is why a slow picture can fall behind.
        float share = m_stepDuration > 0 ? (float)(Clock.Now - m_newStepTime) / m_stepDuration : 1;
        m_head!.Transform.Position = Vector3.Lerp(m_way[m_step], m_way[m_step + 1], Math.Clamp(share, 0, 1));
        if (share < 1)
            return;
        m_newStepTime = Clock.Now;
        // The step goes first, as Bend moves the end of the hop that begins now. Moving it later
        // would make the head jump.
        m_step++;
        Bend();
    }

    /// <summary>
    /// Called in each frame after the last point until the head is gone, hence the flag for what is
    /// left behind.
    /// </summary>
    private void Arrive(Trail trail)
    {
        if (m_instanciatePrefabAtDestination != null && !m_hasLeftSomething)
        {
            m_hasLeftSomething = true;
            // Put under this object and not under the head, which is soon destroyed.
            m_instanciatePrefabAtDestination.Copy(Transform).Transform.Position = m_way[^1];
        }
        // The last step time is the moment of arrival. The head waits for the length of the trail,
        // so that the tail can catch up.
        if (Clock.Now >= trail.Seconds + m_newStepTime)
            m_head.Destroy();
    }

    /// <summary>Pushes the next bend aside before the head gets there. The ends never move.</summary>
    private void Bend()
    {
        // At the last point there is no next one, and the branch below would read past the end.
        int next = m_step + 1;
        if (next >= m_way.Length)
            return;
        // The x of a point spread evenly over a disc of radius 1, so from -1 to 1 and more often
        // near 0.
        float angle = Chance.Between(0, MathF.Tau), x = MathF.Cos(angle) * MathF.Sqrt(Chance.Value);
        if (next < m_way.Length - 1 && Camera.Main is var camera && camera != null)
        {
            // Brings x to the range from 0 to 1: with a curve of 1, an x of 0.5 gives 0.75 and -1
            // gives 0.
            float strength = m_randomOverTime.At((float)next / m_way.Length) * (x + 1) * 0.5f;
            // Square to both the way and the view, so that the bend can be seen; the sign changes
            // with each step and makes a zigzag.
            var side = Vector3.Cross(m_direction, camera.Transform.Forward) * (m_step % 2 == 0 ? 1 : -1);
            m_way[next] += strength * (m_randomOffset.X * m_direction + m_randomOffset.Y * side);
        }
        // An x of 0.6 at level 1 gives a length of 0.3. Small values throw no branch, and negative
        // ones send it down and to the left.
        if (MathF.Abs(x) > 0.1f && m_level <= LAST_LEVEL && m_generateSubLightning)
            Branch(m_way[next], x / (2 * m_level));
    }

    private void Branch(Vector3 from, float length)
    {
        // Inactive until all is set, because WhenEnabled reads the template and the target at
        // once.
        var branch = new SceneObject($"SubLightning {m_level}") { Active = false };
        branch.Transform.Position = from;
        var bolt = branch.Add<TmbFXLightningToTarget>();
        (bolt.m_lightningPrefab, bolt.m_lightningMaterial, bolt.m_lightningColorOverTime) = (m_lightningPrefab, m_trail!.Own, m_lightningColorOverTime);
        (bolt.m_trailTime, bolt.m_randomOverTime) = (m_trailTime, m_randomOverTime);
        // The branch goes along a diagonal. Thrown at level 1 it has half the trail's width, the
        // same bends, number of hops and duration, and level 2.
        bolt.m_targetPosition = from + new Vector3(length, length, 0);
        (bolt.m_trailSize, bolt.m_randomOffset) = (m_trailSize / (2 * m_level), m_randomOffset / m_level);
        (bolt.m_iteration, bolt.m_translationDuration, bolt.m_level) = (m_iteration / m_level, m_translationDuration / m_level, 2 * m_level);
        // The branch has no parent, so it must see to its own end.
        branch.Add<AutomaticDestroy>().Lifetime = m_translationDuration / m_level;
        branch.Active = true;
    }
}

/// <summary>Holds the bolts of its object back for a while.</summary>
public sealed partial class TmbFXLightningLauncher : Component
{
    [Authored] private float m_startDelay;

    private readonly List<TmbFXLightningToTarget> m_bolts = [];

    protected override void WhenStarted()
    {
        // Collected once; bolts added later are not held back.
        SceneObject.All(m_bolts);
        SetLighningComponentActive(false);
        if (m_bolts.Count > 0)
            Run(Launch());
    }

    private IEnumerator Launch()
    {
        yield return Waitable.Seconds(m_startDelay);
        // Enabling runs WhenEnabled in each bolt, so a bolt's own strike delay comes on top of
        // this one.
        SetLighningComponentActive(true);
    }

    private void SetLighningComponentActive(bool value) => m_bolts.ForEach(b => b.Enabled = value);
}
