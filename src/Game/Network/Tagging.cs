/*
 * Carries two separate kinds of reports. A TagEvent is filled by chained WithParam calls and given
 * to the static TaggingManager.SendEvent, which passes it to the taggers that registered with the
 * current manager when they started. Nothing is queued, so an event sent before that is not
 * delivered later. TagHelper uses none of this and writes its messages straight to the game
 * server's connection.
 */
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Network;

/// <summary>What the makers want to hear of.</summary>
public enum Tags
{
    tutorial_end = 0,
    cash_purchase_mobile = 1,
    cash_purchase_mobile_starter_pack = 2,
    cash_purchase_steam = 3,
}

public enum TagEventParam
{
    Price = 0,
    Currency = 1,
    TransactionId = 2,
}

public sealed class TagEvent(Tags tag)
{
    /// <summary>
    /// One store for each value type, and a getter looks only into its own: after WithParam(Price,
    /// 5), GetInt(Price) gives 5 but GetDouble(Price) gives 0 and Get(Price) null.
    /// </summary>
    private readonly Dictionary<TagEventParam, string> m_params = [];
    private readonly Dictionary<TagEventParam, int> m_paramsInt = [];
    private readonly Dictionary<TagEventParam, double> m_paramsDouble = [];

    public Tags Tag { get; } = tag;

    public static TagEvent Of(Tags tag) => new(tag);

    public TagEvent WithParam(TagEventParam key, string value) => With(m_params, key, value);
    public TagEvent WithParam(TagEventParam key, int value) => With(m_paramsInt, key, value);
    public TagEvent WithParam(TagEventParam key, double value) => With(m_paramsDouble, key, value);

    public string? Get(TagEventParam key) => m_params.GetValueOrDefault(key);
    public int GetInt(TagEventParam key) => m_paramsInt.GetValueOrDefault(key);
    public double GetDouble(TagEventParam key) => m_paramsDouble.GetValueOrDefault(key);

    /// <summary>
    /// A second value of the same type for a key replaces the first; returning this same event is
    /// what lets the calls be chained.
    /// </summary>
    private TagEvent With<T>(Dictionary<TagEventParam, T> values, TagEventParam key, T value)
    {
        values[key] = value;
        return this;
    }
}

/// <summary>Hands events on to a service that counts them. It belongs below the <see cref="TaggingManager"/>; none ships with the game.</summary>
public abstract class Tagger : Component
{
    public abstract void SendEvent(TagEvent tagEvent);

    protected virtual void OnStart()
    {
    }

    protected override void WhenStarted()
    {
        // Without a manager above it the tagger stays unregistered, and OnStart is not run either.
        if (!SceneObject.Above<TaggingManager>().Is(out TaggingManager? manager))
            return;
        manager.Register(this);
        OnStart();
    }
}

public sealed partial class TaggingManager : Component
{
    private static TaggingManager? s_instance;

    private readonly List<Tagger> m_taggers = [];

    public static void SendEvent(TagEvent tagEvent)
    {
        if (s_instance == null)
            return;
        // The list is walked directly, so a tagger must not cause another to register while it
        // handles an event.
        foreach (var tagger in s_instance.m_taggers)
            tagger.SendEvent(tagEvent);
    }

    public void Register(Tagger tagger) => m_taggers.Add(tagger);

    protected override void WhenCreated() => s_instance = this;

    protected override void WhenDestroyed()
    {
        // A manager that is destroyed after a newer one was created must leave the newer one in
        // place.
        if (ReferenceEquals(s_instance, this))
            s_instance = null;
    }
}

/// <summary>Tells the game server how new players get on; without a connection nobody hears of it.</summary>
public static class TagHelper
{
    /// <summary>A milestone of a player's first steps.</summary>
    public static void SendFTUStep(int step, int details)
        => Write(new KpiEvent { StepId = (uint)step, StepDetails = (uint)details });

    public static void SendFTUConnection() => Write(new KpiConnectionEvent());

    private static void Write(Google.Protobuf.IMessage message)
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(message, ZepServerConnection.PLAYER_SERVICE_ID);
    }
}
