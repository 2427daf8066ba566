/*
 * Runs the album as a state of the collection. Enter loads the menu and the archives before it
 * shows the page, ties the page to the offerings manager and to the language, and opens the menu
 * last; Terminate lets the base end first and then unloads the menu.
 */
using Corvane.Core;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>The player leafs through his album.</summary>
public sealed partial class OfferingsState : BaseCollectionState
{
    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(2);
        // Pages show what of it can be won.
        yield return this.HoldArchive(AssetBundleUtility.CustomisationBundle);
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        yield return this.ShowPage<OfferingUI>(UIMenu.OfferingUI, ui =>
        {
            var album = ZepMain.OfferingsManager;
            var game = GameSingleton.Instance;
            album.OnOfferingStateChanged += ui.Refresh;
            album.OnOfferingSheetStateChanged += ui.SetSheetCompletion;
            game.OnLanguageChanged += ui.OnLanguageChanged;
            // The manager and the game aren't owned by this state, so handlers left on them would
            // go on calling its page.
            this.AtEnd(() =>
            {
                album.OnOfferingStateChanged -= ui.Refresh;
                album.OnOfferingSheetStateChanged -= ui.SetSheetCompletion;
                game.OnLanguageChanged -= ui.OnLanguageChanged;
            });
            ui.OpenOnNewlyOwned();
        });
        OpenCollectionMenuUI();
    }

    /// <summary>
    /// The album is what this state shows already, so choosing it changes nothing.
    /// </summary>
    public override void OnOfferingMenuSelected()
    {
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        yield return UnloadCollectionMenu(transition, nextState);
    }
}
