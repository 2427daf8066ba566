/*
 * Reads templates written as markup and checks the scene objects, component fields, events and
 * clips that come of them, and the messages for mistakes. The small components at the top are the
 * targets that the markup fills. Markup goes through MarkupFile.Parse to TemplateReader.Read,
 * which asks a TextScope for styles, for templates used as elements and for assets named in
 * attributes. What Read returns is a template that isn't active in the scene; the tests copy it
 * and look at the copy.
 */
using System.Numerics;
using System.Text;

namespace Engine.Tests;

[NeedsRect]
public partial class Label : Component
{
    [Authored] public string Words { get; set; } = "";
    [Authored] public Colour Ink { get; set; }
}

public partial class Knob : Component
{
    [Authored] public Label? Caption;
    [Authored] public event Action? Click;
    [Authored] public event Action<int>? Turned;
    [Authored] public Vector3 Force;

    /// <summary>
    /// Click comes before Turned, and the 7 is what a handler written without an argument of its
    /// own receives. The order of the calls that the test expects rests on both.
    /// </summary>
    public void Press()
    {
        Click?.Invoke();
        Turned?.Invoke(7);
    }
}

public enum Size
{
    Small,
    Large,
}

public partial class Fold
{
    [Authored] public string Name = "";
    [Authored] public Size Size;
    [Authored] public Label? On;
}

public partial class Question : Component
{
    /// <summary>
    /// Markup and messages call this field "yes", without the prefix. As it is neither nullable nor
    /// given a value here, a template without a fitting object is refused with "Question needs yes
    /// (Knob)"; m_no may stay null.
    /// </summary>
    [Authored] private Knob m_yes;
    [Authored] private Knob? m_no;
    [Authored] private Label m_title;
    /// <summary>
    /// Nothing in the markup names this list. It is filled by kind, with the labels on and below
    /// the question in the order of the tree.
    /// </summary>
    [Authored] private List<Label> m_labels;
    [Authored] private List<Fold> m_folds = [];
    [Authored] private Dictionary<Size, string> m_names = [];
    [Authored] private Animator m_moves;
    [Authored] private SceneObject? m_row;

    /// <summary>
    /// Answer and Close write here, so that the order and the arguments of calls made by events can
    /// be compared.
    /// </summary>
    public readonly List<string> Called = [];

    public (Knob Yes, Knob? No, Label Title, Animator Moves, SceneObject? Row) Parts => (m_yes, m_no, m_title, m_moves, m_row);
    public (List<Label> Labels, List<Fold> Folds, Dictionary<Size, string> Names) Lists => (m_labels, m_folds, m_names);

    [Callable] public void Answer(int with) => Called.Add($"answer {with}");
    [Callable] public void Close() => Called.Add("close");
}

public sealed class TemplateTests : IDisposable
{
    private const string LOOKS = """
        <Styles>
          <Value name="gold" is="#FFD76AFF"/>
          <Style name="body" on="Label" ink="$gold" size="300 40"/>
          <Style name="title" from="body" words="?" Knob.force="0 0 1"/>
        </Styles>
        """;
    /// <summary>
    /// "{text=OK}" is a parameter with a default: a use that gives text="Yes" gets "Yes" as its
    /// words. Slot marks where the children of the use go, here between "inner" and "last".
    /// </summary>
    private const string KNOB = """
        <Template>
          <Label is="Knob" words="{text=OK}" size="100 50"> <Label name="inner" anchor="fill"/> <Slot/> <Object name="last"/> </Label>
          <Clip name="Flash" seconds="1"> <Track field="Label.ink" keys="0:#FFFFFF 1:#000000"/> </Clip>
        </Template>
        """;
    private const string FRAME = """
        <Template> <Object is="Animator" anchor="fill"> <Object name="page"> <Slot/> </Object> </Object> </Template>
        """;

    private readonly Bench m_bench = new();
    /// <summary>
    /// RoundKnob is KNOB without its clip. Replace finds the clip only if the text agrees to the
    /// blank, indentation included; after a change to KNOB alone, RoundKnob would silently keep it.
    /// </summary>
    private readonly TextScope m_scope = new(LOOKS) { ["RoundKnob"] = KNOB.Replace("""
          <Clip name="Flash" seconds="1"> <Track field="Label.ink" keys="0:#FFFFFF 1:#000000"/> </Clip>
        """, ""), ["Frame"] = FRAME, ["FlashingKnob"] = KNOB };

    public void Dispose() => m_bench.Dispose();

    private SceneObject Read(string text)
    {
        // Read reports mistakes through the callback, so they are gathered and must be none before
        // the result is used as not null.
        var problems = new List<string>();
        var read = TemplateReader.Read(MarkupFile.Parse("T.xml", Encoding.UTF8.GetBytes(text)), m_scope, p => problems.Add(p.ToString()));
        Assert.Empty(problems);
        return read!;
    }

    [Fact]
    public void A_template_is_filled_by_name_by_kind_and_by_what_it_says()
    {
        var template = Read("""
            <Template>
              <Frame is="Question" row="RoundKnob">
                <Label name="title" style="title" words="Sure?"/>
                <RoundKnob name="yes" text="Yes" click="@.Close; @.Answer(3)" turned="@.Answer" at="10 20" turn="90" scale="2" Knob.caption="@caption">
                  <Label name="mark"/>
                  <Set at="inner" words="i" name="caption"/>
                </RoundKnob>
                <folds> <Item name="a" size="Large" on="@mark"/> <Item name="b"/> </folds>
                <names> <Item key="Large" value="big one"/> </names>
              </Frame>
              <Clip name="Open" seconds="0.5"> <Track on="yes" field="Transform.localScale" keys="0:1 0.5:3"/> <Call at="0.1" to="Answer" with="9"/> </Clip>
            </Template>
            """);
        Assert.False(template.ActiveInScene);
        var question = template.Copy().Get<Question>()!;
        var (yes, no, title, moves, row) = question.Parts;
        // No object is called "no", so the optional field stays null although there are knobs in
        // the template.
        Assert.Equal(("yes", "title", null), (yes.Name, title.Name, no));
        Assert.Equal("RoundKnob", row!.Name);
        Assert.Equal("Yes", yes.Get<Label>()!.Words);
        Assert.Equal("caption", yes.Caption!.Name);
        // The words written on the element win over the "?" of its style. The ink comes from
        // "body", which "title" builds on, by way of $gold: D7 is 215 and 6A is 106.
        Assert.Equal(("Sure?", new Colour(1, 215 / 255f, 106 / 255f)), (title.Words, title.Ink));
        // The markup gives the title no Knob; the style's "Knob.force" brings the component along
        // with its value.
        Assert.Equal(new Vector3(0, 0, 1), title.Get<Knob>()!.Force);
        Assert.Equal("title yes caption mark", string.Join(" ", question.Lists.Labels.Select(l => l.Name)));
        // "mark" has taken the place of the slot, between the template's own children.
        Assert.Equal(["caption", "mark", "last"], Enumerable.Range(0, 3).Select(i => yes.Transform[i].Name));
        Assert.Equal("page", title.Transform.Parent!.Name);
        Assert.Equal("big one", question.Lists.Names[Size.Large]);
        Assert.Equal(("a", Size.Large, "mark"), (question.Lists.Folds[0].Name, question.Lists.Folds[0].Size, question.Lists.Folds[0].On!.Name));
        var place = (RectTransform)yes.Transform;
        // Place and scale come from the use, while the size of 100 by 50 is still that of the
        // template's root.
        Assert.Equal((new Vector2(10, 20), new Vector2(100, 50), new Vector3(2)), (place.AnchoredPosition, place.SizeDelta, place.LocalScale));
        Assert.Equal(90, place.LocalEuler.Z, 3);
        yes.Press();
        // Click runs its two calls as they are written, the second with its own 3. Turned names
        // Answer without an argument and so hands on the event's 7.
        Assert.Equal("close, answer 3, answer 7", string.Join(", ", question.Called));
        Assert.Equal("Open", Assert.Single(moves.Clips).Name);
    }

    [Fact]
    public void A_place_is_measured_from_its_anchor()
    {
        var root = Read("""
            <Template> <Label size="1000 500">
              <Label anchor="fill"/> <Label inset="10 20 30 40"/> <Label anchor="topRight" at="-5 -6" size="100 50"/> <Label anchor="0 1 1 1" size="0 80"/>
            </Label> </Template>
            """).Copy().Transform;
        // Insets count from left, bottom, right and top: 1000 - 10 - 30 = 960 and 500 - 20 - 40 =
        // 440. A named corner also becomes the pivot, so the right edge lies at 995 and the left
        // one at 895. Four numbers leave the pivot in the middle: a height of 80 at the upper edge
        // reaches from 460 to 540.
        Assert.Equal(["0 0 1000 500", "10 20 960 440", "895 444 100 50", "0 460 1000 80"], Enumerable.Range(0, 4).Select(i => Place((RectTransform)root[i])));

        // Corner 0 is the lower left and corner 2 the upper right. The root is centred on the
        // origin, so adding half its size makes its lower left corner zero.
        static string Place(RectTransform t)
        {
            var corners = new Vector3[4];
            t.WorldCorners(corners);
            return FormattableString.Invariant($"{corners[0].X + 500} {corners[0].Y + 250} {corners[2].X - corners[0].X} {corners[2].Y - corners[0].Y}");
        }
    }

    /// <summary>
    /// Columns count from 1 in the whole line. "&lt;Template&gt; " takes 11 characters and the
    /// place is that of the name, not of the bracket, so an element's name stands at 13 and the
    /// first attribute of a Label at 19.
    /// </summary>
    [Theory]
    [InlineData("<Label wrds='x'/>", "(1,19): Label has no wrds; did you mean words?")]
    [InlineData("<Labl/>", "(1,13): There is no component and no template Labl; did you mean Label?")]
    [InlineData("<Label ink='red'/>", "(1,19): 'red' is not #RRGGBB or #RRGGBBAA")]
    [InlineData("<Label style='titel'/>", "(1,19): No styles file has the style titel; did you mean title?")]
    [InlineData("<Label words='$silver'/>", "(1,19): No styles file has the value $silver")]
    [InlineData("<Label anchor='middle'/>", "(1,19): 'middle' is not fill, topLeft, top, topRight, left, centre, right, bottomLeft, bottom, bottomRight or four numbers")]
    [InlineData("<Knob click='@x.Close'/>", "(1,18): This file has no object @x")]
    [InlineData("<Knob click='@.Close'/>", "(1,18): 'Knob' has no operation Close")]
    [InlineData("<Knob caption='@'/>", "(1,18): @ has no Label on or below it")]
    [InlineData("<Object is='Animator'> <Question> <Label name='title'/> </Question> </Object>", "(1,36): Question needs yes (Knob)")]
    [InlineData("<Object is='Animator'> <RoundKnob><Set at='outer'/></RoundKnob> </Object>", "(1,51): RoundKnob has no object 'outer'; there is inner, last")]
    [InlineData("<Object is='Label Animator' enabled='no'/> <Clip name='c'> <Track field='Label.ink' keys='0:1 x'/> </Clip>", "(1,96): 'x' is no key; write time:value or time:value:in:out")]
    [InlineData("<Object is='Animator'/> <Clip name='c'> <Track on='a' field='active' keys='0:no'/> </Clip>", "(1,59): The track finds nothing to change: there is no 'a' below 'Object'")]
    [InlineData("<Object is='Animator'/> <Clip name='c'> <Track on='a' field='b' keys='0:1'/> </Clip>", "(1,59): The track finds nothing to change: there is no 'a' below 'Object'")]
    [InlineData("<Loop/>", "Loop.xml(1,13): Loop would hold itself")]
    [InlineData("<Label></Labl>", "(1,21): The 'Label' start tag on line 1 position 13 does not match the end tag of 'Labl'.")]
    public void A_mistake_is_told_with_its_place_and_what_would_be_right(string text, string expected)
    {
        m_scope["Loop"] = "<Template> <Loop/> </Template>";
        var problems = new List<string>();
        // Malformed markup ends in an exception, whereas mistakes of meaning go to the callback.
        // Both land in one list, so that the cases can be told in the same way.
        try
        {
            TemplateReader.Read(MarkupFile.Parse("T.xml", Encoding.UTF8.GetBytes($"<Template> {text} </Template>")), m_scope, p => problems.Add(p.ToString()));
        }
        catch (ContentException e)
        {
            problems.Add(e.Message);
        }
        // Only the first problem counts, as one mistake may lead to others. An expected text that
        // names its own file, as the loop's does, is taken as it is.
        Assert.Equal(expected.StartsWith('(') ? "T.xml" + expected : expected, problems.FirstOrDefault());
    }

    /// <summary>Templates that stand in the test.</summary>
    private sealed class TextScope : AssetScope
    {
        private readonly Dictionary<string, MarkupFile> m_files = [];

        /// <summary>
        /// Styles has its value before this body runs, as property initialisers come first.
        /// </summary>
        internal TextScope(string styles) => Styles.Add(MarkupFile.Parse("looks.xml", Encoding.UTF8.GetBytes(styles)), p => Assert.Fail(p.ToString()));

        internal override Styles Styles { get; } = new();

        internal string this[string name]
        {
            set => m_files[name] = MarkupFile.Parse(name + ".xml", Encoding.UTF8.GetBytes(value));
        }

        /// <summary>
        /// Reads the template anew at each call, with this scope, so that it may use others in
        /// turn. A mistake in it fails the test at once. The asset is named after its key, which is
        /// how the test recognises the row.
        /// </summary>
        internal override bool TryFind(Type type, string name, out EngineObject? asset, out string? problem)
        {
            problem = m_files.ContainsKey(name) ? null : $"no {name}";
            asset = problem == null ? TemplateReader.Read(m_files[name], this, p => Assert.Fail(p.ToString())) : null;
            if (asset != null)
                asset.Name = name;
            return asset != null;
        }

        internal override MarkupFile? FindTemplate(string name) => m_files.GetValueOrDefault(name);
    }
}
