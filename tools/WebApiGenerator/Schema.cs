using System.Text.RegularExpressions;

namespace WebApiGenerator;

/// <summary>A mistake in a schema file; lines count from 1.</summary>
internal sealed record Mistake(string File, int Line, string Text);

/// <summary>A field of an operation or a member of a record.</summary>
internal sealed record Field(string Name, string Type, bool IsList, bool IsOptional, bool IsSecret)
{
    public bool IsReference => IsList || Type is "string" or "map" or "object" || char.IsUpper(Type[0]) && Type != "DateTime" && !IsEnumeration;
    public bool IsEnumeration => Type.EndsWith("Enum", StringComparison.Ordinal);
}

internal sealed record Operation(string Name, bool IsPost, string Authentication, string Path, Field[] Fields, Field? Result, int Line);

internal sealed record Api(string Name, string Prefix, string File, List<Operation> Operations);

/// <summary>Wire texts and their numbers; an enumeration of numbers has no texts on the wire.</summary>
internal sealed record Enumeration(string Name, bool IsNumeric, (string Member, string Wire)[] Values);

internal sealed record Record(string Name, Field[] Members, string File, int Line, List<Enumeration> Enumerations);

/// <summary>What the schema files say. The generator and the local server read them with the same code.</summary>
internal sealed class Schema
{
    private static readonly string[] s_plain = ["long", "int", "float", "bool", "string", "DateTime", "map"];
    private static readonly Regex s_api = new(@"^api (\w+) (/\S+)$"),
        s_operation = new(@"^(GET|POST) +(basic|key|none) +(\w+)(?: +@(/\S+))? *\((.*)\) *(\w+)(\[\])?$"),
        s_record = new(@"^(record|mixin) (\w+)(?:\{([\w,]+)\}(\w+))? *\((.*)\)$"),
        s_enumeration = new(@"^  enum (\w+Enum) (.+)$"),
        s_name = new(@"^[A-Za-z_]\w*$"),
        s_field = new(@"^(\w+) (\w+)(\[\])?(\?)?( secret)?$");

    public List<Api> Apis { get; } = [];
    public List<Record> Records { get; } = [];
    public List<Mistake> Mistakes { get; } = [];

    public static Schema Read(IEnumerable<(string File, string Text)> files)
    {
        var schema = new Schema();
        foreach (var (file, text) in files)
            schema.ReadFile(file, text.Split('\n'));
        schema.Check();
        return schema;
    }

    private void ReadFile(string file, string[] lines)
    {
        var mixins = new Dictionary<string, Field[]>();
        Api? api = null;
        Record[] above = [];
        for (int i = 0; i < lines.Length; i++)
        {
            string line = lines[i].Split('#')[0].TrimEnd();
            if (line.Length == 0)
                continue;
            try
            {
                if (s_api.Match(line) is { Success: true } a)
                    Apis.Add(api = new(a.Groups[1].Value, a.Groups[2].Value, file, []));
                else if (s_operation.Match(line) is { Success: true } o)
                    (api ?? throw new FormatException("An operation needs an api above it.")).Operations.Add(ReadOperation(o, api, i + 1));
                else if (s_enumeration.Match(line) is { Success: true } e)
                    AddEnumeration(above, ReadEnumeration(e));
                else if (s_record.Match(line) is { Success: true } r)
                    above = ReadRecord(r, mixins, file, i + 1);
                else
                    throw new FormatException("This is no api, operation, record, enum or mixin.");
            }
            catch (FormatException mistake)
            {
                Mistakes.Add(new(file, i + 1, mistake.Message));
            }
        }
    }

    private static Operation ReadOperation(Match line, Api api, int number)
    {
        string name = line.Groups[3].Value, type = line.Groups[6].Value;
        return new(name, line.Groups[1].Value == "POST", line.Groups[2].Value, line.Groups[4].Success ? line.Groups[4].Value : api.Prefix + name,
            ReadFields(line.Groups[5].Value, []), type == "void" ? null : new("", type, line.Groups[7].Success, false, false), number);
    }

    private Record[] ReadRecord(Match line, Dictionary<string, Field[]> mixins, string file, int number)
    {
        string name = line.Groups[2].Value, members = line.Groups[5].Value;
        if (line.Groups[1].Value == "mixin")
        {
            mixins[name] = ReadFields(members, mixins);
            return [];
        }
        var kinds = line.Groups[3].Success ? line.Groups[3].Value.Split(',') : [""];
        string end = line.Groups[4].Value;
        var records = kinds.Select(k => new Record(name + k + end, ReadFields(members.Replace("{}", k), mixins), file, number, [])).ToArray();
        Records.AddRange(records);
        return records;
    }

    private static Field[] ReadFields(string text, Dictionary<string, Field[]> mixins)
    {
        var fields = new List<Field>();
        foreach (string part in text.Split(',').Select(static p => p.Trim()).Where(static p => p.Length > 0))
        {
            if (part[0] == '+')
            {
                if (!mixins.TryGetValue(part.Substring(1), out var mixed))
                    throw new FormatException($"There is no mixin {part.Substring(1)} above.");
                fields.AddRange(mixed.Where(m => fields.All(f => f.Name != m.Name)));
                continue;
            }
            var field = s_field.Match(part);
            if (!field.Success)
                throw new FormatException($"\"{part}\" is no field: write its name and its type.");
            if (fields.Any(f => f.Name == field.Groups[1].Value))
                throw new FormatException($"{field.Groups[1].Value} stands there twice.");
            fields.Add(new(field.Groups[1].Value, field.Groups[2].Value, field.Groups[3].Success, field.Groups[4].Success, field.Groups[5].Success));
        }
        return [.. fields];
    }

    private static Enumeration ReadEnumeration(Match line)
    {
        string[] words = line.Groups[2].Value.Split([' '], StringSplitOptions.RemoveEmptyEntries);
        bool numeric = words.All(static w => w.All(char.IsDigit));
        return new(line.Groups[1].Value, numeric, [.. words.Select(w => numeric ? ("NUMBER_" + w, w) : ReadValue(w))]);
    }

    private static (string Member, string Wire) ReadValue(string word)
    {
        int equals = word.IndexOf('=');
        string name = equals >= 0 ? word.Substring(0, equals) : word.Split('|')[0].Replace("_", "");
        if (!s_name.IsMatch(name))
            throw new FormatException($"{word} can't be a name: write Name={word.Substring(equals + 1)}.");
        return equals >= 0 ? (name, word.Substring(equals + 1)) : (char.ToUpperInvariant(name[0]) + name.Substring(1), word);
    }

    private static void AddEnumeration(Record[] records, Enumeration enumeration)
    {
        if (records.Length == 0)
            throw new FormatException("An enumeration belongs below its record.");
        foreach (var record in records)
            record.Enumerations.Add(enumeration);
    }

    private void Check()
    {
        var names = new HashSet<string>();
        foreach (var record in Records.Where(r => !names.Add(r.Name)))
            Mistakes.Add(new(record.File, record.Line, $"There are two records {record.Name}."));
        var known = new HashSet<string>(names.Concat(s_plain));
        foreach (var record in Records)
        {
            foreach (var member in record.Members.Where(m => !known.Contains(m.Type) && record.Enumerations.All(e => e.Name != m.Type)))
                Mistakes.Add(new(record.File, record.Line, $"The type {member.Type} of {record.Name}.{member.Name} is unknown."));
        }
        var groups = new HashSet<string>();
        var paths = new HashSet<string>();
        foreach (var api in Apis)
        {
            int first = api.Operations.Count > 0 ? api.Operations[0].Line - 1 : 1;
            if (!groups.Add(api.Name))
                Mistakes.Add(new(api.File, first, $"There are two apis {api.Name}."));
            CheckOperations(api, names);
            foreach (var operation in api.Operations.Where(o => !paths.Add(o.Path) && api.Operations.First(same => same.Name == o.Name) == o))
                Mistakes.Add(new(api.File, operation.Line, $"Another operation has the path {operation.Path}."));
        }
    }

    private void CheckOperations(Api api, HashSet<string> records)
    {
        var names = new HashSet<string>();
        foreach (var operation in api.Operations)
        {
            if (!names.Add(operation.Name))
                Mistakes.Add(new(api.File, operation.Line, $"There are two operations {operation.Name}."));
            foreach (var field in operation.Fields.Where(f => !s_plain.Contains(f.Type) && f.Type != "object"))
                Mistakes.Add(new(api.File, operation.Line, $"The type {field.Type} of the field {field.Name} is unknown."));
            if (operation.Result is { } result && !records.Contains(result.Type) && result.Type is not ("string" or "long" or "bool"))
                Mistakes.Add(new(api.File, operation.Line, $"The result {result.Type} is no record."));
        }
    }
}
