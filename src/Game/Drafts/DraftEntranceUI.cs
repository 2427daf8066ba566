/*
 * Runs two pages of one screen: the entrance, where the player pays, and a slot machine that draws
 * a god in up to three tries. GotoEntrance and GotoGodChoice switch the page and its listeners,
 * and m_screen says which one is current. Buttons and slots only raise requests; the owner answers
 * through SetChosenGods, which sets the slots, waits for a roll and then lets UpdateButtons and
 * SetLever decide what can be pressed. Jackpot opens the lever again, and the next pull clears the
 * slots through Restart before asking for a god. Coroutines check after their waits whether the
 * screen still exists.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>The way into the draft: first the entrance, then the little stage on which the god is drawn.</summary>
public sealed partial class DraftEntranceUI : AnimatedMenu
{
    /// <summary>
    /// With this many gods discarded, the one now shown is the last and the lever stays shut.
    /// </summary>
    private const int MOST_DISCARDED = 2;
    private const float FIRST_TIME_DELAY = 0.5f;
    private const string FIRST_TIME = "FirstTime", DOWN = "Down";

    [Authored] private SceneObject m_waitServerBlocker;
    [Authored] private Button m_exitButton;

    [Authored] private AnimatedMenu m_entrance;
    [Authored] private Button m_payEntranceButton;
    [Authored] private Text m_payEntranceText;
    [Authored] private SceneObject? m_payEntranceZubelIcon;

    /// <summary>Seen when the player pays.</summary>
    [Authored] private SceneObject m_payEntranceZubelFx;
    [Authored] private SceneObject m_closed;
    [Authored] private Text m_nextOpeningDate;

    [Authored] private AnimatedMenu m_godChoice;

    /// <summary>What the lever does next.</summary>
    [Authored] private AnimatedMenu m_retryObject;
    [Authored] private Animator m_armAnimator;
    [Authored] private Particles m_armFxInteractable;
    [Authored] private Text m_retryText;

    /// <summary>One for each draw, from the left.</summary>
    [Authored] private List<DraftGodSlot> m_godSlots;

    /// <summary>The lever: it draws, or begins anew after a jackpot.</summary>
    [Authored] private Button m_godChoiceButton;
    [Authored] private Button m_godValidationButton;
    [Authored] private Text m_godValidationText;

    private Page m_screen;
    /// <summary>
    /// The first chooses the closing sound; the second makes the next pull clear the slots before a
    /// god is asked for.
    /// </summary>
    private bool m_usedExitButton, m_jackpot;

    [Authored] public event Action? OnSlotMachineAppear;
    [Authored] public event Action? OnSlotMachineCharge;
    [Authored] public event Action? OnSlotMachineJackpot;
    [Authored] public event Action? OnSlotMachineRetry;
    [Authored] public event Action? OnSlotMachineCloseAll;
    [Authored] public event Action? OnSlotMachineCloseAndCancel;

    public event Action? OnEntranceRequested;
    public event Action? OnGodChoiceRequested;
    public event Action? OnGodValidationRequested;
    public event Action? OnExitRequested;

    private enum Page { None, Entrance, GodChoice }

    public static void DisplayNotEnoughCurrencyErrorMessage() => Alert(i18nTextKey.DRAFT_ENTRANCE_ERROR_NO_ENOUGHT_CURRENCY);

    public static void DisplayDraftClosedErrorMessage() => Alert(i18nTextKey.DRAFT_ENTRANCE_ERROR_DRAFT_CLOSED);

    /// <param name="price">What the player pays.</param>
    /// <param name="opened">Whether he can enter now.</param>
    /// <param name="nextOpeningText">Says when he can.</param>
    /// <param name="firstTime">The screen appears as the stage that the introduction was about.</param>
    public IEnumerator GotoEntrance(uint price, bool opened, string nextOpeningText, bool firstTime)
    {
        if (m_screen == Page.Entrance)
            yield break;
        m_entrance.SceneObject.Active = true;
        m_godChoice.SceneObject.Active = m_payEntranceZubelFx.Active = false;
        SetWaitServerBlockerVisibility(false);
        // Set before the first yield, so a second call meanwhile ends at once, and before
        // OnDraftOpenedStateChanged, which does nothing on another page.
        m_screen = Page.Entrance;
        OnDraftOpenedStateChanged(price, opened, nextOpeningText);
        m_payEntranceButton.Click += PayEntrance;
        yield return null;
        Animator!.Set(FIRST_TIME, firstTime);
        // Normally the entrance opens together with the screen. The first time it waits until the
        // screen is open and a further half second has passed.
        if (!firstTime)
            m_entrance.Open();
        yield return OpenCoroutine();
        if (!firstTime)
            yield break;
        yield return Waitable.Seconds(FIRST_TIME_DELAY);
        // The player may have gone on or left during the wait.
        if (m_screen == Page.Entrance && IsOpen)
            m_entrance.Open();
    }

    /// <summary>Shows anew what the player pays, and whether he can.</summary>
    public void OnDraftOpenedStateChanged(uint price, bool opened, string nextOpeningText)
    {
        // May be called at any time; once the god is being chosen there is nothing to show.
        if (m_screen != Page.Entrance)
            return;
        bool isFree = ZepMain.PlayerProfile!.FirstDraft;
        m_payEntranceText.Value = isFree ? GameSingleton.GetText(i18nTextKey.DRAFT_FIRST_ENTRANCE_FREE) : price.ToString(CultureInfo.InvariantCulture);
        if (m_payEntranceZubelIcon != null)
            m_payEntranceZubelIcon.Active = !isFree;
        m_payEntranceButton.Interactable = opened && ZepMain.PlayerProfile.Zubels >= price;
        // Also takes back what PayEntrance showed, so the page is ready for another try.
        m_payEntranceZubelFx.Active = false;
        m_closed.Active = !opened;
        m_nextOpeningDate.Value = nextOpeningText;
    }

    public IEnumerator GotoGodChoice()
    {
        if (m_screen == Page.GodChoice)
            yield break;
        // Kept from before the change, since it decides below what has to open and what to close.
        bool wasEntrance = m_screen == Page.Entrance;
        m_screen = Page.GodChoice;
        // Without an earlier entrance there is no such listener, and removing it does nothing.
        m_payEntranceButton.Click -= PayEntrance;
        m_godChoiceButton.Click += PullLever;
        m_godValidationButton.Click += ValidateGod;
        // A click on a slot without a god works like the lever.
        foreach (var slot in m_godSlots)
            slot.OnClick += PullLever;
        SetWaitServerBlockerVisibility(false);
        if (!wasEntrance)
        {
            m_entrance.SceneObject.Active = false;
            m_godChoice.SceneObject.Active = true;
        }
        yield return null;
        m_godChoice.Open();
        // Coming from the entrance the screen is already open and only that page closes; otherwise
        // the whole screen has still to open.
        yield return wasEntrance ? m_entrance.CloseCoroutine() : OpenCoroutine();
    }

    /// <summary>Puts the draws on the stage, the last one with its roll unless it shall be there at once.</summary>
    public IEnumerator SetChosenGods(IReadOnlyList<God> discardedGods, God currentGod, bool immediate)
    {
        int drawn = discardedGods.Count;
        bool isRolling = false;
        for (int i = 0; i < m_godSlots.Count; i++)
        {
            var slot = m_godSlots[i];
            // The current god lies just after the discarded ones. With A discarded and B current,
            // the first slot is Discarded, the second Selected and the third Closed.
            bool isCurrent = currentGod != God.None && i == drawn;
            var (god, state) = i < drawn ? (discardedGods[i], DraftGodSlot.State.Discarded)
                : isCurrent ? (currentGod, DraftGodSlot.State.Selected) : (God.None, DraftGodSlot.State.Closed);
            // Read before SetState changes the slot. Only a closed slot that can be seen rolls, so
            // a draw told a second time makes nobody wait.
            isRolling |= isCurrent && !immediate && slot.CurrentState == DraftGodSlot.State.Closed && slot.Working;
            slot.AllowClick = god == God.None;
            slot.SetState(god, state, immediate);
        }
        if (isRolling)
        {
            bool isFinished = false;
            // Within the list, because isRolling is set only by a slot whose index is drawn.
            var slot = m_godSlots[drawn];
            slot.OnSelectedAnimFinished = () => isFinished = true;
            // The player can't leave in the middle of the roll; the button comes back at the end.
            m_exitButton.Interactable = false;
            yield return null;
            // A slot that is hidden or switched off would not finish its roll, so the wait ends
            // then too.
            while (!isFinished && this != null && slot.Working)
                yield return null;
            if (this == null)
                yield break;
            slot.OnSelectedAnimFinished = null;
        }
        // Only now, after the roll, so that the buttons and the god's name don't give away the
        // result.
        UpdateButtons(drawn, currentGod);
        m_exitButton.Interactable = true;
    }

    /// <summary>The same god three times: the lever begins anew.</summary>
    public IEnumerator Jackpot(bool immediate)
    {
        OnSlotMachineJackpot?.Invoke();
        // Comes after SetChosenGods for the same draw, whose UpdateButtons would otherwise write
        // over the text and, with two gods discarded, shut the lever again.
        m_jackpot = true;
        if (!immediate)
        {
            m_exitButton.Interactable = false;
            yield return PlayAll(DraftGodSlot.State.Jackpot, (slot, done) => slot.OnJackpotAnimFinished = done);
            if (this == null)
                yield break;
        }
        m_retryText.Value = GameSingleton.GetText(i18nTextKey.DRAFT_GOD_CHOICE_RESTART);
        SetLever(true);
        m_exitButton.Interactable = true;
    }

    public void SetWaitServerBlockerVisibility(bool value) => m_waitServerBlocker.Active = value;

    [Callable] public void OnFirstTimeOpenAnimStart() => OnSlotMachineAppear?.Invoke();
    [Callable] public void OnOpenAnimStart() => OnSlotMachineAppear?.Invoke();

    /// <summary>
    /// Plays the sound first, then closes the slots, then the two pages and at last the screen
    /// itself. On the entrance page the slots are skipped.
    /// </summary>
    public override IEnumerator CloseCoroutine()
    {
        m_armFxInteractable.Stop();
        (m_usedExitButton ? OnSlotMachineCloseAndCancel : OnSlotMachineCloseAll)?.Invoke();
        if (m_screen == Page.GodChoice)
            yield return PlayAll(DraftGodSlot.State.Closed, (slot, done) => slot.OnClosedAnimFinished = done);
        if (this == null)
            yield break;
        m_entrance.Close();
        m_godChoice.Close();
        yield return base.CloseCoroutine();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_armFxInteractable.SceneObject.Active = false;
        m_exitButton.Click += () =>
        {
            m_usedExitButton = true;
            OnExitRequested?.Invoke();
        };
        m_godChoice.OnOpen += () => m_retryObject.SceneObject.Active = false;
        // The draws may have been set before the stage could be seen. SetLever then made the lever
        // usable but did not show it, so it is called once more here.
        m_godChoice.OnOpenComplete += () =>
        {
            if (m_godChoiceButton.Interactable)
                SetLever(true);
        };
        // Read once, so all slots get the same array.
        var gods = PlayerProfile.PlayableGods.ToArray();
        foreach (var slot in m_godSlots)
            slot.InitGodList(gods);
    }

    private static void Alert(i18nTextKey message)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.ERROR), GameSingleton.GetText(message));
    }

    /// <summary>From the last to the first; ends when one of them has finished, or nobody can see them any more.</summary>
    private IEnumerator PlayAll(DraftGodSlot.State state, Action<DraftGodSlot, Action> listen)
    {
        bool isFinished = false;
        // Slots that are closed or hidden are left out; if none remains, the wait below ends after
        // one frame.
        var playing = m_godSlots.AsEnumerable().Reverse()
            .Where(s => s.Working && s.CurrentState is not (DraftGodSlot.State.None or DraftGodSlot.State.Closed)).ToList();
        foreach (var slot in playing)
        {
            // The slots share one flag and start in the same frame, so the first to finish ends
            // the wait for all of them.
            listen(slot, () => isFinished = true);
            slot.GotoState(state, immediate: false);
        }
        yield return null;
        while (!isFinished && playing.Exists(s => s != null && s.Working))
            yield return null;
    }

    private void UpdateButtons(int discarded, God currentGod)
    {
        m_godValidationButton.Interactable = currentGod != God.None;
        m_godValidationText.Value = currentGod == God.None ? GameSingleton.GetText(i18nTextKey.DRAFT_GOD_CHOICE_PLAY)
            : GameSingleton.GetText("DRAFT_GOD_CHOICE_PLAY_WITH", i18n.DisplayedText(currentGod));
        // Names the next try: no god yet gives the first, a god with none discarded the second,
        // any later draw the third.
        m_retryText.Value = GameSingleton.GetText(currentGod == God.None ? i18nTextKey.DRAFT_GOD_CHOICE_TRY1
            : discarded == 0 ? i18nTextKey.DRAFT_GOD_CHOICE_TRY2 : i18nTextKey.DRAFT_GOD_CHOICE_TRY3);
        // Usable with 0 or 1 gods discarded, shut with 2, so there are three draws; without a
        // current god it is open.
        SetLever(currentGod == God.None || discarded < MOST_DISCARDED);
    }

    private void SetLever(bool isUsable)
    {
        m_godChoiceButton.Interactable = isUsable;
        foreach (var slot in m_godSlots)
            slot.Interactable = isUsable;
        // Asks the parent, since the object itself is switched off when the stage opens and is
        // opened only below. While the stage is hidden the lever can be usable without sound or
        // effect.
        bool isSeen = isUsable && m_retryObject.Transform.Parent!.SceneObject.ActiveInScene;
        m_armFxInteractable.SceneObject.Active = isSeen;
        if (isSeen)
        {
            OnSlotMachineCharge?.Invoke();
            m_retryObject.Open();
            m_armFxInteractable.Play();
        }
        else
        {
            m_retryObject.Close();
            m_armFxInteractable.Stop();
        }
    }

    private void PayEntrance()
    {
        m_payEntranceZubelFx.Active = true;
        // Keeps the player from paying twice; OnDraftOpenedStateChanged sets the button anew.
        m_payEntranceButton.Interactable = false;
        OnEntranceRequested?.Invoke();
    }

    private void PullLever()
    {
        // Clicks on slots come here too, past the button, so its state is checked again.
        if (!m_godChoiceButton.Interactable)
            return;
        m_godValidationButton.Interactable = false;
        // Shuts lever and slots until the answer arrives and UpdateButtons or Jackpot opens them,
        // so one pull makes one request.
        SetLever(false);
        m_armAnimator.Trigger(DOWN);
        if (m_jackpot)
            Run(Restart());
        else
            OnGodChoiceRequested?.Invoke();
    }

    private IEnumerator Restart()
    {
        OnSlotMachineRetry?.Invoke();
        // One after another from the last, each waiting for the one before, unlike PlayAll, which
        // starts them together.
        foreach (var slot in m_godSlots.AsEnumerable().Reverse())
        {
            bool isClosed = false;
            // Set before the state changes, so that a slot which finishes at once is not missed.
            slot.OnClosedAnimFinished = () => isClosed = true;
            slot.GotoState(DraftGodSlot.State.Closed, immediate: false);
            while (!isClosed && slot.Working)
                yield return null;
        }
        // Cleared before the request, so the next pull draws at once instead of clearing the slots
        // again.
        m_jackpot = false;
        OnGodChoiceRequested?.Invoke();
    }

    private void ValidateGod()
    {
        OnGodValidationRequested?.Invoke();
        // With the god accepted, neither another draw nor a second validation can be asked for
        // until UpdateButtons runs again.
        SetLever(false);
        m_godValidationButton.Interactable = false;
    }
}
