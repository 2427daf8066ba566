using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>The steps of a script, in their order.</summary>
[Authored]
public sealed partial class SequenceData
{
    [Authored] public List<BaseInstruction> Sequence { get; set; } = [];
}

/// <summary>
/// How one thing that happens in a fight is seen: steps, and the named things that they use. Its author writes the steps with it, or
/// they lie in a file of their own among the game's data.
/// </summary>
public sealed partial class ScriptSequence : DataAsset
{
    private const string FOLDER = "sequences/";

    [Authored] private List<BaseInstruction> m_steps = [];

    /// <summary>Names the file of the steps.</summary>
    [Authored] public string Uuid { get; private set; } = "";
    [Authored] public List<FloatConstant> Floats { get; private set; } = [];
    [Authored] public List<StringConstant> Strings { get; private set; } = [];
    [Authored] public List<GameObjectConstant> Prefabs { get; private set; } = [];
    [Authored] public List<ScriptSequenceConstant> Sequences { get; private set; } = [];

    /// <summary>Null until it is loaded, and when it can't be.</summary>
    public SequenceData? Data { get; private set; }

    public string GetVisibleName() => Name;
    public string GetFileName() => $"{FOLDER}{Uuid}.json";
    public static SequenceData CreateNewData() => new();

    // The first of a name counts.
    public float GetFloat(string? name) => Floats.Find(c => c.Name == name)?.Value ?? 0;
    public string? GetString(string? name) => Strings.Find(c => c.Name == name)?.Value;

    // Neither scripts of fights nor the shared looks need to be listed.
    public ScriptSequence? GetScriptSequence(string? name)
        => Sequences.Find(c => c.Name == name) is { } listed ? listed.Value
            : string.IsNullOrEmpty(name) ? null : AssetBundleManager.LoadAssetImmediate<ScriptSequence>(AssetBundleUtility.MatchPrefabFactories, name);

    public SceneObject? GetPrefab(string? name)
        => Prefabs.Find(c => c.Name == name) is { } listed ? listed.Value : string.IsNullOrEmpty(name) ? null : Content.Shared<SceneObject>(name);

    /// <summary>Loads all that the steps will show, so that nothing stops for it later.</summary>
    public void Prepare()
    {
        LoadData();
        Data?.Sequence.ForEach(PrepareStep);
    }

    /// <summary>Reads the steps once; after a failure the next call tries again.</summary>
    public void LoadData()
    {
        if (Data != null)
            return;
        if (Uuid.Length == 0)
        {
            Data = new() { Sequence = m_steps };
            return;
        }
        try
        {
            var file = AssetBundleManager.LoadAssetImmediate<TextAsset>(AssetBundleUtility.BinBundleName, GameDataSerialization.FOLDER + GetFileName());
            Data = ScriptJson.Read(file == null ? throw new FileNotFoundException("there is no such file") : file.Bytes);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            EngineLog.Error($"{GetFileName()}> {e.Message}");
        }
    }

    private void PrepareStep(BaseInstruction step)
    {
        for (var record = TypeRecord.Of(step.GetType()); record != null; record = record.Base)
        {
            foreach (var member in record.Members)
            {
                if (member.Type == typeof(PrefabName))
                    GetPrefab((PrefabName?)member.Read(step));
                else if (member.Type == typeof(List<BaseInstruction>))
                    ((List<BaseInstruction>)member.Read(step)!).ForEach(PrepareStep);
            }
        }
    }
}

/// <summary>Something that steps call by a name.</summary>
[Authored]
public abstract partial class BaseScriptConstant
{
    [Authored] public string Name { get; set; } = "";
}

public sealed partial class FloatConstant : BaseScriptConstant
{
    [Authored] public float Value { get; set; }
}

public sealed partial class StringConstant : BaseScriptConstant
{
    [Authored] public string? Value { get; set; }
}

public sealed partial class GameObjectConstant : BaseScriptConstant
{
    [Authored] public SceneObject? Value { get; set; }
}

public sealed partial class ScriptSequenceConstant : BaseScriptConstant
{
    [Authored] public ScriptSequence? Value { get; set; }
}

/// <summary>What a script calls a template. In written scripts it is the name of one.</summary>
public sealed partial class PrefabName : IAssetName
{
    [Authored] public string Asset { get; set; } = "";

    public Type Kind => typeof(SceneObject);

    public static implicit operator PrefabName(string name) => new() { Asset = name };
    public static implicit operator string?(PrefabName? name) => name?.Asset;
}

/// <summary>What a script calls another one. In written scripts it is the name of one.</summary>
public sealed partial class ScriptName : IAssetName
{
    [Authored] public string Asset { get; set; } = "";

    public Type Kind => typeof(ScriptSequence);

    public static implicit operator ScriptName(string name) => new() { Asset = name };
    public static implicit operator string?(ScriptName? name) => name?.Asset;
}
