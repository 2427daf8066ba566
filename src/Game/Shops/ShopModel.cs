using com.corvane.zep.data;

namespace Corvane.ZEP.Shops;

/// <summary>Which page of the shop is seen. Tabs and pages set it, and the shop follows.</summary>
public static class ShopModel
{
    public enum State
    {
        Booster = 0,
        OpenBooster = 1,
        ArticlesListCustos = 2,
        ArticlesListPacks = 3,
        ArticlesListZubels = 4,
    }

    private static State s_currentState;

    public static event Action<State>? OnStateChanged;

    /// <summary>Somebody wants the shop to be left.</summary>
    public static event Action? OnCloseRequest;

    public static State CurrentState
    {
        get => s_currentState;
        set
        {
            if (s_currentState == value)
                return;
            s_currentState = value;
            OnStateChanged?.Invoke(value);
        }
    }

    /// <summary>The category that the list of articles shows.</summary>
    public static ShopCategoryId CurrentShopCategory { get; set; }

    /// <summary>The page on which the shop opens.</summary>
    public static State ShopOpenState { get; set; } = State.Booster;

    public static void RequestClose() => OnCloseRequest?.Invoke();
}
