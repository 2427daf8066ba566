using System.Text.Json;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Questing;

/// <summary>Texts of a quest that came from the server, in all languages.</summary>
public sealed class QuestClientInfoTexts
{
    public List<QuestClientInfoText> Name { get; set; } = [];
    public List<QuestClientInfoText> Desc { get; set; } = [];

    public string GetNameText(string langCode) => Choose(Name, langCode);

    public string GetDescText(string langCode) => Choose(Desc, langCode);

    /// <summary>English for whoever speaks another language.</summary>
    private static string Choose(List<QuestClientInfoText> texts, string langCode)
        => (texts.Find(t => t.Lang == langCode.ToLowerInvariant()) ?? texts.FindLast(t => t.Lang == "en"))?.Text ?? "";
}

public sealed record QuestClientInfoText(string Lang, string Text);

/// <summary>How the client shows such a quest.</summary>
public sealed class QuestClientInfo
{
    public int Id { get; set; }

    /// <summary>Beside this file.</summary>
    public string SpriteUrl { get; set; } = "";
    public int SpriteWidth { get; set; }
    public int SpriteHeight { get; set; }
    public QuestClientInfoTexts? I18N { get; set; }
}

/// <summary>Fetches the quests that this version of the game doesn't know: what they ask for, their texts and their pictures.</summary>
public sealed class ExtraQuestFromServerImporter(QuestId id)
{
    private static readonly JsonSerializerOptions s_options = new() { PropertyNameCaseInsensitive = true };

    // Asked for and not there yet: they may be named twice meanwhile.
    private static readonly HashSet<QuestId> s_coming = [];

    private QuestData? m_questData;

    private static string Folder => GameSingleton.GetUrl(TessarkUrls.ExtraQuestUrl) + "/client/";

    /// <summary>The server names them at each sign-in; what is known isn't fetched again, but an event may have come back.</summary>
    public static void ImportQuests(IReadOnlyList<QuestId> newQuestIds) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        foreach (var quest in newQuestIds.Where(static q => !IsKnown(q) && s_coming.Add(q)))
            GameSingleton.Instance.Run(new ExtraQuestFromServerImporter(quest).Import());
    });

    /// <summary>What came from a server for other days than today may have new ones.</summary>
    private static bool IsKnown(QuestId id)
    {
        var quest = ZepMain.QuestManager.GetQuestData(id);
        if (quest == null || quest.Sprite.Asset.Length > 0)
            return quest != null;
        var (shown, now) = (new PlayerQuest(new() { State = QuestState.Running }, quest), Clock.LocalNow);
        return !(now < shown.StartDate || shown.EndDate < now);
    }

    private IEnumerator Import()
    {
        try
        {
            yield return Read($"{id}.data.json", OnRequestDataSucceed);
            var known = ZepMain.QuestManager.GetQuestData(id);
            if (m_questData != null && known != null)
            {
                known.Data = m_questData;
                ZepMain.QuestManager.DispatchOnUpdateQuests();
            }
            else if (m_questData != null)
                yield return Read($"{id}.json", OnRequestSucceed);
        }
        finally
        {
            s_coming.Remove(id);
        }
    }

    private static IEnumerator Read(string file, Func<string, IEnumerator> onSuccess) => TextWebRequest.ReadFile(Folder + file, status =>
    {
        if (status != 200)
            EngineLog.Error($"Url Access Error : {status} , access to :{file}");
    }, onSuccess, ["raw"]);

    private IEnumerator OnRequestDataSucceed(string result)
    {
        try
        {
            m_questData = RecordJson.Read<QuestData>(result);
        }
        catch (RecordException e)
        {
            EngineLog.Error("It seems the quest client data json is not good", e);
        }
        // Texts and rewards are found by the number.
        if (m_questData != null && m_questData.Id != id)
        {
            EngineLog.Error($"The file of quest {id} describes quest {m_questData.Id}.");
            m_questData = null;
        }
        yield break;
    }

    private IEnumerator OnRequestSucceed(string result)
    {
        QuestClientInfo? info = null;
        try
        {
            info = JsonSerializer.Deserialize<QuestClientInfo>(result, s_options);
        }
        catch (JsonException e)
        {
            EngineLog.Error("It seems the quest client json is not good", e);
        }
        if (info?.I18N is not { } texts)
        {
            EngineLog.Error("It seems the quest client json is not good");
            yield break;
        }
        var loading = WebPicture.Download(Folder + info.SpriteUrl);
        while (!loading.IsCompleted)
            yield return null;
        // Without a picture it is a quest all the same.
        var texture = loading.IsCompletedSuccessfully ? loading.Result : null;
        var sprite = texture == null ? null : new Sprite(texture, new(0, 0, texture.Width, texture.Height), new(0.5f));
        ZepMain.QuestManager.AddExtraQuest(Quest.CreateQuestFromQuestData(m_questData!, sprite), texts);
    }
}
