using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Seeing;

/// <summary>Who stands where, as one side sees it: ahead is towards the rival's relics, behind towards its own.</summary>
internal static class Positions
{
    extension(FightPlayer side)
    {
        /// <summary>Whether that is one of the columns in which creatures of this side arrive.</summary>
        public bool ArrivesAt(Cell cell) => side.StepsTo(cell.X) <= side.SpawnColumns;
    }

    extension(Cell cell)
    {
        /// <summary>Next to each other, but not across a corner.</summary>
        public bool IsBeside(Cell other) => cell.DistanceTo(other) == 1;

        /// <summary>In the same row, for this side.</summary>
        public bool IsAheadOf(Cell other, FightPlayer side) => cell.Y == other.Y && side.StepsTo(cell.X) > side.StepsTo(other.X);

        /// <summary>In the same row, for this side.</summary>
        public bool IsBehind(Cell other, FightPlayer side) => cell.Y == other.Y && side.StepsTo(cell.X) < side.StepsTo(other.X);
    }
}
