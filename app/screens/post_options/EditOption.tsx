import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import { useEditPost } from '@/components/post/options/use_edit_post';
import type { PostModel } from '@/database/models/post';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';

interface Props extends InSheet {
  post: PostModel;
  canDelete: boolean;
}

export function EditOption({ bottomSheetId, post, canDelete }: Props) {
  const editPost = useEditPost();
  const edit = async () => {
    await dismissBottomSheet(bottomSheetId);
    await editPost(post.id, { canDelete });
  };
  return <BaseOption i18nId={t('post_info.edit')} defaultMessage="Edit" iconName="pencil-outline" onPress={edit} />;
}
