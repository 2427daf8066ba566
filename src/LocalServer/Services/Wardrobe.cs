/*
 * Decides which customisations a player shows for a god. Check goes through the chosen slots and,
 * for each, passes on the choice, puts the usual one in its place, or drops the slot when there is
 * no usual one either. KindOf tells which type of customisation a slot may hold.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What players show of themselves in fights.</summary>
internal sealed class Wardrobe(Realm realm)
{
    private readonly Lazy<DefaultCustos> m_defaults = new(() => new(realm.Records.Customisations.Values));

    /// <summary>A player's choice for a god. Instead of what he hasn't got, or what doesn't belong there, he shows what everybody has.</summary>
    public IEnumerable<SelectedCustomisationSlot> Check(Account account, God god, IEnumerable<SelectedCustomisationSlot> chosen)
    {
        var usual = m_defaults.Value.GetCustos(god);
        // When a slot is given twice, the first entry counts.
        foreach (var slot in chosen.DistinctBy(static s => s.Slot))
        {
            var type = (CustomisationSlotType)slot.Slot;
            if (realm.Records.Customisations.GetValueOrDefault(slot.CustomId) is { } custom && custom.Type == KindOf(type)
                && (custom.God == God.None || custom.God == god) && (custom.IsUnlockedByDefault() || realm.Purse.Owns(account, custom.Id)))
                yield return slot;
            else if (usual.TryGetValue(type, out uint other))
                yield return new() { Slot = slot.Slot, CustomId = other };
        }
    }

    /// <summary>
    /// Pedestal and Trophy are matched first; of the other values, those below Emote0 take dialogs
    /// and whatever remains takes emotes.
    /// </summary>
    private static CustomisationType KindOf(CustomisationSlotType slot) => slot switch
    {
        CustomisationSlotType.Pedestal => CustomisationType.Pedestal,
        CustomisationSlotType.Trophy => CustomisationType.Trophy,
        < CustomisationSlotType.Emote0 => CustomisationType.ChatDialog,
        _ => CustomisationType.ChatEmote,
    };
}
