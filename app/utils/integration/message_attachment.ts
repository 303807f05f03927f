/** Reads the cards that integrations attach to messages. */
import type { Theme } from '@/constants/preferences';
import type { MessageAttachment, MessageAttachmentField, PostAction, PostActionOption } from '@/types/integration';
import { isFlag, isText, listOf, shapeOf } from '@/utils/shape';

export const isPostActionOption = shapeOf<PostActionOption>({ text: isText, value: isText });

export const isPostAction = shapeOf<PostAction>({
  id: isText,
  name: isText,
  type: isText,
  style: isText,
  data_source: isText,
  default_option: isText,
  cookie: isText,
  disabled: isFlag,
  options: listOf(isPostActionOption),
});

export const isMessageAttachmentField = shapeOf<MessageAttachmentField>({
  title: isText,
  value: (value) => !(typeof value === 'object' && value !== null && Object.hasOwn(value, 'toString')),
  short: isFlag,
});

export const isMessageAttachment = shapeOf<MessageAttachment>({
  fallback: isText,
  color: isText,
  pretext: isText,
  author_name: isText,
  author_link: isText,
  author_icon: isText,
  title: isText,
  title_link: isText,
  text: isText,
  image_url: isText,
  thumb_url: isText,
  footer: isText,
  footer_icon: isText,
  fields: (fields) => fields === null || listOf(isMessageAttachmentField)(fields),
  actions: listOf(isPostAction),
});

export const isMessageAttachmentArray = listOf(isMessageAttachment);

/** The text that a field shows. Its value may also be a number or a list; an object has no text. */
export function textOfField({ value }: MessageAttachmentField): string {
  if (Array.isArray(value)) return value.map((entry) => textOfField({ value: entry })).join(',');
  return typeof value === 'object' ? '' : String(value ?? '');
}

export const getStatusColors = (theme: Theme) => ({
  good: '#00c100',
  warning: '#dede01',
  danger: theme.errorTextColor,
  default: theme.centerChannelColor,
  primary: theme.buttonBg,
  success: theme.onlineIndicator,
});
