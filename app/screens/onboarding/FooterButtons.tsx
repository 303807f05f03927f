import type { CSSProperties } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { buttonBackgroundStyle, buttonTextStyle } from '@/components/button_styles';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { fittedSize } from './fitted_size';
import { givesWay, goesAtTheEnd, takesOver, WIDEST_BUTTON, widensAtTheEnd } from './pager_motion';

interface Props {
  /** Whether the last slide is shown, or is the nearest one while scrolling. */
  isLast: boolean;
  onNext: () => void;
  onSignIn: () => void;
}

const NEXT = { id: t('mobile.onboarding.next'), defaultMessage: 'Next' };
const START = { id: t('mobile.onboarding.sign_in_to_get_started'), defaultMessage: 'Sign in to get started' };
const SIGN_IN = { id: t('mobile.onboarding.sign_in'), defaultMessage: 'Sign in' };

export function FooterButtons({ isLast, onNext, onSignIn }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const start = formatMessage(START);
  const label = buttonTextStyle(theme, { size: 'lg' });
  return (
    <View style={styles.footer}>
      <div style={widensAtTheEnd}>
        <Pressable
          role="button"
          aria-label={isLast ? start : formatMessage(NEXT)}
          onPress={onNext}
          style={[buttonBackgroundStyle(theme, { size: 'lg' }), styles.button]}
        >
          <div aria-hidden style={{ ...line, ...givesWay }}>
            <Text style={label}>{formatMessage(NEXT)}</Text>
            <GlimmarkIcon name="arrow-forward-ios" size={12} color={theme.buttonColor} />
          </div>
          <div aria-hidden style={{ ...line, ...takesOver }}>
            <Text style={[label, { fontSize: fittedSize(16, start.length, `(${WIDEST_BUTTON} - 24px)`) }]}>
              {start}
            </Text>
          </div>
        </Pressable>
      </div>
      <div style={goesAtTheEnd} inert={isLast}>
        <Pressable
          role="button"
          onPress={onSignIn}
          style={buttonBackgroundStyle(theme, { size: 'lg', emphasis: 'link' })}
        >
          <Text style={buttonTextStyle(theme, { size: 'lg', type: 'inverted' })}>{formatMessage(SIGN_IN)}</Text>
        </Pressable>
      </div>
    </View>
  );
}

const styles = StyleSheet.create({
  footer: { alignItems: 'center', gap: 5, height: 120, marginBottom: 15, marginTop: 25 },
  button: { overflow: 'hidden', width: '100%' },
});

/** Puts both labels in the same place, where one fades into the other. */
const line: CSSProperties = {
  alignItems: 'center',
  display: 'flex',
  gap: 5,
  inset: 0,
  justifyContent: 'center',
  position: 'absolute',
  whiteSpace: 'nowrap',
};
