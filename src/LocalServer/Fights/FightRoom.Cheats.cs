using com.corvane.zep.data;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights;

// What administrators may do to their own fights.
internal sealed partial class FightRoom
{
    /// <summary>Answers why nothing comes of it, else null.</summary>
    public string? Cheat(string key, IMessage command)
    {
        var seat = Array.Find(m_seats, s => s.Entrant.Key == key);
        if (seat == null || Fight.End != null || m_phase != PhaseState.PlayerTurnState)
            return "That is only possible during a turn.";
        string? obstacle = command switch
        {
            CheatingDrawCardCmd draw => Bring(draw.TradingCardId, draw.Opponent ? Other(seat) : seat),
            CheatingPlayCardCmd play => Play(play, seat),
            _ => null,
        };
        TellBatch();
        CloseIfOver();
        return obstacle;
    }

    private string? Bring(TradingCardId printing, FightSeat seat)
    {
        if (Fight.Cards.DataOf(printing) is not SummonCardData and not SpellCardData and not AoeCardData)
            return $"There is no card {printing} that can be played.";
        Fight.Decks.ToHand(Fight.MakePrinting(printing, seat.Player), seat.Player, CardLocation.Nowhere);
        return null;
    }

    private string? Play(CheatingPlayCardCmd play, FightSeat seat)
    {
        if (seat.Player != Fight.Current)
            return "It isn't your turn.";
        if (Fight.Cards.DataOf((TradingCardId)play.TradingCardId) is not SummonCardData and not SpellCardData and not AoeCardData)
            return $"There is no card {play.TradingCardId} that can be played.";
        if (Fight.Plays.PlayFree(seat.Player, Fight.MakePrinting((TradingCardId)play.TradingCardId, seat.Player), play.Location, play.SecondaryLocation) is not { } refusal)
            return null;
        seat.Mention(new CommandErrorEvent { Error = refusal.ToUuid() });
        return "It can't be played there.";
    }
}
