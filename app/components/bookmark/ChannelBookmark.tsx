/*
 * Draws one bookmark as an icon with a title and decides what a press on it does. A file that
 * counts as a document goes to `BookmarkDocument`, which puts its own download in place of the
 * caller's `onPress` and draws the progress over the icon. Other bookmarks go straight to
 * `BookmarkDetails`, and their presses reach the caller. Both ways end in `BookmarkDetails`, so
 * the look is the same and a long press reaches the caller in either case.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { alertDownloadDocumentDisabled } from '@/components/file/alerts';
import { ProgressBar } from '@/components/file/ProgressBar';
import { useDownloadFileAndPreview } from '@/components/file/use_download_file_and_preview';
import { dimsOnPress } from '@/components/press_feedback';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';
import { isDocument } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';
import { BookmarkIcon } from './BookmarkIcon';

interface ItemProps {
  bookmark: ApiChannelBookmark;
  onPress: () => void;
  onLongPress: () => void;
}

interface Props extends ItemProps {
  canDownloadFiles: boolean;
}

/** One bookmark of the bar. A document opens by itself and doesn't call `onPress`. */
export function ChannelBookmark(props: Props) {
  const { file } = props.bookmark;
  // Choosing between two components keeps the download hook out of bookmarks that don't need it,
  // without calling a hook conditionally. `file` is passed separately because it is known to exist
  // here, while in `bookmark` it is optional.
  return file && isDocument(file) ? <BookmarkDocument {...props} file={file} /> : <BookmarkDetails {...props} />;
}

/** A press downloads the file and opens it. Another press during the download cancels it. */
function BookmarkDocument({ file, canDownloadFiles, ...item }: Props & { file: ApiFileInfo }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { downloading, progress, toggleDownloadAndPreview } = useDownloadFileAndPreview(file);
  // The permission is looked at first: without it the press only shows an alert, and no download
  // starts.
  const open = () => (canDownloadFiles ? toggleDownloadAndPreview(file) : alertDownloadDocumentDisabled(intl));
  // `onPress` must stand after the spread, because `item` still holds the caller's `onPress`,
  // which would win if it came later.
  return (
    <BookmarkDetails {...item} onPress={open}>
      {downloading && (
        <View style={styles.progress}>
          <ProgressBar progress={progress} color={theme.buttonBg} label={file.name} style={styles.track} />
        </View>
      )}
    </BookmarkDetails>
  );
}

/** `children` are drawn over the icon. */
function BookmarkDetails({ bookmark, onPress, onLongPress, children }: ItemProps & { children?: ReactNode }) {
  const styles = getStyleSheet(useTheme());
  const { display_name, emoji, file, image_url } = bookmark;
  return (
    <Pressable role="button" aria-label={display_name} {...{ onPress, onLongPress }} style={dimsOnPress(styles.item)}>
      <View style={styles.icon}>
        <BookmarkIcon emoji={emoji} emojiSize={19} file={file} iconSize={24} imageUrl={image_url} imageSize={20} />
        {children}
      </View>
      <Text numberOfLines={1} style={styles.title}>
        {display_name}
      </Text>
    </Pressable>
  );
}

/**
 * `progress` is positioned absolutely, so the icon doesn't move when a download starts. It also
 * lets presses through to the item, so a press on the bar can cancel the download. `flexShrink`
 * makes a long title give way within the greatest width, while the icon keeps its 24.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  // Titles of websites can be long. The limit keeps the next bookmark visible.
  item: { alignItems: 'center', flexDirection: 'row', gap: 4, maxWidth: 240, userSelect: 'none' },
  icon: { alignItems: 'center', height: 24, justifyContent: 'center', width: 24 },
  title: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  progress: { bottom: -15, left: 0, pointerEvents: 'none', position: 'absolute', right: 0 },
  track: { backgroundColor: changeOpacity(centerChannelColor, 0.16) },
}));
