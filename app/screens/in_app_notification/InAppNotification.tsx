import { movementTime } from '@platform/device/reduced_motion';
import { useRef } from 'react';
import { Pressable, StyleSheet, Text, View, type ViewInstance } from 'react-native';
import { openNotification } from '@/actions/remote/notification';
import { dimsOnPress } from '@/components/press_feedback';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { callsHeight, useBannerPlace } from '@/hooks/banner_place';
import { DatabaseProvider } from '@/hooks/database_context';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useObserved } from '@/hooks/use_observed';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissOverlay } from '@/navigation/navigation';
import { typography } from '@/theme/typography';
import type { ReceivedNotification } from '@/utils/notification';
import { changeOpacity } from '@/utils/theme/color';
import { secureGetFromRecord } from '@/utils/values';
import { NotificationIcon } from './NotificationIcon';
import { SLIDE_MS, useBannerStay } from './use_banner_stay';

interface Props {
  componentId: string;
  notification: ReceivedNotification;
  serverUrl: string;
  /** Given if the user has several servers. */
  serverName?: string;
}

/** A banner for a message in another channel, while the app is in front. A tap opens the message. */
export function InAppNotification({ componentId, notification, serverName, serverUrl }: Props) {
  const { channel_id, channel_name, message } = notification.payload ?? {};
  const banner = useRef<ViewInstance>(null);
  const isLeaving = useBannerStay(banner, componentId);
  const place = useBannerPlace();
  const belowCalls = useObserved(callsHeight.observe, [], { fallback: callsHeight.get() });
  const open = usePreventDoubleTap(async () => {
    await dismissOverlay(componentId);
    if (channel_id) await openNotification(serverUrl, notification);
  });
  return (
    <View
      ref={banner}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      role="alert"
      style={[styles.place, place, { top: belowCalls }]}
    >
      <Pressable onPress={open} role="button" style={dimsOnPress([styles.touched, isLeaving && styles.untouched])}>
        <View style={[styles.banner, isLeaving && styles.hidden]}>
          <SenderIcon notification={notification} serverUrl={serverUrl} />
          <View style={styles.texts}>
            <Text numberOfLines={1} style={styles.title}>
              {channel_name}
            </Text>
            <Text numberOfLines={2} style={styles.message}>
              {message}
            </Text>
            {serverName && (
              <Text numberOfLines={1} style={styles.server}>
                {serverName}
              </Text>
            )}
          </View>
        </View>
      </Pressable>
    </View>
  );
}

/** The picture of the sender. The message may come from another server than the active one. */
function SenderIcon({ notification, serverUrl }: Pick<Props, 'notification' | 'serverUrl'>) {
  const { from_webhook, override_icon_url, sender_id = '', use_user_icon } = notification.payload ?? {};
  const server = secureGetFromRecord(DatabaseManagerSingleton.serverDatabases, serverUrl);
  if (!server) return null;
  return (
    <DatabaseProvider database={server.database}>
      <NotificationIcon
        fromWebhook={from_webhook === 'true'}
        overrideIconUrl={override_icon_url}
        senderId={sender_id}
        serverUrl={serverUrl}
        useUserIcon={use_user_icon === 'true'}
      />
    </DatabaseProvider>
  );
}

const away = { opacity: 0, transform: [{ translateY: '-100%' }] };

const styles = StyleSheet.create({
  /** Stays until the end: else a finger that is on its way would press what lies below. */
  place: { alignSelf: 'center' },
  /** Can be pressed until the banner is out of sight. */
  touched: { borderRadius: 12, transitionDuration: `${SLIDE_MS}ms`, transitionProperty: 'visibility' },
  untouched: { visibility: 'hidden' },
  hidden: { ...away, pointerEvents: 'none' },
  banner: {
    alignItems: 'center',
    animationDuration: movementTime(SLIDE_MS),
    animationKeyframes: { from: away },
    backgroundColor: '#1f1f1f',
    borderColor: changeOpacity('#ffffff', 0.16), // its edge on a dark screen
    borderRadius: 12,
    borderWidth: 1,
    flexDirection: 'row',
    gap: 10,
    padding: 10,
    transitionDuration: `${SLIDE_MS}ms`,
    transitionProperty: 'opacity, transform',
  },
  texts: { flex: 1 },
  title: { ...typography('Body', 100, 'SemiBold'), color: '#ffffff' },
  message: { ...typography('Body', 100), color: '#ffffff', fontSize: 13 },
  server: { ...typography('Body', 25), color: changeOpacity('#ffffff', 0.64) },
});
