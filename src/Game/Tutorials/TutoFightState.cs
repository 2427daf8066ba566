/*
 * Runs a lesson's fight from entry to what follows it. TutoFightState remembers the step at which
 * the player entered, asks before he leaves a running fight, and afterwards sends him to the menu
 * or into a restart. TutoFightStateMachine puts the lesson's own phases and frames in place of the
 * ordinary ones and owns the script, which it chooses by the same step, starts in Initialize and
 * disposes of in Release.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tutorials;

/// <summary>The fight of a lesson. Who doesn't win it begins it again.</summary>
public sealed partial class TutoFightState : FightState
{
    private const int FIRST_VICTORY = 3900;

    /// <summary>
    /// Taken on entry, because the profile may move on during the fight; GoOn compares the two to
    /// see whether it did.
    /// </summary>
    private TutorialStep m_step;
    private PopupInfoUI? m_question;

    public override ChatOccupation ChatOccupation => ChatOccupation.InTutorial;

    public override IEnumerator Enter()
    {
        m_step = ZepMain.PlayerProfile!.TutoStep;
        return base.Enter();
    }

    /// <summary>A lesson that isn't over begins again.</summary>
    public override bool AskToLeave(Action go, Action stay)
    {
        // False means that no question was put, and neither go nor stay will be called.
        if (ZepMain.Fight is not { EndFight: null })
            return false;
        if (m_question != null)
            m_question.Close();
        var popup = m_question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nBootKey.GAME_QUIT), GameSingleton.GetText("LESSON_LEAVE"), "",
            GameSingleton.GetText(i18nBootKey.YES), GameSingleton.GetText(i18nBootKey.NO));
        // It is over by then, and with it the question.
        if (ZepMain.FrontGameUI is var screen && screen != null)
            popup.About(screen);
        // Staying is the default, so a popup that closes in any way other than by Yes counts as
        // No.
        var answer = stay;
        popup.OnClose += () => answer();
        popup.SetOnNoAction(popup.Close).SetOnYesAction(() =>
        {
            // Has to be set before Close, whose OnClose handler calls whatever answer holds at
            // that moment.
            answer = go;
            popup.Close();
        });
        return true;
    }

    protected override FightState GotoAgain(MainStateMachine states) => states.Goto<TutoFightState>();

    protected override void ReturnToMenu(MainStateMachine states) => states.Goto<TutoMenuState>();

    protected override FightStateMachine SetupFightStateMachine() => SceneObject.Add<TutoFightStateMachine>();

    protected override void GoOn()
    {
        var machine = MainStateMachine.Instance!;
        // A missing summary counts as not won, just like a defeat, and leads to the restart.
        if (ZepMain.MatchSummary is not { EndFight: EndFight.Win })
        {
            machine.Goto<TutoRestartFightState>();
            return;
        }
        if (m_step == TutorialStep.Tuto1)
            TagHelper.SendFTUStep(FIRST_VICTORY, 0);
        // Where the server doesn't say that he has come further, he would win the same lesson again and again.
        if (ZepMain.PlayerProfile is { } player && player.TutoStep == m_step)
        {
            // Reached only when the profile still stands where it stood on entry: a player who
            // entered at Tuto2 and is still there moves to Tuto3, skipping Tuto2Reward. If the
            // step has changed meanwhile, it is left alone.
            player.TutoStep = m_step switch
            {
                TutorialStep.Tuto1 => TutorialStep.Tuto2,
                TutorialStep.Tuto2 or TutorialStep.Tuto2Reward => TutorialStep.Tuto3,
                _ => TutorialStep.Tuto3Complete,
            };
        }
        // The flag is set on the state that Goto returns, so that the menu knows it was reached by
        // a victory.
        machine.Goto<TutoMenuState>().HasJustWon = true;
    }
}

/// <summary>A fight with a script that explains it.</summary>
public sealed partial class TutoFightStateMachine : FightStateMachine
{
    private TutoExecutor? m_tutoExecutor;

    /// <summary>Chooses the script by how far the player has come.</summary>
    public IEnumerator Initialize()
    {
        var step = ZepMain.PlayerProfile!.TutoStep;
        // The reward steps share the script of their lesson. Any step not listed throws, so a new
        // one needs its case here.
        m_tutoExecutor = step switch
        {
            TutorialStep.Tuto1 => new Tuto1Executor(),
            TutorialStep.Tuto2 or TutorialStep.Tuto2Reward => new Tuto2Executor(),
            TutorialStep.Tuto3 or TutorialStep.Tuto3Reward => new Tuto3Executor(),
            _ => throw new NotImplementedException($"Unhandled TutorialStep: {step}"),
        };
        yield return m_tutoExecutor.Initialize();
        // Resume follows Initialize, so that after a reconnection it switches on the parts of the
        // screen that the script would otherwise bring in one by one.
        if (ZepMain.FightInfo!.IsReco)
            m_tutoExecutor.Resume();
    }

    public void Release()
    {
        // Can be called repeatedly: the field is null after the first time. Both the end phase and
        // WhenDestroyed rely on that.
        m_tutoExecutor?.Dispose();
        m_tutoExecutor = null;
    }

    public override MyTurnFrame CreateMyTurnFrame() => new TutoMyTurnFrame(ZepMain.Connection!);

    public override void GotoPrepareFightState() => GotoOnce<TutoPrepareFightState>();
    public override void GotoPlayground() => GotoOnce<TutoPreparePlaygroundFightState>();
    public override void GotoEndOfFightState() => GotoOnce<TutoEndFightState>();

    // While the player reads, nothing hangs; else nothing holds the lesson up for longer.
    protected override float Limit => 60;

    protected override FightFrame MakeFightFrame() => new TutoFightFrame(ZepMain.Connection!, this);
    protected override void GotoMulliganState() => Goto<TutoMulliganState>();

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        // Covers a fight that is torn down without passing through its end phase; otherwise the
        // script's hooks would stay set in the static TutoManager.
        Release();
    }
}
