/*
 * Opens the graveyard window with numbered cards, scrolls its strip and turns what the scene shows
 * into one string such as "1 2 3 4 | 5 - 12", so that layout and pile counts are compared
 * together. Open and Scroll each run two frames before a test reads the slots again. Look sorts
 * the slots by their place on screen and reads the labels through Text, so the tests judge what is
 * displayed and not a list that the window keeps.
 */
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Game.Tests.Fights;

/// <summary>The cards of a graveyard: the newest is number 1, and what doesn't fit lies in piles at both ends.</summary>
public sealed class PileStripTests : IDisposable
{
    private readonly GameBench m_game = FightPointer.Open();

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Cards_are_side_by_side_or_counted_in_piles()
    {
        m_game.SignIn();
        m_game.See<AnimatedMenu>(UIMenu.MainMenuUI);
        var window = Open(cards: 12);
        Assert.Equal("1 2 3 4 | 5 - 12", Look(window));

        // The window has grown since the cards were laid out first.
        Scroll(window, 0.5f);
        // Four of the twelve cards are whole, so eight are hidden; half way along they are split
        // four and four.
        Assert.Equal("1 - 4 | 5 6 7 8 | 9 - 12", Look(window));
        Scroll(window, 1);
        Assert.Equal("1 - 8 | 9 10 11 12", Look(window));

        Scroll(window, 0);
        window.RemoveCard(new CardInstanceId(12));
        window.InsertCard(Card(20), 2);
        window.AddCard(Card(21));
        m_game.Bench.Frames(2);
        // Twelve cards less one removed plus two new ones make thirteen, of which four are whole
        // and nine are counted.
        Assert.Equal("1 2 3 4 | 5 - 13", Look(window));
        Assert.Equal([21, 11, 10, 9], Slots(window).Take(4).Select(s => s.CardView!.CardInstance!.Id.Value));
        Scroll(window, 1);
        // Index 2 of the insertion counts from the oldest card: 1, 2, 20, 3. The strip runs from
        // newest to oldest, so its end reads 3, 20, 2, 1.
        Assert.Equal([3, 20, 2, 1], Slots(window).TakeLast(4).Select(s => s.CardView!.CardInstance!.Id.Value));
    }

    private static ICardInstance Card(int id) => FightSession.MakeCardInstance(id, tradingCard: 1);

    private static List<CardPileSlot> Slots(GraveyardUI window)
    {
        var slots = new List<CardPileSlot>();
        window.SceneObject.AllBelow(slots);
        return [.. slots.OrderBy(s => s.Transform.Position.X)];
    }

    /// <summary>The numbers of the cards that can be seen whole, and what the piles beside them say.</summary>
    private static string Look(GraveyardUI window)
    {
        var slots = Slots(window);
        float width = ((RectTransform)slots[0].Transform).Rect.Width * slots[0].Transform.WorldScale.X;
        // The cards of a pile are squeezed together, below the whole one beside it.
        var whole = slots.Where((_, i) => IsFree(i) || IsFree(i + 1));
        string[] parts = [Text(window, "leftCountText"), string.Join(' ', whole.Select(s => Text(s, "indexText"))), Text(window, "rightCountText")];
        return string.Join(" | ", parts.Where(p => p.Length > 0));

        // True when slot i begins more than a card's width after its left neighbour. The first
        // index and the one past the end give false, so an outer slot is judged by its one
        // neighbour alone.
        bool IsFree(int i) => i > 0 && i < slots.Count && slots[i].Transform.Position.X - slots[i - 1].Transform.Position.X > width;
    }

    private static string Text(Component below, string name)
    {
        var texts = new List<Text>();
        below.SceneObject.AllBelow(texts);
        // A label that isn't found reads as empty, which lets Look leave that pile out; two labels
        // of one name would throw.
        return texts.Where(t => t.Name == name).Select(t => t.Value).SingleOrDefault("");
    }

    private GraveyardUI Open(int cards)
    {
        GameSingleton.Instance.Run(GameSingleton.Instance.ShowWindow<GraveyardUI>(UIMenu.GraveyardUI,
            w => w.SetInfo([.. Enumerable.Range(1, cards).Select(Card)], FightSide.Allied)));
        var window = m_game.See<GraveyardUI>(UIMenu.GraveyardUI);
        m_game.Bench.Frames(2);
        return window;
    }

    private void Scroll(GraveyardUI window, float to)
    {
        var strips = new List<ScrollView>();
        window.SceneObject.AllBelow(strips);
        strips.Single().Horizontal = to;
        m_game.Bench.Frames(2);
    }
}
