/*
 * Shows a toast for a download and for what happens to the file afterwards.
 * `useDownloadWithAction` does the work and reports `progress` and finally an `outcome`, which
 * decides whether the toast turns into a notice, fades or ends at once. Normally the toast is
 * hidden first, and `onGone` then sets the action to "none", which tells the parent that it is
 * over. The cancel button takes the same way out.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import type { GalleryAction } from '@/constants/events';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';
import { FileToast } from './FileToast';
import { ProgressBar } from './ProgressBar';
import { type DownloadRequest, type Outcome, useDownloadWithAction } from './use_download_with_action';

interface Props extends DownloadRequest {
  galleryView?: boolean;
  /** Is called with "none" when the toast has gone. */
  setAction: (action: GalleryAction) => void;
}

/**
 * Counts from the moment the outcome is known, not from the start of the download.
 */
const NOTICE_MS = 3500;
const DONE = { tone: 'done', iconName: 'check' } as const;
const FAILED = { tone: 'failed', iconName: 'alert-circle-outline' } as const;

/** The messages for some outcomes. The others are visible without a message. */
const NOTICES: Partial<Record<Outcome, [typeof DONE | typeof FAILED, MessageDescriptor]>> = {
  imageSaved: [DONE, { id: t('gallery.image_saved'), defaultMessage: 'Image saved' }],
  videoSaved: [DONE, { id: t('gallery.video_saved'), defaultMessage: 'Video saved' }],
  saveFailed: [FAILED, { id: t('gallery.save_failed'), defaultMessage: 'Unable to save the file' }],
  downloadFailed: [FAILED, { id: t('download.error'), defaultMessage: 'Unable to download the file. Try again later' }],
};

const DOWNLOADING = { id: t('gallery.downloading'), defaultMessage: 'Downloading...' };
/**
 * Actions without an entry here show "Downloading...".
 */
const TITLES: Partial<Record<GalleryAction, MessageDescriptor>> = {
  sharing: { id: t('gallery.preparing'), defaultMessage: 'Preparing...' },
  opening: { id: t('gallery.opening'), defaultMessage: 'Opening...' },
};

/** Downloads `item` with a toast, and then saves, shares or opens it, or passes it to `onDownloadSuccess`. */
export function DownloadWithAction({ galleryView = true, setAction, ...request }: Props) {
  const { formatMessage } = useIntl();
  const { action, progress, outcome, cancel } = useDownloadWithAction(request);
  // Undefined until the first frame, then true, and false once the toast should fade. The
  // difference between undefined and false matters to the frame callback below.
  const [visible, setVisible] = useState<boolean>();
  const finish = () => setAction('none');
  // Lets the effect call the latest `setAction` without depending on it. Otherwise a new function
  // from the parent would start the notice's time again.
  const finishNow = useEffectEvent(finish);

  useEffect(() => {
    // Ends without a fade or notice, whereas "handedOver" fades first and ends through `onGone`.
    // Other outcomes stay for `NOTICE_MS` and then fade.
    if (outcome === 'fileSaved') return finishNow();
    if (outcome === 'handedOver') return setVisible(false);
    if (outcome) {
      // The last argument is what the timer passes on, so this calls `setVisible(false)`.
      const timer = setTimeout(setVisible, NOTICE_MS, false);
      return () => clearTimeout(timer);
    }
  }, [outcome]);
  // Only undefined becomes true here, so a toast that was closed before its first frame stays
  // hidden.
  useEffect(() => {
    // Waits for a frame, because CSS only fades in what was drawn invisible before.
    const frame = requestAnimationFrame(() => setVisible((shown) => shown ?? true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const toast = { visible, galleryView, onGone: finish };
  // Both are undefined while there is no outcome, and also for outcomes without a notice. After
  // "handedOver", for example, the busy toast keeps its content while it fades.
  const [look, notice] = (outcome && NOTICES[outcome]) ?? [];
  // Both returns have a `FileToast` at the root, so React updates the one on screen, and the
  // notice replaces the progress bar without a new fade-in.
  if (look && notice) return <FileToast {...toast} {...look} message={formatMessage(notice)} />;

  const title = formatMessage(TITLES[action] ?? DOWNLOADING);
  // Only hides the toast. The parent hears of it when the fade is over and `onGone` calls
  // `finish`.
  const close = () => {
    cancel();
    setVisible(false);
  };
  return (
    <FileToast {...toast} tone="busy">
      <View style={styles.progress}>
        <Text style={styles.title}>{title}</Text>
        <ProgressBar progress={progress} color="#fff" label={title} />
      </View>
      <Pressable
        role="button"
        aria-label={formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' })}
        onPress={close}
        style={dimsOnPress(styles.close)}
      >
        <TouchMargin size={12} />
        <GlimmarkIcon name="close" size={24} color="#fff" />
      </Pressable>
    </FileToast>
  );
}

const styles = StyleSheet.create({
  progress: { marginBottom: -5, width: '85%' },
  // `ProgressBar` has 10 points of space above and below its track.
  title: { ...typography('Body', 75, 'SemiBold'), color: '#fff', marginBottom: -5, marginTop: 5 },
  close: { marginLeft: 'auto' },
});
