/*
 * Checks that type records reach the members of a component and that copies get records of their
 * own. Entry, LongEntry, Pair and the shelves cover the shapes that matter: a derived record, a
 * struct, nested lists, a dictionary and a private field in a generic base. The first test goes
 * through TypeRecord by name, the others copy objects in a Bench.
 */
using System.Runtime.CompilerServices;

namespace Engine.Tests;

/// <summary>A record with a reference that must follow its owner's copy.</summary>
public partial class Entry
{
    [Authored] public string Title = "";
    [Authored] public SceneObject? Target;
    [Authored] public List<Entry>? Inner;
}

public partial class LongEntry : Entry
{
    [Authored] public int Length;
}

public partial struct Pair
{
    [Authored] public SceneObject? Target;
    /// <summary>
    /// Not marked as Authored, yet a copy must keep it, as the struct is copied whole.
    /// </summary>
    public int Other;
}

public abstract partial class Shelf<T> : Component
{
    [Authored] private List<T> m_books = [];

    public List<T> Books => m_books;
}

public sealed partial class EntryShelf : Shelf<Entry>
{
    [Authored] private Pair m_pair;
    [Authored] private Dictionary<string, List<Entry>> m_byName = [];

    [Authored] public event Action<int>? OnPick;

    public int Called { get; private set; }
    /// <summary>
    /// Returned by reference, so a test can assign the private field through it.
    /// </summary>
    public ref Pair Pair => ref m_pair;
    public Dictionary<string, List<Entry>> ByName => m_byName;

    public void Pick(int number) => OnPick?.Invoke(number);

    [Callable] private void Call(int times) => Called += times;

    protected internal override void LateFrame() => Called++;
}

public sealed partial class RecordTests
{
    private sealed partial class Hidden : Component;

    [Fact]
    public void A_record_reaches_private_members_of_the_class_and_its_bases()
    {
        var record = TypeRecord.Find("EntryShelf")!;
        var shelf = (EntryShelf)record.Create!();
        List<Entry> books = [new()];
        // The record's name for m_books is without the prefix, and the field is private in the
        // base class.
        record.Member("books")!.Write(shelf, books);
        Assert.Same(books, shelf.Books);
        Assert.Equal(typeof(List<Entry>), record.Member("books")!.Type);
        record.Callable("Call")!.Call(shelf, 3);
        record.Event("onPick")!.Add(shelf, n => record.Callable("Call")!.Call(shelf, n));
        // The event passes 4 to Call, which has already added 3. No frame runs, so LateFrame adds
        // nothing and the sum is 7.
        shelf.Pick(4);
        Assert.Equal(7, shelf.Called);
        Assert.Equal(Callbacks.LateFrame, record.AllCallbacks);
        // Called has no attribute, so the record doesn't know it.
        Assert.Null(record.Member("called"));
        Assert.IsType<Hidden>(TypeRecord.Of(typeof(Hidden)).Create!());
    }

    [Fact]
    public void A_copy_has_its_own_records_whose_references_follow_it()
    {
        using var bench = new Bench();
        var root = new SceneObject("root");
        var child = new SceneObject("child");
        var outside = new SceneObject("outside");
        child.Transform.SetParent(root.Transform, keepWorld: false);
        var shelf = root.Add<EntryShelf>();
        // Target lies inside the copied tree and Inner's target outside it, one level deeper.
        shelf.Books.Add(new LongEntry { Title = "a", Target = child, Length = 7, Inner = [new() { Target = outside }] });
        shelf.Pair = new() { Target = child, Other = 5 };
        shelf.ByName["x"] = [new() { Target = child }];

        var copy = shelf.Copy();
        var book = Assert.IsType<LongEntry>(Assert.Single(copy.Books));
        // The copy's own child: references into the tree must point here, while those to the
        // outside stay as they were.
        var copiedChild = copy.Transform[0].SceneObject;
        Assert.NotSame(shelf.Books[0], book);
        Assert.Equal(("a", 7), (book.Title, book.Length));
        Assert.Same(copiedChild, book.Target);
        Assert.Same(outside, book.Inner![0].Target);
        Assert.NotSame(shelf.Books[0].Inner![0], book.Inner[0]);
        Assert.Same(copiedChild, copy.Pair.Target);
        Assert.Equal(5, copy.Pair.Other);
        Assert.Same(copiedChild, copy.ByName["x"][0].Target);
        // The original must not be changed by the copying.
        Assert.Same(child, shelf.Books[0].Target);
    }

    [Fact]
    public void A_template_does_not_keep_a_destroyed_copy_in_memory()
    {
        using var bench = new Bench();
        var template = new SceneObject("template");
        template.Add<EntryShelf>();
        var copy = CopyAndDestroy(template);
        bench.Frames(2);
        GC.Collect();
        Assert.False(copy.IsAlive);
        // The template has to live past the check, or its own collection could free the copy and
        // hide a reference that it holds.
        GC.KeepAlive(template);
    }

    /// <summary>
    /// Not inlined, so that no local of the test keeps the copy alive.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference CopyAndDestroy(SceneObject template)
    {
        var copy = template.Copy();
        copy.Destroy();
        return new(copy);
    }
}
