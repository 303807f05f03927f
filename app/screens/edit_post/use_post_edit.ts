/*
 * Holds the text of a post while it is edited and decides whether saving means an edit or a
 * deletion. `change` puts the stage back to "typing"; `save` goes to "busy" and from there to
 * "failed", "restored" or `onSaved`. Text that differs from the original is also registered with
 * `useUnsavedForm`, and is where a later edit of the same post starts.
 */
import { useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { deletePost, editPost } from '@/actions/remote/change_post';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { explainFailure } from '@/utils/alerts';

export interface Editable {
  componentId: string;
  post: PostModel;
  maxPostSize: number;
  hasFilesAttached: boolean;
  canDelete: boolean;
}

/** "restored": the user has cancelled deleting the post, so the field shows the original text again. */
type Stage = 'typing' | 'busy' | 'failed' | 'restored';

interface Edit {
  text: string;
  stage: Stage;
  /** Why the server has refused the change, if it says so. */
  reason?: string;
}

/** The text being edited, and how it is saved. `onSaved` isn't called if the screen has been closed meanwhile. */
export function usePostEdit(editable: Editable, onSaved: () => void) {
  const { componentId, post, maxPostSize, hasFilesAttached, canDelete } = editable;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // Fixed at the first render. If the stored post changes meanwhile, the text is still compared
  // with what the user started from.
  const [original] = useState(post.messageSource || post.message);
  const form = `post ${post.id}`;
  const leftBehind = useValuesLeftBehind(form);
  const [{ text, stage, reason }, setEdit] = useState<Edit>({
    text: typeof leftBehind === 'string' ? leftBehind : original,
    stage: 'typing',
  });
  // Set when the answer to a save shows that the post is gone, which can be known before
  // `deleteAt` changes in the database. It isn't reset, so saving stays off.
  const [isFoundDeleted, setFoundDeleted] = useState(false);
  const isDeleted = isFoundDeleted || post.deleteAt > 0;
  const unsaved = useUnsavedForm(componentId, form, text === original ? undefined : text);

  // Blanks at both ends don't count towards the limit: " hi " has a length of 2.
  const { length } = text.trim();
  const isTooLong = length > maxPostSize;
  // Only while typing must the text differ from the original. After a failure or a cancelled
  // deletion it can be sent as it stands.
  const canSave = stage !== 'busy' && !isDeleted && !isTooLong && (stage !== 'typing' || text !== original);
  const save = async () => {
    if (!canSave) return;
    // Replaces the whole edit, which also drops the `reason` of an earlier failure.
    setEdit({ text, stage: 'busy' });
    // Only a completely empty text deletes the post. With files attached, or without the right to
    // delete, it is sent as an edit.
    const deletes = !text && canDelete && !hasFilesAttached;
    if (deletes && !(await confirmDeletion(intl))) return setEdit({ text: original, stage: 'restored' });
    const { error } = await unsaved.save(async () => {
      const answer = await (deletes ? deletePost(serverUrl, post) : editPost(serverUrl, post.id, text));
      // An answer with neither a post nor an error is taken to mean that the post no longer
      // exists.
      if (answer.post || answer.error) return { error: answer.error };
      setFoundDeleted(true);
      return { error: true, reason: intl.formatMessage(DELETED) };
    });
    if (error) setEdit({ text, stage: 'failed', reason: explainFailure(intl, error, '') });
    else if (unsaved.isOpen()) onSaved();
  };
  const change = (typed: string) => setEdit({ text: typed, stage: 'typing' });
  return { text, stage, reason, length, isTooLong, isDeleted, canSave, change, save, discard: unsaved.discard };
}

export const DELETED = { id: t('threads.deleted'), defaultMessage: 'Original Message Deleted' };

const confirmDeletion = ({ formatMessage }: IntlShape) =>
  new Promise<boolean>((answer) => {
    const cancel = formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' });
    const confirm = formatMessage({ id: t('post_info.del'), defaultMessage: 'Delete' });
    Alert.alert(
      formatMessage({ id: t('mobile.edit_post.delete_title'), defaultMessage: 'Confirm Post Delete' }),
      formatMessage({
        id: t('mobile.edit_post.delete_question'),
        defaultMessage: 'Are you sure you want to delete this Post?',
      }),
      [
        { text: cancel, style: 'cancel', onPress: () => answer(false) },
        { text: confirm, style: 'destructive', onPress: () => answer(true) },
      ],
    );
  });
