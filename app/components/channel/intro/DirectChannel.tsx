import { type ReactNode, useEffect } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { map, of, switchMap } from 'rxjs';
import { fetchProfilesInChannel } from '@/actions/remote/user';
import { FormattedText } from '@/components/formatted/FormattedText';
import { BotTag } from '@/components/user/BotTag';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { observeChannelSettings, queryUsersOnChannel } from '@/database/queries/channel';
import { observeHasGMasDMFeature } from '@/database/queries/config';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeCurrentUser, observeUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { Group } from './Group';
import { getGMIntroMessageSpecificPart } from './group_notifications';
import { IntroOptions } from './IntroOptions';
import { getIntroStyles } from './intro_styles';
import { Member } from './Member';

interface Props {
  channel: ChannelModel;
  currentUser?: UserModel;
  members: UserModel[];
  /** The other member of a direct message. */
  partner?: UserModel;
  hasGMasDMFeature: boolean;
  channelNotifyProps?: Partial<ApiChannelNotifyProps>;
}

function DirectChannelView(props: Props) {
  const { channel, currentUser, members, partner } = props;
  const serverUrl = useServerUrl();
  const styles = getIntroStyles(useTheme());
  const isGroup = channel.type !== General.DM_CHANNEL;
  const others = members.filter(({ id }) => id !== currentUser?.id);

  const lacksPeople = isGroup ? !others.length : !partner;
  useEffect(() => {
    if (lacksPeople) void fetchProfilesInChannel(serverUrl, channel.id, { excludeUserId: currentUser?.id });
  }, [lacksPeople, serverUrl, channel.id, currentUser?.id]);

  return (
    <>
      {isGroup ? <Group users={others} /> : <Member channelId={channel.id} user={partner} />}
      <View style={styles.titleRow}>
        <Text style={[styles.title, isGroup && styles.groupTitle]}>{channel.displayName}</Text>
        {partner?.isBot && <BotTag />}
      </View>
      {isGroup ? (
        <GroupMessage {...props} />
      ) : (
        <FormattedText {...DIRECT} style={styles.message} values={{ teammate: channel.displayName }} />
      )}
      <IntroOptions channelId={channel.id} favorite header />
    </>
  );
}

/** The beginning of a direct or group message. */
export const DirectChannel = withObservables(
  ['channel'],
  ({ database, channel }: { database: Database; channel: ChannelModel }) => ({
    currentUser: observeCurrentUser(database),
    members: queryUsersOnChannel(database, channel.id).observeWithColumns(['last_picture_update']),
    partner: observeCurrentUserId(database).pipe(
      switchMap((id) =>
        channel.type === General.DM_CHANNEL
          ? observeUser(database, getUserIdFromChannelName(id, channel.name))
          : of(undefined),
      ),
    ),
    hasGMasDMFeature: observeHasGMasDMFeature(database),
    channelNotifyProps: observeChannelSettings(database, channel.id).pipe(map((settings) => settings?.notifyProps)),
  }),
)(DirectChannelView);

function GroupMessage({ currentUser, channelNotifyProps, hasGMasDMFeature }: Props) {
  const { formatMessage } = useIntl();
  const styles = getIntroStyles(useTheme());
  if (!hasGMasDMFeature) return <FormattedText {...GROUP_OF_OLD} style={styles.message} />;
  const b = (words: ReactNode[]) => <Text style={styles.bold}>{words}</Text>;
  return (
    <Text style={styles.message}>
      {formatMessage(GROUP)}{' '}
      <FormattedText {...getGMIntroMessageSpecificPart(currentUser?.notifyProps, channelNotifyProps)} values={{ b }} />
    </Text>
  );
}

const DIRECT = {
  id: t('intro.direct_message'),
  defaultMessage:
    'This is the start of your conversation with {teammate}. Messages and files shared here are not shown to anyone else.',
};
const GROUP = {
  id: t('intro.group_message.common'),
  defaultMessage: 'This is the start of your conversation with this group.',
};
const GROUP_OF_OLD = {
  id: t('intro.group_message.after_gm_as_dm'),
  defaultMessage:
    'This is the start of your conversation with this group. Messages and files shared here are not shown to anyone else outside of the group.',
};
