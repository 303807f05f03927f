import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BaseOption, type InSheet } from './BaseOption';

export function ReplyOption({ bottomSheetId, post }: InSheet & { post: PostModel }) {
  const serverUrl = useServerUrl();
  const reply = async () => {
    await dismissBottomSheet(bottomSheetId);
    await fetchAndSwitchToThread(serverUrl, post.rootId || post.id);
  };
  return (
    <BaseOption i18nId={t('mobile.post_info.reply')} defaultMessage="Reply" iconName="reply-outline" onPress={reply} />
  );
}
