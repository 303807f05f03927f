import { useIntl } from 'react-intl';
import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { t } from '@/i18n/messages';
import { dismissBottomSheet, showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';

interface Props extends InSheet {
  post: PostModel;
  canDelete: boolean;
}

const CLOSE_BUTTON_ID = 'close-edit-post';

export function EditOption({ bottomSheetId, post, canDelete }: Props) {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor } = useTheme();
  const edit = async () => {
    await dismissBottomSheet(bottomSheetId);
    await showModal(
      Screens.EDIT_POST,
      formatMessage({ id: t('mobile.edit_post.title'), defaultMessage: 'Editing Message' }),
      {
        passProps: { postId: post.id, closeButtonId: CLOSE_BUTTON_ID, canDelete },
        options: { topBar: { leftButtons: [closeButton(CLOSE_BUTTON_ID, sidebarHeaderTextColor)] } },
      },
    );
  };
  return <BaseOption i18nId={t('post_info.edit')} defaultMessage="Edit" iconName="pencil-outline" onPress={edit} />;
}
