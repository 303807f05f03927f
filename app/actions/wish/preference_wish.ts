import { Preferences } from '@/constants';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { prepareMyPreferences } from '@/database/operator/preference';
import { queryPreferencesByCategoryAndName } from '@/database/queries/preference';
import { getCurrentUserId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import type { ApiPreference } from '@/types/preference';
import { slicesOf } from '@/utils/async/slices';
import type { CatalogueText } from '@/utils/server/client_error';
import type { WishFields, WishKind } from './kind';

const { DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW, SAVED_POST } = Preferences.CATEGORIES;
const DIRECT_MESSAGES = { id: t('channel_list.dms_category'), defaultMessage: 'Direct messages' };

const TITLES = new Map<string, CatalogueText>([
  [SAVED_POST, { id: t('screen.saved_messages.title'), defaultMessage: 'Saved Messages' }],
  [DIRECT_CHANNEL_SHOW, DIRECT_MESSAGES],
  [GROUP_CHANNEL_SHOW, DIRECT_MESSAGES],
]);

/** How many preferences one request may carry. */
const MOST_AT_ONCE = 100;

export const preferenceWish: WishKind = {
  title: (category) => TITLES.get(category) ?? { id: t('settings.display'), defaultMessage: 'Display' },

  async read({ database }, category, names) {
    const rows = await findStored(database, category, names);
    return valuesOf(rows, names);
  },

  async ask({ client }, category, names) {
    const preferences = await client.getMyPreferences();
    return valuesOf(
      preferences.filter((preference) => preference.category === category),
      names,
    );
  },

  async show({ database, operator }, category, value) {
    const { kept, removed } = sort(await getCurrentUserId(database), category, value);
    const removedRows = await findStored(
      database,
      category,
      removed.map(({ name }) => name),
    );
    return [
      ...(kept.length ? await prepareMyPreferences(operator, kept) : []),
      ...removedRows.map((row) => row.prepareDestroyPermanently()),
    ];
  },

  async send({ client, database }, category, value) {
    const userId = await getCurrentUserId(database);
    const { kept, removed } = sort(userId, category, value);
    await Promise.all([
      ...slicesOf(kept, MOST_AT_ONCE).map((slice) => client.savePreferences(userId, slice)),
      ...slicesOf(removed, MOST_AT_ONCE).map((slice) => client.deletePreferences(userId, slice)),
    ]);
  },
};

function valuesOf(preferences: { name: string; value: string }[], names: string[]): WishFields {
  const values = new Map(preferences.map(({ name, value }) => [name, value]));
  return Object.fromEntries(names.map((name) => [name, values.get(name) ?? null]));
}

const findStored = async (database: Database, category: string, names: string[]) =>
  names.length
    ? queryPreferencesByCategoryAndName(database, category)
        .extend(where('name', oneOf(names)))
        .fetch()
    : [];

function sort(user_id: string, category: string, value: WishFields) {
  const kept: ApiPreference[] = [];
  const removed: ApiPreference[] = [];
  for (const [name, wanted] of Object.entries(value)) {
    // To delete a preference, the server ignores its value.
    if (wanted === null) removed.push({ user_id, category, name, value: '' });
    else kept.push({ user_id, category, name, value: String(wanted) });
  }
  return { kept, removed };
}
