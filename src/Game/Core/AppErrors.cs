/*
 * Translates the identifiers under which the game server reports errors into an English message
 * and, for a few, the key of a text for players. The three lookups read the same dictionary, which
 * is filled when the class is initialised and not changed afterwards. GetMessage answers for any
 * identifier, while GetI18nKey gives null both for an unknown error and for a known one without a
 * player text. A caller that must tell these two cases apart has HasI18nKey, which tests for the
 * entry and not for its key. AlreadyFighting is the one identifier with a name, which outside code
 * can compare with.
 */
namespace Corvane.ZEP.Core;

/// <summary>What the game server's error identifiers mean: for the log in English, and for a few there is a text for players.</summary>
public static class AppErrors
{
    /// <summary>The server holds a fight for the player.</summary>
    public static readonly Guid AlreadyFighting = new("387df2f7-cd74-4354-89aa-46d7e12e5526");

    /// <summary>
    /// Must stay below AlreadyFighting: static fields are initialised in the order of the text, and
    /// above it the entry would be stored under the default Guid, so that the real identifier would
    /// count as unknown. The index form of the initialiser replaces instead of throwing, so when a
    /// Guid is entered twice the later entry wins silently. A malformed Guid string does throw, and
    /// as this happens while the class is being initialised, its use then fails with a
    /// TypeInitializationException. The player keys are member names taken by nameof, except for
    /// the graveyard cost, whose key is a prefix followed by 'OwnGraveyard'.
    /// </summary>
    private static readonly Dictionary<Guid, AppError> s_errors = new()
    {
        [new("90740e0a-ffd9-42ff-9356-742634d43c70")] = new("Player not found for this session"),
        [new("60f41a55-6834-4c82-9a49-34fbb5d79873")] = new("Player data not found for this session"),
        [new("95bb25a3-035c-4f84-9d9d-083f73b5906b")] = new("Player data not valid for this type of game"),
        [new("6501a499-af19-41cb-b8fc-d099f5f7f765")] = new("Can't create a game when server is closing", nameof(i18nTextKey.GAME_CREATION_ERROR_SERVER_CLOSING)),
        [new("53ee14c6-7ae8-4cb1-9f1d-a0db76bdbb45")] = new("Can't create a random ranked game when season is changing", nameof(i18nTextKey.GAME_CREATION_ERROR_SEASON_CHANGING)),
        [new("9bfa12fd-0a70-41fd-bca1-8b297e095321")] = new("Can't create a game because of time restrictions"),
        [AlreadyFighting] = new("Can't create a game because state indicates that another one as already been created"),
        [new("008b916b-fc51-49b2-9b95-5375a2239b12")] = new("Can't create a game because an internal exception (check server logs)"),
        [new("6bf14e7e-7e2e-484c-9169-4ec4f4f36e32")] = new("This card is not in the player hand"),
        [new("1f8a1a76-4e77-49d0-bbca-7fa7132af901")] = new("No enough PA to make this action", nameof(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP)),
        [new("7ebc91b1-108e-4926-aaa1-8c00fb15a1c6")] = new("No enough AP in ApReserve to make this action", nameof(i18nTextKey.PLAY_CARD_ERROR_NOT_ENOUGH_AP_IN_RESERVE)),
        [new("285cadc7-7344-4b8e-a513-f9e75a1cbf09")] = new("Not enough seeds in SeedReserve to make this action"),
        [new("370487d3-c77b-4ed9-a875-286fe6f8871a")] = new("No enough cards in graveyard to discard", $"{LanguageConstants.PREFIX_PLAY_CARD_ERROR_SECONDARY_COST}OwnGraveyard"),
        [new("ec1772bd-720e-4f92-be1d-8ce5f2d205de")] = new("Fighter has property CantCastSpell", nameof(i18nTextKey.PLAY_CARD_ERROR_CAST_RESTRICTED)),
        [new("44606cff-f785-478d-8ea5-ef332452bd17")] = new("No card in the source location"),
        [new("ba3ebfab-0632-4eaf-a02a-16b458dcbec0")] = new("A valid cell is required as location"),
        [new("1398785e-9602-42a0-8df7-00ed821172f7")] = new("A row index is required as location"),
        [new("79dbeddd-fe52-42d4-8d1e-aa968f8b1c9f")] = new("A column index is required as location"),
        [new("3afe4570-d672-4c3a-bd9c-4d5545ca28b8")] = new("An empty cell is required as location"),
        [new("3a07efd7-6594-459c-a7bd-c3d3d19032b7")] = new("An summoning cell is required as location"),
        [new("803b3fa0-ab36-4ec4-94d3-b4b1ec6ea55a")] = new("An summoning cell except Statue is required as location"),
        [new("12d04cf6-d818-4c82-b0a9-75d65a04e49f")] = new("An infinite summoning cell is required as location"),
        [new("35a7f833-3ac4-41f9-a131-cdf85bbb718a")] = new("An wounded summoning cell is required as location"),
        [new("f877c561-dfc3-4d8b-8daf-ac53b1e55826")] = new("An wounded fight object cell is required as location"),
        [new("7136754a-7b85-466c-8302-11b0d89fbe5d")] = new("An allied summoning is required as location"),
        [new("c32bf06b-dcc0-4909-bc0a-153d901f3541")] = new("An opponent summoning is required as location"),
        [new("7da5ffdf-dae3-424d-8d1e-29f4afd6aa64")] = new("An empty allied spawning cell is required as location"),
        [new("7762ae31-c9b2-4280-a67f-b43bbe0a56dc")] = new("An empty opponent spawning cell is required as location"),
        [new("850feada-fedc-4e26-b80b-bb79f802cb6e")] = new("A ovrin is required as location"),
        [new("15961701-6ce7-4f2a-9cb4-29f8de3733e4")] = new("An allied ovrin is required as location"),
        [new("503c2f3e-728b-4271-973d-23bc9de8f726")] = new("An opponent ovrin is required as location"),
        [new("40e95f6e-f833-4397-908c-51e78f8344fa")] = new("A god is required as location"),
        [new("e134d302-ada7-44a5-8a68-e575a725478a")] = new("The allied god is required as location"),
        [new("f4595918-2092-4b7d-b6ff-706ff5f53087")] = new("The ennemy god is required as location"),
        [new("e8242211-f105-4cae-9825-6e59e5373f36")] = new("The secondary location is required"),
        [new("ee86b641-b674-4548-940e-6bd7c39c35e1")] = new("A summoning of the same family than the first location is required as second location"),
        [new("7bab06a4-38a9-4031-aefe-270d6b9ee70b")] = new("A summoning or a ovrin is required as second location"),
        [new("e1e1f6c8-8399-410b-b2ed-979a4871de1d")] = new("An empty allied cell is required as location"),
        [new("4e03ca57-e4e0-4878-94d8-5f9baf0f1269")] = new("An empty opponent cell is required as location"),
        [new("fed7f511-b527-4afb-9591-656a5e1774ba")] = new("An empty allied spawn cell or a boneheap is required as location"),
        [new("ebbbcd76-2585-4f8c-a2c4-0f8c78c987ba")] = new("An empty allied spawn cell or loot is required as location"),
        [new("6b7b041d-5a07-4a18-972d-cc5ac64f5947")] = new("An trap is required as location"),
        [new("1ba781cb-db1c-44d0-9c24-40c2956a4a28")] = new("An glyph is required as location"),
        [new("ef4d53d1-8865-4ea5-a1ff-f7d8b0205394")] = new("An allied trap is required as location"),
        [new("0bd00374-63ee-4d6d-a3c3-6f88c1204cdf")] = new("An opponent trap is required as location"),
        [new("0cbc385b-8811-432a-a5f2-a9f4599078b6")] = new("A seed is required as location"),
        [new("1fdebd42-f059-4e1d-9bd0-b4a4fe8adb86")] = new("An allied seed is required as location"),
        [new("17b70042-d0be-4f91-af35-e70d07869147")] = new("An opponent seed is required as location"),
        [new("aadf0ff3-9cf0-443e-b863-0316478d8022")] = new("A bush is required as location"),
        [new("6df6c906-543d-4d97-8e94-3c3f948bb621")] = new("An Aoe that is not a prism is required as location"),
        [new("e31931e1-af4d-4b50-81fd-5e4c3d9f0f70")] = new("An allied bush is required as location"),
        [new("242d9d6c-115a-4b0e-aa09-75094a8d97ba")] = new("An opponent bush is required as location"),
        [new("88546e42-87a4-4be3-8419-9c75e7c81520")] = new("An allied glyph is required as location"),
        [new("1a5624af-9f0e-4b40-8978-c6cd0e38edfb")] = new("An opponent glyph is required as location"),
        [new("e638a11f-c157-4efb-b610-48bb1dc29b52")] = new("A loot is required as location"),
        [new("3c4c4f5c-5ff2-4aa5-93fa-c9527e8e423b")] = new("An adjacent cell is requited as location"),
        [new("39f423a0-46e7-4284-8a07-706058b7d5f9")] = new("An summon with range is required as location"),
        [new("a83b200c-9b0d-42f9-bf9f-ddcbcb03130a")] = new("An allied fluffet is required"),
        [new("40e45e51-d1d9-4e4e-a24a-dc8f9847eab4")] = new("An allied grubble is required"),
        [new("da9c843a-f05b-413c-a9fc-69765f9c7bd6")] = new("An allied drevvin is required"),
        [new("08147987-afc9-4668-a91e-f215fb1810f4")] = new("An allied drevvin or allied prism is required"),
        [new("15b90900-b0cf-4f3a-8210-8075f349bebb")] = new("An allied drevvin or any prism is required"),
        [new("6e25c641-f6e6-45b8-9df0-9cd0d8603e60")] = new("An allied tickord is required"),
        [new("8094bb38-3b7d-487e-8319-6c8ebaa55d5b")] = new("An allied doll is required"),
        [new("e05209f6-40af-460b-9f77-e8938c6213e2")] = new("A aoe is required as location"),
        [new("68ae1dcf-fe52-4cd6-af47-26f0171e7038")] = new("A prism is required as location"),
        [new("ee06cf87-594a-4165-a253-1a7f29f4fe4c")] = new("An allied prism is required as location"),
        [new("3052f527-2435-42c6-a7bb-b6cce6310835")] = new("An opponent prism is required as location"),
        [new("f9608ce4-b5c8-4f3d-aced-8d3369b23c90")] = new("A bone heap is required as location"),
        [new("ea20a474-fe47-4325-af59-35a0cce7eb9e")] = new("An allied bone heap is required as location"),
        [new("25e8b2d7-fb60-4fa7-af0f-74ba90a89d27")] = new("An opponent bone heap is required as location"),
        [new("0a48f55d-c366-495e-9594-037c79953a1f")] = new("A cell in front, but not to far away is required as location"),
        [new("5cf525cc-1b50-4cb9-b107-5ab274d66d4b")] = new("The target can't be bodyguarded or -guarding"),
        [new("cbc2b3b7-8768-4ebc-99b6-edc743b72acc")] = new("A summon with armor is required as location"),
        [new("e78ae759-5dbc-48c1-9d76-353bc91bc1ba")] = new("no AOE is required as location"),
        [new("798401f4-f345-4ff0-8a5b-348bc2e65931")] = new("location is not in allied board side"),
        [new("de810c20-b40b-4440-81ff-08ab394c322e")] = new("location is not in opponent board side"),
        [new("1a7b4b50-8dce-4a7d-9cf5-d3b7f9768951")] = new("An summoning cell that can charge is required as location"),
        [new("fe6e0c5d-4a8f-48e7-84b8-f215154397a7")] = new("An summoning cell not rooted is required as location"),
        [new("0cd1a639-c7ca-4e5b-991b-19f350d4d813")] = new("Player data loading timeout reached"),
        [new("76e968e8-e597-41d6-9da8-d8798e88d3ab")] = new("Unable to load player data from persistence"),
        [new("1e976a98-9732-42b9-a1ed-2e15e2cf3ebe")] = new("Unable to load player data from velor"),
    };

    /// <summary>
    /// Doesn't fail on an identifier without an entry: the result then contains the Guid itself, so
    /// that an error the table lacks can still be recognised in the log. For
    /// 1f8a1a76-4e77-49d0-bbca-7fa7132af901 the result is 'No enough PA to make this action', while
    /// GetI18nKey gives 'PLAY_CARD_ERROR_NOT_ENOUGH_AP' for the same Guid; for AlreadyFighting
    /// there is a message but a null key. The text doesn't depend on the player's language, so what
    /// a player is to read has to start from GetI18nKey.
    /// </summary>
    public static string GetMessage(Guid guid) => s_errors.TryGetValue(guid, out var error) ? error.Message : $"<unknown error: {guid}>";

    /// <summary>The key of the text for players; null for most errors.</summary>
    public static string? GetI18nKey(Guid guid) => s_errors.TryGetValue(guid, out var error) ? error.I18nKey : null;

    /// <summary>Whether the error is known at all.</summary>
    public static bool HasI18nKey(Guid guid) => s_errors.ContainsKey(guid);

    /// <summary>
    /// One entry of the table; it is private, so callers get only strings and never the entry. The
    /// key may be left out, as most entries do, and is then null. As this is a struct, a failed
    /// TryGetValue yields its default, in which Message is null too despite its type; that is why
    /// GetMessage must look at the returned bool before it uses the message. The key is the name of
    /// a text and not the text itself, so the caller still has to look it up.
    /// </summary>
    private readonly record struct AppError(string Message, string? I18nKey = null);
}
