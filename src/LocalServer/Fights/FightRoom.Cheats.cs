/*
 * Carries out cheats on a running fight, either as words through Debug or as client messages
 * through Cheat. Debug reports failure by throwing ArgumentException, while Cheat returns the
 * obstacle as text. Both put newly made cards into a hand or play them for free by way of Fight.
 * What that writes to the journal reaches the players only through TellBatch, and CloseIfOver
 * comes after it so that they see the deciding events before the end is announced.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

// What administrators may do to their own fights.
internal sealed partial class FightRoom
{
    /// <summary>Answers what has changed.</summary>
    /// <exception cref="ArgumentException">Nothing has.</exception>
    public string Debug(string key, string name, string value)
    {
        // A case whose guard fails falls to the default, so 'turn end' outside a turn throws the
        // usage text.
        switch (name, value)
        {
            case ("ai", "on" or "off"):
                m_computer.IsIdle = value == "off";
                return m_computer.IsIdle ? "The computer passes." : "The computer plays.";
            // EndTurn tells the batch and closes the room by itself, so nothing follows it here.
            case ("turn", "end") when m_phase == PhaseState.PlayerTurnState:
                EndTurn(outOfTime: true);
                return "The turn is over.";
            // NumberStyles.None admits digits alone, so "-5" or " 5" ends in the default. Cheat
            // checks the phase and tells the batch.
            case ("card", _) when uint.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out uint card):
                return Cheat(key, new CheatingDrawCardCmd { TradingCardId = card }) is { } obstacle ? throw new ArgumentException(obstacle) : $"Card {card} is in your hand.";
            // The key finds the seat of who asks; 'rival' plays for the other side, although it
            // isn't that side's turn.
            case ("play" or "rival", _) when m_phase == PhaseState.PlayerTurnState && Array.Find(m_seats, s => s.Entrant.Key == key) is { } seat:
                Stage(name == "play" ? seat.Player : Other(seat).Player, value);
                TellBatch();
                CloseIfOver();
                return "It's played.";
            default:
                throw new ArgumentException("Use 'ai on', 'ai off', 'card NUMBER', and during a turn 'turn end', 'play NUMBER@COLUMN,ROW' or the same with 'rival'.");
        }
    }

    /// <summary>
    /// Either player plays a card for nothing, such as "3010@3,2": a creature wherever there is room, all else on a target that it can
    /// have. What is chosen after that follows as in "3010@3,2&gt;5,1". Without a cell it is the first one.
    /// </summary>
    private void Stage(FightPlayer player, string what)
    {
        // "3010@3,2>5,1" falls into "3010@3,2" and "5,1", then into 3010, 3, 2 and 5, 1: the
        // column stands before the row.
        string[] targets = what.Split('>');
        uint[] numbers = Numbers(targets[0].Split('@', ',')), seconds = targets.Length > 1 ? Numbers(targets[1].Split(',')) : [];
        // Half a cell counts as none: "3010@3" gives two numbers, so the spot is chosen as if only
        // the card were named.
        Cell? cell = numbers.Length < 3 ? null : new((int)numbers[1], (int)numbers[2]), secondCell = seconds.Length < 2 ? null : new((int)seconds[0], (int)seconds[1]);
        if (Fight.Cards.DataOf((TradingCardId)numbers[0]) is not (SummonCardData or SpellCardData or AoeCardData))
            throw new ArgumentException($"There is no card {numbers[0]} that can be played.");
        var card = Fight.MakePrinting((TradingCardId)numbers[0], player);
        // A creature with a cell goes there unchecked, and PlayFree may still refuse it. All else
        // takes the first spot that Aiming allows and that matches the cell, if one was given.
        var spot = card.Data is SummonCardData && cell is { } place ? new Spot(place)
            : Fight.Aiming.SpotsFor(card, player, card.Data.CastTarget, null).FirstOrDefault(s => cell == null || s.Cell == cell);
        if (spot == default)
            throw new ArgumentException("It can't be played there.");
        // The second target depends on the first, so its spots are sought only once that is
        // settled.
        var second = card.Data.SecondaryTargetOption() is { } wanted
            ? Fight.Aiming.SpotsFor(card, player, wanted, spot).Where(s => secondCell == null || s.Cell == secondCell).Select(s => Aiming.LocationOf(s, wanted)).FirstOrDefault() : null;
        // A missing second target is an error only if one was asked for; otherwise the play goes
        // on with null.
        if (second == null && secondCell != null)
            throw new ArgumentException(card.Data.SecondaryTargetOption() == null ? "The card has no second target." : "That can't be its second target.");
        // PlayFree answers null when the play succeeds, else the refusal.
        if (Fight.Plays.PlayFree(player, card, Aiming.LocationOf(spot, card.Data.CastTarget), second) != null)
            throw new ArgumentException("It can't be played there.");

        static uint[] Numbers(string[] words) => [.. words.Select(static w => uint.TryParse(w, NumberStyles.None, CultureInfo.InvariantCulture, out uint number)
            ? number : throw new ArgumentException("Use the number of a card, and a cell: 3010@3,2; for a second target 3010@3,2>5,1."))];
    }

    /// <summary>Answers why nothing comes of it, else null.</summary>
    public string? Cheat(string key, IMessage command)
    {
        var seat = Array.Find(m_seats, s => s.Entrant.Key == key);
        // The phase stays at the player's turn after the fight has ended, so the end needs a check
        // of its own.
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
        // The admin event is written first as the root, and the card reaches the hand while that
        // root is in force.
        using (Fight.Journal.Under(Fight.Journal.WriteRoot(EventType.AdminCommandEvent, seat.Player.Number)))
            Fight.Decks.ToHand(Fight.MakePrinting(printing, seat.Player), seat.Player, CardLocation.Nowhere);
        return null;
    }

    /// <summary>
    /// Unlike Stage, this holds to whose turn it is and hands on the client's locations as they
    /// came.
    /// </summary>
    private string? Play(CheatingPlayCardCmd play, FightSeat seat)
    {
        if (seat.Player != Fight.Current)
            return "It isn't your turn.";
        if (Fight.Cards.DataOf((TradingCardId)play.TradingCardId) is not SummonCardData and not SpellCardData and not AoeCardData)
            return $"There is no card {play.TradingCardId} that can be played.";
        if (Fight.Plays.PlayFree(seat.Player, Fight.MakePrinting((TradingCardId)play.TradingCardId, seat.Player), play.Location, play.SecondaryLocation) is not { } refusal)
            return null;
        // The client gets the refusal's code, as after an ordinary play, and the caller gets the
        // text.
        seat.Mention(new CommandErrorEvent { Error = refusal.ToUuid() });
        return "It can't be played there.";
    }
}
