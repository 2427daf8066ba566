/*
 * Checks what a player's preferences send to the server: the changes alone, or all of them after a
 * refusal or a lost link. The bench plays the connection, and Save turns the one command it has
 * caught into a short text for the tests to compare. Save really sends, so each call changes what
 * the next one finds, and the order of the steps inside a test matters.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;

namespace Game.Tests.Profiles;

public sealed class PreferencesOnServerTests : IDisposable
{
    private readonly ProfileBench m_server = new();
    private readonly PreferencesOnServer m_preferences = new();

    public void Dispose() => m_server.Dispose();

    [Fact]
    public void Only_changes_are_sent_until_something_is_refused_or_lost()
    {
        LoggedErrors.Expect("Error while saving preferences");
        const string ALL = "deck, dungeon, RandomRanked, 11 decks, 11 customs";
        foreach (var unknown in new[] { (GameType)99, GameType.Empty })
        {
            // A game type the client can't use falls back to VersusIa, and the fallback doesn't
            // count as a change to be sent.
            m_preferences.Load(new() { LastGameType = unknown }, 1);
            Assert.Equal((GameType.VersusIa, ""), (m_preferences.LastGameType, Save()));
        }

        m_preferences.SetLastSelectedDeck(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, God.Skarn, "Mine"));
        // A chosen deck shows up twice: as the last one selected and as the one of its god.
        Assert.Equal("deck, 1 decks", Save());
        m_preferences.SetLastGameType(GameType.RandomRanked);
        Assert.Equal("RandomRanked", Save());
        Assert.Equal("", Save());

        // Two saves are still unanswered. The first is refused, and the success of the second
        // doesn't make up for it, so everything goes out again.
        m_server.Receive(new UpdateClientPrefsEvent(), new UpdateClientPrefsEvent { Success = true });
        Assert.Equal(ALL, Save());
        m_server.LoseLink();
        Assert.Equal(ALL, Save());
        // Once the full save is confirmed, losing the link is no reason to repeat it.
        m_server.Receive(new UpdateClientPrefsEvent { Success = true });
        m_server.LoseLink();
        Assert.Equal("", Save());
    }

    [Fact]
    public void A_gods_slots_are_sent_together()
    {
        m_preferences.SetSelectedCusto(God.Skarn, new Dictionary<CustomisationSlotType, uint> { [CustomisationSlotType.Trophy] = 3 });
        Assert.Equal("1 customs", Save());
        var customs = ((UpdateClientPrefsCmd)m_server.Sent[0].Message).PrefChanges.CustomsByGod[0];
        Assert.Equal((int)God.Skarn, customs.God);
        // One slot was set, to 3; all twelve are sent, the others with 0.
        Assert.Equal("0:0 1:3 2:0 3:0 4:0 5:0 6:0 7:0 8:0 9:0 10:0 11:0", string.Join(" ", customs.Customs.Select(c => $"{c.CustomSlotType}:{c.CustomId}")));
    }

    [Fact]
    public void What_was_chosen_without_a_link_outlives_the_next_sign_in_of_the_same_player()
    {
        var server = new ClientPreferences { LastGameType = GameType.VersusIa };
        m_preferences.Load(server, 1);
        m_preferences.SetLastGameType(GameType.RandomRanked);
        // The server still says VersusIa, but what player 1 chose since then wins and is still to
        // be sent. For player 2, below, the server's word counts.
        m_preferences.Load(server, 1);
        Assert.Equal((GameType.RandomRanked, "RandomRanked"), (m_preferences.LastGameType, Save()));
        m_preferences.SetLastGameType(GameType.RandomRanked);
        m_preferences.Load(server, 2);
        Assert.Equal((GameType.VersusIa, ""), (m_preferences.LastGameType, Save()));
    }

    private string Save()
    {
        m_server.Sent.Clear();
        m_preferences.Save(m_server);
        if (m_server.Sent.Count == 0)
            return "";
        var changes = ((UpdateClientPrefsCmd)Assert.Single(m_server.Sent).Message).PrefChanges;
        var parts = new List<string>();
        if (changes.LastSelectedDeckId != null)
            parts.Add("deck");
        if (changes.LastDungeonDeckId != null)
            parts.Add("dungeon");
        if (changes.LastGameType != GameType.Empty)
            parts.Add($"{changes.LastGameType}");
        if (changes.SelectedDecksByGod.Count > 0)
            parts.Add($"{changes.SelectedDecksByGod.Count} decks");
        if (changes.CustomsByGod.Count > 0)
            parts.Add($"{changes.CustomsByGod.Count} customs");
        return string.Join(", ", parts);
    }
}
