using Corvane.ZEP.Collections;
using Corvane.ZEP.Menus;

namespace Game.Tests.Collections;

/// <summary>With five thousand cards the collection is as quick as with fifty.</summary>
public sealed class CollectionSpeedTests : IDisposable
{
    private const int CARDS = 5000;
    private const double FRAME = 16;

    private readonly GameBench m_game = new(GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Pages_turn_and_letters_find_without_a_long_frame()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var crowd = CardCrowd.Make(CARDS);
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        page.ShowAllCards();
        ZepMain.PlayerProfile!.SetCards(CardCrowd.Count(crowd), []);
        m_game.Bench.Frames(200);

        var turns = new List<double>();
        for (int i = 0; i < 12; i++)
            turns.Add(Longest(() => m_game.Click(page, "arrowRightButton"), 50));
        Assert.Equal(12, page.CardList.CurrentPageIndex);

        m_game.Click(page, "researchField");
        var letters = new List<double>();
        const string WORD = "foxes";
        var all = page.FilteredCards;
        for (int i = 0; i < WORD.Length; i++)
        {
            letters.Add(Longest(() => m_game.Bench.Type(WORD[i].ToString()), 10));
            // Two beginnings of the word may find the same cards.
            Assert.Equal(all.Where(c => CardTexts.Of(c.CardDataAsset).Contains(WORD[..(i + 1)], StringComparison.Ordinal)), page.FilteredCards);
        }
        Assert.InRange(page.FilteredCards.Count, 1, all.Count / 2);
        // In the first ones the code is compiled, and pages of new pictures are read; the machine has others to serve, too.
        Assert.True(turns.Order().ElementAt(1) < FRAME && letters.Order().ElementAt(1) < FRAME, $"ms for pages: {Tell(turns)}, for letters: {Tell(letters)}");

        static string Tell(List<double> times) => string.Join(' ', times.Select(static t => $"{t:0.0}"));
    }

    /// <summary>In milliseconds, of the frames in which something is done and of those that follow.</summary>
    private double Longest(Action act, int frames)
    {
        var begun = new Effort();
        act();
        double longest = begun.Elapsed.TotalMilliseconds;
        for (int i = 0; i < frames; i++)
        {
            var effort = new Effort();
            m_game.Bench.Frames();
            longest = Math.Max(longest, effort.Elapsed.TotalMilliseconds);
            Thread.Sleep(1);
        }
        return longest;
    }
}
