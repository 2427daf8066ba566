namespace Game.Tests.Screens.Drawing;

internal static class Authored
{
    /// <summary>Writes authored members, as a template does.</summary>
    internal static T With<T>(this T o, params (string Name, object? Value)[] members) where T : notnull
    {
        foreach (var (name, value) in members)
            TypeRecord.Of(typeof(T)).Member(name)!.Write(o, value);
        return o;
    }

    /// <summary>A plain picture; its size in pixels.</summary>
    internal static Sprite Picture(int width = 100, int height = 100, float pivot = 0.5f)
        => new(Texture.White, new(0, 0, width, height), new(pivot));

    /// <summary>An object below another, with a rectangle.</summary>
    internal static T Below<T>(Component? parent, float width = 100, float height = 100) where T : Component, new()
    {
        var o = new SceneObject(typeof(T).Name, rect: true);
        if (parent != null)
            o.Transform.SetParent(parent.Transform, keepWorld: false);
        ((RectTransform)o.Transform).SizeDelta = new(width, height);
        return o.Add<T>();
    }
}
