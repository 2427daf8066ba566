/*
 * Builds a bundle with one template, copies the template and checks that its components adapt it
 * to the machine: QualityChecker switches objects off, and EventSystemConfiguration sets how far a
 * pointer must move to drag.
 */
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.Startup;

public sealed class SceneSettingsTests
{
    [Fact]
    public void Templates_show_what_suits_the_machine()
    {
        using var content = new TestContent();
        content["archives/things/Lamp.xml"] = """
            <Template>
              <Object is="EventSystemConfiguration" mobileInchDragThreshold="0.5">
                <Object name="small" is="QualityChecker" quality="MobileUI" action="Disable" gameObjects="@moth"/>
                <Object name="large" is="QualityChecker" quality="Normal" action="Disable" gameObjects="@owl"/>
                <Object name="moth"/> <Object name="owl"/>
              </Object>
            </Template>
            """;
        content.Build();
        content.Wait(AssetBundleManager.Initialize()!);
        content.Wait(AssetBundleManager.LoadAssetBundle("things")!);
        // The threshold is static, so it is noted here and put back at the end for other tests.
        float before = Pointers.DragThreshold;
        var lamp = AssetBundleManager.LoadAssetImmediate<SceneObject>("things", "Lamp")!.Copy();
        // The children count from 0, so 2 is moth and 3 is owl. Only the check for MobileUI
        // applied and disabled moth.
        Assert.Equal((false, true), (lamp.Transform[2].SceneObject.Active, lamp.Transform[3].SceneObject.Active));
        // Half an inch at 96 pixels to the inch.
        Assert.Equal(48, Pointers.DragThreshold);
        Pointers.DragThreshold = before;
    }
}
