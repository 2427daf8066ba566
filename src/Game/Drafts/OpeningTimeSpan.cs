using Wire = Corvane.ZEP.Games.GamesDraftPublicProtocol;

namespace Corvane.ZEP.Drafts;

/// <summary>A time of each week at which the draft is open. Its end is excluded.</summary>
public sealed class OpeningTimeSpan(Wire.OpeningTime time)
{
    private const int DAYS = 7, DAY = 86400;

    private readonly OpeningTime m_from = new(time.From), m_to = new(time.To);

    /// <summary>A moment of the week, in UTC.</summary>
    private readonly record struct OpeningTime(DayOfWeek DayOfWeek, uint Seconds)
    {
        public OpeningTime(Wire.DateAndTime? moment) : this((DayOfWeek)(moment?.WeekDay ?? 0), moment?.UtcTimeInSec ?? 0)
        {
        }
    }

    public DayOfWeek StartDay => m_from.DayOfWeek;
    public uint StartTime => m_from.Seconds;

    public bool Matches(DayOfWeek day, uint second)
    {
        if (m_from.DayOfWeek == m_to.DayOfWeek)
            return day == m_from.DayOfWeek && second >= m_from.Seconds && second < m_to.Seconds;
        if (day == m_from.DayOfWeek)
            return second >= m_from.Seconds;
        if (day == m_to.DayOfWeek)
            return second < m_to.Seconds;
        // It may go over the end of the week.
        return (day - m_from.DayOfWeek + DAYS) % DAYS < (m_to.DayOfWeek - m_from.DayOfWeek + DAYS) % DAYS;
    }

    /// <summary>While it is open, of the week after.</summary>
    public uint GetSecondsUntilNextOccurence(DayOfWeek day, uint second)
    {
        long left = (m_from.DayOfWeek - day + DAYS) % DAYS * DAY + (long)m_from.Seconds - second;
        return (uint)(left < 0 ? left + DAYS * DAY : left);
    }
}

/// <summary>When the draft is open, as the server has told last.</summary>
public sealed class DraftHours
{
    private static readonly i18nTextKey[] s_days =
    [
        i18nTextKey.UI_DRAFT_SUNDAY, i18nTextKey.UI_DRAFT_MONDAY, i18nTextKey.UI_DRAFT_TUESDAY, i18nTextKey.UI_DRAFT_WEDNESDAY,
        i18nTextKey.UI_DRAFT_THURSDAY, i18nTextKey.UI_DRAFT_FRIDAY, i18nTextKey.UI_DRAFT_SATURDAY,
    ];

    private readonly List<OpeningTimeSpan> m_openingTimes = new(7);

    public bool Opened { get; private set; }

    /// <param name="times">None: as before.</param>
    /// <param name="now">In UTC.</param>
    public void Compute(IReadOnlyCollection<Wire.OpeningTime> times, DateTime now)
    {
        if (times.Count == 0)
            return;
        m_openingTimes.Clear();
        m_openingTimes.AddRange(times.Select(t => new OpeningTimeSpan(t)));
        Opened = m_openingTimes.Exists(t => t.Matches(now.DayOfWeek, SecondOf(now)));
    }

    /// <summary>Says when the draft opens next, in the player's own time.</summary>
    public string GetNextOpeningText(DateTime now)
    {
        if (m_openingTimes.Count == 0)
            return GameSingleton.GetText(i18nTextKey.UI_DRAFT_INDEFINITELY_CLOSED);
        uint seconds = m_openingTimes.Min(t => t.GetSecondsUntilNextOccurence(now.DayOfWeek, SecondOf(now)));
        var next = now.AddSeconds(seconds).ToLocalTime();
        var day = next.Date == now.ToLocalTime().Date ? i18nTextKey.UI_DRAFT_TODAY : s_days[(int)next.DayOfWeek];
        return GameSingleton.GetText(i18nTextKey.UI_DRAFT_NEXT_OPENING_DATE, GameSingleton.GetText(day),
            next.Hour.ToString("00", CultureInfo.InvariantCulture), next.Minute.ToString("00", CultureInfo.InvariantCulture));
    }

    private static uint SecondOf(DateTime time) => (uint)(time.Hour * 3600 + time.Minute * 60 + time.Second);
}
