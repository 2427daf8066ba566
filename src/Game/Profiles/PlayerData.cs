namespace Corvane.ZEP.Profiles;

/// <summary>
/// What is known of the signed-in player, in an object that lasts for the run. It is emptied before anybody hears of another player.
/// </summary>
public abstract class PlayerData
{
    private static readonly List<PlayerData> s_all = [];

    protected PlayerData() => s_all.Add(this);

    internal static void ForgetAll()
    {
        foreach (var data in s_all)
            data.Forget();
    }

    protected abstract void Forget();
}
