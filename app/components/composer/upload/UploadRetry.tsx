/*
 * Lays a dark veil with a refresh icon over its parent and leaves the new upload to `onPress`;
 * `UploadItem` renders it just while the state is `failed`.
 */
import { keepsFocus } from '@platform/react_native/keeps_focus';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, View } from 'react-native';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';

const LABEL = { id: t('mobile.file_upload.retry'), defaultMessage: 'Upload {name} again' };

/** Covers the preview of a file whose upload has failed, and tries again when pressed. */
export function UploadRetry({ name, onPress }: { name: string; onPress: () => void }) {
  const { formatMessage } = useIntl();
  return (
    <View {...keepsFocus} style={StyleSheet.absoluteFill}>
      <Pressable
        role="button"
        aria-label={formatMessage(LABEL, { name })}
        onPress={onPress}
        style={({ pressed }) => [styles.veil, pressed && styles.pressed]}
      >
        <GlimmarkIcon name="refresh" size={25} color="#fff" />
      </Pressable>
    </View>
  );
}

/**
 * `flex: 1` stretches the button over the whole absolutely placed wrapper, so a press anywhere on
 * the preview counts, not just one on the icon.
 */
const styles = StyleSheet.create({
  veil: { alignItems: 'center', backgroundColor: 'rgba(0, 0, 0, 0.8)', flex: 1, justifyContent: 'center' },
  pressed: { opacity: 0.72 },
});
