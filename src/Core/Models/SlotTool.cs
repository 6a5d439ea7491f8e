/*
 * Translates between the names of slot objects, the Slot enum and numeric slot ids. The position
 * in SlotNames is the enum value, and the id is that value plus one. "slot_r" stands at index 7,
 * so GetSlot gives RightWeapon and SlotToSlotId gives 8.
 */
using System.Collections.Frozen;
using System.Linq;

namespace Morvek.Core;

/// <summary>Where things can be attached to a model, and the names of the objects there.</summary>
public static class SlotTool
{
    /// <summary>Indexed by <see cref="Slot"/>.</summary>
    public static readonly string[] SlotNames =
    [
        "slot_head", "slot_l", "slot_l_2", "slot_l_3", "slot_l_4", "slot_l_5", "slot_l_6", "slot_r", "slot_r_2", "slot_r_3",
        "slot_r_4", "slot_r_5", "slot_r_6", "slot_m", "slot_m_2", "slot_hit", "slot_origin", "slot_lf", "slot_rf", "slot_lf_1",
        "slot_rf_1", "slot_1", "slot_2", "slot_3", "slot_4", "slot_5", "slot_6", "slot_p", "slot_back", "slot_skillvfx",
        "slot_ls", "slot_rs", "slot_lh", "slot_rh", "slot_f_1", "slot_f_2", "slot_f_3", "slot_f_4", "slot_l_bp", "slot_r_bp",
    ];

    /// <summary>
    /// Must stay below SlotNames: static fields are initialized in the order of the text, and the
    /// names would still be null. Names match exactly, including case.
    /// </summary>
    static readonly FrozenDictionary<string, Slot> s_slots = SlotNames.Index().ToFrozenDictionary(static slot => slot.Item, static slot => (Slot)slot.Index);

    /// <summary><see cref="Slot.UnDefined"/> for a name that is no slot's.</summary>
    public static Slot GetSlot(string name) => s_slots.TryGetValue(name, out Slot slot) ? slot : Slot.UnDefined;

    /// <summary>Slot ids begin at 1; 0 is the model itself.</summary>
    public static int SlotToSlotId(Slot slot) => (int)slot + 1;

    /// <summary>
    /// Each value from 0 to 39 is an index into SlotNames, so both must change together. Inserting
    /// a slot in the middle also shifts the ids of those after it.
    /// </summary>
    public enum Slot
    {
        /// <summary>
        /// Becomes id 0 in SlotToSlotId, the same id as the model itself.
        /// </summary>
        UnDefined = -1,
        Head = 0,
        LeftWeapon = 1,
        /// <summary>
        /// A second name for the value above, as with the first right and middle weapon. The two
        /// cannot be told apart at run time.
        /// </summary>
        LeftWeapon1 = 1,
        LeftWeapon2 = 2,
        LeftWeapon3 = 3,
        LeftWeapon4 = 4,
        LeftWeapon5 = 5,
        LeftWeapon6 = 6,
        RightWeapon = 7,
        RightWeapon1 = 7,
        RightWeapon2 = 8,
        RightWeapon3 = 9,
        RightWeapon4 = 10,
        RightWeapon5 = 11,
        RightWeapon6 = 12,
        MiddleWeapon = 13,
        MiddleWeapon1 = 13,
        MiddleWeapon2 = 14,
        Hit = 15,
        Origin = 16,
        LeftFoot = 17,
        RightFoot = 18,
        LeftFoot1 = 19,
        RightFoot1 = 20,
        Slot_1 = 21,
        Slot_2 = 22,
        Slot_3 = 23,
        Slot_4 = 24,
        Slot_5 = 25,
        Slot_6 = 26,
        MountSit = 27,
        Back = 28,
        SkillVFX = 29,
        LeftShoulder = 30,
        RightShoulder = 31,
        LeftHand = 32,
        RightHand = 33,
        FirePoint1 = 34,
        FirePoint2 = 35,
        FirePoint3 = 36,
        FirePoint4 = 37,
        LeftBulletPoint = 38,
        RightBulletPoint = 39,
        /// <summary>
        /// The number of names and no slot itself; it has to grow with SlotNames.
        /// </summary>
        MaxCount = 40,
    }
}
