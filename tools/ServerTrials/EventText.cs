using System.Globalization;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace ServerTrials;

/// <summary>Writes events as the rule book does: a line each, a dot for each level, and the slots with a letter for their kind.</summary>
internal static class EventText
{
    private static readonly HashSet<EventType> s_roots =
        [EventType.TurnStarted, EventType.TurnEnded, EventType.MovementPhaseStarted, EventType.CardToBePlayed, EventType.APReserveUsed];

    public static List<string> Of(IReadOnlyList<GameEventData> batch)
    {
        var depths = new Dictionary<uint, int>();
        var lines = new List<string>();
        foreach (var e in batch)
        {
            int depth = e.ParentId is { } parent ? depths[parent] + 1 : 0;
            depths.Add(e.Id!.Value, depth);
            string dots = new('.', depth);
            lines.Add((depth == 0 ? $"{e.Id} " : dots) + string.Join(' ', Parts(e)));
        }
        return lines;
    }

    private static IEnumerable<string> Parts(GameEventData e)
    {
        yield return GameEventData.Descriptor.EnumTypes[0].FindValueByNumber((int)e.EventType).Name;
        int?[] numbers = [e.Int1, e.Int2, e.Int3, e.Int4, e.Int5];
        for (int i = 0; i < numbers.Length; i++)
        {
            if (numbers[i] is { } n)
                yield return i == 0 && s_roots.Contains(e.EventType) && n == e.Id ? "r" : n.ToString(CultureInfo.InvariantCulture);
        }
        if (e.Uint1 is { } u)
            yield return $"u{u}";
        foreach (var cell in new[] { e.CellCoord1, e.CellCoord2 })
        {
            if (cell != null)
                yield return $"c{cell.X},{cell.Y}";
        }
        foreach (var location in new[] { e.Location1, e.Location2 })
        {
            if (location != null)
                yield return $"l{Of(location)}";
        }
        foreach (var change in new[] { e.ValueModification1, e.ValueModification2 })
        {
            if (change != null)
                yield return FormattableString.Invariant($"v{change.ValueBefore},{change.Modification},{change.ValueAfter}");
        }
        foreach (bool? flag in new[] { e.Bool1, e.Bool2 })
        {
            if (flag is { } b)
                yield return b ? "b1" : "b0";
        }
        if (e.MovementType1 != MovementType.Empty)
            yield return $"m{(int)e.MovementType1}";
    }

    private static string Of(Location location) => location.LocType switch
    {
        Location.Types.LocationType.Cell => $"{location.Cell.X},{location.Cell.Y}",
        Location.Types.LocationType.FirstPlayerGod => "god0",
        Location.Types.LocationType.SecondPlayerGod => "god1",
        _ => location.LocType.ToString(),
    };
}
