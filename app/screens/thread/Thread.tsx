import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { ConnectionBanner } from '@/components/banner/ConnectionBanner';
import { PostDraft } from '@/components/composer/PostDraft';
import { FreezeScreen } from '@/components/FreezeScreen';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import type { PostModel } from '@/database/models/post';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observePost } from '@/database/queries/post';
import { useSafeAreaInsets } from '@/hooks/device';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { useDidUpdate } from '@/hooks/use_did_update';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { ThreadPostList } from './ThreadPostList';
import { useOpenThread } from './use_open_thread';

interface Props {
  componentId: string;
  rootId: string;
  rootPost?: PostModel;
  isCRTEnabled: boolean;
}

function ThreadView({ componentId, rootId, rootPost, isCRTEnabled }: Props) {
  const { left, right } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);

  useDidUpdate(() => {
    if (!rootPost) void popTopScreen(componentId);
  }, [rootPost]);

  useOpenThread(componentId, rootId, { isCRTEnabled });

  return (
    <FreezeScreen>
      <View
        nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={{ flex: 1, marginLeft: left, marginRight: right }}
      >
        <ConnectionBanner isPatient />
        <View style={styles.content}>
          <RoundedHeaderContext />
          {rootPost && (
            <ExtraKeyboardProvider key={rootPost.id}>
              <ThreadPostList rootPost={rootPost} />
              <FloatingCallContainer channelId={rootPost.channelId} />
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
  );
}

export const Thread = withObservables(['rootId'], ({ database, rootId }) => ({
  rootPost: observePost(database, rootId),
  isCRTEnabled: observeIsCRTEnabled(database),
}))(ThreadView);

const styles = StyleSheet.create({ content: { flex: 1 } });
