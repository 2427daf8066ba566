using com.corvane.zep.data;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>
/// Does what a lesson wants of the rival. The author can't know where the player puts his creatures, so his rows follow them.
/// </summary>
internal sealed class LessonScript(Fight fight, Lesson lesson)
{
    public const string FREE = "free";

    // Where the first creature of each turn came.
    private readonly Dictionary<int, Cell> m_creatures = [];
    private int m_turn, m_done;

    /// <summary>How many cards the rival may choose in this turn.</summary>
    public int FreePlays { get; private set; }

    /// <summary>More is written for this turn of the rival.</summary>
    public bool HasMore => LinesOf(Rival.Turn).Skip(m_turn == Rival.Turn ? m_done : 0).Any();

    private FightPlayer Rival => fight.Players[1];

    /// <summary>Takes notice of what has happened.</summary>
    public void Read(IEnumerable<GameEventData> batch)
    {
        foreach (var e in batch.Where(static e => e.EventType == EventType.NewSummon))
            m_creatures.TryAdd(fight.Current.Turn, new(e.CellCoord1.X, e.CellCoord1.Y));
    }

    /// <summary>One thing of the rival's turn, which makes a batch of its own; false when there is nothing left.</summary>
    public bool Next()
    {
        if (m_turn != Rival.Turn)
            (m_turn, m_done, FreePlays) = (Rival.Turn, 0, lesson.Lines.LastOrDefault(l => l.Deed == LessonDeed.Thinks && l.Turn <= Rival.Turn)?.Number ?? 0);
        var line = LinesOf(m_turn).ElementAtOrDefault(m_done);
        if (line == null)
            return false;
        m_done++;
        Do(line);
        return true;
    }

    private IEnumerable<LessonLine> LinesOf(int turn) => lesson.Lines.Where(l => l.Turn == turn && !l.IsAdvice && l.Deed != LessonDeed.Thinks);

    private void Do(LessonLine line)
    {
        switch (line.Deed)
        {
            case LessonDeed.Event:
                fight.Journal.Write(EventType.ExternalScript, line.Number, 0);
                break;
            case LessonDeed.Prism:
                // Those at the player's side are his.
                var owner = line.Column < FightOptions.COLUMNS / 2 ? fight.Players[0] : Rival;
                for (int row = 0; row < fight.Options.Rows; row++)
                    fight.Arrivals.Lay(fight.MakeCard(new CardDataId((uint)line.Number), owner), owner, new(line.Column!.Value, row));
                break;
            case LessonDeed.Play when Rival.Hand.Find(c => c.Data.Id.Value == line.Number) is { } card:
                if (line.Column is { } column)
                    fight.Plays.Put(Rival, card, new(column, FindRow(line.Place)));
                else if (fight.Aiming.SpotsFor(card, Rival, card.Data.CastTarget).Select(static s => (Spot?)s).FirstOrDefault() is { } spot)
                    fight.Plays.Play(Rival, card.Number, Aiming.LocationOf(spot, card.Data.CastTarget), null);
                break;
        }
    }

    private int FindRow(string place)
    {
        if (place == FREE)
        {
            var rows = Enumerable.Range(0, fight.Options.Rows).Where(r => !fight.Objects.OfType<Summon>().Any(s => s.Cell.Y == r)).ToList();
            return rows.Find(r => fight.RelicsOf(fight.Players[0])[r] is { IsTrue: false, IsGone: false });
        }
        if (place[0] != 'T')
            return int.Parse(place, System.Globalization.CultureInfo.InvariantCulture);
        // Who has put nothing there that turn is met where he has put something last.
        int turn = int.Parse(place[1..], System.Globalization.CultureInfo.InvariantCulture);
        return m_creatures.OrderBy(c => Math.Abs(c.Key - turn)).Select(static c => c.Value.Y).FirstOrDefault();
    }
}
