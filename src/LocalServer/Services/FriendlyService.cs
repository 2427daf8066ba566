/*
 * Carries a challenge from the asking to the fight. Ask or Dare opens it, Accept or Consider
 * agrees to it, UseDeck collects the decks, and Begin hands both entrants to the match service. A
 * challenge is alive just as long as it is in m_challenges: timers are not cancelled but look
 * there when they fire, and whatever finishes a challenge removes it. Names in messages are those
 * by which the receiver knows the other, which is why each Side keeps its own.
 */
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Values;
using Corvane.ZEP.ZepPublicProtocol;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.FriendlyGameCreationAbortedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Fights that one player dares another to. The computer players accept, decline and dare, too.</summary>
public sealed class FriendlyService(Realm realm, MatchService matches, FightOptions options) : IGameService
{
    private const string BUSY = "{0} is in a fight already.";

    /// <summary>
    /// How long a computer player waits before it answers, and again before it brings its deck.
    /// </summary>
    private static readonly TimeSpan s_thought = TimeSpan.FromSeconds(2);

    /// <summary>
    /// Entered by Open and left by Begin, End, Cancel or a refusal. Removing is what decides who
    /// may finish a challenge, so it has to come before anybody is told.
    /// </summary>
    private readonly List<Challenge> m_challenges = [];

    // Who has just fought one of them may have another go, whatever that one is doing otherwise.
    private readonly Dictionary<long, int> m_lastRivals = [];

    public void Register(GameHandlers handlers)
    {
        handlers.On<CreateFriendlyGameCmd>((client, c) => Ask(client.Account, c.FriendName, c.TournamentId));
        handlers.On<CancelFriendlyGameCreationCmd>((client, c) => Cancel(client.Account, c.FriendName, c.TournamentId));
        handlers.On<FriendlyAcceptRequestCmd>((client, c) => Accept(client.Account, c.FriendNickname, c.TournamentId));
        handlers.On<FriendlyDeclineRequestCmd>((client, c) => Decline(client.Account, c.FriendNickname, c.TournamentId));
        handlers.On<FriendlyDeckUsedCmd>(UseDeck);
    }

    /// <summary>Whoever is gone fights nobody.</summary>
    public void Leave(Client client)
    {
        // Copied to a list first, because End removes from the one that is searched.
        foreach (var challenge in m_challenges.Where(c => c.SideOf(client.Account) != null).ToList())
        {
            End(challenge, Reason.OpponentGone);
            // The challenge can still be read after End. Only an asker who was waiting for an
            // answer gets the extra note; if the asker himself left, or both had agreed, the abort
            // has to do.
            if (!challenge.IsAgreed && challenge.Other(client.Account) == challenge.Asker && challenge.Asker.Account is { } asker)
                Note(asker, "CHALLENGE_GONE", "{0} has found something else to do.", challenge.Asked.Name);
        }
    }

    /// <summary>A computer player would like to fight a friend of his, who may have better things to do.</summary>
    internal void Dare(int resident, Account friend)
    {
        if (!IsHere(friend) || IsTaken(friend) || m_challenges.Exists(c => c.SideOf(friend) != null))
            return;
        // Here the computer player is the asker and has no account, so the messages to an asker
        // are skipped for it.
        Open(new(new(Residents.NameOf(resident)) { Resident = resident }, SideFor(friend), null));
    }

    private void Ask(Account account, NicknameWithTag name, Uuid? tournament)
    {
        // A cup challenge may name somebody who isn't here; in a plain one both must be. Nobody
        // can dare himself.
        if (Find(name) is not { } other || other.Account?.Id == account.Id || (tournament == null && !IsHere(other)))
        {
            Refuse(account, name, tournament, Reason.OpponentNotFount);
            return;
        }
        // Looked up before the test for being taken, since an agreed challenge makes both taken
        // and a repeated request would be refused. If A has asked B and B now asks A, that is a
        // yes. If A asks twice, the second request changes nothing.
        if (m_challenges.Find(c => c.Is(account, other, tournament)) is { } open)
        {
            // Both want it; or his program has lost sight of it.
            if (open.IsAgreed)
                AskForDeck(open, open.SideOf(account)!);
            else if (open.Asked.Account?.Id == account.Id)
                Agree(open);
            return;
        }
        if (IsTaken(account))
        {
            Refuse(account, name, tournament, Reason.AlreadyInGame);
            return;
        }
        // Cup fights are against computer players only, so a rival with an account is refused
        // before the cup is asked.
        if (tournament != null && (other.Account != null || !realm.Cups.MayFight(account, other.Resident, tournament.ToGuid())))
        {
            Refuse(account, name, tournament, Reason.OpponentNotInTournament);
            return;
        }
        // Not asked for cup fights, where a rival who is busy doesn't matter.
        if (tournament == null && IsTaken(other, account))
        {
            Refuse(account, name, tournament, Reason.OpponentAlreadyInGame);
            Note(account, "CHALLENGE_BUSY", BUSY, name);
            return;
        }
        Open(new(SideFor(account), other, tournament));
    }

    private void Open(Challenge challenge)
    {
        m_challenges.Add(challenge);
        if (challenge.Asked.Account is { } asked)
            Send(asked, new FriendlyGameRequestEvent { FriendNickname = challenge.Asker.Name, TournamentId = challenge.TournamentId });
        else
            realm.Loop.After(s_thought, () => Consider(challenge));
        realm.Loop.After(options.AnswerTime, () =>
        {
            // Fires even if the answer came long ago. An agreed challenge is left to the timer
            // that Agree has started.
            if (challenge.IsAgreed || !m_challenges.Contains(challenge))
                return;
            End(challenge, Reason.Timeout);
            if (challenge.Asker.Account is { } asker)
                Note(asker, "CHALLENGE_UNANSWERED", "{0} doesn't answer.", challenge.Asked.Name);
        });
    }

    /// <summary>A computer player that wants its peace says so.</summary>
    private void Consider(Challenge challenge)
    {
        // The asker may have cancelled or left while the computer player was thinking.
        if (!m_challenges.Contains(challenge) || challenge.IsAgreed)
            return;
        int resident = challenge.Asked.Resident;
        // A cup challenge is always accepted, and so is one from the account that fought this
        // computer player last. The asker surely has an account: only Ask puts a computer player
        // on the asked side.
        if (challenge.TournamentId == null && Neighbours.IsBusy(resident) && !IsLastRival(challenge.Asker.Account!, resident))
            Decline(challenge);
        else
            Agree(challenge);
    }

    private void Accept(Account account, NicknameWithTag? name, Uuid? tournament)
    {
        if (name == null)
            return;
        // Only the one who was asked can accept, and only once; anything else is answered as if
        // the other had gone.
        if (FindChallenge(account, name, tournament) is not { IsAgreed: false } challenge || challenge.Asked.Account?.Id != account.Id)
        {
            Refuse(account, name, tournament, Reason.OpponentGone);
            Note(account, "CHALLENGE_GONE", "{0} has found something else to do.", name);
            return;
        }
        // Either may have begun something else since the question was put. The challenge then ends
        // for both, and the one who isn't busy is told who is; if both are, the asked one is named
        // as busy.
        if (IsTaken(account) || IsTaken(challenge.Asker))
            BreakOff(challenge, IsTaken(account) ? challenge.Asked : challenge.Asker);
        else
            Agree(challenge);
    }

    private void Decline(Account account, NicknameWithTag name, Uuid? tournament)
    {
        if (FindChallenge(account, name, tournament) is { IsAgreed: false } challenge && challenge.Asked.Account?.Id == account.Id)
            Decline(challenge);
    }

    private void Decline(Challenge challenge)
    {
        // The one who declines gets no message. A computer player that asked needs none either, so
        // the challenge just disappears.
        m_challenges.Remove(challenge);
        if (challenge.Asker.Account is not { } asker)
            return;
        Refuse(asker, challenge.Asked.Name, challenge.TournamentId, Reason.OpponentDecline);
        Note(asker, "CHALLENGE_DECLINED", "{0} would rather not fight now.", challenge.Asked.Name);
    }

    private void Cancel(Account account, NicknameWithTag name, Uuid? tournament)
    {
        if (FindChallenge(account, name, tournament) is not { } challenge)
            return;
        // Removed directly instead of through End, which would send an abort to the one who
        // cancels, too. Either side may cancel, even after both have agreed.
        m_challenges.Remove(challenge);
        if (challenge.Other(account) is { Account: { } other })
            Refuse(other, challenge.SideOf(account)!.Name, tournament, Reason.Cancel);
    }

    /// <summary>Both choose their decks now, and have no time for anybody else.</summary>
    private void Agree(Challenge challenge)
    {
        // From here on IsTaken is true for both, so neither can enter another challenge while the
        // decks are chosen.
        challenge.IsAgreed = true;
        foreach (var side in challenge.Sides.Where(static s => s.Account != null))
        {
            // Copied first, since BreakOff removes from the list. Without this step a second
            // challenge of the same player could still be accepted or run out while he fights.
            foreach (var open in m_challenges.Where(c => c != challenge && c.SideOf(side.Account!) != null).ToList())
                BreakOff(open, open.SideOf(side.Account!)!);
            AskForDeck(challenge, side);
        }
        // A new span of time, counted from the agreement. Begin removes the challenge, so this
        // does nothing once the fight has started.
        realm.Loop.After(options.DeckTime, () =>
        {
            if (m_challenges.Contains(challenge))
                End(challenge, Reason.Timeout);
        });
    }

    /// <summary>
    /// Sent again by Ask if a player repeats his request after the agreement, so he can still get
    /// to the choice of a deck.
    /// </summary>
    private void AskForDeck(Challenge challenge, Side side)
        => Send(side.Account!, new GetFriendlyDeckEvent { FriendNickname = challenge.Other(side).Name, TournamentId = challenge.TournamentId });

    private void UseDeck(Client client, FriendlyDeckUsedCmd command)
    {
        var account = client.Account;
        if (FindChallenge(account, command.FriendNickname, command.TournamentId) is not { IsAgreed: true } challenge)
        {
            Refuse(account, command.FriendNickname, command.TournamentId, Reason.OpponentGone);
            return;
        }
        var (side, other) = (challenge.SideOf(account)!, challenge.Other(account));
        var request = new CreateGameCmd { Type = GameType.Friendly, DeckId = command.DeckId, Custom = { command.Custom } };
        bool isOfCup = challenge.TournamentId != null;
        // The week may have ended while he chose.
        if (isOfCup && !realm.Cups.MayFight(account, other.Resident, challenge.TournamentId!.ToGuid()))
        {
            End(challenge, Reason.OpponentNotInTournament);
            return;
        }
        // Null if the cup doesn't allow this deck or no entrant can be made of it. The challenge
        // stays open then, and he may choose another deck until the time is up. A later choice
        // replaces an earlier one, even by null.
        side.Entrant = isOfCup && !realm.Cups.MayUse(account, command.DeckId.ToGuid()) ? null : matches.FindEntrant(account, request);
        if (side.Entrant == null)
            client.Send(new GameCreationStatusEvent { Status = GameCreationStatusEvent.Types.CreationStatus.Error, ErrorId = Refusals.CantEnter.ToUuid() });
        else if (other.Account == null)
        {
            realm.Loop.After(s_thought, () =>
            {
                // The deck may have been replaced by an unfit one during the wait, so it is looked
                // at again. Null for the computer player makes Begin do nothing.
                other.Entrant = side.Entrant == null ? null : matches.Residents.Find(account, other.Resident, side.Entrant.Deck, isHarder: isOfCup && realm.Cups.IsFinal(account));
                Begin(challenge);
            });
        }
        else
            Begin(challenge);
    }

    /// <summary>Once both have a deck, and unless one has found something else to do.</summary>
    private void Begin(Challenge challenge)
    {
        // The decks are tested first, as || stops there: the challenge is removed only when both
        // are ready. Removing it also admits just one start. If a player sends his deck twice, two
        // delayed calls come here, and the second finds nothing to remove.
        if (challenge.Sides.Any(static s => s.Entrant == null) || !m_challenges.Remove(challenge))
            return;
        if (challenge.Sides.Any(s => s.Account is { } account && matches.IsBusy(account)))
        {
            // Put back because End tells nobody about a challenge that isn't in the list.
            m_challenges.Add(challenge);
            End(challenge, Reason.OpponentGone);
            return;
        }
        foreach (var side in challenge.Sides.Where(static s => s.Account != null))
        {
            realm.Cups.NoteFight(side.Account!, challenge.TournamentId != null);
            // Only the latest rival is remembered, and a fight against another player wipes him
            // out.
            if (challenge.Other(side) is { Account: null, Resident: var resident })
                m_lastRivals[side.Account!.Id] = resident;
            else
                m_lastRivals.Remove(side.Account!.Id);
        }
        matches.Start(GameType.Friendly, challenge.Asker.Entrant!, challenge.Asked.Entrant!);
    }

    /// <summary>One of them fights somebody else, and the other gets to know why he doesn't come.</summary>
    private void BreakOff(Challenge challenge, Side busy)
    {
        // Both get the abort, but only the one who is free gets the note with the name of the busy
        // one. It is skipped if that one is a computer player.
        End(challenge, Reason.OpponentAlreadyInGame);
        if (challenge.Other(busy) is { Account: { } other })
            Note(other, "CHALLENGE_BUSY", BUSY, busy.Name);
    }

    /// <summary>Neither of them will fight the other now.</summary>
    private void End(Challenge challenge, Reason reason)
    {
        // Whoever removes it first sends the messages, so a timer and a player can't both end the
        // same challenge.
        if (!m_challenges.Remove(challenge))
            return;
        foreach (var side in challenge.Sides.Where(static s => s.Account != null))
            Refuse(side.Account!, challenge.Other(side).Name, challenge.TournamentId, reason);
    }

    private void Refuse(Account account, NicknameWithTag name, Uuid? tournament, Reason reason)
        => Send(account, new FriendlyGameCreationAbortedEvent { FriendName = name, TournamentId = tournament, Reason = reason });

    /// <summary>Without a word one wouldn't know why the other doesn't come.</summary>
    private void Note(Account account, string key, string text, NicknameWithTag name) => Send(account, new ServiceMessage
    {
        TranslationKey = key, TranslationArgs = { name.Nickname }, TextEn = text.Replace("{0}", name.Nickname, StringComparison.Ordinal), MessageType = ServiceMessage.Types.MessageType.Info,
    });

    /// <summary>
    /// Who isn't connected misses the message; it isn't kept for later.
    /// </summary>
    private void Send(Account account, Google.Protobuf.IMessage message) => realm.FindClient(account)?.Send(message);

    private bool IsHere(Account account) => realm.FindClient(account) != null;

    private bool IsHere(Side side) => side.Account is { } account ? IsHere(account) : Neighbours.IsHere(side.Resident);

    /// <summary>In a fight, or about to choose a deck for one.</summary>
    private bool IsTaken(Account account) => matches.IsBusy(account) || m_challenges.Exists(c => c.IsAgreed && c.SideOf(account) != null);

    /// <summary>
    /// A computer player counts as taken only towards a given asker, and not towards the one who
    /// fought it last. Without an asker, as in Accept, it counts as free.
    /// </summary>
    private bool IsTaken(Side side, Account? by = null) => side.Account is { } account ? IsTaken(account)
        : by != null && !IsLastRival(by, side.Resident) && Neighbours.IsFighting(realm, side.Resident);

    private bool IsLastRival(Account account, int resident) => m_lastRivals.TryGetValue(account.Id, out int last) && last == resident;

    private Side SideFor(Account account) => new(new() { Nickname = account.Nickname ?? "", Tag = account.Tag }) { Account = account };

    /// <summary>Named as he was asked for, since the asker's program knows him by that.</summary>
    private Side? Find(NicknameWithTag? name)
    {
        if (name is not { Nickname.Length: > 0 })
            return null;
        // Players come before computer players. If an account has this nickname but another tag,
        // the answer is null, and no computer player of that name is tried. An empty tag fits any
        // account.
        if (realm.Store.FindByNickname(name.Nickname) is { } account)
            return name.Tag.Length == 0 || name.Tag == account.Tag ? new(name) { Account = account } : null;
        return Residents.Find(name.Nickname, name.Tag) is { } resident ? new(name) { Resident = resident } : null;
    }

    private Challenge? FindChallenge(Account account, NicknameWithTag name, Uuid? tournament)
        => Find(name) is { } other ? m_challenges.Find(c => c.Is(account, other, tournament)) : null;

    /// <param name="name">By which the other one knows him.</param>
    private sealed class Side(NicknameWithTag name)
    {
        public NicknameWithTag Name { get; } = name;

        /// <summary>Null for a computer player.</summary>
        public Account? Account { get; init; }

        /// <summary>
        /// Stays at -1 for a player with an account, so that the comparison in Is rests on the
        /// account alone.
        /// </summary>
        public int Resident { get; init; } = -1;

        /// <summary>There once he has chosen his deck.</summary>
        public FightEntrant? Entrant { get; set; }

        /// <summary>
        /// Both parts are needed. Computer players 3 and 5 both have a null account, and only the
        /// number tells them apart.
        /// </summary>
        public bool Is(Side other) => Account?.Id == other.Account?.Id && Resident == other.Resident;
    }

    private sealed class Challenge(Side asker, Side asked, Uuid? tournament)
    {
        public Side Asker => asker;
        public Side Asked => asked;
        public IReadOnlyList<Side> Sides { get; } = [asker, asked];
        public Uuid? TournamentId => tournament;

        /// <summary>Both choose their decks.</summary>
        public bool IsAgreed { get; set; }

        /// <summary>
        /// Null if the account takes no part. A computer player's side is never found this way, as
        /// its null account equals no number.
        /// </summary>
        public Side? SideOf(Account account) => Sides.FirstOrDefault(s => s.Account?.Id == account.Id);

        public Side Other(Side side) => side == asker ? asked : asker;

        /// <summary>
        /// Only for an account that takes part; for a stranger the answer would be the asker.
        /// </summary>
        public Side Other(Account account) => Other(SideOf(account)!);

        /// <summary>
        /// It doesn't matter who asked whom. A plain challenge, without a tournament, matches only
        /// another plain one, so the same two can have a cup challenge beside it.
        /// </summary>
        public bool Is(Account account, Side other, Uuid? id) => SideOf(account) is { } side && Other(side).Is(other) && Equals(tournament, id);
    }
}
