/** Unsent messages. A channel has one, with the root id "", and so has each of its threads. */
import { Image } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { Screens } from '@/constants';
import type { DraftModel } from '@/database/models/draft';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getDraft } from '@/database/queries/draft';
import { forgetUnsavedText, getUnsavedTexts, type UnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostImage, ApiPostMetadata, ApiPostPriority } from '@/types/post';
import { inTurn } from '@/utils/async/in_turn';
import { pictureAddress } from '@/utils/file/picture_address';
import { logError } from '@/utils/log';
import { hasPriority } from '@/utils/post/post';
import { openInMainPane } from './main_pane';

type ImageMetadata = Record<string, ApiPostImage>;

interface DraftImages extends DraftPlace {
  /** By the image's address. */
  imageMetadata: ImageMetadata;
}

/** What is to become of a draft: new values for some of its fields, or that it goes, stays or can't be changed. */
type Change = { message?: string; files?: ApiFileInfo[]; metadata?: ApiPostMetadata } | 'delete' | 'keep' | Error;

// These create the draft if there is none and the change has something to store. They resolve to the changed draft.

export const updateDraftMessage = (place: DraftPlace, message: string) =>
  changeDraft('updateDraftMessage', place, (draft) => changeMessage(draft, message));

/**
 * Adds files to a draft. `refuse` is called with the number of files that the draft already has. If it returns a text,
 * no file is added, and the text is the error's message.
 */
export const addFilesToDraft = (
  place: DraftPlace,
  files: ApiFileInfo[],
  refuse?: (held: number) => string | undefined,
) =>
  changeDraft('addFilesToDraft', place, (draft) => {
    const held = draft?.files ?? [];
    const refusal = refuse?.(held.length);
    return refusal ? new Error(refusal) : { files: [...held, ...files] };
  });

/** Puts the file in the place of the one with the same `clientId`. */
export const updateDraftFile = (place: DraftPlace, file: ApiFileInfo) =>
  changeDraft('updateDraftFile', place, (draft) =>
    changeFile(draft, file.clientId, (files, index) => ({ files: files.with(index, file) })),
  );

/** Removes a file. Deletes the draft if it has no text and no other file. */
export const removeDraftFile = (place: DraftPlace, clientId: string) =>
  changeDraft('removeDraftFile', place, (draft) =>
    changeFile(draft, clientId, (files, index) =>
      files.length === 1 && !draft?.message ? 'delete' : { files: files.toSpliced(index, 1) },
    ),
  );

/** Stores the priority. The standard priority alone isn't worth a draft. */
export const updateDraftPriority = (place: DraftPlace, priority: ApiPostPriority) =>
  changeDraft('updateDraftPriority', place, (draft) =>
    hasPriority(priority) || draft?.message || draft?.files?.length
      ? { metadata: { ...draft?.metadata, priority } }
      : 'delete',
  );

export const updateDraftMarkdownImageMetadata = ({ imageMetadata: images, ...place }: DraftImages) =>
  changeDraft('updateDraftMarkdownImageMetadata', place, (draft) =>
    draft ? { metadata: { ...draft.metadata, images } } : 'keep',
  );

export const removeDraft = (place: DraftPlace) => changeDraft('removeDraft', place, () => 'delete');

/** Reads the draft after all earlier changes to it are stored. */
export async function readDraft(place: DraftPlace) {
  let stored: DraftModel | undefined;
  const { error } = await changeDraft('readDraft', place, (draft) => {
    stored = draft;
    return 'keep';
  });
  if (error) throw error;
  return stored;
}

interface Sent extends DraftPlace {
  value: string;
  files: readonly ApiFileInfo[];
  /** What the draft held at the press on Send. It may be older than `value`. */
  storedText: string;
}

/** After a send: its text, the priority and its files go. What was typed or attached since the press on Send stays. */
export const removeSentFromDraft = (sent: Sent) =>
  changeDraft('removeSentFromDraft', sent, (draft) => {
    if (!draft) return 'keep';
    const files = draft.files?.filter(({ clientId }) => !sent.files.some((file) => file.clientId === clientId)) ?? [];
    const message = draft.message === sent.storedText ? '' : withoutSent(draft.message, sent.value);
    return message || files.length ? { message, files, metadata: {} } : 'delete';
  });

export const withoutSent = (text: string, sent: string) => (text.startsWith(sent) ? text.slice(sent.length) : text);

/** After a command has run: its text goes, unless it has changed since. Files and priority stay. */
export const removeDraftCommand = (place: DraftPlace, command: string) =>
  changeDraft('removeDraftCommand', place, (draft) => {
    if (draft?.message !== command) return 'keep';
    return draft.files?.length || hasPriority(draft.metadata?.priority) ? { message: '' } : 'delete';
  });

interface Unsent {
  message: string;
  files: readonly ApiFileInfo[];
  metadata?: ApiPostMetadata;
}

/** Puts a message that couldn't become a post back, in front of what the draft has got since. */
export const restoreDraft = (place: DraftPlace, unsent: Unsent) =>
  changeDraft('restoreDraft', place, (draft) => ({
    message: joinTexts(unsent.message, draft?.message ?? ''),
    files: [...unsent.files, ...(draft?.files ?? [])],
    metadata: { ...unsent.metadata, ...draft?.metadata },
  }));

/** Texts that were typed when the page last ended join their drafts. A composer that opens after the call has them. */
export const recoverUnsavedTexts = (serverUrl: string) => Promise.all(getUnsavedTexts(serverUrl).map(recoverText));

async function recoverText({ message, keptAt, ...place }: UnsavedText) {
  const { error } = await changeDraft('recoverText', place, (draft) => {
    if (!draft || draft.updateAt <= keptAt) return changeMessage(draft, message);
    // The draft was changed later, for instance in another window, so keep both texts.
    return draft.message.includes(message) ? 'keep' : { message: joinTexts(message, draft.message) };
  });
  if (!error) forgetUnsavedText(place);
}

export const joinTexts = (first: string, second: string) => [first, second].filter(Boolean).join('\n');

function changeMessage(draft: DraftModel | undefined, message: string): Change {
  if (message === (draft?.message ?? '')) return 'keep';
  return message || draft?.files?.length ? { message } : 'delete';
}

function changeFile(
  draft: DraftModel | undefined,
  clientId: string | undefined,
  change: (files: ApiFileInfo[], index: number) => Change,
): Change {
  if (!draft) return new Error('no draft');
  const files = draft.files ?? [];
  const index = files.findIndex((file) => file.clientId === clientId);
  return index < 0 ? new Error('file not found') : change(files, index);
}

/** Each change takes whole fields from what is stored, so the changes of one draft take turns. */
const changeDraft = (name: string, place: DraftPlace, decide: (draft: DraftModel | undefined) => Change) =>
  inTurn(`draft ${place.serverUrl} ${place.channelId} ${place.rootId}`, () =>
    attemptLocally(`Failed ${name}`, place.serverUrl, async ({ database, operator }) => {
      const stored = await getDraft(database, place.channelId, place.rootId);
      const change = decide(stored);
      if (change instanceof Error) return { error: change };
      const draft = await prepareChange(operator, place, { draft: stored, change });
      if (!draft) return {};
      await operator.batchRecords([draft], name);
      return { draft };
    }),
  );

async function prepareChange(
  operator: ServerDataOperator,
  { channelId, rootId }: DraftPlace,
  { draft, change }: { draft: DraftModel | undefined; change: Exclude<Change, Error> },
): Promise<DraftModel | undefined> {
  if (change === 'keep') return undefined;
  if (change === 'delete') return draft?.prepareDestroyPermanently();
  if (draft) return draft.prepareUpdate((row) => Object.assign(row, change, { updateAt: Date.now() }));
  const raw = { ...change, channel_id: channelId, root_id: rootId, update_at: Date.now() };
  const [created] = await operator.handleDraft({ drafts: [raw], prepareRecordsOnly: true });
  return created;
}

// Images that the text shows.

/** An image with an address of any scheme. The address may hold parentheses at its end. */
const MARKDOWN_IMAGE = /!\[.*?\]\(([a-z][a-z\d+.-]*:\/\/[^\s()<>]+(?:\([^\s()<>]+\))*)\)/gi;

/** Fills `imageMetadata` by address. Images that can't be loaded are left out. */
export async function parseMarkdownImages(markdown: string, imageMetadata: ImageMetadata): Promise<void> {
  const addresses = [...markdown.matchAll(MARKDOWN_IMAGE)].flatMap(([, address = '']) =>
    URL.canParse(address) ? address : [],
  );
  const images = await Promise.all([...new Set(addresses)].map(getImageMetadata));
  for (const image of images) if (image) imageMetadata[image.url] = image;
}

async function getImageMetadata(url: string) {
  try {
    const { width, height } = await Image.getSize(pictureAddress(url));
    return { width, height, format: /\.(\w+)(?=\?|$)/.exec(url)?.[1], frame_count: 1, url };
  } catch (error) {
    logError('Failed getImageMetadata to get image size', error);
    return undefined;
  }
}

export const switchToGlobalDrafts = () => openInMainPane(Screens.GLOBAL_DRAFTS);
