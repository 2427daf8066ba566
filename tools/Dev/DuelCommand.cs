using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.LocalServer.Services;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Dev;

/// <summary>Lets a person fight in words against a rival of any rank. The file keeps what he has done; the fight is played anew up to there each time.</summary>
internal sealed partial class DuelCommand : ICommand
{
    private const string ME = "me";

    public string Name => "duel";
    public string Summary => "fights with you in words: duel FILE new RANK GOD SEED; then duel FILE play CARD COLUMN,ROW [COLUMN,ROW] | reserve | end | swap CARD,CARD | undo";

    public int Run(string[] arguments)
    {
        LogOutput.Writer = TextWriter.Null;
        string file = arguments[0];
        var lines = File.Exists(file) && arguments.ElementAtOrDefault(1) != "new" ? File.ReadAllLines(file).ToList() : [];
        int known = lines.Count;
        if (arguments.Length > 1)
            lines.Add(string.Join(' ', arguments.Skip(1)));
        string[] setup = lines[0].Split(' ');
        int rank = int.Parse(setup[1], CultureInfo.InvariantCulture), seed = int.Parse(setup[3], CultureInfo.InvariantCulture);
        var problems = new List<string>();
        var set = CardSet.Read("content", problems);
        var cards = new FightCards(set.Records, set.Rules);
        var texts = CardTexts.Read("content");
        using var server = new ServerHost(new() { Cards = cards, Seed = 1 });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        var state = server.Realm.Accounts.Find(account);
        state.SeasonRank = new() { Level = rank };
        server.Realm.Accounts.Save(account, state);
        var preset = cards.PresetDecks.First(d => d.God.ToString().Equals(setup[2], StringComparison.OrdinalIgnoreCase));
        var deck = RanksCommand.Improve(cards, preset, rank switch { > 25 => 8, > 20 => 6, > 15 => 4, > 10 => 2, _ => 0 });
        var rival = new Residents(server.Realm).Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!;
        rival = rival with { Skill = rival.Skill! with { Pace = TimeSpan.Zero } };
        var told = new StringWriter();
        var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero, TurnTime = null, PlayersInOrder = true }, GameType.RandomRanked, cards, new((ulong)seed),
            [new(ME, new(), preset.God, "", deck), rival], static () => TimeSpan.Zero, static (_, _) => { });
        string CardName(TradingCardId p) => texts.GetValueOrDefault($"CARD_NAME_{cards.DataOf(p)?.Id}", "a hidden card");
        var story = new FightStory(room.Fight, CardName, told);
        room.Happened += batch => story.Tell(EventMask.For(batch, p => p == 0, n => room.Fight.Players.SelectMany(room.Fight.RelicsOf).FirstOrDefault(r => r.Number == n), cards).Events);
        room.Start();
        room.Receive(ME, new PlayerReadyCmd { Phase = PhaseDone.Loading });
        room.Receive(ME, new PlayerReadyCmd { Phase = PhaseDone.Playground });
        var (me, it) = (room.Fight.Players[0], room.Fight.Players[1]);
        string problem = "";
        bool isSwapped = false;
        for (int i = 1; i < lines.Count; i++)
        {
            if (i == known)
                told.GetStringBuilder().Clear();
            if (!Do(lines[i].Split(' ')))
            {
                lines.RemoveRange(i, lines.Count - i);
                break;
            }
        }
        File.WriteAllLines(file, lines);
        Console.WriteLine(Hidden().Replace(told.ToString(), "B's relic"));
        if (problem.Length > 0)
            Console.WriteLine($"!! That can't be done: {problem}\n");
        if (room.Fight.End is { } end)
            Console.WriteLine($"The fight is over: {(end.Winner == me ? "YOU WIN" : end.Winner == null ? "nobody wins" : "the rival wins")} ({end.Reason}).");
        else
            Show(room.Fight, me, isSwapped);
        return 0;

        bool Do(string[] words)
        {
            if (words[0] == "swap")
            {
                var chosen = words.Length < 2 ? [] : words[1].Split(',').Select(w => me.Hand[int.Parse(w, CultureInfo.InvariantCulture) - 1].Number).ToList();
                var choice = new MulliganChoiceCmd();
                choice.CardIds.AddRange(chosen);
                room.Receive(ME, choice);
                isSwapped = true;
                room.Receive(ME, new PlayerReadyCmd { Phase = PhaseDone.Mulligan });
                room.Update();
                return true;
            }
            if (room.Fight.Current != me || !isSwapped)
                return Refuse("choose your opening hand first with 'swap' (numbers of cards to change, or nothing)");
            switch (words[0])
            {
                case "end":
                    room.Receive(ME, new EndOfTurnCmd());
                    for (int i = 0; i < 200 && room.Fight.End == null && (i == 0 || room.Fight.Current != me || !room.IsAwaitingPlay); i++)
                    {
                        room.Receive(ME, new PlayerReadyCmd { Phase = PhaseDone.SummoningsMovement });
                        room.Update();
                    }
                    return true;
                case "reserve":
                    int before = me.Reserve;
                    room.Receive(ME, new UseAPReserveCmd());
                    return before > me.Reserve || Refuse("there is nothing in the reserve");
                case "play":
                    if (!int.TryParse(words[1], CultureInfo.InvariantCulture, out int number) || number < 1 || number > me.Hand.Count)
                        return Refuse("no such card in your hand");
                    var card = me.Hand[number - 1];
                    if (room.Fight.Costs.FindObstacle(me, card) is { } obstacle)
                        return Refuse(obstacle == Refusals.TooFewPoints ? "too few action points" : "the card can't be paid");
                    var spots = room.Fight.Aiming.SpotsFor(card, me, card.Data.CastTarget).ToList();
                    var first = words.Length < 3 ? spots.Take(1).ToList() : spots.FindAll(s => At(s, card.Data.CastTarget) == words[2]);
                    if (first.Count == 0 || (words.Length < 3 && spots[0].Cell != null))
                        return Refuse($"wrong target; possible are {string.Join(" ", spots.Select(s => At(s, card.Data.CastTarget)))}");
                    Location? second = null;
                    if (words.Length > 3 && card.Data.SecondaryTargetOption() is { } wanted)
                    {
                        var seconds = room.Fight.Aiming.SpotsFor(card, me, wanted, first[0]).ToList();
                        var found = seconds.FindAll(s => At(s, wanted) == words[3]);
                        if (found.Count == 0)
                            return Refuse($"wrong second target; possible are {string.Join(" ", seconds.Select(s => At(s, wanted)))}");
                        second = Aiming.LocationOf(found[0], CastTarget.Cell);
                    }
                    else if (card.Data.SecondaryTargetOption() is { } needed && room.Fight.Aiming.SpotsFor(card, me, needed, first[0]).ToList() is { Count: > 0 } seconds)
                        return Refuse($"it wants a second target, one of {string.Join(" ", seconds.Select(s => At(s, needed)))}");
                    room.Receive(ME, new PlayCardCmd { CardId = card.Number, Location = Aiming.LocationOf(first[0], card.Data.CastTarget), SecondaryLocation = second });
                    return me.Hand.Exists(c => c.Number == card.Number) ? Refuse("refused") : true;
                default:
                    return Refuse("unknown words");
            }
        }

        bool Refuse(string why)
        {
            problem = why;
            return false;
        }

        void Show(Fight fight, FightPlayer player, bool hasBegun)
        {
            if (hasBegun)
            {
                Console.WriteLine($"You are A ({player.God}), on the left; your creatures walk to the right. The rival is B ({it.God}). Turn {player.Turn}: {player.ActionPoints} action points, {player.Reserve} in reserve. Your pile: {player.Pile.Count}. Rival: {it.Hand.Count} cards in hand, {it.Reserve} in reserve, pile {it.Pile.Count}.");
                Console.WriteLine($"You can place creatures in columns 1 to {player.SpawnColumns}, the rival in columns {FightOptions.COLUMNS - 1 - it.SpawnColumns} to 8.");
                for (int row = 0; row < fight.Options.Rows; row++)
                {
                    var parts = new List<string>();
                    foreach (var r in fight.Players.Select(p => fight.RelicsOf(p)[row]))
                        parts.Add($"{(r.Owner == player ? "your" : "B's")} relic {(r.IsGone ? "FALLEN" : $"{(r.Owner == player || r.IsRevealed ? r.IsTrue ? "TRUE" : "false" : "hidden")} life {r.Life}{(r.Owner == player && !r.IsRevealed ? " (unknown to B)" : "")}")}");
                    var things = fight.Objects.Where(o => o.Cell.Y == row).OrderBy(o => o.Cell.X).Select(o => $"[{o.Cell.X}] {(o.Owner == player ? "A" : "B")} {Name(o)}");
                    Console.WriteLine($"row {row}: {parts[0]} | {string.Join("  ", things)} | {parts[1]}");
                }
            }
            else
                Console.WriteLine("Your opening hand; change cards once with 'swap 1,3', or keep all with 'swap':");
            for (int i = 0; i < player.Hand.Count; i++)
            {
                var card = player.Hand[i];
                string values = card.Data is SummonCardData s ? $"creature {s.Attack}/{s.Life}, {s.MovementPoint} steps" : card.Data is AoeCardData a ? a.AoeType.ToString().ToLowerInvariant() : "spell";
                var spots = hasBegun ? fight.Aiming.SpotsFor(card, player, card.Data.CastTarget).Select(x => At(x, card.Data.CastTarget)) : [];
                Console.WriteLine($" {i + 1}. {CardName(card.Printing)}: costs {fight.Costs.Of(card)}, {values}. {Plain(texts.GetValueOrDefault($"CARD_DESC_{card.Data.Id}", ""))} {(hasBegun ? $"-> {string.Join(" ", spots)}" : "")}");
            }
        }

        string Name(FightObject o) => o switch
        {
            Summon s => $"{CardName(s.Card!.Printing)} {s.Attack}/{s.Life}{(s.Armor > 0 ? $"+{s.Armor}" : "")}{(s.IsSick ? " asleep" : "")}{(s.Walks ? "" : " (stays)")}",
            Area a when a.Owner != me && a.Data.AoeType == AoeType.Trap => "(a trap)",
            _ => $"({CardName(o.Card!.Printing)})",
        };
    }

    private static string At(Spot spot, CastTarget target) => spot switch
    {
        { Piece: FightPlayer } => "god",
        _ when target == CastTarget.AnyRow => $"row{spot.Cell!.Value.Y}",
        _ when target == CastTarget.AnyColumn => $"column{spot.Cell!.Value.X}",
        _ => $"{spot.Cell!.Value.X},{spot.Cell.Value.Y}",
    };

    private static string Plain(string text) => Tags().Replace(text, "").Replace("\\n", " ");

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tags();

    [GeneratedRegex("B's (true|false) relic")]
    private static partial Regex Hidden();
}
