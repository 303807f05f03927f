/*
 * Asks for a team and a name, and converts a group message into a private channel. The form holds
 * the two values, restores them from an earlier unfinished visit and registers them as unsaved
 * while a name is entered. useConversion sends them, wrapped in the form's save function, and
 * returns the busy state and the failure that fits the current values. A failure appears either at
 * the name field or below the button. After success the app switches to the channel if this screen
 * is still in front.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { KeyboardAwareScrollView } from '@platform/react_native/KeyboardAwareScrollView';
import { useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Text } from 'react-native';
import { convertGroupMessageToPrivateChannel } from '@/actions/remote/channel';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { Button } from '@/components/Button';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { Loading } from '@/components/Loading';
import { Channel, ServerErrors } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';
import { useSubmit } from '@/hooks/use_submit';
import { type UnsavedForm, useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiTeam } from '@/types/team';
import { getErrorMessage, isNetworkFailure, isServerError } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { readTexts } from '@/utils/values';
import { MessageBox } from './MessageBox';
import { TeamSelector } from './TeamSelector';

interface Props {
  componentId: string;
  channelId: string;
  /** The teams to which all members belong. There must be at least one. */
  commonTeams: readonly ApiTeam[];
  /** The names of all members except the user. */
  memberNames: string[];
}

/**
 * At most one of the two is set: ofName is shown at the name field, ofForm below the button. An
 * empty object means that there is nothing to show.
 */
interface Failure {
  ofName?: string;
  ofForm?: string;
}

export function ConvertGMToChannelForm({ componentId, channelId, commonTeams, memberNames }: Props) {
  const intl = useIntl();
  const { formatMessage } = intl;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // Includes the channel, so that values left behind in one conversation don't turn up in the form
  // of another.
  const form = `conversion ${channelId}`;
  const leftBehind = readTexts(useValuesLeftBehind(form)) ?? {};
  // A remembered team is taken only if it is still among the common ones. With t1 and t2 on offer,
  // a remembered t2 is selected, but a remembered t3 falls back to t1. The empty string would need
  // an empty list, which the props rule out.
  const [teamId, setTeamId] = useState(
    commonTeams.find(({ id }) => id === leftBehind.teamId)?.id ?? commonTeams[0]?.id ?? '',
  );
  const [name, setName] = useState(leftBehind.name ?? '');
  // Without a name there is nothing to keep, even if another team has been picked, so undefined is
  // passed.
  const unsaved = useUnsavedForm(componentId, form, name ? { teamId, name } : undefined);
  const { isBusy, submit, failure } = useConversion(channelId, { teamId, name }, unsaved.save);
  // A name of nothing but spaces counts as empty. The button's look and its press handler both
  // follow this value, so a press while a conversion is running has no effect.
  const canSubmit = !isBusy && Boolean(name.trim());
  // In English, ann and bob become "ann and bob". An empty list would leave a gap in the middle of
  // the warning, so "yourself" stands in for it.
  const people = memberNames.length ? intl.formatList(memberNames) : formatMessage(YOURSELF);
  const spinner = <Loading color={changeOpacity(theme.centerChannelColor, 0.32)} containerStyle={styles.spinner} />;
  return (
    <KeyboardAwareScrollView contentContainerStyle={styles.form} keyboardShouldPersistTaps="handled">
      <MessageBox header={formatMessage(WARNING)} body={formatMessage(WARNING_BODY, { memberNames: people })} />
      {commonTeams.length > 1 && (
        <TeamSelector commonTeams={commonTeams} onSelectTeam={setTeamId} selectedTeamId={teamId} />
      )}
      <FloatingTextInput
        autoCapitalize="none"
        autoCorrect={false}
        enablesReturnKeyAutomatically
        error={failure.ofName}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        label={formatMessage(NAME)}
        maxLength={Channel.MAX_CHANNEL_NAME_LENGTH}
        onChangeText={setName}
        placeholder={formatMessage(NAME_PLACEHOLDER)}
        returnKeyType="next"
        showErrorIcon
        spellCheck={false}
        submitBehavior="submit"
        theme={theme}
        value={name}
      />
      <Button
        buttonType={canSubmit ? 'destructive' : 'disabled'}
        iconComponent={isBusy ? spinner : undefined}
        onPress={() => canSubmit && submit()}
        size="lg"
        text={formatMessage(isBusy ? CONVERTING : CONVERT)}
        theme={theme}
      />
      {Boolean(failure.ofForm) && (
        <Text role="alert" style={styles.error}>
          {failure.ofForm}
        </Text>
      )}
    </KeyboardAwareScrollView>
  );
}

/** Converts the channel. An error is only shown while the team and name that caused it are still selected. */
function useConversion(
  channelId: string,
  { teamId, name }: { teamId: string; name: string },
  keepUntilSaved: UnsavedForm['save'],
) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // A function rather than a value, so that it can be asked after the request has finished instead
  // of when it began.
  const isInFront = useIsInFront();
  // Keeps the team and name along with the messages, so that a failure can later be matched
  // against what is selected.
  const [failed, setFailed] = useState<Failure & { teamId: string; name: string }>();
  async function convert() {
    // Clears the old failure first. Otherwise a second attempt with unchanged values would show
    // the previous error while it is still running.
    setFailed(undefined);
    const { error, updatedChannel } = await keepUntilSaved(() =>
      convertGroupMessageToPrivateChannel(serverUrl, channelId, { teamId, displayName: name }),
    );
    // The team and name are those from the render in which the conversion began. If the user has
    // edited either of them meanwhile, the failure won't match and stays hidden. On success,
    // someone who has already moved on to another screen isn't pulled away from it.
    if (!updatedChannel) setFailed({ ...failureOf(error, intl), teamId, name });
    else if (isInFront()) void switchToChannelById(serverUrl, updatedChannel.id, { teamId });
  }
  // Say "Lamps" is taken in t1. Picking t2 hides the error at once, without an effect to reset it,
  // and going back to t1 with the same name shows it again. Before any failure the comparison is
  // with undefined, which gives the empty object.
  const failure: Failure = failed?.teamId === teamId && failed.name === name ? failed : {};
  return { ...useSubmit(convert, [teamId, name]), failure };
}

/**
 * Chooses the text and the place of an error. A missing error, an empty message and a network
 * failure all get the general text, as there is nothing more specific to tell.
 */
function failureOf(error: Error | undefined, intl: IntlShape): Failure {
  if (!error?.message || isNetworkFailure(error)) return { ofForm: intl.formatMessage(FAILED) };
  const message = getErrorMessage(error, intl);
  // Only a duplicate name is something to correct in the field, so that message goes there. Other
  // server errors are shown for the form as a whole.
  const isNameTaken = isServerError(error) && error.server_error_id === ServerErrors.DUPLICATE_CHANNEL_NAME;
  return isNameTaken ? { ofName: message } : { ofForm: message };
}

const WARNING = {
  id: t('channel_info.convert_gm_to_channel.warning.header'),
  defaultMessage: 'Conversation history will be visible to any channel members',
};
/**
 * The placeholder must keep the name memberNames, which is the key passed to formatMessage by the
 * form.
 */
const WARNING_BODY = {
  id: t('channel_info.convert_gm_to_channel.warning.bodyXXXX'),
  defaultMessage: 'You are about to convert the Group Message with {memberNames} to a Channel. This cannot be undone.',
};
const YOURSELF = { id: t('channel_info.convert_gm_to_channel.warning.body.yourself'), defaultMessage: 'yourself' };
const NAME = { id: t('channel_modal.name'), defaultMessage: 'Name' };
const NAME_PLACEHOLDER = {
  id: t('channel_info.convert_gm_to_channel.name_placeholder'),
  defaultMessage: 'Channel Name',
};
const CONVERT = {
  id: t('channel_info.convert_gm_to_channel.button_text'),
  defaultMessage: 'Convert to Private Channel',
};
const CONVERTING = {
  id: t('channel_info.convert_gm_to_channel.button_text_converting'),
  defaultMessage: 'Converting...',
};
const FAILED = {
  id: t('channel_info.convert_gm_to_channel.conversion_error'),
  defaultMessage: 'Something went wrong. Failed to convert Group Message to Private Channel.',
};

const getStyleSheet = makeStyleSheetFromTheme(({ dndIndicator }) => ({
  form: { gap: 24, paddingHorizontal: 20, paddingVertical: 24 },
  spinner: { marginRight: 10 },
  error: { ...typography('Body', 100), color: dndIndicator },
}));
