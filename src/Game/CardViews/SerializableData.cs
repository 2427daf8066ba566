using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>Reads records from the files of the data archive, which stays open for the whole run.</summary>
public static class GameDataSerialization
{
    public const string FOLDER = "Assets/Data/bindata/";

    /// <summary>Null, with a line in the log, when the file is missing or no such record.</summary>
    public static T? Deserialize<T>(string path) where T : class
    {
        var file = AssetBundleManager.LoadAssetImmediate<TextAsset>(AssetBundleUtility.BinBundleName, FOLDER + path);
        if (file == null)
        {
            EngineLog.Error($"{path}> there is no such file");
            return null;
        }
        try
        {
            return RecordJson.Read<T>(file.Bytes);
        }
        catch (RecordException e)
        {
            EngineLog.Error($"{path}> {e}");
            return null;
        }
    }

    /// <summary>Reads the records of many assets while the frames go on. Those that can't be read stay without, with a line in the log.</summary>
    public static IEnumerator LoadData<T>(IReadOnlyList<SerializableData<T>> assets) where T : class
    {
        var archive = AssetBundleManager.GetAssetBundle(AssetBundleUtility.BinBundleName)?.AssetBundle;
        yield return Operation.ForEach(assets, asset =>
        {
            try
            {
                if (asset.Data.Gone() && archive?.ReadFile(FOLDER + asset.GetFileName()) is { } file)
                    asset.Data = RecordJson.Read<T>(file.Span);
            }
            catch (Exception e) when (e is not OutOfMemoryException)
            {
                // Below it is read again, and told.
            }
        });
        foreach (var asset in assets)
            asset.LoadData();
    }
}

/// <summary>An asset with pictures and sounds for a record that lies in a file of its own.</summary>
public abstract class SerializableData<T> : DataAsset, IRecordAsset where T : class
{
    /// <summary>Null until it is loaded, and when it can't be.</summary>
    public T? Data { get; set; }

    public abstract string GetFileName();

    /// <summary>Reads the record at the first call.</summary>
    public virtual void LoadData()
    {
        if (Data.Gone())
            Data = GameDataSerialization.Deserialize<T>(GetFileName());
    }
}

/// <summary>An asset that is nothing without its record.</summary>
public interface IRecordAsset
{
    string GetFileName();
}
