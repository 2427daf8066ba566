using com.corvane.zep.data;
using Corvane.Connection;
using Corvane.Logging;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf.Collections;

namespace Corvane.ZEP.Profiles;

/// <summary>The choices that follow the player to other machines. What differs from the server's copy is sent when it is saved.</summary>
public sealed class PreferencesOnServer
{
    private static readonly God[] s_gods = [.. Enum.GetValues<God>().Where(g => g != God.None)];

    private readonly Data m_currentValues = new();

    /// <summary>What the server has for certain.</summary>
    private readonly Data m_oldValues = new();

    private AnswerFrame? m_answers;

    public Guid LastSelectedDeck => m_currentValues.LastSelectedDeck;
    public Guid LastDungeonDeck => m_currentValues.LastDungeonDeck;
    public GameType LastGameType => m_currentValues.LastGameType;

    /// <summary>Empty when no deck of the god was selected.</summary>
    public Guid GetLastSelectedDeck(God god) => m_currentValues.SelectedDecks.GetValueOrDefault(god);

    /// <summary>Empty for a god without a selection.</summary>
    public Dictionary<CustomisationSlotType, uint> GetSelectedCustos(God god) => m_currentValues.Customs.GetValueOrDefault(god) ?? [];

    public uint GetSelectedCusto(God god, CustomisationSlotType slot) => GetSelectedCustos(god).GetValueOrDefault(slot);

    public void SetLastGameType(GameType type) => m_currentValues.LastGameType = type;

    public void SetLastSelectedDeck(Deck deck)
    {
        m_currentValues.LastSelectedDeck = deck.Id.Value;
        m_currentValues.SelectedDecks[deck.God] = deck.Id.Value;
    }

    public void SetLastDungeonDeck(DeckPresetId id) => m_currentValues.LastDungeonDeck = id.Value;

    public void SetSelectedCusto(God god, IReadOnlyDictionary<CustomisationSlotType, uint> slots) => m_currentValues.Customs[god] = new(slots);

    /// <summary>Takes over what the server has for the player who signs in.</summary>
    public void Load(ClientPreferences preferences)
    {
        m_answers?.Forget();
        m_currentValues.SetFrom(preferences);
        m_oldValues.SetFrom(m_currentValues);
    }

    /// <summary>Sends what the server doesn't have; what it refuses, or never gets, goes out again with the next change.</summary>
    public void Save(IStrell1LikeConnection connection)
    {
        var changes = BuildChanges();
        int size = changes.CalculateSize();
        if (size == 0)
            return;
        if (m_answers?.Connection != connection)
        {
            m_answers?.Dispose();
            m_answers = new(this, connection);
        }
        m_answers.Expect(m_currentValues, size);
        connection.Write(new UpdateClientPrefsCmd { PrefChanges = changes }, ZepServerConnection.PLAYER_SERVICE_ID);
    }

    private ClientPreferences BuildChanges()
    {
        var changes = new ClientPreferences();
        if (m_currentValues.LastSelectedDeck != m_oldValues.LastSelectedDeck)
            changes.LastSelectedDeckId = m_currentValues.LastSelectedDeck.ToUuid();
        if (m_currentValues.LastDungeonDeck != m_oldValues.LastDungeonDeck)
            changes.LastDungeonDeckId = m_currentValues.LastDungeonDeck.ToUuid();
        if (m_currentValues.LastGameType != m_oldValues.LastGameType)
            changes.LastGameType = m_currentValues.LastGameType;
        foreach (var god in s_gods)
        {
            var deck = m_currentValues.SelectedDecks.GetValueOrDefault(god);
            if (deck != m_oldValues.SelectedDecks.GetValueOrDefault(god))
                changes.SelectedDecksByGod.Add(new ClientPreferences.Types.SelectedDecksByGod { God = (int)god, LastSelectedDeck = deck.ToUuid() });
            // A god's slots go out together.
            uint[] customs = ExtractOrderedCustoms(m_currentValues, god);
            if (!customs.SequenceEqual(ExtractOrderedCustoms(m_oldValues, god)))
                changes.CustomsByGod.Add(Describe(god, customs));
        }
        return changes;
    }

    private static uint[] ExtractOrderedCustoms(Data values, God god)
    {
        var slots = values.Customs.GetValueOrDefault(god) ?? [];
        return [.. CustomisationSlots.SLOTS.Select(s => slots.GetValueOrDefault(s))];
    }

    private static ClientPreferences.Types.CustomsByGod Describe(God god, uint[] customs) => new()
    {
        God = (int)god,
        Customs = { customs.Select((id, i) => new ClientPreferences.Types.Custom { CustomSlotType = (int)CustomisationSlots.SLOTS[i], CustomId = id }) },
    };

    private sealed class Data
    {
        public Guid LastSelectedDeck { get; set; }
        public Guid LastDungeonDeck { get; set; }
        public GameType LastGameType { get; set; } = GameType.VersusIa;
        public Dictionary<God, Guid> SelectedDecks { get; private set; } = [];

        public Dictionary<God, Dictionary<CustomisationSlotType, uint>> Customs { get; private set; }
            = Enum.GetValues<God>().ToDictionary(g => g, _ => ToDictionary([]));

        public void SetFrom(Data other)
        {
            LastSelectedDeck = other.LastSelectedDeck;
            LastDungeonDeck = other.LastDungeonDeck;
            LastGameType = other.LastGameType;
            SelectedDecks = new(other.SelectedDecks);
            Customs = other.Customs.ToDictionary(c => c.Key, c => new Dictionary<CustomisationSlotType, uint>(c.Value));
        }

        /// <summary>Of two entries for the same god or slot the later one counts.</summary>
        public void SetFrom(ClientPreferences preferences)
        {
            LastSelectedDeck = preferences.LastSelectedDeckId.ToGuid();
            LastDungeonDeck = preferences.LastDungeonDeckId.ToGuid();
            LastGameType = preferences.LastGameType == GameType.Empty ? GameType.VersusIa : preferences.LastGameType;
            SelectedDecks = [];
            foreach (var deck in preferences.SelectedDecksByGod)
                SelectedDecks[(God)deck.God] = deck.LastSelectedDeck.ToGuid();
            Customs = [];
            foreach (var customs in preferences.CustomsByGod)
                Customs[(God)customs.God] = ToDictionary(customs.Customs);
        }

        private static Dictionary<CustomisationSlotType, uint> ToDictionary(RepeatedField<ClientPreferences.Types.Custom> customs)
        {
            var slots = CustomisationSlots.AllSlotsDico(_ => CustomisationSlots.NO_CUSTO);
            foreach (var custom in customs.Where(c => c.CustomId != CustomisationSlots.NO_CUSTO))
                slots[(CustomisationSlotType)custom.CustomSlotType] = custom.CustomId;
            return slots;
        }
    }

    /// <summary>Hears for each save, in their order, whether the server has kept it.</summary>
    private sealed class AnswerFrame : ZepMessageFrame
    {
        private readonly PreferencesOnServer m_owner;
        private readonly Queue<(Data Values, int Size)> m_sent = [];

        public AnswerFrame(PreferencesOnServer owner, IStrell1LikeConnection connection) : base(connection)
        {
            m_owner = owner;
            WhenReceiveEnqueue<UpdateClientPrefsEvent>(OnAnswer);
            connection.OnConnectionClosed += OnConnectionClosed;
        }

        public IStrell1LikeConnection Connection => strell1LikeConnection;

        public void Expect(Data values, int size)
        {
            if (strell1LikeConnection.status != Status.Connected)
                return;
            var sent = new Data();
            sent.SetFrom(values);
            m_sent.Enqueue((sent, size));
        }

        public void Forget() => m_sent.Clear();

        public override void Dispose()
        {
            base.Dispose();
            strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        }

        private void OnConnectionClosed(IDisconnectionInfo info) => Forget();

        private void OnAnswer(UpdateClientPrefsEvent answer)
        {
            if (!m_sent.TryDequeue(out var sent))
                return;
            if (!answer.Success)
            {
                Log.Error($"[PlayerPreferences] Error while saving preferences (size={sent.Size}) on server\n{answer}.");
                return;
            }
            Log.Info($"[PlayerPreferences] Preferences (size={sent.Size}) successfully saved on server.");
            m_owner.m_oldValues.SetFrom(sent.Values);
            // A choice that was taken back meanwhile did not look like a change then.
            if (m_sent.Count == 0)
                m_owner.Save(strell1LikeConnection);
        }
    }
}
