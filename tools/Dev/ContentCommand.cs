/*
 * Builds content/ into artifacts/content and returns 1 on failure; other commands run it with no
 * arguments before they need the content, which keeps earlier output.
 */
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

internal sealed class ContentCommand : ICommand
{
    public string Name => "content";
    public string Summary => "builds what changed of content/; with 'clean' all of it";

    public int Run(string[] arguments)
    {
        string output = Path.Combine("artifacts", "content");
        if (arguments is ["clean"] && Directory.Exists(output))
            Directory.Delete(output, recursive: true);
        return new ContentBuild("content", output, Console.Out) { Begins = () => WarmUp.For(Name) }.Run() ? 0 : 1;
    }
}
