/*
 * Turns a channel into a set of streams and hands their latest values to `ChannelItemView` as
 * props. `withServerUrl` wraps `withObservables`, whose function builds the streams from the
 * database and the calls of that server. What the caller doesn't ask for becomes a constant
 * stream, so the view gets the same props either way. Many streams are narrowed to one value and
 * pass it on only when it differs, which spares the row needless redraws.
 */
import { distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { observeChannelsWithCalls } from '@/calls/views';
import { observeChanges } from '@/components/record_changes';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeIsMutedSetting, observeMyChannel, queryChannelMembers } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { queryDraft } from '@/database/queries/draft';
import { observeCurrentChannelId, observeCurrentUserId } from '@/database/queries/system';
import { observeTeam } from '@/database/queries/team';
import { observeUnsentChannels } from '@/database/queries/unsent';
import { observeUser } from '@/database/queries/user';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { ChannelItemView, type ChannelItemViewProps } from './ChannelItemView';
import { hasContent } from './draft_content';

/**
 * The caller gives the channel and the flags, and the wrappers add `database` and `serverUrl`. The
 * flags decide which queries are made at all, not just what is drawn.
 */
interface Given {
  database: Database;
  channel: ChannelItemViewProps['channel'];
  serverUrl: string;
  showTeamName?: boolean;
  /** Whether to highlight the current channel. */
  shouldHighlightActive?: boolean;
  /** Whether to show that the channel has unread messages or a draft, or is muted. */
  shouldHighlightState?: boolean;
}

/**
 * A channel's row that reads everything it shows. In a long list, read the data for all rows at once and draw
 * `ChannelItemView` instead: with a dozen streams for each of a thousand rows, every change to the database would be
 * slow.
 */
export const ChannelItem = withServerUrl(
  withObservables(
    ['channel', 'serverUrl', 'showTeamName', 'shouldHighlightActive', 'shouldHighlightState'],
    ({ database, channel, serverUrl, ...asked }: Given) => ({
      ...observeState(database, channel.id, { isAsked: asked.shouldHighlightState }),
      ...observeTeammate(database, channel),
      changes: observeChanges([channel]),
      currentUserId: observeCurrentUserId(database),
      hasCall: observeChannelsWithCalls(serverUrl).pipe(
        map((channels) => channel.id in channels),
        distinctUntilChanged(),
      ),
      isActive: asked.shouldHighlightActive ? observeIsCurrent(database, channel.id) : of(false),
      membersCount:
        channel.type === General.GM_CHANNEL ? queryChannelMembers(database, channel.id).observeCount() : of(0),
      teamDisplayName: asked.showTeamName ? observeTeamName(database, channel) : of(''),
    }),
  )(ChannelItemView),
);

/** Observes whether the channel is unread, muted or has a draft. Reads nothing unless `isAsked` is set. */
function observeState(database: Database, channelId: string, { isAsked = false }: { isAsked?: boolean } = {}) {
  // The keys match those of the full result below. With these constants the row shows no draft,
  // unsent message or mention, even if the database has some.
  if (!isAsked) {
    return {
      hasDraft: of(false),
      hasUnsent: of(false),
      isMuted: of(false),
      isUnread: of(false),
      mentionsCount: of(0),
    };
  }
  // Undefined when the user has no membership stored, hence the fallbacks below. Three values are
  // drawn from this record, and each is compared on its own: a rise from 2 to 3 mentions leaves
  // `isUnread` and `isMuted` silent.
  const myChannel = observeMyChannel(database, channelId);
  // A plain query reports drafts that are added or removed; the named columns make it report edits
  // too, as when an empty draft gets the text "Hello". Muting is read only while a membership
  // exists, and `switchMap` drops the settings' stream when the membership goes.
  return {
    hasDraft: queryDraft(database, channelId)
      .observeWithColumns(['message', 'files', 'metadata'])
      .pipe(
        map((drafts) => drafts.some(hasContent)),
        distinctUntilChanged(),
      ),
    hasUnsent: observeUnsentChannels(database).pipe(
      map((channels) => channels.has(channelId)),
      distinctUntilChanged(),
    ),
    isMuted: myChannel.pipe(
      map(Boolean),
      distinctUntilChanged(),
      switchMap((isMember) => (isMember ? observeIsMutedSetting(database, channelId) : of(false))),
    ),
    isUnread: myChannel.pipe(
      map((mine) => mine?.isUnread ?? false),
      distinctUntilChanged(),
    ),
    mentionsCount: myChannel.pipe(
      map((mine) => mine?.mentionsCount ?? 0),
      distinctUntilChanged(),
    ),
  };
}

/** Observes the other member of a direct message. */
function observeTeammate(database: Database, { name, type }: Given['channel']) {
  // Other channels read neither the config nor a user.
  if (type !== General.DM_CHANNEL) return { isCustomStatusEnabled: of(false), teammate: of(undefined) };
  // The channel's name holds both ids, so the current user's id is needed to pick the other:
  // `ann__me` gives `ann` for `me`. The teammate stays undefined until that user is stored, which
  // is when `DmAvatar` fetches them.
  return {
    isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
    teammate: observeCurrentUserId(database).pipe(
      distinctUntilChanged(),
      switchMap((userId) => observeUser(database, getUserIdFromChannelName(userId, name))),
    ),
  };
}

/**
 * Comparing before `distinctUntilChanged` matters in a list: going from c2 to c3 leaves the row of
 * c1 at false and emits nothing there.
 */
const observeIsCurrent = (database: Database, channelId: string): Observable<boolean> =>
  observeCurrentChannelId(database).pipe(
    map((currentId) => currentId === channelId),
    distinctUntilChanged(),
  );

function observeTeamName(database: Database, channel: Given['channel']): Observable<string> {
  // A stored model has `teamId` and a channel from the server has `team_id`; the check also
  // narrows the type.
  const teamId = 'teamId' in channel ? channel.teamId : channel.team_id;
  // A direct message can have an empty team id, and then there is no team to look up.
  if (!teamId) return of('');
  return observeTeam(database, teamId).pipe(
    map((team) => team?.displayName ?? ''),
    distinctUntilChanged(),
  );
}
