using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>An idea that has been thought through.</summary>
/// <param name="Gain">What it brings, beside ending the turn at once.</param>
/// <param name="Score">What it is compared by.</param>
/// <param name="Safety">See <see cref="Judge.RateSafety"/>.</param>
internal sealed record Judged(Idea Idea, Outlook Outlook, Purpose Purpose, double Gain, double Score, int Safety)
{
    public FightCard Card => Idea.Card;
    public bool IsCreature => Card.IsCreature;

    /// <summary>Of a creature or an area.</summary>
    public Cell Cell => Idea.Aim.Cell!.Value;

    /// <summary>It may be possible only after others of its turn, so that it can't come first.</summary>
    public bool IsLater { get; init; }
}
