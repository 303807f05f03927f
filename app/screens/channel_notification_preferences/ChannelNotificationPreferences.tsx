import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { combineLatest, map } from 'rxjs';
import { updateChannelNotifyProps } from '@/actions/remote/channel';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { NotificationLevel } from '@/constants';
import { observeChannelSettings, observeIsMutedSetting } from '@/database/queries/channel';
import { observeDefaultPushLevel, observeNotifiesAsDirect } from '@/database/queries/channel_notifications';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUser } from '@/database/queries/user';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useBackNavigation } from '@/hooks/use_back_navigation';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { popTopScreen } from '@/navigation/navigation';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { alertErrorWithFallback } from '@/utils/alerts';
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
  /** The user's choice for all channels. */
  defaults: Choice;
  isCRTEnabled: boolean;
  isMuted: boolean;
  notifiesAsDirect: boolean;
}

function ChannelNotificationPreferencesView(props: Props) {
  const { channelId, stored, defaults, isCRTEnabled, isMuted, notifiesAsDirect } = props;
  const [choice, setChoice] = useState(() => choiceOf(stored, defaults));
  const { level, threadReplies } = choice;
  const isDefault = level === defaults.level && threadReplies === defaults.threadReplies;
  useSavingOnBack(choice, props);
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

/** The screen doesn't wait for the server; a failure is told wherever the user is by then. */
function useSavingOnBack(choice: Choice, { componentId, channelId, stored, defaults, isCRTEnabled }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const hasLeft = useRef(false);
  async function leave() {
    if (hasLeft.current) return;
    hasLeft.current = true;
    void popTopScreen(componentId);
    const changed = propsToSave(choice, stored, { defaults, isCRTEnabled });
    if (!changed) return;
    const { error } = await updateChannelNotifyProps(serverUrl, channelId, changed);
    if (error) alertErrorWithFallback(intl, error, { fallback: NOT_SAVED });
  }
  useBackNavigation(leave);
  useAndroidHardwareBackHandler(componentId, leave);
}

const NOT_SAVED = {
  id: t('channel_notification_preferences.save_failed'),
  defaultMessage: 'We couldn’t save your notification settings. Please check your connection and try again.',
};
