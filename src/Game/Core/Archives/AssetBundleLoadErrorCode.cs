namespace Corvane.ZEP.Core.Archives;

/// <summary>Why loading failed, as a number that players can tell the support.</summary>
public readonly record struct AssetBundleLoadErrorCode(int Code)
{
    public static readonly AssetBundleLoadErrorCode ERR_NONE = new(0);
    public static readonly AssetBundleLoadErrorCode ERR_DEFINITION = new(10);
    public static readonly AssetBundleLoadErrorCode ERR_CACHE = new(20);
    public static readonly AssetBundleLoadErrorCode ERR_CANCELLED = new(40);
    public static readonly AssetBundleLoadErrorCode ERR_WEBREQUEST = new(WEB_REQUEST);
    public static readonly AssetBundleLoadErrorCode ERR_LOAD = new(LOAD);

    private const int WEB_REQUEST = 1000, LOAD = 2000, MAX = 3000;

    public static implicit operator int(AssetBundleLoadErrorCode code) => code.Code;

    /// <summary>The code of a download that ended with an HTTP status; 0 and less when there was no answer.</summary>
    public static AssetBundleLoadErrorCode OfWebRequest(long status) => new(WEB_REQUEST + status switch
    {
        0 => 0,
        >= 100 and <= 599 => (int)status,
        -1 => 11,
        < 0 => 99,
        _ => 1,
    });

    /// <summary>Whether trying again may help.</summary>
    public static bool IsRecoverable(int code)
        => code is > WEB_REQUEST and < LOAD ? IsHttpCodeRecoverable(code - WEB_REQUEST) : code is > LOAD and < MAX && IsHttpCodeRecoverable(code - LOAD);

    public static bool IsHttpCodeRecoverable(long status) => status is (>= 100 and < 400) or 408 or 429 or 499;

    /// <summary>What to tell the player, with the code on a line of its own.</summary>
    public static string GetErrorMessage(int code, i18nBootKey contextKey)
    {
        if (code == ERR_NONE)
            return GameSingleton.GetText(contextKey);
        var cause = contextKey;
        if (code is >= WEB_REQUEST and < LOAD)
            cause = i18nBootKey.MSG_BNDL_WEB_ERROR;
        else if (code == ERR_CACHE)
            cause = i18nBootKey.MSG_BNDL_CACHING_ERROR;
        return $"{GameSingleton.GetText(cause)}\n{GameSingleton.GetText(i18nBootKey.ERROR_CODE, code)}";
    }
}
