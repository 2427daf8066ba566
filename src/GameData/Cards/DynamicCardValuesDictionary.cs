namespace Corvane.ZEP.Cards;

/// <summary>A counter on a card; its end value lies above or below its start.</summary>
public sealed record CardCounter(int CurrentValue, int InitialValue, int MaxValue);

/// <summary>What the server changed on the cards of one fight.</summary>
public sealed class DynamicCardValuesDictionary
{
    private readonly Dictionary<CardInstanceId, CardCharac> m_modifications = [];
    private readonly Dictionary<CardInstanceId, CardCounter> m_counters = [];

    public void AddModification(CardInstanceId card, CardCharac values) => m_modifications[card] = values;

    public CardCharac? GetModification(CardInstanceId card) => m_modifications.GetValueOrDefault(card);

    public void SetCounter(CardInstanceId card, CardCounter counter) => m_counters[card] = counter;

    public CardCounter? GetCounter(CardInstanceId card) => m_counters.GetValueOrDefault(card);

    public void Clear()
    {
        m_modifications.Clear();
        m_counters.Clear();
    }
}
