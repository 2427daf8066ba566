using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Collections;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Decks;

/// <summary>The player builds one deck. It is kept when he says so, and asked for when he leaves; what could not be kept stays here.</summary>
public sealed partial class DeckBuildingState : BaseCollectionState
{
    private CardCollectionWindowUI? m_cardUI;
    private DeckEditor m_editor = null!; // on it

    /// <summary>Where the player wants to go as soon as nothing is in the way.</summary>
    private Action? m_onFinished;

    /// <summary>For who has called him away, and hears that he stays.</summary>
    private Action? m_onStaying;

    /// <summary>What the server has, or what the player began with.</summary>
    private Deck m_originalDeck = null!; // from the entry on

    /// <summary>As it was sent, until the answer comes.</summary>
    private Deck? m_sentDeck;

    /// <summary>The last one for whose answer nobody waits any more. It may still come.</summary>
    private Deck? m_lateDeck;

    // Those that were there when it was sent: a server may number a new one itself.
    private HashSet<DeckPresetId> m_decksBefore = [];

    private bool m_isSaved;
    private Routine m_waiting;
    private PopupInfoUI? m_question;

    /// <summary>The tournament that the deck is for.</summary>
    public TournamentId? TournamentId { get; set; }

    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(1);
        m_originalDeck = ZepMain.PlayerProfile!.EditDeck!.Copy();
        yield return this.ShowPage<CardCollectionWindowUI>(UIMenu.CardCollectionUI, Fill);
        OpenCollectionMenuUI();
    }

    public override void OnDeckMenuSelected()
    {
    }

    public override void OnCardMenuSelected() => AskForSaving(base.OnCardMenuSelected);

    public override void OnOfferingMenuSelected() => AskForSaving(base.OnOfferingMenuSelected);

    public override void OnReturnClick() => AskForSaving(base.OnReturnClick);

    public override bool AskToLeave(Action go, Action stay)
    {
        if (!IsChanged)
            return false;
        AskForSaving(go, stay);
        return true;
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        Plan(null);
        yield return UnloadCollectionMenu(transition, nextState);
    }

    private void Fill(CardCollectionWindowUI ui)
    {
        m_cardUI = ui;
        m_editor = ui.Get<DeckEditor>()!;
        var deck = m_originalDeck.Copy();
        ui.Init(deck);
        m_editor.Edit(deck);
        Serve(ui);
        if (TournamentId != null)
            m_editor.DeckWindow.CreationInfo = "DECK_CREATION_INFO_CUP"; // there is no starter deck to copy
        m_editor.DeckWindow.OnCancel += OnReturnClick;
        m_editor.DeckWindow.OnSave += deck =>
        {
            Plan(base.OnReturnClick);
            SaveDeck(deck);
        };
        ZepMain.FollowPlayer(this, ListenTo, StopListeningTo);
    }

    private void ListenTo(PlayerProfile player)
    {
        player.OnDeckListUpdate += OnDeckUpdate;
        player.OnCustomDeckAdded += OnDeckSaved;
        player.OnErrorOnSavingCustomDeck += OnErrorOnSavingDeck;
        player.OnCardCollectionUpdate += UpdateCardList;
        player.OnFragmentsUpdate += UpdateFragments;
        player.OnVersionModification += m_cardUI!.UpdateVersions;
        player.OnEvolutiveCardCollectionUpdate += OnEvolutiveCardCollectionUpdate;
        UpdateCardList();
        FindOut(player);
    }

    private void StopListeningTo(PlayerProfile player)
    {
        player.OnDeckListUpdate -= OnDeckUpdate;
        player.OnCustomDeckAdded -= OnDeckSaved;
        player.OnErrorOnSavingCustomDeck -= OnErrorOnSavingDeck;
        player.OnCardCollectionUpdate -= UpdateCardList;
        player.OnFragmentsUpdate -= UpdateFragments;
        player.OnVersionModification -= m_cardUI!.UpdateVersions;
        player.OnEvolutiveCardCollectionUpdate -= OnEvolutiveCardCollectionUpdate;
    }

    private void UpdateCardList()
    {
        var player = ZepMain.PlayerProfile!;
        m_cardUI!.SetCards(player.OwnedTradingCards, player.Cards, player.NewCards);
    }

    private void UpdateFragments(uint now, uint before, bool fromReward) => m_cardUI!.UpdateFragments();

    private void OnEvolutiveCardCollectionUpdate(EvolutiveCardsModifications changes) => m_cardUI!.CardZoomPopup.OnXpModifications();

    /// <summary>One at a time. What is changed meanwhile goes out when the answer has come.</summary>
    private void SaveDeck(Deck deck)
    {
        if (m_sentDeck != null)
            return;
        if (string.IsNullOrWhiteSpace(deck.Name))
            deck.Name = GameSingleton.GetText(i18nTextKey.DECK_NAME_DEFAULT);
        (m_sentDeck, m_isSaved) = (Copy(deck, m_originalDeck.Id), false);
        m_decksBefore = [.. ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks().Select(static d => d.Id)];
        ZepMain.PlayerProfileSynchroFrame?.SaveDeckCmd(m_sentDeck, TournamentId);
        m_cardUI!.WaitForDeckSaved = true;
        m_waiting.Stop();
        m_waiting = Run(Patience.Wait(OnAnswerMissing));
    }

    /// <summary>Whether a deck that was sent over a lost link has arrived can be seen; if it hasn't, it is sent again.</summary>
    private void FindOut(PlayerProfile player)
    {
        if (m_sentDeck is not { } sent)
            return;
        if (player.DeckProvider.GetCustomDecks().FirstOrDefault(d => IsSame(d, sent)) is { } kept)
        {
            OnDeckSaved(kept);
            OnDeckUpdate();
        }
        else
            ZepMain.PlayerProfileSynchroFrame?.SaveDeckCmd(sent, TournamentId);
    }

    private void OnDeckSaved(Deck deck)
    {
        var sent = m_sentDeck ?? (m_lateDeck is { } late && IsSame(deck, late) ? late : null);
        if (deck.Id != m_originalDeck.Id && (sent == null || !IsSame(deck, sent)))
            return;
        PlayerPreferences.SetLastSelectedDeck(deck);
        m_isSaved = true;
        // An answer that nobody waits for any more still tells what the server has.
        m_originalDeck = Copy(sent ?? deck, deck.Id);
    }

    /// <summary>The server tells cards by their counts, and so in an order of its own. It may also change the name.</summary>
    private bool IsSame(Deck kept, Deck sent) => (!m_decksBefore.Contains(kept.Id) || (kept.Id, kept.Name) == (sent.Id, sent.Name)) && kept.God == sent.God
        && kept.CardGuids.OrderBy(static c => c.Value).SequenceEqual(sent.CardGuids.OrderBy(static c => c.Value));

    private static Deck Copy(Deck deck, DeckPresetId id) => Deck.Custom(deck.Cards, id, deck.God, deck.Name, deck.CardGuids);

    private void OnDeckUpdate()
    {
        if (m_sentDeck == null || !m_isSaved)
            return;
        StopWaiting();
        var edited = m_editor.DeckWindow.Deck;
        if (Deck.ContentEquals(m_originalDeck, edited) || DeckValidator.IsDeckValid(edited) == DeckValidity.ToMuchCards)
            Go();
        else
            SaveDeck(edited);
    }

    /// <summary>The player stays with what he has built.</summary>
    private void OnErrorOnSavingDeck()
    {
        if (m_sentDeck == null)
            return;
        StopWaiting();
        Stay();
        // A card may have been recycled a moment before.
        string missing = string.Join(", ", m_editor.DeckWindow.Deck.CardGuids.CountBy(static c => c).Where(static c => ZepMain.PlayerProfile!.GetCardCount(c.Key) < c.Value)
            .Select(static c => GameSingleton.Instance.GetTradingCard(c.Key)).Where(static c => c != null).Select(static c => i18n.DisplayedName(c!.CardData!.Id)));
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.DECK_ERROR_SAVING_TITLE), missing.Length > 0
            ? GameSingleton.GetText(i18nTextKey.DECK_ERROR_MISSING_CARDS, missing) : GameSingleton.GetText(i18nTextKey.DECK_ERROR_ON_SAVING));
    }

    /// <summary>Nobody knows whether it is saved. It may be sent again at any time.</summary>
    private void OnAnswerMissing()
    {
        m_lateDeck = m_sentDeck;
        StopWaiting();
        Stay();
        PopupInfoUI.Tell(GameSingleton.GetText(i18nBootKey.CONNECTION_ERROR), GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT));
    }

    private void StopWaiting()
    {
        m_waiting.Stop();
        m_sentDeck = null;
        if (m_cardUI != null)
            m_cardUI.WaitForDeckSaved = false;
    }

    private bool IsChanged => m_cardUI != null && (!Deck.ContentEquals(m_originalDeck, m_editor.DeckWindow.Deck) || IsNewCopy);

    /// <summary>It has cards from the beginning, and would be gone without a word.</summary>
    private bool IsNewCopy => TournamentId == null && m_originalDeck.CardGuids.Count > 0 && !ZepMain.PlayerProfile!.OnlyLooksAtDeck
        && ZepMain.PlayerProfile.DeckProvider.GetCustomDecks().All(d => d.Id != m_originalDeck.Id);

    private void AskForSaving(Action whereTo, Action? stay = null)
    {
        if (!IsChanged)
        {
            Plan(whereTo);
            Go();
            return;
        }
        var edited = m_editor.DeckWindow.Deck;
        bool canBeSaved = DeckValidator.IsDeckValid(edited) != DeckValidity.ToMuchCards;
        if (m_question != null)
            m_question.Close();
        string title = GameSingleton.GetText(i18nTextKey.DECK_WARNING_TITLE_SAVE), yes = GameSingleton.GetText(i18nTextKey.UI_YES), no = GameSingleton.GetText(i18nTextKey.UI_NO);
        var question = m_question = canBeSaved ? PopupInfoUI.DisplayQuestion(title, GameSingleton.GetText(i18nTextKey.DECK_WARNING_SAVING_BEFORE_QUIT), yes, no)
            : PopupInfoUI.DisplayWarning(title, GameSingleton.GetText(i18nTextKey.DECK_WARNING_CANNOT_SAVE_BEFORE_QUIT_TO_MUCH_CARD), "", yes, no);
        Plan(whereTo, stay); // an earlier question has closed, and with it what was planned
        bool goes = false;
        question.OnClose += () =>
        {
            if (!goes)
                Stay();
        };
        question.SetOnCancelAction(question.Close).SetOnYesAction(() => Answer(canBeSaved ? () => SaveDeck(edited) : Go)).SetOnNoAction(() => Answer(canBeSaved ? Go : null));
        this.AtEnd(() =>
        {
            goes = true;
            if (question != null)
                question.Close();
        });

        void Answer(Action? then)
        {
            goes = then != null;
            question.Close();
            then?.Invoke();
        }
    }

    private void Plan(Action? go, Action? stay = null)
    {
        var waiting = m_onStaying;
        (m_onFinished, m_onStaying) = (go, stay);
        waiting?.Invoke();
    }

    private void Go()
    {
        var go = m_onFinished;
        (m_onFinished, m_onStaying) = (null, null);
        go?.Invoke();
    }

    private void Stay()
    {
        Plan(null);
        SelectOwnTab();
    }

    private void SelectOwnTab()
    {
        if (CollectionMenu != null)
            CollectionMenu.SetTabIndex(1);
    }
}
