/*
 * Checks when components get their callbacks, and in which order. Teller adds a line to one static
 * list at each callback and then runs the test's hook, if there is one, which may switch off,
 * destroy or throw in the middle of things. Collector writes to the same list from a late callback
 * that must come last. A test builds objects with Make, runs frames through Bench and compares the
 * text from Take, which also empties the list. The list outlives a test, so it is cleared before
 * each one.
 */
namespace Engine.Tests;

/// <summary>Writes down its callbacks, with its object's name.</summary>
public partial class Teller : Component
{
    public static readonly List<string> Said = [];
    /// <summary>
    /// A hook runs after its callback is written down, so whatever it causes is listed behind that
    /// line.
    /// </summary>
    public Action<Teller>? OnCreated, OnStarted, OnDisabled, OnDestroyed, OnLate;

    public static string Take()
    {
        string all = string.Join(" ", Said);
        Said.Clear();
        return all;
    }

    public void Say(string what) => Said.Add($"{Name}:{what}");

    protected internal override void WhenCreated()
    {
        Say("created");
        OnCreated?.Invoke(this);
    }

    protected internal override void WhenEnabled() => Say("enabled");

    protected internal override void WhenStarted()
    {
        Say("started");
        OnStarted?.Invoke(this);
    }

    protected internal override void EachFrame() => Say("frame");

    protected internal override void LateFrame()
    {
        Say("late");
        OnLate?.Invoke(this);
    }

    protected internal override void WhenDisabled()
    {
        Say("disabled");
        OnDisabled?.Invoke(this);
    }

    protected internal override void WhenDestroyed()
    {
        Say("destroyed");
        OnDestroyed?.Invoke(this);
    }
}

/// <summary>Its late callback comes last, though it was enabled first.</summary>
[Last]
public partial class Collector : Component
{
    protected internal override void LateFrame() => Teller.Said.Add("collector:late");
}

public sealed class LifecycleTests : IDisposable
{
    private readonly Bench m_bench = new();

    public LifecycleTests() => Teller.Said.Clear();

    public void Dispose() => m_bench.Dispose();

    private static Teller Make(string name, Transform? parent = null)
    {
        var o = new SceneObject(name);
        // The parent is set before the Teller is added, so under an inactive parent the Teller
        // gets no callback yet.
        o.Transform.SetParent(parent, keepWorld: false);
        return o.Add<Teller>();
    }

    [Fact]
    public void A_tree_is_created_then_enabled_then_started_before_its_first_frame()
    {
        // Collector exists before the tellers, so without its attribute its late callback would
        // not be expected at the end.
        new SceneObject("c").Add<Collector>();
        var family = Family();
        var template = Scene.CopyTree(family);
        // The family goes, so that only the copy speaks in the lines below.
        family.DestroyNow();
        Teller.Take();
        // Created and enabled are called before Copy returns; started waits for the next frame.
        var copy = template.Copy();
        Assert.Equal("a:created b:created a:enabled b:enabled", Teller.Take());
        m_bench.Frames();
        Assert.Equal("a:started b:started a:frame b:frame a:late b:late collector:late", Teller.Take());
        // Going off and on again repeats enabled, but neither created nor started.
        copy.Active = false;
        copy.Active = true;
        m_bench.Frames();
        Assert.Equal("a:disabled b:disabled a:enabled b:enabled a:frame b:frame a:late b:late collector:late", Teller.Take());

        static SceneObject Family()
        {
            var a = Make("a");
            Make("b", a.Transform);
            return a.SceneObject;
        }
    }

    [Fact]
    public void What_is_inactive_waits_for_its_first_activation()
    {
        var parent = new SceneObject("p") { Active = false };
        var teller = Make("t", parent.Transform);
        Assert.Equal("", Teller.Take());
        var late = new SceneObject("l") { Active = false };
        late.Add<Teller>().OnCreated = t => t.SceneObject.Active = false;
        late.Active = true;
        m_bench.Frames();
        Assert.Equal("l:created", Teller.Take()); // it went back to sleep while it was created
        late.Active = true;
        // The teller t is created only now, while l was created before and is merely enabled.
        parent.Active = true;
        m_bench.Frames();
        Assert.Equal("l:enabled t:created t:enabled l:started t:started l:frame t:frame l:late t:late", Teller.Take());
        Assert.True(teller.Working);
    }

    [Fact]
    public void The_destroyed_leaves_at_once_answers_until_the_frame_ends_and_then_equals_null()
    {
        var parent = Make("p");
        var child = Make("c", parent.Transform);
        m_bench.Frames();
        Teller.Take();
        int seen = 0;
        // Looks at the tree from inside the callback: a count of 1 shows that the child still
        // hangs on its parent then.
        child.OnDestroyed = c => seen = c.Transform.Parent!.Count;
        parent.SceneObject.Destroy();
        Assert.Empty(Scene.All<Teller>(inactive: true));
        Assert.False(child.Working);
        Assert.Equal("c", child.Name);
        // The comparison is the component's own operator: the reference itself stays set, yet it
        // equals null once the frame has ended.
        Assert.True(parent != null);
        Assert.Equal("", Teller.Take());
        m_bench.Frames();
        Assert.Equal("p:disabled c:disabled p:destroyed c:destroyed", Teller.Take());
        Assert.Equal(1, seen);
        Assert.True(parent == null);
        Assert.True(child.Gone());
        Assert.False(((object)child).Is(out Teller? _));
        Assert.Contains("'c'", Assert.Throws<InvalidOperationException>(() => child.SceneObject).Message);
        // Its hash and its equality with itself outlive the destruction, so a set can still find
        // it.
        Assert.Contains(child, new HashSet<Component> { child });
    }

    [Fact]
    public void The_destroyed_cannot_hide_in_another_tree()
    {
        var (refuge, gone) = (Make("r"), Make("g"));
        gone.SceneObject.Destroy();
        // The move comes after Destroy but before the frame's end, and must not save the object or
        // leave it in the refuge's children.
        gone.Transform.SetParent(refuge.Transform, keepWorld: false);
        m_bench.Frames();
        Assert.Equal((true, 0), (gone == null, refuge.Transform.Count));
    }

    [Fact]
    public void What_a_destruction_destroys_ends_in_the_same_frame()
    {
        var other = Make("o");
        var now = Make("n");
        var first = Make("f");
        // Destroy is put off to the frame's end, which is already running here, so o is handled in
        // that same end. DestroyNow acts inside the hook, which puts n's two lines between
        // f:disabled and f:destroyed.
        first.OnDestroyed = _ => other.SceneObject.Destroy();
        first.OnDisabled = _ => now.SceneObject.DestroyNow();
        m_bench.Frames();
        Teller.Take();
        first.SceneObject.Destroy();
        m_bench.Frames();
        // f is destroyed before the frame, so it gets no late callback, and n:late is the last
        // line before the destruction begins.
        Assert.EndsWith("n:late f:disabled n:disabled n:destroyed f:destroyed o:disabled o:destroyed", Teller.Take());
    }

    [Fact]
    public void A_callback_that_throws_is_called_again_and_stops_nobody()
    {
        LoggedErrors.Expect("on purpose");
        var bad = Make("b");
        Make("g");
        bad.OnLate = _ => throw new InvalidOperationException("on purpose");
        m_bench.Frames();
        Teller.Take();
        // The hook has thrown once already. This second frame shows that b is still called and
        // that g still gets its turn after it.
        m_bench.Frames();
        Assert.Equal("b:frame g:frame b:late g:late", Teller.Take());
    }

    [Fact]
    public void A_thousand_changes_of_the_list_lose_nobody()
    {
        var tellers = Enumerable.Range(0, 50).Select(i => Make($"{i}")).ToList();
        // 7 and 50 share no factor, so 50 rounds in a row reach all 50 tellers. Every third round
        // switches one off, the others switch one on.
        for (int i = 0; i < 1000; i++)
            tellers[i * 7 % 50].Enabled = i % 3 != 0;
        foreach (var teller in tellers)
            teller.Enabled = true;
        m_bench.Frames(2);
        Teller.Take();
        m_bench.Frames();
        // 50 tellers with a frame and a late line each make 100. The distinct count finds a lost
        // teller, the plain count one that is called twice.
        Assert.Equal(100, Teller.Said.Distinct().Count());
        Assert.Equal(100, Teller.Said.Count);
    }
}
