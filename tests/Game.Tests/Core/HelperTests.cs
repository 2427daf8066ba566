/*
 * Checks small helpers in three groups. HelperTests covers text, sorting, shuffling and plain
 * pools, and needs no scene. DrawnHelperTests renders to an offscreen texture to check the bytes
 * of a TGA file. SceneHelperTests works on scene objects and lets its bench run frames wherever
 * tweens or coroutines need time.
 */
using Corvane.ZEP.Core;

namespace Game.Tests.Core;

public sealed class HelperTests
{
    /// <summary>
    /// Accents and case are ignored on both sides, in Cyrillic as well, and an empty search finds
    /// everything.
    /// </summary>
    [Theory]
    [InlineData("Été chaud", "ete CH", true)]
    [InlineData("Été", "été x", false)]
    [InlineData("Été", "", true)]
    [InlineData("Ёлка", "елка", true)]
    public void Cards_are_found_whatever_their_accents(string text, string searched, bool found)
        => Assert.Equal(found, text.FuzzySearch(searched));

    [Fact]
    public void Texts_are_tidied()
    {
        Assert.Equal("Hello  World", "hello  wORLD".ToTitleCase());
        // Quotes are removed only as a pair around the text: a lone quote is not its own partner
        // and stays.
        Assert.Equal(["\"", "", "a\""], new[] { "\"", "\"\"", "a\"" }.Select(s => s.RemoveQuote()));
        Assert.Equal("Ete", "Été".RemoveAccents());
        Assert.Equal(3, StringUtility.CommonPrefixLength("/give", "/gift"));
        Assert.Equal(["0", "999", "1 000", "1 234 567"], new uint[] { 0, 999, 1000, 1234567 }.Select(n => n.ToStringWithSeparators()));
        Assert.Equal(["+5", "0", "-12"], new[] { 5, 0, -12 }.Select(n => n.ToStringSigned()));
    }

    [Fact]
    public void Names_with_numbers_stand_in_the_players_order()
    {
        // Digits are compared as a number, so item2 stands before item10. The long run of nines is
        // more than a signed 64-bit integer holds and still has to sort last without an overflow.
        string[] names = ["item10", "item2b", "item", "item99999999999999999999", "2 wolves", "item1", "item2"];
        Assert.Equal(["2 wolves", "item", "item1", "item2", "item2b", "item10", "item99999999999999999999"], names.NaturalOrder(n => n));
    }

    [Fact]
    public void Shuffling_gives_each_item_once_and_follows_the_seed()
    {
        Chance.Seed(3);
        int[] first = [.. Enumerable.Range(0, 20).Shuffle(Chance.Between)];
        // The same seed again must give the same order. The fixed seed also keeps the check for a
        // changed order repeatable.
        Chance.Seed(3);
        Assert.Equal(first, Enumerable.Range(0, 20).Shuffle(Chance.Between));
        Assert.Equal(Enumerable.Range(0, 20), first.Order());
        Assert.NotEqual(Enumerable.Range(0, 20), first);
        Assert.Empty(Array.Empty<int>().Shuffle(Chance.Between));
    }

    [Fact]
    public void Small_collection_helpers()
    {
        var counts = new Dictionary<string, int>();
        // The last argument is put when the key is missing, which gives 1; the middle one is added
        // when it exists, so 1 + 2 = 3.
        Assert.Equal((1, 3), (counts.AdjustOrPut("a", 2, 1), counts.AdjustOrPut("a", 2, 1)));
        var list = new List<int> { 1, 2, 2 };
        // Only one of the two 2s goes, and the search for 7 finds nothing and changes nothing.
        list.RemoveFirst(i => i == 2);
        list.RemoveFirst(i => i == 7);
        list.AddRepeated(5, 2);
        Assert.Equal([1, 2, 5, 5], list);
        Assert.Equal(ButtonState.Held, Enums.Parse<ButtonState>("Held"));
        // Unlike Enum.Parse, which accepts numbers as text, this helper takes names only.
        Assert.Throws<ArgumentException>(() => Enums.Parse<ButtonState>("1"));
    }

    [Fact]
    public void A_plain_pool_hands_out_what_came_back_first()
    {
        int made = 0;
        // The third request gets null from CreateItem, and the pool passes that on instead of
        // throwing.
        var pool = new ObjectPool<string> { CreateItem = () => made < 2 ? $"item {made++}" : null };
        string one = pool.GetFreeItem(out _)!;
        pool.GetFreeItem(out bool reused);
        Assert.False(reused);
        Assert.Null(pool.GetFreeItem(out _));
        pool.ReleaseItem(one);
        // Releasing twice must not list the item twice, or two callers could later be given the
        // same one.
        pool.ReleaseItem(one);
        Assert.Equal([one], pool.FreeList);
        pool.ReleaseAllItem();
        // Both items are free now, and the one released earliest comes out first.
        Assert.Same(one, pool.GetFreeItem(out reused));
        Assert.True(reused);
    }
}

public sealed class DrawnHelperTests
{
    [Fact]
    public void What_was_drawn_becomes_a_tga_file()
    {
        using var bench = new Bench(GraphicsMode.Offscreen, 64, 64);
        var texture = new RenderTexture(4, 2);
        texture.Create();
        var camera = new SceneObject("camera").Add<Camera>();
        (camera.Target, camera.ClearColour) = (texture, new Colour32(10, 20, 30, 255));
        camera.Render();
        byte[] file = texture.EncodeToTGA();
        // A header of 18 bytes, then 4 x 2 pixels of 4 bytes each: 50 in all.
        Assert.Equal(18 + 4 * 2 * 4, file.Length);
        // The first 22 bytes are the header and one pixel. Width 4 and height 2 are stored low
        // byte first, 32 is the bits per pixel, and the colour (10, 20, 30, 255) is written as
        // blue, green, red, alpha.
        Assert.Equal([0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 2, 0, 32, 8, 30, 20, 10, 255], file[..22]);
    }
}

public sealed class SceneHelperTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void Copies_of_a_template_are_used_again()
    {
        var template = new SceneObject("row", rect: true).Add<Image>();
        var pool = new ComponentPool<Image>("rows", template);
        var a = pool.GetFreeItem(out bool reused);
        var b = pool.GetFreeItem(out _);
        var c = pool.GetFreeItem(out _);
        Assert.False(reused);
        pool.ReleaseAllItem();
        Assert.False(c.SceneObject.Active);
        Assert.Equal("rows", c.Transform.Parent!.Name);
        // After ReleaseAllItem the copy made last is handed out first, unlike in the plain pool
        // above.
        Assert.Same(c, pool.GetFreeItem(out reused));
        Assert.True(reused);
        b.SceneObject.DestroyNow(); // a free one that somebody destroyed is not handed out
        Assert.Same(a, pool.GetFreeItem(out _));
        pool.Destroy();
        // A copy in use outlives its pool; releasing it afterwards only switches it off.
        pool.ReleaseItem(a);
        Assert.False(a.SceneObject.Active);
        Assert.False(a == null);
    }

    [Fact]
    public void Rectangles_grow_around_their_pivot()
    {
        var parent = (RectTransform)new SceneObject("parent", rect: true).Transform;
        var r = (RectTransform)new SceneObject("r", rect: true).Transform;
        r.SetParent(parent, keepWorld: false);
        r.Pivot = new(0, 0.5f);
        r.SizeDelta = new(10, 10);
        r.AnchoredPosition = new(5, 5);
        var before = r.LocalPosition;
        r.SetSize(new(30, 20));
        // The pivot is at the left edge, half way up, so the rectangle grows to the right and
        // equally up and down while its position stays.
        Assert.Equal((new(30, 20), before), (r.Rect.Size, r.LocalPosition));
        r.SetHeight(40);
        r.LocalScale = new(2, 1, 1);
        // Width 30 at scale 2 gives 60, so the centre lies 30 to the right of the pivot. Height 40
        // is not scaled, and the middle pivot leaves the centre's height unchanged.
        Assert.Equal(new Bounds(before + new System.Numerics.Vector3(30, 0, 0), new(60, 40, 0)), r.GetRectLocalBounds());
        r.SceneObject.Active = false;
        Assert.Equal(r.GetRectLocalBounds(), parent.GetChildrenLocalBounds()); // the first child counts in any state
        Assert.Equal(default, r.SceneObject.GetCanvasBounds(includeChildren: true, includeInactive: true).Size);
    }

    [Fact]
    public void A_faded_group_is_only_active_while_it_is_seen()
    {
        var group = new SceneObject("group", rect: true).Add<CanvasGroup>();
        group.TweenAlpha(1, 0, 0.1f);
        m_bench.Frames(10);
        Assert.False(group.SceneObject.Active);
        // The group is inactive at this point, so the tween has to wake it itself and cannot
        // depend on the group's own updates.
        group.TweenAlpha(0, 1, 0.1f);
        m_bench.Frames(3);
        Assert.True(group.SceneObject.Active);
    }

    [Fact]
    public void Curves_are_led_to_another_end()
    {
        static Curve Line(float to) => new(new CurveKey(0, 0), new CurveKey(1, to / 2), new CurveKey(2, to));
        var move = new Vector3Curve(Line(2), Line(4), Line(0));
        // Keys before the last are moved by the first vector and the last key by the second. X
        // held 0, 1, 2 and becomes 0 + 10, 1 + 10, 2 + 20.
        move.Transform(new(10, 0, 0), new(20, 0, 1), (key, offset) => key + offset);
        Assert.Equal((10, 11, 22), (move.X[0].Value, move.X[1].Value, move.X[2].Value));
        Assert.Equal((0, 1), (move.Z[1].Value, move.Z[2].Value));
        // The third curve has no keys, so there is no end to move, and the call throws.
        Assert.Throws<ArgumentException>(() => new Vector3Curve(Line(1), Line(1), new()).Transform(default, default, (k, _) => k));
    }

    [Fact]
    public void Listeners_that_take_their_time_play_one_after_the_other()
    {
        LoggedErrors.Expect("on purpose");
        var game = new SceneObject("Game").Add<GameSingleton>();
        var said = new List<string>();
        CoroutineEvent<string>? played = null;
        // The event is still null here; starting it must give an empty run, so callers need no
        // check.
        Assert.False(played.StartCoroutines("x").MoveNext());
        played += name => Say(name + 1, 2);
        // Throws when called, before there is a coroutine to run. The error is logged and the
        // listeners after it still play.
        played += _ => throw new InvalidOperationException("on purpose");
        played += name => Say(name + 2, 0);
        played += name => Say(name + 3, 1);
        var run = game.Run(played.StartCoroutines("x"));
        m_bench.Frames(10);
        Assert.Equal("x1 x1. x2 x2. x3 x3.", string.Join(' ', said));
        Assert.False(run.Running);

        // As an iterator it adds its name only when first stepped, not when the listener is
        // called, so the order in the list shows when each one really plays.
        System.Collections.IEnumerator Say(string name, int frames)
        {
            said.Add(name);
            for (; frames > 0; frames--)
                yield return null;
            said.Add(name + ".");
        }
    }

    [Fact]
    public void Triggers_and_simulated_clicks_reach_a_button()
    {
        var o = new SceneObject("button", rect: true);
        int clicks = 0;
        var button = o.Add<Button>();
        button.Click += () => clicks++;
        Action<PointerEvent> note = _ => clicks += 10;
        o.Add<PointerTrigger>().Add(PointerKind.Click, note);
        InputUtility.SimulateClickOn(button);
        o.Get<PointerTrigger>()!.Remove(PointerKind.Click, note);
        InputUtility.SimulateClickOn(button);
        button.Interactable = false;
        InputUtility.SimulateClickOn(button);
        // The first click counts 1 for the button and 10 for the trigger, the second only 1
        // because the trigger was removed, and the third nothing because the button is not
        // interactable: 12.
        Assert.Equal(12, clicks);
    }

    [Fact]
    public void A_trigger_takes_only_what_it_was_asked_for()
    {
        var trigger = new SceneObject("row", rect: true).Add<PointerTrigger>();
        trigger.Add(PointerKind.Enter, static _ => { });
        // Goes through every pointer kind, so a trigger that claims one nobody registered for
        // fails here.
        Assert.Equal([PointerKind.Enter], Enum.GetValues<PointerKind>().Where(trigger.Takes)); // a list above still scrolls
    }
}
