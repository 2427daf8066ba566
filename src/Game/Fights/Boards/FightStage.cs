/*
 * Adds to the fight's model what shows it: the screen around the board, and the dictionaries and
 * templates of its views. Cards reach the templates through ICardFight, whose Looks is the same
 * object as MatchPrefabsFactory.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What of one fight stands on the screen: the assets are there once it is loaded.</summary>
public abstract class FightStage : FightModel, ICardFight
{
    private protected FightStage(FightInfo info) : base(info)
    {
    }

    /// <summary>The screen around the board.</summary>
    public FrontGameUI? FrontGameUI { get; set; }

    public override IFightHud? Hud => FrontGameUI;

    /// <summary>
    /// The setter also hands the trap's card id to DisplayedCards, so the two change together; null
    /// sets the id back to 0.
    /// </summary>
    public MatchPrefabsFactory? MatchPrefabsFactory
    {
        get;
        set
        {
            field = value;
            DisplayedCards.OpponentTrapTradingCardId = value == null ? 0 : value.OpponentTrapTradingCardId;
        }
    }
    IFightLooks? ICardFight.Looks => MatchPrefabsFactory;
    bool ICardFight.IsTutorial => Info.FightConfig.IsTuto;
    public OvrinDictionary? OvrinDictionary { get; set; }
    public BoardCellEffectDictionary? BoardCellEffectDictionary { get; set; }
    public CardAnimationMovementDictionnary? CardMovementDictionnary { get; set; }
}
