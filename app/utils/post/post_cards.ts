/** Reads the cards of integrations and apps from a post's props. One malformed card hides all of its kind. */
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
 * Returns cleaned copies, so the props stay as they are. Each card is cleaned twice, which doubles the beginning of its
 * controls' locations ("/post_menu//post_menu/approve"). Keep it so: apps know their controls by these locations.
 */
export function bindingCardsOf(props: Props): AppBinding[] {
  if (!isArrayOf(props?.app_bindings, isAppBinding)) return [];
  const cards = validateBindings(structuredClone(props.app_bindings));
  return cards.map((card) => cleanBinding(card, AppBindingLocations.IN_POST));
}
