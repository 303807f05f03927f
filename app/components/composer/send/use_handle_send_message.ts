import { useCallback, useRef, useState, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import type { DraftText } from '@/components/composer/draft_text';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { DraftUploadManagerSingleton } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { logError } from '@/utils/log';
import { isSendable, sendDraft } from './send_draft';

interface Draft {
  channelId: string;
  rootId: string;
  text: DraftText;
  files: readonly ApiFileInfo[];
  maxMessageLength: number;
}

/**
 * `handleSendMessage` asks all necessary questions, sends the draft, and clears both the field and the stored draft. It
 * does nothing while it is still busy with an earlier call.
 */
export function useHandleSendMessage({ channelId, rootId, text, files, maxMessageLength }: Draft) {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const intl = useIntl();
  const [isSending, setSending] = useState(false);
  const isUnderWay = useRef(false);

  async function handleSendMessage() {
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    setSending(true);
    const draft = { channelId, rootId, value: text.state.value };
    await sendDraft({ ...draft, serverUrl, database, intl }).catch((error) =>
      logError('Unable to send a draft', error),
    );
    isUnderWay.current = false;
    setSending(false);
  }

  const subscribe = useCallback(
    (listener: () => void) => {
      const removers = [text.subscribe(listener), DraftUploadManagerSingleton.subscribe(listener)];
      return () => {
        for (const remove of removers) remove();
      };
    },
    [text],
  );
  const isReady = useSyncExternalStore(subscribe, () => isSendable(text.state.value, files, maxMessageLength));
  return { handleSendMessage, canSend: isReady && !isSending };
}
