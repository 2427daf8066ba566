using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>The signs of what cards can do.</summary>
public sealed partial class CardCapacitiesPictos : DataAsset
{
    [Authored] private Dictionary<CardCapacity, SpritePath> m_capacitiesSprites = [];

    /// <summary>Null for a capacity without a sign.</summary>
    public Sprite? Get(CardCapacity capacity) => m_capacitiesSprites.GetValueOrDefault(capacity)?.LoadImmediate(AssetBundleUtility.PrefabFactories);
}

/// <summary>What is the matter with a creature on the board, where no capacity says it.</summary>
/// <param name="Title">Its name.</param>
/// <param name="Text">What it does.</param>
/// <param name="Picture">The capacity whose sign it borrows.</param>
public sealed record CreatureNote(string Title, string Text, CardCapacity Picture);

/// <summary>A row of the column that explains a card. On the card's left the column is mirrored, so the row turns its content back.</summary>
public sealed partial class CardCapacityUI : Component
{
    [Authored] private Text? m_title;
    [Authored] private Text? m_text;
    [Authored] private Image? m_picto;
    [Authored] private RectTransform? m_linkedCardDummySide;
    [Authored] private RectTransform? m_linkedCardDummyInside;
    [Authored] private Column? m_verticalLayout;
    [Authored] private CardCapacitiesPictos? m_pictosDictionnary;

    private CardView? m_cardViewLinked;

    /// <summary>Where a linked card lies.</summary>
    public enum CardMode { Side = 0, Inside = 1 }

    [Authored] public CanvasGroup CanvasGroup { get; private set; }

    public void SetCardCreator(string name, HorizontalAlignement alignement)
        => Fill(GameSingleton.GetText("TOOLTIP_CARD_CREATOR", name), null, null, null, alignement);

    public void SetInfo(CardCapacity capacity, HorizontalAlignement alignement) => Fill(
        GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_CAPACITY_NAME}{capacity}"), GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_CAPACITY_DESC}{capacity}"),
        m_pictosDictionnary == null ? null : m_pictosDictionnary.Get(capacity), null, alignement);

    /// <summary>A creature on the board has lost all its movement.</summary>
    public void SetHeld(HorizontalAlignement alignement) => Fill(GameSingleton.GetText("TOOLTIP_HELD"), GameSingleton.GetText("TOOLTIP_HELD_DESC"),
        m_pictosDictionnary == null ? null : m_pictosDictionnary.Get(CardCapacity.PM), null, alignement);

    public void SetNote(CreatureNote note, HorizontalAlignement alignement)
        => Fill(note.Title, note.Text, m_pictosDictionnary == null ? null : m_pictosDictionnary.Get(note.Picture), null, alignement);

    /// <summary>What a creature on the board does when its moment comes, in the words of its card.</summary>
    /// <param name="moment">Null for a moment that has no name.</param>
    /// <param name="words">What happens then.</param>
    /// <param name="alignement">On which side of the card.</param>
    public void SetSign(CardCapacity? moment, string words, HorizontalAlignement alignement) => Fill(
        GameSingleton.GetText(moment == null ? "CAPACITY_SIGN" : $"{LanguageConstants.PREFIX_ENUM_CAPACITY_NAME}{moment}"), words,
        m_pictosDictionnary == null ? null : m_pictosDictionnary.Get(moment ?? CardCapacity.Appearance), null, alignement);

    public void SetInfo(LinkedCardCapacity link, CardView cardView, HorizontalAlignement alignement, CardMode mode)
    {
        var place = mode == CardMode.Side ? m_linkedCardDummySide : m_linkedCardDummyInside;
        m_cardViewLinked = cardView;
        string key = link switch
        {
            LinkedCardCapacity.Summon => "TOOLTIP_CARD_SUMMON_EFFECT",
            LinkedCardCapacity.Draw => "TOOLTIP_CARD_DRAW_EFFECT",
            LinkedCardCapacity.Transform => "TOOLTIP_CARD_TRANSFORM_EFFECT",
            _ => "TOOLTIP_CARD_SEED_RESERVE_EFFECT",
        };
        Fill(GameSingleton.GetText(key), GameSingleton.GetText($"{key}_DESC"), null, place, alignement);
        if (place == null)
            return;
        cardView.Transform.SetParent(place, keepWorld: false);
        ((RectTransform)cardView.Transform).AnchoredPosition = Vector2.Zero;
        cardView.Transform.LocalScale = new(alignement == HorizontalAlignement.RIGHT ? 1 : -1, 1, 1);
    }

    public void ReleaseCardViewLinked() => m_cardViewLinked = null;

    private void Fill(string title, string? text, Sprite? picture, RectTransform? cardPlace, HorizontalAlignement alignement)
    {
        Write(m_title, title);
        Write(m_text, text);
        if (m_picto != null)
        {
            m_picto.Sprite = picture;
            m_picto.Transform.Parent!.SceneObject.Active = picture != null; // with the round that it lies on
        }
        foreach (var place in new[] { m_linkedCardDummySide, m_linkedCardDummyInside })
        {
            if (place != null)
                place.SceneObject.Active = place == cardPlace;
        }
        var side = new Vector3(alignement == HorizontalAlignement.RIGHT ? 1 : -1, 1, 1);
        foreach (Component? part in new Component?[] { m_title, m_text, m_picto, m_cardViewLinked })
        {
            if (part != null)
                part.Transform.LocalScale = side;
        }
        if (m_verticalLayout != null)
            m_verticalLayout.ChildAlign = alignement == HorizontalAlignement.RIGHT ? Align.UpperLeft : Align.UpperRight;
    }

    private static void Write(Text? text, string? value)
    {
        if (text == null)
            return;
        text.SceneObject.Active = value != null;
        text.Value = value ?? "";
    }
}
