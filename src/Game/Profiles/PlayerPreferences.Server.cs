using com.corvane.zep.data;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP;

// Choices that the server keeps; each goes out as soon as it is made.
public static partial class PlayerPreferences
{
    private static PreferencesOnServer s_preferencesOnServer = new();

    // Chosen in this run; stays whatever the server says, as long as the same player signs in.
    private static GameType? s_lastGameType;
    private static (long Account, string? Server)? s_chooser;

    public static GameType LastGameType
    {
        get => s_lastGameType ?? s_preferencesOnServer.LastGameType;
        set
        {
            s_lastGameType = value;
            s_preferencesOnServer.SetLastGameType(value);
            SaveOnServer();
        }
    }

    public static DeckIdentifier LastSelectedDeckId => CreateDeckIdentifier(s_preferencesOnServer.LastSelectedDeck);

    public static DeckIdentifier LastDungeonDeckId => CreateDeckIdentifier(s_preferencesOnServer.LastDungeonDeck);

    /// <summary>With an empty number when no deck of the god was selected.</summary>
    public static DeckIdentifier GetLastSelectedDeck(God god) => CreateDeckIdentifier(s_preferencesOnServer.GetLastSelectedDeck(god));

    public static DeckIdentifier CreateDeckIdentifier(Guid id)
        => new(id, IsCustom: ZepMain.DeckConfiguration == null || !ZepMain.DeckConfiguration.IsDeckPreset(id));

    public static void SetLastSelectedDeck(Deck? deck)
    {
        if (deck == null)
            return;
        s_preferencesOnServer.SetLastSelectedDeck(deck);
        SaveOnServer();
    }

    public static void SetLastDungeonDeck(Deck? deck)
    {
        if (deck == null)
            return;
        s_preferencesOnServer.SetLastDungeonDeck(deck.Id);
        SaveOnServer();
    }

    public static void SetSelectedCusto(God god, IReadOnlyDictionary<CustomisationSlotType, uint> slots)
    {
        s_preferencesOnServer.SetSelectedCusto(god, slots);
        SaveOnServer();
    }

    /// <summary>0 for an empty slot.</summary>
    public static uint GetSelectedCusto(God god, CustomisationSlotType slot) => s_preferencesOnServer.GetSelectedCusto(god, slot);

    public static IReadOnlyDictionary<CustomisationSlotType, uint> GetSelectedCustos(God god) => s_preferencesOnServer.GetSelectedCustos(god);

    public static List<uint> GetSelectedDialogsCustos(God god) => [.. CustomisationSlots.DIALOG_SLOTS.Select(s => GetSelectedCusto(god, s))];

    public static List<uint> GetSelectedEmotesCustos(God god) => [.. CustomisationSlots.EMOTE_SLOTS.Select(s => GetSelectedCusto(god, s))];

    /// <summary>Takes over what the server has for a player, and tells it what it has missed.</summary>
    public static void FromServer(ClientPreferences preferences, long accountId = 0)
    {
        s_preferencesOnServer.Load(preferences, Identify(accountId));
        SaveOnServer();
    }

    public static void SaveOnServer(IStrell1LikeConnection connection) => s_preferencesOnServer.Save(connection);

    /// <summary>Another run in the same process begins without the choices of this one.</summary>
    internal static void ForgetChoices() => (s_preferencesOnServer, s_lastGameType) = (new(), null);

    /// <summary>Another player, or none, has the settings of an account.</summary>
    internal static void Follow(PlayerProfile? player)
    {
        if (player != null && Identify(player.Hash) is var chooser && chooser != s_chooser)
            (s_lastGameType, s_chooser) = (null, chooser);
        PlayerHash = player?.Hash;
        if (player == null)
            return;
        player.OnTutorialStepUpdate += OnTutoStep;
        OnTutoStep(player.TutoStep);
    }

    // Two servers may give the same number to different people.
    private static (long Account, string? Server) Identify(long account) => (account, GameSingleton.CurrentServerInfo?.ServiceAddressProviderUrl);

    private static void OnTutoStep(TutorialStep step)
    {
        if (step == TutorialStep.TutoDone)
            HasFinishedTuto = true;
    }

    private static void SaveOnServer()
    {
        if (ZepMain.Connection != null)
            SaveOnServer(ZepMain.Connection);
    }
}
