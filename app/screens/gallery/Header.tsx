/*
 * Draws the black bar at the top of the gallery, with a close button on the left and the position
 * of the current item as its heading. It holds no state: the index and total come from the parent,
 * and a press on the button goes straight back through `onClose`. The caller's `style` comes last
 * in the list, so it can override the bar's own padding and colours.
 */
import { useIntl } from 'react-intl';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';

interface Props {
  /**
   * Counted from zero and shown from one: index 0 with a total of 3 reads "1 of 3".
   */
  index: number;
  total: number;
  style: StyleProp<ViewStyle>;
  onClose: () => void;
}

export function Header({ index, total, style, onClose }: Props) {
  const { formatMessage } = useIntl();
  const { top, left, right } = useSafeAreaInsets();
  // The header's height without the top inset, for instance 108 - 44 = 64. It sizes the square
  // close button and is added to the right padding too, which keeps the title centred between the
  // side insets.
  const side = useDefaultHeaderHeight() - top;
  return (
    <View style={[styles.bar, { paddingTop: top, paddingLeft: left, paddingRight: right + side }, style]}>
      <Pressable
        role="button"
        aria-label={formatMessage({ id: t('channel_info.close'), defaultMessage: 'Close' })}
        onPress={onClose}
        style={({ pressed }) => [styles.close, { height: side, width: side }, pressed && styles.pressed]}
      >
        <GlimmarkIcon name="close" size={24} color="#FFF" />
      </Pressable>
      <Text role="heading" aria-live="polite" style={styles.title}>
        {formatMessage(
          { id: t('mobile.gallery.title'), defaultMessage: '{index} of {total}' },
          { index: index + 1, total },
        )}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { alignItems: 'center', backgroundColor: '#000', flexDirection: 'row' },
  close: { alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.5 },
  title: { ...typography('Heading', 300), color: '#FFF', flex: 1, textAlign: 'center' },
});
