import { distinctUntilChanged, map, type Observable } from 'rxjs';
import { Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { EMOJI_DEFAULT_SKIN, type SkinCode, skinCodes } from '@/constants/emoji';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import { oneOf, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryEmojiPreferences } from './preference';

/** Sorted by name, like the server's pages, so that a page that arrives comes after those on screen. */
export const queryAllCustomEmojis = (database: Database) =>
  database.get<CustomEmojiModel>(VL_TABLES.SERVER.CUSTOM_EMOJI).query(sortBy('name'));

export const queryCustomEmojisByName = (database: Database, names: string[]) =>
  queryAllCustomEmojis(database).extend(where('name', oneOf(names)));

/** The skin tone that the user has chosen. An unknown value counts as none. */
export const observeSkinTone = (database: Database): Observable<SkinCode> =>
  queryEmojiPreferences(database, Preferences.EMOJI_SKINTONE)
    .observeWithColumns(['value'])
    .pipe(
      map(([preference]) => (preference && isSkinCode(preference.value) ? preference.value : EMOJI_DEFAULT_SKIN)),
      distinctUntilChanged(),
    );

const isSkinCode = (text: string): text is SkinCode => Object.hasOwn(skinCodes, text);
