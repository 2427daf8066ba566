using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Filters go to clients as text in which classes are named without their assembly.</summary>
internal static class FilterText
{
    private const string ASSEMBLY = ", Corvane.ZEP.Data\"";

    public static string Of(CardsFilter filter) => RecordJson.Write(filter).Replace(ASSEMBLY, "\"", StringComparison.Ordinal);
}
