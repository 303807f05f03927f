/** Translated sentences for the changes that the server records in a channel. */

import type { MessageDescriptor } from 'react-intl';
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { t } from '@/i18n/messages';
import { ensureString } from '@/utils/values';
import { postTypeMessages } from './activity_messages';

/**
 * A message with what `formatMessage` needs to fill it in.
 */
interface Sentence {
  message: MessageDescriptor;
  /**
   * The keys have to equal the placeholders of the message, such as `newHeader` for `{newHeader}`.
   */
  values: Record<string, string>;
  /** Whether the text contains no Markdown. */
  isPlain?: boolean;
}

/**
 * Reads one of the post's props as text, with an empty string for a missing one.
 */
type Prop = (name: string) => string;

/**
 * Returns `null` if the post lacks a value that its sentence needs. Returns undefined for types without a sentence,
 * which show the post's own text.
 */
export function sentenceOf(
  { type, props }: Pick<PostModel, 'type' | 'props'>,
  authorName: string | undefined,
  { hideGuestTags }: { hideGuestTags: boolean },
): Sentence | null | undefined {
  // `props` may be undefined, and a prop may have another type than string. Both end up as an
  // empty text, which the code below takes as absent.
  const prop: Prop = (name) => ensureString(props?.[name]);
  const username = mentionOf(authorName ?? '');
  // Builds a sentence about what the author did. It gives null without an author, and also without
  // a message, which happens when `formOf` finds no form that fits.
  const byAuthor = ({
    message,
    values = {},
    isPlain = false,
  }: {
    message?: MessageDescriptor;
    values?: object;
    isPlain?: boolean;
  } = {}) => (username && message ? { message, values: { username, ...values }, isPlain } : null);

  switch (type) {
    // Both guest sentences take their names from the props, so they don't depend on the author and
    // bypass `byAuthor`.
    case PostTypes.GUEST_JOIN_CHANNEL:
      return guestJoined(prop, { hideGuestTags });
    case PostTypes.ADD_GUEST_TO_CHANNEL:
      return guestAdded(prop, { hideGuestTags });
    case PostTypes.HEADER_CHANGE: {
      const [oldHeader, newHeader] = [prop('old_header'), prop('new_header')];
      return byAuthor({ message: formOf(HEADER, oldHeader, newHeader), values: { oldHeader, newHeader } });
    }
    case PostTypes.PURPOSE_CHANGE: {
      const [oldPurpose, newPurpose] = [prop('old_purpose'), prop('new_purpose')];
      // Of all the sentences, this one alone is marked as plain.
      return byAuthor({
        message: formOf(PURPOSE, oldPurpose, newPurpose),
        values: { oldPurpose, newPurpose },
        isPlain: true,
      });
    }
    case PostTypes.DISPLAYNAME_CHANGE:
      // There is a single form here, so a missing old name doesn't suppress the sentence but
      // leaves its place empty: `from:  to: B`.
      return byAuthor({
        message: RENAMED,
        values: { oldDisplayName: prop('old_displayname'), newDisplayName: prop('new_displayname') },
      });
    case PostTypes.CHANNEL_DELETED:
      // Made without `byAuthor`, so this sentence appears even if the author is unknown, and then
      // starts with the space before `archived`. Unarchiving gives null in that case.
      return { message: ARCHIVED, values: { username } };
    case PostTypes.CHANNEL_UNARCHIVED:
      return byAuthor({ message: UNARCHIVED });
    default:
      return undefined;
  }
}

const mentionOf = (name: string) => (!name || name.startsWith('@') ? name : `@${name}`);

/**
 * Chooses by which text is filled: A and B give `changed`, B alone `set`, A alone `removed`. With
 * neither there is nothing to tell, and the result is undefined.
 */
function formOf(forms: Forms, before: string, after: string) {
  if (after) return before ? forms.changed : forms.set;
  return before ? forms.removed : undefined;
}

function guestJoined(prop: Prop, { hideGuestTags }: { hideGuestTags: boolean }): Sentence | null {
  const username = mentionOf(prop('username'));
  if (!username) return null;
  // The message for ordinary joins calls its placeholder `firstUser`, so the same name goes under
  // another key.
  return hideGuestTags
    ? { message: JOINED, values: { firstUser: username } }
    : { message: GUEST_JOINED, values: { username } };
}

/**
 * `username` is the person who added the guest, and `addedUsername` the guest. The sentence needs
 * both.
 */
function guestAdded(prop: Prop, { hideGuestTags }: { hideGuestTags: boolean }): Sentence | null {
  const [username, addedUsername] = [mentionOf(prop('username')), mentionOf(prop('addedUsername'))];
  if (!username || !addedUsername) return null;
  return hideGuestTags
    ? { message: ADDED, values: { firstUser: addedUsername, actor: username } }
    : { message: GUEST_ADDED, values: { username, addedUsername } };
}

type Forms = Record<'set' | 'changed' | 'removed', MessageDescriptor>;

/**
 * The messages can stand below the functions that use them, since they are read when `sentenceOf`
 * is called, after the whole module has run.
 */
const HEADER: Forms = {
  set: {
    id: t('mobile.system_message.update_channel_header_message_and_forget.updated_to'),
    defaultMessage: '{username} updated the channel header to: {newHeader}',
  },
  changed: {
    id: t('mobile.system_message.update_channel_header_message_and_forget.updated_from'),
    defaultMessage: '{username} updated the channel header from: {oldHeader} to: {newHeader}',
  },
  removed: {
    id: t('mobile.system_message.update_channel_header_message_and_forget.removed'),
    defaultMessage: '{username} removed the channel header (was: {oldHeader})',
  },
};
const PURPOSE: Forms = {
  set: {
    id: t('mobile.system_message.update_channel_purpose_message.updated_to'),
    defaultMessage: '{username} updated the channel purpose to: {newPurpose}',
  },
  changed: {
    id: t('mobile.system_message.update_channel_purpose_message.updated_from'),
    defaultMessage: '{username} updated the channel purpose from: {oldPurpose} to: {newPurpose}',
  },
  removed: {
    id: t('mobile.system_message.update_channel_purpose_message.removed'),
    defaultMessage: '{username} removed the channel purpose (was: {oldPurpose})',
  },
};
const RENAMED = {
  id: t('mobile.system_message.update_channel_displayname_message_and_forget.updated_from'),
  defaultMessage: '{username} updated the channel display name from: {oldDisplayName} to: {newDisplayName}',
};
const ARCHIVED = {
  id: t('mobile.system_message.channel_archived_message'),
  defaultMessage: '{username} archived the channel',
};
const UNARCHIVED = {
  id: t('mobile.system_message.channel_unarchived_message'),
  defaultMessage: '{username} unarchived the channel',
};
const GUEST_JOINED = {
  id: t('api.channel.guest_join_channel.post_and_forget'),
  defaultMessage: '{username} joined the channel as a guest.',
};
const GUEST_ADDED = {
  id: t('api.channel.add_guest.added'),
  defaultMessage: '{addedUsername} added to the channel as a guest by {username}.',
};
const JOINED = postTypeMessages[PostTypes.JOIN_CHANNEL].one;
const ADDED = postTypeMessages[PostTypes.ADD_TO_CHANNEL].one;
