/*
 * Offers a single option in the channel's info that archives the channel or, if it is archived,
 * brings it back. The observed permissions decide whether the option appears and which of the
 * three steps at the end applies. A step holds its action and all its texts, so the view and
 * `useStep` treat archiving and unarchiving alike. A tap asks for confirmation, a yes runs the
 * action, and success closes the info screen while a failure is shown in an alert.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useIntl } from 'react-intl';
import { combineLatest, of, switchMap } from 'rxjs';
import { archiveChannel, unarchiveChannel } from '@/actions/remote/channel';
import { canLeave } from '@/components/channel/actions/LeaveChannelLabel';
import { OptionItem } from '@/components/option/OptionItem';
import { General, Permissions } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observePermissionForChannel, observePermissionForTeam } from '@/database/queries/role';
import { observeTeam } from '@/database/queries/team';
import { observeCurrentUser } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissModal } from '@/navigation/navigation';
import { alertErrorWithFallback } from '@/utils/alerts';
import { askYesOrNo } from './ask_yes_or_no';
import { observeDisplayName } from './observe_display_name';

/**
 * The ids and `type` come from the caller, the rest from the observables of `Archive`.
 */
interface Props {
  channelId: string;
  componentId: string;
  type: string;
  displayName: string;
  canArchive: boolean;
  canUnarchive: boolean;
  canViewArchivedChannels: boolean;
}

/**
 * The constants stand further down, which works because a type needs no value and the components
 * read them only when they render.
 */
type Step = typeof ARCHIVE | typeof ARCHIVE_AND_HIDE | typeof UNARCHIVE;

function ArchiveView(props: Props) {
  const { type, displayName, canArchive, canUnarchive, canViewArchivedChannels } = props;
  const intl = useIntl();
  // Both steps archive in the same way. They differ in the question, which tells the user whether
  // the contents remain accessible.
  const archiving = canViewArchivedChannels ? ARCHIVE : ARCHIVE_AND_HIDE;
  const step = canUnarchive ? UNARCHIVE : archiving;
  const take = useStep(step, props);
  const ask = usePreventDoubleTap(() => {
    // Every type other than an open channel is called private here.
    const term = intl.formatMessage(type === General.OPEN_CHANNEL ? PUBLIC_CHANNEL : PRIVATE_CHANNEL);
    // The term is in lower case within the sentence but not in the title: a public channel named
    // Harbour gives "Archive Public Channel" above "archive the public channel Harbour?".
    const question = intl.formatMessage(step.question, { term: term.toLowerCase(), name: displayName });
    askYesOrNo(intl, intl.formatMessage(step.title, { term }), { question, onYes: take });
  });
  // Comes after all hooks, since React needs them to run in the same order at each render,
  // including those that show nothing.
  if (!canArchive && !canUnarchive) return null;
  return <OptionItem type="default" action={ask} destructive icon={step.icon} label={intl.formatMessage(step.label)} />;
}

/** Archives a public or private channel, or brings an archived one back. */
export const Archive = withObservables(['channelId'], ({ database, channelId }) => ({
  displayName: observeDisplayName(database, channelId),
  canArchive: observeCanArchive(database, channelId),
  canUnarchive: observeCanUnarchive(database, channelId),
  canViewArchivedChannels: observeConfigBooleanValue(database, 'ExperimentalViewArchivedChannels'),
}))(ArchiveView);

function useStep({ action, label, failure }: Step, { channelId, componentId, displayName }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  return async () => {
    // The screen is closed only if it is still in front when the answer arrives, as the user may
    // have left it meanwhile.
    const { error } = await action(serverUrl, channelId);
    // The option's label serves as the alert's title, and `displayName` fills the placeholder in
    // the fallback text.
    if (error) alertErrorWithFallback(intl, error, { title: label, fallback: failure, values: { displayName } });
    else if (isInFront()) await dismissModal({ componentId });
  };
}

/**
 * Whenever the channel or the user changes, `switchMap` drops the previous permission and observes
 * the one that now applies.
 */
const observeCanArchive = (database: Database, channelId: string) =>
  combineLatest([observeChannel(database, channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) => {
      // Settles the answer without looking at roles: an archived channel can't be archived again,
      // and one that this user can't leave can't be archived either.
      if (!channel || !user || channel.deleteAt || !canLeave(channel, { isGuest: user.isGuest })) return of(false);
      const isPublic = channel.type === General.OPEN_CHANNEL;
      // Public and private channels have separate permissions, so a user may be able to archive
      // one kind but not the other.
      const permission = isPublic ? Permissions.DELETE_PUBLIC_CHANNEL : Permissions.DELETE_PRIVATE_CHANNEL;
      return observePermissionForChannel(database, channel, { user, permission, defaultValue: false });
    }),
  );

/**
 * Unarchiving depends on managing the team, not on a permission in the channel. The team is looked
 * up only for an archived channel; otherwise `of(undefined)` takes its place, because
 * `combineLatest` waits until each source has emitted.
 */
const observeCanUnarchive = (database: Database, channelId: string) =>
  observeChannel(database, channelId).pipe(
    switchMap((channel) =>
      combineLatest([
        channel?.deleteAt ? observeTeam(database, channel.teamId) : of(undefined),
        observeCurrentUser(database),
      ]),
    ),
    switchMap(([team, user]) =>
      observePermissionForTeam(database, team, { user, permission: Permissions.MANAGE_TEAM, defaultValue: false }),
    ),
  );

const PUBLIC_CHANNEL = { id: t('channel_info.public_channel'), defaultMessage: 'Public Channel' };
const PRIVATE_CHANNEL = { id: t('channel_info.private_channel'), defaultMessage: 'Private Channel' };

/**
 * The placeholders have to match the values given to them: `term` in the title, `term` and `name`
 * in the question, `displayName` in the failure.
 */
const ARCHIVE = {
  action: archiveChannel,
  icon: 'archive-outline',
  label: { id: t('channel_info.archive'), defaultMessage: 'Archive Channel' },
  title: { id: t('channel_info.archive_title'), defaultMessage: 'Archive {term}' },
  question: {
    id: t('channel_info.archive_description.can_view_archived'),
    defaultMessage:
      'This will archive the channel from the team. Channel contents will still be accessible by channel members.\n\nAre you sure you wish to archive the {term} {name}?',
  },
  failure: {
    id: t('channel_info.archive_failed'),
    defaultMessage: 'An error occurred trying to archive the channel {displayName}',
  },
} as const;
/**
 * The spread comes first, so that the question below replaces the one it brings along.
 */
const ARCHIVE_AND_HIDE = {
  ...ARCHIVE,
  question: {
    id: t('channel_info.archive_description.cannot_view_archived'),
    defaultMessage:
      'This will archive the channel from the team and remove it from the user interface. Archived channels can be unarchived if needed again.\n\nAre you sure you wish to archive the {term} {name}?',
  },
};
/**
 * Has the same keys as `ARCHIVE`, which lets the view use either without knowing which one it got.
 */
const UNARCHIVE = {
  action: unarchiveChannel,
  icon: 'archive-arrow-up-outline',
  label: { id: t('channel_info.unarchive'), defaultMessage: 'Unarchive Channel' },
  title: { id: t('channel_info.unarchive_title'), defaultMessage: 'Unarchive {term}' },
  question: {
    id: t('channel_info.unarchive_description'),
    defaultMessage: 'Are you sure you want to unarchive the {term} {name}?',
  },
  failure: {
    id: t('channel_info.unarchive_failed'),
    defaultMessage: 'An error occurred trying to unarchive the channel {displayName}',
  },
} as const;
