namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>When the game dresses up, in the same days of every year.</summary>
public static class Feasts
{
    // Month and day of the first and of the last one, 1220 for 20 December. The names are those that clients know.
    private static readonly (string Name, int First, int Last)[] s_days =
    [
        ("saint_quorrel", 0207, 0216), // hearts
        ("fin_drowsel", 0312, 0321), // clover
        ("plimm", 0715, 0728), // a beach
        ("halloween", 1024, 1102), // pumpkins
        ("noel", 1220, 0106), // snow, as long as the event "The Longest Nights"
    ];

    /// <summary>The one that goes on, if there is one.</summary>
    public static string? Find(DateTime date)
    {
        int day = date.Month * 100 + date.Day;
        return Array.Find(s_days, f => f.First <= f.Last ? day >= f.First && day <= f.Last : day >= f.First || day <= f.Last).Name;
    }
}
