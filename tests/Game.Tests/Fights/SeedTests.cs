/*
 * Follows seeds through a real local fight: a card gives two, they show up as a card of their own,
 * and that card is planted on a cell. MakeCards gives an existing card the needed rule before the
 * server starts, and the test goes through the cycle twice to see that the seed card can vanish
 * and return. Model, shown count and drag state are compared at each stage.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Rules;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>The card that counts the player's seeds. No shipped card gives any yet, so one does here.</summary>
public sealed class SeedTests : IDisposable
{
    private const uint GIVES_SEEDS = 3018;

    /// <summary>
    /// Without a folder for pictures nothing is drawn at all; Picture calls then cost no rendering.
    /// </summary>
    private readonly GameBench m_game = new(Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, ownCards: MakeCards(),
        fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(5) });

    private readonly FightPointer m_pointer;

    public SeedTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Seeds_are_kept_planted_and_kept_again()
    {
        m_pointer.Begin();
        var seeds = Screen.AlliedInfo.SeedReserveCardView!;
        Assert.False(seeds.SceneObject.ActiveInScene);
        for (int round = 0; round < 2; round++)
        {
            // EndTurn returns false, so a hand without a giver passes the turn and is looked at
            // again.
            m_game.Until(() => Giver() != null || EndTurn(), "a card that gives seeds");
            m_pointer.Play(Giver()!, new CardTargetGod(FightSide.Allied));
            m_game.Until(() => seeds.SeedCount == 2, "the seeds");
            Assert.True(seeds.SceneObject.ActiveInScene);
            m_game.Bench.Frames(60);
            m_pointer.Picture("seeds");

            // The sky takes none.
            m_pointer.Carry(seeds, new System.Numerics.Vector3(-6, 6, 0));
            m_pointer.Release();
            m_game.Bench.Frames(40);
            Assert.Equal((2, 2, false), (Me.SeedReserve, seeds.SeedCount, Screen.PlayerHandViewReserveSeed!.IsDraggingCard));

            // The second time no other answer comes but that they are planted.
            if (round > 0)
                m_game.Server.Misbehaviour.Stranger = static message => message is PlayCardSuccessEvent ? [] : [new(message)];
            var target = Targets(seeds)[0];
            m_pointer.Carry(seeds, target);
            m_pointer.Picture("planting");
            m_pointer.Release();
            // The model is empty first and the card disappears later, so the two are awaited one
            // after the other.
            m_game.Until(() => Me.SeedReserve == 0 && IsMyTurn, "the planting");
            m_game.Until(() => !seeds.SceneObject.ActiveInScene, "the card's going");
            m_game.Bench.Frames(60);
            m_pointer.Picture("planted");
            Assert.Contains(FightPointer.Board.Aoes, a => a.Coords == ((CardTargetCell)target).Coords);
            // No seed card may be left in its reserve, and the ordinary hand must accept drags
            // again, or the second round couldn't play its giver.
            Assert.Equal((0, true), (Screen.PlayerHandViewReserveSeed.CardCount, Hand.IsDragEnabled));
        }
        // Set directly on the screen, without the server, only to see that the rival's side shows
        // its card too.
        Screen.SetSeedReserve(FightSide.Opponent, 2, withEffect: false);
        m_game.Bench.Frames(20);
        m_pointer.Picture("rival");
        Assert.True(Screen.OpponentInfo.SeedReserveCardView!.SceneObject.ActiveInScene);
    }

    private static Corvane.ZEP.CardViews.CardView? Giver() => Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData!.Id.Value == GIVES_SEEDS);

    private bool EndTurn()
    {
        m_pointer.EndTurn();
        m_game.Until(() => IsMyTurn, "the next turn");
        return false;
    }

    /// <summary>
    /// The shipped rules are copied and one entry is replaced, so that the card gives two seeds.
    /// Then the decks are rebuilt with their old size: even positions get the giver, odd ones card
    /// 3001, so a giver soon comes to hand.
    /// </summary>
    private static FightCards MakeCards()
    {
        var set = CardSet.Read(Path.Combine(Content.Folder, "server"), []);
        var rules = new Dictionary<CardDataId, IReadOnlyList<CardRule>>(set.Rules)
        {
            [new(GIVES_SEEDS)] = [new() { Do = RuleEffect.Seeds, Value = new ConstIntegerValue(2) }],
        };
        var cards = new FightCards(set.Records, rules);
        foreach (var preset in set.Records.DeckPresets.Values)
            preset.TradingCardIds = [.. preset.TradingCardIds.Select((_, i) => cards.PrintingOf(new(i % 2 == 0 ? GIVES_SEEDS : 3001)))];
        return cards;
    }
}
