using Corvane.ZEP;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>The phases of a fight in the whole game, against the local server's computer player.</summary>
public sealed class FightFlowTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    private static FightState Fight => MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) ? fight : null!;

    [Fact]
    public void MakersComeStraightIntoAFight()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => GameBench.Has(hand, "confirmButton"), "the hand");
        m_game.Click(hand, "confirmButton");
        m_game.Until(() => Fight != null && Fight.IsCurrentStateAfterMulligan, "the first turn");
        Assert.Equal(5, ZepMain.FightInfo!.FightConfig.Rows);
        Assert.InRange(ZepMain.FightInfo.Allied.HandCardCount, 4, 7);

        if (s_pictures != null)
        {
            m_game.Bench.Frames(150);
            Bench.Screenshot(Path.Combine(s_pictures, "fight.png"));
        }
    }
}
