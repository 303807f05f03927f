/*
 * Picks the body of the share page by the stage in the shared state and keeps the sending state
 * above it, whatever the stage is.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useTheme } from '@/theme/theme_context';
import { NoMemberships, NoServers, Unreadable } from './Notices';
import { SendingState } from './SendingState';
import { ShareScreen } from './ShareScreen';
import { useShareExtensionState } from './state';

/**
 * Needs an entry for each stage, since React can't render an undefined component. `Reading` can be
 * named before its declaration because functions are hoisted.
 */
const BY_STAGE = {
  reading: Reading,
  unreadable: Unreadable,
  noServers: NoServers,
  noMemberships: NoMemberships,
  ready: ShareScreen,
};

/** The first screen of a share: its content, or why it can't be sent anywhere. */
export function ShareExtension() {
  const Body = BY_STAGE[useShareExtensionState(({ stage }) => stage)];
  return (
    <View style={styles.fill}>
      <SendingState />
      <Body />
    </View>
  );
}

function Reading() {
  return <ActivityIndicator color={useTheme().buttonBg} size="large" style={styles.fill} />;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
