/** The team id of a search in all teams. */
export const ALL_TEAMS_ID = '';

/** @public */
export const Team = { ALL_TEAMS_ID } as const;
