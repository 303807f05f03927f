import { togglePinPost } from '@/actions/remote/change_post';
import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';

interface Props extends InSheet {
  isPostPinned: boolean;
  postId: string;
}

const PIN = { i18nId: t('mobile.post_info.pin'), defaultMessage: 'Pin to Channel' };
const UNPIN = { i18nId: t('mobile.post_info.unpin'), defaultMessage: 'Unpin from Channel' };

export function PinChannelOption({ bottomSheetId, isPostPinned, postId }: Props) {
  const serverUrl = useServerUrl();
  const toggle = async () => {
    await dismissBottomSheet(bottomSheetId);
    return togglePinPost(serverUrl, postId, { wasPinned: isPostPinned });
  };
  return <BaseOption {...(isPostPinned ? UNPIN : PIN)} iconName="pin-outline" onPress={toggle} />;
}
