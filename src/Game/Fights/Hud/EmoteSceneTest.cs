/*
 * Plays emotes on demand, with no fight running. Click copies the prefab at the chosen index and
 * keeps that copy while index and name stay the same; the sounds load separately, from the start
 * of the scene.
 */
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>For makers: tries emotes in a scene without a fight.</summary>
public sealed partial class EmoteSceneTest : Component
{
    [Authored] private List<SceneObject> m_prefabEmotes = [];

    private Emote? m_emote;
    /// <summary>
    /// An index of -1 equals no valid choice, so the first click with a valid index makes a copy.
    /// </summary>
    private (int Index, string Name) m_shown = (-1, "");

    [Authored] public int IndexPrefab { get; set; }
    [Authored] public string Emote { get; set; } = "EMOTE_1";

    /// <summary>Plays the chosen emote, unless it's still playing.</summary>
    [Callable]
    public void Click()
    {
        if (m_shown != (IndexPrefab, Emote))
        {
            if (m_emote != null)
                m_emote.SceneObject.Destroy();
            m_emote = null;
            if (IndexPrefab < 0 || IndexPrefab >= m_prefabEmotes.Count)
            {
                EngineLog.Error("Invalid IndexPrefab.");
                return;
            }
            m_emote = m_prefabEmotes[IndexPrefab].Copy(Transform).Get<Emote>();
            m_shown = (IndexPrefab, Emote);
            if (m_emote != null)
            {
                m_emote.SceneObject.Active = false;
                m_emote.Init(Emote);
            }
        }
        // A copy without an Emote component plays nothing, and a click during the animation is
        // ignored.
        if (m_emote != null && !m_emote.IsPlaying)
            Run(m_emote.PlayEmoteAnimation());
    }

    protected override void WhenStarted() => Run(LoadSounds());

    private static IEnumerator LoadSounds()
    {
        // Looks again every frame, because the manager may not exist yet or may still be starting.
        while (ZepMain.AudioManager == null || !ZepMain.AudioManager.Initialized)
            yield return null;
        yield return ZepMain.AudioManager.LoadBanks(AudioConfiguration.Category.God);
        yield return ZepMain.AudioManager.LoadBanks(AudioConfiguration.Category.Fight);
    }
}
