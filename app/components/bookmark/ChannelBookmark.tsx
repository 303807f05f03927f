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

/** One item of the bar. A document opens by itself, without `onPress`. */
export function ChannelBookmark(props: Props) {
  const { file } = props.bookmark;
  return file && isDocument(file) ? <BookmarkDocument {...props} file={file} /> : <BookmarkDetails {...props} />;
}

/** A press fetches and opens the file; another one meanwhile cancels that. */
function BookmarkDocument({ file, canDownloadFiles, ...item }: Props & { file: ApiFileInfo }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { downloading, progress, toggleDownloadAndPreview } = useDownloadFileAndPreview();
  const open = () => (canDownloadFiles ? toggleDownloadAndPreview(file) : alertDownloadDocumentDisabled(intl));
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

/** `children` lie over the icon. */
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

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  // Pages have long titles, and one of them shouldn't hide that there are more bookmarks.
  item: { alignItems: 'center', flexDirection: 'row', gap: 4, maxWidth: 240, userSelect: 'none' },
  icon: { alignItems: 'center', height: 24, justifyContent: 'center', width: 24 },
  title: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  progress: { bottom: -15, left: 0, pointerEvents: 'none', position: 'absolute', right: 0 },
  track: { backgroundColor: changeOpacity(centerChannelColor, 0.16) },
}));
