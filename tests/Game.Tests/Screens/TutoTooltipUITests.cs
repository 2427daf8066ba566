/*
 * Opens hints over the main menu of a signed-in game and checks which hint survives, what closes
 * it and whether it covers what it points at. xUnit builds a new instance for each case, so the
 * game, the menu and m_heard start afresh. Show hands over a closing callback that writes the
 * hint's name into m_heard, so that string is the order in which hints were closed. See only waits
 * for a hint to settle, so Show has to come before it.
 */
using Corvane.ZEP.Menus;
using static Corvane.ZEP.Screens.TutoTooltipUI;

namespace Game.Tests.Screens;

public sealed class TutoTooltipUITests : IDisposable
{
    private readonly GameBench m_game = new();
    private readonly MainMenuUI m_menu;
    private string m_heard = "";

    public TutoTooltipUITests()
    {
        m_game.SignIn();
        m_menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(120); // the menu gives its own hints when its quests have slid in
    }

    public void Dispose() => m_game.Dispose();

    private static TutoTooltipUI? Current => UICreator.Instance.GetUI<TutoTooltipUI>(UIMenu.TutoTooltipUI);

    private RectTransform Target(string name) => GameBench.Find<RectTransform>(m_menu, name);

    /// <summary>
    /// The name is both the text on the hint and its entry in m_heard, with a space behind it to
    /// keep entries apart.
    /// </summary>
    private void Show(string name, string target, float x, float y, Priority priority = Priority.NORMAL, bool withBlocker = false)
        => Display(name, Target(target), new(x, y), withBlocker: withBlocker, onClose: () => m_heard += name + " ", priority: priority);

    private TutoTooltipUI See(string name)
    {
        // Current is null while the hint is still being made, so the null check comes before the
        // look at its menu state.
        m_game.Until(() => Current is var hint && hint != null && hint.Get<AnimatedMenu>()!.CurrentState == AnimatedMenu.State.IDLE, name);
        Assert.Contains(Scene.All<Text>(), t => t.Value == name);
        return Current!;
    }

    [Fact]
    public void The_more_important_hint_stays_and_equal_ones_replace_each_other()
    {
        Show("low", "shopButton", 0.5f, 1, Priority.LOW);
        Show("first", "shopButton", 0.5f, 1); // while the other one is being made
        Show("second", "shopButton", 0.5f, 1);
        // "low" gave way to a more important hint and "first" to an equal one. "second" is still
        // open and so isn't in the record.
        Assert.Equal("low first ", m_heard);
        See("second");
        Show("low", "shopButton", 0.5f, 1, Priority.LOW);
        // Neither showing nor closing with LOW may touch a NORMAL hint; the 20 frames give a wrong
        // change time to appear.
        CloseCurrent(Priority.LOW, unloadImmediate: true);
        m_game.Bench.Frames(20);
        See("second");
        Show("third", "playButton", 1, 0.5f);
        Assert.Equal("low first second ", m_heard);
        var third = See("third");
        CloseCurrent(Priority.NORMAL, unloadImmediate: false);
        // The callback has run by the time CloseCurrent returns, while the hint itself may live
        // some frames longer, hence the wait below.
        Assert.Equal("low first second third ", m_heard);
        m_game.Until(() => third == null, "the hint to go");
        Assert.Empty(Scene.All<TutoTooltipUI>(inactive: true));
    }

    [Fact]
    public void With_a_blocker_it_is_pressed_away_but_not_at_once()
    {
        Show("read this", "collectionButton", 0.5f, 0.5f, withBlocker: true);
        var hint = See("read this");
        // While "goOn" is missing, a press on the blocker is swallowed: the hint stays and m_heard
        // remains empty. Once the 60 frames have passed "goOn" is there, and the same press closes
        // it.
        Assert.Equal((true, false), (GameBench.Has(hint, "friend"), GameBench.Has(hint, "goOn")));
        m_game.Click(m_menu, "shopButton");
        Assert.Equal("", m_heard);
        m_game.Bench.Frames(60);
        Assert.True(GameBench.Has(hint, "goOn"));
        Picture("centre");
        m_game.Click(m_menu, "shopButton");
        Assert.Equal("read this ", m_heard);
        m_game.Until(() => Current == null, "the hint to go");
    }

    [Fact]
    public void What_it_points_at_works_at_the_first_press_while_all_else_waits()
    {
        string pressed = "";
        foreach (string name in new[] { "playButton", "shopButton" })
            GameBench.Find<Button>(m_menu, name).Click += () => pressed += name + " ";
        Show("this way", "shopButton", 0.5f, 1, withBlocker: true);
        See("this way");
        Picture("blocked");
        m_game.Click(m_menu, "playButton");
        // The press on the other button reaches neither that button nor the hint. One press on the
        // target then does both: the button clicks and the hint closes.
        Assert.Equal(("", ""), (pressed, m_heard));
        m_game.Click(m_menu, "shopButton");
        Assert.Equal(("shopButton ", "this way "), (pressed, m_heard));
    }

    private static void Picture(string name)
    {
        // Pictures are written only if the variable names a folder; otherwise this does nothing
        // and the tests run the same.
        if (Environment.GetEnvironmentVariable("ZEP_PICTURES") is { } folder)
            Bench.Screenshot(Path.Combine(folder, $"hint-{name}.png"));
    }

    [Theory]
    [InlineData("collectionButton", 0.5f, 1)]
    [InlineData("collectionButton", 0, 0.5f)]
    [InlineData("playButton", 1, 0.5f)]
    [InlineData("shopButton", 0.5f, 0)]
    public void All_of_it_is_on_the_screen_and_nothing_is_in_its_way(string target, float x, float y)
    {
        Show("A packet is waiting for you. Open it!", target, x, y);
        var hint = See("A packet is waiting for you. Open it!");
        Picture($"{target}-{x}-{y}");
        var frame = (RectTransform)hint.SceneObject.Below<Column>()!.Transform;
        var canvas = ((RectTransform)hint.Transform).Rect;
        // The frame's corners go through world space into the hint's own space, as the canvas
        // rectangle is given there. The check allows one unit for rounding.
        var least = hint.Transform.ToLocal(frame.ToWorld(new(frame.Rect.Min, 0)));
        var most = hint.Transform.ToLocal(frame.ToWorld(new(frame.Rect.Max, 0)));
        Assert.True(least.X >= canvas.Min.X - 1 && least.Y >= canvas.Min.Y - 1 && most.X <= canvas.Max.X + 1 && most.Y <= canvas.Max.Y + 1, $"{least} {most} in {canvas}");
        bool isPressed = false;
        GameBench.Find<Button>(m_menu, target).Click += () => isPressed = true;
        // A click at the target arrives only if the hint doesn't lie over it.
        m_game.Click(m_menu, target);
        Assert.True(isPressed);
    }
}
