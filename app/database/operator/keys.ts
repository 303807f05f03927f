/**
 * Rows that more than one column identifies. A key is built alike for a raw record and for its row; it is compared,
 * never stored.
 */

/** A raw has this field; a row has the property. */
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
