using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;

namespace Corvane.ZEP.Drafts;

/// <summary>A fight of the run that is over.</summary>
/// <param name="AllIn">The tokens were at stake.</param>
/// <param name="Duration">In seconds.</param>
/// <param name="Opponent">The other player.</param>
/// <param name="TokensModification">Tokens that it has brought, or cost.</param>
/// <param name="Turns">How long it was.</param>
/// <param name="Win">Whether the player has won.</param>
public sealed record FightResult(bool AllIn, uint Duration, NicknameWithTag Opponent, int TokensModification, uint Turns, bool Win)
{
    public FightResult(DraftStateEvent.Types.Fight fight)
        : this(fight.AllIn == true, fight.DurationInSeconds, fight.Opponent ?? new(), fight.TokensModification, fight.Turns, fight.Win)
    {
    }
}
