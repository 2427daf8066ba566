/*
 * Runs the tutorial's messages as coroutines: bubbles, dialogs of two gods, missions, hints and
 * long explanations. They open their UI, wait frame by frame for a click or another end such as
 * the time running out or TutoManager.IsLeaving, then take their click handlers off and close.
 * DialogRoutine speaks a TutoDialog through one SentenceRoutine after another; the overloads of
 * TooltipRoutine.Execute lead down to the one that starts Show. They share two flags in
 * TutoManager: IsInDialog turns a second dialog away, and IsMissionShown holds hints back.
 */
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Widgets;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

// What tells the player something and waits until he has read it. Each object serves one use.

/// <summary>Sentences in the small bubbles, one after the other.</summary>
public sealed class DialogRoutine
{
    private const float DELAY_AFTER_BACKGROUND_FADEIN = 0.5f, DELAY_BEFORE_BACKGROUND_FADEOUT = 0, DELAY_BETWEEN_SENTENCES = 0.1f;

    /// <summary>
    /// m_isAwaited is set once by Execute and stays set after the end, so Blocks tells what kind of
    /// dialog this is; IsPlaying tells whether it still runs.
    /// </summary>
    private bool m_previousCardDragValue, m_isAwaited;
    private Routine m_currentDialog;
    private SentenceRoutine? m_currentSentence;

    public bool IsPlaying { get; private set; }

    /// <summary>The player can't go on while he reads.</summary>
    public bool Blocks => m_isAwaited;

    /// <param name="dialog">What is said.</param>
    /// <param name="background">Dims the fight behind a dialog that blocks.</param>
    /// <param name="isComment">In the bubble in the middle, which stays from one sentence to the next.</param>
    /// <param name="disableDragging">Cards stay in the hand meanwhile.</param>
    public IEnumerator Execute(TutoDialog? dialog, bool background, bool isComment, bool disableDragging)
    {
        // Turned away before the try, so that the finally below can't clear the flag of the dialog
        // that is still playing.
        if (dialog == null || TutoManager.IsInDialog)
        {
            EngineLog.Error(dialog == null ? "[DialogRoutine] TutoDialog is Null" : "[DialogRoutine] Dialog still playing");
            yield break;
        }
        var hand = ZepMain.FrontGameUI!.PlayerHandView;
        // Words that let the player go on don't take from him what he holds.
        disableDragging &= dialog.Blocking;
        if (disableDragging)
        {
            m_previousCardDragValue = hand.IsDragEnabled;
            hand.SetDragEnabled(false, cancelActiveDrag: true);
        }
        TutoManager.IsInDialog = true;
        m_isAwaited = dialog.Blocking;
        try
        {
            // Speak runs as a routine of its own, so that a dialog that doesn't block can go on
            // after Execute has returned, and Stop can reach it through Aside.
            m_currentDialog = GameSingleton.Instance.Run(Speak(dialog, background && dialog.Blocking, isComment));
            if (dialog.Blocking)
                yield return m_currentDialog;
            else
                TutoManager.Aside = this;
        }
        finally
        {
            // For a dialog that doesn't block this comes as soon as Speak has been started, so
            // IsInDialog turns others away only while a blocking one plays.
            TutoManager.IsInDialog = false;
            // If somebody else has enabled dragging meanwhile, that stands. Otherwise the hand
            // gets back what it had, which may be disabled too.
            if (disableDragging && hand != null && !hand.IsDragEnabled)
                hand.SetDragEnabled(m_previousCardDragValue, cancelActiveDrag: true);
        }
    }

    /// <summary>Ends what doesn't block at once, and of what does only the sentence.</summary>
    public void Stop()
    {
        // A blocking dialog keeps its routine: Speak goes on to the next sentence and hides the UI
        // itself, and Execute, which waits for it, still reaches its finally.
        if (!m_isAwaited)
            m_currentDialog.Stop();
        // A routine that was cut off can't get to its own clean-up any more, so the sentence is
        // cleaned up from here.
        m_currentSentence?.ForceStop();
        IsPlaying = false;
    }

    private IEnumerator Speak(TutoDialog dialog, bool background, bool isComment)
    {
        IsPlaying = true;
        var ui = TutoManager.DialogUi;
        if (dialog.Delay > 0)
            yield return Waitable.Seconds(dialog.Delay);
        ui.SceneObject.Active = true;
        ui.Blocker.SceneObject.Active = dialog.Blocking;
        if (background)
        {
            ui.FocusGodBackground.Open();
            yield return Waitable.Seconds(DELAY_AFTER_BACKGROUND_FADEIN);
        }
        for (int i = 0; i < dialog.Sentences.Count; i++)
        {
            var sentence = dialog.Sentences[i];
            bool isLast = i == dialog.Sentences.Count - 1, isAllied = sentence.Side == FightSide.Allied;
            // The background turns to the side of the speaker. A comment hangs in the middle and
            // has no side to turn to.
            if (background && !isComment && ui.FocusGodBackground.Animator is var states && states != null)
                states.Trigger(isAllied ? "Right" : "Left");
            m_currentSentence = new();
            string words = TutoManager.LastWords[sentence.Side] = GameSingleton.GetText(sentence.TradKey);
            // Of three comments only the third gets close: true, so the bubble stays up between
            // them; the bubbles at the sides close after each sentence.
            yield return m_currentSentence.Execute(isComment ? ui.CommentGodDialog : isAllied ? ui.AlliedDialog : ui.OpponentDialog,
                words, dialog.Blocking, sentence.Duration, sentence.Audio, close: !isComment || isLast);
            if (!isLast)
                yield return Waitable.Seconds(DELAY_BETWEEN_SENTENCES);
        }
        m_currentSentence = null;
        if (background)
        {
            if (!isComment)
                yield return Waitable.Seconds(DELAY_BEFORE_BACKGROUND_FADEOUT);
            yield return ui.FocusGodBackground.CloseCoroutine();
        }
        if (ui != null)
        {
            ui.Blocker.SceneObject.Active = false;
            ui.SceneObject.Active = false;
        }
        IsPlaying = false;
    }
}

/// <summary>One sentence in a bubble, as long as its voice or its time lasts.</summary>
public sealed class SentenceRoutine
{
    private const float GAP = 0.1f;

    /// <summary>
    /// Below zero while no time is counted. That holds as long as a voice plays: then the voice's
    /// end decides, and the duration is ignored.
    /// </summary>
    private double m_startTime = -1;
    private bool m_stop, m_cleaned, m_withBlocker, m_close;
    private float m_duration;
    private GodDialogUI? m_godDialog;

    public IEnumerator Execute(GodDialogUI godDialogUI, string sentence, bool withBlocker, float duration, string audio, bool close)
    {
        (m_duration, m_withBlocker, m_godDialog, m_close) = (duration > 0 ? duration : TutoManager.SecondsToRead(sentence), withBlocker, godDialogUI, close);
        godDialogUI.SetInfo(sentence, withBlocker);
        godDialogUI.Open();
        yield return Waitable.Seconds(GAP);
        var blocker = TutoManager.DialogUi.Blocker;
        blocker.SceneObject.Active = withBlocker;
        if (withBlocker)
            blocker.Click += OnDialogClick;
        // A voice that can't be played falls through to the timed branch, which logs it and shows
        // the sentence for its duration. Without any audio name the same happens without the log.
        if (audio.Length > 0 && ZepMain.AudioManager is var manager && manager != null && manager.PlayAsset(audio, null, oneShot: false) is { Valid: true } voice)
        {
            // Stopping the voice doesn't leave the loop by itself; that happens once its state is
            // no longer Playing, and only then is it released.
            while (voice.State == PlaybackState.Playing)
            {
                if (NeedsToStop())
                    voice.Stop(fade: false);
                yield return null;
            }
            voice.Release();
        }
        else
        {
            if (audio.Length > 0)
                EngineLog.Error($"[SentenceRoutine] cannot play : {audio}");
            m_startTime = Clock.Real;
            while (!NeedsToStop())
                yield return null;
        }
        Clean();
        yield return Waitable.Seconds(GAP);
    }

    /// <summary>
    /// Cleans up at once instead of on the next frame. If Execute is still running, m_stop ends its
    /// loop, and its own call of Clean does nothing more.
    /// </summary>
    public void ForceStop()
    {
        m_stop = true;
        Clean();
    }

    /// <summary>
    /// Does more than answer, and is meant to be asked once a frame: it reports the waiting to
    /// TutoManager, moves the start while the pointer rests on the bubble, and updates the time
    /// left.
    /// </summary>
    public bool NeedsToStop()
    {
        TutoManager.Wait();
        if (m_startTime >= 0 && m_godDialog != null && m_godDialog.IsPointedAt)
            m_startTime = TutoManager.StayRead(m_startTime, m_duration);
        // The share that is left: with a duration of 4 seconds, 3 seconds after the start, it is
        // (4 - 3) / 4 = 0.25. The clamp holds it at 0 once the time is over.
        if (m_startTime >= 0 && m_godDialog != null)
            m_godDialog.TimeLeft = Math.Clamp((float)(m_startTime + m_duration - Clock.Real) / m_duration, 0, 1);
        return m_stop || TutoManager.IsLeaving || (m_startTime >= 0 && Clock.Real > m_startTime + m_duration);
    }

    private void OnDialogClick() => m_stop = true;

    /// <summary>
    /// Reached from Execute and from ForceStop, in either order, so only the first call does
    /// anything. The blocker itself stays as it is; DialogRoutine hides it after the last sentence.
    /// </summary>
    private void Clean()
    {
        if (m_cleaned)
            return;
        m_cleaned = true;
        var ui = TutoManager.DialogUi;
        if (m_withBlocker && ui != null)
            ui.Blocker.Click -= OnDialogClick;
        if (m_close && m_godDialog != null)
            m_godDialog.Close();
    }
}

/// <summary>A dialog of two gods before the fight.</summary>
public sealed class GodDialogRoutine
{
    private bool m_nextStep;

    /// <param name="dialog">What they say.</param>
    /// <param name="minSentenceDuration">So long nobody clicks a sentence away.</param>
    public IEnumerator Execute(TutoDialog dialog, float minSentenceDuration)
    {
        var gods = TutoManager.Ui.GodDialogs;
        var blocker = TutoManager.Ui.Blocker;
        blocker.SceneObject.Active = true;
        blocker.Click += NextStep;
        yield return Waitable.Seconds(dialog.Delay);
        foreach (var sentence in dialog.Sentences)
        {
            yield return Waitable.Seconds(sentence.Delay);
            // Set back after the delay, so that a click made during the pause doesn't skip a
            // sentence nobody has seen.
            m_nextStep = false;
            double begin = Clock.Real;
            string words = TutoManager.LastWords[sentence.Side] = GameSingleton.GetText(sentence.TradKey);
            float duration = sentence.Duration > 0 ? sentence.Duration : TutoManager.SecondsToRead(words);
            // The gods get the key; the text looked up above serves only LastWords and the reading
            // time.
            if (sentence.Side == FightSide.Opponent)
                gods.RightGodWithKey(sentence.TradKey);
            else
                gods.LeftGodWithKey(sentence.TradKey);
            // An early click is remembered. With a minimum of 1 and a duration of 4 seconds, a
            // click at 0.5 ends the sentence at 1, a click at 2 ends it at once, and without one
            // it ends at 4.
            while (!TutoManager.IsLeaving && (Clock.Real < begin + minSentenceDuration || (!m_nextStep && Clock.Real < begin + duration)))
            {
                TutoManager.Wait();
                // The minimum counts from begin as well, so moving it shifts both limits.
                if (gods.IsPointedAt)
                    begin = TutoManager.StayRead(begin, duration);
                yield return null;
            }
        }
        // Bubbles aren't closed between sentences, only here, both sides together.
        gods.CloseDialogs();
        blocker.Click -= NextStep;
        blocker.SceneObject.Active = false;
    }

    private void NextStep() => m_nextStep = true;
}

/// <summary>Shows what is to be done, until the player has seen it.</summary>
public sealed class MissionRoutine
{
    private bool m_click;

    public IEnumerator Execute(TutoMissionUI missionUI, float duration)
    {
        // Hints that are asked for from now on wait in TooltipRoutine.Execute until the flag is
        // cleared below; if it stayed set, they would wait until the player leaves.
        TutoManager.IsMissionShown = true;
        missionUI.Open();
        missionUI.OnNextClick += OnMissionNextClick;
        double begin = Clock.Now;
        while (!m_click && !TutoManager.IsLeaving && Clock.Now <= begin + duration)
        {
            TutoManager.Wait();
            yield return null;
        }
        missionUI.OnNextClick -= OnMissionNextClick;
        missionUI.Close();
        TutoManager.IsMissionShown = false;
    }

    private void OnMissionNextClick() => m_click = true;
}

/// <summary>A hint that points at something of the fight.</summary>
public sealed class TooltipRoutine
{
    // It waits a little before it opens.
    internal const float UNTIL_SEEN = 0.6f;

    // How far the numbers of a creature and of a relic reach down from where they stand.
    private static readonly Vector3 s_summonFoot = new(0, -0.6f, 0), s_relicFoot = new(0, -0.75f, 0);

    /// <summary>
    /// Below zero until Show has opened the hint, so that NeedsToStop can't take it for expired
    /// before.
    /// </summary>
    private double m_startTime = -1;
    private bool m_stop, m_cleaned, m_withBlocker;
    private float m_duration;
    private TooltipUI? m_tooltipUI;

    /// <summary>It can be seen.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>
    /// Not an iterator itself: the check and the relic's position belong to the moment of the call,
    /// not to when the result is run. Hence also Nothing, as it can't yield.
    /// </summary>
    public IEnumerator Execute(string text, OvrinView ovrinView, TooltipUISide side, float duration, bool withBlocker, SceneObject? illustration = null)
    {
        if (ovrinView == null)
        {
            EngineLog.Error("ovrin is null");
            return Nothing();
        }
        var place = ovrinView.Transform.Position;
        // On top, the hint points at the relic's upper edge, otherwise at where it stands. For a
        // relic at height 2 that is 1.5 tall, that is 3.5 or 2, with the foot at 1.25.
        return Execute(text, side == TooltipUISide.Top ? place + new Vector3(0, ovrinView.Height, 0) : place, side, duration, withBlocker, illustration, place + s_relicFoot);
    }

    public IEnumerator Execute(string text, SummonController summonController, TooltipUISide side, float duration, bool withBlocker, SceneObject? illustration = null)
    {
        if (summonController == null)
        {
            EngineLog.Error("summon is null");
            yield break;
        }
        // The creature may vanish during the wait, so it is checked again afterwards, and then no
        // hint comes. A failed initialization ends the wait too, but the hint is still shown.
        while (summonController != null && !summonController.IsInitialized && !summonController.InitializationHasFailed)
            yield return null;
        if (summonController != null)
            yield return Execute(text, summonController.GetTopBoundPos(), side, duration, withBlocker, illustration, summonController.Position + s_summonFoot);
    }

    /// <param name="text">The hint.</param>
    /// <param name="worldPosition">What it points at.</param>
    /// <param name="side">Where it lies.</param>
    /// <param name="duration">In seconds.</param>
    /// <param name="withBlocker">The player has to click it away.</param>
    /// <param name="illustration">What is to be seen under the text.</param>
    /// <param name="foot">The lower end of what it points at, for when there is no room above.</param>
    public IEnumerator Execute(string text, Vector3 worldPosition, TooltipUISide side, float duration, bool withBlocker, SceneObject? illustration = null, Vector3? foot = null)
    {
        while (TutoManager.IsMissionShown && !TutoManager.IsLeaving)
            yield return null;
        var tooltip = DisplayUITooltip(text, worldPosition, side, illustration, foot);
        if (tooltip != null)
            yield return Execute(tooltip, duration, withBlocker);
    }

    /// <summary>
    /// Without a blocker this returns at once while Show runs on; IsRunning tells when the hint is
    /// gone, and ForceStop takes it away early.
    /// </summary>
    public IEnumerator Execute(TooltipUI tooltip, float duration, bool withBlocker)
    {
        var running = GameSingleton.Instance.Run(Show(tooltip, duration, withBlocker));
        if (withBlocker)
            yield return running;
    }

    /// <summary>
    /// Closes the hint at once. The blocker and the count in Hints are given back by Show, which
    /// sees m_stop on its next frame.
    /// </summary>
    public void ForceStop()
    {
        m_stop = true;
        Clean();
    }

    public bool NeedsToStop()
    {
        TutoManager.Wait();
        return m_stop || TutoManager.IsLeaving || (m_startTime >= 0 && Clock.Real > m_startTime + m_duration);
    }

    private static IEnumerator Nothing()
    {
        yield break;
    }

    private static TooltipUI? DisplayUITooltip(string text, Vector3 worldPosition, TooltipUISide side, SceneObject? illustration, Vector3? foot)
    {
        var factory = ZepMain.TooltipFactory;
        var screen = ZepMain.FrontGameUI;
        if (factory == null || screen == null)
            return null;
        var template = illustration == null ? factory.GetTooltip(side) : factory.GetIllustratedTooltip(side);
        if (template == null)
            return null;
        var tooltip = template.Copy(screen.TooltipParent);
        // If the template turns out not to be an illustrated one, the hint appears with its text
        // alone.
        if (illustration != null && tooltip.Is(out IllustratedTooltip? illustrated))
        {
            illustrated.SetInfo(text, illustration);
            illustration.Transform.LocalScale = Vector3.One; // it comes from outside every screen
        }
        else
        {
            tooltip.SetInfo(text);
        }
        tooltip.SceneObject.SetLayerRecursively(screen.SceneObject.Layer);
        screen.PlaceTooltip((RectTransform)tooltip.Transform, worldPosition, side, foot);
        tooltip.PointAt(foot ?? worldPosition);
        // Clean only closes an open hint and leaves it to this handler to destroy the copy.
        tooltip.OnCloseComplete += () => tooltip.SceneObject.Destroy();
        return tooltip;
    }

    private IEnumerator Show(TooltipUI tooltip, float duration, bool withBlocker)
    {
        (m_tooltipUI, m_stop, m_cleaned, IsRunning, m_withBlocker, m_duration) = (tooltip, false, false, true, withBlocker, duration);
        var blocker = TutoManager.Ui.Blocker;
        // Another one may wait for a press.
        if (withBlocker)
        {
            blocker.SceneObject.Active = true;
            blocker.Click += OnDialogClick;
        }
        tooltip.WaitsForClick = withBlocker;
        tooltip.Open();
        // Hints is counted up and down instead of being switched, because hints without a blocker
        // can overlap. The same factory is kept for both steps.
        var others = ZepMain.MatchTooltipFactory;
        if (others != null)
            others.Hints++;
        // Set before the first yield, so that OnDialogClick measures from the opening and not from
        // -1, which would let any early click through.
        m_startTime = Clock.Real;
        while (!NeedsToStop())
            yield return null;
        // Needed after ForceStop as well, since Clean doesn't touch the blocker.
        if (m_withBlocker && blocker != null)
        {
            blocker.SceneObject.Active = false;
            blocker.Click -= OnDialogClick;
        }
        Clean();
        yield return Waitable.Seconds(0.3f);
        if (others != null)
            others.Hints--;
        IsRunning = false;
    }

    /// <summary>A click that was meant for something before doesn't take it away unseen.</summary>
    private void OnDialogClick() => m_stop = m_stop || LessonVeil.IsPressedThrough || Clock.Real - m_startTime > UNTIL_SEEN;

    private void Clean()
    {
        if (m_cleaned)
            return;
        (m_cleaned, IsRunning) = (true, false);
        if (m_tooltipUI == null)
            return;
        // A hint that isn't open has no closing to complete, so it is destroyed directly.
        if (m_tooltipUI.IsOpen)
            m_tooltipUI.Close();
        else
            m_tooltipUI.SceneObject.Destroy();
    }
}

/// <summary>A long explanation, which waits for a click.</summary>
public sealed class TooltipBigInfoRoutine
{
    /// <summary>
    /// Not set back after use: a second Execute on the same object would close its explanation
    /// without waiting.
    /// </summary>
    private bool m_finished;

    public IEnumerator Execute(string text)
    {
        var ui = TutoManager.Ui;
        ui.Blocker.SceneObject.Active = true;
        ui.Blocker.Click += OnClick;
        ui.TooltipBigInfo.SetInfo(text);
        ui.TooltipBigInfo.Open();
        while (!m_finished)
            yield return null;
        // The blocker goes before the closing is waited for, so it no longer catches presses while
        // the panel closes.
        ui.Blocker.SceneObject.Active = false;
        ui.Blocker.Click -= OnClick;
        yield return ui.TooltipBigInfo.CloseCoroutine();
    }

    private void OnClick() => m_finished = true;
}
