using System.Security.Cryptography;
using System.Text;
using System.Text.Unicode;

namespace Engine;

/// <summary>Makes a text unreadable without its pass phrase. The same text looks different each time.</summary>
internal static class StringCipher
{
    private const int SIZE = 32, ITERATIONS = 1000;

    /// <summary>Answers Base64: what the key was derived with, what the first block was mixed with, and the text.</summary>
    public static string Encrypt(string plainText, string passPhrase)
    {
        byte[] text = Encoding.UTF8.GetBytes(plainText);
        int padding = SIZE - text.Length % SIZE;
        byte[] kept = new byte[2 * SIZE + text.Length + padding];
        RandomNumberGenerator.Fill(kept.AsSpan(0, 2 * SIZE));
        text.CopyTo(kept, 2 * SIZE);
        kept.AsSpan(kept.Length - padding).Fill((byte)padding);
        var cipher = new WideBlockCipher(KeyOf(passPhrase, kept));
        for (int at = 2 * SIZE; at < kept.Length; at += SIZE)
        {
            Mix(kept.AsSpan(at, SIZE), kept.AsSpan(at - SIZE, SIZE));
            cipher.Encrypt(kept.AsSpan(at, SIZE));
        }
        return Convert.ToBase64String(kept);
    }

    /// <exception cref="FormatException">It is no such text.</exception>
    /// <exception cref="CryptographicException">It is damaged, or has another pass phrase.</exception>
    public static string Decrypt(string cipherText, string passPhrase)
    {
        byte[] kept = Convert.FromBase64String(cipherText);
        if (kept.Length < 3 * SIZE || kept.Length % SIZE != 0)
            throw new CryptographicException("The text has been cut.");
        var cipher = new WideBlockCipher(KeyOf(passPhrase, kept));
        for (int at = kept.Length - SIZE; at >= 2 * SIZE; at -= SIZE)
        {
            cipher.Decrypt(kept.AsSpan(at, SIZE));
            Mix(kept.AsSpan(at, SIZE), kept.AsSpan(at - SIZE, SIZE));
        }
        int padding = kept[^1];
        // With a wrong pass phrase the padding is right now and then, but what stands before it is no text.
        if (padding is < 1 or > SIZE || kept.AsSpan(kept.Length - padding).ContainsAnyExcept((byte)padding) || !Utf8.IsValid(kept.AsSpan((2 * SIZE)..^padding)))
            throw new CryptographicException("The text is damaged, or has another pass phrase.");
        return Encoding.UTF8.GetString(kept.AsSpan((2 * SIZE)..^padding));
    }

    private static byte[] KeyOf(string passPhrase, byte[] kept) => Rfc2898DeriveBytes.Pbkdf2(passPhrase, kept.AsSpan(0, SIZE), ITERATIONS, HashAlgorithmName.SHA1, SIZE);

    private static void Mix(Span<byte> block, ReadOnlySpan<byte> with)
    {
        for (int i = 0; i < SIZE; i++)
            block[i] ^= with[i];
    }
}

/// <summary>Rijndael with blocks and keys of 32 bytes. .NET only has it with blocks of 16.</summary>
internal sealed class WideBlockCipher
{
    private const int SIZE = 32, ROUNDS = 14;

    // How far each row of a block is turned.
    private static readonly int[] s_turns = [0, 1, 3, 4];

    private static readonly byte[] s_box = MakeBox(), s_inverseBox = Invert(s_box);

    /// <summary>One after another, as long as a block each.</summary>
    private readonly byte[] m_roundKeys = new byte[SIZE * (ROUNDS + 1)];

    public WideBlockCipher(ReadOnlySpan<byte> key)
    {
        key.CopyTo(m_roundKeys);
        Span<byte> word = stackalloc byte[4];
        byte constant = 1;
        for (int at = SIZE; at < m_roundKeys.Length; at += 4)
        {
            m_roundKeys.AsSpan(at - 4, 4).CopyTo(word);
            if (at % SIZE == 0)
            {
                (word[0], word[1], word[2], word[3]) = ((byte)(s_box[word[1]] ^ constant), s_box[word[2]], s_box[word[3]], s_box[word[0]]);
                constant = Double(constant);
            }
            else if (at % SIZE == SIZE / 2)
                Replace(word, s_box);
            for (int i = 0; i < 4; i++)
                m_roundKeys[at + i] = (byte)(m_roundKeys[at + i - SIZE] ^ word[i]);
        }
    }

    public void Encrypt(Span<byte> block)
    {
        AddKey(block, 0);
        for (int round = 1; round <= ROUNDS; round++)
        {
            Replace(block, s_box);
            Turn(block, forward: true);
            if (round < ROUNDS)
                MixColumns(block);
            AddKey(block, round);
        }
    }

    public void Decrypt(Span<byte> block)
    {
        for (int round = ROUNDS; round > 0; round--)
        {
            AddKey(block, round);
            if (round < ROUNDS)
                UnmixColumns(block);
            Turn(block, forward: false);
            Replace(block, s_inverseBox);
        }
        AddKey(block, 0);
    }

    private static byte Double(byte value) => (byte)(value << 1 ^ (value >= 0x80 ? 0x1B : 0));

    /// <summary>Goes through all numbers by tripling one and dividing the other by three, so that they stay each other's inverse.</summary>
    private static byte[] MakeBox()
    {
        byte[] box = new byte[256];
        byte number = 1, inverse = 1;
        do
        {
            number ^= Double(number);
            inverse ^= (byte)(inverse << 1);
            inverse ^= (byte)(inverse << 2);
            inverse ^= (byte)(inverse << 4);
            if (inverse >= 0x80)
                inverse ^= 9;
            box[number] = (byte)(0x63 ^ inverse ^ byte.RotateLeft(inverse, 1) ^ byte.RotateLeft(inverse, 2) ^ byte.RotateLeft(inverse, 3) ^ byte.RotateLeft(inverse, 4));
        }
        while (number != 1);
        box[0] = 0x63;
        return box;
    }

    private static byte[] Invert(byte[] box)
    {
        byte[] inverse = new byte[256];
        for (int i = 0; i < box.Length; i++)
            inverse[box[i]] = (byte)i;
        return inverse;
    }

    private static void Replace(Span<byte> bytes, byte[] box)
    {
        foreach (ref byte b in bytes)
            b = box[b];
    }

    private static void Turn(Span<byte> block, bool forward)
    {
        Span<byte> before = stackalloc byte[SIZE];
        block.CopyTo(before);
        for (int i = 0; i < SIZE; i++)
        {
            int turned = (i + 4 * s_turns[i % 4]) % SIZE;
            if (forward)
                block[i] = before[turned];
            else
                block[turned] = before[i];
        }
    }

    private static void MixColumns(Span<byte> block)
    {
        for (int at = 0; at < SIZE; at += 4)
        {
            var (a, b, c, d) = (block[at], block[at + 1], block[at + 2], block[at + 3]);
            int all = a ^ b ^ c ^ d;
            block[at] ^= (byte)(all ^ Double((byte)(a ^ b)));
            block[at + 1] ^= (byte)(all ^ Double((byte)(b ^ c)));
            block[at + 2] ^= (byte)(all ^ Double((byte)(c ^ d)));
            block[at + 3] ^= (byte)(all ^ Double((byte)(d ^ a)));
        }
    }

    /// <summary>Mixed four times a column is what it was; this is three of them in one.</summary>
    private static void UnmixColumns(Span<byte> block)
    {
        for (int at = 0; at < SIZE; at += 4)
        {
            byte even = Double(Double((byte)(block[at] ^ block[at + 2]))), odd = Double(Double((byte)(block[at + 1] ^ block[at + 3])));
            block[at] ^= even;
            block[at + 2] ^= even;
            block[at + 1] ^= odd;
            block[at + 3] ^= odd;
        }
        MixColumns(block);
    }

    private void AddKey(Span<byte> block, int round)
    {
        for (int i = 0; i < SIZE; i++)
            block[i] ^= m_roundKeys[round * SIZE + i];
    }
}
