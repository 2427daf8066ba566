/*
 * Turns the card files under a root folder into archive entries, in two steps on one instance.
 * Check reads the set, lets a row of checkers collect problems in one list, drops those that
 * merely follow from others, reports the rest and returns null if a real mistake remains. Pack
 * then takes the returned set, writes each record as JSON and builds the markup by which views
 * find cards, models and pictures. Check must come first, because its text checks fill
 * m_contradicted, which mutes some doubts while Pack builds the assets. Pack also looks up sounds,
 * clips and pictures in the archives, so these must be filled before it runs.
 */
using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Rules;

namespace Engine.ContentBuilder;

/// <summary>Checks the card set and packs its records, and the assets by which the game's views know cards.</summary>
internal sealed class CardPacker(string root, Func<string, ArchivePlan> archive, Action<ContentProblem> report, DateTime today)
{
    /// <summary>
    /// The folder under which the JSON of a record is entered in the archive; the record's own file
    /// key is appended to it.
    /// </summary>
    private const string RECORDS = "Assets/Data/bindata/";

    // In a card's file, for the views.
    private const string CAPACITIES = "Capacities", LINKED = "Linked", MODEL = "View";

    // What brings another card, and how a tooltip calls that.
    private static readonly Dictionary<RuleEffect, string> s_links = new()
    {
        [RuleEffect.Summon] = "Summon", [RuleEffect.Area] = "Summon", [RuleEffect.Transform] = "Transform", [RuleEffect.Give] = "Draw",
    };

    private readonly RecordSource m_source = new(root);

    // Their rules are told to be others than their texts say, so that what fits the text seems wrong.
    private readonly HashSet<string> m_contradicted = [];

    /// <summary>The set, or null where it has mistakes. No archive is touched, so that another thread may fill them meanwhile.</summary>
    public CardSet? Check(TextTables texts)
    {
        // The order below matters: each later check is compared with what is already in this list,
        // so a basic mistake silences what comes of it, and not the other way round.
        var problems = new List<RecordProblem>();
        var set = CardSet.ReadStrictly(root, problems.Add);
        // The lookup of texts is handed over only where the tables are whole, since a key absent
        // from incomplete tables proves nothing.
        var found = CardSetCheck.Run(set, texts.IsWhole ? texts.Has : null, p => File.Exists(Path.Combine(root, "pictures", p + ".svg")));
        // FindAll finishes before anything is added, so these findings are measured against the
        // mistakes of reading and don't silence one another. For a missing text, the message also
        // gets the table and a similar key, if there is one.
        problems.AddRange(found.FindAll(p => !problems.Exists(q => Follows(p, q)))
            .ConvertAll(p => p.TextKey is { } key && texts.FindTable(key) is { } table ? p with { Text = $"{p.Text} in {table}{FindAlike(texts, key)}" } : p));
        // What the check of published files tells is kept out of problems, so the loop below
        // doesn't report it and it doesn't make the result null. It serves to silence problems of
        // the server check that would follow from it.
        var told = new List<RecordProblem>();
        var events = new PublishedFiles(root, Tell, report, today).Check(texts.Languages, set);
        problems.AddRange(FindStill(set));
        // These checks compare records with each other, so they wait for a set that could be read
        // as a whole.
        if (set.IsWhole)
        {
            var promises = new PromiseCheck(root, set, texts, events);
            // Run comes before promises.Broken is handed to the checks of screens and twins.
            var broken = promises.Run();
            problems.AddRange(new ScreenCheck(root, set, promises.Broken).Run());
            var strange = new AmountCheck(set, events, m_source.Has, today).Run();
            // The collection is built in full before it is added. A lazy query would run while the
            // list grows, so a finding just added could silence the next one.
            problems.AddRange([.. broken.Concat(strange).Concat(new TwinCheck(set, texts, promises.Broken).Run()).Where(p => !problems.Exists(q => Follows(p, q)))]);
            problems.AddRange(ServerCheck.Run(set, events, Path.Combine(root, "lessons")).FindAll(p => !problems.Concat(told).Any(q => Follows(p, q))));
        }
        // One mistake makes others seem likely.
        problems.RemoveAll(d => d.IsDoubt && problems.Exists(p => !p.IsDoubt && p.File == d.File));
        foreach (var problem in RecordProblem.Gather(problems))
            report(m_source.At(problem));
        // Runs even where the set has mistakes, so that faults in texts are heard in the same
        // round. What it reports isn't added to problems and therefore doesn't decide the result.
        CheckTexts(set, texts, problems);
        // Doubts alone don't hold the set back.
        if (problems.Exists(static p => !p.IsDoubt))
            return null;
        // Reached only without mistakes: a card that could not be read would make its picture look
        // unused.
        FindUnused(set);
        FindStiff();
        // In tables that aren't whole, a list of unread keys would be just as incomplete.
        if (texts.IsWhole)
            FindUnread(set, texts);
        return set;

        // Notes the problem for the server check and gives the caller its position in the source.
        ContentProblem Tell(RecordProblem problem)
        {
            told.Add(problem);
            return m_source.At(problem);
        }
    }

    /// <summary>
    /// Expects a set that Check has returned, since sources are taken here without a test for null.
    /// The archive function is asked anew for each asset, so it must give the same plan for the
    /// same name if entries are to gather in one archive.
    /// </summary>
    public void Pack(CardSet set, TextTables texts)
    {
        var records = archive(AssetBundleUtility.BinBundleName);
        foreach (var (file, record) in set.Records.All())
            records.Add(new(records, new(RECORDS + file, "Raw", file, "", []), null) { Made = Encoding.UTF8.GetBytes(RecordJson.Write(record)) });
        foreach (var (file, record) in set.Records.All())
        {
            // Null means a kind of record that the views need no asset for; its JSON has been
            // added above all the same.
            if (MakeAsset(set, texts, file, record) is { } asset)
                AddAsset(set.SourceOf(file)!, PathOf(set, file, record), asset);
        }
        new RecordAssets(root, set, archive, m_source, report).Add();
    }

    /// <summary>
    /// Whether one mistake would end with another one: who hears that a trigger is wrong as a whole need not hear what comes of it, and who has written CardIds
    /// not that CardId is missing. A doubt stops nothing, so it never stands for a mistake.
    /// </summary>
    private bool Follows(RecordProblem problem, RecordProblem cause)
    {
        if (cause.IsDoubt && !problem.IsDoubt)
            return false;
        // A problem whose file has no extension concerns a folder: one told of "cards" follows
        // from any told of "cards/12.json".
        if (!Path.HasExtension(problem.File))
            return cause.File.StartsWith(problem.File + "/", StringComparison.Ordinal);
        // A cause without a place concerns its file as a whole and silences nothing in it.
        if (problem.File != cause.File || cause.Place.Length == 0)
            return false;
        // The dot keeps names apart that merely begin alike: "View.rig" follows from "View", but
        // "Viewer" doesn't. A misspelt name silences its neighbours under the same holder,
        // provided their place isn't in the file: if it is, they have a mistake of their own.
        return problem.Place == cause.Place || problem.Place.StartsWith(cause.Place + ".", StringComparison.Ordinal)
            || (cause.Misspelt != null && problem.Place.Length > 0 && HolderOf(problem.Place) == HolderOf(cause.Place) && !m_source.Has(problem.File, problem.Place));

        // "Linked.Draw" gives "Linked". A name without a dot gives "", as LastIndexOf returns -1
        // and Max lifts that to 0.
        static string HolderOf(string place) => place[..Math.Max(place.LastIndexOf('.'), 0)];
    }

    /// <summary>A picture for the board alone doesn't move, and the game has nothing to show.</summary>
    private IEnumerable<RecordProblem> FindStill(CardSet set)
        => from card in set.Records.Cards.Values.OfType<SummonCardData>()
            let name = NameOf(set, card.Id)
            let puppet = Path.Combine(root, "pictures", "summons", name)
            where File.Exists(puppet + ".svg") && !File.Exists(puppet + ".xml")
            select new RecordProblem(set.SourceOf($"cards/{card.Id}.json")!, "",
                $"the creature needs pictures/summons/{name}.xml, which says how its picture moves: <Puppet rig=\"puppet\"/>");

    /// <summary>Pictures of no card, such as those of one that is gone. Who has renamed a card hears first that it has no picture.</summary>
    private void FindUnused(CardSet set)
    {
        var summons = set.Records.Cards.Values.Where(static c => c is SummonCardData);
        // The first folder is held against all cards, the second against creatures alone, so a
        // spell's picture among the summons is reported though a card has its name.
        foreach (var (folder, kind, cards) in new[] { ("cards", "card", set.Records.Cards.Values), ("summons", "creature", summons) })
        {
            var names = cards.Select(c => NameOf(set, c.Id)).ToHashSet();
            string path = Path.Combine(root, "pictures", folder);
            string[] pictures = Directory.Exists(path) ? Directory.GetFiles(path, "*.svg") : [];
            // The order in which a folder lists its files isn't fixed; sorting keeps the reports
            // in the same order from run to run.
            foreach (string name in pictures.Select(p => Path.GetFileNameWithoutExtension(p)).Where(n => !names.Contains(n)).Order(StringComparer.Ordinal))
            {
                report(new($"content/pictures/{folder}/{name}.svg", 1, 1,
                    MarkupReader.Unknown($"No {kind} is called {name}, so nobody sees this picture", name, names)));
            }
        }
    }

    /// <summary>Without a rig a creature neither walks nor strikes.</summary>
    private void FindStiff()
    {
        string summons = Path.Combine(root, "pictures", "summons");
        foreach (string file in Directory.Exists(summons) ? Directory.GetFiles(summons, "*.xml") : [])
        {
            string text = File.ReadAllText(file);
            // The file is searched as text and not parsed, so broken markup doesn't stop this
            // search. A file without a puppet is passed over.
            if (text.Contains("<Puppet", StringComparison.Ordinal) && !text.Contains("rig=", StringComparison.Ordinal))
                report(new($"content/pictures/summons/{Path.GetFileName(file)}", 1, 1, "A creature needs a rig, which walks and strikes, as <Puppet rig=\"puppet\">"));
        }
    }

    /// <summary>Texts that bear the number of no record, such as those of one that has got another number.</summary>
    private static void FindUnread(CardSet set, TextTables texts)
    {
        // The keys that records ask for. Their kinds are the same keys without the number, so
        // CARD_NAME_12 gives CARD_NAME_.
        var read = CardSetCheck.TextsOf(set.Records).ToHashSet();
        var kinds = read.Select(KindOf).OfType<string>().ToHashSet();
        // A key is reported only if records read others of its kind. Keys without a number at the
        // end, or of a kind no record uses, may serve something else and are left alone.
        foreach (string key in texts.Keys.Where(k => !read.Contains(k) && KindOf(k) is { } kind && kinds.Contains(kind)))
            texts.Report(key, $"Nothing has the number {key[KindOf(key)!.Length..]}, so nobody reads {key}");
    }

    /// <summary>The same key with another sign between its words.</summary>
    private static string FindAlike(TextTables texts, string key)
    {
        string plain = Plain(key);
        // The lengths may differ by one at most, so CARD_NAME_12 finds CARD_NAME12 or
        // card_name_12. Comparing lengths first spares most keys the costlier comparison.
        return texts.Keys.FirstOrDefault(k => k.Length + 2 > key.Length && k.Length < key.Length + 2 && Plain(k) == plain) is { } near ? $"; there is {near}" : "";

        static string Plain(string key) => key.Replace("_", "").Trim().ToUpperInvariant();
    }

    /// <summary>
    /// Cuts the digits at the end: CARD_DESC_7 gives CARD_DESC_, while CARD_2_DESC gives null
    /// because its digits stand inside.
    /// </summary>
    private static string? KindOf(string key) => key.TrimEnd("0123456789".ToCharArray()) is var kind && kind.Length < key.Length ? kind : null;

    /// <summary>
    /// Records are keyed by number, but the file they were read from may be called otherwise. That
    /// file's name is the one used for pictures, assets and models, so renaming it renames them
    /// too. The card must have a source in the set.
    /// </summary>
    private static string NameOf(CardSet set, CardDataId card) => Path.GetFileNameWithoutExtension(set.SourceOf($"cards/{card}.json")!);

    /// <summary>Cards are named like their pictures, which are found by the first character.</summary>
    private static string PathOf(CardSet set, string file, object record) => record switch
    {
        CardData card => $"cards/{NameOf(set, card.Id)}",
        TradingCard printing => $"tradingCards/{NameOf(set, printing.DataId)}{(printing.IsFoil ? "-foil" : "")}",
        _ => Path.ChangeExtension(file, null),
    };

    /// <summary>
    /// Takes the problems found so far just to tell CardMeaning which files already have one; the
    /// list isn't changed.
    /// </summary>
    private void CheckTexts(CardSet set, TextTables texts, List<RecordProblem> told)
    {
        using var measure = new CardTexts(texts);
        foreach (var card in set.Records.Cards.Values.Where(c => !set.IsContested($"cards/{c.Id}.json")))
        {
            foreach (string key in (string[])[$"CARD_NAME_{card.Id}", $"CARD_DESC_{card.Id}"])
                texts.Check(key, (language, text) => measure.FindFault(key, language, text, card));
        }
        TwinCheck.Run(texts);
        using var others = new RecordTexts();
        others.Check(set, texts);
        foreach (var problem in RecordTexts.FindOtherMeaning(set, texts).Concat(CardMeaning.Find(set, texts, told.Select(static p => p.File).ToHashSet())))
        {
            // Kept as the path up to the first dot, as "cards/Fire" for "cards/Fire.json".
            // MakeCard cuts its source the same way, and the two must stay alike.
            m_contradicted.Add(problem.File.Split('.')[0]);
            report(m_source.At(problem));
        }
    }

    /// <summary>
    /// Both printings of a card take its picture; they differ in their uuid and, through PathOf, in
    /// the "-foil" of their path.
    /// </summary>
    private XElement? MakeAsset(CardSet set, TextTables texts, string file, object record) => record switch
    {
        CardData card => MakeCard(set, texts, set.SourceOf(file)!, card),
        TradingCard printing => new(nameof(TradingCardAsset), new XAttribute("uuid", printing.Id), new XAttribute("cardDataAsset", NameOf(set, printing.DataId)),
            new XAttribute("illustration", NameOf(set, printing.DataId)), new XAttribute("foilMaterial", "CardFoilPicture"),
            new XAttribute("infiniteMaterial", "CardInfinitePicture")),
        CardVariantData variant => new(nameof(CardVariantAsset), new XAttribute("uuid", variant.Id)),
        EvolutiveCardData evolutive => new(nameof(EvolutiveCardAsset), new XAttribute("uuid", evolutive.Id)),
        _ => null,
    };

    /// <summary>What only the views know of a card stands in the same file.</summary>
    private XElement MakeCard(CardSet set, TextTables texts, string source, CardData card)
    {
        // Read again because the record doesn't hold what is meant for the views. The document is
        // disposed at the end of this method, so its elements must not be kept; the asset takes
        // strings from them.
        using var file = JsonDocument.Parse(File.ReadAllBytes(Path.Combine(root, source)));
        var asset = new XElement(nameof(CardDataAsset), new XAttribute("uuid", card.Id));
        var rules = set.Rules.GetValueOrDefault(card.Id, []);
        // Mutes the doubts about icons and linked cards, which are judged by the rules. Mistakes
        // of form are reported regardless.
        bool isContradicted = m_contradicted.Contains(source.Split('.')[0]);
        bool hasIcons = file.RootElement.TryGetProperty(CAPACITIES, out var capacities);
        if (hasIcons && capacities.ValueKind != JsonValueKind.Array)
            Report(CAPACITIES, "is a list of names");
        else
        {
            // Without the key the list is empty, and the search for unexplained rules below still
            // runs. An empty list in the file differs from a missing one: it yields an empty
            // attribute.
            string[] icons = hasIcons ? [.. capacities.EnumerateArray().Select(static i => $"{i}")] : [];
            if (hasIcons)
                asset.Add(PlacedMarkup.From(CAPACITIES, new XAttribute("capacities", string.Join(' ', icons))));
            // One doubt is told at a time: the first icon that is false for the card, or else a
            // rule that no icon explains.
            string? doubt = icons.Select(i => CardMeaning.FindFalse(i, card, rules, texts)).OfType<string>().FirstOrDefault()
                ?? CardMeaning.FindUnexplained(card, rules, icons);
            if (doubt != null && !isContradicted)
                Report(CAPACITIES, doubt, isDoubt: true);
        }
        if (file.RootElement.TryGetProperty(LINKED, out var linked))
        {
            if (linked.ValueKind == JsonValueKind.Object)
                asset.Add(new XElement("linkedCardCapacities", linked.EnumerateObject().Select(MakeLink)));
            else
                Report(LINKED, "says for a reason which card a tooltip shows");
            if (!isContradicted && linked.ValueKind == JsonValueKind.Object && FindUnbrought(set, card, linked) is var (reason, unbrought))
                Report($"{LINKED}.{reason}", unbrought, isDoubt: true);
            // Counted over all reasons together, so one card under "Summon" and one under "Draw"
            // make two and are reported.
            if (linked.ValueKind == JsonValueKind.Object && linked.EnumerateObject().Sum(static r => CountIn(r.Value)) > 1)
                Report(LINKED, "a tooltip has room for one card");
        }
        // Undefined means that the key is missing. An empty object counts as an answer and ends
        // the question.
        if (!isContradicted && linked.ValueKind == JsonValueKind.Undefined && FindUnshown(set, card) is { } unshown)
            Report(LINKED, unshown, isDoubt: true);
        // The record holds 0 both for a cost of 0 and for a missing one, so the file itself is
        // asked.
        if (card.ExtensionId != 0 && !file.RootElement.TryGetProperty(nameof(card.CostAP), out _))
            Report(nameof(card.CostAP), "is missing, so the card costs nothing; write it also where it is 0", isDoubt: true);
        string view = file.RootElement.TryGetProperty(MODEL, out var members) ? members.ToString() : "";
        // Members become attributes, and XAttribute throws on a name that XML doesn't allow.
        // MakeModel leaves the same names out by the same test.
        if (members.ValueKind == JsonValueKind.Object && members.EnumerateObject().Select(static m => m.Name).FirstOrDefault(static n => !XmlReader.IsName(n)) is { } odd)
            Report(MODEL, $"'{odd}' is no name of a member");
        if (CardMeaning.FindUnseen(card, rules, view) is { } unseen)
            Report(MODEL, unseen, isDoubt: true);
        if (MakeModel(card, file.RootElement, rules) is { } model)
        {
            string name = NameOf(set, card.Id);
            // Finds just those sounds that are already in the archive at this moment.
            if (card is SummonCardData && archive(ArchiveOfModel(card, name)).Assets.Exists(a => a.Entry.Path == name + ContentScanner.SOUNDS))
                model.Add(new XAttribute("audioTimeline", name + ContentScanner.SOUNDS));
            // Must come before AddAsset, which turns the model into bytes; a later change of
            // prefabName would not reach them.
            if (card is AoeCardData)
                GiveSign(archive(ArchiveOfModel(card, name)), name, model);
            asset.Add(new XAttribute("modelName", name));
            AddAsset(archive(ArchiveOfModel(card, name)), source, name, model);
        }
        return asset;

        static int CountIn(JsonElement cards) => cards.ValueKind == JsonValueKind.Array ? cards.GetArrayLength() : 0;

        XElement MakeLink(JsonProperty reason)
        {
            string place = $"{LINKED}.{reason.Name}";
            // Anything but a list becomes an empty one, so a wrong kind of value and an empty list
            // get the same report.
            var cards = reason.Value.ValueKind == JsonValueKind.Array ? reason.Value.EnumerateArray().ToList() : [];
            if (cards.Count == 0)
                Report(place, "is a list of cards");
            for (int i = 0; i < cards.Count; i++)
            {
                // The kind is tested first, because TryGetUInt32 throws on anything but a number.
                // It returns false for -1, 1.5 or a number too large, which are then reported as
                // unknown cards.
                if (cards[i].ValueKind != JsonValueKind.Number || !cards[i].TryGetUInt32(out uint id) || !set.Records.Cards.ContainsKey(id))
                    Report($"{place}[{i}]", $"there is no card {cards[i]}");
            }
            return PlacedMarkup.From(place, new XElement("Item", new XAttribute("key", reason.Name), new XAttribute("value", string.Join(' ', cards))));
        }

        void Report(string place, string problem, bool isDoubt = false)
            => report(m_source.At(new(source, place, $"{place}: {problem}") { IsDoubt = isDoubt }));
    }

    /// <summary>A tooltip that shows another card than the rules bring. What prisms bring the game knows by itself.</summary>
    private (string Reason, string Text)? FindUnbrought(CardSet set, CardData card, JsonElement linked)
    {
        if (CardSetCheck.NamedCards.Contains(card.Id))
            return null;
        // A card without rules gets an empty text, so any card its tooltip names counts as not
        // brought.
        string rules = set.SourceOf($"rules/{card.Id}.json") is { } file ? File.ReadAllText(Path.Combine(root, file)) : "";
        foreach (var reason in linked.EnumerateObject().Where(static r => r.Value.ValueKind == JsonValueKind.Array))
        {
            // The word boundaries keep 123 from being found inside 1234. If all cards are named,
            // FirstOrDefault gives an element of undefined kind, which the pattern refuses; it
            // also refuses text, which MakeLink reports.
            if (reason.Value.EnumerateArray().FirstOrDefault(c => !Regex.IsMatch(rules, $@"\b{c}\b")) is { ValueKind: JsonValueKind.Number } other)
                return (reason.Name, $"the tooltip would show the card {other}, and the card's rules don't name it");
        }
        return null;
    }

    /// <summary>Another card that the rules bring and no tooltip shows.</summary>
    private string? FindUnshown(CardSet set, CardData card)
    {
        // Effects that bring no card have no entry and give null, which OfType drops below. The
        // first that remains names the reason in the suggestion.
        var links = set.Rules.GetValueOrDefault(card.Id, []).Select(static r => s_links.GetValueOrDefault(r.Do));
        if (card.ExtensionId == 0 || links.OfType<string>().FirstOrDefault() is not { } link)
            return null;
        string rules = File.ReadAllText(Path.Combine(root, set.SourceOf($"rules/{card.Id}.json")!));
        // Nine digits reach 999999999 at most, which fits a uint, so Parse can't overflow. Shorter
        // numbers than three digits are passed over, and of the rest those count that belong to
        // another card of the set.
        var brought = Regex.Matches(rules, @"\b\d{3,9}\b")
            .Select(static n => (CardDataId)uint.Parse(n.ValueSpan, CultureInfo.InvariantCulture))
            .FirstOrDefault(c => c != card.Id && set.Records.Cards.ContainsKey(c));
        return brought == default ? null : $"players can't see what the card {brought} is, which this one brings; write \"{LINKED}\": {{\"{link}\": [{brought}]}}";
    }

    /// <summary>How the card looks and moves in a fight; its file may say more under "View".</summary>
    private XElement? MakeModel(CardData card, JsonElement file, IReadOnlyList<CardRule> rules)
    {
        // These are the defaults; the members under "View" are laid over them below. A card of
        // another kind has no model.
        XElement? model = card switch
        {
            SummonCardData => new(nameof(SummonDefinition)),
            SpellCardData => new(nameof(SpellDefinition), new XAttribute("cardPlayScript", "Spell")),
            AoeCardData area => new(nameof(AoeDefinition), new XAttribute("aoeType", area.AoeType),
                new XAttribute("prefabName", area.AoeType.ToString().ToLowerInvariant()), new XAttribute("spawnDelay", "0.12")),
            _ => null,
        };
        if (card is AoeCardData met && AreaStep.Of(met, rules) is var step && step != default)
            model!.Add(new XAttribute("throws", step.Throws), new XAttribute("halts", step.Halts ? "yes" : "no"));
        if (model != null && file.TryGetProperty(MODEL, out var members) && members.ValueKind == JsonValueKind.Object)
        {
            foreach (var member in members.EnumerateObject().Where(static m => XmlReader.IsName(m.Name)))
            {
                // Adding an attribute twice throws, so the default goes first: "spawnDelay": 0.3
                // replaces 0.12. The value is written as JsonElement prints it, so a JSON true
                // becomes "True".
                model.Attribute(member.Name)?.Remove();
                model.Add(PlacedMarkup.From($"{MODEL}.{member.Name}", new XAttribute(member.Name, member.Value.ToString())));
            }
        }
        return model;
    }

    /// <summary>An area may have a sign of its own, the picture "sign-NAME", in place of that of its kind.</summary>
    private static void GiveSign(ArchivePlan areas, string name, XElement model)
    {
        // Read from the model and not from the card, so a prefabName given under "View" counts.
        // With kind "trap" and name "Fire", the clip "trap" is copied as "trap-Fire", and in it
        // "trap-sign" becomes "sign-Fire".
        string kind = model.Attribute("prefabName")!.Value, own = $"{kind}-{name}";
        if (!areas.Pictures.Exists(p => p.Path == $"sign-{name}"))
            return;
        // Without a parsed clip of the kind there is nothing to copy, and the model keeps the
        // common one.
        if (areas.Assets.Find(a => a.Entry.Kind == "VectorClip" && a.Entry.Path == kind) is not { Markup: { } common })
            return;
        // The constructor makes a deep copy, so the clip shared by other areas stays as it is.
        var clip = new XElement(common.Root);
        foreach (var sprite in clip.Descendants().Attributes("sprite").Where(s => s.Value == $"{kind}-sign"))
            sprite.Value = $"sign-{name}";
        byte[] made = Encoding.UTF8.GetBytes(clip.ToString());
        areas.Add(new(areas, new(own, "VectorClip", own + ".xml", "", []), null) { Made = made, Markup = MarkupFile.Parse(common.Name, made) });
        // Set last, so that the model names the new clip only once that is in the archive.
        model.SetAttributeValue("prefabName", own);
    }

    /// <summary>
    /// Spells share an archive by god and areas by type, while a creature has one under its own
    /// name. The last case means creatures, as MakeModel gives other cards no model and this is
    /// asked only for cards with one.
    /// </summary>
    private static string ArchiveOfModel(CardData card, string name) => card switch
    {
        SpellCardData => AssetBundleUtility.GetSpellBundleName(card.GodType),
        AoeCardData area => AssetBundleUtility.GetAoeBundleName(area.AoeType),
        _ => AssetBundleUtility.GetSummonBundleName(name),
    };

    private void AddAsset(string source, string path, XElement asset) => AddAsset(archive(AssetBundleUtility.CardDataBundle), source, path, asset);

    private void AddAsset(ArchivePlan cards, string source, string path, XElement asset)
    {
        // The element's name serves as the kind of the entry. The bytes are made here and now, so
        // the element must be finished before the call.
        cards.Add(new(cards, new(path, asset.Name.LocalName, path + ".xml", "", []), null)
        {
            Made = Encoding.UTF8.GetBytes(asset.ToString()),
            Markup = m_source.Place(source, asset),
        });
    }
}
