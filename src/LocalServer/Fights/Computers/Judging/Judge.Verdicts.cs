namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <remarks>The questions whose answers are long lists of reasons, each of which has a class of its own.</remarks>
internal sealed partial class Judge
{
    /// <summary>Whether nobody would take it for a mistake.</summary>
    /// <param name="mayHoldUp">Whether somebody of his own may have to wait for it.</param>
    public bool IsSane(Judged play, bool mayHoldUp = false) => new Mistakes(fight, player, this, play, mayHoldUp).IsSane;

    /// <summary>Whether it may be the first of two plays that are no mistake together.</summary>
    public bool MayBegin(Judged play) => new Mistakes(fight, player, this, play).MayBegin;

    /// <summary>Whether it brings enough for its points.</summary>
    public bool IsWorthy(Judged play) => new Worthiness(fight, player, this, play).IsWorthy;

    /// <summary>Whether its cards come neither too early nor too late.</summary>
    public bool IsTimely(Judged play) => new Worthiness(fight, player, this, play).IsTimely;

    /// <summary>Whether it only sends somebody home who will soon be back.</summary>
    public bool IsDelay(Judged play) => new Worthiness(fight, player, this, play).IsDelay;
}
