using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Startup;

namespace Game.Tests.Profiles;

public sealed class PreferencesOnServerTests : IDisposable
{
    private readonly ProfileBench m_server = new();
    private readonly PreferencesOnServer m_preferences = new();

    public void Dispose() => m_server.Dispose();

    [Fact]
    public void Only_changes_are_sent_and_what_was_refused_or_lost_goes_out_again()
    {
        m_preferences.Load(new() { LastGameType = GameType.Empty });
        Assert.Equal((GameType.VersusIa, ""), (m_preferences.LastGameType, Save()));

        m_preferences.SetLastSelectedDeck(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, God.Skarn, "Mine"));
        Assert.Equal("deck decks 6", Save());
        m_server.Receive(new UpdateClientPrefsEvent());
        m_preferences.SetSelectedCusto(God.Grask, new Dictionary<CustomisationSlotType, uint> { [CustomisationSlotType.Trophy] = 3 });
        Assert.Equal("deck decks 6 customs 1:0 3 0 0 0 0 0 0 0 0 0 0", Save());
        m_server.LoseLink();
        m_server.Receive(new UpdateClientPrefsEvent { Success = true }); // of nothing that is still waited for
        Assert.Equal("deck decks 6 customs 1:0 3 0 0 0 0 0 0 0 0 0 0", Save());
        m_server.Receive(new UpdateClientPrefsEvent { Success = true });
        Assert.Equal("", Save());
    }

    [Fact]
    public void A_choice_that_is_taken_back_before_the_answer_is_taken_back_on_the_server()
    {
        m_preferences.SetLastGameType(GameType.RandomRanked);
        Assert.Equal("type RandomRanked", Save());
        m_preferences.SetLastGameType(GameType.VersusIa);
        Assert.Equal("", Save());
        m_server.Sent.Clear();
        m_server.Receive(new UpdateClientPrefsEvent { Success = true });
        Assert.Equal("type VersusIa", Describe());
    }

    private string Save()
    {
        m_server.Sent.Clear();
        m_preferences.Save(m_server);
        return Describe();
    }

    private string Describe()
    {
        if (m_server.Sent.Count == 0)
            return "";
        var changes = ((UpdateClientPrefsCmd)Assert.Single(m_server.Sent).Message).PrefChanges;
        var parts = new List<string>();
        if (changes.LastSelectedDeckId != null)
            parts.Add("deck");
        if (changes.LastGameType != GameType.Empty)
            parts.Add($"type {changes.LastGameType}");
        parts.AddRange(changes.SelectedDecksByGod.Select(d => $"decks {d.God}"));
        parts.AddRange(changes.CustomsByGod.Select(c => $"customs {c.God}:{string.Join(" ", c.Customs.Select(s => s.CustomId))}"));
        return string.Join(" ", parts);
    }
}
