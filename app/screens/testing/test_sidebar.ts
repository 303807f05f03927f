// Stores a server's teams and channels, for tests of the channel list.

import type { openTestServer } from '@/components/testing/test_server';
import { prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';

type Server = Awaited<ReturnType<typeof openTestServer>>;

const common = { prepareRecordsOnly: false };

/** Stores these teams, with "me" as a member. The first one becomes the current team. */
export async function storeTeams({ operator }: Server, ids: string[]) {
  await operator.handleUsers({ users: [apiUser('me')], ...common });
  await operator.handleTeam({ teams: ids.map((id) => apiTeam(id, { display_name: `Team ${id}` })), ...common });
  await operator.handleMyTeam({ myTeams: ids.map((id) => ({ id, roles: '' })), ...common });
  await setCurrentTeamId(operator, ids[0] ?? '');
}

type Entry = [id: string, values?: Partial<ApiChannel>, mine?: Partial<ApiChannelMembership>];

/** Stores channels together with the user's memberships. */
export async function storeChannels({ operator }: Server, ...entries: Entry[]) {
  const channels = entries.map(([id, values]) => apiChannel(id, values));
  const myChannels = entries.map(([id, , mine]) => apiMember(id, { id, ...mine }));
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
  await operator.handleMyChannelSettings({ settings: myChannels, ...common });
}

/** Stores categories in the given order. Their channels needn't be stored yet. */
export async function storeCategories({ operator }: Server, categories: (Partial<ApiCategory> & { id: string })[]) {
  const complete = categories.map((category, at) => ({
    team_id: 't1',
    type: 'custom' as const,
    display_name: category.id,
    sort_order: at * 10,
    sorting: 'alpha' as const,
    channel_ids: [],
    ...category,
  }));
  await operator.batchRecords(await prepareCategoriesAndCategoriesChannels(operator, complete), 'categories');
}
