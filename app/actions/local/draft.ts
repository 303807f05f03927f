/** Unsent messages. A channel has one, with the root id "", and so has each of its threads. */
import { attemptLocally } from '@/actions/attempt';
import { Screens } from '@/constants';
import type { DraftModel } from '@/database/models/draft';
import type { Database } from '@/database/objects/database';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getDraft } from '@/database/queries/draft';
import { queryPostsByPendingId } from '@/database/queries/post';
import {
  forgetSentText,
  forgetUnsavedText,
  getSentTexts,
  getUnsavedTexts,
  keepSentText,
  type SentText,
  type UnsavedText,
} from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostMetadata, ApiPostPriority, PostImageMetadata } from '@/types/post';
import { inTurn } from '@/utils/async/in_turn';
import { getImageSize } from '@/utils/file/picture_address';
import { logError } from '@/utils/log';
import { hasPriority } from '@/utils/post/post';
import { openInMainPane } from './main_pane';

type ImageMetadata = Record<string, PostImageMetadata>;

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

/** Removes a file. Deletes the draft if it has no text, no priority and no other file. */
export const removeDraftFile = (place: DraftPlace, clientId: string) =>
  changeDraft('removeDraftFile', place, (draft) =>
    changeFile(draft, clientId, (files, index) =>
      files.length > 1 || draft?.message || hasPriority(draft?.metadata?.priority)
        ? { files: files.toSpliced(index, 1) }
        : 'delete',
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

/** What goes out as a post. */
export interface Sent extends SentText {
  files: readonly ApiFileInfo[];
}

export type TakeFromDraft = (operator: ServerDataOperator) => Promise<DraftModel[]>;

/**
 * Turns a draft into a post. `store` must write the post and, in the same batch, what `takeFromDraft` gives: the draft
 * without the message's text, its files and the priority. What was typed or attached after the press on Send stays in
 * the draft. If the message can't be stored, or the page ends before, its text goes back into the draft.
 */
export async function moveOutOfDraft<T>(sent: Sent, store: (takeFromDraft: TakeFromDraft) => Promise<T>): Promise<T> {
  keepSentText(sent);
  try {
    const stored = await inDraftTurn(sent, () => store((operator) => prepareWithoutSent(operator, sent)));
    forgetSentText(sent);
    return stored;
  } catch (error) {
    await recoverSentText(sent);
    throw error;
  }
}

async function prepareWithoutSent(operator: ServerDataOperator, sent: Sent): Promise<DraftModel[]> {
  const draft = await getDraft(operator.database, sent.channelId, sent.rootId);
  if (!draft) return [];
  const files = draft.files?.filter(({ clientId }) => !sent.files.some((file) => file.clientId === clientId)) ?? [];
  const message = typedSince(draft, sent);
  const change: Change = message || files.length ? { message, files, metadata: {} } : 'delete';
  return [await prepareChange(operator, sent, { draft, change })].flatMap((row) => row ?? []);
}

/** The text that was typed into the draft after the press on Send. */
const typedSince = ({ message }: DraftModel, { value, storedText }: Pick<SentText, 'value' | 'storedText'>) =>
  message === storedText ? '' : withoutSent(message, value);

/**
 * Removes the text that was sent as a reaction. What was typed after the press on Send stays, and so do files and
 * priority.
 */
export const removeSentText = (sent: DraftPlace & Pick<SentText, 'value' | 'storedText'>) =>
  changeDraft('removeSentText', sent, (draft) => (draft ? changeMessage(draft, typedSince(draft, sent)) : 'keep'));

export const withoutSent = (text: string, sent: string) => (text.startsWith(sent) ? text.slice(sent.length) : text);

/** Removes the text of a command that has run. Files, priority and what was typed around it stay. */
export const removeDraftCommand = (place: DraftPlace, withoutCommand: (text: string) => string) =>
  changeDraft('removeDraftCommand', place, (draft) =>
    draft ? changeMessage(draft, withoutCommand(draft.message)) : 'keep',
  );

interface Unsent {
  message: string;
  files: readonly ApiFileInfo[];
  metadata?: ApiPostMetadata;
}

/** Puts a message that the server refused back into its draft, in front of what was added there since. */
export const restoreDraft = (place: DraftPlace, unsent: Unsent) =>
  changeDraft('restoreDraft', place, (draft) => ({
    message: joinTexts(unsent.message, draft?.message ?? ''),
    files: [...unsent.files, ...(draft?.files ?? [])],
    metadata: { ...unsent.metadata, ...draft?.metadata },
  }));

/**
 * Puts texts back into their drafts that were being typed or sent when the page last ended. A composer that opens after
 * this call shows them.
 */
export const recoverUnsavedTexts = (serverUrl: string) =>
  Promise.all([...getUnsavedTexts(serverUrl).map(recoverText), ...getSentTexts(serverUrl).map(recoverSentText)]);

async function recoverText({ message, keptAt, ...place }: UnsavedText) {
  const { error } = await changeDraft('recoverText', place, (draft) => {
    // A draft from the future was stored before the clock was put back, and so before the text was kept.
    if (!draft || draft.updateAt <= keptAt || draft.updateAt > Date.now()) return changeMessage(draft, message);
    // The draft was changed later, for instance in another window, so keep both texts.
    return draft.message.includes(message) ? 'keep' : { message: joinTexts(message, draft.message) };
  });
  if (!error) forgetUnsavedText(place);
}

async function recoverSentText(sent: SentText) {
  const { error } = await changeDraft('recoverSentText', sent, async (draft, database) => {
    if (await queryPostsByPendingId(database, sent.pendingId).fetchCount()) return 'keep';
    return { message: joinTexts(sent.value, draft ? typedSince(draft, sent) : '') };
  });
  if (!error) forgetSentText(sent);
}

export const joinTexts = (first: string, second: string) => [first, second].filter(Boolean).join('\n');

function changeMessage(draft: DraftModel | undefined, message: string): Change {
  if (message === (draft?.message ?? '')) return 'keep';
  return message.trim() || draft?.files?.length || hasPriority(draft?.metadata?.priority) ? { message } : 'delete';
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

type Decide = (draft: DraftModel | undefined, database: Database) => Change | Promise<Change>;

const changeDraft = (name: string, place: DraftPlace, decide: Decide) =>
  inDraftTurn(place, () =>
    attemptLocally(`Failed ${name}`, place.serverUrl, async ({ database, operator }) => {
      const stored = await getDraft(database, place.channelId, place.rootId);
      const change = await decide(stored, database);
      if (change instanceof Error) return { error: change };
      const draft = await prepareChange(operator, place, { draft: stored, change });
      if (!draft) return {};
      await operator.batchRecords([draft], name);
      return { draft };
    }),
  );

/** A change makes its fields from the stored ones, so the changes to one draft run one after the other. */
const inDraftTurn = <T>({ serverUrl, channelId, rootId }: DraftPlace, work: () => Promise<T>) =>
  inTurn('draft', `${serverUrl} ${channelId} ${rootId}`, work);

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
    const { width, height } = await getImageSize(url);
    return { width, height, format: /\.(\w+)(?=\?|$)/.exec(url)?.[1], frame_count: 1, url };
  } catch (error) {
    logError('Failed getImageMetadata to get image size', error);
    return undefined;
  }
}

export const switchToGlobalDrafts = () => openInMainPane(Screens.GLOBAL_DRAFTS);
