/**
 * Keys for rows that only several columns together identify. A raw record and its row give the same key. Keys are only
 * compared, never stored.
 */

/** `field` is the name in a raw record, `property` the name in a row. */
const keyOf =
  (...fields: [field: string, property: string][]) =>
  (item: object): string => {
    const values = item as Record<string, unknown>;
    return fields.map(([field, property]) => values[field in item ? field : property] ?? '').join('-');
  };

export const buildDraftKey = keyOf(['channel_id', 'channelId'], ['root_id', 'rootId']);
export const buildPreferenceKey = keyOf(['category', 'category'], ['name', 'name']);
export const buildTeamSearchHistoryKey = keyOf(['team_id', 'teamId'], ['term', 'term']);
export const buildAppInfoKey = keyOf(['version_number', 'versionNumber'], ['build_number', 'buildNumber']);
