/*
 * Draws one gallery page: a player, and a notice in its place while the current source counts as
 * failed. The component holds which source is used and which one failed, whereas `usePagePlayback`
 * holds the pause state and passes the wish to hide the controls on to the gallery. Two ways lead
 * out of a failure: a reconnection loads the source again until the player is ready, or a finished
 * download replaces `uri` with the path of the copy.
 */
import { VideoPlayer, type VideoPlayerHandle } from '@platform/media/VideoPlayer';
import { use, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { updateLocalFilePath } from '@/actions/local/file';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { GALLERY_FOOTER_HEIGHT, VIDEO_INSET } from '@/constants/gallery';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { CaptionsEnabledContext, getTranscriptionUri } from '@/screens/gallery/captions';
import type { GalleryPageProps } from '@/screens/gallery/gallery_props';
import { PageDownload } from './PageDownload';
import { VideoError } from './VideoError';

/** The time of the frame that is shown before playing, in seconds. The first frame is often black. */
const STILL_FRAME = 0.4;

/** The page of a video. The video with which the gallery was opened plays at once, the others show a frame. */
export function VideoRenderer(props: GalleryPageProps) {
  const { item, index, width, height, isPageActive } = props;
  const serverUrl = useServerUrl();
  // This doesn't depend on whether the controls are hidden, so the video keeps its size when they
  // come and go.
  const room = height - (VIDEO_INSET + GALLERY_FOOTER_HEIGHT + useSafeAreaInsets().bottom);
  const { tracks, selected } = getTranscriptionUri(serverUrl, item.postProps);
  const showsCaptions = use(CaptionsEnabledContext)[index];
  const { playback, play, toggleControls } = usePagePlayback(props);
  const [uri, setUri] = useState(item.uri);
  const [failedUri, setFailedUri] = useState<string>();
  const [isDownloading, setDownloading] = useState(false);
  // Comparing addresses, rather than keeping a flag, makes a failure end by itself as soon as
  // `uri` changes to a downloaded copy.
  const hasFailed = failedUri === uri;

  // Called with the path of the finished download. If the copy fails too, its path doesn't start
  // with `http`, so the notice offers no second download.
  const playCopy = (path: string) => {
    setUri(path);
    play();
    void updateLocalFilePath(serverUrl, item.id, path);
  };
  return (
    <View style={[styles.page, { height, width }]}>
      <View style={[styles.box, { height: room, width }]}>
        {hasFailed && (
          <>
            <VideoError
              item={item}
              isRemote={uri.startsWith('http')}
              isDownloading={isDownloading}
              onDownload={() => setDownloading(true)}
              onTap={toggleControls}
            />
            <AnotherTry onReconnection={() => playback.ref.current?.loadAgain()} />
          </>
        )}
        {/* It stays while it is hidden, since it alone knows its place and whether something has paused it. */}
        <View style={hasFailed ? styles.hidden : styles.player}>
          <VideoPlayer
            {...playback}
            uri={uri}
            label={item.name}
            poster={item.posterUri}
            controls={isPageActive}
            tracks={tracks}
            selectedTrack={showsCaptions ? selected : undefined}
            onReady={() => {
              setFailedUri(undefined);
              playback.onReady();
            }}
            onError={() => {
              // Full screen is left because the notice is drawn in the page, which the full-screen
              // player would cover.
              setFailedUri(uri);
              playback.ref.current?.leaveFullScreen();
            }}
          />
        </View>
      </View>
      {isDownloading && (
        <PageDownload action="external" item={item} onDownloadSuccess={playCopy} onDone={() => setDownloading(false)} />
      )}
    </View>
  );
}

/** Whether the video plays, and whether the gallery's header and footer are hidden because of that. */
function usePagePlayback({ index, initialIndex, isPageActive, onShouldHideControls }: GalleryPageProps) {
  const player = useRef<VideoPlayerHandle>(null);
  // With an `initialIndex` of 0, page 0 starts unpaused and page 1 starts paused.
  const [paused, setPaused] = useState(index !== initialIndex);
  const isRunning = useRef(false);
  const areControlsHidden = useRef(index !== initialIndex);
  const hideControls = (hidden: boolean) => {
    areControlsHidden.current = hidden;
    // Every page records its own wish, but only the active one may change the controls that all
    // pages share.
    if (isPageActive) onShouldHideControls(hidden);
  };
  const toggleControls = () => hideControls(!areControlsHidden.current);

  useEffect(() => {
    // `paused || !isPageActive` alone would let the video resume when the user pages back. Storing
    // the pause keeps it stopped until something plays it again.
    if (isPageActive || paused) return;
    setPaused(true);
    player.current?.leaveFullScreen();
  }, [isPageActive, paused]);

  const playback = {
    ref: player,
    paused: paused || !isPageActive,
    // Only a paused video is moved to the still frame; one that is to play isn't made to jump
    // there.
    onReady: () => paused && player.current?.seek(STILL_FRAME),
    onPlayingChange: (isPlaying: boolean) => setPaused(!isPlaying),
    onRateChange: (rate: number) => {
      // Set before the controls are changed, and read again when full screen ends: leaving it
      // during play keeps the controls hidden, leaving it at rate 0 shows them.
      isRunning.current = rate !== 0;
      if (isPageActive) hideControls(isRunning.current);
    },
    onFullScreenChange: (isFullScreen: boolean) => hideControls(isFullScreen || isRunning.current),
    onTouchStart: toggleControls,
    // The end is stored as a pause, so that a later `play` has a state to change.
    onEnd() {
      hideControls(true);
      setPaused(true);
      player.current?.leaveFullScreen();
    },
  };
  return { playback, play: () => setPaused(false), toggleControls };
}

const styles = StyleSheet.create({
  page: { justifyContent: 'center' },
  player: { height: '100%', width: '100%' },
  hidden: { display: 'none' },
  box: {
    alignSelf: 'center',
    transitionDuration: '250ms',
    transitionProperty: 'width, height',
    transitionTimingFunction: 'cubic-bezier(0.33, 0.01, 0, 1)',
  },
});
