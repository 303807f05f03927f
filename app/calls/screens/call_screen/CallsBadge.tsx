/*
 * Draws one of three small badges for a call: a spinner, a red recording sign or the host label.
 * The caller chooses by `type`, and all three share a base style to which each adds its size or
 * colour. The first two are bare icons, so they carry a role and a spoken label, while the host
 * badge has text of its own.
 */
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { HOST } from '@/calls/utils/texts';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Loading } from '@/components/Loading';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';

/**
 * The constant gives the values, and the type of the same name below is their union. `Waiting` is
 * 0 and so falsy: compare with a member instead of testing for truth.
 */
export const CallsBadgeType = { Waiting: 0, Rec: 1, Host: 2 } as const;
export type CallsBadgeType = (typeof CallsBadgeType)[keyof typeof CallsBadgeType];

const WAITING = { id: t('mobile.calls_recording_ahead'), defaultMessage: 'The recording is starting' };
const RECORDING = { id: t('mobile.calls_participant_rec_title'), defaultMessage: 'Recording is in progress' };

export function CallsBadge({ type }: { type: CallsBadgeType }) {
  const { formatMessage } = useIntl();
  // There is no default, so a member added above needs a case here, or the function returns
  // undefined.
  switch (type) {
    case CallsBadgeType.Waiting:
      return (
        <View role="img" aria-label={formatMessage(WAITING)} style={[styles.badge, styles.square]}>
          <Loading size={16} color="white" />
        </View>
      );
    case CallsBadgeType.Rec:
      // `red` stands last in the list and so replaces the translucent background of `badge`.
      return (
        <View role="img" aria-label={formatMessage(RECORDING)} style={[styles.badge, styles.square, styles.red]}>
          <GlimmarkIcon name="record-circle-outline" size={16} color="white" />
        </View>
      );
    case CallsBadgeType.Host:
      return (
        <View style={[styles.badge, styles.host]}>
          <FormattedText {...HOST} style={styles.text} />
        </View>
      );
  }
}

const styles = StyleSheet.create({
  badge: {
    alignItems: 'center',
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
    borderRadius: 4,
    justifyContent: 'center',
  },
  square: { height: 24, width: 28 },
  red: { backgroundColor: '#D24B4E' },
  host: { marginTop: 6, paddingHorizontal: 4 },
  text: { ...typography('Body', 25, 'SemiBold'), color: 'white', textTransform: 'uppercase' },
});
