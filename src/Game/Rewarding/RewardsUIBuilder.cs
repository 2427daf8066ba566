/*
 * Turns a reward into a list of filled panels. InitAndSetupRewards goes through the kinds of gain
 * in a fixed order, which is also the order of the panels. For each it calls Add, which has Make
 * copy the template from the archive, puts the copy in Rewards and fills it. The routine has to
 * run to its end before Rewards is complete, since some fills are routines of their own.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Rewarding;

/// <summary>The templates of the panels, for screens that lay them out themselves. The reward window's archive must be held.</summary>
public sealed partial class RewardsAssets : DataAsset
{
    /// <summary>
    /// The lambda in InitAndSetupRewards that uses a template decides which component it must bear,
    /// here ZubelRewardUI. When none is found, only that panel is left out.
    /// </summary>
    [Authored] public PrefabPath ZubelReward { get; private set; } = new();
    [Authored] public PrefabPath WheelTokenReward { get; private set; } = new();
    [Authored] public PrefabPath FragmentReward { get; private set; } = new();
    [Authored] public PrefabPath CardReward { get; private set; } = new();
    [Authored] public PrefabPath CardBackReward { get; private set; } = new();
    [Authored] public PrefabPath CustomisationReward { get; private set; } = new();
    [Authored] public PrefabPath BoosterReward { get; private set; } = new();
    [Authored] public PrefabPath GodReward { get; private set; } = new();
    [Authored] public PrefabPath OfferingReward { get; private set; } = new();
}

/// <summary>Makes the panels of a reward for another screen to place: inactive and without a parent.</summary>
public sealed class RewardsUIBuilder
{
    /// <summary>The archive of all panels.</summary>
    public static string RewardBundle { get; } = AssetBundleUtility.GetUIMenuPrefabBundleName(nameof(UIMenu.RewardUI));

    /// <summary>
    /// The same list serves every run, so a caller that wants to keep the panels of one reward must
    /// copy them out before the next.
    /// </summary>
    public List<AbstractRewardUI> Rewards { get; } = [];

    /// <summary>What the client doesn't know has no panel.</summary>
    public IEnumerator InitAndSetupRewards(Reward reward, RewardsAssets assets)
    {
        // Happens at the first step of the routine, not at the call. Earlier panels are only
        // forgotten, not destroyed: they stay with whoever placed them.
        Rewards.Clear();
        var game = GameSingleton.Instance;
        if (reward.Zubels is { } zubels)
            Add(assets.ZubelReward, (ZubelRewardUI p) => p.SetInfo(zubels));
        if (reward.Fragments is { } fragments)
            Add(assets.FragmentReward, (FragmentRewardUI p) => p.SetInfo(fragments));
        if (reward.WheelTokens is { } tokens)
            Add(assets.WheelTokenReward, (WheelTokenRewardUI p) => p.SetInfo(tokens));
        // Equal boosters share a panel with their number: ids 7, 7, 9 give one panel for 7 with a
        // count of 2, and one for 9 with a count of 1.
        foreach (var booster in reward.BoosterUUID.GroupBy(b => b).Where(b => game.GetBooster(b.Key) != null))
            Add(assets.BoosterReward, (BoosterRewardUI p) => p.SetInfo(booster.Key, booster.Count()));
        foreach (uint back in reward.CardBack.Where(b => ZepMain.DeckConfiguration!.GetCardBack(b) != null))
            Add(assets.CardBackReward, (CardBackRewardUI p) => p.SetInfo(back));
        foreach (uint customisation in reward.Customisations.Where(c => ZepMain.CustomisationDictionary!.GetCustomisation(c) != null))
            yield return Add(assets.CustomisationReward, (CustomisationRewardUI p) => p.SetInfo(customisation));
        // The ids come as plain numbers; one that the God enum doesn't define is dropped here,
        // before a panel is made for it.
        foreach (var god in reward.GodUnlocked.Select(g => (God)g).Where(Enum.IsDefined))
            yield return Add(assets.GodReward, (GodUnlockRewardUI p) => p.SetInfo(god));
        foreach (var card in reward.TradingCardIds.GroupBy(c => c).Where(c => game.GetTradingCard(c.Key) != null))
            Add(assets.CardReward, (CardRewardUI p) => p.SetInfo(card.Key, card.Count()));
    }

    /// <summary>An inactive panel; null, with a line in the log, when there is no such template.</summary>
    internal static T? Make<T>(PrefabPath template, Transform? parent) where T : AbstractRewardUI
    {
        var found = template.LoadImmediate<T>(RewardBundle);
        if (found == null)
        {
            EngineLog.Error($"[RewardUI] There is no {typeof(T).Name} named '{template.Asset}'.");
            return null;
        }
        var panel = found.Copy(parent);
        // Switches off the copy, so the loaded template stays as it is.
        panel.SceneObject.Active = false;
        return panel;
    }

    /// <summary>
    /// Taken when the lambda returns a routine. The caller must yield the result, as nothing here
    /// steps it; null, for a missing template, is harmless to yield.
    /// </summary>
    private IEnumerator? Add<T>(PrefabPath template, Func<T, IEnumerator> fill) where T : AbstractRewardUI
    {
        var panel = Make<T>(template, null);
        if (panel == null)
            return null;
        Rewards.Add(panel);
        return fill(panel);
    }

    private void Add<T>(PrefabPath template, Action<T> fill) where T : AbstractRewardUI
    {
        var panel = Make<T>(template, null);
        if (panel == null)
            return;
        Rewards.Add(panel);
        fill(panel);
    }
}
