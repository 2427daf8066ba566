/*
 * Checks the analyzer's rules by compiling small pieces of game code with Snippet.Check and
 * comparing its report, a text such as "ENG001 4", with the expected one. Every piece starts with
 * the same one-line set of types, followed by a statement inside a method, an overridden callback
 * or the members of a component. The expected line numbers depend on that layout. Compiler errors
 * and warnings are in the report too, so a piece that doesn't compile cleanly also fails its test.
 */
namespace Analyzer.Tests;

public sealed class RuleTests
{
    private const string TYPES = """
        public interface ITarget : IComponent { void Hit(); } public partial class Card : Component, ITarget { public int Life; public void Hit() { } public Card? Next; public IEnumerator Fade() { yield return null; } protected override void WhenEnabled() => Life++; }
        """ + "\n";

    /// <summary>
    /// The first text is the expected rule: empty stands for ENG001, "ok" for no report, anything
    /// else is the rule's id. The pairs show the borders: card == null passes where card is null is
    /// reported, yet for the interface ITarget and the unbound T even == is reported. A discarded
    /// Fade() is reported, one that is stored or passed on is not.
    /// </summary>
    public static TheoryData<string, string> Statements => new()
    {
        { "", "card?.Hit();" },
        { "", "var other = card ?? card!.Next;" },
        { "", "card ??= card!.Next;" },
        { "", "if (card is null) return;" },
        { "", "if (card is not { } c) return;" },
        { "", "if (anything is Card c) c.Hit();" },
        { "", "if (anything is Card) return;" },
        { "", "var n = anything switch { Card c => c.Life, _ => 0 };" },
        { "", "switch (anything) { case Card c: c.Hit(); break; }" },
        { "", "switch (card) { case null: break; }" },
        { "", "if (anything is List<Card> { Count: 1 } and [null]) return;" },
        { "ok", "if (card == null || card.Next != null) return;" },
        { "ok", "if (anything.Is(out Card? c)) c.Hit();" },
        { "ok", "if (text is null || text?.Length == 0 || anything is string { Length: 2 } || (anything ?? text) == null) return;" },
        { "ok", "card!.Next = null; changed?.Invoke();" },
        { "ENG002", "target?.Hit();" },
        { "ENG002", "if (target == null) return;" },
        { "ENG002", "if (null != target) return;" },
        { "ENG002", "if (target is null) return;" },
        { "ENG002", "if (any == null) return;" },
        { "ENG002", "if (any is T) return;" },
        { "ok", "if (target.Gone() || any.Gone() || bound == null || number.Equals(null)) return;" },
        { "ENG001", "bound?.Hit();" },
        { "ENG003", "card!.Fade();" },
        { "ENG003", "Local(); static IEnumerator Local() { yield break; }" },
        { "ok", "card!.Run(card.Fade()); var steps = card.Fade(); new Stack<IEnumerator>().Pop();" },
    };

    [Theory]
    [MemberData(nameof(Statements))]
    public async Task A_statement_that_misses_the_dead_or_runs_nothing_is_refused(string rule, string statement)
    {
        string found = await Snippet.Check(TYPES + $$"""
            static class Game {
            static void Test<T, TBound, TNumber>(Card? card, object? anything, string? text, ITarget? target, T? any, TBound? bound, TNumber number, Action? changed) where TBound : Card where TNumber : struct {
            {{statement}}
            } }
            """);
        Assert.Equal(rule switch { "" => "ENG001 4", "ok" => "", _ => rule + " 4" }, found);
    }

    /// <summary>
    /// Card overrides WhenEnabled but not WhenDisabled, so a subclass that leaves out the base call
    /// is reported for the first alone. A call under a condition is enough.
    /// </summary>
    [Theory]
    [InlineData("protected override void WhenEnabled() { Life = 1; }", "ENG004 2")]
    [InlineData("protected override void WhenEnabled() { if (Life > 0) base.WhenEnabled(); }", "")]
    [InlineData("protected override void WhenDisabled() { Life = 1; }", "")]
    public async Task A_callback_of_a_base_class_must_be_called(string member, string expected)
        => Assert.Equal(expected, await Snippet.Check(TYPES + $"public partial class Summon : Card {{ {member} }}"));

    /// <summary>
    /// An [Authored] field draws no compiler warning for being unassigned, even beside an explicit
    /// constructor, whereas the bare field draws two. The other cases show which shapes the
    /// attributes refuse, such as readonly, static or a property, and that a nested component must
    /// be partial.
    /// </summary>
    [Theory]
    [InlineData("[Authored] Card m_next; [Authored] int m_life; [Authored] event Action? OnClose; [Callable] void Close() { }", "")]
    [InlineData("[Authored] Card m_next; public Summon() { }", "")]
    [InlineData("Card m_next;", "CS0169 2, CS8618 2")]
    [InlineData("[Authored] readonly int m_life;", "ENG011 2")]
    [InlineData("[Authored] static int s_life;", "ENG011 2")]
    [InlineData("[Authored] int Life2 => 2;", "ENG011 2")]
    [InlineData("[Authored] event Func<int>? OnClose;", "ENG011 2")]
    [InlineData("[Callable] void Hit(int a, int b) { }", "ENG012 2")]
    [InlineData("[Callable] IEnumerator Hit2() { yield break; }", "ENG012 2")]
    [InlineData("class Inner : Component;", "ENG010 2")]
    [InlineData("private partial class Inner<T> : Component { [Authored] List<T>? m_all; private partial class Innermost : Inner<int>; }", "")]
    public async Task Authored_members_need_no_code_that_fills_them(string members, string expected)
        => Assert.Equal(expected, await Snippet.Check(TYPES + $"public partial class Summon : Component {{ {members} }}"));
}
