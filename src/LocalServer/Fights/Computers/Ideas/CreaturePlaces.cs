using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>Where a creature is placed. Each rule names places that nobody would choose for it.</summary>
internal sealed class CreaturePlaces(Fight fight, FightPlayer player, Sight sight, FightCard card)
{
    // Those that are left to choose from.
    private List<Cell> m_places = [];

    public List<Cell> Choose(List<Cell> cells)
    {
        m_places = cells;
        TakeOut(IsForsaken);
        TakeOut(IsOnThorns);
        TakeOut(WastesOwnTrap);
        TakeOut(StepsOnTrap);
        if (card.IsRooted)
        {
            TakeOut(c => sight.IsShut(c.Y));
            TakeOut(BlocksOthers);
        }
        return TakesLastPlace() ? [] : m_places;
    }

    /// <summary>All at once, since some places are bad only beside others.</summary>
    private void TakeOut(Predicate<Cell> isBad) => m_places = m_places.FindAll(c => !isBad(c));

    /// <summary>
    /// Nothing is left there to defend or to take. Who sends others on, or helps those of other rows, may do so from anywhere, and a
    /// false relic may be worth breaking for the place behind it.
    /// </summary>
    private bool IsForsaken(Cell cell)
        => sight.IsForsaken(cell.Y) && (card.IsRooted || !sight.IsWorthBreaking(cell.Y)) && !card.Rallies && !HelpsOthers(cell);

    /// <summary>It does something for other rows as long as it is there, and somebody is there for that.</summary>
    private bool HelpsOthers(Cell cell)
        => card.Rules.Any(r => r.When == RuleMoment.Always && !r.On.Any(static f => f is OnSameRowFilterData or CellsAroundFilterData)
            && fight.Effects.TargetsOf(r, new(player) { Card = card, Aim = new(cell) }).Exists(MattersTo));

    /// <summary>Who walks and strikes, a rival who walks, a relic or the player.</summary>
    private bool MattersTo(Spot target) => target.Piece is Summon s ? s.Walks && (s.CanStrike || s.Owner != player) : target.Piece != null;

    private bool IsOnThorns(Cell cell) => fight.AreaAt(cell).IsThorny;

    /// <summary>
    /// As long as he stands on an own trap no rival steps on it, or he is struck before it. So another place in that row is better. Who
    /// walks on doesn't come there at all if no relic is left for him to guard.
    /// </summary>
    private bool WastesOwnTrap(Cell cell)
    {
        if (!IsOnTrapOf(player, cell) || !(card.IsRooted || sight.HasRivalAhead(cell)))
            return false;
        bool mayCome = card.IsRooted || !sight.OwnRelic(cell.Y).IsGone;
        return !mayCome || m_places.Exists(o => o.Y == cell.Y && !IsOnTrapOf(player, o) && !sight.HasRivalBehind(o));
    }

    /// <summary>Everybody sees that there is a trap, and who steps on it later may be somebody else.</summary>
    private bool StepsOnTrap(Cell cell) => IsOnTrapOf(player.Opponent, cell) && !IsOnlyDoor(cell);

    /// <summary>A rival comes for a true relic, none has got past, and no other cell is left before it.</summary>
    private bool IsOnlyDoor(Cell cell)
        => sight.IsWorthGuarding(cell.Y) && sight.HasRivalAhead(cell) && !sight.HasRivalBehind(cell)
            && !m_places.Exists(o => o.Y == cell.Y && !IsOnTrapOf(player.Opponent, o));

    private bool IsOnTrapOf(FightPlayer side, Cell cell) => fight.AreaAt(cell).IsTrapOf(side);

    /// <summary>Who never leaves his place takes the hindmost one where others will want to pass.</summary>
    private bool BlocksOthers(Cell cell) => sight.IsGoal(cell.Y) && m_places.Exists(o => o.IsBehind(cell, player));

    /// <summary>The only place left isn't for who never leaves it while others wait, unless there is a true relic to guard.</summary>
    private bool TakesLastPlace()
        => card.IsRooted && m_places is [var last] && !sight.IsWorthGuarding(last.Y)
            && player.Hand.Exists(static c => c.IsCreature && !c.IsRooted);
}
