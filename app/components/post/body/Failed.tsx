import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text } from 'react-native';
import { discardPost, retryFailedPost, returnToDraft } from '@/actions/remote/send_post';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { useEditPost } from '@/components/post/options/use_edit_post';
import { dimsOnPress } from '@/components/press_feedback';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { NOT_SENT } from '@/utils/alerts';
import { bottomSheetSnapPoint } from '@/utils/device';
import { ensureString } from '@/utils/values';

interface Props {
  post: PostModel;
  /** The screen whose list shows the post. */
  location: string;
}

/** The button beside a post that couldn't be sent. It offers to try again, and to change, copy or delete the post. */
export function Failed({ post, location }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const mayCopy = !useIsCopyProtected() && post.message !== '';
  const openChoices = usePreventDoubleTap(() =>
    bottomSheet({
      closeButtonId: 'close-post-failed',
      renderContent: () => <Choices {...{ post, location, serverUrl, mayCopy }} />,
      snapPoints: [1, bottomSheetSnapPoint(mayCopy ? 4 : 3, ITEM_HEIGHT)],
      theme,
      title: formatMessage({ id: t('post.options.title'), defaultMessage: 'Options' }),
    }),
  );
  return (
    <Pressable
      role="button"
      aria-label={formatMessage(NOT_SENT)}
      onPress={openChoices}
      style={dimsOnPress(styles.button)}
      testID="post.failed.button"
    >
      <GlimmarkIcon name="information-outline" size={26} color={theme.errorTextColor} />
    </Pressable>
  );
}

/** What the server said when it refused the post. */
export function Refusal({ post }: { post: PostModel }) {
  const { errorTextColor } = useTheme();
  const reason = ensureString(post.props?.failed);
  return reason !== '' && <Text style={[styles.reason, { color: errorTextColor }]}>{reason}</Text>;
}

interface ChoicesProps extends Props {
  serverUrl: string;
  mayCopy: boolean;
}

function Choices({ post, location, serverUrl, mayCopy }: ChoicesProps) {
  const { formatMessage } = useIntl();
  const choose = (action: (serverUrl: string, post: PostModel) => unknown) => () => {
    void dismissBottomSheet();
    action(serverUrl, post);
  };
  const editPost = useEditPost();
  const edit = async () => {
    const [{ sent }] = await Promise.all([returnToDraft(serverUrl, post), dismissBottomSheet()]);
    if (sent) await editPost(sent.id, { canDelete: false });
  };
  const copy = () =>
    copyText(post.message, {
      barType: SNACK_BAR_TYPE.MESSAGE_COPIED,
      sheet: Screens.BOTTOM_SHEET,
      sourceScreen: location,
    });
  return (
    <>
      <SlideUpPanelItem
        leftIcon="send-outline"
        onPress={choose(retryFailedPost)}
        text={formatMessage({ id: t('mobile.post.failed_retry'), defaultMessage: 'Try Again' })}
      />
      <SlideUpPanelItem
        leftIcon="pencil-outline"
        onPress={edit}
        text={formatMessage({ id: t('post_info.edit'), defaultMessage: 'Edit' })}
      />
      {mayCopy && (
        <SlideUpPanelItem
          leftIcon="content-copy"
          onPress={copy}
          text={formatMessage({ id: t('mobile.post_info.copy_text'), defaultMessage: 'Copy Text' })}
        />
      )}
      <SlideUpPanelItem
        destructive
        leftIcon="close-circle-outline"
        onPress={choose(discardPost)}
        text={formatMessage({ id: t('mobile.post.failed_delete'), defaultMessage: 'Delete Message' })}
      />
    </>
  );
}

const styles = StyleSheet.create({
  reason: { ...typography('Body', 75), marginTop: 2 },
  button: { bottom: 0, justifyContent: 'center', paddingHorizontal: 8, position: 'absolute', right: -8, top: 0 },
});
