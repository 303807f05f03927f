/** What people do with the buttons, menus and dialogs of integrations. */
import { attempt } from '@/actions/attempt';
import { getCurrentChannelId, getCurrentTeamId } from '@/database/queries/system';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import type { ApiDialogSubmission } from '@/types/integration';

/** Sends a dialog's values. Sets `channel_id` and `team_id` of `submission` to the current ones. */
export const submitInteractiveDialog = (serverUrl: string, submission: ApiDialogSubmission) =>
  attempt('error on submitInteractiveDialog', serverUrl, async ({ client, database }) => {
    submission.channel_id = await getCurrentChannelId(database);
    submission.team_id = await getCurrentTeamId(database);
    return { data: await client.submitInteractiveDialog(submission) };
  });

export const postActionWithCookie = (
  serverUrl: string,
  postId: string,
  { actionId, cookie, selectedOption = '' }: { actionId: string; cookie: string; selectedOption?: string },
) =>
  attempt('error on postActionWithCookie', serverUrl, async ({ client }) => {
    const data = await client.doPostActionWithCookie(postId, actionId, { cookie, selectedOption });
    if (data?.trigger_id) IntegrationsManagerSingleton.getManager(serverUrl).setTriggerId(data.trigger_id);
    return { data };
  });

export const selectAttachmentMenuAction = (
  serverUrl: string,
  postId: string,
  { actionId, selectedOption }: { actionId: string; selectedOption: string },
) => postActionWithCookie(serverUrl, postId, { actionId, cookie: '', selectedOption });
