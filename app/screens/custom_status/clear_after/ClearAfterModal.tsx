import { Fragment, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { CustomStatusExpiry } from '@/components/user/CustomStatusExpiry';
import { CST, type CustomStatusDuration, CustomStatusDurationEnum as Duration } from '@/constants/custom_status';
import { COLUMN } from '@/constants/view';
import { observeTimezone } from '@/database/queries/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useTopBarAction } from '@/hooks/navigation';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal, popTopScreen, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { getBlockStyles } from '@/screens/custom_status/block_styles';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { DateTimeSelector } from './DateTimeSelector';

interface Props {
  componentId: string;
  isModal?: boolean;
  initialDuration: CustomStatusDuration;
  /** Called when the user presses "Done". `expiresAt` is the picked time in ISO 8601, or "". */
  handleClearAfterClick: (duration: CustomStatusDuration, expiresAt: string) => void;
  timezone: string;
}

const CLOSE_BUTTON_ID = 'close-custom-status-clear-after';
const DONE_BUTTON_ID = 'update-custom-status-clear-after';
const PRESETS = Object.values(Duration).filter((duration) => duration !== Duration.DATE_AND_TIME);

function ClearAfterView({ componentId, isModal, initialDuration, handleClearAfterClick, timezone }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getBlockStyles(theme);
  const { left, right } = useSafeAreaInsets();
  const [{ duration, expiresAt }, choose] = useState({ duration: initialDuration, expiresAt: '' });
  const chooseCustom = (instant: string) => choose({ duration: Duration.DATE_AND_TIME, expiresAt: instant });
  const isCustom = duration === Duration.DATE_AND_TIME;

  const close = () => void (isModal ? dismissModal({ componentId }) : popTopScreen(componentId));
  useModalClosing({ componentId, closeButtonId: CLOSE_BUTTON_ID }, close);
  const color = theme.sidebarHeaderTextColor;
  useEffect(() => {
    if (isModal) setButtons(componentId, { leftButtons: [closeButton(CLOSE_BUTTON_ID, color)] });
  }, [componentId, isModal, color]);
  useTopBarAction(componentId, {
    id: DONE_BUTTON_ID,
    testID: 'custom_status_clear_after.done.button',
    text: formatMessage({ id: t('mobile.custom_status.modal_confirm'), defaultMessage: 'Done' }),
    onPress: () => {
      handleClearAfterClick(duration, expiresAt);
      close();
    },
  });

  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingLeft: left, paddingRight: right }]}
      testID="custom_status_clear_after.screen"
    >
      <ScrollView role="radiogroup" contentContainerStyle={[styles.content, COLUMN]} style={styles.ground}>
        <View style={styles.block}>
          {PRESETS.map((preset, index) => (
            <Fragment key={preset}>
              {index > 0 && <View style={styles.divider} />}
              <ClearAfterMenuItem
                label={formatMessage(CST[preset])}
                isSelected={preset === duration}
                onPress={() => choose({ duration: preset, expiresAt: '' })}
              />
            </Fragment>
          ))}
        </View>
        <View style={styles.block}>
          <ClearAfterMenuItem
            label={formatMessage({ id: t('custom_status.expiry_dropdown.custom'), defaultMessage: 'Custom' })}
            isSelected={isCustom}
            expiryTime={expiresAt}
            onPress={() => chooseCustom(expiresAt)}
          />
          {isCustom && (
            <DateTimeSelector
              timezone={timezone}
              handleChange={(instant) => chooseCustom(new Date(instant.getTime()).toISOString())}
            />
          )}
        </View>
      </ScrollView>
    </View>
  );
}

/** Asks when a custom status is to clear. */
export const ClearAfterModal = withObservables([], ({ database }) => ({
  timezone: observeTimezone(database),
}))(ClearAfterView);

interface ItemProps {
  label: string;
  isSelected: boolean;
  /** Shown in place of the check mark. */
  expiryTime?: string;
  onPress: () => void;
}

function ClearAfterMenuItem({ label, isSelected, expiryTime, onPress }: ItemProps) {
  const theme = useTheme();
  const styles = getBlockStyles(theme);
  const { locale } = useIntl();
  const flexDirection = expiryTime && isRightToLeft(locale) ? 'row-reverse' : 'row';
  const rowStyle = [styles.row, styles.wrapping, { flexDirection }] as const;
  return (
    <Pressable role="radio" aria-checked={isSelected} onPress={onPress} style={dimsOnPress(rowStyle)}>
      <Text style={styles.label}>{label}</Text>
      {expiryTime ? (
        <CustomStatusExpiry
          theme={theme}
          textStyles={{ color: theme.linkColor }}
          time={expiryTime}
          showTimeCompulsory
          showToday
        />
      ) : (
        isSelected && <GlimmarkIcon name="check" size={24} color={theme.buttonBg} />
      )}
    </Pressable>
  );
}
