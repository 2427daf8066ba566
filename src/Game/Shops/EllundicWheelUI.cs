using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Shops;

/// <summary>The reward wheel. The server has drawn the prize when the wheel begins to turn; it only lands where such a prize is.</summary>
public sealed partial class EllundicWheelUI : AnimatedMenu
{
    /// <summary>Seconds in which the player notices that the wheel has gone by itself.</summary>
    private const double LEAVING = 1;

    private const int SLOTS = 12, ROUNDS = 5;
    private const float SLOT = 360f / SLOTS, TURNING = 4.4f, PRIZE = 1.3f, SWELL = 1.15f;

    private static readonly int[] s_zubels = [0, 2, 6, 8], s_fragments = [1, 5, 7, 10];

    private static readonly Dictionary<BoosterType, int[]> s_boosters = new()
    {
        [BoosterType.GOLD] = [11], [BoosterType.SILVER] = [3], [BoosterType.BRONZE] = [4, 9],
    };

    [Authored] private Button m_backButtonMobile;
    [Authored] private Button m_background;
    [Authored] private Button m_playButton;
    [Authored] private Button m_tokenButton;

    /// <summary>Takes the place of the button that turns when there is nothing to turn for, and says so.</summary>
    [Authored] private Button m_emptyButton;
    [Authored] private Counter m_tokenCounter;
    [Authored] private RectTransform m_wheel;

    /// <summary>What was won, and how that is called. Before that there is a text about the wheel.</summary>
    [Authored] private Image m_prize;
    [Authored] private SceneObject m_shade;
    [Authored] private Text m_text, m_won;
    [Authored] private Sprite m_zubelSprite, m_fragmentSprite;

    private Reward? m_reward;
    private RewardDisplayHelper? m_rewardDisplay;
    private Routine m_timeout, m_turning;
    private bool m_isRewarding;

    /// <summary>What the player had before the turn that the server was asked for.</summary>
    private Belongings? m_before;

    [Authored] public event Action? TokenStartMoveSound;
    [Authored] public event Action? TokenUnavailableSound;
    [Authored] public event Action? TokenInsertSound;
    [Authored] public event Action? WheelTickSound;
    [Authored] public event Action? WheelTwistEndSound;

    public event Action? OnEllundicWheelRun;
    public event Action? OnRewardClosed;

    /// <summary>A turn goes on.</summary>
    public bool Freezed
    {
        get => !m_playButton.Interactable;
        set
        {
            FreezePurse(value);
            foreach (var button in new[] { m_playButton, m_tokenButton, m_emptyButton, m_backButtonMobile, m_background })
                button.Interactable = !value;
            ShowWhatIsLeft();
        }
    }

    private static bool HasTokens => ZepMain.PlayerProfile!.WheelTokens > 0;

    public void OnTokenCountUpdated()
    {
        m_tokenCounter.SetValue((int)ZepMain.PlayerProfile!.WheelTokens);
        ShowWhatIsLeft();
    }

    public void Play()
    {
        if (Freezed)
            return;
        Freezed = true;
        TokenStartMoveSound?.Invoke();
        m_before = new(ZepMain.PlayerProfile!);
        m_timeout = Run(Patience.Wait(() => GiveUp(GameSingleton.GetText("UI_SHOP_UNCERTAIN"))));
        OnEllundicWheelRun?.Invoke();
    }

    public void Run(Reward reward)
    {
        m_timeout.Stop();
        Freezed = true;
        m_reward = reward;
        m_turning.Stop();
        m_turning = Run(Turn());
    }

    public void DisplayNotEnoughToken()
    {
        m_timeout.Stop();
        TokenUnavailableSound?.Invoke();
        var token = m_tokenButton.Transform;
        Tween.CancelAll(token.SceneObject);
        token.LocalEuler = default;
        Tween.Value(token.SceneObject, 0, 1, 0.5f, t => token.LocalEuler = new(0, 0, MathF.Sin(t * 6 * MathF.PI) * 3 * (1 - t)));
        m_text.Transform.LocalScale = new(SWELL);
        Tween.Scale(m_text.Transform, Vector3.One, 0.6f, new() { Ease = Ease.OutBack });
        Freezed = false;
    }

    /// <summary>Two hints for who has never turned it.</summary>
    public void Tutorial()
    {
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_ELLUNDIC_WHEEL_1), (RectTransform)m_playButton.Transform, new(0.5f, 0), displayParams: new(SortingOrder: 2100));
        m_playButton.Click += Tutorial2;
        m_tokenButton.Click += Tutorial2;
    }

    /// <summary>A slot where such a prize is; each of them is as likely.</summary>
    public static int GetIndexForReward(Reward reward)
    {
        if (reward.Zubels != null)
            return s_zubels.PickRandom();
        var booster = reward.BoosterUUID.Count == 0 ? null : GameSingleton.Instance.GetBooster(reward.BoosterUUID[0]);
        if (booster != null && s_boosters.TryGetValue(booster.Type, out int[]? slots))
            return slots.PickRandom();
        return reward.Fragments != null ? s_fragments.PickRandom() : throw new ArgumentException("reward not handled", nameof(reward));
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_playButton.Click += Play;
        m_tokenButton.Click += Play;
        m_emptyButton.Click += Play;
        m_backButtonMobile.Click += Close;
        m_background.Click += Close;
        OnClose += CleanTutorial;
        OnClose += EndTurn;
        // Below the wheel nobody could take a reward, for which the prize would wait.
        var rewards = ZepMain.QuestManagerUI;
        OnOpen += () => rewards.Freezed = true;
        OnClose += () => rewards.Freezed = false;
        OnRewardClosed += () =>
        {
            if (!ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.EllundicWheel) || ZepMain.PlayerProfile.WheelTokens > 0)
                return;
            Pointers.SkipEcho(LEAVING); // whoever goes on pressing means the wheel
            Close();
        };
    }

    protected override void WhenStarted()
    {
        ShowPrize(false);
        ZepMain.FollowPlayer(this, player =>
        {
            player.OnWheelTokensUpdate += OnTokens;
            OnTokenCountUpdated();
            if (m_timeout.Running)
                FindOut(player);
        }, player => player.OnWheelTokensUpdate -= OnTokens);
    }

    protected override void EachFrame()
    {
        if (m_isRewarding && Transform.Index > 0)
            Transform.Index = 0; // the prize's own window lies above, and the purse that it fills
    }

    private static void FreezePurse(bool value)
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.CurrencyCount.Freeze = value;
    }

    /// <summary>Who leaves while the wheel turns sees at once what he has won.</summary>
    private void EndTurn()
    {
        m_timeout.Stop();
        if (m_isRewarding)
            return;
        FreezePurse(false);
        if (!m_turning.Running)
            return;
        m_turning.Stop();
        DisplayRewards();
    }

    private void OnTokens(uint now, uint before, bool fromReward) => OnTokenCountUpdated();

    /// <summary>The answer went with the link, but not the prize.</summary>
    private void FindOut(PlayerProfile player)
    {
        if (player.WheelTokens >= m_before!.WheelTokens)
            GiveUp(GameSingleton.GetText(i18nTextKey.ELLUNDIC_WHEEL_ERROR_TIMEOUT));
        else if (m_before.FindPrize(player) is { } prize)
            Run(prize);
        else
            GiveUp(GameSingleton.GetText("UI_SHOP_UNCERTAIN"));
    }

    private void GiveUp(string message)
    {
        m_timeout.Stop();
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.ELLUNDIC_WHEEL_TITLE), message);
        Freezed = false;
    }

    private IEnumerator Turn()
    {
        ShowPrize(false);
        TokenInsertSound?.Invoke();
        float from = m_wheel.LocalEuler.Z, to = AngleOf(m_reward!) - ROUNDS * 360;
        if (to > from - ROUNDS * 360)
            to -= 360;
        int passed = 0;
        int turning = Tween.Value(m_wheel.SceneObject, 0, 1, TURNING, t =>
        {
            m_wheel.LocalEuler = new(0, 0, from + (to - from) * t);
            int pegs = (int)((from - to) * t / SLOT);
            if (pegs > passed)
                WheelTickSound?.Invoke();
            passed = pegs;
        }, new() { Ease = Ease.OutCubic });
        while (Tween.Running(turning))
            yield return null;
        WheelTwistEndSound?.Invoke();
        ShowPrize(true);
        yield return Waitable.Seconds(PRIZE);
        DisplayRewards();
    }

    /// <summary>What has no slot doesn't stop the game: the prize is the player's all the same.</summary>
    private static float AngleOf(Reward reward)
    {
        try
        {
            return GetIndexForReward(reward) * SLOT;
        }
        catch (ArgumentException e)
        {
            EngineLog.Error($"[EllundicWheelUI] {e.Message}");
            return 0;
        }
    }

    /// <summary>Who has no token reads where to get one. The last one turns the wheel to the end.</summary>
    private void ShowWhatIsLeft()
    {
        bool turns = HasTokens || Freezed;
        m_playButton.SceneObject.Active = turns;
        m_emptyButton.SceneObject.Active = !turns;
        m_text.Value = GameSingleton.GetText(turns ? "UI_WHEEL_TEXT" : "UI_WHEEL_NO_TOKENS");
    }

    private void ShowPrize(bool shown)
    {
        m_prize.SceneObject.Active = m_shade.Active = m_won.SceneObject.Active = shown;
        m_text.SceneObject.Active = !shown;
        if (!shown)
            return;
        var booster = m_reward!.BoosterUUID.Count == 0 ? null : GameSingleton.Instance.GetBooster(m_reward.BoosterUUID[0]);
        (m_prize.Sprite, m_won.Value) = m_reward.Zubels != null ? (m_zubelSprite, GameSingleton.GetText(i18nTextKey.REWARD_ZUBEL_TEXT, m_reward.Zubels))
            : booster != null ? (booster.GetQuestRewardSprite(), GameSingleton.GetText(i18nTextKey.REWARD_BOOSTER_TEXT, m_reward.BoosterUUID.Count, i18n.DisplayedName(booster.Id)))
            : (m_fragmentSprite, GameSingleton.GetText(i18nTextKey.REWARD_FRAGMENT_TEXT, m_reward.Fragments ?? 0));
        m_prize.Transform.LocalScale = new(0.4f);
        Tween.Scale(m_prize.Transform, Vector3.One, 0.4f, new() { Ease = Ease.OutBack });
    }

    /// <summary>The reward's window goes on without this one.</summary>
    private void DisplayRewards()
    {
        m_isRewarding = true;
        FreezePurse(true);
        (m_rewardDisplay ??= new()).Execute(EndOfGamesHelper.CreateEndOfGameGains(m_reward!), () =>
        {
            FreezePurse(false);
            if (this == null)
                return;
            m_isRewarding = Freezed = false;
            Transform.Index = int.MaxValue;
            ShowPrize(false);
            OnRewardClosed?.Invoke();
        }, CanvasLevel.Top);
    }

    private void Tutorial2()
    {
        CleanTutorial();
        OnRewardClosed += Tutorial3;
    }

    /// <summary>Where more tokens come from, once there is none left.</summary>
    private void Tutorial3()
    {
        if (ZepMain.PlayerProfile!.WheelTokens > 0)
            return;
        OnRewardClosed -= Tutorial3;
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_ELLUNDIC_WHEEL_2), (RectTransform)Transform, new(0.5f), withBlocker: true,
            onClose: static () => TutoHelper.UnlockTutoBlock(TutorialBlock.EllundicWheel), displayParams: new(SortingOrder: 2100), free: [m_backButtonMobile]);
    }

    private void CleanTutorial()
    {
        m_playButton.Click -= Tutorial2;
        m_tokenButton.Click -= Tutorial2;
        OnRewardClosed -= Tutorial3;
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: true);
    }
}
