/*
 * Takes the fight down when its end state is left. Entering only switches the top bar's menu;
 * Terminate destroys the fight's objects, waits a frame, then unloads the bundle and exchanges the
 * sounds. Both of its arguments go unused, so the clearing is the same whatever state follows.
 */
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The fight is over. Leaving this state takes away all that was loaded for it.</summary>
public partial class EndFightState : FightStateBehaviour
{
    public override IEnumerator Enter()
    {
        SetMenu();
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        if (UICreator.Instance.HasUI(UIMenu.FrontGameUI))
            UICreator.Instance.UnloadUI(UIMenu.FrontGameUI);
        // Either may be missing, so each is checked by itself.
        foreach (var made in new Component?[] { ZepMain.MatchTooltipFactory, ZepMain.Playground })
        {
            if (made != null)
                made.SceneObject.Destroy();
        }
        SetMenu();
        var game = GameSingleton.Instance;
        if (game != null)
        {
            game.CameraBoard!.SceneObject.Active = false;
            game.CameraUI!.Clear = Clear.Colour;
        }
        // Both objects have given up their places by then.
        yield return null;
        AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.MatchPrefabFactories, unloadAllLoadedObjects: false);
        var audio = ZepMain.AudioManager;
        if (audio != null && audio.Initialized)
        {
            // The fight's banks go before the menu's are loaded, so both sets needn't be held at
            // once.
            foreach (var category in new[] { AudioConfiguration.Category.Environment, AudioConfiguration.Category.Summon,
                AudioConfiguration.Category.Aoe, AudioConfiguration.Category.God, AudioConfiguration.Category.Fight })
                audio.UnloadBanks(category);
            yield return audio.LoadBanks(AudioConfiguration.Category.Menu);
        }
        if (ZepMain.PrefabFactory is var cards && cards != null)
            cards.ForgetCards();
        if (ZepMain.DeckConfiguration is var looks && looks != null)
            looks.ForgetReserve();
        // Comes last, so the flag still stands while the sounds load and the cards are forgotten.
        MemoryManager.InMatch = false;
    }

    private static void SetMenu()
    {
        var topUI = UICreator.Instance.TopUI;
        // Without fight info the comparison with true fails, which gives the ordinary menu.
        if (topUI != null)
            topUI.GameMenu.SetState(ZepMain.FightInfo?.FightConfig.IsTuto == true ? GameMenuUI.State.TutoMenu : GameMenuUI.State.Menu);
    }
}
