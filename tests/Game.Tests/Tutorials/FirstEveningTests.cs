/*
 * Measures a newcomer's way from signing in to his first own fight, as time on the game's clock
 * plus the time it takes to read. The pupil calls Read while he learns, and the test calls it
 * again afterwards; it gathers new words in m_words, which the local Note turns into minutes and
 * sets back after each stage.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Menus;

namespace Game.Tests.Tutorials;

/// <summary>How long a newcomer waits and reads until he fights for a rank.</summary>
public sealed class FirstEveningTests
{
    private const int WORDS_A_MINUTE = 200, MOST_MINUTES = 15;

    /// <summary>
    /// Kept for the whole evening, so words that come back in a later lesson cost nothing.
    /// </summary>
    private readonly HashSet<string> m_texts = [];
    private readonly List<string> m_story = [];
    private int m_words;

    [Fact]
    public void The_first_fight_that_counts_begins_within_a_quarter_of_an_hour()
    {
        using var game = FightPointer.Open(lesson: TutorialStep.Tuto1);
        var player = new Pupil(game) { Reads = Read };
        double total = 0, begin = Clock.Now;
        game.SignIn();
        foreach (var (lesson, until) in new[] { (1, TutorialStep.Tuto2), (2, TutorialStep.Tuto3), (3, TutorialStep.Tuto3Complete) })
        {
            player.Begin();
            player.Learn(lesson, () => ZepMain.PlayerProfile?.TutoStep == until);
            Note($"lesson {lesson}");
        }
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        var walk = new FightWalk(game);
        walk.LeaveMainMenu();
        Read();
        walk.Play(Moment.Turn);
        Read();
        Note("his own fight");
        Assert.True(total < MOST_MINUTES, string.Join('\n', m_story) + '\n' + player.Record);

        void Note(string what)
        {
            // 120 seconds of play and 300 new words make 2 + 1.5 = 3.5 minutes.
            double waits = (Clock.Now - begin) / 60, reading = (double)m_words / WORDS_A_MINUTE;
            total += waits + reading;
            m_story.Add($"{what}: {waits:0.0} minutes of play, {m_words} words in {reading:0.0} minutes; {total:0.0} minutes so far");
            (begin, m_words) = (Clock.Now, 0);
        }
    }

    /// <summary>Each text that comes into sight is read once, also those that nobody would read.</summary>
    private void Read()
    {
        // Texts without a letter, such as numbers, aren't read, nor are those that are faded to
        // half or less.
        foreach (var text in Scene.All<Text>().Where(static t => t.SceneObject.ActiveInScene && t.Value.Any(char.IsLetter) && IsSeen(CanvasGroup.Over(t.SceneObject))))
        {
            if (m_texts.Add(text.Value))
                m_words += text.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Length;
        }
    }

    private static bool IsSeen(CanvasGroup? group) => group == null || group.TotalAlpha > 0.5f;
}
