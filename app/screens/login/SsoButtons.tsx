/*
 * Draws a button for each enabled sign-in service, in the order given, and reports the type of the
 * one pressed. It opens nothing itself: the parent decides what a press does. The number of
 * services and the place on the screen decide between a row and a column.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { buttonBackgroundStyle } from '@/components/button_styles';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { SsoOptions, SsoType } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';
import { ProviderLogo } from './ProviderLogo';

/**
 * `options` is indexed by each entry of `types`, so it must have an entry for every type listed.
 */
interface Props {
  options: SsoOptions;
  types: readonly SsoType[];
  /** Whether the buttons are below a login form. Two buttons are then side by side. */
  isBelowForm: boolean;
  onPress: (type: SsoType) => void;
}

/** A button for each service through which the user can sign in. */
export function SsoButtons({ options, types, isBelowForm, onPress }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // Two services below a form share a row. Three there, or two without a form, are stacked.
  const isRow = isBelowForm && types.length === 2;
  // The styles of this file come after the shared button style and so replace its background. `||`
  // rather than `??` makes an empty configured text fall back to the service's usual name as well.
  return (
    <View style={[styles.buttons, isRow && styles.row]}>
      {types.map((type) => (
        <Pressable
          key={type}
          accessibilityRole="button"
          onPress={() => onPress(type)}
          style={dimsOnPress([buttonBackgroundStyle(theme, { size: 'lg' }), styles.button, isRow && styles.half])}
          testID={`login_options.${type.toLowerCase()}.button`}
        >
          {type === 'SAML' ? (
            <GlimmarkIcon name="lock" size={16} color={theme.centerChannelColor} />
          ) : (
            <ProviderLogo type={type} />
          )}
          <Text numberOfLines={1} style={styles.text}>
            {options[type].text || intl.formatMessage(NAMES[type])}
          </Text>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * Has a name for each type that may be shown; a type without one would give `formatMessage`
 * nothing to format.
 */
const NAMES = {
  SAML: { id: t('mobile.login_options.saml'), defaultMessage: 'SAML' },
  GITLAB: { id: t('mobile.login_options.gitlab'), defaultMessage: 'GitLab' },
  GOOGLE: { id: t('mobile.login_options.google'), defaultMessage: 'Google' },
  OFFICE365: { id: t('mobile.login_options.entraid'), defaultMessage: 'Entra ID' },
  OPENID: { id: t('mobile.login_options.openid'), defaultMessage: 'Open ID' },
};

/**
 * In a row, a basis of 0 with equal growth gives both buttons the same width, however long their
 * texts are. `flexShrink` lets a long text become narrower than its content, so that it is cut to
 * one line instead of pushing out of the button.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  buttons: { gap: 8, marginVertical: 24 },
  row: { flexDirection: 'row' },
  button: {
    backgroundColor: 'transparent',
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderWidth: 1,
    flexDirection: 'row',
    gap: 5,
  },
  half: { flexBasis: 0, flexGrow: 1 },
  text: {
    color: centerChannelColor,
    flexShrink: 1,
    fontFamily: 'OpenSans-SemiBold',
    fontSize: 16,
    fontWeight: '600',
    lineHeight: 18,
  },
}));
