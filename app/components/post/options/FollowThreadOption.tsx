import { updateThreadFollowing } from '@/actions/remote/thread';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import { observeTeamIdByThread } from '@/database/queries/thread';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BaseOption, type InSheet } from './BaseOption';

interface Props extends InSheet {
  thread: ThreadModel;
  /** "" for a direct or group message. Undefined while the thread's first post or its channel isn't in the database. */
  teamId?: string;
}

export const FollowThreadOption = withObservables(
  ['thread'],
  ({ database, thread }: { database: Database; thread: ThreadModel }) => ({
    teamId: observeTeamIdByThread(database, thread),
  }),
)(FollowThreadOptionView);

function FollowThreadOptionView({ bottomSheetId, thread, teamId }: Props) {
  const serverUrl = useServerUrl();
  const { id, isFollowing } = thread;
  const toggle = async () => {
    if (teamId === undefined) return undefined;
    await dismissBottomSheet(bottomSheetId);
    return updateThreadFollowing(serverUrl, teamId, { threadId: id, following: !isFollowing, showSnackBar: true });
  };
  const iconName = isFollowing ? 'message-minus-outline' : 'message-plus-outline';
  return <BaseOption {...labelOf(thread)} iconName={iconName} onPress={toggle} />;
}

function labelOf({ isFollowing, replyCount }: ThreadModel) {
  if (isFollowing) {
    return replyCount
      ? { i18nId: t('threads.unfollowThread'), defaultMessage: 'Unfollow Thread' }
      : { i18nId: t('threads.unfollowMessage'), defaultMessage: 'Unfollow Message' };
  }
  return replyCount
    ? { i18nId: t('threads.followThread'), defaultMessage: 'Follow Thread' }
    : { i18nId: t('threads.followMessage'), defaultMessage: 'Follow Message' };
}
