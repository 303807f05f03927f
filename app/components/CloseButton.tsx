/*
 * Draws a pressable close glyph in the given colour at an opacity of 0.56. It shows no text, so
 * the translated `aria-label` is all that names it for screen readers. The touch margin has to
 * stay inside the pressable to belong to it.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { changeOpacity } from '@/utils/theme/color';

export function CloseButton({ color, size, onPress }: { color: string; size: number; onPress: () => void }) {
  const label = useIntl().formatMessage({ id: t('channel_info.close'), defaultMessage: 'Close' });
  return (
    <Pressable aria-label={label} onPress={onPress} role="button" style={dimsOnPress()}>
      <TouchMargin size={10} />
      <GlimmarkIcon color={changeOpacity(color, 0.56)} name="close" size={size} />
    </Pressable>
  );
}
