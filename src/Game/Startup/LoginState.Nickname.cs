using Corvane.ZEP.Accounts;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Startup;

public sealed partial class LoginState
{
    private const int SHORTEST_NICKNAME = 3, LONGEST_NICKNAME = 26;

    internal static bool IsNicknameLong(string nickname) => nickname.Length is >= SHORTEST_NICKNAME and <= LONGEST_NICKNAME;

    private void OnNicknameRequest()
    {
        m_waiting.Stop();
        if (IsShown(m_nicknameUI))
        {
            m_nicknameUI!.AskAgain(); // the server may refuse a name so, without another word
            return;
        }
        m_nicknameUI = UICreator.Instance.CreateUI<NicknameUI>(UIMenu.NicknameUI, duplicated: false, CanvasLevel.Standard);
        if (m_nicknameUI == null)
            return;
        m_nicknameUI.OnNicknameChanged += () => m_nicknameUI!.SetButtonInteractable(IsNicknameLong(m_nicknameUI.Nickname));
        m_nicknameUI.OnNicknameSelected += SendNickname;
        m_nicknameUI.OnOtherAccount += UseOtherAccount;
        // Who comes back with a letter too many would think that his cards are gone.
        if (!PlayerPreferences.UseGuest)
            m_nicknameUI.OnOpenComplete += () => m_nicknameUI!.Text = GameSingleton.GetText(i18nBootKey.NICKNAME_FIRST_TIME);
        OpenOnce(m_nicknameUI);
    }

    private void UseOtherAccount()
    {
        m_waiting.Stop();
        CloseNicknameUI();
        PlayerPreferences.AutoLogin = false;
        m_frame!.Abandon();
        ZepMain.Connection!.ManualDisconnect();
    }

    private void SendNickname()
    {
        m_nicknameUI!.SetButtonInteractable(false);
        m_nicknameUI.SetInputInteractable(false);
        Await(GiveUpLink);
        // An accent may have been typed as a letter of its own.
        m_frame!.SetNickname(m_nicknameUI.Nickname.Normalize(), PlayerPreferences.LastLangCode.ToLowerInvariant());
    }

    private void OnNicknameResult(bool success, IReadOnlyList<string> suggests, string? key, string? text)
    {
        if (success)
        {
            CloseNicknameUI();
            return;
        }
        m_waiting.Stop();
        if (m_nicknameUI == null)
            return;
        // A guest who is no longer known here would think that his name is lost to him.
        bool isHisOwn = GameSingleton.CurrentServerInfo?.Home?.FindForgetful(m_nicknameUI.Nickname) != null;
        m_nicknameUI.Refuse(suggests, isHisOwn ? $"{text} {GameSingleton.GetText(i18nBootKey.NICKNAME_YOURS)}" : text);
        m_nicknameUI.AskAgain();
    }

    private void CloseNicknameUI()
    {
        if (m_nicknameUI != null)
            m_nicknameUI.Close();
        m_nicknameUI = null;
    }
}
