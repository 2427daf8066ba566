/*
 * Checks the background behind the screens: the effects it wears for an event, and how it fades in
 * and out. See starts the game at the intro and returns the background that UICreator holds.
 */
using Corvane.ZEP.Menus;

namespace Game.Tests.Menus;

public sealed class UniverseBackgroundUITests : IDisposable
{
    private readonly GameBench m_game = new();

    public void Dispose() => m_game.Dispose();

    private UniverseBackgroundUI See()
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        return UICreator.Instance.UniverseBackground!;
    }

    [Fact]
    public void It_is_dressed_for_the_event_of_who_knows_the_game()
    {
        var background = See();
        var urls = GameSingleton.CurrentServerInfo!.Urls!;
        foreach (string name in new[] { "noel", "saint_quorrel", "fin_drowsel", "plimm", "halloween" })
        {
            urls.CurrentEvent = name;
            // Without a finished tutorial there is no effect, whatever the event.
            PlayerPreferences.HasFinishedTuto = false;
            background.DisplaySpecialEventFxs();
            Assert.Equal("", Seen());
            PlayerPreferences.HasFinishedTuto = true;
            background.DisplaySpecialEventFxs();
            // The object is named after the event without underscores: "saint_quorrel" gives
            // "saintquorrelfxobject". Halloween has no effect here.
            Assert.Equal(name == "halloween" ? "" : name.Replace("_", "", StringComparison.Ordinal) + "fxobject", Seen());
        }
        urls.CurrentEvent = "noel";
        background.DisplaySpecialEventFX = false;
        Assert.Equal("", Seen());

        // Lists the active direct children except the background itself, so a leftover from the
        // event before would show up as a second name.
        string Seen() => string.Join(' ', Enumerable.Range(0, background.Transform.Count).Select(i => background.Transform[i]).Where(t => t.SceneObject.Active && t.Name != "background").Select(t => t.SceneObject.Name.ToLowerInvariant()));
    }

    [Fact]
    public void The_last_word_counts_also_when_it_is_repeated()
    {
        var background = See();
        var group = background.Get<CanvasGroup>()!;
        foreach (bool[] words in new bool[][] { [true], [true, true, false], [false, true], [true, false, true] })
        {
            // The words come without a frame between them, so fades overlap, and only the last may
            // decide the final alpha.
            foreach (bool visible in words)
                background.SetState(visible);
            m_game.Bench.Frames(60);
            Assert.Equal(words[^1] ? 1 : 0, group.Alpha);
        }
        background.Disable();
        Assert.False(background.SceneObject.Active);
    }
}
