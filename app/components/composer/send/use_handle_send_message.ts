import { useCallback, useRef, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { withoutSent } from '@/actions/local/draft';
import type { DraftText } from '@/components/composer/draft_text';
import { isCommandRunning, watchCommands } from '@/components/composer/running_commands';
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
  /** Whether a file that belongs to the message is about to join it. */
  isSendingHeld: boolean;
}

/**
 * `handleSendMessage` asks all necessary questions, sends the draft, and clears both the field and the stored draft. A
 * press on Send while an earlier message is still being stored is dealt with after it.
 */
export function useHandleSendMessage({ channelId, rootId, text, files, maxMessageLength, isSendingHeld }: Draft) {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const intl = useIntl();
  /** The field's text at each press on Send that wasn't dealt with yet. The first one is under way. */
  const presses = useRef<string[]>([]);

  async function handleSendMessage() {
    if (isSendingHeld) return;
    presses.current.push(text.state.value);
    if (presses.current.length > 1) return;
    for (let [value] = presses.current; value !== undefined; [value] = presses.current) {
      const isTaken = await sendDraft({ serverUrl, database, intl, channelId, rootId, value }).catch((error) =>
        logError('Unable to send a draft', error),
      );
      // If the first text was sent, the later presses count too. If not, they are forgotten, and the person decides.
      presses.current = isTaken ? textsBehind(value, presses.current.slice(1), text.state.value) : [];
    }
  }

  const subscribe = useCallback(
    (listener: () => void) => {
      const removers = [
        text.subscribe(listener),
        DraftUploadManagerSingleton.subscribe(listener),
        watchCommands(listener),
      ];
      return () => {
        for (const remove of removers) remove();
      };
    },
    [text],
  );
  const isReady = useSyncExternalStore(
    subscribe,
    () => isSendable(text.state.value, files, maxMessageLength) && !isCommandRunning({ serverUrl, channelId, rootId }),
  );
  return { handleSendMessage, canSend: isReady && !isSendingHeld };
}

/** A press may have read the field before the sent text was taken out of it: that text is cut off here. */
const textsBehind = (sent: string, texts: string[], shown: string) =>
  texts.map((text) => (shown.startsWith(text) ? text : withoutSent(text, sent)));
