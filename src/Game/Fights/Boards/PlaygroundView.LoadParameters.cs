/*
 * Gathers all that a fight's scene is built from, before the scene is there. The init properties
 * say what is wanted; Load starts one routine for each kind of content, waits for them all and
 * leaves the results in the other properties, which stay null or empty where nothing was found.
 * Archives are opened only while something is read from them and closed again in finally blocks.
 * Afterwards Unload drops the references, while GiveBack also destroys the emotes, which are live
 * copies.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

public sealed partial class PlaygroundView
{
    /// <summary>Which place and which customisations the scene shows, and what was loaded for them. What can't be loaded is left out.</summary>
    public sealed class LoadParameters
    {
        // For one that this version doesn't know.
        private const string OTHER_PLACE = "Meadow";

        // These change with the seasons.
        private static readonly string[] s_seasonal = ["Neige", "Plage"];

        /// <summary>
        /// From the server's event to the place shown for it. With the event "plimm" the background
        /// "Neige" becomes "Plimm"; an event not listed here keeps "Neige", and a background that
        /// is not seasonal is never replaced.
        /// </summary>
        private static readonly Dictionary<string, string> s_events = new()
        {
            ["noel"] = "Noel", ["saint_quorrel"] = "SaintQuorrel", ["fin_drowsel"] = "FinDrowsel", ["plimm"] = "Plimm",
        };

        public God AllyGod { get; init; }
        public God OpponentGod { get; init; }
        /// <summary>
        /// May be empty or unknown; the place named after the god is then taken.
        /// </summary>
        public string AllyEnvironment { get; init; } = "";
        public string OpponentEnvironment { get; init; } = "";
        public string Background { get; init; } = "";
        public Fighter.Customisation? PlayerCustomisation { get; init; }
        public Fighter.Customisation? OpponentCustomisation { get; init; }

        /// <summary>
        /// Set from a callback while Load runs, so it can be relied on only when Load has ended.
        /// </summary>
        public EnvironmentDefinition? AllyEnvironmentDefinition { get; private set; }
        public EnvironmentDefinition? OpponentEnvironmentDefinition { get; private set; }
        public EnvironmentBackgroundDefinition? BackgroundDefinition { get; private set; }

        /// <summary>Only where the gods stand beside the board.</summary>
        public GodView? AllyGodView { get; private set; }
        public GodView? OpponentGodView { get; private set; }
        public CardBackAsset? AllyCardback { get; private set; }
        public CardBackAsset? OpponentCardback { get; private set; }
        public Sprite? AllyPedestal { get; private set; }
        public Sprite? OpponentPedestal { get; private set; }
        public Sprite? AllyTrophy { get; private set; }
        public Sprite? OpponentTrophy { get; private set; }
        public string AllyTrophyText { get; private set; } = "";
        public string OpponentTrophyText { get; private set; } = "";

        /// <summary>Those that the player has, in the order of his slots.</summary>
        public IReadOnlyList<Emote> AllyEmotes { get; private set; } = [];
        /// <summary>
        /// These are copies made in the scene, not templates, so whoever ends up with them has to
        /// destroy them.
        /// </summary>
        public IReadOnlyList<Emote> OpponentEmotes { get; private set; } = [];

        /// <summary>The place as it is today.</summary>
        private string SeasonalBackground
            => s_seasonal.Contains(Background) && GameSingleton.CurrentServerInfo?.Urls?.CurrentEvent is { } current ? s_events.GetValueOrDefault(current, Background) : Background;

        // Pictures that the scene's cards and piles will ask for by their names.
        private readonly List<EngineObject> m_pictures = [];

        /// <summary>
        /// Control returns to the caller while the routines run, and the results are complete only
        /// after the last step.
        /// </summary>
        public IEnumerator Load()
        {
            // Each takes a few frames of waiting, so they go side by side.
            List<Routine> loading =
            [
                Begin(LoadPlace<EnvironmentDefinition>(AllyEnvironment, $"{AllyGod}", found => AllyEnvironmentDefinition = found)),
                Begin(LoadPlace<EnvironmentBackgroundDefinition>(SeasonalBackground, OTHER_PLACE, found => BackgroundDefinition = found)),
            ];
            // Two players of the same god share one environment, so nothing is loaded here and
            // OpponentEnvironment is not looked at.
            if (OpponentGod != AllyGod)
                loading.Add(Begin(LoadPlace<EnvironmentDefinition>(OpponentEnvironment, $"{OpponentGod}", found => OpponentEnvironmentDefinition = found)));
            // Without a factory this step is left out, and the rest loads all the same.
            if (ZepMain.MatchPrefabsFactory is var looks && looks != null)
                loading.Add(Begin(looks.LoadFigures()));
            if (ZepMain.PrefabFactory is var cards && cards != null)
                loading.Add(Begin(cards.LoadCards()));
            loading.Add(Begin(LoadCardPictures()));
            loading.Add(Begin(LoadCustomisations()));
            // The mobile screen has no gods beside the board, so both views stay null there.
            if (!PlayerPreferences.UseMobileUI)
            {
                loading.Add(Begin(LoadGod(AllyGod, "Ally", found => AllyGodView = found)));
                if (OpponentGod != AllyGod)
                    loading.Add(Begin(LoadGod(OpponentGod, "Opponent", found => OpponentGodView = found)));
            }
            // All of them are running already, so waiting for them in turn takes about as long as
            // the slowest one.
            foreach (var routine in loading)
                yield return routine;
            // This has to come after the waiting, since the ally's values are set by the routines
            // above. Done earlier, it would copy null.
            if (OpponentGod == AllyGod)
                (OpponentEnvironmentDefinition, OpponentGodView) = (AllyEnvironmentDefinition, AllyGodView);
        }

        private IEnumerator LoadCustomisations()
        {
            // Held open over the whole method, because the pictures and emotes of both players
            // come from this one archive.
            var customisations = AssetBundleManager.LoadAssetBundle(AssetBundleUtility.CustomisationBundle, true);
            yield return customisations;
            try
            {
                List<Routine> loading = [];
                if (PlayerCustomisation is { } own)
                {
                    // The back and the text are at hand in the customisation; only the pictures
                    // and emotes need the archive.
                    AllyCardback = own.CardBack;
                    AllyTrophyText = own.Trophy == null ? "" : own.Trophy.GetDisplayText();
                    loading.Add(Begin(LoadPictures(own, pedestal => AllyPedestal = pedestal, trophy => AllyTrophy = trophy)));
                    loading.Add(Begin(LoadEmotes(own, emotes => AllyEmotes = emotes)));
                }
                if (OpponentCustomisation is { } other)
                {
                    OpponentCardback = other.CardBack;
                    OpponentTrophyText = other.Trophy == null ? "" : other.Trophy.GetDisplayText();
                    loading.Add(Begin(LoadPictures(other, pedestal => OpponentPedestal = pedestal, trophy => OpponentTrophy = trophy)));
                    loading.Add(Begin(LoadEmotes(other, emotes => OpponentEmotes = emotes)));
                }
                // The inner routines still read from the archive, so they must end before the
                // finally block closes it.
                foreach (var routine in loading)
                    yield return routine;
            }
            finally
            {
                // Closes only what was opened: a missing operation or one with an error fails this
                // pattern.
                if (customisations is { Error: null })
                    AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.CustomisationBundle, false, true);
            }
        }

        /// <summary>Lets go of what the scene was made from.</summary>
        public void Unload()
        {
            (AllyEnvironmentDefinition, OpponentEnvironmentDefinition, BackgroundDefinition) = (null, null, null);
            (AllyCardback, OpponentCardback, AllyGodView, OpponentGodView) = (null, null, null, null);
            // The list exists only to hold the pictures. Once it is cleared, nothing here keeps
            // them loaded.
            m_pictures.Clear();
        }

        /// <summary>Ends what was made for a scene that never came.</summary>
        public void GiveBack()
        {
            // Unload does not touch the emotes, so they are destroyed here. The lists are emptied
            // afterwards, so that a second call finds nothing to destroy.
            foreach (var emote in AllyEmotes.Concat(OpponentEmotes))
                emote.SceneObject.Destroy();
            (AllyEmotes, OpponentEmotes) = ([], []);
            Unload();
        }

        /// <summary>Of both backs and of the reserves, which are there from the beginning.</summary>
        private IEnumerable<AssetBundleLoadAssetOperation?> CardPictures()
        {
            // Either player may lack a customisation or a back, and is then passed over.
            foreach (var back in new[] { PlayerCustomisation?.CardBack, OpponentCustomisation?.CardBack })
            {
                if (back == null)
                    continue;
                // This is an iterator, so each load begins only when LoadCardPictures asks for the
                // next one.
                yield return back.BackSpritePath.Load(AssetBundleUtility.PrefabFactories);
                yield return back.DeckTexturePath.Load(AssetBundleUtility.PrefabFactories);
            }
            foreach (uint id in new[] { FrontGameUI.PA_TRADING_CARD, FrontGameUI.SEED_TRADING_CARD })
            {
                // A card that the game doesn't know costs only its own pictures.
                var card = ZepMain.FindTradingCard(id);
                if (card == null)
                    continue;
                yield return card.LoadIllustration();
                yield return CardView.LoadCardFront(card);
            }
        }

        private IEnumerator LoadCardPictures()
        {
            // Each is asked for when the one before is there.
            foreach (var loading in CardPictures())
            {
                yield return loading;
                // An operation may be null or end without an asset; only real pictures are kept.
                if (loading?.Asset is var picture && picture != null)
                    m_pictures.Add(picture);
            }
        }

        /// <summary>
        /// The routine runs on the GameSingleton and not on an object of the scene, which may not
        /// exist yet. The result can be waited for.
        /// </summary>
        private static Routine Begin(IEnumerator steps) => GameSingleton.Instance.Run(steps);

        /// <summary>What a place's own archive holds under the place's name. Servers name places as they like, so another one stands in for what isn't there.</summary>
        private static IEnumerator LoadPlace<T>(string name, string other, Action<T?> found) where T : DataAsset
        {
            // Stays null if the name is refused, its archive is not in the cache or the loading
            // fails; each of these leads to the second try.
            T? place = null;
            // A path could lead out of the content.
            if (!name.AsSpan().ContainsAny('/', '\\') && AssetBundleManager.AssetBundleIsInCache(AssetBundleUtility.GetEnvironmentBundleName(name)))
                yield return LoadAsset<T>(AssetBundleUtility.GetEnvironmentBundleName(name), name, asset => place = asset);
            if (place == null)
                yield return LoadAsset<T>(AssetBundleUtility.GetEnvironmentBundleName(other), other, asset => place = asset);
            // Called exactly once at the end, with null when both tries failed.
            found(place);
        }

        /// <summary>With few details he is a picture.</summary>
        private static IEnumerator LoadGod(God god, string side, Action<GodView?> found)
        {
            string archive = AssetBundleUtility.GetGodAssetsBundleName(god);
            GodView? view = null;
            // The view belongs to the template itself, as nothing is copied here. With few details
            // the template's name ends in "_Low".
            yield return LoadAsset<SceneObject>(archive, PlayerPreferences.LowMobile ? $"{god}_Low" : $"{god}", template => view = template == null ? null : template.Get<GodView>());
            // The picture differs by side: its name holds the god and then "Ally" or "Opponent".
            if (PlayerPreferences.LowMobile && view != null)
                yield return LoadAsset<Sprite>(archive, $"God{god}{side}_preview", view.SetSprite);
            found(view);
        }

        /// <summary>
        /// Opens an archive, reads one asset and closes the archive again. If it can't be opened,
        /// the callback is not called at all, so callers must give their variable a value
        /// beforehand, as LoadPlace and LoadGod do with null.
        /// </summary>
        private static IEnumerator LoadAsset<T>(string archive, string name, Action<T?> found) where T : EngineObject
        {
            var opened = AssetBundleManager.LoadAssetBundle(archive, true);
            yield return opened;
            // True for a missing operation as well as for one with an error. Leaving here, before
            // the try, means that an archive that never opened isn't closed.
            if (opened is not { Error: null })
            {
                EngineLog.Error($"The fight has no scenery '{name}': {opened?.Error}");
                yield break;
            }
            try
            {
                var loading = AssetBundleManager.LoadAsset<T>(archive, name);
                yield return loading;
                // The asset is handed over while the archive is still open; the finally block
                // closes it only afterwards.
                found(loading.GetAsset<T>());
            }
            finally
            {
                AssetBundleManager.UnloadAssetBundle(archive, false, true);
            }
        }

        private static IEnumerator LoadPictures(Fighter.Customisation customisation, Action<Sprite?> pedestal, Action<Sprite?> trophy)
        {
            // Without a pedestal the callback is not called, and the property keeps its null.
            if (customisation.Pedestal != null)
                yield return LoadPicture(customisation.Pedestal.SpritePath, pedestal);
            if (customisation.Trophy != null)
                yield return LoadPicture(customisation.Trophy.SpritePath, trophy);
        }

        private static IEnumerator LoadEmotes(Fighter.Customisation customisation, Action<List<Emote>> found)
        {
            var emotes = new List<Emote>();
            // The list has no gaps, but each emote learns its slot. If only slots 0 and 2 are
            // filled, the list holds two emotes, initialised with 0 and 2.
            for (int i = 0; i < Fighter.Customisation.EMOTES_COUNT; i++)
            {
                var custom = customisation.GetChatEmoteCustom(i);
                var loading = custom == null ? null : custom.EmotePrefab.Load(AssetBundleUtility.CustomisationBundle);
                // Null for an empty slot, which the test below then skips.
                yield return loading;
                var template = loading?.GetAsset<SceneObject>();
                if (template == null || !template.Copy().Get<Emote>().Is(out Emote? emote))
                    continue;
                // A template was found, so custom can't be null here.
                emote.Init(custom!.AnimationName, i);
                emotes.Add(emote);
            }
            // Handed over in one go, when all slots have been tried.
            found(emotes);
        }

        private static IEnumerator LoadPicture(SpritePath path, Action<Sprite?> found)
        {
            var loading = path.Load(AssetBundleUtility.CustomisationBundle);
            yield return loading;
            // Reports null if there was no operation, so the property is set either way.
            found(loading?.GetAsset<Sprite>());
        }
    }
}
