using com.corvane.zep.data;

namespace Corvane.ZEP.Checks;

/// <summary>Finds filters that leave nobody, such as one for the own side and then one for the rival's.</summary>
internal static class FilterCheck
{
    private const string OWNER = "owner", CURRENT = "current", COMPUTER = "computer", CAUSE = "cause", KIND = "kind";

    /// <summary>The first filter behind which nothing is left; -1 for none.</summary>
    public static int FindLast(IReadOnlyList<object> filters)
    {
        var left = new Leftover();
        for (int i = 0; i < filters.Count; i++)
        {
            if (KeptBy(filters[i]) is var (about, allowed) && !left.Narrow(about, allowed))
                return i;
        }
        return -1;
    }

    private static (string About, IEnumerable<int> Allowed)? KeptBy(object filter) => filter switch
    {
        SideFilterData f => f.Value switch
        {
            SideFilterEnum.Allied => (OWNER, [1]),
            SideFilterEnum.Opponent => (OWNER, [0]),
            SideFilterEnum.CurrentPlayerSide => (CURRENT, [1]),
            SideFilterEnum.NotCurrentPlayerSide => (CURRENT, [0]),
            SideFilterEnum.IA => (COMPUTER, [1]),
            SideFilterEnum.NotIA => (COMPUTER, [0]),
            _ => null,
        },
        PlayerFilterData f => f.Value switch
        {
            PlayerFilterEnum.Owner => (OWNER, [1]),
            PlayerFilterEnum.NotOwner => (OWNER, [0]),
            PlayerFilterEnum.Current => (CURRENT, [1]),
            PlayerFilterEnum.NotCurrent => (CURRENT, [0]),
            PlayerFilterEnum.AI => (COMPUTER, [1]),
            PlayerFilterEnum.NotAI => (COMPUTER, [0]),
            PlayerFilterEnum.TriggererOwner => (CAUSE, [1]),
            PlayerFilterEnum.TriggererOwnerOpponent => (CAUSE, [0]),
            _ => null,
        },
        IsOneOfFilterData f => (KIND, new[] { f.Summoning, f.Ovrin, f.Aoe, f.Fighter }.Index().Where(static k => k.Item).Select(static k => k.Index)),
        WoundsFilterData f => ("wounds", [(int)f.Value]),
        OvrinRevelationFilterData f => ("revelation", [(int)f.Value]),
        SpecificSummonFilterData f => ("card", [(int)f.SummonCardId.Value]),
        SpecificSummonFamilyFilterData f => ($"family {f.Family}", [f.Exclude ? 0 : 1]),
        BoundNumericValueFilterData { MinInclusive: ConstIntegerValue min, MaxInclusive: ConstIntegerValue max } f
            => (f.GetType().Name, Enumerable.Range(min.Value, Math.Max(0, Math.Min(max.Value, 999) - min.Value + 1))),
        _ => null,
    };
}
