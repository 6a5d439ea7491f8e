/*
 * Turns a text handed over by an event into a call of another event, run through Utils.PCall. The
 * first two kinds compare by the current culture and choose between a target and an else event;
 * the choice list compares ordinally, takes the first entry that fits and does nothing when none
 * does. The numbered subclasses add no code.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace GOActions
{
    /// <summary>Invokes one of two events, by whether the text that it gets is the expected one.</summary>
    public class GOA_StringCompareCall : Behaviour
    {
        [Stored] string m_value = "";
        [Stored] bool m_ignoreCase = true, m_reverse;
        [Stored] EngineEvent? m_targetMethod, m_else;

        public void Call(string value)
        {
            bool isEqual = string.Equals(value, m_value, m_ignoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.CurrentCulture);
            // With m_reverse the outcome flips: equal text gives true != true, which is false, so
            // m_else is chosen. An unset event is skipped.
            if ((isEqual != m_reverse ? m_targetMethod : m_else) is { } action) Utils.PCall(action.Invoke);
        }
    }

    // Events find a method by the class of its component: several on one object need several classes.
    public sealed class GOA_StringCompareCall2 : GOA_StringCompareCall;
    public sealed class GOA_StringCompareCall3 : GOA_StringCompareCall;
    public sealed class GOA_StringCompareCall4 : GOA_StringCompareCall;

    /// <summary>Like <see cref="GOA_StringCompareCall"/>, with several comparisons joined by "and" and "or".</summary>
    public class GOA_StringBatchCompareCall : Behaviour
    {
        [Stored] Value[]? m_values;
        [Stored] EngineEvent? m_targetMethod, m_else;

        public enum LogicalOP { AND = 0, OR = 1 }

        public sealed class Value
        {
            public string value = "";
            public bool ignoreCase = true, reverse;
            /// <summary>Joins it with the next one; "and" comes before "or".</summary>
            public LogicalOP op;

            internal bool Fits(string text) =>
                string.Equals(text, value, ignoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.CurrentCulture) != reverse;
        }

        public void Call(string value)
        {
            // With no values neither event runs; the length check also guards values[0] in Fits.
            if (m_values is { Length: > 0 } && (Fits(value, m_values) ? m_targetMethod : m_else) is { } action) Utils.PCall(action.Invoke);
        }

        /// <summary>
        /// Walks left to right, with fits holding the result of the current run of "and". For A or
        /// B and C, a text that fits A returns true at i = 1; if only B fits, fits becomes true at
        /// i = 1 and false at i = 2. The op of the last value is not read.
        /// </summary>
        static bool Fits(string text, Value[] values)
        {
            bool fits = values[0].Fits(text);
            for (int i = 1; i < values.Length; i++)
            {
                if (values[i - 1].op == LogicalOP.AND) fits &= values[i].Fits(text);
                else if (fits) return true;
                else fits = values[i].Fits(text);
            }
            return fits;
        }
    }

    public sealed class GOA_StringBatchCompareCall2 : GOA_StringBatchCompareCall;
    public sealed class GOA_StringBatchCompareCall3 : GOA_StringBatchCompareCall;
    public sealed class GOA_StringBatchCompareCall4 : GOA_StringBatchCompareCall;
}

/// <summary>The first action whose text fits.</summary>
public sealed class GOA_StringCompareChoiceCall : Behaviour
{
    [Stored] bool m_ignoreCase = true;
    [Stored] List<StringCompareCall>? m_targetCallList;

    public struct StringCompareCall
    {
        public string? m_value;
        public EngineEvent? m_targetMethod;
    }

    public void SelfCallTest(string value) => Call(value);

    public void Call(string value)
    {
        // Empty text ends here, so an entry with an empty m_value is never chosen.
        if (string.IsNullOrEmpty(value)) return;
        StringComparison comparison = m_ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
        foreach (StringCompareCall choice in m_targetCallList ?? [])
        {
            if (!string.Equals(choice.m_value, value, comparison)) continue;
            // An entry that fits but has no event still ends the search.
            if (choice.m_targetMethod != null) Utils.PCall(choice.m_targetMethod.Invoke);
            return;
        }
    }
}
