using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Tutorials;

/// <summary>What the gods say in a lesson. The build makes it from the table of their words.</summary>
public sealed partial class TutoData : DataAsset
{
    private Dictionary<string, TutoDialog>? m_byContext;

    [Authored] public List<TutoDialog> Dialogs { get; private set; } = [];

    /// <summary>The turns of the lesson's moments.</summary>
    [Authored] public Dictionary<string, int> Moments { get; private set; } = [];

    /// <summary>By the name with which the script asks.</summary>
    public IReadOnlyDictionary<string, TutoDialog> DialogsDictionary
        => m_byContext?.Count == Dialogs.Count ? m_byContext : m_byContext = Dialogs.ToDictionary(static d => d.Context);

    public TutoDialog Find(Enum words) => DialogsDictionary[words.ToString()];

    /// <summary>In which turn the author wants a moment.</summary>
    public int TurnOf(Enum moment) => Moments[moment.ToString()];
}

public sealed partial class TutoDialog
{
    [Authored] public string Context { get; private set; } = "";
    [Authored] public List<TutoSentence> Sentences { get; private set; } = [];

    /// <summary>The player can do nothing else meanwhile, and who started it waits for its end.</summary>
    [Authored] public bool Blocking { get; private set; } = true;

    /// <summary>Seconds before the first sentence.</summary>
    [Authored] public float Delay { get; private set; }

    /// <summary>For hints that only want words.</summary>
    public string FirstSentence => Sentences.Count == 0 ? "" : GameSingleton.GetText(Sentences[0].TradKey);
}

public sealed partial class TutoSentence
{
    /// <summary>Names its text.</summary>
    [Authored] public string Guid { get; private set; } = "";
    [Authored] public FightSide Side { get; private set; }

    /// <summary>A voice, if there is one.</summary>
    [Authored] public string Audio { get; private set; } = "";

    /// <summary>In seconds; with 0 as long as it takes to read.</summary>
    [Authored] public float Duration { get; private set; }
    [Authored] public float Delay { get; private set; }

    public string TradKey => LanguageConstants.PREFIX_TUTO_DIALOG + Guid;
}
