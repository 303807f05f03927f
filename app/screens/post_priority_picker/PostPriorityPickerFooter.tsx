/*
 * Draws the "Cancel" and "Apply" buttons below the priority choices. It keeps no state and takes
 * its callbacks from a context, so the sheet can be given one unchanging component while the
 * callbacks change with each choice. Outside a provider the default callbacks do nothing.
 */
import { createContext, use } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { Button } from '@/components/Button';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/**
 * The picker's view adds this to the sheet's height and pads its content with it on phones, so it
 * has to follow changes to the padding or the button size here.
 */
export const FOOTER_HEIGHT = 94;

/** Passes the callbacks to the footer, since `BottomSheet` draws that without properties. */
export const FooterActions = createContext({ onCancel() {}, onApply() {} });

export function PostPriorityPickerFooter() {
  const { onCancel, onApply } = use(FooterActions);
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // Shared by both buttons, which thus split the width evenly; only the emphasis sets them apart.
  const look = { buttonContainerStyle: styles.button, size: 'lg', theme } as const;
  const cancel = formatMessage({ id: t('post_priority.picker.cancel'), defaultMessage: 'Cancel' });
  const apply = formatMessage({ id: t('post_priority.picker.apply'), defaultMessage: 'Apply' });
  return (
    <View style={styles.footer}>
      <Button {...look} emphasis="tertiary" onPress={onCancel} text={cancel} />
      <Button {...look} onPress={onApply} text={apply} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  footer: {
    backgroundColor: centerChannelBg,
    borderTopColor: changeOpacity(centerChannelColor, 0.16),
    borderTopWidth: 1,
    flexDirection: 'row',
    gap: 8,
    padding: 20,
  },
  button: { flex: 1 },
}));
