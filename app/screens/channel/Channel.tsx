import { useState } from 'react';
import { View } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { ConnectionBanner } from '@/components/banner/ConnectionBanner';
import { PostDraft } from '@/components/composer/PostDraft';
import { FreezeScreen } from '@/components/FreezeScreen';
import { ChannelPostList } from '@/components/post_list/ChannelPostList';
import { observeCurrentChannelId } from '@/database/queries/system';
import { useSafeAreaInsets } from '@/hooks/device';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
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
  channelId: string;
}

function ChannelView({ componentId, isTabletView, channelId }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const paddingTop = useDefaultHeaderHeight();
  const { left, right } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  const isSwitchingTeam = useTeamSwitch();
  const isSwitchingChannel = useChannelSwitch();
  const isReady = channelId !== '' && !isSwitchingTeam && !isSwitchingChannel;
  useShownChannel(channelId);
  return (
    <FreezeScreen>
      <View
        nativeID={isTabletView ? undefined : SecurityManagerSingleton.getShieldScreenId(componentId)}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.screen, { paddingTop }]}
      >
        <ChannelHeader {...{ channelId, componentId, isTabletView }} />
        <GMasDMNotice key={channelId} channelId={channelId} />
        {!isTabletView && <ConnectionBanner isPatient />}
        <View style={[styles.content, !isTabletView && { marginLeft: left, marginRight: right }]}>
          {isReady && (
            <ExtraKeyboardProvider key={`${serverUrl} ${channelId}`}>
              <ChannelHeaderBookmarks channelId={channelId} />
              <View style={styles.posts}>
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

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, sidebarBg }) => ({
  screen: { backgroundColor: sidebarBg, flex: 1 },
  content: {
    backgroundColor: centerChannelBg,
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    flex: 1,
    overflow: 'hidden',
  },
  posts: { flex: 1 },
}));
