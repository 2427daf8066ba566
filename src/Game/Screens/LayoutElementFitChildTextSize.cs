using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Screens;

/// <summary>Asks the layout for at least as much room as a text below takes.</summary>
public sealed partial class LayoutElementFitChildTextSize : Component
{
    [Authored] private Text m_text;

    protected override void WhenStarted()
    {
        m_text.SceneObject.GetOrAdd<RectTransformChangeEvent>().OnRectChanged += Fit;
        Fit();
    }

    private void Fit()
    {
        var size = SceneObject.GetOrAdd<LayoutSize>();
        (size.MinWidth, size.MinHeight) = (m_text.PreferredWidth, m_text.PreferredHeight);
    }
}
