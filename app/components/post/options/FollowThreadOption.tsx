import { updateThreadFollowing } from '@/actions/remote/thread_following';
import type { ThreadModel } from '@/database/models/thread';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BaseOption, type InSheet } from './BaseOption';

interface Props extends InSheet {
  thread: ThreadModel;
}

export function FollowThreadOption({ bottomSheetId, thread }: Props) {
  const serverUrl = useServerUrl();
  const { id, isFollowing } = thread;
  const toggle = async () => {
    await dismissBottomSheet(bottomSheetId);
    return updateThreadFollowing(serverUrl, id, { following: !isFollowing, showSnackBar: true });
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
