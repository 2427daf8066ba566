using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Engine;

namespace Trials;

/// <summary>
/// How much of each figure on the board can be seen: it is drawn alone, then among all others. What differs is covered. Its own numbers,
/// signs and the ring below it count for neither, and a soft shadow covers nothing.
/// </summary>
internal static class Crowd
{
    // Of a channel of a pixel, of 255.
    private const int CLEARLY = 44;

    private static readonly Vector3 s_away = new(0, 1000, 0);

    /// <summary>Puts creatures of the set into every second cell or every one, in the order of their numbers, every fourth of them foil and every fifth just arrived.</summary>
    public static void Fill(ReconnectionStateInfoEvent state, int rows, int page, bool isFull)
    {
        var cards = GameSingleton.Instance.TradingCardDictionary.Where(c => c.CardDataAsset.Type == CardType.Summon).ToLookup(c => c.CardDataAsset.Id.Value);
        state.CurrentSummonAndAoe.Clear();
        state.CurrentEffect.Clear();
        int places = (isFull ? 8 : 4) * rows, i = 0;
        foreach (var card in cards.OrderBy(c => c.Key).Skip(page * places).Take(places))
        {
            var (column, row) = Math.DivRem(i, rows);
            state.CurrentSummonAndAoe.Add(new GameEventData
            {
                EventType = GameEventData.Types.EventType.NewSummon, Id = (uint)(900 + i), Int1 = 900 + i, Int2 = i % 2, Int3 = 900 + i,
                Uint1 = card.OrderBy(c => c.Data!.IsFoil != (i % 4 == 3)).First().Id.Value, Bool1 = false, Bool2 = false,
                CellCoord1 = new() { X = isFull ? 1 + column : 1 + 2 * column + row % 2, Y = row },
            });
            i++;
        }
    }

    /// <summary>Some of them sleep, and on a full board some have armour.</summary>
    public static void Mark(bool isFull)
    {
        foreach (var summon in ZepMain.Playground!.Board.Summons)
        {
            summon.HasSummoningSickness = summon.Id % 5 == 4;
            summon.Armor = isFull && summon.Id % 4 == 1 ? 2 : summon.Armor;
        }
    }

    /// <summary>The covered share of every creature and every standing relic on the board that is shown.</summary>
    /// <param name="bench">What draws them.</param>
    /// <param name="which">Only of some.</param>
    public static Dictionary<BoardObject, float> Measure(Bench bench, Func<BoardObject, bool>? which = null)
    {
        var board = ZepMain.Playground!.Board;
        List<BoardObject> all = [.. board.Summons, .. board.Ovrins, .. board.Aoes];
        var shares = new Dictionary<BoardObject, float>();
        all.ForEach(o => Move(o, s_away));
        byte[] nobody = Draw(bench);
        foreach (var one in all)
        {
            if (!IsMeasured(one) || which?.Invoke(one) == false)
                continue;
            var parts = BesidesFigure(one);
            parts.ForEach(n => n.LocalPosition += s_away);
            Move(one, -s_away);
            byte[] alone = Draw(bench);
            all.ForEach(o => Move(o, o == one ? Vector3.Zero : -s_away));
            byte[] among = Draw(bench);
            all.ForEach(o => Move(o, s_away));
            parts.ForEach(n => n.LocalPosition -= s_away);
            var (seen, covered) = (0, 0);
            for (int i = 0; i < alone.Length; i += 4)
            {
                if (!Differs(nobody, alone, i))
                    continue;
                seen++;
                if (Differs(alone, among, i))
                    covered++;
            }
            shares.Add(one, seen == 0 ? 1 : (float)covered / seen);
        }
        all.ForEach(o => Move(o, -s_away));
        return shares;
    }

    private static bool IsMeasured(BoardObject one) => one.Is(out SummonController? _) || (one.Is(out OvrinView? relic) && !relic.IsDead);

    /// <summary>All but the figure itself.</summary>
    private static List<Transform> BesidesFigure(BoardObject one)
    {
        List<Transform> parts = [];
        foreach (var child in one.Transform)
        {
            if (child.Name is not ("figure" or "pointed"))
                parts.Add(child);
        }
        return parts;
    }

    private static void Move(BoardObject one, Vector3 by) => one.Transform.LocalPosition += by;

    /// <summary>Nothing moves between two pictures.</summary>
    private static byte[] Draw(Bench bench)
    {
        bench.Frames(1, 0);
        return Bench.Pixels();
    }

    private static bool Differs(byte[] a, byte[] b, int i)
        => Math.Abs(a[i] - b[i]) > CLEARLY || Math.Abs(a[i + 1] - b[i + 1]) > CLEARLY || Math.Abs(a[i + 2] - b[i + 2]) > CLEARLY;
}
