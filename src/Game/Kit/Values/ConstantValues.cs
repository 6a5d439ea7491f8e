/*
 * Supplies a stored colour, a stored string or the current time as an SValue; the clock is read
 * anew at each call.
 */
using System;
using Engine;
using Morvek.Base;

namespace GOData;

public sealed class GOD_Color : GOU_Data
{
    [Stored] Color m_color;

    public override SValue GetValueData() => SValue.Ctor(m_color);
}

public sealed class GOD_String : GOU_Data
{
    [Stored] string m_string = "";

    public override SValue GetValueData() => SValue.Ctor(m_string);
}

/// <summary>Seconds since 1970, or thousandths of them.</summary>
public sealed class GOD_UnixTimeNow : GOU_Data
{
    [Stored] bool m_asMillisecond;

    public override SValue GetValueData()
    {
        DateTimeOffset now = DateTimeOffset.UtcNow;
        // A moment 1.5 seconds after the start of 1970 gives 1500 or, without its fraction, 1.
        return SValue.Ctor(m_asMillisecond ? now.ToUnixTimeMilliseconds() : now.ToUnixTimeSeconds());
    }
}
