/*
 * Compares the string library that the fixture opens with Lua's own, opened next to it as "own",
 * on thousands of random searches. One Lua chunk builds the texts and patterns, runs find, match,
 * gsub or gmatch through both libraries, and raises an error at the first difference, which makes
 * Run fail the test.
 */
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>Searches by patterns are our own, and give what Lua's own give.</summary>
public sealed class PatternTests : LuaFixture
{
    /// <summary>
    /// Put into the chunk in place of the dots that end a line, which leaves the varargs of
    /// results(...) alone.
    /// </summary>
    const int Calls = 20_000;

    [Fact]
    public void Any_pattern_finds_what_it_finds_in_Lua()
    {
        luaL_requiref(L, "own", luaopen_string, true);
        // The fixed seed makes a failure repeatable. Many patterns are malformed on purpose: calls
        // run under pcall, so error messages are compared as well, and results carry their type,
        // so that 1 and '1' differ. Two in every 50 rounds go to the limits, with 190 to 210
        // optional items around the 200 nested matches Lua allows, and 30 to 35 groups around its
        // 32 captures. The number is a start position for find and match but a maximum of
        // replacements for gsub.
        Run("""
            local calls = ...
            math.randomseed(7)
            local texts = { 'a', 'b', 'c', 'x', 'y', '(', ')', ' ', '1', '.', '%', '\0', 'é', 'A', '-', ']', '\n' }
            local parts = {
                'a', 'b', 'x', '.', '%a', '%A', '%d', '%s', '%w', '%x', '%p', '%z', '%.', '%%', '[abc]', '[^a]', '[%a-z]', '[]]', '[^]]', '[a-]', '[\0-b]',
                '(', ')', '()', '%1', '%2', '%0', '%bxy', '%b()', '%f[%a]', '%f[^a]', '^', '$', '-', '*', '+', '?', '[', '%', ']', '%b', '%f', '[%',
            }
            local replacements = {
                'x', '%0%0', '<%1%2>', '%', '%%', '%x', 5, { a = 'A', b = 1, c = false }, function(a, b) return b end, function() return {} end, true,
            }

            local function join(from, most)
                local t = {}
                for i = 1, math.random(0, most) do t[i] = from[math.random(#from)] end
                return table.concat(t)
            end

            local function results(...)
                local t = table.pack(...)
                for i = 1, t.n do t[i] = type(t[i]) .. ' ' .. tostring(t[i]) end
                return table.concat(t, ', ')
            end

            local ways = {
                function(lib, text, pattern, number, isPlain) return lib.find(text, pattern, number, isPlain) end,
                function(lib, text, pattern, number) return lib.match(text, pattern, number) end,
                function(lib, text, pattern, number, _, replacement) return lib.gsub(text, pattern, replacement, number) end,
                function(lib, text, pattern)
                    local found = {}
                    for a, b in lib.gmatch(text, pattern) do found[#found + 1] = results(a, b) end
                    return table.concat(found, '; ')
                end,
            }

            for i = 1, calls do
                local text, pattern = join(texts, 12), join(parts, math.random(8))
                if i % 50 == 0 then text, pattern = ('a'):rep(220), ('a?'):rep(math.random(190, 210)) end
                if i % 50 == 1 then text, pattern = ('a'):rep(40), ('(a)'):rep(math.random(30, 35)) end
                local way, number, replacement = ways[math.random(#ways)], math.random(3) == 1 and math.random(-15, 15) or nil, replacements[math.random(#replacements)]
                local function try(lib) return results(pcall(way, lib, text, pattern, number, i % 7 == 0, replacement)) end
                local ours, luas = try(string), try(own)
                if ours ~= luas then error(('%q in %q: %s in place of %s'):format(pattern, text, ours, luas), 0) end
            end
            """.Replace("...\n", Calls + "\n"));
    }
}
