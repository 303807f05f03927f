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
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { type AccountScreenProps, useCloseAccountScreen } from '@/hooks/use_account_screen';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { buildNavigationButton, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/color';
import { ProfileError } from './ProfileError';
import { ProfileForm } from './ProfileForm';
import { UserProfilePicture } from './picture/UserProfilePicture';
import type { Locks } from './profile_fields';
import { type ProfileChanges, type ProfilePictureChange, type SaveOutcome, saveProfile } from './save_profile';
import { Updating } from './Updating';
import { useUserInfo } from './use_user_info';

interface Props extends AccountScreenProps, Locks {
  currentUser?: UserModel;
  lockedPicture: boolean;
  enableCustomAttributes: boolean;
}

const CLOSE_BUTTON_ID = 'close-edit-profile';
const SAVE_BUTTON_ID = 'update-profile';
const SAVE = { id: t('mobile.account.settings.save'), defaultMessage: 'Save' };
const TITLE = { id: t('mobile.screen.your_profile'), defaultMessage: 'Your Profile' };

export function EditProfileView({ currentUser, ...props }: Props) {
  const { componentId } = props;
  const close = useCloseAccountScreen(props);
  useNavButtonPressed(CLOSE_BUTTON_ID, componentId, close, [close]);
  useAndroidHardwareBackHandler(componentId, close);
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={styles.fill}
      testID="edit_profile.screen"
    >
      {currentUser && <Editor key={currentUser.id} {...props} currentUser={currentUser} onSaved={close} />}
    </View>
  );
}

function Editor({ onSaved, ...props }: Props & { currentUser: UserModel; onSaved: () => void }) {
  const { componentId, currentUser, isTablet, lockedPicture } = props;
  const { formatMessage } = useIntl();
  const { bottom, left, right } = useSafeAreaInsets();
  const scrollView = useRef<KeyboardAwareScrollViewHandle>(null);
  const { onUpdateField, ...form } = useUserInfo(currentUser);
  const [picture, setPicture] = useState<ProfilePictureChange>();
  const { canSave, submitUser, isUpdating, error, profileError } = useSaving(
    currentUser.id,
    { ...form, picture },
    onSaved,
  );

  useTopBar(props, canSave);
  useNavButtonPressed(SAVE_BUTTON_ID, componentId, submitUser, [submitUser]);
  useEffect(() => {
    if (error) scrollView.current?.scrollToPosition(0, 0);
  }, [error]);

  return (
    <>
      {isTablet && (
        <TabletTitle
          title={formatMessage(TITLE)}
          action={formatMessage(SAVE)}
          enabled={canSave}
          onPress={submitUser}
          testID="edit_profile"
        />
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

/** `submitUser` does nothing unless there is something to save and no save is under way. */
function useSaving(userId: string, changes: ProfileChanges, onSaved: () => void) {
  const serverUrl = useServerUrl();
  const isUnderWay = useRef(false);
  const [state, setState] = useState<SaveOutcome & { isUpdating: boolean }>({ isUpdating: false });
  const canSave = !state.isUpdating && (changes.hasChangedFields || changes.picture !== undefined);

  async function submitUser() {
    if (!canSave || isUnderWay.current) return;
    isUnderWay.current = true;
    Keyboard.dismiss();
    setState({ isUpdating: true, profileError: state.profileError });
    const { error, profileError } = await saveProfile(serverUrl, userId, changes);
    if (!error && !profileError) return onSaved();
    isUnderWay.current = false;
    setState({ isUpdating: false, error, profileError: profileError ?? state.profileError });
  }

  return { ...state, canSave, submitUser };
}

function useTopBar({ componentId, isTablet }: AccountScreenProps, enabled: boolean) {
  const { sidebarHeaderTextColor: color } = useTheme();
  const text = useIntl().formatMessage(SAVE);
  useEffect(() => {
    if (isTablet) return;
    const save = buildNavigationButton(SAVE_BUTTON_ID, 'edit_profile.save.button', undefined, text);
    setButtons(componentId, {
      leftButtons: [closeButton(CLOSE_BUTTON_ID, color)],
      rightButtons: [{ ...save, color, disabledColor: changeOpacity(color, 0.32), enabled }],
    });
  }, [componentId, isTablet, color, text, enabled]);
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  picture: { alignItems: 'center', marginVertical: 32 },
});
