/** What people do with the buttons, menus and dialogs of integrations. */
import { attempt } from '@/actions/attempt';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import type { ApiDialogPlace, ApiDialogSubmission } from '@/types/integration';

export const submitInteractiveDialog = (serverUrl: string, submission: ApiDialogSubmission) =>
  attempt('error on submitInteractiveDialog', serverUrl, async ({ client }) => ({
    data: await client.submitInteractiveDialog(submission),
  }));

interface PostActionOptions {
  actionId: string;
  cookie: string;
  selectedOption?: string;
  /** Where the post is. If the integration answers with a dialog, the dialog belongs to this place. */
  place: ApiDialogPlace;
}

export const postActionWithCookie = (
  serverUrl: string,
  postId: string,
  { actionId, cookie, selectedOption = '', place }: PostActionOptions,
) =>
  attempt('error on postActionWithCookie', serverUrl, async ({ client }) => {
    const data = await client.doPostActionWithCookie(postId, actionId, { cookie, selectedOption });
    if (data?.trigger_id) IntegrationsManagerSingleton.getManager(serverUrl).setTriggerId(data.trigger_id, place);
    return { data };
  });

export const selectAttachmentMenuAction = (
  serverUrl: string,
  postId: string,
  choice: Required<Omit<PostActionOptions, 'cookie'>>,
) => postActionWithCookie(serverUrl, postId, { ...choice, cookie: '' });
