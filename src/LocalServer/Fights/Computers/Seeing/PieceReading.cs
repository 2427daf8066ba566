using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Seeing;

/// <summary>What anybody sees of a creature, a relic or an area, in the words of players.</summary>
internal static class PieceReading
{
    /// <summary>A relic that takes more strikes than that is in no danger yet.</summary>
    public const int LONG = 3;

    // Almost anybody breaks a relic with no more life.
    private const int WORN = 2;

    // Whoever has no more life than this falls to any blow.
    private const int SCRAPS = 2;

    extension(Summon s)
    {
        /// <summary>Attack and life as they are now.</summary>
        public int Strength => s.Attack + s.Life;

        /// <summary>The same without its wounds.</summary>
        public int FullStrength => s.Attack + s.FullLife;

        /// <summary>The damage that it takes to strike it down.</summary>
        public int Toughness => s.Life + s.Armor;

        /// <summary>Whoever is behind it waits for many turns.</summary>
        public bool IsSlow => s.Sits || s.Movement <= 1;

        /// <summary>For good: who is only held for a while comes later.</summary>
        public bool Sits => !s.Walks && (s.Card!.IsRooted || s.Has(SummonProperty.Statue));

        /// <summary>As soon as it gets there.</summary>
        public bool BreaksSoon(Relic relic) => relic.Life <= LONG * s.Attack;
    }

    extension(Relic relic)
    {
        /// <summary>A single blow may break it.</summary>
        public bool IsWorn => relic.Life <= WORN;
    }

    extension(FightObject? o)
    {
        public bool IsThorny => o is Area a && a.Card!.IsThorny;

        public bool IsTrapOf(FightPlayer side) => o is Area { Data.AoeType: AoeType.Trap } && o.Owner == side;
    }

    extension(Piece? target)
    {
        public bool HardlyLives => target is Summon s && s.Toughness <= SCRAPS;
    }
}
