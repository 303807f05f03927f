/** The server's survey plug-in. */
import { attempt } from '@/actions/attempt';
import { General } from '@/constants';

/** Not when the server can't be asked. */
export async function isNPSEnabled(serverUrl: string): Promise<boolean> {
  const { isEnabled = false } = await attempt('error on isNPSEnabled', serverUrl, async ({ client }) => ({
    isEnabled: (await client.getPluginsManifests()).some(({ id }) => id === General.NPS_PLUGIN_ID),
  }));
  return isEnabled;
}

/** Lets its bot begin the conversation. */
export const giveFeedbackAction = (serverUrl: string) =>
  attempt('error on giveFeedbackAction', serverUrl, async ({ client }) => ({
    post: await client.npsGiveFeedbackAction(),
  }));
