/*
 * Gives a particle renderer the card back of one of the two fighters, chosen once when the
 * component starts; a later change of turn does not swap it.
 */
namespace Corvane.ZEP.Fights.Effects;

/// <summary>Whose card back is meant.</summary>
public enum FighterSide
{
    Allied = 0,
    Opponent = 1,
    Current = 2,
    CurrentOpponent = 3,
}

/// <summary>Lets particles be the backs of a player's cards.</summary>
public sealed partial class SetPlayerCardBackTexture : Component
{
    [Authored] private Particles m_renderer;
    [Authored] private FighterSide m_fighterSide;

    protected override void WhenStarted()
    {
        if (ZepMain.FightInfo is not { } fight)
        {
            EngineLog.Error("Must be used in a fight");
            return;
        }
        var hud = ZepMain.FrontGameUI;
        bool isMyTurn = hud != null && hud.AlliedTurn;
        if (!Enum.IsDefined(m_fighterSide))
            EngineLog.Error($" not handled: {m_fighterSide}");
        // Without a HUD isMyTurn is false, so Current means the opponent and CurrentOpponent the
        // player. An undefined value is logged above and then counts as the player's own side.
        bool isMine = m_fighterSide switch
        {
            FighterSide.Opponent => false,
            FighterSide.Current => isMyTurn,
            FighterSide.CurrentOpponent => !isMyTurn,
            _ => true,
        };
        var back = (isMine ? fight.Allied : fight.Opponent).Customisations.CardBack;
        var picture = back == null ? null : back.BackSprite;
        // Without a back or its sprite, the renderer keeps the sprites it had.
        if (picture != null)
            m_renderer.Sprites = [picture];
    }
}
