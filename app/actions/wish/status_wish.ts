import { getCurrentUser } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import { ensureString } from '@/utils/values';
import type { WishKind } from './kind';

export const statusWish: WishKind = {
  title: () => ({ id: t('user_status.title'), defaultMessage: 'Status' }),

  async read({ database }) {
    return { status: (await getCurrentUser(database))?.status ?? null };
  },

  ask: async ({ client }) => ({ status: (await client.getStatus('me')).status }),

  async show({ database }, _, { status }) {
    const user = await getCurrentUser(database);
    if (!user || user.status === status) return [];
    user.prepareStatus(ensureString(status));
    return [user];
  },

  async send({ client, database }, _, { status }) {
    const user_id = (await getCurrentUser(database))?.id ?? '';
    await client.updateStatus({
      user_id,
      status: ensureString(status),
      manual: true,
      last_activity_at: Date.now(),
    });
  },
};
