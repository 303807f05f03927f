/*
 * Draws the modal with a channel's details and actions from values that withObservables keeps in
 * step with the store. The channel's type does double duty: it decides which sections appear, and
 * its absence means that the channel is gone. In that case the content is dropped and the modal
 * dismissed. One close function, made by useClosing, serves the close button, the vanished channel
 * and the rows that leave the screen after an action. The channel's counts are requested from the
 * server on mounting and again if the server or channel changes.
 */
import { useCallback, useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { distinctUntilChanged, map } from 'rxjs';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { ChannelInfoEnableCalls, useAreCallsEnabled } from '@/calls/views';
import { ChannelBookmarks } from '@/components/bookmark/ChannelBookmarks';
import { ChannelActions } from '@/components/channel/actions/ChannelActions';
import { OptionSeparator } from '@/components/option/OptionSeparator';
import { General } from '@/constants';
import { COLUMN } from '@/constants/view';
import { observeCanAddBookmarks } from '@/database/queries/bookmark';
import { observeChannel } from '@/database/queries/channel';
import { GM_AS_DM_VERSION, observeConfigBooleanValue, observeIsServerVersion } from '@/database/queries/config';
import { observeCurrentUser } from '@/database/queries/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { ChannelInfoAppBindings } from './ChannelInfoAppBindings';
import { ConvertToChannelLabel } from './ConvertToChannelLabel';
import { DestructiveOptions } from './DestructiveOptions';
import { Extra } from './Extra';
import { Options } from './options/Options';
import { Title } from './title/Title';

/**
 * The first three values come from whoever opens the screen; the others are observed from the
 * database by the wrapper below.
 */
interface Props {
  componentId: string;
  closeButtonId: string;
  channelId: string;
  /** Undefined once the channel has been removed from the store. */
  type?: string;
  /**
   * Counts only while isBookmarksEnabled is true, since the bookmarks aren't drawn otherwise.
   */
  canAddBookmarks: boolean;
  isBookmarksEnabled: boolean;
  isConvertGMFeatureAvailable: boolean;
  /**
   * False as long as no current user is known.
   */
  isGuestUser: boolean;
}

function ChannelInfoView({ componentId, closeButtonId, channelId, type, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const { bottom, left, right } = useSafeAreaInsets();
  // Hooks must run on every render in the same order, so this one is called even when the type is
  // undefined and can't move below a check for it.
  const callsEnabled = useAreCallsEnabled(channelId, { channelType: type });
  // A channel that isn't in the store at all has no type either, so opening the screen for one
  // closes it straight away.
  const close = useClosing(componentId, closeButtonId, { isChannelGone: !type });
  // No event tells that files were sent or deleted.
  useEffect(() => void fetchChannelStats(serverUrl, channelId), [serverUrl, channelId]);
  // All three conditions must hold. A guest in a group message, for example, gets false on any
  // server version, which hides both the row and the separator that belongs to it.
  const canConvertGM = type === General.GM_CHANNEL && props.isConvertGMFeatureAvailable && !props.isGuestUser;
  // The outer view is drawn even without a channel, so the background and the native id stay in
  // place while the modal is being dismissed. The sections inside need a type and go at once.
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
    >
      {type && (
        <ScrollView alwaysBounceVertical={false} contentContainerStyle={styles.content}>
          <Title channelId={channelId} />
          {props.isBookmarksEnabled && (
            <ChannelBookmarks canAddBookmarks={props.canAddBookmarks} channelId={channelId} showInInfo />
          )}
          <ChannelActions callsEnabled={callsEnabled} channelId={channelId} dismissChannelInfo={close} inModal />
          <Extra channelId={channelId} />
          <OptionSeparator />
          <Options callsEnabled={callsEnabled} channelId={channelId} type={type} />
          <OptionSeparator />
          {canConvertGM && (
            <>
              <ConvertToChannelLabel channelId={channelId} />
              <OptionSeparator />
            </>
          )}
          <ChannelInfoEnableCalls channelId={channelId} serverUrl={serverUrl} />
          <ChannelInfoAppBindings channelId={channelId} dismissChannelInfo={close} serverUrl={serverUrl} />
          <DestructiveOptions channelId={channelId} componentId={componentId} type={type} />
        </ScrollView>
      )}
    </View>
  );
}

/** A channel's information, and all that the user may do with it. */
export const ChannelInfo = withObservables(['channelId'], ({ database, channelId }) => ({
  type: observeChannel(database, channelId).pipe(
    map((channel) => channel?.type),
    distinctUntilChanged(),
  ),
  canAddBookmarks: observeCanAddBookmarks(database, channelId),
  isBookmarksEnabled: observeConfigBooleanValue(database, 'FeatureFlagChannelBookmarks'),
  isConvertGMFeatureAvailable: observeIsServerVersion(database, ...GM_AS_DM_VERSION),
  isGuestUser: observeCurrentUser(database).pipe(
    map((user) => user?.isGuest ?? false),
    distinctUntilChanged(),
  ),
}))(ChannelInfoView);

/** Closes the screen, and the screens opened from it, when the channel is gone. */
function useClosing(componentId: string, closeButtonId: string, { isChannelGone }: { isChannelGone: boolean }) {
  // Keeps its identity while componentId stays the same. A new function on each render would run
  // the effect below again each time and, for a missing channel, dismiss the modal repeatedly.
  const close = useCallback(() => dismissModal({ componentId }), [componentId]);
  useModalClosing({ componentId, closeButtonId }, close);
  // Dismissing is a side effect, so it waits until the render is done. The promise is discarded
  // with void, as an effect may return nothing but a cleanup function.
  useEffect(() => {
    if (isChannelGone) void close();
  }, [isChannelGone, close]);
  // Handed on to the channel actions and the app rows, which await or trigger the same dismissal.
  return close;
}

/**
 * The safe area's paddings aren't here because they depend on the device and are added at render
 * time. In content, the paddings follow the spread, so they win over any that COLUMN may set.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  content: { ...COLUMN, paddingBottom: 16, paddingHorizontal: 20 },
}));
