using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Engine;

namespace Corvane.ZEP.Rewarding;

/// <summary>The first god: he stands there alone, then among all who can still be won.</summary>
public sealed partial class GodUnlockRewardUI2 : AbstractRewardUI
{
    [Authored] private UnlockableDeckSlot m_unlockedDeck, m_unlockableDeckTemplate;
    [Authored] private Transform m_decksParent, m_fxDestinationContainer;

    /// <summary>The row of all gods.</summary>
    [Authored] private SceneObject m_unlockedDecksGO;
    [Authored] private float m_waitDuration = 2;

    private Transform? m_fxDestinationTransform;

    public void SetInfo(God god, bool shortText = false, float waitDuration = 2)
    {
        m_waitDuration = waitDuration;
        m_unlockedDeck.SetInfo(god, unlocked: true);
        foreach (var other in Enum.GetValues<God>().Where(g => g is not (God.None or God.Gorrim)))
        {
            var slot = m_unlockableDeckTemplate.Copy(m_decksParent);
            slot.SceneObject.Active = true;
            slot.SetInfo(other, other == god || ZepMain.PlayerProfile?.IsGodUnlocked(other) == true);
            if (other == god)
                m_fxDestinationTransform = slot.Transform;
        }
    }

    [Callable]
    public void DisplayUnlockedDecks() => Run(ShowAll());

    protected override void WhenCreated() => m_unlockedDecksGO.Active = false;

    protected override void WhenOpened() => DisplayUnlockedDecks();

    private IEnumerator ShowAll()
    {
        yield return Waitable.Seconds(m_waitDuration);
        m_unlockedDecksGO.Active = true;
        yield return null; // the row has its places then
        if (m_fxDestinationTransform != null)
            m_fxDestinationContainer.Position = m_fxDestinationTransform.Position;
        m_fxDestinationContainer.SceneObject.Active = true;
    }
}
