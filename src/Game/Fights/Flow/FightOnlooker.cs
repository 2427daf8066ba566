using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>A creature beside the result of a fight: one that has fought on its side. Where nobody has, nobody stands.</summary>
public sealed partial class FightOnlooker : Component
{
    // Of a puppet, in its own units; and how far its feet are above the lower edge of its place.
    private const float PUPPET_HEIGHT = 4, FEET = 0.1f;

    [Authored] private Image m_moved;
    [Authored] private VectorClipAssetBundleResourceLoader m_figure;
    [Authored] private bool m_isRival;

    /// <summary>Who of the fighters it is; empty for nobody.</summary>
    public string Fighter => m_figure.AssetName;

    /// <summary>Each of a side shows another one.</summary>
    public static void ShowAll(SceneObject screen, FightInfo info)
    {
        var places = new List<FightOnlooker>();
        screen.AllBelow(places, inactive: true);
        foreach (bool isRival in (bool[])[false, true])
        {
            var models = FindFighters(isRival ? info.Opponent : info.Allied, isMine: !isRival).ToList();
            foreach (var (i, place) in places.Where(p => p.m_isRival == isRival).Index())
            {
                place.SceneObject.Active = i < models.Count;
                if (i < models.Count)
                    place.Show(models[i]);
            }
        }
    }

    /// <summary>Those first who still stand, then the fallen, then who else is known of the deck.</summary>
    private static IEnumerable<string> FindFighters(Fighter fighter, bool isMine)
    {
        var board = ZepMain.BoardSynchronizedState;
        var standing = board == null ? [] : board.GetSummonLocations(s => s.IsMine == isMine).Select(at => ZepMain.FindTradingCard(board.GetSummoningAt(at.Coords).Value.TradingCardId));
        var others = fighter.GraveyardCards.Concat(fighter.Deck).Where(static c => c.HasTradingCard).Select(static c => c.TradingCard);
        return standing.Concat(others).OfType<TradingCardAsset>().Where(static c => c.CardType == CardType.Summon).Select(static c => c.CardDataAsset.ModelName)
            .Where(static m => m.Length > 0).Distinct();
    }

    private void Show(string model)
    {
        var size = ((RectTransform)m_moved.Transform).Rect.Size;
        (m_figure.AssetName, m_figure.AssetBundleName) = (model, AssetBundleUtility.GetSummonBundleName(model));
        m_figure.Transform.LocalScale = new(size.Y / PUPPET_HEIGHT, size.Y / PUPPET_HEIGHT, 1);
        m_figure.Transform.LocalPosition = new(0, size.Y * (FEET - 0.5f), 0);
        m_figure.Get<VectorClip>()!.Multiplier = m_moved.Colour;
        m_figure.SceneObject.Active = true;
        m_moved.Enabled = false;
    }
}
