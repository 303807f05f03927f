/** Reads the cards that integrations and apps put into a post's props. One that is malformed hides all of its kind. */
import { AppBindingLocations } from '@/constants/apps';
import type { AppBinding } from '@/types/app';
import type { MessageAttachment } from '@/types/integration';
import { isAppBinding } from '@/utils/integration/app_guards';
import { cleanBinding, validateBindings } from '@/utils/integration/apps';
import { isMessageAttachmentArray } from '@/utils/integration/message_attachment';
import { isArrayOf } from '@/utils/values';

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
