/*
 * Checks the block cipher alone against a known result, then the text cipher that turns a text and
 * a pass phrase into Base64 and back. Enciphering the same text twice gives different results, so
 * it is checked by length and by the way back. Input that can't be right must end in an exception,
 * not in a wrong text.
 */
using System.Security.Cryptography;

namespace Engine.Tests;

public sealed class StringCipherTests
{
    /// <summary>Other programs make the same of it.</summary>
    [Fact]
    public void A_block_becomes_what_others_make_of_it_and_comes_back()
    {
        var cipher = new WideBlockCipher(Convert.FromHexString("2B7E151628AED2A6ABF7158809CF4F3C762E7160F38B4DA56A784D9045190CFE"));
        const string PLAIN = "3243F6A8885A308D313198A2E03707344A4093822299F31D0082EFA98EC4E6C8";
        byte[] block = Convert.FromHexString(PLAIN);
        // Encrypt and Decrypt work in place: the one array holds the enciphered block for the
        // first check and the plain one again for the second.
        cipher.Encrypt(block);
        Assert.Equal("A49406115DFB30A40418AAFA4869B7C6A886FF31602A7DD19C889DC64F7E4E7A", Convert.ToHexString(block));
        cipher.Decrypt(block);
        Assert.Equal(PLAIN, Convert.ToHexString(block));
    }

    [Fact]
    public void A_text_that_another_program_has_enciphered_can_be_read()
        => Assert.Equal("An elk, a moth and an owl – all are here", StringCipher.Decrypt(
            "AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8gISIjJCUmJygpKissLS4vMDEyMzQ1Njc4OTo7PD0+Py5I1/lvbcHXmlgsa4NUFCd9bKV7IZRXXJuLwkBNHgXysmnL7ceeYS0JenwLS5icJSEvcm1n8rTZiFWH9pG2PTE=", "moth"));

    /// <summary>
    /// Padding takes at least one byte and fills up blocks of 32, beside 64 further bytes: 31
    /// letters give 32 + 64 = 96, while 32 letters need a second block and give 128.
    /// </summary>
    [Theory]
    [InlineData("", 96)]
    [InlineData("1234567890123456789012345678901", 96)]
    [InlineData("12345678901234567890123456789012", 128)]
    [InlineData("пароль é 🦋", 96)]
    public void A_text_comes_back_and_looks_different_each_time(string text, int length)
    {
        string first = StringCipher.Encrypt(text, "owl"), second = StringCipher.Encrypt(text, "owl");
        Assert.NotEqual(first, second);
        Assert.Equal((length, text, text), (Convert.FromBase64String(first).Length, StringCipher.Decrypt(first, "owl"), StringCipher.Decrypt(second, "owl")));
    }

    [Fact]
    public void What_is_damaged_is_refused()
    {
        string whole = StringCipher.Encrypt("moth", "owl");
        Assert.Throws<FormatException>(() => StringCipher.Decrypt("moth!", "owl"));
        // An empty text is valid Base64 for no bytes, so it gets past the decoding that stops
        // "moth!" and fails only as a cipher text.
        Assert.Throws<CryptographicException>(() => StringCipher.Decrypt("", "owl"));
        Assert.Throws<CryptographicException>(() => StringCipher.Decrypt(Convert.ToBase64String(Convert.FromBase64String(whole)[..95]), "owl"));
    }

    /// <summary>One in 256 leaves the padding as if it were right, and a guest who signs in with such a text is given up as unknown.</summary>
    [Fact]
    public void No_wrong_pass_phrase_is_taken_for_the_right_one()
    {
        string text = StringCipher.Encrypt("moth", "owl");
        // At one in 256, about eight of these 2000 phrases leave padding that looks right, so a
        // check of the padding alone would not pass.
        for (int i = 0; i < 2000; i++)
            Assert.Throws<CryptographicException>(() => StringCipher.Decrypt(text, $"elk {i}"));
    }
}
