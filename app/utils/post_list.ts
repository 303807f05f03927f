export const COMBINED_USER_ACTIVITY = 'user-activity-';

/** The posts that one row about people coming and going stands for, by the row's id. */
export function getPostIdsForCombinedUserActivityPost(id: string): string[] {
  if (!id.startsWith(COMBINED_USER_ACTIVITY)) {
    throw new Error(`Invalid prefix, expected string to start with '${COMBINED_USER_ACTIVITY}'`);
  }
  return id.slice(COMBINED_USER_ACTIVITY.length).split('_');
}
