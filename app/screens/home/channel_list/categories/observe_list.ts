/*
 * Bundles the streams behind the channel list into one object, keyed by what each one delivers.
 * Drafts and member counts are turned into a set and a map by channel id, so that a row can look
 * itself up without a query. Single values pass through `distinctUntilChanged` where a repeated
 * one would only cause needless work. The team's own data comes from `observeTeamState`, which
 * also gets told whether channels are still being loaded.
 */
import { combineLatest, distinctUntilChanged, map } from 'rxjs';
import { getLoadingTeamChannelsSubject } from '@/actions/remote/load_channels';
import { observeChannelsWithCalls } from '@/calls/views';
import { hasContent } from '@/components/channel/draft_content';
import { General, Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import type { PreferenceModel } from '@/database/models/preference';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import {
  observeCurrentChannelId,
  observeCurrentUserId,
  observeLastUnreadChannelId,
  observeOnlyUnreads,
} from '@/database/queries/system';
import { observeUnsentChannels } from '@/database/queries/unsent';
import { getSidebarPreferenceAsBool } from '@/utils/user/preference';
import { observeTeamState } from './observe_team_state';

/**
 * The SQL for the member counts spells out its table names itself, so a renamed table must be
 * changed there too. Its inner join yields no row for a group message without memberships, which
 * is then absent from the map rather than counted as 0.
 */
const { CHANNEL, CHANNEL_MEMBERSHIP, DRAFT, PREFERENCE } = VL_TABLES.SERVER;
const { CHANNEL_APPROXIMATE_VIEW_TIME, CHANNEL_OPEN_TIME, DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW, SIDEBAR_SETTINGS } =
  Preferences.CATEGORIES;

/** All data that the channel list shows, so that no row needs to read the store itself. */
export function observeList(database: Database, serverUrl: string) {
  // Shared by two results: it is returned as it is, and combined with the server's setting for
  // `unreadsOnTop`. That setting serves only as the default value for the user's preference.
  const preferences = observePreferences(database);
  // Turns the number of running loads into a flag: 2 and 1 both give true, 0 gives false.
  // `settled` waits for the false before it releases held-back channel changes, though no longer
  // than its own time limit.
  const isCatchingUp = getLoadingTeamChannelsSubject(serverUrl).pipe(map((loads) => loads > 0));
  return {
    channelsWithCalls: observeChannelsWithCalls(serverUrl),
    currentChannelId: observeCurrentChannelId(database).pipe(distinctUntilChanged()),
    currentUserId: observeCurrentUserId(database).pipe(distinctUntilChanged()),
    drafts: observeDrafts(database),
    isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
    lastUnreadChannelId: observeLastUnreadChannelId(database).pipe(distinctUntilChanged()),
    membersCounts: observeMembersCounts(database),
    onlyUnreads: observeOnlyUnreads(database).pipe(distinctUntilChanged()),
    preferences,
    showsArchived: observeConfigBooleanValue(database, 'ExperimentalViewArchivedChannels'),
    team: observeTeamState(database, isCatchingUp),
    unreadsOnTop: combineLatest([
      preferences,
      observeConfigBooleanValue(database, 'ExperimentalGroupUnreadChannels'),
    ]).pipe(
      map(([all, isDefault]) =>
        getSidebarPreferenceAsBool(all, Preferences.CHANNEL_SIDEBAR_GROUP_UNREADS, { defaultValue: isDefault }),
      ),
      distinctUntilChanged(),
    ),
    unsent: observeUnsentChannels(database),
  };
}

/**
 * Only these categories reach the list, so code that reads another one from `preferences` would
 * find nothing until it is added here. `limitOf` in `sections.ts`, for example, depends on
 * `SIDEBAR_SETTINGS`.
 */
const observePreferences = (database: Database) =>
  database
    .get<PreferenceModel>(PREFERENCE)
    .query(
      where(
        'category',
        oneOf([
          CHANNEL_APPROXIMATE_VIEW_TIME,
          CHANNEL_OPEN_TIME,
          DIRECT_CHANNEL_SHOW,
          GROUP_CHANNEL_SHOW,
          SIDEBAR_SETTINGS,
        ]),
      ),
    )
    .observeWithColumns(['value']);

/** The ids of the channels with a draft. */
const observeDrafts = (database: Database) =>
  database
    .get<DraftModel>(DRAFT)
    .query(where('root_id', ''))
    .observeWithColumns(['files', 'message', 'metadata'])
    .pipe(map((drafts) => new Set(drafts.filter(hasContent).map(({ channelId }) => channelId))));

/** The number of members of each group message, by channel id. */
const observeMembersCounts = (database: Database) =>
  database
    .observeSelect<{ id: string; members: number }>(
      `select c.id, count(*) as members from Channel c join ChannelMembership m on m.channel_id = c.id
       where c.type = ? group by c.id`,
      [General.GM_CHANNEL],
      { [CHANNEL]: ['type'], [CHANNEL_MEMBERSHIP]: ['channel_id'] },
    )
    .pipe(map((counts) => new Map(counts.map(({ id, members }) => [id, members]))));
