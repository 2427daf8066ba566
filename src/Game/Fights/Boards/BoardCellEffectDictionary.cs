/*
 * Looks up authored settings for board movements by name, so that scripts can ask for one without
 * knowing its numbers. Single-cell moves have one table; effects over many cells have a table for
 * each kind, and the kind picks the table before the name is tried. Loading ends with a pass that
 * marks the base height waves, which has to come before their parameters are used. A lookup that
 * finds nothing gives null, so callers must check.
 */
namespace Corvane.ZEP.Fights.Boards;

/// <summary>How a single cell rises or sinks.</summary>
public sealed partial class HeightAnimationDefinition
{
    [Authored] public float Height { get; private set; }
    [Authored] public float Duration { get; private set; } = 1;
    /// <summary>
    /// Maps the share of time passed to the share of the way covered. In BoardCell's animation,
    /// going from 0 to 0.5, a curve value of 0.5 gives 0.25; the last step sets the exact height
    /// whatever the curve ends on.
    /// </summary>
    [Authored] public Curve Curve { get; private set; } = new(new(0, 0, 0, 0), new(1, 1, 0, 0));
    [Authored] public string AudioAsset { get; private set; } = "";
}

/// <summary>The movements of the board's cells, by names that scripts know.</summary>
public sealed partial class BoardCellEffectDictionary : DataAsset
{
    [Authored] private Dictionary<string, HeightAnimationDefinition> m_heightAnimationDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_circleEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_discEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_rectangleEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_areaEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_crossWaveEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_crossEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_columnWaveEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_columnEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_lineWaveEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_lineEffectDefinitions = [];
    [Authored] private Dictionary<string, BoardCellEffectParameters> m_baseHeightLineWaveEffectDefinitions = [];

    public HeightAnimationDefinition? GetHeightAnimation(string name) => m_heightAnimationDefinitions.GetValueOrDefault(name);

    /// <summary>
    /// One name may stand in several tables with different values, so a name found under Circle can
    /// be null under Disc. The object returned is the table's own: changing it changes it for later
    /// lookups too.
    /// </summary>
    public BoardCellEffectParameters? GetEffectParameters(string name, BoardCellEffect.Type type) => type switch
    {
        BoardCellEffect.Type.Circle => m_circleEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Disc => m_discEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Rectangle => m_rectangleEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Area => m_areaEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.CrossWave => m_crossWaveEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Cross => m_crossEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.ColumnWave => m_columnWaveEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Column => m_columnEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.LineWave => m_lineWaveEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.Line => m_lineEffectDefinitions.GetValueOrDefault(name),
        BoardCellEffect.Type.LineWaveBaseHeight => m_baseHeightLineWaveEffectDefinitions.GetValueOrDefault(name),
        _ => null,
    };

    protected override void AfterLoad()
    {
        // Lookups hand out these same objects, so one pass is enough.
        foreach (var wave in m_baseHeightLineWaveEffectDefinitions.Values)
            wave.IsBaseHeight = true;
    }
}
