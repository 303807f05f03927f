/** Stands for all teams in a search. */
export const ALL_TEAMS_ID = '';

export const Team = { ALL_TEAMS_ID } as const;
