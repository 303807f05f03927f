/*
 * Draws a player for a sound file: a play button, a bar to seek with, the time and a download
 * button. The state of the sound lives in `SoundsSingleton` under a key made from the server and
 * the file, so rows with the same key show the same. `useSound` subscribes to that state and asks
 * for the length once the row is in the viewport. Presses go to the singleton, and what they
 * change comes back through the subscription. If the sound has failed, the caller's `card` takes
 * the player's place.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { TouchMargin } from '@/components/TouchMargin';
import { useServerUrl } from '@/hooks/server_context';
import { useStore } from '@/hooks/use_store';
import { t } from '@/i18n/messages';
import { SoundsSingleton } from '@/managers/sounds';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { emptyFunction } from '@/utils/general';
import { changeOpacity } from '@/utils/theme/color';
import { alertDownloadDocumentDisabled } from './alerts';
import { ProgressBar } from './ProgressBar';
import { useDownloadFileAndPreview } from './use_download_file_and_preview';

interface Props {
  /** Must have its `uri`. */
  file: ApiFileInfo;
  canDownloadFiles: boolean;
}

const PLAY = { id: t('audio.play'), defaultMessage: 'Play' };
const PAUSE = { id: t('audio.pause'), defaultMessage: 'Pause' };
const DOWNLOAD = { id: t('screen.search.results.file_options.download'), defaultMessage: 'Download' };

/**
 * Shows a sound in its post, and steers it. Presses on it don't reach the post. Shows the file's card instead if the file
 * can't be played: only the player knows whether the browser can decode it.
 */
export function AudioFile({ card, inViewPort = false, ...props }: Props & { card: ReactNode; inViewPort?: boolean }) {
  const { file } = props;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const { isPlaying, progress, seconds, hasFailed, readLength } = useSound(file, inViewPort);
  // This return must stay below all hooks, because React needs them in the same order on each
  // render. `AnotherTry` reads the length again on reconnection. The arrow function keeps
  // arguments out of `readLength`, which would take the first one for `isWanted`.
  if (hasFailed) {
    return (
      <>
        {card}
        <AnotherTry onReconnection={() => readLength()} />
      </>
    );
  }
  // The outer `Pressable` does nothing on purpose: it catches presses between the controls, for
  // example on the time, which would otherwise reach the post. `tabIndex` -1 keeps it out of the
  // tab order.
  return (
    <Pressable role="group" aria-label={file.name} tabIndex={-1} onPress={emptyFunction} style={styles.player}>
      <Pressable
        role="button"
        aria-label={intl.formatMessage(isPlaying ? PAUSE : PLAY)}
        onPress={() => SoundsSingleton.toggle(serverUrl, file)}
        style={styles.play}
      >
        <GlimmarkIcon name={isPlaying ? 'pause' : 'play'} size={24} color={theme.buttonBg} />
      </Pressable>
      <View style={styles.bar}>
        <ProgressBar
          withCursor
          color={theme.buttonBg}
          label={file.name}
          progress={progress}
          onSeek={(fraction) => SoundsSingleton.seek(serverUrl, file, fraction)}
        />
      </View>
      <Text style={styles.time}>{formatTime(seconds)}</Text>
      <DownloadButton {...props} />
    </Pressable>
  );
}

/**
 * The button stays enabled where downloads are off, so that a press can explain why with an alert.
 * During a download it is dimmed but can still be pressed, because the same function toggles the
 * download.
 */
function DownloadButton({ file, canDownloadFiles }: Props) {
  const styles = getStyleSheet(useTheme());
  const intl = useIntl();
  const { downloading, toggleDownloadAndPreview } = useDownloadFileAndPreview(file);
  return (
    <Pressable
      role="button"
      aria-label={intl.formatMessage(DOWNLOAD)}
      aria-busy={downloading}
      onPress={() => (canDownloadFiles ? toggleDownloadAndPreview(file) : alertDownloadDocumentDisabled(intl))}
      style={({ pressed }) => (pressed || downloading) && styles.dimmed}
    >
      <TouchMargin size={10} />
      <GlimmarkIcon name="download-outline" size={24} style={styles.download} />
    </Pressable>
  );
}

/** Reads the sound's length once it has been on screen. */
function useSound(file: ApiFileInfo, inViewPort: boolean) {
  const key = SoundsSingleton.keyOf(useServerUrl(), file);
  // `length` and `at` are only used to derive the values below. The rest, such as `isPlaying` and
  // `hasFailed`, is passed on as it is.
  const { length, at, ...sound } = useStore(SoundsSingleton.get, SoundsSingleton.observe, key);
  // `isWanted` lets the reading find out whether somebody still needs it. Without an argument it
  // is wanted for good.
  const readLength = (isWanted = () => true) => SoundsSingleton.readLength(key, file, isWanted);
  // As an effect event it sees the latest `file`, so a new object for the same sound doesn't run
  // the effect again.
  const readNow = useEffectEvent(readLength);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another sound has another length.
  useEffect(() => {
    if (!inViewPort) return undefined;
    // Turns false when the row goes, leaves the viewport or gets another sound. The reading asks
    // through the callback, so it sees the change even after it has begun.
    let isDrawn = true;
    void readNow(() => isDrawn);
    return () => {
      isDrawn = false;
    };
  }, [key, inViewPort]);
  // The length may be unknown, NaN or infinite, and counts as 0 then, which also keeps the
  // division below from running.
  const known = Number.isFinite(length) ? length : 0;
  // Before the sound has a place, the time shown is its whole length, and afterwards the place.
  // With a length of 60 and `at` 15, `progress` is 0.25 and `seconds` 15. Without `at` they are 0
  // and 60, and without a length both are 0.
  return { ...sound, progress: known && (at ?? 0) / known, seconds: at ?? known, readLength };
}

/**
 * Rounds down, so 50.5 gives "0:50" and 101 gives "1:41". There are no hours: 3,600 seconds give
 * "60:00".
 */
const formatTime = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/**
 * The digits of the time all have the same width, so the bar beside it doesn't shift with each
 * second.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  player: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.24),
    borderRadius: 4,
    borderWidth: 1,
    columnGap: 12,
    cursor: 'auto',
    flexDirection: 'row',
    minHeight: 66, // as high as the card
    padding: 10,
  },
  play: {
    alignItems: 'center',
    backgroundColor: changeOpacity(buttonBg, 0.12),
    borderRadius: 20,
    height: 40,
    justifyContent: 'center',
    width: 40,
  },
  bar: { flex: 1, marginHorizontal: 4, minWidth: 40 },
  time: { ...typography('Body', 75, 'SemiBold'), color: centerChannelColor, fontVariant: ['tabular-nums'] },
  download: { color: changeOpacity(centerChannelColor, 0.56) },
  dimmed: { opacity: 0.4 },
}));
