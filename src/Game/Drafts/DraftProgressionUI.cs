/*
 * Builds the screen of a draft run: boxes for past, next and pending fights, the phase strip,
 * tokens, rewards and deck. Initialize wires the buttons, then SetInfos removes the old boxes and
 * draws the state anew; when the last result is unseen, it draws that part as it stood before the
 * fight, and TellLastFight plays the change. Both share m_fightResults, m_nextFight and the two
 * chests, so SetInfos has to come first. The player's choices leave as events, with resigning and
 * all-in confirmed in a popup beforehand. Close takes both popups down.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>The run: its phases, its fights, and what the player has won so far. The last fight is told when he hasn't seen its end yet.</summary>
public sealed partial class DraftProgressionUI : AnimatedMenu
{
    private const int LAST_PHASE = 3;

    private static readonly string[] s_numerals = ["I", "II", "III", "IV"];

    [Authored] private Text m_title;
    [Authored] private DraftPhaseLayout m_phaseLayout;
    [Authored] private RectTransform m_fightsScrollContent;
    [Authored] private Button m_resignButton, m_gainsButton, m_exitButton;

    [Authored] private SceneObject m_rewardsContainer;
    [Authored] private DraftRewardVictorySlot m_rewardVictoriesSlot;
    [Authored] private List<DraftRewardDefeatSlot> m_rewardDefeatSlots;
    [Authored] private RectTransform m_rewardChestDummy;

    /// <summary>From 0 to 4.</summary>
    [Authored] private List<DraftRewardChest> m_rewardChestTemplates;
    [Authored] private Text m_chestText;
    [Authored] private DraftTokenBar m_tokenBar;

    /// <summary>Shows the deck in place of the rewards, and the other way round.</summary>
    [Authored] private Button m_deckButton;
    [Authored] private Text m_deckButtonText;
    [Authored] private Image m_deckButtonPicto;
    [Authored] private Sprite m_deckButtonSpriteDeck, m_deckButtonSpriteChest;
    [Authored] private Text m_deckName;
    [Authored] private DeckWindow m_deckWindow;

    [Authored] private DraftFightResult m_fightResultTemplate;
    [Authored] private DraftNextFight m_nextFightTemplate;
    [Authored] private DraftPendingFight m_pendingFightTemplate;

    private readonly List<DraftPendingFight> m_pendingFights = new(3);

    /// <summary>The newest first.</summary>
    private readonly List<DraftFightResult> m_fightResults = new(12);
    /// <summary>
    /// Null once the draft is over; then there is no next fight to animate or to tell of an
    /// opening.
    /// </summary>
    private DraftNextFight? m_nextFight;

    /// <summary>The chest that the run has reached, and the one before, as long as that is told.</summary>
    private DraftRewardChest? m_currentChest, m_previousChest;
    private Routine m_allInPopupLoadRoutine;
    private DraftAllInPopup? m_allInPopup;
    private PopupInfoUI? m_resignPopup;
    private Routine m_telling;
    private uint m_tokens;

    public event Action? OnPlayRequested;
    public event Action? OnAllInPlayRequested;
    public event Action? OnResignRequested;
    public event Action? OnGainsRequested;
    public event Action? OnExitRequested;

    /// <summary>
    /// Meant for one call per screen: a second would add the handlers again, and a click would be
    /// handled twice.
    /// </summary>
    public void Initialize()
    {
        m_resignButton.SceneObject.Active = m_gainsButton.SceneObject.Active = m_deckButton.SceneObject.Active = false;
        m_resignButton.Click += OnResignButtonClicked;
        m_gainsButton.Click += OnGainsButtonClicked;
        // The state of the rewards container serves as the switch: if it is visible the deck takes
        // its place, otherwise it comes back.
        m_deckButton.Click += () => ShowDeck(m_rewardsContainer.Active);
        m_exitButton.Click += () => OnExitRequested?.Invoke();
        m_phaseLayout.OnPhaseShown += ShowFightsOf;
        ShowDeck(false);
    }

    /// <param name="tokens">Of the run.</param>
    /// <param name="doneFights">The oldest first.</param>
    /// <param name="lastResultSeen">False: <see cref="TellLastFight"/> follows, and all stands as before that fight.</param>
    /// <param name="draftOver">There is no other fight.</param>
    /// <param name="bet">Tokens that the next fight may bring.</param>
    /// <param name="tokenCountPerZubel">What tokens are worth.</param>
    /// <param name="opened">Whether the draft is open now.</param>
    /// <param name="nextOpening">Says when it will be.</param>
    public void SetInfos(uint tokens, IReadOnlyList<FightResult> doneFights, bool lastResultSeen, bool draftOver, uint bet, uint tokenCountPerZubel, bool opened, string nextOpening)
    {
        // The telling animates the boxes that Clear destroys, so it has to end first.
        m_telling.Stop();
        Clear();
        ShowDeck(m_deckWindow.SceneObject.Active); // in the player's language
        m_tokens = tokens;
        int count = doneFights.Count;
        // With three fights to a phase, 3 done fights lead to phase 1, but if the draft ended
        // there it stays at (3 - 1) / 3 = 0. A finished draft without fights gives -1 / 3, which
        // rounds towards zero, so 0 too.
        int phase = (draftOver ? count - 1 : count) / DraftState.FIGHTS_PER_PHASE;
        m_title.Value = $"{GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_TITLE)} {s_numerals[Math.Min(phase, LAST_PHASE)]}";

        if (!draftOver)
        {
            // What is left of the phase behind the next fight: in phase 1 with 4 done, 3 * 1 - 4 +
            // 2 = 1. The 2 is the most that can follow the next fight in a phase of three.
            AddFightsToCome(DraftState.FIGHTS_PER_PHASE * phase - count + 2);
            AddNextFight(bet, isAllInOffered: phase == LAST_PHASE && tokens > 0, opened, nextOpening, isShownLater: !lastResultSeen);
        }
        m_phaseLayout.CurrentPhase = phase;
        // Newest first, as ShowLastFight animates m_fightResults[0] and ShowFightsOf counts from
        // it. An untold fight gets its box here, but its icon on the phase strip is left to
        // AnimateFightResult.
        for (int i = count - 1; i >= 0; i--)
        {
            bool isTold = i == count - 1 && !lastResultSeen;
            AddFightResult(i, doneFights[i], isTold);
            if (!isTold)
                m_phaseLayout.SetFightResult(i, doneFights[i].Win);
        }
        // If the last fight filled its phase, this steps back to it: with 3 done, phase 0 is shown
        // and phase 1 is locked again, for UnlockPhase to open. With 4 done both values are 1 and
        // nothing changes.
        if (!lastResultSeen)
            m_phaseLayout.SetActivatedPhase((count - 1) / DraftState.FIGHTS_PER_PHASE);
        ShowRewards(doneFights, lastResultSeen, draftOver, tokenCountPerZubel);

        m_deckButton.SceneObject.Active = true;
        // The deck would take the place of the rewards while they are animated; ShowLastFight
        // gives the button back at its end.
        m_deckButton.Interactable = lastResultSeen;
        m_resignButton.SceneObject.Active = !draftOver;
        m_gainsButton.SceneObject.Active = draftOver;
        m_resignButton.Interactable = m_gainsButton.Interactable = true;
    }

    public IEnumerator SetGodAndDeckTradingCards(God god, IReadOnlyList<TradingCardId> tradingCardIds)
    {
        m_deckName.Value = i18n.DisplayedText(god);
        // The label is filled first, as the deck takes its name from there. Cards that fail
        // DraftState.IsKnown are left out. ZepMain.DeckConfiguration and its Cards must be loaded
        // by now.
        m_deckWindow.SetDeck(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, god, m_deckName.Value, tradingCardIds.Where(DraftState.IsKnown)));
        while (this != null && m_deckWindow.IsLoadingAssets)
            yield return null;
    }

    /// <summary>Tells how the last fight has ended and what it has brought, one after the other. Nobody waits for it: the player may go on, or leave.</summary>
    public void TellLastFight(IReadOnlyList<FightResult> doneFights, bool draftOver) => m_telling = Run(ShowLastFight(doneFights, draftOver));

    private IEnumerator ShowLastFight(IReadOnlyList<FightResult> doneFights, bool draftOver)
    {
        int count = doneFights.Count;
        if (count == 0 || m_fightResults.Count == 0)
            yield break;
        bool hasWon = doneFights[^1].Win;
        int defeats = doneFights.Count(f => !f.Win);
        // The two differ when the last fight filled its phase and the draft goes on: 6 done gives
        // lastPhase 1 and phase 2, while 7 done gives 2 for both.
        int lastPhase = (count - 1) / DraftState.FIGHTS_PER_PHASE, phase = draftOver ? lastPhase : count / DraftState.FIGHTS_PER_PHASE;
        yield return m_fightResults[0].LaunchAnimation();
        yield return m_phaseLayout.AnimateFightResult(count - 1, hasWon);
        yield return m_tokenBar.LaunchTokenAnim();
        if (phase != lastPhase)
        {
            // Unlocking has to finish first, as ShowPhase ignores a phase that isn't interactable.
            // ShowPhase also scrolls the fights, through OnPhaseShown, and the wait below lasts as
            // long as both movements.
            yield return m_phaseLayout.UnlockPhase(phase);
            m_phaseLayout.ShowPhase(phase);
            yield return Waitable.Seconds(m_phaseLayout.PhaseTransitionDuration);
        }
        if (m_nextFight != null)
            yield return m_nextFight.LaunchAnimation();
        // A defeat is shown in the slot of its number, the second one at index 1. Defeats beyond
        // the slots have none to animate.
        if (hasWon)
            yield return m_rewardVictoriesSlot.LaunchAnimation();
        else if (defeats <= m_rewardDefeatSlots.Count)
            yield return m_rewardDefeatSlots[defeats - 1].LaunchAnimation();
        yield return ChangeChest();
        if (this != null)
            m_deckButton.Interactable = true;
    }

    public void OnDraftOpenedStateChanged(bool opened, string nextOpening)
    {
        if (m_nextFight != null)
            m_nextFight.OnDraftOpenedStateChanged(opened, nextOpening);
    }

    public override void Close()
    {
        OnResignCancel();
        // A popup that is still loading must not open over a closed screen.
        m_allInPopupLoadRoutine.Stop();
        if (m_allInPopup != null)
            OnAllInCancel();
        base.Close();
    }

    private static void DestroyAll<T>(List<T> boxes) where T : Component
    {
        foreach (var box in boxes)
            box.SceneObject.Destroy();
        boxes.Clear();
    }

    private static T Add<T>(T template, Transform under) where T : Component
    {
        var made = template.Copy(under);
        made.SceneObject.Active = true;
        return made;
    }

    private void Clear()
    {
        DestroyAll(m_pendingFights);
        DestroyAll(m_fightResults);
        foreach (var old in new Component?[] { m_nextFight, m_currentChest, m_previousChest })
        {
            if (old != null)
                old.SceneObject.Destroy();
        }
        // The fields are emptied too, since ShowLastFight and ChangeChest go by null to tell what
        // there is to animate.
        m_nextFight = null;
        m_currentChest = m_previousChest = null;
    }

    /// <summary>Those behind the next one, the last of the phase first.</summary>
    private void AddFightsToCome(int count)
    {
        for (int i = 0; i < count; i++)
        {
            var box = Add(m_pendingFightTemplate, m_fightsScrollContent);
            // Numbered down from the end of the phase: two boxes get 3 and 2, which leaves 1 to
            // the next fight.
            box.SetInfos(DraftState.FIGHTS_PER_PHASE - i);
            m_pendingFights.Add(box);
        }
    }

    private void AddNextFight(uint bet, bool isAllInOffered, bool opened, string nextOpening, bool isShownLater)
    {
        var box = m_nextFight = Add(m_nextFightTemplate, m_fightsScrollContent);
        // Needs AddFightsToCome to have run: with one fight pending, the number is 3 - 1 = 2.
        box.SetInfos(DraftState.FIGHTS_PER_PHASE - m_pendingFights.Count, bet, isAllInOffered, opened, nextOpening);
        if (isShownLater)
            box.PrepareForAnimation();
        box.OnPlayRequested += () => OnPlayRequested?.Invoke();
        box.OnAllInPlayRequested += OnAllInButtonClicked;
        box.OnAllInMouseOver += () => m_tokenBar.ShowAllIn(true);
        box.OnAllInMouseOut += () => m_tokenBar.ShowAllIn(false);
        m_tokenBar.ShowAllIn(false);
    }

    private void AddFightResult(int index, FightResult fight, bool isToldLater)
    {
        var box = Add(m_fightResultTemplate, m_fightsScrollContent);
        box.SetResult(index % DraftState.FIGHTS_PER_PHASE + 1, fight);
        if (isToldLater)
            box.PrepareForAnimation();
        m_fightResults.Add(box);
    }

    private void ShowRewards(IReadOnlyList<FightResult> fights, bool lastResultSeen, bool draftOver, uint tokenCountPerZubel)
    {
        int victories = fights.Count(f => f.Win), defeats = fights.Count - victories;
        int chest = DraftState.GetRewardPhase(fights.Count, victories);
        m_rewardVictoriesSlot.SetInfo(victories);
        for (int i = 0; i < m_rewardDefeatSlots.Count; i++)
            m_rewardDefeatSlots[i].SetInfo(i < defeats);
        m_currentChest = MakeChest(chest);
        // A finished draft has a text of its own. Otherwise the chest for the victories alone is
        // compared with the one for fights and victories: if it is higher, the text is the SOON
        // one, else the one with the chest's number.
        m_chestText.Value = GameSingleton.GetText(draftOver ? "DRAFT_CHEST_YOURS" : DraftState.GetRewardPhase(victories) > chest ? "DRAFT_CHEST_SOON" : $"DRAFT_CHEST_{chest}");
        if (lastResultSeen)
        {
            m_tokenBar.SetInfo(m_tokens, tokenCountPerZubel);
            return;
        }
        // An unseen result needs at least one fight, as the list is read from its end here.
        var last = fights[^1];
        // The bar gets the count from before the fight along with the present one: 50 tokens after
        // a change of 20 are prepared as 30 and 50. The earlier count isn't let below 0.
        m_tokenBar.PrepareInfo((uint)Math.Max(0, m_tokens - last.TokensModification), m_tokens, tokenCountPerZubel);
        if (last.Win)
            m_rewardVictoriesSlot.PrepareForAnimation();
        else if (defeats <= m_rewardDefeatSlots.Count)
            m_rewardDefeatSlots[defeats - 1].PrepareForAnimation();
        // The same reckoning without the last fight; a defeat leaves the victories as they are. If
        // both give the same chest, m_previousChest stays null and ChangeChest ends at once.
        int previous = DraftState.GetRewardPhase(fights.Count - 1, last.Win ? victories - 1 : victories);
        if (previous == chest)
            return;
        m_previousChest = MakeChest(previous);
        m_currentChest.SceneObject.Active = false;
    }

    private DraftRewardChest MakeChest(int phase)
    {
        var chest = Add(m_rewardChestTemplates[Math.Min(phase, m_rewardChestTemplates.Count - 1)], m_rewardChestDummy);
        ((RectTransform)chest.Transform).AnchoredPosition = default;
        return chest;
    }

    private IEnumerator ChangeChest()
    {
        if (m_previousChest == null || m_currentChest == null)
            yield break;
        m_currentChest.SceneObject.Active = true;
        m_previousChest.Run(m_previousChest.LaunchCloseAnim());
        m_currentChest.Run(m_currentChest.LaunchShowAnim());
        // Both animations run side by side, and the wait is for the old chest. It also ends if
        // that chest is destroyed meanwhile, as Clear may do.
        while (m_previousChest != null && m_previousChest.CurrentState == DraftRewardChest.State.Closing && m_previousChest.Working)
            yield return null;
        if (m_previousChest != null)
            m_previousChest.SceneObject.Active = false;
    }

    /// <summary>Scrolls to the fights of a phase; those to come stand above all others.</summary>
    private void ShowFightsOf(int phase)
    {
        var view = m_fightsScrollContent.SceneObject.Above<ScrollView>();
        if (view == null)
            return;
        // The place of the phase's last fight in the newest-first list: with 7 results, phase 1
        // gives 7 - 6 = 1, the sixth fight. Below 0 the phase isn't complete yet, and the list
        // goes to its top.
        int last = m_fightResults.Count - (phase + 1) * DraftState.FIGHTS_PER_PHASE;
        float room = m_fightsScrollContent.Rect.Height - ((RectTransform)view.Transform).Rect.Height;
        float top = last < 0 ? 0 : -((RectTransform)m_fightResults[last].Transform).AnchoredPosition.Y - m_fightResults[last].Height / 2;
        Tween.CancelAll(m_fightsScrollContent.SceneObject);
        // The target is kept within what can be scrolled. Content shorter than the view makes room
        // negative, and the target is then 0.
        Tween.Value(m_fightsScrollContent.SceneObject, m_fightsScrollContent.AnchoredPosition.Y, Math.Clamp(top, 0, Math.Max(0, room)), m_phaseLayout.PhaseTransitionDuration,
            y => m_fightsScrollContent.AnchoredPosition = m_fightsScrollContent.AnchoredPosition with { Y = y });
    }

    private void ShowDeck(bool shown)
    {
        m_rewardsContainer.Active = !shown;
        m_deckWindow.SceneObject.Active = shown;
        m_deckButtonPicto.Sprite = shown ? m_deckButtonSpriteChest : m_deckButtonSpriteDeck;
        m_deckButtonText.Value = GameSingleton.GetText(shown ? "DRAFT_PROGRESSION_CHEST" : "DRAFT_PROGRESSION_DECK");
    }

    private void OnAllInButtonClicked()
    {
        if (m_allInPopup == null && !m_allInPopupLoadRoutine.Running)
            m_allInPopupLoadRoutine = Run(ShowAllInPopup());
    }

    private IEnumerator ShowAllInPopup()
    {
        yield return UICreator.Instance.CreateUIAsync<DraftAllInPopup>(UIMenu.Draft_AllInPopupUI, CanvasLevel.OwnCanvas);
        yield return null;
        // It couldn't be loaded, or was the last one, which has just closed.
        var popup = UICreator.Instance.GetUI<DraftAllInPopup>(UIMenu.Draft_AllInPopupUI);
        if (popup == null)
        {
            OnAllInCancel();
            yield break;
        }
        popup.SetInfo(m_tokens);
        popup.SetOnYesAction(OnAllInConfirmation).SetOnNoAction(OnAllInCancel);
        // Goes by the local variable, since CloseAllInPopup empties m_allInPopup before the popup
        // has finished closing.
        popup.OnCloseComplete += () => UICreator.Instance.UnloadUI(popup);
        popup.Open();
        m_allInPopup = popup;
    }

    private void OnAllInConfirmation()
    {
        // The first answer empties the field, so a second one can't request the fight again.
        if (m_allInPopup == null)
            return;
        CloseAllInPopup();
        OnAllInPlayRequested?.Invoke();
    }

    private void OnAllInCancel()
    {
        if (m_nextFight != null)
            m_nextFight.NotifyAllInPlayRequestCancelled();
        CloseAllInPopup();
    }

    private void CloseAllInPopup()
    {
        var popup = m_allInPopup;
        // Emptied before Close, so that whatever Close sets off finds no popup here.
        m_allInPopup = null;
        if (popup != null)
            popup.Close();
    }

    private void OnResignButtonClicked()
    {
        if (m_resignPopup != null || !GameSingleton.HasInstance)
            return;
        m_resignPopup = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_RESIGN_CONFIRMATION_TITLE),
            GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_RESIGN_CONFIRMATION_MESSAGE), "",
            GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_RESIGN), GameSingleton.GetText(i18nTextKey.CANCEL))
            .SetOnYesAction(OnResignConfirmation).SetOnNoAction(OnResignCancel);
        m_resignPopup.OnCloseComplete += () => m_resignPopup = null;
    }

    private void OnResignConfirmation()
    {
        // Both stay off until the next SetInfos, so that neither request goes out twice, nor one
        // after the other.
        m_gainsButton.Interactable = m_resignButton.Interactable = false;
        OnResignCancel();
        OnResignRequested?.Invoke();
    }

    private void OnResignCancel()
    {
        var popup = m_resignPopup;
        m_resignPopup = null;
        if (popup != null)
            popup.Close();
    }

    private void OnGainsButtonClicked()
    {
        m_gainsButton.Interactable = m_resignButton.Interactable = false;
        OnGainsRequested?.Invoke();
    }
}
