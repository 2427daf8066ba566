using Corvane.ZEP.Bars;

namespace Corvane.ZEP.Rewarding;

/// <summary>Coins, or whatever it is, that fly in a high arc to where they are counted.</summary>
public sealed partial class CoinFlight : Component
{
    private const float SECONDS = 0.7f, STEP = 0.05f, PULSE = 1.2f, PULSE_SECONDS = 0.08f;

    [Authored] private Image m_coin;
    [Authored] private int m_count = 8;

    /// <summary>How far they fly off to the sides at first.</summary>
    [Authored] private float m_spread = 260;

    private readonly List<Image> m_flying = [];

    public void Fly(Transform target)
    {
        for (int i = 0; i < m_count; i++)
        {
            var coin = m_coin.Copy(Transform);
            coin.SceneObject.Active = true;
            float side = (i % 2 * 2 - 1) * m_spread * (i + 1) / m_count;
            var from = coin.Transform.LocalPosition;
            var rise = from + new Vector3(side, m_spread, 0);
            m_flying.Add(coin);
            Tween.Value(coin.SceneObject, 0, 1, SECONDS, t => coin.Transform.LocalPosition = Between(from, rise, Transform.ToLocal(target.Position), t),
                new() { Delay = i * STEP, Ease = Ease.InOutQuad, Done = () => Arrive(coin, target) });
        }
    }

    /// <summary>Those in the air are gone.</summary>
    public void Stop()
    {
        foreach (var coin in m_flying.Where(c => c != null))
            coin.SceneObject.Destroy();
        m_flying.Clear();
    }

    private static Vector3 Between(Vector3 from, Vector3 by, Vector3 to, float at)
        => Vector3.Lerp(Vector3.Lerp(from, by, at), Vector3.Lerp(by, to, at), at);

    private static void Arrive(Image coin, Transform target)
    {
        coin.SceneObject.Destroy();
        if (target == null || target.LocalScale != Vector3.One)
            return;
        target.LocalScale = new(PULSE);
        Tween.Scale(target, Vector3.One, PULSE_SECONDS);
    }
}

/// <summary>A gain that flies to the counter in the top bar, whose number rolls meanwhile. It is counted also when nobody waits for it.</summary>
public abstract partial class CurrencyRewardUI : AbstractRewardUI
{
    [Authored] private CoinFlight? m_flight;

    /// <summary>The counter, for as long as the coins fly.</summary>
    private IDisposable? m_loan;

    /// <summary>The counter has shown this gain, or there is none.</summary>
    private bool m_updateExecuted = true;

    /// <summary>The coins leave, and the number rolls.</summary>
    public void DisplayFX()
    {
        var counter = CurrencyCountUI.Current;
        if (m_updateExecuted || counter == null)
            return;
        m_loan ??= counter.Borrow();
        var icon = BeginCounting(counter);
        if (m_flight != null)
            m_flight.Fly(icon);
        Count(counter);
    }

    protected override void WhenOpened() => DisplayFX();

    /// <summary>The counter has something to show.</summary>
    protected void Expect() => m_updateExecuted = false;

    protected override void OnClose()
    {
        if (m_flight != null)
            m_flight.Stop();
        var counter = CurrencyCountUI.Current;
        if (counter == null)
            return;
        Count(counter);
        EndCounting(counter);
        GiveBack();
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        if (CurrencyCountUI.Current is var counter && counter != null)
            EndCounting(counter);
        GiveBack();
    }

    /// <summary>Where the coins go to.</summary>
    protected abstract Transform BeginCounting(CurrencyCountUI counter);

    protected virtual void EndCounting(CurrencyCountUI counter)
    {
    }

    protected abstract void ShowNext(CurrencyCountUI counter);

    private void GiveBack()
    {
        m_loan?.Dispose();
        m_loan = null;
    }

    private void Count(CurrencyCountUI counter)
    {
        if (!m_updateExecuted)
            ShowNext(counter);
        m_updateExecuted = true;
    }
}

public partial class ZubelRewardUI : CurrencyRewardUI
{
    public void SetInfo(int quantity, bool shortText = false)
    {
        Expect();
        SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_ZUBEL_TEXT_SHORT, quantity), GameSingleton.GetText(i18nTextKey.REWARD_ZUBEL_TEXT, quantity));
    }

    protected override Transform BeginCounting(CurrencyCountUI counter) => counter.ZubelIconContainer;

    protected override void ShowNext(CurrencyCountUI counter) => counter.ExecuteFirstZubelsUpdate();
}

/// <summary>The coins of a won fight, of which only the first ones of a day bring any.</summary>
public sealed partial class VictoryZubelRewardUI : ZubelRewardUI
{
    private const float EDGE = 6;

    /// <summary>More wins than these get narrower places.</summary>
    private const int ROOM = 4;

    [Authored] private Text m_textTitle;
    [Authored] private RectTransform m_progressBar, m_progressValue;

    /// <summary>As wide as a win on the bar.</summary>
    [Authored] private Image m_separator;
    [Authored] private DailyWinUI? m_dailyWin;
    [Authored] private StreakUI? m_streak;
    [Authored] private Transform m_above;

    private EndOfGameGains.WinningStreak? m_row;
    private int m_wins;

    /// <param name="zubels">What the win brings.</param>
    /// <param name="wins">Of today, with this one.</param>
    /// <param name="winMax">As many of them bring something.</param>
    /// <param name="row">The wins in a row, if they are counted.</param>
    public void SetInfo(int zubels, int wins, int winMax, EndOfGameGains.WinningStreak? row = null)
    {
        (m_wins, m_row) = (wins, row);
        base.SetInfo(zubels);
        m_textTitle.Value = GameSingleton.GetText(wins == winMax ? i18nTextKey.LAST_VICTORY_REWARD : i18nTextKey.VICTORY_REWARD);
        if (m_dailyWin != null)
            m_dailyWin.SetMost(winMax);
        float width = m_separator.Rectangle.Rect.Width * Math.Min(1, ROOM / (float)winMax);
        m_separator.Get<LayoutSize>()!.PreferredWidth = width;
        m_progressBar.SizeDelta = m_progressBar.SizeDelta with { X = width * winMax };
        m_progressValue.SizeDelta = m_progressValue.SizeDelta with { X = width * wins + EDGE };
        for (int i = 0; i < wins; i++)
            m_separator.Copy(m_separator.Transform.Parent).SceneObject.Active = true;
    }

    /// <summary>The wins of the day stand above it, where the others have their quests.</summary>
    public void SetInfoBesideQuests(int zubels, int wins, int winMax)
    {
        SetInfo(zubels, wins, winMax);
        if (m_dailyWin != null)
            m_dailyWin.Transform.Position = m_above.Position;
    }

    protected override void WhenOpened()
    {
        base.WhenOpened();
        if (m_dailyWin != null)
            Run(m_dailyWin.Display(m_wins - 1, m_wins));
        if (m_streak != null && m_row != null)
            Run(m_streak.Display(m_row.OldCount, m_row.NewCount));
    }
}

public sealed partial class FragmentRewardUI : CurrencyRewardUI
{
    private bool m_fragmentsWereDisplayed = true;

    public void SetInfo(int quantity, bool shortText = false)
    {
        Expect();
        string text = GameSingleton.GetText(i18nTextKey.REWARD_FRAGMENT_TEXT, quantity); // their name alone doesn't tell what they are for
        SetTexts(text, text);
    }

    protected override Transform BeginCounting(CurrencyCountUI counter)
    {
        m_fragmentsWereDisplayed = counter.DisplayFragments;
        counter.DisplayFragments = true;
        return counter.FragmentIconContainer;
    }

    protected override void EndCounting(CurrencyCountUI counter)
    {
        if (!m_fragmentsWereDisplayed)
            counter.DisplayFragments = false;
        m_fragmentsWereDisplayed = true;
    }

    protected override void ShowNext(CurrencyCountUI counter) => counter.ExecuteFirstFragmentUpdate();
}

public sealed partial class WheelTokenRewardUI : AbstractRewardUI
{
    public void SetInfo(int quantity, bool shortText = false)
    {
        SetTexts(GameSingleton.GetText(i18nTextKey.REWARD_WHEEL_TOKEN_TEXT_SHORT, quantity), GameSingleton.GetText(i18nTextKey.REWARD_WHEEL_TOKEN_TEXT, quantity));
    }
}
