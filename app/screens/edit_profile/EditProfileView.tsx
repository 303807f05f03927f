/*
 * Shows the profile of the current user as a form and saves what was changed in it. `useUserInfo`
 * holds the texts and `Editor` the change of picture; both flow into `useSaving`, whose
 * `submitUser` is called from the top bar on phones, from the header on tablets, and from the form
 * itself. The same changes are registered with `useUnsavedForm`, so they are there when the screen
 * opens again, unless `close` has discarded them. A successful save ends in `close` too, while a
 * failed one keeps the changes and shows its error.
 */
import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewHandle,
} from '@platform/react_native/KeyboardAwareScrollView';
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, StyleSheet, View } from 'react-native';
import { TabletTitle } from '@/components/header/TabletTitle';
import type { UserModel } from '@/database/models/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useNavButtonPressed, useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { type AccountScreenProps, useBackFromAccountScreen, useCloseAccountScreen } from '@/hooks/use_account_screen';
import { type UnsavedForm, useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { fieldsOf, readTexts } from '@/utils/values';
import { ProfileError } from './ProfileError';
import { ProfileForm } from './ProfileForm';
import { UserProfilePicture } from './picture/UserProfilePicture';
import type { Locks } from './profile_fields';
import { type ProfileChanges, readPicture, type SaveOutcome, saveProfile } from './save_profile';
import { Updating } from './Updating';
import { useUserInfo } from './use_user_info';

interface Props extends AccountScreenProps, Locks {
  currentUser?: UserModel;
  lockedPicture: boolean;
  enableCustomAttributes: boolean;
}

/**
 * The key under which unsaved changes are kept and found again, so both hooks must be given the
 * same one.
 */
const FORM = 'profile';
const CLOSE_BUTTON_ID = 'close-edit-profile';
const SAVE_BUTTON_ID = 'update-profile';
const SAVE = { id: t('mobile.account.settings.save'), defaultMessage: 'Save' };
const TITLE = { id: t('mobile.screen.your_profile'), defaultMessage: 'Your Profile' };

/**
 * Nothing but the empty screen is drawn until there is a user. The `key` starts a fresh `Editor`
 * if the user becomes another one, so that typed texts don't pass from one account to the next.
 */
export function EditProfileView({ currentUser, ...props }: Props) {
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(props.componentId)}
      style={styles.fill}
      testID="edit_profile.screen"
    >
      {currentUser && <Editor key={currentUser.id} {...props} currentUser={currentUser} />}
    </View>
  );
}

/**
 * A component apart from `EditProfileView`, so that its hooks can count on a user and take their
 * first values from one.
 */
function Editor(props: Props & { currentUser: UserModel }) {
  const { componentId, currentUser, isTablet, lockedPicture } = props;
  const { formatMessage } = useIntl();
  const { bottom, left, right } = useSafeAreaInsets();
  const scrollView = useRef<KeyboardAwareScrollViewHandle>(null);
  const leftBehind = useValuesLeftBehind(FORM);
  // What was left behind provides the first texts. `form` takes the rest of the result, including
  // `userInfo` for display and `hasChangedFields` for saving.
  const { onUpdateField, typed, ...form } = useUserInfo(currentUser, readTexts(leftBehind));
  // Undefined means that the picture is left alone; a removal is a value too and counts as a
  // change. The initializer reads what was left behind at the first render only.
  const [picture, setPicture] = useState(() => readPicture(fieldsOf(leftBehind).picture));
  // A tablet's pane has no cross: a text can be typed back, but the old picture couldn't be had again.
  const unsaved = useUnsavedForm(componentId, FORM, { ...typed, picture: isTablet ? undefined : picture });
  const closeScreen = useCloseAccountScreen(props);
  // Used for cancelling as well as after a save. It discards first, as the changes would otherwise
  // turn up again the next time the profile is opened.
  const close = () => {
    unsaved.discard();
    closeScreen();
  };
  useNavButtonPressed(CLOSE_BUTTON_ID, componentId, { callback: close, values: [close] });
  useBackFromAccountScreen(props, close);
  const { canSave, submitUser, isUpdating, error, profileError } = useSaving(
    currentUser.id,
    { ...form, picture },
    { keepUntilSaved: unsaved.save, onSaved: close },
  );

  // The general error stands at the top of the scrolled content and could be out of sight. A
  // `profileError` doesn't scroll, because it is shown in the form.
  useEffect(() => {
    if (error) scrollView.current?.scrollToPosition(0, 0);
  }, [error]);

  return (
    <>
      {isTablet ? (
        <TabletTitle
          title={formatMessage(TITLE)}
          action={formatMessage(SAVE)}
          enabled={canSave}
          onPress={submitUser}
          testID="edit_profile"
        />
      ) : (
        <TopBarButtons componentId={componentId} enabled={canSave} onSave={submitUser} />
      )}
      <View style={styles.fill}>
        <KeyboardAwareScrollView
          ref={scrollView}
          alwaysBounceVertical={false}
          contentContainerStyle={!isTablet && { marginBottom: bottom, marginLeft: left, marginRight: right }}
          extraScrollHeight={16}
          keyboardShouldPersistTaps="handled"
          testID="edit_profile.scroll_view"
        >
          {Boolean(error) && <ProfileError error={error} />}
          <View style={styles.picture}>
            <UserProfilePicture
              {...{ currentUser, lockedPicture }}
              change={picture}
              onUpdateProfilePicture={setPicture}
            />
          </View>
          <ProfileForm {...props} {...{ onUpdateField, submitUser }} error={profileError} userInfo={form.userInfo} />
        </KeyboardAwareScrollView>
        {isUpdating && <Updating />}
      </View>
    </>
  );
}

/** `submitUser` does nothing if there are no changes, or while it is already saving. */
function useSaving(
  userId: string,
  changes: ProfileChanges,
  { keepUntilSaved, onSaved }: { keepUntilSaved: UnsavedForm['save']; onSaved: () => void },
) {
  const serverUrl = useServerUrl();
  // A ref, because it changes at once. Two calls before the next render, such as a double press,
  // would both still see `canSave` as true.
  const isUnderWay = useRef(false);
  const [state, setState] = useState<SaveOutcome & { isUpdating: boolean }>({ isUpdating: false });
  // A change of picture is enough by itself, even with all texts untouched.
  const canSave = !state.isUpdating && (changes.hasChangedFields || changes.picture !== undefined);

  async function submitUser() {
    if (!canSave || isUnderWay.current) return;
    isUnderWay.current = true;
    if (Keyboard.isVisible()) Keyboard.dismiss();
    // Replaces the whole state, so the errors of the previous attempt disappear while the new one
    // runs.
    setState({ isUpdating: true });
    const { error, outcome } = await keepUntilSaved(async () => {
      const answer = await saveProfile(serverUrl, userId, changes);
      // Either kind of error marks the save as failed, so that the changes are kept. `outcome`
      // carries both separately, because they are shown in different places.
      return { error: answer.error ?? answer.profileError, outcome: answer };
    });
    // On success `isUnderWay` stays set and the state stays updating, so nothing can be sent again
    // while the screen closes.
    if (!error) return onSaved();
    isUnderWay.current = false;
    setState({ isUpdating: false, ...outcome });
  }

  return { ...state, canSave, submitUser };
}

/** For phones. On a tablet the screen is a pane with a header of its own, and the top bar belongs to another screen. */
function TopBarButtons({
  componentId,
  enabled,
  onSave,
}: {
  componentId: string;
  enabled: boolean;
  onSave: () => void;
}) {
  const { sidebarHeaderTextColor: color } = useTheme();
  const text = useIntl().formatMessage(SAVE);
  // Runs again when the theme changes, as the colour is fixed in the button it is given to.
  useEffect(() => {
    setButtons(componentId, { leftButtons: [closeButton(CLOSE_BUTTON_ID, color)] });
  }, [componentId, color]);
  useTopBarAction(componentId, {
    id: SAVE_BUTTON_ID,
    testID: 'edit_profile.save.button',
    text,
    enabled,
    onPress: onSave,
  });
  // Draws nothing itself. It is a component so that its hooks run only where it is rendered;
  // `Editor` couldn't call them under a condition.
  return null;
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  picture: { alignItems: 'center', marginVertical: 32 },
});
