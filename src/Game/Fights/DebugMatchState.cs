/*
 * Asks the server for a debug fight as soon as the state is entered and moves on to the fight
 * state once the game has been created, holding its own message frame until it ends.
 */
using Corvane.Core;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights;

/// <summary>For makers: a fight against the computer right after the sign-in, with the first deck of a god.</summary>
public sealed partial class DebugMatchState : MainStateBehaviour
{
    private MatchMakingFrame? m_frame;

    public override bool ShowsChat => false;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = true;
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
            topUI.GameMenuInteractable = true;
        }
        m_frame = new(ZepMain.Connection!);
        // Subscribed before the command goes out, so that the answer cannot come before anyone
        // listens. Enter itself ends right away; this event alone leads on.
        m_frame.GameCreationSuccess += () => Goto<FightState>();
        m_frame.CreateGameCmd(GameType.DebugVsAi, ZepMain.DeckConfiguration!.GetDeckPreset(PlayerPreferences.DebugMatchGod));
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        Dispose(ref m_frame);
        yield break;
    }
}
