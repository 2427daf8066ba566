using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Tutorials;

/// <summary>Two gods tell what all this is about, a click at a time.</summary>
public sealed partial class TutoIntroUI : AbstractTutoUI
{
    private static readonly (bool IsLeft, i18nTextKey Words, string? Trigger)[] s_speech =
    [
        (true, i18nTextKey.TUTO_INTRO_1, null), (true, i18nTextKey.TUTO_INTRO_2, "PopFemales"), (true, i18nTextKey.TUTO_INTRO_3, "PopMales"),
        (true, i18nTextKey.TUTO_INTRO_4, null), (false, i18nTextKey.TUTO_INTRO_5, "DepopALL"), (true, i18nTextKey.TUTO_INTRO_6, null),
    ];

    [Authored] private Button m_clickZone;
    [Authored] private Text m_subtitleText;
    [Authored] private GodDialogs m_godDialogs;

    private int m_speech;

    [Authored] public event Action? OnIntroSwooshed;
    [Authored] public event Action? OnGodsPopped;
    [Authored] public event Action? OnSubtitleText;

    public override IEnumerator Init(TutorialStep step)
    {
        yield return m_godDialogs.SetInfo(God.Tumbrix, God.Grask, GodDialogType.DEFAULT);
        if (step == TutorialStep.Tuto1)
            OnOpenComplete += NextStep;
    }

    public void NextStep()
    {
        int now = m_speech++;
        if (now == s_speech.Length)
        {
            m_godDialogs.CloseDialogs();
            Close();
        }
        if (now >= s_speech.Length)
            return;
        var (isLeft, words, trigger) = s_speech[now];
        if (isLeft)
            m_godDialogs.LeftGod(words);
        else
            m_godDialogs.RightGod(words);
        if (trigger != null)
            Run(Pop(trigger));
    }

    [Callable] public void OnIntroSwoosh() => OnIntroSwooshed?.Invoke();
    [Callable] public void OnPopGods() => OnGodsPopped?.Invoke();
    [Callable] public void OnSubtitleAppear() => OnSubtitleText?.Invoke();

    protected override void WhenStarted()
    {
        m_clickZone.Click += () =>
        {
            if (CurrentState == State.IDLE)
                NextStep();
        };
        m_subtitleText.Value = GameSingleton.GetText(i18nTextKey.TUTO_INTRO_SUBTITLE);
        OnCloseComplete += TriggerOnClose;
    }

    private IEnumerator Pop(string trigger)
    {
        yield return Waitable.Seconds(0);
        Animator!.Trigger(trigger);
    }
}

/// <summary>Shows what a lesson has brought.</summary>
public sealed partial class TutoMenuUI : AbstractTutoUI
{
    // So long the god has the stage to himself.
    private const float UNTIL_CLICK = 2;

    private const uint PAPER = 1;

    /// <summary>What the server gives for the second lesson, and for the last.</summary>
    private const int SECOND_ZUBELS = 100, LAST_ZUBELS = 100, LAST_TOKENS = 1, LAST_PACKETS = 2;

    [Authored] private Button m_clickZone;
    [Authored] private GodUnlockRewardUI2 m_godUnlockReward;

    private RewardDisplayHelper? m_rewardDisplay;
    private TutorialStep m_step;

    public bool EnableClickZone { set => m_clickZone.Interactable = value; }

    public override IEnumerator Init(TutorialStep step)
    {
        m_step = step;
        OnCloseComplete += TriggerOnClose;
        if (step == TutorialStep.Tuto2)
            OnOpenComplete += UnlockDeck;
        else if (step > TutorialStep.Tuto2)
            OnOpenComplete += DisplayRewards;
        yield break;
    }

    public void UnlockDeck()
    {
        Animator!.Trigger("UnlockGod");
        m_godUnlockReward.SetInfo(God.Grask);
        m_godUnlockReward.Open();
        Run(ClickToEnd());
    }

    /// <summary>
    /// Coins, and after the last lesson a god, a token and packets, which can be used from then on. A server may give something else, so of each no
    /// more is shown than the player has.
    /// </summary>
    [Callable]
    public void DisplayRewards()
    {
        EnableClickZone = false;
        var gains = new EndOfGameGains();
        var player = ZepMain.PlayerProfile!;
        if (m_step >= TutorialStep.Tuto3Complete)
        {
            if (player.IsGodUnlocked(God.Wardel))
                gains.AddGodsUnlocked([God.Wardel]);
            gains.AddBoosters(Enumerable.Repeat<BoosterId>(new(PAPER), Math.Min(LAST_PACKETS, player.Boosters.GetValueOrDefault(new(PAPER)))));
            gains.AddZubels((int)Math.Min(LAST_ZUBELS, player.Zubels));
            gains.AddWheelToken((int)Math.Min(LAST_TOKENS, player.WheelTokens));
        }
        else
        {
            gains.AddZubels((int)Math.Min(SECOND_ZUBELS, player.Zubels));
        }
        m_rewardDisplay = new();
        m_rewardDisplay.Execute(gains, OnRewardEnd);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        EnableClickZone = true;
    }

    protected override void WhenDestroyed() => m_rewardDisplay?.Dispose();

    private IEnumerator ClickToEnd()
    {
        m_clickZone.SceneObject.Active = false;
        yield return Waitable.Seconds(UNTIL_CLICK);
        m_clickZone.SceneObject.Active = true;
        EnableClickZone = true;
        m_clickZone.Click += OnRewardEnd;
    }

    private void OnRewardEnd()
    {
        // Between the lessons nothing is over yet.
        if (m_step == TutorialStep.Tuto3Complete)
            TutoHelper.UpdateTutoState(TutorialStep.Tuto3CompleteReward);
        m_godUnlockReward.Close();
        Close();
    }
}

/// <summary>Cards that are laid out one by one, in a fan that turns.</summary>
public sealed partial class IntroTutoCards : Component
{
    [Authored] private List<SceneObject> m_cards = [];

    /// <summary>Seconds from one card to the next, at first and at last.</summary>
    [Authored] private float m_startDelay = 0.3f, m_endDelay = 0.1f;

    /// <summary>Each lies a little askew, in degrees.</summary>
    [Authored] private float m_rdmRotation = 4;
    [Authored] private System.Numerics.Vector3 m_offset;
    [Authored] private float m_rotSpeed;
    [Authored] private Curve m_rotCurve = null!;
    [Authored] private float m_rotCurveSpeed = 1;

    private float m_timer;

    protected override void WhenEnabled()
    {
        m_timer = 0;
        Run(Spawn());
    }

    protected override void EachFrame()
    {
        Transform.Euler += new System.Numerics.Vector3(0, m_rotCurve.At(m_timer) * m_rotSpeed * Clock.Delta, 0);
        if (m_timer < 1)
            m_timer += Clock.Delta * m_rotCurveSpeed;
    }

    protected override void WhenDisabled() => m_cards.ForEach(static c => c.Active = false);

    private IEnumerator Spawn()
    {
        yield return null;
        for (int i = 0; i < m_cards.Count; i++)
        {
            var place = m_cards[i].Transform;
            place.LocalEuler = new(0, 0, Chance.Between(-m_rdmRotation, m_rdmRotation));
            m_cards[i].Active = true;
            place.LocalPosition = m_offset * i;
            yield return Waitable.Seconds(m_startDelay + (m_endDelay - m_startDelay) * i / m_cards.Count);
        }
    }
}

/// <summary>The picture of a god.</summary>
public sealed partial class TutoGodSelection : Component
{
    [Authored] private God m_god;
    [Authored] private Image? m_renderer;

    protected override void WhenCreated() => GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(m_god, GodCommonUIAssetType.GodSelection, picture =>
    {
        if (m_renderer != null)
            m_renderer.Sprite = picture;
    }));
}

/// <summary>The curtain before a lesson. It rises when all is there, and the player says when it begins.</summary>
public sealed partial class TutoFightLoadingUI : AnimatedMenu, FightLoadingUI
{
    private const int OPENED = 700, HALF_LOADED = 800, READY = 900;
    private const int FIRST = (int)GameType.TutorialStep1, COUNT = GameType.TutorialStep3 - GameType.TutorialStep1 + 1;

    // Where the halves of the curtain hang, from their edges of the screen; closed, they overlap. And how much of their way they go in a second at most.
    private const float CLOSED = 22, ASIDE = 794, HASTE = 0.8f;

    [Authored] private Button m_readyButton;
    [Authored] private RectTransform m_left, m_right;
    [Authored] private Text m_number;
    [Authored] private SceneObject m_usualWords, m_againWords;
    [Authored] private LoadingBar2 m_progress;

    private double m_startTime;
    private bool m_sentMiddleFTUEvent, m_animationFinished, m_readyToPlay;
    private float m_loadingProgress, m_opened;

    public bool WaitHudVisible { get; set; }
    public string SearchingText { get; set; } = "";
    public bool HasFinishedVersus => m_animationFinished;
    public bool HasFinishedLoading => m_readyToPlay;
    public AnimatedMenu AnimatedMenu => this;

    public float LoadingProgress
    {
        get => m_loadingProgress;
        set
        {
            if (value >= 0.5f && !m_sentMiddleFTUEvent)
            {
                m_sentMiddleFTUEvent = true;
                TagHelper.SendFTUStep(HALF_LOADED, 0);
            }
            m_loadingProgress = m_progress.Value = value;
            CheckEnd();
        }
    }

    /// <summary>Says how far the lessons have come. Who left one in its midst, or didn't win it, hears that it begins again.</summary>
    public void Begin(int lesson)
    {
        m_number.Value = GameSingleton.GetText("LESSON_NUMBER", lesson - FIRST + 1, COUNT);
        bool isAgain = PlayerPreferences.BegunLesson == lesson;
        (m_usualWords.Active, m_againWords.Active) = (!isAgain, isAgain);
        PlayerPreferences.BegunLesson = lesson;
        PlayerPreferences.Save();
    }

    public override void Open()
    {
        m_startTime = Clock.Real;
        base.Open();
        TagHelper.SendFTUStep(OPENED, 0);
    }

    public IEnumerator SetWaitInfo(PlayerProfile profile, God god, GameType gameType)
    {
        yield break;
    }

    public IEnumerator SetVersusInfo(FightInfo info)
    {
        yield break;
    }

    [Callable]
    public void AnimationIntroFinished()
    {
        m_animationFinished = true;
        CheckEnd();
    }

    protected override void WhenStarted() => m_readyButton.Click += OnReadyClicked;

    /// <summary>The curtain opens as far as the fight has come.</summary>
    protected override void EachFrame()
    {
        m_opened = Math.Min(m_loadingProgress, m_opened + Clock.Delta * HASTE);
        float place = float.Lerp(CLOSED, ASIDE, m_opened);
        (m_left.AnchoredPosition, m_right.AnchoredPosition) = (new(-place, 0), new(place, 0));
    }

    private void CheckEnd()
    {
        if (!m_animationFinished || m_loadingProgress <= 0.999f)
            return;
        m_usualWords.Active = false; // the stage is set
        Animator!.Trigger("loadingFinished");
    }

    private void OnReadyClicked()
    {
        m_readyToPlay = true;
        TagHelper.SendFTUStep(READY, (int)(Clock.Real - m_startTime));
    }
}
