/** Reads the cards that integrations and apps put into a post's props. One that is malformed hides all of its kind. */
import { AppBindingLocations } from '@/constants/apps';
import type { AppBinding } from '@/types/app';
import type { MessageAttachment } from '@/types/integration';
import { isAppBinding } from './app_guards';
import { cleanBinding, validateBindings } from './apps';
import { isMessageAttachmentArray, textOfField } from './message_attachment';
import { isArrayOf } from './values';

type Props = Readonly<Record<string, unknown>> | null | undefined;

export const attachmentsOf = (props: Props): MessageAttachment[] =>
  isMessageAttachmentArray(props?.attachments) ? props.attachments : [];

/**
 * Cleaned copies: the props stay as they are. Each card is cleaned twice, which doubles the start of its controls'
 * locations ("/post_menu//post_menu/approve"). Apps know their controls by those.
 */
export function bindingCardsOf(props: Props): AppBinding[] {
  if (!isArrayOf(props?.app_bindings, isAppBinding)) return [];
  const cards = validateBindings(structuredClone(props.app_bindings));
  return cards.map((card) => cleanBinding(card, AppBindingLocations.IN_POST));
}

/** Every text of the cards in which people, channels or emoji may be named. */
export const cardTextsOf = (props: Props): string[] =>
  [...attachmentsOf(props).flatMap(attachmentTexts), ...bindingCardsOf(props).flatMap(bindingTexts)].flatMap(
    (text) => text || [],
  );

const attachmentTexts = ({ pretext, title, text, fields, actions = [] }: MessageAttachment) => [
  pretext,
  title,
  text,
  ...(fields ?? []).map(textOfField),
  ...actions.map(({ name }) => name),
];

const bindingTexts = ({ label, description, bindings = [] }: AppBinding) => [
  label,
  description,
  ...bindings.map((control) => control.label),
];
