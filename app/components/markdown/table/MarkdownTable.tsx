import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { useMarkdownScope } from '@/components/markdown/markdown_scope';
import { Screens } from '@/constants';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { MarkdownTableRow } from './MarkdownTableRow';
import type { TableContent } from './table_content';
import { getMaxPreviewColumns, getPreviewLayout } from './table_layout';

const MAX_HEIGHT = 300;
const FADE = 20;
const BUTTON = 34;
/** How far the button covers the last row. That is about a cell's padding, so it hides no text. */
const OVERLAP = 10;
/** If a table has more columns, its right edge fades even if all of them are visible. */
const FEW_COLUMNS = 5;

/** Draws the first rows and columns of a table. Its edges fade where there is more. A press opens the whole table. */
export function MarkdownTable(table: TableContent) {
  const { direction, numColumns, numRows, getCells } = table;
  const styles = getStyles(useTheme());
  const scope = useMarkdownScope();
  const title = useIntl().formatMessage({ id: t('mobile.routes.table'), defaultMessage: 'Table' });
  const open = usePreventDoubleTap(() => goToScreen(Screens.TABLE, title, { passProps: { table, scope } }));
  const window = useWindowDimensions();
  const { renderAsFlex, width } = getPreviewLayout(numColumns, window, { isTablet: useIsTablet() });

  const limit = getMaxPreviewColumns(window);
  const rows = Array.from({ length: Math.min(numRows, limit) }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: rows have no ids.
    <MarkdownTableRow key={row} cells={getCells(row, limit)} direction={direction} isFirstRow={row === 0} />
  ));
  const overhang = Platform.select({ ios: BUTTON - FADE, default: BUTTON - FADE - 10 });
  const moreRows = numRows > limit;
  const moreColumns = numColumns > Math.min(limit, FEW_COLUMNS);
  return (
    <View
      dir={direction}
      style={[
        styles.preview,
        direction === 'rtl' && styles.onRight,
        { paddingEnd: overhang, width: renderAsFlex ? '100%' : width + overhang },
      ]}
    >
      <Pressable role="table" aria-label={title} tabIndex={-1} onPress={open} style={styles.window}>
        <View style={[styles.frame, !renderAsFlex && { width }]}>
          {rows}
          {!moreRows && <View style={[styles.lowerFade, styles.atCut]} testID="table-lower-fade" />}
        </View>
        {(moreColumns || !renderAsFlex) && (
          <View
            dir={direction}
            style={[
              styles.endFade,
              direction === 'rtl' && styles.mirrored,
              { width: moreColumns ? FADE : fadeWhenOver(`${width}px - 100%`) },
            ]}
            testID="table-right-fade"
          />
        )}
        {moreRows && <View style={[styles.lowerFade, styles.atEnd]} testID="table-lower-fade" />}
      </Pressable>
      <Pressable role="button" aria-label={title} dir={direction} onPress={open} style={styles.expand}>
        <GlimmarkIcon name="arrow-expand" size={Platform.OS === 'ios' ? 13 : 14} style={styles.glyph} />
      </Pressable>
    </View>
  );
}

/**
 * Returns the width of a fade as a CSS length: `FADE` if the CSS length `excess` is above 0, and otherwise 0. The
 * browser calculates it, so nothing has to be measured.
 */
const fadeWhenOver = (excess: string) => `clamp(0px, (${excess}) * ${FADE}, ${FADE}px)`;

const getStyles = makeStyleSheetFromTheme((theme) => {
  const line = changeOpacity(theme.centerChannelColor, 0.2);
  const shades = `${changeOpacity(theme.centerChannelColor, 0)}, ${changeOpacity(theme.centerChannelColor, 0.1)}`;
  const fade = { end: 0, pointerEvents: 'none', position: 'absolute' } as const;
  return {
    preview: { marginVertical: 4, maxWidth: '100%', paddingBottom: BUTTON - OVERLAP },
    onRight: { marginLeft: 'auto' },
    window: { maxHeight: MAX_HEIGHT, overflow: 'hidden' },
    frame: { borderColor: line, borderWidth: 1 },
    endFade: {
      ...fade,
      backgroundImage: `linear-gradient(to right, ${shades})`,
      bottom: 0,
      boxShadow: `inset -1px 0 ${line}`,
      top: 0,
    },
    mirrored: { transform: [{ scaleX: -1 }] },
    lowerFade: { ...fade, backgroundImage: `linear-gradient(${shades})`, start: 0 },
    atEnd: { bottom: 0, height: FADE },
    atCut: { height: fadeWhenOver(`100% - ${MAX_HEIGHT - 2}px`), top: MAX_HEIGHT - FADE - 1 },
    expand: {
      alignItems: 'center',
      backgroundColor: theme.centerChannelBg,
      borderColor: line,
      borderRadius: BUTTON / 2,
      borderWidth: 1,
      bottom: 0,
      end: 0,
      height: BUTTON,
      justifyContent: 'center',
      position: 'absolute',
      width: BUTTON,
    },
    glyph: { color: theme.linkColor },
  };
});
