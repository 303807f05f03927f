/*
 * Provides the two buttons of the share's header, one that closes the page and one that sends.
 * Both draw themselves through `HeaderButton`; the send button alone combines the shared state
 * with a local flag that tells whether the page has been in front for long enough.
 */
import { followStayInFront } from '@platform/device/stay_in_front';
import { close } from '@platform/media/shared_data';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { ActivityIndicator, Pressable, StyleSheet } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { canSend, send } from './sending';
import { useIsSending, useShareExtensionState } from './state';

/**
 * In milliseconds, counted anew after each return to the front.
 */
const SETTLING_MS = 1000;

export function CloseHeaderButton() {
  const label = useIntl().formatMessage({ id: t('share_extension.close'), defaultMessage: 'Close' });
  return <HeaderButton glyph="close" label={label} onPress={close} />;
}

/**
 * Takes no press in the first second, each time that the page comes to the front: any site can lead here with a message
 * of its own, in the middle of a double click.
 */
export function PostButton() {
  const label = useIntl().formatMessage({ id: t('share_extension.send'), defaultMessage: 'Send' });
  // `canSend` serves as the selector here, so the button follows the state without a copy of the
  // rules.
  const isSendable = useShareExtensionState(canSend);
  // Starts as false, so the button is dead until the first report.
  const [hasStayed, setHasStayed] = useState(false);
  // The empty list starts the watch once per mount, and what `followStayInFront` returns becomes
  // the effect's cleanup.
  useEffect(() => followStayInFront(SETTLING_MS, setHasStayed), []);
  const isBusy = useIsSending();
  return <HeaderButton {...{ isBusy, label }} disabled={!isSendable || !hasStayed} glyph="send" onPress={send} />;
}

interface Props {
  glyph: GlyphName;
  label: string;
  disabled?: boolean;
  /** Shows a spinner instead of the glyph. */
  isBusy?: boolean;
  onPress: () => void;
}

/**
 * A busy button takes no press but isn't dimmed, so that its spinner stays clear. One that is
 * disabled without being busy fades to an opacity of 0.16.
 */
function HeaderButton({ glyph, label, disabled, isBusy, onPress }: Props) {
  const color = useTheme().sidebarHeaderTextColor;
  return (
    <Pressable
      aria-label={label}
      disabled={disabled || isBusy}
      onPress={onPress}
      role="button"
      style={dimsOnPress([styles.button, disabled && !isBusy && styles.disabled])}
    >
      {isBusy ? <ActivityIndicator color={color} /> : <GlimmarkIcon color={color} name={glyph} size={24} />}
    </Pressable>
  );
}

/**
 * The fixed size keeps the header still when the spinner replaces the smaller glyph.
 */
const styles = StyleSheet.create({
  button: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
  disabled: { opacity: 0.16 },
});
