import { useAwaitedAnswer } from '@platform/navigation/use_awaited_answer';
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { of, switchMap } from 'rxjs';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { Button } from '@/components/Button';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { Screens } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { PostModel } from '@/database/models/post';
import { observeChannel } from '@/database/queries/channel';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observePost } from '@/database/queries/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissModal } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { LinkedPosts } from './LinkedPosts';
import { CardFooter, PermalinkCard } from './PermalinkCard';
import { PermalinkError } from './PermalinkError';
import { useLinkedPost } from './use_linked_post';

interface Props {
  postId: string;
  teamName?: string;
  /** `post` and `channel` are undefined until they are stored. */
  post?: PostModel;
  channel?: ChannelModel;
  isCRTEnabled: boolean;
}

function PermalinkView({ postId, teamName = '', post, channel, isCRTEnabled }: Props) {
  const { stage, join, retry } = useLinkedPost(postId, teamName, { isCRTEnabled });
  useAwaitedAnswer(stage.name === 'loading');
  const close = useCallback(() => void dismissModal({ componentId: Screens.PERMALINK }), []);
  useAndroidHardwareBackHandler(Screens.PERMALINK, close);
  return (
    <PermalinkCard
      channelName={channel?.displayName ?? ''}
      isThread={isCRTEnabled && Boolean(post?.rootId)}
      hasDivider={stage.name === 'posts' && Boolean(channel?.displayName)}
      onClose={close}
    >
      {stage.name === 'loading' && <Loading containerStyle={styles.loading} />}
      {stage.name === 'failed' && <ServerLoadError isOnCenterBg error={stage.failure} onRetry={retry} />}
      {stage.name === 'not_viewable' && <PermalinkError onClose={close} onJoin={join} />}
      {stage.name === 'prompt' && <PermalinkError prompt={stage.prompt} onClose={close} onJoin={join} />}
      {stage.name === 'posts' && (
        <>
          <LinkedPosts {...stage.location} postIds={stage.postIds} highlightedId={postId} />
          <Jump channel={channel} />
        </>
      )}
    </PermalinkCard>
  );
}

/** The button that opens the post's channel. Switching to a channel closes all modals, including this one. */
function Jump({ channel }: { channel?: ChannelModel }) {
  const serverUrl = useServerUrl();
  const jump = usePreventDoubleTap(
    () => channel && switchToChannelById(serverUrl, channel.id, { teamId: channel.teamId }),
  );
  const text = useIntl().formatMessage({ id: t('mobile.search.jump'), defaultMessage: 'Jump to recent messages' });
  return (
    <CardFooter>
      <Button theme={useTheme()} size="lg" text={text} onPress={jump} />
    </CardFooter>
  );
}

/** Shows the linked post among its neighbours, or the reason why it can't be shown. */
export const Permalink = withObservables(['postId'], ({ database, postId }) => {
  const post = observePost(database, postId);
  return {
    post,
    channel: post.pipe(switchMap((stored) => (stored ? observeChannel(database, stored.channelId) : of(undefined)))),
    isCRTEnabled: observeIsCRTEnabled(database),
  };
})(PermalinkView);

const styles = StyleSheet.create({ loading: { flex: 1, justifyContent: 'center' } });
