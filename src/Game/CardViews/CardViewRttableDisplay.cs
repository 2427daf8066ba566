using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.CardViews;

/// <summary>The face of a card: all that can be drawn once into a texture.</summary>
public sealed partial class CardViewRttableDisplay : Component
{
    // Of a digit, in the units of its picture, and the part of a mark that a number may fill.
    private const float FIGURE_WIDTH = 50, FIGURE_SHARE = 0.95f;

    // Below the cost, attack and life are the lesser numbers.
    private const float SMALL_MARK = 0.94f;

    [Authored] private Image? m_shadow;
    [Authored] private Graphic? m_background;
    [Authored] private Graphic? m_illustration;
    [Authored] private Image? m_rarityGem;
    [Authored] private Image? m_propertyIcon;
    [Authored] private CardCounterProgression? m_progessionCompletion;
    [Authored] private Text? m_description;
    [Authored] private Text? m_family;
    [Authored] private Text? m_name;
    [Authored] private UISpriteTextRenderer? m_actionPoint;
    [Authored] private UISpriteTextRenderer? m_movementPoint;
    [Authored] private UISpriteTextRenderer? m_healthPoint;
    [Authored] private UISpriteTextRenderer? m_attackPoint;
    [Authored] private SceneObject? m_silenced;

    /// <summary>In place of texts that nobody could read.</summary>
    [Authored] private SceneObject? m_smallMark;

    /// <summary>The name of a card that is half covered by the next one, on a plate of its own.</summary>
    [Authored] private Text? m_narrowName;
    [Authored] private SceneObject? m_narrowPlate;
    [Authored] private RectTransform? m_narrowRoom;

    /// <summary>Where a small card has its attack and its life: of a card in the hand only the upper left part is sure to be seen.</summary>
    [Authored] private System.Numerics.Vector2 m_smallAttackAt, m_smallLifeAt;

    /// <summary>In place of a picture that is missing.</summary>
    [Authored] private Sprite? m_noIllustration;

    /// <summary>How far the name gives way to a gem.</summary>
    [Authored] private float m_gemRoom;

    private Rect m_illustrationRect = new(0, 0, 1, 1);
    private bool m_hasRoom, m_isShort;
    private System.Numerics.Vector2? m_attackAt, m_lifeAt;

    public Image? Shadow => m_shadow;
    public Graphic? Background => m_background;
    public Graphic? Illustration => m_illustration;
    public Image? RarityGem => m_rarityGem;
    public Image? PropertyIcon => m_propertyIcon;
    public Text? Description => m_description;
    public Text? Family => m_family;
    public Text? NameText => m_name;
    public UISpriteTextRenderer? ActionPoint => m_actionPoint;
    public UISpriteTextRenderer? MovementPoint => m_movementPoint;
    public UISpriteTextRenderer? HealthPoint => m_healthPoint;
    public UISpriteTextRenderer? AttackPoint => m_attackPoint;

    /// <summary>The pictures of a card; its numbers and texts are set one by one.</summary>
    public void SetCardInstance(TradingCardAsset? tradingCard)
    {
        if (tradingCard == null)
            return;
        CardView.SetSprites(tradingCard, this);
        if (m_progessionCompletion != null)
            m_progessionCompletion.SceneObject.Active = true;
    }

    public void SetCardRarity(CardRarity rarity, God god, bool foil)
    {
        if (m_rarityGem == null)
            return;
        var gem = ZepMain.DeckConfiguration is var looks && looks != null ? looks.GetCardRarityGemSprite(god, rarity, foil) : null;
        m_rarityGem.Sprite = gem;
        m_rarityGem.SceneObject.Active = gem != null;
        if (m_name == null || m_hasRoom == (gem == null))
            return;
        m_hasRoom = gem == null;
        m_name.Rectangle.AnchoredPosition += new System.Numerics.Vector2(m_hasRoom ? m_gemRoom : -m_gemRoom, 0);
    }

    public void SetName(string name)
    {
        Write(m_name, name);
        Write(m_narrowName, name);
    }

    /// <summary>Shows the sign of the card's kind instead of its text.</summary>
    /// <param name="small">Otherwise it can be read.</param>
    /// <param name="seen">How much of a small card can be seen, from its left. The name keeps to that.</param>
    public void SetSmall(bool small, float seen)
    {
        if (m_narrowPlate != null && m_narrowRoom != null && m_name != null)
        {
            bool isNarrow = small && seen < ((RectTransform)Transform).Rect.Width;
            m_narrowPlate.Active = isNarrow;
            m_name.Enabled = !isNarrow;
            if (isNarrow)
            {
                m_narrowRoom.SizeDelta = m_narrowRoom.SizeDelta with { X = seen };
                Write(m_narrowName, Shorten(m_name.Value));
            }
        }
        if (m_smallMark == null)
            return;
        m_smallMark.Active = small;
        PlaceMark(m_attackPoint, ref m_attackAt, small ? m_smallAttackAt : null);
        PlaceMark(m_healthPoint, ref m_lifeAt, small ? m_smallLifeAt : null);
        foreach (var text in new[] { m_description, m_family })
        {
            if (text != null)
                text.Enabled = !small;
        }
    }

    /// <summary>Cuts a word that wouldn't fit in letters that can be read.</summary>
    private string Shorten(string name)
    {
        if (m_narrowName == null || m_narrowName.Font == null)
            return name;
        var smallest = m_narrowName.Style with { BestFit = false, FontSize = m_narrowName.MinSize, Wrap = false };
        float room = m_narrowName.Rectangle.Rect.Width;
        foreach (string word in name.Split(' '))
        {
            if (Fits(word))
                continue;
            int letters = word.Length - 1;
            while (letters > 1 && !Fits(word[..letters] + "…"))
                letters--;
            return name[..(name.IndexOf(word, StringComparison.Ordinal) + letters)] + "…";
        }
        return name;

        bool Fits(string word) => TextLayout.Measure(word, smallest, default).X <= room;
    }

    /// <summary>Leaves out a part of the illustration.</summary>
    public void SetShort(bool value)
    {
        if (value == m_isShort)
            return;
        m_isShort = value;
        foreach (var picture in new[] { m_background, m_illustration })
        {
            if (picture != null && picture.Get<CardFold>().Is(out CardFold? fold))
                fold.IsFolded = value;
        }
        foreach (var sign in new[] { m_actionPoint == null ? null : m_actionPoint.Transform.Parent, m_propertyIcon == null ? null : m_propertyIcon.Transform })
        {
            if (sign != null)
                sign.LocalPosition -= new System.Numerics.Vector3(0, value ? CardFold.HEIGHT : -CardFold.HEIGHT, 0);
        }
    }

    public void SetDescription(string? text) => Write(m_description, text);

    /// <summary>Of a card that stands for others nobody knows the cost until it is paid.</summary>
    public void SetActionPoints(int value, CardCharac printed)
    {
        bool isSecret = printed.CostAP < 0;
        Write(m_actionPoint, value, isSecret ? value : printed.CostAP, lessIsBetter: true);
        if (isSecret && value <= 0 && m_actionPoint != null)
            m_actionPoint.Text = "?";
    }

    public void SetAttackPoints(int value, CardCharac printed) => Write(m_attackPoint, value, printed.Attack);
    public void SetLifePoints(int value, CardCharac printed) => Write(m_healthPoint, value, printed.Life);

    public void SetMovementPoints(int value, CardCharac printed, bool hasMovement)
    {
        if (hasMovement)
        {
            Write(m_movementPoint, value, printed.MovementPoint);
            return;
        }
        Write(m_movementPoint, 0, 0);
        if (m_movementPoint != null)
            m_movementPoint.Text = "-";
    }

    /// <param name="counter">Null hides it.</param>
    /// <param name="parent">Where its effects play.</param>
    public void SetCounter(CardCounter? counter, Transform parent)
    {
        if (m_progessionCompletion == null)
            return;
        m_progessionCompletion.SceneObject.Active = counter != null;
        if (counter != null)
            m_progessionCompletion.SetInfo(counter, parent);
    }

    public void SetFamilies(IReadOnlyList<SummonFamily> families)
        => Write(m_family, string.Join(" / ", families.Where(Enum.IsDefined).Select(static f => GameSingleton.GetText($"FAMILY_{f}"))));

    public void SetSilenced(bool silenced)
    {
        if (m_silenced != null)
            m_silenced.Active = silenced;
    }

    public void SetPropertyIcon(IReadOnlyList<CardCapacity> capacities)
    {
        if (m_propertyIcon != null)
            m_propertyIcon.Enabled = capacities.Contains(CardCapacity.Drevrager);
    }

    public void SetIllustrationSprite(Sprite? picture) => SetSpriteOnGraphic(m_illustration, picture == null ? m_noIllustration : picture, m_illustrationRect);

    public void SetBackgroundFrontSprite(Sprite? picture) => SetSpriteOnGraphic(m_background, picture, new(0, 0, 1, 1));

    /// <summary>Lets go of the pictures, once they are drawn.</summary>
    public void DisposeImagesRef()
    {
        SetSpriteOnGraphic(m_illustration, null, default);
        SetSpriteOnGraphic(m_background, null, default);
        if (m_rarityGem != null)
            m_rarityGem.Sprite = null;
    }

    protected override void WhenCreated()
    {
        if (m_illustration.Is(out RawImage? raw))
            m_illustrationRect = raw.Uv;
        if (m_propertyIcon != null)
            m_propertyIcon.Enabled = false;
    }

    private static void PlaceMark(UISpriteTextRenderer? figure, ref System.Numerics.Vector2? usual, System.Numerics.Vector2? other)
    {
        if (figure == null)
            return;
        var mark = (RectTransform)figure.Transform.Parent!;
        usual ??= mark.AnchoredPosition;
        mark.AnchoredPosition = other ?? usual.Value;
        mark.LocalScale = new(other == null ? 1 : SMALL_MARK);
    }

    private static void SetSpriteOnGraphic(Graphic? graphic, Sprite? picture, Rect otherwise)
    {
        if (graphic.Is(out Image? image))
        {
            image.Sprite = picture;
        }
        else if (graphic.Is(out RawImage? raw))
        {
            raw.Texture = picture == null ? null : picture.Texture;
            if (picture != null)
                raw.Uv = otherwise;
        }
    }

    private static void Write(Text? text, string? value)
    {
        if (text != null)
            text.Value = value ?? "";
    }

    private static void Write(UISpriteTextRenderer? figure, int value, int printed, bool lessIsBetter = false)
    {
        if (figure == null)
            return;
        figure.Text = value.ToString(CultureInfo.InstalledUICulture);
        Fit(figure);
        figure.Colour = CaracModif.GetStatusColor(value, printed, lessIsBetter);
    }

    /// <summary>Long numbers are drawn smaller, since their marks are no larger.</summary>
    private static void Fit(UISpriteTextRenderer figure)
    {
        var mark = figure.Transform.Parent!;
        float room = ((RectTransform)mark).Rect.Width * FIGURE_SHARE, height = figure.Transform.LocalScale.Y;
        float width = figure.Text.Length * FIGURE_WIDTH * height;
        figure.Transform.LocalScale = new(height * Math.Min(1, room / width), height, 1);
    }
}
