import { afterPaint } from '@platform/device/after_paint';
import type { ComponentProps } from 'react';
import { defer } from 'rxjs';
import { readDraft } from '@/actions/local/draft';
import { observeWritingAccess } from '@/database/queries/writing_access';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { ComposerRoom } from './ComposerRoom';
import { observeComposerSettings, observeDraftExtras } from './observe_composer';
import { PostDraftView } from './PostDraftView';

type Props = Omit<ComponentProps<typeof ObservedPostDraft>, 'serverUrl' | 'rootId'> & { rootId?: string };

/** The lower end of a channel or a thread: the composer, or why there is none. Each draft gets a new one. */
export function PostDraft({ rootId = '', ...props }: Props) {
  const serverUrl = useServerUrl();
  return <ObservedPostDraft key={`${serverUrl} ${props.channelId} ${rootId}`} {...props} {...{ serverUrl, rootId }} />;
}

const ObservedPostDraft = withObservables(
  ['serverUrl', 'channelId', 'rootId'],
  ({ database, serverUrl, channelId, rootId }) => ({
    // Once, and after the save of a composer that has just closed. From then on the draft follows the field.
    message: defer(async () => {
      await afterPaint(); // of the posts, which people look at first
      return (await readDraft({ serverUrl, channelId, rootId }))?.message ?? '';
    }),
    extras: observeDraftExtras(database, channelId, rootId),
    access: observeWritingAccess(database, channelId),
    settings: observeComposerSettings(database, channelId),
  }),
)(PostDraftView, ComposerRoom);
