/*
 * Holds the card back, pedestal, trophy and quick chat entries that a player has chosen. Setup
 * sorts what the server sends by the type of the customisation found, and turns the slot number of
 * texts and emotes into an array index. GetFastChatCustom and GetChatEmoteCustom read the same two
 * arrays, so they give null until Setup has filled the entry.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;

namespace Corvane.ZEP.Fights.Model;

public partial class Fighter
{
    /// <summary>What a player shows of himself.</summary>
    public sealed class Customisation
    {
        /// <summary>
        /// Both ends belong to the range, hence the + 1: with consecutive values, Chat0 to Chat5
        /// make 6 slots.
        /// </summary>
        public const int DIALOGS_COUNT = (int)CustomisationSlotType.Chat5 - (int)CustomisationSlotType.Chat0 + 1;
        public const int EMOTES_COUNT = (int)CustomisationSlotType.Emote3 - (int)CustomisationSlotType.Emote0 + 1;

        private readonly ChatDialogCustomisation?[] m_chatDialogs = new ChatDialogCustomisation?[DIALOGS_COUNT];
        private readonly ChatEmoteCustomisation?[] m_chatEmotes = new ChatEmoteCustomisation?[EMOTES_COUNT];

        /// <summary>
        /// Setup leaves this alone; it is set from outside.
        /// </summary>
        public CardBackAsset? CardBack { get; set; }
        public PedestalCustomisation? Pedestal { get; private set; }
        public TrophyCustomisation? Trophy { get; private set; }

        /// <summary>Fills the slots that the server tells; an unknown customisation leaves its slot empty.</summary>
        public void Setup(IList<SelectedCustomisationSlot> slots, Func<uint, CardViews.Customisation?> find)
        {
            // Nothing is cleared first, and of two entries for one slot the later wins.
            foreach (var slot in slots)
            {
                var found = find(slot.CustomId);
                if (found == null)
                    continue;
                // Pedestal and trophy exist once, so their slot number isn't looked at. For texts
                // and emotes the first slot of the kind is subtracted: Chat0 + 2 gives index 2.
                if (found.Is(out PedestalCustomisation? newPedestal))
                    Pedestal = newPedestal;
                else if (found.Is(out TrophyCustomisation? newTrophy))
                    Trophy = newTrophy;
                else if (found.Is(out ChatDialogCustomisation? dialog))
                    Put(m_chatDialogs, slot.Slot - (int)CustomisationSlotType.Chat0, dialog);
                else if (found.Is(out ChatEmoteCustomisation? emote))
                    Put(m_chatEmotes, slot.Slot - (int)CustomisationSlotType.Emote0, emote);
                else
                    throw new NotImplementedException($"Unhandled customisation data type '{found.GetCustomType()}'.");
            }
        }

        /// <summary>The text or emote of an entry of the quick chat; null for an empty slot.</summary>
        public CardViews.Customisation? GetFastChatCustom(FastChatEntry entry) => entry switch
        {
            >= FastChatEntry.TEXT_1 and <= FastChatEntry.TEXT_6 => m_chatDialogs[entry - FastChatEntry.TEXT_1],
            >= FastChatEntry.EMOTE_1 and <= FastChatEntry.EMOTE_4 => m_chatEmotes[entry - FastChatEntry.EMOTE_1],
            _ => throw new NotImplementedException($"Unhandled FastChatEntry '{entry}'."),
        };

        /// <summary>
        /// Unlike GetFastChatCustom, an index out of range gives null here, just as an empty slot
        /// does.
        /// </summary>
        public ChatEmoteCustomisation? GetChatEmoteCustom(int index) => index >= 0 && index < EMOTES_COUNT ? m_chatEmotes[index] : null;

        // A slot of another kind than what lies in it is the peer's mistake.
        private static void Put<T>(T?[] slots, int index, T custom) where T : CardViews.Customisation
        {
            // A bad index is logged and skipped, so Setup goes on with the remaining slots.
            if (index >= 0 && index < slots.Length)
                slots[index] = custom;
            else
                EngineLog.Error($"The customisation {custom.Id} is in a slot of another kind.");
        }
    }
}
