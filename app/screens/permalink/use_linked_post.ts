import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import {
  fetchLinkedPosts,
  type JoinPrompt,
  type LinkedPost,
  PermalinkVisit,
  type PostLocation,
} from '@/actions/remote/permalink';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';

type Stage =
  | { name: 'loading' | 'not_viewable' }
  | { name: 'failed'; failure: Error }
  | { name: 'prompt'; prompt: JoinPrompt }
  | { name: 'posts'; postIds: string[]; location: PostLocation };

const LOADING: Stage = { name: 'loading' };
const NOT_VIEWABLE: Stage = { name: 'not_viewable' };
const withoutPost = (failure?: Error): Stage => (failure ? { name: 'failed', failure } : NOT_VIEWABLE);

const NOT_JOINED = {
  title: { id: t('permalink.join_error.title'), defaultMessage: 'Error joining the channel' },
  message: { id: t('permalink.join_error.message'), defaultMessage: 'There was an error trying to join the channel' },
};

/** Finds a link's post. That may join a team, which is left again on closing unless the user has agreed. */
export function useLinkedPost(postId: string, teamName: string, { isCRTEnabled }: { isCRTEnabled: boolean }) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const visit = useRef<PermalinkVisit>(undefined);
  const [stage, setStage] = useState<Stage>(LOADING);
  const [found, setFound] = useState<LinkedPost>();
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `attempt` changes when the user tries again.
  useEffect(() => {
    const mine = new PermalinkVisit(serverUrl);
    visit.current = mine;
    void mine.find(postId, teamName).then((post) => {
      if (visit.current !== mine) return;
      setFound(post);
      if (!post) setStage(withoutPost(mine.failure));
      else if (post.prompt) setStage({ name: 'prompt', prompt: post.prompt });
    });
    return () => {
      visit.current = undefined;
      void mine.end();
    };
  }, [serverUrl, postId, teamName, attempt]);

  useEffect(() => {
    if (!found || found.prompt) return;
    let isNewest = true;
    void fetchLinkedPosts(serverUrl, postId, { place: found, isCRTEnabled }).then(({ postIds, failure }) => {
      if (isNewest) setStage(postIds ? { name: 'posts', postIds, location: found } : withoutPost(failure));
    });
    return () => {
      isNewest = false;
    };
  }, [serverUrl, postId, found, isCRTEnabled]);

  const join = usePreventDoubleTap(async () => {
    if (!found?.prompt) return;
    const { prompt, ...location } = found;
    setStage(LOADING);
    const hasJoined = await visit.current?.join(prompt.teamId, location.channelId);
    if (!visit.current) return;
    if (hasJoined) return setFound(location);
    Alert.alert(formatMessage(NOT_JOINED.title), formatMessage(NOT_JOINED.message));
    setStage({ name: 'prompt', prompt });
  });

  const retry = () => {
    setStage(LOADING);
    setAttempt(attempt + 1);
  };
  return { stage, join, retry };
}
