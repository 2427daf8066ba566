/*
 * Plays real fights against a local server and steers them with a simulated pointer, to check the
 * moment between dropping a card and choosing its second target. Drop brings a card into that
 * state, in which SecondaryTargetSelector.Current is set; the tests then cancel, choose, or end
 * the turn or the fight, and look at the hand, the board and the selector. Cards are drawn by
 * chance of play, so each test first waits with Until, whose condition calls Prepare to make one
 * move whenever the wanted situation isn't there yet.
 */
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Fights.Flow;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>A card that asks for a second target lies on the board until the player has chosen, or thought better of it.</summary>
public sealed class SecondTargetTests : IDisposable
{
    // The guard finds somebody to guard at any time.
    private const uint CREATURE = 3001, ASKS = 3023, GUARD = 3901;

    /// <summary>
    /// The rival thinks for only 20 milliseconds to keep the test short, while a turn lasts five
    /// minutes so that it doesn't run out during the many frames spent on one card.
    /// </summary>
    private readonly GameBench m_game = Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(5) }, [CREATURE, ASKS, GUARD]);
    private readonly FightPointer m_pointer;

    public SecondTargetTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_card_that_waits_for_its_second_target_is_taken_back_or_played_without()
    {
        m_pointer.Begin();
        // Prepare returns false, so the condition can only be met by its left side. It is there
        // for its effect: one move, after which the hand and the board are looked at again.
        m_game.Until(() => Find(ASKS) != null && FightPointer.Board.Summons.Any(s => s.IsMine) || Prepare(), "a card that asks, and somebody to choose");
        var card = Find(ASKS)!;
        // Taken before the card is dropped, to show that a cancelled card has cost nothing.
        int points = Me.ActionPoints;
        // Ways to take the card back, each run from a fresh Drop of the same card. The name is
        // only the message of a failed assertion.
        foreach (var (what, cancel) in new (string, Action)[]
        {
            ("Escape", () => m_game.Bench.Key(Key.Escape)),
            ("the other button", () => m_pointer.Click(1)),
            ("the sky", () =>
            {
                m_pointer.MoveTo(new(-3, 6, 0));
                m_pointer.Click();
            }),
            // A note beside it takes no question away, and its answer chooses nobody.
            ("a question", () =>
            {
                Screen.AskGiveUp();
                Screen.Tell("It is late.");
                var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
                m_game.Click(question, "buttonNo");
                // The variable isn't assigned again: comparing a closed window with null gives
                // true, although the reference is still there.
                m_game.Until(() => question == null, "the answer");
            }),
        })
        {
            Drop(card);
            m_pointer.MoveTo(PlaceOf(SecondTargets(card)[0]));
            m_game.Bench.Frames(10);
            // Hovering over a possible target lifts out exactly one creature. This is checked
            // before cancelling, so that its absence afterwards means something.
            Assert.Single(FightPointer.Board.Summons, StandsOut);
            cancel();
            m_pointer.MoveAway();
            // Gives the card time to travel back to the hand; its distance from its old place is
            // measured below.
            m_game.Bench.Frames(40);
            Assert.DoesNotContain(FightPointer.Board.Summons, StandsOut);
            Assert.True(SecondaryTargetSelector.Current == null, what);
            Assert.Equal((points, false, false), (Me.ActionPoints, card.IsBeingPlayed, Hand.IsDraggingCard));
            Assert.True(Hand.Contains(card.CardInstanceId) && Vector3.Distance(card.Visual.LocalPosition, card.OriginalVisualPosition) < 1, what);
        }

        // A press that slides off its target chooses nothing, and a free cell does without one.
        Drop(card);
        // The button goes down on a valid target and comes up on an empty cell. Press and release
        // must agree on a target, so the choice stays open.
        m_pointer.MoveTo(PlaceOf(SecondTargets(card)[0]));
        m_pointer.Press();
        var summons = ZepMain.Fight!.Board.GetSummonLocations().ToList();
        // Looks for a cell without a summon in row 4, columns 3 to 7. First throws if all five are
        // taken.
        m_pointer.MoveTo(PlaceOf(Enumerable.Range(3, 5).Select(static x => new CardTargetCell(new(x, 4))).First(c => !summons.Contains(c))));
        m_pointer.Release();
        Assert.NotNull(SecondaryTargetSelector.Current);
        // The pointer is still on the empty cell, and a complete click there plays the card
        // without a second target. It leaves the hand only once the server has answered.
        m_pointer.Click();
        m_game.Until(() => !Me.HandCardInstanceIds.Contains(card.CardInstanceId.Value), "the play");
        Assert.Null(SecondaryTargetSelector.Current);
        m_game.Until(() => IsMyTurn, "the card's going");

        // A click on the button of the turn takes the card back, and the turn goes on.
        m_game.Until(() => Find(ASKS) != null || Prepare(), "another one");
        card = Find(ASKS)!;
        Drop(card);
        // While a choice is open this button gives the card back instead of ending the turn, so it
        // must still be usable afterwards.
        m_pointer.Click(Screen.EndOfTurnButton);
        m_game.Bench.Frames(40);
        Assert.True(SecondaryTargetSelector.Current == null && IsMyTurn && Screen.EndOfTurnButton.Interactable);
        Assert.Contains(Scene.All<Text>(), static t => t.Value == GameSingleton.GetText("CARD_IS_BACK"));
        m_pointer.Picture("back");

        // The end of the turn ends the choice.
        Drop(card);
        // Sent straight to the server, since the button would only take the card back, as checked
        // above. This stands for a turn that ends while the player is still choosing.
        ZepMain.Connection!.Write(new EndOfTurnCmd(), ZepServerConnection.GAME_SERVICE_ID);
        m_game.Until(() => !IsMyTurn, "the end of the turn");
        Assert.False(Screen.EndOfTurnButton.Interactable);
        m_game.Until(() => IsMyTurn, "the next turn");
        m_game.Bench.Frames(30);
        Assert.True(SecondaryTargetSelector.Current == null && Hand.Contains(card.CardInstanceId) && !card.IsBeingPlayed);

        // So does the end of the fight.
        m_game.Until(() => Find(ASKS) != null && FightPointer.Board.Summons.Any(s => s.IsMine) || Prepare(), "a card that asks, and somebody to choose");
        Drop(Find(ASKS)!);
        // The event is posted to the server's own loop and sent from there. Naming the player as
        // the winner is what makes the victory screen the one to wait for.
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.WinLose, WinnerPlayer = Me.Index }));
        m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
        Assert.True(SecondaryTargetSelector.Current == null && !Screen.EndOfTurnButton.Interactable);
    }

    [Fact]
    public void Nobody_is_asked_whether_he_gives_up_what_is_over()
    {
        m_pointer.Begin();
        Screen.AskGiveUp();
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Server.Loop.Post(() => m_game.Server.Realm.Online.Single().Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.WinLose, WinnerPlayer = Me.Index }));
        m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI);
        // The end of the fight must close the question by itself; nobody has answered it.
        Assert.True(question == null);
    }

    [Fact]
    public void A_quick_hand_chooses_whom_it_clicks()
    {
        m_pointer.Begin();
        m_game.Until(() => Find(ASKS) != null && FightPointer.Board.Summons.Any(static s => s.IsMine) || Prepare(), "a card that asks, and somebody to choose");
        var card = Find(ASKS)!;
        Drop(card);
        CardTargetLocation? chosen = null;
        // The third argument is the chosen second target. The selector is already gone when the
        // choice is over, so the result is caught here.
        GameSingleton.Instance.OnSecondaryTargetEnd += (_, _, second, _) => chosen = second;
        var wanted = SecondTargets(card)[^1];
        var at = ScreenPlace(PlaceOf(wanted));
        // Start and end are the same point: press and release arrive together, with no frames of
        // hovering before them, so the target can't depend on an earlier highlight.
        m_game.Bench.DragAtOnce(at, at);
        m_game.Until(static () => SecondaryTargetSelector.Current == null, "the choice");
        Assert.Equal(wanted, chosen);
    }

    /// <summary>Who drops a card with a double click would lose what it does for others. A press does what was said, also where a prism lies.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_chosen_only_by_who_has_been_told_so(bool isOnPrism)
    {
        m_pointer.Begin();
        m_game.Until(() => Find(CREATURE) != null || Prepare(), "a creature");
        var place = Targets(Find(CREATURE)!)[^1];
        m_pointer.Play(Find(CREATURE)!, place);
        // Waits for three things at once: a guard in hand, a rival's creature, and a place for the
        // guard that is either a prism or the place chosen for the creature. If one is missing,
        // the turn is passed and the search begins again.
        m_game.Until(() =>
        {
            if (!IsMyTurn)
                return false;
            if (Find(GUARD) is var guard && guard != null && FightPointer.Board.Summons.Any(static s => !s.IsMine)
                && Targets(guard).FirstOrDefault(t => isOnPrism ? HasPrism(t) : t.Equals(place)) is { } free)
            {
                place = free;
                return true;
            }
            m_pointer.EndTurn();
            return false;
        }, "a guard, a place for it, and a rival's creature");
        Assert.Equal(isOnPrism, HasPrism(place));
        var card = Find(GUARD)!;
        m_pointer.Carry(card, place);
        m_pointer.Release();
        // The second click of a double click lands on the card's own place. No warning has been
        // shown there yet, so it must not count as choosing nobody.
        m_pointer.Click();
        Assert.NotNull(SecondaryTargetSelector.Current);
        Assert.False(IsWarned());
        m_pointer.MoveTo(PlaceOf(SecondTargets(card)[0]));
        Assert.False(IsWarned());
        // A rival's creature is no valid second target. Pointing at it brings no warning, and
        // clicking it leaves the choice open.
        var rival = FightPointer.Board.Summons.First(static s => !s.IsMine).GetCardTargetLocation();
        Assert.DoesNotContain(rival, SecondTargets(card));
        m_pointer.MoveTo(PlaceOf(rival));
        Assert.False(IsWarned());
        m_pointer.Click();
        Assert.NotNull(SecondaryTargetSelector.Current);
        // Coming back to the card's own place shows the warning, and only after that does a click
        // there play the card without a second target.
        m_pointer.MoveTo(PlaceOf(place));
        Assert.True(IsWarned());
        m_pointer.Picture("nobody");
        m_pointer.Click();
        m_game.Until(() => !Me.HandCardInstanceIds.Contains(card.CardInstanceId.Value), "the play");

        static bool HasPrism(CardTargetLocation target) => FightPointer.Board.Aoes.Any(a => a.Type == AoeType.Prism && a.GetCardTargetLocation().Equals(target));

        static bool IsWarned() => Scene.All<Text>().Any(static t => t.Value.Contains(GameSingleton.GetText("CONTEXTUAL_HELP_NOBODY"), StringComparison.Ordinal));
    }

    /// <summary>
    /// A card counts only if it can be used now and has at least one target, so callers may take
    /// the first or last of its targets. Null means that none is in hand.
    /// </summary>
    private static CardView? Find(uint data) => Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData!.Id.Value == data && Targets(c).Count > 0);

    /// <summary>
    /// A highlighted creature is recognised by its scale, which differs from one on the parent of
    /// its clip.
    /// </summary>
    private static bool StandsOut(SummonController summon) => summon.MovieClip.Transform.Parent!.LocalScale != Vector3.One;

    /// <summary>
    /// Needs a card for which Find has just succeeded, and one that asks for a second target. On
    /// return the choice is open and the card follows its position on the board instead of lying in
    /// the hand.
    /// </summary>
    private void Drop(CardView card)
    {
        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        Assert.NotNull(SecondaryTargetSelector.Current);
        Assert.True(card.IsFollowPosition);
    }

    /// <summary>
    /// Makes at most one move towards a usable situation: a creature if one can be played, else the
    /// end of the turn. It does nothing in the rival's turn and returns false each time, so that
    /// Until checks its condition again.
    /// </summary>
    private bool Prepare()
    {
        if (!IsMyTurn)
            return false;
        if (Find(CREATURE) is var creature && creature != null)
            m_pointer.Play(creature, Targets(creature)[^1]);
        else
            m_pointer.EndTurn();
        return false;
    }
}
