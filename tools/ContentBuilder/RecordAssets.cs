/*
 * Turns the records of a card set into XML assets and puts them into the plans of their archives.
 * The public Add walks through the records, the private one with an object picks archive, element
 * and attributes by the record's class, and the one with an element adds the result to the plan.
 * On the way the paths of customisations, card backs and deck presets pile up in three lists. From
 * these Add makes the dictionary and the deck configuration after the walk, when the lists are
 * complete.
 */
using System.Text;
using System.Text.Json;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Customisations;

namespace Engine.ContentBuilder;

/// <summary>
/// Makes the assets by which the game's views know the records that aren't cards. Each is named like its author's file, and so are
/// its pictures.
/// </summary>
internal sealed class RecordAssets(string root, CardSet set, Func<string, ArchivePlan> archive, RecordSource places, Action<ContentProblem> report)
{
    // In a record's file: what only the views know of it, named like the members of the asset.
    private const string VIEW = "View";

    // Views hold these for pictures that the looks may have.
    private static readonly string[] s_pictureArchives = [AssetBundleUtility.BoostersBundleName, AssetBundleUtility.CustomisationBundle];

    /// <summary>
    /// Paths of assets, without extension, in the order of the records. The loop in Add fills them
    /// and what follows it reads them. Nothing empties them, so a second call of Add would list
    /// everything twice.
    /// </summary>
    private readonly List<string> m_customisations = [], m_cardBacks = [], m_deckPresets = [];

    public void Add()
    {
        foreach (string pictures in s_pictureArchives)
            archive(pictures);
        foreach (var (file, record) in set.Records.All())
        {
            // A record without a source has no author's file to take a name or a View from, so it
            // gets no asset. The name of file becomes the id, as 12 from quests/12.json, while
            // source names the path and the pictures.
            if (set.SourceOf(file) is { } source)
                Add(source, Path.GetFileNameWithoutExtension(file), record);
        }
        // Must follow the loop, which fills the list. No record stands behind this asset, so the
        // text in place of a source only names it in problems, and no View is read.
        if (m_customisations.Count > 0)
            Add(AssetBundleUtility.CustomisationDataBundle, nameof(CustomisationDictionary), "customisations", new(nameof(CustomisationDictionary), List("custoDictionary", m_customisations)));
        if (m_deckPresets.Count > 0)
            AddDeckConfiguration();
    }

    private void Add(string source, string id, object record)
    {
        // The path loses just its extension, while the pictures' name ends at the first dot:
        // boosters/frost.old.json gives the path boosters/frost.old and the picture booster-frost.
        string path = Path.ChangeExtension(source, null), name = Path.GetFileName(path).Split('.')[0];
        switch (record)
        {
            case BoosterData:
                AddAsset(AssetBundleUtility.CardDataBundle, nameof(BoosterAsset), "uuid", ("questRewardSprite", $"booster-{name}"));
                break;
            case Extension:
                AddAsset(AssetBundleUtility.CardDataBundle, nameof(ExtensionAsset), "uuid");
                break;
            case GodConfigData:
                AddAsset(AssetBundleUtility.GodsDataBundle, nameof(GodDataAsset), "type", ("emotionSounds", VoiceOf(name)));
                break;
            case ShopCategory:
                AddAsset(AssetBundleUtility.ShopCategoryDataBundle, nameof(ShopCategoryAsset), "uuid");
                break;
            case DungeonConfigData:
                AddAsset(AssetBundleUtility.DungeonDataBundle, nameof(DungeonConfigAsset), "uuid");
                break;
            case QuestData:
                AddAsset(AssetBundleUtility.QuestBundleName, nameof(Quest), "uuid");
                break;
            case OfferingData:
                AddAsset(AssetBundleUtility.QuestBundleName, nameof(OfferingAsset), "id");
                break;
            case OfferingSheetData sheet:
                // The id serves as the order of the pages too. TypeOf looks at the first offering
                // alone, and a page without any counts as Story.
                AddAsset(AssetBundleUtility.QuestBundleName, nameof(OfferingsSheetAsset), "id", ("displayOrder", id), ("offeringType", TypeOf(sheet)));
                break;
            case CustomisationData customisation:
                m_customisations.Add(path);
                AddCustomisation(customisation.Type);
                break;
            case CardBackData back:
                m_cardBacks.Add(path);
                // Pictures of a card back follow its god and not its file: for a god Xy they are
                // xy-back and deck-xy.
                AddAsset(AssetBundleUtility.PrefabFactories, nameof(CardBackAsset), "uuid", ("backSprite", Look(back.ForGod, "back")),
                    ("deckTexture", $"deck-{back.ForGod.ToString().ToLowerInvariant()}"));
                break;
            case DeckPresetData:
                m_deckPresets.Add(path);
                AddAsset(AssetBundleUtility.PrefabFactories, nameof(DeckPreset), "uuid");
                break;
        }

        // Builds the element in layers: the id, the members given here, then those of View.
        // SetAttributeValue replaces an attribute of the same name, so an author can overrule a
        // picture such as booster-frost with his own.
        void AddAsset(string to, string kind, string idName, params (string Name, object Value)[] members)
        {
            var asset = new XElement(kind, new XAttribute(idName, id));
            foreach (var (member, value) in members)
            {
                if (value is IEnumerable<XElement> list)
                    asset.Add(new XElement(member, list));
                else
                    asset.SetAttributeValue(member, value);
            }
            foreach (var (member, value) in ViewOf(source))
            {
                asset.SetAttributeValue(member, value);
                // Ties the attribute to its place in the record, so that a mistake in the value
                // can be told where the author wrote it and not in the made XML.
                PlacedMarkup.From($"{VIEW}.{member}", asset.Attribute(member)!);
            }
            this.Add(to, path, source, asset);
        }

        void AddCustomisation(CustomisationType type)
        {
            string picture = $"{type.ToString().ToLowerInvariant()}-{name}", to = AssetBundleUtility.CustomisationDataBundle;
            switch (type)
            {
                case CustomisationType.Pedestal:
                    AddAsset(to, nameof(PedestalCustomisation), "uuid", ("spritePath", picture), ("previewSpritePath", picture),
                        ("medallionSpritePath", picture), ("medallionPreviewSpritePath", picture));
                    break;
                case CustomisationType.Trophy:
                    AddAsset(to, nameof(TrophyCustomisation), "uuid", ("spritePath", picture), ("previewSpritePath", picture));
                    break;
                case CustomisationType.ChatEmote:
                    AddAsset(to, nameof(ChatEmoteCustomisation), "uuid", ("animName", name), ("previewSpritePath", $"emote-{name}"), ("emotePrefab", "EmoteFigure"));
                    break;
                case CustomisationType.ChatDialog:
                    AddAsset(to, nameof(ChatDialogCustomisation), "uuid");
                    break;
            }
        }
    }

    /// <summary>A page of the album belongs where its offerings do.</summary>
    private OfferingType TypeOf(OfferingSheetData sheet) => sheet.Offerings.Select(o => set.Records.Offerings[o].Details).FirstOrDefault() switch
    {
        BookOfferingDetailsData => OfferingType.Book,
        CardGainOfferingDetailsData => OfferingType.Card,
        PuzzlePieceOfferingDetailsData => OfferingType.Puzzle,
        QuennelOfferingDetailsData => OfferingType.Quennel,
        QuestOfferingDetailsData => OfferingType.Quest,
        TreasureOfferingDetailsData => OfferingType.Treasure,
        VideoOfferingDetailsData => OfferingType.Video,
        _ => OfferingType.Story,
    };

    /// <summary>The presets and card backs, and the looks of the cards of each god that has some.</summary>
    private void AddDeckConfiguration()
    {
        const string CONFIGURATION = "decks";
        string to = AssetBundleUtility.PrefabFactories;
        // None comes first and stands for neutral cards; Distinct drops a second one should the
        // records hold it. The list feeds both the fronts made below and the map cardAssets, so
        // the map names no fronts that aren't made.
        var gods = set.Records.Gods.Keys.Prepend(God.None).Distinct().ToList();
        foreach (var god in gods)
            Add(to, FrontsOf(god), CONFIGURATION, MakeFronts(god));
        // FrontsOf gives the map the same names under which the fronts were added above, so a
        // change there reaches both. Allies get reserve-0 to reserve-4.
        Add(to, "Deck Config", CONFIGURATION, new(nameof(DeckConfiguration), List("cardBacks", m_cardBacks), List("deckPresets", m_deckPresets),
            List("alliedLevels", Enumerable.Range(0, 5).Select(static i => $"reserve-{i}")), List("opponentLevels", ["reserve-0", "reserve-1"]),
            new XAttribute("allGems", "gem-all"), Map("gemsRarity", Enum.GetValues<CardRarity>(), r => $"gem-{r.ToString().ToLowerInvariant()}"),
            Map("cardAssets", gods, FrontsOf)));
    }

    private static XElement MakeFronts(God god)
    {
        var fronts = new XElement(god == God.None ? nameof(NeutralCardAssetsDefinition) : nameof(GodCardAssetsDefinition),
            new XAttribute("silverRarityGemSprite", "gem-silver"), new XAttribute("goldRarityGemSprite", "gem-gold"), new XAttribute("ellundicRarityGemSprite", "gem-ellundic"),
            new XAttribute("summonCardFrontSprite", Look(god, "summon")), new XAttribute("spellCardFrontSprite", Look(god, "spell")),
            new XAttribute("aoeCardFrontSprite", Look(god, "area")), new XAttribute("ovrinCardFrontSprite", Look(god, "relic")));
        // Gods end here; the attributes for infinite and trap cards belong to the neutral
        // definition alone. The loop gives infinite1SummonCardFrontSprite the picture
        // infinite-1-summon, and so on to 3.
        if (god != God.None)
            return fronts;
        for (int level = 1; level <= 3; level++)
            fronts.SetAttributeValue($"infinite{level}SummonCardFrontSprite", $"infinite-{level}-summon");
        fronts.SetAttributeValue("activeTrapCardFrontSprite", "trap-spell");
        return fronts;
    }

    private static string FrontsOf(God god) => $"fronts/{god}";

    private static string Look(God god, string part) => $"{god.ToString().ToLowerInvariant()}-{part}";

    private static XElement List(string member, IEnumerable<string> names) => new(member, names.Select(n => new XElement("Item", new XAttribute("value", n))));

    /// <summary>The events of his bank that are named like his moods.</summary>
    private static IEnumerable<XElement> VoiceOf(string god) => Enum.GetValues<GodEmotion>().Select(mood => new XElement("Item",
        new XAttribute("emotion", mood), new XAttribute("sound", $"event:/god/{god}/{mood}".ToLowerInvariant())));

    private static XElement Map<T>(string member, IEnumerable<T> keys, Func<T, string> value)
        => new(member, keys.Select(k => new XElement("Item", new XAttribute("key", k!), new XAttribute("value", value(k)))));

    /// <summary>
    /// Reads the members straight from the author's file. Without View there are none; a View that
    /// isn't an object is reported, and the asset is made all the same with what AddAsset was
    /// given.
    /// </summary>
    private IEnumerable<(string Member, string Value)> ViewOf(string source)
    {
        using var file = JsonDocument.Parse(File.ReadAllBytes(Path.Combine(root, source)));
        if (!file.RootElement.TryGetProperty(VIEW, out var view))
            return [];
        // Copied into a list at once: a lazy query would read from the document after using has
        // closed it.
        if (view.ValueKind == JsonValueKind.Object)
            return [.. view.EnumerateObject().Select(m => (m.Name, m.Value.ToString()))];
        report(places.At(new(source, VIEW, $"{VIEW} holds members of the asset")));
        return [];
    }

    private void Add(string to, string path, string source, XElement asset)
    {
        var plan = archive(to);
        // The asset goes in twice: Made is its plain XML, and Markup the same element laid out
        // with line feeds and blanks, so that marked attributes stand at the line and column of
        // the author's file.
        plan.Add(new(plan, new(path, asset.Name.LocalName, path + ".xml", "", []), null) { Made = Encoding.UTF8.GetBytes(asset.ToString()), Markup = places.Place(source, asset) });
    }
}
