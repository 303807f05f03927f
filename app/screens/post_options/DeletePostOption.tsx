import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { deletePost } from '@/actions/remote/change_post';
import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertFailedChange } from '@/utils/alerts';
import type { ListedPost } from './observe_post_menu';

const TITLE = { id: t('mobile.post.delete_title'), defaultMessage: 'Delete Post' };
const DELETE = { id: t('post_info.del'), defaultMessage: 'Delete' };

/** Deletes the post. A combined post stands for several, which are all deleted. */
export function DeletePostOption({ bottomSheetId, post }: InSheet & { post: ListedPost }) {
  const intl = useIntl();
  const { formatMessage } = intl;
  const serverUrl = useServerUrl();
  const remove = async () => {
    await dismissBottomSheet(bottomSheetId);
    alertFailedChange(intl, await deletePost(serverUrl, post), TITLE);
  };
  const ask = () =>
    Alert.alert(
      formatMessage(TITLE),
      formatMessage({
        id: t('mobile.post.delete_question'),
        defaultMessage: 'Are you sure you want to delete this post?',
      }),
      [
        { text: formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
        { text: formatMessage(DELETE), style: 'destructive', onPress: remove },
      ],
    );
  return (
    <BaseOption
      i18nId={DELETE.id}
      defaultMessage={DELETE.defaultMessage}
      iconName="trash-can-outline"
      isDestructive
      onPress={ask}
    />
  );
}
