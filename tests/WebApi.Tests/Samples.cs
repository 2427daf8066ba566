/*
 * Supplies the other tests with the schema, the record and API types found by reflection, and a
 * value for each type a call or record may need. Make calls itself for list elements and, through
 * MakeRecord, for members, with a depth that stops records from nesting without end. The values
 * are picked to expose faulty escaping, cut-off numbers and lost fractions.
 */
using System.Collections;
using System.Reflection;
using Com.Corvane.Velor.Client.Corvane.Client;
using WebApiGenerator;

namespace WebApiTests;

/// <summary>Makes a value of any type that the web API knows.</summary>
internal static class Samples
{
    /// <summary>
    /// Read once from the resources embedded in this assembly, each passed as a pair of name and
    /// text.
    /// </summary>
    public static Schema Schema { get; } = Schema.Read(typeof(Samples).Assembly.GetManifestResourceNames().Select(static name
        => (name, new StreamReader(typeof(Samples).Assembly.GetManifestResourceStream(name)!).ReadToEnd())));

    public static IEnumerable<Type> Records => typeof(IRecord).Assembly.GetTypes().Where(static t => t.IsClass && t.IsAssignableTo(typeof(IRecord)));

    public static IEnumerable<Type> Apis => typeof(IRecord).Assembly.GetTypes().Where(static t => t.IsClass && t.IsAssignableTo(typeof(IApiAccessor)));

    /// <summary>Records hold others down to the depth, then nothing.</summary>
    public static object? Make(Type type, int depth = 2)
    {
        // Comes first so that long? is served like long.
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(string) || type == typeof(object))
            return "é \"&+=<1>";
        // That is -(2^32 + 1), too large for an int, so a narrowing on the way would change it.
        if (type == typeof(long))
            return -4294967297L;
        if (type == typeof(int))
            return 7;
        if (type == typeof(float))
            return 4.99f;
        if (type == typeof(bool))
            return true;
        // The added ticks are 0.12 seconds.
        if (type == typeof(DateTime))
            return new DateTime(2021, 3, 4, 5, 6, 7, DateTimeKind.Utc).AddTicks(1200000);
        // Must stand before the generic branch, which would treat this type as a list. The keys
        // are out of alphabetical order to show that their order is kept.
        if (type == typeof(OrderedDictionary<string, string?>))
            return new OrderedDictionary<string, string?> { ["z"] = "1", ["a"] = null };
        if (type.IsEnum)
            return Enum.GetValues(type).GetValue(Enum.GetValues(type).Length - 1);
        if (type.IsGenericType)
        {
            // Lists don't use up depth. When the element comes out null, as a record does at depth
            // 0, the list stays empty.
            var list = (IList)Activator.CreateInstance(type)!;
            if (Make(type.GetGenericArguments()[0], depth) is { } element)
                list.Add(element);
            return list;
        }
        // With the default of 2 a record holds records, whose own record members are null.
        return depth == 0 ? null : MakeRecord(type, depth - 1);
    }

    /// <summary>
    /// Reading "{}" avoids the constructors, which throw when required members are missing.
    /// </summary>
    public static object Empty(Type record) => Parse(record, "{}")!;

    /// <summary>
    /// The type is known only at run time, hence the reflection; a failure arrives wrapped in a
    /// TargetInvocationException.
    /// </summary>
    public static object? Parse(Type record, string json)
        => typeof(RecordJson).GetMethod("Parse", BindingFlags.Public | BindingFlags.Static)!.MakeGenericMethod(record).Invoke(null, [json]);

    private static object MakeRecord(Type type, int depth)
    {
        object record = Empty(type);
        foreach (var member in type.GetProperties())
            member.SetValue(record, Make(member.PropertyType, depth));
        return record;
    }
}
