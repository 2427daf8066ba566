/*
 * Shows the album page and ties it to the album's events until the state ends. Enter loads the
 * collection menu, then the page, and opens the menu last. Terminate lets the base finish before
 * it unloads that menu.
 */
using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Albums;

/// <summary>The player leafs through his album.</summary>
public sealed partial class OfferingsState : BaseCollectionState
{
    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(2);
        yield return this.ShowPage<OfferingUI>(UIMenu.OfferingUI, ui =>
        {
            var album = ZepMain.OfferingsManager;
            album.OnOfferingStateChanged += ui.Refresh;
            album.OnOfferingSheetStateChanged += ui.SetSheetCompletion;
            this.AtEnd(() =>
            {
                // OfferingsManager outlives the page, so it would go on calling it. Both handlers
                // are gone before RevealPage runs.
                album.OnOfferingStateChanged -= ui.Refresh;
                album.OnOfferingSheetStateChanged -= ui.SetSheetCompletion;
                ui.RevealPage();
            });
            ui.OpenOnNewlyOwned();
        });
        OpenCollectionMenuUI();
    }

    public override void OnOfferingMenuSelected()
    {
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        yield return UnloadCollectionMenu(transition, nextState);
    }
}
