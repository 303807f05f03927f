import { attemptLocally } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { Theme } from '@/constants/preferences';
import { getCustomThemes } from '@/database/queries/system';

/** Keeps a team's custom theme on this device, since the server forgets it as soon as another one is chosen. */
export const keepCustomTheme = (serverUrl: string, teamId: string, theme: Theme) =>
  attemptLocally('Failed keepCustomTheme', serverUrl, async ({ database, operator }) => {
    const value = JSON.stringify({ ...(await getCustomThemes(database)), [teamId]: JSON.stringify(theme) });
    const systems = [{ id: SYSTEM_IDENTIFIERS.CUSTOM_THEMES, value }];
    return { models: await operator.handleSystem({ systems, prepareRecordsOnly: false }) };
  });
