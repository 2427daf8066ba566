/*
 * Plays fights in a complete client and checks the passage from the first hand to the end. Each
 * test sets the debug match preference, signs in and lets FightWalk choose the hand; then it gives
 * up, cuts the connection or sends end messages from the server's side. The shared GameBench has
 * no turn limit, so a slow test cannot lose its turn to the clock.
 */
using System.Runtime.CompilerServices;
using com.corvane.zep.data;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Fights;

/// <summary>The phases of a fight in the whole game, against the local server's computer player.</summary>
public sealed class FightFlowTests : IDisposable
{
    /// <summary>
    /// When set, this is the folder for the screenshot and the game renders offscreen; when null,
    /// it runs without graphics.
    /// </summary>
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    // No turn ends by itself.
    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, fights: new() { TurnTime = null });

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Fight_goes_from_the_first_hand_to_turns_and_ends_when_the_player_gives_up()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        var player = new FightWalk(m_game);
        player.ChooseHand();
        Assert.Equal(5, ZepMain.FightInfo!.FightConfig.Rows);
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, 4, 7);

        if (s_pictures != null)
        {
            m_game.Bench.Frames(150);
            Bench.Screenshot(Path.Combine(s_pictures, "fight.png"));
        }

        // Taken while the fight is alive and held only weakly, so that the test itself does not
        // keep the cards in memory.
        var looks = CardLooks();
        m_game.Click(player.GiveUp(), "continueButton");
        // PassNews runs at each check, and the wait goes on as long as it returns true.
        m_game.Until(() => !GameBench.PassNews() && ZepMain.Fight == null && ZepMain.Playground == null, "the end");
        m_game.Until(() => !looks.Exists(static l => l.IsAlive), "memory without the pictures of cards");
    }

    [Fact]
    public void Who_ends_his_turn_without_a_link_can_say_it_again()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        new FightWalk(m_game).ChooseHand();
        m_game.Until(() => FightPointer.IsMyTurn, "the own turn");
        // The first click falls into the time without a link. The turn must remain the player's,
        // or EndTurn could not succeed afterwards.
        ZepMain.Connection!.CloseAbruptly();
        new FightPointer(m_game).Click(FightPointer.Screen.EndOfTurnButton);
        new FightPointer(m_game).EndTurn();
    }

    [Fact]
    public void What_a_fight_has_brought_may_be_told_before_its_end_or_after_it()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        new FightWalk(m_game).ChooseHand();
        using (m_game.HoldServer())
        {
            // Single throws unless exactly one client is online, so the messages surely go to the
            // one under test.
            var client = m_game.Server.Realm.Online.Single();
            client.Send(new EvolutiveCardsXpEvent());
            client.Send(new PlayerGodDecksUnlockedEvent());
            client.Send(new PlayerGodDecksUnlockedEvent { Unlocked = { (int)God.Grask } });
            m_game.Bench.Frames(10);
            client.Send(new GameFinishedEvent { Result = GameFinishedEvent.Types.Result.Draw, ResultHandlers = { GameFinishedEvent.Types.ResultHandlerType.EvolutiveCards } });
            m_game.Until(static () => ZepMain.Fight!.EndFight != null, "the end");
            // Ready at once, because the only awaited result, EvolutiveCards, came before the end.
            Assert.True(ZepMain.Fight!.EndFight!.Ready);
            client.Send(new PlayerGodDecksUnlockedEvent { Unlocked = { (int)God.Grask, (int)God.Skarn } });
            m_game.Bench.Frames(10);
            // Grask was named both before and after the end but is listed once.
            Assert.Equal([God.Grask, God.Skarn], ZepMain.Fight.EndFight.Gains.GodsUnlocked);
        }
    }

    /// <summary>
    /// Inlined, the method could leave strong references in the caller's frame, and the wait for
    /// the memory might never end.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static List<WeakReference> CardLooks() => [new(ZepMain.PrefabFactory!.CardSummonPrefab), new(ZepMain.DeckConfiguration!.GetBonusPaData(allied: true, 0))];
}
