using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Startup;

public sealed partial class LoginState
{
    /// <summary>Nobody writes letters at home, and whoever sits there owns the cards anyway: what stands in the form becomes his password.</summary>
    private void ChangePassword(HomeKey home)
    {
        var form = m_loginUI!;
        if (!form.CanConnect)
            return; // he is on his way in
        var (name, password) = (form.Username, form.Password);
        var player = name.Length == 0 ? null : home.FindForgetful(name);
        if (name.Length > 0 && player == null)
            Tell(GameSingleton.GetText(i18nBootKey.LOGIN_NOBODY, name));
        else if (player?.Login == PlayerPreferences.GuestLogin)
        {
            // He has never had a password, and needs none.
            var question = PopupInfoUI.DisplayQuestion(GameSingleton.GetText(i18nBootKey.SELECT_LOGIN_WELCOME, player?.Name), GameSingleton.GetText(i18nBootKey.SELECT_LOGIN_WAITING),
                GameSingleton.GetText(i18nBootKey.SELECT_LOGIN_PLAY), GameSingleton.GetText(i18nBootKey.CANCEL));
            question.About(form).SetOnNoAction(question.Close).SetOnYesAction(() => CloseAnd(question, () =>
            {
                form.OnClose += () => Run(OpenSelectLoginUI());
                form.Close();
            }));
        }
        else if (player is not { } known || password.Length == 0)
            Tell(GameSingleton.GetText(i18nBootKey.LOGIN_NEW_PASSWORD)).SetOnOkAction(form.SelectMissing);
        else
        {
            var question = PopupInfoUI.DisplayWarning(GameSingleton.GetText(i18nBootKey.LOGIN_LOST_PASSWORD),
                GameSingleton.GetText(i18nBootKey.LOGIN_TAKE_PASSWORD, known.Name.Length > 0 ? known.Name : name), "",
                GameSingleton.GetText(i18nBootKey.YES), GameSingleton.GetText(i18nBootKey.NO));
            question.About(form).SetOnNoAction(question.Close).SetOnYesAction(() => CloseAnd(question, () =>
            {
                if (home.TrySetPassword(known.Login, password))
                    ConnectFromUI();
                else
                    Tell(GameSingleton.GetText(i18nBootKey.SERVER_NO_ROOM));
            }));
        }

        PopupInfoUI Tell(string text)
        {
            var alert = PopupInfoUI.DisplayAlert("", text, GameSingleton.GetText(i18nBootKey.OK));
            return alert.About(form).SetOnOkAction(alert.Close);
        }
    }
}
