/*
 * Opens a bottom sheet that lists the given rows below a title. `openMenu` is no hook, so its
 * caller hands in `intl` and the theme, while `Menu` is rendered in the sheet and takes its own
 * from hooks. A row's `onPress` is passed on unchanged, so a command that needs the sheet gone
 * first closes it itself.
 */
import { type IntlShape, useIntl } from 'react-intl';
import { useClosingWithCall } from '@/calls/screens/use_closing_with_call';
import { SheetTitle } from '@/components/sheet/SheetTitle';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { bottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';

interface Message {
  id: string;
  defaultMessage: string;
}

/**
 * `label.id` becomes the React key, so two rows of a menu can't share a label.
 */
export interface MenuRow {
  glyph: GlyphName;
  label: Message;
  onPress: () => void;
  destructive?: boolean;
  isChosen?: boolean;
}

/** Opens a sheet with a title and these rows, which aren't updated while it is open. */
export const openMenu = (
  { formatMessage }: IntlShape,
  theme: Theme,
  { title, rows }: { title: Message; rows: readonly MenuRow[] },
) =>
  bottomSheet({
    closeButtonId: 'close-other-actions',
    // The title counts as one more row in the snap point: three rows are measured as four.
    renderContent: () => <Menu title={title} rows={rows} />,
    snapPoints: [1, bottomSheetSnapPoint(rows.length + 1, ITEM_HEIGHT)],
    theme,
    title: formatMessage(title),
  });

function Menu({ title, rows }: { title: Message; rows: readonly MenuRow[] }) {
  const { formatMessage } = useIntl();
  const { buttonBg } = useTheme();
  // Closes the sheet when the call ends, as its rows would otherwise act on a call that is over.
  useClosingWithCall();
  return (
    <>
      <SheetTitle {...title} />
      {rows.map(({ glyph, label, onPress, destructive, isChosen }) => (
        <SlideUpPanelItem
          key={label.id}
          text={formatMessage(label)}
          leftIcon={glyph}
          rightIcon={isChosen ? 'check' : undefined}
          rightIconStyles={{ color: buttonBg }}
          destructive={destructive}
          onPress={onPress}
        />
      ))}
    </>
  );
}
