import { addDimensionsListener } from '@platform/device/window_dimensions';
import { type ReactNode, useEffect } from 'react';
import { useIntl } from 'react-intl';
import { Modal, Pressable, StyleSheet, View } from 'react-native';
import { POST_OPTIONS_TITLE } from '@/components/post/options/use_open_post_options';
import { useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** In points from the window's upper left corner. */
export type RowPlace = Record<'x' | 'y' | 'width' | 'height', number>;

/** A menu at the end of a row. It opens below the row, or above it if the row is in the lower half of the window. */
export function TabletOptions({ row, onClose, children }: { row: RowPlace; onClose: () => void; children: ReactNode }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const { width, height } = useWindowDimensions();
  useEffect(() => addDimensionsListener(onClose).remove); // the row is elsewhere now, and perhaps out of sight
  const place = row.y > height / 2 ? { bottom: height - row.y } : { top: row.y + row.height };
  return (
    <Modal aria-label={formatMessage(POST_OPTIONS_TITLE)} transparent onRequestClose={onClose}>
      <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={StyleSheet.absoluteFill} />
      <View style={[styles.menu, place, { right: width - row.x - row.width }]}>{children}</View>
    </Modal>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  menu: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.24),
    borderRadius: 8,
    borderWidth: 1,
    boxShadow: '0 8px 24px rgba(0, 0, 0, 0.12)',
    paddingHorizontal: 20,
    position: 'absolute',
    width: 252,
  },
}));
