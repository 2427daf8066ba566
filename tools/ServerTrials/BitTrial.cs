using System.Buffers.Binary;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace ServerTrials;

/// <summary>Turns single bits in the accounts of a guest who has played, and looks whether he still has all.</summary>
internal sealed class BitTrial
{
    private const int PAGE = 4096, FILE_HEAD = 100, PAGE_HEAD = 8;
    private const uint ZUBEL = 1234;

    private static readonly uint[] s_cards = [.. Enumerable.Range(0, 3000).Select(static i => (uint)i % 500)];

    private readonly string m_folder;
    private readonly byte[] m_file, m_copy;
    private readonly Account m_guest = null!;

    /// <param name="folder">An empty one, which grows.</param>
    public BitTrial(string folder)
    {
        m_folder = folder;
        for (int evening = 1; evening <= 2; evening++)
        {
            using var accounts = Open(folder);
            m_guest = accounts.Find(1) ?? accounts.CreateGuest("en", null).Account;
            accounts.Save(m_guest, new BalanceEvent { Zubel = ZUBEL });
            accounts.Save(m_guest, new ListCollectionCardsEvent { NewCards = { s_cards } });
        }
        m_file = File.ReadAllBytes(FileIn(folder));
        m_copy = File.ReadAllBytes(CopyIn(folder));
        Bits = [.. UsedBytes().SelectMany(static at => Enumerable.Range(0, 8).Select(bit => at * 8 + bit))];
    }

    /// <summary>All bits in use of the first two pages: the tables' description, and the accounts.</summary>
    public IReadOnlyList<int> Bits { get; }

    /// <summary>Those that tell what kind of value each column of the guest's account has.</summary>
    public IEnumerable<int> KindBits
    {
        get
        {
            // The row's length and its number come first, then the length of this part.
            int at = PAGE + BinaryPrimitives.ReadUInt16BigEndian(m_file.AsSpan(PAGE + 5)) + 2;
            return Enumerable.Range(at * 8, m_file[at] * 8);
        }
    }

    /// <summary>What the guest lacks at one of the next two starts; null for nothing.</summary>
    public string? Turn(int bit)
    {
        string folder = Path.Combine(m_folder, $"{bit}");
        foreach (string file in new[] { FileIn(folder), CopyIn(folder) })
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        byte[] wrong = [.. m_file];
        wrong[bit / 8] ^= (byte)(1 << (bit % 8));
        File.WriteAllBytes(FileIn(folder), wrong);
        File.WriteAllBytes(CopyIn(folder), m_copy);
        try
        {
            return Start(folder) ?? (Start(folder) is { } later ? $"{later}, at the second start" : null);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    private string? Start(string folder)
    {
        try
        {
            using var accounts = Open(folder);
            return accounts.FindGuest(m_guest.Login) != m_guest ? "the guest"
                : accounts.Load<BalanceEvent>(m_guest).Zubel != ZUBEL ? "the money"
                : accounts.FindByNickname(m_guest.Nickname!) != m_guest ? "the name"
                : !accounts.Load<ListCollectionCardsEvent>(m_guest).NewCards.SequenceEqual(s_cards) ? "the cards"
                : null;
        }
        catch (Exception e)
        {
            return $"the game: {e.Message}";
        }
    }

    /// <summary>A page has its head and the places of its rows at the beginning, and the rows at the end.</summary>
    private IEnumerable<int> UsedBytes()
    {
        for (int page = 0; page < 2; page++)
        {
            int start = page * PAGE, head = page == 0 ? FILE_HEAD : start;
            int rows = BinaryPrimitives.ReadUInt16BigEndian(m_file.AsSpan(head + 3)), first = BinaryPrimitives.ReadUInt16BigEndian(m_file.AsSpan(head + 5));
            for (int at = start; at < start + PAGE; at++)
            {
                if (at < head + PAGE_HEAD + 2 * rows || at >= start + first)
                    yield return at;
            }
        }
    }

    private static AccountStore Open(string folder) => new(FileIn(folder), CopyIn(folder));

    private static string FileIn(string folder) => Path.Combine(folder, "server", "accounts.db");

    private static string CopyIn(string folder) => Path.Combine(folder, "copies", "accounts.db");
}
