/*
 * Draws the button that opens the priority picker as a bottom sheet. The picker gets the current
 * priority and the callback for a new one as props, so this component keeps no state of its own.
 */
import { useIntl } from 'react-intl';
import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { ApiPostPriority } from '@/types/post';
import { QuickAction } from './QuickAction';

export interface Prioritizing {
  postPriority: ApiPostPriority;
  updatePostPriority: (priority: ApiPostPriority) => void;
}

const TITLE = { id: t('post_priority.picker.title'), defaultMessage: 'Message priority' };
/**
 * The sheet and the picker inside it must get the same id, so both take it from here.
 */
const closeButtonId = 'close-post-priority-picker';

export function PostPriorityAction({ testID, ...prioritizing }: Prioritizing & { testID?: string }) {
  const title = useIntl().formatMessage(TITLE);
  const theme = useTheme();
  const open = usePreventDoubleTap(() => {
    // Comes first so that the keyboard doesn't take up the room of the sheet.
    Keyboard.dismiss();
    // `testID` was split off above, so it stays with the button and doesn't reach the picker.
    const props = { ...prioritizing, closeButtonId };
    return openAsBottomSheet({ screen: Screens.POST_PRIORITY_PICKER, closeButtonId, theme, title, props });
  });
  return <QuickAction glyph="alert-circle-outline" label={TITLE} onPress={open} testID={testID} />;
}
