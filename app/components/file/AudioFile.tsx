import { AudioPlayer, type AudioPlayerHandle } from '@platform/media/AudioPlayer';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { TouchMargin } from '@/components/TouchMargin';
import { useThrottled } from '@/hooks/use_throttled';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { emptyFunction } from '@/utils/general';
import { logDebug } from '@/utils/log';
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
 * Plays an audio file in its post. Presses on it don't reach the post. Shows the file's card instead if the file can't be
 * played: only the player knows whether the browser can decode it.
 */
export function AudioFile({ card, ...props }: Props & { card: ReactNode }) {
  const styles = getStyleSheet(useTheme());
  const [hasFailed, setFailed] = useState(false);
  const fail = (error: string) => {
    logDebug('Unable to play a sound', error);
    setFailed(true);
  };
  if (hasFailed) {
    return (
      <>
        {card}
        <AnotherTry onReconnection={() => setFailed(false)} />
      </>
    );
  }
  return (
    <Pressable role="group" aria-label={props.file.name} tabIndex={-1} onPress={emptyFunction} style={styles.player}>
      <Track file={props.file} onError={fail} />
      <DownloadButton {...props} />
    </Pressable>
  );
}

function Track({ file, onError }: Pick<Props, 'file'> & { onError: (error: string) => void }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const intl = useIntl();
  const { player, paused, progress, seconds, toggle, seek } = usePlayback();
  // Keeps the first address. If the file is downloaded while it plays, `file.uri` changes, and another source would
  // start from the beginning.
  const [uri] = useState(file.uri ?? '');
  return (
    <>
      <Pressable
        role="button"
        aria-label={intl.formatMessage(paused ? PLAY : PAUSE)}
        onPress={toggle}
        style={styles.play}
      >
        <GlimmarkIcon name={paused ? 'play' : 'pause'} size={24} color={theme.buttonBg} />
      </Pressable>
      <AudioPlayer {...player} uri={uri} paused={paused} onError={onError} />
      <View style={styles.bar}>
        <ProgressBar withCursor color={theme.buttonBg} label={file.name} progress={progress} onSeek={seek} />
      </View>
      <Text style={styles.time}>{formatTime(seconds)}</Text>
    </>
  );
}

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

/** How many milliseconds the full bar stays at the end. */
const END_DELAY = 100;

function usePlayback() {
  const ref = useRef<AudioPlayerHandle>(null);
  const [paused, setPaused] = useState(true);
  const [hasEnded, setEnded] = useState(false);
  const [progress, setProgress] = useState(0);
  const [seconds, setSeconds] = useState(0);
  const [duration, setDuration] = useState(0);
  const showPlayed = useThrottled(setSeconds, 1000);
  const showSought = useThrottled(setSeconds, 100);

  useEffect(() => {
    if (!hasEnded) return undefined;
    const timer = setTimeout(() => {
      setPaused(true);
      setProgress(0);
      setEnded(false);
    }, END_DELAY);
    return () => clearTimeout(timer);
  }, [hasEnded]);

  const seek = (fraction: number) => {
    if (!duration) return;
    ref.current?.seek(fraction * duration);
    setProgress(fraction);
    showPlayed.cancel();
    showSought(fraction * duration);
  };
  const player = {
    ref,
    onLoad(track: { duration: number }) {
      setDuration(track.duration);
      setSeconds(track.duration);
    },
    onProgress({ currentTime }: { currentTime: number }) {
      if (paused || hasEnded) return;
      setProgress(duration && currentTime / duration);
      showPlayed(currentTime);
    },
    onEnd() {
      ref.current?.seek(0);
      setEnded(true);
    },
    onAudioFocusLost: () => setPaused(true),
  };
  return { player, paused, progress, seconds, seek, toggle: () => setPaused(!paused) };
}

const formatTime = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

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
