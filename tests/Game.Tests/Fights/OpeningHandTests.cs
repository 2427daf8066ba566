/*
 * Follows the choice of an opening hand on the screen: cards leave the pile, some may be swapped,
 * and one more joins those of the second player. Begin opens a game with a short time to choose
 * and signs in; Deal goes on from there until the player can confirm. Both leave the game in
 * m_game, which Dispose closes, so a test has to open one before it ends. Most tests then step
 * frames and compare where the cards are.
 */
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>What the player sees of his opening hand, mostly as the second of two.</summary>
public sealed class OpeningHandTests : IDisposable
{
    private GameBench m_game = null!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Gathered from the scene at every read, so a copy kept in a variable shows an earlier moment.
    /// Places still without a card are left out.
    /// </summary>
    private static List<MulliganCard> Dealt => [.. Scene.All<MulliganCard>().Where(static p => p.CardView != null)];

    private void Begin(int cards = 5)
    {
        m_game = Open(new() { OpeningHand = cards, MulliganTime = TimeSpan.FromSeconds(12), WarningTime = TimeSpan.FromSeconds(10) });
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
    }

    private MulliganUI Deal(int cards)
    {
        Begin(cards);
        m_game.Until(static () => Dealt.Count > 0, "the first card");
        // Looked at as soon as the card appears, before it has left the pile.
        LiesOnPile(Dealt[0]);
        var ui = UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI)!;
        m_game.Until(() => GameBench.Has(ui, "confirmButton"), "the choice");
        return ui;
    }

    /// <summary>Other servers deal as they like, and may only tell the time when it runs out.</summary>
    [Fact]
    public void A_large_hand_has_room_and_the_warning_tells_the_time()
    {
        var ui = Deal(7);
        // Sets the time to endless, so that the seconds read below have to come from the warning.
        ui.SetTimeLeft(float.PositiveInfinity);
        m_game.Until(() => GameBench.Has(ui, "alert"), "the warning");
        m_game.Bench.Frames(5);
        new FightPointer(m_game).Picture("large-hand");
        // The warning starts at 10 seconds, and a few frames have passed since.
        Assert.InRange(int.Parse(GameBench.Find<Text>(ui, "secondsText").Value), 8, 10);
        m_game.Click(ui, "confirmButton");
        m_game.Until(static () => Dealt.Count == 8, "one more");
        m_game.Bench.Frames(30);
        // Eight cards have to keep 80 pixels from both edges of a screen 1366 wide.
        Assert.All(Dealt, static p => Assert.InRange(Shops.ShopGame.At(p).X, 80, 1366 - 80));
    }

    [Fact]
    public void Cards_come_from_the_pile_and_move_up_for_one_more()
    {
        var ui = Deal(5);
        var pointer = new FightPointer(m_game);
        Watch(static () => false, 20);
        Assert.False(ZepMain.FightInfo!.PlayerIsFirst);

        int bells = 0;
        SoundSystem.Began += Count;
        m_game.Until(() => GameBench.Has(ui, "alert"), "the warning");
        m_game.Bench.Frames(30);
        pointer.Picture("warning");
        // The event is static, so the handler would otherwise outlive the test.
        SoundSystem.Began -= Count;
        Assert.Equal(1, bells);

        m_game.Click(ui, "confirmButton");
        Assert.False(GameBench.Has(ui, "alert"));
        var hand = Dealt;
        // Stops when the new card appears. If it doesn't within 300 frames, Single fails on the
        // next line.
        Watch(() => Dealt.Count > hand.Count, 300);
        LiesOnPile(Dealt.Except(hand).Single());
        Watch(static () => false, 40);

        void Count(string sound) => bells += sound == "event:/fight/bell" ? 1 : 0;

        // A card goes its way in many small steps.
        void Watch(Func<bool> isOver, int frames)
        {
            const float STEP = 130;
            var before = Places();
            for (int i = 0; i < frames && !isOver(); i++)
            {
                m_game.Bench.Frames(1);
                if (i % 3 == 0)
                    pointer.Picture("way");
                var after = Places();
                // Compares only places that had a card before this frame, so a newcomer isn't
                // measured until the next. A place that loses its card fails the lookup.
                Assert.All(before.Keys, p => Assert.InRange(after[p], before[p] - STEP, before[p] + STEP));
                before = after;
            }
        }
    }

    [Fact]
    public void What_is_marked_when_the_time_runs_out_is_swapped()
    {
        var ui = Deal(5);
        // The numbers are noted before the clicks, because the places hold other cards after the
        // swap.
        var (kept, marked) = (Dealt[0].CardView!.CardInstanceId, Dealt.Skip(1).Take(2).Select(static p => p.CardView!.CardInstanceId).ToList());
        foreach (var place in Dealt.Skip(1).Take(2).ToList())
            m_game.Click(place);
        // Nobody confirms, so the wait lasts until the 12 seconds are over. Five cards and one
        // more make six.
        m_game.Until(static () => Dealt.Count == 6, "the new hand");
        var hand = Dealt.Select(static p => p.CardView!.CardInstanceId).ToList();
        Assert.Contains(kept, hand);
        Assert.Empty(hand.Intersect(marked));
        Assert.False(GameBench.Has(ui, "confirmButton"));
    }

    [Fact]
    public void Who_waits_for_the_rivals_choice_isnt_told_to_choose()
    {
        m_game = Open(new() { PlayersInOrder = true });
        // Sees the server's messages on their way and returns what is to be delivered. An empty
        // list holds back the news that the rival is done, so the player keeps waiting for him. It
        // is set before signing in, to catch the account as it loads.
        m_game.Server.Misbehaviour.Stranger = static message =>
        {
            (message as PlayerAccountLoadedEvent)?.TutorialBlocks.Remove((int)TutorialBlock.Mulligan); // his first time, with some advice
            return message is MulliganDoneByOpponentEvent ? [] : [new(message)];
        };
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        var ui = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => GameBench.Has(ui, "confirmButton"), "the choice");
        Assert.True(GameBench.Has(ui, "banner"));
        Assert.StartsWith("Does a card cost 4 or more?", GameBench.Find<Text>(ui, "textPlayerTurn").Value);
        m_game.Click(ui, "confirmButton");
        m_game.Until(() => Dealt.Count == 0 && GameBench.Has(ui, "waitingOpponentPopup"), "the empty table");
        new FightPointer(m_game).Picture("rival-chooses");
        Assert.False(GameBench.Has(ui, "banner"));
        Assert.Equal("", GameBench.Find<Text>(ui, "textPlayerTurn").Value);
    }

    /// <summary>The pointer mostly rests where the player has pressed before, and the card comes to it from the pile on the left.</summary>
    [Fact]
    public void A_card_that_comes_to_the_pointer_is_explained_on_the_screen()
    {
        Begin();
        m_game.Until(static () => Scene.All<MulliganCard>().Count() >= 5, "the places");
        // The place furthest right is where a card from the left arrives, and the pointer is put
        // there before the card comes. The note has to appear without the pointer moving again.
        var place = Scene.All<MulliganCard>().MaxBy(static p => ((RectTransform)p.Transform).AnchoredPosition.X)!;
        var at = GameSingleton.GetCameraForLayer(place.SceneObject)!.WorldToScreen(place.Transform.Position);
        m_game.Bench.Move(at.X, at.Y);
        m_game.Until(static () => Scene.All<CardCapacitiesTooltipUI>().Any(), "what explains it");
        m_game.Bench.Frames(60);
        var notes = Scene.All<CardCapacitiesTooltipUI>().Single();
        Assert.Equal(place.CardView, notes.CardView);
        // A negative scale mirrors the note, so that it opens to the left of the last card.
        Assert.True(notes.Transform.LocalScale.X < 0); // towards the middle
    }

    /// <summary>
    /// Only the way across is kept, by place and not by card, so two moments can be compared.
    /// </summary>
    private static Dictionary<MulliganCard, float> Places() => Dealt.ToDictionary(static p => p, static p => ((RectTransform)p.Transform).AnchoredPosition.X);

    private static void LiesOnPile(MulliganCard place)
    {
        var pile = Screen.CardAnimationController.GetReferenceLocation(CardKeyLocation.OwnPile).Position;
        Assert.True(Vector3.Distance(pile, place.CardView!.Transform.Position) < 0.5f);
    }
}
