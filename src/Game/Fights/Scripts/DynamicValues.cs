/*
 * Lets an authored setting hold either a literal or a reference that is resolved only when
 * GetValue receives the playing script. Parse picks the kind from the text: the float and string
 * families look for a leading '%', while fx keys go by the enum name before the dot. The constant
 * classes keep just the name and ask the ScriptSequence at each call, so the same name can stand
 * for different values in different scripts.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Effects;

namespace Corvane.ZEP.Fights.Scripts;

// Values of steps that are either written down or the name of one of the script's constants. They are looked up when a step plays.
// Where an author writes them as text, a name stands for a constant if it begins with '%'.

[Authored]
public abstract partial class DynamicFloat
{
    public abstract float GetValue(ScriptSequence script);

    public static implicit operator DynamicFloat(float value) => new DynamicFloatValue(value);

    /// <summary>
    /// "%Speed" becomes a constant named Speed, and "0.5" with an invariant culture the number
    /// itself. Other text that is no number throws FormatException here, while a constant's name is
    /// not checked before GetValue.
    /// </summary>
    public static DynamicFloat Parse(string text, IFormatProvider culture)
        => text.StartsWith('%') ? new DynamicFloatConstant { Value = text[1..] } : new DynamicFloatValue(float.Parse(text, NumberStyles.Float, culture));
}

public sealed partial class DynamicFloatValue : DynamicFloat
{
    public DynamicFloatValue()
    {
    }

    public DynamicFloatValue(float value) => Value = value;

    [Authored] public float Value { get; set; }

    public override float GetValue(ScriptSequence script) => Value;
}

public sealed partial class DynamicFloatConstant : DynamicFloat
{
    [Authored] public string? Value { get; set; }

    public override float GetValue(ScriptSequence script) => script.GetFloat(Value);
}

[Authored]
public abstract partial class DynamicString
{
    public abstract string? GetValue(ScriptSequence script);

    /// <summary>
    /// Other text is taken as it is, so culture plays no part; a literal that starts with '%' can't
    /// be written this way.
    /// </summary>
    public static DynamicString Parse(string text, IFormatProvider culture)
        => text.StartsWith('%') ? new DynamicStringConstant { Value = text[1..] } : new DynamicStringValue { Value = text };
}

public sealed partial class DynamicStringValue : DynamicString
{
    [Authored] public string? Value { get; set; }

    public override string? GetValue(ScriptSequence script) => Value;
}

public sealed partial class DynamicStringConstant : DynamicString
{
    [Authored] public string? Value { get; set; }

    public override string? GetValue(ScriptSequence script) => script.GetString(Value);
}

/// <summary>Under which key a lasting effect is known.</summary>
[Authored]
public abstract partial class DynamicFxKey
{
    /// <summary>
    /// Prototypes that Parse asks in turn; With returns a new object, so these shared ones stay
    /// unchanged. A new kind of key must be added here to be readable from text.
    /// </summary>
    private static readonly DynamicFxKey[] s_kinds =
    [
        new FxKeyFightObjectEventScript(), new FxKeyexternalScriptEnum(), new FxKeyFightObjectEventEffect(),
        new FxKeyFightObjectCapacity(), new FxKeySummonProperty(), new FxKeyPersistentFx(),
    ];

    public abstract FxKey GetValue(ScriptSequence script);

    /// <summary>As "SummonProperty.Rooted".</summary>
    public static DynamicFxKey Parse(string text, IFormatProvider culture)
        => s_kinds.Select(k => k.With(text)).FirstOrDefault(k => k != null) ?? throw new FormatException();

    /// <summary>Another key of the same kind; null when the text means another kind.</summary>
    protected abstract DynamicFxKey? With(string text);
}

public abstract partial class FxKeyOf<TSelf, T> : DynamicFxKey
    where TSelf : FxKeyOf<TSelf, T>, new()
    where T : struct, Enum
{
    private static readonly string s_prefix = typeof(T).Name + ".";

    [Authored] public T Value { get; set; }

    /// <summary>
    /// The enum type is part of the key, so equal numbers from two enums stay different keys.
    /// </summary>
    public override FxKey GetValue(ScriptSequence script) => new(typeof(T), Convert.ToInt32(Value, CultureInfo.InvariantCulture));

    /// <summary>
    /// "SummonProperty.Rooted" loses the 15 characters of its prefix and "Rooted" is parsed. A
    /// known prefix with an unknown member throws ArgumentException from Enum.Parse, not the
    /// FormatException of Parse.
    /// </summary>
    protected override DynamicFxKey? With(string text)
        => text.StartsWith(s_prefix, StringComparison.Ordinal) ? new TSelf { Value = Enum.Parse<T>(text[s_prefix.Length..]) } : null;
}

[Authored] public sealed partial class FxKeyFightObjectEventScript : FxKeyOf<FxKeyFightObjectEventScript, FightObjectEventScript>;
[Authored] public sealed partial class FxKeyexternalScriptEnum : FxKeyOf<FxKeyexternalScriptEnum, ExternalScriptEnum>;
[Authored] public sealed partial class FxKeyFightObjectEventEffect : FxKeyOf<FxKeyFightObjectEventEffect, FightObjectEventEffect>;
[Authored] public sealed partial class FxKeyFightObjectCapacity : FxKeyOf<FxKeyFightObjectCapacity, FightObjectCapacity>;
[Authored] public sealed partial class FxKeySummonProperty : FxKeyOf<FxKeySummonProperty, SummonProperty>;
[Authored] public sealed partial class FxKeyPersistentFx : FxKeyOf<FxKeyPersistentFx, PersistentFx>;
