import { addEmoji } from '@server/emoji/emojis';
import type { Store } from '@server/store';
import { drawing, sketch } from '@server/user/pictures';

const ANCHOR = 'M64 40v64M44 52h40M28 74c2 20 18 30 36 30s34-10 36-30M64 20a10 10 0 1 0 .1 0';

const BERTHS_AT_A_PIER = 31;
const PIERS = [...'abcdefgh'];

/** 250 of them, so that they take several pages: two that the talk uses, and the sign of each berth. */
export function addEmojis(store: Store, creatorId: string) {
  addEmoji(store, 'harbour', { creator_id: creatorId, picture: sketch('#1c4e80', ANCHOR) });
  addEmoji(store, 'pelican', { creator_id: creatorId, picture: drawing('#7a9e3f', 'P') });
  for (const [index, pier] of PIERS.entries()) {
    const colour = `hsl(${(index * 360) / PIERS.length} 50% 42%)`;
    for (let berth = 1; berth <= BERTHS_AT_A_PIER; berth++) {
      const number = String(berth).padStart(2, '0');
      addEmoji(store, `berth_${pier}${number}`, { creator_id: creatorId, picture: drawing(colour, number) });
    }
  }
}
