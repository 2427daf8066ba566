using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>Takes out of an imagined fight what a player in the computer's place couldn't know.</summary>
internal static class Unknowns
{
    // A trap of the opponent may be any. One that hurts, one that sends home and one that does nothing stand for them all.
    private static readonly AoeCardData s_trap = new() { AoeType = AoeType.Trap };
    private static readonly CardRule[][] s_trapRules =
    [
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Damage, Value = new ConstIntegerValue(4) }],
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Recall }],
        [],
    ];

    /// <param name="opponent">Whose hidden relics and traps become such as anybody would expect.</param>
    /// <param name="trap">Which of the three kinds his traps are.</param>
    /// <returns>How likely one of those relics is a true one.</returns>
    public static double Forget(Fight imagined, FightPlayer opponent, int trap = 0)
    {
        foreach (var o in imagined.Objects)
        {
            if (o.IsTrapOf(opponent))
                o.Card = new(o.Card!.Number, o.Card.Printing, s_trap, opponent, s_trapRules[trap]);
        }
        var hidden = Array.FindAll(imagined.RelicsOf(opponent),
            r => !r.IsRevealed && !r.IsGone && !imagined.BlockedRows.Contains(r.Cell.Y));
        int truths = hidden.Count(static r => r.IsTrue);
        // All of them are taken for true ones: if they were false, the fight could seem to be won.
        if (truths > 0)
            Array.ForEach(hidden, static r => r.Type = OvrinType.Turquoise);
        return truths / (double)Math.Max(hidden.Length, 1);
    }

    /// <summary>What he has drawn in an imagined fight isn't in his hand there, since nobody knows it before.</summary>
    public static void HideDrawn(FightPlayer me, FightPlayer player)
        => me.Hand.RemoveAll(c => player.Pile.Exists(p => p.Number == c.Number));
}
