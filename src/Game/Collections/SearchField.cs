namespace Corvane.ZEP.Collections;

/// <summary>A line for what is looked for. It tells of every letter, and once more when the player has done.</summary>
public sealed partial class SearchField : Component
{
    [Authored] private Button? m_resetButton;
    [Authored] private TextField? m_inputField;

    private string m_lastInputFieldValue = "";

    /// <summary>While the player types.</summary>
    public event Action<string>? OnTyped;

    /// <summary>Another text than the last one told here is there to stay.</summary>
    public event Action<string>? OnEndEdit;

    [Authored]
    public event Action? ValidateResearchSound;

    public TextField InputField => m_inputField == null ? m_inputField = Get<TextField>()! : m_inputField;

    protected override void WhenStarted()
    {
        m_lastInputFieldValue = InputField.Value;
        InputField.Ended += EndEdit;
        InputField.Changed += text =>
        {
            UpdateResetButton();
            OnTyped?.Invoke(text);
        };
        if (m_resetButton != null)
            m_resetButton.Click += Reset;
        UpdateResetButton();
    }

    private void Reset()
    {
        InputField.Value = "";
        EndEdit("");
        Focus.Selected = InputField.SceneObject;
        InputField.Edit();
    }

    private void EndEdit(string value)
    {
        if (value == m_lastInputFieldValue)
            return;
        m_lastInputFieldValue = value;
        UpdateResetButton();
        OnEndEdit?.Invoke(value);
        if (value.Length > 0)
            ValidateResearchSound?.Invoke();
    }

    private void UpdateResetButton()
    {
        if (m_resetButton != null)
            m_resetButton.SceneObject.Active = InputField.Value.Length > 0;
    }
}
