/*
 * Names the platforms that Utility.GetPlatform tells apart, with Default for the rest.
 */
namespace Morvek.Modules.Downloader;

public enum Platform { iOS = 0, Android = 1, OSX = 2, Windows = 3, WebGL = 4, Linux = 5, Default = 6 }
