/*
 * Shows an attached file as a card with its icon, name and a status line, and offers to retry or
 * replace it. It keeps no state: `progress`, `error` and `onRetry` come from the parent and decide
 * which parts appear. Both buttons merely call back, so uploading and picking are left to the
 * parent.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { ProgressBar } from '@/components/file/ProgressBar';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { getFormattedFileSize } from '@/utils/file/file_size';
import { changeOpacity, quietText } from '@/utils/theme/color';

interface Props {
  file: ApiFileInfo;
  disabled: boolean;
  /** The progress of the upload, from 0 to 1. */
  progress?: number;
  /** Why the upload failed. */
  error?: string;
  /** Undefined when another try can't help. */
  onRetry?: () => void;
  onReplace: () => void;
}

const HEADING = { id: t('channel_bookmark.add.file_title'), defaultMessage: 'Attachment' };
/**
 * `{progress}` is filled with a whole percentage, not with the fraction that the card receives.
 */
const UPLOADING = { id: t('channel_bookmark.add.file_uploading'), defaultMessage: 'Uploading... ({progress}%)' };
const RETRY = { id: t('mobile.file_upload.retry'), defaultMessage: 'Upload {name} again' };
const REMOVE = { id: t('mobile.file_upload.remove'), defaultMessage: 'Remove {name}' };

/**
 * An undefined `progress` means that no upload is under way, which differs from 0: at 0 the bar is
 * already drawn. An `error` takes the place of the status line and is announced as an alert.
 */
export function FileCard({ file, disabled, progress, error, onRetry, onReplace }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The trimmed name is used for the text, both button labels and the progress bar, so they agree.
  const name = file.name.trim();
  // The icons of both buttons fade from an opacity of 0.56 to 0.16 while the card is disabled.
  const faint = changeOpacity(theme.centerChannelColor, disabled ? 0.16 : 0.56);
  // Without progress the line gives the extension and size in capitals. `trim` removes the space
  // that an empty extension would leave in front. Progress is rounded up, so 0.5 gives 50 and
  // 0.001 already gives 1.
  const status =
    progress === undefined
      ? `${file.extension} ${getFormattedFileSize(file.size || 0)}`.trim().toUpperCase()
      : formatMessage(UPLOADING, { progress: Math.ceil(progress * 100) });
  // The button labelled as removing calls `onReplace`; the card itself never drops the file.
  return (
    <View>
      <Text style={styles.heading}>{formatMessage(HEADING)}</Text>
      <View style={styles.card}>
        <FileIcon file={file} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text role={error ? 'alert' : undefined} style={[styles.status, Boolean(error) && styles.error]}>
            {error ?? status}
          </Text>
        </View>
        {onRetry && (
          <Pressable
            role="button"
            aria-label={formatMessage(RETRY, { name })}
            onPress={onRetry}
            style={dimsOnPress(styles.retry)}
          >
            <GlimmarkIcon name="refresh" size={20} color={faint} />
          </Pressable>
        )}
        <Pressable
          role="button"
          aria-label={formatMessage(REMOVE, { name })}
          disabled={disabled}
          onPress={onReplace}
          style={dimsOnPress(styles.remove)}
        >
          <TouchMargin size={10} />
          <GlimmarkIcon name="close-circle" size={24} color={faint} />
        </Pressable>
        {progress !== undefined && (
          <View style={styles.progress}>
            <ProgressBar progress={progress} color={theme.buttonBg} label={name} />
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * The corner button is moved out by 12, half of its icon's size of 24, and the same radius makes
 * it round. Its background hides the card's border behind it. The progress bar goes down by 11,
 * its margin of 10 plus the border width of 1, and so covers the lower border. It lets touches
 * through, as its margins reach beyond the visible bar.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, errorTextColor }) => ({
  heading: { ...typography('Heading', 100, 'SemiBold'), color: centerChannelColor, marginBottom: 8 },
  card: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    gap: 4,
    minHeight: 64,
    paddingHorizontal: 8,
  },
  texts: { flex: 1, paddingVertical: 8 },
  name: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  status: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  error: { color: errorTextColor },
  retry: { padding: 10 },
  remove: { backgroundColor: centerChannelBg, borderRadius: 12, position: 'absolute', right: -12, top: -12 },
  // The progress bar has a margin of 10 points above and below.
  progress: { bottom: -11, left: 0, pointerEvents: 'none', position: 'absolute', right: 0 },
}));
