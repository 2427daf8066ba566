/*
 * Checks the sound components of a template against a small bank made for the purpose. The
 * constructor writes the sound, the bank and the template, builds them, puts a copy of the
 * template into the scene and waits for the audio manager to boot. Each test then picks what it
 * needs, mostly by name through Find, drives it, and counts running instances with Playing or
 * reads a shared parameter. Time moves only when a test steps the bench, so sounds started without
 * a step in between still count together.
 */
using Corvane.ZEP.Sounds;

namespace Game.Tests.Sounds;

/// <summary>The sound components of a template, with a bank whose events each play for two seconds or for ever.</summary>
public sealed class AudioEventTests : IDisposable
{
    private readonly TestContent m_content = new();

    public AudioEventTests()
    {
        m_content["builtin/Audio/long.sound"] = "<Sound> <Tone seconds='2'/> </Sound>";
        // The events share one two-second tone, so they differ only by their attributes. Only
        // event:/loop never ends by itself; its fade of 0.1 is what the first test has to wait out
        // after stopping it.
        m_content["builtin/Audio/Master.xml"] = """
            <Bank name="Master">
              <Event path="event:/long" files="long.sound" volume="deck 0:0 3:1"/> <Event path="event:/loop" loop="yes" fade="0.1" files="long.sound"/>
              <Event path="event:/over" files="long.sound"/> <Event path="event:/on" files="long.sound"/> <Event path="event:/off" files="long.sound"/>
            </Bank>
            """;
        // The names are the handles for Find. "fixed" and "given" differ in useParameteredEvent,
        // and "sequence" starts inactive so that it leaves deck alone until its test wakes it.
        m_content["builtin/Things.xml"] = """
            <Template>
              <Object>
                <AudioManager name="audio"> <parameterDefinitions> <Item link="deck" name="deck"/> </parameterDefinitions> </AudioManager>
                <AudioEventLoop name="loop" asset="event:/loop"/>
                <AudioEvent name="kept" asset="event:/long" oneShot="no"/>
                <AudioEventParametered name="fixed" asset="event:/over"/>
                <AudioEventParametered name="given" asset="event:/on" useParameteredEvent="yes"/>
                <Toggle name="toggle" is="AudioEventUIToggle" overSoundAsset="event:/over" clickSoundAsset="event:/on" unselectSoundAsset="event:/off"/>
                <EvolutiveBackgroundAudioEvent name="board"> <level1 link="deck" value="1"/> <level2 link="deck" value="2"/> <level3 link="deck" value="3"/> </EvolutiveBackgroundAudioEvent>
                <AudioEventParameterSequence name="sequence" active="no">
                  <parameters> <Item durationMin="1" durationMax="1"> <parameterTarget link="deck" value="5"/> </Item> <Item durationMin="1" durationMax="1"> <parameterTarget link="deck" value="6"/> </Item> </parameters>
                </AudioEventParameterSequence>
              </Object>
            </Template>
            """;
        // The order matters: the entries must be in place before Build, and the manager waited for
        // belongs to the template that is copied.
        m_content.Build();
        Content.Builtin<SceneObject>("Things")!.Copy();
        m_content.Bench.Until(static () => ZepMain.AudioManager!.Booted);
    }

    public void Dispose() => m_content.Dispose();

    /// <summary>
    /// Inactive objects are included because "sequence" starts as one. Single throws when a name is
    /// missing or used twice.
    /// </summary>
    private T Find<T>(string name) where T : Component => Scene.All<T>(inactive: true).Single(c => c.Name == name);

    private static int Playing(string sound) => SoundSystem.Playing("event:/" + sound).Length;

    [Fact]
    public void What_ends_by_itself_outlives_its_object_and_what_does_not_is_stopped()
    {
        Find<AudioEventLoop>("loop").Play();
        Find<AudioEvent>("kept").Play();
        Assert.Equal((1, 1), (Playing("loop"), Playing("long")));
        Find<AudioEventLoop>("loop").SceneObject.Destroy();
        Find<AudioEvent>("kept").SceneObject.Destroy();
        // Long enough for the loop's fade, yet short of the two seconds of event:/long, which
        // therefore still counts.
        m_content.Bench.Frames(30);
        Assert.Equal((0, 1), (Playing("loop"), Playing("long")));
        // With the 30 frames before, 150 have passed since the start, and the tone must have run
        // out.
        m_content.Bench.Frames(120);
        Assert.Equal(0, Playing("long"));
    }

    [Fact]
    public void What_comes_together_is_heard_once()
    {
        // No frame passes between the six requests, so they merge into one instance. Four frames
        // later a request counts as new and starts a second beside the first, which still plays.
        for (int i = 0; i < 6; i++)
            ZepMain.AudioManager!.PlayAsset("event:/long", null, oneShot: true);
        Assert.Equal(1, Playing("long"));
        m_content.Bench.Frames(4);
        ZepMain.AudioManager!.PlayAsset("event:/long", null, oneShot: true);
        Assert.Equal(2, Playing("long"));
    }

    [Fact]
    public void A_parameter_comes_from_the_template_or_from_the_caller()
    {
        var (set, given) = (Find<AudioEventParametered>("fixed"), Find<AudioEventParametered>("given"));
        // Crossed on purpose: "fixed" ignores a call that brings a value, and "given" ignores one
        // without. Swapped round below, each starts exactly one instance.
        set.Play(1);
        given.Play();
        Assert.Equal((0, 0), (Playing("over"), Playing("on")));
        set.Play();
        given.Play(1);
        Assert.Equal((1, 1), (Playing("over"), Playing("on")));
    }

    [Fact]
    public void A_toggle_is_heard_only_under_the_pointer()
    {
        var toggle = Find<Toggle>("toggle");
        var pointer = new PointerEvent();
        toggle.IsOn = true;
        Assert.Equal(0, Playing("on"));
        // Entering plays the "over" sound, and from then on switching off and on plays one sound
        // each.
        Pointers.Send(toggle.SceneObject, PointerKind.Enter, pointer);
        toggle.IsOn = false;
        toggle.IsOn = true;
        Assert.Equal((1, 1, 1), (Playing("over"), Playing("off"), Playing("on")));
        Pointers.Send(toggle.SceneObject, PointerKind.Exit, pointer);
        // Assignment runs from right to left, so the toggle stops being interactable before it is
        // switched off. No frame passes in this test, so the earlier sounds still run and
        // unchanged counts mean that nothing new began.
        toggle.IsOn = toggle.Interactable = false;
        Pointers.Send(toggle.SceneObject, PointerKind.Enter, pointer);
        Assert.Equal((1, 1, 1), (Playing("over"), Playing("off"), Playing("on")));
    }

    [Fact]
    public void Shared_parameters_follow_the_board_and_sequences_go_round()
    {
        float Deck() => ZepMain.AudioManager!.GetParameterValue(AudioParameterLink.deck);
        var board = Find<EvolutiveBackgroundAudioEvent>("board");
        // The first reading is taken before any level is set and must be 1. LEVEL_1 then gives 2,
        // LEVEL_3 gives 3 and LEVEL_0 gives 1 again, so LEVEL_0 takes the value of the template's
        // level1.
        var heard = new List<float> { Deck() };
        foreach (var level in (EvolutiveBackgroundLevel[])[EvolutiveBackgroundLevel.LEVEL_1, EvolutiveBackgroundLevel.LEVEL_3, EvolutiveBackgroundLevel.LEVEL_0])
        {
            board.SetLevel(level);
            heard.Add(Deck());
        }
        Find<AudioEventParameterSequence>("sequence").SceneObject.Active = true;
        // Each item lasts one second and 62 frames must carry the sequence just past it: 5 at once
        // on waking, then 6, then 5 again as it starts over.
        for (int i = 0; i < 3; i++)
        {
            heard.Add(Deck());
            m_content.Bench.Frames(62);
        }
        Assert.Equal([1, 2, 3, 1, 5, 6, 5], heard);
    }
}
