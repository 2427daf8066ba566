using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>How one fight shows what happens; there once it is loaded.</summary>
public abstract class FightScripts : FightStage
{
    private protected FightScripts(FightInfo info) : base(info)
    {
    }

    public CardScriptDictionary? CardScriptDictionary { get; set; }
    public FightObjectScriptDictionary? FightObjectScriptDictionary { get; set; }
}
