import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import { removeCode } from '@/utils/text/code_spans';

const ALL_OR_CHANNEL = mentionOf('channel|all');
const HERE = mentionOf('here');

/** Whether the text mentions all members with "@all" or "@channel". Mentions inside code don't count. */
export const textContainsAtAllAtChannel = (text: string) => ALL_OR_CHANNEL.test(removeCode(text));

/** Whether the text mentions the members who are online with "@here". Mentions inside code don't count. */
export const textContainsAtHere = (text: string) => HERE.test(removeCode(text));

/** The question whether to notify so many people. `membersCount` includes the sender. */
export function buildChannelWideMentionMessage(
  intl: IntlShape,
  membersCount: number,
  { timezones, atHere }: { timezones: number; atHere: boolean },
): string {
  const values = { totalMembers: membersCount - 1, timezones };
  const text = atHere ? HERE_TEXTS : ALL_TEXTS;
  return intl.formatMessage(timezones ? text.withTimezones : text.plain, values);
}

/** Matches a mention that is neither part of a word nor the beginning of a longer name, such as "@channel-1". */
function mentionOf(names: string) {
  return new RegExp(`(?<![a-z0-9_])_*@(?:${names})(?![._-]*[a-z0-9])`, 'i');
}

const ALL_TEXTS = {
  plain: {
    id: t('mobile.post_textbox.entire_channel.message'),
    defaultMessage:
      'By using @all or @channel you are about to send notifications to {totalMembers, number} {totalMembers, plural, one {person} other {people}}. Are you sure you want to do this?',
  },
  withTimezones: {
    id: t('mobile.post_textbox.entire_channel.message.with_timezones'),
    defaultMessage:
      'By using @all or @channel you are about to send notifications to {totalMembers, number} {totalMembers, plural, one {person} other {people}} in {timezones, number} {timezones, plural, one {timezone} other {timezones}}. Are you sure you want to do this?',
  },
};

const HERE_TEXTS = {
  plain: {
    id: t('mobile.post_textbox.entire_channel_here.message'),
    defaultMessage:
      'By using @here you are about to send notifications to up to {totalMembers, number} {totalMembers, plural, one {person} other {people}}. Are you sure you want to do this?',
  },
  withTimezones: {
    id: t('mobile.post_textbox.entire_channel_here.message.with_timezones'),
    defaultMessage:
      'By using @here you are about to send notifications up to {totalMembers, number} {totalMembers, plural, one {person} other {people}} in {timezones, number} {timezones, plural, one {timezone} other {timezones}}. Are you sure you want to do this?',
  },
};
