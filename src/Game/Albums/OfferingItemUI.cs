using com.corvane.zep.data;

namespace Corvane.ZEP.Albums;

/// <summary>An offering as a card: its locked side until the player owns it, then what it is.</summary>
public abstract partial class OfferingItemUI : Component, IPointerClick, IPointerEnter, IPointerExit
{
    [Authored] private SceneObject m_lockedView, m_revealedView;

    /// <summary>The player hasn't seen it yet.</summary>
    [Authored] private SceneObject? m_highlight;
    [Authored] private Text? m_textId, m_name, m_obtention;
    [Authored] private Image m_image;

    /// <summary>Of the words on what comes next.</summary>
    [Authored] private Colour m_nextColour = Colour.White;

    /// <summary>The same picture on the locked side, in the dark.</summary>
    [Authored] private Image? m_shade;

    private Colour? m_usualColour;

    public event Action<OfferingItemUI>? OnClick;
    public event Action<OfferingItemUI>? OnEnter;
    public event Action<OfferingItemUI>? OnExit;

    public Offering Offering { get; private set; } = null!;

    /// <summary>On a page, among others.</summary>
    public bool InCollection { get; private set; }

    public string OfferingName => m_name == null ? "" : m_name.Value;

    public Sprite? OfferingImage => m_image.Sprite;

    protected Image Image => m_image;

    /// <summary>Says how an evolutive card brings it.</summary>
    protected abstract i18nTextKey ObtentionTextKey { get; }

    public virtual void Set(Offering offering, bool inCollection)
    {
        (Offering, InCollection) = (offering, inCollection);
        SceneObject.Name = offering.Asset.Name;
        SetTextId(offering.DisplayedIdentifierText);
        if (m_name != null)
        {
            if (offering.Type.HasNameOnAssets())
                m_name.Value = i18n.DisplayedName(offering.Id);
            m_name.SceneObject.Active = inCollection; // elsewhere it stands below the card
        }
        if (m_obtention != null)
            ShowOrigin(m_obtention);
        SetStatus(offering.Status);
    }

    public void SetStatus(OfferingStatus status)
    {
        // A record that can't be shown costs only its own picture.
        Errors.Catch(GetType().Name, () => ApplyDetails(status));
        m_lockedView.Active = status == OfferingStatus.Locked;
        m_revealedView.Active = status != OfferingStatus.Locked;
        if (status == OfferingStatus.NewlyOwned)
            AddNewMark();
    }

    public void AddNewMark()
    {
        if (m_highlight == null || m_highlight.Active)
            return;
        m_highlight.Transform.LocalScale = Vector3.One;
        m_highlight.Active = true;
    }

    /// <summary>The mark shrinks and is gone.</summary>
    public void RemoveNewMark(float seconds)
    {
        var mark = m_highlight;
        if (mark == null || !mark.Active)
            return;
        Tween.Scale(mark.Transform, Vector3.Zero, seconds, new() { Done = () => mark.Active = false });
    }

    public void PointerClick(PointerEvent e) => OnClick?.Invoke(this);

    public void PointerEnter(PointerEvent e) => OnEnter?.Invoke(this);

    public void PointerExit(PointerEvent e) => OnExit?.Invoke(this);

    /// <summary>Fills the revealed side, whose picture is also a shade on the other one.</summary>
    protected abstract void ApplyDetails(OfferingStatus status);

    protected override void WhenCreated()
    {
        if (m_highlight != null)
            m_highlight.Active = false;
        if (m_shade != null)
            m_shade.Enabled = false;
    }

    protected void SetTextId(string text)
    {
        if (m_textId != null)
            m_textId.Value = text;
    }

    /// <summary>The picture comes when its archive has been read; the item may be gone by then.</summary>
    protected void LoadImage() => OfferingPictures.Load(Offering, picture =>
    {
        if (this != null)
            SetImage(picture);
    });

    protected virtual void SetImage(Sprite? picture)
    {
        m_image.Sprite = picture;
        m_image.Enabled = picture != null; // or it would be a white square
        if (m_shade == null)
            return;
        m_shade.Sprite = picture;
        m_shade.Enabled = picture != null;
    }

    /// <summary>What comes next to the page says how many fights that takes, the rest only at which level.</summary>
    private void ShowOrigin(Text text)
    {
        text.Colour = m_usualColour ??= text.Colour; // another offering may have stood here
        switch (Offering.Origin)
        {
            case OfferingOriginEvolutiveCard card:
                bool isNext = ZepMain.OfferingsManager.GetSheets(Offering.Type).Find(s => s.Offerings.Contains(Offering))?.NextLevel == card.Level;
                int fights = card.CountFightsLeft(ZepMain.PlayerProfile?.GetEvolutiveCard(card.EvolutiveCard.Id)?.Xp ?? 0);
                text.Value = GameSingleton.GetText(!isNext ? ObtentionTextKey.ToString() : IsOwned(card.EvolutiveCard) ? "UI_OFFERING_NEXT" : "UI_OFFERING_CRAFT", i18n.DisplayedName(card.EvolutiveCard.Id), card.Level, fights);
                if (isNext)
                    text.Colour = m_nextColour;
                break;
            case OfferingOriginQuest quest:
                text.Value = i18n.DisplayedDescription(quest.Quest.Id);
                break;
        }
    }

    /// <summary>One that was rolled back learns nothing, also where it lies in a god's own deck.</summary>
    private static bool IsOwned(EvolutiveCardData card) => card.Levels.Exists(static l => ZepMain.PlayerProfile?.GetCardCount(l.RelatedCardId) > 0);
}

/// <summary>Knows the details of its kind of offering.</summary>
public abstract partial class OfferingItemUI<T> : OfferingItemUI where T : OfferingDetailsData
{
    protected T? Details => Offering.Details as T;
}
