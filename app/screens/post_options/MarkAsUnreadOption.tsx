import { markPostAsUnread } from '@/actions/remote/change_post';
import { markThreadAsUnread } from '@/actions/remote/thread_reading';
import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';

interface Props extends InSheet {
  post: PostModel;
  sourceScreen: string;
  teamId: string;
  isCRTEnabled: boolean;
}

export function MarkAsUnreadOption({ bottomSheetId, post, sourceScreen, teamId, isCRTEnabled }: Props) {
  const serverUrl = useServerUrl();
  const mark = async () => {
    await dismissBottomSheet(bottomSheetId);
    return sourceScreen === Screens.THREAD && isCRTEnabled
      ? markThreadAsUnread(serverUrl, teamId, { threadId: post.rootId || post.id, postId: post.id })
      : markPostAsUnread(serverUrl, post.id);
  };
  return (
    <BaseOption
      i18nId={t('mobile.post_info.mark_unread')}
      defaultMessage="Mark as Unread"
      iconName="mark-as-unread"
      onPress={mark}
    />
  );
}
