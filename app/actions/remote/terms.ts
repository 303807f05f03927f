import { attempt } from '@/actions/attempt';
import { getCurrentUser } from '@/database/queries/user';
import { serverNow } from '@/state/server_clock';

export const fetchTermsOfService = (serverUrl: string) =>
  attempt('error on fetchTermsOfService', serverUrl, async ({ client }) => ({
    terms: await client.getTermsOfService(),
  }));

/** Accepts or rejects the terms of service. Resolves when the answer is stored too. */
export const updateTermsOfServiceStatus = (
  serverUrl: string,
  termsOfServiceId: string,
  { accepted }: { accepted: boolean },
) =>
  attempt('error on updateTermsOfServiceStatus', serverUrl, async ({ client, database, operator }) => {
    const resp = await client.updateMyTermsOfServiceStatus(termsOfServiceId, { accepted });
    const user = await getCurrentUser(database);
    if (user) {
      const change = user.prepareUpdate((row) => {
        row.termsOfServiceCreateAt = accepted ? serverNow(serverUrl) : 0;
        row.termsOfServiceId = accepted ? termsOfServiceId : '';
      });
      await operator.batchRecords([change], 'updateTermsOfServiceStatus');
    }
    return { resp };
  });
