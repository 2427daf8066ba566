using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Values;

/// <summary>A change as the server reports it; the change asked for can differ from what came of it.</summary>
public readonly record struct ValueModif(int ValueBefore, int ValueAfter, int Modification)
{
    public static ValueModif From(ValueModification change) => new(change.ValueBefore, change.ValueAfter, change.Modification);
}
