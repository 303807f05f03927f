/*
 * Shows the form for a new channel or for changing an existing one, as a modal or as a pushed
 * screen. What the user types is kept as edits over the stored channel, so that a field shows its
 * edit if there is one and the stored value otherwise. The view derives from both whether saving
 * is possible and gives that to the top bar, whose button runs `submit` from `useSaving`. That
 * sends the request, and either keeps the screen open with an error or closes it. The database
 * supplies the stored channel, its info and the current team.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusFrontScreen } from '@platform/navigation/use_returning_focus';
import { useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, StyleSheet, View } from 'react-native';
import { of } from 'rxjs';
import { patchChannel } from '@/actions/remote/channel';
import { createChannel } from '@/actions/remote/channel_membership';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { isRefusal } from '@/actions/resync';
import { Loading } from '@/components/Loading';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { Database } from '@/database/objects/database';
import { observeChannel, observeChannelInfo } from '@/database/queries/channel';
import { observeCurrentTeamId } from '@/database/queries/system';
import { useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { useSubmit } from '@/hooks/use_submit';
import { type UnsavedForm, useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal, popTopScreen, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { isDMorGM, validateDisplayName } from '@/utils/channel/channel';
import { type Entered, withEdit } from '@/utils/entered';
import { ChannelInfoForm } from './ChannelInfoForm';
import { canSave, type Edits, patchFor, readEdits, valuesOf } from './edits';

const CLOSE = 'close-channel';
const CREATE = 'create-channel';
const UPDATE = 'update-channel';

interface Props {
  componentId: string;
  isModal?: boolean;
  /** Undefined for a new channel. */
  channelId?: string;
  /** Whether only the channel's header can be changed. */
  headerOnly?: boolean;
  /** The current team, which gets a new channel. */
  teamId: string;
  /**
   * Undefined for a new channel. While it is undefined for an existing one, saving stays disabled.
   */
  channel?: ChannelModel;
  channelInfo?: ChannelInfoModel;
}

function CreateOrEditChannelView({
  componentId,
  isModal = false,
  channelId,
  headerOnly = false,
  teamId,
  ...stored
}: Props) {
  const { channel } = stored;
  const isNew = !channelId;
  // The key under which unsaved values are kept. Team, channel and `headerOnly` all take part, so
  // that one form doesn't pick up the values of another: `new channel t1`, `channel c1` and
  // `header c1` are three forms.
  const form = isNew ? `new channel ${teamId}` : `${headerOnly ? 'header' : 'channel'} ${channelId}`;
  const leftBehind = useValuesLeftBehind(form);
  // The initializer runs on the first render only, so values left behind by an earlier visit fill
  // the form once and don't overwrite later typing.
  const [entered, setEntered] = useState<Entered>(() => ({ edits: readEdits(leftBehind), before: {} }));
  // The memo keeps one object until `entered` changes. The top bar compares it by identity with
  // the refused edits, so a new object on each render would enable saving again right after a
  // refusal.
  const edits = useMemo(() => readEdits(entered.edits), [entered]);
  const unsaved = useUnsavedForm(componentId, form, edits);
  // Runs after a successful save as well as when the user leaves. It returns the promise of the
  // navigation, which `save` waits for.
  const close = () => {
    Keyboard.dismiss();
    unsaved.discard();
    return isModal ? dismissModal({ componentId }) : popTopScreen(componentId);
  };
  const { refusal, isBusy, submit } = useSaving(stored, edits, { keepUntilSaved: unsaved.save, close });
  // Without a stored channel, `canSave` judges the edits as those of a new one and `save` would
  // create a channel. An existing channel must therefore be loaded first.
  const canSubmit = (isNew || channel !== undefined) && canSave(stored, edits);
  // After a refusal the button stays off until `edits` is another object. Other errors leave
  // `refusal.edits` undefined, so the same edits can be sent again.
  useTopBar({
    componentId,
    isModal,
    isNew,
    isEnabled: canSubmit && !isBusy && refusal?.edits !== edits,
    close,
    submit,
  });

  // The form is unmounted while a request runs. Its values survive because `entered` belongs to
  // this component.
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      {isBusy ? (
        <Loading containerStyle={styles.saving} size="large" themeColor="centerChannelColor" />
      ) : (
        <ChannelInfoForm
          error={refusal?.error}
          headerOnly={headerOnly || (channel !== undefined && isDMorGM(channel))}
          isNew={isNew}
          onChange={(edit) => setEntered(withEdit(valuesOf(stored, {}), entered, edit))}
          values={valuesOf(stored, edits)}
        />
      )}
    </View>
  );
}

interface Refusal {
  /**
   * Either the message of the name check or the error that the request returned.
   */
  error: unknown;
  /** The edits that the server has refused. Saving stays disabled until they change. */
  edits?: Edits;
}

/** Saves the edits and closes the screen. A new channel is then opened. */
function useSaving(
  stored: Pick<Props, 'channel' | 'channelInfo'>,
  edits: Edits,
  { keepUntilSaved, close }: { keepUntilSaved: UnsavedForm['save']; close: () => Promise<unknown> },
) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [refusal, setRefusal] = useState<Refusal>();
  const save = async () => {
    const { channel } = stored;
    const { displayName, purpose, header, type } = valuesOf(stored, edits);
    // The name of a direct or group message isn't edited here and may be empty, so it isn't
    // checked.
    const fault = channel && isDMorGM(channel) ? '' : validateDisplayName(intl, displayName).error;
    if (fault) return setRefusal({ error: fault });
    setRefusal(undefined);
    const { error, channel: saved } = await keepUntilSaved(() =>
      channel
        ? patchChannel(serverUrl, channel.id, patchFor(stored, edits))
        : createChannel(serverUrl, displayName, { purpose, header, type }),
    );
    if (error) return setRefusal({ error, edits: isRefusal(error) ? edits : undefined });
    // If the user has gone elsewhere during the request, nothing is closed or opened over the
    // place they are in now.
    if (!isInFront()) return;
    // The screen must be gone before the focus is moved, as `focusFrontScreen` is meant for the
    // one that is in front afterwards.
    await close();
    // An edited channel needs no switch; the user just returns to where they came from.
    if (channel) return;
    focusFrontScreen();
    void switchToChannelById(serverUrl, saved.id, { teamId: saved.team_id });
  };
  return { refusal, ...useSubmit(save, [edits]) };
}

interface TopBar extends Required<Pick<Props, 'componentId' | 'isModal'>> {
  isNew: boolean;
  isEnabled: boolean;
  close: () => void;
  submit: () => void;
}

function useTopBar({ componentId, isModal, isNew, isEnabled, close, submit }: TopBar) {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor: color } = useTheme();
  useTopBarAction(componentId, {
    id: isNew ? CREATE : UPDATE,
    testID: `create_or_edit_channel.${isNew ? 'create' : 'save'}.button`,
    text: isNew
      ? formatMessage({ id: t('mobile.create_channel'), defaultMessage: 'Create' })
      : formatMessage({ id: t('mobile.edit_channel'), defaultMessage: 'Save' }),
    onPress: submit,
    enabled: isEnabled,
  });
  useEffect(() => {
    // The effect runs again when the theme's colour changes, since the button is built with it.
    if (isModal) setButtons(componentId, { leftButtons: [closeButton(CLOSE, color)] });
  }, [componentId, isModal, color]);
  useModalClosing({ componentId, closeButtonId: CLOSE }, close);
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  saving: { alignItems: 'center', flex: 1, justifyContent: 'center' },
});

/** Creates a channel in the current team, or edits a channel's name, purpose and header. */
export const CreateOrEditChannel = withObservables(
  ['channelId'],
  ({ database, channelId }: { database: Database; channelId?: string }) => ({
    channel: channelId ? observeChannel(database, channelId) : of(undefined),
    teamId: observeCurrentTeamId(database),
    channelInfo: channelId ? observeChannelInfo(database, channelId) : of(undefined),
  }),
)(CreateOrEditChannelView);
