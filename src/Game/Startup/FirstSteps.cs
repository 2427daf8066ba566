using Corvane.ZEP.Network;

namespace Corvane.ZEP.Startup;

/// <summary>Tells the makers how far new players get in loading the game.</summary>
internal sealed class FirstSteps
{
    private const int BEGUN = 400, ENDED = 600;

    private static readonly (float At, int Step)[] s_steps = [(0.25f, 450), (0.5f, 500), (0.75f, 550)];

    private double m_begun;

    /// <param name="progress">From 0 to 1.</param>
    /// <param name="previous">Null for the first and the last report.</param>
    public void Report(float progress, float? previous)
    {
        if (previous is { } before)
        {
            foreach (var (at, step) in s_steps)
            {
                if (progress < at || before >= at)
                    continue;
                Send(step);
                return;
            }
        }
        else if (progress >= 1)
            Send(ENDED);
        else
        {
            m_begun = Clock.Real;
            Send(BEGUN);
        }
    }

    private void Send(int step) => TagHelper.SendFTUStep(step, (int)(Clock.Real - m_begun));
}
