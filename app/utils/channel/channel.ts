import type { IntlShape } from 'react-intl';
import { Channel, General, Permissions } from '@/constants';
import { ServerErrors } from '@/constants/server_errors';
import type { ChannelModel } from '@/database/models/channel';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { generateId } from '@/utils/identifier';
import { isServerError } from '@/utils/server/client_error';
import { inOneLine } from '@/utils/text/characters';
import { collator } from '@/utils/text/collator';
import { latinise, searchForm, toSmallLetters } from '@/utils/text/latinise';
import { cleanUpUrlable } from '@/utils/url/url';
import { hasPermission } from '@/utils/user/role';
import { ensureString } from '@/utils/values';

type Names = Pick<ApiChannel, 'name' | 'display_name'> | Pick<ChannelModel, 'name' | 'displayName'>;
type TeamChannel = Pick<ApiChannel, 'id' | 'type'> &
  Names &
  (Pick<ApiChannel, 'team_id'> | Pick<ChannelModel, 'teamId'>);

/** The name of the direct channel between two users. Both users get the same one. */
export const getDirectChannelName = (userId: string, otherUserId: string): string =>
  otherUserId > userId ? `${userId}__${otherUserId}` : `${otherUserId}__${userId}`;

export const isTypeDMorGM = (type?: string): boolean => type === General.DM_CHANNEL || type === General.GM_CHANNEL;

export const isDMorGM = (channel: { type: string }): boolean => isTypeDMorGM(channel.type);

/** Finds channels by the beginning of their names. @public */
export function filterChannelsMatchingTerm<C extends Partial<Pick<ApiChannel, 'name' | 'display_name'>>>(
  channels: readonly (C | null | undefined)[],
  term: string,
): C[] {
  const matches = (name = '') => searchForm(name).startsWith(searchForm(term));
  return channels.filter((channel): channel is C =>
    Boolean(channel && (matches(channel.name) || matches(channel.display_name))),
  );
}

/**
 * The name of a new channel in links. It is random if nothing is left of the display name, or of its letters: "会議 1"
 * and "部屋 1" would both be "1".
 */
export function generateChannelNameFromDisplayName(displayName: string): string {
  const name = cleanUpUrlable(displayName);
  return name && (/[a-z]/.test(name) || !losesLetters(displayName)) ? name : generateId();
}

/**
 * Another name for a new channel that the server has refused, with a random end. Throws the refusal unless the first name
 * is taken by a channel that people call otherwise: "Sales 東京" isn't "Sales 大阪", and "IT" isn't "IT отдел". Only if
 * the display name has lost no letters, `findTaker` is asked for that channel.
 */
export async function replaceTakenName(
  refusal: unknown,
  displayName: string,
  findTaker: () => Promise<Pick<ApiChannel, 'display_name'>>,
): Promise<string> {
  const isTaken = isServerError(refusal) && refusal.server_error_id === ServerErrors.DUPLICATE_CHANNEL_NAME;
  const isOthers = async () => spokenForm((await findTaker()).display_name) !== spokenForm(displayName);
  if (!isTaken || !(losesLetters(displayName) || (await isOthers().catch(() => false)))) throw refusal;
  const end = generateId().slice(0, 4);
  return `${generateChannelNameFromDisplayName(displayName).slice(0, Channel.MAX_CHANNEL_NAME_LENGTH - 5)}-${end}`;
}

/** What names have in common that differ only in case, blanks and dashes. */
const spokenForm = (name: string) =>
  toSmallLetters(name.normalize('NFKC'))
    .toUpperCase() // small letters alone differ in "ırmak" and "Irmak"
    .replace(/[\s\p{Pd}]/gu, '');

const losesLetters = (displayName: string) => /(?![a-z])\p{L}/iu.test(latinise(displayName));

type NamedChannel = Pick<ApiChannel, 'type' | 'display_name'> & {
  /** Whether the app has worked out the name from the members. */
  fake?: boolean;
};

/** The display name to store. For direct and group messages, the server's doesn't replace one that the app made. */
export function extractChannelDisplayName(raw: NamedChannel, record?: Pick<ChannelModel, 'displayName'>): string {
  switch (raw.type) {
    case General.DM_CHANNEL:
      return raw.display_name.trim() || record?.displayName || '';
    case General.GM_CHANNEL:
      return raw.fake ? raw.display_name : record?.displayName || raw.display_name;
    default:
      return inOneLine(ensureString(raw.display_name));
  }
}

export function sortChannelsByDisplayName(locale: string, a: Names, b: Names): number {
  const { compare } = collator(locale);
  const [nameA, nameB] = [displayNameOf(a), displayNameOf(b)];
  return nameA && nameB && nameA !== nameB ? compare(nameA, nameB) : compare(a.name, b.name);
}

/** The channel to open in a team when no other is chosen: the default channel, or the first one that the user is in. */
export function selectDefaultChannelForTeam<C extends TeamChannel>(
  channels: readonly C[],
  memberships: readonly Pick<ApiChannelMembership, 'channel_id'>[],
  {
    teamId,
    roles,
    locale = DEFAULT_LOCALE,
  }: { teamId: string; roles?: readonly { permissions?: readonly string[] }[]; locale?: string },
): C | undefined {
  const joined = new Set(memberships.map(({ channel_id }) => channel_id));
  const townSquare = channels.find(({ name }) => name === General.DEFAULT_CHANNEL);
  if (townSquare && joined.has(townSquare.id)) return townSquare;
  if (roles && hasPermission(roles, Permissions.JOIN_PUBLIC_CHANNELS)) return townSquare;
  const [firstOpen] = channels
    .filter(
      (channel) => teamIdOf(channel) === teamId && channel.type === General.OPEN_CHANNEL && joined.has(channel.id),
    )
    .sort((a, b) => sortChannelsByDisplayName(locale, a, b));
  return firstOpen ?? townSquare;
}

/** Gives the reason why a channel can't have this display name as `error`; "" when it can. */
export function validateDisplayName(intl: IntlShape, displayName: string): { error: string } {
  const { MAX_CHANNEL_NAME_LENGTH: maxLength, MIN_CHANNEL_NAME_LENGTH: minLength } = Channel;
  if (!displayName) {
    const id = t('mobile.rename_channel.display_name_required');
    return { error: intl.formatMessage({ id, defaultMessage: 'Channel name is required' }) };
  }
  if (displayName.length > maxLength) {
    const id = t('mobile.rename_channel.display_name_maxLength');
    const defaultMessage = 'Channel name must be less than {maxLength, number} characters';
    return { error: intl.formatMessage({ id, defaultMessage }, { maxLength }) };
  }
  if (displayName.length < minLength) {
    const id = t('mobile.rename_channel.display_name_minLength');
    const defaultMessage = 'Channel name must be {minLength, number} or more characters';
    return { error: intl.formatMessage({ id, defaultMessage }, { minLength }) };
  }
  return { error: '' };
}

const displayNameOf = (channel: Names) => ('display_name' in channel ? channel.display_name : channel.displayName);

const teamIdOf = (channel: TeamChannel) => ('team_id' in channel ? channel.team_id : channel.teamId);
