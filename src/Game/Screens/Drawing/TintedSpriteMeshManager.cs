using System.Runtime.InteropServices;

namespace Corvane.ZEP.Screens.Drawing;

/// <summary>
/// The meshes of all tinted sprites. Those that look alike share one; what a frame changes is applied at its end in one go, and
/// meshes that lost their last user are painted anew for others of the same sprite.
/// </summary>
public static class TintedSpriteMeshManager
{
    private static readonly Dictionary<ParametersKey, MeshReference> s_data = [];
    private static readonly HashSet<TintedSpriteRenderer> s_instancesPendingChange = [];

    // Only filled within one batch.
    private static readonly Dictionary<ParametersKey, RequestedMeshReference> s_requestedMeshReferences = [];
    private static readonly List<ParametersKey> s_obsoleteMeshReferences = [];
    private static readonly MeshBuilder s_shape = new();

    // Some mesh may have lost its last user.
    private static bool s_dirty;

    /// <summary>For a renderer that shows nothing yet.</summary>
    public static void AssignReference(TintedSpriteRenderer renderer)
    {
        if (s_data.TryGetValue(renderer.PendingKey, out var wanted))
            Show(renderer, wanted);
        else
            s_instancesPendingChange.Add(renderer);
    }

    /// <summary>For a renderer that shows a mesh, which it keeps until the wanted one exists.</summary>
    public static void UpdateReference(TintedSpriteRenderer renderer)
    {
        if (renderer.PendingKey == renderer.CurrentKey)
        {
            s_instancesPendingChange.Remove(renderer);
        }
        else if (s_data.TryGetValue(renderer.PendingKey, out var wanted))
        {
            Leave(renderer);
            Show(renderer, wanted);
        }
        else
        {
            s_instancesPendingChange.Add(renderer);
        }
    }

    public static void ReleaseReference(TintedSpriteRenderer renderer)
    {
        if (renderer.CurrentKey.SpriteHash != 0)
        {
            Leave(renderer);
            renderer.Internal_UpdateMesh(null);
        }
        s_instancesPendingChange.Remove(renderer);
    }

    /// <summary>Called once a frame, when nothing changes colours any more.</summary>
    public static void ApplyPendingChanges()
    {
        if (s_instancesPendingChange.Count == 0 && !s_dirty)
            return;
        foreach (var renderer in s_instancesPendingChange)
        {
            if (renderer.CurrentKey.SpriteHash != 0)
                Leave(renderer);
            ref var request = ref CollectionsMarshal.GetValueRefOrAddDefault(s_requestedMeshReferences, renderer.PendingKey, out _);
            request = new(renderer.Sprite!, request.ReferenceCount + 1);
        }
        foreach (var (key, reference) in s_data)
        {
            if (reference.ReferenceCount == 0)
                s_obsoleteMeshReferences.Add(key);
        }
        foreach (var (key, request) in s_requestedMeshReferences)
        {
            var reference = TakeObsolete(key) ?? new MeshReference(CreateMesh(request.Sprite));
            reference.Mesh.Paint(key.Color, key.Tint);
            reference.ReferenceCount = request.ReferenceCount;
            s_data.Add(key, reference);
        }
        foreach (var key in s_obsoleteMeshReferences)
            s_data.Remove(key);
        foreach (var renderer in s_instancesPendingChange)
            renderer.Internal_UpdateMesh(s_data[renderer.PendingKey].Mesh);
        s_obsoleteMeshReferences.Clear();
        s_requestedMeshReferences.Clear();
        s_instancesPendingChange.Clear();
        s_dirty = false;
    }

    /// <summary>After a fight: gives back meshes that nothing shows, and the room that its many sprites took.</summary>
    public static void Cleanup()
    {
        ApplyPendingChanges();
        s_data.TrimExcess();
        s_instancesPendingChange.TrimExcess();
        s_requestedMeshReferences.TrimExcess();
        s_obsoleteMeshReferences.TrimExcess();
    }

    /// <summary>How many renderers show or will show the mesh of a key; 0 also when there is none.</summary>
    internal static int CountOf(ParametersKey key) => s_data.TryGetValue(key, out var reference) ? reference.ReferenceCount : 0;

    private static void Show(TintedSpriteRenderer renderer, MeshReference wanted)
    {
        wanted.ReferenceCount++;
        renderer.Internal_UpdateMesh(wanted.Mesh);
        s_instancesPendingChange.Remove(renderer);
    }

    private static void Leave(TintedSpriteRenderer renderer)
    {
        s_data[renderer.CurrentKey].ReferenceCount--;
        s_dirty = true;
    }

    private static MeshReference? TakeObsolete(ParametersKey wanted)
    {
        for (int i = s_obsoleteMeshReferences.Count - 1; i >= 0; i--)
        {
            if (!s_obsoleteMeshReferences[i].Matches(wanted))
                continue;
            s_data.Remove(s_obsoleteMeshReferences[i], out var found);
            s_obsoleteMeshReferences.RemoveAt(i);
            return found;
        }
        return null;
    }

    private static Mesh CreateMesh(Sprite sprite)
    {
        s_shape.Clear();
        for (int i = 0; i < sprite.Vertices.Count; i++)
            s_shape.Add(new(sprite.Vertices[i], 0), sprite.Uvs[i], Colour.White);
        for (int i = 0; i < sprite.Triangles.Count; i += 3)
            s_shape.AddTriangle(sprite.Triangles[i], sprite.Triangles[i + 1], sprite.Triangles[i + 2]);
        var mesh = new Mesh { Name = sprite.Name };
        mesh.Set(s_shape);
        return mesh;
    }

    private sealed class MeshReference(Mesh mesh)
    {
        public readonly Mesh Mesh = mesh;
        public int ReferenceCount;
    }

    private readonly record struct RequestedMeshReference(Sprite Sprite, int ReferenceCount);
}

/// <summary>Applies the frame's changes once everything else has made its own.</summary>
[Last]
internal sealed partial class TintedSpriteMeshUpdater : Component
{
    private static TintedSpriteMeshUpdater? s_instance;

    /// <summary>Makes the run's one, when the first tinted sprite needs it.</summary>
    internal static void Ensure()
    {
        if (s_instance == null)
            s_instance = new SceneObject(nameof(TintedSpriteMeshUpdater)).Add<TintedSpriteMeshUpdater>();
    }

    protected override void LateFrame() => TintedSpriteMeshManager.ApplyPendingChanges();
}
