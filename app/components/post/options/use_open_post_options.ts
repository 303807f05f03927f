import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';

export const POST_OPTIONS_TITLE = { id: t('post.options.title'), defaultMessage: 'Options' };

/** Returns a function that opens a post's options. The post may also be one that a list has combined from several. */
export function useOpenPostOptions(
  sourceScreen: string,
  { showAddReaction = false }: { showAddReaction?: boolean } = {},
) {
  const serverUrl = useServerUrl();
  const theme = useTheme();
  const intl = useIntl();
  return useCallback(
    (post: Pick<PostModel, 'id' | 'props' | 'type'>) => {
      Keyboard.dismiss();
      void openAsBottomSheet({
        closeButtonId: 'close-post-options',
        props: { post, serverUrl, showAddReaction, sourceScreen },
        screen: Screens.POST_OPTIONS,
        theme,
        title: intl.formatMessage(POST_OPTIONS_TITLE),
      });
    },
    [serverUrl, showAddReaction, sourceScreen, theme, intl],
  );
}
