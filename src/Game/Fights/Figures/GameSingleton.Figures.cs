/*
 * Puts copies of the match prefabs on the board: one template for creatures, and for areas the one
 * that fits the AoePrefabType. Both go through Place, so ZepMain.MatchPrefabsFactory must be set
 * before either is called.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    /// <summary>A creature without a card yet, at a place of the board.</summary>
    public static SummonController CreateSummon(Vector3 isoPosition) => Place(ZepMain.MatchPrefabsFactory!.SummonPrefab, isoPosition);

    public static AoeController CreateAoe(Vector3 isoPosition, AoePrefabType prefabType) => prefabType switch
    {
        AoePrefabType.Clip => Place<AoeController>(ZepMain.MatchPrefabsFactory!.AoeClipPrefab, isoPosition),
        AoePrefabType.Animator => Place<AoeController>(ZepMain.MatchPrefabsFactory!.AoeAnimatorPrefab, isoPosition),
        _ => throw new ArgumentException($"Unhandled AoePrefabType value: {prefabType}", nameof(prefabType)),
    };

    private static T Place<T>(T template, Vector3 isoPosition) where T : BoardObject
    {
        var made = template.Copy();
        // Set on the copy, so the template's own position stays as it was.
        made.LocalIsoPosition = isoPosition;
        return made;
    }
}
