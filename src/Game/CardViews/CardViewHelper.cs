/*
 * Replaces the marks in a card description with numbers, for a card in play and for the printed
 * card data. Both public parsers hand Parse a callback; Parse walks the text, copies what lies
 * between the marks into one shared builder and calls the callback at each mark. The callback
 * looks up the matching effect with Find and appends the number through the Write methods, which
 * colour it through Colour or with the tags directly. Since the builder is shared and emptied at
 * the start of a parse, a callback must not start another one.
 */
using System.Text;
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// Puts the numbers of a card into its description, where it has marks for them: @key@, or @key:1@ for the second effect of that kind.
/// One text at a time.
/// </summary>
public static class CardViewHelper
{
    private const string BONUS = "<color=#008c00ff>", MALUS = "<color=#d90000ff>", DISABLED = "<color=#00000040>", END = "</color>";
    private const string DICE = "dice damage=";

    /// <summary>
    /// Parse and the callback take turns appending here, so the order of the calls is the order of
    /// the text.
    /// </summary>
    private static readonly StringBuilder s_text = new();

    /// <summary>
    /// Appends what stands in place of a mark; if it appends nothing, the mark vanishes from the
    /// text. The index counts from 0.
    /// </summary>
    private delegate void Writer(string key, int index);

    /// <summary>With the numbers as they are now, coloured where they differ from the printed ones.</summary>
    /// <param name="text">The description.</param>
    /// <param name="card">The card that it belongs to.</param>
    /// <param name="fighter">Whose boosts count; null outside a fight.</param>
    /// <param name="withCardInstance">The summon on the board that the card describes, if any.</param>
    public static string ParseCardDescription(string text, ICardInstance? card, ICardPlayer? fighter, WithCardInstance? withCardInstance)
    {
        if (card is not { HasTradingCard: true })
            return text;
        var asset = card.TradingCard.CardDataAsset;
        var onBoard = withCardInstance as ISummonOnBoard;
        // The fighter is asked for a boost only if the text has a mark that could use it.
        int boost = fighter != null && text.Contains('@', StringComparison.Ordinal) ? fighter.GetDamageBoostFor(card) : 0;
        return Parse(text, (key, index) =>
        {
            switch (key)
            {
                case "damage":
                    Damage(Find<DamageData>(asset, index) is { } damage ? ExtractDamageValue(damage) : null);
                    break;
                case "sanguelfootprimarydamage":
                    Damage((Find<DamageData>(asset, index)?.Damage as SanguelFoot)?.PrimaryDamage);
                    break;
                case "sanguelfoototherdamage":
                    Damage((Find<DamageData>(asset, index)?.Damage as SanguelFoot)?.OtherDamage);
                    break;
                case "range":
                    WriteRange(Find<ShooterRangeData>(asset, index), onBoard);
                    break;
                case "resistance":
                    WriteResistance(Find<BoostResistanceData>(asset, index), onBoard);
                    break;
                // Shows the turns left, coloured against the initial value; without a current
                // counter the initial value counts as both and stays uncoloured.
                case "counter_turn" when Find<CreateCardCounterData>(asset, index) is { } counter:
                    Write(i18nKey: "CARD_DYNDESC_COUNTER_TURN", ZepMain.GetCounterValue(card)?.CurrentValue ?? counter.InitialValue, counter.InitialValue);
                    break;
                // Reached when the card has no such counter effect. Find has warned already, and
                // this keeps the key from being reported as unhandled too.
                case "counter_turn":
                    break;
                case var _ when key.StartsWith(DICE, StringComparison.Ordinal):
                    WriteDice(key[DICE.Length..], boost);
                    break;
                default:
                    EngineLog.Warning($"[i18n] Unhandled dynamic key '{key}' for card '{card.TradingCard.Name}'.");
                    break;
            }
        });

        void Damage(int? printed)
        {
            // A malus can't push the number below zero: printed 3 with a boost of -5 shows 0, in
            // the malus colour.
            if (printed is { } value)
                Write("CARD_DYNDESC_DAMAGE", fighter == null ? value : Math.Max(0, value + boost), value);
        }
    }

    /// <summary>A card's description as it is printed.</summary>
    public static string ParseCardDescription(CardDataAsset cardData) => Parse(cardData.DisplayDescription, (key, index) =>
    {
        // A key without a case here, or without its effect, gives null, and its mark is dropped.
        // Value and printed value are the same below, so nothing is coloured.
        int? damage = key switch
        {
            "damage" when Find<DamageData>(cardData, index) is { } found => ExtractDamageValue(found),
            "sanguelfootprimarydamage" => (Find<DamageData>(cardData, index)?.Damage as SanguelFoot)?.PrimaryDamage,
            "sanguelfoototherdamage" => (Find<DamageData>(cardData, index)?.Damage as SanguelFoot)?.OtherDamage,
            _ => null,
        };
        if (damage is { } value)
            Write("CARD_DYNDESC_DAMAGE", value, value);
        else if (key == "counter_turn" && Find<CreateCardCounterData>(cardData, index) is { } counter)
            Write("CARD_DYNDESC_COUNTER_TURN", counter.InitialValue, counter.InitialValue);
    });

    /// <summary>0 for a damage that only the fight can tell.</summary>
    public static int ExtractDamageValue(DamageData data) => data.Damage switch
    {
        ConstIntegerValue value => value.Value,
        NumberOfSummonInTargetRowValue value => value.ValuePerSummon,
        _ => 0,
    };

    private static string Parse(string text, Writer write)
    {
        int open = text.IndexOf('@', StringComparison.Ordinal);
        if (open < 0)
            return text;
        s_text.Clear();
        int done = 0;
        while (open >= 0)
        {
            s_text.Append(text, done, open - done);
            // Set before the search for the closing mark, so that the final append still includes
            // a lone mark and all that follows it.
            done = open;
            int close = text.IndexOf('@', open + 1);
            if (close < 0)
                break; // a lone mark is shown as it is
            string[] parts = text[(open + 1)..close].Split(':');
            // A missing or unreadable number leaves the index at 0, the first effect.
            _ = int.TryParse(parts.ElementAtOrDefault(1), NumberStyles.Integer, CultureInfo.InvariantCulture, out int index);
            write(parts[0], index);
            done = close + 1;
            open = text.IndexOf('@', done);
        }
        return s_text.Append(text, done, text.Length - done).ToString();
    }

    /// <summary>
    /// Dice stay text, and the boost is added behind them: "1d6" becomes "1d6+2" or "1d6-2", where
    /// the minus comes from the number itself.
    /// </summary>
    private static void WriteDice(string dice, int boost)
    {
        if (boost == 0)
            s_text.Append(dice);
        else
            s_text.Append(boost > 0 ? BONUS : MALUS).Append(dice).Append(boost > 0 ? "+" : "").Append(boost).Append(END);
    }

    private static void WriteRange(ShooterRangeData? printed, ISummonOnBoard? onBoard)
    {
        int min = Const(printed?.RangeMin), max = Const(printed?.RangeMax);
        if (onBoard == null)
        {
            if (printed != null)
                s_text.Append(min).Append('-').Append(max);
            return;
        }
        // A summon on the board that has no shooting range now shows the printed numbers dimmed.
        if (onBoard.ShootingRange is not { } range)
        {
            s_text.Append(DISABLED).Append(min).Append(END).Append('-').Append(DISABLED).Append(max).Append(END);
            return;
        }
        // A shorter minimum is the better one, so 1 instead of a printed 2 gets the bonus colour.
        Colour(range.Min.ToString(CultureInfo.CurrentCulture), range.Min, min, lessIsBetter: true);
        s_text.Append('-');
        Colour(range.Max.ToString(CultureInfo.CurrentCulture), range.Max, max);
    }

    private static void WriteResistance(BoostResistanceData? printed, ISummonOnBoard? onBoard)
    {
        // Without a printed resistance the current one is compared with itself and stays
        // uncoloured.
        if (onBoard != null)
            Colour(onBoard.Resistance.ToString(CultureInfo.CurrentCulture), onBoard.Resistance, printed == null ? onBoard.Resistance : Const(printed.Boost));
        else if (printed != null)
            s_text.Append(Const(printed.Boost));
    }

    /// <summary>
    /// Null and values that aren't constant count as 0.
    /// </summary>
    private static int Const(DynamicValue? value) => value is ConstIntegerValue number ? number.Value : 0;

    private static void Write(string i18nKey, int value, int printed) => Colour(GameSingleton.GetText(i18nKey, value), value, printed);

    private static void Colour(string text, int value, int printed, bool lessIsBetter = false)
    {
        // The flag turns the comparison round: 5 against a printed 3 is a bonus, but a malus if
        // less is better.
        if (value == printed)
            s_text.Append(text);
        else
            s_text.Append(printed < value != lessIsBetter ? BONUS : MALUS).Append(text).Append(END);
    }

    /// <summary>
    /// The index counts only effects of type T, in the order of the card's data. One out of range
    /// gives null and a warning, so callers must cope with null.
    /// </summary>
    private static T? Find<T>(CardDataAsset card, int index) where T : EffectData
    {
        var found = card.Data!.Effects.OfType<T>().ElementAtOrDefault(index);
        if (found == null)
            EngineLog.Warning($"[CardViewHelper] Could not find {typeof(T).Name} for card '{card.Name}'.");
        return found;
    }
}
