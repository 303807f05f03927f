/*
 * Sample users for the previews, built from common defaults so that a definition states just what
 * sets that person apart: a bot, a guest, a deactivated user, a very long name.
 */
import type { ApiUser } from '@/types/user';

/**
 * The extra values are spread last and so override any default. The username is derived in lower
 * case without spaces: "Maximiliane Friederike" becomes "maximilianefriederike" before the dot.
 */
const person = (
  id: string,
  first_name: string,
  { lastName, values = {} }: { lastName: string; values?: Partial<ApiUser> },
): ApiUser => ({
  id,
  update_at: 1,
  delete_at: 0,
  username: `${first_name}.${lastName}`.toLowerCase().replaceAll(' ', ''),
  auth_service: '',
  email: `${id}@example.com`,
  nickname: '',
  first_name,
  last_name: lastName,
  position: '',
  roles: 'system_user',
  locale: 'en',
  status: 'online',
  ...values,
});

export const ann = person('ann', 'Ann', { lastName: 'Archer' });
export const bot = person('bot', 'Build', { lastName: 'Bot', values: { is_bot: true } });
export const guest = person('guest', 'Gita', { lastName: 'Gomez', values: { roles: 'system_guest', status: 'away' } });
export const gone = person('gone', 'Otto', { lastName: 'Olsen', values: { delete_at: 1, status: 'offline' } });
export const longName = person('long', 'Maximiliane Friederike', {
  lastName: 'von Hohenstein-Wolkenkuckucksheim',
  values: {
    remote_id: 'other-server',
    status: 'dnd',
  },
});

export const people = [ann, guest, longName, gone, bot];
