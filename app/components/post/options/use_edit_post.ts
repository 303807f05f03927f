import { useIntl } from 'react-intl';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';

const CLOSE_BUTTON_ID = 'close-edit-post';

/** Returns a function that opens a post's text for a change. With `canDelete`, an empty text deletes the post. */
export function useEditPost() {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor } = useTheme();
  return (postId: string, { canDelete }: { canDelete: boolean }) =>
    showModal(
      Screens.EDIT_POST,
      formatMessage({ id: t('mobile.edit_post.title'), defaultMessage: 'Editing Message' }),
      {
        passProps: { postId, closeButtonId: CLOSE_BUTTON_ID, canDelete },
        options: { topBar: { leftButtons: [closeButton(CLOSE_BUTTON_ID, sidebarHeaderTextColor)] } },
      },
    );
}
