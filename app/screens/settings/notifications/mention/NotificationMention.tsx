/*
 * Lets the user edit what counts as a mention and, without collapsed threads, which replies
 * notify. Each change is shown at once and saved straight away, without waiting for the server.
 * Meanwhile the stored record is watched: the screen's own saves coming back are ignored, and a
 * change from elsewhere replaces what is shown. A keyword still being typed is kept as an unsaved
 * form and is added when the user leaves.
 */
import { useRef, useState } from 'react';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { useDidUpdate } from '@/hooks/use_did_update';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useSaveOnLeaving } from '@/screens/settings/leaving';
import { type Choice, SettingChoices } from '@/screens/settings/SettingChoices';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { mentionsTitle } from '@/screens/settings/titles';
import { ensureString } from '@/utils/values';
import { MentionSettings } from './MentionSettings';
import { changedNotifyProps, getMentionProps, getUniqueKeywordsFromInput, type MentionProps } from './mention_props';

/**
 * The unfinished text is stored and found again under this name, so both hooks must use the same
 * one.
 */
const FORM = 'keywords';

interface Props {
  componentId: string;
  currentUser?: UserModel;
  isCRTEnabled: boolean;
}

const REPLIES_HEADER = { id: t('notification_settings.mention.reply'), defaultMessage: 'Send reply notifications for' };
const REPLIES: Choice[] = [
  {
    value: Preferences.COMMENTS_ANY,
    label: {
      id: t('notification_settings.threads_start_participate'),
      defaultMessage: 'Threads that I start or participate in',
    },
  },
  {
    value: Preferences.COMMENTS_ROOT,
    label: { id: t('notification_settings.threads_start'), defaultMessage: 'Threads that I start' },
  },
  {
    value: Preferences.COMMENTS_NEVER,
    label: { id: t('notification_settings.threads_mentions'), defaultMessage: 'Mentions in threads' },
  },
];

function NotificationMentionView({ componentId, currentUser, isCRTEnabled }: Props) {
  const serverUrl = useServerUrl();
  const leftBehind = ensureString(useValuesLeftBehind(FORM));
  const [chosen, setChosen] = useState(() => getMentionProps(currentUser));
  // The saves that haven't yet been seen in the stored record, oldest first, in the same JSON form
  // as `stored`.
  const sent = useRef<string[]>([]);
  // Text can be compared by value, which the record, changed in place, doesn't allow. Equal
  // settings give equal text because spreading changes over `chosen` keeps the order of its keys.
  const stored = JSON.stringify(getMentionProps(currentUser));
  useDidUpdate(() => {
    // Suppose A and B were sent. When A is stored, it is taken off the list and the screen keeps
    // showing B. If B is stored without A having been seen, both are taken off. A value that isn't
    // listed gives -1, so nothing is removed and the stored settings are shown.
    const at = sent.current.indexOf(stored);
    sent.current.splice(0, at + 1);
    if (at < 0) setChosen(getMentionProps(currentUser)); // by another device
  }, [stored]);
  const [typed, setTyped] = useState(leftBehind);
  const unsaved = useUnsavedForm(componentId, FORM, typed || undefined);

  function save(mentions: MentionProps) {
    const next = JSON.stringify(mentions);
    sent.current = next === stored ? [] : [...sent.current, next]; // what is taken back at once may never show
    // `chosen` is still the value from this render, even after `change` has called `setChosen`, so
    // it serves as the state before the edit. Turning off `channel` therefore sends only `channel:
    // 'false'`. The username is needed because it is stored among the keywords, as in "kite,work".
    return saveUserSettings(serverUrl, mentionsTitle(isCRTEnabled), {
      notify_props: changedNotifyProps(mentions, chosen, currentUser?.username),
      // The stored record, which changes in place, has the old value again.
      onRefused: async () => setChosen(getMentionProps(currentUser)),
    });
  }
  function change(changes: Partial<MentionProps>) {
    const latest = { ...chosen, ...changes };
    setChosen(latest);
    void save(latest);
  }
  // Worked out on each render, so that leaving with "work" in the field saves it behind the
  // existing keywords without a comma or a submit.
  const mentionKeywords = getUniqueKeywordsFromInput(typed, chosen.mentionKeywords);
  // An empty field equals `stored`, so it leaves nothing to save. The switches and choices need no
  // part in this, as `change` has saved them already.
  useSaveOnLeaving(typed, { stored: '', save: () => unsaved.save(() => save({ ...chosen, mentionKeywords })) });
  return (
    <SettingContainer testID="mention_notification_settings">
      <MentionSettings
        firstName={currentUser?.firstName}
        username={currentUser?.username}
        mentions={chosen}
        typed={typed}
        onChange={change}
        onType={setTyped}
      />
      {!isCRTEnabled && (
        <SettingBlock headerText={REPLIES_HEADER}>
          <SettingChoices choices={REPLIES} selected={chosen.comments} onSelect={(comments) => change({ comments })} />
        </SettingBlock>
      )}
    </SettingContainer>
  );
}

export const NotificationMention = withObservables([], ({ database }) => ({
  currentUser: observeCurrentUser(database),
  isCRTEnabled: observeIsCRTEnabled(database),
}))(NotificationMentionView);
