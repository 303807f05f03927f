import { deleteSavedPost, savePostPreference } from '@/actions/remote/preference';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BaseOption, type InSheet } from './BaseOption';

const SAVE = { i18nId: t('mobile.post_info.save'), defaultMessage: 'Save' };
const UNSAVE = { i18nId: t('mobile.post_info.unsave'), defaultMessage: 'Unsave' };

export function SaveOption({ bottomSheetId, isSaved, postId }: InSheet & { isSaved: boolean; postId: string }) {
  const serverUrl = useServerUrl();
  const toggle = async () => {
    await dismissBottomSheet(bottomSheetId);
    await (isSaved ? deleteSavedPost : savePostPreference)(serverUrl, postId);
  };
  return <BaseOption {...(isSaved ? UNSAVE : SAVE)} iconName="bookmark-outline" onPress={toggle} />;
}
