using Corvane.ZEP.Desktop;
using Engine;

if (args.Length > 0)
{
    Console.WriteLine("Starts the game in a window; there are no options yet.");
    return args[0] == "--help" ? 0 : 2;
}
return MainLoop.Run(new LoopOptions { Title = "ZEP", Begin = TestPicture.Begin }) ? 0 : 1;
