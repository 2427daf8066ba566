/*
 * Plays real fights through the pointer and reads the explanations that the screen then shows.
 * FightPointer begins the fight, plays cards and moves or clicks the pointer, while the bench runs
 * frames until tooltips have opened or closed. Words gathers all the text of open explanations,
 * and the tests compare it with what GameSingleton gives for a key in the current language. Places
 * lists what can be pointed at, for the round through five languages. Begin has to come first in a
 * test, since board, hand and screen are read through statics of the running fight.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Tutorials;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>Everything on the screen says what it is, in the player's words, as soon as the pointer rests on it.</summary>
public sealed partial class ExplainTests : IDisposable
{
    // Frames, of 60 a second: a hover.
    private const int HOVER = 60;

    private static readonly string[] s_languages = ["EN", "FR", "ES", "BR", "RU"];

    /// <summary>
    /// The rival thinks briefly so that turns pass fast. A turn of 15 minutes keeps the player's
    /// own clock from running out during the long rounds of pointing.
    /// </summary>
    private readonly GameBench m_game = Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(15) }, [3001, 3021, 3004, 3104, 3002, 3103, 3005, 3101]);
    private readonly FightPointer m_pointer;

    /// <summary>
    /// A field initialiser cannot use another instance field, so the pointer is made here.
    /// </summary>
    public ExplainTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Whatever_the_pointer_rests_on_is_explained_in_five_languages()
    {
        m_pointer.Begin();
        for (int turn = 0; turn < 5; turn++)
        {
            // The hand is asked again after each card, because a play changes which cards are
            // usable and where they can go. The last target is taken each time, and the loop ends
            // when no usable card has one.
            while (Hand.Cards.FirstOrDefault(c => c.Usable && Targets(c).Count > 0) is var card && card != null)
                m_pointer.Play(card, Targets(card)[^1]);
            m_pointer.EndTurn();
            m_game.Until(() => IsMyTurn, "the next turn");
        }
        m_game.Bench.Frames(120);
        // Signs that creatures got in the fight are explained with what their cards say.
        ZepMain.BoardSynchronizedState!.GetSummoningAt(FightPointer.Board.Summons[0].Coords).Value.SetProperty(SummonProperty.Rooted);
        // A broken relic is explained in other words, so a living one is taken.
        var relic = FightPointer.Board.Ovrins.First(o => o.IsMine && !o.IsDead);
        relic.HitLimit = 2;
        ZepMain.BoardSynchronizedState.GetOvrinAt(relic.Coords).Value.SetProperty(SummonProperty.Aegrin);

        // Places is lazy; the list fixes names and positions once, so that each language is tried
        // on the same things.
        var places = Places().ToList();
        Assert.True(places.Count > 25, $"Only {places.Count} things to explain.");
        foreach (string language in s_languages)
        {
            m_game.Bench.Until(() => GameSingleton.Instance.Language!.Code == language || !Load(language));
            foreach (var (what, place) in places)
            {
                Screen.ChangeTimer(60, 900); // with more time no clock is seen
                // The last explanation gets 20 frames to close. What is still written then is the
                // ground that new words are measured against.
                m_pointer.MoveAway();
                m_game.Bench.Frames(20);
                string before = Words();
                m_pointer.MoveTo(place);
                int frames = 0;
                // Ends with the first frame in which the words change, or after 60 without any.
                while (frames++ < HOVER && Words() == before)
                    m_game.Bench.Frames();
                string said = Words();
                // Any change ends the wait above, even words that vanish. Only a longer text
                // proves that something was explained.
                Assert.True(said.Length > before.Length, $"{what} says nothing in {language}.");
                Assert.False(Key().IsMatch(said), $"{what} lacks a text in {language}: {said}");
            }
        }
        // The loop has ended in its last language. The texts expected below come from
        // GameSingleton too, so they follow it.
        m_pointer.MoveTo(PlaceOf(new CardTargetCell(relic.Coords)));
        m_game.Bench.Frames(90);
        m_pointer.Picture("relic");
        // The 2 is the hit limit that was set on this relic above.
        Assert.Contains(GameSingleton.GetText("OVRIN_HIT_LIMIT", 2), Words());
        Assert.Contains(GameSingleton.GetText("CAPACITY_DESC_Aegrin"), Words());
        m_pointer.MoveTo(FightPointer.Board.Summons[0].Transform.Position);
        m_game.Bench.Frames(90);
        m_pointer.Picture("explained");
        Assert.Contains(GameSingleton.GetText("CAPACITY_NAME_Rooted"), Words());
    }

    [Fact]
    public void Nobody_wonders_whether_a_broken_relic_is_true()
    {
        m_pointer.Begin();
        var relic = FightPointer.Board.Ovrins.First(static o => !o.IsMine);
        m_pointer.MoveTo(PlaceOf(new CardTargetCell(relic.Coords)));
        m_game.Until(static () => Words().Contains(GameSingleton.GetText(i18nTextKey.OVRIN_OPPONENT)), "the question");
        var known = ZepMain.BoardSynchronizedState!.GetOvrinAt(relic.Coords).Value;
        // The type is changed in the synchronized state and in the relic on the board together, so
        // that the two agree. The words must then tell a true relic from a false one.
        foreach (var (type, key) in new[] { (OvrinType.Ochre, "OVRIN_OPPONENT_TRUE"), (OvrinType.Fake, "OVRIN_OPPONENT_FALSE") })
        {
            (known.Type, known.Revealed, relic.Type, relic.Revealed) = (type, true, type, true);
            m_game.Until(() => Words().Contains(GameSingleton.GetText(key)), "what everybody has seen");
            m_game.Bench.Frames(60);
            m_pointer.Picture(key);
            // Back to unknown, and the question must return. Without this wait the next round
            // could not show that its answer is new.
            known.Revealed = relic.Revealed = false;
            m_game.Until(static () => Words().Contains(GameSingleton.GetText(i18nTextKey.OVRIN_OPPONENT)), "the question again");
        }
        (relic.Life, relic.IsDead) = (0, true);
        // The type is still the false one from the last round, so the words for a destroyed fake
        // are expected.
        m_game.Until(static () => Words().Contains(GameSingleton.GetText(i18nTextKey.OVRIN_DESTROYED_FAKE)), "the answer");
        m_game.Bench.Frames(60);
        m_pointer.Picture("broken-relic");
        Assert.DoesNotContain(GameSingleton.GetText(i18nTextKey.OVRIN_OPPONENT), Words());
    }

    /// <summary>It lies above all that the board says.</summary>
    [Fact]
    public void The_friends_button_hides_no_word_about_a_relic()
    {
        m_pointer.Begin();
        var button = (RectTransform)UICreator.Instance.TopUI!.ChatButton.Transform;
        Assert.True(button.SceneObject.ActiveInScene);
        // The button's upper left corner, in screen points. It is drawn by the camera of the
        // interface and the words by that of the board, so only on the screen can they be
        // compared.
        var corner = GameSingleton.Instance.CameraUI!.WorldToScreen(button.ToWorld(new(button.Rect.Min.X, button.Rect.Max.Y, 0)));
        string question = GameSingleton.GetText(i18nTextKey.OVRIN_OPPONENT);
        foreach (var relic in FightPointer.Board.Ovrins.Where(static o => !o.IsMine).ToList())
        {
            m_pointer.MoveAway();
            // The question reads the same for each relic. It has to vanish first, or the next wait
            // would be met by the words of the relic before.
            m_game.Until(() => !Words().Contains(question), "silence");
            m_pointer.MoveTo(PlaceOf(new CardTargetCell(relic.Coords)));
            m_game.Until(() => Words().Contains(question), "the question");
            m_game.Bench.Frames(30);
            var words = (RectTransform)Scene.All<Text>().Single(t => t.Value == question).Transform;
            var lowest = GameSingleton.Instance.CameraBoard!.WorldToScreen(words.ToWorld(new(words.Rect.Max.X, words.Rect.Min.Y, 0)));
            // This is the lower right corner of the words. They are clear of the button if they
            // end to the left of it or lie wholly above it; one of the two is enough.
            Assert.True(lowest.X < corner.X || lowest.Y > corner.Y, $"{relic.Coords}: {lowest}, {corner}");
        }
    }

    /// <summary>Whoever missed what a god said in a lesson.</summary>
    [Fact]
    public void Gods_repeat_their_last_words()
    {
        m_pointer.Begin();
        // The words are kept in a static, so they are cleared even when the test fails, or later
        // fights would show them.
        TutoManager.LastWords[FightSide.Opponent] = "Mind the third step.";
        try
        {
            m_pointer.MoveTo(Screen.GetGodPosition(FightSide.Opponent));
            m_game.Until(static () => Words().Contains("Mind the third step."), "his words");
        }
        finally
        {
            TutoManager.LastWords.Clear();
        }
    }

    /// <summary>Names, relics and gods are beside them, so the words lie on paper.</summary>
    [Fact]
    public void Trophies_say_what_they_are_for()
    {
        m_pointer.Begin();
        foreach (PlayerHUD hud in new[] { Screen.PlayerHud, Screen.OpponentHud })
        {
            // Any picture will do for the trophy, so both sides get that of the player's god.
            hud.SetTrophy(Screen.PlayerHud.GodVisual.Sprite!, "For the third step, which nobody has seen for a hundred years.");
            m_game.Bench.Frames();
            var parts = new List<Image>();
            // The paper is hidden until the click, so inactive parts have to be gathered as well.
            hud.SceneObject.AllBelow(parts, inactive: true);
            m_game.Click(parts.Find(static p => p.Name == "trophy")!);
            var paper = parts.Find(static p => p.Name == "trophyPaper")!;
            Assert.True(paper.SceneObject.ActiveInScene);
            m_game.Bench.Frames(30);
            m_pointer.Picture("trophy");
            // Nothing is clicked again: the paper has to close by itself.
            m_game.Until(() => !paper.SceneObject.ActiveInScene, "the end of the words");
        }
    }

    /// <summary>It is a small card, and there is much to say about it.</summary>
    [Fact]
    public void What_the_reserve_is_for_can_be_read()
    {
        m_pointer.Begin();
        var notes = NotesAt(Screen.AlliedInfo.PaReserveCardView!);
        m_pointer.Picture("reserve-notes");
        // The scale is kept before the pointer goes on to the next card, since both notes are
        // reached through the same tooltip property.
        float beside = notes.WorldScale.Y;
        // The ratio of the two scales must lie within a tenth of 1: notes beside the small reserve
        // card are as large as those beside a card in the hand.
        Assert.InRange(NotesAt(Hand.Cards.First(static c => c.TradingCard!.CardDataAsset.Capacities.Count > 0)).WorldScale.Y / beside, 0.9f, 1.1f);

        Transform NotesAt(Corvane.ZEP.CardViews.CardView card)
        {
            m_pointer.MoveTo(card.Transform.Position);
            m_game.Bench.Frames(120);
            var column = ZepMain.MatchTooltipFactory!.CardCapacitiesTooltip!;
            // Makes sure that the notes belong to this card and were not left over from another.
            Assert.Same(card, column.CardView);
            return column.Transform;
        }
    }

    /// <summary>Who takes a card up with a click reads it before he knows where to lay it.</summary>
    [Fact]
    public void A_held_card_is_explained_until_it_aims_at_something()
    {
        m_pointer.Begin();
        // The first hand may have no such card that can be played yet, so the test waits for one
        // with capacities and a target.
        m_game.Until(static () => Hand.Cards.Any(static c => c.Usable && c.TradingCard!.CardDataAsset.Capacities.Count > 0 && Targets(c).Count > 0), "a card with something to explain");
        var card = Hand.Cards.First(static c => c.Usable && c.TradingCard!.CardDataAsset.Capacities.Count > 0 && Targets(c).Count > 0);
        m_pointer.MoveTo(Edge(card));
        m_game.Bench.Frames(20);
        m_pointer.Click();
        m_game.Bench.Frames(100);
        m_pointer.Picture("held");
        var notes = ZepMain.MatchTooltipFactory!.CardCapacitiesTooltip!;
        Assert.Same(card, Hand.HandViewCardController!.CurrentCardView);
        // The notes must still be those of the held card, and fully visible.
        Assert.Equal((card, 1), (notes.CardView, Shown()));
        // The lower edge of each row must lie above the tops of the cards beside the held one;
        // 0.01 allows for rounding.
        Assert.All(Rows().Select(static r => (RectTransform)r.Transform), r => Assert.True(r.ToWorld(new(r.Rect.Min, 0)).Y > Hand.TopBeside(card) - 0.01f, "The notes hide other cards."));
        m_pointer.MoveTo(PlaceOf(Targets(card)[0]));
        m_game.Bench.Frames(30);
        m_pointer.Picture("aims");
        Assert.Equal(0, Shown());

        // The strongest of all rows, so 0 means that not one can be seen, even if the notes
        // themselves still exist.
        float Shown() => Rows().Max(static r => r.CanvasGroup.Alpha);

        List<Corvane.ZEP.CardViews.CardCapacityUI> Rows()
        {
            var rows = new List<Corvane.ZEP.CardViews.CardCapacityUI>();
            notes.SceneObject.AllBelow(rows);
            return rows;
        }
    }

    /// <summary>Who points at it gets its creature's own words for it.</summary>
    [Fact]
    public void The_sign_beside_a_creature_is_explained()
    {
        m_pointer.Begin();
        m_game.Until(() => Hand.Cards.Any(IsMatchling), "the card");
        var card = Hand.Cards.First(IsMatchling);
        // The third target is taken, so the card needs at least three.
        m_pointer.Play(card, Targets(card)[2]);
        m_pointer.MoveAway();
        m_game.Bench.Frames(60);
        var creature = FightPointer.Board.Summons.First(static s => s.CardInstance.TradingCard.Id.Value == 3101);
        // The pointer goes to the sign, not to the creature's own place, which would bring up the
        // creature's explanation.
        m_pointer.MoveTo(creature.Capacities.Transform.Position);
        m_game.Bench.Frames(90);
        m_pointer.Picture("sign");
        // Words joins texts with line breaks, so this asks for the heading with the card's
        // description directly below it.
        Assert.Contains($"{GameSingleton.GetText("CAPACITY_SIGN")}\n{GameSingleton.GetText("CARD_DESC_3101")}", Words());

        static bool IsMatchling(Corvane.ZEP.CardViews.CardView card) => card.TradingCard!.CardData!.Id.Value == 3101;
    }

    /// <summary>The options can be opened in a fight, too.</summary>
    [Fact]
    public void What_is_written_follows_the_language()
    {
        m_pointer.Begin();
        var texts = new List<Text>();
        Screen.EndOfTurnButton.SceneObject.AllBelow(texts);
        Screen.AlliedInfo.PaReserveCardView!.Front.AllBelow(texts);
        // Texts without a letter, such as bare numbers, read the same in each language and would
        // fail the check for no reason. Each text is kept with its old value, as the object itself
        // will change.
        var before = texts.Where(t => t.Value.Any(char.IsLetter)).Select(t => (Text: t, t.Value)).ToList();
        var cards = Hand.Cards.Select(c => c.Description).ToList();
        // Proves that the button's label was gathered; with an empty list the check after the
        // change would pass without testing anything.
        Assert.Contains(before, t => t.Value == GameSingleton.GetText(i18nTextKey.FIGHT_END_TURN));
        GameSingleton.Instance.ChangeLanguage("FR");
        m_game.Until(() => GameSingleton.Instance.Language!.Code == "FR", "another language");
        m_game.Bench.Frames(60);
        // Lists the texts that did not change, so a failure names them.
        Assert.Empty(before.Where(t => t.Text.Value == t.Value).Select(t => t.Value));
        // Cards are paired by their place in the hand, which must therefore stay the same while
        // the language changes.
        Assert.All(Hand.Cards.Zip(cards), c => Assert.NotEqual(c.Second, c.First.Description));
    }

    /// <summary>
    /// Finds a key shown in place of its text: three or more capitals, an underscore and another
    /// capital or digit. OVRIN_HIT_LIMIT is caught by OVRIN_H.
    /// </summary>
    [GeneratedRegex("[A-Z]{3,}_[A-Z0-9]")]
    private static partial Regex Key();

    /// <summary>
    /// Only starts the loading, which goes on over later frames. The result is there so that it can
    /// stand in a condition: negated it is false, so the wait ends only when the language itself
    /// has changed.
    /// </summary>
    private static bool Load(string language)
    {
        GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage(language));
        return true;
    }

    /// <summary>All things beside and on the board, and where they are.</summary>
    private static IEnumerable<(string What, Vector3 Place)> Places()
    {
        var board = FightPointer.Board;
        foreach (var summon in board.Summons)
            yield return ($"creature {summon.CardInstance.TradingCard.Id.Value}", CellOf(summon.Coords));
        // Areas under a creature are left out, because the creature on the same cell is listed
        // already.
        foreach (var area in board.Aoes.Where(a => board.Summons.All(s => s.Coords != a.Coords)))
            yield return ($"area {area.CardInstance.TradingCard.Id.Value}", CellOf(area.Coords));
        foreach (var relic in board.Ovrins)
            yield return ($"relic {relic.Coords}", CellOf(relic.Coords));
        yield return ("own god", Screen.GetGodPosition(FightSide.Allied));
        yield return ("rival god", Screen.GetGodPosition(FightSide.Opponent));
        foreach (var pile in new[] { board.AllyDrawingPile, board.AllyDiscardPile, board.OpponentDrawingPile, board.OpponentDiscardPile })
            yield return (pile.SceneObject.Name, pile.Transform.Position);
        yield return ("rival hand", Screen.OpponentHandView.Cards[0].Transform.Position - new Vector3(0, 0.3f, 0));
        yield return ("rival action points", MiddleOf(Screen.OpponentInfo.PaCount!));
        yield return ("rival reserve", Screen.OpponentHandViewReservePA!.Cards[0].Transform.Position - new Vector3(0, 0.3f, 0));
        yield return ("timer", MiddleOf(Screen.PlayerHud.TurnTimer));
        yield return ("action points", Screen.AlliedInfo.ActionPointsGauge!.ActionPointStars[5].Transform.Position);

        // The middle of the rectangle instead of the transform's position, which depends on the
        // pivot and may lie at an edge.
        static Vector3 MiddleOf(Component figure) => figure.Transform.ToWorld(new(((RectTransform)figure.Transform).Rect.Centre, 0));

        static Vector3 CellOf(Corvane.ZEP.Values.Coords coords) => PlaceOf(new CardTargetCell(coords));
    }

    /// <summary>All that explanations say now.</summary>
    private static string Words()
    {
        var texts = new List<Text>();
        foreach (var help in Screen.TooltipParent)
        {
            // A closing menu may still hold its texts, so one that is not open is passed over.
            // Explanations without a menu count as they are.
            if (help.Get<AnimatedMenu>() is var text && (text == null || text.IsOpen))
                help.SceneObject.AllBelow(texts);
        }
        if (Screen.TooltipPaGauge!.IsOpen)
            Screen.TooltipPaGauge.SceneObject.AllBelow(texts);
        return string.Join('\n', texts.Select(t => t.Value));
    }
}
