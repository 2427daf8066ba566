using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Figures;

internal static class Fading
{
    /// <summary>Lets a picture appear or vanish; what can't be seen is switched off.</summary>
    public static int To(TintedSpriteRenderer picture, float alpha, float seconds) => Tween.Value(picture.SceneObject, picture.Color.A, alpha, seconds, a =>
    {
        picture.Color = picture.Color.WithAlpha(a);
        picture.SceneObject.Active = a > 0;
    });
}
