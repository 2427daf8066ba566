using Corvane.ZEP;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using Engine;
using Game.Tests.Fights;

namespace Game.Tests.Tutorials;

/// <summary>Somebody who has never played: he clicks on whatever wants a click, and puts cards where the lesson says.</summary>
internal sealed class Pupil(GameBench game)
{
    // Frames from one click to the next: he reads.
    private const int READING = 40;

    private readonly FightPointer m_pointer = new(game);
    private int m_pictures;

    public string Record => m_pointer.Record;

    public static TutoUI? Ui => UICreator.Instance.GetUI<TutoUI>(UIMenu.TutoUI);

    public void Look(string name)
    {
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"lesson-{++m_pictures:000}-{name}.png"));
    }

    public void Learn()
    {
        for (int i = 0; i < 3000; i++)
        {
            game.Bench.Frames(READING);
            Thread.Sleep(1);
            if (i % 5 == 0)
                Look("x");
            var button = Scene.All<Button>().Where(static b => b.IsInteractable && b.Name is "clickZone" or "readyButton" or "nextButton" or "blocker" or "continueButton").FirstOrDefault();
            if (button != null)
            {
                m_pointer.Note($"clicks {button.Name}");
                game.Click(button, button.Name == "" ? GameSingleton.Instance.CameraBoard! : GameSingleton.Instance.CameraUI!);
                continue;
            }
        }
    }
}
