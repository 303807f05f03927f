import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, StyleSheet, View, type ViewInstance } from 'react-native';
import { Loading } from '@/components/Loading';
import { useSafeAreaInsets } from '@/hooks/device';
import { useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { type UnsavedForm, useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal, mergeNavigationOptions } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { ensureString, fieldsOf, isArrayOf } from '@/utils/values';
import { Selection } from './selection/Selection';
import type { InvitingTeam } from './selection/SelectionTeamBar';
import {
  type InviteEntry,
  type Invitees,
  type InviteResult,
  isInvitee,
  keyOf,
  readAddresses,
  sendInvites,
  withoutSent,
} from './send_invites';
import { Summary } from './summary/Summary';
import { verdictOf } from './summary/verdict';

interface Props extends InvitingTeam {
  componentId: string;
  teammateNameDisplay: string;
  isAdmin: boolean;
}

type InviteStage = 'selection' | 'loading' | 'result';

const CLOSE_BUTTON_ID = 'close-invite';
const SEND_BUTTON_ID = 'send-invite';
/** Shows the loading screen for a moment, so that the user sees the retry even if it fails at once. */
const RETRY_DELAY_MS = 200;

const TITLE = { id: t('invite.title'), defaultMessage: 'Invite' };
const SUMMARY_TITLE = { id: t('invite.title.summary'), defaultMessage: 'Invite summary' };
const SEND = { id: t('invite.send_invite'), defaultMessage: 'Send' };

export function InviteView(props: Props) {
  const { componentId } = props;
  const { bottom, left, right } = useSafeAreaInsets();
  const form = `invite ${props.teamId}`;
  const leftBehind = fieldsOf(useValuesLeftBehind(form));
  const [selectedIds, setSelectedIds] = useState(() => readPicks(leftBehind.picks));
  const [term, setTerm] = useState(ensureString(leftBehind.term));
  const picks = selectedIds.size ? [...selectedIds.values()] : undefined;
  const unsaved = useUnsavedForm(componentId, form, { picks, term: term || undefined });
  // Addresses in the field count as picked: many people press "Send" as soon as they are typed.
  const typed = readAddresses(term);
  const invitees = new Map([...selectedIds, ...typed.map((address) => [address, address] as const)]);
  const isFieldDone = !term.trim() || typed.length > 0;
  const { stage, result, handleSend, onRetry, onBack } = useSending(props, invitees, unsaved);

  const content = useRef<ViewInstance>(null);
  function send() {
    content.current?.focus(); // the button, which is about to go, would leave it to the page
    void handleSend();
  }

  function closeModal() {
    Keyboard.dismiss();
    unsaved.discard();
    return dismissModal({ componentId });
  }

  useTopBar(componentId, stage);
  useModalClosing({ componentId, closeButtonId: CLOSE_BUTTON_ID }, closeModal);
  useTopBarAction(componentId, {
    id: SEND_BUTTON_ID,
    testID: 'invite.send.button',
    text: useIntl().formatMessage(SEND),
    onPress: send,
    enabled: invitees.size > 0 && isFieldDone,
    isShown: stage === 'selection',
    disabledOpacity: 0.4,
  });

  return (
    <View
      ref={content}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
      tabIndex={-1}
      testID="invite.screen"
    >
      {stage === 'selection' && (
        <Selection
          {...props}
          {...{ selectedIds, term }}
          onChange={setSelectedIds}
          onClose={closeModal}
          onTermChange={setTerm}
        />
      )}
      {stage === 'loading' && <Loading containerStyle={styles.loading} size="large" />}
      {stage === 'result' && <Summary {...{ result, onRetry, onBack }} selectedIds={invitees} onClose={closeModal} />}
    </View>
  );
}

const readPicks = (picks: unknown): Invitees =>
  new Map(isArrayOf(picks, isInvitee) ? picks.map((invitee) => [keyOf(invitee), invitee]) : []);

function useSending({ teamId, teamDisplayName, isAdmin }: Props, invitees: Invitees, unsaved: UnsavedForm) {
  const intl = useIntl();
  const inviter = { serverUrl: useServerUrl(), teamId, teamDisplayName, isAdmin, intl };
  const [state, setState] = useState<{ stage: InviteStage; result?: InviteResult }>({ stage: 'selection' });
  const [sent] = useState<InviteEntry[]>([]);
  const isUnderWay = useRef(false);
  const retryTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(retryTimer.current), []);

  async function handleSend() {
    if (!invitees.size || isUnderWay.current) return;
    isUnderWay.current = true;
    setState({ stage: 'loading' });
    const { result } = await unsaved.save(async () => {
      const outcome = await sendInvites(inviter, [...invitees.values()], sent);
      const { areAllSent, sentence, values } = verdictOf(outcome);
      const left = sent.length ? { picks: withoutSent([...invitees.values()], sent) } : undefined;
      return { result: outcome, error: !areAllSent, reason: intl.formatMessage(sentence, values), left };
    });
    isUnderWay.current = false;
    setState({ stage: 'result', result });
  }

  function onRetry() {
    setState({ stage: 'loading' });
    retryTimer.current = setTimeout(handleSend, RETRY_DELAY_MS);
  }

  return { ...state, handleSend, onRetry, onBack: () => setState({ stage: 'selection' }) };
}

function useTopBar(componentId: string, stage: InviteStage) {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor: color } = useTheme();
  useEffect(() => {
    mergeNavigationOptions(componentId, {
      topBar: {
        title: { color, text: formatMessage(stage === 'result' ? SUMMARY_TITLE : TITLE) },
        leftButtons: [closeButton(CLOSE_BUTTON_ID, color)],
      },
    });
  }, [componentId, stage, color, formatMessage]);
}

const styles = StyleSheet.create({
  screen: { flex: 1, outlineStyle: 'none' },
  loading: { flex: 1, justifyContent: 'center' },
});
