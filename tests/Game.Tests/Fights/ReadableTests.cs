/*
 * Puts a fight into a wanted state by debug commands and checks what the screen then tells: which
 * numbers, notes, hints and cards can be seen, where they lie and when they go. Begin starts the
 * bench and the fight, FillHand fills the hand, and Says compares the texts in the scene with a
 * translated key. Commands take effect through events that are played one after the other, so
 * tests wait until GameEventLogicExecutor is idle before they measure. The fixed numbers of frames
 * after that leave time for movements and fading.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Screens.Widgets;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>What a player can tell without pointing at anything.</summary>
public sealed class ReadableTests
{
    [Theory]
    [InlineData(1366, 768)]
    [InlineData(960, 540)]
    public void Creatures_in_a_full_hand_show_attack_and_life(int width, int height)
    {
        using var game = Begin(out var pointer, width, height);
        pointer.Picture($"few-{width}");
        FillHand(game);
        pointer.Picture($"ten-{width}");
        var creatures = Hand.Cards.Where(static c => c.TradingCard!.CardData is SummonCardData).ToList();
        Assert.NotEmpty(creatures);
        foreach (var card in creatures)
        {
            card.SetRttEnable(false);
            foreach (var figure in new[] { card.RttableDisplay!.AttackPoint!, card.RttableDisplay.HealthPoint! })
            {
                var mark = (RectTransform)figure.Transform.Parent!;
                // The lower right corner of the figure's mark is the one that is lost first, below
                // the screen or under the next card.
                var corner = mark.ToWorld(new(mark.Rect.Max.X, mark.Rect.Min.Y, 0));
                Assert.True(GameSingleton.Instance.CameraBoard!.WorldToViewport(corner).Y > 0);
                // SeenWidth is the part of a card that its neighbour leaves free, counted from the
                // left edge. The whole mark has to lie within it.
                Assert.True(card.Visual.ToLocal(corner).X - card.Visual.Rect.Min.X < card.SeenWidth);
            }
        }

        // Lifted, it is the card that he knows.
        var read = creatures[creatures.Count / 2];
        pointer.MoveTo(Edge(read));
        game.Bench.Frames(40);
        pointer.Picture($"read-{width}");
        // In the hand the life is squeezed into the visible strip; on the lifted card it stands
        // right of and below the card's own origin.
        Assert.True(read.Visual.ToLocal(read.RttableDisplay!.HealthPoint!.Transform.Position) is { X: > 0, Y: < 0 });
    }

    /// <summary>The cards make room for the one under the pointer when a turn begins.</summary>
    [Fact]
    public void A_full_hand_leaves_the_end_of_the_turn_free()
    {
        using var game = Begin(out var pointer, 1280, 720, prisms: false);
        FillHand(game, 8);
        pointer.EndTurn();
        game.Until(static () => ZepMain.FightInfo!.TurnState == FightInfo.FightTurnState.OpponentTurn, "the rival's turn");
        game.Bench.Frames(20);
        // The pointer already rests on a card when the turn begins, and the card that is drawn
        // then takes the hand from eight to nine under it.
        pointer.MoveTo(Edge(Hand.Cards[4]));
        game.Until(static () => IsMyTurn && Hand.CardCount == 9, "the next turn");
        game.Bench.Frames(60);
        pointer.Picture("covers");
        // Makes sure that the cards have really moved aside; without that the check below would
        // say nothing about it.
        Assert.True(Hand.HandViewLayout.IsShifted);
        var (last, button) = (Hand.Cards[^1].Visual, Screen.EndOfTurnButton.Transform);
        // The upper right corner of the last card must lie left of the button's left edge. Both
        // are turned into places on the screen first, since their own coordinates can't be
        // compared.
        Assert.True(ScreenPlace(last.ToWorld(new(last.Rect.Max, 0))).X < ScreenPlace(button.ToWorld(new(((RectTransform)button).Rect.Min, 0))).X);
    }

    /// <summary>It begins right behind the hand.</summary>
    [Fact]
    public void Who_reads_a_card_of_his_hand_sees_all_numbers_of_the_board()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string play in (string[])["play 3010@1,4", "play 3004@2,4", "play 3005@3,4", "play 3004@4,4", "rival 3010@7,4", "rival 3004@8,4", "rival 3010@6,3"])
            GameBench.Command($"games/debugParam {play}");
        game.Until(static () => Board.Summons.Count == 7 && !GameEventLogicExecutor.IsExecuting, "the creatures");
        FillHand(game);
        var numbers = new List<CaracValue>();
        Board.Summons.ToList().ForEach(s => s.SceneObject.AllBelow(numbers));
        // Seven creatures with attack and life have at least 14 numbers. An empty list would let
        // the checks below pass without a look at anything.
        Assert.True(numbers.Count >= 14);
        foreach (var card in Hand.Cards.ToList())
        {
            pointer.MoveTo(Edge(card));
            game.Bench.Frames(90);
            pointer.Picture("reads");
            // The visible notes and the card itself are checked alike: each number's place is
            // brought into their own coordinates and must lie outside their shape.
            var seen = Notes().Select(static r => (r, r.Rect)).Append((card.Visual, card.Shape));
            foreach (var (what, shape) in seen)
                Assert.DoesNotContain(numbers, n => what.ToLocal(n.Transform.Position) is var at && shape.Contains(new(at.X, at.Y)));
            pointer.MoveAway();
            game.Bench.Frames(20);
        }
    }

    /// <summary>
    /// Notes that are hidden or entirely faded stay in the scene and are left out here, as they
    /// cover nothing.
    /// </summary>
    private static IEnumerable<RectTransform> Notes()
        => Scene.All<CardCapacityUI>().Where(static r => r.SceneObject.ActiveInScene && r.CanvasGroup.Alpha > 0).Select(static r => (RectTransform)r.Transform);

    [Fact]
    public void A_guard_is_named_where_nothing_else_is()
    {
        using var game = Begin(out var pointer, prisms: false);
        var relic = Board.Ovrins.Where(static o => o.IsMine).MaxBy(static o => o.Position.Y)!;
        GameBench.Command($"games/debugParam play 3901@1,{relic.Coords.y}");
        game.Until(static () => Board.Summons.Count == 1 && !GameEventLogicExecutor.IsExecuting, "the guard");
        // First the relic and then the guard that stands before it in the same row.
        foreach (var (i, at) in new[] { PlaceOf(new CardTargetCell(relic.Coords)), PlaceOf(new CardTargetCell(Board.Summons[0].Coords)) }.Index())
        {
            pointer.MoveTo(at);
            game.Bench.Frames(120);
            pointer.Picture($"guard-{i}");
            var words = Scene.All<TooltipUI>().Where(static t => t.IsOpen).Select(static t => ((RectTransform)t.Transform).GetBounds()).ToList();
            // Over the relic (i = 0) two notes are open, the relic's and the guard's; over the
            // guard (i = 1) it is one.
            Assert.Equal(2 - i, words.Count); // a creature's name stands on its card
            // Two rectangles overlap when each begins before the other ends, in height as well as
            // in width. With a single note there is nothing to compare.
            Assert.False(words.Count == 2 && words[0].Min.Y < words[1].Max.Y && words[1].Min.Y < words[0].Max.Y && words[0].Min.X < words[1].Max.X && words[1].Min.X < words[0].Max.X);
        }
    }

    /// <summary>He looks for the row that needs a guard.</summary>
    [Fact]
    public void Words_about_the_board_leave_the_players_relics_in_sight()
    {
        using var game = Begin(out var pointer, prisms: false);
        GameBench.Command("games/debugParam play 3209@1,2");
        game.Until(static () => Board.Summons.Count == 1 && !GameEventLogicExecutor.IsExecuting, "the creature");
        var relics = Board.Ovrins.Where(static o => o.IsMine).ToList();
        pointer.MoveTo(PlaceOf(new CardTargetCell(Board.Summons[0].Coords)));
        game.Bench.Frames(90);
        pointer.Picture("creature");
        var notes = Notes().ToList();
        // A fixed number of notes makes sure that they are open before it is checked that they
        // cover nothing.
        Assert.Equal(4, notes.Count);
        Assert.All(notes, n => ExpectClear(n, relics));
        foreach (var relic in relics)
        {
            pointer.MoveTo(PlaceOf(new CardTargetCell(relic.Coords)));
            game.Bench.Frames(60);
            pointer.Picture("relic");
            ExpectClear((RectTransform)Scene.All<TooltipUI>().Single(static t => t.IsOpen).Transform, relics);
        }

        // A relic counts as covered when the point half way between its foot and its top lies
        // within the words.
        static void ExpectClear(RectTransform words, List<OvrinView> relics) => Assert.All(relics, r => Assert.False(
            words.ToLocal((r.Position + r.GetTopBoundPos()) / 2) is var at && words.Rect.Contains(new(at.X, at.Y)), $"{words.Name} covers {r.Coords}."));
    }

    [Fact]
    public void Along_the_hand_every_card_is_where_it_was_seen()
    {
        using var game = Begin(out var pointer);
        FillHand(game);
        // The places are noted while the hand is at rest. Later the cards move aside for the one
        // that is read, and yet each must still answer at its old place.
        var places = Hand.Cards.Select(Edge).ToList();
        // The order has steps to a neighbour in both directions and jumps, so the hand is shifted
        // from different sides.
        foreach (int at in (int[])[4, 5, 6, 8, 9, 7, 6, 2, 1, 0, 3])
        {
            pointer.MoveTo(places[at]);
            game.Bench.Frames(90);
            // Single also demands that no second card is still large from the step before.
            Assert.Same(Hand.Cards[at], Hand.Cards.Single(static c => !c.IsSmall));
            if (at is 6 or 8)
                pointer.Picture($"along-{at}");
        }
    }

    [Theory]
    [InlineData("3004@8,2")]
    [InlineData("3017")]
    public void The_card_that_the_rival_plays_stays_large_while_the_fight_goes_on(string play)
    {
        using var game = Begin(out var pointer);
        GameBench.Command($"games/debugParam rival {play}");
        game.Until(static () => PlayedCard != null, "his card");
        game.Bench.Frames(25);
        pointer.Picture($"comes-{play[..4]}");
        // Together with the 25 frames above these are 150, after which the card is still at full
        // size. After 90 more it has shrunk below 0.8.
        game.Bench.Frames(125);
        pointer.Picture($"large-{play[..4]}");
        // The events are finished although the card still hangs there, so it holds up nobody's
        // turn.
        Assert.False(GameEventLogicExecutor.IsExecuting);
        Assert.True(PlayedCard!.Transform.LocalScale.X >= 1);
        game.Bench.Frames(90);
        pointer.Picture($"small-{play[..4]}");
        Assert.True(PlayedCard!.Transform.LocalScale.X < 0.8f);
        game.Until(static () => PlayedCard == null, "its end");
    }

    [Fact]
    public void What_the_pointer_rests_on_is_explained_again_after_two_cards_in_a_row()
    {
        using var game = Begin(out var pointer);
        pointer.MoveTo(PlaceOf(new CardTargetCell(Board.Ovrins.First(static o => !o.IsMine).Coords)));
        game.Until(static () => Says("OVRIN_OPPONENT"), "its words");
        GameBench.Command("games/debugParam rival 3017");
        game.Until(static () => !Says("OVRIN_OPPONENT"), "the first card");
        game.Bench.Frames(60);
        GameBench.Command("games/debugParam rival 3017");
        game.Bench.Frames(60);
        // The second card came while the first was on show. The relic's words must stay away for
        // it as well and not return in between.
        Assert.False(Says("OVRIN_OPPONENT"));
        game.Until(static () => Says("OVRIN_OPPONENT"), "its words again");
    }

    [Fact]
    public void The_card_that_the_rival_plays_hides_no_relic_while_it_is_struck()
    {
        using var game = Begin(out var pointer, prisms: false);
        // The computer is kept from playing, so the creatures placed here are all that strikes in
        // the rival's turn.
        foreach (string command in (string[])["ai off", "rival 3005@1,0", "rival 3005@2,1", "rival 3004@8,4"])
            GameBench.Command($"games/debugParam {command}");
        pointer.EndTurn();
        var relics = Board.Ovrins.Where(static o => o.IsMine).ToList();
        int seen = 0;
        game.Until(() =>
        {
            var numbers = Scene.All<FlyingText>().ToList();
            // The count goes up just in frames that have both the card and flying numbers, because
            // it is the last part of the condition. A picture is taken in every tenth of them.
            if (PlayedCard is var card && card != null && numbers.Count > 0 && seen++ % 10 == 0)
                pointer.Picture("struck");
            // Neither a flying number nor the middle of one of the player's relics may lie under
            // the card's shape.
            if (card != null && numbers.Count > 0)
                Assert.DoesNotContain(numbers.Select(static n => n.Transform.Position).Concat(relics.Select(static r => (r.Position + r.GetTopBoundPos()) / 2)),
                    p => card.Visual.ToLocal(p) is var at && card.Shape.Contains(new(at.X, at.Y)));
            return IsMyTurn && !GameEventLogicExecutor.IsExecuting;
        }, "the next turn");
        // Without enough frames in which card and numbers met, the checks above would have passed
        // unused.
        Assert.True(seen > 30);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_creature_before_a_broken_relic_is_seen_to_go_home(bool isHandFull)
    {
        using var game = Begin(out var pointer, prisms: false);
        PlayerPreferences.KnowsWayHome = false;
        GameBench.Command("games/debugParam ai off");
        GameBench.Command("games/debugParam play 3010@8,2");
        game.Until(static () => Board.Summons.Count == 1 && !GameEventLogicExecutor.IsExecuting, "the creature");
        if (isHandFull)
            FillHand(game);
        // Noted while the creature is still there; the card's flight is later measured against it.
        var place = PlaceOf(new CardTargetCell(new(8, 2)));
        CardView? card = null;
        for (int turn = 0; turn < 3 && card == null; turn++)
        {
            pointer.EndTurn();
            // The wait ends with the flying card or, when nothing flew this turn, with the
            // player's next turn. In the latter case the loop goes on, for three turns at most.
            game.Until(() => (card = Scene.All<CardView>().FirstOrDefault(static c => c.IsInMovementAnimation && c.TradingCard is var known && known != null && known.Id.Value == 3010)) != null
                || (IsMyTurn && !GameEventLogicExecutor.IsExecuting), "its way");
        }
        game.Bench.Frames(18);
        pointer.Picture($"home-{isHandFull}");
        // After 18 frames the card must still be near the cell: the distances along X and Y
        // together stay below 2.
        Assert.True(card!.Transform.Position is var from && Math.Abs(from.X - place.X) + Math.Abs(from.Y - place.Y) < 2, $"It comes from {from} and not from {place}.");
        Assert.Equal((!isHandFull, isHandFull), (Says("CREATURE_GOES_HOME"), Says("CREATURE_FINDS_NO_ROOM", card.TradingCard!.CardDataAsset.DisplayName)));
        // The lesson counts as learnt when the creature did come home. With a full hand it is lost
        // instead, and the explanation must remain due.
        Assert.Equal(!isHandFull, PlayerPreferences.KnowsWayHome);
    }

    /// <summary>The trunk fells a cat that only sits, walks on, and falls with the second one.</summary>
    [Fact]
    public void Who_first_fells_somebody_on_his_way_learns_how_blows_work()
    {
        using var game = Begin(out var pointer, prisms: false);
        (PlayerPreferences.KnowsBlows, PlayerPreferences.KnowsHistory) = (false, true);
        // Two creatures of the rival stand in the row of the player's one, so that it meets them
        // one after the other.
        foreach (string command in new[] { "ai off", "play 3010@3,2", "rival 3008@5,2", "rival 3008@6,2" })
            GameBench.Command($"games/debugParam {command}");
        game.Until(static () => Board.Summons.Count == 3 && !GameEventLogicExecutor.IsExecuting, "the creatures");
        pointer.EndTurn();
        game.Until(static () => IsMyTurn && !GameEventLogicExecutor.IsExecuting, "the next turn");
        // In the first turn nobody falls, so nothing may count as explained yet.
        Assert.False(PlayerPreferences.KnowsBlows);
        pointer.EndTurn();
        game.Until(static () => PlayerPreferences.KnowsBlows, "the first cat's fall");
        Assert.True(Says("CREATURE_WALKS_ON"));
        // A second message is tried while the explanation is on screen, and it must be turned
        // away.
        ZepMain.FrontGameUI!.Tell(GameSingleton.GetText("CARD_LIMIT_IN_HAND"));
        Assert.False(Says("CARD_LIMIT_IN_HAND")); // it would cut short what he won't read again
        PopupInfoUI.CloseInGameError();
        PlayerPreferences.KnowsBlows = false;
        game.Until(static () => Board.Summons.Count == 0 && !GameEventLogicExecutor.IsExecuting, "the end of both");
        // In the second blow both fall. The explanation is about one who walks on, so this must
        // not bring it up.
        Assert.False(PlayerPreferences.KnowsBlows);
    }

    [Fact]
    public void A_card_for_the_rivals_god_lights_him_up()
    {
        using var game = Begin(out var pointer);
        GameBench.Command("games/debugParam card 3709");
        game.Until(static () => Card() != null && !GameEventLogicExecutor.IsExecuting, "the card");
        // Turns are ended until the card can be paid for. The card is looked up afresh each time,
        // as the local function does for every use.
        game.Until(() =>
        {
            if (IsMyTurn && !Card()!.Usable)
                pointer.EndTurn();
            return IsMyTurn && Card()!.Usable;
        }, "enough points");
        pointer.Carry(Card()!, default(System.Numerics.Vector3));
        game.Bench.Frames(30);
        pointer.Picture("god");
        // While the card is held, the player's own god has a highlight of alpha 0 and the rival's
        // one of alpha 1.
        Assert.Equal([0, 1], new[] { Screen.PlayerHud, Screen.OpponentHud }.Select(static h => h.GodViewMobile.SceneObject.Below<GodTargetHighlightFX>()!.Get<Image>()!.Colour.A));
        // It is let go at the board's origin, where it can't be played, and the game has to say
        // where it belongs.
        pointer.Release();
        game.Until(static () => Scene.All<Text>().Any(static t => t.Value.EndsWith(GameSingleton.GetText("CARD_WANTS_RIVAL_GOD"), StringComparison.Ordinal)), "where it belongs");

        static CardView? Card() => Hand.Cards.FirstOrDefault(static c => c.TradingCard!.Id.Value == 3709);
    }

    /// <summary>One that he was reading, and one that comes while the banner hangs.</summary>
    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void No_note_lies_over_whose_turn_it_is(int width, int height)
    {
        using var game = Begin(out var pointer, width, height);
        // The banner is inactive between turns, so the search includes inactive objects.
        var banner = Scene.All<Image>(inactive: true).First(static i => i.Name == "turnFeedbackGod").Rectangle;
        foreach (bool isThere in new[] { true, false })
        {
            int seen = 0;
            bool isTold = false;
            pointer.EndTurn();
            game.Until(() =>
            {
                bool hangs = banner.SceneObject.ActiveInScene;
                // The second condition is there for its counting: seen grows by one for each frame
                // in which banner and note are on screen together.
                if (hangs && isTold && ++seen > 0)
                {
                    if (seen is 5 or 30)
                        pointer.Picture($"note-{isThere}-{width}");
                    var note = (RectTransform)GameBench.Find<Column>(Scene.All<PopupInfoUI>().Single(), "background").Transform;
                    // The note's top must be below the banner's bottom, with one unit to spare for
                    // rounding. They belong to different cameras, so both are converted to the
                    // screen.
                    Assert.True(Height(GameSingleton.Instance.CameraUI!, note, static r => r.Max) < Height(GameSingleton.Instance.CameraBoard!, banner, static r => r.Min) + 1);
                }
                // When isThere is true the note is told while no banner hangs, so it is already
                // being read. Otherwise it comes once the banner is up. The check above starts
                // with the frame after that.
                if (!isTold && hangs != isThere)
                {
                    Screen.Tell("One of your true relics is broken. One more, and you lose.", stays: true);
                    isTold = true;
                }
                // Ends when the banner has gone, provided that the two were seen together at least
                // once.
                return seen > 0 && !hangs;
            }, "the banner");
            PopupInfoUI.CloseInGameError();
        }

        static float Height(Camera camera, RectTransform what, Func<Rect, System.Numerics.Vector2> corner) => camera.WorldToScreen(what.ToWorld(new(corner(what.Rect), 0))).Y;
    }

    [Fact]
    public void Graveyard_and_played_cards_tell_nothing_before_it_is_seen()
    {
        using var game = Begin(out _);
        var rival = ZepMain.FightInfo!.Opponent;
        List<Text> texts = [];
        Screen.OpponentHud.SceneObject.AllBelow(texts);
        var count = texts.Single(static t => t.Name == "graveyardCount");
        GameBench.Command("games/debugParam rival 3004@8,2");
        // The spell is sent while the creature is still being played, so the client hears of it
        // before it can show it.
        game.Until(static () => GameEventLogicExecutor.IsExecuting, "his creature");
        GameBench.Command("games/debugParam rival 3017");
        game.Until(() => rival.GraveyardCardCount == 1, "word of his spell");
        game.Bench.Frames(2);
        // The number is known already, but the label is still empty and the history has the
        // creature alone. Both follow when the spell has been played.
        Assert.Equal(("", 1), (count.Value, Scene.All<CardPlayedHistoryItem>().Count()));
        game.Until(() => rival.GraveyardCards.Count == 1, "the spell's end");
        game.Bench.Frames(2);
        Assert.Equal(("1", 2), (count.Value, Scene.All<CardPlayedHistoryItem>().Count()));
    }

    [Fact]
    public void A_creature_that_is_held_is_promised_no_way()
    {
        using var game = Begin(out var pointer);
        GameBench.Command("games/debugParam play 3410@4,2");
        game.Until(static () => Board.Summons.Count == 1 && !GameEventLogicExecutor.IsExecuting, "the creature");
        var midge = Board.Summons[0];
        // The property is set directly on the client's board, so no second card is needed to hold
        // the creature.
        ZepMain.BoardSynchronizedState!.GetSummoningAt(midge.Coords).Value.SetProperty(SummonProperty.NoMovementPoints);
        pointer.MoveTo(midge.Transform.Position);
        game.Bench.Frames(90);
        pointer.Picture("held");
        // One movement mark at full strength is left; further ones would promise a way that the
        // creature can't go.
        Assert.Single(Scene.All<SpriteRenderer>(), static r => r.Name.StartsWith("movement_tooltip", StringComparison.Ordinal) && r.Colour.A == 1);
        Assert.True(Says("TOOLTIP_HELD_DESC"));
        // It has more words than the card is high.
        Assert.All(Scene.All<CardCapacityUI>().Select(static r => (RectTransform)r.Transform),
            static r => Assert.InRange(GameSingleton.Instance.CameraBoard!.WorldToViewport(r.ToWorld(new(r.Rect.Max, 0))).Y, 0, 1.001f));
        pointer.MoveAway();
        Screen.ShowHistory();
        game.Bench.Frames(60);
        pointer.Picture("history");
    }

    [Fact]
    public void The_rival_is_seen_to_use_his_reserve()
    {
        using var game = Begin(out var pointer, deck: [3005]);
        pointer.EndTurn();
        game.Until(static () => Says("RESERVE_USED_OPPONENT", 2), "word of his reserve");
        game.Bench.Frames(30);
        pointer.Picture("reserve");
        Assert.Equal(3, ZepMain.FightInfo!.Opponent.ActionPoints);
    }

    [Fact]
    public void Who_has_one_true_relic_left_is_warned()
    {
        using var game = Begin(out var pointer);
        GameBench.Command("games/debugParam ai off");
        var relic = Board.Ovrins.First(static o => o.IsMine && o.Type != OvrinType.Fake);
        GameBench.Command($"games/debugParam rival 3005@8,{relic.Coords.y}");
        // Each round is one turn of both sides. As long as the relic stands there must be no
        // warning, so it can't come too early.
        while (!relic.IsDead)
        {
            Assert.False(Says("OVRIN_LAST_ONE"));
            pointer.EndTurn();
            game.Until(() => relic.IsDead || (IsMyTurn && !GameEventLogicExecutor.IsExecuting), "the next turn");
        }
        game.Bench.Frames(40);
        pointer.Picture("last-relic");
        Assert.True(Says("OVRIN_LAST_ONE"));
    }

    [Fact]
    public void After_several_cards_of_the_rival_the_history_is_pointed_out_once()
    {
        using var game = Begin(out var pointer);
        PlayerPreferences.KnowsHistory = false;
        GameBench.Command("games/debugParam ai off");
        // Two creatures come each time, in rows 0 and 1 and then in rows 2 and 3. The preference
        // isn't reset in between, so the second pair brings no hint.
        foreach (var (row, isTold) in new[] { (0, true), (2, false) })
        {
            GameBench.Command($"games/debugParam rival 3004@8,{row}");
            GameBench.Command($"games/debugParam rival 3004@8,{row + 1}");
            game.Bench.Frames(600);
            pointer.EndTurn();
            game.Until(static () => IsMyTurn && !GameEventLogicExecutor.IsExecuting, "the next turn");
            pointer.Picture($"history-hint-{row}");
            Assert.Equal(isTold, Says("HISTORY_HINT"));
        }
    }

    [Fact]
    public void A_creature_tells_what_it_has_on_it_and_what_it_stands_on()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string play in (string[])["play 3707@1,2", "play 3707@3,0", "play 3707@1,3", "rival 3707@8,1", "rival 3707@6,3", "play 3005@1,2", "play 3004@1,3", "rival 3005@8,1", "rival 3004@8,2", "rival 3606@1,2"])
            GameBench.Command($"games/debugParam {play}");
        // The spell leaves no creature, so its end is recognised by the one card in the rival's
        // graveyard.
        game.Until(static () => Board.Summons.Count == 4 && ZepMain.FightInfo!.Opponent.GraveyardCards.Count == 1 && !GameEventLogicExecutor.IsExecuting, "the cards");
        game.Bench.Frames(400);
        pointer.Picture("areas");
        // In the order of play the areas lie at 1,2 and 3,0 and 1,3 and 8,1 and 6,3. The first,
        // third and fourth have a creature on them and are drawn small.
        Assert.Equal([true, false, true, true, false], Board.Aoes.OfType<AoeClipController>().Where(static a => a.Is(AoeType.Glyph)).Select(static a => a.IsSmall));
        pointer.MoveTo(PlaceOf(new CardTargetCell(new(1, 2))));
        game.Bench.Frames(40);
        pointer.Picture("notes");
        Assert.True(Says("TOOLTIP_POISON_DESC", 1));
        Assert.True(Says("TOOLTIP_ASLEEP_DESC"));
        Assert.True(Says("TOOLTIP_ON_OWN_AREA", GameSingleton.GetText("CARD_NAME_3707")));
    }

    [Fact]
    public void A_press_on_a_played_card_opens_the_history_at_its_entry()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string play in (string[])["rival 3010@8,0", "rival 3004@8,1", "rival 3004@8,2", "rival 3004@8,3", "rival 3004@8,4", "play 3308@1,2"])
            GameBench.Command($"games/debugParam {play}");
        game.Until(static () => Board.Summons.Count == 6 && !GameEventLogicExecutor.IsExecuting, "the cards");
        game.Bench.Frames(60);
        // This was the first of the six cards, so the history has to go back to it and can't just
        // show its newest entry.
        var tile = Scene.All<CardPlayedHistoryItem>().Single(static t => t.CardInstance.TradingCard.Id.Value == 3010);
        pointer.Click(tile);
        game.Until(static () => Scene.All<HistoryVisualObject>().Any(), "the history");
        game.Bench.Frames(60);
        pointer.Picture("history-at");
        // The entry that the history was opened at is recognised by being enlarged.
        var entry = Scene.All<HistoryVisualObject>().Single(static o => o.Transform.LocalScale.X > 1);
        Assert.Equal((tile.CardInstance.Id, Colour.White), (entry.SceneObject.Below<CardView>()!.CardInstanceId, entry.SceneObject.Below<CardView>()!.Color));
    }

    [Fact]
    public void In_the_history_the_life_that_a_relic_lost_is_dark()
    {
        using var game = Begin(out var pointer, prisms: false);
        GameBench.Command("games/debugParam ai off");
        GameBench.Command("games/debugParam play 3102@8,2");
        GameBench.Command("games/debugParam turn end");
        game.Until(static () => FrontGameUI.History.Events.Count > 1 && !GameEventLogicExecutor.IsExecuting, "the blow");
        Screen.ShowHistory();
        game.Bench.Frames(60);
        pointer.Picture("history-relic");
        // Two levels above such a heart there must be a history entry; hearts elsewhere on the
        // screen don't count.
        var hearts = Scene.All<Image>().Where(static i => i.Name.StartsWith("life", StringComparison.Ordinal) && i.Transform.Parent!.Parent!.Get<HistoryVisualObject>() != null).ToList();
        // Of five hearts one is still white, so the other four show what was lost.
        Assert.Equal((5, 1), (hearts.Count, hearts.Count(static h => h.Colour == Colour.White)));
    }

    [Theory]
    [InlineData("CARD_LOST_OPPONENT", 1)]
    [InlineData("CARD_LIMIT_OPPONENT", 10)]
    public void A_card_that_the_rival_loses_is_not_taken_for_a_played_one(string words, int sleeves)
    {
        using var game = Begin(out var pointer, prisms: false);
        // Ten copies fill the hand beyond its limit, while a single one is lost for another
        // reason; each case has its own words.
        for (int i = 0; i < sleeves; i++)
            GameBench.Command("games/debugParam rival 3404");
        // Card and words must be there in the same frame, and the card must be tinted, which sets
        // it apart from one that is played.
        game.Until(() => Scene.All<CardView>().Any(c => c.IsInMovementAnimation && c.TradingCard != null && c.Color != Colour.White
            && Says(words, c.TradingCard.CardDataAsset.DisplayName)), "word of the loss");
        game.Bench.Frames(25);
        pointer.Picture(words);
    }

    [Fact]
    public void A_card_that_only_the_reserve_would_pay_for_has_its_colours_and_alone_lets_it_blink()
    {
        using var game = Begin(out var pointer, deck: [.. Enumerable.Repeat(3308u, 23), .. Enumerable.Repeat(3010u, 22)]);
        var reserve = Screen.AlliedInfo.PaReserveCardView!;
        game.Bench.Frames(30);
        Assert.Equal((false, true), (reserve.Invites, Screen.EndOfTurnButton.IsWaitingForClick));
        Assert.All(Hand.Cards, static c => Assert.True(c.IsDimmed));
        // Sets the reserve in the fight's data; the line after it brings the display up to date.
        Me.ActionPointReserve = 2;
        Screen.SetPaReserve(FightSide.Allied, 2, false);
        GameBench.Command("games/debugParam card 3308");
        game.Until(() => reserve.Invites && !GameEventLogicExecutor.IsExecuting, "the invitation");
        game.Bench.Frames(60);
        pointer.Picture("reserve-pays");
        Assert.False(Screen.EndOfTurnButton.IsWaitingForClick);
        // One point of the turn and two in reserve make three, so cards up to a cost of three
        // carry the mark. None is lit, since none can be paid for without the reserve.
        Assert.All(Hand.Cards, static c => Assert.Equal((false, true, c.Ap <= 3), (c.IsLit, c.IsDimmed, HasMark(c))));
        pointer.MoveTo(Edge(Hand.Cards.First(HasMark)));
        game.Bench.Frames(60);
        pointer.Picture("reserve-pays-read");
        pointer.MoveAway();
        GameBench.Command("games/debugParam card 3004");
        game.Until(() => !reserve.Invites && !GameEventLogicExecutor.IsExecuting, "something to play");
        game.Bench.Frames(60);
        pointer.Picture("reserve-and-playable");
        // The new card can be paid for with the turn's own point and is lit. The mark stays on
        // costs 2 and 3, but the reserve no longer invites.
        Assert.All(Hand.Cards, static c => Assert.Equal((c.Ap <= 1, c.Ap > 1, c.Ap is 2 or 3), (c.IsLit, c.IsDimmed, HasMark(c))));
        // When the last point of the turn is spent, a reserve of three still reaches a cost of
        // three, as one and two did before.
        Me.ActionPointReserve = 3;
        pointer.Play(Hand.Cards.Single(static c => c.IsLit), Targets(Hand.Cards.Single(static c => c.IsLit))[0]);
        game.Until(() => reserve.Invites, "the invitation again");
        pointer.Click(Screen.EndOfTurnButton);
        game.Bench.Frames(2);
        Assert.False(reserve.Invites);

        // The mark is searched for in the whole scene, so its parent decides which card it belongs
        // to.
        static bool HasMark(CardView card) => Scene.All<Image>().Any(i => i.Name == "reserveMark" && i.SceneObject.ActiveInScene && i.Transform.Parent == card.Front.Transform);
    }

    [Fact]
    public void A_creature_in_a_snare_names_it()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string command in (string[])["ai off", "rival 3601@5,2", "play 3102@3,2", "turn end"])
            GameBench.Command($"games/debugParam {command}");
        // The creature set out from column 3 and is caught in column 5, where the snare was laid.
        game.Until(static () => Board.Summons.Any(static s => s.Coords.x == 5) && IsMyTurn && !GameEventLogicExecutor.IsExecuting, "the catch");
        game.Bench.Frames(400);
        pointer.MoveTo(Board.Summons[0].Transform.Position);
        game.Bench.Frames(90);
        pointer.Picture("snared");
        Assert.True(Says("TOOLTIP_HELD_BY", GameSingleton.GetText("CARD_NAME_3601")) && Says("CARD_DESC_3601"));
        // The general words about being held give way to those that name the cause.
        Assert.False(Says("TOOLTIP_HELD_DESC"));
    }

    [Fact]
    public void Who_has_a_ward_is_told_from_who_gives_one()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string play in (string[])["3308@2,3", "3010@3,0", "3303@3,0", "3004@4,2", "3303@4,2", "3005@4,3"])
            GameBench.Command($"games/debugParam play {play}");
        // Of the six cards two are laid on creatures that are already there, which leaves four on
        // the board.
        game.Until(static () => Board.Summons.Count == 4 && !GameEventLogicExecutor.IsExecuting, "the cards");
        // The creature at 2,3 gives wards and has none itself; the one at 3,0 has been given one.
        // Each must show its own note and not the other's.
        foreach (var (x, y, isWarded) in new[] { (2, 3, false), (3, 0, true) })
        {
            pointer.MoveTo(PlaceOf(new CardTargetCell(new(x, y))));
            game.Bench.Frames(90);
            pointer.Picture($"ward-{isWarded}");
            Assert.Equal((isWarded, !isWarded), (Says("TOOLTIP_WARDED"), Says("CAPACITY_NAME_Aegrin")));
        }
    }

    [Fact]
    public void A_trap_stays_in_sight_under_a_creature_of_its_owner()
    {
        using var game = Begin(out var pointer, prisms: false);
        foreach (string play in (string[])["play 3602@1,2", "play 3602@3,0", "rival 3602@8,1", "play 3010@1,2", "rival 3004@8,1"])
            GameBench.Command($"games/debugParam {play}");
        game.Until(static () => Board.Summons.Count == 2 && !GameEventLogicExecutor.IsExecuting, "the cards");
        game.Bench.Frames(60);
        pointer.Picture("traps");
        // The first and the third trap have a creature of their owner on them and are drawn small;
        // the second lies free.
        Assert.Equal([true, false, true], Board.Aoes.OfType<AoeClipController>().Select(static a => a.IsSmall));
    }

    [Fact]
    public void Who_runs_out_of_cards_is_warned_and_told()
    {
        using var game = Begin(out var pointer);
        GameBench.Command("games/debugParam ai off");
        bool isWarned = false;
        for (int turn = 0; turn < 50 && !IsOver; turn++)
        {
            pointer.EndTurn();
            game.Until(() =>
            {
                // The warning may have gone by the time the turn is over, so it is remembered as
                // soon as it is seen. Either player may be the one it names.
                isWarned |= Says("DECK_LAST_TURN", ZepMain.FightInfo!.Nickname) || Says("DECK_LAST_TURN", ZepMain.FightInfo.OpponentNickname);
                return IsOver || (IsMyTurn && !GameEventLogicExecutor.IsExecuting);
            }, "the next turn");
        }
        game.Until(static () => Says("END_NO_CARDS", ZepMain.FightInfo!.OpponentNickname), "the reason");
        Assert.True(isWarned);
        game.Bench.Frames(60);
        pointer.Picture("end");
    }

    /// <summary>Relics stand, and it is somebody's turn.</summary>
    [Theory]
    [InlineData(Reason.PlayerDisconnected, true, "END_AWAY")]
    [InlineData(Reason.PlayerDisconnected, false, "END_AWAY")]
    [InlineData(Reason.PlayerResign, true, "END_GIVEN_UP")]
    [InlineData(Reason.PlayerResign, false, null)]
    public void A_fight_that_ends_in_its_midst_says_why(Reason reason, bool hasWon, string? told)
    {
        using var game = Begin(out var pointer);
        // The two players have the indices 0 and 1, so 1 - own is the other one.
        int own = ZepMain.FightInfo!.Allied.Index;
        // The server announces the end without having reached one itself, which leaves the relics
        // standing and the turn open.
        game.OnServer(realm => realm.Online.Single().Send(new GameFinishedEvent
        {
            Result = Result.WinLose, Reason = reason, WinnerPlayer = hasWon ? own : 1 - own, LooserPlayer = hasWon ? 1 - own : own,
        }));
        var end = game.See<VictoryDefeatUI>(hasWon ? UIMenu.EndOfFight_VictoryUI : UIMenu.EndOfFight_DefeatUI);
        game.Bench.Frames(60);
        pointer.Picture($"end-{reason}-{hasWon}");
        // The reason names who left: for the winner the rival, for the loser himself, by the name
        // that Begin gave the bench. Whoever gave up himself is told nothing, and the text is
        // empty.
        Assert.Equal(told == null ? "" : GameSingleton.GetText(told, hasWon ? ZepMain.FightInfo.OpponentNickname : "Mirabel"), GameBench.Find<Text>(end, "reasonText").Value);
    }

    /// <summary>
    /// The large card of the rival hangs below the tooltips' parent; null means that none is being
    /// shown.
    /// </summary>
    private static CardView? PlayedCard => Screen.TooltipParent.SceneObject.Below<CardView>();

    /// <summary>
    /// The text must be equal as a whole, so words with another name or number in them don't count.
    /// Without a name an empty one is filled in.
    /// </summary>
    private static bool Says(string key, object? name = null) => GameSingleton.GetText(key, name ?? "") is var words && Scene.All<Text>().Any(t => t.Value == words);

    private static void FillHand(GameBench game, int cards = 10)
    {
        // Takes as many cards as are missing: with four in hand and ten wanted, the first six. As
        // there are seven here, a hand of fewer than three can't be filled to ten and the wait
        // below would fail.
        foreach (int id in ((int[])[3023, 3015, 3512, 3109, 3004, 3010, 3402]).Take(cards - Hand.CardCount))
            GameBench.Command($"games/debugParam card {id}");
        game.Until(() => Hand.CardCount == cards && !GameEventLogicExecutor.IsExecuting, "a full hand");
        game.Bench.Frames(40);
    }

    /// <summary>
    /// The caller has to dispose the bench. It comes back with the fight begun, the pointer away
    /// from the hand and the first drawn card settled, so that no card is lifted by chance.
    /// </summary>
    private static GameBench Begin(out FightPointer pointer, int width = 1366, int height = 768, uint[]? deck = null, bool prisms = true)
    {
        // A fixed order of players and no time limit make the start the same for each test.
        // Without prisms the hand gets no extra cards from them, which tests that count or measure
        // rely on.
        var game = new GameBench(Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true,
            fights: new() { PlayersInOrder = true, TurnTime = null, Prisms = prisms ? new FightOptions().Prisms : [] }, deck: deck, administrator: "Mirabel");
        pointer = new(game);
        pointer.Begin();
        pointer.MoveAway();
        game.Until(static () => !GameEventLogicExecutor.IsExecuting, "the turn's card");
        return game;
    }
}
