/*
 * Opens a bottom sheet for one file, with a header above the option rows that the caller passes
 * in. The header stacks a picture or icon, the name, and a line with size and date. The sheet's
 * height is worked out before its content is drawn, so it rests on the caller's row count and a
 * fixed header height instead of a measurement.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { ImageFile } from '@/components/file/ImageFile';
import { VideoFile } from '@/components/file/VideoFile';
import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import type { Theme } from '@/constants/preferences';
import { bottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { bottomSheetSnapPoint } from '@/utils/device';
import { isImage, isVideo } from '@/utils/file/file';
import { getFormattedFileSize } from '@/utils/file/file_size';
import { changeOpacity } from '@/utils/theme/color';
import { type Clock, formatDate } from '@/utils/time/time_text';

export const ICON_SIZE = 72;
/** The height if the file's name takes two lines. */
export const HEADER_HEIGHT = ICON_SIZE + 112;

/**
 * `numOptions` must match the rows that `options` draws, as only the number enters the height. The
 * header adds 72 + 112 = 184 to it, whatever the count.
 */
export function showMobileOptionsBottomSheet(
  theme: Theme,
  file: ApiFileInfo,
  { clock, options, numOptions }: { clock: Clock; options: ReactNode; numOptions: number },
) {
  bottomSheet({
    closeButtonId: 'close-search-file-options',
    renderContent: () => (
      <>
        <Header file={file} clock={clock} />
        {options}
      </>
    ),
    snapPoints: [1, bottomSheetSnapPoint(numOptions, ITEM_HEIGHT) + HEADER_HEIGHT],
    theme,
    title: '',
  });
}

const DATE = { year: 'numeric', month: 'short', day: 'numeric', hour: 'numeric', minute: 'numeric' } as const;

function Header({ file, clock }: { file: ApiFileInfo; clock: Clock }) {
  const styles = getStyleSheet(useTheme());
  // `format` stands after the spread, so DATE would win over a format in `clock`. Without
  // `create_at` the time is 0, which shows as a date around the start of 1970.
  const date = formatDate(useIntl(), file.create_at ?? 0, { ...clock, format: DATE });
  return (
    <>
      <View style={styles.icon}>
        <Icon file={file} />
      </View>
      <Text role="heading" numberOfLines={2} style={styles.name}>
        {file.name}
      </Text>
      <Text style={styles.details}>{`${getFormattedFileSize(file.size)} • ${date}`}</Text>
    </>
  );
}

/**
 * What is neither a picture nor a video falls through to the icon.
 */
function Icon({ file }: { file: ApiFileInfo }) {
  if (isImage(file)) return <ImageFile file={file} inViewPort />;
  if (isVideo(file)) return <VideoFile file={file} index={0} inViewPort wrapperWidth={ICON_SIZE} />;
  return <FileIcon file={file} iconSize={ICON_SIZE} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  icon: { height: ICON_SIZE, marginBottom: 8, width: ICON_SIZE },
  name: { ...typography('Heading', 400, 'SemiBold'), color: centerChannelColor },
  details: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.64), marginVertical: 8 },
}));
