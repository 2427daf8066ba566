/*
 * Checks when MemoryManager frees pictures that nobody uses, during a match and after a game that
 * broke off in one. Pictures are held by weak references alone, so IsAlive tells whether a
 * cleaning has taken them. InMatch and the pause are static and can outlast the manager that was
 * there when they were set.
 */
using System.Runtime.CompilerServices;
using Corvane.ZEP.Core;

namespace Game.Tests.Core;

public sealed class MemoryManagerTests : IDisposable
{
    // Only textures that can be drawn take memory.
    private readonly TestContent m_content = new(GraphicsMode.Offscreen);

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void In_a_match_memory_is_cleaned_when_many_pictures_have_come()
    {
        foreach (string name in new[] { "first", "second" })
            m_content[$"looks/{name}.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="1100" height="700"><rect width="9" height="9"/></svg>"""; // 4 MB
        m_content.Build();
        new SceneObject("Memory").Add<MemoryManager>();
        m_content.Bench.Frames(10, seconds: 1); // what other tests left goes now
        MemoryManager.InMatch = true;

        var first = LoadWeakly("first");
        m_content.Bench.Frames(10, seconds: 1);
        // One picture isn't enough to set off a cleaning in a match; the second one below is, and
        // then both go.
        Assert.True(first.IsAlive);

        var second = LoadWeakly("second");
        m_content.Bench.Frames(3);
        Assert.False(first.IsAlive || second.IsAlive);
    }

    [Fact]
    public void A_game_that_ended_in_a_match_keeps_no_later_one_from_cleaning()
    {
        // This picture is far too small to cause a cleaning in a match, so it goes only if the new
        // manager no longer believes it's in one.
        m_content["looks/first.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>""";
        m_content.Build();
        var earlier = new SceneObject("Memory").Add<MemoryManager>();
        MemoryManager.InMatch = true;
        MemoryManager.Pause();
        earlier.SceneObject.DestroyNow();

        new SceneObject("Memory").Add<MemoryManager>();
        var picture = LoadWeakly("first");
        m_content.Bench.Frames(10, seconds: 1);
        Assert.False(picture.IsAlive);
    }

    /// <summary>
    /// Not inlined, because a reference left in the caller's frame could keep the texture alive and
    /// the test would fail for no good reason.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference LoadWeakly(string name) => new(Content.Shared<Sprite>(name)!.Texture);
}
