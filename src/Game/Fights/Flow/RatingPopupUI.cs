/*
 * Asks on the mobile UI for a rating of the game and remembers the answer in PlayerPreferences.
 * DisplayEnumerator decides whether to ask, creates the popup through UICreator and waits until it
 * closes. Yes and No both store HasVoted and close; Later only closes, so the question can come
 * again. Open registers the shortcuts, and OnClose takes them away again whichever button was
 * used.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Asks a player who has just won to say a good word for the game; once, unless the answer is "later".</summary>
public sealed partial class RatingPopupUI : AnimatedMenu
{
    /// <summary>Whoever has only just come can't say much yet.</summary>
    private const int LEAST_RANK = 8;

    [Authored] private Text m_descriptionText;
    [Authored] private Image m_blackBackground;
    [Authored] private Button m_buttonYes;
    [Authored] private Button m_buttonNo;
    [Authored] private Button m_buttonLater;
    [Authored] private string m_openSoundStandard = "";

    public string Description
    {
        set => m_descriptionText.Value = value;
    }

    public bool BlackBackground
    {
        set => m_blackBackground.SceneObject.Active = value;
    }

    /// <summary>Ends when the player has answered, or at once when there is nothing to ask.</summary>
    public static IEnumerator DisplayEnumerator()
    {
        // A level of 7 stops here and 8 goes on. A missing profile or rank doesn't match the
        // pattern, so it doesn't keep the player from being asked.
        if (!PlayerPreferences.UseMobileUI || PlayerPreferences.HasVoted || ZepMain.PlayerProfile?.PlayerRank is { Level: < LEAST_RANK }
            || !GameSingleton.HasPage(TessarkUrls.DownloadTessarkUrl))
            yield break;
        var popup = UICreator.Instance.CreateRatingPopupUI();
        if (popup == null)
            yield break;
        bool isClosed = false;
        // Attached before Open, so that no closing can be missed. The wait ends with OnClose;
        // UICreator destroys the screen on OnCloseComplete.
        popup.OnClose += () => isClosed = true;
        popup.Open();
        popup.SetDescriptionText(GameSingleton.GetText(i18nTextKey.MOBILE_RATING_DESC));
        while (!isClosed)
            yield return Waitable.EndOfFrame;
    }

    public void SetDescriptionText(string? message)
    {
        // Without a message the text is hidden as a whole, and null is turned into an empty text
        // for the setter.
        m_descriptionText.SceneObject.Active = !string.IsNullOrEmpty(message);
        Description = message ?? "";
    }

    public void PlayOpenSound()
    {
        if (ZepMain.AudioManager != null)
            ZepMain.AudioManager.PlayAsset(m_openSoundStandard, null, oneShot: true);
    }

    public override void Open()
    {
        Focus.Selected = m_buttonYes.SceneObject;
        ShortcutManager.Register(Shortcut.Submit, OnShortcutTriggered);
        ShortcutManager.Register(Shortcut.Cancel, OnShortcutTriggered);
        PlayOpenSound();
        base.Open();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_buttonYes.Click += OnClickOK;
        m_buttonNo.Click += OnClickNo;
        m_buttonLater.Click += Close;
        OnClose += StopListening;
    }

    private void OnClickOK()
    {
        // Stored before the page opens, so the answer is kept even if the player doesn't return to
        // the game.
        RememberAnswer();
        GameSingleton.OpenUrl(TessarkUrls.DownloadTessarkUrl);
        Close();
    }

    private void OnClickNo()
    {
        RememberAnswer();
        Close();
    }

    private static void RememberAnswer()
    {
        PlayerPreferences.HasVoted = true;
        PlayerPreferences.Save();
    }

    private bool OnShortcutTriggered(Shortcut shortcut)
    {
        switch (shortcut)
        {
            case Shortcut.Submit:
                InputUtility.SimulateClickOn(m_buttonYes);
                return true;
            case Shortcut.Cancel:
                // Cancel counts as a lasting No, not as Later. It goes through the button, and so
                // through OnClickNo.
                InputUtility.SimulateClickOn(m_buttonNo);
                return true;
            default:
                return false;
        }
    }

    private void StopListening()
    {
        ShortcutManager.Unregister(Shortcut.Submit, OnShortcutTriggered);
        ShortcutManager.Unregister(Shortcut.Cancel, OnShortcutTriggered);
    }
}
