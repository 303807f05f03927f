/** The server's survey plug-in. */
import { attempt } from '@/actions/attempt';
import { General } from '@/constants';

/** Whether the survey plug-in is installed. Resolves to false when the server doesn't answer. */
export async function isNPSEnabled(serverUrl: string): Promise<boolean> {
  const { isEnabled = false } = await attempt('error on isNPSEnabled', serverUrl, async ({ client }) => ({
    isEnabled: (await client.getPluginsManifests()).some(({ id }) => id === General.NPS_PLUGIN_ID),
  }));
  return isEnabled;
}

/** Asks the plug-in's bot to start a conversation with the user. */
export const giveFeedbackAction = (serverUrl: string) =>
  attempt('error on giveFeedbackAction', serverUrl, async ({ client }) => ({
    post: await client.npsGiveFeedbackAction(),
  }));
