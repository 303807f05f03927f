/*
 * Lets the user choose which messages of one channel are pushed. The stored props and the defaults
 * are observed, the view works out from them the levels in force, and each press goes out through
 * wish. The view holds no choice of its own, so the options follow the observed props. The
 * defaults are emitted once both of their parts are known, and push_threads falls back to ALL when
 * the user has none.
 */
import { combineLatest, map } from 'rxjs';
import { wish } from '@/actions/wish/wish';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { NotificationLevel } from '@/constants';
import { observeChannelSettings, observeIsMutedSetting } from '@/database/queries/channel';
import { observeDefaultPushLevel, observeNotifiesAsDirect } from '@/database/queries/channel_notifications';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { useChannelSubtitle } from '@/hooks/use_channel_subtitle';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SilentDeviceNotice } from '@/screens/settings/notifications/SilentDeviceNotice';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { effectivePushLevel } from '@/utils/channel/channel_notifications';
import { getNotificationProps } from '@/utils/user/user';
import { MutedBanner } from './MutedBanner';
import { NotifyAbout } from './NotifyAbout';
import { ThreadReplies } from './ThreadReplies';

/**
 * DEFAULT is a value to store, meaning that the channel follows the default; the other three are
 * actual levels.
 */
const { ALL, DEFAULT, MENTION, NONE } = NotificationLevel;

interface Props {
  componentId: string;
  channelId: string;
  stored: ApiChannelNotifyProps;
  /** What applies to all channels for which the user has chosen nothing else. */
  defaults: { push: string; push_threads: string };
  isCRTEnabled: boolean;
  isMuted: boolean;
  notifiesAsDirect: boolean;
}

function ChannelNotificationPreferencesView(props: Props) {
  const { channelId, defaults, isCRTEnabled, isMuted, notifiesAsDirect, stored } = props;
  const serverUrl = useServerUrl();
  useChannelSubtitle(props.componentId, channelId);
  // The options need an actual level to compare with, so stored props are resolved against the
  // defaults first.
  const level = effectivePushLevel(stored.push, defaults.push);
  const threads = effectivePushLevel(stored.push_threads, defaults.push_threads);
  // Compares the levels in force and not the stored props. When both match, onReset is undefined
  // and the reset link goes away.
  const isDefault = level === defaults.push && threads === defaults.push_threads;
  // Sends just the keys that a press changes. With MENTION as the default, pressing MENTION sends
  // { push: DEFAULT } and pressing NONE sends { push: NONE }. A reset puts both keys in one wish.
  const save = (value: Record<string, string>) =>
    void wish(serverUrl, { kind: 'channel_notify_props', subject: channelId, value, failure: NOT_SAVED });
  // The switch for thread replies needs CRT and a channel that doesn't notify as a direct one. It
  // is also left out at ALL and at NONE, so among the offered levels it belongs to MENTION. It
  // reads as on when threads is ALL, and turning it off stores MENTION.
  return (
    <SettingContainer testID="push_notification_settings">
      <SilentDeviceNotice />
      <MutedBanner channelId={channelId} isMuted={isMuted} />
      <NotifyAbout
        defaultLevel={defaults.push}
        notifyLevel={level}
        onPress={(push) => save({ push: push === defaults.push ? DEFAULT : push })} // so that it remains the default
        onReset={isDefault ? undefined : () => save({ push: DEFAULT, push_threads: DEFAULT })}
      />
      {isCRTEnabled && !notifiesAsDirect && level !== ALL && level !== NONE && (
        <ThreadReplies isSelected={threads === ALL} onPress={(isOn) => save({ push_threads: isOn ? ALL : MENTION })} />
      )}
    </SettingContainer>
  );
}

/** Which messages of one channel are pushed to the phone. Each press is saved at once. */
export const ChannelNotificationPreferences = withObservables(['channelId'], ({ database, channelId }) => ({
  stored: observeChannelSettings(database, channelId).pipe(map((settings) => settings?.notifyProps ?? {})),
  defaults: combineLatest({
    push: observeDefaultPushLevel(database, channelId),
    push_threads: observeCurrentUser(database).pipe(map((user) => getNotificationProps(user).push_threads || ALL)),
  }),
  isCRTEnabled: observeIsCRTEnabled(database),
  isMuted: observeIsMutedSetting(database, channelId),
  notifiesAsDirect: observeNotifiesAsDirect(database, channelId),
}))(ChannelNotificationPreferencesView);

const NOT_SAVED = {
  id: t('channel_notification_preferences.save_failed'),
  defaultMessage: 'We couldn’t save your notification settings. Please check your connection and try again.',
};
