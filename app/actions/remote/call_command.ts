import type { IntlShape } from 'react-intl';

export interface CallCommand {
  text: string;
  channelId: string;
  channelType: string;
  rootId: string;
}

/** Runs "/call …". With neither answer the command is the server's, as all are while the app makes no calls. */
export const handleCallsSlashCommand = async (
  _serverUrl: string,
  _intl: IntlShape,
  _command: CallCommand,
): Promise<{ handled?: boolean; error?: string }> => ({});
