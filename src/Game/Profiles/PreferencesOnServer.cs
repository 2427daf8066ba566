/*
 * Keeps the player's choices twice: m_currentValues, which the setters change, and m_oldValues,
 * which stands for what the server has. The setters send nothing; Save sends the difference that
 * BuildChanges finds and at once counts it as kept. AnswerFrame hears the answers and sets
 * m_oldValues to null after a refusal or when the link closes with answers missing, so that the
 * next save sends everything. Load replaces both copies and lays the unsent choices of the same
 * player on top.
 */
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
    /// <summary>
    /// BuildChanges goes through these, so what is stored under God.None is never sent as a god's
    /// deck or slots.
    /// </summary>
    private static readonly God[] s_gods = [.. Enum.GetValues<God>().Where(g => g != God.None)];

    private readonly Data m_currentValues = new();

    /// <summary>What the server has; null when nobody knows, so that all goes out with the next save.</summary>
    private Data? m_oldValues = new();

    /// <summary>
    /// The player of the last Load. It is null before the first one, so choices made earlier than
    /// that are not carried over.
    /// </summary>
    private object? m_owner;
    private AnswerFrame? m_answers;

    public Guid LastSelectedDeck => m_currentValues.LastSelectedDeck;
    public Guid LastDungeonDeck => m_currentValues.LastDungeonDeck;
    public GameType LastGameType => m_currentValues.LastGameType;

    /// <summary>Empty when no deck of the god was selected.</summary>
    public Guid GetLastSelectedDeck(God god) => m_currentValues.SelectedDecks.GetValueOrDefault(god);

    /// <summary>Empty for a god without a selection.</summary>
    public Dictionary<CustomisationSlotType, uint> GetSelectedCustos(God god) => m_currentValues.Customs.GetValueOrDefault(god) ?? [];

    /// <summary>
    /// Gives 0 when the god has no entry or the entry lacks the slot.
    /// </summary>
    public uint GetSelectedCusto(God god, CustomisationSlotType slot) => GetSelectedCustos(god).GetValueOrDefault(slot);

    public void SetLastGameType(GameType type) => m_currentValues.LastGameType = type;

    public void SetLastSelectedDeck(Deck deck)
    {
        m_currentValues.LastSelectedDeck = deck.Id.Value;
        m_currentValues.SelectedDecks[deck.God] = deck.Id.Value;
    }

    public void SetLastDungeonDeck(DeckPresetId id) => m_currentValues.LastDungeonDeck = id.Value;

    /// <summary>
    /// The slots are copied, so a later change to the caller's dictionary has no effect here.
    /// </summary>
    public void SetSelectedCusto(God god, IReadOnlyDictionary<CustomisationSlotType, uint> slots) => m_currentValues.Customs[god] = new(slots);

    /// <summary>Takes over what the server has for the player who signs in. What he chose without a link stays, and goes out with the next save.</summary>
    /// <param name="owner">Tells one player from another.</param>
    public void Load(ClientPreferences preferences, object owner)
    {
        // The unsent choices must be taken before SetFrom overwrites them, and m_oldValues copied
        // before they are put back, or the next save would find no difference. If the server had
        // deck A, the player chose B and the server now tells C, the current deck is B and the old
        // one C, so B goes out.
        var unsent = owner.Equals(m_owner) ? BuildChanges() : new();
        m_owner = owner;
        m_currentValues.SetFrom(preferences);
        m_oldValues = m_currentValues.Copy();
        m_currentValues.Apply(unsent);
    }

    /// <summary>Sends what the server doesn't have; what it refuses, or never answers, goes out again with the next save.</summary>
    public void Save(IStrell1LikeConnection connection)
    {
        // Nothing is lost by leaving here: the difference remains and the next save finds it.
        if (connection.Status != Status.Connected)
            return;
        var changes = BuildChanges();
        // A protobuf message without any field set has size 0, which means that nothing has
        // changed.
        int size = changes.CalculateSize();
        if (size == 0)
            return;
        // An answer frame belongs to one connection, so a new link gets a new one with an empty
        // queue. This also holds for the first save, when there is no frame yet.
        if (m_answers?.Link != connection)
        {
            m_answers?.Dispose();
            m_answers = new(this, connection);
        }
        // Counted as kept before the answer comes, so a second save in the meantime sends only
        // what was chosen after this one.
        m_oldValues = m_currentValues.Copy();
        // Queued before the write, so that the size is there whenever the answer arrives.
        m_answers.Expect(size);
        connection.Write(new UpdateClientPrefsCmd { PrefChanges = changes }, ZepServerConnection.PLAYER_SERVICE_ID);
    }

    private ClientPreferences BuildChanges()
    {
        // When m_oldValues is null, each comparison below is with null and finds a difference, so
        // every field is filled, even with an empty Guid.
        var changes = new ClientPreferences();
        if (m_currentValues.LastSelectedDeck != m_oldValues?.LastSelectedDeck)
            changes.LastSelectedDeckId = m_currentValues.LastSelectedDeck.ToUuid();
        if (m_currentValues.LastDungeonDeck != m_oldValues?.LastDungeonDeck)
            changes.LastDungeonDeckId = m_currentValues.LastDungeonDeck.ToUuid();
        if (m_currentValues.LastGameType != m_oldValues?.LastGameType)
            changes.LastGameType = m_currentValues.LastGameType;
        foreach (var god in s_gods)
        {
            var deck = m_currentValues.SelectedDecks.GetValueOrDefault(god);
            if (deck != m_oldValues?.SelectedDecks.GetValueOrDefault(god))
                changes.SelectedDecksByGod.Add(new ClientPreferences.Types.SelectedDecksByGod { God = (int)god, LastSelectedDeck = deck.ToUuid() });
            // A god's slots go out together.
            uint[] customs = ExtractOrderedCustoms(m_currentValues, god);
            if (m_oldValues == null || !customs.SequenceEqual(ExtractOrderedCustoms(m_oldValues, god)))
                changes.CustomsByGod.Add(Describe(god, customs));
        }
        return changes;
    }

    /// <summary>
    /// The ids come in the order of SLOTS, with 0 for a missing slot. Two selections can thus be
    /// compared place by place, and Describe can turn index i back into its slot.
    /// </summary>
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

        /// <summary>
        /// At first every god has an entry, but after SetFrom only those that the server names, so
        /// readers must allow for a missing one.
        /// </summary>
        public Dictionary<God, Dictionary<CustomisationSlotType, uint>> Customs { get; private set; }
            = Enum.GetValues<God>().ToDictionary(g => g, _ => ToDictionary([]));

        /// <summary>
        /// The inner dictionaries are copied as well. If they were shared, a change to the current
        /// slots would show in the old ones too, and BuildChanges would miss it.
        /// </summary>
        public Data Copy() => new()
        {
            LastSelectedDeck = LastSelectedDeck,
            LastDungeonDeck = LastDungeonDeck,
            LastGameType = LastGameType,
            SelectedDecks = new(SelectedDecks),
            Customs = Customs.ToDictionary(c => c.Key, c => new Dictionary<CustomisationSlotType, uint>(c.Value)),
        };

        /// <summary>Of two entries for the same god or slot the later one counts.</summary>
        public void SetFrom(ClientPreferences preferences)
        {
            LastSelectedDeck = preferences.LastSelectedDeckId.ToGuid();
            LastDungeonDeck = preferences.LastDungeonDeckId.ToGuid();
            // Any type but RandomRanked, an unset one included, becomes VersusIa.
            LastGameType = preferences.LastGameType == GameType.RandomRanked ? GameType.RandomRanked : GameType.VersusIa;
            SelectedDecks = [];
            foreach (var deck in preferences.SelectedDecksByGod)
                SelectedDecks[(God)deck.God] = deck.LastSelectedDeck.ToGuid();
            Customs = [];
            foreach (var customs in preferences.CustomsByGod)
                Customs[(God)customs.God] = ToDictionary(customs.Customs);
        }

        /// <summary>Changes hold only what is different.</summary>
        public void Apply(ClientPreferences changes)
        {
            if (changes.LastSelectedDeckId != null)
                LastSelectedDeck = changes.LastSelectedDeckId.ToGuid();
            if (changes.LastDungeonDeckId != null)
                LastDungeonDeck = changes.LastDungeonDeckId.ToGuid();
            // An enum field can't be null as the ids above can, so Empty stands for no change.
            if (changes.LastGameType != GameType.Empty)
                LastGameType = changes.LastGameType;
            foreach (var deck in changes.SelectedDecksByGod)
                SelectedDecks[(God)deck.God] = deck.LastSelectedDeck.ToGuid();
            foreach (var customs in changes.CustomsByGod)
                Customs[(God)customs.God] = ToDictionary(customs.Customs);
        }

        private static Dictionary<CustomisationSlotType, uint> ToDictionary(RepeatedField<ClientPreferences.Types.Custom> customs)
        {
            // Every slot starts with NO_CUSTO, so those that aren't listed have a value too.
            // Entries with NO_CUSTO are passed over and don't clear an id that was given earlier
            // for the same slot.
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
        /// <summary>
        /// One entry for each save that has no answer yet, the oldest first.
        /// </summary>
        private readonly Queue<int> m_sizes = [];

        public AnswerFrame(PreferencesOnServer owner, IStrell1LikeConnection connection) : base(connection)
        {
            m_owner = owner;
            WhenReceive<UpdateClientPrefsEvent>(OnAnswer);
            connection.OnConnectionClosed += OnConnectionClosed;
        }

        public IStrell1LikeConnection Link => Strell1LikeConnection;

        public void Expect(int size) => m_sizes.Enqueue(size);

        public override void Dispose()
        {
            base.Dispose();
            // Otherwise the closing of a former link could still reach the owner while a newer
            // frame is in use.
            Strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        }

        private void OnConnectionClosed(IDisconnectionInfo info)
        {
            // Nobody knows whether the open saves have arrived, so the server's copy counts as
            // unknown.
            if (m_sizes.Count > 0)
                m_owner.m_oldValues = null;
            m_sizes.Clear();
        }

        private void OnAnswer(UpdateClientPrefsEvent answer)
        {
            // The size only serves the log; it is 0 for an answer that no save waits for.
            m_sizes.TryDequeue(out int size);
            if (answer.Success)
            {
                Log.Info($"[PlayerPreferences] Preferences (size={size}) successfully saved on server.");
                return;
            }
            Log.Error($"[PlayerPreferences] Error while saving preferences (size={size}) on server\n{answer}.");
            // The whole copy is given up, not just the refused part, so the next save also repeats
            // what was kept before.
            m_owner.m_oldValues = null;
        }
    }
}
