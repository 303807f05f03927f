import { useState } from 'react';
import { combineLatest, map } from 'rxjs';
import { wish } from '@/actions/wish/wish';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { NotificationLevel } from '@/constants';
import { observeChannelSettings, observeIsMutedSetting } from '@/database/queries/channel';
import { observeDefaultPushLevel, observeNotifiesAsDirect } from '@/database/queries/channel_notifications';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useSaveOnLeaving } from '@/screens/settings/leaving';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { getNotificationProps } from '@/utils/user/user';
import { type Choice, choiceOf, propsToSave } from './choice';
import { MutedBanner } from './MutedBanner';
import { NotifyAbout } from './NotifyAbout';
import { ThreadReplies } from './ThreadReplies';

const { ALL, NONE } = NotificationLevel;

interface Props {
  componentId: string;
  channelId: string;
  stored: ApiChannelNotifyProps;
  /** What applies to all channels for which the user has chosen nothing else. */
  defaults: Choice;
  isCRTEnabled: boolean;
  isMuted: boolean;
  notifiesAsDirect: boolean;
}

function ChannelNotificationPreferencesView(props: Props) {
  const { componentId, channelId, defaults, isCRTEnabled, isMuted, notifiesAsDirect } = props;
  const serverUrl = useServerUrl();
  const [stored] = useState(props.stored);
  const [initial] = useState(() => choiceOf(stored, defaults));
  const [choice, setChoice] = useState(initial);
  const { level, threadReplies } = choice;
  const isDefault = level === defaults.level && threadReplies === defaults.threadReplies;
  useSaveOnLeaving(componentId, () => {
    const isUnchanged = level === initial.level && threadReplies === initial.threadReplies;
    const value = isUnchanged ? undefined : propsToSave(choice, stored, { defaults, isCRTEnabled });
    if (value) void wish(serverUrl, { kind: 'channel_notify_props', subject: channelId, value, failure: NOT_SAVED });
  });
  return (
    <SettingContainer testID="push_notification_settings">
      <MutedBanner channelId={channelId} isMuted={isMuted} />
      <NotifyAbout
        defaultLevel={defaults.level}
        notifyLevel={level}
        onPress={(level) => setChoice({ ...choice, level })}
        onReset={isDefault ? undefined : () => setChoice(defaults)}
      />
      {isCRTEnabled && !notifiesAsDirect && level !== ALL && level !== NONE && (
        <ThreadReplies
          isSelected={threadReplies}
          onPress={(threadReplies) => setChoice({ ...choice, threadReplies })}
        />
      )}
    </SettingContainer>
  );
}

/** Which messages of one channel are pushed to the phone. Saves when the user goes back. */
export const ChannelNotificationPreferences = withObservables(['channelId'], ({ database, channelId }) => ({
  stored: observeChannelSettings(database, channelId).pipe(map((settings) => settings?.notifyProps ?? {})),
  defaults: combineLatest({
    level: observeDefaultPushLevel(database, channelId),
    threadReplies: observeCurrentUser(database).pipe(
      map((user) => (getNotificationProps(user).push_threads || ALL) === ALL),
    ),
  }),
  isCRTEnabled: observeIsCRTEnabled(database),
  isMuted: observeIsMutedSetting(database, channelId),
  notifiesAsDirect: observeNotifiesAsDirect(database, channelId),
}))(ChannelNotificationPreferencesView);

const NOT_SAVED = {
  id: t('channel_notification_preferences.save_failed'),
  defaultMessage: 'We couldn’t save your notification settings. Please check your connection and try again.',
};
