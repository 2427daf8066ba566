/*
 * Builds the archive for one system in a work folder under artifacts. Run builds the content,
 * publishes the program, copies the content beside it, adds licences and what the system wants for
 * showing the program, and packs the folder as a zip for Windows or a tar.gz for the others. The
 * order matters: the icon must exist before publishing, and the lists of files and licences need
 * what earlier steps have left. A step that reports failure ends the command with 1 before an
 * older archive is touched.
 */
using System.Diagnostics;
using System.Formats.Tar;
using System.IO.Compression;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.Dev;

/// <summary>Makes the archive that a player unpacks and starts, without a .NET of his own.</summary>
internal sealed class PackCommand : ICommand
{
    /// <summary>
    /// Also the names .NET uses for these systems; they go into the publishing and into the
    /// archive's name.
    /// </summary>
    private const string LINUX = "linux-x64", WINDOWS = "win-x64", MAC = "osx-arm64";

    /// <summary>Ends the version of what players get; builds for makers have no such ending.</summary>
    private const string FOR_PLAYERS = "prod";

    /// <summary>
    /// In octal these are 644 and 755. Only WriteTar uses them.
    /// </summary>
    private const UnixFileMode READ = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.GroupRead | UnixFileMode.OtherRead,
        RUN = READ | UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;

    public string Name => "pack";
    public string Summary => $"makes the archive for players: pack {LINUX} | {WINDOWS} | {MAC} [quick: starts slower, is made faster]";

    public int Run(string[] arguments)
    {
        string system = arguments.ElementAtOrDefault(0) ?? "";
        // Allowed are one system, or a system followed by "quick". Without arguments the system is
        // empty and the usage is shown.
        if (system is not (LINUX or WINDOWS or MAC) || arguments.Length > 2 || arguments.Length == 2 && arguments[1] != "quick")
        {
            Console.WriteLine(Summary);
            return 2;
        }
        if (new ContentCommand().Run([]) != 0)
            return 1;
        // Trimmed, because a line break at the end would get into the archive's name and the
        // arguments of the publishing.
        string version = File.ReadAllText(Path.Combine("content", "streaming", "VERSION.txt")).Trim();
        string work = Path.Combine("artifacts", "pack", system), folder = Path.Combine(work, "ZEP");
        // Files of an earlier packing would otherwise end up in the archive.
        if (Directory.Exists(work))
            Directory.Delete(work, recursive: true);
        // A program of a Mac is a folder with the rest of it inside.
        string inside = system == MAC ? Path.Combine(folder, "ZEP.app", "Contents") : folder;
        // On a Mac the program goes to ZEP.app/Contents/MacOS and the content to
        // Contents/Resources. Elsewhere both lie directly in the folder ZEP.
        string program = system == MAC ? Path.Combine(inside, "MacOS") : folder, resources = system == MAC ? Path.Combine(inside, "Resources") : folder;
        // Makes the work folder along the way, into which the icon is written next.
        Directory.CreateDirectory(resources);
        string icon = Path.Combine(work, "zep.ico");
        IconFiles.WriteIco("content", icon);
        if (!Publish(system, version, program, icon, isQuick: arguments.Length == 2))
            return 1;
        CopyContent(Path.Combine("artifacts", "content"), Path.Combine(resources, "content"));
        // Overwrites the copied file only, so version 1.2 reads 1.2prod for players while the
        // source keeps 1.2.
        File.WriteAllText(Path.Combine(resources, "content", "streaming", "VERSION.txt"), version + FOR_PLAYERS);
        // Must come after the last change to the content, the version above, so that the list fits
        // what is packed.
        PackedFiles.WriteList(Path.Combine(resources, "content"));
        // Publishing restores the packages and so brings project.assets.json up to date, which is
        // why this can't come earlier.
        if (!PackLicences.Write(Path.Combine("artifacts", "obj", "Desktop", "project.assets.json"), system, Path.Combine(folder, "licences")))
            return 1;
        AddOwnWays(system, version, folder, inside, resources);
        string archive = Path.Combine("artifacts", "pack", $"zep-{version}-{system}{(system == WINDOWS ? ".zip" : ".tar.gz")}");
        // Archives of other versions for this system go, such as zep-1.1-linux-x64.tar.gz; those
        // for other systems stay.
        foreach (string old in Directory.EnumerateFiles(Path.GetDirectoryName(archive)!, $"zep-*-{system}.*"))
            File.Delete(old);
        if (system == WINDOWS)
            ZipFile.CreateFromDirectory(folder, archive, CompressionLevel.Optimal, includeBaseDirectory: true);
        else
            WriteTar(folder, archive);
        Console.WriteLine($"{archive}: {new FileInfo(archive).Length / 1e6:0} MB.");
        return 0;
    }

    private static bool Publish(string system, string version, string to, string icon, bool isQuick)
    {
        // Compiling to machine code beforehand makes the program start faster but takes time, so
        // "quick" turns it off. The icon's path is made absolute because the project would look
        // for a relative one from its own folder.
        string[] arguments =
        [
            "publish", Path.Combine("src", "Desktop", "Desktop.csproj"), "-c", "Release", "-o", to, "-v:q", "-nologo",
            $"-p:PackFor={system}", $"-p:PackIcon={Path.GetFullPath(icon)}", $"-p:Version={version}", $"-p:PublishReadyToRun={!isQuick}",
        ];
        var start = new ProcessStartInfo("dotnet", arguments);
        start.Environment["ZEP_QUICK"] = "1";
        using var publishing = Process.Start(start)!;
        publishing.WaitForExit();
        // The output isn't redirected, so dotnet has already told the reason on the console.
        if (publishing.ExitCode != 0)
            return false;
        // Packages bring what only serves to look for faults.
        foreach (string file in Directory.EnumerateFiles(to).Where(static f => Path.GetExtension(f) is ".pdb" or ".xml" || Path.GetFileNameWithoutExtension(f) == "createdump"))
            File.Delete(file);
        return true;
    }

    /// <summary>All but what the build keeps for itself and for authors.</summary>
    private static void CopyContent(string from, string to)
    {
        foreach (string file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            string name = Path.GetRelativePath(from, file);
            // The two names count only at the top of the content, while .build leaves out whatever
            // has a path beginning with it.
            if (name is "content.xsd" or "missing-texts.txt" || name.StartsWith(".build", StringComparison.Ordinal))
                continue;
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(to, name))!);
            File.Copy(file, Path.Combine(to, name));
        }
    }

    /// <summary>What a system wants beside a program to show it with its picture.</summary>
    private static void AddOwnWays(string system, string version, string folder, string inside, string resources)
    {
        // Windows needs nothing here, as its icon was handed to the publishing.
        if (system == LINUX)
        {
            // %k stands for the place of this very file. The shell follows links to it, goes to
            // its folder and starts zep there, so the program works wherever it is unpacked. Line
            // endings are made \n, even if the source has others.
            File.WriteAllText(Path.Combine(folder, "ZEP.desktop"), """
                [Desktop Entry]
                Type=Application
                Name=ZEP
                Exec=sh -c 'cd "$(dirname "$(readlink -f "$1")")" && exec ./zep' sh %k
                Icon=applications-games
                Categories=Game;

                """.ReplaceLineEndings("\n"));
        }
        else if (system == MAC)
        {
            // The name has to match CFBundleIconFile in the list below, just as CFBundleExecutable
            // has to match the program zep in MacOS.
            IconFiles.WriteIcns("content", Path.Combine(resources, "zep.icns"));
            File.WriteAllText(Path.Combine(inside, "Info.plist"), $"""
                <?xml version="1.0" encoding="UTF-8"?>
                <!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
                <plist version="1.0">
                <dict>
                  <key>CFBundleExecutable</key><string>zep</string>
                  <key>CFBundleIconFile</key><string>zep</string>
                  <key>CFBundleIdentifier</key><string>com.corvane.zep</string>
                  <key>CFBundleName</key><string>ZEP</string>
                  <key>CFBundlePackageType</key><string>APPL</string>
                  <key>CFBundleShortVersionString</key><string>{version}</string>
                  <key>CFBundleVersion</key><string>{version}</string>
                  <key>LSMinimumSystemVersion</key><string>12.0</string>
                  <key>NSHighResolutionCapable</key><true/>
                </dict>
                </plist>

                """.ReplaceLineEndings("\n"));
        }
    }

    /// <summary>Unlike other archives it tells what can be started, also when it is made on Windows.</summary>
    private static void WriteTar(string folder, string archive)
    {
        // Disposing the writer also closes the compression and the file beneath it, which writes
        // out the rest of the data.
        using var tar = new TarWriter(new GZipStream(File.Create(archive), CompressionLevel.Optimal));
        // Only files become entries; their folders arise from the paths when unpacking. Sorting
        // keeps the order the same on each system.
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            using var data = File.OpenRead(file);
            // Reckoned from the folder above, so each name begins with ZEP/ and unpacking yields a
            // single folder.
            string name = Path.GetRelativePath(Path.GetDirectoryName(folder)!, file).Replace('\\', '/');
            // The file's name alone decides whether it can be started, since Windows has no such
            // modes to read. Another program in the archive would have to be added here.
            tar.WriteEntry(new PaxTarEntry(TarEntryType.RegularFile, name) { DataStream = data, Mode = Path.GetFileName(file) is "zep" or "ZEP.desktop" ? RUN : READ });
        }
    }
}
