using com.corvane.zep.data;

namespace Corvane.ZEP.Customisations;

/// <summary>What every player has without unlocking it, and where it stands for each god.</summary>
public sealed class DefaultCustos
{
    private readonly Dictionary<God, Dictionary<CustomisationSlotType, CustomisationData>> m_defaultSlots;

    /// <summary>A god's own default goes before everybody's; of two alike the later one stays.</summary>
    public DefaultCustos(IEnumerable<CustomisationData> customisations)
    {
        DefaultUnlocked = [.. customisations.Where(c => c.IsUnlockedByDefault())];
        m_defaultSlots = Enum.GetValues<God>().Where(g => g != God.None).ToDictionary(g => g, _ => new Dictionary<CustomisationSlotType, CustomisationData>());
        foreach (var customisation in DefaultUnlocked.OrderBy(c => c.God != God.None))
        {
            var slot = customisation.DefaultSlot();
            foreach (var (god, slots) in m_defaultSlots)
            {
                if (customisation.God == God.None || customisation.God == god)
                    slots[slot] = customisation;
            }
        }
    }

    public IReadOnlyList<CustomisationData> DefaultUnlocked { get; }

    /// <summary>Slots without a default are left out.</summary>
    public Dictionary<CustomisationSlotType, uint> GetCustos(God god)
        => m_defaultSlots.TryGetValue(god, out var slots) ? slots.ToDictionary(s => s.Key, s => s.Value.Id.Value) : [];
}
