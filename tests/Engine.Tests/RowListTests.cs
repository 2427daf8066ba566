/*
 * Scrolls a list of a thousand uneven rows and checks that the few shown fill the view, keep their
 * place, follow the end and can be dragged out. The constructor builds camera, canvas, view,
 * content and row, then runs two frames, so a test starts with a filled list. Tests scroll or move
 * the pointer, let frames pass and compare positions by TopOf. AssertNoGap relies on the names and
 * heights that the constructor's Fill gives.
 */
namespace Engine.Tests;

public sealed class RowListTests : IDisposable
{
    private const int ROWS = 1000;

    private readonly Bench m_bench = new(GraphicsMode.None, 1000, 1000);
    private readonly ScrollView m_view;
    private readonly RowList m_list;

    public RowListTests()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Screen;
        canvas.Reference = new(1000, 1000);
        m_view = Box("view", canvas.Transform, 400, 300).SceneObject.Add<ScrollView>();
        m_view.SceneObject.Add<Image>();
        m_view.Content = Box("content", m_view.Transform, 0, 0);
        m_list = m_view.SceneObject.Add<RowList>();
        m_list.Row = Box("row", m_view.Content, 400, 50);
        m_list.Row.SceneObject.Active = false;
        m_list.Fill = (row, i) => (row.Name, row.SizeDelta) = ($"{i}", new(400, HeightOf(i)));
        m_list.Count = ROWS;
        m_bench.Frames(2);
    }

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Heights go from 30 to 150 and repeat after seven rows: row 8 has 30 + 1 * 20 = 50.
    /// </summary>
    private static float HeightOf(int i) => 30 + i % 7 * 20;

    private static RectTransform Box(string name, Transform parent, float width, float height)
    {
        var rect = (RectTransform)new SceneObject(name, rect: true).Transform;
        rect.SetParent(parent, keepWorld: false);
        rect.SizeDelta = new(width, height);
        return rect;
    }

    /// <summary>Where the upper edge of a row stands below that of the view.</summary>
    private float TopOf(int i) => -m_list.Shown[i].AnchoredPosition.Y - m_view.Content!.AnchoredPosition.Y;

    private void AssertNoGap()
    {
        int[] shown = [.. m_list.Shown.Keys.Order()];
        // The view is 300 high: the first row has to start at its upper edge or above, the last to
        // end at its lower edge or below.
        Assert.True(TopOf(shown[0]) <= 0.01f && TopOf(shown[^1]) + HeightOf(shown[^1]) >= 299.9f, string.Join(" ", shown));
        Assert.Equal(Enumerable.Range(shown[0], shown.Length), shown);
        foreach (int i in shown)
        {
            Assert.Equal(($"{i}", HeightOf(i)), (m_list.Shown[i].Name, m_list.Shown[i].Rect.Height));
            if (i > shown[0])
                Assert.Equal(TopOf(i - 1) + HeightOf(i - 1), TopOf(i), 0.05f);
        }
    }

    [Fact]
    public void A_thousand_rows_are_shown_by_a_handful()
    {
        AssertNoGap();
        foreach (float at in (float[])[0.7f, 0.71f, 0.2f, 1, 0, 0.5f])
        {
            m_view.Vertical = at;
            m_bench.Frames(2);
            AssertNoGap();
        }
        Assert.InRange(m_view.Content!.Count, 4, 16);
    }

    [Fact]
    public void What_is_seen_stays_when_rows_above_turn_out_higher()
    {
        m_view.Vertical = 0.5f;
        m_bench.Frames(2);
        // The first row starts no lower than the upper edge and is at most 150 high, so this
        // second one starts at 150 at most. Moved down by 45 it is still within the 300 of the
        // view.
        int seen = m_list.Shown.Keys.Order().ElementAt(1);
        float before = TopOf(seen);
        m_bench.Move(500, 500);
        m_bench.Scroll(0.5f); // 45 units up, into rows whose height nobody knew
        m_bench.Frames();
        Assert.Equal(before + 45, TopOf(seen), 0.1f);
        AssertNoGap();
    }

    [Fact]
    public void A_conversation_stays_at_its_end_unless_one_reads_above()
    {
        m_list.StaysAtEnd = true;
        m_view.Vertical = 0;
        m_bench.Frames(3);
        m_list.Count += 3;
        m_bench.Frames(2);
        // Three more rows make 1002 the last index. It is shown only if the list has followed its
        // end.
        Assert.Contains(ROWS + 2, m_list.Shown.Keys);
        m_view.Vertical = 0.5f;
        m_bench.Frames(2);
        int[] seen = [.. m_list.Shown.Keys];
        m_list.Count++;
        m_bench.Frames(2);
        Assert.Equal(seen.Order(), m_list.Shown.Keys.Order());
        // Two rows are 30 + 50 = 80 high, less than the view, so they must come to rest at its
        // top.
        m_list.Count = 2;
        m_bench.Frames(60);
        Assert.Equal([0, 1], m_list.Shown.Keys.Order());
        Assert.Equal(0, TopOf(0), 0.5f);
    }

    [Fact]
    public void A_thing_leaves_its_list_to_the_side()
    {
        List<string> felt = [];
        // This Fill sets neither name nor height, so AssertNoGap can't be used in this test.
        m_list.Fill = (row, _) => row.SceneObject.GetOrAdd<Image>();
        m_list.Refresh();
        m_bench.Frames();
        var thing = m_list.Shown[3].SceneObject.Add<DragOut>();
        thing.Taken += _ => felt.Add("taken");
        thing.Moved += _ => felt.Add("moved");
        thing.LetGo += _ => felt.Add("let go");
        m_bench.Frames();
        var at = Camera.Main!.WorldToScreen(thing.Transform.ToWorld(new(0, -10, 0)));

        float scrolled = m_view.Content!.AnchoredPosition.Y;
        m_bench.Press(at.X, at.Y);
        // The first move goes along the list, so the gesture scrolls and stays a scroll, even when
        // it turns sideways later.
        m_bench.Move(at.X, at.Y + 30);
        m_bench.Move(at.X + 20, at.Y + 60);
        m_bench.Release();
        Assert.Empty(felt);
        Assert.Equal(scrolled + 30, m_view.Content.AnchoredPosition.Y, 10f);

        // Undoes the scrolling, so that the point measured before lies on the thing again.
        m_view.Vertical = 1;
        m_bench.Frames(30);
        m_bench.Press(at.X, at.Y);
        m_bench.Move(at.X + 20, at.Y);
        m_bench.Move(at.X + 60, at.Y);
        scrolled = m_view.Content.AnchoredPosition.Y;
        // Once the thing is taken, a move along the list must no longer scroll it.
        m_bench.Move(at.X + 60, at.Y + 50);
        m_bench.Release();
        Assert.Equal(["taken", "moved", "moved", "let go"], felt);
        Assert.Equal(scrolled, m_view.Content.AnchoredPosition.Y, 0.01f);
    }
}
