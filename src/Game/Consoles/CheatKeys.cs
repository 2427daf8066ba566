/*
 * Plays a configured card on the spot under the mouse when the pointer is pressed while a
 * shortcut's key is held. EachFrame hands each held shortcut to ExecuteCard, which finds the card
 * and the target, and Play sends the request to the server without touching the board here.
 * DrawGui lists the same shortcuts.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Consoles;

/// <summary>Plays a card where the player presses while he holds its key.</summary>
public sealed partial class CheatKeys : SuperUserWindow
{
    // In canvas units.
    private const float WIDTH = 900, LINE = 36, HEAD = 64;

    [Authored] private List<Shortcut> m_shortcuts = [];

    private bool m_activated = true;

    /// <summary>A key with the card that it plays.</summary>
    public sealed partial class Shortcut
    {
        [Authored] public Key Key { get; private set; }

        /// <summary>The printing's number; 0 is what was last picked in the card dropper.</summary>
        [Authored] public uint Card { get; private set; }

        /// <summary>
        /// Looked up anew at each call, so a shortcut with 0 follows the present pick. Null shows
        /// as an empty name in DrawGui and plays nothing in ExecuteCard.
        /// </summary>
        public TradingCardAsset? FindCard() => Card == 0 ? CardDropper.Picked : GameSingleton.Instance.GetTradingCard(Card);
    }

    /// <summary>Where its panel begins.</summary>
    [Authored] public System.Numerics.Vector2 Position { get; set; } = new(20, 100);

    public override bool Activated
    {
        get => m_activated;
        set => SceneObject.Active = m_activated = value;
    }

    protected override void WhenCreated() => Activated = false;

    protected override void EachFrame()
    {
        // The pattern also fails while there is no fight at all.
        if (ZepMain.FightInfo is not { IsMyTurn: true } || !InputUtility.GetPointerDown)
            return;
        foreach (var shortcut in m_shortcuts)
        {
            // The loop goes on after a match, so two held keys send two cards for one press.
            if (Keys.Held(shortcut.Key))
                ExecuteCard(shortcut);
        }
    }

    protected override void DrawGui()
    {
        var box = new Rect(Position.X, Position.Y, WIDTH, LINE * m_shortcuts.Count + HEAD);
        Gui.Panel(box);
        var line = new Rect(box.X + 20, box.Y + 6, box.Width - 40, LINE);
        Gui.Label(line, "Cheating keys: (usage=> key pressed + left mouse clic)", Gui.Skin.Accent);
        // The loop moves down by LINE before it draws: the first row stands 6 + 16 + 36 = 58 below
        // the panel's top, and the last one ends 6 above its lower edge.
        line = line with { Y = line.Y + HEAD - LINE - 12 };
        foreach (var shortcut in m_shortcuts)
        {
            var card = shortcut.FindCard();
            Gui.Label(line = line with { Y = line.Y + LINE }, $"{shortcut.Key} => {(card == null ? "" : card.Name)}", Gui.Skin.Text);
        }
    }

    private static void ExecuteCard(Shortcut shortcut)
    {
        var card = shortcut.FindCard();
        if (card != null && ZepMain.Playground != null && ZepMain.Playground.Board.CurrentMouseTarget is CardTargetLocationPlayable { IsPlayable: true } location)
            Play(card, ZepMain.CardTargetValidator.TranslateCardTargetForCard(location, card.CardData!)!);
    }

    private static void Play(TradingCardAsset card, CardTargetLocationPlayable location)
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new CheatingPlayCardCmd { TradingCardId = card.Id.Value, Location = location.ToProto() }, ZepServerConnection.GAME_SERVICE_ID);
    }
}
