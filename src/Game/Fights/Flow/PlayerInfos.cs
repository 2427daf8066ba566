using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>One of the two who are going to fight.</summary>
public sealed partial class PlayerInfos : Component
{
    [Authored] private Text m_nickname;
    [Authored] private Rank m_rank;
    [Authored] private SceneObject m_allIn;
    [Authored] private Text m_allInText;
    [Authored] private Transform m_godDummy;

    private God m_god;

    /// <param name="nickname">Without its tag.</param>
    /// <param name="level">The rank.</param>
    /// <param name="ranking">The place among the best.</param>
    /// <param name="isRanked">The fight counts for the rank, so that is shown.</param>
    public void SetPlayer(string nickname, int level, long ranking, bool isRanked)
    {
        m_nickname.Value = nickname;
        m_rank.SceneObject.Active = isRanked;
        m_rank.SetRank(level, ranking);
        if (isRanked)
            return;
        var plate = (RectTransform)m_nickname.Transform.Parent!;
        m_nickname.Rectangle.OffsetMin = m_nickname.Rectangle.OffsetMin with { X = -m_nickname.Rectangle.OffsetMax.X }; // no rank beside it
        plate.AnchoredPosition = plate.AnchoredPosition with { X = (((RectTransform)Transform).Rect.Width - plate.Rect.Width) / 2 };
    }

    /// <param name="value">0 for a fight in which not all is at stake.</param>
    public void SetAllIn(int value)
    {
        m_allIn.Active = value > 0;
        m_allInText.Value = value.ToString(CultureInfo.InvariantCulture);
    }

    public IEnumerator ShowGod(God god)
    {
        if (god == m_god)
            yield break;
        m_god = god;
        m_godDummy.DestroyChildren();
        yield return GameSingleton.Instance.GodUIAssetDictionnary[god].LoadPreviewGod(template =>
        {
            // Another one may have been asked for meanwhile.
            if (template != null && this != null && m_god == god)
                template.Copy(m_godDummy);
        });
    }
}
