/*
 * Draws the page of one tournament, with a row for each participant who passes the name filter and
 * a place for each deck. Init stores the id and draws it all; later the owning state calls
 * UpdateTournamentStatus, UpdateParticipants or OnFriendEvent when something has changed. The page
 * keeps only the id and looks the tournament up again for each redraw, and an unknown tournament
 * leaves what is drawn as it was. Clicks in a row travel up as events through the page to its
 * subscriber.
 */
using Corvane.ZEP.Chats;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tournaments;

/// <summary>A tournament: its state, the player's decks, and all who take part.</summary>
public sealed partial class TournamentDetailsUI : AnimatedMenu
{
    [Authored] private Text m_title, m_description;
    [Authored] private TournamentTag m_tag;

    /// <summary>How many take part.</summary>
    [Authored] private Text m_count;
    [Authored] private TournamentParticipantUI m_participantTemplate;
    [Authored] private SearchField m_searchField;
    [Authored] private List<TournamentDeck> m_decks = [];
    [Authored] private Button m_editDecksButton;

    /// <summary>
    /// A pool that grows but never shrinks. Row i shows the i-th participant who passes the filter,
    /// and rows beyond that are hidden and used again later.
    /// </summary>
    private readonly List<TournamentParticipantUI> m_participants = [];
    private TournamentId m_tournamentId;
    private string m_nameFilter = "";

    public event Action<NicknameWithTag>? OnFight;
    public event Action<NicknameWithTag>? OnAddFriend;
    public event Action? OnEditDeck;

    /// <summary>
    /// Looked up at each read, so a tournament replaced in the profile is seen at once. It needs a
    /// profile to be set, and gives null when the profile doesn't know the id.
    /// </summary>
    private Tournament? Tournament => ZepMain.PlayerProfile!.TournamentManager.Get(m_tournamentId);

    public void Init(TournamentId tournamentId)
    {
        m_tournamentId = tournamentId;
        Refresh();
    }

    private void Refresh()
    {
        UpdateTournamentStatus();
        UpdateParticipants();
        if (Tournament is not { } tournament)
            return;
        m_title.Value = GameSingleton.GetText(i18nTextKey.TOURNAMENT_TITLE, GameSingleton.GetTextOrSelf(tournament.Name ?? ""));
    }

    public void UpdateTournamentStatus()
    {
        if (Tournament is not { } tournament)
            return;
        m_tag.Show(tournament.Status);
        // Hidden rows get the status too, which does no harm, as UpdateParticipants fills a row
        // anew before it shows it again.
        foreach (var row in m_participants)
            row.SetTournamentState(tournament.Status);
        Describe(tournament);
    }

    public void UpdateParticipants()
    {
        if (Tournament is not { } tournament)
            return;
        var shown = tournament.Participants.Values.Where(p => p.Nickname.ToTyped().ContainsIgnoreCaseAndAccent(m_nameFilter)).ToList();
        // Null when the player doesn't take part; then no row counts as his own.
        var own = tournament.Participants.GetValueOrDefault(ZepMain.PlayerProfile!.NickNameWithTag);
        // Counts everyone, not just those who pass the filter: with 8 participants and 3 matches
        // it still says 8.
        m_count.Value = GameSingleton.GetText(i18nTextKey.TOURNAMENT_PARTICIPANTS, tournament.Participants.Count);
        while (m_participants.Count < shown.Count)
            m_participants.Add(AddRow());
        // With 5 rows in the pool and 3 matches, rows 0 to 2 are filled and rows 3 and 4 are
        // hidden. If 6 match later, one row is added and all 6 are filled.
        for (int i = 0; i < m_participants.Count; i++)
        {
            m_participants[i].SceneObject.Active = i < shown.Count;
            if (i >= shown.Count)
                continue;
            m_participants[i].Init(shown[i], own, HasWon(tournament, shown[i]));
            // Must follow for a new row, whose stored status is still the default one and would
            // decide wrongly about the fight button.
            m_participants[i].SetTournamentState(tournament.Status);
        }
        // The description depends on the participants as well, since the player has won once the
        // others are eliminated.
        Describe(tournament);
        var decks = new TournamentDeckProvider(ZepMain.PlayerProfile.DeckProvider, m_tournamentId).GetCustomDecks();
        // Place i takes deck i. With 2 decks and 4 places, places 2 and 3 get null, and
        // TakesDecksOf decides for each index whether it is still open.
        for (int i = 0; i < m_decks.Count; i++)
            m_decks[i].SetInfo(decks.ElementAtOrDefault(i), tournament.TakesDecksOf(ZepMain.PlayerProfile.NickNameWithTag, i));
    }

    public void OnFriendEvent(NicknameWithTag name)
    {
        foreach (var row in m_participants)
            row.OnFriendEvent(name);
    }

    protected override void WhenStarted()
    {
        // The template is only there to be copied; UpdateParticipants switches each copy on or off
        // itself.
        m_participantTemplate.SceneObject.Active = false;
        GameSingleton.FollowLanguage(this, Refresh);
        m_editDecksButton.Click += () => OnEditDeck?.Invoke();
        // The filter changes when editing ends, not with each letter, and the rows are then
        // matched anew.
        m_searchField.OnEndEdit += text =>
        {
            m_nameFilter = text;
            UpdateParticipants();
        };
    }

    /// <summary>
    /// True when this one is in play and each of the others is eliminated. With A in play and B and
    /// C eliminated A has won, but not while C is merely ready. Someone alone in play has won too.
    /// </summary>
    private static bool HasWon(Tournament tournament, Participant one)
        => one.Status == ParticipantStatus.InPlay && tournament.Participants.Values.All(p => p == one || p.Status == ParticipantStatus.Eliminated);

    /// <summary>What the player can do now, or has reached.</summary>
    private void Describe(Tournament tournament)
    {
        var own = tournament.Participants.GetValueOrDefault(ZepMain.PlayerProfile!.NickNameWithTag);
        // The order of the cases matters: the player's own status comes first, and WON has to
        // stand before UNDER_WAY, which would otherwise catch it. Whoever is absent, or neither in
        // play nor eliminated, is judged by the tournament: LATE while it is in play, OUT once it
        // is finished, and DESCRIPTION before that.
        m_description.Value = GameSingleton.GetText(tournament.TextKey(own?.Status switch
        {
            ParticipantStatus.Eliminated => "OUT",
            ParticipantStatus.InPlay when HasWon(tournament, own) => "WON",
            ParticipantStatus.InPlay => "UNDER_WAY",
            _ when tournament.Status == TournamentStatus.InPlay => "LATE",
            _ when tournament.Status == TournamentStatus.Finished => "OUT",
            _ => "DESCRIPTION",
        }), GameSingleton.GetText(i18nTextKey.DATE_TIME, tournament.StartDate.ToLocalTime()));
        m_editDecksButton.Interactable = tournament.TakesDecksOf(ZepMain.PlayerProfile.NickNameWithTag);
    }

    private TournamentParticipantUI AddRow()
    {
        var row = m_participantTemplate.SceneObject.Copy(m_participantTemplate.Transform.Parent).Get<TournamentParticipantUI>()!;
        // The page's event is read at the time of the click, so it also reaches those who
        // subscribe after the row was made.
        row.OnFight += name => OnFight?.Invoke(name);
        row.OnAddFriend += name => OnAddFriend?.Invoke(name);
        return row;
    }
}

/// <summary>Somebody who takes part.</summary>
public sealed partial class TournamentParticipantUI : Component
{
    [Authored] private Text m_participantNickname;
    [Authored] private Button m_inviteButton, m_fightButton;

    /// <summary>Ready, not ready yet, and beaten.</summary>
    [Authored] private Image m_valid, m_unValid, m_out;

    /// <summary>Where there is no fight to begin.</summary>
    [Authored] private Text m_state;

    /// <summary>Marks the player's own row.</summary>
    [Authored] private Image m_own;

    private Participant? m_participant, m_myParticipant;
    private TournamentStatus m_tournamentStatus;

    public event Action<NicknameWithTag>? OnFight;
    public event Action<NicknameWithTag>? OnAddFriend;

    /// <summary>
    /// Before Init both are null and this is true, but UpdateButtons returns before it asks.
    /// </summary>
    private bool IsMe => m_participant == m_myParticipant;

    public void Init(Participant participant, Participant? myParticipant, bool hasWon)
    {
        (m_participant, m_myParticipant) = (participant, myParticipant);
        m_participantNickname.Value = participant.Nickname.Nickname;
        m_inviteButton.SceneObject.Active = !IsMe;
        m_own.SceneObject.Active = IsMe;
        m_participantNickname.Colour = m_state.Colour = IsMe ? new(0.1f, 0.08f, 0.19f, 1) : new(1, 0.95f, 0.84f, 1);
        bool isReady = participant.Status is ParticipantStatus.Ready or ParticipantStatus.InPlay;
        m_valid.SceneObject.Active = isReady;
        m_unValid.SceneObject.Active = participant.Status == ParticipantStatus.Registration;
        m_out.SceneObject.Active = participant.Status == ParticipantStatus.Eliminated;
        // A status outside the enum has no text key, so it shows nothing. A defined one has its
        // name put into the key, unless the participant has won.
        m_state.Value = Enum.IsDefined(participant.Status) ? GameSingleton.GetText(hasWon ? "TOURNAMENT_WINNER" : $"TOURNAMENT_PARTICIPANT_{participant.Status}") : "";
        UpdateButtons();
    }

    public void SetTournamentState(TournamentStatus status)
    {
        m_tournamentStatus = status;
        UpdateButtons();
    }

    public void OnFriendEvent(NicknameWithTag name)
    {
        if (name.Equals(m_participant?.Nickname))
            UpdateButtons();
    }

    protected override void WhenCreated()
    {
        // Both handlers read the participant when clicked, so they stay right when the row is used
        // again for somebody else.
        m_inviteButton.Click += () => OnAddFriend?.Invoke(m_participant!.Nickname);
        m_fightButton.Click += () => OnFight?.Invoke(m_participant!.Nickname);
    }

    private void UpdateButtons()
    {
        if (m_participant == null)
            return;
        // A fight needs the tournament in play, another player's row, and both players in play. If
        // the player is only ready, or doesn't take part, the button gives way to the state text.
        bool mayFight = m_tournamentStatus == TournamentStatus.InPlay && !IsMe && m_myParticipant?.Status == ParticipantStatus.InPlay
            && m_participant.Status == ParticipantStatus.InPlay;
        m_fightButton.Interactable = m_fightButton.SceneObject.Active = mayFight;
        m_state.SceneObject.Active = !mayFight;
        // Can't be pressed without a chat or for someone who is a friend already. Init decides
        // whether it is visible at all.
        m_inviteButton.Interactable = ZepMain.Chat is var chat && chat != null && !chat.HasFriend(m_participant.Nickname);
    }
}

/// <summary>A deck that the player has brought, or the place for one.</summary>
public sealed partial class TournamentDeck : Component
{
    [Authored] private Image m_illu, m_illuEmpty;
    [Authored] private Text m_godName, m_deckName, m_deckInfo, m_noDeckText;
    [Authored] private Image m_valid, m_unvalid;
    [Authored] private Colour m_validColor, m_unvalidColor;

    /// <summary>The paper below a deck.</summary>
    [Authored] private SceneObject m_paper;

    /// <summary>
    /// The running load of the god's picture, kept so that it can be stopped.
    /// </summary>
    private Routine m_loading;

    /// <param name="deck">Null for a place without one.</param>
    /// <param name="isOpen">One can still be brought.</param>
    public void SetInfo(Deck? deck, bool isOpen)
    {
        foreach (var part in new Component[] { m_illu, m_godName, m_deckName, m_deckInfo })
            part.SceneObject.Active = deck != null;
        m_paper.Active = deck != null;
        m_noDeckText.SceneObject.Active = deck == null;
        // An empty place shows its picture only while a deck can still be brought; once closed,
        // just the text for no deck remains.
        m_illuEmpty.SceneObject.Active = deck == null && isOpen;
        bool isValid = deck != null && DeckValidator.IsDeckValid(deck) == DeckValidity.Valid;
        m_valid.SceneObject.Active = isValid;
        m_unvalid.SceneObject.Active = deck != null && !isValid; // nobody has to bring four
        if (deck == null)
            return;
        m_godName.Value = i18n.DisplayedFullNameText(deck.God);
        m_deckName.Value = deck.Name ?? "";
        m_deckInfo.Value = GameSingleton.GetText(i18nTextKey.TOURNAMENT_DECK_INFOS, deck.CardGuids.Count, ZepMain.DeckConfiguration!.MaxCardPerDeck);
        m_deckInfo.Colour = isValid ? m_validColor : m_unvalidColor;
        // Stops the load for the deck before, whose picture could otherwise arrive late and cover
        // the new one.
        m_loading.Stop();
        m_loading = GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(deck.God, GodCommonUIAssetType.DeckSelection,
            picture => m_illu.Sprite = picture));
    }

    protected override void WhenDestroyed() => m_loading.Stop();
}
