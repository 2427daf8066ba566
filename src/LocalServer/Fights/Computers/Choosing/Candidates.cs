using Corvane.ZEP.LocalServer.Fights.Computers.Judging;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>The plays that are left to choose from, and what they do for the own true relics.</summary>
internal sealed class Candidates
{
    private readonly Judge m_judge;

    public Candidates(Judge judge, List<Judged> all)
    {
        (m_judge, All) = (judge, all);
        Sane = all.FindAll(j => judge.IsSane(j));
        int idle = judge.CountSaved(judge.Idle);
        Saved = Sane.Select(j => judge.CountSaved(j.Outlook)).Append(idle).Max();
        CanSave = Saved > idle;
        Safe = Sane.FindAll(j => judge.CountSaved(j.Outlook) == Saved);
    }

    public List<Judged> All { get; }

    /// <summary>Those that nobody would take for mistakes.</summary>
    public List<Judged> Sane { get; }

    /// <summary>The sane ones that save most.</summary>
    public List<Judged> Safe { get; }

    /// <summary>What the best of them saves, or doing nothing, as <see cref="Judge.CountSaved"/> tells it.</summary>
    public int Saved { get; }

    /// <summary>Whether one of them saves more than doing nothing.</summary>
    public bool CanSave { get; }

    /// <summary>Whether he doesn't see it in this turn. He sees whatever breaks a relic at once.</summary>
    public bool IsOverlooked(Judged play)
        => m_judge.Overlooks(play.Card) && play.Outlook.Taken.Count <= m_judge.Idle.Taken.Count;
}
