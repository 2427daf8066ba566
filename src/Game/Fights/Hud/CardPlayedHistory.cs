using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The cards that were played last, the newest on top.</summary>
public sealed partial class CardPlayedHistory : Component
{
    public event Action? OnItemClick;

    public void Add(CardInstance card, FightSide side)
    {
    }

    internal void Click() => OnItemClick?.Invoke();
}
