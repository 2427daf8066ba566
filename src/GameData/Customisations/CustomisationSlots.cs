/*
 * Sorts the slots into dialogs and emotes, checks a player's choice and finds the slot that a
 * customisation fills by default. All of it leans on the numbers of CustomisationSlotType: they
 * serve as indexes into SLOTS, and GetFastChatSlotType reckons with them, so reordering that
 * enumeration changes the groups and the default slots.
 */
using com.corvane.zep.data;
using Corvane.Logging;

namespace Corvane.ZEP.Customisations;

public enum SlotsValidity { Valid, SlotNotSet, DialogSlotEmpty, DialogCustoSetTwice, EmoteSlotEmpty, EmoteCustoSetTwice, PedestalSlotEmpty }

/// <summary>The twelve places for customisations that a player fills for each god.</summary>
public static class CustomisationSlots
{
    /// <summary>The id of an empty slot.</summary>
    public const uint NO_CUSTO = 0;

    /// <summary>
    /// Comes in the order of the values and has to stand first, because the two arrays below are
    /// cut from it when the class is initialised.
    /// </summary>
    public static readonly CustomisationSlotType[] SLOTS = Enum.GetValues<CustomisationSlotType>();
    /// <summary>
    /// The end is exclusive, so the dialogs run from Chat0 to just before Emote0. This holds only
    /// while the values count from 0 without gaps.
    /// </summary>
    public static readonly CustomisationSlotType[] DIALOG_SLOTS = SLOTS[(int)CustomisationSlotType.Chat0..(int)CustomisationSlotType.Emote0];
    /// <summary>
    /// Runs to the end, so any slot added after the emotes would count as one.
    /// </summary>
    public static readonly CustomisationSlotType[] EMOTE_SLOTS = SLOTS[(int)CustomisationSlotType.Emote0..];

    public static Dictionary<CustomisationSlotType, T> AllSlotsDico<T>(Func<CustomisationSlotType, T> value) => SLOTS.ToDictionary(s => s, value);

    /// <summary>Whether a choice can be shown in a fight. The trophy alone may be missing, and a slot takes customisations of any kind.</summary>
    public static SlotsValidity CheckSlotsValidity(IReadOnlyDictionary<CustomisationSlotType, uint> slots, Func<uint, bool> exists)
    {
        // Has to come first: the lookups below throw for a slot that is not there. The trophy
        // needs its key too, but its value is not looked at.
        if (!SLOTS.All(slots.ContainsKey))
            return SlotsValidity.SlotNotSet;
        if (!exists(slots[CustomisationSlotType.Pedestal]))
            return SlotsValidity.PedestalSlotEmpty;
        if (!DIALOG_SLOTS.All(s => exists(slots[s])))
            return SlotsValidity.DialogSlotEmpty;
        // Two slots with the same id leave fewer distinct ones than slots. Since existence was
        // checked before, a missing id in two slots is told as empty and not as set twice.
        if (DIALOG_SLOTS.DistinctBy(s => slots[s]).Count() < DIALOG_SLOTS.Length)
            return SlotsValidity.DialogCustoSetTwice;
        if (!EMOTE_SLOTS.All(s => exists(slots[s])))
            return SlotsValidity.EmoteSlotEmpty;
        return EMOTE_SLOTS.DistinctBy(s => slots[s]).Count() < EMOTE_SLOTS.Length ? SlotsValidity.EmoteCustoSetTwice : SlotsValidity.Valid;
    }

    /// <summary>
    /// Entry 0 is slot 1, and so on, so both enumerations have to keep the same order. An undefined
    /// entry is logged and gets Chat0.
    /// </summary>
    public static CustomisationSlotType GetFastChatSlotType(FastChatEntry entry)
    {
        if (Enum.IsDefined(entry))
            return (CustomisationSlotType)((int)entry + 1);
        Log.Error($"[CustoDictionary.DefaultCustos] FastChatEntry not supported : {entry}");
        return CustomisationSlotType.Chat0;
    }

    public static bool IsUnlockedByDefault(this CustomisationData customisation) => customisation.Unlock is AbstractUnlockedByDefault;

    /// <summary>The slot that a customisation fills as long as the player chooses nothing.</summary>
    public static CustomisationSlotType DefaultSlot(this CustomisationData customisation)
    {
        // Null when nothing is unlocked by a chat position; dialogs and emotes then take the first
        // slot of their kind, which several may share.
        var position = (customisation.Unlock as ChatUnlockedByDefault)?.DefaultPosition;
        switch (customisation.Type)
        {
            case CustomisationType.Pedestal:
                return CustomisationSlotType.Pedestal;
            case CustomisationType.Trophy:
                return CustomisationSlotType.Trophy;
            case CustomisationType.ChatDialog:
                return position is { } dialog ? GetFastChatSlotType(dialog) : CustomisationSlotType.Chat0;
            case CustomisationType.ChatEmote:
                return position is { } emote ? GetFastChatSlotType(emote) : CustomisationSlotType.Emote0;
            default:
                Log.Error($"[CustoDictionary.DefaultCustos] CustomisationType not supported : {customisation.Type}");
                return CustomisationSlotType.Trophy;
        }
    }
}
