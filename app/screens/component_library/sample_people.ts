import type { ApiUser } from '@/types/user';

const person = (id: string, first_name: string, last_name: string, values: Partial<ApiUser> = {}): ApiUser => ({
  id,
  update_at: 1,
  delete_at: 0,
  username: `${first_name}.${last_name}`.toLowerCase().replaceAll(' ', ''),
  auth_service: '',
  email: `${id}@example.com`,
  nickname: '',
  first_name,
  last_name,
  position: '',
  roles: 'system_user',
  locale: 'en',
  status: 'online',
  ...values,
});

export const ann = person('ann', 'Ann', 'Archer');
export const bot = person('bot', 'Build', 'Bot', { is_bot: true });
export const guest = person('guest', 'Gita', 'Gomez', { roles: 'system_guest', status: 'away' });
export const gone = person('gone', 'Otto', 'Olsen', { delete_at: 1, status: 'offline' });
export const longName = person('long', 'Maximiliane Friederike', 'von Hohenstein-Wolkenkuckucksheim', {
  remote_id: 'other-server',
  status: 'dnd',
});

export const people = [ann, guest, longName, gone, bot];
