using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Ideas;

/// <summary>A play that the computer thinks of. Its card may need the reserve first.</summary>
internal readonly record struct Idea(FightCard Card, Spot Aim, Spot? SecondAim, bool NeedsReserve)
{
    /// <summary>The rival creature at which it is aimed.</summary>
    public Summon? Rival => Aim.Piece is Summon s && s.Owner != Card.Owner ? s : null;

    /// <summary>The own creature at which it is aimed.</summary>
    public Summon? Own => Aim.Piece is Summon s && s.Owner == Card.Owner ? s : null;

    /// <summary>A blow that only takes a ward off.</summary>
    public bool HitsWard => Card.IsBlow && Aim.Piece is Mortal m && m.Has(SummonProperty.Aegrin);
}
