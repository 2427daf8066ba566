using com.corvane.zep.data;

namespace Corvane.ZEP.Profiles;

/// <summary>Customisations by god and kind, each once and in their order. Those for all gods are under <see cref="God.None"/>.</summary>
public sealed class CustomisationStructure
{
    private readonly Dictionary<(God, CustomisationType), List<CustomisationId>> m_lists = [];

    public IReadOnlyList<CustomisationId> Get(God god, CustomisationType type) => m_lists.TryGetValue((god, type), out var list) ? list : [];

    /// <summary>False when it was there already.</summary>
    public bool Add(God god, CustomisationType type, CustomisationId id)
    {
        if (!m_lists.TryGetValue((god, type), out var list))
            m_lists.Add((god, type), list = []);
        if (list.Contains(id))
            return false;
        list.Add(id);
        return true;
    }

    public bool Contains(CustomisationId id) => m_lists.Values.Any(l => l.Contains(id));
}
