/*
 * Builds, as text, the C# source of one group of operations: an interface and the class that
 * implements it. Write puts the pieces down in order; Shell leaves its class open, so that what
 * Forms gives for each operation falls inside it before Write adds the last brace. Interface and
 * class take their signatures from the same helpers and so agree. In the emitted code the short
 * forms call the WithHttpInfo forms, which build their request with a private Call method and hand
 * it to C.CallRecipe.
 */
using System.Text;

namespace WebApiGenerator;

/// <summary>Writes the interface and the class of one group of operations.</summary>
internal static class ApiCode
{
    public static string Write(Api api)
    {
        string name = api.Name + "Api";
        var code = new StringBuilder(Names.HEAD).Append($$"""
            namespace {{Names.ROOT}}.Api;

            /// <summary>The operations below {{api.Prefix}}.</summary>
            public interface I{{name}} : C.IApiAccessor
            {

            """);
        // The helpers give signatures without an end, because Forms puts a body after the same
        // text; the semicolon is added here.
        foreach (var o in api.Operations)
            code.Append($"    {Plain(o)};\n    {PlainInfo(o)};\n");
        foreach (var o in api.Operations)
            code.Append($"    {Later(o)};\n    {LaterInfo(o)};\n");
        code.Append("}\n\n").Append(Shell(name, api.Prefix));
        foreach (var operation in api.Operations)
            code.Append(Forms(operation));
        return code.Append("}\n").ToString();
    }

    private static string Shell(string name, string prefix) => $$"""
        /// <summary>Calls the operations below {{prefix}}.</summary>
        public class {{name}} : I{{name}}
        {
            public {{name}}(string basePath) : this(new C.Configuration { BasePath = basePath }) { }

            public {{name}}() : this(C.Configuration.Default) { }

            public {{name}}(C.Configuration? configuration) => Configuration = configuration ?? C.Configuration.Default;

            public C.Configuration Configuration { get; set; }

            public C.ExceptionFactory? ExceptionFactory { get => C.CallRecipe.Single(field); set; } = C.Configuration.DefaultExceptionFactory;

            public string GetBasePath() => Configuration.ApiClient.RestClient.BaseUrl.ToString();

            [global::System.Obsolete("SetBasePath does nothing, please set Configuration.BasePath instead.")]
            public void SetBasePath(string basePath) { }

            [global::System.Obsolete("DefaultHeader is deprecated, please use Configuration.DefaultHeader instead.")]
            public IReadOnlyDictionary<string, string> DefaultHeader() => Configuration.DefaultHeader.AsReadOnly();

            [global::System.Obsolete("AddDefaultHeader is deprecated, please use Configuration.AddDefaultHeader instead.")]
            public void AddDefaultHeader(string key, string value) => Configuration.AddDefaultHeader(key, value);

        """;

    private static string Forms(Operation o)
    {
        // The emitted calls pass arguments by position, so these names must come in the order that
        // Parameters uses. With fields a (optional) and b (required) both give b, a.
        string arguments = string.Join(", ", Ordered(o).Select(static f => Names.Argument(f.Name)));
        string later = arguments.Length == 0 ? "cancellationToken" : arguments + ", cancellationToken";
        // Here the order of o.Fields stays, so that the request follows the wire and not the
        // parameters: a, b in the same example.
        string fields = string.Join(", ", o.Fields.Select(f => $"new({Quote(f.Name)}, {Value(o, f)})"));
        string read = Reader(o.Result);
        // Only for the summary. A kind of authentication added here belongs in Authentication,
        // too, where an unknown one becomes None.
        string credentials = o.Authentication switch { "basic" => ", with user name and password", "key" => ", with the API key", _ => "" };
        string summary = $"/// <summary>{(o.IsPost ? "POST" : "GET")} {o.Path}{credentials}.</summary>";
        // Call takes its parameters without defaults, since its callers pass them all. Without a
        // result .Data is left out, because reading a property can't be the body of a void method.
        return $$"""

                private static C.Operation {{o.Name}}Call({{Parameters(o, false)}})
                    => new({{Quote(o.Name)}}, {{Quote(o.Path)}}, {{(o.IsPost ? "true" : "false")}}, C.Authentication.{{Authentication(o)}}, [{{fields}}]);

                {{summary}}
                public {{Plain(o)}} => {{o.Name}}WithHttpInfo({{arguments}}){{(o.Result == null ? "" : ".Data")}};

                {{summary}}
                public {{PlainInfo(o)}}
                    => C.CallRecipe.Send<{{Data(o)}}>(this, {{o.Name}}Call({{arguments}}), {{read}});

                {{summary}}
                public async {{Later(o)}}
                    => {{(o.Result == null ? $"await {o.Name}WithHttpInfoAsync({later})" : $"(await {o.Name}WithHttpInfoAsync({later})).Data")}};

                {{summary}}
                public {{LaterInfo(o)}}
                    => C.CallRecipe.SendAsync<{{Data(o)}}>(this, {{o.Name}}Call({{arguments}}), {{read}}, cancellationToken);

            """;
    }

    private static string Plain(Operation o) => $"{Result(o) ?? "void"} {o.Name}({Parameters(o)})";

    private static string PlainInfo(Operation o) => $"C.ApiResponse<{Data(o)}> {o.Name}WithHttpInfo({Parameters(o)})";

    private static string Later(Operation o) => $"{(Result(o) is { } r ? $"Task<{r}>" : "Task")} {o.Name}Async({Cancellable(o)})";

    private static string LaterInfo(Operation o) => $"Task<C.ApiResponse<{Data(o)}>> {o.Name}WithHttpInfoAsync({Cancellable(o)})";

    /// <summary>Arguments that may be left out come last, else in the order of the wire.</summary>
    private static IEnumerable<Field> Ordered(Operation o) => o.Fields.OrderBy(static f => f.IsOptional);

    private static string Parameters(Operation o, bool defaults = true) => string.Join(", ", Ordered(o).Select(f
        => $"{Names.Type(f)}{(f.IsOptional ? "?" : "")} {Names.Argument(f.Name)}{(f.IsOptional && defaults ? " = null" : "")}"));

    private static string Cancellable(Operation o)
        => (o.Fields.Length == 0 ? "" : Parameters(o) + ", ") + "CancellationToken cancellationToken = default";

    /// <summary>
    /// Void can't be a type argument, so object takes its place when nothing is returned.
    /// </summary>
    private static string Data(Operation o) => o.Result == null ? "object" : Names.Type(o.Result);

    /// <summary>
    /// Null and not "void", so that Plain can write void and Later a bare Task.
    /// </summary>
    private static string? Result(Operation o) => o.Result == null ? null : Names.Type(o.Result) + (o.Result.IsReference ? "?" : "");

    /// <summary>Form fields that are lists or of any type travel as JSON, and not at all when they are missing.</summary>
    private static string Value(Operation o, Field f)
        => o.IsPost && (f.IsList || f.Type == "object") ? $"new C.JsonField({Names.Argument(f.Name)})" : Names.Argument(f.Name);

    private static string Authentication(Operation o) => o.Authentication switch { "basic" => "Basic", "key" => "Key", _ => "None" };

    /// <summary>
    /// The first case excludes lists, so a list of strings falls to the second and is read with
    /// C.RecordJson.Text for its elements. A list needs a lambda because C.RecordJson.List takes
    /// the element's reader as a second argument.
    /// </summary>
    private static string Reader(Field? result) => result switch
    {
        null or { Type: "string", IsList: false } => "null",
        { IsList: true } => $"static (ref global::System.Text.Json.Utf8JsonReader json) => C.RecordJson.List(ref json, {RecordCode.Reader(result.Type)})",
        _ => RecordCode.Reader(result.Type),
    };

    /// <summary>
    /// Nothing is escaped, so the text must hold no quotes, backslashes or line breaks.
    /// </summary>
    private static string Quote(string text) => $"\"{text}\"";
}
