/*
 * Introduces a channel that is neither a direct or group message nor Town Square. The wrapper
 * observes the creator, the name format and the time zone, and the view turns them into a title, a
 * sentence about the creation, a welcome and the permitted actions. What differs between public
 * and private lies in two constants of the same shape, so the view chooses once and then reads
 * `kind`. A creator missing from the database is requested, and the name appears through the
 * observed record.
 */
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { fetchChannelCreator } from '@/actions/remote/load_channels';
import { General, Permissions } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { RoleModel } from '@/database/models/role';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { observeTeammateNameDisplay, observeTimezone, observeUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { formatDate } from '@/utils/time/time_text';
import { hasPermission } from '@/utils/user/role';
import { displayUsername } from '@/utils/user/user';
import { ChannelIllustration } from './ChannelIllustration';
import { IntroOptions } from './IntroOptions';
import { getIntroStyles } from './intro_styles';

/**
 * `creator` is undefined both if the channel names nobody and if the named user isn't stored.
 */
interface Props {
  channel: ChannelModel;
  roles: RoleModel[];
  creator?: UserModel;
  teammateNameDisplay: string;
  timezone: string;
}

function PublicOrPrivateChannelView({ channel, roles, creator, teammateNameDisplay, timezone }: Props) {
  const { id, displayName, creatorId, createAt, deleteAt } = channel;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const styles = getIntroStyles(useTheme());
  // Whatever isn't open counts as private here. That holds because `Intro` has already taken out
  // direct and group messages.
  const kind = channel.type === General.OPEN_CHANNEL ? PUBLIC : PRIVATE;
  // An archived channel has a `deleteAt` other than 0, which refuses both actions whatever the
  // roles allow.
  const may = (permission: string) => !deleteAt && hasPermission(roles, permission);

  // Tells a creator who isn't stored from a channel without one: an empty `creatorId` gives false
  // and so no request.
  const lacksCreator = Boolean(creatorId) && !creator;
  // Once the creator is stored, the flag turns false and the effect runs again without a request.
  // A render that changes none of the three values doesn't ask again.
  useEffect(() => {
    if (lacksCreator) void fetchChannelCreator(serverUrl, id);
  }, [lacksCreator, serverUrl, id]);

  // Until the creator is known the sentence leaves the name out. `CREATED_ON` has no {creator}, so
  // the extra value does no harm there.
  const created = intl.formatMessage(creator ? CREATED_BY : CREATED_ON, {
    creator: displayUsername(creator, { locale: intl.locale, teammateNameDisplay }),
    date: formatDate(intl, createAt, { format: DATE, timezone }),
  });
  return (
    <>
      <ChannelIllustration badge={kind.glyph} />
      <View style={styles.titleRow}>
        <Text style={styles.title}>{displayName}</Text>
      </View>
      <Text style={styles.created}>
        <GlimmarkIcon name={kind.glyph} size={12} /> {intl.formatMessage(kind.name)} {created}
      </Text>
      <Text style={styles.message}>
        {intl.formatMessage(WELCOME, { displayName })} {intl.formatMessage(kind.advice)}
      </Text>
      <IntroOptions channelId={id} canAddMembers={may(kind.manageMembers)} header={may(kind.manageProperties)} />
    </>
  );
}

export const PublicOrPrivateChannel = withObservables(
  ['channel'],
  ({ database, channel }: { database: Database; channel: ChannelModel }) => ({
    creator: observeUser(database, channel.creatorId),
    teammateNameDisplay: observeTeammateNameDisplay(database),
    timezone: observeTimezone(database),
  }),
)(PublicOrPrivateChannelView);

const DATE = { year: 'numeric', month: 'long', day: 'numeric' } as const;
/**
 * Begins in lower case because it follows the kind: 'Public Channel created by bob on July 1,
 * 2025.'
 */
const CREATED_BY = { id: t('intro.created_by'), defaultMessage: 'created by {creator} on {date}.' };
const CREATED_ON = { id: t('intro.created_on'), defaultMessage: 'created on {date}.' };
const WELCOME = { id: t('intro.welcome'), defaultMessage: 'Welcome to {displayName} channel.' };

/**
 * The glyph serves twice, as the badge on the illustration and before the line about the creation.
 */
const PUBLIC = {
  glyph: 'globe',
  name: { id: t('intro.public_channel'), defaultMessage: 'Public Channel' },
  advice: {
    id: t('intro.welcome.public'),
    defaultMessage: 'Add some more team members to the channel or start a conversation below.',
  },
  manageMembers: Permissions.MANAGE_PUBLIC_CHANNEL_MEMBERS,
  manageProperties: Permissions.MANAGE_PUBLIC_CHANNEL_PROPERTIES,
} as const;
/**
 * Needs the same keys as `PUBLIC`, since the view reads them without asking which of the two it
 * has.
 */
const PRIVATE = {
  glyph: 'lock',
  name: { id: t('intro.private_channel'), defaultMessage: 'Private Channel' },
  advice: {
    id: t('intro.welcome.private'),
    defaultMessage: 'Only invited members can see messages posted in this private channel.',
  },
  manageMembers: Permissions.MANAGE_PRIVATE_CHANNEL_MEMBERS,
  manageProperties: Permissions.MANAGE_PRIVATE_CHANNEL_PROPERTIES,
} as const;
