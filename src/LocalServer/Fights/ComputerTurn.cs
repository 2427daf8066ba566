using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>How the computer goes through a turn: one play after the other, at a pace at which they can be watched. What it plays is its own affair.</summary>
/// <param name="pace">Of makers who try something; null leaves it to the player's skill.</param>
/// <param name="show">Tells what has happened; false when the fight is over by it.</param>
/// <param name="end">Ends the turn.</param>
internal sealed class ComputerTurn(Fight fight, TimeSpan? pace, FightAlarms alarms, Func<TimeSpan> clock, FightThrows throws, LessonScript? lesson, Func<bool> show, Action end)
{
    // What fits into a turn when one thinks a little. Some cards pay for themselves for ever.
    private const int MOST_PLAYS = 40;

    private static readonly TimeSpan s_pace = TimeSpan.FromSeconds(0.8);

    // What a player likes to watch.
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(10);

    // What a play is looked at before the turn ends. Whoever has nothing left to play needn't think about it.
    private static readonly TimeSpan s_look = TimeSpan.FromSeconds(0.7);

    // A card that is new in the fight is read before the next one takes its place; of a known one the picture is enough.
    private static readonly TimeSpan s_reading = TimeSpan.FromSeconds(2.8), s_glance = TimeSpan.FromSeconds(1.1);

    private readonly HashSet<uint> m_shownCards = [];
    private FightSeat m_seat = null!;
    private TimeSpan m_start;
    private int m_plays;

    /// <summary>It plays nothing.</summary>
    public bool IsIdle { get; set; }

    private FightPlayer Player => m_seat.Player;

    private bool IsLong => clock() - m_start >= s_patience;

    /// <summary>It hurries when a turn grows long.</summary>
    private TimeSpan Pace => (pace ?? m_seat.Entrant.Skill?.Pace ?? s_pace) / (IsLong ? 10 : 1);

    /// <summary>Not where makers set the pace, or play fights out without any.</summary>
    private bool IsWatched => pace == null && Pace > TimeSpan.Zero;

    private LessonScript? Lesson => m_seat.IsComputer ? lesson : null;

    /// <summary>Of whoever is on turn: he may leave it to the computer later.</summary>
    public void Begin(FightSeat seat, TimeSpan start) => (m_seat, m_start, m_plays) = (seat, start, 0);

    public void ThinkSoon() => alarms.Set(Pace, Think);

    /// <summary>One play, or the end of the turn.</summary>
    public void Think()
    {
        if (Lesson?.Next() == true)
        {
            if (show())
                ThinkOn();
        }
        else if (Choose() is { } idea)
            Play(idea);
        else
            end();
    }

    /// <summary>After a play comes the next one at the computer's own pace, and the end of the turn as soon as the play has been seen.</summary>
    /// <param name="least">What the next play waits, however it hurries.</param>
    private void ThinkOn(TimeSpan least = default)
    {
        var wait = IsWatched && Pace < least ? least : Pace;
        if (wait <= s_look || lesson is { HasMore: true })
        {
            alarms.Set(wait, Think);
            return;
        }
        alarms.Set(s_look, () =>
        {
            if (Choose() is { } idea)
                alarms.Set(wait - s_look, () => Play(idea));
            else
                end();
        });
    }

    /// <summary>Null when the turn is over.</summary>
    private Idea? Choose()
    {
        var skill = m_seat.Entrant.Skill;
        int played = m_plays++;
        // Who rests before he has played anything looks as if he had gone away.
        if (IsIdle || played >= (Lesson?.FreePlays ?? MOST_PLAYS) || (played > 0 && skill?.Rests > 0 && throws.Below(ComputerSkill.ALWAYS) < skill.Rests))
            return null;
        try
        {
            // He thinks about a copy, so that no thought of his throws a die in the fight itself.
            var imagined = fight.Imagine(new(0));
            var computer = new ComputerPlayer(imagined, Player.In(imagined), throws);
            bool isModest = skill is { IsModest: true };
            return (isModest && played > 0 ? null : computer.Choose(skill?.Slips ?? 0)) ?? (isModest ? computer.ChooseCheapest(isFirst: played == 0) : null);
        }
        catch
        {
            // Whoever waits for him plays on, whatever went wrong.
            alarms.Set(TimeSpan.Zero, end);
            throw;
        }
    }

    private void Play(Idea idea)
    {
        if (idea.NeedsReserve)
        {
            fight.Plays.UseReserve(Player);
            if (!show())
                return;
            // The points are seen before they are spent.
            if (IsWatched)
            {
                alarms.Set(s_glance, () => Play(idea with { NeedsReserve = false }));
                return;
            }
        }
        var second = idea.SecondAim is { } spot ? Aiming.LocationOf(spot, CastTarget.Cell) : null;
        var refusal = fight.Plays.Play(Player, idea.Card.Number, Aiming.LocationOf(idea.Aim, idea.Card.Data.CastTarget), second);
        if (!show())
            return;
        // A play that the rules refuse would be thought of again and again.
        if (refusal != null)
            end();
        else
            ThinkOn(m_shownCards.Add(fight.Cards.Hide(idea.Card.Printing.Value)) && !IsLong ? s_reading : s_glance);
    }
}
