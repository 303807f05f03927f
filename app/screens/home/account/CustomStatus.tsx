/*
 * Shows the user's custom status in a row that opens the form for it, with a button beside it that
 * clears it. A failure can come from two sides: from the form, which reports it by a device event,
 * and from the button, whose request is sent here. Both end in one flag. The message shows only as
 * long as the row displays the same status as at the last attempt, so it disappears by itself once
 * the status changes.
 */
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { unsetCustomStatus } from '@/actions/remote/status';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { ClearButton } from '@/components/user/ClearButton';
import { CustomStatusEmoji } from '@/components/user/CustomStatusEmoji';
import { CustomStatusExpiry } from '@/components/user/CustomStatusExpiry';
import { CustomStatusText } from '@/components/user/CustomStatusText';
import { Screens } from '@/constants';
import { SET_CUSTOM_STATUS_FAILURE } from '@/constants/custom_status';
import type { UserModel } from '@/database/models/user';
import { observeIsCustomStatusExpirySupported } from '@/database/queries/config';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useLabelSide } from '@/hooks/label_side';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { getLiveCustomStatus } from '@/utils/user/user';
import { openBesideAccount } from './AccountTabletView';
import { getRowStyles } from './row_styles';

interface Props {
  currentUser: UserModel;
  isExpirySupported: boolean;
}

function CustomStatusRow({ currentUser, isExpirySupported }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = { ...getRowStyles(theme), ...getStyleSheet(theme) };
  const serverUrl = useServerUrl();
  const side = useLabelSide();
  const status = getLiveCustomStatus(currentUser);
  // A string, so that two renders compare by content and not by object. A status with emoji `tea`,
  // text `Tea` and no end gives `["tea","Tea",null]`, and no status gives three nulls.
  const shown = JSON.stringify([status?.emoji, status?.text, status?.expires_at]);
  const [hasFailed, setFailed] = useState(false);
  // What the row showed when the last attempt began. It is compared with `shown` below to tell
  // whether a failure still applies.
  const [shownBefore, setShownBefore] = useState(shown);
  const prompt = formatMessage({ id: t('mobile.routes.custom_status'), defaultMessage: 'Set a custom status' });

  // The form sends its request from another screen, so this row learns of a refusal only through
  // the event.
  useEffect(() => {
    const subscription = DeviceEvents.addListener(SET_CUSTOM_STATUS_FAILURE, () => setFailed(true));
    return () => subscription.remove();
  }, []);

  // Called at the start of each attempt. It forgets the earlier failure and takes the present
  // status as the one to compare with. Without the second step, a failure after a change of status
  // would never be shown.
  const beginAnew = () => {
    setFailed(false);
    setShownBefore(shown);
  };
  // Opening the form already counts as a new attempt, so the old message goes even if the user
  // closes the form again.
  const open = usePreventDoubleTap(() => {
    openBesideAccount(Screens.CUSTOM_STATUS, prompt);
    beginAnew();
  });

  // `beginAnew` has to run before the request, as the status may change while the answer is
  // awaited. If "Ashore" is refused, the message appears beside it, and it goes when "Set
  // elsewhere" arrives. The error comes back as a value and is not thrown.
  async function clear() {
    beginAnew();
    const { error } = await unsetCustomStatus(serverUrl);
    if (error) setFailed(true);
  }

  // The clear button is a sibling of the pressable row and not inside it, so that pressing it does
  // not open the form as well. A status without an emoji gets the same icon as no status, but
  // keeps its button.
  return (
    <View style={[styles.line, status && styles.lineWithButton]}>
      <Pressable
        role="button"
        onPress={open}
        style={dimsOnPress([styles.row, styles.wide])}
        testID="account.custom_status.option"
      >
        <View style={styles.icon}>
          {status?.emoji ? (
            <CustomStatusEmoji customStatus={status} emojiSize={20} />
          ) : (
            <GlimmarkIcon name="emoticon-happy-outline" size={24} style={styles.glyph} />
          )}
        </View>
        <View style={styles.texts}>
          <CustomStatusText text={status?.text || prompt} textStyle={[styles.label, side]} />
          {isExpirySupported && status?.duration && status.expires_at ? (
            <CustomStatusExpiry
              time={status.expires_at}
              theme={theme}
              textStyles={[styles.expiry, side]}
              showPrefix
              withinBrackets
            />
          ) : null}
          {/* Once the status has changed, the failure is past, or only the answer was lost. */}
          {hasFailed && shown === shownBefore && (
            <FormattedText
              role="alert"
              id={t('custom_status.failure_message')}
              defaultMessage="Failed to update status. Try again"
              style={styles.failure}
            />
          )}
        </View>
      </Pressable>
      {status && (
        <ClearButton
          label={formatMessage({ id: t('custom_status.clear'), defaultMessage: 'Clear status' })}
          handlePress={clear}
          testID="account.custom_status.clear.button"
        />
      )}
    </View>
  );
}

/**
 * Only the support for an end time is observed here; the user comes from the parent. Without that
 * support the end is not shown, even if the status has one.
 */
export const CustomStatus = withObservables([], ({ database }) => ({
  isExpirySupported: observeIsCustomStatusExpirySupported(database),
}))(CustomStatusRow);

/**
 * `texts` may shrink, so that a long status gives way to the icon.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  line: { alignItems: 'center', flexDirection: 'row' },
  lineWithButton: { marginRight: -10 },
  wide: { flexGrow: 1 },
  glyph: { color: changeOpacity(centerChannelColor, 0.64) },
  texts: { flexGrow: 1, flexShrink: 1, paddingVertical: 4 },
  expiry: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  failure: { ...typography('Body', 75), color: errorTextColor },
}));
