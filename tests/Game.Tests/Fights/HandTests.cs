/*
 * Plays fights through a simulated pointer, fingers and keys and checks what becomes of the hand,
 * the board, the camera and the notes. A test has its own GameBench, through which it also reaches
 * the local server, to prepare an account or to hold back an answer. Apart from the one about the
 * opening hand, the tests start with Begin, give input through m_pointer or Bench, and then let
 * frames go by or wait with Until before they assert. That wait matters: cards move and notes
 * appear over several frames, so a check made too early sees the state from before.
 */
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using IsoWorld = Corvane.ZEP.Fights.Boards.IsoWorld;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>What the player's pointer does in a fight, against the local server's computer player.</summary>
public sealed class HandTests : IDisposable
{
    private readonly GameBench m_game = Open();
    private readonly FightPointer m_pointer;

    /// <summary>
    /// The bench is opened by its field initializer, which runs before this body. The pointer needs
    /// that bench, and an initializer can't refer to another instance field, so it is made here.
    /// </summary>
    public HandTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Three whole turns are played. Begin has to come first, since the hand and the board are
    /// there only once the fight has started.
    /// </summary>
    [Fact]
    public void Cards_are_played_and_turns_end()
    {
        Begin();
        int played = 0;
        for (int turn = 0; turn < 3; turn++)
        {
            // Playable is asked again after each play, because a play costs points and changes the
            // hand and the targets. The loop ends when no usable card has a target left.
            while (Playable() is var card && card != null)
            {
                m_pointer.Play(card, Targets(card)[0]);
                played++;
            }
            // The look around waits for the third turn, index 2, because it points at a creature
            // on the board and at tiles of played cards, which the plays before it have to supply.
            if (turn == 2)
                LookAround();
            m_pointer.Click(Screen.EndOfTurnButton);
            m_game.Until(() => !IsMyTurn, "the end of the turn");
            m_pointer.Picture("rival");
            m_game.Until(() => IsMyTurn, "the next turn");
            m_pointer.Picture("turn");
        }
        Assert.True(played > 1);
    }

    [Fact]
    public void Cards_that_cannot_be_played_are_dim_until_they_are_read()
    {
        Begin();
        // EndTurn returns false whatever it does, so this waits on and gives up turn after turn
        // until a card can be played. The same pattern is used wherever a test needs a certain
        // kind of card.
        m_game.Until(() => Playable() != null || EndTurn(), "a card to play");
        m_pointer.MoveAway();
        m_game.Bench.Frames(60);
        m_pointer.Picture("dim");
        // The two flags have to differ, so a card that is both lit and dimmed fails as well as one
        // that is neither.
        Assert.All(Hand.Cards, static c => Assert.NotEqual(c.IsLit, c.IsDimmed));
        // Last throws if the whole hand can be paid, so the test needs at least one card that
        // costs too much.
        var dear = Hand.Cards.Last(static c => !c.EnoughActionPoints);
        Assert.True(dear.IsDimmed);
        // The point is given in the card's own space and then turned into a world position, so it
        // stays on the card however the hand has placed or tilted it.
        m_pointer.MoveTo(dear.Transform.ToWorld(new(-180, 240, 0)));
        m_game.Bench.Frames(30);
        m_pointer.Picture("dim-read");
        Assert.False(dear.IsDimmed);
        m_pointer.MoveAway();
        m_game.Bench.Frames(30);
        Assert.True(dear.IsDimmed);
        m_pointer.Click(Screen.EndOfTurnButton);
        m_game.Until(() => !IsMyTurn && !Hand.Cards.Any(static c => c.IsDimmed), "a bright hand in the rival's turn");
    }

    /// <summary>
    /// One card is taken up seven times and disturbed in another way each time. It must come back
    /// to its place unplayed, with nothing paid.
    /// </summary>
    [Fact]
    public void Nothing_is_played_that_was_not_meant()
    {
        Begin();
        m_game.Until(() => Playable() != null || EndTurn(), "a card to play");
        var card = Playable()!;
        // Noted once before the loop and compared after each case, so a point or a card lost in an
        // early case would show up there and not be hidden by a later reading.
        int points = Me.ActionPoints, cards = Me.HandCardInstanceIds.Count;
        foreach (var (what, interrupt) in new (string, Action)[]
        {
            ("Escape", () => m_game.Bench.Key(Key.Escape)),
            ("the other button", () => m_pointer.Click(1)),
            ("another window", () => m_game.Bench.Focus(false)),
            ("the player's own hand", () => m_pointer.MoveTo(card.Transform.Position)),
            ("beyond the window", () => m_game.Bench.Move(-200, 300)),
            ("the sky", () => m_pointer.MoveTo(new(-6, 6, 0))),
            ("the end of the turn", () => Screen.SetPlayCardEnable(false)),
        })
        {
            m_pointer.Carry(card, Targets(card)[0]);
            // Proves that the card is really being carried. Otherwise the interruption would have
            // nothing to interrupt and the checks below would pass for nothing.
            Assert.True(Hand.IsDraggingCard, what);
            interrupt();
            // For the hand, the edge of the window and the sky, this release is the drop itself.
            // After Escape, the other button or the lost focus, it must not lay the card down
            // after all.
            m_game.Bench.Release();
            m_game.Bench.Focus(true);
            m_pointer.MoveAway();
            m_game.Bench.Frames(30);
            Assert.False(Hand.IsDraggingCard, what);
            Assert.Equal((points, cards, false), (Me.ActionPoints, Me.HandCardInstanceIds.Count, card.IsBeingPlayed));
            Assert.True(Vector3.Distance(card.Visual.LocalPosition, card.OriginalVisualPosition) < 1, what);
            // Undoes the last case. It runs after each of them, like the return of the focus
            // above, so that they all begin from the same state.
            Screen.SetPlayCardEnable(true);
            m_game.Bench.Frames(20);
        }

        // One click takes it up, another one lays it down.
        m_pointer.MoveTo(Edge(card));
        m_pointer.Click(0);
        Assert.True(Hand.IsDraggingCard);
        m_pointer.MoveTo(PlaceOf(Targets(card)[0]));
        m_game.Bench.Frames(15);
        m_pointer.Click(0);
        m_pointer.Finish(card.CardInstanceId);
    }

    /// <summary>Who has clicked a card may drag it all the same, as slowly as he likes.</summary>
    [Fact]
    public void A_card_taken_up_by_a_click_can_be_dragged()
    {
        Begin();
        m_game.Until(() => Playable() != null || EndTurn(), "a card to play");
        var card = Playable()!;
        m_pointer.MoveTo(Edge(card));
        m_pointer.Click(0);
        // The click has already taken the card up, so this is a second press. Holding it still for
        // 40 frames must neither lay the card down nor lose it; the drop comes with the release
        // over the target.
        m_pointer.Press();
        m_game.Bench.Frames(40);
        m_pointer.MoveTo(PlaceOf(Targets(card)[0]));
        m_game.Bench.Frames(15);
        m_pointer.Release();
        m_pointer.Finish(card.CardInstanceId);
    }

    /// <summary>A turn begins while the pointer is on a card: the one that is drawn makes room for itself elsewhere. Only what can be paid glows.</summary>
    [Fact]
    public void The_card_under_the_pointer_stays_there_when_a_turn_begins()
    {
        Begin();
        for (int turn = 0; turn < 3; turn++)
        {
            // The indices are 1, 2 and 3 in the three rounds, so the hand needs at least four
            // cards by the last one. The card is chosen before the turn ends and must be the same
            // object when the next begins.
            var card = Hand.Cards[turn + 1];
            EndTurn();
            m_game.Until(() => !IsMyTurn, "the end of the turn");
            m_game.Bench.Frames(20);
            m_pointer.MoveTo(Edge(card));
            m_game.Bench.Frames(20);
            // Counted in the rival's turn. The wait below asks for more cards than this, so it
            // can't end before a drawn card has joined the hand.
            int cards = Hand.CardCount;
            float place = card.Transform.LocalPosition.X; // a heavy blow shakes the whole screen
            // The assertions stand inside the condition, so they are checked each time Until asks,
            // not just at the end. A card that slipped aside for a moment and came back would fail
            // too.
            m_game.Until(() =>
            {
                Assert.Equal(place, card.Transform.LocalPosition.X, 1f);
                Assert.DoesNotContain(Hand.Cards, c => c.HighlightAlpha > 0.05f && c.Ap > Me.ActionPoints);
                return IsMyTurn && Hand.CardCount > cards;
            }, "the next turn");
            m_pointer.MoveAway();
            m_game.Bench.Frames(30);
            // While the pointer rests on a card the layout may be shifted to keep that card in
            // place. Once the pointer has gone, the shift has to be taken back.
            Assert.False(Hand.HandViewLayout.IsShifted);
        }
    }

    /// <summary>Where there is no room left, cards come to lie closer together, but not under a pointer that rests: a press takes what it has pointed at.</summary>
    [Fact]
    public void A_card_that_is_drawn_takes_no_place_under_the_pointer()
    {
        Begin();
        for (int turn = 0; turn < 3; turn++)
        {
            EndTurn();
            m_game.Until(() => ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
            m_game.Bench.Frames(20);
            // At the right edge of what is seen of it.
            var card = Hand.Cards[^(turn % 2 + 1)];
            // Turns 0 and 2 take the last card, turn 1 the one before it, which is partly covered
            // by the last.
            var (own, next) = ((RectTransform)card.Transform, Hand.Cards[^1].Transform);
            // The last card is seen up to its own right edge. The other one is seen up to the left
            // edge of its neighbour, found by bringing the neighbour's position into this card's
            // space and adding half a width to the left. With Min.X at -200 and the neighbour at
            // 150, the edge is at -50 and the pointer goes to -90.
            float edge = turn % 2 == 0 ? own.Rect.Max.X : own.ToLocal(next.Position).X + own.Rect.Min.X;
            m_pointer.MoveTo(own.ToWorld(new(edge - 40, 250, 0)));
            m_game.Bench.Frames(20);
            int cards = Hand.CardCount;
            m_game.Until(() => IsMyTurn && Hand.CardCount > cards, "the next turn");
            m_game.Bench.Frames(30);
            m_pointer.Picture("rests");
            m_pointer.Click();
            // The card was noted before the draw. If the hand had moved a different card under the
            // resting pointer, the press would have taken that one.
            Assert.Same(card, Hand.HandViewCardController!.CurrentCardView);
            // The other button lets the card go again, so that the next round starts with nothing
            // in hand.
            m_pointer.Click(1);
            m_pointer.MoveAway();
            m_game.Bench.Frames(30);
            Assert.False(Hand.HandViewLayout.IsShifted);
            // Moving cards closer together must not leave one at a depth other than its own, or it
            // would be drawn before or behind the wrong neighbour.
            Assert.All(Hand.Cards, static c => Assert.Equal(c.ZPosition, c.Transform.LocalPosition.Z, 0.1f));
        }
    }

    /// <summary>
    /// The explanation belongs to a player who hasn't had it yet, so this test makes an account of
    /// its own and doesn't call Begin.
    /// </summary>
    [Fact]
    public void The_first_exchange_of_cards_is_explained()
    {
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        var state = m_game.Server.Realm.Accounts.Find(guest);
        // The block is taken out of the account's state and the state is saved before the game
        // signs in. Set any later, the client could have read the old state already.
        state.TutorialBlocks.Remove((int)TutorialBlock.Mulligan);
        m_game.Server.Realm.Accounts.Save(guest, state);
        // From here on the game signs in as the new guest by itself. These preferences must be set
        // before the first wait, as it is during that wait that the client starts to act on them.
        PlayerPreferences.StartInDebugMatch = true;
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        m_game.Until(() => UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var ui && ui != null && GameBench.Has(ui, "confirmButton"), "the opening hand");
        m_pointer.Picture("exchange");
        var page = UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI)!;
        Assert.Equal("Does a card cost 4 or more? Swap it: it would have to wait!", GameBench.Find<Text>(page, "textPlayerTurn").Value);
        // A card without capacities has no tooltip to look for, so one that has some is picked.
        // First throws if the opening hand holds none.
        var place = Scene.All<MulliganCard>().First(static c => c.CardView!.TradingCard!.CardDataAsset.Capacities.Count > 0);
        // The camera is chosen by the layer the card is on. Taking another one could give a point
        // on the screen where the card isn't.
        var at = GameSingleton.GetCameraForLayer(place.SceneObject)!.WorldToScreen(place.Transform.Position);
        m_game.Bench.Move(at.X, at.Y);
        m_game.Bench.Frames(30);
        m_pointer.Picture("exchange-read");
        Assert.Contains(Scene.All<CardCapacitiesTooltipUI>(), t => t.CardView == place.CardView);
        m_pointer.Click();
        Assert.True(place.Selected);
        m_game.Click(page, "confirmButton");
        m_game.Until(() => IsMyTurn, "the first turn");
        // The block was removed above, so finding it done shows that this exchange marked it and
        // that the profile has taken note.
        Assert.True(ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.Mulligan));
    }

    /// <summary>Spread fingers bring the board nearer, the one that stays looks around, and the screen around it stays; then all is as it was.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_board_comes_nearer_as_long_as_fingers_hold_it(bool isTouch)
    {
        Begin();
        var camera = GameSingleton.Instance.CameraBoard!;
        var bench = m_game.Bench;
        // A smaller size means a nearer view. The start value is kept because the end of the test
        // asks for exactly the same one.
        float size = camera.Size;
        // Where the button is seen before the zoom. The camera that shows it changes its size, so
        // the button stays put only if the screen is adjusted against it.
        var button = camera.WorldToScreen(Screen.EndOfTurnButton.Transform.Position);
        m_pointer.MoveAway();
        // With a mouse, the pressed point and the Control key take the place of two fingers: the
        // press is the one that stays, and the moving pointer is the other.
        if (isTouch)
        {
            bench.Touch(0, 500, 400);
            bench.Touch(1, 560, 400);
        }
        else
        {
            bench.Press(500, 400);
            bench.Hold(Key.LeftControl);
        }
        // The distance from the first finger at 500 grows from 60 to 400 in steps of 10, as
        // fingers would do it, and not in one jump.
        for (int x = 560; x <= 900; x += 10)
            Slide(1, x, 400);
        bench.Frames(60);
        // The view must have come nearer by at least 1.5, but not below a size of 5.
        Assert.InRange(camera.Size, 5, size - 1.5f);
        // While the board is held, the ordinary pointer handling is off, so that cards and cells
        // don't react to the same fingers.
        Assert.False(Pointers.Enabled);
        Assert.True(Vector3.Distance(button, camera.WorldToScreen(Screen.EndOfTurnButton.Transform.Position)) < 1);
        m_pointer.Picture("near");

        var place = camera.Transform.Position;
        // Lifting the second finger, or letting go of Control, ends the zoom but not the hold.
        // What is left looks around.
        if (isTouch)
            bench.Lift(1);
        else
            bench.Hold(Key.LeftControl, false);
        Slide(0, 900, 700);
        Slide(0, 1300, 750);
        bench.Frames(30);
        Assert.True(camera.Transform.Position.Y > place.Y);
        Assert.InRange(camera.Transform.Position.Y, 0.1f, 2);
        m_pointer.Picture("aside");

        if (isTouch)
            bench.Lift(0);
        else
            bench.Release();
        bench.Frames(60);
        // Compared without tolerance: the camera must end on exactly its first size and on 0, 0,
        // not just near them, and the pointers must work again.
        Assert.Equal((size, 0, 0, true), (camera.Size, camera.Transform.Position.X, camera.Transform.Position.Y, Pointers.Enabled));

        // One finger or a click alone means cards and cells.
        bench.Press(500, 400);
        bench.Move(900, 500);
        Assert.Equal(size, camera.Size);
        bench.Release();

        void Slide(int finger, float x, float y)
        {
            // The mouse has a single position, so the finger's number is ignored there.
            if (isTouch)
                bench.Touch(finger, x, y);
            else
                bench.Move(x, y);
        }
    }

    /// <summary>For each card the server is asked. Who is quicker than its answer needn't do it again.</summary>
    [Fact]
    public void Who_plays_the_next_card_too_soon_is_understood()
    {
        Begin();
        m_game.Until(() => Summon() != null || EndTurn(), "a creature to play");
        var card = Summon()!;
        // Dragging is switched off as it is while an answer is awaited. Not cancelling an active
        // drag matters below, where the switch is turned back while a card is being held.
        Hand.SetDragEnabled(false, cancelActiveDrag: false);
        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        m_game.Bench.Frames(10);
        // The button is already up, yet the card is still held: it waits for its turn. If dragging
        // stays off, it is given up after a while, as the next wait shows.
        Assert.True(Hand.IsDraggingCard);
        m_game.Until(() => !Hand.IsDraggingCard, "the end of all patience");

        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        m_game.Bench.Frames(10);
        Assert.Contains(card.CardInstanceId.Value, Me.HandCardInstanceIds);
        // This time dragging comes back while the card waits. Finish then sees it played without a
        // further press.
        Hand.SetDragEnabled(true, cancelActiveDrag: false);
        m_pointer.Finish(card.CardInstanceId);
    }

    /// <summary>What he played just before may have cost it.</summary>
    [Fact]
    public void A_card_that_leaves_the_hand_while_it_is_carried_leaves_no_marks()
    {
        Begin();
        m_game.Until(() => Summon() != null || EndTurn(), "a creature to play");
        var card = Summon()!;
        m_pointer.Carry(card, Targets(card)[0]);
        Assert.NotNull(Board.Accepts);
        // The button is still down here. No frames go by before the assertions, so the drag and
        // the marks on the board have to end within these calls and not at some later update.
        Hand.RemoveCard(card.CardInstanceId)!.SceneObject.Destroy();
        Assert.False(Hand.IsDraggingCard);
        Assert.Null(Board.Accepts);
    }

    /// <summary>Cards are drawn over the hand, where the player may be about to take one up.</summary>
    [Fact]
    public void Cards_that_fly_are_not_in_the_pointers_way()
    {
        Begin();
        var hits = new List<Hit>();
        int seen = 0, hit = 0;
        EndTurn();
        m_game.Until(() => !IsMyTurn, "the end of the turn");
        // The condition also does the measuring: each time it is asked during the rival's turn it
        // looks at the flying cards, and it ends the wait when the player is on turn again.
        m_game.Until(() =>
        {
            foreach (var card in Scene.All<CardView>().Where(c => c.IsInMovementAnimation))
            {
                seen++;
                // The middle of the card's visible part, which may be away from its transform
                // while it moves.
                var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(card.Visual.ToWorld(new(card.Visual.Rect.Centre, 0)));
                hits.Clear();
                Pointers.HitsAt(new(at.X, at.Y), hits);
                // A hit may be on something inside the card, so the search goes up from there to
                // the CardView it belongs to. A card counts once, however many of its parts were
                // hit.
                hit += hits.Exists(h => h.Object.Above<CardView>() == card) ? 1 : 0;
            }
            return IsMyTurn;
        }, "the next turn");
        // Without a flying card, zero hits would prove nothing.
        Assert.True(seen > 0);
        Assert.Equal(0, hit);
    }

    /// <summary>The column of the cards played so far lies where the rival's card is shown, and his hand may close up meanwhile.</summary>
    [Fact]
    public void The_card_that_the_rival_shows_lies_above_the_column_of_played_cards()
    {
        Begin();
        EndTurn();
        CardView? shown = null;
        // The right moment is when a moving card already hangs directly under the screen but is
        // still listed in the rival's hand.
        m_game.Until(() =>
        {
            shown = Scene.All<CardView>().FirstOrDefault(static c => c.IsInMovementAnimation && c.Transform.Parent == Screen.Transform && Screen.OpponentHandView.Cards.Contains(c));
            return shown != null;
        }, "a card of the rival");
        // Makes the hand close up at just this moment instead of hoping that it happens. The card
        // in flight must then keep its order and its size.
        Screen.OpponentHandView.HandViewLayout.UpdateLayout();
        Assert.True(shown!.Transform.Index > Screen.CardPlayedHistory!.Transform.Index);
        Assert.False(shown.IsSmall);
    }

    /// <summary>Whatever the reason is, the card comes back and the player is told.</summary>
    [Fact]
    public void What_cannot_be_played_comes_back_and_says_why()
    {
        // The case near the end, where the client is made to believe in 9 points, gets its refusal
        // from the server. The message is announced before the fight starts, so it doesn't count
        // as a failure.
        LoggedErrors.Expect("No enough PA");
        Begin();
        m_game.Until(() => Summon() != null || EndTurn(), "a creature to play");
        var card = Summon()!;
        // Before the rival's relics.
        var far = new CardTargetCell(new(IsoWorld.Reversed ? 1 : BoardHelper.COLUMNS - 2, 2));

        m_pointer.Carry(card, far);
        m_pointer.Release();
        ExpectBack(card, GameSingleton.GetText("CARD_WANTS_SPAWN"));

        var dear = Hand.Cards.First(c => !c.EnoughActionPoints && c.TradingCard!.CardData is SummonCardData);
        // Unlike the case before, the button is released only after ExpectBack. The card has to
        // come back by itself while it is still held down, since its price is known before the
        // drop.
        m_pointer.Carry(dear, far);
        ExpectBack(dear, GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP));
        m_pointer.Release();

        // A quick hand, too.
        m_pointer.MoveTo(Edge(dear));
        m_game.Bench.Frames(10);
        // Press, move and release follow each other without waiting for frames in between. The
        // drop must still be understood and the reason given, here with the price and the points.
        m_pointer.Press();
        m_pointer.MoveTo(PlaceOf(far));
        m_pointer.Release();
        m_game.Until(() => Told().Contains(GameSingleton.GetText("CARD_COSTS", dear.Ap, Me.ActionPoints)), "the reason");
        m_game.Bench.Frames(150);
        Assert.NotEqual("", Told());
        m_game.Until(() => Told() == "", "the end of the note");

        // What he has put aside isn't forgotten.
        int saved = Me.ActionPointReserve;
        // Sets the reserve to just what is lacking: with a cost of 5 and 3 points it is 2. The
        // card still can't be paid from the points alone, and the note now has to point to the
        // reserve.
        Me.ActionPointReserve = dear.Ap - Me.ActionPoints;
        m_pointer.Carry(dear, far);
        ExpectBack(dear, GameSingleton.GetText("CARD_RESERVE_PAYS"));
        m_pointer.Release();
        Me.ActionPointReserve = saved;

        // The server has the last word.
        int points = Me.ActionPoints;
        // Only the client's number is changed, so it lets the card go, while the server still
        // counts the old points and refuses. The cards must be refreshed to notice the new number,
        // and once more after it is put back.
        Me.ActionPoints = 9;
        Screen.RefreshCardsActionPoints(FightSide.Allied);
        // A proper target this time, not the far cell: otherwise the client would send the card
        // back for its place and the server would not be asked.
        m_pointer.Carry(dear, Targets(dear)[0]);
        m_pointer.Release();
        ExpectBack(dear, GameSingleton.GetText(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP));
        Me.ActionPoints = points;
        Screen.RefreshCardsActionPoints(FightSide.Allied);

        // Nor in the other one's turn.
        m_pointer.Click(Screen.EndOfTurnButton);
        m_game.Until(() => ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
        m_pointer.Carry(card, far);
        ExpectBack(card, GameSingleton.GetText(i18nTextKey.OPPONENT_TURN));
        m_pointer.Release();
    }

    /// <summary>In a fight the button is at the lower edge.</summary>
    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void The_menu_opens_right_above_its_button(int width, int height)
    {
        Begin();
        Displays.Set(width, height, full: false);
        // The layout needs some frames to follow the new size, and the button is to be clicked
        // where it ends up.
        m_game.Bench.Frames(30);
        var button = GameBench.Find<Button>(Screen, "menuButton");
        m_pointer.Click(button);
        m_game.Bench.Frames(40);
        m_pointer.Picture($"menu-{width}x{height}");
        var window = GameBench.Find<RectTransform>(UICreator.Instance.TopUI!.GameMenu, "window");
        var place = (RectTransform)button.Transform;
        // The window and the button are seen by two cameras. World positions can't be compared
        // across them, but viewport heights can: both run from 0 at the bottom to 1 at the top.
        float low = GameSingleton.Instance.CameraUI!.WorldToViewport(window.ToWorld(new(window.Rect.Min, 0))).Y;
        float top = GameSingleton.Instance.CameraBoard!.WorldToViewport(place.ToWorld(new(place.Rect.Max, 0))).Y;
        // The window may not overlap the button, and the gap may be at most 12 percent of the
        // screen's height.
        Assert.InRange(low - top, 0, 0.12f);
    }

    /// <summary>He plays on while he reads why a card has come back.</summary>
    [Theory]
    [InlineData(1920, 1080)]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void Notes_lie_above_the_board(int width, int height)
    {
        Begin();
        Displays.Set(width, height, full: false);
        m_game.Bench.Frames(30);
        // Of the five notes, the one with the most characters is shown, as the one likely to need
        // the most room. On a tie the earlier one is kept.
        string longest = "";
        foreach (string wish in new[] { "SPAWN", "OTHER_CREATURE", "CREATURE_OR_RELIC", "AREA", "SECOND" })
        {
            string text = $"{GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE)}\n{GameSingleton.GetText($"CARD_WANTS_{wish}")}";
            longest = text.Length > longest.Length ? text : longest;
        }
        Screen.Tell(longest);
        m_game.Bench.Frames(40);
        m_pointer.Picture($"note-{width}x{height}");
        var note = GameBench.Find<RectTransform>(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!, "background");
        var low = GameSingleton.Instance.CameraUI!.WorldToViewport(note.ToWorld(new(note.Rect.Min, 0)));
        var high = GameSingleton.Instance.CameraUI.WorldToViewport(note.ToWorld(new(note.Rect.Max, 0)));
        // The note's upper edge has to be at the top of the screen, and may stick out by 2 percent
        // at most.
        Assert.InRange(high.Y, 0.95f, 1.02f);
        // A figure passes if its top is below the note or if it stands to the right of it. One of
        // the two is enough, since in both cases the note covers nothing of it.
        var board = GameSingleton.Instance.CameraBoard!;
        // Whoever stands in the highest row, and what the rival has saved.
        Assert.All(Board.Ovrins, o => Assert.True(board.WorldToViewport(o.GetTopBoundPos()).Y < low.Y || board.WorldToViewport(o.GetTopBoundPos()).X > high.X));
        Assert.True(board.WorldToViewport(Screen.OpponentHandViewReservePA!.Transform.Position).X > high.X);
    }

    /// <summary>Ours says it with another message.</summary>
    [Fact]
    public void A_server_may_refuse_a_card_by_its_number()
    {
        LoggedErrors.Expect("CommandErrorEvent");
        Begin();
        m_game.Until(() => (IsMyTurn && Summon() != null) || EndTurn(), "a creature to play");
        var card = Summon()!;
        // The server is held until the test ends, so it can't accept the play first. The refusal
        // sent by hand below is then the one answer the client gets.
        using var held = m_game.HoldServer();
        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        // The refusal names a card that is being played. Sent before the client has begun the
        // play, it would have nothing to take back.
        m_game.Until(() => card.IsBeingPlayed, "the play");
        m_game.Server.Realm.Online.Single().Send(new PlayCardErrorEvent { CardId = card.CardInstanceId.Value });
        ExpectBack(card, GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE));
        // After the refusal the hand must be free again. The server is still held, so taking the
        // card up is as far as this goes.
        m_pointer.Carry(card, Targets(card)[0]);
        Assert.True(Hand.IsDraggingCard);
    }

    /// <summary>Whether the server still heard of it or not, the player goes on with what he has.</summary>
    [Fact]
    public void A_play_that_is_lost_with_the_link_leaves_no_card_behind()
    {
        Begin();
        m_game.Until(() => (IsMyTurn && Summon() != null) || EndTurn(), "a creature to play");
        var card = Summon()!;
        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        // The link goes right after the release, with no frames between, so the play may or may
        // not have reached the server. The checks below hold for both.
        m_game.LoseLink();
        // It may have been his turn before, too.
        m_game.Until(() => !Scene.All<PopupInfoUI>().Any() && FightWalk.IsOnTurn && IsMyTurn, "the fight");
        // The ids are sorted on both sides before they are compared: what counts is that the shown
        // hand and the known hand have the same cards, not that they have them in the same order.
        m_game.Bench.Frames(60);
        // A card that was drawn meanwhile, or by the creature, may still be on its way.
        m_game.Until(() => !GameEventLogicExecutor.IsExecuting && Me.HandCardInstanceIds.Order().SequenceEqual(Hand.Cards.Select(c => c.CardInstanceId.Value).Order()),
            "the same cards in the shown hand");
        Assert.DoesNotContain(Hand.Cards, c => c.IsBeingPlayed);
        m_game.Until(() => Playable() != null || EndTurn(), "a card to play");
        // Playing one more card shows that the hand still works after the return. Both calls of
        // Playable run before any input, so they find the same card.
        m_pointer.Play(Playable()!, Targets(Playable()!)[0]);
    }

    /// <summary>
    /// A card under the pointer rises, so its upper part is then seen where it wasn't before. A
    /// press there must take it up as well.
    /// </summary>
    [Fact]
    public void A_lifted_card_is_taken_wherever_it_is_seen()
    {
        Begin();
        // The middle of the hand: with five cards it is index 2, which has neighbours on both
        // sides.
        var card = Hand.Cards[Hand.CardCount / 2];
        m_pointer.MoveTo(Edge(card));
        m_game.Bench.Frames(30);
        // A point 20 below the upper edge of the raised card. It is worked out after the 30
        // frames, because the visible part has moved by then and the transform hasn't.
        m_pointer.MoveTo(card.Visual.ToWorld(new(0, card.Shape.Max.Y - 20, 0)));
        m_game.Bench.Frames(30);
        m_pointer.Picture("lifted");
        Assert.True(card.Visual.LocalPosition.Y > card.OriginalVisualPosition.Y + 50);
        m_pointer.Press();
        m_pointer.MoveTo(default);
        Assert.True(Hand.IsDraggingCard);
        m_pointer.Release();
        m_pointer.MoveAway();
        m_game.Until(() => !Hand.IsDraggingCard && Vector3.Distance(card.Visual.LocalPosition, card.OriginalVisualPosition) < 1, "the card's return");
    }

    /// <summary>Whoever has gone up to a card may point at all of it, and its neighbours still look out beside it.</summary>
    [Fact]
    public void A_card_that_is_read_stays_up_and_its_neighbours_can_be_reached()
    {
        Begin();
        m_pointer.MoveAway();
        // Goes through the hand to the right and back again: with four cards 0, 1, 2, 3, 2, 1, 0.
        // So a card is reached from its left neighbour as well as from its right one.
        foreach (int at in Enumerable.Range(0, Hand.CardCount).Concat(Enumerable.Range(0, Hand.CardCount - 1).Reverse()))
        {
            m_pointer.MoveTo(Edge(Hand.Cards[at]));
            m_game.Bench.Frames(40);
            var seen = Hand.Cards[at];
            // Shares of the card's size measured from its centre, where 0.5 would be the edge.
            // They lie close to the corners and sides, where a neighbour is most likely to take
            // over.
            foreach (var (x, y) in ((float, float)[])[(0.4f, 0.47f), (-0.45f, 0), (0.45f, 0), (0.45f, 0.4f), (-0.45f, 0.4f), (0, -0.3f)])
            {
                m_pointer.MoveTo(seen.Visual.ToWorld(new(seen.Shape.Centre + new Vector2(x, y) * seen.Shape.Size, 0)));
                m_game.Bench.Frames(5);
                Assert.Same(Hand.Cards[at], Hand.HandViewLayout.ReadCard);
            }
            m_pointer.Picture($"read {at}");
        }
        m_pointer.MoveAway();
        m_game.Bench.Frames(30);
        Assert.Null(Hand.HandViewLayout.ReadCard);
    }

    /// <summary>A tap lifts a card to be read, and a finger that pulls it upwards plays it.</summary>
    [Fact]
    public void Fingers_read_cards_and_play_them()
    {
        Begin();
        m_game.Until(() => Summon() != null || EndTurn(), "a creature to play");
        var card = Summon()!;
        // Touch followed by Lift is a tap. The finger has to leave before the card is checked,
        // because it should stay up without it.
        Touch(Edge(card));
        m_game.Bench.Lift(0);
        m_game.Bench.Frames(20);
        m_pointer.Picture("tapped");
        Assert.True(card.IsPreviewedStayUp);
        // A tap elsewhere lays the card down again, so the pull below starts from a card at rest.
        Touch(new(0, 3, 0));
        m_game.Bench.Lift(0);
        m_game.Bench.Frames(20);
        Assert.False(card.IsPreviewedStayUp);

        var target = Targets(card)[0];
        Touch(Edge(card));
        m_game.Bench.Frames(10);
        // Upwards first: beside it lie other cards.
        var from = Edge(card);
        var above = from + new Vector3(0, 3, 0);
        for (float way = 0.1f; way <= 1; way += 0.1f)
            Touch(Vector3.Lerp(from, above, way));
        for (float way = 0.1f; way <= 1; way += 0.1f)
            Touch(Vector3.Lerp(above, PlaceOf(target), way));
        // Adding 0.1 again and again is not exact, and the loop may stop short of 1. This puts the
        // finger on the target itself.
        Touch(PlaceOf(target));
        m_game.Bench.Frames(15);
        m_pointer.Picture("pulled");
        Assert.True(Hand.IsDraggingCard);
        m_game.Bench.Lift(0);
        m_game.Until(() => SecondaryTargetSelector.Current != null || !Me.HandCardInstanceIds.Contains(card.CardInstanceId.Value), "the play");
        // Some creatures ask for a second target when they are played. The pull has worked then,
        // and as no creature is ready to be tapped, the test ends here.
        if (SecondaryTargetSelector.Current != null)
            return;

        // A tap on a creature shows its way, and a longer touch its card.
        m_game.Until(() => Board.Summons.Any(s => s.IsInitialized) && IsMyTurn, "the creature");
        m_game.Bench.Frames(60);
        var creature = Board.Summons[0].Transform.Position;
        // Held for about ten frames this is a tap and must not open the card. The same touch held
        // for 90 frames must.
        Touch(creature);
        m_game.Bench.Frames(10);
        m_game.Bench.Lift(0);
        m_game.Bench.Frames(60);
        Assert.False(IsExplained);
        Touch(creature);
        m_game.Bench.Frames(90);
        m_pointer.Picture("held");
        Assert.True(IsExplained);
        m_game.Bench.Lift(0);
    }

    /// <summary>It is spent on the board alone: a press takes it up and says so, the next one lays it down, and beside the board it comes back.</summary>
    [Fact]
    public void A_press_on_the_reserve_spends_nothing()
    {
        Begin();
        var reserve = Screen.AlliedInfo.PaReserveCardView!;
        // Gives the reserve a known value, whatever the fight has put there, so that "+2" and the
        // count can be checked for afterwards.
        reserve.SetPaReserve(2, withFX: false);
        m_pointer.MoveTo(reserve.Transform.Position);
        m_game.Bench.Frames(10);
        m_pointer.Click();
        m_game.Until(() => Told().Contains(GameSingleton.GetText("RESERVE_HELD")), "what it is for");
        m_pointer.Picture("reserve");
        // The pointer hasn't moved, so this lays the reserve down beside the board, and it has to
        // come back unspent.
        m_pointer.Click();
        m_game.Until(() => Told() == "" && !Screen.PlayerHandViewReservePA!.IsDraggingCard, "the reserve's return");
        m_game.Bench.Frames(60);
        List<Text> texts = [];
        reserve.Front.AllBelow(texts);
        Assert.Contains(texts, static t => t.Value == "+2");

        // The same again as a drag instead of two clicks, with the release beside the board. This
        // time a reason is given too.
        m_pointer.Press();
        m_pointer.MoveAway();
        m_game.Bench.Frames(15);
        m_pointer.Release();
        m_game.Until(() => Told().Contains(GameSingleton.GetText(i18nTextKey.INVALID_CARD_MOVE)), "the reason");
        m_game.Until(() => Vector3.Distance(reserve.Visual.LocalPosition, reserve.OriginalVisualPosition) < 1, "the reserve's return");
        Assert.Equal(2, reserve.BonusPaCount);

        // Whatever he was told goes as soon as he takes up another card.
        m_game.Until(() => Summon() != null || EndTurn(), "a creature to play");
        PopupInfoUI.DisplayInGameError("No.", 60);
        m_game.Bench.Frames(10);
        Assert.Equal("No.", Told().Trim());
        // The type is written out so that the card is carried to a point in the world, here the
        // origin, and not to a target. Taking it up is enough to make the note go.
        m_pointer.Carry(Summon()!, default(Vector3));
        m_game.Bench.Frames(20);
        Assert.Equal("", Told());
        m_pointer.Release();
    }

    /// <summary>
    /// Puts finger 0 on a place in the world as the board camera sees it. Called again without a
    /// Lift it moves the same finger, which is how the pull is made. The caller has to lift it.
    /// </summary>
    private void Touch(Vector3 place)
    {
        var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(place);
        m_game.Bench.Touch(0, at.X, at.Y);
        m_game.Bench.Frames(2);
    }

    /// <summary>
    /// The first usable creature card, or null if there is none. Several tests need a creature
    /// because it is laid on a cell, which gives them a place to carry it to.
    /// </summary>
    private static CardView? Summon() => Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData is SummonCardData);

    /// <summary>
    /// Whether some help is fully shown. Help with an AnimatedMenu is asked if it is open; other
    /// help counts when its alpha is exactly 1, so one that is still fading in doesn't. The tooltip
    /// of the gauge is asked separately at the end.
    /// </summary>
    private static bool IsExplained
    {
        get
        {
            foreach (var help in Screen.TooltipParent)
            {
                var card = help.Get<CanvasGroup>();
                if (help.Get<AnimatedMenu>().Is(out AnimatedMenu? text) ? text.IsOpen : card != null && card.Alpha == 1)
                    return true;
            }
            return Screen.TooltipPaGauge!.IsOpen;
        }
    }

    /// <summary>
    /// Usable alone isn't enough here: callers go on to take the first target, so a card without
    /// one is passed over.
    /// </summary>
    private static CardView? Playable() => Hand.Cards.FirstOrDefault(c => c.Usable && Targets(c).Count > 0);

    private void Begin()
    {
        m_pointer.Begin();
        m_pointer.Picture("turn");
    }

    /// <summary>
    /// Waits for the reason first, since a note goes away by itself, and then for the card, which
    /// must lie within 1 of its place, be neither played nor carried, and still be in the hand. It
    /// doesn't touch the button, so a caller may hold it down throughout.
    /// </summary>
    private void ExpectBack(CardView card, string reason)
    {
        m_game.Until(() => Told().Contains(reason), reason);
        m_pointer.Picture("why");
        m_pointer.MoveAway();
        m_game.Until(() => !card.IsBeingPlayed && !Hand.IsDraggingCard && Vector3.Distance(card.Visual.LocalPosition, card.OriginalVisualPosition) < 1, "the card's return");
        Assert.True(Hand.Contains(card.CardInstanceId));
        m_game.Bench.Frames(150);
    }

    /// <summary>What is scrolled out of the row lies folded in a pile at its end.</summary>
    private void FoldHistory()
    {
        // The history must be open already. The first entry at 70 or less is picked, and after the
        // scroll it has to lie below 70. Find gives null if there is none, and the test then stops
        // with an exception.
        var entries = new List<HistoryVisualEvent>();
        UICreator.Instance.GetUI<HistoryUI>(UIMenu.HistoryUI)!.SceneObject.AllBelow(entries);
        var newest = (RectTransform)entries.Find(e => ((RectTransform)e.Transform).AnchoredPosition.X <= 70)!.Transform;
        m_pointer.MoveTo(default);
        m_game.Bench.Scroll(-12);
        m_game.Bench.Frames(60);
        m_pointer.Picture("folded");
        Assert.True(newest.AnchoredPosition.X < 70);
    }

    /// <summary>
    /// Everything the open note says, its texts joined by line breaks, or an empty string if it is
    /// closed or absent. Callers look for a reason with Contains, as other texts may stand beside
    /// it.
    /// </summary>
    private static string Told()
    {
        var texts = new List<Text>();
        if (UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) is var popup && popup != null && popup.IsOpen)
            popup.SceneObject.AllBelow(texts);
        return string.Join('\n', texts.Select(t => t.Value));
    }

    /// <summary>
    /// Clicks only in the player's own turn and while the button can be pressed, so it may be asked
    /// again and again within a wait. The answer is false on purpose: ending the turn is not what
    /// the wait is for.
    /// </summary>
    private bool EndTurn()
    {
        if (IsMyTurn && Screen.EndOfTurnButton.Interactable)
            m_pointer.Click(Screen.EndOfTurnButton);
        return false;
    }

    /// <summary>The card beside it must not stay for ever.</summary>
    private void PushTileFromUnderThePointer()
    {
        // The tile under the pointer is pushed on by adding as many copies as there were tiles,
        // three for three. The list was filled beforehand, so its count doesn't grow while the
        // loop runs.
        var tiles = new List<CardPlayedHistoryItem>();
        Screen.SceneObject.AllBelow(tiles);
        m_pointer.MoveTo(((RectTransform)tiles[0].Transform).Position);
        m_game.Bench.Frames(20);
        Assert.True(IsCardBeside());
        for (int i = 0; i < tiles.Count; i++)
            Screen.CardPlayedHistory!.Add(tiles[^1].CardInstance, FightSide.Allied);
        m_pointer.MoveAway();
        m_game.Bench.Frames(60);
        Assert.False(IsCardBeside());

        static bool IsCardBeside() => Scene.All<MiniHistoryCardPreview>().Any();
    }

    /// <summary>The cards played last don't tell which trap the rival has laid.</summary>
    private static void HideTrap()
    {
        const uint TRIPWIRE = 3602;
        // Makes sure that the number still means a trap hidden from the opponent. If the card data
        // changed, the check at the end would say nothing.
        Assert.True(ZepMain.FindCardData(TRIPWIRE) is AoeCardData { AoeType: AoeType.Trap, HiddenForOpponent: true });
        // An event as if the rival had played the card: Int2 is his index, Uint1 the true card,
        // and Int3 the instance id 999, by which the new tile is found again.
        var laid = new GameEventData
        {
            EventType = GameEventData.Types.EventType.CardToBePlayed, Id = 1_000_000, Int1 = 1, Int2 = ZepMain.FightInfo!.Opponent.Index, Int3 = 999, Uint1 = TRIPWIRE, Location1 = new(),
        };
        FrontGameUI.History.Add(new[] { laid }.ToGameEvents()[0], null);
        var tiles = new List<CardPlayedHistoryItem>();
        Screen.SceneObject.AllBelow(tiles);
        // The tile must carry the general id for a rival's trap and not 3602, or the player could
        // read from it what was laid.
        Assert.Equal(DisplayedCards.OpponentTrapTradingCardId, tiles.Single(t => t.CardInstance.Id.Value == 999).CardInstance.TradingCard.Id);
    }

    /// <summary>The words beside a card lie over its neighbours, and don't keep the pointer from them.</summary>
    private void ReadNeighbours()
    {
        // The search stops one short of the last card, so there is a neighbour at the next index.
        // The card must have capacities, or no words would lie over that neighbour.
        int at = Enumerable.Range(0, Hand.CardCount - 1).First(i => Hand.Cards[i].TradingCard!.CardDataAsset.Capacities.Count > 0);
        m_pointer.MoveTo(Edge(Hand.Cards[at]));
        m_game.Bench.Frames(100);
        m_pointer.Picture("read");
        m_pointer.MoveTo(Edge(Hand.Cards[at + 1]));
        m_game.Bench.Frames(20);
        // Exactly one card may be raised by more than 50, the neighbour. This also shows that the
        // first card has gone down again.
        Assert.Equal([at + 1], Enumerable.Range(0, Hand.CardCount).Where(i => Hand.Cards[i].Visual.LocalPosition.Y > Hand.Cards[i].OriginalVisualPosition.Y + 50));
    }

    private void LookAround()
    {
        ReadNeighbours();
        m_pointer.MoveAway();
        // The places are worked out once, before the pointer moves. The list needs a creature, a
        // figure of the board, a card in the rival's hand and at least six stars on the gauge.
        foreach (var (name, place) in new (string, Vector3)[]
        {
            ("summon", Board.Summons[0].Transform.Position), ("relic", Board.Ovrins[0].Transform.Position), ("god", Screen.GetGodPosition(FightSide.Opponent)),
            ("deck", Board.AllyDrawingPile.Transform.Position), ("backs", Screen.OpponentHandView.Cards[0].Transform.Position - new Vector3(0, 0.3f, 0)),
            ("gauge", Screen.AlliedInfo.ActionPointsGauge!.ActionPointStars[5].Transform.Position),
        })
        {
            m_pointer.MoveTo(place);
            m_game.Bench.Frames(70);
            m_pointer.Picture(name);
            Assert.True(IsExplained, name);
        }
        var tiles = new List<CardPlayedHistoryItem>();
        Screen.SceneObject.AllBelow(tiles);
        m_pointer.MoveTo(((RectTransform)tiles[^1].Transform).Position);
        m_game.Bench.Frames(60);
        m_pointer.Picture("tile");
        // Needs the row of tiles as the plays have left it and adds one to it. The next call then
        // pushes tiles on, so the list is read anew afterwards.
        HideTrap();
        PushTileFromUnderThePointer();
        tiles.Clear();
        Screen.SceneObject.AllBelow(tiles);
        m_pointer.MoveTo(((RectTransform)tiles[^1].Transform).Position);
        m_game.Bench.Frames(30);
        m_pointer.Click(tiles[^1]);
        m_game.See<HistoryUI>(UIMenu.HistoryUI);
        m_pointer.Picture("history");
        // Has to come between the opening of the history and Escape, since it looks for entries in
        // the open window.
        FoldHistory();
        m_game.Bench.Key(Key.Escape);
        // The next click is meant for the discard pile, so the history must be gone first.
        m_game.Until(() => UICreator.Instance.GetUI<HistoryUI>(UIMenu.HistoryUI) == null, "the history's end");
        m_pointer.MoveTo(Board.AllyDiscardPile.Transform.Position);
        m_pointer.Click(0);
        m_game.See<GraveyardUI>(UIMenu.GraveyardUI);
        m_game.Bench.Frames(5);
        m_pointer.Picture("graveyard");
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => UICreator.Instance.GetUI<GraveyardUI>(UIMenu.GraveyardUI) == null, "the graveyard's end");
    }
}
