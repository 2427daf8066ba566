using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Sounds;

/// <summary>Where a bank lies, and with which others it is loaded.</summary>
public sealed partial class BankInfo
{
    [Authored] public string Name { get; private set; } = "";
    [Authored] public string BundleName { get; private set; } = "";
    [Authored] public AudioConfiguration.Category Category { get; private set; }

    /// <summary>There is one a language; its name ends in the language's code.</summary>
    [Authored] public bool Localized { get; private set; }

    internal bool IsFor(string languageCode)
        => Name.Length > 0 && BundleName.Length > 0 && (!Localized || Name.EndsWith(languageCode, StringComparison.Ordinal));
}

/// <summary>All banks beside the one that is always there.</summary>
public sealed partial class AudioConfiguration : DataAsset
{
    public enum Category
    {
        None = 0,
        Master = 1,
        All = 2,
        Fight = 3,
        Menu = 4,
        Tutorial = 5,
        Environment = 10,
        God = 11,
        Summon = 12,
        Aoe = 13,
    }

    [Authored] public List<BankInfo> Banks { get; private set; } = [];
}

/// <summary>A bank, shared by all who load it.</summary>
internal sealed class BankState(string name, string bundleName)
{
    private Bank? m_bank;
    private bool m_loading;

    internal string Name { get; } = name;

    internal bool Loaded => m_bank != null;

    /// <summary>Also ends when the bank can't be had, and when somebody else is loading it already.</summary>
    internal IEnumerator Load()
    {
        while (m_loading)
            yield return null;
        if (Loaded)
            yield break;
        m_loading = true;
        bool isHeld = false;
        try
        {
            var archive = AssetBundleManager.LoadAssetBundle(bundleName);
            yield return archive;
            isHeld = archive is { Error: null };
            var bank = isHeld && archive!.AssetBundle is { } open ? SoundSystem.Load(open, Name + ".bytes") : null;
            if (bank == null)
            {
                EngineLog.Error($"[AudioManager] Failed to load the asset named '{Name}' in the bank named '{bundleName}'.");
                yield break;
            }
            while (bank.State == Engine.BankState.Loading)
                yield return null;
            if (bank.State == Engine.BankState.Loaded)
                m_bank = bank;
            else
                EngineLog.Error($"[AudioManager] Unable to load bank '{Name}': {bank.Error}");
        }
        finally
        {
            m_loading = false;

            // The bank has what it needs.
            if (isHeld)
                AssetBundleManager.UnloadAssetBundle(bundleName);
        }
    }

    /// <summary>What plays plays on.</summary>
    internal void Unload()
    {
        if (m_bank == null)
            return;
        SoundSystem.Unload(m_bank);
        m_bank = null;
    }
}

/// <summary>The loading of some banks, which a routine can wait for.</summary>
public sealed class AsyncBankLoadOperation : Waitable
{
    private readonly BankState[] m_banks;

    internal AsyncBankLoadOperation(BankState[] banks)
    {
        m_banks = banks;
        IsDone = banks.All(b => b.Loaded);
    }

    public bool IsDone { get; private set; }

    /// <summary>Stays below 1 when a bank can't be had.</summary>
    public float Progress => m_banks.Length == 0 ? 1 : (float)m_banks.Count(b => b.Loaded) / m_banks.Length;

    public override bool KeepWaiting => !IsDone;

    internal IEnumerator Load()
    {
        try
        {
            foreach (var bank in m_banks)
                yield return Routine.Safe(bank.Load());
        }
        finally
        {
            IsDone = true;
        }
    }
}
