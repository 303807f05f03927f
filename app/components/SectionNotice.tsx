/*
 * Builds a notice from a table of looks: `type` selects an entry, and its tint gives both the
 * background and the border. The content is a title, an optional Markdown text and the buttons,
 * whose emphasis follows from the prop they arrive in. It holds no state, so dismissing just calls
 * the parent, which has to remove the notice itself.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { Markdown } from '@/components/markdown/Markdown';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { Button } from './Button';
import type { ButtonEmphasis } from './button_styles';
import { dimsOnPress } from './press_feedback';
import { TouchMargin } from './TouchMargin';

interface NoticeButton {
  text: string;
  onClick: () => void;
  leadingIcon?: GlyphName;
  /** Is used instead of `leadingIcon`. */
  trailingIcon?: GlyphName;
}

interface Props {
  title: string;
  /** May contain Markdown. */
  text?: string;
  type?: keyof typeof TYPES;
  primaryButton?: NoticeButton;
  secondaryButton?: NoticeButton;
  linkButton?: NoticeButton;
  /**
   * Has no effect without `onDismissClick`; the cross needs both.
   */
  isDismissable?: boolean;
  onDismissClick?: () => void;
}

interface Look {
  icon?: GlyphName;
  iconColor?: keyof Theme;
  tint: keyof Theme;
  /** The opacity of the background. That of the border is twice as high. */
  opacity?: number;
}

/**
 * `satisfies` checks the entries against `Look` but keeps their exact keys, from which the `type`
 * prop is derived. A new entry is thus a valid `type` at once.
 */
const TYPES = {
  info: { icon: 'information-outline', tint: 'sidebarTextActiveBorder' },
  hint: { icon: 'lightbulb-outline', tint: 'sidebarTextActiveBorder' },
  success: { icon: 'check', iconColor: 'onlineIndicator', tint: 'onlineIndicator' },
  danger: { icon: 'alert-outline', tint: 'dndIndicator' },
  warning: { icon: 'alert-outline', tint: 'awayIndicator' },
  welcome: { tint: 'centerChannelColor', opacity: 0.04 },
} satisfies Record<string, Look>;

/** A tinted box with a message and up to three buttons. */
export function SectionNotice({ title, text, type = 'info', isDismissable, onDismissClick, ...buttons }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The `Look` annotation lets fields be read that some entries lack, and the defaults fill them
  // in. "welcome" has no icon, so none is drawn and its icon colour goes unused.
  const { icon, iconColor = 'sidebarTextActiveBorder', tint, opacity = 0.08 }: Look = TYPES[type];
  const { primaryButton, secondaryButton, linkButton } = buttons;
  // "info" gets a background of 0.08 and a border of 0.16, "welcome" 0.04 and 0.08. An opacity
  // above 0.5 would put the border above 1.
  const colors = {
    backgroundColor: changeOpacity(theme[tint], opacity),
    borderColor: changeOpacity(theme[tint], 2 * opacity),
  };
  return (
    <View style={[styles.box, colors]}>
      {icon && <GlimmarkIcon name={icon} size={20} color={theme[iconColor]} />}
      <View style={styles.body}>
        <Text style={styles.title}>{title}</Text>
        {Boolean(text) && <Markdown baseTextStyle={styles.text} value={text} />}
        {(primaryButton || secondaryButton || linkButton) && (
          <View style={styles.buttons}>
            {primaryButton && <SectionNoticeButton button={primaryButton} emphasis="primary" />}
            {secondaryButton && <SectionNoticeButton button={secondaryButton} emphasis="tertiary" />}
            {linkButton && <SectionNoticeButton button={linkButton} emphasis="link" />}
          </View>
        )}
      </View>
      {isDismissable && onDismissClick && <DismissButton onPress={onDismissClick} />}
    </View>
  );
}

/**
 * Takes the emphasis from outside because `NoticeButton` describes just the content and the
 * action: primary, secondary and link become "primary", "tertiary" and "link".
 */
function SectionNoticeButton({ button, emphasis }: { button: NoticeButton; emphasis: ButtonEmphasis }) {
  // With just a `leadingIcon` the default copies it, and with neither the button has no glyph.
  const { text, onClick, leadingIcon, trailingIcon = leadingIcon } = button;
  return (
    <Button
      emphasis={emphasis}
      iconName={trailingIcon}
      iconSize={18}
      onPress={onClick}
      text={text}
      theme={useTheme()}
    />
  );
}

/**
 * A component of its own, so that its hooks run only when there is a cross to draw. The label is
 * needed because the glyph has no text.
 */
function DismissButton({ onPress }: { onPress: () => void }) {
  const { centerChannelColor } = useTheme();
  const label = useIntl().formatMessage({ id: t('section_notice.dismiss'), defaultMessage: 'Dismiss' });
  return (
    <Pressable role="button" aria-label={label} onPress={onPress} style={dimsOnPress()}>
      <TouchMargin size={13} />
      <GlimmarkIcon name="close" size={18} color={changeOpacity(centerChannelColor, 0.56)} />
    </Pressable>
  );
}

/**
 * `flex: 1` on the body gives it the width left between icon and cross, so long texts wrap instead
 * of pushing the cross out.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor: color }) => ({
  box: { alignItems: 'flex-start', borderRadius: 4, borderWidth: 1, flexDirection: 'row', gap: 12, padding: 16 },
  body: { flex: 1, gap: 8 },
  title: { ...typography('Body', 100, 'SemiBold'), color },
  text: { ...typography('Body', 100), color },
  buttons: { gap: 8, marginTop: 4 },
}));
