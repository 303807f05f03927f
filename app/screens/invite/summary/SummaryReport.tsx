/*
 * Draws one bordered box of the invitation summary: a heading with an icon and a count, then a row
 * for each invitation with the same outcome. The exported component subscribes to the row settings
 * and the current user's id and feeds them to the view, while the caller supplies the outcome, the
 * entries and the chosen invitees. The outcome picks the heading, and each entry's id is looked up
 * among the invitees to decide how its row is drawn.
 */
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { UserItemView } from '@/components/user/UserItemView';
import { observeUserRowSettings, type UserRowSettings } from '@/components/user/user_row_settings';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { InviteEntry, Invitees } from '@/screens/invite/send_invites';
import { TextItem } from '@/screens/invite/TextItem';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { UNREACHABLE } from '@/utils/server/client_error';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { IN_DOUBT_COLOR, NOT_SENT_COLOR, SENT_COLOR } from './OutcomeSvgs';

/**
 * `type` can only be a key of `HEADS`, so a new outcome needs its heading there before a caller
 * can pass it.
 */
interface Props extends UserRowSettings {
  currentUserId: string;
  type: keyof typeof HEADS;
  invites: InviteEntry[];
  selectedIds: Invitees;
}

/**
 * `as const` keeps the keys and glyph names as literal types. The same `count` is passed to
 * whichever title is chosen: 1 sent entry reads "1 successful invitation", 3 read "3 successful
 * invitations".
 */
const HEADS = {
  in_doubt: { glyph: 'alert-circle-outline', color: IN_DOUBT_COLOR, title: UNREACHABLE },
  sent: {
    glyph: 'check-circle',
    color: SENT_COLOR,
    title: {
      id: t('invite.summary.report.sent'),
      defaultMessage: '{count} successful {count, plural, one {invitation} other {invitations}}',
    },
  },
  not_sent: {
    glyph: 'close-circle',
    color: NOT_SENT_COLOR,
    title: {
      id: t('invite.summary.report.notSent'),
      defaultMessage: '{count} {count, plural, one {invitation} other {invitations}} not sent',
    },
  },
} as const;

/**
 * `settings` gathers the remaining props, `currentUserId` among them, and goes unchanged to each
 * user row.
 */
function SummaryReportView({ type, invites, selectedIds, ...settings }: Props) {
  const styles = getStyleSheet(useTheme());
  const { glyph, color, title } = HEADS[type];
  // This comes after the theme hook, so the hooks run in the same order when the list becomes
  // empty or fills again.
  if (!invites.length) return null;
  return (
    <View style={styles.box} testID={`invite.summary_report.${type}`}>
      <View style={styles.head}>
        <GlimmarkIcon name={glyph} size={24} color={color} />
        <FormattedText {...title} values={{ count: invites.length }} role="heading" style={styles.title} />
      </View>
      {invites.map(({ userId, reason }) => {
        // A string has no user behind it and is drawn as text. Any other value goes to the user
        // row.
        const invitee = selectedIds.get(userId);
        return (
          <View key={userId}>
            {typeof invitee === 'string' ? (
              <TextItem text={invitee} type="summary" />
            ) : (
              <UserItemView {...settings} containerStyle={styles.user} user={invitee} />
            )}
            {reason !== '' && <Text style={styles.reason}>{reason}</Text>}
          </View>
        );
      })}
    </View>
  );
}

/** A list of invitees with the reason for each. Draws nothing without entries. */
export const SummaryReport = withObservables([], ({ database }) => ({
  ...observeUserRowSettings(database),
  currentUserId: observeCurrentUserId(database),
}))(SummaryReportView);

/**
 * The negative top margin pulls a reason closer to the name above it, and the left margin indents
 * it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  box: { borderColor: changeOpacity(centerChannelColor, 0.16), borderRadius: 4, borderWidth: 1, gap: 8, padding: 16 },
  head: { alignItems: 'center', flexDirection: 'row', gap: 12 },
  title: { ...typography('Heading', 300, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  user: { paddingBottom: 0, paddingTop: 0 },
  reason: { ...typography('Body', 75), color: quietText(centerChannelColor), marginLeft: 36, marginTop: -6 },
}));
