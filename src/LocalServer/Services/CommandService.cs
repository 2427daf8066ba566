/*
 * Takes an administrator's typed line, finds the command that it names and answers with success
 * and a text. Commands live in one table inside the shared handlers, to which Register adds the
 * giving ones. List and Execute read that table at each request, so a command added later is found
 * too. Execute cuts the line into words, and Run settles the name, calls the command inside the
 * store's Together and turns the expected exceptions into a failed answer. The commands themselves
 * change a player only through the purse.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;
using static Corvane.ZEP.Games.AdminPublicProtocol.ListAllCommandsEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Runs the commands of administrators, and has those that give things away. Others stand in the services that they are about.</summary>
public sealed partial class CommandService(Realm realm) : IGameService
{
    private const int MOST_BOOSTERS = 1000;

    // The console types several others for each of them.
    private static readonly string[] s_aliases = ["godmode", "player/tuto-done"];

    /// <summary>
    /// Set by Register before List and Execute are handed over as handlers, so both may rely on it.
    /// </summary>
    private GameHandlers m_handlers = null!;

    public void Register(GameHandlers handlers)
    {
        m_handlers = handlers;
        handlers.On<ListAllCommandsCmd>(List);
        handlers.On<AdminExecuteCmd>(Execute);
        // Each turn has its own money and name, so the lambdas keep the pair with which they were
        // made. A negative number takes away: with 200 in the purse, "player/addZubel -50" sets
        // 150.
        foreach (var (money, name) in new[] { (Money.Zubels, "Zubel"), (Money.Fragments, "Fragment"), (Money.WheelTokens, "WheelToken") })
        {
            handlers.Command($"player/add{name}", (client, args) => Set(client, money, realm.Purse.Count(client, money) + Number(args[0])));
            handlers.Command($"player/set{name}", (client, args) => Set(client, money, Number(args[0])));
        }
        handlers.Command("player/addBooster", AddBoosters);
        handlers.Command("player/giveAllCards", GiveAllCards);
        handlers.Command("player/unlockGod", UnlockGod);
        handlers.Command("player/customisation", (client, args) => GiveCustomisations(client, [uint.Parse(args[0], CultureInfo.InvariantCulture)]));
        handlers.Command("player/customisationAll", (client, _) => GiveCustomisations(client, realm.Records.Customisations.Keys.Select(c => c.Value)));
    }

    /// <summary>Blanks divide words, but not within double quotes.</summary>
    [GeneratedRegex("""(?:"[^"]*"|\S)+""")]
    private static partial Regex Words { get; }

    /// <summary>A god by name or number.</summary>
    internal static God FindGod(string text)
        => Enum.TryParse<God>(text, ignoreCase: true, out var god) && Enum.IsDefined(god) && god != God.None ? god : throw new ArgumentException($"There is no god {text}.");

    /// <summary>
    /// Only digits and a leading sign pass, whatever the computer's culture; blanks, separators and
    /// fractions throw a FormatException, which Run answers.
    /// </summary>
    private static long Number(string text) => long.Parse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture);

    private void List(Client client, ListAllCommandsCmd command)
    {
        // Who is no administrator gets the message too, but without any groups.
        var message = new ListAllCommandsEvent();
        if (realm.IsAdministrator(client.Account))
        {
            // The part before the first slash names the group, while each command keeps its full
            // name: "player/addBooster" stands in the group "player".
            message.Groups.Add(m_handlers.Commands.Keys.GroupBy(n => n.Split('/')[0])
                .Select(g => new CommandGroup { GroupName = g.Key, Commands = { g.Select(n => new Command { Name = n }) } }));
            message.Groups.Add(new CommandGroup { GroupName = "aliases", Commands = { s_aliases.Select(n => new Command { Name = n }) } });
        }
        client.Send(message);
    }

    private void Execute(Client client, AdminExecuteCmd command)
    {
        // The quotes go only after the split, so "two words" in quotes arrives as one argument
        // without them. A quote that is never closed holds nothing together.
        string[] words = [.. Words.Matches(command.Input).Select(w => w.Value.Replace("\"", ""))];
        // The command's name is cut off here, so a command finds its first argument at args[0]. An
        // empty line gets the same refusal as a player without the right.
        var (success, info) = realm.IsAdministrator(client.Account) && words.Length > 0 ? Run(client, words[0], words[1..]) : (false, "You may not do this.");
        client.Send(new AdminExecuteEvent { Success = success, Info = info });
    }

    private (bool Success, string Info) Run(Client client, string name, string[] args)
    {
        // The console sends a name as it was typed in one of its folders.
        name = name.TrimStart('/');
        // A full name wins over a short one, and case doesn't matter. Only when no full name fits
        // is the last part tried, with its slash: "addBooster" finds "player/addBooster", but
        // "booster" doesn't.
        string[] found = [.. m_handlers.Commands.Keys.Where(c => c.Equals(name, StringComparison.OrdinalIgnoreCase))];
        if (found.Length == 0)
            found = [.. m_handlers.Commands.Keys.Where(c => c.EndsWith('/' + name, StringComparison.OrdinalIgnoreCase))];
        // A short name that fits commands in several folders runs none of them; the answer lists
        // them.
        if (found.Length != 1)
            return (false, found.Length == 0 ? $"There is no command {name}." : $"Which one: {string.Join(", ", found)}?");
        try
        {
            string info = "";
            // The text comes out through the captured variable, as the command runs within a
            // callback.
            realm.Store.Together(() => info = m_handlers.Commands[found[0]](client, args));
            Log.Info(nameof(CommandService), $"{client} ran {found[0]}.");
            return (true, info);
        }
        catch (IndexOutOfRangeException)
        {
            // Commands read their arguments without counting them first; reading past the end of
            // the array leads here.
            return (false, "An argument is missing.");
        }
        catch (Exception e) when (e is ArgumentException or FormatException or OverflowException)
        {
            // Commands refuse bad input by throwing an ArgumentException whose message the
            // administrator reads. Exceptions of other kinds leave this method.
            return (false, e.Message);
        }
    }

    private string Set(Client client, Money money, long amount)
    {
        realm.Purse.Set(client, money, amount);
        // Reads the purse again, so the answer shows what it holds now and not what was asked for.
        return $"{money}: {realm.Purse.Count(client, money)}";
    }

    private string AddBoosters(Client client, string[] args)
    {
        uint id = uint.Parse(args[0], CultureInfo.InvariantCulture);
        long count = args.Length > 1 ? Number(args[1]) : 1;
        // Stands before the reward is built, so a refused count creates nothing and an accepted
        // one fits the cast to int below.
        if (!realm.Records.Boosters.ContainsKey(id) || count is < 1 or > MOST_BOOSTERS)
            throw new ArgumentException($"There is no booster {id}, or not so many of them.");
        realm.Purse.Give(client, new() { BoosterUUID = { Enumerable.Repeat(id, (int)count) } });
        return $"{count} boosters more.";
    }

    /// <summary>As many copies as a deck may hold, foils included.</summary>
    private string GiveAllCards(Client client, string[] args)
    {
        var owned = realm.Collections.Count(client.Account);
        var missing = new Reward();
        foreach (var printing in realm.Records.TradingCards.Values)
        {
            // A printing without card data fails this pattern as well and is passed over.
            if (realm.Catalogue.GetCardData(printing.DataId) is not ({ IsToken: false, IsDebugCard: false } card and (SummonCardData or SpellCardData or AoeCardData)))
                continue;
            // Counted for each printing by itself. With a limit of 3, one owned copy leaves 2 to
            // give; five owned give -2, which must become 0, as Repeat throws on a negative count.
            int count = realm.Catalogue.Configuration.GetMaxPerDeck(card.Rarity) - owned.GetValueOrDefault(printing.Id.Value);
            missing.TradingCardIds.Add(Enumerable.Repeat(printing.Id.Value, Math.Max(0, count)));
        }
        realm.Purse.Give(client, missing);
        return $"{missing.TradingCardIds.Count} cards more.";
    }

    private string UnlockGod(Client client, string[] args)
    {
        // Only "all" in small letters means every god; other text must be a god's name or number,
        // or FindGod throws.
        var gods = args[0] == "all" ? Enum.GetValues<God>().Where(g => g != God.None).ToArray() : [FindGod(args[0])];
        realm.Purse.Give(client, new() { GodUnlocked = { gods.Select(g => (int)g) } });
        return string.Join(", ", gods);
    }

    private string GiveCustomisations(Client client, IEnumerable<uint> ids)
    {
        // Unknown numbers are dropped without a word as long as one is known, so the answer may
        // count fewer than were asked for.
        var known = ids.Where(id => realm.Records.Customisations.ContainsKey(id)).ToList();
        if (known.Count == 0)
            throw new ArgumentException("There is no such customisation.");
        realm.Purse.Give(client, new() { Customisations = { known } });
        return $"{known.Count} customisations.";
    }
}
