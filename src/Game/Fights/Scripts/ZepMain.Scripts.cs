using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Plays presentation scripts; there as long as the board is.</summary>
    public static ScriptManager? ScriptManager { get; set; }

    public static CardScriptDictionary? CardScriptDictionary => (CardFight as FightScripts)?.CardScriptDictionary;
    public static FightObjectScriptDictionary? FightObjectScriptDictionary => (CardFight as FightScripts)?.FightObjectScriptDictionary;
}
