/*
 * Draws the list of push levels for a channel under a heading, with an optional link that restores
 * the defaults. It is fully controlled: the parent passes the level in force and the default one,
 * and gets the pressed level back through onPress. The options come from the LEVELS table, so
 * their order on the screen is the order of its entries.
 */
import { Fragment } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { TouchMargin } from '@/components/TouchMargin';
import { NotificationLevel } from '@/constants';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/**
 * The notifyLevel should be a key of LEVELS; with another value no option appears selected. The
 * defaultLevel affects only the labels.
 */
interface Props {
  defaultLevel: string;
  notifyLevel: string;
  onPress: (level: string) => void;
  /** If given, a link beside the heading restores the defaults. */
  onReset?: () => void;
}

/**
 * The default option gets a suffix: with MENTION as the default, its label reads 'Mentions only
 * (default)' while the others stay plain. Selection is tested separately, so the default and the
 * selected option may be different rows. Pressing an option changes nothing here until the parent
 * passes a new notifyLevel.
 */
export function NotifyAbout({ defaultLevel, notifyLevel, onPress, onReset }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <SettingBlock>
      <View style={styles.header}>
        <FormattedText {...NOTIFY_ABOUT} role="heading" aria-level={2} style={styles.heading} />
        {onReset && (
          <Pressable role="button" onPress={onReset} style={dimsOnPress(styles.reset)}>
            <TouchMargin size={10} />
            <GlimmarkIcon name="refresh" size={18} color={theme.linkColor} />
            <FormattedText {...RESET} style={styles.resetText} />
          </Pressable>
        )}
      </View>
      {Object.entries(LEVELS).map(([level, label]) => (
        <Fragment key={level}>
          <SettingOption
            type="select"
            action={onPress}
            label={level === defaultLevel ? `${formatMessage(label)} ${formatMessage(DEFAULT)}` : formatMessage(label)}
            selected={level === notifyLevel}
            value={level}
          />
          <SettingSeparator />
        </Fragment>
      ))}
    </SettingBlock>
  );
}

/**
 * Object.entries turns each key into the value of an option, so a key added here is offered to the
 * user and handed to onPress. NotificationLevel.DEFAULT has no entry, because the default is shown
 * as a suffix on an actual level.
 */
const LEVELS = {
  [NotificationLevel.ALL]: {
    id: t('channel_notification_preferences.notification.all'),
    defaultMessage: 'All new messages',
  },
  [NotificationLevel.MENTION]: {
    id: t('channel_notification_preferences.notification.mention'),
    defaultMessage: 'Mentions only',
  },
  [NotificationLevel.NONE]: { id: t('channel_notification_preferences.notification.none'), defaultMessage: 'Nothing' },
};
const NOTIFY_ABOUT = { id: t('channel_notification_preferences.notify_about'), defaultMessage: 'Notify me about...' };
/**
 * Joined to a level's label with a space, so it is a separate message and not part of each label.
 */
const DEFAULT = { id: t('channel_notification_preferences.default'), defaultMessage: '(default)' };
const RESET = { id: t('channel_notification_preferences.reset_default'), defaultMessage: 'Reset to default' };

/**
 * The heading takes the free width and so pushes the reset link to the far end. The link is held
 * to half of the header, and its text can shrink, which leaves room for the heading when
 * translations are long.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  header: { alignItems: 'center', flexDirection: 'row', gap: 12, marginBottom: 8, marginHorizontal: 20, marginTop: 12 },
  heading: { ...typography('Heading', 300, 'SemiBold'), color: centerChannelColor, flex: 1 },
  reset: { alignItems: 'center', flexDirection: 'row', gap: 6, maxWidth: '50%' },
  resetText: { ...typography('Heading', 100), color: linkColor, flexShrink: 1 },
}));
