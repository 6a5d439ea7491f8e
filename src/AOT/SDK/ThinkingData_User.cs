/*
 * Describes each player property by value type, update mode and, for most resources, the item
 * behind it. The table is built once, when the class is first used, by running Describe over the
 * names in PropertyName; Get and ForEachPropertyInfo then read from it. Much hangs on the order of
 * the enum, which serves as table index, as item index and as range in ModeOf.
 */
using System;
using System.Linq;
using Morvek.Base;
using Morvek.SDK.ThinkingData.Base;

namespace Morvek.SDK.ThinkingData.Base
{
    public enum AttributeType { Numeric, String, Time, ObjectGroup }

    /// <summary>Whether a value stays as it was first told, is replaced, or is added up.</summary>
    public enum UpdateUserMode { SetOnce, Set, Add }
}

namespace PlumeGame
{
    /// <summary>What the game can tell an analytics service of a player, and how each of these values changes.</summary>
    public static class ThinkingData_User
    {
        /// <summary>
        /// Keep the numbers running from 0 without gaps, since Get uses them as indexes. Where a
        /// name stands also matters: one placed between total_pay_cnt and total_matches becomes
        /// Add, and one among the resources shifts their items.
        /// </summary>
        public enum PropertyName
        {
            gameid, account_id, open_id, channel, sub_channel, channel_id, nick_name, register_time, role_power, register_time_openid, level,
            last_login_time, last_pay_time, total_pay_cnt, total_pay_amount, total_login_cnt, total_matches, owned_heros_info, owned_maid_info,
            skill1_level, skill2_level, skill3_level, skill4_level, skill5_level, skill6_level, skill7_level, skill8_level, skill9_level,
            skill10_level, skill11_level, skill12_level, skill13_level, skill14_level, skill15_level,
            resource_1, resource_2, resource_3, resource_4, resource_5, resource_6, resource_7, resource_8, resource_9, resource_10, resource_11,
            resource_12, resource_13, resource_14, resource_15, resource_16, resource_17, resource_18, resource_19, resource_20, resource_21,
            resource_22, resource_23, resource_24, resource_25, resource_26, resource_27, resource_28, resource_29, resource_30, resource_31,
            resource_32, resource_33,
        }

        public class PropertyInfo
        {
            public PropertyName name;
            public AttributeType type;
            public UpdateUserMode mode;
            /// <summary>Name and type of <see cref="userData"/>, as in "item_id:int".</summary>
            public string userDataType = "";
            public SValue userData;
            public string displayName = "", description = "", tag = "";
        }

        /// <summary>The items behind the first 32 resources.</summary>
        static readonly int[] s_items = [201, 202, 99, 211, 210, 307, .. Enumerable.Range(401, 15), .. Enumerable.Range(450, 11)];
        /// <summary>
        /// Must stay below s_items: static fields are initialised from top to bottom, and Describe
        /// reads that array.
        /// </summary>
        static readonly PropertyInfo[] s_propertyInfoTable = [.. Enum.GetValues<PropertyName>().Select(Describe)];

        public static bool IsEnabled() => false;

        public static bool Get(PropertyName property, out PropertyInfo? info)
        {
            // The cast turns negative numbers into huge ones, so one comparison rejects both ends.
            // The entry is the shared one, so changing it changes it for all readers.
            info = (uint)property < (uint)s_propertyInfoTable.Length ? s_propertyInfoTable[(int)property] : null;
            return info != null;
        }

        public static int ForEachPropertyInfo(Action<PropertyInfo>? action)
        {
            // An exception from the action ends the walk early.
            if (action != null) Array.ForEach(s_propertyInfoTable, action);
            return 0;
        }

        static PropertyInfo Describe(PropertyName name)
        {
            var info = new PropertyInfo { name = name, type = TypeOf(name), mode = ModeOf(name) };
            // resource_1 gets item 201, resource_7 gets 401, resource_22 gets 450 and resource_32
            // gets 460. resource_33 is left out, as the 32 items hold none for it.
            if (name is >= PropertyName.resource_1 and < PropertyName.resource_33)
                (info.userDataType, info.userData) = ("item_id:int", SValue.Ctor(s_items[name - PropertyName.resource_1]));
            return info;
        }

        /// <summary>
        /// A new name counts as Numeric unless listed here.
        /// </summary>
        static AttributeType TypeOf(PropertyName name) => name switch
        {
            PropertyName.account_id or PropertyName.open_id or PropertyName.channel or PropertyName.nick_name => AttributeType.String,
            PropertyName.register_time or PropertyName.register_time_openid or PropertyName.last_login_time or PropertyName.last_pay_time => AttributeType.Time,
            PropertyName.owned_heros_info or PropertyName.owned_maid_info or PropertyName.resource_33 => AttributeType.ObjectGroup,
            _ => AttributeType.Numeric,
        };

        /// <summary>
        /// Compares by enum order: the first arm takes gameid to channel_id, the second the four
        /// totals.
        /// </summary>
        static UpdateUserMode ModeOf(PropertyName name) => name switch
        {
            <= PropertyName.channel_id or PropertyName.register_time or PropertyName.register_time_openid => UpdateUserMode.SetOnce,
            >= PropertyName.total_pay_cnt and <= PropertyName.total_matches => UpdateUserMode.Add,
            _ => UpdateUserMode.Set,
        };
    }
}
