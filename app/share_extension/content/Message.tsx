/*
 * Lets the person write the optional text of the share. The field keeps its own text while it is
 * edited: it takes its first value from the share's state and hands each change back to it,
 * without being rendered from that state again.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { t } from '@/i18n/messages';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { getShareExtensionState, setShareExtensionMessage } from '@/share_extension/state';
import { useTheme } from '@/theme/theme_context';

const LABEL = { id: t('share_extension.message'), defaultMessage: 'Enter a message (optional)' };

/** Puts the text into the state with each key, so that the post never lacks the last word. */
export function Message() {
  // The function runs on the first render only, so a message must be in the state before this
  // mounts to appear in the field.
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
