/*
 * Checks that the build finds sounds nobody plays, controls that stay silent, and names of banks,
 * tunes and states that lead nowhere. Both tests work in two rounds on one ContentFolder: the
 * first build must tell the mistakes, then files are rewritten or deleted and the second must
 * succeed. The second round matters as much as the first, since it shows which ways of playing a
 * sound are enough.
 */
namespace ContentBuilder.Tests;

public sealed class SoundCheckTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void What_nobody_plays_and_what_is_silent_is_told()
    {
        // The name Bnk matches no file in the audio archive, and Bank.xml is not listed here. One
        // wrong letter therefore gives two mistakes, one from each side.
        m_folder["archives/data/AudioConfiguration.xml"] = """<AudioConfiguration> <banks> <Item name="Bnk" bundleName="audio" category="All"/> </banks> </AudioConfiguration>""";
        m_folder["archives/audio/a.sound"] = "<Sound> <Tone/> </Sound>";
        m_folder["archives/audio/Bank.xml"] = """<Bank name="Bank"> <Event path="event:/ui/click" files="a.sound"/> <Event path="event:/ui/shown" files="a.sound"/> </Bank>""";
        // Each object lacks something else: ok has no sound component, go has one without a sound,
        // the slider wants another component than a button, sound names an unknown event and is
        // played by nobody, and the cell's onDisplay is bound to nothing.
        m_folder["archives/ui/Screen.xml"] = """
            <Template>
              <Object>
                <Image name="ok" is="Button" size="10 10" transition="None"/>
                <Image name="go" is="Button AudioEventUIButton" size="10 10"/>
                <Image name="loudness" is="Slider" size="10 10"/>
                <Object name="sound" is="AudioEventSimple" AudioEventSimple.asset="event:/ui/clack"/>
                <SpriteRenderer name="cell" is="CellHighlight"/>
              </Object>
            </Template>
            """;
        // Compared with the banks that the AudioConfiguration lists, not with the files, which is
        // why Bnk is suggested and not Bank.
        m_folder["archives/environments/Pond.xml"] = """<EnvironmentBackgroundDefinition audioBankName="Bonk"/>""";
        // The tune menu is defined and used, so nothing may be said of it. The slip daft counts
        // twice: the state finds no such tune, and draft is left without a state. Button is a
        // component in the screen above, but that doesn't make it a state.
        m_folder["archives/ui/Singleton.xml"] = """
            <Template>
              <GameSingleton is="AudioManager">
                <musicDefinitions> <Item name="menu"/> <Item name="draft"/> </musicDefinitions>
                <musics> <Item stateBehaviourName="MainMenuState" name="menu"/> <Item stateBehaviourName="DraftState" name="daft"/> <Item stateBehaviourName="Dungeon"/> <Item stateBehaviourName="Button"/> </musics>
              </GameSingleton>
            </Template>
            """;
        string told = m_folder.Build();
        Assert.Contains("Pond.xml(1,34): The AudioConfiguration lists no bank Bonk, so it would be silent here; did you mean Bnk?", told);
        Assert.Contains("Nobody plays the sound event:/ui/shown", told);
        Assert.Contains("There is no sound event:/ui/clack", told);
        Assert.Contains("The Button 'ok' is silent; give it a component AudioEventUIButton", told);
        // The line break ends the name, so that AudioEventUIButton, which is for buttons, would
        // not pass here.
        Assert.Contains("The Slider 'loudness' is silent; give it a component AudioEventUI\n", told);
        Assert.Contains("There is no bank audio/Bnk; did you mean audio/Bank?", told);
        Assert.Contains("The AudioConfiguration doesn't list audio/Bank", told);
        Assert.Contains("CellHighlight.onDisplay of 'cell' is silent", told);
        Assert.Contains("'go' has no clickSoundAsset", told);
        Assert.Contains("Nothing plays 'sound'", told);
        Assert.Contains("There is no tune daft; did you mean draft?", told);
        Assert.Contains("No state has the tune draft", told);
        Assert.DoesNotContain("the tune menu", told);
        Assert.Contains("There is no state Dungeon\n", told);
        Assert.Contains("There is no state Button", told);

        // Now both events have a use: the button's click plays one, and the cell's onDisplay plays
        // the other through the object sound.
        m_folder["archives/ui/Screen.xml"] = """
            <Template>
              <Object>
                <Image name="ok" is="Button AudioEventUIButton" clickSoundAsset="event:/ui/click" size="10 10"/>
                <Object name="sound" is="AudioEventSimple" AudioEventSimple.asset="event:/ui/shown"/>
                <SpriteRenderer name="cell" is="CellHighlight" onDisplay="@sound.Play"/>
              </Object>
            </Template>
            """;
        // One for each language, of which only the player's is loaded.
        m_folder["archives/data/AudioConfiguration.xml"] = """
            <AudioConfiguration> <banks> <Item name="EN" bundleName="audio" category="All" localized="yes"/> <Item name="FR" bundleName="audio" category="All" localized="yes"/> </banks> </AudioConfiguration>
            """;
        // Both languages have the same two events, and one use of an event is enough for both
        // banks.
        m_folder["archives/audio/EN.xml"] = """<Bank name="EN"> <Event path="event:/ui/click" files="a.sound"/> <Event path="event:/ui/shown" files="a.sound"/> </Bank>""";
        m_folder["archives/audio/FR.xml"] = """<Bank name="FR"> <Event path="event:/ui/click" files="a.sound"/> <Event path="event:/ui/shown" files="a.sound"/> </Bank>""";
        // These three still hold mistakes from the first round and would keep the build from
        // succeeding.
        m_folder.Delete("archives/audio/Bank.xml");
        m_folder.Delete("archives/environments/Pond.xml");
        m_folder.Delete("archives/ui/Singleton.xml");
        Assert.StartsWith("Built", m_folder.Build());
    }

    [Fact]
    public void Each_file_is_told_what_is_silent_in_it_and_nobody_who_only_places_it()
    {
        m_folder["archives/data/AudioConfiguration.xml"] = """<AudioConfiguration> <banks> <Item name="Bank" bundleName="audio" category="All"/> </banks> </AudioConfiguration>""";
        m_folder["archives/audio/a.sound"] = "<Sound> <Tone/> </Sound>";
        m_folder["archives/audio/Bank.xml"] = """<Bank name="Bank"> <Event path="event:/a" files="a.sound"/> </Bank>""";
        // Nothing in this file plays the sound, and One places a Bell without playing it either,
        // so the mistake is told here, where the sound is.
        m_folder["archives/ui/Bell.xml"] = """<Template> <AudioEventSimple asset="event:/a"/> </Template>""";
        // The braces make a parameter sound with event:/a as its default. A bare Key clicks, but
        // one with an empty sound is silent.
        m_folder["archives/ui/Key.xml"] = """<Template> <Image is="Button AudioEventUIButton" clickSoundAsset="{sound=event:/a}" size="10 10" transition="None"/> </Template>""";
        // The hum is bound, but only to Stop, which doesn't count as playing it. The object beside
        // has an Animator, so its message also offers a call from a clip.
        m_folder["archives/ui/One.xml"] = """
            <Template>
              <Object>
                <Image name="ok" is="Button" size="10 10" transition="None"/>
                <AudioEventSimple name="beside" is="Animator" asset="event:/a"/>
                <AudioEventLoop name="hum" asset="event:/a"/>
                <SpriteRenderer is="CellHighlight" onDisplay="@hum.Stop"/>
                <Bell name="bell"/> <Key/>
              </Object>
            </Template>
            """;
        // Placing One doesn't repeat One's mistakes here. The empty sound of the Key is this
        // file's own doing and is told at the Key in column 13, under the name Image, which is the
        // root of that template.
        m_folder["archives/ui/Two.xml"] = """
            <Template>
              <Object>
                <Image name="ok" is="Button" size="10 10" transition="None"/>
                <One/> <Key sound=""/>
              </Object>
            </Template>
            """;
        // The whole log is compared, so the order by file and line, and the count, are checked as
        // well.
        Assert.Equal("""
            content/archives/ui/Bell.xml(1,13): Nothing plays 'AudioEventSimple'; bind a moment to "@.Play"
            content/archives/ui/One.xml(3,6): The Button 'ok' is silent; give it a component AudioEventUIButton
            content/archives/ui/One.xml(4,6): Nothing plays 'beside'; bind a moment to "@beside.Play", or let a clip of its Animator call it: <Call to="Play"/>
            content/archives/ui/One.xml(5,6): Nothing plays 'hum'; bind a moment to "@hum.Play"
            content/archives/ui/Two.xml(3,6): The Button 'ok' is silent; give it a component AudioEventUIButton
            content/archives/ui/Two.xml(4,13): 'Image' has no clickSoundAsset, so a click on it is silent
            6 mistakes; nothing was built.
            """, m_folder.Build());

        // Shows the ways to play a sound: the clip Ring calls Play on the root, which has the
        // Animator, and the cell's onDisplay plays both the hum and the Bell, which is a template
        // of its own.
        m_folder["archives/ui/One.xml"] = """
            <Template>
              <AudioEventSimple is="Animator" asset="event:/a">
                <AudioEventLoop name="hum" asset="event:/a"/>
                <SpriteRenderer is="CellHighlight" onDisplay="@hum.Play; @bell.Play"/>
                <Bell name="bell"/>
              </AudioEventSimple>
              <Clip name="Ring" seconds="1"> <Call to="Play"/> </Clip>
            </Template>
            """;
        // This Bell is played by nobody, yet the build succeeds: Bell.xml is unchanged, and it is
        // enough that One plays its Bell.
        m_folder["archives/ui/Two.xml"] = "<Template> <Object> <One/> <Bell/> </Object> </Template>";
        Assert.StartsWith("Built", m_folder.Build());
    }
}
