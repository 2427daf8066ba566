/*
 * Reports as errors four uses of engine types that compile but go wrong at run time: null tests
 * that miss destroyed objects, two rules of them, iterators whose result is dropped, and overrides
 * that cut off a callback. Initialize binds each kind of operation to a check. The null tests all
 * end in CheckNull, which asks Kinds about the type and picks the rule; CheckPattern and
 * CheckIsType use its answer to stop after one report. CheckBase alone looks at whole bodies,
 * since a missing call can't be seen in a single operation.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Engine.Analyzer;

/// <summary>Refuses code that compiles but would miss destroyed objects, routines that never run and lost callbacks.</summary>
[DiagnosticAnalyzer(Microsoft.CodeAnalysis.LanguageNames.CSharp)]
public sealed class EngineAnalyzer : DiagnosticAnalyzer
{
    /// <summary>
    /// For classes that derive from EngineObject. Their own == knows the dead, so the advice is to
    /// write that; {0} is the sign used and {1} the name of the type.
    /// </summary>
    private static readonly DiagnosticDescriptor s_missesDead = Rule("ENG001",
        "{0} doesn't see that a {1} was destroyed; write 'x == null', or 'x.Is(out {1}? found)' for a kind");
    /// <summary>
    /// For interfaces and type parameters behind which a component may stand. There == is no help
    /// either, hence the other advice.
    /// </summary>
    private static readonly DiagnosticDescriptor s_hidden = Rule("ENG002",
        "{0} doesn't see that the object behind {1} was destroyed; write 'x.Gone()', or 'x.Is(out T? found)' for a kind");
    private static readonly DiagnosticDescriptor s_dropped = Rule("ENG003",
        "{0} runs nothing when its result is dropped; write 'Run({0}(..))' or 'yield return {0}(..)'");
    private static readonly DiagnosticDescriptor s_noBase = Rule("ENG004",
        "{0} overrides a callback of {1}, which then never runs; write 'base.{0}(..)'");

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [s_missesDead, s_hidden, s_dropped, s_noBase];

    public override void Initialize(AnalysisContext context)
    {
        // The checks may run side by side. They are static and share only the descriptors, which
        // don't change; keep it so when adding one.
        context.EnableConcurrentExecution();
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        // The type looked at is that of the part before the "?.", not that of the whole
        // expression.
        context.RegisterOperationAction(static c => CheckNull(c, ((IConditionalAccessOperation)c.Operation).Operation.Type, "?."),
            OperationKind.ConditionalAccess);
        context.RegisterOperationAction(static c => CheckNull(c, ((ICoalesceOperation)c.Operation).Value.Type, "??"), OperationKind.Coalesce);
        context.RegisterOperationAction(static c => CheckNull(c, ((ICoalesceAssignmentOperation)c.Operation).Target.Type, "??="),
            OperationKind.CoalesceAssignment);
        context.RegisterOperationAction(CheckIsType, OperationKind.IsType);
        context.RegisterOperationAction(static c => CheckPattern(c, ((IIsPatternOperation)c.Operation).Pattern, "is"), OperationKind.IsPattern);
        context.RegisterOperationAction(static c => CheckPattern(c, ((ISwitchExpressionArmOperation)c.Operation).Pattern, "a pattern"),
            OperationKind.SwitchExpressionArm);
        context.RegisterOperationAction(static c => CheckCase(c, (ICaseClauseOperation)c.Operation), OperationKind.CaseClause);
        context.RegisterOperationAction(CheckEquals, OperationKind.Binary);
        context.RegisterOperationAction(CheckDropped, OperationKind.ExpressionStatement);
        // Runs once for a member with all its blocks, so that CheckBase can search the whole body.
        context.RegisterOperationBlockAction(CheckBase);
    }

    private static DiagnosticDescriptor Rule(string id, string message)
        => new(id, message, message, "Engine", DiagnosticSeverity.Error, isEnabledByDefault: true);

    /// <summary>
    /// Reports at the current operation and returns whether it did. A type of null matches neither
    /// rule, so callers may pass null for "nothing to check".
    /// </summary>
    private static bool CheckNull(OperationAnalysisContext context, ITypeSymbol? type, string sign)
    {
        var rule = type.IsEngineClass() ? s_missesDead : type.HidesEngineClass() ? s_hidden : null;
        if (rule != null)
            context.ReportDiagnostic(Diagnostic.Create(rule, context.Operation.Syntax.GetLocation(), $"'{sign}'", type!.Name));
        return rule != null;
    }

    private static void CheckIsType(OperationAnalysisContext context)
    {
        var test = (IIsTypeOperation)context.Operation;
        // The type asked for comes first, then that of the value: testing an engine object for an
        // ordinary interface is still reported, by the value's type. Only one of the two is
        // reported.
        if (!CheckNull(context, test.TypeOperand, "is"))
            CheckNull(context, test.ValueOperand.Type, "is");
    }

    private static void CheckCase(OperationAnalysisContext context, ICaseClauseOperation clause)
    {
        // A plain "case null:" is no pattern, so the type comes from the switch itself, two
        // parents up: clause, section, switch. A constant such as "case 3:" passes null and is not
        // reported.
        if (clause is IPatternCaseClauseOperation pattern)
            CheckPattern(context, pattern.Pattern, "a pattern");
        else if (clause is ISingleValueCaseClauseOperation value)
            CheckNull(context, ((ISwitchOperation)clause.Parent!.Parent!).Value.Type is { } type && value.Value.ConstantValue is { HasValue: true, Value: null } ? type : null, "a pattern");
    }

    /// <summary>A pattern with all that it holds: one report is enough.</summary>
    private static bool CheckPattern(OperationAnalysisContext context, IOperation part, string sign)
    {
        // A discard and "var x" match null as well, so they test nothing and are passed over. All
        // other patterns are judged by the type they narrow to, then by the type they are given.
        if (part is IPatternOperation pattern and not IDiscardPatternOperation and not IDeclarationPatternOperation { MatchesNull: true }
            && (CheckNull(context, pattern.NarrowedType, sign) || CheckNull(context, pattern.InputType, sign)))
            return true;
        // Goes through operations that aren't patterns too, because the parts of "{ Owner: null }"
        // wrap the inner pattern in one that names the member. Any stops at the first report.
        return part.ChildOperations.Any(child => CheckPattern(context, child, sign));
    }

    private static void CheckEquals(OperationAnalysisContext context)
    {
        var test = (IBinaryOperation)context.Operation;
        // An operator of the type's own is left alone; that covers the engine classes, whose ==
        // knows the dead. What remains is the built-in comparison.
        if (test.OperatorKind is not (BinaryOperatorKind.Equals or BinaryOperatorKind.NotEquals) || test.OperatorMethod != null)
            return;
        var other = IsNull(test.RightOperand) ? test.LeftOperand : IsNull(test.LeftOperand) ? test.RightOperand : null;
        // Comparing an interface with null may convert it to object first, which would hide its
        // type. Only implicit conversions are undone: "(object)x == null" keeps the type object
        // and is not reported.
        while (other is IConversionOperation { IsImplicit: true } conversion)
            other = conversion.Operand;
        if (other?.Type.HidesEngineClass() == true)
            CheckNull(context, other.Type, test.OperatorKind == BinaryOperatorKind.Equals ? "==" : "!=");

        static bool IsNull(IOperation o) => o.ConstantValue is { HasValue: true, Value: null };
    }

    private static void CheckDropped(OperationAnalysisContext context)
    {
        var called = ((IExpressionStatementOperation)context.Operation).Operation;
        // In "x?.Run()" the statement holds the conditional access, and the call lies in its
        // second half.
        if (called is IConditionalAccessOperation access)
            called = access.WhenNotNull;
        // The original definition counts, so a generic method that returns T is not reported when
        // T happens to be IEnumerator. The name alone decides, which takes in the generic forms as
        // well.
        if (called is IInvocationOperation { TargetMethod: var method } && method.OriginalDefinition.ReturnType is { Name: "IEnumerator" or "IEnumerable" })
            context.ReportDiagnostic(Diagnostic.Create(s_dropped, called.Syntax.GetLocation(), method.Name));
    }

    private static void CheckBase(OperationBlockAnalysisContext context)
    {
        // An abstract method has no body that could be lost.
        if (context.OwningSymbol is not IMethodSymbol { OverriddenMethod: { IsAbstract: false } overridden } method || !IsCallback(overridden))
            return;
        // A base call anywhere in the body counts, also behind a condition.
        bool calls = context.OperationBlocks.SelectMany(b => b.DescendantsAndSelf()).OfType<IInvocationOperation>()
            .Any(i => i.TargetMethod.Name == method.Name && i.Instance?.Syntax is BaseExpressionSyntax);
        if (!calls)
            context.ReportDiagnostic(Diagnostic.Create(s_noBase, method.Locations[0], method.Name, overridden.ContainingType.Name));
    }

    /// <summary>A callback of the engine that a class below the engine's own has filled; the engine's are empty.</summary>
    private static bool IsCallback(IMethodSymbol overridden)
    {
        // Follows the overrides up to the method that declared the callback first.
        var first = overridden;
        while (first.OverriddenMethod is { } before)
            first = before;
        // When B overrides what A overrode of Component, the overridden method is A's and the
        // first is Component's, so B must call base. For A both are the same method, and nothing
        // is asked. Is makes sure that the class is the engine's and not just named alike.
        return first.ContainingType.Name is "Component" or "DataAsset" or "AnimatorBehaviour" && first.ContainingType.Is(first.ContainingType.Name)
            && !SymbolEqualityComparer.Default.Equals(first.OriginalDefinition, overridden.OriginalDefinition);
    }
}
