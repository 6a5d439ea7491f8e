using System;

namespace Morvek.Base;

partial class Utils
{
    /// <summary>
    /// Sets a value until it is disposed. A null that stood there before is not put back, and failures of the getter and the
    /// setter are swallowed.
    /// </summary>
    public struct ScopedRevert<T> : IDisposable
    {
        readonly Action<T>? _setter;
        SafeValue<T> _oldValue;

        /// <summary>A scope that does nothing.</summary>
        public ScopedRevert(T dummy)
        {
        }

        public ScopedRevert(T newValue, Func<T> getter, Action<T> setter)
        {
            try
            {
                T old = getter();
                setter(newValue);
                _setter = setter;
                _oldValue = old;
            }
            catch (Exception)
            {
                _oldValue = SafeValue<T>.Empty;
            }
        }

        public void Dispose()
        {
            if (!_oldValue.HasValue) return;
            try
            {
                _setter!(_oldValue.Value);
            }
            catch (Exception)
            {
                // The scope may end because of a failure, which one of the setter must not hide.
            }
            _oldValue = SafeValue<T>.Empty;
        }
    }
}
