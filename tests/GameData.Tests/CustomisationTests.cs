/*
 * Checks the customisations a player puts into slots: which fault of a choice is told, and which
 * defaults fill the slots for a god. The first test changes a single slot of a valid choice; the
 * second builds its own list of defaults.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Customisations;
using static com.corvane.zep.data.CustomisationSlotType;

namespace GameData.Tests;

public class CustomisationTests
{
    /// <summary>
    /// Each slot gets a different number, 10 plus its own value, and the trophy gets 0, which means
    /// none and is allowed there only.
    /// </summary>
    private static readonly Dictionary<CustomisationSlotType, uint> s_valid = CustomisationSlots.AllSlotsDico(s => s == Trophy ? 0 : 10 + (uint)s);

    /// <summary>
    /// The trophy may be 0 but must be present. Repeats count within one group: 12 is already in
    /// another dialog slot, while 18 is only in an emote slot.
    /// </summary>
    [Theory]
    [InlineData(Trophy, 0, SlotsValidity.Valid)]
    [InlineData(Trophy, null, SlotsValidity.SlotNotSet)]
    [InlineData(Pedestal, 0, SlotsValidity.PedestalSlotEmpty)]
    [InlineData(Pedestal, 99, SlotsValidity.PedestalSlotEmpty)]
    [InlineData(Chat5, 0, SlotsValidity.DialogSlotEmpty)]
    [InlineData(Chat3, 12, SlotsValidity.DialogCustoSetTwice)]
    [InlineData(Chat3, 18, SlotsValidity.Valid)] // an emote in a dialog slot
    [InlineData(Emote0, 99, SlotsValidity.EmoteSlotEmpty)]
    [InlineData(Emote2, 19, SlotsValidity.EmoteCustoSetTwice)]
    public void The_first_fault_of_a_choice_is_told(CustomisationSlotType slot, int? custo, SlotsValidity expected)
    {
        // The copy keeps a row from changing the shared choice for the rows after it.
        var slots = new Dictionary<CustomisationSlotType, uint>(s_valid);
        if (custo is { } id)
            slots[slot] = (uint)id;
        else
            slots.Remove(slot);
        // The predicate tells which customisations exist, so 99 counts as an empty slot.
        Assert.Equal(expected, CustomisationSlots.CheckSlotsValidity(slots, c => c is >= 10 and <= 21));
    }

    [Fact]
    public void Defaults_fill_the_slots_of_their_god_or_of_all()
    {
        var defaults = new DefaultCustos(
        [
            new(2, CustomisationType.Pedestal, God.Grask, new UnlockedByDefault()),
            new(1, CustomisationType.Pedestal, God.None, new UnlockedByDefault()),
            new(3, CustomisationType.ChatDialog, God.None, new ChatUnlockedByDefault(FastChatEntry.TEXT_3)),
            new(4, CustomisationType.ChatEmote, God.None, new ChatUnlockedByDefault(FastChatEntry.EMOTE_4)),
            new(5, CustomisationType.ChatEmote, God.None, new UnlockedByDefault()),
            new(6, CustomisationType.Trophy, God.None, new UnlockWithQuestData()),
        ]);

        Assert.Equal(5, defaults.DefaultUnlocked.Count);
        // A god's own pedestal, 2, goes before the one for all, 1. Chat entries count from 1 and
        // slots from 0, so TEXT_3 fills Chat2 and EMOTE_4 fills Emote3; emote 5 names no entry and
        // takes the first free slot.
        Assert.Equal(new() { [Pedestal] = 2, [Chat2] = 3, [Emote3] = 4, [Emote0] = 5 }, defaults.GetCustos(God.Grask));
        Assert.Equal(1u, defaults.GetCustos(God.Gorrim)[Pedestal]);
        Assert.Empty(defaults.GetCustos(God.None));
    }
}
