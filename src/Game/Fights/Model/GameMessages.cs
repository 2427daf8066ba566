using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;

namespace Corvane.ZEP.Fights.Model;

/// <summary>What the messages say with which a fight begins and ends.</summary>
public static class GameMessages
{
    /// <param name="configuration">Knows the card backs, where there are any.</param>
    /// <param name="customisations">Knows what players can show of themselves.</param>
    /// <exception cref="ArgumentException">The message names no such player, or only one.</exception>
    public static FightInfo ToFightInfo(
        this GameStartedEvent message, bool isReco, bool isSpectator, DeckConfiguration? configuration = null,
        CustomisationDictionary? customisations = null)
    {
        // A computer may have none.
        foreach (var player in message.Players)
            player.Profile ??= new();
        var mine = message.Players.FirstOrDefault(p => p.Index == message.MyIndex)
            ?? throw new ArgumentException($"There is no player {message.MyIndex}.");
        var other = message.Players.FirstOrDefault(p => p.Index != message.MyIndex) ?? throw new ArgumentException("There is no opponent.");
        var allied = new Fighter(NameOf(mine), (God)mine.GodId, new(mine.Profile), mine.Index, Customise(mine), DeckInstance.Empty,
            message.MyCardsCount, message.DraftAllInOwnAmount ?? 0);
        var opponent = new OpponentFighter(
            NameOf(other), (God)other.GodId, new(other.Profile), other.Index, Customise(other), (int)message.OpponentCardsCount,
            message.DraftAllInOpponentAmount ?? 0);
        var config = new FightInfo.Config(message.GameType, message.BoardColumnsCount, message.BoardRowsCount, (int)message.OvrinBaseLife,
            message.BlockedRows);
        return new(allied, opponent, new(mine.BoardName, other.BoardName, message.BackgroundName), config, isReco, isSpectator);

        Fighter.Customisation Customise(GameStartedEvent.Types.Player player)
        {
            var custom = new Fighter.Customisation();
            if (configuration != null)
            {
                custom.CardBack = player.Profile.CardBack is { } back ? configuration.GetCardBack(back) : null;
                if (custom.CardBack == null) // or one that this version doesn't know
                    custom.CardBack = configuration.GetCardBack((God)player.GodId);
            }
            if (customisations != null)
                custom.Setup(player.Profile.Custom, customisations.GetCustomisation);
            return custom;
        }
    }

    /// <summary>How a fight ended for a player; null for a message that doesn't say.</summary>
    public static EndFight? ToEndFight(this GameFinishedEvent message, int playerIndex) => message.Result switch
    {
        GameFinishedEvent.Types.Result.WinLose => message.WinnerPlayer == playerIndex ? EndFight.Win : EndFight.Lose,
        GameFinishedEvent.Types.Result.Draw => EndFight.Draw,
        GameFinishedEvent.Types.Result.Cancelled => EndFight.Cancelled,
        _ => null,
    };

    /// <summary>The cards that came are the whole hand, rather than what came for those that went.</summary>
    public static bool HasWholeHand(this MulliganDoneEvent message) => message.CardAdded.Count > 0 && message.CardAdded.Count != message.CardRemovedIds.Count;

    private static Games.Common.NicknameWithTag NameOf(GameStartedEvent.Types.Player player) => player.Profile.NickName ?? new();
}
