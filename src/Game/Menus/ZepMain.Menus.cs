using Corvane.ZEP.Menus;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>There is other news, since an account was loaded.</summary>
    public static event Action? OnNewsManagerChanged;

    /// <summary>The news for the account that was loaded last.</summary>
    public static NewsManager? NewsManager { get; private set; }

    public static void SetupNewsManager()
    {
        NewsManager = new();
        NewsManager.RequestNews();
        OnNewsManagerChanged?.Invoke();
    }
}
