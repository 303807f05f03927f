import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { removePost } from '@/actions/local/post';
import { retryFailedPost } from '@/actions/remote/send_post';
import { dimsOnPress } from '@/components/press_feedback';
import { PANEL_ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { NOT_SENT } from '@/utils/alerts';
import { bottomSheetSnapPoint } from '@/utils/device';

/** The button beside a post that couldn't be sent. It offers to try again or to delete the post. */
export function Failed({ post }: { post: PostModel }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const openChoices = usePreventDoubleTap(() =>
    bottomSheet({
      closeButtonId: 'close-post-failed',
      renderContent: () => <Choices post={post} serverUrl={serverUrl} />,
      snapPoints: [1, bottomSheetSnapPoint(2, PANEL_ITEM_HEIGHT)],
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

function Choices({ post, serverUrl }: { post: PostModel; serverUrl: string }) {
  const { formatMessage } = useIntl();
  const choose = (action: (serverUrl: string, post: PostModel) => unknown) => () => {
    void dismissBottomSheet();
    action(serverUrl, post);
  };
  return (
    <>
      <SlideUpPanelItem
        leftIcon="send-outline"
        onPress={choose(retryFailedPost)}
        text={formatMessage({ id: t('mobile.post.failed_retry'), defaultMessage: 'Try Again' })}
      />
      <SlideUpPanelItem
        destructive
        leftIcon="close-circle-outline"
        onPress={choose(removePost)}
        text={formatMessage({ id: t('mobile.post.failed_delete'), defaultMessage: 'Delete Message' })}
      />
    </>
  );
}

const styles = StyleSheet.create({
  button: { bottom: 0, justifyContent: 'center', paddingHorizontal: 8, position: 'absolute', right: -8, top: 0 },
});
