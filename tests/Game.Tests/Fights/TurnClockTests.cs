/*
 * Runs fights with a short turn clock and checks what the screen, its sounds and the hand do as
 * time runs down. One bench with a turn of twelve seconds and a deck of two cards serves each
 * test, and the pointer built on it clicks, drags and takes pictures. Most tests call Begin first;
 * those about the swap of cards and the spectator sign in themselves, because they need the
 * moments before the first turn. Until polls for a state, while Frames lets a fixed number of
 * frames pass.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Network;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>Turns that the clock ends, for players and for those who watch.</summary>
public sealed class TurnClockTests : IDisposable
{
    private const uint CREATURE = 3001, TOSSES_COIN = 3402;

    private readonly GameBench m_game = Open(new()
    {
        TurnTime = TimeSpan.FromSeconds(12), WarningTime = TimeSpan.FromSeconds(8), MulliganTime = TimeSpan.FromSeconds(9), ThinkingTime = TimeSpan.FromMilliseconds(300),
    }, [CREATURE, TOSSES_COIN]);

    private readonly FightPointer m_pointer;

    /// <summary>
    /// A field initializer can't read another instance field, so the pointer is made here, when
    /// m_game already exists.
    /// </summary>
    public TurnClockTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_warning_in_the_last_seconds_lets_the_hurry_go_on()
    {
        const string HURRY = "event:/fight/hurry";
        m_pointer.Begin();
        m_game.Until(static () => SoundSystem.Playing(HURRY).Length > 0, "the last seconds");
        int begun = 0;
        // Subscribed only once the sound is playing, so the count holds new starts alone. A
        // countdown that restarted the sound would make it 1.
        SoundSystem.Began += Count;
        Screen.StartCountdown(4, 12);
        m_game.Bench.Frames(5);
        SoundSystem.Began -= Count;
        Assert.Equal((0, 1), (begun, SoundSystem.Playing(HURRY).Length));
        // With 11 of 12 left the turn is no longer near its end, so the sound has to stop.
        Screen.ChangeTimer(11, 12);
        m_game.Until(static () => SoundSystem.Playing(HURRY).Length == 0, "its end, since there is time again");

        void Count(string sound) => begun += sound == HURRY ? 1 : 0;
    }

    [Fact]
    public void A_long_turn_shows_its_clock_only_towards_the_end()
    {
        m_pointer.Begin();
        var clock = Screen.PlayerHud.TurnTimer.Get<CanvasGroup>()!;
        // The clock is still hidden when 91 is left, and fully visible 70 frames later. The
        // starting value therefore has to lie just above the point where it appears.
        Screen.ChangeTimer(91, 300);
        Assert.Equal(0, clock.Alpha);
        m_game.Bench.Frames(70);
        Assert.Equal(1, clock.Alpha);
    }

    [Fact]
    public void The_swap_of_cards_shows_its_seconds_from_the_start()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(static () => Shows("9"), "all the time");
        m_game.Until(static () => Shows("7"), "less of it");
        m_pointer.Picture("swap");

        // Without the check of IsOnTurn, a text of the same name that shows a turn's seconds could
        // pass for the swap's.
        static bool Shows(string seconds)
            => Scene.All<Text>().Any(t => t.Name == "secondsText" && t.SceneObject.ActiveInScene && t.Value == seconds && !FightWalk.IsOnTurn);
    }

    /// <summary>The server reckons how long the player looks on; whole seconds are all that it tells.</summary>
    [Fact]
    public void Once_a_play_has_been_seen_there_is_as_much_time_as_before()
    {
        m_pointer.Begin();
        Check(CREATURE);
        m_pointer.EndTurn();
        m_game.Until(() => IsMyTurn && !GameEventLogicExecutor.IsExecuting, "the next turn");
        Check(TOSSES_COIN);

        void Check(uint id)
        {
            var card = Hand.Cards.First(c => c.Usable && c.TradingCard!.CardData!.Id.Value == id);
            m_pointer.Carry(card, Targets(card)[0]);
            // Read while the card is still held, so the time spent on picking it up and carrying
            // it doesn't count.
            float before = Screen.PlayerHud.TurnTimer.Value;
            m_pointer.Release();
            m_game.Until(() => !Hand.Contains(card.CardInstanceId) && !GameEventLogicExecutor.IsExecuting, "what the play shows");
            // The value is a share of the twelve-second turn: at most one second may be lost and
            // three gained. From 0.5 it may end anywhere between about 0.42 and 0.75.
            Assert.InRange(Screen.PlayerHud.TurnTimer.Value - before, -1 / 12f, 3 / 12f);
        }
    }

    [Fact]
    public void A_card_in_the_hand_is_not_played_when_time_runs_out()
    {
        m_pointer.Begin();
        m_game.Until(() => Screen.EndOfTurnButton.IsAlert, "the warning");
        m_pointer.Picture("hurry");
        var card = Hand.Cards.First(c => c.Usable && c.TradingCard!.CardData is SummonCardData);
        int points = Me.ActionPoints;
        // The card is picked up but not released, so the turn ends in the middle of the drag.
        m_pointer.Carry(card, Targets(card)[0]);
        Assert.True(Hand.IsDraggingCard);
        m_game.Until(() => ZepMain.FightInfo!.TurnState != FightInfo.FightTurnState.MyTurn, "the end of the time");
        m_game.Bench.Frames(5);
        Assert.False(Hand.IsDraggingCard);
        // Let go only after the turn has ended. The 60 frames that follow give a play sent by
        // mistake time to show in the hand or in the points.
        m_pointer.Release();
        m_game.Bench.Frames(60);
        Assert.True(Hand.Contains(card.CardInstanceId));
        Assert.Equal(points, Me.ActionPoints);
        Assert.False(Screen.EndOfTurnButton.IsAlert);
        m_pointer.Picture("late");
        m_game.Until(() => IsMyTurn, "the next turn");
    }

    [Fact]
    public void Who_watches_reads_cards_and_plays_none()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(() => FightWalk.Fight != null, "the fight");
        // Has to be set after the fight exists and before FightInfo does, since FightInfo is
        // expected to take the flag over.
        FightWalk.Fight!.IsSpectator = true;
        m_game.Until(() => ZepMain.FightInfo != null, "its beginning");
        Assert.True(ZepMain.FightInfo!.IsSpectator);
        // BeReady stands first, so the short-circuit can't skip it and it runs at each poll.
        m_game.Until(() => BeReady() && FightWalk.IsOnTurn && ZepMain.FightInfo.TurnState == FightInfo.FightTurnState.MyTurn && Hand.CardCount > 4
            && !Hand.Cards.Any(c => c.IsInMovementAnimation), "the first turn");
        m_game.Bench.Frames(90);
        var card = Hand.Cards[2];
        m_pointer.MoveTo(Edge(card));
        m_game.Bench.Frames(20);
        m_pointer.Picture("watched");
        Assert.True(Hand.AnyCardInteraction);
        // Pressing and moving away is how a card is dragged; here it must start no drag.
        m_pointer.Press();
        m_pointer.MoveTo(new(0, 2, 0));
        Assert.False(Hand.IsDraggingCard);
        m_pointer.Release();
        Assert.False(Screen.EndOfTurnButton.Interactable);
        // Turns go on while nobody plays.
        string words = GameSingleton.GetText(i18nTextKey.FIGHT_END_TURN_SPECTATOR);
        m_game.Until(() =>
        {
            var texts = new List<Text>();
            Screen.SceneObject.AllBelow(texts);
            return texts.Exists(t => t.Value == words);
        }, words);
    }

    /// <summary>Says what the player says who is watched.</summary>
    private static bool BeReady()
    {
        // Polls come far more often than the message is needed, so it goes out only on frames
        // divisible by 60. The result is true either way, which lets the call stand within a
        // condition.
        if (Clock.Frame % 60 == 0)
        {
            foreach (var phase in Enum.GetValues<PhaseDone>())
                ZepMain.Connection!.Write(new PlayerReadyCmd { Phase = phase }, ZepServerConnection.GAME_SERVICE_ID);
        }
        return true;
    }
}
