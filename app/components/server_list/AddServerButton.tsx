/*
 * Offers a button that starts adding a server. The theme is read while rendering and passed along,
 * because a press handler can't call the hook itself.
 */
import { useIntl } from 'react-intl';
import { BottomSheetButton } from '@/components/sheet/BottomSheetButton';
import { t } from '@/i18n/messages';
import { addNewServer } from '@/navigation/server_modals';
import { useTheme } from '@/theme/theme_context';

export function AddServerButton() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  return (
    <BottomSheetButton
      icon="plus"
      text={formatMessage({ id: t('servers.create_button'), defaultMessage: 'Add a server' })}
      onPress={() => addNewServer(theme)}
      testID="servers.create_button"
    />
  );
}
