using Engine;

namespace Morvek.NativeCore;

/// <summary>A function of the library, found at its first call. One that is missing is looked for again at the next.</summary>
struct NativeEntry(string name)
{
    nint _address;

    internal nint Address => _address != 0 ? _address : _address = NativeModules.Find(DLLAPI.Name, name);
}
