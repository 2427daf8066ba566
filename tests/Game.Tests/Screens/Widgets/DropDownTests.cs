/*
 * Checks a drop-down list: what its face shows, in which order it reports events, and that the
 * blocker it puts over the screen goes away with it. The constructor builds one list from DROP
 * with three entries and writes its events into m_said. Tests that need another surrounding wrap
 * the same DROP in a panel or a mask. Clicks are given from the middle of the screen, where the
 * face lies.
 */
using Corvane.ZEP.Core;
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class DropDownTests : IDisposable
{
    /// <summary>
    /// "label" and "placeHolderText" have to stay the first two children, since Face reads them by
    /// index. There is a template for text entries but none for images.
    /// </summary>
    private const string DROP = """
        <Image is="Button DropDownUI" size="200 40">
          <Text name="label"/> <Text name="placeHolderText" value="All gods"/>
          <Column name="content" anchor="0 0 1 0" pivot="0.5 1" size="0 200" childAlign="UpperCentre">
            <Image name="textPrefabs" is="Button DropDownElementUI" size="200 40" DropDownElementUI.image="none"> <Text name="label" anchor="fill"/> </Image>
          </Column>
        </Image>
        """;

    private readonly WidgetBench m_widgets = new();
    private readonly DropDownUI m_drop;
    private string m_said = "";

    public DropDownTests()
    {
        m_drop = m_widgets.Make<DropDownUI>(DROP);
        m_drop.OnOpen += () => m_said += "open ";
        m_drop.OnClose += () => m_said += "close ";
        m_drop.OnClick += () => m_said += "click ";
        // The first entry added becomes the selected one, and for it the face shows the
        // placeholder instead of its name.
        foreach (string god in new[] { "all", "Grask", "Yarrin" })
            m_drop.AddElement(god, null);
    }

    /// <summary>
    /// Inactive objects count too, so a blocker that was merely hidden would be noticed.
    /// </summary>
    private static int Blockers => Scene.All<Image>(inactive: true).Count(b => b.Name.EndsWith("_Blocker", StringComparison.Ordinal));

    /// <summary>What the face says.</summary>
    private string Face => string.Join(" ", Enumerable.Range(0, 2).Select(i => m_drop.Transform[i].SceneObject).Where(o => o.Active).Select(o => o.Get<Text>()!.Value));

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void The_first_entry_shows_the_placeholder_and_a_click_elsewhere_closes()
    {
        LoggedErrors.Expect("no template for entries");
        Assert.Equal("All gods", Face);
        m_widgets.Click(0, 0);
        m_widgets.Bench.Frames();
        // The face is 40 high and reaches down to -20, with the list below it. Entries of 40 put
        // "all" around -40 and "Grask" around -80.
        m_widgets.Click(0, -80);
        Assert.Equal(("Grask", "open click close "), (Face, m_said));
        m_widgets.Click(0, 0);
        m_widgets.Bench.Frames();
        // This is outside face and list, so it hits the blocker: the list closes and the choice
        // stays.
        m_widgets.Click(500, 300);
        Assert.Equal(("Grask", "open click close open click close "), (Face, m_said));
        m_widgets.Click(0, 0);
        m_widgets.Bench.Frames();
        m_widgets.Click(0, -40);
        Assert.Equal("All gods", Face);
        // An entry with a sprite needs the image template that DROP leaves out. It logs the
        // expected error and returns null.
        Assert.Null(m_drop.AddElement("without a template", Sprite()));
    }

    /// <summary>The screen below would close instead.</summary>
    [Fact]
    public void Escape_closes_only_the_list()
    {
        int below = 0;
        var shortcuts = new SceneObject("shortcuts").Add<ShortcutManager>();
        // Registered before the list opens. The open list takes the first Cancel for itself, and
        // only the second gets down to this handler.
        ShortcutManager.Register(Shortcut.Cancel, _ => ++below > 0);
        m_drop.ShowContent();
        shortcuts.Trigger(Shortcut.Cancel);
        Assert.Equal((false, 0), (m_drop.IsOpen, below));
        shortcuts.Trigger(Shortcut.Cancel);
        Assert.Equal(1, below);
    }

    [Fact]
    public void A_choice_made_before_the_first_showing_stays()
    {
        // The panel is inactive, so entries and choice are set before the list has been shown. Its
        // first showing must not go back to the first entry.
        var drop = m_widgets.Make<DropDownUI>($"""<Image name="panel" active="no" size="300 300">{DROP}</Image>""");
        drop.AddElement("all", null);
        var god = drop.AddElement("Grask", null)!;
        drop.SelectElement(god, false);
        drop.Transform.Parent!.SceneObject.Active = true;
        m_widgets.Bench.Frames(3);
        Assert.Equal((god, "Grask"), (drop.SelectedElement, drop.Label));
    }

    [Fact]
    public void A_list_reaches_beyond_the_view_around_it()
    {
        // The list from the constructor lies in the same place and could take the clicks.
        m_drop.SceneObject.Destroy();
        // The mask is 60 high and ends at -30, while the click goes to -80. It finds "Grask" only
        // if the open list isn't cut off or blocked by the mask.
        var drop = m_widgets.Make<DropDownUI>($"""<Object is="RectMask" size="300 60">{DROP}</Object>""");
        drop.AddElement("all", null);
        drop.AddElement("Grask", null);
        m_widgets.Click(0, 0);
        m_widgets.Bench.Frames();
        m_widgets.Click(0, -80);
        Assert.Equal("Grask", drop.Label);
    }

    [Theory]
    [InlineData("close")]
    [InlineData("disable")]
    [InlineData("deactivate")]
    [InlineData("destroy")]
    public void Its_blocker_goes_with_it(string how)
    {
        m_drop.ShowContent();
        m_widgets.Bench.Frames();
        Assert.Equal(1, Blockers);
        switch (how)
        {
            case "close": m_drop.HideContent(); break;
            case "disable": m_drop.Enabled = false; break;
            case "deactivate": m_drop.SceneObject.Active = false; break;
            default: m_drop.SceneObject.Destroy(); break;
        }
        m_widgets.Bench.Frames();
        // "close " is said in each of the four cases, even if the list is destroyed while open.
        Assert.Equal((0, "open close "), (Blockers, m_said));
    }

    [Fact]
    public void Cleared_it_forgets_entries_and_choice()
    {
        // Something other than the first entry is chosen, so a choice that outlived the clearing
        // would show up on the face.
        m_drop.SelectElement(m_drop.AddElement("Skarn", null)!, defaultValue: false);
        m_drop.ClearElements();
        m_widgets.Bench.Frames();
        Assert.Equal((1, "All gods"), (m_drop.Content.Count, Face)); // the template is left
        Assert.Null(m_drop.SelectedElement);
        var first = m_drop.AddElement("all", null);
        // After clearing, the next entry added counts as the first again and is selected by
        // itself.
        Assert.Same(first, m_drop.SelectedElement);
        Assert.Equal("All gods", Face);
    }

    private static Sprite Sprite() => new(Texture.White, new(0, 0, 1, 1), new(0.5f));
}
