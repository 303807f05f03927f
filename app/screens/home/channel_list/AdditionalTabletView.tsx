/*
 * Fills the room beside the channel list with one of three screens that are imported on demand.
 * The pane's name is local state: the props choose it at mount, and after that `NAVIGATION_HOME`
 * events replace it. An effect passes the name on to the navigation store and to listeners of
 * `ACTIVE_SCREEN`. Two other effects look for a channel when the pane needs one, and fetch posts
 * when the server or the current channel changes.
 */
import { lazyView } from '@platform/navigation/lazy_view';
import { ScreenBoundary } from '@platform/navigation/ScreenBoundary';
import { type ComponentType, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { distinctUntilChanged, map } from 'rxjs';
import { fetchPostDataIfNeeded } from '@/actions/remote/entry/visible_posts';
import { openMissingChannel } from '@/actions/remote/missing_channel';
import { FloatingCallContainer } from '@/calls/views';
import { LateSpinner } from '@/components/LateSpinner';
import { Events, Navigation, Screens } from '@/constants';
import type { MainPane } from '@/constants/screens';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentChannelId, observeCurrentTeamId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';

interface Props {
  onTeam: boolean;
  currentChannelId: string;
  isCRTEnabled: boolean;
}

const Waiting = () => <LateSpinner color="buttonBg" />;
/**
 * The `Record` over `MainPane` makes the compiler demand an entry for a new pane name, so the
 * lookup by `name` below finds a component.
 */
const PANES: Record<MainPane, ComponentType<{ componentId: string; isTabletView: boolean }>> = {
  [Screens.CHANNEL]: lazyView(async () => (await import('@/screens/channel/Channel')).Channel, Waiting),
  [Screens.GLOBAL_THREADS]: lazyView(
    async () => (await import('@/screens/global_threads/GlobalThreads')).GlobalThreads,
    Waiting,
  ),
  [Screens.GLOBAL_DRAFTS]: lazyView(
    async () => (await import('@/screens/global_drafts/GlobalDrafts')).GlobalDrafts,
    Waiting,
  ),
};

function TabletPane({ onTeam, currentChannelId, isCRTEnabled }: Props) {
  const serverUrl = useServerUrl();
  // Read at mount only: collapsed threads without a current channel start at the threads, anything
  // else at the channel. A later change of these props doesn't move the user to another pane.
  const [name, setName] = useState<MainPane>(
    isCRTEnabled && !currentChannelId ? Screens.GLOBAL_THREADS : Screens.CHANNEL,
  );
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Navigation.NAVIGATION_HOME, (wanted) => {
      // An event without a pane name leaves the present pane in place.
      if (wanted) setName(wanted);
    });
    return () => subscription.remove();
  }, []);
  // Without collapsed threads no list of threads stands in for a channel.
  const needsChannel = !isCRTEnabled && name !== Screens.GLOBAL_DRAFTS;
  // Depends on the boolean and not on the name, so coming back from the drafts asks again, while a
  // change between the channel and the threads doesn't.
  useEffect(() => {
    if (needsChannel) void openMissingChannel();
  }, [needsChannel]);
  // Runs at mount too, so the initial pane is announced like later ones. The store is set first,
  // so a listener that reads it finds the new name.
  useEffect(() => {
    NavigationStoreSingleton.setTabletPane(name);
    DeviceEvents.emit(Events.ACTIVE_SCREEN, name);
  }, [name]);
  useEffect(() => {
    // Neither a switch of channels nor a sync loads a channel that shows by itself on a connected server: when that
    // server becomes active, or in place of a channel that went while another tab was in front.
    const isOpened = EphemeralStoreSingleton.isSwitchingToChannel(currentChannelId);
    // The connection is read at this moment and is no dependency: connecting later doesn't run the
    // effect again.
    if (!isOpened && WebsocketManagerSingleton.isConnected(serverUrl)) {
      void fetchPostDataIfNeeded(serverUrl);
    }
  }, [serverUrl, currentChannelId]);

  const Pane = PANES[name];
  // The key mounts the boundary and its pane anew when the name changes, so no state passes from
  // one pane to the next.
  return (
    <View style={styles.pane}>
      {onTeam && (
        <ScreenBoundary key={name}>
          <Pane componentId={name} isTabletView />
        </ScreenBoundary>
      )}
      {name !== Screens.CHANNEL && <FloatingCallContainer />}
    </View>
  );
}

/** The pane beside the channel list on a tablet. It shows what was opened from the list. */
export const AdditionalTabletView = withObservables([], ({ database }) => ({
  onTeam: observeCurrentTeamId(database).pipe(map(Boolean), distinctUntilChanged()),
  currentChannelId: observeCurrentChannelId(database).pipe(distinctUntilChanged()),
  isCRTEnabled: observeIsCRTEnabled(database),
}))(TabletPane);

const styles = StyleSheet.create({ pane: { flex: 1 } });
