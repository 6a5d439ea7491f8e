-- Changes the line below the picture from time to time.
local Titles = LuaTinker.DefineClass('PlumeGame.Titles'):smethod('Show')

local hints = {
    { 'Walk with the arrow keys or W A S D', '用方向键或 W A S D 在林间空地漫步' },
    { 'Two keys at once lead you across', '同时按住两个键可以斜着走' },
}

function main()
    while true do
        for _, hint in ipairs(hints) do
            Titles.Show(hint[1], hint[2])
            sleep(8000)
        end
    end
end
