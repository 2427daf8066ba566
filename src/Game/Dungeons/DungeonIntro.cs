/*
 * Plays a fixed dialogue in which clicks move from line to line. Init must have finished before
 * StartIntro, which sets the first step and shows it; after that NextStep is called by the click
 * zone, or by Taunt when its animation is over. Between calls m_step holds the step that comes
 * next, and the last one closes the dialogs and raises OnClose. DungeonIntroSimulator runs the
 * same order without the dungeon around it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The landlord introduces himself, a click at a time. Somebody finds that funny.</summary>
public sealed partial class DungeonIntro : ScreenBase
{
    private const float UNTIL_AWKWARD = 1, AFTER_TAUNT = 0.3f;

    [Authored] private GodDialogs m_godDialogs;
    [Authored] private Button m_clickZone;

    private Steps m_step;

    private enum Steps { GORRIM1 = 0, TMBTAUNT = 1, GORRIM2 = 2, GORRIM3 = 3, GORRIM4 = 4, GORRIM5 = 5, END = 6 }

    [Authored] public event Action? OnTumbrixTaunt;
    [Authored] public event Action? OnGorrimLastDialog;

    public event Action? OnClose;

    public IEnumerator Init() => m_godDialogs.SetInfo(God.Gorrim, God.Tumbrix, GodDialogType.DEFAULT);

    public void StartIntro()
    {
        m_clickZone.Interactable = true;
        m_step = Steps.GORRIM1;
        NextStep();
    }

    public void NextStep()
    {
        // The step is advanced before its case runs, so NextStep at the end of Taunt goes on with
        // GORRIM2. After END the value is 7, which matches no case, so further clicks do nothing
        // until StartIntro.
        switch (m_step++)
        {
            case Steps.GORRIM1:
                Say(i18nTextKey.DUNGEON_INTRO_GORRIM1);
                break;
            case Steps.TMBTAUNT:
                Run(Taunt());
                break;
            case Steps.GORRIM2:
                Say(i18nTextKey.DUNGEON_INTRO_GORRIM2);
                break;
            case Steps.GORRIM3:
                Say(i18nTextKey.DUNGEON_INTRO_GORRIM3);
                break;
            case Steps.GORRIM4:
                Say(i18nTextKey.DUNGEON_INTRO_GORRIM4);
                break;
            case Steps.GORRIM5:
                OnGorrimLastDialog?.Invoke();
                Say(i18nTextKey.DUNGEON_INTRO_GORRIM5);
                break;
            case Steps.END:
                m_godDialogs.CloseDialogs();
                OnClose?.Invoke();
                break;
        }
    }

    protected override void WhenStarted()
    {
        m_clickZone.Click += NextStep;
        // Clicks before StartIntro would run through the steps while the dialogs may not be ready.
        m_clickZone.Interactable = false;
    }

    private void Say(i18nTextKey key)
    {
        m_clickZone.Interactable = true;
        m_godDialogs.LeftGod(key);
    }

    /// <summary>It runs by itself; whoever clicks meanwhile isn't heard.</summary>
    private IEnumerator Taunt()
    {
        // A click during the taunt would show the next line over it, and the NextStep at the end
        // would then move on once more. Say makes the zone clickable again.
        m_clickZone.Interactable = false;
        OnTumbrixTaunt?.Invoke();
        m_godDialogs.CloseTextDialogs();
        m_godDialogs.OpenRightGod();
        var taunt = m_godDialogs.RightGod(OverlayAnim.Taunt);
        yield return Waitable.Seconds(UNTIL_AWKWARD);
        m_godDialogs.LeftGod(OverlayAnim.Awkward);
        // The pause after the taunt counts from the end of the animation, however long that takes.
        while (!taunt.AnimationFinished)
            yield return null;
        yield return Waitable.Seconds(AFTER_TAUNT);
        NextStep();
    }
}

/// <summary>Plays the introduction by itself, for who works on it.</summary>
public sealed partial class DungeonIntroSimulator : Component
{
    [Authored] private DungeonIntro m_dungeonIntro;

    protected override void WhenStarted() => Run(Play());

    private IEnumerator Play()
    {
        while (!GameSingleton.IsInitialized)
            yield return null;
        yield return m_dungeonIntro.Init();
        m_dungeonIntro.StartIntro();
    }
}
