import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { t } from '@/i18n/messages';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { getShareExtensionState, setShareExtensionMessage } from '@/share_extension/state';
import { useTheme } from '@/theme/theme_context';

const LABEL = { id: t('share_extension.message'), defaultMessage: 'Enter a message (optional)' };

/** The state has each key at once, so that no last word is missing from the post. */
export function Message() {
  const [initialText] = useState(() => getShareExtensionState().message);
  return (
    <FloatingTextInput
      autoCapitalize="none"
      autoCorrect={false}
      containerStyle={styles.field}
      defaultValue={initialText}
      label={useIntl().formatMessage(LABEL)}
      multiline
      multilineInputHeight={154}
      onChangeText={setShareExtensionMessage}
      theme={useTheme()}
    />
  );
}

const styles = StyleSheet.create({ field: { marginHorizontal: SIDE_MARGIN, marginTop: 20 } });
