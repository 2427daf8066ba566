/*
 * Measures card views in two ways. HandFigure is a scene that Measure.Median times, with simulated
 * steps of a sixtieth of a second. CardPages runs on a real clock and opens the loop itself:
 * TurnPages warms up, shows new faces at the usual pace for frame time and texture memory, then
 * turns many more pages without pauses to see what grows. Its local functions share the pool and
 * the counter next, which moves on by one with each card shown.
 */
using System.Diagnostics;
using Corvane.ZEP.CardViews;
using Engine;

namespace Benchmarks;

/// <summary>Ten cards side by side, one of them under a moving finger.</summary>
internal sealed class HandFigure : IFigure
{
    private readonly List<CardView> m_cards = [];

    public string Name => "hand of ten cards, one of them dragged";
    public double Goal => 1;

    public void Begin()
    {
        var stage = new CardStage(static () => MainLoop.Frame(1 / 60.0));
        // Ten cards, 200 apart, from x = -900 to 900.
        m_cards.AddRange(stage.Cards.Where(c => !c.Data!.IsFoil).Take(10).Select((card, i) => stage.Show(card, 200 * i - 900, -600, 0.65f)));
        // One simulated second for the views to load and settle before one is dragged.
        for (int i = 0; i < 60; i++)
            MainLoop.Frame(1 / 60.0);
        m_cards[4].IsFollowPosition = true;
    }

    public void Frame()
    {
        // The target runs along a circle of radius 1, so the dragged card has a new place to go to
        // in each frame.
        m_cards[4].SetFollowPosition(new(MathF.Sin((float)Clock.Now), MathF.Cos((float)Clock.Now), 0));
        MainLoop.Frame(1 / 60.0);
    }
}

/// <summary>Turns the pages of a collection, eight cards a page.</summary>
internal static class CardPages
{
    private const int PAGE = 8;
    /// <summary>
    /// 200 faces are 25 pages. Measure.Once is written with its namespace because the method
    /// Measure hides the class here.
    /// </summary>
    private static readonly int s_faces = Benchmarks.Measure.Once ? PAGE : 200, s_turns = Benchmarks.Measure.Once ? 1 : 600;
    private const double LONGEST_FRAME = 16, MEGABYTES = 64, PACE = 1000 / 60.0;

    internal static bool Measure(string filter)
    {
        if (!"cards".Contains(filter, StringComparison.OrdinalIgnoreCase))
            return true;
        // On a real clock, since frames wait for what loads beside them otherwise.
        if (!MainLoop.Open(new() { Mode = GraphicsMode.Offscreen, Width = 1366, Height = 768 }, null))
            throw new InvalidOperationException("There is nothing to draw on.");
        try
        {
            return TurnPages();
        }
        finally
        {
            MainLoop.Close();
        }
    }

    private static bool TurnPages()
    {
        Drawing.PaintsWhenRead = true; // the graphics card's share isn't part of the figure
        var stage = new CardStage(static () => MainLoop.Frame());
        var pool = new CardViewPool("cards");
        var cards = stage.Cards;
        int next = 0;
        for (int i = 0; i < 3; i++) // the code is compiled meanwhile, and pieces are loaded that all screens share
            Turn();
        // The baseline is taken after the warm-up, so the shared pieces don't count towards the
        // pages.
        long before = Settle().Textures;
        var longest = new List<double>();
        long most = 0;
        for (int shown = 0; shown < s_faces; shown += PAGE)
        {
            longest.Add(Turn(PACE));
            // Read after each page, so up to three pages' leavings can add up before Turn cleans
            // on every fourth.
            most = Math.Max(most, Texture.BytesInUse - before);
        }
        longest.Sort();
        // The middle page decides; the slowest one is only printed.
        double frame = longest[longest.Count / 2], megabytes = most / 1e6;
        Console.WriteLine($"{"page of eight new cards, longest frame",-52} {frame,7:0.0} ms  goal {LONGEST_FRAME,5} ms  {longest[^1],5:0.0} ms at worst");
        Console.WriteLine($"{"200 faces, page by page, textures",-52} {megabytes,7:0.0} MB  goal {MEGABYTES,5} MB");
        var (textures, memory) = Settle();
        for (int i = 0; i < s_turns; i++)
            Turn();
        var (texturesAfter, memoryAfter) = Settle();
        Console.WriteLine($"{"600 pages later, growth",-52} {(texturesAfter - textures) / 1e6,7:0.0} MB of textures, {(memoryAfter - memory) / 1e6:0.0} MB of memory");
        // The growth over the later pages is printed for a reader and doesn't fail the run.
        return frame <= 2 * LONGEST_FRAME && megabytes <= 2 * MEGABYTES;

        // Answers the longest frame.
        double Turn(double pace = 0)
        {
            double worst = 0;
            for (int i = 0; i < 30; i++)
            {
                long begun = Stopwatch.GetTimestamp();
                // Filling the page falls inside the first frame's time, as it would for a player.
                // With a pace of 0 no frame is followed by a sleep.
                if (i == 0)
                    ShowPage();
                MainLoop.Frame();
                double frame = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
                worst = Math.Max(worst, frame);
                if (frame < pace)
                    Thread.Sleep(TimeSpan.FromMilliseconds(pace - frame));
            }
            // As the game does every few seconds.
            if (next / PAGE % 4 == 0)
                Clean();
            // The cleaning above runs outside the timed frames and can't raise this.
            return worst;
        }

        void ShowPage()
        {
            // Gives the last page's views back first, so that the pool can hand them out again.
            pool.ReleaseAllItem();
            for (int i = 0; i < PAGE; i++, next++)
            {
                // Starts over when the collection is through, so pages hold new faces only until
                // then.
                var card = cards[next % cards.Count];
                var view = pool.GetFreeItem(card.CardType, out _);
                view.Transform.SetParent(stage.Root, keepWorld: false);
                // Two rows of four: x is -700, -290, 120 and 530, y is 294 and then -294.
                view.Transform.LocalPosition = new(410 * (i % 4) - 700, 294 - 588 * (i / 4), 0);
                view.Transform.LocalScale = new(0.83f);
                view.SceneObject.Active = true;
                view.SetCardInstance(new CardInstance(next, card));
            }
        }

        void Clean()
        {
            var cleaning = Content.ReleaseUnused();
            // Gives up after 1,000 frames, so a release that doesn't finish can't hang the run.
            for (int i = 0; i < 1000 && !cleaning.Done; i++)
            {
                MainLoop.Frame();
                Thread.Sleep(1);
            }
        }

        (long Textures, long Memory) Settle()
        {
            pool.ReleaseAllItem();
            Clean();
            Clean();
            // What nobody holds any more is only given back once it was collected.
            long memory = GC.GetTotalMemory(forceFullCollection: true);
            GC.WaitForPendingFinalizers();
            // The textures are read after the finalizers have run, the memory before.
            return (Texture.BytesInUse, memory);
        }
    }
}
