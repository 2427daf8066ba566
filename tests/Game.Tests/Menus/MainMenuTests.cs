using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Startup;
using Engine;

namespace Game.Tests.Menus;

public sealed class MainMenuTests : IDisposable
{
    private GameBench m_game = null!;

    public void Dispose() => m_game.Dispose();

    /// <summary>A guest comes in, with all that the game loads on the way.</summary>
    private MainMenuUI Enter(int width = 1366, int height = 768)
    {
        m_game = new(width: width, height: height);
        ZepMain.PlayerProfile = null;
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        return m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Theory]
    [InlineData("EN", 1366, 768, 1)]
    [InlineData("RU", 1920, 1080, 5)]
    public void Looks(string language, int width, int height, int what)
    {
        var menu = Enter(width, height);
        GameSingleton.Instance.ChangeLanguage(language);
        m_game.Bench.Frames(30);
        Bench.Screenshot($"/tmp/mm-a-{language}-{width}-{what}.png");
        m_game.Bench.Frames(400);
        Bench.Screenshot($"/tmp/mm-b-{language}-{width}-{what}.png");
        if (what != 5)
            return;
        File.Delete("/tmp/mm-time.txt");
        void Time(string n)
        {
            for (int k = 0; k < 2; k++)
            {
                long a = GC.GetAllocatedBytesForCurrentThread();
                var w = System.Diagnostics.Stopwatch.StartNew();
                var c = System.Diagnostics.Process.GetCurrentProcess().TotalProcessorTime;
                for (int i = 0; i < 40; i++)
                {
                    m_game.Bench.Frames();
                }
                File.AppendAllText("/tmp/mm-time.txt", $"{n}: {w.Elapsed.TotalMilliseconds / 40:0.00} ms, cpu {(System.Diagnostics.Process.GetCurrentProcess().TotalProcessorTime - c).TotalMilliseconds / 40:0.00}, {(GC.GetAllocatedBytesForCurrentThread() - a) / 40} bytes\n");
            }
        }
        Time("menu");
    }
}
