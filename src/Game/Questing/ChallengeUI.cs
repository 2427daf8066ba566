/*
 * Shows a quest as a card with its texts, illustration, rewards, progress and end date, and lets
 * the player exchange it or go to where it is done. SetInfo stores the quest and, if the card is
 * active in the scene, UpdateInfos redraws it at once; an inactive card is drawn when it is
 * enabled. The illustration comes later, through a coroutine that may first wait for the picture
 * archive. Reward pictures come from a ChallengeRewardDictionary, while names and amounts are
 * worked out in the card itself. A separate small component rewrites a countdown text twice a
 * second.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Network;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Questing;

/// <summary>The pictures of what can be won.</summary>
public sealed partial class ChallengeRewardDictionary : DataAsset
{
    [Authored] private Sprite? m_zubelPictoSprite, m_cardsPictoSprite, m_wheelTokenPictoSprite, m_chatDialogSprite, m_emoteDialogSprite, m_multiGiftSprite;

    /// <summary>For several rewards, and for any without a picture of its own.</summary>
    public Sprite? DefaultSprite => m_multiGiftSprite;

    /// <summary>
    /// The type of the reward decides, and a null reward also ends at the default picture, which is
    /// how a card with several rewards gets it. Fragments, gods, card backs and offerings have no
    /// case here, so they share that picture.
    /// </summary>
    public Sprite? GetRewardSprite(AbstractRewardItemData? reward)
    {
        switch (reward)
        {
            case ZubelRewardItemData:
                return m_zubelPictoSprite;
            case WheelTokenRewardItemData:
                return m_wheelTokenPictoSprite;
            case BoosterRewardItemData booster:
                // A booster is looked up by its id, and an id without an asset falls back to the
                // default picture instead of failing.
                var asset = GameSingleton.Instance.GetBooster(booster.BoosterId);
                return asset == null ? DefaultSprite : asset.GetQuestRewardSprite();
            case AbstractCardRewardItemData:
                return m_cardsPictoSprite;
            case CustomisationRewardItemData custom:
                // CustomisationDictionary has to be loaded before a customisation reward is asked
                // for. Emotes and dialogs have their own pictures; other kinds, and ids that
                // aren't found, take the default one.
                var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(custom.Custom.Value);
                return customisation == null ? DefaultSprite : customisation.GetCustomType() switch
                {
                    CustomisationType.ChatEmote => m_emoteDialogSprite,
                    CustomisationType.ChatDialog => m_chatDialogSprite,
                    _ => DefaultSprite,
                };
            default:
                return DefaultSprite;
        }
    }
}

/// <summary>A quest as a card: what to do, how far it is, and what there is to win. A layout may leave out any of its parts.</summary>
public sealed partial class ChallengeUI : Component
{
    /// <summary>Seconds in which a press beside the question only closes it.</summary>
    private const double ANSWER = 0.5;

    [Authored] private Text? m_challengeType, m_introText, m_title, m_description, m_gainDescription, m_gainQuantityText;
    [Authored] private Image? m_gainSprite;
    [Authored] private Image? m_illustration;

    /// <summary>Its parent is the frame that is hidden with it.</summary>
    [Authored] private Text? m_enDateText;

    [Authored] private Image? m_tickImage;

    /// <summary>Says where a quest comes from that no list has shown.</summary>
    [Authored] private SceneObject? m_albumMark;

    /// <summary>Exchanges the quest.</summary>
    [Authored] private Button? m_resetButton;

    /// <summary>Shows and hides the other one, so that no quest is given away by a slip.</summary>
    [Authored] private Button? m_displayResetButton;

    /// <summary>Leads to where the quest is done.</summary>
    [Authored] private Button? m_wayButton;

    [Authored] private SceneObject? m_progressContainer;
    [Authored] private Text? m_progressText;
    [Authored] private AbstractLoadingBar? m_progressBar;
    [Authored] private Colour m_dayProgressColor = Colour.Black;
    /// <summary>
    /// Without this dictionary the card shows no reward picture, but amounts and names are still
    /// written.
    /// </summary>
    [Authored] private ChallengeRewardDictionary? m_challengeRewardSprites;
    /// <summary>
    /// These are text keys, not texts: GetIntroText looks them up, and an empty key gives an empty
    /// intro.
    /// </summary>
    [Authored] private string m_introTextForOnceTuto = "", m_introTextForOnceOther = "", m_introTextForEveryDay = "", m_introTextForOther = "";

    /// <summary>
    /// m_hasPictures turns true after the first wait for the picture archive, so later redraws of
    /// this card skip that wait.
    /// </summary>
    private bool m_dailyResetAvailable, m_reward, m_hasPictures;
    /// <summary>
    /// Starts at the lowest double, and adding ANSWER doesn't change that, so a press on the way
    /// button counts even before the question was ever opened.
    /// </summary>
    private double m_lastAsked = double.MinValue;

    /// <summary>
    /// Raised with the shown quest when the way button is clicked, except within ANSWER seconds
    /// after the exchange button was shown or hidden.
    /// </summary>
    public event Action<PlayerQuest>? OnWayClick;

    public PlayerQuest? Info { get; private set; }

    /// <summary>
    /// True when the layout has both buttons and the one that opens the question is active now.
    /// UpdateInfos switches that button, so the answer changes with the quest.
    /// </summary>
    private bool DisplayResetButtonOnClick => m_resetButton != null && m_displayResetButton != null && m_displayResetButton.SceneObject.Active;

    /// <summary>
    /// Only a daily quest that is still running can be exchanged, and only while the day's exchange
    /// is left. UpdateInfos adds that the card must not be giving out its reward.
    /// </summary>
    public static bool IsResetable(PlayerQuest quest, bool dailyResetAvailable)
        => dailyResetAvailable && quest is { QuestType: QuestType.Daily, QuestState: QuestStatus.Started };

    /// <param name="quest">The quest.</param>
    /// <param name="dailyResetAvailable">The player may still exchange one today.</param>
    /// <param name="reward">Its reward is being given.</param>
    public void SetInfo(PlayerQuest quest, bool dailyResetAvailable, bool reward)
    {
        (Info, m_dailyResetAvailable, m_reward) = (quest, dailyResetAvailable, reward);
        // Clears the picture of the former quest at once. SetupRewards returns early for a quest
        // without rewards and would otherwise leave the old picture standing.
        ShowGain(null);
        // An inactive card only keeps the values; WhenEnabled draws them later.
        if (SceneObject.ActiveInScene)
            UpdateInfos();
    }

    [Callable]
    public void SwitchResetButton()
    {
        m_resetButton!.SceneObject.Active = !m_resetButton.SceneObject.Active;
        // Stamped on opening as well as on closing. If a press beside the question closes it at
        // 10.0, a way click at 10.2 is ignored and one at 10.6 goes through.
        m_lastAsked = Clock.Real;
    }

    protected override void WhenCreated()
    {
        if (m_wayButton != null)
        {
            m_wayButton.Click += () =>
            {
                if (Clock.Real > m_lastAsked + ANSWER)
                    OnWayClick?.Invoke(Info!);
            };
        }
        if (m_resetButton != null)
            m_resetButton.Click += ResetClicked;
        // Decided once, from the state of the layout at creation. With a single exchange button
        // there is nothing to open, so no handler is added and UpdateInfos alone shows or hides
        // that button.
        if (!DisplayResetButtonOnClick)
            return;
        m_resetButton!.SceneObject.Active = false;
        m_displayResetButton!.Click += SwitchResetButton;
    }

    protected override void WhenEnabled() => UpdateInfos();

    protected override void EachFrame()
    {
        // Reacts to the press rather than the release, so the question is already closed and
        // m_lastAsked stamped when the same press ends as a click on the way button.
        if (DisplayResetButtonOnClick && m_resetButton!.SceneObject.Active && EventsUtils.ClickAnyWhereExcept(m_resetButton.Transform, onRelease: false))
            SwitchResetButton();
    }

    public void UpdateInfos()
    {
        // WhenEnabled can come before SetInfo has given a quest; then there is nothing to draw.
        if (Info is not { } quest)
            return;
        Write(m_introText, GetIntroText(quest));
        Write(m_title, quest.DisplayedName.ToUpper(System.Globalization.CultureInfo.InvariantCulture));
        Write(m_description, quest.DisplayedDescription);
        if (m_tickImage != null)
            m_tickImage.SceneObject.Active = quest.QuestState != QuestStatus.Started;
        if (m_albumMark != null)
            m_albumMark.Active = quest.IsHidden && quest.AllRewards().Exists(static r => r is OfferingRewardItemData);
        if (m_wayButton != null)
            m_wayButton.Interactable = quest.QuestState == QuestStatus.Started;
        if (m_illustration != null)
            Run(Illustrate(m_illustration, quest));
        SetupRewards(quest);
        ShowKind(quest);
        bool isResetable = !m_reward && IsResetable(quest, m_dailyResetAvailable);
        if (m_displayResetButton != null)
            m_displayResetButton.SceneObject.Active = isResetable;
        // In a layout with both buttons this hides the exchange button, so each redraw also closes
        // an open question. Alone, it is shown directly whenever the quest can be exchanged.
        if (m_resetButton != null)
            m_resetButton.SceneObject.Active = isResetable && m_displayResetButton == null;
        ShowEnd(quest);
        UpdateProgress(quest);
    }

    private IEnumerator Illustrate(Image place, PlayerQuest quest)
    {
        if (!m_hasPictures)
            yield return this.HoldArchive(AssetBundleUtility.QuestTextureBundleName);
        m_hasPictures = true;
        // While the archive was loading, the card may have been given another quest. Its own
        // coroutine sets the picture, so this one must not overwrite it.
        if (Info != quest)
            yield break;
        place.Sprite = quest.GetIllu();
        // Without a sprite the image is switched off rather than drawn empty.
        place.Enabled = place.Sprite != null;
    }

    private string GetIntroText(PlayerQuest quest)
    {
        // Daily quests use the key named for other ones, while types without a case, such as
        // events, get no intro.
        string key = quest.QuestType switch
        {
            QuestType.EveryDay => m_introTextForEveryDay,
            QuestType.Once => quest.HasQuestTag(QuestTag.TUTO) ? m_introTextForOnceTuto : m_introTextForOnceOther,
            QuestType.Daily => m_introTextForOther,
            _ => "",
        };
        return key.Length == 0 ? "" : GameSingleton.GetText(key);
    }

    private void ShowKind(PlayerQuest quest)
    {
        if (m_title != null)
            m_title.SceneObject.Active = true;
        if (m_challengeType == null || quest.QuestType == QuestType.EveryDay)
            return;
        // A type that is neither daily nor event reads as a one-time quest here; EveryDay has
        // already returned above.
        m_challengeType.Value = GameSingleton.GetText(quest.QuestType switch
        {
            QuestType.Daily => i18nTextKey.QUEST_DAILY,
            QuestType.Event => i18nTextKey.QUEST_EVENT,
            _ => i18nTextKey.QUEST_ONCE,
        });
        if (quest.QuestType == QuestType.Daily)
            m_challengeType.Colour = m_dayProgressColor;
    }

    private void ShowEnd(PlayerQuest quest)
    {
        if (m_enDateText == null)
            return;
        // The frame is switched through the text's parent, so the text must have one in the
        // layout. A quest without an end hides the frame.
        m_enDateText.Transform.Parent!.SceneObject.Active = quest.EndDate != null;
        if (quest.EndDate is { } end)
            m_enDateText.Value = i18n.RemainingTime((long)(end - Clock.LocalNow).TotalSeconds, shortText: false);
    }

    private void SetupRewards(PlayerQuest quest)
    {
        var rewards = quest.AllRewards();
        if (rewards.Count == 0)
            return;
        // Null stands for several rewards: GetRewardSprite then gives the default picture and
        // GetQuantity an empty text. Coins and three boosters, for example, show one shared
        // picture, no amount, and two lines of description.
        var only = rewards.Count == 1 ? rewards[0] : null;
        ShowGain(m_challengeRewardSprites == null ? null : m_challengeRewardSprites.GetRewardSprite(only));
        string quantity = GetQuantity(only);
        Write(m_gainQuantityText, quantity);
        if (m_gainQuantityText != null)
            m_gainQuantityText.SceneObject.Active = quantity.Length > 0;
        // A single reward may have an empty name, as coins do, because picture and amount say
        // enough; the description is then hidden below.
        string names = only != null ? GetName(only) : string.Join('\n', rewards.Select(GetLine).Where(static line => line.Length > 0));
        Write(m_gainDescription, names);
        if (m_gainDescription != null)
            m_gainDescription.SceneObject.Active = names.Length > 0;
    }

    /// <summary>One of several gains, whose chest tells nothing of them.</summary>
    private static string GetLine(AbstractRewardItemData reward) => reward switch
    {
        ZubelRewardItemData coins => GameSingleton.GetText(i18nTextKey.REWARD_ZUBEL_TEXT_SHORT, (coins.MinQuantity + coins.MaxQuantity) / 2),
        FragmentRewardItemData shards => GameSingleton.GetText(i18nTextKey.REWARD_FRAGMENT_TEXT_SHORT, (shards.MinQuantity + shards.MaxQuantity) / 2),
        WheelTokenRewardItemData tokens => GameSingleton.GetText(i18nTextKey.REWARD_WHEEL_TOKEN_TEXT_SHORT, (tokens.MinQuantity + tokens.MaxQuantity) / 2),
        BoosterRewardItemData packets => GameSingleton.GetText(i18nTextKey.REWARD_BOOSTER_TEXT_SHORT, packets.Quantity, i18n.DisplayedName(packets.BoosterId)),
        _ => GetName(reward),
    };

    /// <summary>Empty for what its picture tells.</summary>
    private static string GetName(AbstractRewardItemData reward) => reward switch
    {
        FragmentRewardItemData => GetLine(reward), // they lie in the chest
        CardListRewardItemData { TradingCardIds: [var first, ..] } when GameSingleton.Instance.GetTradingCard(first) is var card && card != null
            => $"{i18n.DisplayedName(card.CardData!.Id)} {GetQuantity(reward)}",
        CustomisationRewardItemData custom when ZepMain.CustomisationDictionary!.GetCustomisation(custom.Custom.Value) is var found && found != null
            => found.GetRewardText(),
        GodUnlockedRewardItemData god => i18n.DisplayedText(god.God),
        CardBacksRewardItemData back => i18n.DisplayedName(back.BackUID),
        OfferingRewardItemData piece => i18n.DisplayedName(piece.OfferingId),
        _ => "",
    };

    private void ShowGain(Sprite? picture)
    {
        if (m_gainSprite == null)
            return;
        m_gainSprite.Sprite = picture;
        m_gainSprite.Enabled = picture != null; // or it would be a white square
    }

    /// <summary>
    /// A range is shown as its middle, rounded down by integer division: 10 to 15 gives X12.
    /// Rewards without an amount, and null, give an empty text, which hides the field in
    /// SetupRewards.
    /// </summary>
    private static string GetQuantity(AbstractRewardItemData? reward)
    {
        int? quantity = reward switch
        {
            ZubelRewardItemData zubels => (zubels.MinQuantity + zubels.MaxQuantity) / 2,
            WheelTokenRewardItemData tokens => (tokens.MinQuantity + tokens.MaxQuantity) / 2,
            BoosterRewardItemData boosters => boosters.Quantity,
            CardsRandomInListRewardItemData cards => cards.Quantity,
            CardsRandomWithRarityRewardItemData cards => cards.Quantity,
            CardListRewardItemData cards => cards.TradingCardIds.Count,
            _ => null,
        };
        return quantity == null ? "" : $"X{quantity}";
    }

    private void UpdateProgress(PlayerQuest quest)
    {
        var progress = ZepMain.QuestManager.GetPlayerProgression(quest.Uuid);
        if (m_progressContainer != null)
            m_progressContainer.Active = true;
        Write(m_progressText, quest.QuestState == QuestStatus.Started ? $"<color=#2FA9FF>{progress.Current}</color>/{progress.Max}" : GameSingleton.GetText(i18nTextKey.QUEST_COMPLETE));
        // A quest with a maximum of 0 shows a full bar, which also avoids dividing by zero. The
        // cast comes before the division to keep the fraction: 3 of 4 gives 0.75.
        if (m_progressBar != null)
            m_progressBar.Value = progress.Max == 0 ? 1 : (float)progress.Current / progress.Max;
    }

    /// <summary>What comes of it is told by the server's next news of the quests.</summary>
    private void ResetClicked()
        => ZepMain.Connection!.Write(new ResetQuestCmd { QuestUuid = Info!.Uuid.Value }, ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>
    /// Skips texts that the layout leaves out, so callers needn't check for them.
    /// </summary>
    private static void Write(Text? text, string value)
    {
        if (text != null)
            text.Value = value;
    }
}

/// <summary>Counts down to the next daily quests.</summary>
public sealed partial class ChallengeToCome : Component
{
    private const double UPDATE_INTERVAL = 0.5;

    [Authored] private Text m_remainingTime;

    private DateTime m_nextTime;
    private double m_nextUpdate;

    /// <summary>In UTC.</summary>
    public void SetNextTime(DateTime next) => m_nextTime = next;

    /// <summary>Writes it in the language of now.</summary>
    public void Write() => m_remainingTime.Value = i18n.RemainingTime((long)(m_nextTime - Clock.UtcNow).TotalSeconds, shortText: false);

    protected override void EachFrame()
    {
        // The text shows whole seconds, so it is rewritten every half second of Clock.Real instead
        // of each frame. A new time from SetNextTime appears with the next of these, or at once
        // through Write.
        if (Clock.Real < m_nextUpdate)
            return;
        m_nextUpdate = Clock.Real + UPDATE_INTERVAL;
        Write();
    }
}
