using com.corvane.zep.data;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;
using ShopItem = Corvane.ZEP.Shops.ShopItem;

namespace Corvane.ZEP.Menus;

// The wheel, and the offer of the day.
public sealed partial class MainMenuUI
{
    [Authored] private AnimatedMenu m_specialPackButtonAnimated;
    [Authored] private ShopItem m_packShopItem;
    [Authored] private Button m_packDetailButton;

    private EllundicWheelUI? m_ellundicWheel;

    public event Action<EllundicWheelUI>? OnEllundicWheelDisplayed;
    public event Action<ShopItem>? OnPackClick;

    /// <summary>With a prize the bar comes forward, and its buttons lie where the wheel's own were.</summary>
    private bool IsAtWheel => m_ellundicWheel != null && m_ellundicWheel.IsOpen;

    public void TurnWheel(Reward reward)
    {
        if (IsAtWheel)
            m_ellundicWheel!.Run(reward);
        else
            new RewardDisplayHelper().Execute(EndOfGamesHelper.CreateEndOfGameGains(reward), canvasLevel: CanvasLevel.Top); // the wheel was left before it turned
    }

    /// <summary>The first bundle that can still be bought; an event needs the place for itself.</summary>
    public void RefreshshopEntries()
    {
        if (this == null || !IsOpen)
            return;
        var pack = m_eventUI.SceneObject.Active ? null : Player.GetValidShopItemByCategory(ShopUI.PackCategoryId).FirstOrDefault();
        if (pack is ShopEntry entry)
            m_packShopItem.Init(entry, 1);
        else if (pack is BackofficeShopEntry article)
            m_packShopItem.Init(Player.VelorShopManager.BackofficeArticles[article.Key!], 1);
        Show(m_specialPackButtonAnimated, pack != null);
    }

    private void OnWheelButtonClicked()
    {
        if (!ZepMain.QuestManagerUI.Running && !IsAtWheel)
            Run(this.ShowWindow<EllundicWheelUI>(UIMenu.EllundicWheelUI, Fill, CanvasLevel.Top));

        void Fill(EllundicWheelUI wheel)
        {
            m_ellundicWheel = wheel;
            OnEllundicWheelDisplayed?.Invoke(wheel);
            if (!Player.IsTutorialBlockDone(TutorialBlock.EllundicWheel) && Player.WheelTokens > 0)
                wheel.OnOpenComplete += wheel.Tutorial;
        }
    }
}
