/*
 * Plays the end of a dungeon fight: relics are ticked or crossed, chests drop, and each click
 * reveals a gain. SetInfo has to run to its end first, since it builds the chests and counts that
 * ShowReward turns into a timetable. Most delays are tweens owned by the menu's SceneObject, so
 * one Tween.CancelAll on it drops them together, while the hint hand owns its own. A click goes
 * from the chest's button to OnChestClick and Explode, and the chest's animation then reports back
 * to open the reward. If that reward is a card of the selected room, the card feedback shows the
 * room's cards and counts the new one up.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.GamesPublicProtocol.DungeonRewardsEvent.Types;

namespace Corvane.ZEP.Dungeons;

/// <summary>What a fight in a room has brought: the relics are counted, then the player opens his chests one by one.</summary>
public sealed partial class DungeonRewardUI : AnimatedMenu
{
    private const float FADE = 0.2f, UNTIL_HINT = 3;

    [Authored] private Button m_continueButton;
    [Authored] private DungeonBackground m_background;

    /// <summary>One for each relic; the first is the model of what is missing.</summary>
    [Authored] private List<DungeonRewardOvrin> m_ovrinReward = [];
    [Authored] private Text m_titleText, m_ovrinCountText;
    [Authored] private DungeonRewardCardFeedback m_cardFeedback;
    [Authored] private DungeonRewardChest m_chestTemplateGold, m_chestTemplateSilver;
    [Authored] private RewardsAssets m_rewardsAssets;

    /// <summary>Shows whoever waits what to press.</summary>
    [Authored] private RectTransform m_hand;
    [Authored] private CanvasGroup m_continueCanvasGroup, m_descriptionCanvasGroup;
    [Authored] private float m_ovrinRevealDelay = 0.2f, m_ovrinRevealStep = 0.1f, m_chestRevealDelay = 0.2f, m_chestRevealStep = 0.1f;
    [Authored] private float m_openCardFeedbackDelay = 2, m_closeCardFeedbackDelay = 2;

    private readonly List<DungeonRewardChest> m_chestReward = [];
    /// <summary>
    /// m_openedChestCount counts clicks on chests; Continue appears when it reaches the number of
    /// chests.
    /// </summary>
    private int m_openedChestCount, m_ovrinLeft, m_ovrinMax;

    [Authored] public event Action? OnOvrinTick1Sound;
    [Authored] public event Action? OnOvrinTick2Sound;
    [Authored] public event Action? OnOvrinTick3Sound;
    [Authored] public event Action? OnOvrinTick4Sound;
    [Authored] public event Action? OnOvrinTick5Sound;
    [Authored] public event Action? OnOvrinCrossSound;
    [Authored] public event Action? OnOvrinAppearSound;

    public event Action? OnContinueClick;

    /// <summary>Runs until the screen can be opened.</summary>
    /// <param name="message">What the server has given.</param>
    /// <param name="ovrinMax">How many relics the player had.</param>
    public IEnumerator SetInfo(DungeonRewardsEvent message, int ovrinMax)
    {
        yield return this.HoldArchive(RewardsUIBuilder.RewardBundle);
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        if (DungeonState.DungeonStateModel.SelectedDungeon is var dungeon && dungeon != null)
        {
            yield return this.HoldArchive(AssetBundleUtility.GetDungeonBundleName(dungeon.Name));
            m_background.Show(dungeon);
        }
        // Tweens from an earlier showing go first, as they may still refer to chests that are
        // destroyed below. The clamp then keeps the relics left between 0 and ovrinMax: 5 relics
        // with 2 destroyed leave 3, and 5 with 7 destroyed leave 0. ovrinMax mustn't be negative,
        // or Math.Clamp throws.
        Tween.CancelAll(SceneObject);
        (m_ovrinMax, m_ovrinLeft, m_openedChestCount) = (ovrinMax, Math.Clamp(ovrinMax - message.OwnOvrinDestroyed, 0, ovrinMax), 0);
        m_titleText.Value = GameSingleton.GetText(message.Victory ? i18nTextKey.DUNGEON_REWARDS_TITLE_VICTORY : i18nTextKey.DUNGEON_REWARDS_TITLE_DEFEAT);
        m_ovrinCountText.Value = message.Victory
            ? GameSingleton.GetText(i18nTextKey.DUNGEON_REWARDS_OVRIN_COUNT_VICTORY, m_ovrinLeft, message.Chests.Count)
            : GameSingleton.GetText(i18nTextKey.DUNGEON_REWARDS_OVRIN_COUNT_DEFEAT);
        // Without chests no click would ever bring the button, so it is there at once; otherwise
        // the description stands in its place.
        ShowContinue(message.Chests.Count == 0 ? 1 : 0);
        // The list grows to the highest count asked for and isn't cut back; the next loop hides
        // the surplus. Its first entry must be set in the scene, since it is what gets copied.
        while (m_ovrinReward.Count < ovrinMax)
            m_ovrinReward.Add(m_ovrinReward[0].Copy(m_ovrinReward[0].Transform.Parent));
        for (int i = 0; i < m_ovrinReward.Count; i++)
            m_ovrinReward[i].SceneObject.Active = i < ovrinMax;
        foreach (var chest in m_chestReward)
            chest.SceneObject.Destroy();
        m_chestReward.Clear();
        // Each chest is waited for before the next one starts, so m_chestReward keeps the
        // message's order, which is also the order of the drops.
        foreach (var told in message.Chests)
            yield return Add(told);
    }

    public override void Open()
    {
        base.Open();
        ShortcutManager.ListenForAnswer(OnShortcut, listens: true);
    }

    public override void Close()
    {
        base.Close();
        // This must name the same method as in Open, so that the closed screen stops answering
        // shortcuts.
        ShortcutManager.ListenForAnswer(OnShortcut, listens: false);
        foreach (var chest in m_chestReward)
            chest.Hide();
    }

    /// <summary>The screen is there: the relics are counted, and the chests drop.</summary>
    [Callable]
    public void ShowReward()
    {
        // In any other state nothing is scheduled, so a late call can't start the count on a
        // screen that is already open or closing.
        if (CurrentState != State.OPENING)
            return;
        foreach (var relic in m_ovrinReward.Take(m_ovrinMax))
            relic.PlayShowAnim();
        OnOvrinAppearSound?.Invoke();
        // The array takes the handlers as they are now; one that is added during the count isn't
        // heard.
        Action?[] ticks = [OnOvrinTick1Sound, OnOvrinTick2Sound, OnOvrinTick3Sound, OnOvrinTick4Sound, OnOvrinTick5Sound];
        for (int i = 0; i < m_ovrinMax; i++)
        {
            // The relics left come first and the lost ones after them. With 7 relics and 6 left,
            // indexes 0 to 4 get tick sounds 1 to 5, index 5 repeats the fifth, and index 6 gets
            // the cross.
            var (relic, isLeft, sound) = (m_ovrinReward[i], i < m_ovrinLeft, i < m_ovrinLeft ? ticks[Math.Min(i, ticks.Length - 1)] : OnOvrinCrossSound);
            Tween.Call(SceneObject, m_ovrinRevealDelay + i * m_ovrinRevealStep, () =>
            {
                sound?.Invoke();
                if (isLeft)
                    relic.PlayTickAnim();
                else
                    relic.PlayCrossAnim();
            });
        }
        // The moment of the first drop: the last relic's turn plus a pause. With the default
        // delays, 5 relics give 0.2 + 4 * 0.1 + 0.2 = 0.8 seconds. Math.Max keeps a count of zero
        // from taking a step off the time.
        float counted = m_ovrinRevealDelay + Math.Max(0, m_ovrinMax - 1) * m_ovrinRevealStep + m_chestRevealDelay;
        for (int i = 0; i < m_chestReward.Count; i++)
            Tween.Call(SceneObject, counted + i * m_chestRevealStep, m_chestReward[i].Show);
        // Due at the same time as the last drop, so no chest can be clicked while others are still
        // to come. After a start at 0.8, three chests drop at 0.8, 0.9 and 1.0, and all can be
        // clicked from 1.0.
        Tween.Call(SceneObject, counted + Math.Max(0, m_chestReward.Count - 1) * m_chestRevealStep, () =>
        {
            foreach (var chest in m_chestReward)
                chest.Interactable = true;
            PointLater();
        });
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        // The templates stay inactive and serve for copying; Add activates each copy itself.
        m_chestTemplateGold.SceneObject.Active = m_chestTemplateSilver.SceneObject.Active = m_cardFeedback.SceneObject.Active = false;
        m_hand.SceneObject.Active = false;
        m_continueButton.Click += Continue;
    }

    private bool OnShortcut(Shortcut shortcut)
    {
        // The button's object is active from the first visible step of its fade, so a shortcut
        // works from then on. Before that the shortcut does nothing, though the answer is still
        // true.
        if (m_continueCanvasGroup.SceneObject.Active)
            Continue();
        return true;
    }

    /// <summary>Who is in a hurry needn't see the last card join the others.</summary>
    private void Continue()
    {
        // Cancelling comes before the event, so that a card feedback still waiting to open or
        // close doesn't start after the listener has moved on.
        Tween.CancelAll(SceneObject);
        OnContinueClick?.Invoke();
    }

    private IEnumerator Add(Chest told)
    {
        var builder = new RewardsUIBuilder();
        yield return builder.InitAndSetupRewards(told.Reward ?? new(), m_rewardsAssets);
        // A wrong number is logged, but the chest is made all the same: of three rewards the first
        // is kept and two are destroyed, and with none the chest gets null.
        if (builder.Rewards.Count != 1)
            EngineLog.Error($"[DungeonRewardUI] wrong reward number : {builder.Rewards.Count} should be one");
        foreach (var surplus in builder.Rewards.Skip(1))
            surplus.SceneObject.Destroy();
        // Any type other than Gold gets the silver chest.
        var template = told.ChestType == ChestType.Gold ? m_chestTemplateGold : m_chestTemplateSilver;
        var chest = template.Copy(template.Transform.Parent);
        chest.SetInfo(builder.Rewards.FirstOrDefault());
        chest.SceneObject.Active = true;
        // Clicks stay off until ShowReward has let the last chest drop.
        chest.Interactable = false;
        chest.OnClick += OnChestClick;
        chest.OnRewardRevealed += OnRewardRevealed;
        m_chestReward.Add(chest);
    }

    private void OnChestClick(DungeonRewardChest chest)
    {
        // Once the last chest has been opened, a further click must not move the count past the
        // total, where the comparison below would no longer match.
        if (m_openedChestCount == m_chestReward.Count)
            return;
        // Turning the button off keeps one chest from being counted twice.
        chest.Interactable = false;
        chest.Explode();
        PointLater();
        // The last chest starts the fade, which calls ShowContinue with values from 0 to 1 over
        // FADE seconds.
        if (++m_openedChestCount == m_chestReward.Count)
            Tween.Value(SceneObject, 0, 1, FADE, ShowContinue);
    }

    /// <summary>
    /// Starts the wait for the hint over again, so the hand comes after UNTIL_HINT seconds without
    /// a chest being clicked. The tween belongs to the hand's object, which lets it be cancelled
    /// here without losing the fade or a card feedback on the menu's own object.
    /// </summary>
    private void PointLater()
    {
        Tween.CancelAll(m_hand.SceneObject);
        m_hand.SceneObject.Active = false;
        Tween.Call(m_hand.SceneObject, UNTIL_HINT, () =>
        {
            // The chest is looked for when the hint is due, not when it is scheduled, so one
            // opened meanwhile isn't pointed at. With none closed the hand stays hidden.
            if (m_chestReward.Find(c => c.IsClosed) is var next && next == null)
                return;
            // Just X is taken from the chest; the hand keeps its own height.
            m_hand.Position = m_hand.Position with { X = next.Transform.Position.X };
            m_hand.SceneObject.Active = true;
        });
    }

    /// <summary>
    /// Crossfades the description into the button: a share of 0.25 gives the button alpha 0.25 and
    /// the description 0.75, with both active. At 0 or 1 the invisible one is switched off, and
    /// OnShortcut relies on that to know whether it may continue.
    /// </summary>
    private void ShowContinue(float share)
    {
        (m_continueCanvasGroup.Alpha, m_descriptionCanvasGroup.Alpha) = (share, 1 - share);
        m_continueCanvasGroup.SceneObject.Active = share > 0;
        m_descriptionCanvasGroup.SceneObject.Active = share < 1;
    }

    /// <summary>A card of the room joins the others.</summary>
    private void OnRewardRevealed(DungeonRewardChest chest)
    {
        // The profile's count is taken to include the new card already. With a maximum of 3, a
        // third copy is shown, while a fourth is a surplus and brings no feedback.
        if (!chest.Reward.Is(out CardRewardUI? panel) || ZepMain.PlayerProfile is not { DungeonStateModel: { } model } player
            || model.GetSelectedRoom()?.Data is not { } room || !room.TradingCards.Contains(panel.TradingCradId)
            || player.GetCardCount(panel.TradingCradId) > DungeonStateModel.GetMaxCardCountFor(panel.TradingCradId))
            return;
        m_cardFeedback.SetInfo(room, panel.TradingCradId);
        // The handler takes itself off when it runs, so that a later opening doesn't schedule its
        // closing twice. The wait before closing starts when the opening is complete, not when it
        // begins.
        m_cardFeedback.OnOpenComplete += CloseLater;
        Tween.Call(SceneObject, m_openCardFeedbackDelay, m_cardFeedback.Open);

        void CloseLater()
        {
            m_cardFeedback.OnOpenComplete -= CloseLater;
            Tween.Call(SceneObject, m_closeCardFeedbackDelay, m_cardFeedback.Close);
        }
    }
}

/// <summary>A relic of the player's: it still stands, or it doesn't.</summary>
public sealed partial class DungeonRewardOvrin : Component
{
    [Authored] private Animator m_animator;

    /// <summary>
    /// The three names must match states in the animator's controller.
    /// </summary>
    public void PlayShowAnim() => m_animator.Play("Show");
    public void PlayTickAnim() => m_animator.Play("Tick");
    public void PlayCrossAnim() => m_animator.Play("Cross");
}

/// <summary>What is seen when a chest comes and when it opens.</summary>
public sealed partial class DungeonChestResources : DataAsset
{
    [Authored] public SceneObject? AppearanceFX { get; private set; }
    [Authored] public SceneObject? ExplosionFX { get; private set; }
}

/// <summary>A chest with a gain in it.</summary>
public sealed partial class DungeonRewardChest : Component
{
    [Authored] private Button m_button;
    [Authored] private RectTransform m_fxDummy, m_rewardDummy;
    [Authored] private Animator m_animator;
    [Authored] private DungeonRewardChestAnimCallback m_chestAnimCallback;
    [Authored] private DungeonChestResources m_resources;

    [Authored] public event Action? OnShowSound;
    [Authored] public event Action? OnExplodeSound;

    public event Action<DungeonRewardChest>? OnClick;
    public event Action<DungeonRewardChest>? OnRewardRevealed;

    public bool Shown { get; private set; }

    /// <summary>
    /// Explode sets it to false and SetInfo doesn't restore it, which suits chests that are copied
    /// anew for each showing. The hint hand reads it to find its target.
    /// </summary>
    public bool IsClosed { get; private set; } = true;

    /// <summary>Null when the client doesn't know what is inside.</summary>
    public AbstractRewardUI? Reward { get; private set; }

    public bool Interactable
    {
        set => m_button.Interactable = value;
    }

    public void SetInfo(AbstractRewardUI? reward)
    {
        (Reward, Shown) = (reward, false);
        if (reward == null)
            return;
        // Without keepWorld the reward takes its place relative to the dummy. It stays inactive
        // until the chest's animation asks for it.
        reward.Transform.SetParent(m_rewardDummy, keepWorld: false);
        reward.SceneObject.Active = false;
        reward.Interactable = false;
    }

    public void Show()
    {
        OnShowSound?.Invoke();
        m_animator.Play("Show");
        Shown = true;
        if (m_resources.AppearanceFX != null)
            m_resources.AppearanceFX.Copy(m_fxDummy);
    }

    /// <summary>
    /// Starts the opening but doesn't show the reward; that waits for the animation to call back
    /// through m_chestAnimCallback.
    /// </summary>
    public void Explode()
    {
        IsClosed = false;
        OnExplodeSound?.Invoke();
        m_animator.Trigger("Explode");
        if (m_resources.ExplosionFX != null)
            m_resources.ExplosionFX.Copy(m_fxDummy);
    }

    /// <summary>
    /// Closes the reward alone; the chest itself stays until the screen's next SetInfo destroys it.
    /// </summary>
    public void Hide()
    {
        if (Reward != null)
            Reward.Close();
    }

    protected override void WhenCreated()
    {
        m_button.Click += () => OnClick?.Invoke(this);
        m_chestAnimCallback.OnShowRewardAnimEvent += () =>
        {
            if (Reward != null)
                Reward.Open();
            // Raised for an empty chest too, so a listener has to check Reward.
            OnRewardRevealed?.Invoke(this);
        };
    }
}

/// <summary>Hears from the chest's opening when what is inside is to be seen.</summary>
public sealed partial class DungeonRewardChestAnimCallback : Component
{
    public event Action? OnShowRewardAnimEvent;

    [Callable]
    public void OnShowReward() => OnShowRewardAnimEvent?.Invoke();
}

/// <summary>The cards of the room, which the new one joins.</summary>
public sealed partial class DungeonRewardCardFeedback : CardsMenu
{
    [Authored] private List<DungeonRewardCards> m_dungeonCards = [];

    /// <summary>
    /// The slot that holds the new card, or null when no slot shows it.
    /// </summary>
    private DungeonRewardCards? m_unlockedDungeonCard;
    private CardViewPool? m_cardPool;

    [Authored] public event Action? OnOpenSound;
    [Authored] public event Action? OnCloseSound;

    public void SetInfo(DungeonRoomData room, TradingCardId tradingCardId)
    {
        m_cardPool ??= new("DungeonRewardCardFeedbackPool_cardView");
        // The views of the last room go back to the pool before the slots ask for new ones.
        m_cardPool.ReleaseAllItem();
        m_unlockedDungeonCard = null;
        var cards = DungeonRoomCards.CardsOf(room);
        // The loop below runs over the slots, so surplus cards are left out: with 4 slots and 6
        // cards, the last two aren't shown.
        if (cards.Count > m_dungeonCards.Count)
            EngineLog.Error($"[DungeonRewardCardFeedback] can handle only : {m_dungeonCards.Count} cards");
        for (int i = 0; i < m_dungeonCards.Count; i++)
        {
            var slot = m_dungeonCards[i];
            slot.SceneObject.Active = i < cards.Count;
            if (i >= cards.Count)
                continue;
            int owned = ZepMain.PlayerProfile!.GetCardCount(cards[i].Id);
            if (cards[i].Id == tradingCardId)
            {
                m_unlockedDungeonCard = slot;
                // The new card is already in the profile, so its slot starts one lower and the
                // animation can count up: with 2 owned it shows 1, then 2.
                owned = Math.Max(0, owned - 1);
            }
            slot.SetInfo(cards[i], owned, DungeonStateModel.GetMaxCardCountFor(cards[i].CardData!.Rarity), m_cardPool);
        }
    }

    public override void Close()
    {
        base.Close();
        OnCloseSound?.Invoke();
    }

    [Callable]
    public void UnlockCard()
    {
        if (m_unlockedDungeonCard != null)
            m_unlockedDungeonCard.PlayUnlockAnim();
    }

    protected override void WhenOpening() => OnOpenSound?.Invoke();

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        // The pool exists once SetInfo has run, so a feedback that was never needed has none to
        // destroy.
        m_cardPool?.Destroy();
    }
}

/// <summary>One of them, which may get another copy.</summary>
public sealed partial class DungeonRewardCards : AbstractDungeonCards
{
    [Authored] private RectTransform m_fxUnlockDummy, m_fxTickDummy;
    [Authored] private Animator m_animator;

    /// <summary>
    /// The count stays at its value from before the new copy. The effects show it plus one without
    /// storing that, so IsLast gives the same answer throughout the animation.
    /// </summary>
    private int m_currentCount, m_maxCount;

    [Authored] public event Action? OnIncrementCounterSound;
    [Authored] public event Action? OnUnlockFXSound;

    /// <summary>
    /// Whether the new copy completes the set: with a maximum of 3, a count of 2 gives true and a
    /// count of 1 gives false.
    /// </summary>
    private bool IsLast => m_currentCount + 1 >= m_maxCount;

    public override void SetInfo(TradingCardAsset asset, int nbUnlocked, int nbMax, CardViewPool pool)
    {
        (m_currentCount, m_maxCount) = (nbUnlocked, nbMax);
        base.SetInfo(asset, nbUnlocked, nbMax, pool);
    }

    /// <summary>
    /// IsLast picks the animation here and the effect in IncrementCounterFX, so the two agree.
    /// </summary>
    public void PlayUnlockAnim() => m_animator.Play(IsLast ? "Tick" : "Increment");

    [Callable]
    public void IncrementCounterFX()
    {
        UpdateCardsCount(m_currentCount + 1, m_maxCount);
        var template = IsLast ? Resources.TickFX : Resources.CounterFX;
        if (template != null)
            template.Copy(m_fxTickDummy);
        OnIncrementCounterSound?.Invoke();
    }

    [Callable]
    public void UnlockCardFX()
    {
        if (Resources.UnlockFX != null)
            Resources.UnlockFX.Copy(m_fxUnlockDummy);
        // Shows the count with the new copy in it, the same number that IncrementCounterFX writes.
        ShowOwned(m_currentCount + 1);
        OnUnlockFXSound?.Invoke();
    }
}
