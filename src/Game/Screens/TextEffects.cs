using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Screens;

/// <summary>Bends, spaces or colours the letters of the text beside it. A letter's corners run from the upper left one clockwise.</summary>
public abstract partial class TextEffect : GraphicEffect
{
    public override void ModifyMesh(MeshBuilder mesh)
    {
        if (mesh.VertexCount > 0 && Get<Text>().Is(out Text? text))
            Change(mesh.Vertices, text);
    }

    /// <summary>The text's own corners come first, four a character; then those of shadows that stand before this effect.</summary>
    protected abstract void Change(Span<Vertex> corners, Text text);

    protected void Set<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value))
            return;
        setting = value;
        if (Working)
            Rebuild();
    }

    /// <summary>Moves a character, and its shadows with it.</summary>
    protected static void Move(Span<Vertex> corners, int character, int ofCharacters, Vector3 by)
    {
        for (int first = 4 * character; first + 4 <= corners.Length; first += 4 * ofCharacters)
        {
            foreach (ref var corner in corners.Slice(first, 4))
                corner.Place += by;
        }
    }
}

/// <summary>Lays one line round a circle whose centre is above it.</summary>
public sealed partial class SphericalText : TextEffect
{
    [Authored]
    public float Radius
    {
        get;
        set => Set(ref field, value);
    } = 1000;

    /// <summary>How far the letters go from the straight line, 0, to the circle, 1.</summary>
    [Authored]
    public float Factor
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Pushes the outer letters further out.</summary>
    [Authored]
    public float XOffset
    {
        get;
        set => Set(ref field, value);
    }

    protected override void Change(Span<Vertex> corners, Text text)
    {
        int own = 4 * text.Layout.Quads.Length;
        Vector3 first = corners[0].Place, last = corners[own - 2].Place;
        float width = Math.Abs(first.X - last.X);
        if (width == 0)
            return;
        var centre = (first + last) / 2;
        for (int i = 0; i + 4 <= corners.Length; i += 4)
        {
            var middle = (corners[i].Place + corners[i + 2].Place) / 2;
            float side = middle.X - centre.X;
            var way = middle - centre - new Vector3(-MathF.Sign(side) * MathF.Pow(side / width, 4) * XOffset, Radius, 0);
            if (way == Vector3.Zero)
                continue;
            way = Vector3.Normalize(way);
            var onCircle = new Vector3(centre.X + Radius * way.X, middle.Y + Radius * (1 + way.Y), centre.Z + Radius * way.Z);
            var offset = (onCircle - middle) * Factor;
            var turn = Matrix4x4.CreateRotationZ(MathF.Asin(Math.Clamp(way.X, -1, 1)) * Factor);
            foreach (ref var corner in corners.Slice(i, 4))
                corner.Place = middle + offset + Vector3.Transform(corner.Place - middle, turn);
        }
    }
}

/// <summary>Lifts the letters along a curve over the width of the rectangle.</summary>
public sealed partial class CurvedText : TextEffect
{
    [Authored]
    public Curve CurveForText
    {
        get;
        set => Set(ref field, value);
    } = new(new CurveKey(0, 0), new CurveKey(1, 0));

    [Authored]
    public float CurveMultiplier
    {
        get;
        set => Set(ref field, value);
    } = 1;

    /// <summary>Draws the letters together above the baseline.</summary>
    [Authored]
    public float IsoMultiplier
    {
        get;
        set => Set(ref field, value);
    }

    protected override void Change(Span<Vertex> corners, Text text)
    {
        float width = text.Rectangle.Rect.Width, pivot = text.Rectangle.Pivot.X;
        if (width == 0)
            return;
        foreach (ref var corner in corners)
        {
            var (x, y) = (corner.Place.X, corner.Place.Y);
            corner.Place.X = x - x * y / width * IsoMultiplier;
            corner.Place.Y = y + CurveForText.At(pivot + x / width) * CurveMultiplier;
        }
    }
}

/// <summary>Widens or narrows the gaps between letters.</summary>
public sealed partial class LetterSpacing : TextEffect
{
    /// <summary>In hundredths of the font size.</summary>
    [Authored]
    public float Spacing
    {
        get;
        set => Set(ref field, value);
    }

    protected override void Change(Span<Vertex> corners, Text text)
    {
        float step = Spacing * text.FontSize / 100;
        float side = (int)text.Align % 3 * 0.5f;
        var layout = text.Layout;
        for (int line = 0; line < layout.Lines.Length; line++)
        {
            int first = layout.Lines[line].First;
            int end = line + 1 < layout.Lines.Length ? layout.Lines[line + 1].First : layout.Characters.Length - 1;
            var characters = layout.Characters[first..end];

            // Tags, line ends and marks over a letter have no width, and so no gap of their own.
            int gaps = -1;
            foreach (var character in characters)
                gaps += character.Width > 0 ? 1 : 0;
            float x = -side * step * gaps - step;
            for (int i = 0; i < characters.Length; i++)
            {
                if (characters[i].Width > 0)
                    x += step;
                Move(corners, first + i, layout.Quads.Length, new(x, 0, 0));
            }
        }
    }
}

/// <summary>Gives blank lines another height than written ones.</summary>
public sealed partial class EmptyLineSpacingText : TextEffect
{
    /// <summary>A factor of the line's height.</summary>
    [Authored]
    public float EmptyLineSpacing
    {
        get;
        set => Set(ref field, value);
    } = 1;

    protected override void Change(Span<Vertex> corners, Text text)
    {
        var layout = text.Layout;
        float saved = 0;
        foreach (var line in layout.Lines)
            saved += SavedBy(line, text.Value);
        float y = -saved * ((int)text.Align / 3) * 0.5f;
        int next = 0;
        for (int i = 0; i < layout.Characters.Length - 1; i++)
        {
            if (next < layout.Lines.Length && layout.Lines[next].First == i)
                y += SavedBy(layout.Lines[next++], text.Value);
            Move(corners, i, layout.Quads.Length, new(0, y, 0));
        }
    }

    private float SavedBy(TextLine line, string text)
        => line.First < text.Length && text[line.First] == '\n' ? (1 - EmptyLineSpacing) * line.Height : 0;
}

/// <summary>Colours the letters from top to bottom.</summary>
public sealed partial class VerticalGradientText : TextEffect
{
    [Authored]
    public Colour TopColor
    {
        get;
        set => Set(ref field, value);
    } = Colour.White;

    [Authored]
    public Colour BottomColor
    {
        get;
        set => Set(ref field, value);
    } = Colour.White;

    protected override void Change(Span<Vertex> corners, Text text)
    {
        for (int i = 0; i < corners.Length; i++)
            Multiply(ref corners[i], i % 4 < 2 ? TopColor : BottomColor);
    }
}
