import { useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { threadSubtitle } from '@/actions/local/thread';
import { FloatingCallContainer } from '@/calls/views';
import { ConnectionBanner } from '@/components/banner/ConnectionBanner';
import { PostDraft } from '@/components/composer/PostDraft';
import { useLeastHeights } from '@/components/composer/use_least_heights';
import { FreezeScreen } from '@/components/FreezeScreen';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import type { PostModel } from '@/database/models/post';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observePost } from '@/database/queries/post';
import { useSafeAreaInsets } from '@/hooks/device';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { useChannelSubtitle } from '@/hooks/use_channel_subtitle';
import { useDidUpdate } from '@/hooks/use_did_update';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { ThreadPostList } from './ThreadPostList';
import { useOpenThread } from './use_open_thread';

interface Props {
  componentId: string;
  rootId: string;
  rootPost?: PostModel;
  isCRTEnabled: boolean;
}

function ThreadView({ componentId, rootId, rootPost, isCRTEnabled }: Props) {
  const styles = getStyleSheet(useTheme());
  const { locale } = useIntl();
  const { left, right } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  const least = useLeastHeights(rootPost?.channelId ?? '');

  useDidUpdate(() => {
    if (!rootPost) void popTopScreen(componentId);
  }, [rootPost]);

  useOpenThread(componentId, rootId, { isCRTEnabled });
  useChannelSubtitle(componentId, rootPost?.channelId, (channel) => threadSubtitle(locale, channel));

  return (
    <View style={styles.overTopBar}>
      <FreezeScreen>
        <View
          nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
          onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
          style={[styles.screen, { marginLeft: left, marginRight: right }]}
        >
          <ConnectionBanner isPatient />
          <View style={[styles.content, { minHeight: least.all }]}>
            <RoundedHeaderContext />
            {rootPost && (
              <ExtraKeyboardProvider key={rootPost.id}>
                <View style={[styles.posts, { minHeight: least.calls }]}>
                  <ThreadPostList rootPost={rootPost} />
                  <FloatingCallContainer channelId={rootPost.channelId} />
                </View>
                <PostDraft
                  channelId={rootPost.channelId}
                  rootId={rootPost.id}
                  containerHeight={height}
                  testID="thread.post_draft"
                />
              </ExtraKeyboardProvider>
            )}
          </View>
        </View>
      </FreezeScreen>
    </View>
  );
}

export const Thread = withObservables(['rootId'], ({ database, rootId }) => ({
  rootPost: observePost(database, rootId),
  isCRTEnabled: observeIsCRTEnabled(database),
}))(ThreadView);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  overTopBar: { flex: 1, zIndex: 2 }, // in a low window the composer may cover a part of the bar
  screen: { flex: 1, justifyContent: 'flex-end' },
  content: { backgroundColor: centerChannelBg, flex: 1 },
  posts: { flex: 1 },
}));
