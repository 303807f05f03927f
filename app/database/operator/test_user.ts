// People as a server sends them, for tests.

import type { ApiUser } from '@/types/user';

export const apiUser = (id: string, values: Partial<ApiUser> = {}): ApiUser => ({
  id,
  update_at: 1,
  delete_at: 0,
  username: id,
  auth_service: '',
  email: `${id}@example.com`,
  nickname: '',
  first_name: '',
  last_name: '',
  position: '',
  roles: 'system_user',
  locale: 'en',
  ...values,
});
