using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace ServerTrials;

/// <summary>A whole draft between computer players.</summary>
internal sealed class DraftTrial
{
    private DraftTrial(God god, IReadOnlyList<TradingCardId> deck, List<bool> fights, uint tokens, int fewestOffered)
        => (God, Deck, Fights, Tokens, FewestOffered) = (god, deck, fights, tokens, fewestOffered);

    public God God { get; }
    public IReadOnlyList<TradingCardId> Deck { get; }

    /// <summary>Whether each was won.</summary>
    public IReadOnlyList<bool> Fights { get; }
    public uint Tokens { get; }

    /// <summary>Cards in the smallest offer.</summary>
    public int FewestOffered { get; }
    public int Wins => Fights.Count(f => f);

    /// <param name="cards">What is drafted.</param>
    /// <param name="god">With whom.</param>
    /// <param name="slips">How often in 100 the player takes any sensible play in place of the best.</param>
    /// <param name="seed">Decides all that is left to chance.</param>
    public static DraftTrial Play(FightCards cards, God god, int slips, int seed)
    {
        var chance = new Random(seed);
        var offers = new DraftOffers(cards, new CardCatalogue(cards.Records));
        var deck = new List<TradingCardId>();
        int fewest = int.MaxValue;
        while (deck.Count < offers.DeckSize)
        {
            var offer = offers.Draw(god, deck, chance);
            fewest = Math.Min(fewest, offer.Count);
            if (offer.Count == 0)
                break;
            deck.AddRange(offers.Pick(god, deck, offer));
        }
        var fights = new List<bool>();
        uint tokens = 0;
        while (!DraftRules.IsOver(fights.Count, fights.Count(f => !f)))
        {
            var rival = PlayableGods(cards)[chance.Next(PlayableGods(cards).Count)];
            bool hasWon = Fight(cards, Enter(god, deck, slips), Enter(rival, offers.MakeDeck(rival, chance), DraftRules.SlipsOf(fights.Count)), chance);
            tokens = (uint)(tokens + DraftRules.Change(tokens, fights.Count, hasWon, isAllIn: false));
            fights.Add(hasWon);
        }
        return new(god, deck, fights, tokens, fewest);
    }

    public static List<God> PlayableGods(FightCards cards)
        => [.. cards.Records.Gods.Where(g => g.Key != God.None && g.Value.Availability == GodAvailability.AllUsers).Select(g => g.Key).Order()];

    private static FightEntrant Enter(God god, IReadOnlyList<TradingCardId> deck, int slips) => new(null, new(), god, "", deck) { Skill = new(slips, 0, default) };

    private static bool Fight(FightCards cards, FightEntrant player, FightEntrant rival, Random chance)
    {
        var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, GameType.IaVsIa, cards, new FightThrows((ulong)chance.Next()), [player, rival],
            () => TimeSpan.Zero, (_, _) => { });
        room.Start();
        room.Update();
        return room.Seats.First(s => s.Entrant == player).Player == room.Fight.End!.Winner;
    }
}
