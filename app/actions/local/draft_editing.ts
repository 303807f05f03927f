import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { discardUploads } from '@/actions/remote/draft_upload';
import { t } from '@/i18n/messages';
import type { DraftPlace } from '@/types/draft';
import type { PostImageMetadata } from '@/types/post';
import { parseMarkdownImages, removeDraft, updateDraftMarkdownImageMetadata, updateDraftMessage } from './draft';

/**
 * Stores the typed text of a draft. Resolves when that is done; the sizes of the text's images are stored when they
 * have loaded.
 */
export async function handleDraftUpdate({ value, ...place }: DraftPlace & { value: string }) {
  const { error } = await updateDraftMessage(place, value);
  if (!error) void storeImageSizes(place, value);
  return { error };
}

async function storeImageSizes(place: DraftPlace, value: string) {
  const imageMetadata: Record<string, PostImageMetadata> = {};
  await parseMarkdownImages(value, imageMetadata);
  if (Object.keys(imageMetadata).length) await updateDraftMarkdownImageMetadata({ ...place, imageMetadata });
}

interface Deletion {
  intl: IntlShape;
  serverUrl: string;
  channelId: string;
  rootId?: string;
  /** The swiped row of the list of drafts, which closes again on "Cancel". */
  swipeable?: { current: { close(): void } | null };
}

export const DELETE_DRAFT = { id: t('draft.options.delete.title'), defaultMessage: 'Delete draft' };

export function deleteDraftConfirmation({ intl, serverUrl, channelId, rootId, swipeable }: Deletion) {
  const question = {
    id: t('draft.options.delete.confirmation'),
    defaultMessage: 'Are you sure you want to delete this draft?',
  };
  const cancel = { id: t('draft.options.delete.cancel'), defaultMessage: 'Cancel' };
  const confirm = { id: t('draft.options.delete.confirm'), defaultMessage: 'Delete' };
  Alert.alert(intl.formatMessage(DELETE_DRAFT), intl.formatMessage(question), [
    { text: intl.formatMessage(cancel), style: 'cancel', onPress: () => swipeable?.current?.close() },
    { text: intl.formatMessage(confirm), onPress: () => void discardDraft(serverUrl, channelId, rootId) },
  ]);
}

async function discardDraft(serverUrl: string, channelId: string, rootId = '') {
  const { draft } = await removeDraft({ serverUrl, channelId, rootId });
  await discardUploads(draft?.files ?? []);
}
