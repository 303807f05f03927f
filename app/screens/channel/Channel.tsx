import { useState } from 'react';
import { View } from 'react-native';
import { distinctUntilChanged, map } from 'rxjs';
import { PostDraft } from '@/components/composer/PostDraft';
import { FreezeScreen } from '@/components/FreezeScreen';
import { NavHeader } from '@/components/header/NavHeader';
import { ChannelPostList } from '@/components/post_list/ChannelPostList';
import { observeCurrentChannel } from '@/database/queries/channel';
import { observeCurrentChannelId } from '@/database/queries/system';
import { useSafeAreaInsets } from '@/hooks/device';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { useEndOfSwitch } from './use_end_of_switch';

interface Props {
  componentId: string;
  /** Stands beside the channel list. */
  isTabletView?: boolean;
  channelId: string;
  displayName: string;
}

function ChannelView({ componentId, isTabletView, channelId, displayName }: Props) {
  const styles = getStyleSheet(useTheme());
  const paddingTop = useDefaultHeaderHeight();
  const { left, right } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  useEndOfSwitch(channelId);
  return (
    <FreezeScreen>
      <View
        nativeID={isTabletView ? undefined : SecurityManagerSingleton.getShieldScreenId(componentId)}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.screen, { paddingTop }]}
      >
        <NavHeader title={displayName} showBackButton={!isTabletView} onBackPress={() => popTopScreen(componentId)} />
        <View style={[styles.posts, !isTabletView && { marginLeft: left, marginRight: right }]}>
          <ExtraKeyboardProvider>
            {channelId !== '' && (
              <>
                <ChannelPostList key={channelId} channelId={channelId} />
                <PostDraft
                  channelId={channelId}
                  containerHeight={height}
                  isChannelScreen
                  canShowPostPriority
                  testID="channel.post_draft"
                />
              </>
            )}
          </ExtraKeyboardProvider>
        </View>
      </View>
    </FreezeScreen>
  );
}

/** The current channel. */
export const Channel = withObservables([], ({ database }) => ({
  channelId: observeCurrentChannelId(database),
  displayName: observeCurrentChannel(database).pipe(
    map((channel) => channel?.displayName ?? ''),
    distinctUntilChanged(),
  ),
}))(ChannelView);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  posts: { flex: 1 },
}));
