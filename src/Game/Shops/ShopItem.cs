/*
 * Lets one tile stand for either a shop entry or a web shop article and reports which was chosen.
 * Init fills the tile through the base class and makes its toggle usable only if there is an
 * offer; turning the toggle on raises the event for the kind it holds.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>An offer as one of the tiles among which the player chooses.</summary>
public sealed partial class ShopItem : AbstractShopItem
{
    [Authored] private ToggleAnimated? m_button;

    public event Action<ShopEntry>? OnSelectedShopEntry;
    public event Action<ShopArticle>? OnSelectedArticle;

    public ToggleGroup ToggleGroup
    {
        set
        {
            if (m_button != null)
                m_button.Group = value;
        }
    }

    /// <summary>
    /// Turns the toggle on instead of raising an event itself, so the choice is reported by the
    /// handler set in OnAwake.
    /// </summary>
    public void Select()
    {
        if (m_button != null)
            m_button.IsOn = true;
    }

    public override void Init(ShopEntry? entry, int quantity)
    {
        base.Init(entry, quantity);
        Enable(entry != null);
    }

    public override void Init(ShopArticle? article, int quantity)
    {
        base.Init(article, quantity);
        Enable(article != null);
    }

    public override void Clear()
    {
        base.Clear();
        Enable(false);
    }

    protected override void OnAwake()
    {
        base.OnAwake();
        if (m_button == null)
            return;
        m_button.OnToggleReallyChanged += on =>
        {
            // Turning off is ignored, or the tile that loses the choice would report itself as
            // well.
            if (!on)
                return;
            if (Entry != null)
                OnSelectedShopEntry?.Invoke(Entry);
            else if (Article != null)
                OnSelectedArticle?.Invoke(Article);
        };
    }

    private void Enable(bool enabled)
    {
        if (m_button != null)
            m_button.Interactable = enabled;
    }
}
