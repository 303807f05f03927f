/*
 * Lets the user set, change or clear a custom status made of an emoji, a text and a time after
 * which it ends. The input, the lists and the clear-after screen all dispatch to one reducer,
 * whose result is kept as `entry` only while it differs from the status that the change began
 * with. `useSaving` sends the working status and closes the screen whether or not the request
 * succeeds. Values that weren't saved are kept under `FORM` and read back when the screen opens
 * again.
 */
import { KeyboardAwareScrollView } from '@platform/react_native/KeyboardAwareScrollView';
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { removeRecentCustomStatus } from '@/actions/remote/status';
import { TabletTitle } from '@/components/header/TabletTitle';
import { Screens } from '@/constants';
import {
  type CustomStatusDuration,
  CustomStatusDurationEnum,
  SET_CUSTOM_STATUS_FAILURE,
} from '@/constants/custom_status';
import type { UserModel } from '@/database/models/user';
import { observeIsCustomStatusExpirySupported } from '@/database/queries/config';
import { observeRecentCustomStatus } from '@/database/queries/system';
import { observeCurrentUser } from '@/database/queries/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useNavButtonPressed, useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { type AccountScreenProps, useBackFromAccountScreen, useCloseAccountScreen } from '@/hooks/use_account_screen';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { goToScreen, setButtons, showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import type { UserCustomStatus } from '@/types/user';
import { alertFailedChange } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { getBlockStyles } from './block_styles';
import { ClearAfter } from './ClearAfter';
import { CustomStatusInput } from './CustomStatusInput';
import { CustomStatusSuggestions, RecentCustomStatuses } from './CustomStatusLists';
import { saveStatus } from './save_status';
import {
  isEdited,
  isLike,
  isSet,
  readStatus,
  reducer,
  type StatusAction,
  statusAtOpening,
  type WorkingStatus,
} from './working_status';

interface Props extends AccountScreenProps {
  /**
   * While this is undefined, nothing is kept as unsaved and pressing Done has no effect.
   */
  currentUser?: UserModel;
  recentCustomStatuses: UserCustomStatus[];
  customStatusExpirySupported: boolean;
}

const CLOSE_BUTTON_ID = 'close-custom-status';
const DONE_BUTTON_ID = 'update-custom-status';
/**
 * The key of the unsaved values. Reading them and keeping them must use the same one, or a failed
 * status wouldn't come back.
 */
const FORM = 'custom status';
const TITLE = { id: t('mobile.routes.custom_status'), defaultMessage: 'Set a custom status' };
const DONE = { id: t('mobile.custom_status.modal_confirm'), defaultMessage: 'Done' };

function CustomStatusView(props: Props) {
  const { componentId, isTablet, recentCustomStatuses, customStatusExpirySupported: isExpirySupported } = props;
  const intl = useIntl();
  const { formatMessage } = intl;
  const styles = getBlockStyles(useTheme());
  const serverUrl = useServerUrl();
  const { bottom, left, right } = useSafeAreaInsets();
  const leftBehind = useValuesLeftBehind(FORM);
  // A function rather than a value, so that the status is worked out only where there is no entry
  // to use.
  const current = () => statusAtOpening(props.currentUser);
  // If no values were left behind, `entry` starts out undefined and the form shows the user's
  // status. Otherwise `before` is the status as it is now, not as it was when the values were
  // typed.
  const [entry, setEntry] = useState(() => {
    const working = readStatus(leftBehind);
    return working && { working, before: current() };
  });
  // While what was there before stands in it, the form follows the status, which may be set on another device.
  const working = entry?.working ?? current();
  // Builds on the latest entry instead of on `working`, because `handleClearAfterClick` is held by
  // another screen and may run after later renders.
  const dispatch = (action: StatusAction) =>
    setEntry((latest) => {
      // Fixed by the first change and carried along by the following ones, so that each is
      // compared with the same starting point.
      const before = latest?.before ?? current();
      const next = reducer(latest?.working ?? before, action);
      // A change that leads back to the start removes the entry, after which the form follows the
      // stored status again.
      return isLike(next, before) ? undefined : { working: next, before };
    });
  const save = useSaving(props, working);

  function openClearAfter(initialDuration: CustomStatusDuration) {
    const title = formatMessage({
      id: t('mobile.custom_status.clear_after.title'),
      defaultMessage: 'Clear Custom Status After',
    });
    const handleClearAfterClick = (duration: CustomStatusDuration, expiresAt: string) =>
      dispatch({ type: 'duration', duration, expiresAt });
    const open = isTablet ? showModal : goToScreen;
    void open(Screens.CUSTOM_STATUS_CLEAR_AFTER, title, { passProps: { initialDuration, handleClearAfterClick } });
  }

  // A status that ends at a date and time has no length that could be counted from now, so the
  // user goes straight on to choose the moment. The dispatch comes first, so that the choice is
  // applied to the status just taken.
  function take(status: UserCustomStatus) {
    dispatch({ type: 'fromUserCustomStatusIgnoringExpire', status });
    if (status.duration === CustomStatusDurationEnum.DATE_AND_TIME) openClearAfter(status.duration);
  }

  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={styles.screen}
      testID="custom_status.screen"
    >
      {isTablet && (
        <TabletTitle title={formatMessage(TITLE)} action={formatMessage(DONE)} onPress={save} testID="custom_status" />
      )}
      <KeyboardAwareScrollView
        alwaysBounceVertical={false}
        contentContainerStyle={[
          styles.content,
          !isTablet && { marginBottom: bottom, marginLeft: left, marginRight: right },
        ]}
        keyboardShouldPersistTaps="always"
        style={styles.ground}
      >
        <View style={styles.block}>
          <CustomStatusInput
            emoji={working.emoji}
            text={working.text}
            isStatusSet={isSet(working)}
            onChangeText={(value) => dispatch({ type: 'text', value })}
            onEmojiPress={(value) => dispatch({ type: 'emoji', value })}
            onClearHandle={() => dispatch({ type: 'clear' })}
          />
          {isSet(working) && isExpirySupported && (
            <ClearAfter {...working} onOpenClearAfterModal={() => openClearAfter(working.duration)} />
          )}
        </View>
        <RecentCustomStatuses
          {...{ recentCustomStatuses, isExpirySupported }}
          handleSuggestionClick={take}
          handleClear={async (status) =>
            alertFailedChange(intl, await removeRecentCustomStatus(serverUrl, status), TITLE)
          }
        />
        <CustomStatusSuggestions {...{ recentCustomStatuses, isExpirySupported }} handleSuggestionClick={take} />
      </KeyboardAwareScrollView>
    </View>
  );
}

/**
 * The list of props is empty because each observable depends on the database alone.
 */
export const CustomStatus = withObservables([], ({ database }) => ({
  currentUser: observeCurrentUser(database),
  recentCustomStatuses: observeRecentCustomStatus(database),
  customStatusExpirySupported: observeIsCustomStatusExpirySupported(database),
}))(CustomStatusView);

/**
 * Returns a function that saves the status and closes the screen. If that fails, the account tab says so, and the screen
 * shows the same status when it is opened again.
 */
function useSaving(props: Props, working: WorkingStatus) {
  const { componentId, currentUser: user, customStatusExpirySupported: isExpirySupported } = props;
  const { formatMessage, locale } = useIntl();
  const serverUrl = useServerUrl();
  // Passing undefined means that there is nothing to keep, either because the user isn't known yet
  // or because the status is unchanged.
  const unsaved = useUnsavedForm(componentId, FORM, user && isEdited(working, user) ? working : undefined);
  const closeScreen = useCloseAccountScreen(props);
  // For leaving without saving. `save` calls `closeScreen` directly instead, since discarding the
  // values there would lose what has to reappear after a failure.
  const close = () => {
    unsaved.discard();
    closeScreen();
  };
  // The ref stops a second press at once, whereas the state takes effect only with the next
  // render. The button in the tablet's title needs this most, as it calls `save` without being
  // disabled. Neither is reset, because the screen closes in any case.
  const hasBegun = useRef(false);
  const [isSaving, setSaving] = useState(false);

  async function save() {
    if (!user || hasBegun.current) return;
    hasBegun.current = true;
    setSaving(true);
    // The request is awaited before the screen closes, so the form stays visible with its button
    // disabled until the answer is there.
    const { error } = await unsaved.save(() => saveStatus(working, { serverUrl, user, locale, isExpirySupported }));
    closeScreen();
    // Sent after closing, because the message is shown outside this screen.
    if (error) DeviceEvents.emit(SET_CUSTOM_STATUS_FAILURE);
  }

  useTopBarAction(componentId, {
    id: DONE_BUTTON_ID,
    testID: 'custom_status.done.button',
    text: formatMessage(DONE),
    onPress: save,
    enabled: !isSaving,
  });
  useCloseButton(componentId, close);
  // Going back counts as leaving without saving, just like the close button.
  useBackFromAccountScreen(props, close);
  return save;
}

function useCloseButton(componentId: string, close: () => void) {
  const { sidebarHeaderTextColor: color } = useTheme();
  useEffect(() => {
    setButtons(componentId, { leftButtons: [closeButton(CLOSE_BUTTON_ID, color)] });
  }, [componentId, color]);
  // `close` is a new function on each render. Listing it in `values` lets the listener move on to
  // the newest one, which belongs to the current edits.
  useNavButtonPressed(CLOSE_BUTTON_ID, componentId, { callback: close, values: [close] });
}
