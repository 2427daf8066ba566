/*
 * Checks that LoadQueue runs its steps in order within a frame, gets over steps that fail or clear
 * it, and lets go of what is done. Add takes a step that runs once, AddRow one that is repeated
 * until it returns true.
 */
using System.Runtime.CompilerServices;

namespace Engine.Tests;

public sealed class LoadQueueTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly List<string> m_done = [];

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void Steps_are_done_in_their_order_whatever_one_of_them_does()
    {
        LoggedErrors.Expect("broken");
        var row = new Operation();
        int left = 3;
        // The inner step joins the end of the queue, so it runs behind both rows.
        LoadQueue.Add(() => LoadQueue.Add(() => m_done.Add("added by a step")));
        // The exception ends only this row: its message lands in the row's Error.
        LoadQueue.AddRow(row, () => throw new InvalidDataException("broken"));
        LoadQueue.AddRow(new Operation(), () =>
        {
            m_done.Add($"row {left}");
            return --left == 0;
        });
        m_bench.Frames();
        Assert.Equal(["row 3", "row 2", "row 1", "added by a step"], m_done);
        Assert.Equal("broken", row.Error);
    }

    [Fact]
    public void A_row_that_clears_the_queue_is_over_with_it()
    {
        LoadQueue.AddRow(new Operation(), () =>
        {
            m_done.Add("row");
            LoadQueue.Clear();
            return m_done.Count > 1; // or a fault here would go on for ever
        });
        // Clear drops this step and also the running row, which returns false and would otherwise
        // be repeated.
        LoadQueue.Add(() => m_done.Add("behind it"));
        m_bench.Frames(2);
        Assert.Equal(["row"], m_done);
    }

    /// <summary>Steps hold what they have loaded, which may be hundreds of megabytes.</summary>
    [Fact]
    public void What_a_step_held_is_given_back_with_it()
    {
        var loaded = Load();
        m_bench.Frames();
        GC.Collect();
        Assert.False(loaded.IsAlive);
    }

    /// <summary>
    /// Not inlined, so that no local of the test keeps the array alive.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference Load()
    {
        byte[] loaded = new byte[1000];
        LoadQueue.Add(() => GC.KeepAlive(loaded));
        return new(loaded);
    }
}
