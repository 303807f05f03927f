/*
 * Lays out the screen of the current channel: a header, a possible notice and connection banner,
 * and a rounded sheet with bookmarks, posts, a floating call and the composer. The channel's id
 * comes from the database, so the screen follows whatever channel becomes current. During a switch
 * of team or channel the header stays, while the contents of the sheet are taken away and mounted
 * again afterwards.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { ConnectionBanner } from '@/components/banner/ConnectionBanner';
import { PostDraft } from '@/components/composer/PostDraft';
import { useLeastHeights } from '@/components/composer/use_least_heights';
import { FreezeScreen } from '@/components/FreezeScreen';
import { ChannelPostList } from '@/components/post_list/ChannelPostList';
import { observeCurrentChannelId } from '@/database/queries/system';
import { useSafeAreaInsets } from '@/hooks/device';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { useIsCramped } from '@/hooks/keyboard';
import { useServerUrl } from '@/hooks/server_context';
import { useChannelSwitch, useTeamSwitch } from '@/hooks/use_switch';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { GMasDMNotice } from './GMasDMNotice';
import { ChannelHeader } from './header/ChannelHeader';
import { ChannelHeaderBookmarks } from './header/ChannelHeaderBookmarks';
import { useShownChannel } from './use_shown_channel';

interface Props {
  componentId: string;
  /** Whether the channel is shown beside the channel list. */
  isTabletView?: boolean;
  /**
   * Supplied by `withObservables`, not by the parent. It is empty while no channel is current.
   */
  channelId: string;
}

/**
 * The key on `ExtraKeyboardProvider` joins server and channel, so a change of either, say from `s1
 * c1` to `s1 c2`, mounts bookmarks, posts and composer anew, and no component state passes from
 * one channel to the next. The notice is keyed by channel for the same reason. Side insets are
 * applied only when the channel isn't shown beside the list.
 */
function ChannelView({ componentId, isTabletView, channelId }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const paddingTop = useDefaultHeaderHeight();
  const { left, right } = useSafeAreaInsets();
  // 0 until the first layout. The composer gets it as the height of its container.
  const [height, setHeight] = useState(0);
  // `all` is the least height of the whole sheet, `calls` that of the area with posts and the
  // floating call. The latter also decides whether the screen is cramped, in which case the
  // bookmarks give way.
  const least = useLeastHeights(channelId, { isChannelScreen: true });
  const isCramped = useIsCramped(least.calls);
  const isSwitchingTeam = useTeamSwitch();
  const isSwitchingChannel = useChannelSwitch();
  const isReady = channelId !== '' && !isSwitchingTeam && !isSwitchingChannel;
  // Called with an empty id too, so that the hook also learns of the gap between two channels.
  useShownChannel(channelId);
  return (
    <FreezeScreen>
      <View
        nativeID={isTabletView ? undefined : SecurityManagerSingleton.getShieldScreenId(componentId)}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.screen, { paddingTop }]}
      >
        <View style={styles.header}>
          <ChannelHeader {...{ channelId, componentId, isTabletView }} />
        </View>
        <GMasDMNotice key={channelId} channelId={channelId} />
        {!isTabletView && <ConnectionBanner isPatient />}
        <View
          style={[
            styles.content,
            isCramped && styles.cramped,
            { minHeight: least.all },
            !isTabletView && { marginLeft: left, marginRight: right },
          ]}
        >
          {isReady && (
            <ExtraKeyboardProvider key={`${serverUrl} ${channelId}`}>
              {!isCramped && <ChannelHeaderBookmarks channelId={channelId} />}
              <View style={[styles.posts, { minHeight: least.calls }]}>
                <ChannelPostList channelId={channelId} />
                <FloatingCallContainer channelId={channelId} />
              </View>
              <PostDraft
                channelId={channelId}
                containerHeight={height}
                isChannelScreen
                canShowPostPriority
                testID="channel.post_draft"
              />
            </ExtraKeyboardProvider>
          )}
        </View>
      </View>
    </FreezeScreen>
  );
}

/** The current channel. Its header, posts and composer each read their own data, so that none waits for another. */
export const Channel = withObservables([], ({ database }) => ({
  channelId: observeCurrentChannelId(database),
}))(ChannelView);

/**
 * `flex-end` holds the content to the lower edge, so when its least height exceeds the room, it
 * grows upwards over the header. That works because the header is positioned absolutely and comes
 * first in the tree.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, sidebarBg }) => ({
  screen: { backgroundColor: sidebarBg, flex: 1, justifyContent: 'flex-end' },
  // Below all else on the screen, which rises over it in a low window.
  header: { left: 0, position: 'absolute', right: 0, top: 0 },
  content: {
    backgroundColor: centerChannelBg,
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    flex: 1,
    overflow: 'hidden',
  },
  cramped: { overflow: 'visible' }, // suggestions may cover the header
  posts: { flex: 1 },
}));
