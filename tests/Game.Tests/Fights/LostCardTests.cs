/*
 * Drives a fight with debug commands until the player loses cards, and measures how long these can
 * be seen. The condition given to Until does the measuring: whenever it is asked, it counts the
 * cards in a movement animation, and it ends the wait once the graveyard holds what was lost and
 * no events are being executed. The counts are then held against READ.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>Cards that a player loses without having played them.</summary>
public sealed class LostCardTests
{
    // Frames, of 60 a second.
    private const int READ = 45;

    [Fact]
    public void What_the_landlord_takes_lies_side_by_side_until_it_has_been_read()
    {
        using var game = new GameBench(GraphicsMode.None, 1366, 768, cards: true, fights: new() { PlayersInOrder = true, TurnTime = null }, administrator: "Mirabel");
        new FightPointer(game).Begin();
        GameBench.Command("games/debugParam rival 4703@6,2");
        // By their places on the screen, how long something lay there.
        var frames = new Dictionary<int, int>();
        game.Until(() =>
        {
            foreach (var card in Scene.All<CardView>().Where(c => c.IsInMovementAnimation))
            {
                // Places are told apart in tenths of a unit. A card at rest keeps adding to one
                // number, while a flying one scatters over many.
                int place = (int)MathF.Round(card.Transform.Position.X * 10);
                frames[place] = frames.GetValueOrDefault(place) + 1;
            }
            return Me.GraveyardCardCount == 2 && !GameEventLogicExecutor.IsExecuting;
        }, "the rent");
        // Cards lying on top of each other would share one place and give 1 here.
        Assert.Equal(2, frames.Count(f => f.Value >= READ));
    }

    [Fact]
    public void A_card_for_which_the_hand_has_no_room_is_seen_in_the_middle()
    {
        using var game = new GameBench(GraphicsMode.None, 1366, 768, cards: true, fights: new() { PlayersInOrder = true, TurnTime = null }, administrator: "Mirabel");
        new FightPointer(game).Begin();
        GameBench.Command("games/debugParam ai off");
        // Adds only what is missing, as the opening hand has some cards already.
        for (int i = Me.HandCardInstanceIds.Count; i < 10; i++)
            GameBench.Command("games/debugParam card 3010");
        game.Until(static () => Me.HandCardInstanceIds.Count == 10 && !GameEventLogicExecutor.IsExecuting, "a full hand");
        GameBench.Command("games/debugParam turn end");
        int frames = 0;
        game.Until(() =>
        {
            var middle = GameSingleton.Instance.CameraBoard!.Transform.Position;
            // Counts once however many cards are there, and leaves the depth out, since the camera
            // hangs away from the board.
            if (Scene.All<CardView>().Any(c => c.IsInMovementAnimation && MathF.Abs(c.Transform.Position.X - middle.X) < 1 && MathF.Abs(c.Transform.Position.Y - middle.Y) < 1))
                frames++;
            return Me.GraveyardCardCount == 1 && IsMyTurn && !GameEventLogicExecutor.IsExecuting;
        }, "the loss");
        Assert.True(frames >= READ, $"{frames} frames");
    }
}
