/*
 * Draws the row of round-cornered icon buttons in the gallery's footer and reports which one was
 * pressed. Copying, downloading and sharing go through `onAction` as the name of an action, and
 * the parent does the work and passes back `disabled` while one is in progress. The captions
 * button bypasses that path and calls its own callback.
 */
import { type MessageDescriptor, useIntl } from 'react-intl';
import { Pressable, StyleSheet, View } from 'react-native';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import type { GalleryAction } from '@/constants/events';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import type { GalleryFooterProps } from '@/screens/gallery/gallery_props';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';

interface Props extends Pick<GalleryFooterProps, 'hasCaptions' | 'captionEnabled' | 'onCaptionsPress'> {
  /**
   * Governs two buttons, since sharing needs the file to be downloaded as well.
   */
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
  /** Disables all buttons except the one for captions. */
  disabled: boolean;
  onAction: (action: GalleryAction) => void;
}

const COPY_LINK = { id: t('screen.search.results.file_options.copy_link'), defaultMessage: 'Copy link' };
const CAPTIONS = { id: t('mobile.calls_captions'), defaultMessage: 'Captions' };
const DOWNLOAD = { id: t('screen.search.results.file_options.download'), defaultMessage: 'Download' };
const SHARE = { id: t('channel_bookmark.share_option'), defaultMessage: 'Share' };

/**
 * The rest parameter gathers the three caption properties, which take no part in the shared
 * handling below.
 */
export function Actions({ canDownloadFiles, publicLinkEnabled, disabled, onAction, ...captions }: Props) {
  // The hook stands first in the condition so that it's called on every render. After
  // `publicLinkEnabled &&` it would be skipped whenever links are off, which breaks React's rule
  // on the order of hooks.
  const canCopy = !useIsCopyProtected() && publicLinkEnabled;
  // One wrapped function serves the three actions, while captions can be switched on and off
  // without this guard.
  const start = usePreventDoubleTap(onAction);
  // Builds the properties that the three actions have in common, to be spread into an `Action`.
  // The captions button doesn't use it and so stays enabled during a download.
  const starts = (action: GalleryAction) => ({ disabled, onPress: () => start(action) });
  return (
    <View style={styles.row}>
      {canCopy && <Action iconName="link-variant" label={COPY_LINK} {...starts('copying')} />}
      {captions.hasCaptions && (
        <Action
          iconName="closed-caption-outline"
          label={CAPTIONS}
          activated={captions.captionEnabled}
          onPress={captions.onCaptionsPress}
        />
      )}
      {canDownloadFiles && <Action iconName="download-outline" label={DOWNLOAD} {...starts('downloading')} />}
      {canDownloadFiles && <Action iconName="export-variant" label={SHARE} {...starts('sharing')} />}
    </View>
  );
}

interface ActionProps {
  iconName: GlyphName;
  label: MessageDescriptor;
  disabled?: boolean;
  /** If given, the button is a switch. Its colours are inverted while it is on. */
  activated?: boolean;
  onPress: () => void;
}

/**
 * Without `activated`, `aria-pressed` is undefined and the button is announced as a plain one, not
 * as a switch.
 */
function Action({ iconName, label, disabled, activated, onPress }: ActionProps) {
  return (
    <Pressable
      role="button"
      aria-label={useIntl().formatMessage(label)}
      aria-pressed={activated}
      disabled={disabled}
      onPress={onPress}
      style={dimsOnPress([styles.button, activated && styles.activated, disabled && styles.disabled])}
    >
      <TouchMargin size={4} />
      <GlimmarkIcon name={iconName} size={24} color={activated ? '#000' : '#fff'} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  button: { alignItems: 'center', borderRadius: 4, height: 40, justifyContent: 'center', width: 40 },
  activated: { backgroundColor: '#fff' },
  disabled: { opacity: 0.4 },
});
