/*
 * Packs a deck's god and card counts into Base64 and unpacks them for Deck. Encode, Decode and
 * Length all rely on the same byte layout, so a change to one must be made in the others. The
 * order of the cards is lost: decoded cards come group by group.
 */
using System.Buffers.Binary;
using com.corvane.zep.data;

namespace Corvane.ZEP.Decks;

/// <summary>
/// A deck as a short text: its god, how many cards stand in it once, twice, three times and otherwise, and their ids in these groups,
/// those of the last one each with its count.
/// </summary>
internal static class ShareCode
{
    private const int GROUPS = 4;
    private const int HEADER = 1 + GROUPS;

    public static string Encode(God god, IReadOnlyDictionary<TradingCardId, int> counts)
    {
        // Counts of 0 go to the last group with those of 4 and more: counts 2, 0 and 5 give the
        // group sizes 0, 1, 0, 2.
        var groups = counts.ToLookup(c => c.Value is > 0 and < GROUPS ? c.Value : GROUPS);
        var bytes = new List<byte> { (byte)god };
        for (int copies = 1; copies <= GROUPS; copies++)
            bytes.Add((byte)groups[copies].Count());
        Span<byte> number = stackalloc byte[sizeof(uint)];
        for (int copies = 1; copies <= GROUPS; copies++)
        {
            foreach (var (card, count) in groups[copies])
            {
                BinaryPrimitives.WriteUInt32LittleEndian(number, card.Value);
                bytes.AddRange(number);
                if (copies == GROUPS)
                    bytes.Add((byte)count);
            }
        }
        return Convert.ToBase64String([.. bytes]);
    }

    public static (God God, List<TradingCardId> Cards) Decode(string code)
    {
        // Text that isn't Base64 throws FormatException here, like the checks below.
        byte[] bytes = Convert.FromBase64String(code);
        // The header must be known to be there before Length reads the group sizes from it.
        if (bytes.Length < HEADER || bytes.Length != Length(bytes))
            throw new FormatException("The share code is cut off or too long.");
        var god = (God)bytes[0];
        if (god == God.None || !Enum.IsDefined(god))
            throw new FormatException($"The share code names the god {bytes[0]}, who doesn't exist.");

        var cards = new List<TradingCardId>();
        int at = HEADER;
        for (int copies = 1; copies <= GROUPS; copies++)
        {
            for (int i = 0; i < bytes[copies]; i++)
            {
                TradingCardId card = BinaryPrimitives.ReadUInt32LittleEndian(bytes.AsSpan(at));
                at += sizeof(uint);
                // Only the last group has a count byte to step over; a count of 0 adds no card.
                cards.AddRange(Enumerable.Repeat(card, copies < GROUPS ? copies : bytes[at++]));
            }
        }
        return (god, cards);
    }

    /// <summary>
    /// Sizes 0, 1, 0, 2 give 5 + 4 * 1 + 5 * 2 = 19 bytes.
    /// </summary>
    private static int Length(byte[] bytes) => HEADER + sizeof(uint) * (bytes[1] + bytes[2] + bytes[3]) + (sizeof(uint) + 1) * bytes[4];
}
