using Corvane.ZEP.CardViews;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

// Until the tooltips are there: what things of the board need of them.

/// <summary>What is shown while the pointer rests on something.</summary>
public interface ITooltip
{
    void Create();
    void Release();
}

/// <summary>How cards of the board come and go beside it.</summary>
public sealed partial class CardTooltipParameters : DataAsset;

/// <summary>The card of something on the board.</summary>
public sealed class CardTooltip(CardTooltipParameters parameters, WithCardInstance card, Component about) : ITooltip
{
    public CardTooltipParameters Parameters => parameters;
    public WithCardInstance Card => card;
    public Component About => about;

    public void Create()
    {
    }

    public void Release()
    {
    }
}
