using Corvane.ZEP.Accounts;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    /// <summary>Run once the archives are open.</summary>
    public IEnumerator Initialize()
    {
        yield return MakeLasting();
        var topUI = TopUI;
        if (topUI != null)
            topUI.GameMenu.SetState(GameMenuUI.State.Login);
        yield return TakePopupTemplate();
    }

    /// <summary>The screens that live as long as the game, a line each. They are there, but closed, when the first state is entered.</summary>
    private IEnumerator MakeLasting()
    {
        yield return MakeLasting<TopUI>(UIMenu.TopUI); // the login screens may have brought theirs
        yield return MakeLasting<NotificationUI>(UIMenu.NotificationUI);
        yield return MakeLasting<ChatUI>(UIMenu.ChatUI);
        if (TopUI.Is(out TopUI? top))
            LinkBar(top);
        LinkNotes();
    }

    /// <summary>What the buttons of the bar open.</summary>
    private void LinkBar(TopUI top)
    {
        if (GetUI<ChatUI>(UIMenu.ChatUI).Is(out ChatUI? chat))
            chat.OpenFrom(top);
        top.OnLadderClick += () =>
        {
            if (GetUI<MainMenuUI>(UIMenu.MainMenuUI).Is(out MainMenuUI? menu))
                menu.SwitchOpenLadder();
        };
        top.OnOfferingsClick += () =>
        {
            if (GetUI<MainMenuUI>(UIMenu.MainMenuUI).Is(out MainMenuUI? menu))
                menu.OnOfferingsButtonClicked();
        };
        top.CurrencyCount.OnShopClick += GoToShop;
        _ = new GuestMenu(top.GameMenu);
    }

    private static void GoToShop()
    {
        var states = MainStateMachine.Instance;
        if (states == null || states.CurrentState.Is(out ShopState? _))
            return;
        states.CallAway(() =>
        {
            ShopModel.ShopOpenState = ShopModel.State.Booster;
            states.Goto<ShopState>();
        });
    }

    private void LinkNotes()
    {
        if (GetUI<NotificationUI>(UIMenu.NotificationUI).Is(out NotificationUI? notes))
        {
            ZepMain.FollowPlayer(notes, player => player.VelorShopManager.OnGameActionConsumed += notes.AddGameAction,
                player => player.VelorShopManager.OnGameActionConsumed -= notes.AddGameAction);
        }
    }

    private IEnumerator MakeLasting<T>(UIMenu menu) where T : ScreenBase => CreateUIAsync<T>(menu, CanvasLevel.Top, unloadBundle: true);

    /// <summary>Pop-ups come from the program's own resources until their archive can be had.</summary>
    private IEnumerator TakePopupTemplate()
    {
        string archive = BundleOf(UIMenu.PopupInfoUI), name = GetPrefabName(UIMenu.PopupInfoUI);
        var opening = AssetBundleManager.LoadAssetBundle(archive);
        yield return opening;
        if (opening is not { Error: null })
            yield break;
        var loading = AssetBundleManager.LoadAsset<SceneObject>(archive, name);
        yield return loading;
        var template = loading.GetAsset<SceneObject>();
        if (template == null)
            EngineLog.Error($"[UICreator] There is no template '{name}' in '{archive}'.");
        else
            m_popupPrefab = template;
        AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: false, unloadDependencies: true);
    }
}
