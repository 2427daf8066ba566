/*
 * Tests how FightObjectFxHandler attaches effects to a scene object, finds them by key and lets
 * them run out. Template writes a small effect into test content, builds and loads it; tests then
 * advance time in tenths of a second and read the visible phases from the names of the active
 * children.
 */
using Corvane.ZEP.Fights.Effects;

namespace Game.Tests.Fights;

public enum Aura
{
    Fire,
}

public enum Mark
{
    Star,
}

public sealed class FightObjectFxTests : IDisposable
{
    /// <summary>
    /// Both keys have the value 0 and differ only in their enum type, so a handler that compared
    /// values alone would mix them up.
    /// </summary>
    private static readonly FxKey s_fire = new(typeof(Aura), 0), s_star = new(typeof(Mark), 0);

    private readonly TestContent m_content = new();
    private readonly SceneObject m_summon = new("summon");
    private readonly FightObjectFxHandler m_effects;

    public FightObjectFxTests() => m_effects = new(m_summon);

    public void Dispose() => m_content.Dispose();

    private FightObjectFx Template(string phases, string how = "")
    {
        // Each word becomes a particle system: "spawn idle" gives spawnParticleSystem and
        // idleParticleSystem. Only idle loops; the others emit for 0.3 seconds, and particles live
        // 0.2.
        string parts = string.Concat(phases.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(p => $"""<Particles name="{p}ParticleSystem" active="no" seconds="0.3" rate="20" life="0.2 0.2" loop="{(p == "idle" ? "yes" : "no")}"/>"""));
        m_content["looks/Glow.xml"] = $"<Template> <FightObjectFxParticleSystem {how}> {parts} </FightObjectFxParticleSystem> </Template>";
        m_content.Build();
        var opening = Archive.Open("looks");
        // Opening the archive takes frames, so they must be run before Result can be used.
        m_content.Bench.Until(() => opening.Done);
        return opening.Result!.Load<SceneObject>("Glow")!.Get<FightObjectFx>()!;
    }

    private void Tenths(int count) => m_content.Bench.Frames(count, 0.1);

    /// <summary>Which phases of an effect can be seen; "gone" when it has destroyed itself.</summary>
    private static string Shown(FightObjectFx effect)
        => effect == null ? "gone" : string.Join(' ', effect.Transform.Names());

    [Fact]
    public void Effects_are_kept_by_type_and_value()
    {
        var template = Template("idle");
        var fire = m_effects.Attach(new(typeof(Aura), 0), template, 0);
        // An equal key gives back the living effect, and the new layer 3 is ignored: the effect
        // stays on 0.
        Assert.Same(fire, m_effects.Attach(s_fire, template, 3));
        Assert.Equal(0, fire.Transform[0].Get<Particles>()!.SortingLayer);
        var star = m_effects.Attach(s_star, template, 3);
        Assert.NotSame(fire, star);
        Assert.Equal(3, star.Transform[0].Get<Particles>()!.SortingLayer);
        // Destroyed without the handler's knowledge, the effect must count as absent: Remove
        // returns false and GetInstance null.
        star.SceneObject.DestroyNow();
        Assert.False(m_effects.Remove(s_star));
        Assert.Null(m_effects.GetInstance(s_star));
        m_effects.Clear();
        Assert.Equal((0, false), (m_summon.Transform.Count, m_effects.Remove(s_fire)));
    }

    /// <summary>
    /// At 5 tenths the 0.3 second spawn is over and idle shows; at 1 tenth it still spawns. Removal
    /// then leads to die if there is such a phase, while a spawn under way is finished first,
    /// unless instantKill ends the effect at once.
    /// </summary>
    [Theory]
    [InlineData("spawn idle die", "", 5, "idle", "die")]
    [InlineData("spawn idle", "", 5, "idle", "idle")]
    [InlineData("spawn idle die", "", 1, "spawn", "spawn")] // it stops when the burst is over
    [InlineData("spawn idle die", "instantKill=\"yes\"", 1, "spawn", "gone")]
    [InlineData("", "", 1, "", "gone")]
    public void They_begin_last_and_end(string phases, string how, int tenths, string before, string after)
    {
        var effect = m_effects.Attach(s_fire, Template(phases, how), 0);
        Tenths(tenths);
        // Names come in the order of the children, so the end of the text is the latest visible
        // phase; earlier ones may still be active.
        Assert.EndsWith(before, Shown(effect));
        Assert.True(m_effects.Remove(s_fire));
        Tenths(1);
        Assert.EndsWith(after, Shown(effect));
        if (after == "gone")
            return;
        effect.Stop(); // once is enough
        Assert.EndsWith(after, Shown(effect));
        // With the tenth before, this makes a full second since the removal, enough for the burst
        // and its last particles.
        Tenths(9);
        Assert.Equal("gone", Shown(effect));
    }

    [Fact]
    public void An_effect_that_was_out_of_sight_goes_on()
    {
        var effect = m_effects.Attach(s_fire, Template("spawn idle"), 0);
        m_summon.Active = false;
        Tenths(5);
        m_summon.Active = true;
        // One visible tenth would normally still show spawn, so idle proves that the 0.5 hidden
        // seconds did not hold the effect back.
        Tenths(1);
        Assert.EndsWith("idle", Shown(effect));
    }
}

internal static class EffectNames
{
    internal static IEnumerable<string> Names(this Transform effect)
    {
        foreach (var child in effect)
        {
            // Phases that are not running are inactive children, so they are left out;
            // "idleParticleSystem" is given as "idle".
            if (child.SceneObject.Active)
                yield return child.Name.Replace("ParticleSystem", "");
        }
    }
}
