using Engine;
using Morvek.Core;

namespace Morvek.Gfx.MatFX;

/// <summary>All that the game does with the materials of a model.</summary>
public interface IMaterialFSM
{
    void Destroy();
    bool SetDefaultStateId(uint id);
    bool TryTransTo(uint id, object? arg);
    bool TryTransTo(StateId id, CtrCmd? arg);
    /// <summary>Called when parts of the model have changed.</summary>
    void Refresh();
    void SetProperty<T>(int id, T value, int subSlotMask);
    bool Exists(ColorFX type);
    Color? SetTintColor(Color? color);
    int StartColorFX(ColorFX type);
    bool StopColorFX(ColorFX type);
    bool StopColorFX(int id);
    bool StopAllColorFX();
    bool RefreshAllColorFX();
    void SetGroup(Group group);
    void SetTechnique(Technique tech);
    void SetMainFX(MainFX mainFX);
    void SetAddonFX(AddonFX addon, int subMask);
    Group? GetGroup();
    Technique? GetTechnique();
    AddonFX? GetAddonFX();
    Color? GetTintColor();
    void UpdateFSM(float dt);
}
