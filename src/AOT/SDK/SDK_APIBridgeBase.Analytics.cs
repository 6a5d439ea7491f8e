/*
 * Defines the analytics calls that the game makes as virtual methods with empty bodies, so a
 * subclass overrides just those that it reports. The game reaches the current object through
 * sharedInstance and calls the event methods on it. A method that is not overridden drops its
 * event without a sign, and GetAppId and IsEnabled answer "" and false.
 */
using System;
using System.Collections.Generic;
using Morvek.SDK.ThinkingData.Base;
using PlumeGame;

namespace Morvek.SDK;

partial class SDK_APIBridgeBase
{
    /// <summary>Tells an analytics service what the player does. Its names are those of the service's events and of their values.</summary>
    public abstract class IThinkingDataSDK
    {
        /// <summary>
        /// Asks the slot anew on each read and caches nothing; it is null while the slot is empty,
        /// so callers need ?. before an event method.
        /// </summary>
        public static IThinkingDataSDK? sharedInstance => API_get_ThinkingData?.Invoke();

        public static DateTime Now() => DateTime.Now;
        /// <summary>
        /// Counts milliseconds, not seconds: 1000 gives one second after the start of 1970 in UTC,
        /// then shifted to local time. Seconds passed by mistake, such as 1700000000, land on 20
        /// January 1970.
        /// </summary>
        public static DateTime UnixTimeStampToDateTime(double unixTimeStamp) => DateTime.UnixEpoch.AddMilliseconds(unixTimeStamp).ToLocalTime();

        public virtual string GetAppId() => "";
        public virtual void Setup() { }
        public virtual bool IsEnabled() => false;
        public virtual void Login(string? account) { }
        public virtual void Logout() { }
        public virtual void Track(string eventName) { }
        /// <summary>
        /// Independent of the overload without properties: neither calls the other, so a subclass
        /// must override both to catch every Track call.
        /// </summary>
        public virtual void Track(string eventName, Dictionary<string, object>? properties) { }
        public virtual void UpdateUserProperty(UpdateUserMode mode, string propertyName, object? value) { }
        public virtual void UpdateUserProperty(ThinkingData_User.PropertyName property, object? value) { }
        public virtual void DeleteUserProperty(string propertyName) { }

        public virtual void game_loading(int loading_step_id, string? loading_step_description) { }
        public virtual void tutorial(string? tutorial_type, string? action, int step_id, string? step_description) { }
        public virtual void login(string? account_id, int reg_channel, bool first_login) { }
        public virtual void register(string? account_id, string? open_id, int reg_channel, DateTime register_time) { }
        public virtual void orderCreated(string? order_id, int amount, string? item_id, string? item_name, string? pay_method) { }
        public virtual void purchase(string? order_id, int amount, string? item_id, string? item_name, string? pay_method, bool is_first_pay) { }
        /// <param name="action">1 when a video for a reward begins, 2 when it ends.</param>
        public virtual void ad_event(int action) { }
        public virtual void propFlow(int resources, string? resource_name, string? before, string? after, string? values, int reason, int updateType, string? gs_id) { }
        public virtual void fightFlow(string? account_id, int type, int battle_card, int result, int power) { }
        public virtual void fight_start(int type, int battleCard, int power) { }
        public virtual void voucher(string? order_id, int amount, string? item_id, string? item_name) { }
    }
}
