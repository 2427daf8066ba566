using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Chats;

public enum ContactKind
{
    Friend = 0,

    /// <summary>He would like to be one.</summary>
    Invitation = 1,

    /// <summary>The player has asked him.</summary>
    InvitationSent = 2,

    /// <summary>The player has fought him.</summary>
    Opponent = 3,
}

/// <summary>Somebody in the contact list, and what is known of him there.</summary>
public sealed class Contact(ChatUser user, ContactKind kind)
{
    public ChatUser User { get; } = user;

    public NicknameWithTag Name => User.NameUID;

    public ContactKind Kind { get; } = kind;

    /// <summary>By which he is found and sorted.</summary>
    public string SortedName { get; } = user.NameUID.Serialize().ToLowerInvariant();

    public ChatStatus Status { get; set; }

    public ChatOccupation? Occupation { get; set; }

    public bool IsWatching { get; set; }

    /// <summary>Messages that the player has not seen.</summary>
    public int Unread { get; set; }

    /// <summary>What the buttons of his row do: yes or add, and no or cancel.</summary>
    public Action? OnYes { get; init; }

    public Action? OnNo { get; init; }
}

/// <summary>Contacts under one title, which can be folded away.</summary>
internal sealed class ContactGroup(string title, string key, bool hidesWhenEmpty)
{
    private readonly List<Contact> m_contacts = [];
    private readonly Dictionary<NicknameWithTag, Contact> m_byName = [];

    /// <summary>The friends' own name for the group; empty for the usual one.</summary>
    public string Key { get; } = key;

    public string Title { get; } = title;

    public bool IsFolded { get; set; }

    public bool IsShown => !hidesWhenEmpty || m_contacts.Count > 0;

    public IReadOnlyList<Contact> Contacts => m_contacts;

    public Contact? Get(NicknameWithTag name) => m_byName.GetValueOrDefault(name);

    /// <summary>Takes the place of another contact of that name.</summary>
    public void Add(Contact contact)
    {
        Remove(contact.Name);
        m_contacts.Add(contact);
        m_byName.Add(contact.Name, contact);
    }

    public bool Remove(NicknameWithTag name)
    {
        if (!m_byName.Remove(name, out var contact))
            return false;
        m_contacts.Remove(contact);
        return true;
    }
}
