-- Hangs a wish on a lantern: the game server keeps it, and tells everybody.
local WISH, form = 110, { fields = 'm_lantern,m_text,wn' }

function Send(lantern, text)
    LuaNetProto.SendRawMessage(form, { m_lantern = lantern, m_text = text }, WISH)
end
