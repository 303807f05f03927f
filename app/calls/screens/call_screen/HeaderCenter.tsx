/*
 * Fills the middle of the call's header with either the channel's title or a banner about raised
 * hands. An empty `raisedHands` selects the title; otherwise one name and the number of the other
 * hands go into a single translated message. There is no state, so the title returns with the
 * render in which the list is empty again.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import type { CallSession } from '@/calls/utils/records';
import { getHandsRaisedNames } from '@/calls/utils/sessions';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export interface CallTitle {
  displayName: string;
  isOwnDirectMessage: boolean;
}

interface Props extends CallTitle {
  raisedHands: readonly CallSession[];
  /** The id of this device's session. */
  sessionId: string;
  teammateNameDisplay: string;
}

/**
 * The phrase is one message, so a translation can put the name where its grammar wants it.
 */
const OWN_CHANNEL = { id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' };

/** Shows the name of the call's channel or, while hands are raised, who raised the first one. */
export function HeaderCenter({ raisedHands, sessionId, teammateNameDisplay, displayName, isOwnDirectMessage }: Props) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  // No hook is called below this return, so their number stays the same when a hand goes up. It
  // also keeps `raisedHands.length - 1` from being negative.
  if (!raisedHands.length) {
    return (
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {isOwnDirectMessage ? intl.formatMessage(OWN_CHANNEL, { displayName }) : displayName}
      </Text>
    );
  }

  const [name] = getHandsRaisedNames(raisedHands, sessionId, { locale: intl.locale, teammateNameDisplay, intl });
  // Renders what the message has between its `<bold>` tags. The key in `values` must match the
  // name of the tag.
  const bold = (content: ReactNode[]) => <Text style={styles.bold}>{content}</Text>;
  // One hand makes `num` 0 and gives "NAME raised a hand"; three make it 2 and give "NAME +2 more
  // raised a hand". The space before "raised" lies inside the bold part, so a translation has to
  // keep it there.
  return (
    <View role="status" style={styles.banner}>
      <GlimmarkIcon name="hand-right" size={16} style={styles.hand} />
      <FormattedText
        id={t('mobile.calls_raised_hand')}
        defaultMessage="<bold>{name} {num, plural, =0 {} other {+# more }}</bold>raised a hand"
        values={{ name, num: raisedHands.length - 1, bold }}
        numberOfLines={3}
        style={styles.text}
      />
    </View>
  );
}

/**
 * `flexShrink` lets a long text wrap beside the icon instead of running out of the banner.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  title: { ...typography('Body', 200, 'SemiBold'), color: changeOpacity(theme.buttonColor, 0.72), maxWidth: '100%' },
  banner: {
    alignItems: 'center',
    backgroundColor: theme.sidebarText,
    borderRadius: 18,
    flexDirection: 'row',
    gap: 4,
    maxWidth: '100%',
    paddingHorizontal: 10,
    paddingVertical: 4,
  },
  hand: { color: theme.awayIndicator },
  text: { ...typography('Body', 100), color: theme.sidebarTeamBarBg, flexShrink: 1, textAlign: 'center' },
  bold: typography('Body', 100, 'SemiBold'),
}));
