using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Effects;

/// <summary>How the gods' portraits take part in the fight. Nothing waits for them.</summary>
internal static class GodGestures
{
    private const float LEAN = 5, SHAKE = 7, SWELL = 0.12f;

    /// <summary>He turns to the card that he plays.</summary>
    public static void Lean(FightSide side)
        => Move(side, 0.4f, t => (MathF.Sin(t * MathF.PI) * (side.IsMine() ? -LEAN : LEAN), 0));

    /// <summary>His relic has fallen.</summary>
    public static void Tremble(FightSide side) => Move(side, 0.6f, t => (MathF.Sin(t * 6 * MathF.PI) * SHAKE * (1 - t), -SWELL / 2 * MathF.Sin(t * MathF.PI)));

    /// <summary>He has brought one down.</summary>
    public static void Swell(FightSide side) => Move(side, 0.5f, t => (0, SWELL * MathF.Sin(t * MathF.PI)));

    /// <param name="how">Degrees and growth at a moment from 0 to 1; at its end both are 0.</param>
    private static void Move(FightSide side, float seconds, Func<float, (float Turn, float Growth)> how)
    {
        var screen = ZepMain.FrontGameUI;
        if (screen == null)
            return;
        var face = (side.IsMine() ? screen.PlayerHud : screen.OpponentHud).GodVisual.Transform;
        Tween.Value(face.SceneObject, 0, 1, seconds, t =>
        {
            var (turn, growth) = t < 1 ? how(t) : default;
            (face.LocalEuler, face.LocalScale) = (new(0, 0, turn), new Vector3(1 + growth, 1 + growth, 1));
        });
    }
}
