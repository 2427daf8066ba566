namespace ContentBuilder.Tests;

public sealed class SoundCheckTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void What_nobody_plays_and_what_is_silent_is_told()
    {
        m_folder["archives/data/AudioConfiguration.xml"] = """<AudioConfiguration> <banks> <Item name="Bnk" bundleName="audio"/> </banks> </AudioConfiguration>""";
        m_folder["archives/audio/a.sound"] = "<Sound> <Tone/> </Sound>";
        m_folder["archives/audio/Bank.xml"] = """<Bank name="Bank"> <Event path="event:/ui/click" files="a.sound"/> <Event path="event:/ui/shown" files="a.sound"/> </Bank>""";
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
        m_folder["archives/environments/Pond.xml"] = """<EnvironmentBackgroundDefinition audioBankName="Bonk"/>""";
        m_folder["archives/ui/Singleton.xml"] = """
            <Template>
              <GameSingleton is="AudioManager">
                <musicDefinitions> <Item name="menu"/> <Item name="draft"/> </musicDefinitions>
                <musics> <Item stateBehaviourName="MainMenuState" name="menu"/> <Item stateBehaviourName="DraftState" name="daft"/> <Item stateBehaviourName="Dungeon"/> </musics>
              </GameSingleton>
            </Template>
            """;
        string told = m_folder.Build();
        Assert.Contains("Pond.xml(1,34): The AudioConfiguration lists no bank Bonk, so it would be silent here; did you mean Bnk?", told);
        Assert.Contains("Nobody plays the sound event:/ui/shown", told);
        Assert.Contains("There is no sound event:/ui/clack", told);
        Assert.Contains("The Button 'ok' is silent; give it a component AudioEventUIButton", told);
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

        m_folder["archives/data/AudioConfiguration.xml"] = """<AudioConfiguration> <banks> <Item name="Bank" bundleName="audio"/> </banks> </AudioConfiguration>""";
        m_folder["archives/ui/Screen.xml"] = """
            <Template>
              <Object>
                <Image name="ok" is="Button AudioEventUIButton" clickSoundAsset="event:/ui/click" size="10 10"/>
                <Object name="sound" is="AudioEventSimple" AudioEventSimple.asset="event:/ui/shown"/>
                <SpriteRenderer name="cell" is="CellHighlight" onDisplay="@sound.Play"/>
              </Object>
            </Template>
            """;
        m_folder.Delete("archives/environments/Pond.xml");
        m_folder.Delete("archives/ui/Singleton.xml");
        Assert.StartsWith("Built", m_folder.Build());
    }
}
